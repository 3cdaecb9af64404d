/*
 * Runs the address functions over tables of misleading addresses and compares the results with the
 * expected servers. ServerOf refuses an address by returning an empty text, and the other two
 * functions build on that: ShownAddress falls back to the text after the last @, and IsSameServer
 * answers false.
 */
#include "platform/control/text/web_server.h"

#include <gtest/gtest.h>

namespace {

using namespace platform;

TEST(WebServers, AreWhatProgramsConnectTo) {
    // The long name has 151 characters, below the limit of 260, and must come back whole so that
    // its real end stays visible. The 300 letters in the last case exceed the limit.
    const std::string label(60, 'a'), longName = "www.bank.example." + label + "." + label + ".evil.example";
    const std::pair<std::string, std::string> cases[] = {
        {"HTTP://Bank.Example:80/a@b", "bank.example"},
        {"https://h:80", "h:80"},
        {"https://h:443?x", "h"},
        {"http://[::1]:8080/", "[::1]:8080"},
        {"http://www.bank.example&session=1@evil.example/", "evil.example"},
        {"http://bank.example%2Flogin@a@evil.example#", "evil.example"},
        {"http://bank.example:80@evil.example:81", "evil.example:81"},
        {"http://" + longName + "/", longName},
        {"http://xn--pypal-4ve.example", "xn--pypal-4ve.example"},
        {"http://p%D0%B0ypal.example", "p%d0%b0ypal.example"}, // a Cyrillic letter
        // Addresses that programs could read differently, and addresses without a valid server.
        {"http://evil.example\\@bank.example/", ""},
        {"http://evil.example\t.bank.example/", ""},
        {"http://%65vil.example/", ""},
        {"http://evil.example%2F.bank.example/", ""},
        {"http://evil.example%EF%BC%8F.bank.example/", ""}, // a wide slash
        {"http://p\xD0\xB0ypal.example", ""},
        {"http://h%", ""},
        {"http:///bank.example/", ""},
        {"http:evil.example", ""},
        {"mailto:evil@example?body=http://bank.example", ""},
        {"http://" + std::string(300, 'a'), ""}};
    for (const auto& [address, server] : cases) EXPECT_EQ(ServerOf(address), server) << address;
}

TEST(WebServers, AreShownFirst) {
    // In the second case, %65 is an escaped Latin letter, so ServerOf returns nothing and the text
    // after the user name is kept as written.
    const std::pair<const char*, const char*> cases[] = {
        {"http://www.bank.example&a=b@Evil.example/www.bank.example", "http://evil.example/www.bank.example"},
        {"http://www.bank.example@%65vil.example?x", "http://%65vil.example?x"},
        {"a@b.pdf", "a@b.pdf"}};
    for (const auto& [address, shown] : cases) EXPECT_EQ(ShownAddress(address), shown);
}

TEST(WebServers, AreTheSameOnlyWithTheSameProtection) {
    EXPECT_TRUE(IsSameServer("http://h/a", "https://H/b"));
    // The last pair has equal but empty servers, which must not count as a match.
    for (const auto& [from, to] :
         {std::pair{"https://h/a", "http://h/a"}, {"http://h", "http://h:81"}, {"", ""}})
        EXPECT_FALSE(IsSameServer(from, to)) << from << " " << to;
}

} // namespace
