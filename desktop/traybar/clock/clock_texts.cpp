#include "desktop/traybar/clock/clock_texts.h"

#include "platform/control/text/country.h"
#include "platform/profile/profile.h"

namespace traybar {

namespace {

constexpr char kNational[] = "PM_National";
constexpr uint32_t kSeparatorSize = 2, kSuffixSize = 8; // with the zero byte

std::string ProfileText(const char* key, const std::string& missing, uint32_t size) {
    char text[kSuffixSize] = "";
    PrfQueryProfileString(HINI_PROFILE, kNational, key, missing.c_str(), text, size);
    return text;
}

std::string TwoDigits(int number) { return (number < 10 ? "0" : "") + std::to_string(number); }

std::string Joined(int first, int second, int third, const std::string& separator) {
    return TwoDigits(first) + separator + TwoDigits(second) + separator + TwoDigits(third);
}

} // namespace

NationalSettings NationalSettings::Load() {
    const platform::Country country = platform::QueryCountry(0);
    NationalSettings settings;
    settings.dateOrder = PrfQueryProfileInt(HINI_PROFILE, kNational, "iDate", int32_t(country.dateOrder));
    settings.twentyFourHours = PrfQueryProfileInt(HINI_PROFILE, kNational, "iTime", !country.twelveHours) & 1;
    settings.dateSeparator = ProfileText("sDate", {country.dateSeparator}, kSeparatorSize);
    settings.timeSeparator = ProfileText("sTime", {country.timeSeparator}, kSeparatorSize);
    settings.morning = ProfileText("s1159", settings.morning, kSuffixSize);
    settings.evening = ProfileText("s2359", settings.evening, kSuffixSize);
    return settings;
}

std::string NationalSettings::FormatTime(const std::tm& time) const {
    if (twentyFourHours) return Joined(time.tm_hour, time.tm_min, time.tm_sec, timeSeparator);
    return Joined((time.tm_hour + 11) % 12 + 1, time.tm_min, time.tm_sec, timeSeparator) + ' ' +
           (time.tm_hour < 12 ? morning : evening);
}

std::string NationalSettings::FormatDate(const std::tm& time) const {
    const int day = time.tm_mday, month = time.tm_mon + 1, year = time.tm_year + 1900;
    switch (dateOrder) {
    case kDayMonthYear: return Joined(day, month, year, dateSeparator);
    case kYearMonthDay: return Joined(year, month, day, dateSeparator);
    case kYearDayMonth: return Joined(year, day, month, dateSeparator);
    default: return Joined(month, day, year, dateSeparator);
    }
}

std::string NationalSettings::FormatStopwatch(uint32_t milliseconds) const {
    const int seconds = int(milliseconds / 1000);
    if (seconds == 0) return "--" + timeSeparator + "--" + timeSeparator + "--";
    return Joined(seconds / 3600, seconds / 60 % 60, seconds % 60, timeSeparator);
}

} // namespace traybar
