#include "runtime/storage/ds/list.h"

#include "runtime/base/merge_sort.h"
#include "runtime/core/collector/gc.h"
#include "runtime/core/library/random.h"
#include "runtime/core/reports/error.h"
#include "runtime/storage/ds/text_form.h"

namespace skl {

int CDS_List::FindIndex(const RValue& value) const {
    for (int position = 0; position < count_; ++position) {
        if (DS_Compare(slots_[position], value) == 0) return position;
    }
    return -1;
}

void CDS_List::Add(RValue value) {
    if (count_ == std::ssize(slots_)) slots_.emplace_back();
    slots_[count_++] = std::move(value);
}

void CDS_List::Insert(int position, RValue value) {
    if (position < 0 || position > count_) return;
    Add(std::move(value));
    std::rotate(slots_.begin() + position, slots_.begin() + count_ - 1, slots_.begin() + count_);
}

void CDS_List::Replace(int position, RValue value) {
    if (Holds(position)) slots_[position] = std::move(value);
}

void CDS_List::Delete(int position) {
    if (!Holds(position)) return;
    std::move(slots_.begin() + position + 1, slots_.begin() + count_, slots_.begin() + position);
    slots_[--count_] = 0;
}

RValue CDS_List::Set(int position, RValue value) {
    if (position < 0) {
        Error_Raise("DS_LIST index is negative (%d)\n", position);
        return RValue::undefined();
    }
    if (position >= std::ssize(slots_) && !DS_ResizeValues(slots_, int64_t{position} + 1))
        return RValue::undefined();
    count_ = std::max(count_, position + 1);
    return std::exchange(slots_[position], std::move(value));
}

void CDS_List::Clear() {
    std::vector<RValue> marked;
    for (RValue& item : std::span(slots_).first(std::exchange(count_, 0))) {
        if (item.marks()) marked.push_back(item);
        item = RValue::undefined();
    }
    DS_DestroyNested(std::move(marked), this);
}

void CDS_List::Sort(bool ascending) {
    std::vector<RValue> sorted(Items().begin(), Items().end());
    merge_sort(sorted, [&](const RValue& a, const RValue& b) { return DS_SortsAfter(a, b, ascending); });
    std::move(sorted.begin(), sorted.end(), slots_.begin());
}

void CDS_List::Shuffle() { Random_Shuffle(std::span(slots_).first(count_)); }

std::string CDS_List::WriteToText() const {
    CStream stream = DS_BeginText(DsTextKind::List, {count_});
    DS_WriteValues(stream, Items());
    return stream.ConvertToString();
}

bool CDS_List::ReadFromText(std::string_view text, bool legacy) {
    return DS_ReadText(text, DsTextKind::List, legacy, [this](CStream& stream, DsRecordMode mode) {
        std::vector<RValue> values = DS_ReadValues(stream, mode, stream.ReadInteger());
        Clear();
        slots_ = std::move(values);
        count_ = static_cast<int>(slots_.size());
    });
}

void CDS_List::Trace(Tracer& tracer) const { tracer.mark_all(Items()); }

int DS_List_CreateIndex() { return DS_Table<CDS_List>().Add({}); }

void DS_List_Destroy(int index) { DS_DestroyOwner<CDS_List>(index); }

}  // namespace skl
