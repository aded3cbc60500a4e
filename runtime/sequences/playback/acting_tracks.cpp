#include "runtime/sequences/playback/acting_tracks.h"

#include <cmath>

#include "runtime/audio/emitters.h"
#include "runtime/particles/system.h"
#include "runtime/sequences/playback/events.h"
#include "runtime/sequences/playback/track_instances.h"
#include "runtime/sequences/sprite_sequence.h"
#include "runtime/sprites/sprite_table.h"
#include "runtime/world/instances/targets.h"
#include "runtime/world/layers/layer.h"

namespace skl {
namespace {

constexpr float kDegreesPerRadian = 57.29578f;
constexpr float kAngleTolerance = 0.0001f;
constexpr float kSoundPriority = 1;
constexpr uint32_t kPlacementKinds = ParameterKind_Bit(ParameterKind::Position) |
                                     ParameterKind_Bit(ParameterKind::Rotation) |
                                     ParameterKind_Bit(ParameterKind::Scale);

// Calls visit(keyframe, key, whether it is at the head) for all keys of the track, with the path leading
// there.
template <typename Key, typename Visit>
void for_each_key(const TrackContext& context, CSequenceBaseTrack& track, Visit visit) {
    const CKeyFrameStore* store = track.GetLinkedKeyframeStore();
    if (!store) return;
    const int at_head = store->FindKeyframeAt(context.head.position, context.sequence.length);
    for (int index = 0; index < store->GetKeyframeCount(); ++index) {
        const Keyframe& keyframe = *store->keyframes[index];
        Keyframe_ForEachKey<Key>(keyframe, context.path,
                                 [&](const Key& key) { visit(keyframe, key, index == at_head); });
    }
}

void queue_sprite_messages(const TrackContext& context, TrackEvalNode& node,
                           const ActiveKey<CGraphicTrackKey>& key, const SpriteSequence& frames) {
    const auto [head, last_head, direction] = context.head;
    const bool summed = node.imageSpeedGiven && node.imagePosition >= 0;
    const float time = summed ? node.imagePosition : key.TimeAt(head);
    float before = std::exchange(node.lastImageTime, time);
    if (head == last_head) return;
    if (!summed || before < 0 || last_head < key.start || last_head > key.end) before = key.TimeAt(last_head);
    // When the sequence has looped, the sprite has begun again.
    if (context.sequence.loopmode == LoopMode::Loop && (head - last_head) * direction < 0)
        before = key.TimeAt(direction > 0 ? key.start : key.end);

    const float rate = context.sequence.GetRateOf(frames.playbackSpeed, frames.playbackSpeedType);
    const float step = (time - before) * rate;
    const HeadMove move = Sequence_WrapMove(frames, {time * rate, before * rate, step < 0 ? -1.0f : 1.0f});
    Sequence_QueueMessageEvents(frames, context.instance.index, move, step);
}

void keep_playing(const TrackContext& context, const Keyframe& keyframe, const CAudioTrackKey& key,
                  TrackAudioState& state) {
    const auto [head, last_head, direction] = context.head;
    const auto playing_towards = static_cast<float>(state.direction);
    if (playing_towards * direction <= 0 || playing_towards * (head - last_head) <= 0) state.StopSound();
    if (state.sound != -1) return;

    state.direction = to_int(direction);
    const bool loop = key.playbackMode == CAudioTrackKey::kLoop;
    state.sound =
        Audio_PlaySound(SoundPlayParams::InitOnEmitter(state.emitter, key.soundIndex, loop, kSoundPriority));
    const float offset = state.direction > 0 ? head - keyframe.frame
                                             : std::max(0.0f, keyframe.length - 1 + keyframe.frame - head);
    const float rate = context.sequence.GetFramesPerSecond() * context.instance.speedScale;
    if (state.sound != -1) Audio_SetTrackPosition(state.sound, rate > 0 ? offset / rate : offset);
}

// An instance keeps what neither its track nor the element changes, so that it can move by itself. One that
// still has to be placed was made at (0, 0), and gets all that differs from there.
void apply_placement(CInstance& instance, const TrackEvalNode& node, const SequenceElement& element,
                     const Matrix& m, bool place) {
    float angle = -std::atan2(m[1], m[0]) * kDegreesPerRadian;
    Point scale{std::sqrt(m[0] * m[0] + m[1] * m[1]), std::sqrt(m[4] * m[4] + m[5] * m[5])};
    const bool mirrored = m[5] * m[0] - m[4] * m[1] < 0;
    if (mirrored && std::abs(angle - node.rotation) > kAngleTolerance) {
        angle -= 180;
        scale.x = -scale.x;
    } else if (mirrored) {
        scale.y = -scale.y;
    }

    const auto drives = [&](ParameterKind kind, bool differs) {
        return ((node.setMask | element.changeFlags) & ParameterKind_Bit(kind)) || (place && differs);
    };
    const bool layer_moved = element.layer->x != 0 || element.layer->y != 0;
    if (drives(ParameterKind::Position, m[12] != 0 || m[13] != 0) || layer_moved)
        instance.SetPosition(m[12], m[13]);
    if (drives(ParameterKind::Rotation, angle != 0)) instance.SetImageAngle(angle);
    if (drives(ParameterKind::Scale, scale.x != 1 || scale.y != 1)) {
        instance.SetImageXScale(scale.x);
        instance.SetImageYScale(scale.y);
    }
}

void apply_colour(CInstance& instance, const TrackEvalNode& node, const SequenceElement& element) {
    const bool tinted = (element.blend & kColourMask) != kColourWhite || element.alpha != 1;
    if (!tinted && !node.Has(ParameterKind::BlendMultiply)) return;
    const ColourParts tint = Colour_ToChannels(element.blend);
    const auto part = [&](int i) { return to_int(node.colourMultiply[i] * tint[i] * 255); };
    instance.SetImageBlend(Colour_FromRGB(part(0), part(1), part(2)));
    instance.SetImageAlpha(element.alpha * node.colourMultiply[3]);
}

void apply_image(CInstance& instance, const TrackEvalNode& node, const CSequence& sequence) {
    if (node.Has(ParameterKind::ImageSpeed)) {
        instance.i_imagespeed = node.imagespeed;
        const SpriteSequence* frames = Sequence_OfSprite(Sprite_Get(instance.i_spriteindex));
        if (frames && frames->KeyCount() > 0 && node.imagePosition >= 0)
            instance.i_imageindex = frames->FrameWithin(sequence, node.imagePosition);
    }
    if (node.Has(ParameterKind::ImageIndex)) instance.i_imageindex = node.imageindex;
}

}  // namespace

void SequenceTrack_EvaluateGraphic(const TrackContext& context, TrackEvalNode& node) {
    const auto key = context.find_key<CGraphicTrackKey>(*node.track);
    const CSprite* sprite = key ? Sprite_Get(key->spriteIndex) : nullptr;
    node.spriteIndex = sprite ? key->spriteIndex : -1;
    const SpriteSequence* frames = Sequence_OfSprite(sprite);
    if (frames && sprite->num_subimages > 1 && !node.imageIndexGiven)
        queue_sprite_messages(context, node, key, *frames);
}

void SequenceTrack_EvaluateAudio(const TrackContext& context, TrackEvalNode& node, const Matrix& to_room) {
    CSequenceInstance& instance = context.instance;
    const bool moved =
        instance.advanced || (context.element.changeFlags & ParameterKind_Bit(ParameterKind::HeadPosition));
    const bool audible = (instance.IsPlaying() || !moved) && node.track->IsVisible();
    node.emitterIndex = node.soundIndex = -1;
    for_each_key<CAudioTrackKey>(
        context, *node.track, [&](const Keyframe& keyframe, const CAudioTrackKey& key, bool at_head) {
            const auto found = instance.audioStates.find(context.path);
            if (found == instance.audioStates.end()) return;
            TrackAudioState& state = found->second;
            state.reached = true;
            if (!at_head || !audible || !Audio_EmitterExists(state.emitter)) return state.StopSound();
            Audio_SetEmitterGain(state.emitter, instance.volume * node.gain * context.sequence.volume);
            Audio_SetEmitterPitch(state.emitter, node.pitch);
            Audio_SetEmitterPosition(state.emitter, {to_room[12], to_room[13], 0});
            if (moved) keep_playing(context, keyframe, key, state);
            node.emitterIndex = state.emitter;
            node.soundIndex = state.sound;
        });
}

void SequenceTrack_EvaluateInstances(const TrackContext& context, TrackEvalNode& node,
                                     const Matrix& to_room) {
    node.instanceID = kNoone;
    for_each_key<CInstanceTrackKey>(
        context, *node.track, [&](const Keyframe&, const CInstanceTrackKey&, bool at_head) {
            const auto found = context.instance.trackInstances.find(context.path);
            if (found == context.instance.trackInstances.end()) return;
            TrackInstance& entry = found->second;
            CInstance* instance = Instance_FindById(entry.instance_id);
            if (!instance) return;
            instance->SetFlag(InstanceFlag::kHeldBySequence);
            instance->SetFlag(InstanceFlag::kVisible, at_head);
            instance->m_pOwner = &context.instance;
            if (!at_head) {
                if (context.element.changeFlags & kPlacementKinds) entry.placed = false;
                return;
            }
            node.instanceID = instance->i_id;
            const bool placed = std::exchange(entry.placed, true);
            apply_placement(*instance, node, context.element, to_room, entry.created && !placed);
            apply_colour(*instance, node, context.element);
            apply_image(*instance, node, context.sequence);
        });
}

void SequenceTrack_EvaluateParticles(const TrackContext& context, TrackEvalNode& node) {
    const CSequenceInstance& instance = context.instance;
    const auto found = instance.particleSystems.find(context.path);
    if (!instance.advanced || found == instance.particleSystems.end() ||
        !context.find_key<CParticleTrackKey>(*node.track))
        return;
    if (instance.startsAgain) ParticleSystem_RepeatBursts(found->second.system);
    ParticleSystem_Update(found->second.system);
}

}  // namespace skl
