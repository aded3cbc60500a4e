#include "runtime/core/threads/jobs.h"

#include <algorithm>
#include <list>
#include <set>
#include <utility>

#include "runtime/core/threads/thread.h"

namespace skl {
namespace {

struct Job {
    std::function<void()> run;
    int token;
    std::vector<int> after;
};

struct Pool {
    ~Pool() { JobManager::Shutdown(); }

    // Runs one job that waits for nothing, with the lock released meanwhile. False when there is none.
    bool run_one(std::unique_lock<std::mutex>& held) {
        const auto ready = std::ranges::find_if(queue, [this](const Job& job) {
            return std::ranges::none_of(job.after, [this](int token) { return unfinished.contains(token); });
        });
        if (ready == queue.end()) return false;
        Job job = std::move(*ready);
        queue.erase(ready);

        held.unlock();
        std::exchange(job.run, nullptr)();
        held.lock();
        unfinished.erase(unfinished.find(job.token));
        changed.notify_all();
        return true;
    }

    void work() {
        std::unique_lock held(lock);
        while (!stopping) {
            if (!run_one(held)) changed.wait(held);
        }
    }

    std::mutex lock;
    std::condition_variable changed;
    std::list<Job> queue;
    std::multiset<int> unfinished;  // the tokens of queued and running jobs
    std::list<Thread> workers;
    int last_token = 0;
    bool stopping = false;
};

Pool g_pool;

}  // namespace

void JobManager::Init(int workers) {
    Shutdown();
    g_pool.stopping = false;
    for (int i = 0; i < workers; ++i) {
        Thread& worker = g_pool.workers.emplace_back();
        if (!worker.Start("Job Worker", ThreadPriority::Normal, [](Thread&) { g_pool.work(); })) {
            g_pool.workers.pop_back();
        }
    }
}

void JobManager::Shutdown() {
    WaitUntilIdle();
    {
        const std::scoped_lock held(g_pool.lock);
        g_pool.stopping = true;
        g_pool.changed.notify_all();
    }
    g_pool.workers.clear();
}

void JobManager::SubmitJob(std::function<void()> job, int token, std::vector<int> after) {
    std::unique_lock held(g_pool.lock);
    g_pool.queue.push_back({std::move(job), token, std::move(after)});
    g_pool.unfinished.insert(token);
    g_pool.changed.notify_all();
    while (g_pool.workers.empty() && g_pool.run_one(held)) continue;
}

int JobManager::CreateTaskToken() {
    const std::scoped_lock held(g_pool.lock);
    return ++g_pool.last_token;
}

void JobManager::WaitUntilIdle() {
    std::unique_lock held(g_pool.lock);
    g_pool.changed.wait(held, [] { return g_pool.unfinished.empty(); });
}

}  // namespace skl
