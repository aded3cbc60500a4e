// A pool of worker threads for loading and decoding.
#pragma once

#include <functional>
#include <vector>

namespace skl {

class JobManager {
public:
    static constexpr int kNoToken = -1;

    // Without workers, as before Init, a job runs on the thread that submits or unblocks it.
    static void Init(int workers);
    // Finishes the queued jobs first.
    static void Shutdown();

    // The job counts towards `token`, and starts once every job of each token in `after` has finished.
    static void SubmitJob(std::function<void()> job, int token = kNoToken, std::vector<int> after = {});
    static int CreateTaskToken();

    static void WaitUntilIdle();
};

}  // namespace skl
