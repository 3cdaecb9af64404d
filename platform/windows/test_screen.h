// The base class of tests that need windows, with a screen in memory.
#pragma once

#include "platform/windows/host/host.h"
#include "platform/windows/host/user.h"
#include "platform/windows/message.h"
#include "platform/windows/paint.h"
#include "platform/windows/queue.h"
#include "platform/windows/screen.h"

#include <gtest/gtest.h>

#include <cstdlib>
#include <vector>

class WindowTest : public testing::Test {
protected:
    void SetUp() override {
        setenv("PM_SCREEN", "640x480", 1);
        thread_ = WinInitialize();
        queue_ = WinCreateMsgQueue();
    }
    void TearDown() override {
        WinDestroyMsgQueue(queue_);
        WinTerminate(thread_);
    }

    // Handles all messages that wait, including WM_PAINT.
    static void Pump() {
        QMSG message;
        while (WinPeekMsg(&message, 0, 0, 0, PM_REMOVE)) WinDispatchMsg(&message);
    }

    static std::vector<uint32_t> Screen() { return platform::ScreenPixels({0, 0, 640, 480}); }
    // Returns a pixel. `x` and `y` count from the top left corner of the screen.
    static uint32_t Pixel(int x, int y) { return Screen()[size_t(y * 640 + x)]; }

private:
    HAB thread_ = 0;
    HMQ queue_ = 0;
};
