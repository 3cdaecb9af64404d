/*
 * Tests the conversions between UTF-8 and the code pages, exact and loose, as well as upper case.
 * The code page belongs to the whole process, so the tests share a fixture that sets it back.
 * Tests that do not choose a page run in 850.
 */
#include "platform/control/text/code_page.h"
#include "platform/control/text/look_alikes.h"
#include "platform/control/text/utf8.h"

#include <gtest/gtest.h>

using namespace platform;

namespace {

class CodePages : public testing::Test {
protected:
    // Runs after each test, even one that an ASSERT has ended early.
    ~CodePages() override { SetCodePage(850); }
};

TEST_F(CodePages, ConvertBothWays) {
    const struct {
        int codePage;
        const char *text, *utf8;
    } cases[] = {
        {850, "M\x81ller \x9B", "Müller ø"},
        {437, "\x9C\xE1 \xC9\xBB", "£ß ╔╗"},
        {1252, "\x80 \x84M\xFCller\x93", "€ „Müller“"},
        {1004, "\xC5rhus\x85", "Århus…"},
        {932, "\x93\xFA\x96{\x8C\xEA A\xB1\x95\\", "日本語 Aｱ表"}, // second bytes '{' and '\\'
    };
    for (const auto& c : cases) {
        ASSERT_TRUE(SetCodePage(c.codePage));
        // Starts as false, so that a function which forgets to set it fails the test.
        bool exact = false;
        EXPECT_EQ(ToUtf8(c.text), c.utf8);
        EXPECT_EQ(FromUtf8(c.utf8, &exact), c.text);
        EXPECT_TRUE(exact) << c.codePage;
    }
    // The process is still in page 932 from the last case, so this also shows that Translate
    // depends on its arguments alone.
    EXPECT_EQ(Translate("\xC4\xFC", 1004, 850), "\x8E\x81");
    EXPECT_FALSE(SetCodePage(12345));
}

TEST_F(CodePages, TellWhatTheyLack) {
    // In order: a character that page 850 lacks, an impossible byte, a form that is too long, an
    // incomplete character, a surrogate, a character above U+FFFF, and a separate accent, which
    // FromUtf8 does not combine with its letter.
    for (const char* utf8 : {"語", "\xFF", "\xC0\xAF", "\xE6\x97", "\xED\xA0\x80", "😀", "e\xCC\x81"}) {
        bool exact = true;
        EXPECT_EQ(FromUtf8(utf8, &exact).find_first_not_of("?e"), std::string::npos) << utf8;
        EXPECT_FALSE(exact) << utf8;
    }
}

TEST_F(CodePages, ATextFileMayBeInUtf8) {
    // The last case has one invalid byte at the end, so the whole text stays as it is, with both
    // bytes of its ü.
    const std::pair<const char*, const char*> cases[] = {{"M\x81ller", "M\x81ller"},
                                                         {"Müller", "M\x81ller"},
                                                         {"\uFEFFMüller", "M\x81ller"},
                                                         {"Müller \uFFFD", "M\x81ller ?"},
                                                         {"Müller \x81", "M\xC3\xBCller \x81"}};
    for (const auto& [file, text] : cases) EXPECT_EQ(TextOfFile(file), text) << file;
}

TEST_F(CodePages, PutAccentsOnTheirLetters) {
    const struct {
        int codePage;
        const char *utf8, *text;
        bool isComplete = true;
    } cases[] = {
        {850, "Mu\u0308hle A\u030Angstro\u0308m", "M\x81hle \x8Fngstr\x94m"},
        {850, "STRA\u1E9EE", "STRASSE"},
        {850, "C\u030Capek Vie\u0323\u0302t x\u0302 \u0301",
         "Capek Vi\x88t x "}, // accents that the code page lacks are left out
        {850, "\u1112\u1161\u11AB \u03B1\u0301", "? ?", false}, // one '?' for each visible character
        {932, "\u304B\u3099", "\x82\xAA"},
    };
    for (const auto& c : cases) {
        ASSERT_TRUE(SetCodePage(c.codePage));
        // Starts as the opposite of the expected value, so that it must be written in either case.
        bool isComplete = !c.isComplete;
        EXPECT_EQ(FromUtf8Loosely(c.utf8, &isComplete), c.text);
        EXPECT_EQ(isComplete, c.isComplete) << c.utf8;
    }
}

TEST_F(CodePages, UpperCaseKeepsSecondBytes) {
    char western[] = "a\x81\x84\x98z\xE1";
    UpperCase(western);
    EXPECT_STREQ(western, "A\x9A\x8E\x98Z\xE1"); // no capital y with dots, nor sharp s, in this page
    ASSERT_TRUE(SetCodePage(932));
    // The second byte 0x61 would be an 'a' on its own and must not change. The lead byte at the
    // end has no second byte.
    char japanese[] = "a\x83\x61z\x83";
    UpperCase(japanese);
    EXPECT_STREQ(japanese, "A\x83\x61Z\x83");
    EXPECT_EQ(CharLength("\x83\x61z"), 2);
    EXPECT_EQ(CharLength("\x83"), 1);
}

} // namespace
