#include "runtime/storage/ds/queues.h"

#include "runtime/core/collector/gc.h"
#include "runtime/storage/ds/text_form.h"

namespace skl {
namespace {

constexpr int kQueueStep = 16;

}  // namespace

RValue CDS_Stack::Pop() {
    if (Empty()) return RValue::undefined();
    RValue top = std::move(items_.back());
    items_.pop_back();
    return top;
}

std::string CDS_Stack::WriteToText() const {
    CStream stream = DS_BeginText(DsTextKind::Stack, {Size()});
    DS_WriteValues(stream, items_);
    return stream.ConvertToString();
}

bool CDS_Stack::ReadFromText(std::string_view text, bool legacy) {
    return DS_ReadText(text, DsTextKind::Stack, legacy, [this](CStream& stream, DsRecordMode mode) {
        items_ = DS_ReadValues(stream, mode, stream.ReadInteger());
    });
}

void CDS_Stack::Trace(Tracer& tracer) const { tracer.mark_all(items_); }

void CDS_Queue::Enqueue(RValue value) {
    if (tail_ == std::ssize(slots_)) slots_.resize(tail_ + kQueueStep);
    slots_[tail_++] = std::move(value);
}

RValue CDS_Queue::Dequeue() {
    if (Empty()) return RValue::undefined();
    RValue oldest = std::exchange(slots_[head_++], 0);
    if (head_ > kQueueStep && head_ > tail_ / 2) {
        for (int from = head_; from < tail_; ++from) slots_[from - head_] = std::exchange(slots_[from], 0);
        tail_ -= std::exchange(head_, 0);
    }
    return oldest;
}

void CDS_Queue::Clear() {
    std::ranges::fill(slots_, RValue::undefined());
    head_ = tail_ = 0;
}

std::string CDS_Queue::WriteToText() const {
    CStream stream = DS_BeginText(DsTextKind::Queue, {tail_, head_, static_cast<int>(slots_.size())});
    DS_WriteValues(stream, slots_);
    return stream.ConvertToString();
}

bool CDS_Queue::ReadFromText(std::string_view text, bool legacy) {
    return DS_ReadText(text, DsTextKind::Queue, legacy, [this](CStream& stream, DsRecordMode mode) {
        const int tail = stream.ReadInteger();
        const int head = stream.ReadInteger();
        const int capacity = stream.ReadInteger();
        if (head < 0 || head > tail || tail > capacity) throw ReadError("bad queue");
        slots_ = DS_ReadValues(stream, mode, capacity);
        head_ = head;
        tail_ = tail;
    });
}

void CDS_Queue::Trace(Tracer& tracer) const { tracer.mark_all(slots_); }

int CDS_Priority::PositionOf(const RValue& value) const {
    const auto found =
        std::ranges::find_if(pairs_, [&](const Pair& pair) { return DS_Compare(pair.value, value) == 0; });
    return found == pairs_.end() ? -1 : static_cast<int>(found - pairs_.begin());
}

int CDS_Priority::Extreme(bool highest) const {
    int best = 0;
    for (int i = 1; i < Size(); ++i) {
        if (DS_Compare(pairs_[i].priority, pairs_[best].priority) * (highest ? 1 : -1) > 0) best = i;
    }
    return best;
}

RValue CDS_Priority::Remove(int position) {
    std::swap(pairs_[position], pairs_.back());
    RValue value = std::move(pairs_.back().value);
    pairs_.pop_back();
    return value;
}

const RValue* CDS_Priority::FindPriority(const RValue& value) const {
    const int position = PositionOf(value);
    return position < 0 ? nullptr : &pairs_[position].priority;
}

void CDS_Priority::ChangePriority(const RValue& value, RValue priority) {
    if (const int position = PositionOf(value); position >= 0)
        pairs_[position].priority = std::move(priority);
}

void CDS_Priority::DeleteValue(const RValue& value) {
    if (const int position = PositionOf(value); position >= 0) Remove(position);
}

std::string CDS_Priority::WriteToText() const {
    CStream stream = DS_BeginText(DsTextKind::Priority, {Size()});
    for (const Pair& pair : pairs_) DS_WriteValue(stream, pair.priority);
    for (const Pair& pair : pairs_) DS_WriteValue(stream, pair.value);
    return stream.ConvertToString();
}

bool CDS_Priority::ReadFromText(std::string_view text, bool legacy) {
    return DS_ReadText(text, DsTextKind::Priority, legacy, [this](CStream& stream, DsRecordMode mode) {
        const int64_t count = stream.ReadInteger();
        const std::vector<RValue> fields = DS_ReadValues(stream, mode, 2 * count);
        Clear();
        for (int64_t i = 0; i < count; ++i) Add(fields[count + i], fields[i]);
    });
}

void CDS_Priority::Trace(Tracer& tracer) const {
    for (const Pair& pair : pairs_) {
        tracer.mark(pair.value);
        tracer.mark(pair.priority);
    }
}

}  // namespace skl
