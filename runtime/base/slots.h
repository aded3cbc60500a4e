// Tables whose indices are handed to scripts, and whose empty slots are used again.
#pragma once

#include <algorithm>
#include <memory>
#include <type_traits>
#include <vector>

namespace skl {

// The functions below also take a table of other owning pointers.
template <typename Record>
using Slots = std::vector<std::unique_ptr<Record>>;

// Null for an empty slot and outside the table.
template <typename Pointer>
typename Pointer::element_type* slot_at(const std::vector<Pointer>& slots, int index) {
    return static_cast<size_t>(index) < slots.size() ? slots[index].get() : nullptr;
}

// The lowest empty slot from `start` on; the table's size when there is none.
template <typename Pointer>
int first_free_slot(const std::vector<Pointer>& slots, size_t start = 0) {
    const auto from = slots.begin() + std::min(start, slots.size());
    return static_cast<int>(std::find(from, slots.end(), nullptr) - slots.begin());
}

// Gives the index of the lowest slot that was empty. A full table grows by `growth` slots.
template <typename Pointer>
int put_in_free_slot(std::vector<Pointer>& slots, std::type_identity_t<Pointer> record, size_t growth = 1) {
    const int index = first_free_slot(slots);
    if (index == std::ssize(slots)) slots.resize(index + growth);
    slots[index] = std::move(record);
    return index;
}

struct SlotUsage {
    int count = 0;
    int highest_index = -1;
    int capacity = 0;
};

template <typename Pointer>
SlotUsage usage_of(const std::vector<Pointer>& slots) {
    SlotUsage usage{.capacity = static_cast<int>(slots.size())};
    for (int index = 0; index < usage.capacity; ++index)
        if (slots[index]) usage = {usage.count + 1, index, usage.capacity};
    return usage;
}

}  // namespace skl
