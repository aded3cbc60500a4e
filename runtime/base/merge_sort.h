// A stable sort that is safe with any comparator. Script comparisons have a tolerance and script comparators
// may be inconsistent, and std::sort is undefined on both.
#pragma once

#include <algorithm>
#include <vector>

namespace skl {

// `after(a, b)` tells whether a belongs behind b. When it throws, the items are a permutation of the input.
template <typename T, typename After>
void merge_sort(std::vector<T>& items, After after) {
    const size_t count = items.size();
    std::vector<T> merged;
    merged.reserve(count);
    for (size_t width = 1; width < count; width *= 2) {
        merged.clear();
        for (size_t start = 0; start < count; start += 2 * width) {
            const size_t middle = std::min(start + width, count);
            const size_t end = std::min(middle + width, count);
            size_t left = start;
            size_t right = middle;
            while (left < middle || right < end) {
                const bool take_right = left == middle || (right < end && after(items[left], items[right]));
                merged.push_back(items[take_right ? right++ : left++]);
            }
        }
        items.swap(merged);
    }
}

}  // namespace skl
