#include "runtime/sequences/playback/evaluation.h"

#include "runtime/sequences/playback/acting_tracks.h"
#include "runtime/sequences/playback/elements.h"
#include "runtime/sprites/sprite_table.h"

namespace skl {
namespace {

// What the tracks of one list share.
struct Level {
    const TrackContext& context;
    TrackEvalNode* parent;
    const Matrix& to_room;
    bool force;  // the parent has been evaluated anew
};

void evaluate_list(const Level& level, const CTrackHolder& holder, size_t first_node = 0);

void evaluate_nested(const TrackContext& outer, TrackEvalNode& node, const Matrix& to_room, bool force) {
    const NestedSequence nested = SequenceTrack_FindNested(*node.track, outer.sequence, outer.head.position);
    node.sequence = nested.sequence;
    node.sequenceID = nested ? nested.sequence->index : -1;
    if (!nested) return;
    const PathStep to_keyframe(outer.path, *nested.key.keyframe), to_key(outer.path, *nested.key.key);
    const PathStep to_sequence(outer.path, *nested.sequence);
    if (!to_sequence) return;

    const auto [position, previous, direction] = outer.head;
    const HeadMove head = Sequence_WrapMove(
        *nested.sequence, {nested.key.TimeAt(position) * nested.rate,
                           nested.key.TimeAt(previous) * nested.rate, position < previous ? -1.0f : 1.0f});
    const TrackContext inner{outer.element, outer.instance, outer.path, *nested.sequence, head};
    evaluate_list({inner, &node, to_room, force}, *nested.sequence, node.FirstNestedNode());
}

// That of the sprite or the sequence that the track shows. The origin parameter is relative to it.
Point shown_origin(const TrackContext& context, CSequenceBaseTrack& track) {
    if (track.type == TrackType::Graphic) {
        const auto key = context.find_key<CGraphicTrackKey>(track);
        if (const CSprite* sprite = key ? Sprite_Get(key->spriteIndex) : nullptr)
            return {static_cast<float>(sprite->xoffset), static_cast<float>(sprite->yoffset)};
    } else if (track.type == TrackType::Sequence) {
        if (const NestedSequence nested =
                SequenceTrack_FindNested(track, context.sequence, context.head.position))
            return {nested.sequence->xorigin, nested.sequence->yorigin};
    }
    return {};
}

void refresh(const TrackContext& context, TrackEvalNode& node) {
    node.lastHead = context.head.position;
    node.EvaluateParameters(context.head.position, context.sequence.length);
    const Point origin = shown_origin(context, *node.track);
    node.xorigin += origin.x;
    node.yorigin += origin.y;
    node.BuildLocalMatrix();
    if (node.parent) node.InheritFromParent();
}

// While the head stands still the node is left as it is, with what scripts have written to it.
void evaluate_track(const Level& level, TrackEvalNode& node) {
    const TrackContext& context = level.context;
    const bool fresh = level.force || context.head.position != node.lastHead;
    if (fresh) refresh(context, node);
    const Matrix to_room = Matrix_Multiply(node.matrix, level.to_room);
    switch (node.track->type) {
        case TrackType::Graphic: SequenceTrack_EvaluateGraphic(context, node); break;
        case TrackType::Audio: SequenceTrack_EvaluateAudio(context, node, to_room); break;
        case TrackType::Instance: SequenceTrack_EvaluateInstances(context, node, to_room); break;
        case TrackType::Particle: SequenceTrack_EvaluateParticles(context, node); break;
        case TrackType::Sequence: evaluate_nested(context, node, to_room, fresh); break;
        default: break;
    }
    evaluate_list({context, &node, to_room, fresh}, *node.track);
}

// The node that has shown the track so far, or else the one in its place. Switching a track off or on moves
// those behind it.
TrackEvalNode& node_for(CSequenceBaseTrack& track, NodeList& nodes, size_t place, TrackEvalNode* parent) {
    while (nodes.size() <= place) nodes.push_back(GC_New<TrackEvalNode>(parent));
    if (nodes[place]->track != &track) {
        const auto own = std::ranges::find(nodes, &track, &TrackEvalNode::track);
        if (own != nodes.end()) std::swap(nodes[place], *own);
        nodes[place]->Show(track);
    }
    return *nodes[place];
}

void evaluate_list(const Level& level, const CTrackHolder& holder, size_t first_node) {
    NodeList& nodes = level.parent ? level.parent->activeTracks : level.context.instance.activeTracks;
    size_t next = first_node;
    for (CSequenceBaseTrack* track : holder.tracks()) {
        if (!track->HasNode()) continue;
        const PathStep step(level.context.path, *track);
        if (!step) return;
        evaluate_track(level, node_for(*track, nodes, next++, level.parent));
    }
}

}  // namespace

void Sequence_EvaluateTracks(const SequenceElement& element, const CSequence& sequence,
                             CSequenceInstance& instance) {
    NodePath path{sequence.serial};
    const HeadMove head{instance.headPosition, instance.lastHeadPosition, instance.headDirection};
    const Matrix to_room = SequenceElement_GetPlacement(element, sequence);
    for (auto& [key, state] : instance.audioStates) state.reached = false;
    evaluate_list({{element, instance, path, sequence, head}, nullptr, to_room, false}, sequence);
    // A track that is disabled, or lies in a nested sequence outside its keyframe, cannot stop its own
    // sounds.
    for (auto& [key, state] : instance.audioStates) {
        if (!state.reached) state.StopSound();
    }
}

}  // namespace skl
