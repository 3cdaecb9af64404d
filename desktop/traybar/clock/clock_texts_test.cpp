/*
 * Checks the stopwatch's text just below a second, at an ordinary time and at the largest possible
 * input.
 */
#include "desktop/traybar/clock/clock_texts.h"

#include <gtest/gtest.h>

namespace traybar {

TEST(ClockTexts, TheStopwatchBeginsAfterASecond) {
    EXPECT_EQ(FormatStopwatch(999, ":"), "--:--:--");
    EXPECT_EQ(FormatStopwatch(3'723'456, ":"), "01:02:03");
    EXPECT_EQ(FormatStopwatch(UINT32_MAX, ":"), "1193:02:47");
}

} // namespace traybar
