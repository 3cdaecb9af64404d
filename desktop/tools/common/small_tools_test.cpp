// Tests TYPEBIND, PRFSWAP, PRFDELTA, SHRESTRT and REPMOD by running them as programs.
#include "desktop/tools/common/object_ids.h"
#include "desktop/tools/common/test_tools.h"
#include "platform/attributes/attributes.h"
#include "platform/control/modules/modules.h"
#include "platform/desktop/profiles.h"
#include "platform/ipc/semaphores.h"
#include "platform/profile/changes.h"
#include "platform/profile/current_pair.h"

#include <algorithm>

using namespace std::string_literals;
using namespace platform::desktop;
namespace fs = std::filesystem;

namespace {

using SmallTools = ToolTest;

struct Refusal {
    const char *command, *keys, *says;
};
// A refusal needs both exit code 1 and the text. EXPECT_TRUE does not stop the loop, so the later
// commands run even after a failure.
void ExpectRefusals(std::initializer_list<Refusal> refusals) {
    for (const auto& [command, keys, says] : refusals) {
        const ToolRun run = RunTool(command, keys);
        EXPECT_TRUE(run.exitCode == 1 && run.Says(says)) << command << "\n" << run.output;
    }
}

// Starts from an empty file, so the profile holds just these entries, written in the given order.
// Values are passed with their size, so they may contain zero bytes or lack a final one.
void MakeProfile(const std::string& path, std::initializer_list<std::array<std::string, 3>> entries) {
    Put(path, "");
    const HINI profile = PrfOpenProfile(path.c_str());
    for (const auto& [application, key, value] : entries)
        ASSERT_TRUE(
            PrfWriteProfileData(profile, application.c_str(), key.c_str(), value.data(), value.size()));
    PrfCloseProfile(profile);
}

std::vector<PID> Shells() {
    std::vector<ProcessInfo> processes;
    DosQuerySysState(&processes);
    std::vector<PID> shells;
    for (const ProcessInfo& process : processes)
        if (process.program.ends_with("\\desktop")) shells.push_back(process.id);
    return shells;
}

TEST_F(SmallTools, NewIdentifiersAreShortAndFree) {
    // This object exists already, so the first call below has to skip <WP_PROGRAM_FI> although
    // `made` is still empty.
    Create("WPProgram", "Taken", "OBJECTID=<WP_PROGRAM_FI>");
    NewObjectIDs made;
    EXPECT_EQ(MakeObjectID("C:\\Program Files", &made), "<WP_PROGRAM_FI1>");
    EXPECT_EQ(MakeObjectID("d:", &made), "<WP_ROOTD>");
    // The semicolon and the line feed become "_", and \x82 becomes its capital letter \x90. The
    // same title again gets the number 1.
    EXPECT_EQ(MakeObjectID("a;\x82\n", &made), "<WP_A_\x90_>");
    EXPECT_EQ(MakeObjectID("a;\x82\n", &made), "<WP_A_\x90_1>");
}

TEST_F(SmallTools, TypeBindChangesWhichProgramOpensAFile) {
    Put("C:\\A.TXT", "text\n");
    // A named pipe lets the test wait for the started program: reading it in Contents blocks until
    // cp opens it for writing, and ends when cp closes it.
    ASSERT_EQ(mkfifo(Host("C:\\Out").c_str(), 0600), 0);
    Create("WPProgram", "Broken", "OBJECTID=<BROKEN>;EXENAME=C:\\NONE;ASSOCFILTER=*.TXT");
    Create("WPProgram", "Copy", "OBJECTID=<COPY>;EXENAME=Z:\\bin\\cp;PARAMETERS=%* Out;STARTUPDIR=C:\\");
    // Of the two programs, just Broken is bound to *.TXT so far, and its program file does not
    // exist.
    EXPECT_FALSE(WinOpenObject(WinQueryObject("C:\\A.TXT"), OPEN_DEFAULT));
    EXPECT_TRUE(
        RunTool("typebind f '*.TXT' '<COPY>'").Says("Adding default assocation for *.TXT with <COPY>\n"));
    ASSERT_TRUE(WinOpenObject(WinQueryObject("C:\\A.TXT"), OPEN_DEFAULT));
    EXPECT_EQ(Contents("C:\\Out"), "text\n");

    // Broken is in the list already, so this moves it to the front, and Copy stays as the second
    // entry.
    EXPECT_TRUE(
        RunTool("typebind F '*.TXT' '<BROKEN>'").Says("Makeing <BROKEN> the default assocation for *.TXT\n"));
    EXPECT_TRUE(RunTool("typebind F")
                    .Says("  '*.TXT' is associated with:\n      C:\\Desktop\\Broken (default)\n      "
                          "C:\\Desktop\\Copy\n"));
    EXPECT_TRUE(RunTool("typebind F '*.TXT' 'C:\\Desktop\\Broken' /R").Says("Removing C:\\Desktop\\Broken"));
    // Copy is still bound to *.TXT, so an empty answer shows that the case of a filter matters.
    EXPECT_TRUE(RunTool("typebind F '*.txt'").Says("'*.txt' is associated with : \n  nothing.\n"));
    ExpectRefusals({{"typebind", "", "USAGE: TYPEBIND"},
                    {"typebind x", "", "ERROR: assoctype should be F or T"},
                    {"typebind t Text '<NONE>'", "", "ERROR: <NONE> not found"},
                    {"typebind t Text '<COPY>' /x", "", "Invalid argument /x found!"},
                    {"typebind t Text '<COPY>' /r", "", "<COPY> is not associated with Text"}});
}

TEST_F(SmallTools, TypeBindLosesNoEntryOfALongList) {
    std::string list;
    for (int handle = 0x90001; handle <= 0x90000 + 30; handle++) list += std::to_string(handle) + '\0';
    // An entry that is not a number comes first. It is gone from the final list, while the thirty
    // handles stay in order.
    const std::string stored = "no handle\0"s + list;
    PrfWriteProfileData(HINI_USERPROFILE, kTypeAssociations, "Many", stored.data(), stored.size());
    EXPECT_EQ(RunTool("typebind T Many /bin/cp").exitCode, 0);
    EXPECT_TRUE(RunTool("typebind T Many").Says("cp (default)\n  Object 90001 (might be invalid)\n"));
    // Removing cp from Many has to give back the thirty handles exactly. For One, adding and
    // removing the sole program leaves a single zero byte.
    for (const char* words : {"Many /bin/cp /R", "One /bin/cp", "One /bin/cp /R"})
        RunTool("typebind T "s + words);
    EXPECT_EQ(Profile(HINI_USERPROFILE).Read(kTypeAssociations, "Many"), list);
    EXPECT_EQ(Profile(HINI_USERPROFILE).Read(kTypeAssociations, "One"), "\0"s);
}

TEST_F(SmallTools, SimultaneousTypeBindsLoseNoProgram) {
    constexpr int kPrograms = 8;
    for (int i = 0; i < kPrograms; i++) Create("WPProgram", "Tool", "OBJECTID=<T" + std::to_string(i) + ">");
    // The backslash keeps the outer shell from expanding $i, so the loop of the inner shell does
    // it. The wait holds the command open until the eight background processes have ended.
    RunTool("sh -c \"for i in 0 1 2 3 4 5 6 7; do typebind T Text '<T'\\$i'>' & done; wait\"");
    const std::string list = Profile(HINI_USERPROFILE).Read(kTypeAssociations, "Text");
    // Each entry ends with a zero byte, so a process that overwrote another's change would make
    // the count less than 8.
    EXPECT_EQ(std::ranges::count(list, '\0'), kPrograms) << list;
}

class Swapping : public ToolTest {
protected:
    // Saves a copy of the desktop's profiles in C:\New, in which an object has the identifier <THEN>. In the
    // desktop's own profiles, it is <NOW>.
    void SetUp() override {
        ToolTest::SetUp();
        const HOBJECT object = Create("WPProgram", "Tool", "OBJECTID=<THEN>");
        // This sync puts <THEN> into the files before they are copied. The second one puts <NOW>
        // there before `user` is read.
        SyncProfiles();
        for (const std::string name : {"OS2.INI", "OS2SYS.INI"})
            Put("C:\\New\\" + name, Contents("C:\\OS2\\" + name));
        WinSetObjectData(object, "OBJECTID=<NOW>");
        SyncProfiles();
        user = Contents("C:\\OS2\\OS2.INI");
    }
    static void SyncProfiles() {
        for (HINI profile : {HINI_USERPROFILE, HINI_SYSTEMPROFILE}) PrfSyncProfile(profile);
    }
    static void ExpectInUse(const char* id) {
        PRFPROFILE pair;
        EXPECT_TRUE(PrfQueryProfile(&pair) && pair.userName == "C:\\OS2\\OS2.INI") << pair.userName;
        EXPECT_TRUE(WinSaveObject(WinQueryObject(id)));
    }
    // The bytes of the user profile before a swap, to compare with the kept or restored file.
    std::string user;
};

TEST_F(Swapping, TheDesktopGetsTheNewPairAndTheOldOneIsKept) {
    Put("C:\\Cut\\OS2.INI", user.substr(0, 100));
    ExpectRefusals({{"prfswap", "", "USAGE: PRFSWAP"},
                    {"prfswap New", "n", "New ini's found in C:\\New\\\nPress [Y]"},
                    {"prfswap none /y", "", "Unable to access C:\\NONE\\OS2.INI"},
                    {"prfswap Cut /y", "", "C:\\Cut\\OS2.INI is damaged at byte "},
                    {"prfswap 'c:\\os2' /y", "", "should not be current ini-files"}});
    HMTX swapping = 0; // as if another PRFSWAP were running
    ASSERT_EQ(DosCreateMutexSem("\\SEM32\\PRFSWAP", &swapping, 0, false), NO_ERROR);
    ExpectRefusals({{"prfswap New /y", "", "PRFSWAP is already running"}});
    // The semaphore has to be gone before the real swap below, which would be refused otherwise.
    DosCloseMutexSem(swapping);
    ExpectInUse("<NOW>");

    // Number 001 is taken for one profile and 002 for the other, so the first number free for both
    // is 003.
    for (const char* name : {"C:\\OS2\\OS2.001", "C:\\OS2\\OS2SYS.002"}) Put(name, "older");
    platform::SetAttributeData("C:\\New", ".COMMENTS", EAT_ASCII, "as it was");
    // The new file is read-only, but the profile in use must be writable.
    fs::permissions(Host("C:\\New\\OS2.INI"), fs::perms::owner_read);
    const ToolRun run = RunTool("prfswap " + Host("C:\\New"), "y");
    EXPECT_TRUE(run.exitCode == 0 && run.Says("OS2SYS.INI to C:\\OS2\\OS2SYS.003\n")) << run.output;
    EXPECT_EQ(Contents("C:\\OS2\\OS2.003"), user);
    EXPECT_NE(Contents("C:\\OS2\\EA.003").find("as it was"), std::string::npos);
    EXPECT_EQ(fs::last_write_time(Host("C:\\OS2\\OS2.INI")), fs::last_write_time(Host("C:\\New\\OS2.INI")));
    EXPECT_EQ(fs::status(Host("C:\\OS2\\OS2.INI")).permissions(),
              fs::perms::owner_read | fs::perms::owner_write);
    ExpectInUse("<THEN>");
}

TEST_F(Swapping, AFullDriveUndoesEverything) {
    const HINI system = PrfOpenProfile("C:\\New\\OS2SYS.INI");
    // Makes the new system profile so large that there is room only for a copy of the user profile.
    for (int key = 0; key < 40; key++)
        PrfWriteProfileString(system, "Ballast", std::to_string(key).c_str(),
                              std::string(60'000, 'x').c_str());
    PrfCloseProfile(system);
    // The drive gets 1,000,000 bytes more than its files use now. The ballast alone has 40 *
    // 60,000 = 2,400,000 bytes, so copying the system profile must fail.
    uintmax_t size = 1'000'000;
    for (const auto& entry : fs::recursive_directory_iterator(Host("C:\\")))
        if (entry.is_regular_file()) size += entry.file_size();
    Put("C:\\MACHINE.CFG", "C size " + std::to_string(size) + "\n");
    const ToolRun run = RunTool("prfswap New /Y");
    EXPECT_EQ(run.exitCode, 1);
    // The failure comes when the old files have already been renamed, so the undo has to remove
    // the new user profile and give the old files their names back.
    EXPECT_TRUE(run.Says("\aSYS0112\n\n\aTrying to revert all changes....\nRemoving new C:\\OS2\\OS2.INI\n"
                         "Renaming C:\\OS2\\OS2SYS.001 to C:\\OS2\\OS2SYS.INI\n"));
    EXPECT_TRUE(run.Says("Done\nAll changes reverted with succes!\n"));
    EXPECT_EQ(Contents("C:\\OS2\\OS2.INI"), user);
    EXPECT_FALSE(fs::exists(Host("C:\\OS2\\EA.001")));
    ExpectInUse("<NOW>");
}

TEST_F(SmallTools, ADeltaWritesAndRemoves) {
    MakeProfile("C:\\A.INI",
                {{"Gone", "k", "1"}, {"Anew", "old", "1"}, {"Stays", "gone", "1"}, {"Stays", "k", "1"}});
    // The marker removes Gone. Anew is removed and then written again, so the order of its entries
    // counts. A key marker works with a final zero byte, but without one it is stored as ordinary
    // data, and an empty value leaves k as it was.
    MakeProfile("C:\\D.INI", {{"Gone", "**** REMOVE APP ****", "x"},
                              {"Anew", "**** REMOVE APP ****", "x"},
                              {"Anew", "new", "a\0b"s},
                              {"Stays", "gone", "**** REMOVE KEY ****\0"s},
                              {"Stays", "bare", "**** REMOVE KEY ****"},
                              {"Stays", "k", ""}});
    // Stays comes first because Anew was removed and then added at the end. The files are compared
    // byte by byte, so this order matters.
    MakeProfile("C:\\WANT.INI",
                {{"Stays", "k", "1"}, {"Stays", "bare", "**** REMOVE KEY ****"}, {"Anew", "new", "a\0b"s}});
    const std::string before = Contents("C:\\A.INI"), delta = Contents("C:\\D.INI");
    Put("C:\\CUT.INI", delta.substr(0, delta.size() - 3));
    ExpectRefusals(
        {{"prfdelta A.INI", "", "\aSyntax Error\n"},
         {"prfdelta A.INI NONE.INI", "", "Unable to open INI file [NONE.INI]\n\aERROR: Unable to create"},
         {"prfdelta A.INI CUT.INI", "", "CUT.INI is damaged at byte "},
         {"prfdelta CUT.INI D.INI", "", "ERROR: Unable to remove APP [Gone]"},
         {"prfdelta B.INI D.INI", "", "Unable to open INI file [B.INI]"}});
    EXPECT_EQ(Contents("C:\\A.INI"), before);
    EXPECT_FALSE(fs::exists(Host("C:\\B.INI")));

    const ToolRun run = RunTool("prfdelta ./A.INI 'c:\\d.ini'");
    EXPECT_TRUE(run.exitCode == 0 && run.Says("Found an APP-KEY to remove [Stays-gone]\n") &&
                run.Says("No DATA"));
    EXPECT_EQ(Contents("C:\\A.INI"), Contents("C:\\WANT.INI"));
    MakeProfile("C:\\EMPTY.INI", {});
    EXPECT_EQ(RunTool("prfdelta A.INI EMPTY.INI").output, "No APPs in delta ini file to process\n");
}

TEST_F(SmallTools, TheShellRestartsOnlyAfterAYes) {
    const HOBJECT object = Create("WPProgram", "Tool");
    const std::vector<PID> before = Shells();
    ASSERT_EQ(before.size(), 1u);
    // An empty input counts as a refusal too.
    ExpectRefusals({{"shrestrt", "n", "no guts.."}, {"shrestrt", "", "no guts.."}});
    EXPECT_EQ(Shells(), before);
    const ToolRun run = RunTool("shrestrt /Y");
    EXPECT_TRUE(run.exitCode == 0 && run.Says("done!\nUser INI is C:\\OS2\\OS2.INI\n")) << run.output;
    // The handle from before the restart must still lead to the object.
    EXPECT_TRUE(WinSaveObject(object));
    EXPECT_NE(Shells(), before);
}

// Runs in a process of its own and ends with 0 if C:\LIB.DLL has the entry VioGetMode, else with
// 1. That tells which library a new process gets.
const Role& newcomer = Role::Define("newcomer", [] {
    platform::Module* module = platform::LoadModule("C:\\LIB.DLL");
    return module && platform::ModuleEntry(module, "VioGetMode") ? 0 : 1;
});

TEST_F(SmallTools, AModuleInUseIsReplacedForNewProcessesOnly) {
    fs::copy_file(PROGRAMS "/libsample.so", Host("C:\\LIB.DLL"));
    platform::Module* module = platform::LoadModule("C:\\LIB.DLL");
    const platform::Resource greeting = platform::FindResource(module, 9, 1);
    // Reads the resource's memory anew at each call, so the last check sees whether the
    // replacement disturbed the module loaded here.
    const auto text = [&] { return std::string(static_cast<const char*>(greeting.data), greeting.size); };
    ASSERT_TRUE(greeting);
    const std::string before = text();
    // Missing or surplus arguments and a missing new file end with code 0 as well, so it is the
    // newcomer's 1 that shows that nothing was replaced.
    for (const char* words : {"LIB.DLL", "LIB.DLL " SHELL_PROGRAMS "/libconsole.so more", "LIB.DLL NONE"})
        EXPECT_EQ(RunTool("repmod "s + words).exitCode, 0);
    EXPECT_EQ(Role::Finish(newcomer.Start()).codeResult, 1u);
    EXPECT_EQ(RunTool("repmod LIB.DLL " SHELL_PROGRAMS "/libconsole.so").output, "");
    EXPECT_EQ(Role::Finish(newcomer.Start()).codeResult, 0u);
    EXPECT_EQ(text(), before);
}

} // namespace
