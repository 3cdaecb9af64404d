// Starts and ends the shell, runs its idle timer, and opens or prints the file of a command line.
#include "shell/entry.h"

#include "docmodel/docmodel_api.h"
#include "platform/control/files/files.h"
#include "platform/control/files/remote_drives.h"
#include "platform/control/text/code_page.h"
#include "platform/windows/screen.h"
#include "platform/windows/timer.h"
#include "platform/windows/waiting_input.h"
#include "shell/clipboard/servers.h"
#include "shell/command_line.h"
#include "shell/dialogs/servers.h"
#include "shell/dialogs/splash.h"
#include "shell/dialogs/system_text.h"
#include "shell/frames.h"
#include "shell/language.h"
#include "shell/preferences_file.h"
#include "shell/print/print.h"
#include "shell/servers/events.h"
#include "shell/servers/file_in_message.h"
#include "shell/servers/menus.h"
#include "shell/servers/servers.h"
#include "support/core_lock.h"
#include "support/files/host_files.h"
#include "support/files/read_mode.h"
#include "support/memory.h"
#include "support/util.h"
#include "viewer/app/app.h"
#include "viewer/app/startup.h"
#include "viewer/base/drawing_slice.h"
#include "viewer/base/preferences.h"
#include "viewer/base/scopes.h"
#include "viewer/base/strings.h"
#include "viewer/commands/commands.h"
#include "viewer/doc/doc.h"
#include "viewer/doc/printing.h"
#include "viewer/page/page_view.h"
#include "viewer/view/view.h"
#include "viewer/view/window.h"

#include <algorithm>
#include <atomic>
#include <memory>

namespace shell {

namespace {

constexpr int kExitCannotStart = 8;
constexpr int kProcessCodePage = 850;
constexpr int32_t kPageCacheBytes = 32 << 20;          // one page takes 14 MB at twice the usual resolution
constexpr uint32_t kIdleTimer = 100, kIdlePeriod = 50; // kIdlePeriod is in milliseconds
constexpr char kTimerWindowClass[] = "UIL_TimerWnd";
constexpr uint32_t kMessageFilesChanged = WM_USER;

bool started = false;
std::atomic<HWND> timerWindow = 0; // also read by the thread that watches files

bool idling = false;
uint32_t timerDue = kNeverDue;

// Sets the idle timer for the time `due`, in ticks. If `due` is kNeverDue, stops the timer, so that an idle
// viewer uses no processor time.
void StartIdleTimer(uint32_t due) {
    constexpr uint32_t kAtOnce = 1, kTick = 16; // milliseconds
    timerDue = due;
    if (due == kNeverDue) {
        WinStopTimer(timerWindow, kIdleTimer);
        return;
    }
    const uint32_t now = RTTicks(), ticks = due > now ? due - now : 0;
    const uint32_t soon = ticks == 0 ? kAtOnce : kTick;
    WinStartTimer(timerWindow, kIdleTimer,
                  UIViewIdleListIsEmpty() ? std::max(kIdlePeriod, ticks * kTick) : soon);
}

// Does the viewer's idle work when the timer fires. The timer is stopped meanwhile. Otherwise the work could
// start a second time inside itself, because it handles messages.
MRESULT TimerWindowProc(HWND window, uint32_t message, MPARAM mp1, MPARAM mp2) {
    if (message == WM_TIMER && mp1 == kIdleTimer) {
        WinStopTimer(window, kIdleTimer);
        {
            const viewer::ScopedValue running(idling, true);
            StartIdleTimer(uint32_t(AnswerSafely(UIAppIdle)));
        }
        UIPageViewReportProblems();
    }
    if (message == kMessageFilesChanged) UIAppLookForChanges();
    return WinDefWindowProc(window, message, mp1, mp2);
}

void RegisterWindowClasses() {
    const std::pair<const char*, PFNWP> classes[] = {
        {"UIL_MDIChild", WinDefWindowProc},           {kTimerWindowClass, TimerWindowProc},
        {kViewWindowClass, ViewWindowProc},           {kClientWindowClass, ClientWindowProc},
        {kScrollBarWindowClass, ScrollBarWindowProc}, {kTextEditWindowClass, TextEditWindowProc}};
    for (const auto& [name, procedure] : classes) WinRegisterClass(name, procedure, 0, 1);
}

void ServerReplaceProc() {
    for (auto add : {RegisterMenubarServer, RegisterToolBarServer, RegisterDialogServer, RegisterCanvasServer,
                     RegisterViewServer, RegisterDocServers, RegisterAppServer, RegisterRegionServer,
                     RegisterWindowServers, RegisterTextEdit, RegisterTextCopyServers,
                     RegisterGraphicsCopyServer, RegisterCryptServer, RegisterPageViewServer,
                     RegisterScrollBar, RegisterMenubarView, RegisterClientArea, RegisterEmptyViews})
        add();
    NoteOpenedFiles();
}

void UILProgressToSplash(const char* text) { SetSplashProgress(text); }

bool SplashIsWanted() {
    return PrfQueryProfileInt(HINI_USERPROFILE, "PM_ControlPanel", "LogoDisplayTime", 1) != 0 &&
           UILPrefGetInt("DisplayAboutDialog", 1) != 0;
}

[[noreturn]] void GiveUp() {
    platform::HasScreen(); // waits for the host's window, which may still be opening
    std::exit(kExitCannotStart);
}

bool opensToPrint = false; // whether a file is being opened for printing
MPARAM waitingQuit = 0;    // `mp1` of a WM_QUIT that must wait until the file has been printed, or 0

// Makes a shutdown of the desktop, or an installer, wait until the file has been printed. Returns whether one
// of them has asked the program to quit.
bool MakeShutdownWait() {
    const MPARAM quit = TakeShutdown();
    waitingQuit = std::max(waitingQuit, quit);
    return quit != 0;
}

bool IsCanceled() {
    if (opensToPrint && platform::EndIsWaiting()) MakeShutdownWait();
    return platform::CancelIsWaiting();
}

void Start(const CommandLine& command) {
    if (!LoadLanguage()) GiveUp();
    RegisterWindowClasses();
    LoadSettings();
    platform::SetCodePage(kProcessCodePage);
    InitSystemText();

    RTEnterCore();
    WinSetWaitProcedures(RTSuspendCore, RTResumeCore);
    // Lets the user cancel a wait for data from a slow server.
    static const RTWaitLimit untilCanceled(
        [](RTWord) -> RTBool { return IsCanceled() || (RTFileGivesWay() && viewer::InputIsWaiting()); }, 0);
    RegisterAppServer();
    RegisterSystemServer();
    RegisterAlertServer();
    if (!command.noSplash && SplashIsWanted()) OpenSplash();
    started = UIAppInit(nullptr, UILImageCacheBytes(), kPageCacheBytes, UILProgressToSplash, 0,
                        ServerReplaceProc, nullptr);
    CloseSplash();
    if (!started) GiveUp();

    AdoptSystemColors();
    UIAppSetPreference(kPrefNoHalftones, TheSettings().noHalftones);
    timerWindow =
        WinCreateWindow(HWND_OBJECT, kTimerWindowClass, "", 0, 0, 0, 0, 0, HWND_OBJECT, HWND_TOP, 1);
    StartIdleTimer(RTTicks());
    RTSetFileChangeProc([] { WinPostMsg(timerWindow, kMessageFilesChanged, 0, 0); });
    // An installer finds a running viewer by this window, and asks it to quit.
    WinCreateWindow(HWND_OBJECT, kViewWindowClass, "", 0, 0, 0, 0, 0, timerWindow, HWND_TOP, 0);
}

// Prints all pages of the document. Returns whether the complete job has reached the print queue. Always
// closes the hidden frame of the document.
bool UILPrintAndClose(UIDoc* document, const std::string& printer) {
    const HWND frame = CurrentFrameWindow();
    bool printed = false;
    RTIgnoreErrors([&] {
        UILPrintRecord request;
        viewer::CopyText(printer, request.printer, sizeof request.printer);
        const UIDocPrintParams params = {.firstPage = 0,
                                         .lastPage = PDDocGetNumPages(UIDocGetPDDoc(document)) - 1,
                                         .psLevel = viewer::PrefNumber(kPrefPSLevel),
                                         .platformRecord = &request,
                                         .print = true};
        printed = UIDocPrintPagesWithParams(document, &params);
    });
    if (const UILFrame* record = UILFindFrame(frame); record && record->hidden) WinDestroyWindow(frame);
    return printed;
}

// Opens the file for printing. If this fails, the user gets a message. But a shutdown of the desktop can
// close the message before the user has read it. In this case, the shutdown must wait, and the file is opened
// again, so that the message appears again.
UIDoc* OpenToPrint(const std::string& file) {
    const viewer::ScopedValue opening(opensToPrint, true);
    for (;;) {
        auto* document = AddressOf<UIDoc>(UILOpenFromCommandLine(file.c_str(), true));
        if (document || !MakeShutdownWait()) return document;
        QMSG quit; // posted by the last frame when it closed
        WinPeekMsg(&quit, 0, WM_QUIT, WM_QUIT, PM_REMOVE);
    }
}

// Prints the file of `command`. If a shutdown or an installer has posted a WM_QUIT message, removes it from
// the queue and posts it again at the end. Otherwise, this message would close every message box about the
// file.
bool PrintFile(const CommandLine& command) {
    MakeShutdownWait();
    UIDoc* document = OpenToPrint(command.file);
    const bool isPrinted = document && UILPrintAndClose(document, command.printer);
    if (const MPARAM quit = std::exchange(waitingQuit, 0))
        WinPostQueueMsg(HMQ(WinQueryWindowULong(timerWindow, QWL_HMQ)), WM_QUIT, quit, 0);
    return isPrinted;
}

void ShowCurrentFrame(const CommandLine& command) {
    if (command.noWindow || !UILCurrentFrame()) return;
    UIWindowShow(UILCurrentFrame());
    UIWindowBringToFront(UILCurrentFrame());
}

bool IsAccessible(const CommandLine& command) {
    const auto access = command.testUpdate ? platform::Access::Write : platform::Access::Read;
    const auto isOpened = std::make_shared<std::atomic<bool>>(false);
    const auto ask = [=, path = command.file] {
        platform::FileHandle file = 0;
        *isOpened = platform::OpenFile(path, access, &file) == 0;
        if (*isOpened) platform::CloseFile(file);
    };
    platform::AskDrive(command.file, ask, platform::Patience::Seconds);
    return *isOpened;
}

// Opens the file of `command`. Returns false if the file can be accessed, but did not open as a document. If
// the file cannot be accessed, shows an empty frame and returns true, so that the user can choose another
// one.
bool OpenFile(const CommandLine& command) {
    if (UILOpenFromCommandLine(command.file.c_str(), false)) return true;
    if (IsAccessible(command)) return false;
    ShowCurrentFrame(command);
    return true;
}

bool OpenNothing(const CommandLine& command) {
    if (!UILOpenFromCommandLine(nullptr, false)) return false;
    ShowCurrentFrame(command);
    if (viewer::PrefFlag(kPrefOpenDialogAtStart) && !command.noOpenDialog) OpenExecuteProc(0);
    return true;
}

} // namespace

void ScheduleIdle(uint32_t due) {
    if (timerWindow && !idling && (due < timerDue || !UIViewIdleListIsEmpty())) StartIdleTimer(due);
}

void StartViewer(const CommandLine& command) {
    if (!started) Start(command);
}

bool RunCommandLine(const CommandLine& command) {
    StartViewer(command);
    return AnswerSafely([&] {
        if (UIAppIsPrinting()) Raise(kErrorWhilePrinting);
        if (command.file.empty()) return OpenNothing(command);
        return command.print ? PrintFile(command) : OpenFile(command);
    });
}

} // namespace shell

using namespace shell;

int32_t UILInit(const char* arguments) {
    return RunCommandLine(ParseCommandLine(arguments ? arguments : ""));
}

int32_t UILHandleMessage(const QMSG* message) {
    return message->msg == WM_COMMAND && ExecuteCommand(LowWord(message->mp1));
}

UIDoc* UILOpenInWindow(const char* path, HWND* window) {
    UIDocOpenParams params = {.useServerType = true, .serverType = "default"};
    if (*window) {
        params.useFrame = true;
        params.frame = Downwards(RectOf(*window), WindowHeight(*window));
        params.serverCreationData = *window;
    }
    UIDoc* document = nullptr;
    AnswerSafely([&] {
        document = UIDocOpenFromFileWithParams(RTPathPtr(RTPathFromPlatformPath(path)).get(), nullptr,
                                               nullptr, &params);
        return 0;
    });
    if (document && UIDocGetUIWindow(document)) *window = WindowOf(UIDocGetUIWindow(document));
    if (*window) WinSetFocus(*window);
    return document;
}

void UILShutdown() {
    if (!started) return;
    WinDestroyWindow(timerWindow.exchange(0));
    CloseModelessDialogs();
    while (UILCountFrames()) WinDestroyWindow(Frames().front()->frame);
    UIAppShutdown();
    started = false;
    RTLeaveCore();
}

int32_t UILImageCacheBytes() {
    constexpr uint32_t kKilobyte = 1024;
    constexpr uint32_t kLeast = 768 * kKilobyte, kModest = 1536 * kKilobyte, kReserve = 640 * kKilobyte,
                       kMost = 4096 * kKilobyte;
    const uint32_t available = RTMemAvail();
    // This size is enough for two scanned pages. Without a cache, images would be decoded again at each step
    // of scrolling.
    constexpr uint32_t kUsual = 64 * 1024 * kKilobyte;
    constexpr int32_t kNotSet = -1;
    const int32_t wish = UILPrefGetInt("EnableImageCache", kNotSet);
    if (wish == kNotSet) return int32_t(std::min(available / 8, kUsual));
    if (wish != 1 || available < kLeast) return 0;
    const uint32_t modest = std::min(available, kModest);
    return int32_t(std::min(modest - kReserve + (available - modest) / 4, kMost));
}
