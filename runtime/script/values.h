// The values that game code computes with. Their operators follow the rules of scripts: numbers within
// 0.00001 of each other are equal, and a number is true above 0.5.
#pragma once

#include <concepts>
#include <initializer_list>
#include <vector>

#include "runtime/base/numeric.h"
#include "runtime/core/values/convert.h"
#include "runtime/core/values/operators.h"

namespace game {

class Place;
class Var;

template <typename T>
concept Arithmetic = std::is_arithmetic_v<T> || std::is_enum_v<T>;

template <typename T>
concept Text = std::convertible_to<const T&, std::string_view> && !Arithmetic<T>;

// A number. It does not turn into a double by itself, so that no comparison can lose its tolerance.
class Num {
public:
    constexpr Num() = default;
    template <Arithmetic T>
    constexpr Num(T number) : value_(static_cast<double>(number)) {}

    constexpr double value() const { return value_; }
    constexpr float to_float() const { return static_cast<float>(value_); }
    constexpr int to_int() const { return skl::to_int(value_); }
    constexpr explicit operator bool() const { return value_ > 0.5; }

    constexpr Num& operator+=(Num other) { return *this = value_ + other.value_; }
    constexpr Num& operator-=(Num other) { return *this = value_ - other.value_; }
    constexpr Num& operator*=(Num other) { return *this = value_ * other.value_; }
    constexpr Num& operator/=(Num other) { return *this = value_ / other.value_; }

private:
    double value_ = 0;
};

constexpr Num operator+(Num a, Num b) { return a += b; }
constexpr Num operator-(Num a, Num b) { return a -= b; }
constexpr Num operator*(Num a, Num b) { return a *= b; }
constexpr Num operator/(Num a, Num b) { return a /= b; }
constexpr Num operator-(Num a) { return -a.value(); }
// The remainder has the sign of the dividend.
inline Num operator%(Num a, Num b) { return skl::Number_Mod(a.value(), b.value()); }

// Any value: a number, a text, an array, a struct, a method, an instance's id or undefined.
class Val {
public:
    Val() : raw_(skl::RValue::undefined()) {}
    Val(Num number) : raw_(number.value()) {}
    template <Arithmetic T>
    Val(T number)
        : raw_(std::same_as<T, bool> ? skl::RValue::boolean(number) : skl::RValue(Num(number).value())) {}
    template <Text T>
    Val(const T& text) : raw_(std::string_view(text)) {}
    explicit Val(skl::RValue raw) : raw_(std::move(raw)) {}

    operator Num() const { return skl::RValue_ToReal(raw_); }
    explicit operator bool() const { return skl::RValue_ToBool(raw_); }
    int to_int() const { return skl::RValue_ToInt32(raw_); }
    const skl::RValue& raw() const { return raw_; }

    // An element of an array.
    Val operator[](Num index) const;
    // A variable of the instance or struct that this value names.
    Place operator[](const Var& variable) const;

private:
    skl::RValue raw_;
};

inline const Val undefined;

// -1, 0, 1 or skl::kUnordered, for which every test but != is false.
inline int compare(const Val& a, const Val& b) {
    if (a.raw().is_real() && b.raw().is_real()) {
        return skl::Number_Compare(a.raw().real(), b.raw().real(), skl::g_MathEpsilon);
    }
    return skl::RValue_Compare(a.raw(), b.raw(), skl::g_MathEpsilon, false);
}

inline bool operator==(const Val& a, const Val& b) { return compare(a, b) == 0; }
inline bool operator<(const Val& a, const Val& b) { return compare(a, b) == -1; }
inline bool operator>(const Val& a, const Val& b) { return compare(a, b) == 1; }
inline bool operator>=(const Val& a, const Val& b) { return compare(a, b) >= 0; }
inline bool operator<=(const Val& a, const Val& b) {
    const int order = compare(a, b);
    return order == -1 || order == 0;
}

// Allocates nothing: state names are compared many times in a step.
template <typename Value, Text T>
requires std::same_as<std::remove_cvref_t<Value>, Val> || std::same_as<Value, Place>
bool operator==(Value&& left, const T& text) {
    const Val value = std::forward<Value>(left);
    return value.raw().is_string() && value.raw().text().compare(text) == 0;
}

template <typename... Candidates>
bool is_any_of(const Val& value, const Candidates&... candidates) {
    return ((value == candidates) || ...);
}

inline bool is_undefined(const Val& value) { return value.raw().is_undefined(); }
inline Val or_default(const Val& value, const Val& fallback) {
    return is_undefined(value) ? fallback : value;
}
inline std::string string(const Val& value) { return skl::RValue_ToText(value.raw()); }
inline Val int64(const Val& value) { return Val(skl::RValue::int64(skl::RValue_ToInt64(value.raw()))); }

Val make_array(std::vector<skl::RValue> items);

template <typename... Items>
Val array(Items&&... items) {
    return make_array({Val(std::forward<Items>(items)).raw()...});
}

// An array of the numbers or texts of a C++ range.
template <typename Range>
Val array_from(const Range& range) {
    std::vector<skl::RValue> items;
    for (const auto& item : range) items.push_back(Val(item).raw());
    return make_array(std::move(items));
}

// 0 for a value that is no array.
int array_length(const Val& value);

}  // namespace game
