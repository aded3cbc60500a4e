// The properties of keyframes and of their stores. No write marks anything changed.
#include "runtime/sequences/properties/accessors.h"
#include "runtime/sequences/properties/classes.h"
#include "runtime/sequences/properties/keyframe_list.h"

namespace skl {

RValue accessors::get_keyframes(const CKeyFrameStore* store, int index) {
    return store ? list_or_item(store->keyframes, index) : kNone;
}

void accessors::set_keyframes(CKeyFrameStore& store, const RValue& value, int index) {
    const std::vector<RValue>* items = assigned_items(value, index, "keyframes");
    if (!items) return;
    if (!std::ranges::all_of(*items, &RValue::as<Keyframe>))
        return Error_Raise("Invalid value found in keyframe array passed to keyframes property");
    store.keyframes.clear();
    for (const RValue& item : *items) store.keyframes.push_back(item.as<Keyframe>());
}

namespace {

using namespace accessors;

// A key stays where it was put when its channel is changed, but the array is sorted by the channels of now.
RValue get_channels(Keyframe& keyframe, int index) {
    std::vector<CTrackKeyBase*> keys;
    for (const auto& [channel, key] : keyframe.channels) keys.push_back(key);
    if (index == kNoIndex) std::ranges::stable_sort(keys, {}, &CTrackKeyBase::channel);
    return list_or_item(keys, index);
}

void set_channels(Keyframe& keyframe, const RValue& value, int index) {
    const auto keys = assigned_objects<CTrackKeyBase>(value, index, "channels", "an keyframe channel");
    if (!keys) return;
    keyframe.channels.clear();
    for (CTrackKeyBase* key : *keys) keyframe.SetKey(*key);
}

constexpr PropertyRow kKeyframeProperties[] = {
    field<&Keyframe::frame>("frame"),
    field<&Keyframe::length>("length"),
    field<&Keyframe::stretch>("stretch"),
    field<&Keyframe::disabled>("disabled"),
    {"channels", reads_at<get_channels>, writes_at<set_channels>},
};

constexpr PropertyRow kStoreProperties[] = {
    {"keyframes", reads_list<&CKeyFrameStore::keyframes>, writes_at<set_keyframes>},
};

}  // namespace

const NativeClass kKeyframeClass = {"SequenceKeyframe", "SequenceKeyframePrototype", kKeyframeProperties};
const NativeClass kKeyframeStoreClass = {"SequenceKeyframeStore", "[[Object]]", kStoreProperties};

}  // namespace skl
