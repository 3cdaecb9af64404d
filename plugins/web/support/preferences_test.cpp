/*
 * Checks the exact text that Write produces, and how Read splits an entry with irregular
 * separators.
 */
#include "plugins/web/support/preferences.h"

#include "shell/test_viewer.h"

namespace {

using Preferences = UnstartedViewerTest;

TEST_F(Preferences, AreWordsOfAnEntry) {
    std::string text = "untouched";
    PlugSupPrefs prefs("Section");
    EXPECT_FALSE(prefs.Read("Key", "s", {&text}));
    EXPECT_EQ(text, "untouched");
    EXPECT_FALSE(PlugSupPrefExists());

    // The "?" takes no value, so the -0x28000 still meets the "x". Index 3 puts the entry under
    // "Key-3", which is read back whole.
    prefs.Write("Key", "db?xf", {-5, true, -0x28000, 0.05}, 3);
    EXPECT_TRUE(prefs.Read("Key-3", "s", {&text}));
    EXPECT_EQ(text, "-5 Y -2.5000 0.0500");

    int16_t number = 0;
    int32_t fixed = 0;
    bool flag = true;
    prefs.Write("Key", "s", {"7, no ,-2.5 two words"});
    EXPECT_TRUE(prefs.Read("Key", "dbxs", {&number, &flag, &fixed, &text}));
    EXPECT_EQ(std::tuple(number, flag, fixed, text), std::tuple(7, false, -0x28000, "two words"));
}

} // namespace
