/*
 * Checks the three sources of the settings in turn: the defaults of the struct, the country of the
 * locale, and the profile. The order matters, because the locale and the profile entries stay set
 * for the steps that follow.
 */
#include "platform/profile/national.h"

#include "platform/control/processes/test_process.h"
#include "platform/profile/profile.h"

namespace platform {

TEST(NationalSettings, AreThoseOfTheCountryUnlessTheProfileSaysOtherwise) {
    const NationalSettings standard;
    EXPECT_EQ(standard.Time(0, 0) + standard.HalfOfDay(0), "12:00AM");
    EXPECT_EQ(standard.Time(12, 30, 9) + standard.HalfOfDay(12), "12:30:09PM");

    const std::pair<const char*, const char*> locales[] = {{"cs_CZ.UTF-8", "31.12.1999"},
                                                           {"hu_HU", "1999.12.31"},
                                                           {"en_US", "12/31/1999"},
                                                           {"C.UTF-8", "12/31/1999"}};
    for (const auto& [locale, date] : locales) {
        setenv("LC_ALL", locale, 1);
        EXPECT_EQ(NationalSettings::Load().Date(1999, 12, 31), date);
    }
    // This locale stays set, so the entries below have to prevail over it.
    setenv("LC_ALL", "de_DE", 1);
    EXPECT_EQ(NationalSettings::Load().Date(1999, 12, 31), "31.12.1999");
    // With 24 hours, HalfOfDay adds nothing.
    EXPECT_EQ(NationalSettings::Load().Time(23, 5) + NationalSettings::Load().HalfOfDay(23), "23:05");

    const auto set = [](const char* key, const char* text) {
        PrfWriteProfileString(HINI_USERPROFILE, "PM_National", key, text);
    };
    set("iCountry", "46");
    EXPECT_EQ(NationalSettings::Load().Date(1999, 12, 31), "1999-12-31");
    set("sDate", "%s"), set("iTime", "0"), set("s2359", "in the evening");
    // The separator and the suffix are cut to 1 and 7 characters, which leaves "%" and "in the ".
    EXPECT_EQ(NationalSettings::Load().Time(23, 0, 0) + NationalSettings::Load().HalfOfDay(23),
              "11:00:00in the ");
    // The last order, 4, does not exist and gives the same date as 0.
    const char* dates[] = {"12%31%1999", "31%12%1999", "1999%12%31", "1999%31%12", "12%31%1999"};
    for (int order = 0; order < 5; order++) {
        set("iDate", std::to_string(order).c_str());
        EXPECT_EQ(NationalSettings::Load().Date(1999, 12, 31), dates[order]);
    }
}

} // namespace platform
