// A sync group: several streams that are mixed into one before the mixer sees them, and so stay aligned to
// the sample. Commands take effect at the group's next tick; the last one given wins.
#pragma once

#include <optional>

#include "runtime/audio/ogg/streaming.h"

namespace skl {

class COggSyncGroup {
public:
    enum class Command { None, Stop, Start, Pause, Resume };
    enum class State { Stopped, Playing, Paused };

    struct TrackInfo {
        int sound_id;
        OggSource source;
        float gain = 1;
        int64_t length = 0;  // frames, once it has been started
    };

    struct Status {
        State state = State::Stopped;
        bool failed = false;  // a track could not be opened
        int underruns = 0;
        int64_t sync_position = 0;  // frames mixed
        int64_t length = 0;
        int rate = 0;
        int channels = 0;
    };

    COggSyncGroup(bool looping, int capacity);
    ~COggSyncGroup();

    // The track's index, or -1 when the group is full.
    int AddTrack(int sound_id, OggSource source);
    void RefreshGains(std::optional<float> (*gain_of)(int sound_id));
    void Send(Command command);

    Status GetStatus() const;
    std::vector<TrackInfo> GetTracks() const;
    float GetTrackPosition() const;  // seconds; -1 before the first start
    int source() const { return source_; }

    StreamErrors errors;
    StreamWorker worker{[this] { Tick(); }};

private:
    struct Track {
        OggDecoder decoder;
        float last_gain = 1;
        int64_t played = 0;
    };

    void Tick();
    void Start();
    void Service();
    void SetState(State state);
    void MixBlock();
    void MixTrack(Track& track, float gain);
    int ReadTrack(Track& track, std::span<uint8_t> out);

    const bool looping_;
    const int capacity_;
    const int source_;

    // Shared.
    mutable Mutex lock_{"OggMutex"};
    Command command_ = Command::None;
    std::vector<TrackInfo> infos_;
    Status status_;

    // The worker's own.
    std::vector<std::unique_ptr<Track>> tracks_;
    StreamBuffers buffers_{source_};
    int fading_ticks_ = 0;  // until a stopped group, which fades out like a paused one, lets go of its data
};

}  // namespace skl
