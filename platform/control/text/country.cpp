/*
 * Finds the habits for dates and times in a constant table, in three steps. The country code is
 * tried first, then the territory in the host's locale, and then a default that depends on whether
 * the locale names a territory at all. Nothing is stored, so a change of the environment takes
 * effect at the next call.
 */
#include "platform/control/text/country.h"

#include <cstdlib>
#include <string_view>

namespace platform {

namespace {

using enum DateOrder;

constexpr struct {
    int code;
    std::string_view territory; // as in the names of locales
    Country habits;
} kCountries[] = {
    {1, "_US", {MonthDayYear, '/', ':', true}},    {2, "_CA", {YearMonthDay, '-', ':', false}},
    {7, "_RU", {DayMonthYear, '.', ':', false}},   {31, "_NL", {DayMonthYear, '-', ':', false}},
    {32, "_BE", {DayMonthYear, '/', ':', false}},  {33, "_FR", {DayMonthYear, '/', ':', false}},
    {34, "_ES", {DayMonthYear, '/', ':', false}},  {36, "_HU", {YearMonthDay, '.', ':', false}},
    {39, "_IT", {DayMonthYear, '/', ':', false}},  {41, "_CH", {DayMonthYear, '.', ':', false}},
    {43, "_AT", {DayMonthYear, '.', ':', false}},  {44, "_GB", {DayMonthYear, '/', ':', false}},
    {45, "_DK", {DayMonthYear, '.', '.', false}},  {46, "_SE", {YearMonthDay, '-', ':', false}},
    {47, "_NO", {DayMonthYear, '.', ':', false}},  {48, "_PL", {DayMonthYear, '.', ':', false}},
    {49, "_DE", {DayMonthYear, '.', ':', false}},  {55, "_BR", {DayMonthYear, '/', ':', false}},
    {61, "_AU", {DayMonthYear, '/', ':', true}},   {81, "_JP", {YearMonthDay, '/', ':', false}},
    {82, "_KR", {YearMonthDay, '.', ':', false}},  {86, "_CN", {YearMonthDay, '/', ':', false}},
    {91, "_IN", {DayMonthYear, '/', ':', true}},   {351, "_PT", {DayMonthYear, '/', ':', false}},
    {358, "_FI", {DayMonthYear, '.', '.', false}}, {370, "_LT", {YearMonthDay, '-', ':', false}},
    {886, "_TW", {YearMonthDay, '/', ':', false}},
};

// Returns the first variable that is set and not empty, in the order in which POSIX gives them
// precedence for times.
std::string_view HostLocale() {
    for (const char* name : {"LC_ALL", "LC_TIME", "LANG"})
        if (const char* value = getenv(name); value && *value) return value;
    return "";
}

} // namespace

Country QueryCountry(int code) {
    for (const auto& country : kCountries)
        if (country.code == code) return country.habits;
    // The territory may stand anywhere in the name: "_DE" is found in "de_DE.UTF-8".
    for (const auto& country : kCountries)
        if (HostLocale().find(country.territory) != std::string_view::npos) return country.habits;
    // A locale such as "is_IS" names a territory without a row and gets a common European form.
    // "C" or an empty name has no underscore and gets the first row, which must therefore remain
    // the United States.
    const bool isOther = HostLocale().find('_') != std::string_view::npos;
    return isOther ? Country{DayMonthYear, '.', ':', false} : kCountries[0].habits;
}

} // namespace platform
