// Named locks and worker threads. Workers never touch script values; they hand results to the main thread.
#pragma once

#include <atomic>
#include <condition_variable>
#include <functional>
#include <mutex>
#include <string>
#include <thread>

#include "runtime/platform/process.h"

namespace skl {

// The thread that holds it may take it again. Use it with std::scoped_lock.
class Mutex : public std::recursive_mutex {
public:
    explicit Mutex(const char* name) : name_(name) {}
    const char* name() const { return name_; }

private:
    const char* name_;
};

// Held from the end of a frame's wait to the end of the frame.
inline std::recursive_mutex g_pBufferMutex;

// Destroying a thread asks it to stop and waits for it.
class Thread {
public:
    Thread() = default;
    ~Thread() { Stop(); }

    // False when the system has no thread to give.
    bool Start(std::string name, ThreadPriority priority, std::function<void(Thread&)> body);
    void RequestStop();
    void Join();
    void Stop();

    bool running() const { return running_; }
    bool stop_requested() const { return stop_requested_; }

    // For the body: waits in real time. False as soon as the thread is asked to stop.
    bool SleepFor(int64_t microseconds);

private:
    std::thread thread_;
    std::mutex stop_lock_;
    std::condition_variable stop_signal_;
    std::atomic<bool> running_ = false;
    std::atomic<bool> stop_requested_ = false;
};

}  // namespace skl
