// The properties of animation curves, their channels and their points. Every write marks its object changed.
#include "runtime/sequences/curves/curve.h"
#include "runtime/sequences/properties/accessors.h"
#include "runtime/sequences/properties/classes.h"

namespace skl {
namespace {

using namespace accessors;

// The check comes first, because a newer stamp would hide the changes of the object's parts.
template <auto Field>
void set_and_mark(ZVObjectBase& self, const RValue& value, int index) {
    writes<Field>(self, value, index);
    CSequenceBaseClass& object = self_for<Field>(self);
    object.IsChangedSince(object.changeStamp);
    object.MarkChanged();
}

template <auto Field>
constexpr PropertyRow marking_field(const char* name) {
    return {name, reads<Field>, set_and_mark<Field>};
}

template <auto Field>
void set_shape(ZVObjectBase& self, const RValue& value, int index) {
    writes<Field>(self, value, index);
    self_for<Field>(self).DropSamples();
}

void set_channels(CAnimCurve& curve, const RValue& value, int index) {
    auto channels =
        assigned_objects<CAnimCurveChannel>(value, index, "channels", "an animation curve channel");
    if (!channels) return;
    curve.channels = std::move(*channels);
    curve.MarkChanged();
}

void set_points(CAnimCurveChannel& channel, const RValue& value, int index) {
    auto points = assigned_objects<CCurvePoint>(value, index, "points", "a point");
    if (!points) return;
    channel.points = std::move(*points);
    channel.DropSamples();
}

constexpr PropertyRow kCurveProperties[] = {
    marking_field<&CAnimCurve::name>("name"),
    {"channels", reads_list<&CAnimCurve::channels, kReadingEntry>, writes_at<set_channels>},
};

constexpr PropertyRow kChannelProperties[] = {
    marking_field<&CAnimCurveChannel::name>("name"),
    {"type", reads<&CAnimCurveChannel::type>, set_shape<&CAnimCurveChannel::type>},
    {"iterations", reads<&CAnimCurveChannel::iterations>, set_shape<&CAnimCurveChannel::iterations>},
    {"points", reads_list<&CAnimCurveChannel::points, kReadingEntry>, writes_at<set_points>},
};

constexpr PropertyRow kPointProperties[] = {
    marking_field<&CCurvePoint::posx>("posx"),
    marking_field<&CCurvePoint::value>("value"),
};

}  // namespace

const NativeClass kCurveClass = {"AnimationCurve", "AnimationCurvePrototype", kCurveProperties};
const NativeClass kCurveChannelClass = {"AnimationCurveChannel", "AnimationCurveChannelPrototype",
                                        kChannelProperties};
const NativeClass kCurvePointClass = {"CurvePoint", "CurvePointPrototype", kPointProperties};

}  // namespace skl
