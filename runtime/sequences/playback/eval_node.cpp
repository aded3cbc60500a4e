#include "runtime/sequences/playback/eval_node.h"

#include <cmath>

#include "runtime/base/colour.h"
#include "runtime/sequences/model/parameter_track.h"
#include "runtime/sequences/model/sequence.h"
#include "runtime/sequences/properties/classes.h"

namespace skl {
namespace {

using enum ParameterKind;
using Node = TrackEvalNode;

// The fields that the rows of a real track go to.
constexpr std::array<float Node::*, 2> fields_of(ParameterKind kind) {
    switch (kind) {
        case Gain: return {&Node::gain};
        case Pitch: return {&Node::pitch};
        case Falloff: return {&Node::falloff};
        case Rotation: return {&Node::rotation};
        case Position: return {&Node::posx, &Node::posy};
        case Scale: return {&Node::scalex, &Node::scaley};
        case Origin: return {&Node::xorigin, &Node::yorigin};
        case ImageSpeed: return {&Node::imagespeed};
        case ImageIndex: return {&Node::imageindex};
        case FrameSize: return {&Node::frameSizeX, &Node::frameSizeY};
        case CharacterSpacing: return {&Node::characterSpacing};
        case LineSpacing: return {&Node::lineSpacing};
        case ParagraphSpacing: return {&Node::paragraphSpacing};
        default: return {};
    }
}

// A link may lead to a track of another type, which then gives nothing.
template <typename Track>
Track* source_of(CSequenceBaseTrack& parameter) {
    CSequenceBaseTrack& source = parameter.GetSourceTrack();
    return source.type == parameter.type ? static_cast<Track*>(&source) : nullptr;
}

float image_position(CSequenceBaseTrack& track, const CSequenceRealTrack* speed, float head, float length) {
    const bool shows_images = track.type == TrackType::Graphic || track.type == TrackType::Instance;
    const CKeyFrameStore* store = speed && shows_images ? track.GetLinkedKeyframeStore() : nullptr;
    const int index = store ? store->FindKeyframeAt(head, length) : -1;
    return index < 0 ? -1 : speed->IntegrateRow(0, store->keyframes[index]->frame, head).value_or(-1);
}

}  // namespace

Matrix Sequence_BuildPlacement(Point origin, Point scale, float degrees, Point position) {
    Matrix m = Matrix_BuildRotationZ(degrees);
    const Point shift{-origin.x * scale.x, -origin.y * scale.y};
    m[12] = shift.x * m[0] + shift.y * m[4] + position.x;
    m[13] = shift.x * m[1] + shift.y * m[5] + position.y;
    for (const int column : {0, 1}) {
        m[column] *= scale.x;
        m[4 + column] *= scale.y;
    }
    return m;
}

TrackEvalNode::TrackEvalNode(TrackEvalNode* parent_node)
    : CSequenceBaseClass(SequenceObjectKind::kEvalNode, kEvalNodeClass), parent(parent_node) {}

bool TrackEvalNode::ApplyColour(CSequenceBaseTrack& parameter, float head, float length) {
    const bool adds = parameter.subType == BlendAdd;
    if (!adds && parameter.subType != BlendMultiply) return false;
    auto* source = source_of<CSequenceColorTrack>(parameter);
    const uint32_t neutral = adds ? 0 : kColourWhite | kAlphaMask;
    const uint32_t colour = source ? source->Evaluate(head, length).value_or(neutral) : neutral;
    (adds ? colourAdd : colourMultiply) = Colour_ToChannels(colour);
    return true;
}

bool TrackEvalNode::ApplyReal(CSequenceBaseTrack& parameter, float head, float length) {
    const auto fields = fields_of(parameter.subType);
    auto* source = source_of<CSequenceRealTrack>(parameter);
    for (int row = 0; source && row < std::ssize(fields) && fields[row]; ++row)
        this->*fields[row] = source->EvaluateRow(row, head, length).value_or(this->*fields[row]);
    imageIndexGiven |= parameter.subType == ImageIndex;
    if (parameter.subType == ImageSpeed) {
        imageSpeedGiven = true;
        imagePosition = image_position(*track, source, head, length);
    }
    return fields[0] != nullptr;
}

void TrackEvalNode::EvaluateParameters(float head, float length) {
    // What a parent drives all the time must be combined with it all the time, and the origin is always
    // cleared.
    const uint32_t may_stay =
        (parent ? ~parent->setMask | parent->appliedOnceMask : ~0u) & ~ParameterKind_Bit(Origin);
    xorigin = yorigin = 0;
    setMask = 0;
    imageSpeedGiven = imageIndexGiven = false;

    uint32_t once = appliedOnceMask & may_stay;
    for (CSequenceBaseTrack* parameter : track->tracks()) {
        if (!parameter->IsParameter() || !parameter->IsEnabled()) continue;
        const uint32_t bit = ParameterKind_Bit(parameter->subType);
        if (parameter->applyOnce && ((once | setMask) & bit)) continue;
        once = parameter->applyOnce ? once | bit : once & ~bit;
        const bool applied = parameter->type == TrackType::Colour
                                 ? ApplyColour(*parameter, head, length)
                                 : parameter->type == TrackType::Real && ApplyReal(*parameter, head, length);
        if (applied) setMask |= bit;
    }
    appliedOnceMask = once & may_stay;
}

void TrackEvalNode::BuildLocalMatrix() {
    matrix = Sequence_BuildPlacement({xorigin, yorigin}, {scalex, scaley}, rotation, {posx, posy});
}

void TrackEvalNode::InheritFromParent() {
    if (!(parent->track->traits & CSequenceBaseTrack::kChildrenIgnoreOrigin)) {
        matrix[12] += parent->xorigin;
        matrix[13] += parent->yorigin;
    }
    const auto inherit = [&](ParameterKind kind, float& own, float parents, auto combine) {
        if (Has(kind) || parent->Has(kind)) own = Has(kind) ? combine(own, parents) : parents;
    };
    for (size_t part = 0; part < colourAdd.size(); ++part) {
        inherit(BlendMultiply, colourMultiply[part], parent->colourMultiply[part], std::multiplies{});
        inherit(BlendAdd, colourAdd[part], parent->colourAdd[part], std::plus{});
    }
    for (const ParameterKind kind : {Gain, Pitch, Falloff, ImageSpeed}) {
        const auto field = fields_of(kind)[0];
        inherit(kind, this->*field, parent->*field, std::multiplies{});
    }
    inherit(ImageIndex, imageindex, parent->imageindex, std::plus{});
    setMask |= parent->setMask;
}

void TrackEvalNode::Trace(Tracer& tracer) const {
    tracer.mark(track);
    tracer.mark(parent);
    tracer.mark(sequence);
    tracer.mark_all(activeTracks);
}

}  // namespace skl
