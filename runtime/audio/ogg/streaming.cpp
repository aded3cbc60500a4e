#include "runtime/audio/ogg/streaming.h"

#include <chrono>
#include <utility>

#include "runtime/audio/al/al.h"
#include "runtime/core/reports/console.h"
#include "runtime/platform/clock.h"

namespace skl {
namespace {

using namespace al;

constexpr int64_t kTickMicroseconds = 16000;
constexpr size_t kLongestReport = 255;
constexpr size_t kLongestLog = 2047;

}  // namespace

StreamBuffers::StreamBuffers(int source) : source_(source), buffers_{alGenBuffer(), alGenBuffer()} {}

StreamBuffers::~StreamBuffers() {
    for (const int buffer : buffers_) alDeleteBuffer(buffer);
}

void StreamBuffers::Queue(int bytes, int channels, int rate) {
    alBufferData(buffers_[next_], FormatOf(channels, sizeof(int16_t)),
                 writable_bytes(FreeBlock()).first(bytes), rate);
    alSourceQueueBuffer(source_, buffers_[next_]);
    next_ = (next_ + 1) % kCount;
}

int StreamBuffers::QueuedCount() const { return alGetSourcei(source_, AL_BUFFERS_QUEUED); }
int StreamBuffers::ProcessedCount() const { return alGetSourcei(source_, AL_BUFFERS_PROCESSED); }
void StreamBuffers::UnqueueOne() const { alSourceUnqueueBuffer(source_); }

void StreamBuffers::Flush() const {
    const auto lock = ZVOpenAL_Lock();
    alSourceStop(source_);
    while (QueuedCount() > 0) UnqueueOne();
    alSourcei(source_, AL_BUFFER, 0);
}

bool StreamBuffers::RanDry() const {
    const auto lock = ZVOpenAL_Lock();
    return !IsPlayingOrPaused(source_) && QueuedCount() > ProcessedCount();
}

void StreamBuffers::SetName(std::string_view name) const {
    for (const int buffer : buffers_) ZVOpenAL_SetBufferName(buffer, name);
}

void StreamErrors::Report(const std::string& text) {
    const std::lock_guard lock(lock_);
    text_.append(text, 0, std::min(kLongestReport, kLongestLog - text_.size()));
}

void StreamErrors::ReportCall(const char* function, int code) {
    Report(format("%s returned %d -> %s\n", function, code, Ogg_ErrorText(code)));
}

void StreamErrors::Print(int thread_index) {
    const std::lock_guard lock(lock_);
    if (!text_.empty())
        g_ReleaseConsole.Output("Error (thread index %d): %s", thread_index,
                                std::exchange(text_, {}).c_str());
}

bool StreamWorker::Start(const char* name, ThreadPriority priority) {
    threaded_ = thread_.Start(name, priority, [this](Thread& thread) {
        using namespace std::chrono;
        for (int64_t rest = 0; thread.SleepFor(rest);) {
            const auto began = steady_clock::now();
            tick_();
            const int64_t took = duration_cast<microseconds>(steady_clock::now() - began).count();
            rest = std::max<int64_t>(kTickMicroseconds - took, 0);
        }
    });
    return threaded_;
}

void StreamWorker::Poll(bool even_if_not_due) {
    if (threaded_) return;
    const int64_t now = Timing_GetMicroseconds();
    if (!even_if_not_due && now - last_poll_ < kTickMicroseconds) return;
    last_poll_ = now;
    tick_();
}

}  // namespace skl
