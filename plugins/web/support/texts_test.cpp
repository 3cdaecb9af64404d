/*
 * Checks the URL functions and the text and path functions, mostly with tables of two inputs and
 * an expected result. Functions that may return nothing are compared through the word "none", so
 * that their failures fit into the same tables.
 */
#include "plugins/web/support/texts.h"
#include "plugins/web/support/urls.h"

#include <gtest/gtest.h>

namespace {

// The tests bind these fields to names that suit the function under test.
struct Case {
    const char *first, *second, *expected;
};

TEST(Urls, AreResolvedAgainstABase) {
    // The upper-case scheme must come out in lower case, and the slash in the query must not count
    // as part of the path.
    const char* base = "HTTP://h/a/b/c.pdf?q=/x";
    for (const auto& [url, from, expected] :
         std::initializer_list<Case>{{"../x.pdf", base, "http://h/a/x.pdf"},
                                     {"./x y.pdf#p", base, "http://h/a/b/x%20y.pdf#p"},
                                     {"../../../../x", base, "http://h/x"},
                                     {"/x", base, "http://h/x"},
                                     {"x?to=ftp://g/", base, "http://h/a/b/x?to=ftp://g/"},
                                     {"?page=2", base, "http://h/a/b/c.pdf?page=2"},
                                     {"#end", "http://h/a?b#c", "http://h/a?b#end"},
                                     {"ftp://g/x", base, "ftp://g/x"},
                                     {"//g:80/x", "", "http://g:80/x"},
                                     {"x", "", "none"},
                                     {"MailTo:a b", base, "MailTo:a b"},
                                     {"../d/e f.pdf", "file:C:\\a\\b\\c.pdf", "file:C:\\a\\d\\e f.pdf"}})
        EXPECT_EQ(PlugSupResolveURL(url, from).value_or("none"), expected);
}

TEST(Urls, AreMadeRelative) {
    // In the second case the paths agree up to "/a/b", but only "/a/" is shared, because "b" and
    // "bb" are different segments.
    for (const auto& [target, base, expected] :
         std::initializer_list<Case>{{"http://h/a/b/c.pdf", "http://h/a/d/e.pdf", "../b/c.pdf"},
                                     {"http://h/a/bb/c#x", "http://h/a/b/c#y", "../bb/c#x"},
                                     {"http://h/a/c", "http://h/a/c", "c"},
                                     {"http://g/a/c", "http://h/a/c", "//g/a/c"},
                                     {"ftp://h/a", "http://h/a", "ftp://h/a"},
                                     {"a b", "", "a b"}})
        EXPECT_EQ(PlugSupRelativeURL(target, base), expected);
}

TEST(Urls, LoseTheirDotsButNeverTheirHost) {
    EXPECT_EQ(PlugSupNormalizeDots("/a/b/../c/./d"), "/a/c/d");
    // The slash behind ".." survives, so the result begins with one.
    EXPECT_EQ(PlugSupNormalizeDots("a/../b"), "/b");
    // Surplus ".." stop at the host, and the query keeps its dots.
    EXPECT_EQ(PlugSupNormalizeDots("http://h/a/../../../evil/x?y=/../"), "http://h/evil/x?y=/../");
}

TEST(Urls, AreEscapedOnce) {
    // "%20" is already an escape and stays, while the incomplete "%2" has its "%" escaped.
    EXPECT_EQ(PlugSupEscapeURL("a b%\n\xE4%20%2"), "a%20b%25%0a%e4%20%252");
    EXPECT_EQ(PlugSupEscapeURL("file:a b"), "file:a b");
}

TEST(Texts, AreCutToTheirBuffer) {
    char buffer[6];
    EXPECT_FALSE(PlugSupStrCopy(buffer, "abcdef", sizeof buffer));
    EXPECT_STREQ(buffer, "abcde");
    EXPECT_TRUE(PlugSupStrCopy(buffer, "ab", sizeof buffer));
    EXPECT_TRUE(PlugSupStrCat(buffer, "cd", sizeof buffer));
    // One byte is free before the terminator, so only the "e" is added.
    EXPECT_FALSE(PlugSupStrCat(buffer, "ef", sizeof buffer));
    EXPECT_STREQ(buffer, "abcde");
}

TEST(Texts, AreFormattedWithWhatThereIs) {
    // The "%d" that was inserted is not replaced, "%n" is no placeholder, and the last "%d" has no
    // argument left.
    EXPECT_EQ(PlugSupFormat("%s: %ld%n %d", {"%d", -7}), "%d: -7%n %d");
}

TEST(Texts, AreReadFieldByField) {
    std::string field;
    // The limit cuts the field, but the returned rest still begins behind the comma.
    EXPECT_EQ(PlugSupNextField("k=abc,d", '=', ',', &field, 2), "d");
    EXPECT_EQ(field, "ab");
    EXPECT_FALSE(PlugSupNextField("abc", '=', ',', &field));
}

TEST(Paths, AreJoined) {
    // The second case would climb above the drive, and the third does not begin with a dot.
    for (const auto& [base, relative, expected] :
         std::initializer_list<Case>{{"C:\\a\\b", ".\\..\\c\\d", "C:\\a\\c\\d"},
                                     {"C:\\a", "..\\..\\c", "none"},
                                     {"C:\\a", "c", "none"}})
        EXPECT_EQ(PlugSupJoinRelativePath(base, relative).value_or("none"), expected);
}

} // namespace
