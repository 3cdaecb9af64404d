/*
 * Feeds made-up wheel events to a Wheel and counts the WM_VSCROLL messages that reach a window.
 * Each case gives the lines and full notches expected from one movement. The cases share the
 * window and the Wheel, so each starts after a pause and ends by emptying the queue.
 */
#include "platform/windows/host/wheel.h"

#include "platform/windows/test_screen.h"
#include "platform/windows/window.h"

#include <SDL.h>

namespace {

class Wheels : public WindowTest {};

TEST_F(Wheels, FingersScrollAsFarAsTheyMoveWithoutAsManyNotches) {
    constexpr float kWheel = 0, kWayland = 10 / 16.F, kX = 1;
    WinRegisterClass("Scrolled", WinDefWindowProc, 0, 0);
    const HWND window =
        WinCreateWindow(HWND_DESKTOP, "Scrolled", "", WS_VISIBLE, 0, 0, 640, 480, 0, HWND_TOP, 0);
    platform::PlayLine("move 300 200");
    // In "1 cm", for example, 24 events of 0.5 notches at 10/16 lines make 7.5 lines: 7 messages,
    // and one full notch after the fifth.
    const struct {
        const char* what;
        float linesByFingers;
        float turn; // the notches in each event
        int times;
        uint32_t milliseconds; // the time between two events
        int lines, notches;
    } cases[] = {
        {"a wheel", kWheel, -1, 5, 300, 15, 5},          {"a quick wheel", kWheel, -1, 5, 20, 15, 5},
        {"a fine wheel", kWheel, -0.125F, 16, 10, 6, 2}, {"5 mm", kWayland, -0.31F, 19, 8, 3, 0},
        {"1 cm", kWayland, -0.5F, 24, 8, 7, 1},          {"1 cm, slowly", kWayland, -0.117F, 100, 8, 7, 1},
        {"3 cm", kWayland, -0.703F, 50, 8, 21, 4},       {"1 cm on X", kX, -1, 8, 25, 8, 1},
    };
    platform::Wheel wheel;
    uint32_t time = 0;
    for (const auto& each : cases) {
        // Longer than kPause, so that Turned calls the function for this case.
        time += 1000;
        int lines = 0, notches = 0;
        for (int i = 1; i <= each.times; i++) {
            SDL_MouseWheelEvent event = {};
            event.timestamp = time += each.milliseconds;
            event.preciseY = each.turn;
            // The whole notches that this event completes. With -0.125, only the 8th and 16th
            // events give -1.
            event.y = int(each.turn * float(i)) - int(each.turn * float(i - 1));
            wheel.Turned(event, [&] { return each.linesByFingers; });
        }
        for (QMSG message; WinPeekMsg(&message, window, WM_VSCROLL, WM_VSCROLL, PM_REMOVE); lines++)
            notches += LowWord(message.mp2) == 1;
        EXPECT_EQ(std::pair(lines, notches), std::pair(each.lines, each.notches)) << each.what;
    }
}

} // namespace
