// The properties of keys, which scripts know as the channels of a keyframe. No write marks anything changed.
#include "runtime/base/colour.h"
#include "runtime/sequences/model/sequence.h"
#include "runtime/sequences/properties/accessors.h"
#include "runtime/sequences/properties/classes.h"

namespace skl {
namespace {

using namespace accessors;

CAnimCurve* get_curve(CParameterTrackKey& key) { return key.GetCurve(); }

void set_curve(CParameterTrackKey& key, const RValue& value) {
    CAnimCurve* curve = value.is_object() ? value.as<CAnimCurve>() : AnimCurve_Get(RValue_ToInt32(value));
    if (!curve) return Error_Raise("Invalid curve passed to curve property of keyframe channel");
    key.SetCurve(curve);
}

void set_real(CRealTrackKey& key, const RValue& value) {
    key.value = from_value<float>(value);
    key.SetCurve(nullptr);
}

RValue get_colour(CColorTrackKey& key, int index) {
    return list_or_item(alpha_first(Colour_ToChannels(key.colour)), index);
}

// The parts of an array wrap around outside 0 to 1.
void set_colour(CColorTrackKey& key, const RValue& value) {
    if (const RefDynamicArrayOfRValue* array = value.array()) {
        if (array->GetLength() != kColourParts) return Error_Raise("Invalid array passed to color property");
        const std::vector<RValue> items = array->items;  // converting one may change the array
        const auto byte = [&](int i) { return low_int32(RValue_ToReal(items[i]) * 255); };
        key.colour = Colour_FromRGB(byte(1), byte(2), byte(3)) | static_cast<uint32_t>(byte(0)) << 24;
    } else {
        key.colour = RValue_ToInt32(value);
    }
    key.SetCurve(nullptr);
}

void set_events(CMessageEventKey& key, const RValue& value, int index) {
    const std::vector<RValue>* items = assigned_items(value, index, "events");
    if (!items) return;
    std::vector<std::string> events;
    for (const RValue& item : *items) {
        if (!item.is_string()) return raise_bad_entry(events.size(), "events", "a string");
        events.push_back(item.text());
    }
    key.events = std::move(events);
}

CSequence* get_sequence(CSequenceTrackKey& key) { return Sequence_Get(key.sequence); }

void set_sequence(CSequenceTrackKey& key, const RValue& value) {
    const CSequence* sequence =
        value.is_object() ? value.as<CSequence>() : Sequence_Get(RValue_ToInt32(value));
    if (!sequence) return Error_Raise("Invalid sequence passed to sequence property of keyframe channel");
    key.sequence = sequence->index;
}

RValue get_alignment_h(CTextTrackKey& key) { return RValue::int32(key.GetAlignmentH()); }
RValue get_alignment_v(CTextTrackKey& key) { return RValue::int32(key.GetAlignmentV()); }

void set_alignment_h(CTextTrackKey& key, const RValue& value) {
    key.alignment = (key.alignment & ~0xFF) | (RValue_ToInt32(value) & 0xFF);
}

void set_alignment_v(CTextTrackKey& key, const RValue& value) {
    key.alignment = key.GetAlignmentH() | (RValue_ToInt32(value) & 0xFF) << 8;
}

constexpr PropertyRow kChannel = field<&CTrackKeyBase::channel>("channel");
constexpr PropertyRow kCurve = {"curve", reads<get_curve>, writes<set_curve>};

constexpr PropertyRow kMoment[] = {kChannel};
constexpr PropertyRow kBool[] = {kChannel, field<&CBoolTrackKey::value>("value")};
constexpr PropertyRow kString[] = {kChannel, field<&CStringTrackKey::value>("value")};
constexpr PropertyRow kGraphic[] = {kChannel, field<&CGraphicTrackKey::spriteIndex>("spriteIndex")};
constexpr PropertyRow kInstance[] = {kChannel, field<&CInstanceTrackKey::objectIndex>("objectIndex")};
constexpr PropertyRow kSpriteFrames[] = {kChannel, field<&CSpriteFramesTrackKey::imageIndex>("imageIndex")};
constexpr PropertyRow kSequence[] = {kChannel, {"sequence", reads<get_sequence>, writes<set_sequence>}};
constexpr PropertyRow kReal[] = {kChannel, {"value", reads<&CRealTrackKey::value>, writes<set_real>}, kCurve};
constexpr PropertyRow kParticle[] = {kChannel,
                                     field<&CParticleTrackKey::particleSystemIndex>("particleSystemIndex")};
constexpr PropertyRow kMessage[] = {
    kChannel,
    {"events", reads_list<&CMessageEventKey::events, kReadingEntry>, writes_at<set_events>},
};
constexpr PropertyRow kAudio[] = {
    kChannel,
    field<&CAudioTrackKey::soundIndex>("soundIndex"),
    field<&CAudioTrackKey::emitterIndex>("emitterIndex"),
    field<&CAudioTrackKey::playbackMode>("playbackMode"),
};
constexpr PropertyRow kColour[] = {
    kChannel,
    {"color", reads_at<get_colour>, writes<set_colour>},
    {"colour", reads_at<get_colour>, writes<set_colour>},
    kCurve,
};
constexpr PropertyRow kText[] = {
    kChannel,
    field<&CTextTrackKey::text>("text"),
    field<&CTextTrackKey::wrap>("wrap"),
    {"alignmentV", reads<get_alignment_v>, writes<set_alignment_v>},
    {"alignmentH", reads<get_alignment_h>, writes<set_alignment_h>},
    field<&CTextTrackKey::fontIndex>("fontIndex"),
};

}  // namespace

#define KEY_CLASS(name, properties) \
    { "Sequence" name "KeyframeData", "Sequence" name "KeyframeDataPrototype", properties }

const NativeClass kMomentKeyClass = KEY_CLASS("", kMoment);
const NativeClass kAudioKeyClass = KEY_CLASS("Audio", kAudio);
const NativeClass kBoolKeyClass = KEY_CLASS("Bool", kBool);
const NativeClass kColourKeyClass = KEY_CLASS("Colour", kColour);
const NativeClass kGraphicKeyClass = KEY_CLASS("Graphic", kGraphic);
const NativeClass kInstanceKeyClass = KEY_CLASS("Instance", kInstance);
const NativeClass kMessageKeyClass = KEY_CLASS("MessageEvent", kMessage);
const NativeClass kParticleKeyClass = KEY_CLASS("Particle", kParticle);
const NativeClass kRealKeyClass = KEY_CLASS("Real", kReal);
const NativeClass kSequenceKeyClass = KEY_CLASS("Sequence", kSequence);
const NativeClass kSpriteFramesKeyClass = KEY_CLASS("SpriteFrames", kSpriteFrames);
const NativeClass kStringKeyClass = KEY_CLASS("String", kString);
const NativeClass kTextKeyClass = KEY_CLASS("Text", kText);

}  // namespace skl
