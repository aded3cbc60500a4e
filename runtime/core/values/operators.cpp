#include "runtime/core/values/operators.h"

#include <functional>

#include "runtime/base/hash.h"
#include "runtime/base/numeric.h"
#include "runtime/core/reports/error.h"
#include "runtime/core/values/convert.h"

namespace skl {
namespace {

template <typename T>
int order(const T& a, const T& b) {
    return a < b ? -1 : b < a ? 1 : 0;
}

std::optional<double> comparable_number(const RValue& value) {
    if (value.is_number()) return value.number();
    return value.is_string() ? Text_ParseNumeric(value.text()) : std::nullopt;
}

bool is_sized_integer(const RValue& value) {
    return value.kind() == Kind::Int32 || value.kind() == Kind::Int64;
}

bool check_numbers(const char* symbol, const RValue& left, const RValue& right) {
    if (left.is_number() && right.is_number()) return true;
    Error_Raise("invalid type for %s lhs=%s (type=%d), rhs=%s (type=%d)", symbol, RValue_ToText(left).c_str(),
                static_cast<int>(left.kind()), RValue_ToText(right).c_str(), static_cast<int>(right.kind()));
    return false;
}

RValue integer_result(const RValue& left, const RValue& right, uint64_t bits) {
    const bool wide = left.kind() == Kind::Int64 || right.kind() == Kind::Int64;
    return wide ? RValue::int64(static_cast<int64_t>(bits)) : RValue::int32(static_cast<int32_t>(bits));
}

// Integers are combined unsigned, so that an overflow wraps.
template <typename Operation>
void combine(const char* symbol, RValue& left, const RValue& right, Operation operation) {
    if (!check_numbers(symbol, left, right)) return;
    if (is_sized_integer(left) && is_sized_integer(right)) {
        left = integer_result(left, right, operation(left.bits(), right.bits()));
    } else {
        left = operation(left.number(), right.number());
    }
}

}  // namespace

int RValue_Compare(const RValue& a, const RValue& b, double epsilon, bool report_arrays) {
    // As doubles, large ones would lose their low digits.
    if (a.is_integer() && b.is_integer() && epsilon < 1) return order(a.integer(), b.integer());
    if (a.is_number() && b.is_number()) return Number_Compare(a.number(), b.number(), epsilon);
    if (a.is_unset() || b.is_unset()) {
        Error_Raise("Cannot compare unset variables");
        return kUnordered;
    }
    if (report_arrays && (a.is_array() || b.is_array()) && a.array() != b.array() && !a.is_undefined() &&
        !b.is_undefined()) {
        Error_Raise("Illegal array use");
        return kUnordered;
    }
    if (a.kind() == b.kind()) {
        return a.is_string() ? order(a.text().compare(b.text()), 0) : order(a.bits(), b.bits());
    }
    const std::optional<double> x = comparable_number(a);
    const std::optional<double> y = comparable_number(b);
    return x && y ? Number_Compare(*x, *y, epsilon) : kUnordered;
}

uint32_t RValue_HashKey(const RValue& value) {
    if (value.is_integer()) return static_cast<uint32_t>(value.integer());
    if (value.is_number()) return static_cast<uint32_t>(low_int32(value.real()));
    if (value.is_string()) return CRC32_ComputeString(value.text());
    if (value.is_undefined()) return 1;
    if (value.is_unset()) Error_Raise("HASH argument is unset");
    return static_cast<uint32_t>(value.bits());
}

void RValue_AddAssign(RValue& left, const RValue& right) {
    if (left.is_string() && right.is_string()) {
        left = left.text() + right.text();
    } else if (left.is_string() && right.is_number()) {
        Error_Raise("unable to add a number to string");
    } else {
        combine("+=", left, right, std::plus{});
    }
}

void RValue_SubAssign(RValue& left, const RValue& right) { combine("-=", left, right, std::minus{}); }
void RValue_MulAssign(RValue& left, const RValue& right) { combine("*=", left, right, std::multiplies{}); }

void RValue_DivAssign(RValue& left, const RValue& right) {
    if (check_numbers("/=", left, right)) left = left.number() / right.number();
}

void RValue_ModAssign(RValue& left, const RValue& right) {
    if (!check_numbers("%=", left, right)) return;
    if (is_sized_integer(left) && is_sized_integer(right) && right.integer() != 0) {
        // The smallest integer divided by -1 would overflow.
        left = integer_result(left, right, right.integer() == -1 ? 0 : left.integer() % right.integer());
    } else {
        left = Number_Mod(left.number(), right.number());
    }
}

double Number_Mod(double dividend, double divisor) {
    if (divisor != 0) return std::fmod(dividend, divisor);
    Error_Raise("unable to mod by 0");
    return 0;
}

}  // namespace skl
