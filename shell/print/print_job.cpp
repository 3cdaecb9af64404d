#include "shell/print/print_job.h"

#include "docmodel/docmodel_api.h"
#include "docmodel/pages/page_problem.h"
#include "platform/control/clock.h"
#include "platform/windows/message.h"
#include "platform/windows/queue.h"
#include "platform/windows/session.h"
#include "platform/windows/window.h"
#include "print/fonts/font_manager.h"
#include "shell/dialogs/cancel.h"
#include "shell/dialogs/dialog.h"
#include "shell/frames.h"
#include "shell/language.h"
#include "shell/print/print.h"
#include "support/core_lock.h"
#include "support/files/host_files.h"
#include "support/files/read_mode.h"
#include "viewer/app/app.h"
#include "viewer/base/alerts.h"
#include "viewer/base/quoted.h"
#include "viewer/base/strings.h"
#include "viewer/doc/doc.h"

#include <algorithm>
#include <thread>

namespace shell {

namespace {

constexpr int kProgressTemplate = 1538;
constexpr TextId kTextsOfRefusedNames[] = {kTextFirstRefusedName, kTextSecondRefusedName};

// Shows the progress of a print job. Even if the user cancels, the dialog stays open until the job has ended
// or the program must quit. The print thread only posts messages to it.
class PrintProgressDialog : public ShellDialog {
public:
    PrintProgressDialog(PrintJobShared& job, std::string printer)
        : ShellDialog(kProgressTemplate), job_(job), printer_(std::move(printer)) {}

    void PostPage(int32_t page) {
        if (page_.exchange(page) == 0) WinPostMsg(postTo_, WM_COMMAND, kPageChanged, 0);
    }
    void PostEnd() {
        hasEnded_ = true;
        WinPostMsg(postTo_, WM_COMMAND, kJobEnded, 0);
        // The message above is lost if this dialog was in the window of a browser that has ended. WM_NULL
        // wakes WaitForEnd even then.
        WinPostQueueMsg(queue_, WM_NULL, 0, 0);
    }

    void Init() override {
        postTo_ = Window();
        queue_ = HMQ(WinQueryWindowULong(postTo_, QWL_HMQ));
        Item(kTitle).SetLabel(job_.title);
        Item(kPrinter).SetLabel(printer_);
    }

    void Command(uint32_t id) override {
        if (id == kJobEnded) return ActivateOpener(), Dismiss(DID_OK);
        const int32_t page = page_.exchange(0);
        if (!job_.isCanceled) Item(kStatus).SetLabel(viewer::Format(Text(kTextPrintingPage), {page}));
    }

    void OK() override {}

    void Cancel() override {
        job_.isCanceled = true;
        Item(DID_CANCEL).Enable(false);
        Item(kStatus).SetLabel(Text(kTextCanceling));
    }

private:
    // Returns true for WM_INITDLG, so that the Cancel button does not get the focus. Otherwise an Enter that
    // was typed for another window would cancel the job.
    bool Handle(uint32_t message, MPARAM mp1, MPARAM mp2) override {
        if (message == WM_QUIT && mp1) return WaitForEnd(mp1), true;
        if (message == WM_CLOSE && mp1 && WinIsWindowVisible(WinQueryWindow(Window(), QW_OWNER)))
            return job_.closesWindows = true;
        return ShellDialog::Handle(message, mp1, mp2) || message == WM_INITDLG;
    }

    // If this dialog is active, activates the window that was active before the dialog opened. Does nothing
    // if that window has been minimized since.
    void ActivateOpener() const {
        SWP place;
        if (WinQueryActiveWindow() == Window() && WinQueryWindowPos(opener_, &place) &&
            !(place.fl & SWP_MINIMIZE))
            WinSetActiveWindow(opener_);
    }

    // Waits until the job has ended, so that a shutdown of the desktop waits, too. If a shutdown or an
    // installer posts a WM_QUIT message meanwhile, posts it again at the end. `first` is `mp1` of the WM_QUIT
    // message that began the wait.
    //
    // At a log-out, the desktop waits for only a few seconds. Then its screen is gone, and the windows of
    // this program with it. The job is completed nevertheless, and the program ends without asking the user
    // anything.
    void WaitForEnd(MPARAM first) {
        MPARAM quit = 0;
        bool hasScreenClosed = false;
        WinSetWindowPos(Window(), HWND_TOP, 0, 0, 0, 0, SWP_ZORDER); // shows why the shutdown waits
        while (!hasEnded_) {
            QMSG next = {};
            if (WinGetMsg(&next))
                WinDispatchMsg(&next);
            else if (next.mp1)
                quit = std::max(quit, next.mp1);
            else
                hasScreenClosed = true;
        }
        Command(kJobEnded); // closes the dialog, even if it has not got the message of PostEnd yet
        // WinProcessDlg posts the first WM_QUIT message again, but not if this dialog was destroyed.
        if (!Window()) quit = std::max(quit, first);
        if (quit || hasScreenClosed) WinPostQueueMsg(queue_, WM_QUIT, hasScreenClosed ? 0 : quit, 0);
    }

    enum : uint32_t { kTitle = 102, kPrinter = 104, kStatus = 105, kPageChanged = 1000, kJobEnded };

    PrintJobShared& job_;
    std::string printer_;
    const HWND opener_ = WinQueryActiveWindow();
    // The window to which the print thread posts its messages. Window() changes when the dialog closes, and
    // the thread may still be running then.
    HWND postTo_ = 0;
    HMQ queue_ = 0;
    std::atomic<bool> hasEnded_ = false; // whether the job has ended
    std::atomic<int32_t> page_ = 0;      // the page to show next, or 0
};

bool RunPrintJob(PrintJobShared& job) {
    const bool isPostScript = DevQueryCaps(job.printer, CAPS_TECHNOLOGY) == CAPS_TECH_POSTSCRIPT;
    const auto isCanceled = [](RTWord flag) -> RTBool { return *AddressOf<const std::atomic<bool>>(flag); };
    const RTWaitLimit untilCanceled(isCanceled, WordOf(&job.isCanceled));
    bool isComplete = false;
    if (DevStartDoc(job.printer, job.title.c_str()) > 0) {
        const RTErrorCode error = RTTry([&] {
            const bool hasAll = isPostScript ? PrintPostScriptPages(job) : PrintRasterPages(job);
            RTFileRequireIntact(PDDocGetFile(job.doc));
            isComplete = hasAll;
        });
        if (error) job.error = error;
    }
    WFSetDriverInfo(nullptr, 0);
    if (!isComplete || job.isCanceled) {
        DevAbortDoc(job.printer);
        return false;
    }
    const CoreBreak whileItIsSent;
    return DevEndDoc(job.printer, &job.isCanceled);
}

// Prints a job on the print thread. The thread has a message queue, because plug-ins may show windows when a
// page is printed.
bool RunPrintThread(PrintJobShared& job) {
    const HAB anchor = WinInitialize();
    const HMQ queue = WinCreateMsgQueue();
    WinCancelShutdown(queue, true);
    const AtExit end([=] {
        WinDestroyMsgQueue(queue);
        WinTerminate(anchor);
    });
    const CoreLock inside;
    return RunPrintJob(job);
}

bool RunWithProgress(PrintJobShared& job, const std::string& printerName, HWND owner) {
    PrintProgressDialog dialog(job, printerName);
    if (!DialogLoadModeless(&dialog, owner)) return false;
    job.showPage = [&](int32_t page) { dialog.PostPage(page); };
    bool isDelivered = false;
    std::thread thread([&] {
        isDelivered = RunPrintThread(job);
        dialog.PostEnd();
    });
    // If the result is not DID_OK, the dialog has ended before the job, because the program must quit.
    if (WinProcessDlg(dialog.Window()) != DID_OK) job.isCanceled = true;
    const CoreBreak outside;
    thread.join();
    return isDelivered;
}

// Tells the viewer that the job has ended, and redraws all documents if some have stayed blank meanwhile.
void EndPrinting() {
    UIAppEndPrinting();
    if (!UIAppNeedFullUpdate()) return;
    UIAppSetFullUpdate(false);
    UIAppInvalidateAllDocs();
}

// Shows the messages about a print job. While a message is open, the document may be closed, or replaced by a
// new version of its file.
void ReportProblems(UIDoc* doc, const PrintJobShared& job, bool isDelivered) {
    const auto ifOpen = [doc] { return viewer::IsOpenDoc(doc) ? doc : nullptr; };
    const std::string problem = DevQueryProblem(job.printer);
    if (!problem.empty())
        return PrintAlert(job.makesFile ? kTextFileNotWritten : kTextPrinterUnreachable, FrameOf(ifOpen()),
                          viewer::Quoted(job.title) + ": " + problem);
    if (job.isCanceled) return;
    if (job.error)
        UIDocAlertError(ifOpen(), isDelivered ? kAlertContextPrintingPart : kAlertContextPrinting, job.error);
    if (job.alertText) UIDocAlertNote(ifOpen(), Text(job.alertText).c_str());
    if (job.hasLostEdges && isDelivered) UIDocAlertNote(ifOpen(), Text(kTextCutEdges).c_str());
    if (ifOpen()) UIDocReportPDErrors(doc); // reports what is missing on the paper
}

struct Lack {
    RTErrorCode code;
    char text[80];
};

std::vector<Lack> LacksOf(PDDoc* doc) {
    std::vector<Lack> lacks(size_t(PDDocGetNumErrors(doc)));
    for (int32_t i = 0; Lack & lack : lacks)
        PDDocGetNthError(doc, i++, &lack.code, lack.text, sizeof lack.text);
    return lacks;
}

// Returns the outermost window around `frame`: the window of a browser, or `frame` itself.
HWND OutermostWindow(HWND frame) {
    HWND window = frame;
    while (window && WinQueryWindow(window, QW_PARENT) != HWND_DESKTOP)
        window = WinQueryWindow(window, QW_PARENT);
    return window;
}

// Closes the viewer's windows on the screen, and also `outermost`, which can be the window of a browser.
void CloseWindows(HWND outermost) {
    for (const UILFrame* each : Frames())
        if (WinIsWindowVisible(each->frame)) WinPostMsg(each->frame, WM_CLOSE, 0, 0);
    if (!UILFindFrame(outermost)) WinPostMsg(outermost, WM_CLOSE, 0, 0);
}

bool messagesAreOpen = false;

// Shows the messages about a print job, and makes a shutdown wait until the user has read them. A shutdown
// that begins meanwhile closes the open message, so all messages are shown again.
void ReportProblemsBeforeShutdown(UIDoc* doc, const PrintJobShared& job, bool isDelivered, HMQ queue) {
    const auto takeShutdown = [&] { return queue ? TakeShutdown() : 0; };
    const auto report = [&] { ReportProblems(doc, job, isDelivered); };
    messagesAreOpen = true;
    const AtExit end([] { messagesAreOpen = false; });
    MPARAM quit = takeShutdown();
    const std::vector<Lack> lacks = LacksOf(job.doc);
    for (report(); const MPARAM next = takeShutdown(); report()) {
        quit = std::max(quit, next);
        PDDocClearErrors(job.doc);
        for (const Lack& lack : lacks) PDDocAddError(job.doc, lack.code, lack.text);
    }
    if (quit) WinPostQueueMsg(queue, WM_QUIT, quit, 0);
}

} // namespace

bool PrintIsUnfinished() { return UIAppIsPrinting() || messagesAreOpen; }

MPARAM TakeShutdown() {
    MPARAM taken = 0;
    for (QMSG quit; WinPeekMsg(&quit, 0, WM_QUIT, WM_QUIT, PM_NOREMOVE) && quit.mp1;) {
        WinPeekMsg(&quit, 0, WM_QUIT, WM_QUIT, PM_REMOVE);
        taken = std::max(taken, quit.mp1);
    }
    return taken;
}

bool PrintJobShared::BeginPage(int32_t page) {
    showPage(page);
    { const CoreBreak forTheMainThread; }
    RTFileRequireIntact(PDDocGetFile(doc));
    if (RTFileGetStatus(PDDocGetFile(doc)) & kStatusAborted) isCanceled = true;
    return !isCanceled;
}

bool PrintJobShared::Continues() {
    constexpr int64_t kPeriod = 20;
    if (const int64_t now = int64_t(platform::Milliseconds()); now - lastBreak >= kPeriod) {
        { const CoreBreak forTheMainThread; }
        lastBreak = int64_t(platform::Milliseconds());
        if (WIN_EscapeAndClickCancelProc(0)) isCanceled = true;
    }
    return !isCanceled;
}

void PrintJobShared::CheckPage(PDPage* page) {
    if (const RTErrorCode reason = PDPageGetReadError(page)) {
        error = reason;
        return;
    }
    // A page that exceeds the paper by less than this, such as A4 on Letter paper, usually loses only blank
    // margins. A message about each such document would be a nuisance.
    constexpr double kMargins = 54; // points
    constexpr double kPointsPerMillimeter = 72 / 25.4;
    JobProperties properties;
    DevQueryJobProperties(printer, &properties);
    if (hasLostEdges || !state.isFromDialog || state.shrinkToFit || properties.scaling != 100) return;
    const auto forms = DevQueryHardcopyCaps(printer);
    const auto paper = std::ranges::find_if(forms, &HCINFO::isCurrent);
    if (paper == forms.end()) return;
    Fixed width, height;
    PDPageGetSize(page, &width, &height);
    const auto isTooLong = [](Fixed points, int32_t millimeters) {
        return FixedToDouble(points) > millimeters * kPointsPerMillimeter + kMargins;
    };
    hasLostEdges = isTooLong(std::min(width, height), std::min(paper->width, paper->height)) ||
                   isTooLong(std::max(width, height), std::max(paper->width, paper->height));
}

bool PrintDocument(UIDoc* doc, PrintState& state) {
    const PrintQueueInfo& queue = state.Queue();
    const bool isRefused =
        std::ranges::any_of(kTextsOfRefusedNames, [&](TextId text) { return queue.name == Text(text); });
    const RTPathPtr path(RTPathFromPlatformPath(state.outputPath.c_str()));
    if (state.toFile && RTFileIsSame(PDDocGetFile(UIDocGetPDDoc(doc)), path.get(), nullptr)) {
        PrintAlert(kTextOwnFile, FrameOf(doc));
        return false;
    }
    const HDC printer = isRefused ? 0 : OpenPrinterDC(state);
    if (!printer) {
        PrintAlert(isRefused ? kTextRefusedPrinter : kTextPrinterUnreachable, FrameOf(doc));
        return false;
    }
    const HPS space =
        GpiCreatePS(printer, DevQueryCaps(printer, CAPS_WIDTH), DevQueryCaps(printer, CAPS_HEIGHT));
    const AtExit close([=] {
        GpiDestroyPS(space);
        DevCloseDC(printer);
    });

    const HMQ messages = HMQ(WinQueryWindowULong(FrameOf(doc), QWL_HMQ));
    const HWND outermost = OutermostWindow(FrameOf(doc));

    // Keeps the document in memory, because the user may close its window while the job is running.
    PDDocAcquire(UIDocGetPDDoc(doc));
    const PDDocPtr held(UIDocGetPDDoc(doc));
    for (int32_t* page : {&state.firstPage, &state.lastPage})
        *page = std::clamp(*page, 1, std::max(1, PDDocGetNumPages(held.get())));
    char title[256];
    UIDocGetTitle(doc, title, sizeof title);
    PDDocReportAgain(held.get());
    PrintJobShared job = {state, held.get(), title, printer, space};
    job.makesFile = state.toFile || MakesFiles(queue);

    bool isDelivered;
    {
        UIAppBeginPrinting();
        const AtExit end(EndPrinting);
        isDelivered =
            RunWithProgress(job, state.toFile ? state.outputPath : NameForUser(queue), FrameOf(doc));
    }
    ReportProblemsBeforeShutdown(doc, job, isDelivered, messages);
    if (job.closesWindows) CloseWindows(outermost);
    return isDelivered;
}

} // namespace shell
