#include "runtime/sequences/draw/sequence_draw.h"

#include "runtime/sequences/draw/track_draw.h"
#include "runtime/sequences/playback/elements.h"
#include "runtime/sequences/playback/track_instances.h"
#include "runtime/world/instances/instance.h"
#include "runtime/world/instances/instance_sprites.h"

namespace skl {
namespace {

// Draw events may change the tracks meanwhile, so each list is first paired with its nodes. A track that was
// switched on since the evaluation may have none.
struct EvaluatedTrack {
    CSequenceBaseTrack* track;
    const TrackEvalNode* node;
};

std::vector<EvaluatedTrack> pair_up(const CTrackHolder& holder, const NodeList& nodes) {
    std::vector<EvaluatedTrack> pairs;
    for (CSequenceBaseTrack* track : holder.tracks()) {
        const auto node = std::ranges::find(nodes, track, &TrackEvalNode::track);
        if (track->HasNode() && node != nodes.end()) pairs.push_back({track, *node});
    }
    return pairs;
}

class SequenceDrawing {
public:
    // The mask and the subject of a clip are drawn only by that.
    void draw_list(const TrackContext& context, const std::vector<EvaluatedTrack>& tracks) {
        for (const auto [track, node] : tracks) {
            const bool is_clip_part =
                track->type == TrackType::ClipMask_Mask || track->type == TrackType::ClipMask_Subject;
            if (!context.instance.Exists() || !track->IsVisible() || is_clip_part) continue;
            const PathStep step(context.path, *track);
            if (!step) return;
            const ScopedWorldMatrix world(
                Matrix_Multiply(node->matrix, Graphics_GetMatrix(MatrixType::World)));
            draw_track(context, *track, *node);
            draw_list(context, pair_up(*track, node->activeTracks));
        }
    }

private:
    void draw_track(const TrackContext& context, CSequenceBaseTrack& track, const TrackEvalNode& node) {
        switch (track.type) {
            case TrackType::Graphic: return SequenceTrack_DrawGraphic(context, track, node);
            case TrackType::Text: return SequenceTrack_DrawText(context, track, node, clipper_);
            case TrackType::Particle: return SequenceTrack_DrawParticles(context, track, node);
            case TrackType::Instance: return draw_instances(context, track);
            case TrackType::Sequence: return draw_nested(context, track, node);
            case TrackType::ClipMask: return draw_clip(context, pair_up(track, node.activeTracks));
            default: return;
        }
    }

    static void draw_instances(const TrackContext& context, CSequenceBaseTrack& track) {
        const auto key = context.find_key<CInstanceTrackKey>(track);
        if (!key) return;
        std::vector<CInstance*> instances;
        Keyframe_ForEachKey<CInstanceTrackKey>(*key.keyframe, context.path, [&](const CInstanceTrackKey&) {
            instances.push_back(SequenceInstance_FindTrackInstance(context.instance, context.path));
        });
        const ScopedWorldMatrix in_room(kIdentityMatrix);
        for (CInstance* instance : instances) {
            if (instance && instance->HasFlag(InstanceFlag::kDrawnBySequence)) Instance_Draw(*instance);
        }
    }

    void draw_nested(const TrackContext& outer, CSequenceBaseTrack& track, const TrackEvalNode& node) {
        const NestedSequence nested = SequenceTrack_FindNested(track, outer.sequence, outer.head.position);
        if (!nested) return;
        const PathStep to_keyframe(outer.path, *nested.key.keyframe), to_key(outer.path, *nested.key.key);
        const PathStep to_sequence(outer.path, *nested.sequence);
        if (!to_sequence) return;

        // Its picture rests on the key's last frame.
        const float time = nested.key.TimeAt(std::min(outer.head.position, nested.key.end - 1));
        const float rate = nested.rate * (node.imageSpeedGiven ? node.imagespeed : 1);
        const HeadMove head = Sequence_WrapMove(*nested.sequence, {time * rate});
        draw_list({outer.element, outer.instance, outer.path, *nested.sequence, head},
                  pair_up(*nested.sequence, node.activeTracks));
    }

    void draw_clip(const TrackContext& context, const std::vector<EvaluatedTrack>& children) {
        const auto drawing_of = [&](TrackType type) -> Clipper::Drawing {
            return [&, type] {
                const auto part =
                    std::ranges::find(children, type, [](auto child) { return child.track->type; });
                if (part == children.end()) return;
                const PathStep step(context.path, *part->track);
                draw_list(context, pair_up(*part->track, part->node->activeTracks));
            };
        };
        clipper_.clip(drawing_of(TrackType::ClipMask_Mask), drawing_of(TrackType::ClipMask_Subject));
    }

    Clipper clipper_;
};

}  // namespace

void Layer_DrawSequence(SequenceElement& element) {
    CSequenceInstance* instance = SequenceInstance_OfElement(element);
    if (!instance) return;
    SequenceInstance_Update(element, true);
    const CSequence* sequence = instance->Exists() ? Sequence_Get(instance->sequence) : nullptr;
    if (!sequence) return;

    const Matrix placement = SequenceElement_GetPlacement(element, *sequence);
    const ScopedWorldMatrix world(Matrix_Multiply(placement, Graphics_GetMatrix(MatrixType::World)));
    NodePath path{sequence->serial};
    const HeadMove head{instance->headPosition, instance->lastHeadPosition, instance->headDirection};
    SequenceDrawing().draw_list({element, *instance, path, *sequence, head},
                                pair_up(*sequence, instance->activeTracks));
}

}  // namespace skl
