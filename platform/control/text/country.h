// How dates and times are written in a country.
#pragma once

#include "platform/control/api.h"

namespace platform {

enum class DateOrder { MonthDayYear, DayMonthYear, YearMonthDay };

struct Country {
    DateOrder dateOrder;
    char dateSeparator, timeSeparator;
    bool twelveHours;
};

// Returns how dates and times are written in the country with the telephone prefix `code`. Canada has the
// code 2. If `code` is 0 or unknown, the host's locale (LC_ALL, LC_TIME or LANG) determines the country. If
// it names none, the United States are used.
VELX_TYPE Country QueryCountry(int code);

} // namespace platform
