#include "runtime/audio/end_of_playback.h"

#include <algorithm>
#include <vector>

#include "runtime/core/threads/thread.h"
#include "runtime/storage/async.h"

namespace skl {
namespace {

struct EndOfPlaybackRecord {
    int instance;
    int sound;
    bool was_stopped = false;
};

struct EndOfPlaybackManager {
    Mutex lock{"EndOfPlaybackManager Mutex"};
    std::vector<EndOfPlaybackRecord> records;  // the ended ones first, in the order of their ends
    size_t ended = 0;
};

// Never destroyed, because the device's thread may outlive main.
EndOfPlaybackManager& g_manager = *new EndOfPlaybackManager;

void end(int instance, bool was_stopped) {
    const std::lock_guard lock(g_manager.lock);
    const auto first_playing = g_manager.records.begin() + g_manager.ended;
    const auto record =
        std::find_if(first_playing, g_manager.records.end(),
                     [=](const EndOfPlaybackRecord& play) { return play.instance == instance; });
    if (record == g_manager.records.end()) return;
    record->was_stopped = was_stopped;
    std::rotate(first_playing, record, record + 1);
    ++g_manager.ended;
}

std::vector<EndOfPlaybackRecord> take_ended() {
    const std::lock_guard lock(g_manager.lock);
    const auto first_playing = g_manager.records.begin() + std::exchange(g_manager.ended, 0);
    std::vector ended(g_manager.records.begin(), first_playing);
    g_manager.records.erase(g_manager.records.begin(), first_playing);
    return ended;
}

}  // namespace

void EndOfPlaybackManager_AddVoice(int instance, int sound) {
    const std::lock_guard lock(g_manager.lock);
    g_manager.records.push_back({instance, sound});
}

void EndOfPlaybackManager_Forget(int instance) {
    const std::lock_guard lock(g_manager.lock);
    if (g_manager.records.size() > g_manager.ended && g_manager.records.back().instance == instance)
        g_manager.records.pop_back();
}

void EndOfPlaybackManager_MarkStopped(int instance) { end(instance, true); }
void EndOfPlaybackManager_ReportEnded(int instance) { end(instance, false); }

void EndOfPlaybackManager_FlushAll() {
    const std::lock_guard lock(g_manager.lock);
    while (g_manager.ended < g_manager.records.size())
        g_manager.records[g_manager.ended++].was_stopped = true;
}

void EndOfPlaybackManager_Dispatch() {
    for (const EndOfPlaybackRecord& record : take_ended()) {
        const int map = DS_Map_CreateWithPairs(
            {{"sound_id", record.instance}, {"asset_id", record.sound}, {"was_stopped", record.was_stopped}});
        Async_PostEvent(map, kAsyncAudioPlaybackEnded);
    }
}

void EndOfPlaybackManager_Reset() {
    EndOfPlaybackManager_FlushAll();
    take_ended();
}

}  // namespace skl
