// Tracks. They form a tree below their sequence: a track's children are its parameters, or what it groups.
#pragma once

#include <optional>

#include "runtime/sequences/model/keyframes.h"
#include "runtime/sequences/model/parameter_kind.h"

namespace skl {

class CSequenceBaseTrack;

// A sequence or a track. A track lies in the list of one holder at a time.
class CTrackHolder : public CSequenceBaseClass {
public:
    const std::vector<CSequenceBaseTrack*>& tracks() const { return tracks_; }
    // Takes them out of the lists that they lay in. None may be this holder or lie above it.
    void SetTracks(const std::vector<CSequenceBaseTrack*>& tracks);
    bool IsWithin(const CTrackHolder& other) const;

    void Trace(Tracer& tracer) const override;

protected:
    using CSequenceBaseClass::CSequenceBaseClass;

private:
    std::vector<CSequenceBaseTrack*> tracks_;
    CTrackHolder* holder_ = nullptr;
};

class CSequenceBaseTrack : public CTrackHolder {
public:
    // Its children are placed relative to its position, and not to its origin.
    static constexpr int kChildrenIgnoreOrigin = 1;

    // For the types without a class of their own. SequenceTrack_Create knows them all.
    explicit CSequenceBaseTrack(TrackType track_type);

    bool IsEnabled() const { return enabled; }
    bool IsVisible() const { return visible; }
    bool IsParameter() const { return type >= TrackType::Real && type <= TrackType::String; }
    // Whether a playing sequence has an evaluation node for it.
    bool HasNode() const { return enabled && !IsParameter(); }

    // Null when the link names no track, or leads round to this one.
    CSequenceBaseTrack* GetLinkedTrack();
    // The track whose keys this one plays: the last of its chain of links, or itself.
    CSequenceBaseTrack& GetSourceTrack() {
        CSequenceBaseTrack* source = this;
        while (source->linkTargetId && source->GetLinkedTrack()) source = source->link_target_;
        return *source;
    }
    // Null for the types without keys.
    CKeyFrameStore* GetLinkedKeyframeStore() { return GetSourceTrack().keyframeStore; }

    void Trace(Tracer& tracer) const override;
    void PreRelease() override;

    const int id;  // counts all tracks in the order of their construction
    const TrackType type;
    std::string name;
    ParameterKind subType = ParameterKind::None;
    int traits = 0;
    bool applyOnce = false;  // a parameter that is evaluated the first time only
    bool visible = true;
    bool enabled = true;
    std::optional<int> linkTargetId;
    std::vector<CAnimCurve*> curves;  // they leave the table when the track dies
    CKeyFrameStore* const keyframeStore;

protected:
    CSequenceBaseTrack(TrackType track_type, const NativeClass& native_class);

private:
    CSequenceBaseTrack* ResolveLink();

    CSequenceBaseTrack* link_target_ = nullptr;
};

// It is drawn from its children of the two types. Only scripts set the fields.
class CSequenceClipMaskTrack final : public CSequenceBaseTrack {
public:
    CSequenceClipMaskTrack();
    void Trace(Tracer& tracer) const override;

    CSequenceBaseTrack* mask = nullptr;
    CSequenceBaseTrack* subject = nullptr;
};

// Null for a number that is no type of track.
CSequenceBaseTrack* SequenceTrack_Create(TrackType type);

// The next track is number 0 again.
void SequenceTrack_ResetIds();

}  // namespace skl
