// The fixture for tests with the real browser and the real viewer, each in a process of its own. The test
// owns the screen, plays the user, and is the web server. At the end, every program must exit cleanly and
// leave no files behind.
//
//     Browse({server.Put("/a.pdf", {bytes})});
//     ASSERT_TRUE(Until([&] { return Shows(0xFF0000); }));
//     Play({"key End"});
#pragma once

#include "companions/browser/test_server.h"
#include "platform/control/clock.h"
#include "platform/control/processes/test_process.h"
#include "platform/windows/host/user.h"
#include "platform/windows/message.h"
#include "platform/windows/queue.h"
#include "platform/windows/screen.h"
#include "platform/windows/session.h"
#include "platform/windows/window.h"
#include "plugins/web/link/link.h"

#include <algorithm>
#include <fstream>
#include <set>
#include <sys/wait.h>

// SetUp prepares the environment that the programs inherit, a test starts the browser with Browse,
// and TearDown ends everything and checks what is left. Waiting must go through Until, which also
// dispatches the messages of the test's own queue.
class BrowserTest : public testing::Test {
protected:
    // These must agree with PM_SCREEN in SetUp. Click and Shows calculate with them.
    static constexpr int kWidth = 800, kHeight = 600;

    void SetUp() override {
        temporary = *platform::HostPath("C:\\TMP");
        std::filesystem::create_directory(temporary);
        // Programs started later inherit this, so their temporary files land in the folder that
        // TearDown expects to be empty.
        setenv("TMPDIR", temporary.c_str(), 1), unsetenv("TMP");
        setenv("PM_SCREEN", "800x600", 1), setenv("no_proxy", "*", 1), setenv("BROWSER", "true", 1);
        prctl(PR_SET_CHILD_SUBREAPER, 1); // to wait for the viewer, a child of the browser
        WinInitialize();
        queue_ = WinCreateMsgQueue();
        // The programs are installed only once per test process. Whatever each test needs must
        // therefore stand above this line.
        if (static bool isInstalled = false; std::exchange(isInstalled, true)) return;
        Run("netscape", {"--install"}, EXEC_SYNC);
        Run("pluginst", {PROGRAMS "/vellixa", "OBJECTID=<VELLIXA_PERUSA_EXE>"}, EXEC_SYNC);
        Run("pluginst", {PROGRAMS "/browser/brwsplug.dll", "\\PLUGINS", "2.02"}, EXEC_SYNC);
    }

    // The order matters: the picture is taken while the windows are still there, the files are
    // checked after the programs have had time to delete them, and the queue goes last because
    // Until reads from it.
    void TearDown() override {
        if (HasFailure()) platform::SaveScreen(PROGRAMS "/../" + std::string(Test()->name()) + ".png");
        CloseBrowser();
        EXPECT_TRUE(Until(
            [] { return !WindowOfClass("Tessa External Window") && !WindowOfClass(kEWHSessionClass); }));
        WinPostMsg(WindowOfClass(kEWHTransportClass), WM_QUIT, 0, 0);
        EXPECT_TRUE(Until([&] { return AllHaveEnded(); }));
        for (const auto& file : std::filesystem::directory_iterator(temporary)) ADD_FAILURE() << file.path();
        // Programs that are still running after a failure are killed, so that they do not disturb
        // the next test.
        std::vector<ProcessInfo> left;
        DosQuerySysState(&left);
        for (const ProcessInfo& process : left)
            if (process.id != platform::CurrentProcess()) kill(pid_t(process.id), SIGKILL);
        WinDestroyMsgQueue(queue_);
    }

    // --- Programs ---

    static PID Run(const char* program, const std::vector<std::string>& arguments, ExecMode mode) {
        std::string tail;
        for (const std::string& argument : arguments) tail += platform::QuotedArgument(argument) + " ";
        RESULTCODES result = {};
        EXPECT_EQ(DosExecPgm(nullptr, 0, mode, platform::ArgumentBlock(program, tail).c_str(), nullptr,
                             &result, program),
                  NO_ERROR);
        // For EXEC_ASYNCRESULT this is the process ID, which Browse keeps. For EXEC_SYNC it tells
        // how the program ended. It stays 0 if the program could not be started.
        return result.codeTerminate;
    }

    void Browse(const std::vector<std::string>& arguments) {
        browser = Run("netscape", arguments, EXEC_ASYNCRESULT);
    }

    // Does nothing without a running browser, so a test may call this itself before TearDown does.
    void CloseBrowser() {
        if (!browser) return;
        RESULTCODES result = {};
        // WM_CLOSE is posted again on each pass, because the page may not exist yet when the first
        // one is sent.
        EXPECT_TRUE(Until([&] {
            WinPostMsg(WindowOfClass("BrowserPage"), WM_CLOSE, 0, 0);
            return DosWaitChild(browser, false, &result) != ERROR_CHILD_NOT_COMPLETE;
        }));
        EXPECT_EQ(result.codeTerminate | result.codeResult, 0u);
        browser = 0;
    }

    static PID Viewer() {
        PID process = 0;
        WinQueryWindowProcess(WindowOfClass(kEWHTransportClass), &process, nullptr);
        return process;
    }
    // Records the process first, so that AllHaveEnded accepts its status. For the browser,
    // `browser` also becomes 0, and CloseBrowser then does not wait for it.
    void Kill(PID process) {
        ASSERT_NE(process, 0u);
        killed_.insert(process);
        kill(pid_t(process), SIGKILL);
        if (process == browser) Role::Finish(std::exchange(browser, 0));
    }

    // --- The user ---

    template <class Condition> [[nodiscard]] static bool Until(Condition isMet) {
        // The limit is one minute, in milliseconds. The condition is tested before the first wait,
        // so one that is already met costs no time.
        constexpr uint64_t kPatience = 60'000;
        for (const uint64_t start = platform::Milliseconds(); !isMet(); platform::Wait(20)) {
            for (QMSG message; WinPeekMsg(&message, 0, 0, 0, PM_REMOVE);) WinDispatchMsg(&message);
            if (platform::Milliseconds() - start > kPatience) return false;
        }
        return true;
    }

    static void Play(const std::vector<std::string>& lines) {
        // This wait comes once, before the first line, and not between the lines.
        EXPECT_TRUE(Until([] { return platform::UntilQuestionsTakeInput() == 0; }));
        for (const std::string& line : lines) EXPECT_TRUE(platform::PlayLine(line)) << line;
    }

    // Clicks into the window. `x` and `y` are percentages of its size, counted from its upper left corner.
    // After a program has asked the user a question, its dialog still covers the window for a moment, or the
    // window is still disabled. A click would be lost then, so this function first waits until the window
    // takes clicks.
    static void Click(int button, HWND window, int x, int y) {
        POINTL at = {};
        EXPECT_TRUE(Until([&] {
            RECTL rect = {};
            WinQueryWindowRect(window, &rect);
            // Window coordinates count from the bottom, but `y` counts from the top. In a window
            // 400 high, a `y` of 10 gives 360. The point is calculated anew on each pass, in case
            // the window moves.
            at = {rect.xRight * x / 100, rect.yTop * (100 - y) / 100};
            WinMapWindowPoints(window, HWND_DESKTOP, &at, 1);
            const HWND hit = WinWindowFromPoint(HWND_DESKTOP, &at, true);
            return WinIsWindowEnabled(window) && (hit == window || WinIsChild(hit, window));
        }));
        // The played line counts from the top of the screen, so a point 360 above the bottom
        // becomes 600 - 360 = 240.
        Play({"click " + std::to_string(button) + " " + std::to_string(at.x) + " " +
              std::to_string(kHeight - at.y)});
    }

    // --- The screen ---

    static bool Shows(uint32_t color, int leastPixels = 2000) {
        // Only every eighth row is read, and the count is multiplied by 8 to estimate the area. A
        // block 100 wide and 24 high meets 3 rows, which gives 300 * 8 = 2400 pixels. A shape less
        // than 8 rows high can be missed.
        constexpr int kRowsApart = 8;
        ptrdiff_t count = 0;
        for (int y = 0; y < kHeight; y += kRowsApart)
            count += std::ranges::count(platform::ScreenPixels({0, y, kWidth, y + 1}), color);
        return count * kRowsApart >= leastPixels;
    }

    // Searches depth first and tests a window before its descendants. `parent` itself is not
    // tested. Returns 0 if no window passes.
    template <class Test> static HWND FindWindow(HWND parent, Test test) {
        for (HWND child : platform::ChildWindows(parent))
            if (const HWND found = test(child) ? child : FindWindow(child, test)) return found;
        return 0;
    }
    static std::string ClassOf(HWND window) {
        char name[64] = "";
        WinQueryClassName(window, name, sizeof name);
        return name;
    }
    static std::string TextOf(HWND window) {
        char text[512] = "";
        WinQueryWindowText(window, text, sizeof text);
        return text;
    }
    static HWND WindowOfClass(const std::string& name) {
        const auto test = [&](HWND window) { return ClassOf(window) == name; };
        const HWND shown = FindWindow(HWND_DESKTOP, test);
        // Object windows are not below the desktop, so they need a search of their own.
        return shown ? shown : FindWindow(HWND_OBJECT, test);
    }
    static bool IsAsking(const std::string& title) {
        const HWND active = WinQueryActiveWindow();
        return TextOf(active) == title && WinIsChild(WinQueryFocus(), active) && WinIsWindowShowing(active);
    }
    static bool DocumentHasFocus() {
        return WinIsChild(WinQueryFocus(), WindowOfClass("Tessa External Window"));
    }
    static bool StatusHas(const std::string& words) {
        const HWND line =
            FindWindow(WindowOfClass("BrowserPage"), [](HWND window) { return ClassOf(window) == "#5"; });
        return TextOf(line).find(words) != std::string::npos;
    }

    TestServer server;
    PID browser = 0;
    std::string temporary;

private:
    static const testing::TestInfo* Test() { return testing::UnitTest::GetInstance()->current_test_info(); }

    // Collects every child that has ended and checks its status. waitpid returns 0 while children
    // are still running and a negative value when none are left, so only the latter means that all
    // have ended.
    bool AllHaveEnded() {
        int status = 0;
        pid_t child;
        while ((child = waitpid(-1, &status, WNOHANG)) > 0)
            EXPECT_TRUE(status == 0 || killed_.contains(PID(child))) << status;
        return child < 0;
    }

    HMQ queue_ = 0;
    // Processes that the test has killed on purpose. Their status is not 0, which would otherwise
    // count as a failure.
    std::set<PID> killed_;
};
