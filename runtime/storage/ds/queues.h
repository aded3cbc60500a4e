// The three containers that hand their values back in an order of their own: stack, queue and priority queue.
// They own no nested structures. A pointer they give is null when there is no such value.
#pragma once

#include <string>
#include <string_view>

#include "runtime/storage/ds/registry.h"

namespace skl {

class CDS_Stack {
public:
    int Size() const { return static_cast<int>(items_.size()); }
    bool Empty() const { return items_.empty(); }
    const RValue* Top() const { return Empty() ? nullptr : &items_.back(); }
    // From the top.
    RValue* ElementAt(int position) {
        return position >= 0 && position < Size() ? &items_.rbegin()[position] : nullptr;
    }

    void Push(RValue value) { items_.push_back(std::move(value)); }
    // Undefined when empty.
    RValue Pop();
    void Clear() { items_.clear(); }
    void Assign(const CDS_Stack& source) { *this = source; }

    std::string WriteToText() const;
    bool ReadFromText(std::string_view text, bool legacy);
    void Trace(Tracer& tracer) const;

private:
    std::vector<RValue> items_;
};

class CDS_Queue {
public:
    int Size() const { return tail_ - head_; }
    bool Empty() const { return head_ == tail_; }
    const RValue* Head() const { return Empty() ? nullptr : &slots_[head_]; }
    const RValue* Tail() const { return Empty() ? nullptr : &slots_[tail_ - 1]; }
    // From the head.
    RValue* ElementAt(int position) {
        return position >= 0 && position < Size() ? &slots_[head_ + position] : nullptr;
    }

    void Enqueue(RValue value);
    // Undefined when empty.
    RValue Dequeue();
    void Clear();
    void Assign(const CDS_Queue& source) { *this = source; }

    std::string WriteToText() const;
    bool ReadFromText(std::string_view text, bool legacy);
    void Trace(Tracer& tracer) const;

private:
    // The text form holds every slot, in use or not, so their number and contents are kept exactly.
    std::vector<RValue> slots_;
    int head_ = 0;
    int tail_ = 0;
};

// The pairs are unsorted, and the last one fills the hole that a deletion leaves. Among equal priorities the
// one stored first wins.
class CDS_Priority {
public:
    int Size() const { return static_cast<int>(pairs_.size()); }
    bool Empty() const { return pairs_.empty(); }
    const RValue* FindMax() const { return Empty() ? nullptr : &pairs_[Extreme(true)].value; }
    const RValue* FindMin() const { return Empty() ? nullptr : &pairs_[Extreme(false)].value; }
    const RValue* FindPriority(const RValue& value) const;
    // In the order of storage.
    RValue* ElementAt(int position) {
        return position >= 0 && position < Size() ? &pairs_[position].value : nullptr;
    }
    const RValue& PriorityAt(int position) const { return pairs_.at(position).priority; }

    void Add(RValue value, RValue priority) { pairs_.push_back({std::move(value), std::move(priority)}); }
    void ChangePriority(const RValue& value, RValue priority);
    void DeleteValue(const RValue& value);
    // The real 0 when empty.
    RValue DeleteMax() { return Empty() ? RValue() : Remove(Extreme(true)); }
    RValue DeleteMin() { return Empty() ? RValue() : Remove(Extreme(false)); }
    void Clear() { pairs_.clear(); }
    void Assign(const CDS_Priority& source) { *this = source; }

    std::string WriteToText() const;
    bool ReadFromText(std::string_view text, bool legacy);
    void Trace(Tracer& tracer) const;

private:
    struct Pair {
        RValue value;
        RValue priority;
    };

    int PositionOf(const RValue& value) const;  // -1 for none
    int Extreme(bool highest) const;
    RValue Remove(int position);

    std::vector<Pair> pairs_;
};

}  // namespace skl
