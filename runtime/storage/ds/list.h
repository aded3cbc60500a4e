// The list: a growable array of values, which may own nested lists and maps.
#pragma once

#include <span>
#include <string>
#include <string_view>

#include "runtime/storage/ds/registry.h"

namespace skl {

class CDS_List {
public:
    int Size() const { return count_; }
    bool Empty() const { return count_ == 0; }
    std::span<const RValue> Items() const { return std::span(slots_).first(count_); }

    // With its marks; null outside the list.
    RValue* ElementAt(int position) { return Holds(position) ? &slots_[position] : nullptr; }
    const RValue* ElementAt(int position) const { return Holds(position) ? &slots_[position] : nullptr; }
    int FindIndex(const RValue& value) const;

    void Add(RValue value);
    // These ignore a position outside the list, and destroy no nested structure.
    void Insert(int position, RValue value);
    void Replace(int position, RValue value);
    void Delete(int position);
    // Grows the list as needed and gives what the slot held. Raises for a negative position.
    RValue Set(int position, RValue value);

    // Destroys the nested structures too.
    void Clear();
    void Assign(const CDS_List& source) { *this = source; }

    void Sort(bool ascending);
    void Shuffle();

    std::string WriteToText() const;
    // False, with the list untouched, for a text that is no list's.
    bool ReadFromText(std::string_view text, bool legacy);

    void Trace(Tracer& tracer) const;

private:
    bool Holds(int position) const { return position >= 0 && position < count_; }

    // Slots past the count show again when Set grows the list: undefined after a clear, else the real 0.
    std::vector<RValue> slots_;
    int count_ = 0;
};

int DS_List_CreateIndex();
// Raises and gives null when there is no such list.
inline CDS_List* DS_List_Get(int index) { return DS_Require<CDS_List>(index); }
// An empty slot is ignored; an index outside the table raises.
void DS_List_Destroy(int index);

}  // namespace skl
