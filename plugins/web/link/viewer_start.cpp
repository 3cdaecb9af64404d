/*
 * Finds the window of a running viewer, or starts the viewer and waits until its window appears.
 * The wait looks for the window every few milliseconds and serves the link in between. It ends
 * early if the started process is gone, and gives up after two minutes.
 */
#include "plugins/web/link/viewer_start.h"

#include "platform/control/clock.h"
#include "platform/desktop/objects.h"
#include "platform/windows/session.h"
#include "platform/windows/window.h"

#include <csignal>
#include <cstdio>
#include <unistd.h>

namespace {

constexpr int64_t kPatience = 120;    // seconds
constexpr uint32_t kBetweenLooks = 5; // milliseconds
constexpr size_t kLongestPath = 260;

// Returns the link window of a running viewer, or 0. Prefers the viewer that has started this browser,
// because that viewer may be keeping form data for the document.
HWND FindViewer() {
    HWND found = 0;
    for (HWND window : platform::ChildWindows(HWND_OBJECT)) {
        char name[257] = "";
        WinQueryClassName(window, name, sizeof name);
        if (std::string_view(name) != kEWHTransportClass) continue;
        // Reset for each window, so that a failed query can't leave the process of the window
        // before.
        PID process = 0;
        WinQueryWindowProcess(window, &process, nullptr);
        // The first match stays unless a later one belongs to the parent process.
        if (!found || process == PID(getppid())) found = window;
    }
    return found;
}

// Starts the viewer and returns its process, or 0 if that fails.
PID StartViewer() {
    HOBJECT program = WinQueryObject("<VELLIXA_QUILLBOX_EXE>");
    if (!program) program = WinQueryObject("<VELLIXA_PERUSA_EXE>");
    char path[kLongestPath + 1] = "", failed[kLongestPath] = "";
    if (!program || !WinQueryObjectPath(program, path, sizeof path)) {
        std::printf("Unable to locate Vellixa \n");
        return 0;
    }
    std::printf(" Vellixa path %s \n", path);
    RESULTCODES result;
    const APIRET code = DosExecPgm(failed, sizeof failed, EXEC_ASYNC,
                                   platform::ArgumentBlock(path, "/h /o ").c_str(), nullptr, &result, path);
    if (code) std::printf("DosExecPgm(%s) error: return code = %u LoadErr %s \n", path, code, failed);
    // For a program started with EXEC_ASYNC, codeTerminate holds the process ID.
    return code ? 0 : result.codeTerminate;
}

// Signal 0 delivers nothing and only tests whether the process can be signalled.
bool HasEnded(PID process) { return kill(pid_t(process), 0) != 0; }

} // namespace

int32_t ewh::FindOrStartViewer(EWHLink* link, HWND* viewer) {
    if ((*viewer = FindViewer())) return 0;
    const PID started = StartViewer();
    if (!started) return kEWHErrorNoViewer;
    const uint64_t start = platform::Milliseconds();
    // The window is looked for before the checks below, so a viewer that is ready counts even when
    // the time is up. On failure `*viewer` is 0.
    for (int64_t told = 0; !(*viewer = FindViewer());) {
        const auto waited = int64_t((platform::Milliseconds() - start) / 1000);
        if (HasEnded(started)) return kEWHErrorNoViewer;
        if (waited >= kPatience) return kEWHErrorNoHandler;
        // Prints at most once a second, since `told` is updated within the call: after 1 second it
        // shows 119.
        if (waited > told)
            std::printf(" Waiting for Vellixa ... time remaining %d sec \n",
                        int(kPatience - (told = waited)));
        platform::Wait(kBetweenLooks);
        EWHPumpMessages(link);
    }
    return 0;
}
