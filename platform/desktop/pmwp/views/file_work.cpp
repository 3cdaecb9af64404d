// Copying, moving and deleting files beside the shell's windows.
#include "platform/control/last_error.h"
#include "platform/control/text/quoted.h"
#include "platform/desktop/pmwp/classes/workplace.h"
#include "platform/desktop/pmwp/views/views.h"
#include "platform/windows/controls/dialogs/dialog_window.h"
#include "platform/windows/queue.h"
#include "platform/windows/timer.h"

#include <algorithm>
#include <future>
#include <utility>

namespace platform::desktop {

namespace {

// A stack, because messages handled in WaitBeside can start further work before the earlier work
// has ended. Work that ends within `kMoment` never appears here.
std::vector<std::string> running; // what is being done, the latest last
std::vector<FileProgress::Trouble> troubles;

constexpr std::chrono::milliseconds kMoment(300); // what takes no longer needs no window

class ProgressDialog : public DialogWindow {
public:
    ProgressDialog(FileProgress* progress, std::string what) : progress_(*progress), what_(std::move(what)) {}

private:
    enum : uint32_t { kWhat = 10, kHowFar };
    static constexpr uint32_t kLookTimer = 1, kLookPeriod = 100;

    void Init() override {
        Item(kWhat).SetText(what_);
        Show();
        WinStartTimer(Window(), kLookTimer, kLookPeriod);
    }

    void Show() {
        // A `total` of 0 means that `done` counts deleted files. Otherwise both are sizes.
        const std::string done =
            progress_.total
                ? Text(kTextCopiedSoFar, SizeText(progress_.done) + " / " + SizeText(progress_.total))
                : Text(kTextDeletedSoFar, std::to_string(progress_.done));
        Item(kHowFar).SetText(progress_.isCanceled ? Text(kTextCanceling) : done);
        Item(DID_CANCEL).Enable(!progress_.isCanceled);
    }

    // Only asks the work to stop. The dialog stays until the work has returned, and Show disables
    // the button meanwhile.
    void Cancel() override {
        progress_.isCanceled = true;
        Show();
    }

    bool Handle(uint32_t message, MPARAM mp1, MPARAM mp2) override {
        if (message == WM_TIMER) Show();
        return DialogWindow::Handle(message, mp1, mp2);
    }

    FileProgress& progress_;
    const std::string what_;
};

// Handles the shell's messages until the work is done. If the shell is to end, the work is canceled first.
void WaitBeside(const std::future<APIRET>& result, FileProgress* progress, const std::string& what) {
    ProgressDialog dialog(progress, what);
    dialog.Load(0, ShellModule(), kDialogFileWork);
    running.push_back(what);
    EnterInWindowList(dialog.Window());
    WinSetWindowPos(dialog.Window(), HWND_TOP, 0, 0, 0, 0, SWP_ZORDER | SWP_SHOW);
    std::optional<MPARAM> quit;
    // WinGetMsg sleeps until a message comes. The dialog's timer sends one about every 100
    // milliseconds, so the loop soon notices that the work has ended.
    while (result.wait_for(std::chrono::seconds(0)) != std::future_status::ready) {
        TheWorkplace().Commit();
        QMSG message;
        if (WinGetMsg(&message)) {
            WinDispatchMsg(&message);
        } else {
            // The loop goes on after WM_QUIT, because the work still uses `progress`. The message
            // has left the queue by then, so it is posted again below for the outer message loop.
            quit = message.mp1;
            progress->isCanceled = true;
        }
    }
    running.erase(std::ranges::find(running, what));
    if (quit) WinPostQueueMsg(HMQ(WinQueryWindowULong(dialog.Window(), QWL_HMQ)), WM_QUIT, *quit, 0);
}

} // namespace

// Returns whether the work succeeded; otherwise the last error is set. With windows, the work runs
// on a second thread. It borrows `progress` and `work` from this call, which therefore must not
// return before the work has ended.
bool WorkOnFiles(TextId what, const std::string& title, const FileWork& work) {
    FileProgress progress;
    APIRET code = NO_ERROR;
    if (ShellHasWindows()) {
        std::future<APIRET> result = std::async(std::launch::async, [&] { return work(&progress); });
        // Work of 200 milliseconds ends here without a dialog. Work of two seconds gets one after
        // 300.
        if (result.wait_for(kMoment) != std::future_status::ready)
            WaitBeside(result, &progress, Text(what, platform::OneLine(title)));
        code = result.get();
    } else {
        code = work(&progress);
    }
    // Only done after the work has ended, so its thread no longer adds to the list. Troubles are
    // kept even if the work succeeded.
    troubles.insert(troubles.end(), progress.troubles.begin(), progress.troubles.end());
    if (code) SetLastError(progress.isHalfDone ? kWorkHalfDone : code);
    return code == NO_ERROR;
}

// Empties the list, so that each trouble is handed out once.
std::vector<FileProgress::Trouble> TakeTroubles() { return std::exchange(troubles, {}); }
std::string RunningWork() { return running.empty() ? "" : running.back(); }

} // namespace platform::desktop
