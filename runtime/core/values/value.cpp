#include "runtime/core/values/value.h"

#include "runtime/core/collector/heap.h"
#include "runtime/core/values/array.h"

namespace skl {

RValue::RValue(std::string text) : RValue(Kind::String, {.string = new RefString{1, std::move(text)}}) {}

RValue::RValue(RefDynamicArrayOfRValue* array)
    : RValue(array ? Kind::Array : Kind::Undefined, {.array = array}) {
    if (array) retain();
}

RValue::RValue(ZVObjectBase* object) : RValue(object ? Kind::Object : Kind::Undefined, {.object = object}) {}

void RValue::retain() const {
    if (is_string()) {
        ++payload_.string->references;
    } else if (RefDynamicArrayOfRValue& array = *payload_.array;
               array.references_++ == 0 && !array.released_.empty()) {
        DroppedArrays::revive(array);
    }
}

void RValue::release() {
    if (is_array()) {
        if (--payload_.array->references_ == 0) Heap::get().dropped_arrays.add(*payload_.array);
    } else if (--payload_.string->references == 0) {
        delete payload_.string;
    }
}

const char* RValue_KindName(const RValue& value) {
    static constexpr const char* kNames[] = {"number", "string", "array",    "ptr",   "vec3",  "undefined",
                                             "struct", "int32",  "vec4",     "vec44", "int64", "accessor",
                                             "null",   "bool",   "iterator", "ref"};
    if (value.is_object() && value.object()->IsFunction()) return "method";
    const auto kind = static_cast<size_t>(value.kind());
    return kind < std::size(kNames) ? kNames[kind] : "unknown";
}

}  // namespace skl
