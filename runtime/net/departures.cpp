#include "runtime/net/departures.h"

#include <array>
#include <list>

#include "runtime/platform/clock.h"

namespace skl {
namespace {

constexpr int64_t kLongestDeparture = 60'000'000, kLongestFinish = 1'000'000, kRetryMicroseconds = 1000;

// Beyond these the oldest are cut off.
constexpr size_t kMostDepartures = 1024, kMostBytes = 4 * kMostPendingBytes;

struct Departure {
    // False once there is nothing left to wait for.
    bool Process();

    std::unique_ptr<ByteStream> stream;
    PendingBytes unsent;
    bool ended_writing = false;
    int64_t start = Timing_GetMicroseconds();
};

std::list<Departure> g_departures;

// What still arrives is read, because a peer may be waiting for that before it reads on.
bool Departure::Process() {
    std::array<uint8_t, 65536> ignored;
    stream->read(ignored);
    if (!unsent.WriteTo(*stream)) return false;
    if (!unsent.empty()) return true;
    if (!std::exchange(ended_writing, true)) stream->end_writing();
    return !stream->is_settled();
}

size_t count_bytes() {
    size_t total = 0;
    for (const Departure& departure : g_departures) total += departure.unsent.size();
    return total;
}

}  // namespace

void Departures_Add(std::unique_ptr<ByteStream> stream, PendingBytes unsent) {
    if (unsent.empty() && stream->is_settled()) return;
    g_departures.push_back({std::move(stream), std::move(unsent)});
    if (!g_departures.back().Process()) g_departures.pop_back();
    while (g_departures.size() > kMostDepartures || count_bytes() > kMostBytes) g_departures.pop_front();
}

void Departures_Process() {
    const int64_t now = Timing_GetMicroseconds();
    g_departures.remove_if([now](Departure& departure) {
        return !departure.Process() || now - departure.start > kLongestDeparture;
    });
}

void Departures_Finish() {
    const int64_t start = Timing_GetMicroseconds();
    for (Departures_Process(); !g_departures.empty(); Departures_Process()) {
        if (Timing_GetMicroseconds() - start > kLongestFinish) break;
        Timing_Sleep(kRetryMicroseconds, false);
    }
    g_departures.clear();
}

}  // namespace skl
