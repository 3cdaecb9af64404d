/*
 * Tests the installer's variables against a real shared block, real windows and a real profile.
 * The tests set variables through SetVariable() and read the results back through the public
 * functions, and one also inspects and overwrites the bytes of the block directly.
 */
#include "launcher/docunins/variables/variables.h"

#include "platform/control/processes/test_process.h"
#include "platform/ipc/shared_memory.h"
#include "platform/profile/profile.h"
#include "platform/windows/queue.h"
#include "platform/windows/window.h"

#include <cstring>

namespace installer {
namespace {

TEST(InstallerVariables, TheBlockHoldsOverTheEnvironmentAndIsNeverLeft) {
    setenv("PKGIOWNER", "7", 1);
    EXPECT_EQ(GetVariable("pkgiowner"), "7");
    EXPECT_EQ(GetVariable("OTHER"), std::nullopt);
    ASSERT_TRUE(SetVariable("PKGIOWNER", "8") && SetDisabled("YES") && SetVariable("PkgiOwner", "9"));
    // With "LONG=" and the terminators the content exceeds the 1,000,000 bytes of the block. The
    // comparison below shows that the failed call changed nothing.
    EXPECT_FALSE(SetVariable("LONG", std::string(1'000'000, 'x')));
    void* block = nullptr;
    ASSERT_EQ(DosGetNamedSharedMem(&block, "\\SHAREMEM\\VARSPKG"), NO_ERROR);
    // The newest entry comes first, and the second PKGIOWNER has replaced the "8". The entries
    // take 12 + 17 bytes, and the 30th is the literal's own terminator, the empty text at the end.
    EXPECT_EQ(memcmp(block, "PKGIOWNER=9\0PKGIDISABLE=TRUE\0", 30), 0);
    EXPECT_EQ(GetVariable("PKGIOWNER"), "9");

    // Overwrites all that follows "PKGIOWNER=", so no terminator is left. The entry must be
    // ignored, and the environment's "7" applies again.
    memset(static_cast<char*>(block) + 10, '1', platform::SharedBytesAt(block) - 10);
    EXPECT_EQ(GetVariable("PKGIOWNER"), "7");
}

TEST(InstallerVariables, TheOwnerIsAWindowThatExists) {
    setenv("PM_SCREEN", "100x100", 1);
    const HAB thread = WinInitialize();
    const HMQ queue = WinCreateMsgQueue();
    WinRegisterClass("Installer", WinDefWindowProc, 0, 0);
    const HWND window = WinCreateWindow(HWND_DESKTOP, "Installer", "", 0, 0, 0, 0, 0, 0, HWND_TOP, 0);
    const std::string number = std::to_string(window);
    for (const auto& [text, owner] :
         {std::pair(number, window), {number + "x", 0}, {number + "0", 0}, {"", 0}}) {
        SetVariable("PKGIOWNER", text);
        EXPECT_EQ(OwnerWindow(), owner) << text;
    }
    WinDestroyMsgQueue(queue);
    WinTerminate(thread);
}

TEST(InstallerVariables, PathsComeFromTheEntryWithTheApplicationsName) {
    SetVariable("PKGINIFILENAME", "C:\\PKG.INI");
    const HINI profile = PrfOpenProfile("C:\\PKG.INI");
    // Both sections name the application "A", so the lookup for "X" finds its section but must
    // reject it.
    for (const char* section : {"PKGINST_A_B_C", "PKGINST_X_B_C"}) {
        PrfWriteProfileString(profile, section, "ApplicationName", "A");
        PrfWriteProfileString(profile, section, "WorkPath", "C:\\WORK");
    }
    PrfCloseProfile(profile);
    EXPECT_EQ(PathsOfApplication("A", "B", "C").value_or(Paths()).work, "C:\\WORK");
    EXPECT_FALSE(PathsOfApplication("X", "B", "C"));
}

} // namespace
} // namespace installer
