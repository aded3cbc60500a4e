// Script arrays and their copy-on-write rule.
//
// Assigning an array shares it. A write copies it first only when it is shared and belongs to another owner
// than the running code, so a function sees its own writes through every variable that holds the array.
#pragma once

#include <cstdint>
#include <vector>

#include "runtime/core/values/object.h"

namespace skl {

// The owner of new arrays. Game functions set it to their self while they run.
inline int64_t g_ArrayOwnerToken = 0;

class RefDynamicArrayOfRValue final : public ZVObjectBase {
public:
    explicit RefDynamicArrayOfRValue(std::vector<RValue> values);

    static RefDynamicArrayOfRValue* Create(std::vector<RValue> values);
    static RefDynamicArrayOfRValue* CreateEmpty() { return Create({}); }

    // A new array of the items [start, start + count), both limited to what exists.
    RefDynamicArrayOfRValue* CloneRange(int64_t new_owner, int start = 0, int count = INT32_MAX) const;

    int GetLength() const { return static_cast<int>(items.size()); }
    // By more than one value. Those in arrays that nobody holds do not count.
    bool IsShared() const;

    // New items are the real 0. Raises the allocation error and gives false for a length that cannot be had.
    bool Resize(int64_t length);

    void Trace(Tracer& tracer) const override;

    std::vector<RValue> items;
    int64_t owner = g_ArrayOwnerToken;
    bool immutable = false;

private:
    friend class DroppedArrays;
    friend class Heap;
    friend class RValue;
    int references_ = 0;
    bool is_listed_as_dropped_ = false;
    std::vector<RefDynamicArrayOfRValue*> released_;  // the items that this array no longer counts for
};

// A new array value.
inline RValue RValue_MakeArray(std::vector<RValue> items = {}) {
    return RefDynamicArrayOfRValue::Create(std::move(items));
}

// The element, or null when the value is no array or has none at that index.
const RValue* RValue_ArrayElementOrNull(const RValue& array, int index);

// `array[index]`; raises for a value that is no array and for an index outside it.
const RValue& RValue_ArrayElement(const RValue& array, int index);

// The element to assign to: makes `slot` an array when it holds none, copies on write and grows. Raises and
// gives null for an immutable array or a negative index. Valid until the array changes.
RValue* RValue_ArrayElementForWrite(RValue& slot, int index);

// `slot[index] = value`, or `slot = value` for kNoIndex.
bool RValue_WriteIndexed(RValue& slot, RValue value, int index);

// Stores into the array itself, without copy-on-write, and grows it as needed.
bool RValue_ArrayStoreAt(RefDynamicArrayOfRValue& array, RValue value, int index);

}  // namespace skl
