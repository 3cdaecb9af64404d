/*
 * Plays a script into a window that logs its messages, then compares the log. The window procedure
 * and the test share `heard` and `ticks` without a lock, because both run on the test's thread;
 * the script's thread only supplies input.
 */
#include "platform/windows/host/script.h"

#include "platform/windows/test_screen.h"
#include "platform/windows/timer.h"
#include "platform/windows/window.h"

#include <filesystem>
#include <fstream>

namespace {

std::string heard;
int ticks = 0;

// Paints in several steps after a click, as the viewer draws pages. Adds what it receives to `heard`.
MRESULT Listening(HWND window, uint32_t message, MPARAM mp1, MPARAM mp2) {
    POINTL at = PointOf(mp1);
    auto hear = [](const std::string& what) { heard += (heard.empty() ? "" : " ") + what; };
    switch (message) {
    case WM_BUTTON1DOWN:
        hear("down" + std::to_string(at.x) + "," + std::to_string(at.y));
        WinStartTimer(window, 1, 20);
        ticks = 0;
        return 1;
    case WM_BUTTON2UP: hear("up2"); return 1;
    case WM_VSCROLL: hear(HighWord(mp2) == 1 ? "lineup" : "linedown"); return 1;
    case WM_TIMER:
        // Ten ticks each cause a repaint and the eleventh stops the timer, so `ticks` ends at 11.
        if (++ticks <= 10)
            WinInvalidateRect(window, nullptr, false);
        else
            WinStopTimer(window, 1);
        return 0;
    case WM_CHAR:
        // Skips releases, so that each key is logged once.
        if (LowWord(mp1) & KC_KEYUP) return 1;
        if (LowWord(mp1) & KC_CHAR)
            hear(std::string(1, char(mp2)));
        else if (LowWord(mp1) & KC_CTRL && LowWord(mp2))
            hear("Ctrl" + std::string(1, char(mp2)));
        else if (HighWord(mp2) >= VK_PAGEUP)
            hear("key" + std::to_string(HighWord(mp2)));
        return 1;
    }
    return WinDefWindowProc(window, message, mp1, mp2);
}

class Scripts : public WindowTest {};

TEST_F(Scripts, PlayWhatAUserWouldDo) {
    std::string script = testing::TempDir() + "play.script", picture = testing::TempDir() + "play.png";
    // The temporary stream closes at the end of this statement, so the file is complete before
    // PlayScript opens it.
    std::ofstream(script)
        << "# a comment\n\nclick 1 30 40\nidle\nwheel -2\nkey Ctrl+o\nkey Shift+F3\nkey PageDown\n"
           "text a b\ntext α\ntext ő\nmove 31 41\ndown 2\nup 2\nwait 1\nidle\nshot "
        << picture << "\nquit\n";
    WinRegisterClass("Listening", Listening, CS_FRAME, 0);
    // The click at 30, 40 arrives as 20, 39: 30 - 10 = 20, and on a screen 480 units high 480 - 1
    // - 40 - 400 = 39.
    WinCreateWindow(HWND_DESKTOP, "Listening", "", WS_VISIBLE, 10, 400, 100, 60, 0, HWND_TOP, 0);
    heard.clear();
    platform::PlayScript(script);
    int ticksWhenScrolled = -1;
    // Runs until "quit" posts WM_QUIT. The count is taken at the first scroll message only.
    for (QMSG message; WinGetMsg(&message); WinDispatchMsg(&message))
        if (message.msg == WM_VSCROLL && ticksWhenScrolled < 0) ticksWhenScrolled = ticks;
    // "a   b" has three blanks because the typed space is itself logged between two separators.
    EXPECT_EQ(heard, "down20,39 linedown linedown Ctrlo key34 key18 a   b o up2")
        << "nothing stands in for α";
    EXPECT_EQ(ticksWhenScrolled, 11) << "idle came before the drawing in steps had ended";
    EXPECT_GT(std::filesystem::file_size(picture), 500u);
    std::filesystem::remove(script);
    std::filesystem::remove(picture);
}

} // namespace
