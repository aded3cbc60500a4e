// The date_* built-ins.
#include <tuple>

#include "runtime/base/numeric.h"
#include "runtime/builtins/builtins.h"
#include "runtime/core/library/date.h"

namespace skl {
namespace {

constexpr int kNoDate = -1;
constexpr double kDaysPerYear = 365.25;

using Field = int std::tm::*;

// What `read` makes of the first argument's fields, or the fallback for a date that has none.
template <typename Read>
RValue of_date(const Args& args, RValue fallback, Read read) {
    std::optional<std::tm> fields = Date_BreakDown(args.real(0));
    return fields ? RValue(read(*fields)) : fallback;
}

DateTime read_date_time(const Args& args) {
    return {args.int32(0), args.int32(1), args.int32(2), args.int32(3), args.int32(4), args.int32(5)};
}

int year_of(const std::tm& fields) { return fields.tm_year + kTmBaseYear; }
bool in_leap_year(const std::tm& fields) { return Date_IsLeapYear(year_of(fields)); }
std::tuple<int, int> day_of(const std::tm& fields) { return {fields.tm_year, fields.tm_yday}; }

template <typename Key>
int order_of(const Key& a, const Key& b) {
    return a == b ? 0 : a > b ? 1 : -1;
}

template <Field kField, int kBase = 0>
void get_field(SKL_NATIVE_PARAMETERS) {
    result = of_date(args, kNoDate, [](const std::tm& fields) { return fields.*kField + kBase; });
}

template <Field kField, int kFactor = 1>
void increase(SKL_NATIVE_PARAMETERS) {
    result = of_date(args, kNoDate, [&](std::tm& fields) {
        fields.*kField = to_int(fields.*kField + static_cast<double>(args.int32(1)) * kFactor);
        return Date_Build(fields);
    });
}

template <int kUnitSeconds>
void pass_time(SKL_NATIVE_PARAMETERS) {
    result = of_date(args, kNoDate, [&](const std::tm&) {
        return Date_AddSeconds(args.real(0), static_cast<double>(args.int32(1)) * kUnitSeconds);
    });
}

template <int kUnitSeconds, int kBase = 0>
void get_of_year(SKL_NATIVE_PARAMETERS) {
    result = of_date(args, 0,
                     [](const std::tm& fields) { return Date_SecondsOfYear(fields) / kUnitSeconds + kBase; });
}

// A date without fields comes before all that have them.
template <auto kKey>
void compare_by(SKL_NATIVE_PARAMETERS) {
    const auto key = [&](int i) {
        const std::optional<std::tm> fields = Date_BreakDown(args.real(i));
        return fields ? std::optional(kKey(*fields)) : std::nullopt;
    };
    result = order_of(key(0), key(1));
}

double days_between(const Args& args) { return std::fabs(args.real(0) - args.real(1)); }

RValue date_text(const Args& args, const char* pattern) {
    return of_date(args, "invalid time",
                   [=](const std::tm& fields) { return Calendar_Format(fields, pattern); });
}

}  // namespace

SKL_BUILTIN_GROUP(DateFields) {
    Code_Function_Register("date_get_year", get_field<&std::tm::tm_year, kTmBaseYear>, 1);
    Code_Function_Register("date_get_month", get_field<&std::tm::tm_mon, 1>, 1);
    Code_Function_Register("date_get_day", get_field<&std::tm::tm_mday>, 1);
    Code_Function_Register("date_get_hour", get_field<&std::tm::tm_hour>, 1);
    Code_Function_Register("date_get_minute", get_field<&std::tm::tm_min>, 1);
    Code_Function_Register("date_get_second", get_field<&std::tm::tm_sec>, 1);
    Code_Function_Register("date_get_weekday", get_field<&std::tm::tm_wday>, 1);

    Code_Function_Register("date_get_day_of_year", get_of_year<kSecondsPerDay, 1>, 1);
    Code_Function_Register("date_get_hour_of_year", get_of_year<3600>, 1);
    Code_Function_Register("date_get_minute_of_year", get_of_year<60>, 1);
    Code_Function_Register("date_get_second_of_year", get_of_year<1>, 1);

    Code_Function_Register("date_inc_year", increase<&std::tm::tm_year>, 2);
    Code_Function_Register("date_inc_month", increase<&std::tm::tm_mon>, 2);
    Code_Function_Register("date_inc_week", increase<&std::tm::tm_mday, 7>, 2);
    Code_Function_Register("date_inc_day", increase<&std::tm::tm_mday>, 2);
    Code_Function_Register("date_inc_hour", pass_time<3600>, 2);
    Code_Function_Register("date_inc_minute", pass_time<60>, 2);
    Code_Function_Register("date_inc_second", pass_time<1>, 2);

    Code_Function_Register("date_compare_date", compare_by<day_of>, 2);
    Code_Function_Register("date_compare_time", compare_by<Date_SecondsOfDay>, 2);
}

SKL_BUILTIN(date_current_datetime, 0) { result = Date_Current(); }
SKL_BUILTIN(date_create_datetime, 6) { result = Date_Create(read_date_time(args)); }
SKL_BUILTIN(date_valid_datetime, 6) { result = Date_IsValid(read_date_time(args)); }
SKL_BUILTIN(date_compare_datetime, 2) { result = order_of(args.real(0), args.real(1)); }

SKL_BUILTIN(date_year_span, 2) { result = days_between(args) * (1 / kDaysPerYear); }
SKL_BUILTIN(date_month_span, 2) { result = days_between(args) * (12 / kDaysPerYear); }
SKL_BUILTIN(date_week_span, 2) { result = days_between(args) * (1.0 / 7); }
SKL_BUILTIN(date_day_span, 2) { result = days_between(args); }
SKL_BUILTIN(date_hour_span, 2) { result = days_between(args) * 24; }
SKL_BUILTIN(date_minute_span, 2) { result = days_between(args) * (24 * 60); }
SKL_BUILTIN(date_second_span, 2) { result = days_between(args) * kSecondsPerDay; }

SKL_BUILTIN(date_datetime_string, 1) { result = date_text(args, "%c"); }
SKL_BUILTIN(date_date_string, 1) { result = date_text(args, "%x"); }
SKL_BUILTIN(date_time_string, 1) { result = date_text(args, "%X"); }

SKL_BUILTIN(date_get_week, 1) {
    result = of_date(args, kNoDate, [](const std::tm& fields) { return (fields.tm_yday + 1) / 7; });
}

SKL_BUILTIN(date_date_of, 1) {
    result = of_date(args, kNoDate, [](std::tm& fields) {
        fields.tm_hour = fields.tm_min = fields.tm_sec = 0;
        return Date_Build(fields);
    });
}

SKL_BUILTIN(date_time_of, 1) {
    result = of_date(args, kNoDate, [](std::tm& fields) {
        fields.tm_year = 1970 - kTmBaseYear;
        fields.tm_mon = 0;
        fields.tm_mday = 1;
        return Date_Build(fields);
    });
}

SKL_BUILTIN(date_days_in_month, 1) {
    result = of_date(
        args, 0, [](const std::tm& fields) { return Date_DaysInMonth(year_of(fields), fields.tm_mon + 1); });
}

SKL_BUILTIN(date_leap_year, 1) { result = of_date(args, false, in_leap_year); }
SKL_BUILTIN(date_days_in_year, 1) { result = 365 + of_date(args, false, in_leap_year).real(); }

SKL_BUILTIN(date_is_today, 1) {
    result = of_date(args, false,
                     [](const std::tm& fields) { return day_of(fields) == day_of(Date_GetCurrentTm()); });
}

SKL_BUILTIN(date_set_timezone, 1) {
    g_DateTimeZone = args.int32(0) == 0 ? TimeZone::Local : TimeZone::Utc;
    result = 0;
}

SKL_BUILTIN(date_get_timezone, 0) { result = g_DateTimeZone == TimeZone::Utc; }

}  // namespace skl
