// What voice streams and sync groups share: their pair of buffers, their error log and their worker.
#pragma once

#include <array>
#include <functional>

#include "runtime/audio/ogg/decoder.h"
#include "runtime/core/threads/thread.h"

namespace skl {

// Two blocks of samples, each behind an AL buffer: one is heard while the other is filled.
class StreamBuffers {
public:
    static constexpr int kBlockBytes = 16384;
    static constexpr int kCount = 2;

    explicit StreamBuffers(int source);
    ~StreamBuffers();
    StreamBuffers(const StreamBuffers&) = delete;
    StreamBuffers& operator=(const StreamBuffers&) = delete;

    // The block to fill next. Fewer than two may be queued.
    std::span<int16_t> FreeBlock() { return blocks_[next_]; }
    // Counted from the oldest. The mixer reads it in place, so it is changed only under the mixer's lock.
    std::span<int16_t> QueuedBlock(int index) {
        return blocks_[(next_ + kCount - QueuedCount() + index) % kCount];
    }
    void Queue(int bytes, int channels, int rate);

    int QueuedCount() const;
    int ProcessedCount() const;
    void UnqueueOne() const;
    // Stops the source and takes everything off it.
    void Flush() const;
    // It has stopped although there is more to hear, since the mixer got to the end before a refill did.
    bool RanDry() const;
    void SetName(std::string_view name) const;

private:
    const int source_;
    std::array<int, kCount> buffers_;
    std::array<std::array<int16_t, kBlockBytes / sizeof(int16_t)>, kCount> blocks_;
    int next_ = 0;
};

inline std::span<uint8_t> writable_bytes(std::span<int16_t> samples) {
    return {reinterpret_cast<uint8_t*>(samples.data()), samples.size_bytes()};
}

// Messages from a worker, for the main thread to print.
class StreamErrors {
public:
    void Report(const std::string& text);
    void ReportCall(const char* function, int code);
    void Print(int thread_index);

private:
    std::mutex lock_;
    std::string text_;
};

// Runs a tick every 16 ms on a thread of its own or, when that was never started, from Poll.
class StreamWorker {
public:
    explicit StreamWorker(std::function<void()> tick) : tick_(std::move(tick)) {}

    bool Start(const char* name, ThreadPriority priority);
    void Stop() { thread_.Stop(); }
    void Poll(bool even_if_not_due);

private:
    std::function<void()> tick_;
    int64_t last_poll_ = 0;
    bool threaded_ = false;
    Thread thread_;
};

}  // namespace skl
