// Owning what scripts can delete by its id: lists, paths, cameras, sprites and so on.
//
// A script can run in the middle of a built-in or of the frame's own work: a struct's valueOf, a callback, an
// event of a rig. It may delete the very thing that is being worked on. So what is deleted leaves its table
// at once, but its memory is kept for as long as somebody may be using it.
//
// Only the runtime holds pointers to these things; game functions know their ids. While a function runs,
// whoever has called it stands still, and so can hold only what was made before the function began. What was
// made later is free once the function itself is at work again, and none of the built-ins that it has called.
// What is older than any running function is free when the frame has finished a piece of its own work.
#pragma once

#include <algorithm>
#include <atomic>
#include <cstdint>
#include <limits>
#include <memory>
#include <vector>

namespace skl {

void Deletable_Keep(uint64_t made, std::shared_ptr<void> record);
void Deletable_FreeMadeSince(uint64_t time);

// Time is counted in calls of functions, from 1.
struct DeletableState {
    static constexpr uint64_t kNever = std::numeric_limits<uint64_t>::max();

    static inline std::atomic<uint64_t> now = 1;
    static inline uint64_t youngest_kept = 0;  // when it was made; 0 while nothing is kept

    // When the running function began: 0 while none runs, and on other threads, which run none.
    static inline thread_local constinit uint64_t function_start = 0;
    // The same while the function itself is at work. Never while the runtime is.
    static inline uint64_t unused_since = kNever;
};

// Stands on the stack while a game function runs.
class [[nodiscard]] RunningFunction {
public:
    RunningFunction()
        : caller_start_(DeletableState::function_start), caller_unused_since_(DeletableState::unused_since) {
        const uint64_t start = DeletableState::now.load(std::memory_order_relaxed) + 1;
        DeletableState::now.store(start, std::memory_order_relaxed);
        DeletableState::function_start = DeletableState::unused_since = start;
    }
    ~RunningFunction() {
        const uint64_t unused_since = std::min(DeletableState::function_start, caller_unused_since_);
        DeletableState::function_start = caller_start_;
        DeletableState::unused_since = caller_unused_since_;
        if (DeletableState::youngest_kept >= unused_since) Deletable_FreeMadeSince(unused_since);
    }
    RunningFunction(const RunningFunction&) = delete;
    RunningFunction& operator=(const RunningFunction&) = delete;

private:
    const uint64_t caller_start_;
    const uint64_t caller_unused_since_;
};

// Stands on the stack while a built-in runs, and wherever else the runtime calls a function.
class [[nodiscard]] RunningBuiltin {
public:
    RunningBuiltin() : caller_unused_since_(DeletableState::unused_since) {
        DeletableState::unused_since = DeletableState::kNever;
    }
    ~RunningBuiltin() { DeletableState::unused_since = caller_unused_since_; }
    RunningBuiltin(const RunningBuiltin&) = delete;
    RunningBuiltin& operator=(const RunningBuiltin&) = delete;

private:
    const uint64_t caller_unused_since_;
};

// After a call that a function may have made. It does nothing if a built-in has made it.
inline void Deletable_FreeUnused() {
    const uint64_t since = DeletableState::unused_since;
    if (DeletableState::youngest_kept >= since) Deletable_FreeMadeSince(since);
}

// For the frame, where it holds none of these things. It does nothing while a function runs.
inline void Deletable_FreeKept() {
    if (DeletableState::youngest_kept > 0 && DeletableState::function_start == 0) Deletable_FreeMadeSince(0);
}

class DeleteWhenUnused {
public:
    DeleteWhenUnused() = default;
    template <typename Record>
    DeleteWhenUnused(std::default_delete<Record>) {}

    template <typename Record>
    void operator()(Record* record) const {
        std::unique_ptr<Record> owner(record);
        if (made_ < DeletableState::function_start) Deletable_Keep(made_, std::move(owner));
    }

private:
    uint64_t made_ = DeletableState::now.load(std::memory_order_relaxed);
};

// A std::unique_ptr converts to it.
template <typename Record>
using Deletable = std::unique_ptr<Record, DeleteWhenUnused>;

// As Slots (base/slots.h).
template <typename Record>
using DeletableSlots = std::vector<Deletable<Record>>;

}  // namespace skl
