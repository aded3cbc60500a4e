#include "runtime/core/library/date.h"

#include <algorithm>

#include "runtime/base/numeric.h"
#include "runtime/core/reports/error.h"

namespace skl {
namespace {

constexpr double kDaysBefore1970 = 25569;

// Far beyond any use, and short of where the year overflows.
constexpr int64_t kLastSecond = int64_t{1} << 48;

// The middle of the second, so that truncating finds the same second again.
double from_seconds(int64_t seconds) {
    return (static_cast<double>(seconds) + 0.5) / kSecondsPerDay + kDaysBefore1970;
}

int64_t to_seconds(double date) {
    return to_int<int64_t>(std::floor((date - kDaysBefore1970) * kSecondsPerDay));
}

bool within(int value, int least, int most) { return value >= least && value <= most; }

}  // namespace

double Date_Current() { return from_seconds(Calendar_Now()); }
std::tm Date_GetCurrentTm() { return Calendar_BreakDown(Calendar_Now(), g_DateTimeZone).value_or(std::tm{}); }

// East of Greenwich the year 1970 begins some hours before its first second in UTC.
std::optional<std::tm> Date_BreakDown(double date) {
    const int64_t seconds = to_seconds(date);
    if (std::isnan(date) || seconds < -kLastSecond || seconds > kLastSecond) return std::nullopt;
    const std::optional<std::tm> fields = Calendar_BreakDown(seconds, g_DateTimeZone);
    const bool too_early = seconds < 0 && fields && fields->tm_year + kTmBaseYear < 1970;
    return too_early ? std::nullopt : fields;
}

double Date_Build(const std::tm& fields) { return from_seconds(Calendar_Build(fields, g_DateTimeZone)); }

double Date_AddSeconds(double date, double seconds) {
    return from_seconds(to_int<int64_t>(static_cast<double>(to_seconds(date)) + seconds));
}

double Date_Create(const DateTime& time) {
    std::tm fields{};
    fields.tm_year = std::max(time.year, kTmBaseYear) - kTmBaseYear;
    fields.tm_mon = to_int(time.month - 1.0);
    fields.tm_mday = time.day;
    fields.tm_hour = time.hour;
    fields.tm_min = time.minute;
    fields.tm_sec = time.second;
    const double date = Date_Build(fields);
    if (date < kDaysBefore1970 && !Date_BreakDown(date)) {
        Error_Raise("invalid date conversion - dates earlier than 1 Jan 1970 will be incorrect");
    }
    return date;
}

bool Date_IsValid(const DateTime& time) {
    return time.year >= 1970 && within(time.day, 1, Date_DaysInMonth(time.year, time.month)) &&
           within(time.hour, 0, 23) && within(time.minute, 0, 59) && within(time.second, 0, 59);
}

bool Date_IsLeapYear(int year) { return year % 4 == 0 && (year % 400 == 0 || year % 100 != 0); }

int Date_DaysInMonth(int year, int month) {
    constexpr int kDays[] = {31, 28, 31, 30, 31, 30, 31, 31, 30, 31, 30, 31};
    return within(month, 1, 12) ? kDays[month - 1] + (month == 2 && Date_IsLeapYear(year)) : 0;
}

int Date_SecondsOfDay(const std::tm& fields) {
    return fields.tm_hour * 3600 + fields.tm_min * 60 + fields.tm_sec;
}
int Date_SecondsOfYear(const std::tm& fields) {
    return fields.tm_yday * kSecondsPerDay + Date_SecondsOfDay(fields);
}

}  // namespace skl
