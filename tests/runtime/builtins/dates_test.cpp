#include "tests/support/builtin_cases.h"

namespace skl::test {
namespace {

class Dates : public CoreTest {
protected:
    Dates() { call("date_set_timezone", 1); }

    static RValue date(int year, int month, int day, int hour = 0, int minute = 0) {
        return call("date_create_datetime", year, month, day, hour, minute, 0);
    }
};

TEST_F(Dates, BreaksDownBuildsAndCompares) {
    expect_results({
        {"date_create_datetime", {1970, 1, 1, 0, 0, 0}, 25569 + 0.5 / 86400},
        {"date_inc_month", {date(2023, 1, 31), 1}, date(2023, 3, 3)},
        {"date_inc_week", {date(2024, 3, 1), -1}, date(2024, 2, 23)},
        {"date_get_month", {date(2024, 12, 31)}, 12},
        {"date_get_weekday", {date(2024, 12, 31)}, 2},
        {"date_get_day_of_year", {date(2024, 12, 31)}, 366},
        {"date_get_hour_of_year", {date(2024, 1, 1, 5, 30)}, 5},
        {"date_get_week", {date(2024, 1, 6)}, 0},
        {"date_get_week", {date(2024, 1, 7)}, 1},
        {"date_date_of", {date(2024, 5, 6, 7, 8)}, date(2024, 5, 6)},
        {"date_time_of", {date(2024, 5, 6, 7, 8)}, date(1970, 1, 1, 7, 8)},
        {"date_compare_date", {date(2023, 12, 31), date(2024, 1, 1)}, -1},
        {"date_compare_date", {date(2024, 1, 1, 9), date(2024, 1, 1)}, 0},
        {"date_compare_time", {date(2023, 1, 1, 9), date(2024, 1, 1, 8)}, 1},
        {"date_month_span", {0, 365.25}, 12},
        {"date_days_in_month", {date(2000, 2, 1)}, 29},
        {"date_days_in_year", {date(2100, 2, 1)}, 365},
        {"date_valid_datetime", {2023, 2, 29, 0, 0, 0}, 0},
        {"date_valid_datetime", {2024, 2, 29, 23, 59, 59}, 1},
        {"date_valid_datetime", {2024, 13, 1, 0, 0, 0}, 0},
        {"date_is_today", {date(1999, 1, 1)}, 0},
    });
    EXPECT_THAT(call("date_time_string", date(2024, 5, 6, 7, 48)).text(), testing::HasSubstr("48"));
}

TEST_F(Dates, EachFieldIsReadAndMovedByItsOwnCall) {
    const RValue moment = call("date_create_datetime", 2024, 5, 6, 7, 8, 9);
    expect_results({
        {"date_get_day", {moment}, 6},
        {"date_get_hour", {moment}, 7},
        {"date_get_minute", {moment}, 8},
        {"date_get_second", {moment}, 9},
        {"date_get_minute_of_year", {date(2024, 1, 2, 0, 3)}, 1443},
        {"date_get_second_of_year", {date(2024, 1, 2, 0, 3)}, 86580},
        {"date_inc_year", {date(2024, 2, 29), 1}, date(2025, 3, 1)},
        {"date_inc_hour", {date(2024, 5, 6), 25}, date(2024, 5, 7, 1)},
        {"date_inc_minute", {date(2024, 5, 6), 61}, date(2024, 5, 6, 1, 1)},
        {"date_inc_second", {date(2024, 5, 6), -60}, date(2024, 5, 5, 23, 59)},
        {"date_year_span", {730.5, 0}, 2},
        {"date_week_span", {7, 21}, 2},
        {"date_day_span", {3, 0.5}, 2.5},
        {"date_hour_span", {3, 0.5}, 60},
        {"date_minute_span", {3, 0.5}, 3600},
        {"date_second_span", {3, 0.5}, 216000},
        {"date_compare_datetime", {1, 2}, -1},
        {"date_leap_year", {date(2024, 1, 1)}, 1},
        {"date_leap_year", {date(2100, 1, 1)}, 0},
        {"date_is_today", {call("date_current_datetime")}, 1},
        {"date_get_timezone", {}, 1},
        {"date_set_timezone", {0}, 0},
        {"date_get_timezone", {}, 0},
    });
    EXPECT_THAT(call("date_date_string", moment).text(),
                testing::AllOf(testing::HasSubstr("24"), testing::Not(testing::HasSubstr("08:09"))));
}

TEST_F(Dates, HoldEastOfGreenwichAndWhenTheClocksGoBack) {
    const char* old_zone = getenv("TZ");
    const std::string restored = old_zone ? old_zone : "";
    const auto set_zone = [](const char* zone) {
        zone ? setenv("TZ", zone, true) : unsetenv("TZ");
        tzset();
    };
    const ScopeExit restore([&] { set_zone(old_zone ? restored.c_str() : nullptr); });
    set_zone("CET-1CEST,M3.5.0,M10.5.0/3");
    call("date_set_timezone", 0);
    const RValue midnight = date(1970, 1, 1);
    expect_results({
        {"date_time_of", {date(2024, 5, 6, 0, 30)}, date(1970, 1, 1, 0, 30)},
        {"date_get_minute", {call("date_time_of", date(2024, 5, 6, 0, 30))}, 30},
        {"date_get_hour", {midnight}, 0},
        {"date_get_second", {midnight}, 0},
        {"date_get_year", {call("date_inc_second", midnight, -1)}, -1},
    });
    const RValue before = date(2024, 10, 27, 1, 59);
    for (const auto& [name, seconds] :
         {std::pair("date_inc_second", 1), {"date_inc_minute", 60}, {"date_inc_hour", 3600}}) {
        RValue time = before;
        for (int i = 0; i < 3; ++i) {
            const RValue next = call(name, time, 3600 / seconds);
            EXPECT_NEAR(call("date_second_span", next, time).real(), 3600, 0.01) << name << i;
            time = next;
        }
        EXPECT_EQ(call("date_get_hour", time), 3) << name;
    }
}

TEST_F(Dates, ThoseBefore1970HaveNoFields) {
    expect_results({
        {"date_get_year", {0}, -1},
        {"date_get_year", {INFINITY}, -1},
        {"date_inc_day", {0, 1}, -1},
        {"date_get_day_of_year", {0}, 0},
        {"date_datetime_string", {0}, "invalid time"},
        {"date_compare_date", {0, date(1970, 1, 1)}, -1},
    });
    EXPECT_EQ(error_of([] { date(1969, 6, 1); }),
              "invalid date conversion - dates earlier than 1 Jan 1970 will be incorrect");
}

}  // namespace
}  // namespace skl::test
