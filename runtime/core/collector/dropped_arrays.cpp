#include "runtime/core/collector/dropped_arrays.h"

#include <utility>

#include "runtime/core/values/array.h"

namespace skl {

void DroppedArrays::add(RefDynamicArrayOfRValue& array) {
    if (!std::exchange(array.is_listed_as_dropped_, true)) dropped_.push_back(&array);
}

void DroppedArrays::settle() {
    while (!dropped_.empty()) {
        RefDynamicArrayOfRValue& array = *dropped_.back();
        dropped_.pop_back();
        array.is_listed_as_dropped_ = false;
        if (array.references_ > 0 || !array.released_.empty()) continue;
        for (const RValue& item : array.items) {
            RefDynamicArrayOfRValue* inner = item.array();
            if (!inner) continue;
            array.released_.push_back(inner);
            if (--inner->references_ == 0) add(*inner);
        }
        if (!array.released_.empty()) settled_.push_back(&array);
    }
}

void DroppedArrays::revive(RefDynamicArrayOfRValue& array) {
    std::vector<RefDynamicArrayOfRValue*> held = std::exchange(array.released_, {});
    while (!held.empty()) {
        RefDynamicArrayOfRValue& inner = *held.back();
        held.pop_back();
        if (inner.references_++ > 0) continue;
        held.insert(held.end(), inner.released_.begin(), inner.released_.end());
        inner.released_.clear();
    }
}

void DroppedArrays::restore() {
    for (RefDynamicArrayOfRValue* array : settled_) {
        for (RefDynamicArrayOfRValue* inner : std::exchange(array->released_, {})) ++inner->references_;
    }
    settled_.clear();
    for (RefDynamicArrayOfRValue* array : dropped_) array->is_listed_as_dropped_ = false;
    dropped_.clear();
}

}  // namespace skl
