#include "runtime/platform/calendar.h"

#include <locale.h>

namespace skl {

int64_t Calendar_Now() { return std::time(nullptr); }

std::optional<std::tm> Calendar_BreakDown(int64_t seconds, TimeZone zone) {
    const std::time_t time = seconds;
    std::tm fields{};
    if (!(zone == TimeZone::Utc ? gmtime_r(&time, &fields) : localtime_r(&time, &fields)))
        return std::nullopt;
    return fields;
}

int64_t Calendar_Build(std::tm fields, TimeZone zone) {
    fields.tm_isdst = -1;
    fields.tm_wday = -1;  // stays so when there is no such time; -1 itself is the last second of 1969
    const std::time_t time = zone == TimeZone::Utc ? timegm(&fields) : std::mktime(&fields);
    return fields.tm_wday < 0 ? INT64_MIN : time;
}

std::string Calendar_Format(const std::tm& fields, const char* pattern) {
    static const locale_t user_locale = newlocale(LC_TIME_MASK, "", nullptr);
    char text[1024];
    const size_t size = user_locale ? strftime_l(text, sizeof text, pattern, &fields, user_locale)
                                    : std::strftime(text, sizeof text, pattern, &fields);
    return {text, size};
}

}  // namespace skl
