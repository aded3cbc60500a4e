// The properties of sequences and of their tracks.
#include "runtime/core/reports/console.h"
#include "runtime/sequences/model/parameter_track.h"
#include "runtime/sequences/model/sequence.h"
#include "runtime/sequences/properties/accessors.h"
#include "runtime/sequences/properties/classes.h"
#include "runtime/sequences/properties/keyframe_list.h"

namespace skl {
namespace {

using namespace accessors;
using Track = CSequenceBaseTrack;

template <typename Enum>
void set_choice(Enum& choice, Enum highest, const RValue& value, const char* property, const char* owner) {
    const Enum wanted = from_value<Enum>(value);
    if (wanted >= Enum{0} && wanted <= highest) {
        choice = wanted;
    } else {
        g_DebugConsole.Output("Trying to set %s property of %s to out-of-bounds value %f\n", property, owner,
                              RValue_ToReal(value));
    }
}

void set_loopmode(CSequence& sequence, const RValue& value) {
    set_choice(sequence.loopmode, LoopMode::PingPong, value, "loopmode", "sequence");
}

void set_speed_type(CSequence& sequence, const RValue& value) {
    set_choice(sequence.playbackSpeedType, PlaybackSpeedType::FramesPerGameFrame, value, "playbackSpeedType",
               "sequence");
}

void set_interpolation(CSequenceParameterTrack& track, const RValue& value) {
    set_choice(track.interpolation, Interpolation::Linear, value, "interpolation", "track");
}

template <auto Store>
RValue get_event_keyframes(CSequence& sequence) {
    return get_keyframes(sequence.*Store, kNoIndex);
}

template <auto Store>
void set_event_keyframes(CSequence& sequence, const RValue& value, int index) {
    set_keyframes(*(sequence.*Store), value, index);
}

template <auto Store>
constexpr PropertyRow event_keyframes(const char* name) {
    return {name, reads<get_event_keyframes<Store>>, writes_at<set_event_keyframes<Store>>};
}

RValue get_tracks(CTrackHolder& holder, int index) { return list_or_item(holder.tracks(), index); }

// A sequence turns them round, as it does with those of the data file.
void set_tracks(CTrackHolder& holder, const RValue& value, int index) {
    auto tracks = assigned_objects<Track>(value, index, "tracks", "a track");
    if (!tracks) return;
    if (std::ranges::any_of(*tracks, [&](const Track* track) { return holder.IsWithin(*track); }))
        return Error_Raise("Can't make a track a child of itself");
    if (holder.kind() == SequenceObjectKind::kSequence) std::ranges::reverse(*tracks);
    holder.SetTracks(*tracks);
}

void set_track_name(Track& track, const RValue& value) {
    track.name = from_value<std::string>(value);
    track.subType = ParameterKind_FromName(track.name);
}

RValue get_traits(Track& track) { return RValue::int32(track.traits); }
bool is_linked(Track& track) { return track.GetLinkedTrack() != nullptr; }
Track* get_linked_track(Track& track) { return track.GetLinkedTrack(); }
RValue get_track_keyframes(Track& track, int index) {
    return get_keyframes(track.GetLinkedKeyframeStore(), index);
}

void set_track_keyframes(Track& track, const RValue& value, int index) {
    if (CKeyFrameStore* store = track.GetLinkedKeyframeStore()) return set_keyframes(*store, value, index);
    if (is_whole_list(index, "keyframes")) Error_Raise("Track data is corrupted");
}

template <auto Part, TrackType kType>
void set_clip_part(CSequenceClipMaskTrack& clip, const RValue& value) {
    Track* track = value.as<Track>();
    if (!track || track->type != kType) {
        return Error_Raise("Attempting to set %s track to an invalid value",
                           kType == TrackType::ClipMask_Mask ? "mask" : "subject");
    }
    clip.*Part = track;
}

constexpr PropertyRow kTracks = {"tracks", reads_at<get_tracks>, writes_at<set_tracks>};

constexpr PropertyRow kSequenceProperties[] = {
    field<&CSequence::name>("name"),
    {"loopmode", reads<&CSequence::loopmode>, writes<set_loopmode>},
    field<&CSequence::playbackSpeed>("playbackSpeed"),
    {"playbackSpeedType", reads<&CSequence::playbackSpeedType>, writes<set_speed_type>},
    field_from_zero<&CSequence::length>("length"),
    field<&CSequence::xorigin>("xorigin"),
    field<&CSequence::yorigin>("yorigin"),
    field_from_zero<&CSequence::volume>("volume"),
    event_keyframes<&CSequence::messageEventKeyframes>("messageEventKeyframes"),
    event_keyframes<&CSequence::momentKeyframes>("momentKeyframes"),
    kTracks,
};

template <typename... Rows>
constexpr auto track_properties(Rows... more) {
    return std::to_array<PropertyRow>({
        {"type", reads<&Track::type>},
        {"name", reads<&Track::name>, writes<set_track_name>},
        {"subType", reads<&Track::subType>},
        {"traits", reads<get_traits>, writes<&Track::traits>},
        kTracks,
        field<&Track::visible>("visible"),
        field<&Track::enabled>("enabled"),
        {"linked", reads<is_linked>},
        {"linkedTrack", reads<get_linked_track>},
        {"keyframes", reads_at<get_track_keyframes>, writes_at<set_track_keyframes>},
        more...,
    });
}

template <auto Part, TrackType kType>
constexpr PropertyRow clip_part(const char* name) {
    return {name, reads<Part>, writes<set_clip_part<Part, kType>>};
}

constexpr auto kTrackProperties = track_properties();
constexpr auto kClipMaskProperties =
    track_properties(clip_part<&CSequenceClipMaskTrack::mask, TrackType::ClipMask_Mask>("mask"),
                     clip_part<&CSequenceClipMaskTrack::subject, TrackType::ClipMask_Subject>("subject"));
constexpr auto kParameterProperties = track_properties(
    PropertyRow{"interpolation", reads<&CSequenceParameterTrack::interpolation>, writes<set_interpolation>});

}  // namespace

const NativeClass kSequenceClass = {"Sequence", "SequencePrototype", kSequenceProperties};
const NativeClass kTrackClass = {"SequenceTrack", "SequenceTrackPrototype", kTrackProperties};
const NativeClass kRealTrackClass = {"SequenceRealTrack", "SequenceRealTrackPrototype", kParameterProperties};
const NativeClass kColourTrackClass = {"SequenceColourTrack", "SequenceColourPrototype",
                                       kParameterProperties};
const NativeClass kClipMaskTrackClass = {"SequenceClipMaskTrack", "SequenceClipMaskTrackPrototype",
                                         kClipMaskProperties};

}  // namespace skl
