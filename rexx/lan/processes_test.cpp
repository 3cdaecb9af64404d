// Tests that need several processes: other users, other scripts, the viewer.
#include "platform/attributes/file_operations.h"
#include "platform/control/processes/processes.h"
#include "platform/database/database.h"
#include "platform/desktop/handle_table.h"
#include "platform/network/access.h"
#include "platform/network/accounts.h"
#include "platform/spooler/printer.h"
#include "rexx/lan/test_lan.h"

#include <algorithm>
#include <atomic>
#include <list>
#include <thread>

namespace {

constexpr char kOffice[] = R"(
    NetAdd(280, With('name=bob;password=one'), '') NetAdd(280, With('name=eve'), '')    => 0 0
    NetAdd(20, With('name=docs;path=C:\DOCS'), '') NetAdd(52, '', 'docs', 'H', 'bob')   => 0 0
    NetAdd(10, With('audit=o;count=1;1.ugname=USERS;1.access=r'), '', 'C:\DOCS')        => 0
    NetAdd(10, With('count=1;1.ugname=BOB;1.access=rwcp'), '', 'C:\DOCS\SUB')           => 0)";

TEST_F(Lan, APlainUserChangesNobodyElse) {
    Play(kOffice);
    EXPECT_EQ(PlayAs("bob", "two", ""),
              "logon: bob cannot log on: the user name or the password is wrong (5)\nfailed");
    EXPECT_EQ(PlayAs("eve", "", ""),
              "logon: eve cannot log on: the user name or the password is wrong (5)\nfailed");
    EXPECT_EQ(PlayAs("bob", "One", Contents(TEST_FILES "/plain_user.txt")), "");
    Play(R"(
        NetEnumerate(50, 'x') x.0 NetEnumerate(180, 'x', '') x.0 Peek('H:\A.TXT')           => 0 1 0 0 3
        NetGetInfo(195, 'x', '', 1) Show('pwerrors permerrors') NetMisc(500, 'x', 'bob', 'two', '')  => 0 2|6 0
        NetSetInfo(280, 'auth_flags', 'a', '', 'bob')           => 0)");

    EXPECT_EQ(PlayAs("bob", "two", R"(
        NetAdd(280, With('name=new'), '') NetDelete(280, '', 'eve')     => 0 0
        NetAdd(280, With('name=boss;priv=admin'), '')                   => 5 Could not add Userid
        NetSetInfo(280, 'auth_flags', 's', '', 'new')                   => 5 Could not modify User definition
        NetEnumerate(50, 'x') NetSetInfo(280, 'password', 'p', '', x.1) => 0 5 Could not modify User definition)"),
              "");

    // The key of an ended logon must not give the rights of the host's user.
    setenv("LAN_LOGON", Read("key").substr(0, 32).c_str(), 1);
    Play("NetEnumerate(280, 'x') => 2201 Could not enumerate Users");
    unsetenv("LAN_LOGON");
}

TEST_F(Lan, AFolderIsCountedInFullWhileSomebodyDeletesItsSubfolders) {
    constexpr int kFolders = 100;
    const auto make = [&](const char* name, int i) {
        const std::string folder = "DOCS/" + (name + std::to_string(i));
        std::filesystem::create_directory(data + '/' + folder);
        return folder;
    };
    for (int i = 0; i < kFolders; i++) Write(make("kept", i) + "/FILE", std::string(1024, 'x'));
    platform::network::DirLimit limit = {.path = "C:\\DOCS", .max = 1000};
    ASSERT_EQ(platform::network::NetDASDAdd("", limit), NO_ERROR);
    std::atomic<bool> isCounted = false;
    std::thread other([&] {
        while (!isCounted) {
            for (int i = 0; i < kFolders; i++) make("temporary", i);
            for (int i = 0; i < kFolders; i++)
                std::filesystem::remove(data + "/DOCS/temporary" + std::to_string(i));
        }
    });
    for (int i = 0; i < 20 && !HasFailure(); i++) {
        EXPECT_EQ(platform::network::NetDASDGetInfo("", limit.path, &limit), NO_ERROR);
        EXPECT_GE(limit.use, uint32_t(kFolders));
    }
    isCounted = true;
    other.join();
}

// The permissions must also apply when the desktop copies and deletes whole folders.
TEST_F(Lan, PermissionsApplyToFoldersOnTheDesktopToo) {
    Play(kOffice);
    Play(R"(
        NetAdd(10, With('count=1;1.ugname=BOB;1.access=rwcd'), '', 'C:\APPS')             => 0
        NetAdd(10, With('count=1;1.ugname=EVE;1.access=rwcd'), '', 'C:\APPS\MIXED\EVE')   => 0
        NetAdd(20, With('name=apps;path=C:\APPS'), '') NetAdd(52, '', 'apps', 'X', 'bob')  => 0 0)");
    std::filesystem::create_directories(data + "/APPS/Mixed/Eve");
    std::filesystem::create_directories(data + "/APPS/Mixed 2/Eve");
    ASSERT_EQ(platform::network::NetLogon("bob", "one"), NO_ERROR);
    EXPECT_EQ(platform::desktop::ObjectPath("x:"), "X:");
    EXPECT_EQ(platform::desktop::ObjectPath("x:\\mixed\\eve"), "X:\\Mixed\\Eve");
    const std::string share = platform::FindDrive('X')->share;
    EXPECT_EQ(platform::desktop::ObjectPath(share + "\\mixed"), share + "\\Mixed");
    Write("APPS/Mixed/Eve/hers", "secret");
    EXPECT_EQ(DosReplaceModule("X:\\Mixed\\Eve\\hers", nullptr, "X:\\copy"), ERROR_ACCESS_DENIED);
    EXPECT_EQ(DosReplaceModule("X:\\Mixed\\Eve\\hers", "C:\\DOCS\\A.TXT", nullptr), ERROR_ACCESS_DENIED);
    EXPECT_EQ(platform::CopyFiles("X:\\Mixed", "X:\\Copy", 0, nullptr), ERROR_ACCESS_DENIED);
    EXPECT_EQ(platform::DeleteTree("X:\\Mixed", nullptr), ERROR_ACCESS_DENIED);
    EXPECT_EQ(platform::CopyFiles("X:\\Mixed 2", "X:\\Copy", 0, nullptr), NO_ERROR);
    EXPECT_EQ(platform::DeleteTree("X:\\Mixed 2", nullptr), NO_ERROR);
    platform::network::NetLogoff();
    unsetenv("LAN_LOGON");
}

// A folder that a user may not read must also be closed under its other names: its alias, and a symbolic
// link.
TEST_F(Lan, AClosedFolderIsClosedByEachOfItsNames) {
    std::filesystem::create_directories(data + "/DOCS/SUB/Büro");
    std::filesystem::create_symlink("Büro", data + "/DOCS/SUB/link");
    for (const char* name : {"akta~original", "κεμβα"})
        std::filesystem::create_directories(data + "/DOCS/SUB/" + name);
    std::filesystem::create_symlink("../.lan", data + "/APPS/link");
    Write("DOCS/SUB/a", "open"), Write("DOCS/SUB/Büro/a", "secret");
    Play(kOffice);
    Play(R"(
        NetAdd(10, With('count=1;1.ugname=EVE;1.access=rw'), '', 'C:\DOCS\SUB\Bro~V2K12R03')   => 0
        NetAdd(10, With('count=1;1.ugname=BOB;1.access=rw'), '', 'C:\APPS')                     => 0
        NetAdd(190, With('netname=root;path=C:\'), '')                                         => 0)");
    EXPECT_EQ(PlayAs("bob", "one", R"(
        Peek('H:\SUB\a') Peek('H:\SUB\B'd2c(129)'ro\a')          => open 5
        Peek('H:\SUB\BRO~v2k12r03\a') Peek('H:\SUB\link\a')     => 5 5
        Peek(unc'\ROOT\APPS\link\store.db')                      => 5)"),
              "");

    // Profiles are stored under the names on the disk, even if such a name looks like an alias.
    Play(R"(
        NetAdd(10, With('count=1;1.ugname=EVE;1.access=rw'), '', 'C:\DOCS\SUB\akta~original')  => 0
        NetEnumerate(10, 'found', '', 'C:\DOCS\SUB\akta~original') Right(found.1, 8)        => 0 ORIGINAL)");

    // Earlier versions stored the profile of this folder under its alias, ~32272771.
    Write("DOCS/SUB/κεμβα/a", "secret");
    EXPECT_EQ(PlayAs("bob", "one", R"(Peek('H:\SUB\~32272771\a') => secret)"), "");
    platform::Database(data + "/.lan/store.db")
        .Execute(R"(INSERT INTO profiles VALUES ('C:\DOCS\SUB\~32272771', 0))");
    for (const char* version : {"earlier", "this"}) {
        EXPECT_EQ(PlayAs("bob", "one", R"(Peek('H:\SUB\~32272771\a') => 5)"), "") << version;
        Play(R"(
            NetDelete(10, '', 'C:\DOCS\SUB\~32272771')                                          => 0
            NetAdd(10, With('count=1;1.ugname=EVE;1.access=rw'), '', 'C:\DOCS\SUB\~32272771')   => 0)");
    }
}

// MACHINE.CFG has settings for drives that only the LAN service connects. While the service writes a file, it
// could not answer questions about such drives.
TEST_F(Lan, ASettingForAConnectedDriveStopsNoProgram) {
    Play(kOffice);
    std::filesystem::create_directories(data + "/disk");
    Write("disk/a", "inserted");
    Write("MACHINE.CFG", "H size 5000\nX size 5000\ndrive B: disk\nB: size 5000\n");
    EXPECT_EQ(PlayAs("bob", "one", "Peek('H:\\SUB\\A.TXT') Peek('B:\\a') Peek('X:\\a') => 2 inserted 3"), "");
}

TEST_F(Lan, ALogonConnectsPortsAndKeepsTheRulesOfTheDomain) {
    Play(kOffice);
    Play(R"(
        NetAdd(20, With('name=laser;type=printer;queue=files'), '') NetAdd(52, '', 'laser', 'lpt1:', 'bob')  => 0 0
        NetSetInfo(360, 'min_passwd_age', 1, '')    => 0)");
    EXPECT_EQ(PlayAs("bob", "one", R"(
        NetEnumerate(270, 'x') Show('0 1.local 2.local')    => 0 2|H:|LPT1
        NetSetInfo(260, '', 'bob', 'one', 'two')            => 2246 Could not set User Password)"),
              "");
}

TEST_F(Lan, TheFilesOfAnotherProcessAreListedClosedAndGoWithIt) {
    Play(
        R"(NetAdd(190, With('netname=docs;path=C:\DOCS'), '') NetAdd(270, With('local=X:;remote='unc'\docs'), '') => 0 0)");
    RexxScript other(Script(R"(
        say SR_DosOpen('a', 'X:\A.TXT') SR_DosOpen('b', unc'\DOCS\B.TXT') SR_DosRead(a, 'data') SR_DosWrite(a, '!')
        pull .
        say SR_DosWrite(a, 'late') SR_DosClose(a) SR_DosRead(b, 'data') data
        pull .)"));
    ASSERT_EQ(other.Line(), "0 0 0 0");
    Play(R"(
        NetEnumerate(40, 'x', '', 'docs') Show('0 num_entries 1.type 1.num_opens 1.username 1.netname')  => 0 2|2|Disk Connection|1|$U|$S
        NetGetInfo(40, 'x', '', unc) x.2.netname NetGetInfo(40, 'x', '', 'none')   => 0 DOCS 2310 Could not get Net Connection Information
        NetEnumerate(180, 'x', '') Show('0 1 1.username 1.num_conns 1.num_opens')  => 0 1|$S|$U|2|2
        NetGetInfo(180, 'x', '', unc) Show('0 cname num_opens user_flags')         => 0 9|$S|2|Unknown
        NetEnumerate(60, 'f', '') Show('0 1.pathname 2.pathname', 'f')             => 0 2|C:\DOCS\A.TXT|C:\DOCS\B.TXT
        NetGetInfo(60, 'x', '', f.1.id) Show('0 permissions pathname username')    => 0 5|RW|C:\DOCS\A.TXT|$U
        NetDelete(220, '', f.1.id) NetDelete(220, '', f.1.id)                      => 0 2314 Could not close file)");
    other.Tell("");
    EXPECT_EQ(other.Line(), "6 0 0 beta");
    EXPECT_EQ(Read("DOCS/A.TXT"), "alpha!");
    other.Kill();
    Play(R"(
        NetEnumerate(60, 'x', '') x.0 NetEnumerate(40, 'x', '', 'docs') x.0        => 0 0 0 1
        NetGetInfo(195, 'x', '', 1) Show('0 fopens sopens bytessent bytesrcvd')    => 0 15|2|1|5|1)");
}

// The scripts start the LAN service at the same time, and add entries to the same profile.
TEST_F(Lan, EightScriptsLoseNoChangeWhileOneIsKilled) {
    std::list<RexxScript> scripts;
    for (int i = 0; i < 8; i++)
        scripts.emplace_back(Script(R"(
            parse arg own
            call NetAdd 70, With('name=all'), ''
            call NetAdd 10, 'none', '', 'C:\DOCS'
            do n = 1 while n <= 25 | own = 0
                id = 'U'own'_'n
                codes = NetAdd(280, With('name='id), '') NetAdd(340, '', 'all', id)
                if n <= 8 then codes = codes NetAdd(250, With('count=1;1.ugname='id), '', 'C:\DOCS')
                if verify(codes, '0 ') = 0 then say id; else say 'failed:' codes
            end)"),
                             std::to_string(i));
    std::string confirmed;
    for (int i = 0; i < 10; i++) confirmed += scripts.front().Line() + '\n';
    kill(scripts.front().Process(), SIGKILL);
    for (RexxScript& script : scripts) confirmed += script.Finish();
    EXPECT_GE(std::ranges::count(confirmed, '\n'), 10 + 7 * 25);

    const std::string stored = RunScript(Script(R"(
        NetGetInfo(10, 'x', '', 'C:\DOCS') x.count => 0 64
        call NetGetInfo 340, 'x', '', 'all'
        say '|'strip(strip(List(), , '('), , ')')'|')"));
    EXPECT_TRUE(stored.starts_with("|U0_1|")) << stored;
    std::istringstream lines(confirmed);
    for (std::string name; std::getline(lines, name);)
        EXPECT_NE(stored.find('|' + name + '|'), stored.npos) << name;
}

TEST_F(Lan, JobsOfTheViewerAreListedHeldMovedAndReleased) {
    std::filesystem::copy(TOP "/docs/sample.pdf", data + "/DOCS");
    Play(R"(
        NetAdd(190, With('netname=docs;path=C:\DOCS'), '') RxSplHoldQueue('', 'FILES')  => 0 0
        NetAdd(270, With('local=X:;remote='unc'\docs'), '')                             => 0)");
    for (const char* title : {"First", "Second"}) {
        const DEVOPENSTRUC queue = {"FILES", "PSCRIPT"};
        const HDC printer = DevOpenPrinterDC(OD_QUEUED, &queue);
        EXPECT_TRUE(DevStartDoc(printer, title) && DevRawData(printer, "%!\n", 3) && DevEndDoc(printer));
        DevCloseDC(printer);
    }

    // The viewer prints the third job, a file on the share, until a script has seen this job.
    Write("keys", "idle\nkey Ctrl+p\nidle\nkey Enter\n");
    const pid_t viewer = fork();
    if (viewer == 0) {
        prctl(PR_SET_PDEATHSIG, SIGKILL);
        execlp("env", "env", ("VELLIXA_DATA=" + data).c_str(), "PM_SCREEN=800x600",
               ("PM_SCRIPT=" + data + "/keys").c_str(), PROGRAMS "/vellixa", "/s", "X:\\sample.pdf", nullptr);
        _exit(127);
    }
    Play(R"(
        do 3000 until x.3.status == 'Queued'
            call SR_DosSleep 30
            call RxSplEnumJob 'x', '', 'FILES'
        end
        NetEnumerate(60, 'x', '') Show('0 1.permissions 1.pathname') => 0 1|1|C:\DOCS\sample.pdf)");
    kill(viewer, SIGKILL);
    waitpid(viewer, nullptr, 0);

    Play(R"(
        RxSplEnumJob('j', '', 'FILES') Show('0 count 1.position 3.position 1.status', 'j') (j.3.size > 1000)  => 0 3|3|1|3|Queued 1
        parse value j.1.jobid j.2.jobid j.3.jobid with a b c
        RxSplHoldJob('', 'FILES', a) NetEnumerate(110, 'x', unc, 'FILES') x.1.status      => 0 0 Paused
        RxSplSetJob('comment', 'Mine', '', 'FILES', c) RxSplSetJob('DOCUMENT', 'Third', , 'FILES', c)  => 0 0
        RxSplSetJob('NotifyName', 'ANN', '', 'FILES', c) RxSplSetJob('Copies', 2, '', 'FILES', c)      => 0 87
        RxSplSetJob('priority', 150, '', 'FILES', c) RxSplSetJob('position', 1, '', 'FILES', b)        => 0 0
        all = '0 position priority status comment document notifyname queue'
        RxSplQueryJob('x', '', 'FILES', c) Show(all)            => 0 20|2|99|Queued|Mine|Third|ANN|FILES
        NetGetInfo(110, 'x', '', 'FILES', b) Show('0 position') => 0 20|Next
        NetDelete(110, '', 'FILES', b) RxSplDeleteJob('', 'FILES', b)   => 0 2151
        RxSplHoldJob('', 'FILES', c) RxSplReleaseQueue('', 'FILES')     => 0 0
        RxSplEnumJob('x', '', 'FILES') Show('count 1.document 1.status')        => 0 2|Third|Paused
        RxSplReleaseJob('', 'FILES', c) RxSplEnumJob('x', '', 'FILES') Show('count 1.document')  => 0 0 1|First
        RxSplPurgeQueue('', 'FILES') NetEnumerate(110, 'x', '', 'FILES') Show('0 count')      => 0 0 0|0)");
    const std::filesystem::directory_iterator printed(data + "/PRINTED");
    EXPECT_NE(Contents(printed->path()).find("%%Page:"), std::string::npos);
    EXPECT_EQ(std::distance(begin(printed), end(printed)), 1);
}

} // namespace
