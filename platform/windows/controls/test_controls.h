// The test fixture for controls. It simulates the user, and records notifications.
#pragma once

#include "platform/control/clock.h"
#include "platform/windows/controls/classes.h"
#include "platform/windows/host/input.h"
#include "platform/windows/host/user.h"
#include "platform/windows/test_screen.h"
#include "platform/windows/timer.h"
#include "platform/windows/window.h"

#include <atomic>
#include <chrono>
#include <string>
#include <utility>

// A clock that is ten times as slow as real time, so that two clicks are a double click even on a busy
// machine.
class SlowClock : public platform::Clock {
public:
    uint64_t Milliseconds() override {
        auto now = std::chrono::steady_clock::now().time_since_epoch();
        return uint64_t(std::chrono::duration_cast<std::chrono::milliseconds>(now).count()) / 10 + waited_;
    }
    int64_t Seconds() override { return int64_t(Milliseconds() / 1000); }
    void Wait(uint32_t milliseconds) override { waited_ += milliseconds; }

private:
    std::atomic<uint64_t> waited_ = 0;
};

class ControlTest : public WindowTest {
protected:
    void SetUp() override {
        static SlowClock clock;
        platform::SetClock(&clock);
        platform::RegisterControls();
        WindowTest::SetUp();
        WinRegisterClass("Recorder", Record, CS_FRAME, 0);
        owner = WinCreateWindow(HWND_DESKTOP, "Recorder", "", WS_VISIBLE, 0, 0, 640, 480, 0, HWND_TOP, 1);
        heard.clear();
        WinSetActiveWindow(owner);
    }
    void TearDown() override {
        WinDestroyWindow(owner);
        Pump();
        WindowTest::TearDown();
    }

    HWND Make(const char* type, const char* text, uint32_t style, int32_t cx, int32_t cy, uint32_t id = 5) {
        return WinCreateWindow(owner, type, text, style | WS_VISIBLE, 20, 200, cx, cy, owner, HWND_TOP, id);
    }

    static void ReadQuestion() {
        // A question takes input only some time after it was painted, and it may not be painted yet.
        if (platform::UntilQuestionsTakeInput()) Pump();
        platform::Wait(platform::UntilQuestionsTakeInput());
    }

    // Presses and releases a key while `held` are held down (VK_SHIFT, VK_CTRL, VK_ALT).
    static void Key(uint16_t key, std::initializer_list<uint16_t> held = {}, uint16_t character = 0) {
        ReadQuestion();
        for (uint16_t modifier : held) platform::KeyChanged(modifier, 0, true, false);
        platform::KeyChanged(key, character, true, false);
        platform::KeyChanged(key, character, false, false);
        for (uint16_t modifier : held) platform::KeyChanged(modifier, 0, false, false);
        Pump();
    }
    static void Letter(char letter, std::initializer_list<uint16_t> held = {}) {
        Key(0, held, uint8_t(letter));
    }
    static void Type(const std::string& text) {
        for (char c : text) Key(c == ' ' ? VK_SPACE : 0, {}, uint8_t(c));
    }

    // Moves the pointer to a position in a window, counted from its lower left corner.
    static void MoveTo(HWND window, int32_t x, int32_t y) {
        POINTL at = {x, y};
        WinMapWindowPoints(window, HWND_DESKTOP, &at, 1);
        platform::PointerMoved(at.x, 479 - at.y);
        Pump();
    }
    static void Button(bool down) {
        ReadQuestion();
        platform::ButtonChanged(1, down);
        Pump();
    }
    static void Click(HWND window, int32_t x, int32_t y) {
        MoveTo(window, x, y);
        Button(true);
        Button(false);
    }

    static std::string TextOf(HWND window) {
        char text[1000];
        WinQueryWindowText(window, text, sizeof text);
        return text;
    }
    // Returns the owner's messages since the last call. "5:4" is notification 4 of control 5, "c7" is command
    // 7.
    static std::string Heard() { return std::exchange(heard, ""); }

    inline static HWND owner;
    inline static std::string heard;

private:
    static MRESULT Record(HWND window, uint32_t message, MPARAM mp1, MPARAM mp2) {
        if (message == WM_CONTROL)
            heard += std::to_string(LowWord(mp1)) + ":" + std::to_string(HighWord(mp1)) + " ";
        if (message == WM_COMMAND) heard += "c" + std::to_string(LowWord(mp1)) + " ";
        if (message == WM_HELP) heard += "h" + std::to_string(LowWord(mp1)) + " ";
        if ((message == WM_VSCROLL || message == WM_HSCROLL) && mp1)
            heard += "s" + std::to_string(HighWord(mp2)) + " ";
        return WinDefWindowProc(window, message, mp1, mp2);
    }
};
