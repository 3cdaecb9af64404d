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

// A country is named by its telephone prefix. 0, and one that we don't know, is that of the
// host's locale (LC_ALL, LC_TIME, LANG), or the United States if that names no country.
VELX_TYPE Country QueryCountry(int code);

} // namespace platform
