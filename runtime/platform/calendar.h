// The system's calendar. Times are seconds since the start of 1970 in UTC.
#pragma once

#include <cstdint>
#include <ctime>
#include <optional>
#include <string>

namespace skl {

enum class TimeZone { Local, Utc };

int64_t Calendar_Now();
std::optional<std::tm> Calendar_BreakDown(int64_t seconds, TimeZone zone);

// Fields outside their range carry over. INT64_MIN for a time that cannot be represented.
int64_t Calendar_Build(std::tm fields, TimeZone zone);

// With a pattern of strftime, in the user's locale. The locale of the process is left alone.
std::string Calendar_Format(const std::tm& fields, const char* pattern);

}  // namespace skl
