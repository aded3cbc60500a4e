// The dates of scripts: days since 30 December 1899, with the time of day as the fraction. Only those from
// 1970 on can be broken down into fields.
#pragma once

#include "runtime/platform/calendar.h"

namespace skl {

inline constexpr int kSecondsPerDay = 86400;
inline constexpr int kTmBaseYear = 1900;

// Of all breaking down and building.
inline TimeZone g_DateTimeZone = TimeZone::Local;

// As a person writes it: months and days count from 1.
struct DateTime {
    int year = 1970;
    int month = 1;
    int day = 1;
    int hour = 0;
    int minute = 0;
    int second = 0;
};

double Date_Current();
std::tm Date_GetCurrentTm();

std::optional<std::tm> Date_BreakDown(double date);
double Date_Build(const std::tm& fields);
// So much later, whatever the clocks do in between.
double Date_AddSeconds(double date, double seconds);

// Fields outside their range carry over. Raises for a time before 1970.
double Date_Create(const DateTime& time);
bool Date_IsValid(const DateTime& time);

bool Date_IsLeapYear(int year);
int Date_DaysInMonth(int year, int month);
int Date_SecondsOfDay(const std::tm& fields);
int Date_SecondsOfYear(const std::tm& fields);

}  // namespace skl
