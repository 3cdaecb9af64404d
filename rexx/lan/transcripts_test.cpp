// Tests most functions and codes with the transcripts in testdata.
#include "rexx/lan/stations.h"
#include "rexx/lan/test_lan.h"

namespace {

TEST_F(Lan, WrongCallsAreRefused) { PlayFile("frame"); }
TEST_F(Lan, AliasesApplicationsAndListsReadBack) { PlayFile("domain"); }
TEST_F(Lan, ProfilesAndLimitsReadBackAndHold) { PlayFile("access"); }
TEST_F(Lan, ServerSettingsAndMessagesReadBack) { PlayFile("server"); }
TEST_F(Lan, QueuesAndDevicesReadBack) { PlayFile("spooler"); }

TEST_F(Lan, AccountsReadBackAndNoPasswordIsStored) {
    PlayFile("accounts");
    Play("NetAdd(280, With('name=bob;password=OPENSESAME'), '') DumpUser(unc, 'C:\\USERS', 'bob') => 0 0");
    for (const auto& file : std::filesystem::recursive_directory_iterator(data))
        EXPECT_EQ(Contents(file.path()).find("OPENSESAME"), std::string::npos) << file;
    EXPECT_EQ(Read("USERS").find('$'), std::string::npos); // each password hash begins with $
}

TEST_F(Lan, SharesAreReachedThroughUsesAndNeverLeft) {
    Write("SECRET", "secret");
    std::filesystem::create_symlink("../SECRET", data + "/DOCS/OUT");
    std::filesystem::create_symlink("../MADE", data + "/DOCS/GONE");
    PlayFile("shares");
    EXPECT_FALSE(std::filesystem::exists(data + "/MADE"));
}

TEST_F(Lan, LogsArePagedAndClearedIntoABackup) {
    PlayFile("logs");
    EXPECT_EQ(Read("LAN/ERROR.BAK").size(), 500u * 32);
}

TEST_F(Lan, TheExampleOfTheDocumentationRuns) {
    const std::string page = Contents(TOP "/docs/lan.md"), opening = "```rexx\n", output = "```text\n";
    const auto block = [&](const std::string& mark) {
        const size_t start = page.find(mark) + mark.size();
        return page.substr(start, page.find("```", start) - start);
    };
    EXPECT_EQ(RunScript(block(opening)), block(output));
}

// Scripts cannot test routes, because the loopback network has no bridges.
TEST(Stations, HaveRoutesAndEndWithTheAnswer) {
    const auto header = [](char length, std::string routing) {
        routing.resize(18);
        return length + std::string(8, '\0') + "\x90\x01\x5A\x0B\x0C\x0D" + routing;
    };
    const std::vector<lan::Station> stations =
        lan::StationsIn(std::string("\xFF\xFF\0\0", 4) + header(14, "\x06") +
                        header(20, {"\x06\0\0\x11\0\x20", 6}) + header(32, std::string(18, '\xFF')) + "cut");
    ASSERT_EQ(stations.size(), 3u);
    EXPECT_EQ(stations[0].address + stations[0].route, "10015A0B0C0D");
    EXPECT_EQ(stations[1].route, "S001 B1 S002");
    EXPECT_EQ(stations[2].route.size(), 8u * 8 - 4);
}

} // namespace
