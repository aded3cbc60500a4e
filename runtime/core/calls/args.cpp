#include "runtime/core/calls/args.h"

#include "runtime/base/numeric.h"
#include "runtime/core/calls/call.h"
#include "runtime/core/reports/error.h"
#include "runtime/core/values/array.h"
#include "runtime/core/values/convert.h"

namespace skl {
namespace {

const RValue kUndefined = RValue::undefined();

bool starts_like_number(std::string_view text) {
    if (text.starts_with('-')) text.remove_prefix(1);
    return !text.empty() && is_digit(text.front());
}

}  // namespace

const RValue& Args::or_undefined(int i) const { return has(i) ? values_[i] : kUndefined; }

const RValue& Args::missing(int i) const {
    Error_Raise("%s argument %d is missing (%d given)", function_, i + 1, count());
    return kUndefined;
}

void Args::wrong_kind(int i, const char* expected, const char* tag) const {
    Error_Raise("%s argument %d incorrect type (%s) expecting a %s%s", function_, i + 1,
                RValue_KindName((*this)[i]), expected, tag);
}

double Args::number(int i, const char* tag) const {
    const RValue& value = (*this)[i];
    if (value.is_number()) return value.number();
    if (value.is_object() || (value.is_string() && starts_like_number(value.text())))
        return RValue_ToReal(value);
    wrong_kind(i, "Number", tag);
    return 0;
}

int64_t Args::integer(int i, const char* tag) const {
    const RValue& value = (*this)[i];
    return value.is_integer() ? value.integer() : to_int<int64_t>(number(i, tag));
}

int64_t Args::number_or_pointer(int i) const {
    const RValue& value = (*this)[i];
    if (value.is_number() || value.kind() == Kind::Pointer) return RValue_ToInt64(value);
    wrong_kind(i, "Number or Pointer", "");
    return -1;
}

bool Args::boolean(int i) const {
    const RValue& value = (*this)[i];
    if (value.is_number() || value.is_undefined() || value.is_object() || value.kind() == Kind::Pointer) {
        return RValue_ToBool(value);
    }
    wrong_kind(i, "Boolean", " (ZVGB)");
    return false;
}

std::string Args::string(int i) const {
    const RValue& value = (*this)[i];
    if (value.is_string()) return value.text();
    if (value.is_number() || value.is_undefined() || value.is_array() || value.is_object()) {
        return RValue_ToText(value);
    }
    wrong_kind(i, "String", " (ZVGS)");
    return {};
}

RefDynamicArrayOfRValue* Args::array(int i) const {
    RefDynamicArrayOfRValue* array = (*this)[i].array();
    if (!array) Error_Raise("%s :: argument %d is not an array", function_, i + 1);
    return array;
}

RefDynamicArrayOfRValue* Args::mutable_array(int i) const {
    RefDynamicArrayOfRValue* found = array(i);
    if (!found || !found->immutable) return found;
    Error_Raise("%s :: argument %d cannot be an immutable array", function_, i + 1);
    return nullptr;
}

ZVObjectBase* Args::object(int i) const {
    ZVObjectBase* object = (*this)[i].object();
    if (!object) wrong_kind(i, "Struct", "");
    return object;
}

RValue Args::callable(int i) const {
    const RValue& value = (*this)[i];
    if (CScriptRef::From(value)) return value;
    if (RValue_IsCallable(value)) return Method_Create(RValue_ToInt32(value), nullptr);
    Error_Raise("%s :: argument %d is neither a method or a function", function_, i + 1);
    return kUndefined;
}

void Args::resolve_structs() const {
    for (int i = 0; i < count(); ++i) {
        const ZVObjectBase* object = values_[i].object();
        if (!object || object->IsFunction() || object->IsInstance())
            continue;  // an instance stands for itself
        std::optional<RValue> value = RValue_ToPrimitive(values_[i]);
        if (!value) continue;
        if (resolved_.empty()) {
            resolved_.assign(values_.begin(), values_.end());
            values_ = resolved_;
        }
        resolved_[i] = std::move(*value);
    }
}

bool Args::expect(int least, int most) const {
    if (count() >= least && count() <= most) return true;
    Error_Raise("%s() - wrong number of arguments", function_);
    return false;
}

}  // namespace skl
