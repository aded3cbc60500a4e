#include "runtime/core/values/array_operations.h"

#include <set>

#include "runtime/base/merge_sort.h"
#include "runtime/core/collector/gc.h"
#include "runtime/core/values/convert.h"
#include "runtime/core/values/operators.h"

namespace skl {
namespace {

int64_t from_either_end(const ScriptArray& array, int index) {
    return index < 0 ? std::max(index + array.GetLength(), 0) : index;
}

// Among what is sorted: first all that has an order, then NaN, then undefined.
int sorting_group(const RValue& value) {
    if (value.is_undefined()) return 2;
    return value.is_number() && std::isnan(value.number()) ? 1 : 0;
}

// A comparator may throw, or change the array, so a copy is sorted.
template <typename After>
void sort_copy(ScriptArray& array, After after) {
    std::vector<RValue> items = array.items;
    merge_sort(items, after);
    array.items = std::move(items);
}

}  // namespace

RValue Array_Create(int length, const RValue& value) {
    ScriptArray* array = ScriptArray::CreateEmpty();
    if (Array_Resize(*array, length)) std::fill(array->items.begin(), array->items.end(), value);
    return array;
}

void Array_Push(ScriptArray& array, RValue value) {
    RValue_ArrayStoreAt(array, std::move(value), array.GetLength());
}

void Array_PushValue(const RValue& array, RValue value) {
    if (array.is_array()) Array_Push(*array.array(), std::move(value));
}

void Array_Insert(ScriptArray& array, int index, std::vector<RValue> values) {
    const int64_t first = from_either_end(array, index);
    const int64_t tail = std::max<int64_t>(array.GetLength() - first, 0);
    if (!array.Resize(first + std::ssize(values) + tail)) return;
    const auto place = array.items.begin() + first;
    std::move_backward(place, place + tail, array.items.end());
    std::move(values.begin(), values.end(), place);
}

void Array_Overwrite(ScriptArray& array, int index, std::vector<RValue> values) {
    const int64_t first = from_either_end(array, index);
    if (values.empty() || !array.Resize(std::max<int64_t>(first + std::ssize(values), array.GetLength())))
        return;
    std::move(values.begin(), values.end(), array.items.begin() + first);
}

std::vector<RValue> Array_Gather(const ScriptArray& array, IndexRange range) {
    std::vector<RValue> values;
    values.reserve(range.count);
    for (int i = 0; i < range.count; ++i) values.push_back(array.items[range[i]]);
    return values;
}

void Array_Delete(ScriptArray& array, IndexRange range) {
    const auto first = array.items.begin() + range.lowest();
    array.items.erase(first, first + range.count);
}

void Array_Scatter(ScriptArray& array, IndexRange range, Values values) {
    for (int i = 0; i < range.count && i < std::ssize(values); ++i) {
        if (range[i] < array.GetLength()) array.items[range[i]] = values[i];
    }
}

bool Array_Equals(const ScriptArray& a, const ScriptArray& b) {
    // Each pair of nested arrays is compared once, which also ends the walk through arrays that hold
    // themselves.
    using Pair = std::pair<const ScriptArray*, const ScriptArray*>;
    std::set<Pair> seen;
    std::vector<Pair> pending{{&a, &b}};
    while (!pending.empty()) {
        const auto [left, right] = pending.back();
        pending.pop_back();
        if (left->items.size() != right->items.size()) return false;
        for (size_t i = 0; i < left->items.size(); ++i) {
            const Pair nested{left->items[i].array(), right->items[i].array()};
            if (nested.first && nested.second) {
                if (seen.insert(nested).second) pending.push_back(nested);
            } else if (!RValue_Equal(left->items[i], right->items[i])) {
                return false;
            }
        }
    }
    return true;
}

bool RValue_SortsAfter(const RValue& a, const RValue& b, double epsilon, bool ascending) {
    const int group = sorting_group(a), other = sorting_group(b);
    if (group != 0 || other != 0) return group > other;
    const int order = RValue_Compare(a, b, epsilon, false);
    if (order == kUnordered && a.is_number() && b.is_string()) return false;
    if (order == kUnordered && a.is_string() && b.is_number()) return true;
    return order * (ascending ? 1 : -1) > 0;
}

void Array_Sort(ScriptArray& array, bool ascending) {
    sort_copy(array, [ascending](const RValue& a, const RValue& b) {
        return RValue_SortsAfter(a, b, g_MathEpsilon, ascending);
    });
}

void Array_Sort(ScriptArray& array, const RValue& comparator, ZVObjectBase* self, ZVObjectBase* other) {
    sort_copy(array, [&](const RValue& a, const RValue& b) {
        const RValue pair[] = {a, b};
        return RValue_ToReal(VM_InvokeMethodValue(self, other, comparator, pair)) > 0;
    });
}

bool ValueSet::insert(const RValue& value) {
    if (contains(value)) return false;
    by_hash_.emplace(RValue_HashKey(value), value);
    return true;
}

bool ValueSet::contains(const RValue& value) const {
    const auto [first, end] = by_hash_.equal_range(RValue_HashKey(value));
    return std::any_of(first, end, [&](const auto& entry) { return RValue_Equal(entry.second, value); });
}

std::vector<RValue> Values_Distinct(Values values) {
    ValueSet seen;
    std::vector<RValue> distinct;
    for (const RValue& value : values) {
        if (seen.insert(value)) distinct.push_back(value);
    }
    return distinct;
}

}  // namespace skl
