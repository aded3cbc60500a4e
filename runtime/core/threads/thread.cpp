#include "runtime/core/threads/thread.h"

#include <system_error>

namespace skl {

bool Thread::Start(std::string name, ThreadPriority priority, std::function<void(Thread&)> body) {
    Stop();
    stop_requested_ = false;
    running_ = true;
    try {
        thread_ = std::thread([this, name = std::move(name), priority, body = std::move(body)] {
            Process_DescribeThisThread(name, priority);
            body(*this);
            running_ = false;
        });
        return true;
    } catch (const std::system_error&) {
        running_ = false;
        return false;
    }
}

void Thread::RequestStop() {
    const std::scoped_lock lock(stop_lock_);
    stop_requested_ = true;
    stop_signal_.notify_all();
}

void Thread::Join() {
    if (thread_.joinable()) thread_.join();
}

void Thread::Stop() {
    RequestStop();
    Join();
}

bool Thread::SleepFor(int64_t microseconds) {
    std::unique_lock lock(stop_lock_);
    return !stop_signal_.wait_for(lock, std::chrono::microseconds(microseconds),
                                  [this] { return stop_requested(); });
}

}  // namespace skl
