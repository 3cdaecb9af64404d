// A fixture for tests of the bar, with a screen of 800 x 600 units in memory, and a clock that advances only
// when somebody waits. Points are counted from the lower left corner of the screen.
#pragma once

#include "desktop/traybar/bar/status_bar.h"
#include "platform/control/clock.h"
#include "platform/control/processes/test_process.h"
#include "platform/windows/controls/dialogs/dialog.h"
#include "platform/windows/host/user.h"
#include "platform/windows/queue.h"
#include "platform/windows/screen.h"
#include "platform/windows/session.h"

#include <algorithm>

class BarTest : public testing::Test {
protected:
    static constexpr int32_t kWidth = 800, kHeight = 600;

    void SetUp() override {
        setenv("PM_SCREEN", "800x600", 1);
        static platform::ManualClock clock;
        platform::SetClock(&clock);
        thread_ = WinInitialize();
        queue_ = WinCreateMsgQueue();
        platform::SetWaitingObserver(AnswerBox);
        std::filesystem::remove_all(*platform::HostPath("C:\\OS2\\DLL"));
        asked = "", answer = "Esc";
        MoveTo({400, 300});
        Start();
    }
    void TearDown() override {
        // The next test would read the options from the shared memory block.
        if (traybar::TheBar) {
            bar->SetPosition(traybar::kBarAtBottom);
            bar->SetDisplayAlways(true);
            bar->SetAlwaysOnTop(true);
            Stop();
        }
        Play("screen 800 600");
        WinDestroyMsgQueue(queue_);
        WinTerminate(thread_);
    }

    void Start() {
        bar = new traybar::StatusBar(HWND_DESKTOP);
        WinShowWindow(bar->Window(), true);
        Pump();
    }
    void Stop() { WinDestroyWindow(bar->Window()); }

    static void Pump() {
        for (QMSG message; WinPeekMsg(&message, 0, 0, 0, PM_REMOVE);) {
            quit |= message.msg == WM_QUIT;
            WinDispatchMsg(&message);
        }
    }
    static void Ticks(int count) {
        for (; count > 0; count--) platform::Wait(333), Pump();
    }
    static void Play(const std::string& line) {
        EXPECT_TRUE(platform::PlayLine(line)) << line;
        Pump();
    }
    static void MoveTo(POINTL at) {
        Play("move " + std::to_string(at.x) + " " + std::to_string(WinQuerySysValue(SV_CYSCREEN) - 1 - at.y));
    }
    // Clicks at the point `at`. The third mouse button is pressed before, so that two calls are never taken
    // for a double-click.
    static void Click(POINTL at, const std::string& button = "1") {
        MoveTo(at);
        for (const char* step : {"down 3", "up 3"}) Play(step);
        Play("down " + button);
        Play("up " + button);
    }

    static RECTL PlaceOf(HWND window) {
        SWP place = {};
        WinQueryWindowPos(window, &place);
        return {place.x, place.y, place.x + place.cx, place.y + place.cy};
    }
    static uint32_t ColorAt(POINTL at) { // 0xRRGGBB
        const int32_t row = WinQuerySysValue(SV_CYSCREEN) - 1 - at.y;
        return platform::ScreenPixels({at.x, row, at.x + 1, row + 1})[0] & 0xFFFFFF;
    }
    static bool Shows(POINTL at, int32_t color) {
        return ColorAt(at) == (uint32_t(WinQuerySysColor(color)) & 0xFFFFFF);
    }
    static std::string TextOf(HWND window) {
        char text[300] = "";
        WinQueryWindowText(window, text, sizeof text);
        return text;
    }

    traybar::StatusBar* bar = nullptr;
    static inline std::string answer; // the key that answers message boxes
    static inline std::string asked;  // the texts of all message boxes so far
    static inline bool quit = false;

private:
    static void AnswerBox() {
        static HWND answered = 0;
        const HWND box = WinQuerySysModalWindow();
        if (!box || std::exchange(answered, box) == box) return;
        for (HWND part : platform::ChildWindows(box)) asked += TextOf(part);
        platform::Wait(platform::UntilQuestionsTakeInput());
        platform::PlayLine("key " + answer);
    }

    HAB thread_ = 0;
    HMQ queue_ = 0;
};

inline void PrintTo(const RECTL& rect, std::ostream* out) {
    *out << rect.xLeft << ',' << rect.yBottom << ' ' << rect.xRight << ',' << rect.yTop;
}
