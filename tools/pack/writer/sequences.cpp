#include "tools/pack/writer/sequences.h"

namespace pack {
namespace {

enum Tag { kTagLink, kTagInvisible, kTagDisable };

const char* type_name(Track::Type type) {
    static const std::map<Track::Type, const char*> kNames = {
        {Track::kGraphic, "SKGraphicTrack"},   {Track::kAudio, "SKAudioTrack"},
        {Track::kReal, "SKRealTrack"},         {Track::kColour, "SKColourTrack"},
        {Track::kBool, "SKBoolTrack"},         {Track::kString, "SKStringTrack"},
        {Track::kSequence, "SKSequenceTrack"}, {Track::kClipMask, "SKClipMaskTrack"},
        {Track::kMask, "SKClipMask_Mask"},     {Track::kSubject, "SKClipMask_Subject"},
        {Track::kGroup, "SKGroupTrack"},       {Track::kSpriteFrames, "SKSpriteFramesTrack"},
        {Track::kInstance, "SKInstanceTrack"}, {Track::kText, "SKTextTrack"},
        {Track::kParticle, "SKParticleTrack"}};
    return kNames.at(type);
}

std::string track_label(const std::string& label) { return "track " + label; }

void write_key(ImageWriter& out, Track::Type type, const Key& key) {
    switch (type) {
        case Track::kBool: return out.bool32(key.value != 0);
        case Track::kString: return out.text(key.text);
        case Track::kAudio:
            out.i32(key.index);
            out.i32(-1);  // no emitter
            return out.bool32(!key.loop);
        case Track::kReal:
        case Track::kColour:
            type == Track::kReal ? out.f32(key.value) : out.u32(key.colour);
            out.bool32(key.curve.has_value());
            out.i32(key.curve_index);
            if (key.curve) write_embedded_curve(out, *key.curve);
            return;
        case Track::kText:
            out.text(key.text);
            out.bool32(key.wrap);
            out.i32(key.halign | key.valign << 8);
            return out.i32(key.index);
        case Track::kMessage:
            out.u32(key.messages.size());
            for (const std::string& message : key.messages) out.text(message);
            return;
        case Track::kMoment:
            out.bool32(!key.text.empty());
            if (!key.text.empty()) out.text(key.text);
            return;
        default: return out.i32(key.index);
    }
}

void write_keyframes(ImageWriter& out, Track::Type type, const std::vector<Keyframe>& keyframes) {
    out.u32(keyframes.size());
    for (const Keyframe& keyframe : keyframes) {
        out.f32(keyframe.frame);
        out.f32(keyframe.length);
        out.bool32(keyframe.stretch);
        out.bool32(keyframe.disabled);
        out.u32(keyframe.keys.size());
        for (size_t channel = 0; channel < keyframe.keys.size(); ++channel) {
            out.u32(channel);
            write_key(out, type, keyframe.keys[channel]);
        }
    }
}

void write_track(ImageWriter& out, const Track& track) {
    out.number("tracks", track_label(track.label));
    out.text(type_name(track.type));
    out.text(track.name);
    out.i32(track.parameter);
    out.i32(track.traits);
    out.bool32(track.apply_once);
    out.u32(!track.link.empty() + !track.visible + !track.enabled);
    out.u32(track.owned_curves.size());
    out.u32(track.children.size());

    if (!track.link.empty()) {
        out.i32(kTagLink);
        out.offset_of(track_label(track.link));
    }
    if (!track.visible) out.i32(kTagInvisible);
    if (!track.enabled) out.i32(kTagDisable);
    for (const Curve& curve : track.owned_curves) {
        out.text("SKAnimCurve");
        write_embedded_curve(out, curve);
    }
    for (const Track& child : track.children) write_track(out, child);

    if (track.type >= Track::kClipMask && track.type <= Track::kGroup) return;
    if (track.type == Track::kReal || track.type == Track::kColour) out.bool32(track.interpolate);
    write_keyframes(out, track.type, track.keyframes);
}

}  // namespace

void write_sequence(ImageWriter& out, const Sequence& sequence) {
    out.text(sequence.name);
    out.i32(sequence.loop_mode);
    out.f32(sequence.speed);
    out.bool32(sequence.speed_per_game_frame);
    out.f32(sequence.length);
    out.i32(sequence.origin_x);
    out.i32(sequence.origin_y);
    out.f32(sequence.volume);
    write_keyframes(out, Track::kMessage, sequence.messages);
    out.u32(sequence.tracks.size());
    for (const Track& track : sequence.tracks) write_track(out, track);
    out.u32(sequence.functions.size());
    for (const auto& [event, function] : sequence.functions) {
        out.i32(event);
        out.text(function);
    }
    write_keyframes(out, Track::kMoment, sequence.moments);
}

void write_sequences(ImageWriter& out, const std::vector<Sequence>& sequences) {
    out.chunk("SEQN", [&] {
        out.u32(0);  // reserved
        out.list_of(sequences, [&](const Sequence& sequence) { write_sequence(out, sequence); });
    });
}

}  // namespace pack
