// Tables whose indices are handed to scripts, and whose empty slots are used again.
#pragma once

#include <algorithm>
#include <memory>
#include <vector>

namespace skl {

template <typename Record>
using Slots = std::vector<std::unique_ptr<Record>>;

// Null for an empty slot and outside the table.
template <typename Record>
Record* slot_at(const Slots<Record>& slots, int index) {
    return static_cast<size_t>(index) < slots.size() ? slots[index].get() : nullptr;
}

// Gives the index of the lowest slot that was empty. A full table grows by `growth` slots.
template <typename Record>
int put_in_free_slot(Slots<Record>& slots, std::unique_ptr<Record> record, size_t growth = 1) {
    const size_t index = std::find(slots.begin(), slots.end(), nullptr) - slots.begin();
    if (index == slots.size()) slots.resize(index + growth);
    slots[index] = std::move(record);
    return static_cast<int>(index);
}

struct SlotUsage {
    int count = 0;
    int highest_index = -1;
    int capacity = 0;
};

template <typename Record>
SlotUsage usage_of(const Slots<Record>& slots) {
    SlotUsage usage{.capacity = static_cast<int>(slots.size())};
    for (int index = 0; index < usage.capacity; ++index)
        if (slots[index]) usage = {usage.count + 1, index, usage.capacity};
    return usage;
}

}  // namespace skl
