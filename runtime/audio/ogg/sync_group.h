// A sync group: several streams that are mixed into one before the mixer sees them, and so stay aligned to
// the sample. Its first track settles the channel count and the rate. Commands take effect at the group's
// next tick, in their order.
#pragma once

#include <optional>

#include "runtime/audio/ogg/block.h"

namespace skl {

class COggSyncGroup {
public:
    enum class Command { Stop, Start, Pause, Resume };
    enum class State { Stopped, Playing, Paused };

    struct TrackInfo {
        int sound_id;
        OggSource source;
        int channels;  // 0 when it cannot be read, which fails the start
        float gain = 1;
        int64_t length = 0;  // frames, once it has been started
    };

    struct Status {
        State state = State::Stopped;
        bool failed = false;  // a track could not be opened
        int underruns = 0;
        int64_t sync_position = 0;  // frames into the longest track, of what has been mixed
        int64_t length = 0;         // of that track, at the group's rate
        int rate = 0;
        int channels = 0;
    };

    COggSyncGroup(bool looping, int capacity);
    ~COggSyncGroup();

    // The track's index, or -1 when it has no place in the group.
    int AddTrack(TrackInfo track);
    void RefreshGains(std::optional<float> (*gain_of)(int sound_id));
    void Send(Command command);

    // What the commands so far come to, even if the tick has not taken them yet.
    State GetState() const;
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
        bool in_loop = false;
        // Only used at another rate than the group's: what was read ahead, and the place in it.
        std::vector<int16_t> ahead{};
        double place = 0;
    };

    struct Outcome {
        State state;
        bool stops = false;
        bool starts = false;  // anew, after the stop if there is one
    };

    static Outcome OutcomeOf(const std::vector<Command>& commands, State state);
    void Tick();
    void Start(State state);
    void Resume();
    void Service();
    int64_t PositionAfter(int64_t frames) const;
    void MixBlock();
    void MixTrack(Track& track, float gain);
    int ReadTrack(Track& track, std::span<int16_t> out);
    int ReadResampled(Track& track, std::span<int16_t> out);

    const bool looping_;
    const int capacity_;
    const int source_;

    // Shared.
    mutable Mutex lock_{"OggMutex"};
    std::vector<Command> commands_;
    std::vector<TrackInfo> infos_;
    Status status_;
    int64_t mixed_frames_ = 0;  // since the start

    // The worker's own.
    std::vector<std::unique_ptr<Track>> tracks_;
    StreamBuffers buffers_{source_};
    int fading_ticks_ = 0;  // until a stopped group, which fades out like a paused one, lets go of its data
};

}  // namespace skl
