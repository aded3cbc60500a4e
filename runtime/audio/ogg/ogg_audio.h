// The owner of all streaming: a channel for every voice, shared out among four threads, and the sync groups.
// Main thread only.
#pragma once

#include "runtime/audio/ogg/channel.h"
#include "runtime/audio/ogg/sync_group.h"

namespace skl {

class COggAudio {
public:
    // Without threads, everything is served by Poll.
    void Init(std::vector<int> sources, bool use_threads);
    void Shutdown();

    // The channel of the voice with this source index. Its thread starts with the first use.
    SOggChannel& GetChannel(int source_index);

    bool IsPolling() const { return polling_; }
    void Poll(bool even_if_not_due);
    // Prints what the workers reported, and destroys the groups that failed.
    void Update();

    // The lowest free index, or -1.
    int CreateSyncGroup(bool looping);
    void DestroySyncGroup(int index);
    COggSyncGroup* FindSyncGroup(int index) const;
    int SyncGroupSlots() const { return static_cast<int>(groups_.size()); }

    int debug_group = 0;  // the one that the overlay shows; -1 for none

private:
    static constexpr int kThreads = 4;

    // Thread t serves the sources t, t + 4 and so on.
    struct COggThread {
        StreamErrors errors;
        std::deque<SOggChannel> channels;
        StreamWorker worker{[this] {
            for (SOggChannel& channel : channels) channel.Tick();
        }};
    };

    void StartThread(int index);

    std::vector<int> sources_;
    bool use_threads_ = true;
    bool polling_ = false;
    std::array<std::unique_ptr<COggThread>, kThreads> threads_;
    std::vector<std::unique_ptr<COggSyncGroup>> groups_;
};

}  // namespace skl
