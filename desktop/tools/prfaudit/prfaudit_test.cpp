// Tests the program PRFAUDIT on a desktop that the script testdata/damage.py has damaged.
#include "platform/attributes/attributes.h"
#include "platform/control/bytes.h"
#include "platform/control/processes/test_process.h"
#include "platform/desktop/objects.h"
#include "platform/desktop/profiles.h"

#include <algorithm>
#include <csignal>
#include <fstream>
#include <poll.h>
#include <pty.h>
#include <sstream>
#include <sys/wait.h>
#include <unistd.h>

namespace fs = std::filesystem;

namespace {

// The host folder that serves as drive C, where the profiles, the desktop and the log of each test
// are.
std::string Data() { return platform::FindDrive('C')->folder; }

// A file that does not exist gives an empty text, so a test that expects no content should be sure
// that the file was written.
std::string Read(const std::string& file) {
    std::stringstream text;
    text << std::ifstream(Data() + '/' + file).rdbuf();
    return text.str();
}

// Both profiles in one text, so that a single comparison before and after a run detects a change
// in either.
std::string Profiles() { return Read("OS2/OS2.INI") + Read("OS2/OS2SYS.INI"); }
bool Has(const std::string& text, const std::string& part) { return text.find(part) != text.npos; }

// `code` is -1 if the command was ended by a signal. `log` is what PRFAUDIT.LOG contains after the
// command, even if the command did not write it.
struct Outcome {
    int code;
    std::string output, log;
};

Outcome Shell(const std::string& command) {
    // This process must give up the desktop first, so that the command finds the profiles complete
    // and can change them.
    platform::LeaveDesktop();
    FILE* pipe =
        popen(("cd " + Data() + " && export VELLIXA_DATA=$PWD && " + command + " 2>&1").c_str(), "r");
    std::string output;
    for (int c; (c = fgetc(pipe)) != EOF;) output += char(c);
    const int status = pclose(pipe);
    return {WIFEXITED(status) ? WEXITSTATUS(status) : -1, output, Read("PRFAUDIT.LOG")};
}

// Supplies an endless stream of the same key without line ends, so every question gets an answer.
// PRFAUDIT is the last command of the pipe, so its exit code is the one returned.
Outcome Audit(const std::string& switches, const std::string& key = "y") {
    return Shell("yes " + key + " | tr -d '\\n' | " SHELL_PROGRAMS "/prfaudit " + switches);
}

// The first key is for the prompt before the checks start. So `script` begins with the first thing
// that happens on the screen.
Outcome Play(const std::string& switches, const std::string& script) {
    std::ofstream(Data() + "/script") << "key Enter\n" << script;
    return Shell("VIO_SCRIPT=script " SHELL_PROGRAMS "/prfaudit " + switches);
}

// Damages the desktop in the given ways, and returns the messages that PRFAUDIT must write.
std::vector<std::string> Damage(const std::string& kinds) {
    const Outcome done =
        Shell("python3 -B " SHELL_TOP "/desktop/tools/prfaudit/testdata/damage.py $PWD " + kinds);
    EXPECT_EQ(done.code, 0) << done.output;
    return platform::Texts(done.output);
}

HOBJECT Create(const char* className, const char* title, const char* setup, const char* location) {
    const HOBJECT object = WinCreateObject(className, title, setup, location, CO_FAILIFEXISTS);
    EXPECT_TRUE(object) << title;
    return object;
}

std::string PathOf(HOBJECT object) {
    char path[260] = "";
    WinQueryObjectPath(object, path, sizeof path);
    return path;
}

// Returns the lines of a log without headers and lines that every run writes.
std::string Findings(const std::string& log) {
    // Every line that is not recognized as routine counts as a finding. A new message that sound
    // desktops also produce must be added here, but a prefix that is too short would hide real
    // faults.
    constexpr const char* kRoutine[] = {"=====",     " Checking ",    " PM_Abstract:Objects & ",
                                        " Scanning", "Scanning ",     "Making a backup",
                                        "Querying ", "Desktop found", "Desktop location"};
    std::istringstream lines(log);
    std::string findings;
    for (std::string line; std::getline(lines, line);) {
        const bool routine =
            line.empty() || Has(line, "STARTUP.CLS not found") || line.ends_with(" handles) ") ||
            std::ranges::any_of(kRoutine, [&](auto start) { return line.starts_with(start); });
        if (!routine) findings += line + '\n';
    }
    return findings;
}

constexpr auto kNameOfCase = [](const auto& each) { return each.param; };

class Prfaudit : public testing::Test {
protected:
    void SetUp() override { MakeDesktop(""); }
    void TearDown() override { platform::LeaveDesktop(); }

    // Builds a small desktop from nothing. The old one must be left before its files are removed,
    // and the configuration must be written before the first object is created, because that
    // starts the shell.
    static void MakeDesktop(const std::string& configuration) {
        platform::LeaveDesktop();
        for (const char* name : {"Desktop", "Nowhere", "Work", "home", "OS2"})
            fs::remove_all(Data() + '/' + name);
        for (const char* name : {"home", "OS2"}) fs::create_directory(Data() + '/' + name);
        setenv("HOME", (Data() + "/home").c_str(), 1);
        std::ofstream(Data() + "/MACHINE.CFG") << configuration;
        Create("WPFolder", "Work", "OBJECTID=<WORK>", "C:\\");
        // Made before the program Editor, which refers to this file. Without it, a sound desktop
        // would have a finding.
        std::ofstream(Data() + "/Work/edit.exe").close();
        Create("WPFolder", "Tools", "OBJECTID=<TOOLS>;ICONVIEWPOS=10,10,50,50", "<WP_DESKTOP>");
        Create("WPFolder", "Games", "OBJECTID=<GAMES>", "<WP_DESKTOP>");
        Create("WPFolder", "Empty", "", "<WP_DESKTOP>");
        // The order matters from here on: a program needs its folder, and the shadow Alias needs
        // Editor, because they are found by their identifiers.
        Create("WPProgram", "Editor",
               "OBJECTID=<EDITOR>;EXENAME=C:\\Work\\edit.exe;STARTUPDIR=C:\\Work;ASSOCFILTER=*.TXT",
               "<TOOLS>");
        Create("WPProgram", "Chess", "OBJECTID=<CHESS>;EXENAME=CHESS.EXE", "<GAMES>");
        Create("WPProgram", "Plain", "EXENAME=PLAIN.EXE", "<WP_START>");
        Create("WPShadow", "Alias", "SHADOWID=<EDITOR>;TITLE=Alias", "<WP_DESKTOP>");
    }

    // Does what a user may do without damaging anything: creates, copies, links, moves, renames
    // and deletes objects. Each class leaves a copy in Tools and a shadow of this copy in Games.
    static void UseDesktop() {
        const HOBJECT tools = WinQueryObject("<TOOLS>"), games = WinQueryObject("<GAMES>");
        for (const char* name :
             {"WPProgram", "WPLaunchPad", "WPColorPalette", "WPUrl", "WPHost", "WPStartup", "WPTransient"})
            EXPECT_TRUE(WinCreateShadow(WinCopyObject(Create(name, name, "", "<GAMES>"), tools), games))
                << name;
        EXPECT_TRUE(WinRegisterObjectClass("Counter", "sample_classes"));
        EXPECT_TRUE(
            WinSetObjectData(WinCopyObject(WinQueryObject("<WP_PROGRAMTEMPLATE>"), tools), "TEMPLATE=NO"));
        Create("TDShadow", "From a tray", "SHADOWID=<EDITOR>", "<TOOLS>");
        Create("WPLaunchPad", "Pad", "FPOBJECTS=<EDITOR>,<GAMES>,C:\\", "<WP_DESKTOP>");
        // Tools is copied into Work before Work is moved into Tools. In the reverse order, a
        // folder would have to be copied into its own content.
        EXPECT_TRUE(WinCopyObject(tools, WinQueryObject("<WORK>")));
        EXPECT_TRUE(WinMoveObject(WinQueryObject("<WORK>"), tools));
        EXPECT_TRUE(WinSetObjectData(tools, "TITLE=Two^lines;OBJECTID=<RENAMED>"));
        // Deletes the originals and the shadows together with their folder, so the records of both
        // must disappear from the profiles.
        EXPECT_TRUE(WinDestroyObject(games));
    }
};

// Runs a test once for each version of the system. The parameter "30" becomes the line "version
// 20.30" in the configuration.
struct Version : Prfaudit, testing::WithParamInterface<std::string> {
    void SetUp() override { MakeDesktop("version 20." + GetParam() + '\n'); }
};
INSTANTIATE_TEST_SUITE_P(Prfaudit, Version, testing::Values("30", "40"), kNameOfCase);

// Guards against false alarms. Ordinary use must give no findings, and a run with corrections must
// then leave every byte of the profiles as it was.
TEST_P(Version, ADesktopThatWasOnlyUsedIsSound) {
    UseDesktop();
    const Outcome checked = Audit("/T");
    EXPECT_EQ(checked.code, 0);
    EXPECT_EQ(Findings(checked.log), "");
    const std::string before = Profiles();
    EXPECT_EQ(Findings(Audit("/C /Y:2 /T").log), "");
    EXPECT_TRUE(Profiles() == before);
}

// Follows one damaged desktop through three stages: a report that changes nothing, a repair, and a
// second report that must find nothing more.
TEST_F(Prfaudit, NamesEveryFaultAndRepairsItOnlyWhenTold) {
    const std::vector<std::string> due = Damage("all");
    // Without this, an empty list of messages would let the loop below pass without testing
    // anything.
    ASSERT_GT(due.size(), 20u);
    const std::string damaged = Profiles(), report = Audit("").log;
    for (const std::string& finding : due) EXPECT_TRUE(Has(report, finding)) << finding;
    EXPECT_TRUE(Profiles() == damaged);

    const Outcome repair = Audit("/C /Y:2");
    EXPECT_TRUE(Has(repair.log, "The Workplace shell has been reset!")) << repair.output;
    // The backup must hold the damaged state, which shows that it was made before the first
    // correction.
    EXPECT_TRUE(Read("OS2/OS2SV.INI") + Read("OS2/OS2SYSSV.INI") == damaged);
    EXPECT_EQ(Findings(Audit("/T").log), "");
    // The repair must put objects back into their folders. Deleting them would also silence the
    // report.
    EXPECT_EQ(PathOf(WinQueryObject("<CHESS>")), "C:\\Desktop\\Games\\Chess");
    EXPECT_EQ(PathOf(WinQueryObject("<EDITOR>")), "C:\\Desktop\\Tools\\Editor");
    EXPECT_EQ(PathOf(WinQueryObject("<WP_COPIER>")), "C:\\Desktop\\Tools\\Copier");
    const std::string listing = Audit("/W /S").log;
    for (const char* kept : {"Alone", "Stray", "Other\n   Linked to", "*.TXT is associated with :\nObject",
                             "TDShadow : Taken", "TDShadow : Moved"})
        EXPECT_TRUE(Has(listing, kept)) << kept;
    EXPECT_TRUE(Has(listing, "FolderPos:" + std::to_string(WinQueryObject("<WORK>")) + "@10\n"));
}

// Each kind of damage here leads to a question or a correction. A refusal must leave the profiles
// and the files unchanged.
TEST_F(Prfaudit, AnsweringNoChangesNothing) {
    Damage("duplicate_drive orphan dangling_shadow missing_folder missing_module location_cut icon "
           "stale_handles");
    const std::string damaged = Profiles();
    EXPECT_EQ(Audit("/C", "n").code, 0);
    // Runs without Audit, because that always supplies keys. The end of the input must count as a
    // refusal too.
    EXPECT_EQ(Shell(SHELL_PROGRAMS "/prfaudit /C </dev/null").code, 0);
    EXPECT_TRUE(Profiles() == damaged);
    EXPECT_FALSE(fs::exists(Data() + "/Desktop/Games"));
}

// What is missing during an automatic repair may come back later.
TEST_F(Prfaudit, WhatIsAwayKeepsItsRecords) {
    Create("WPStartup", "Early", "OBJECTID=<EARLY>;ICONVIEWPOS=10,10,50,50", "<WORK>");
    const std::vector<std::string> due =
        Damage("missing_module unknown_class_with_shadow work_area dead_type_association");
    // Taken after the damage but before the folder disappears, so it includes the faulty records
    // that must survive the automatic repair.
    const std::string before = Profiles();
    fs::rename(Data() + "/Work", Data() + "/Away");
    const auto& [code, output, log] = Audit("/C /Y:2");
    for (const std::string& finding : due) EXPECT_TRUE(Has(log, finding)) << finding;
    EXPECT_TRUE(Has(log, "C:\\Work\\Early<-UNABLE TO ACCESS"));
    EXPECT_FALSE(Has(output, "Non-existing workarea found!")); // a message box, which would wait for a key
    fs::rename(Data() + "/Away", Data() + "/Work");
    EXPECT_TRUE(Profiles() == before) << log;
}

TEST_F(Prfaudit, AFolderThatIsMadeAgainKeepsItsClass) {
    Create("WPProgram", "Tool", "", "<WP_START>"); // a folder is created again only if it contains an object
    platform::LeaveDesktop();
    fs::remove_all(Data() + "/Desktop/System Setup/Startup");
    Audit("/C /Y:2");
    // The listing names the class, which shows that the new folder was connected with its old
    // settings and did not become a plain folder.
    EXPECT_TRUE(Has(Audit("/W /S").log, "Class WPStartup <WP_START> - C:\\Desktop\\System Setup\\Startup"));
}

struct TopOfDrive : Prfaudit, testing::WithParamInterface<std::string> {};
INSTANTIATE_TEST_SUITE_P(Prfaudit, TopOfDrive,
                         testing::Values("wrong_first_node", "lost_first_node", "wrong_drive_name"),
                         kNameOfCase);

TEST_P(TopOfDrive, IsRepairedBeforeTheShellSeesIt) {
    // The handle is remembered before the damage. It must lead to the same folder after the
    // repair, because other records refer to the folder by this number.
    const HOBJECT games = WinQueryObject("<GAMES>");
    const std::string finding = Damage(GetParam()).at(0), log = Audit("/C /Y:2").log;
    EXPECT_TRUE(Has(log, finding) && Has(log, "CORRECTING PM_Workplace:Handles1:BLOCK1")) << log;
    EXPECT_EQ(Findings(Audit("/H").log), "");
    EXPECT_EQ(PathOf(games), "C:\\Desktop\\Games");
}

TEST_F(Prfaudit, TheObjectsOfADuplicateDriveKeepTheirFolders) {
    const std::string finding = Damage("duplicate_drive").at(0);
    EXPECT_TRUE(Has(Audit("/C /Y:2").log, finding));
    const std::string listing = Audit("/W").log;
    // It is not enough that the duplicate is gone: a handle that was lost with it would show up as
    // one that cannot be resolved.
    EXPECT_FALSE(Has(listing, finding) || Has(listing, "CANNOT"));
    for (const char* kept : {" - C:\\Work\\Elsewhere\n", ": Twice", ": Apart"})
        EXPECT_TRUE(Has(listing, kept)) << kept;
}

TEST_F(Prfaudit, RemovingADriveKeepsWhatHangsOnItsNodes) {
    const HOBJECT chess = WinQueryObject("<CHESS>");
    Damage("drive_split_from_its_top");
    // The duplicate is looked for in the log of the second run, so the first run has to prepare
    // the table before the block can be removed.
    Audit("/C /Y:2");
    EXPECT_TRUE(Has(Audit("/C /Y:2").log, "Duplicate block for drive C: removed."));
    EXPECT_EQ(PathOf(chess), "C:\\Desktop\\Games\\Chess");
}

// With /H, PRFAUDIT checks only the handles, and does not know which objects refer to a missing file. So it
// must not remove the handle of that file.
TEST_F(Prfaudit, CheckingOnlyHandlesKeepsThoseOfWhatIsAway) {
    const std::string folder = Data() + "/Away";
    fs::create_directories(folder);
    // The query gives the folder a handle. The folder must exist at this time, and it is renamed
    // only afterwards.
    const HOBJECT handle = WinQueryObject("C:\\Away");
    platform::LeaveDesktop();
    fs::rename(folder, folder + " now");
    EXPECT_TRUE(Has(Audit("/C /H /Y:2").log, "Away<-UNABLE TO ACCESS"));
    platform::LeaveDesktop();
    fs::rename(folder + " now", folder);
    EXPECT_EQ(WinQueryObject("C:\\Away"), handle);
}

// These faults are corrected only with an explicit answer, so the runs use /C without /Y, and the
// keys from Audit say yes.
TEST_F(Prfaudit, RepairsWhatNeedsTheUsersWord) {
    const std::vector<std::string> due =
        Damage("lost_drive missing_program record_without_length startup_of_plain_folder "
               "folder_of_unknown_class missing_module unknown_class_with_shadow work_area");
    const std::string log = Audit("/C /T").log;
    for (const std::string& finding : due) EXPECT_TRUE(Has(log, finding)) << finding;
    Audit("/C"); // removes the handle and the shadow of what is gone now
    EXPECT_EQ(Findings(Audit("/T").log), "");
    EXPECT_TRUE(Has(Audit("/W /S").log, "Class WPStartup <GAMES> - C:\\Desktop\\Games"));
}

// Changes an association while PRFAUDIT waits for an answer about it. The correction must use the
// current value, or it would overwrite the program that was added meanwhile.
TEST_F(Prfaudit, KeepsAProgramThatIsAssociatedWhileAQuestionIsOpen) {
    Damage("dead_filter_association");
    const HOBJECT editor = WinQueryObject("<EDITOR>"), chess = WinQueryObject("<CHESS>");
    // The pipe is opened for reading and writing, so that opening it does not block and PRFAUDIT
    // never sees its end. The loop reads the output and sends a key only when one is asked for.
    // The new association is made before the answer to the same question is sent.
    Shell("mkfifo keys; exec 3<>keys; " SHELL_PROGRAMS "/prfaudit /C /S <&3 | while read -r line; do "
          "case $line in *'Remove the not-existing'*) " SHELL_PROGRAMS
          "/typebind F '*.TXT' '<CHESS>';; esac; "
          "case $line in *'[YN]' | *' any key'*) printf y >&3;; esac; done");
    // The value is a series of handles as decimal texts, each with a zero byte behind it. Chess
    // was added, Editor was kept, and the dead entry is gone.
    EXPECT_EQ(platform::desktop::Profile(HINI_USERPROFILE).Read("PMWP_ASSOC_FILTER", "*.TXT"),
              platform::Terminated(std::to_string(chess)) + platform::Terminated(std::to_string(editor)));
}

// A class from another library can store up to 65,000 bytes with a folder.
TEST_F(Prfaudit, KnowsTheClassOfAFolderWithMuchData) {
    constexpr char kFolder[] = "C:\\Desktop\\System Setup\\Startup";
    platform::LeaveDesktop();
    const std::string record = platform::AttributeData(kFolder, ".CLASSINFO");
    // The added 20,000 bytes exceed what GetEAValue returns, so RecordOfFolder must read the
    // attribute in the other way.
    platform::SetAttributeData(kFolder, ".CLASSINFO", EAT_BINARY, record + std::string(20'000, '\0'));
    EXPECT_EQ(Findings(Audit("").log), "");
}

TEST_F(Prfaudit, RemembersTheStartupClassesThatTheUserAccepts) {
    const std::string key =
        platform::desktop::HexKey(Create("WPProgramGroup", "Early", "", "<TOOLS>") & 0xFFFF);
    ASSERT_TRUE(PrfWriteProfileString(HINI_USERPROFILE, "PM_Workplace:Startup", key.c_str(), "Y"));
    // Covers a comment, an empty line, leading blanks and both kinds of line ends. Only the first
    // word, Mine, is the name of a class.
    std::ofstream(Data() + "/OS2/STARTUP.CLS") << "; a comment\r\n\n \tMine and more";
    // In this run, the user accepts the class with the key y. The next run must know it without
    // asking.
    EXPECT_TRUE(Has(Audit("").log, "IS NOT A STARTUP CLASS, but of class WPProgramGroup"));
    EXPECT_EQ(Findings(Audit("/S").log),
              "Folders of class Mine will be regarded as startup folders.\n"
              "Folders of class WPProgramGroup will be regarded as startup folders.\n");
}

// Even with /Y:2, a failed backup leads to a question. The input is empty here, so nobody answers,
// and the program must stop before its first correction.
TEST_F(Prfaudit, CorrectsNothingUnaskedWhenTheBackupFails) {
    Damage("dangling_shadow");
    const std::string damaged = Profiles();
    std::ofstream(Data() + "/OS2/OS2SV.INI") << "an earlier one";
    // Takes all names for earlier backups, from OS2SV.001 to OS2SV.999. For the number 1, the text
    // "1001" without its first digit gives "001".
    for (int number = 1; number < 1000; number++)
        std::ofstream(Data() + "/OS2/OS2SV." + std::to_string(1000 + number).substr(1)).close();
    const Outcome outcome = Shell(SHELL_PROGRAMS "/prfaudit /C /Y:2 </dev/null");
    EXPECT_TRUE(Has(outcome.log, "The earlier backup C:\\OS2\\OS2SV.INI cannot be renamed!")) << outcome.log;
    EXPECT_EQ(Read("OS2/OS2SV.INI"), "an earlier one");
    EXPECT_TRUE(Profiles() == damaged);
}

// A second run may find more damage, so its backup must not replace the earlier one.
TEST_F(Prfaudit, KeepsAllBackups) {
    const auto user = [](const char* name) { return Read(std::string("OS2/") + name); };
    Damage("dangling_shadow");
    const std::string first = user("OS2.INI");
    Audit("/C /Y:2");
    Damage("orphan");
    const std::string second = user("OS2.INI");
    // The first pass backs up the second damage and moves the earlier backup to the number 001.
    // The second pass finds the profiles unchanged and must not use up another number.
    for (int run = 0; run < 2; run++) {
        Audit("/C", "n");
        EXPECT_TRUE(user("OS2SV.INI") == second && user("OS2SV.001") == first);
        EXPECT_FALSE(fs::exists(Data() + "/OS2/OS2SV.002"));
        EXPECT_TRUE(fs::exists(Data() + "/OS2/OS2SYSSV.001"));
    }
}

TEST_F(Prfaudit, RefusesWhatItCouldOnlyMakeWorse) {
    platform::LeaveDesktop();
    const std::string user = Read("OS2/OS2.INI"), system = Read("OS2/OS2SYS.INI");
    // Expects exit code 1, the given reason in the log and unchanged profiles. Then it restores
    // the sound profiles, so that each case starts without the damage of the one before.
    const auto expectRefusal = [&](const std::string& reason) {
        const std::string before = Profiles();
        const Outcome outcome = Audit("/C /Y:2", "n");
        EXPECT_EQ(outcome.code, 1);
        EXPECT_TRUE(Has(outcome.log, reason)) << outcome.log;
        EXPECT_TRUE(Profiles() == before) << reason;
        std::ofstream(Data() + "/OS2/OS2.INI") << user;
        std::ofstream(Data() + "/OS2/OS2SYS.INI") << system;
    };
    expectRefusal(Damage("unknown_record").at(0));
    expectRefusal(Damage("base_classes_moved").at(0));
    // A backup of the damaged profiles could replace the last good one.
    EXPECT_FALSE(fs::exists(Data() + "/OS2/OS2SV.INI"));
    // This case comes last because it is detected only after the backup is made, so the test for a
    // missing backup would fail behind it.
    Damage("desktop_elsewhere");
    expectRefusal("The Desktop doesn't have <WP_DESKTOP> as OBJECTID!");
}

TEST_F(Prfaudit, GivesTheDesktopItsIdentifierBack) {
    // The folder of the desktop is either given with /D, or confirmed by the user. In the second
    // case the program ends with code 1 although the identifier was set, and has to be started
    // again.
    for (const auto& [switches, code] : {std::pair("/C /Y:2 /D$PWD/Desktop", 0), std::pair("/C", 1)}) {
        Damage("desktop_elsewhere");
        EXPECT_EQ(Audit(switches).code, code);
        EXPECT_EQ(PathOf(WinQueryObject("<WP_DESKTOP>")), "C:\\Desktop");
    }
}

// Needs a real terminal, because the point is how keys that were typed early are treated. These
// must be discarded before the first question.
TEST_F(Prfaudit, AKeyThatStartsTheChecksDoesNotAnswerTheFirstQuestion) {
    Damage("desktop_elsewhere");
    platform::LeaveDesktop();
    int terminal = -1;
    const pid_t process = forkpty(&terminal, nullptr, nullptr, nullptr);
    if (process == 0) {
        const std::string command =
            "cd " + Data() + " && export VELLIXA_DATA=$PWD && exec " SHELL_PROGRAMS "/prfaudit /C";
        execl("/bin/sh", "sh", "-c", command.c_str(), nullptr);
        _exit(127);
    }
    std::string seen;
    const auto await = [&](const char* text) {
        // Reads single characters, so that nothing behind the expected text is consumed. Returns
        // false if the program ends before the text appears.
        for (char c; !Has(seen, text) && read(terminal, &c, 1) == 1;) seen += c;
        return Has(seen, text);
    };
    EXPECT_TRUE(await("Hit any key"));
    // The first key starts the checks. The second one arrives too early and must not count as a
    // yes.
    dprintf(terminal, "yy");
    EXPECT_TRUE(await("[YN]"));
    // The program ignores an answer that comes too soon, and a key that repeats.
    pollfd output = {terminal, POLLIN, 0};
    // Sends a key whenever the program has been silent for 100 ms. While it stays silent, n
    // alternates with x, so that n is not taken for a repeated key.
    for (int i = 0; !Has(seen, "Press any key"); i++) {
        char c;
        if (poll(&output, 1, 100) == 0)
            dprintf(terminal, i % 2 ? "x" : "n");
        else if (read(terminal, &c, 1) == 1)
            seen += c;
        else
            break;
    }
    EXPECT_FALSE(Has(seen, "Assigning")) << seen;
    // The program still waits for a key at this point, so it is ended by force and then collected.
    kill(process, SIGKILL);
    waitpid(process, nullptr, 0);
    close(terminal);
}

TEST_F(Prfaudit, ChecksCopiesWithoutLookingAtFiles) {
    const std::vector<std::string> due = Damage("dangling_shadow missing_folder");
    // Moves the profiles away, so that a run that wrongly used the normal ones would have to
    // create them again, which is tested below.
    Shell("rm -rf copy; mkdir copy; mv OS2/*.INI copy");
    const Outcome outcome = Audit("/a$PWD/copy -l$PWD/other.log");
    EXPECT_EQ(outcome.code, 0);
    EXPECT_TRUE(Has(Read("other.log"), due.at(0)));
    // With alternate profiles, PathMissing returns false for every path, so the missing folder
    // must not be reported. The dangling shadow is a fault within the profiles and must be.
    EXPECT_FALSE(Has(Read("other.log"), due.at(1)));
    EXPECT_FALSE(fs::exists(Data() + "/OS2/OS2.INI"));
    EXPECT_TRUE(Has(Audit("/AC:\\\\Work").output, "C:\\WORK\\OS2.INI does not exist!"));
}

TEST_F(Prfaudit, WriteLevelsDivideTheReportBetweenScreenAndLog) {
    // One fault and one sound entry are enough to tell the levels apart: the fault must be in the
    // log at every level, while the other three results depend on the option.
    Damage("stale_handles");
    const struct {
        const char* option;
        bool faultShown, soundShown, soundLogged;
    } levels[] = {{"", true, false, false},
                  {"/W", true, true, true},
                  {"/W:2", true, false, true},
                  {"/W:3", false, false, true}};
    for (const auto& level : levels) {
        SCOPED_TRACE(level.option);
        const Outcome outcome = Audit(std::string("/H /S ") + level.option);
        EXPECT_TRUE(Has(outcome.log, "Stale<-UNABLE"));
        EXPECT_EQ(Has(outcome.output, "Stale<-UNABLE"), level.faultShown);
        EXPECT_EQ(Has(outcome.output, "=>C:\\Work\n"), level.soundShown);
        EXPECT_EQ(Has(outcome.log, "=>C:\\Work\n"), level.soundLogged);
        EXPECT_FALSE(Has(outcome.log, "PM_Abstract"));
    }
}

TEST_F(Prfaudit, IsAnsweredWithKeysAndMouseOnItsScreen) {
    Damage("dangling_shadow");
    // The click must hit the button that agrees to the removal, because the log is expected to
    // show a deletion. If the layout of the box changes, the position has to follow.
    const Outcome outcome = Play("/C", "key Escape\nkey Space\ndump -\nclick 9 30\n");
    EXPECT_TRUE(Has(outcome.output, "║ Remove this object which contains errors? ║")) << outcome.output;
    EXPECT_TRUE(Has(outcome.output,
                    "║   Linked to 27777: LINKED OBJECT 27777 NOT FOUND!" + std::string(28, ' ') + "║\n╚═"));
    EXPECT_TRUE(
        Has(outcome.log, "ClassTable\n=================================================\nTest skipped !\n"));
    EXPECT_TRUE(Has(outcome.log, " DELETED!"));
}

TEST_F(Prfaudit, RefusesBadCommandLines) {
    const std::pair<const char*, const char*> cases[] = {
        {"'/?'", "/H     - Only check PM_Workplace:Handles0/1\n"},
        {"word", "Unknown option WORD\n"},
        {"/x", "Unknown command line switch /X\n"},
        {"/c /Ax", "(Cannot correct alternate ini-files!)\n"},
        {"/Y:2", "/Y option is useless without /C!\n"},
        {"/L$PWD/OS2/OS2.INI", "Unable to create logfile C:\\OS2\\OS2.INI\n"},
    };
    for (const auto& [switches, text] : cases) {
        const Outcome outcome = Audit(switches);
        EXPECT_EQ(outcome.code, 1);
        EXPECT_TRUE(Has(outcome.output, text)) << outcome.output;
    }
}

// Set the environment variable PRFAUDIT_TRIAL for a longer trial, for example to "random 0 1000" (see
// trial.py).
TEST_F(Prfaudit, SurvivesRandomDamage) {
    const char* trial = getenv("PRFAUDIT_TRIAL");
    const Outcome outcome =
        Shell("python3 -B " SHELL_TOP "/desktop/tools/prfaudit/testdata/trial.py " SHELL_PROGRAMS
              "/prfaudit $PWD " +
              std::string(trial ? trial : "random 0 1"));
    // The script reports a failed trial through its exit code. Its output is printed even after a
    // success, so that the results of a long trial can be seen.
    EXPECT_EQ(outcome.code, 0);
    fputs(outcome.output.c_str(), stdout);
}

} // namespace
