#include "desktop/traybar/clock/clock_texts.h"

#include "platform/control/processes/test_process.h"
#include "platform/profile/profile.h"

namespace traybar {
namespace {

TEST(ClockTexts, TwelveHoursAndTheStopwatch) {
    const NationalSettings national;
    EXPECT_EQ(national.FormatTime({}), "12:00:00 AM");
    EXPECT_EQ(national.FormatTime({.tm_min = 30, .tm_hour = 12}), "12:30:00 PM");
    EXPECT_EQ(national.FormatTime({.tm_sec = 9, .tm_min = 5, .tm_hour = 13}), "01:05:09 PM");
    EXPECT_EQ(national.FormatStopwatch(999), "--:--:--");
    EXPECT_EQ(national.FormatStopwatch(3'723'456), "01:02:03");
    EXPECT_EQ(national.FormatStopwatch(UINT32_MAX), "1193:02:47");
}

TEST(ClockTexts, TheProfileOverridesTheCountry) {
    const std::tm time = {.tm_hour = 23, .tm_mday = 31, .tm_mon = 11, .tm_year = 99};
    setenv("LC_ALL", "de_DE", 1);
    EXPECT_EQ(NationalSettings::Load().FormatDate(time), "31.12.1999");
    EXPECT_EQ(NationalSettings::Load().FormatTime(time), "23:00:00");

    const auto set = [](const char* key, const char* text) {
        PrfWriteProfileString(HINI_USERPROFILE, "PM_National", key, text);
    };
    set("sDate", "%s"), set("iTime", "0"), set("s2359", "in the evening");
    EXPECT_EQ(NationalSettings::Load().FormatTime(time), "11:00:00 in the ");
    const char* dates[] = {"12%31%1999", "31%12%1999", "1999%12%31", "1999%31%12", "12%31%1999"};
    for (int order = 0; order < 5; order++) {
        set("iDate", std::to_string(order).c_str());
        EXPECT_EQ(NationalSettings::Load().FormatDate(time), dates[order]);
    }
}

} // namespace
} // namespace traybar
