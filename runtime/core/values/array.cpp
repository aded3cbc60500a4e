#include "runtime/core/values/array.h"

#include <algorithm>

#include "runtime/core/collector/heap.h"
#include "runtime/core/reports/error.h"
#include "runtime/core/reports/memory.h"

namespace skl {
namespace {

// Four gigabytes of values. Linux would promise more, and kill the process when it is used.
constexpr int64_t kLongestArray = int64_t{1} << 28;

void raise_out_of_bounds(int index, int length) {
    Error_Raise("index out of bounds request %d maximum size is %d", index, length);
}

RValue* writable_element(RefDynamicArrayOfRValue& array, int index) {
    if (array.immutable) {
        Error_Raise("Unable to write to immutable array");
        return nullptr;
    }
    if (index < 0) {
        raise_out_of_bounds(index, array.GetLength());
        return nullptr;
    }
    if (index >= array.GetLength() && !array.Resize(int64_t{index} + 1)) return nullptr;
    return &array.items[index];
}

bool store(RValue* element, RValue& value) {
    if (element) *element = std::move(value);
    return element != nullptr;
}

}  // namespace

RefDynamicArrayOfRValue::RefDynamicArrayOfRValue(std::vector<RValue> values)
    : ZVObjectBase(ObjectKind::Array), items(std::move(values)) {
    GC_NoteAllocation(items.size() * sizeof(RValue));
}

RefDynamicArrayOfRValue* RefDynamicArrayOfRValue::Create(std::vector<RValue> values) {
    return GC_New<RefDynamicArrayOfRValue>(std::move(values));
}

RefDynamicArrayOfRValue* RefDynamicArrayOfRValue::CloneRange(int64_t new_owner, int start, int count) const {
    start = std::clamp(start, 0, GetLength());
    count = std::clamp(count, 0, GetLength() - start);
    RefDynamicArrayOfRValue* clone = Create({items.begin() + start, items.begin() + start + count});
    clone->owner = new_owner;
    return clone;
}

bool RefDynamicArrayOfRValue::IsShared() const {
    if (references_ > 1) Heap::get().dropped_arrays.settle();
    return references_ > 1;
}

bool RefDynamicArrayOfRValue::Resize(int64_t length) {
    const uint64_t bytes = static_cast<uint64_t>(length) * sizeof(RValue);
    if (length < 0 || length > kLongestArray) {
        MemoryManager_ReportFailure(bytes);
        return false;
    }
    if (length > GetLength()) GC_NoteAllocation(bytes - items.size() * sizeof(RValue));
    items.resize(length);
    return true;
}

void RefDynamicArrayOfRValue::Trace(Tracer& tracer) const { tracer.mark_all(items); }

const RValue* RValue_ArrayElementOrNull(const RValue& value, int index) {
    const RefDynamicArrayOfRValue* array = value.array();
    return array && index >= 0 && index < array->GetLength() ? &array->items[index] : nullptr;
}

const RValue& RValue_ArrayElement(const RValue& value, int index) {
    if (const RValue* element = RValue_ArrayElementOrNull(value, index)) return *element;
    if (value.is_array()) {
        raise_out_of_bounds(index, value.array()->GetLength());
    } else {
        Error_Raise("trying to index variable that is not an array");
    }
    static const RValue undefined = RValue::undefined();
    return undefined;
}

RValue* RValue_ArrayElementForWrite(RValue& slot, int index) {
    if (!slot.is_array()) {
        slot = RValue_MakeArray();
    } else if (RefDynamicArrayOfRValue& array = *slot.array();
               array.owner != g_ArrayOwnerToken && !array.immutable && array.IsShared()) {
        slot = array.CloneRange(g_ArrayOwnerToken);
    }
    return writable_element(*slot.array(), index);
}

bool RValue_WriteIndexed(RValue& slot, RValue value, int index) {
    return store(index == kNoIndex ? &slot : RValue_ArrayElementForWrite(slot, index), value);
}

bool RValue_ArrayStoreAt(RefDynamicArrayOfRValue& array, RValue value, int index) {
    return store(writable_element(array, index), value);
}

}  // namespace skl
