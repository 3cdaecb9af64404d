// How the user writes dates and times.
#pragma once

#include "platform/control/api.h"

#include <optional>
#include <string>

namespace platform {

struct VELX_TYPE NationalSettings {
    // Returns the settings of the user's country. Settings in the application (section) PM_National of the
    // profiles take precedence.
    static NationalSettings Load();

    std::string Date(int year, int month, int day) const;
    std::string Time(int hour, int minute, std::optional<int> second = {}) const;
    std::string HalfOfDay(int hour) const; // such as "AM" or "PM"; empty if the clock has 24 hours

    enum DateOrder { kMonthDayYear, kDayMonthYear, kYearMonthDay, kYearDayMonth };
    int dateOrder = kMonthDayYear;
    bool twentyFourHours = false;
    std::string dateSeparator = "/", timeSeparator = ":", morning = "AM", evening = "PM";
};

} // namespace platform
