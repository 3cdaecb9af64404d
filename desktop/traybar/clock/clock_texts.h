// Times, dates and the stopwatch as the user's country writes them.
#pragma once

#include <cstdint>
#include <ctime>
#include <string>

namespace traybar {

struct NationalSettings {
    // Those of the host's country, unless the application PM_National of the profiles says otherwise.
    static NationalSettings Load();

    std::string FormatTime(const std::tm& time) const;
    std::string FormatDate(const std::tm& time) const;
    std::string FormatStopwatch(uint32_t milliseconds) const; // dashes for less than a second

    enum DateOrder { kMonthDayYear, kDayMonthYear, kYearMonthDay, kYearDayMonth };
    int dateOrder = kMonthDayYear;
    bool twentyFourHours = false;
    std::string dateSeparator = "/", timeSeparator = ":", morning = "AM", evening = "PM";
};

} // namespace traybar
