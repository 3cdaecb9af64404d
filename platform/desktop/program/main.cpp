// The program "desktop".
//
//     desktop                 makes the screen, and keeps a shell running on it
//     desktop --shell         that shell
//     desktop --no-windows    a shell that only serves requests; the calls on objects start it
//
// The first process owns the screen. So if the shell crashes, the windows of other programs remain.
#include "platform/control/descriptor.h"
#include "platform/control/help.h"
#include "platform/control/modules/modules.h"
#include "platform/control/notices.h"
#include "platform/desktop/pmwp/shell.h"
#include "platform/desktop/requests.h"
#include "platform/ipc/links.h"
#include "platform/windows/controls/system_texts.h"
#include "platform/windows/message.h"
#include "platform/windows/queue.h"
#include "platform/windows/screen.h"
#include "platform/windows/session.h"

#include <atomic>
#include <chrono>
#include <cstdio>
#include <fstream>
#include <optional>
#include <poll.h>
#include <sys/syscall.h>
#include <thread>
#include <unistd.h>
#include <utility>

namespace {

constexpr char kShellSwitch[] = "--shell";
constexpr int kExitNoDisplay = 1, kExitUsage = 2;

int Fail(int code, const char* why) {
    std::fprintf(stderr, "desktop: %s\n", why);
    return code;
}

std::atomic<bool> isToldToEnd = false;

// Returns the exit code of a process whose main thread has ended. The host reports the end of the process
// only when its last thread has ended. This can be much later if a thread waits for a remote drive. Returns
// nothing if the main thread still runs or the process was ended by a signal.
std::optional<uint32_t> CodeOfEnded(PID process) {
    std::string text;
    std::getline(std::ifstream("/proc/" + std::to_string(process) + "/stat"), text);
    const size_t name = text.rfind(") "), last = text.rfind(' ');
    if (name == text.npos || text[name + 2] != 'Z') return std::nullopt;
    const auto status = uint32_t(strtoul(text.c_str() + last, nullptr, 10)); // in the format of waitpid
    return status & 0xFF ? std::nullopt : std::optional(status >> 8);
}

APIRET RunShell(const std::string& program, RESULTCODES* result) {
    constexpr int kPeriod = 1000;
    if (const APIRET code =
            DosExecPgm(nullptr, 0, EXEC_ASYNCRESULT, platform::ArgumentBlock(program, kShellSwitch).c_str(),
                       nullptr, result, program.c_str()))
        return code;
    const PID shell = result->codeTerminate;
    const platform::Descriptor process(int(syscall(SYS_pidfd_open, shell, 0)));
    // The last result of CodeOfEnded, which is the shell's exit code if its main thread has ended. The other
    // threads of the shell normally end shortly after the main thread. If they still run a second later, this
    // function returns the code without waiting for them.
    std::optional<uint32_t> code;
    for (pollfd end = {*process, POLLIN, 0}; process && poll(&end, 1, kPeriod) <= 0;)
        if (const auto before = std::exchange(code, CodeOfEnded(shell)); before && code)
            return *result = {TC_EXIT, *code}, NO_ERROR;
    return DosWaitChild(shell, true, result);
}

// Runs the shell. When the shell asks for a restart or crashes, starts a new one, unless the shell has
// repeatedly crashed right after its start. When a terminal or a log-out tells all processes to end, the end
// of the shell is not a crash.
int KeepShellRunning() {
    using Clock = std::chrono::steady_clock;
    constexpr int kMaxEarlyFailures = 3;
    const std::string program = platform::ModulePath(platform::ProgramModule());
    ForgiveClassLibraries();
    for (int failures = 0; failures < kMaxEarlyFailures;) {
        const Clock::time_point start = Clock::now();
        RESULTCODES result;
        if (RunShell(program, &result)) break;
        if (result.codeTerminate == TC_EXIT && result.codeResult == kShellRestarts) continue;
        if (result.codeTerminate == TC_EXIT && result.codeResult == kShellAlreadyRuns)
            return Fail(kShellAlreadyRuns, "another shell uses this data folder");
        if (result.codeTerminate == TC_EXIT || isToldToEnd) return int(result.codeResult);
        failures = Clock::now() - start < std::chrono::seconds(5) ? failures + 1 : 0;
    }
    return Fail(kShellFailed, "the desktop's shell keeps crashing");
}

int RunScreen() {
    if (!platform::HasScreen()) return Fail(kExitNoDisplay, "no display is available");
    const HAB thread = WinInitialize();
    const HMQ queue = WinCreateMsgQueue();
    if (!platform::OfferScreen()) {
        if (platform::DesktopIsRunning()) {
            platform::RaiseDesktop();
            // Show a message if the running desktop is on another display. If it were on this display, this
            // process would usually have joined its screen. But if two desktops are started on one display at
            // the same moment, each creates a screen. So DesktopIsHere asks the running desktop whether it is
            // on this display.
            if (platform::OwnsScreen() && !platform::DesktopIsHere())
                platform::ShowError(platform::SystemText(platform::kTextDesktopElsewhere).c_str());
            return Fail(kShellAlreadyRuns, "the desktop is already running");
        }
        platform::ShowError(platform::DataFolderProblem().c_str());
        return kShellFailed;
    }
    WinCancelShutdown(queue, true);
    std::atomic<int> code = -1;
    std::thread keeper([&] {
        code = KeepShellRunning();
        WinPostQueueMsg(queue, WM_QUIT, 0, 0);
    });
    // When this process is told to quit, it asks all programs to shut down. It ends when the shell has ended.
    for (QMSG message; code < 0;)
        if (WinGetMsg(&message))
            WinDispatchMsg(&message);
        else if (code < 0)
            isToldToEnd = true, WinShutdownSystem();
    keeper.join();
    // Removes shared memory, semaphores and pipes that the shell's process has left behind. Usually the next
    // process of the suite does that, but perhaps there will be none.
    platform::RemoveAbandonedFiles();
    WinDestroyMsgQueue(queue);
    WinTerminate(thread);
    return code;
}

} // namespace

int main(int count, char** arguments) {
    if (platform::AnswersHelp(count, arguments)) return 0;
    if (count == 1) return RunScreen();
    const std::string_view mode = count == 2 ? arguments[1] : "";
    if (mode == kShellSwitch && platform::OwnsScreen())
        return Fail(kShellFailed, "the shell's desktop has ended");
    if (mode == kShellSwitch || mode == platform::desktop::kNoWindowsSwitch)
        return RunDesktopShell(mode == kShellSwitch);
    return platform::PrintHelp(stderr), kExitUsage;
}
