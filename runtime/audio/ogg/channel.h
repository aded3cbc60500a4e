// One voice's stream. The main thread leaves requests; a worker takes them at its next tick, decodes, and
// keeps the voice's source fed.
#pragma once

#include <deque>
#include <optional>

#include "runtime/audio/ogg/block.h"

namespace skl {

class SOggChannel {
public:
    // A seek in a stream that is being heard fades over from the old place for so long.
    static constexpr int kFadeFrames = 128;

    SOggChannel(int source, StreamErrors& errors) : source_(source), errors_(errors), buffers_(source) {}

    // For the main thread. A play or a stop replaces whatever was asked before it.
    void Play(OggSource sound, float start_seconds, const SoundLoop& loop, int listener_mask);
    void Stop();
    void Seek(float seconds);
    void SetPaused(bool paused);
    void SetLoop(const SoundLoop& loop);
    void SetListenerMask(int mask);

    // From Play until the stream has ended, failed or been stopped, and has let go of the source.
    bool IsPlaying() const;
    bool IsPaused() const;
    // Of what is being heard, in seconds; the requested position while a play or a seek is under way.
    float GetPosition() const;

    // For the worker.
    void Tick();

private:
    struct Request {
        std::optional<OggSource> play;
        bool stop = false;
        std::optional<float> seek;
        std::optional<int64_t> asked_at{};  // HeardFrames() at the seek, unless the stream was not under way
    };

    void Open(OggSource sound);
    void StartAt(float seconds);
    bool Splice(float seconds, int64_t asked_at);
    void SeekDecoder(float seconds);
    int64_t HeardFrames() const;
    void Service();
    void Close();
    void Finish();
    void Refill();
    OggBlock Decode(std::span<int16_t> samples);
    void StartSource();

    const int source_;
    StreamErrors& errors_;

    // Shared. Decoding is done outside the lock, so the main thread never waits for it.
    mutable Mutex lock_{"OggMutex"};
    Request request_;
    bool playing_ = false;
    bool paused_ = false;
    SoundLoop loop_;
    int listener_mask_ = 1;
    std::optional<float> requested_position_;
    std::deque<OggBlock> position_map_;  // one entry for each queued buffer
    int64_t unqueued_frames_ = 0;        // since the source was started
    int64_t decoded_position_ = 0;
    int rate_ = 1;

    // The worker's own.
    OggDecoder decoder_;
    StreamBuffers buffers_;
    bool exhausted_ = false;
    bool in_loop_ = false;
};

}  // namespace skl
