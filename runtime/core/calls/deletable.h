// Owning what scripts can delete by its id: lists, paths, cameras, sprites and so on.
//
// A script can run in the middle of a built-in or of the frame's own work: a struct's valueOf, a callback, an
// event of a rig. It may delete the very thing that is being worked on. So what is deleted leaves its table
// at once, but stays in memory until the end of the frame. Only what the running function has made itself is
// freed on the spot: nobody else can be using it, and a loop may make and delete any number.
#pragma once

#include <atomic>
#include <cstdint>
#include <memory>
#include <vector>

namespace skl {

// Stands on the stack while a game function runs.
class [[nodiscard]] RunningFunction {
public:
    RunningFunction() : caller_start_(start_) {
        start_ = now() + 1;
        now_.store(start_, std::memory_order_relaxed);
    }
    ~RunningFunction() { start_ = caller_start_; }
    RunningFunction(const RunningFunction&) = delete;
    RunningFunction& operator=(const RunningFunction&) = delete;

    // Time is counted in calls.
    static uint64_t now() { return now_.load(std::memory_order_relaxed); }
    // 0 while no function runs, and on other threads, which run none.
    static uint64_t start() { return start_; }

private:
    static inline std::atomic<uint64_t> now_ = 0;
    static inline thread_local constinit uint64_t start_ = 0;
    const uint64_t caller_start_;
};

void Deletable_Keep(std::shared_ptr<void> record);

// At the end of a frame, when no function runs.
void Deletable_FreeKept();

class DeleteWhenUnused {
public:
    DeleteWhenUnused() = default;
    template <typename Record>
    DeleteWhenUnused(std::default_delete<Record>) {}

    template <typename Record>
    void operator()(Record* record) const {
        std::unique_ptr<Record> owner(record);
        if (made_ < RunningFunction::start()) Deletable_Keep(std::move(owner));
    }

private:
    uint64_t made_ = RunningFunction::now();
};

// A std::unique_ptr converts to it.
template <typename Record>
using Deletable = std::unique_ptr<Record, DeleteWhenUnused>;

// As Slots (base/slots.h).
template <typename Record>
using DeletableSlots = std::vector<Deletable<Record>>;

}  // namespace skl
