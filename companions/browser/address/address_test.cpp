/*
 * Compares what the address functions return with expected texts, without a browser or a server.
 * The e-mail cases go through AddressForHost, so one row covers escaping, the choice of headers
 * and the treatment of quotes together. The inputs are mostly borderline ones, where a small
 * change to the parsing would show.
 */
#include "companions/browser/address/address.h"

#include <gtest/gtest.h>

namespace {

using namespace browser;

TEST(Addresses, ReachTheHostOnlyForTheWebAndMail) {
    // These come back byte for byte. "attach" in the second one does no harm, because headers are
    // filtered in e-mail links but not in web addresses.
    for (const char* address : {"http://h", "HTTPS://h/?attach=1", "mailto:a@b"})
        EXPECT_EQ(AddressForHost(address), address);
    // The scheme is compared before anything is unescaped, so "ht%74p" does not count as "http".
    for (const char* address : {"", "file:///etc/passwd", "/bin/sh", "--help", "http:/../x", " http://h",
                                "javascript:x", "smb://h/a", "ht%74p://h", "mail%74o:a"})
        EXPECT_FALSE(AddressForHost(address)) << address;
}

TEST(Mails, KeepTheirTextsAndLoseFiles) {
    // "%252526ATTACH" becomes "%2526", "%26" and then "&" in three rounds, within the four of
    // HidesFile. The dropped header takes its "?" along, since a separator is written only with a
    // header that stays.
    const std::pair<const char*, const char*> cases[] = {
        {"a@b,c@d?subject=Re:%20x&Body=it's%0Aa%26b&cc=e", "a@b,c@d?subject=Re:%20x&Body=it's%0Aa%26b&cc=e"},
        {"a?subject=b&amp;body=attach=1", "a?subject=b&body=attach=1"},
        {"a?body=http://h/?x=1%26y=2", "a?body=http://h/?x=1%26y=2"},
        {"a?attach=/x&subject=b", "a?subject=b"},
        {"?%41ttachment=/x&insert=/y&to=a", "?to=a"},
        {"a?subject=b&amp;attach=/x", "a?subject=b"},
        {"a?subject=b;attach=/x&body=c", "a?body=c"},
        {"a?subject=b%26attach=/x", "a"},
        {"a?subject=b%252526ATTACH=/x", "a"},
        {"a%3Fattach=/x?subject=b", "?subject=b"},
        // One of the host's scripts passes subject='...',attachment='...' to mail programs, so a subject must
        // not end its quotes.
        {"a?subject=b',attachment='/x", "a?subject=b%E2%80%99%2Cattachment='/x"},
        {"a?subject=b,attachment=/x", "a?subject=b%2Cattachment=/x"},
        {"a?subject=b%27%2Cmessage=%27/x", "a?subject=b%E2%80%99%2Cmessage=%27/x"},
        {"a?to=b'&to=attachment='/x", "a?to=b%E2%80%99&to=attachment='/x"},
        // The host's script unescapes the recipients first, and then backslash escapes in the result.
        {"a%5C0047,attachment=\\047/x", "a_0047,attachment=_047/x"},
        {"a%27%00,attachment=%27%0,/x", "a%27_,attachment=%27_/x"},
        {"a&subject=b,attachment=/x?cc=R%26D@c", "a%26subject=b,attachment=/x?cc=R%26D@c"},
    };
    for (const auto& [link, mail] : cases)
        EXPECT_EQ(AddressForHost("mailto:" + std::string(link)), "mailto:" + std::string(mail));
}

TEST(Addresses, LoseNothingButCannotEndAWord) {
    // The "%20" must not become "%2520".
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
