/*
 * Formats dates and times by the rules of the user's country, each of which the profiles can
 * override. Load asks the profiles for every field and passes the country's value, or the field's
 * own default, as the fallback. The formatting methods use only the fields, so they also work on
 * an object that was not loaded. Changes in the profiles show only after another Load.
 */
#include "platform/profile/national.h"

#include "platform/control/text/country.h"
#include "platform/profile/profile.h"

namespace platform {

namespace {

constexpr char kNational[] = "PM_National";
constexpr uint32_t kSeparatorSize = 2, kSuffixSize = 8; // with the zero byte

int ProfileNumber(const char* key, int missing) {
    return PrfQueryProfileInt(HINI_PROFILE, kNational, key, missing);
}

// `size` must not exceed kSuffixSize, the size of the buffer. Longer texts are cut: with
// kSeparatorSize, "%s" becomes "%".
std::string ProfileText(const char* key, const std::string& missing, uint32_t size) {
    char text[kSuffixSize] = "";
    PrfQueryProfileString(HINI_PROFILE, kNational, key, missing.c_str(), text, size);
    return text;
}

std::string TwoDigits(int number) { return (number >= 0 && number < 10 ? "0" : "") + std::to_string(number); }

} // namespace

NationalSettings NationalSettings::Load() {
    const Country country = QueryCountry(ProfileNumber("iCountry", 0));
    NationalSettings settings;
    // The number is not checked here, because Date treats unknown orders as month, day, year.
    settings.dateOrder = ProfileNumber("iDate", int(country.dateOrder));
    // Only the lowest bit counts, so 2 means a twelve-hour clock.
    settings.twentyFourHours = ProfileNumber("iTime", !country.twelveHours) & 1;
    settings.dateSeparator = ProfileText("sDate", {country.dateSeparator}, kSeparatorSize);
    settings.timeSeparator = ProfileText("sTime", {country.timeSeparator}, kSeparatorSize);
    settings.morning = ProfileText("s1159", settings.morning, kSuffixSize);
    settings.evening = ProfileText("s2359", settings.evening, kSuffixSize);
    return settings;
}

std::string NationalSettings::Date(int year, int month, int day) const {
    const auto join = [this](int first, int second, int third) {
        return TwoDigits(first) + dateSeparator + TwoDigits(second) + dateSeparator + TwoDigits(third);
    };
    switch (dateOrder) {
    case kDayMonthYear: return join(day, month, year);
    case kYearMonthDay: return join(year, month, day);
    case kYearDayMonth: return join(year, day, month);
    default: return join(month, day, year);
    }
}

std::string NationalSettings::Time(int hour, int minute, std::optional<int> second) const {
    // On a twelve-hour clock, 0 and 12 both become 12, 13 becomes 1, and 23 becomes 11.
    return TwoDigits(twentyFourHours ? hour : (hour + 11) % 12 + 1) + timeSeparator + TwoDigits(minute) +
           (second ? timeSeparator + TwoDigits(*second) : "");
}

std::string NationalSettings::HalfOfDay(int hour) const {
    return twentyFourHours ? "" : hour < 12 ? morning : evening;
}

} // namespace platform
