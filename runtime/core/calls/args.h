// The checked view through which built-ins and game functions read their arguments.
#pragma once

#include <span>
#include <string>
#include <vector>

#include "runtime/core/values/value.h"

namespace skl {

// Every reader raises a script error for a missing argument or a wrong kind. While errors are quiet it gives
// zero, the empty text, undefined or null instead.
class Args {
public:
    Args() = default;
    Args(std::span<const RValue> values, const char* function = "") : values_(values), function_(function) {}
    Args(const Args&) = delete;
    Args& operator=(const Args&) = delete;

    int count() const { return static_cast<int>(values_.size()); }
    bool has(int i) const { return static_cast<size_t>(i) < values_.size(); }
    std::span<const RValue> all() const { return values_; }
    std::span<const RValue> from(int i) const { return has(i) ? values_.subspan(i) : values_.first(0); }
    const char* function() const { return function_; }

    const RValue& operator[](int i) const { return has(i) ? values_[i] : missing(i); }
    const RValue& or_undefined(int i) const;

    double real(int i) const {
        return has(i) && values_[i].is_real() ? values_[i].real() : number(i, " (ZVGR)");
    }
    float float32(int i) const { return static_cast<float>(number(i, " (ZVGF)")); }
    int32_t int32(int i) const { return static_cast<int32_t>(integer(i, " (ZVGI32)")); }
    uint32_t uint32(int i) const { return static_cast<uint32_t>(integer(i, " (ZVGU32)")); }
    int64_t int64(int i) const { return integer(i, ""); }
    int64_t number_or_pointer(int i) const;
    bool boolean(int i) const;

    // Numbers, arrays and structs are printed.
    std::string string(int i) const;

    RefDynamicArrayOfRValue* array(int i) const;
    RefDynamicArrayOfRValue* mutable_array(int i) const;
    ZVObjectBase* object(int i) const;

    // A method value; a function id is wrapped in one.
    RValue callable(int i) const;

    // For optional arguments: the fallback when the call is too short.
    double real_or(int i, double fallback) const { return has(i) ? real(i) : fallback; }
    float float32_or(int i, float fallback) const { return has(i) ? float32(i) : fallback; }
    int32_t int32_or(int i, int32_t fallback) const { return has(i) ? int32(i) : fallback; }
    bool boolean_or(int i, bool fallback) const { return has(i) ? boolean(i) : fallback; }

    // For a built-in that takes no structs as such: puts their values in their place, so that reading an
    // argument runs no script. That could delete what the built-in has looked up by then.
    void resolve_structs() const;

    // Raises "<function>() - wrong number of arguments" and gives false for any other count.
    bool expect(int exactly) const { return expect(exactly, exactly); }
    bool expect(int least, int most) const;

private:
    const RValue& missing(int i) const;
    double number(int i, const char* tag) const;
    int64_t integer(int i, const char* tag) const;
    void wrong_kind(int i, const char* expected, const char* tag) const;

    mutable std::span<const RValue> values_;
    mutable std::vector<RValue> resolved_;
    const char* function_ = "";
};

// The signature of built-ins, game functions and native methods. The result starts as undefined. Outside any
// instance or struct, self and other are the global object.
using NativeFunction = void (*)(RValue& result, ZVObjectBase* self, ZVObjectBase* other, const Args& args);

}  // namespace skl
