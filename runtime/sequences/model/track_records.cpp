#include "runtime/sequences/model/track_records.h"

#include "runtime/base/text.h"
#include "runtime/sequences/curves/curve_chunk.h"
#include "runtime/sequences/model/parameter_track.h"
#include "runtime/sequences/record_count.h"

namespace skl {
namespace {

constexpr int kDeepestTrack = 64;
constexpr size_t kTypeNamePrefix = 2;  // letters that mean nothing
constexpr std::string_view kCurveResource = "SKAnimCurve";
enum TagKind { kTagLink, kTagInvisible, kTagDisable };

constexpr std::pair<std::string_view, TrackType> kTypeNames[] = {
    {"GraphicTrack", TrackType::Graphic},
    {"AudioTrack", TrackType::Audio},
    {"RealTrack", TrackType::Real},
    {"ColourTrack", TrackType::Colour},
    {"BoolTrack", TrackType::Bool},
    {"StringTrack", TrackType::String},
    {"SequenceTrack", TrackType::Sequence},
    {"ClipMaskTrack", TrackType::ClipMask},
    {"ClipMask_Mask", TrackType::ClipMask_Mask},
    {"ClipMask_Subject", TrackType::ClipMask_Subject},
    {"GroupTrack", TrackType::Group},
    {"SpriteFramesTrack", TrackType::SpriteFrames},
    {"InstanceTrack", TrackType::Instance},
    {"TextTrack", TrackType::Text},
    {"ParticleTrack", TrackType::Particle},
};

TrackType read_type(DataReader& record) {
    const std::string_view name = record.text();
    for (const auto& [known, type] : kTypeNames) {
        if (name.size() > kTypeNamePrefix && name.substr(kTypeNamePrefix) == known) return type;
    }
    throw ReadError(
        format("the track at offset %zu is of no known type", record.position() - sizeof(uint32_t)));
}

void read_curve(CParameterTrackKey& key, DataReader& record) {
    const bool embedded = record.bool32();
    key.curveIndex = record.i32();
    if (embedded) key.embeddedCurve = AnimCurve_ReadEmbedded(record, false);
}

void read_key_fields(CTrackKeyBase& any, DataReader& record) {
    if (auto* key = any.As<CGraphicTrackKey>()) key->spriteIndex = record.i32();
    if (auto* key = any.As<CBoolTrackKey>()) key->value = (record.u32() & 0xFF) != 0;
    if (auto* key = any.As<CStringTrackKey>()) key->value = record.text();
    if (auto* key = any.As<CSequenceTrackKey>()) key->sequence = record.i32();
    if (auto* key = any.As<CSpriteFramesTrackKey>()) key->imageIndex = record.i32();
    if (auto* key = any.As<CInstanceTrackKey>()) key->objectIndex = record.i32();
    if (auto* key = any.As<CParticleTrackKey>()) key->particleSystemIndex = record.i32();
    if (auto* key = any.As<CAudioTrackKey>()) {
        for (int* field : {&key->soundIndex, &key->emitterIndex, &key->playbackMode}) *field = record.i32();
    }
    if (auto* key = any.As<CRealTrackKey>()) {
        key->value = record.f32();
        read_curve(*key, record);
    }
    if (auto* key = any.As<CColorTrackKey>()) {
        key->colour = record.u32();
        read_curve(*key, record);
    }
    if (auto* key = any.As<CTextTrackKey>()) {
        key->text = record.text();
        key->wrap = record.i32() == 1;
        key->alignment = record.i32();
        key->fontIndex = record.i32();
    }
    if (auto* key = any.As<CMessageEventKey>()) {
        for (int left = Record_ReadCount(record); left > 0; --left) key->events.emplace_back(record.text());
    }
    if (auto* key = any.As<CMomentEventKey>(); key && record.i32() > 0) key->eventName = record.text();
}

void read_tag(CSequenceBaseTrack& track, DataReader& record) {
    switch (record.i32()) {
        case kTagLink: track.linkTargetId = record.i32(); break;
        case kTagInvisible: track.visible = false; break;
        case kTagDisable: track.enabled = false; break;
    }
}

// A track that is linked to an earlier one adds its keyframes to that one's.
void read_keyframes(CSequenceBaseTrack& track, DataReader& record) {
    record.align(sizeof(uint32_t));
    if (auto* parameter = dynamic_cast<CSequenceParameterTrack*>(&track))
        parameter->interpolation = Interpolation{record.i32()};
    CKeyFrameStore* store = track.GetLinkedKeyframeStore();
    for (int left = Record_ReadCount(record); left > 0; --left) {
        Keyframe& keyframe = Keyframe_Read(record, track.type);
        if (store) store->AddKeyframe(keyframe);
    }
}

CSequenceBaseTrack* read_track(DataReader& record, int depth) {
    if (depth >= kDeepestTrack) throw ReadError(format("tracks are nested deeper than %d", kDeepestTrack));
    CSequenceBaseTrack& track = *SequenceTrack_Create(read_type(record));
    track.name = record.text();
    track.subType = ParameterKind{record.i32()};
    track.traits = record.i32();
    track.applyOnce = record.bool32();
    const int tags = Record_ReadCount(record);
    const int resources = Record_ReadCount(record);
    const int children = Record_ReadCount(record);

    for (int i = 0; i < tags; ++i) read_tag(track, record);
    for (int i = 0; i < resources; ++i) {
        if (record.text() == kCurveResource) track.curves.push_back(AnimCurve_ReadEmbedded(record, true));
    }
    SequenceTrack_ReadList(track, children, record, depth + 1);
    if (track.keyframeStore) read_keyframes(track, record);
    return &track;
}

}  // namespace

void SequenceTrack_ReadList(CTrackHolder& holder, int count, DataReader& record, int depth) {
    std::vector<CSequenceBaseTrack*> tracks;
    for (int i = 0; i < count; ++i) tracks.push_back(read_track(record, depth));
    std::ranges::reverse(tracks);
    holder.SetTracks(tracks);
}

Keyframe& Keyframe_Read(DataReader& record, TrackType type) {
    Keyframe& keyframe = *GC_New<Keyframe>();
    keyframe.frame = record.f32();
    keyframe.length = record.f32();
    keyframe.stretch = record.bool32();
    keyframe.disabled = record.bool32();
    for (int left = Record_ReadCount(record); left > 0; --left) {
        CTrackKeyBase& key = *TrackKey_Create(type);
        key.channel = record.i32();
        read_key_fields(key, record);
        keyframe.SetKey(key);
    }
    return keyframe;
}

}  // namespace skl
