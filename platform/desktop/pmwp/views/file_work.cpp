// Copying, moving and deleting files beside the shell's windows.
#include "platform/control/last_error.h"
#include "platform/desktop/pmwp/classes/workplace.h"
#include "platform/desktop/pmwp/views/views.h"
#include "platform/windows/controls/dialogs/dialog.h"
#include "platform/windows/queue.h"
#include "platform/windows/timer.h"

#include <future>

namespace platform::desktop {

namespace {

enum : uint32_t { kWhat = 10, kHowFar };
constexpr uint32_t kLookTimer = 1, kLookPeriod = 100;
constexpr std::chrono::milliseconds kMoment(300); // what takes no longer needs no window

void ShowProgress(HWND dialog, const FileProgress& progress) {
    const std::string done =
        progress.total ? Text(kTextCopiedSoFar, SizeText(progress.done) + " / " + SizeText(progress.total))
                       : Text(kTextDeletedSoFar, std::to_string(progress.done));
    WinSetDlgItemText(dialog, kHowFar, (progress.isCanceled ? Text(kTextCanceling) : done).c_str());
    WinEnableControl(dialog, DID_CANCEL, !progress.isCanceled);
}

MRESULT ProgressProcedure(HWND dialog, uint32_t message, MPARAM mp1, MPARAM mp2) {
    auto* progress = static_cast<FileProgress*>(WinQueryWindowPtr(dialog, QWL_USER));
    if ((message == WM_COMMAND && LowWord(mp1) == DID_CANCEL) || message == WM_CLOSE)
        progress->isCanceled = true;
    else if (message != WM_TIMER || mp1 != kLookTimer)
        return WinDefDlgProc(dialog, message, mp1, mp2);
    ShowProgress(dialog, *progress);
    return 0;
}

// Handles the shell's messages until the work is done. If the shell is to end, the work is canceled first.
void WaitBeside(const std::future<APIRET>& result, FileProgress* progress, const std::string& what) {
    const HWND dialog =
        WinLoadDlg(HWND_DESKTOP, 0, ProgressProcedure, ShellModule(), kDialogFileWork, nullptr);
    WinSetWindowPtr(dialog, QWL_USER, progress);
    WinSetDlgItemText(dialog, kWhat, what.c_str());
    ShowProgress(dialog, *progress);
    EnterInWindowList(dialog);
    WinStartTimer(dialog, kLookTimer, kLookPeriod);
    WinSetWindowPos(dialog, HWND_TOP, 0, 0, 0, 0, SWP_ZORDER | SWP_SHOW);
    std::optional<MPARAM> quit;
    while (result.wait_for(std::chrono::seconds(0)) != std::future_status::ready) {
        TheWorkplace().Commit();
        QMSG message;
        if (WinGetMsg(&message)) {
            WinDispatchMsg(&message);
        } else {
            quit = message.mp1;
            progress->isCanceled = true;
        }
    }
    if (quit) WinPostQueueMsg(HMQ(WinQueryWindowULong(dialog, QWL_HMQ)), WM_QUIT, *quit, 0);
    WinDestroyWindow(dialog);
}

} // namespace

bool WorkOnFiles(TextId what, const std::string& title, const FileWork& work) {
    FileProgress progress;
    APIRET code = NO_ERROR;
    if (ShellHasWindows()) {
        std::future<APIRET> result = std::async(std::launch::async, [&] { return work(&progress); });
        if (result.wait_for(kMoment) != std::future_status::ready)
            WaitBeside(result, &progress, Text(what, OneLine(title)));
        code = result.get();
    } else {
        code = work(&progress);
    }
    if (code) SetLastError(progress.isHalfDone ? kWorkHalfDone : code);
    return code == NO_ERROR;
}

} // namespace platform::desktop
