// Tests user lists, and damaged logs.
#include "platform/control/bytes.h"
#include "platform/database/database.h"
#include "rexx/lan/test_lan.h"

#include <unistd.h>

namespace {

using platform::Bytes;

constexpr size_t kSignature = 9, kRecord = 944;

std::string With(std::string bytes, size_t offset, const std::string& part) {
    return bytes.replace(offset, part.size(), part);
}

// Returns a record of a user list: an ordinary user whose account never expires.
std::string Record(const std::string& name) {
    return With(With(With(std::string(kRecord, '\0'), 0, name), 42, "\1"), 86, "\xFF\xFF\xFF\xFF");
}

// Adds the users directly to the database, because a script would take too long under the sanitizers.
TEST_F(Lan, ADumpHasMoreUsersThanOneAnswerHolds) {
    Play("");
    platform::Database(data + "/.lan/store.db").Execute(R"(
        WITH RECURSIVE numbers (n) AS (VALUES (2) UNION SELECT n + 1 FROM numbers WHERE n < 3200)
        INSERT INTO users (name) SELECT 'U' || n FROM numbers)");
    Play(R"(
        NetEnumerate(280, 'x') Show('0 totalentries')                   => 0 3120|3200
        NetMisc(710, 'NET USER', '', 'x') x.returned length(x.output)   => 0 4095 4095
        DumpAllUsers(unc, 'C:\ALL')                                     => 0)");
    EXPECT_EQ(Read("ALL").size(), kSignature + 3200 * kRecord);
}

TEST_F(Lan, UsersMoveToAnotherMachine) {
    Play(R"(
        NetAdd(282, With('name=1st;flags=c;max_storage=7;comment=C;full_name=F;home_dir=C:\H;script_path=S'), '') => 0
        NetAdd(280, With('name=2nd;priv=guest'), '') DumpAllUsers(unc, 'C:\ALL')    => 0 0)");
    const std::string all = Read("ALL"), first = all.substr(kSignature, kRecord);
    EXPECT_EQ(first.substr(44, 14), Bytes(112, 4) + Bytes(117, 4) + Bytes(0x41, 2) + Bytes(119, 4));
    EXPECT_EQ(first.substr(112, 9), std::string("C:\\H\0C\0S\0", 9));

    UseMachine("two");
    Write("ALL", all);
    Play(R"(
        InsertAllUsers(unc, 'C:\ALL', 'C:\LOG', 'start') DumpAllUsers(unc, 'C:\AGAIN')  => 0 0
        NetMisc(500, 'x', '2nd', 'START', '') NetMisc(500, 'x', me, 'START', '')        => 0 5 Could not...)");
    const std::string log = Read("LOG"), again = Read("AGAIN");
    EXPECT_TRUE(log.starts_with("Userid 1ST successfully added\r\nUserid 2ND successfully added\r\n"));
    EXPECT_TRUE(log.ends_with(" already exists. No modification performed.\r\n"
                              "End of binary userid dump file reached\r\n"));
    ASSERT_EQ(again.size(), kSignature + 3 * kRecord);
    for (size_t at = kSignature; at < again.size(); at += kRecord) // apart from the age of the password
        EXPECT_EQ(With(again.substr(at, kRecord), 38, "...."), With(all.substr(at, kRecord), 38, "...."));
}

TEST_F(Lan, DamagedRecordsOfAUserListAreLoggedAndPassedOver) {
    const std::string noEnd = With(Record("NOEND"), kRecord - 4, "text");
    Write("LIST", std::string("USERLIST", kSignature) + With(Record("OUTSIDE"), 48, Bytes(-70000, 4)) +
                      With(noEnd, 48, Bytes(kRecord - 4, 4)) +
                      With(Record("HOURS"), 96, Bytes(kRecord - 20, 4)) + Record(std::string(30, 'N')) +
                      Record("A\r\nB") + With(Record("PRIV"), 42, "\7") +
                      With(Record("NIGHT"), 96, Bytes(112, 4)) + Record("CUT").substr(0, 100));
    const std::string before = Read("LIST");
    Play(R"(
        InsertAllUsers(unc, 'C:\LIST', 'C:\LOG', 'pw') NetEnumerate(280, 'x') x.0   => 0 0 3
        NetGetInfo(280, 'x', '', 'outside') x.comment                               => 0 -none-
        NetMisc(500, 'x', 'night', 'pw', '')                    => 2241 Could not perform Net User Validate2
        InsertAllUsers(unc, 'C:\NONE', 'C:\LOG', 'pw')          => Could not open file
        InsertAllUsers(unc, 'C:\LIST', 'C:\NO\LOG', 'pw')       => Could not open log file
        InsertAllUsers(unc, 'C:\DOCS\A.TXT', 'C:\LOG', 'pw')    => Wrong userid dump file type
        DumpUser(unc, 'C:\LIST', me) DumpUser(unc, 'C:\DOCS\A.TXT', me)  => Wrong userid dump file type Wrong userid dump file type
        DumpAllUsers('\\FAR', 'C:\LIST')                        => 53 Could not enumerate userids
        DumpAllUsers(unc, 'C:\NO\LIST')                         => Could not open file
        DumpUser(unc, 'C:\TWO', me) DumpUser(unc, 'C:\TWO', 'night') DumpUser(unc, 'C:\TWO', 'none')  => 0 0 2221 Could not get userid information)");
    EXPECT_EQ(Read("LOG"), "Userid OUTSIDE successfully added\r\n13 Error adding userid NOEND\r\n"
                           "13 Error adding userid HOURS\r\n13 Error adding userid NNNNNNNNNNNNNNNNNNNN\r\n"
                           "2202 Error adding userid A??B\r\n87 Error adding userid PRIV\r\n"
                           "Userid NIGHT successfully added\r\nError reading userid file\r\n");
    EXPECT_EQ(Read("LIST") + Read("DOCS/A.TXT"), before + "alpha");
    EXPECT_EQ(Read("TWO").size(), kSignature + 2 * kRecord);
}

TEST_F(Lan, DamagedLogEntriesGiveAMessageAndNoElements) {
    const auto word = [](int number) { return Bytes(uint64_t(number), 2); };
    const auto entry = [&](const std::string& body) {
        const std::string length = word(int(body.size()) + 10);
        return length + std::string(6, '\0') + body + length;
    };
    const std::string error =
        entry(word(5) + std::string(16, '\0') + word(32) + word(1) + std::string("a\0raw", 5));
    const std::string audit =
        entry(word(1) + word(12) + word(6) + word(0) + word(2) + std::string("PC\0", 3));
    const char *badError = "2441 Could not read from error log ?|?|?|?",
               *badAudit = "2441 Could not read from audit log ?|?|?|?";
    const struct {
        const char* log;
        std::string bytes;
        const char* result;
    } cases[] = {
        {"error", error, "0 1|Thu Jan  1 00:00:00 1970~|?|raw"},
        {"error", With(error, 0, word(900)), badError},
        {"error", With(error, 0, word(0)), badError},
        {"error", With(error, 0, word(12)), badError},
        {"error", With(error, 26, word(900)), badError},
        {"error", With(error, 26, word(2)), badError},
        {"error", With(error, 28, word(2)), badError},
        {"error", With(error, 10, std::string(16, 'c')), badError},
        {"error", error + "x", badError},
        {"audit", audit, "0 1|Thu Jan  1 00:00:00 1970~|PC|?"},
        {"audit", With(audit, 8, word(20)), "0 1|Thu Jan  1 00:00:00 1970~|?|?"},
        {"audit", With(audit, 8, word(18)), badAudit},
        {"audit", With(audit, 10, word(900)), badAudit},
        {"audit", With(audit, 12, word(900)), badAudit},
        {"audit", With(audit, 20, "!"), badAudit},
    };
    RexxScript reader(Script(R"(
        do forever
            say 'next'; pull code
            if code = '' then exit
            drop x.
            say translate(NetMisc(code, 'x', '') Show('count 1.time 1.2 1.rawdata'), '~', '0A'x)
        end)"));
    for (const auto& [log, bytes, result] : cases) {
        ASSERT_EQ(reader.Line(), "next");
        platform::Database store(data + "/.lan/store.db");
        store.Run("DELETE FROM log_entries");
        store.Run("INSERT INTO log_entries VALUES (?, 0, ?)", log, bytes);
        reader.Tell(log == std::string("audit") ? "590" : "650");
        EXPECT_EQ(reader.Line(), result) << testing::PrintToString(bytes);
    }
}

TEST_F(Lan, WhatIsSavedWhileItsFileIsMovedIsNotLost) {
    std::ofstream editor(data + "/DOCS/A.TXT", std::ios::app);
    Play("NetMisc(690, 'C:\\DOCS\\A.TXT', 'C:\\APPS', 'x') => 0");
    editor << " and more" << std::flush;
    EXPECT_EQ(Read("APPS/A.TXT"), "alpha and more");
}

TEST_F(Lan, OfTwoNamesThatDifferInCaseTheSecondFileStays) {
    Write("DOCS/a.txt", "gamma");
    Play("NetMisc(690, 'C:\\DOCS\\*', 'C:\\APPS', 'x') => 80 Could not do remote move");
    EXPECT_EQ(Read("APPS/A.TXT") + Read("APPS/B.TXT") + Read("DOCS/a.txt"), "alphabetagamma");
}

TEST_F(Lan, ALinkThatMovesWithItsFileIsStillReadable) {
    ASSERT_EQ(symlink("A.TXT", (data + "/DOCS/0.TXT").c_str()), 0);
    Play("NetMisc(690, 'C:\\DOCS\\*', 'C:\\APPS', 'x') => 0");
    EXPECT_EQ(Read("APPS/0.TXT"), "alpha");
}

TEST_F(Lan, AStoreThatCannotBeMadeGivesAMessage) {
    Write(".lan", "not a folder");
    Play("NetEnumerate(280, 'x') Peek('X:\\A') RxSplHoldQueue('', 'FILES') => 2140 Could not enumerate Users "
         "3 0");
}

} // namespace
