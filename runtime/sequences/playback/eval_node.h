// Evaluation nodes: what the tracks of a playing sequence amount to at its head. They form a tree like the
// tracks do, and keep their values from one evaluation to the next.
#pragma once

#include "runtime/base/matrix.h"
#include "runtime/sequences/model/track.h"

namespace skl {

class CSequence;
class TrackEvalNode;

using NodeList = std::vector<TrackEvalNode*>;
using ColourParts = std::array<float, 4>;  // red, green, blue and alpha

// Moves the origin to (0, 0), scales, rotates, and moves to the position.
Matrix Sequence_BuildPlacement(Point origin, Point scale, float degrees, Point position);

// What a node has of its track. Scripts write to it too.
struct TrackValues {
    Matrix matrix{};  // relative to the parent
    float lastHead = -1;

    // Kinds of parameter: those that have a value now, and those that need none again.
    uint32_t setMask = 0;
    uint32_t appliedOnceMask = 0;
    // By its own track or by a script, and not merely inherited.
    bool imageSpeedGiven = false, imageIndexGiven = false;

    float posx = 0, posy = 0;
    float rotation = 0;
    float scalex = 1, scaley = 1;
    float xorigin = 0, yorigin = 0;
    ColourParts colourMultiply{1, 1, 1, 1};
    ColourParts colourAdd{};
    float gain = 1, pitch = 1, falloff = 0;
    float imageindex = 0, imagespeed = 1;
    float imagePosition = 0;   // the image speed summed since the key began, or -1
    float lastImageTime = -1;  // up to which the sprite's messages have been queued

    // Each of the following has a meaning for one type of track.
    int spriteIndex = -1;
    int emitterIndex = -1, soundIndex = -1;
    int instanceID = -1;
    int sequenceID = -1;
    CSequence* sequence = nullptr;
    float frameSizeX = 0, frameSizeY = 0;
    float characterSpacing = 0, lineSpacing = 0, paragraphSpacing = 0;
};

// The properties of a node's values are those of the node.
template <typename Field>
TrackEvalNode& owner_of(Field TrackValues::*);

class TrackEvalNode final : public CSequenceBaseClass, public TrackValues {
public:
    explicit TrackEvalNode(TrackEvalNode* parent_node);

    // Begins anew with another track.
    void Show(CSequenceBaseTrack& shown) {
        if (std::exchange(track, &shown) != &shown) TrackValues::operator=({});
    }
    bool IsOfType(TrackType type) const { return track && track->type == type; }
    bool Has(ParameterKind kind) const { return (setMask & ParameterKind_Bit(kind)) != 0; }
    void Raise(ParameterKind kind) { setMask |= ParameterKind_Bit(kind); }

    // From the parameter tracks of its track. What none of them drives keeps its value.
    void EvaluateParameters(float head, float length);
    void BuildLocalMatrix();
    void InheritFromParent();

    // In activeTracks, those of a nested sequence follow those of the track's own children.
    size_t FirstNestedNode() const {
        return std::ranges::count_if(track->tracks(), &CSequenceBaseTrack::HasNode);
    }

    void Trace(Tracer& tracer) const override;

    CSequenceBaseTrack* track = nullptr;
    TrackEvalNode* const parent;
    NodeList activeTracks;

private:
    bool ApplyColour(CSequenceBaseTrack& parameter, float head, float length);
    bool ApplyReal(CSequenceBaseTrack& parameter, float head, float length);
};

}  // namespace skl
