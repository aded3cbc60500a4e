#include "runtime/audio/ogg/ogg_audio.h"

#include <cerrno>

#include "runtime/base/slots.h"
#include "runtime/core/reports/console.h"

namespace skl {

void COggAudio::Init(std::vector<int> sources, bool use_threads) {
    sources_ = std::move(sources);
    use_threads_ = use_threads;
    polling_ = !use_threads;
}

void COggAudio::Shutdown() {
    for (auto& thread : threads_) thread.reset();
    for (int index = 0; index < SyncGroupSlots(); ++index) DestroySyncGroup(index);
}

void COggAudio::StartThread(int index) {
    COggThread& thread = *(threads_[index] = std::make_unique<COggThread>());
    for (size_t source = index; source < sources_.size(); source += kThreads)
        thread.channels.emplace_back(sources_[source], thread.errors);
    if (polling_ || thread.worker.Start("OggThread", ThreadPriority::TimeCritical)) return;
    g_ReleaseConsole.Output("Error %d creating ogg thread, swapping to main thread polling\n", EAGAIN);
    polling_ = true;
}

SOggChannel& COggAudio::GetChannel(int source_index) {
    const int thread = source_index % kThreads;
    if (!threads_[thread]) StartThread(thread);
    return threads_[thread]->channels[source_index / kThreads];
}

void COggAudio::Poll(bool even_if_not_due) {
    for (const auto& thread : threads_)
        if (thread) thread->worker.Poll(even_if_not_due);
    for (const auto& group : groups_)
        if (group) group->worker.Poll(even_if_not_due);
}

void COggAudio::Update() {
    if (polling_) Poll(false);
    for (int index = 0; index < kThreads; ++index)
        if (threads_[index]) threads_[index]->errors.Print(index);
    for (int index = 0; index < SyncGroupSlots(); ++index) {
        if (!groups_[index]) continue;
        groups_[index]->errors.Print(index);
        if (groups_[index]->GetStatus().failed) DestroySyncGroup(index);
    }
}

int COggAudio::CreateSyncGroup(bool looping) {
    const int capacity = (static_cast<int>(sources_.size()) + kThreads - 1) / kThreads;
    auto group = std::make_unique<COggSyncGroup>(looping, capacity);
    if (use_threads_ && !group->worker.Start("Ogg Sync Thread", ThreadPriority::Low)) {
        g_ReleaseConsole.Output("Error %d creating ogg thread\n", EAGAIN);
        return -1;
    }
    return put_in_free_slot(groups_, std::move(group));
}

void COggAudio::DestroySyncGroup(int index) {
    COggSyncGroup* group = FindSyncGroup(index);
    if (!group) return;
    group->worker.Stop();
    group->errors.Print(index);
    groups_[index].reset();
}

COggSyncGroup* COggAudio::FindSyncGroup(int index) const { return slot_at(groups_, index); }

}  // namespace skl
