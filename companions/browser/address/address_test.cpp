#include "companions/browser/address/address.h"

#include <gtest/gtest.h>

namespace {

using namespace browser;

TEST(Addresses, ReachTheHostOnlyForTheWebAndMail) {
    for (const char* address : {"http://h", "HTTPS://h/?attach=1", "mailto:a@b?subject=attach"})
        EXPECT_TRUE(IsForHostBrowser(address)) << address;
    for (const char* address :
         {"", "file:///etc/passwd", "/bin/sh", "--help", "http:/../x", " http://h", "javascript:x",
          "smb://h/a", "ht%74p://h", "mailto:a@b?attach=/x", "mailto:a?b=c&%41ttachment=/x"})
        EXPECT_FALSE(IsForHostBrowser(address)) << address;
}

TEST(Addresses, LoseNothingButCannotEndAWord) {
    EXPECT_EQ(Escaped("http://h/a%20b?c=d&e#f \"`\n\xC3\xA4"), "http://h/a%20b?c=d&e#f%20%22%60%0A%C3%A4");
}

TEST(WebPages, AreReadAsTheirWords) {
    const std::pair<const char*, const char*> cases[] = {
        {"<H1>Thank\n <b>you</b> </H1><p class=x>1 &lt; 2 & 3", "Thank you\n1 < 2 & 3"},
        {"a<script>if (1 > 0) b</SCRIPT>c<br>", "ac\n"},
        {"a<style>never ends", "a"},
        {"a<", "a"}};
    for (const auto& [html, words] : cases) EXPECT_EQ(WordsOfPage(html), words);
}

TEST(Requests, AreSplitAtCommasOutsideQuotes) {
    EXPECT_EQ(SplitArguments(R"("a,b","",-1,"c)"), (std::vector<std::string>{"a,b", "", "-1", "c"}));
}

} // namespace
