// Shows the progress of an operation in a dialog or, if the user prefers that, in the active document's
// window.
#include "plugins/web/urlplug/progress.h"

#include "objects/progress.h"
#include "platform/windows/controls/static.h"
#include "platform/windows/paint.h"
#include "plugins/web/support/dialog.h"
#include "plugins/web/support/resources.h"
#include "plugins/web/support/windows.h"
#include "plugins/web/urlplug/netjump.h"
#include "plugins/web/urlplug/settings.h"
#include "plugins/web/urlplug/texts.h"
#include "plugins/web/urlplug/wait_cursor.h"
#include "viewer/app/app.h"

#include <algorithm>

namespace urlplug {

// Shows one operation at a time, kept in the global record `operation`. NetJumpBeginProgress
// chooses between a ProgressDialog and the progress monitor of the active document, and later
// calls go to whichever was chosen. The user's answer about canceling is stored in the record. It
// outlives NetJumpEndProgress, so that a caller can still read it when the display is gone.
class ProgressDialog : public PlugSupDialog {
public:
    explicit ProgressDialog(const char* text) : PlugSupDialog(kTemplate) {
        if (!LoadModeless(WinQueryActiveWindow())) return;
        // The bar is a child of the track, so its position counts from the track's corner. It has
        // no size until Set gives it one.
        bar_ = WinCreateWindow(Item(kTrack).Window(), WC_STATIC, "", WS_VISIBLE | SS_TEXT, 0, 0, 0, 0, 0,
                               HWND_TOP, 0);
        Paint(Item(kTrack).Window(), SYSCLR_LINE);
        Paint(bar_, SYSCLR_FOCUS);
        Set(text, 0, 0, 100);
        WinSetWindowPos(Window(), HWND_TOP, 0, 0, 0, 0, SWP_SHOW | SWP_ZORDER | SWP_ACTIVATE);
        WinUpdateWindow(Window());
    }

    void Set(const char* text, int32_t start, int32_t current, int32_t end) {
        RECTL track;
        if (canceled_ || !WinQueryWindowRect(Item(kTrack).Window(), &track)) return;
        if (text) Item(kText).SetText(text);
        // Converts a value to pixels along the track. With a track 200 pixels wide and an `end` of
        // 50, 25 becomes 100. The product is made in 64 bits so that it can't overflow, and an
        // `end` of 0 gives 0 instead of a division by zero.
        const auto place = [&](int32_t value) {
            return end > 0 ? int32_t(int64_t(std::clamp(value, 0, end)) * track.xRight / end) : 0;
        };
        WinSetWindowPos(bar_, 0, place(start), 0, std::max(place(current) - place(start), 0), track.yTop,
                        SWP_MOVE | SWP_SIZE);
    }

    bool Canceled() {
        if (Window()) PlugSupDispatchMessages(Window());
        return canceled_;
    }

private:
    enum { kTemplate = 1005, kTrack = 1007, kText = 1192 };

    static void Paint(HWND window, int32_t color) {
        WinSetPresParam(window, PP_BACKGROUNDCOLORINDEX, &color, sizeof color);
    }

    void Cancel() override {
        // The text must be set first, because Set does nothing once `canceled_` is true. For the
        // same reason, later updates can't replace this text.
        Set(PlugSupLoadString(kTextCanceling).c_str(), 0, 0, 100);
        canceled_ = true;
    }

    HWND bar_ = 0;
    bool canceled_ = false;
};

} // namespace urlplug

using namespace urlplug;

struct NetJumpProgress {
    bool active = false;
    bool canceled = false; // stays set until the next operation begins or a URL is opened
    std::shared_ptr<ProgressDialog> dialog;

    // The fields from here on are used if a document's window shows the progress.
    UIDoc* doc = nullptr;
    const RTProgressMonitor* monitor = nullptr;
    UICancelProc cancelProc = nullptr;
    RTWord monitorData = 0, cancelData = 0;
    std::optional<WaitCursor> cursor;
};

namespace {

NetJumpProgress operation;

// Every operation has the same address, so a pointer kept from an ended operation is accepted
// again as soon as a new one is active.
bool IsActive(const NetJumpProgress* progress) { return progress == &operation && operation.active; }

} // namespace

NetJumpProgress* NetJumpBeginProgress(const char* text, RTWord, RTWord) {
    // Calls are not counted. Whoever ends the shared operation first ends it for the other caller,
    // too.
    if (operation.active) return &operation;
    operation.canceled = false;
    operation.doc = settings.progressDialog ? nullptr : UIAppGetActiveDoc();
    if (operation.doc) {
        operation.monitor = UIAppGetDocProgressMonitor(&operation.monitorData);
        operation.cancelProc = UIAppGetCancelProc(&operation.cancelData);
        if (operation.monitor && RT_HAS(operation.monitor, beginOperation))
            operation.monitor->beginOperation(operation.monitorData);
        operation.cursor.emplace();
    } else {
        operation.dialog = std::make_shared<ProgressDialog>(text);
    }
    operation.active = true;
    return &operation;
}

RTBool NetJumpUpdateProgress(NetJumpProgress* progress, const char* text, int32_t start, int32_t current,
                             int32_t end, int32_t done) {
    if (!IsActive(progress)) return false;
    if (operation.dialog) {
        operation.dialog->Set(text, start, current, end);
        return NetJumpCheckCancel(progress);
    }
    if (end != 0) {
        const RTProgressMonitor* monitor = operation.monitor;
        if (monitor && RT_HAS(monitor, setDuration)) monitor->setDuration(end, operation.monitorData);
        if (monitor && RT_HAS(monitor, setCurrValue))
            monitor->setCurrValue(current - start, operation.monitorData);
        NetJumpCheckCancel(progress);
    }
    if (done) NetJumpEndProgress(progress);
    return operation.canceled;
}

RTBool NetJumpCheckCancel(NetJumpProgress* progress) {
    // Without an active operation, this returns the last answer. OpenInBrowser passes null to get
    // it, and reports no error if the user has canceled.
    if (!IsActive(progress) || operation.canceled) return operation.canceled;
    // This copy of the pointer keeps the dialog alive. The dialog's function Canceled handles messages, and
    // one of them may end the operation, which deletes the dialog.
    if (const auto dialog = operation.dialog)
        operation.canceled = dialog->Canceled();
    else if (operation.cancelProc)
        operation.canceled = operation.cancelProc(operation.cancelData);
    return operation.canceled;
}

void NetJumpEndProgress(NetJumpProgress* progress) {
    if (!IsActive(progress)) return;
    // Cleared first, so that a nested call made while the display is taken down returns at once.
    operation.active = false;
    operation.dialog.reset();
    if (operation.monitor && RT_HAS(operation.monitor, endOperation))
        operation.monitor->endOperation(operation.monitorData);
    operation.cursor.reset();
    ProgressForgetsDoc(operation.doc);
}

void urlplug::ProgressForgetsDoc(UIDoc* doc) {
    // NetJumpEndProgress passes the operation's own document, so this always matches there. If the
    // document closes earlier, the operation stays active without a display, and its monitor and
    // cancel procedure are not called again.
    if (doc != operation.doc) return;
    operation.doc = nullptr;
    operation.monitor = nullptr;
    operation.cancelProc = nullptr;
}

void urlplug::StopProgress() { NetJumpEndProgress(&operation); }

void urlplug::ForgetEarlierCancel() {
    // An operation that is still running keeps its cancel.
    if (!operation.active) operation.canceled = false;
}
