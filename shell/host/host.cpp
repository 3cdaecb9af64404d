// VIEWER: the module to which the launcher passes the command line.
//
// Blanks separate the arguments, except in quotes. Two consecutive quotes in an argument in quotes stand for
// one. An argument is a switch of the shell (shell/command_line.h), a printer's name between two bytes 0xFF,
// "--open" for the Open dialog, "--", which is ignored, or the name of a file. A file name is either a drive
// path or a path of the host in the host's encoding.
#include "platform/control/clock.h"
#include "platform/control/files/drives.h"
#include "platform/control/files/host_names.h"
#include "platform/control/files/shown_names.h"
#include "platform/control/processes/processes.h"
#include "platform/control/text/code_page.h"
#include "platform/control/text/utf8.h"
#include "platform/windows/controls/frames/frame.h"
#include "platform/windows/screen.h"
#include "platform/windows/session.h"
#include "platform/windows/timer.h"
#include "shell/command_line.h"
#include "shell/entry.h"
#include "shell/frames.h"
#include "support/util.h"
#include "viewer/app/app.h"
#include "viewer/menus/menus.h"
#include "viewer/view/window.h"

#include <algorithm>
#include <cctype>
#include <optional>
#include <strings.h>
#include <vector>

namespace {

constexpr int kExitNoDisplay = 1, kExitNotDone = 3; // no file could be opened, or one could not be printed

struct Request {
    shell::CommandLine command;     // applies to each of the files
    std::vector<std::string> files; // drive paths
    bool openDialog = false;
};

std::vector<std::string> Split(std::string_view text) {
    std::vector<std::string> arguments(1);
    bool quoted = false, printer = false;
    for (size_t i = 0; i < text.size(); i++) {
        const bool isMark = text[i] == shell::kPrinterMark && !quoted;
        if (quoted && text.substr(i).starts_with("\"\""))
            arguments.back() += text[i++];
        else if (text[i] == '"' && !printer)
            quoted = !quoted;
        else if (text[i] == ' ' && !quoted && !printer)
            arguments.emplace_back();
        else if (isMark && arguments.back() == "/p") // the printer's name follows /p directly
            arguments.emplace_back(1, text[i]), printer = true;
        else {
            if (isMark && (printer || arguments.back().empty())) printer = !printer;
            arguments.back() += text[i];
        }
    }
    std::erase(arguments, "");
    return arguments;
}

bool IsUtf8(const std::string& text) {
    return platform::Utf8ToUnicode(text).find(U'\uFFFD') == std::u32string::npos;
}

// Converts a drive path from UTF-8 to the code page. Each name that the code page cannot express is replaced
// by its alias. A `path` that is not valid UTF-8 is already in the code page.
std::string InCodePage(const std::string& path) {
    bool exact = false;
    const std::string converted = platform::FromUtf8(path, &exact);
    if (exact) return converted;
    return IsUtf8(path) ? platform::PathTypedAs(platform::Spelled(platform::TextShownAs(path))) : path;
}

std::string AsDrivePath(const std::string& name) {
    const bool onDrive = name.size() > 2 && std::isalpha(uint8_t(name[0])) && name[1] == ':' &&
                         (name[2] == '\\' || name[2] == '/');
    if (!onDrive && !name.starts_with("\\\\")) return platform::PathMeant(platform::DrivePath(name));
    std::string path = InCodePage(name);
    std::ranges::replace(path, '/', '\\');
    return path;
}

// Returns the printer's name if `argument` is a name between two bytes 0xFF. These bytes can also be encoded
// in UTF-8, because other programs of this suite convert the whole argument.
std::optional<std::string> PrinterName(std::string_view argument) {
    const std::string mark(1, shell::kPrinterMark);
    for (const std::string& each : {mark, platform::ToUtf8(mark)}) {
        if (argument.size() < 2 * each.size() || !argument.starts_with(each) || !argument.ends_with(each))
            continue;
        const std::string name(argument.substr(each.size(), argument.size() - 2 * each.size()));
        return IsUtf8(name) ? platform::TextShownAs(name) : name;
    }
    return std::nullopt;
}

bool TakeSwitch(const std::string& argument, shell::CommandLine* command) {
    if (argument.size() != 2 || argument[0] != '/') return false;
    switch (argument[1]) {
    case 'p': return command->print = true;
    case 'h': return command->noWindow = true;
    case 'o': return command->noOpenDialog = true;
    case 's': return command->noSplash = true;
    case 'd':
    case 'D': return command->testUpdate = true;
    default: return false;
    }
}

Request Parse(std::string_view text) {
    Request request;
    for (const std::string& argument : Split(text)) {
        if (argument == "--" || TakeSwitch(argument, &request.command)) continue;
        if (const std::optional<std::string> printer = PrinterName(argument))
            request.command.printer = *printer;
        else if (argument == "--open")
            request.openDialog = true;
        else
            request.files.push_back(AsDrivePath(argument));
    }
    // With "--open", a menu command opens the Open dialog later. The dialog must not also open at the start,
    // even if the user's preferences say so.
    request.command.noOpenDialog |= request.openDialog;
    return request;
}

// Prepares the viewer for the next file of the command line. Removes the hidden frame of a file that did not
// open, because the user could not close this frame. Also removes the WM_QUIT message of the last frame,
// which would cancel the next file's questions and its print job. The WM_QUIT message of a shutdown or an
// installer stays in the queue. If there are both, only that of the installer stays, which has the greater
// `mp1`.
void MakeWayForNextFile(HMQ queue) {
    if (UILCurrentFrame()) UIWindowDestroy(UILCurrentFrame());
    MPARAM asked = 0;
    for (QMSG quit; WinPeekMsg(&quit, 0, WM_QUIT, WM_QUIT, PM_REMOVE) && quit.mp1;)
        asked = std::max(asked, quit.mp1);
    if (asked) WinPostQueueMsg(queue, WM_QUIT, asked, 0);
}

// Opens or prints all files of the command line. Returns whether at least one has opened, or all have been
// printed.
bool TakeFiles(Request request, HMQ queue) {
    const bool prints = request.command.print;
    size_t done = 0;
    for (const std::string& file : request.files) {
        if (&file != &request.files.front() && (prints || done == 0)) MakeWayForNextFile(queue);
        request.command.file = file;
        done += shell::RunCommandLine(request.command);
    }
    return prints ? done == request.files.size() : done > 0;
}

// Carries out the command line. Returns whether the program keeps running.
bool Start(const Request& request, HMQ queue) {
    const bool good =
        request.files.empty() ? shell::RunCommandLine(request.command) : TakeFiles(request, queue);
    if (good && request.openDialog)
        UIMenuItemExecute(UIMenuItemPtr(UIMenubarAcquireMenuItemByName(UIAppGetMenubar(), "Open")).get());
    return good;
}

std::vector<HWND> FrameWindows() {
    std::vector<HWND> frames;
    for (HWND window = WinQueryWindow(HWND_DESKTOP, QW_BOTTOM); window;
         window = WinQueryWindow(window, QW_PREV))
        if (UILFindFrame(window)) frames.push_back(window);
    return frames;
}
void SendToFrames(uint32_t message) {
    for (HWND frame : FrameWindows()) WinSendMsg(frame, message, 0, 0);
}

// Closes visible frames that have no document, but always leaves one visible frame open.
void CloseEmptyFrames() {
    std::vector<HWND> frames = FrameWindows();
    std::erase_if(frames, [](HWND frame) { return !WinIsWindowVisible(frame); });
    size_t left = frames.size();
    for (HWND frame : frames)
        if (left > 1 && !UILFindFrame(frame)->document) WinDestroyWindow(frame), left--;
}

// Closes all frames, because a shutdown or an installer has asked the program to end. If entries in forms
// would be lost, the viewer first asks the user whether to close the document. Returns true if the user keeps
// a frame open, or if the viewer refuses to quit.
bool RefusesToClose() {
    if (UIAppIsPrinting()) return false;
    if (!UIAppCanQuit()) return true;
    const auto uppermost = [] {
        const std::vector<HWND> frames = FrameWindows();
        const auto found = std::ranges::find_if(frames.rbegin(), frames.rend(), WinIsWindowVisible);
        return found == frames.rend() ? 0 : *found;
    };
    if (uppermost()) SendToFrames(WM_CLOSE);
    return uppermost() && WinSetActiveWindow(uppermost());
}

// Handles the next message. Returns false if the program must end. If a shutdown or an installer asks the
// program to end, the viewer may first ask the user a question. Meanwhile, the user can cancel the shutdown
// in another program, or begin a new one. So the function checks afterwards whether this has happened.
bool HandleMessage(HMQ queue) {
    QMSG message;
    if (WinGetMsg(&message)) return WinDispatchMsg(&message), true;
    if (!message.mp1) return false;
    const bool isShutdown = message.mp1 != QUIT_PROGRAM;
    const bool isKept = RefusesToClose();
    if (WinPeekMsg(&message, 0, WM_QUIT, WM_QUIT, PM_NOREMOVE)) return true;
    return isKept ? WinCancelShutdown(queue, false)
                  : isShutdown && platform::StateOfShutdown() == platform::ShutdownState::Declined;
}

// Handles messages until the last frame has closed, or a shutdown or an installer ends the program. Does
// nothing if there is no frame.
void RunMessageLoop(HMQ queue) {
    while (UILCountFrames() && HandleMessage(queue))
        if (UILCountFrames() > 1) CloseEmptyFrames();
}

bool OwnBrowserRuns() {
    std::vector<ProcessInfo> processes;
    DosQuerySysState(&processes);
    return std::ranges::any_of(processes, [](const ProcessInfo& process) {
        constexpr std::string_view kName = "netscape";
        const char* name = &process.program[process.program.rfind('\\') + 1];
        return process.parent == platform::CurrentProcess() &&
               strncasecmp(name, kName.data(), kName.size()) == 0;
    });
}

// Keeps the program running for a browser that it has started. This happens if the user opens a file with
// data for a form on the web. The browser then needs this process to show the form and to fill it in.
//
// Handles messages until the browser has ended and no document is open, or until the program must end.
// Returns false if no such browser is running.
bool ServeOwnBrowser(HMQ queue) {
    constexpr uint32_t kTimer = 1, kPeriod = 1000; // makes the loop check regularly whether the browser runs
    if (!OwnBrowserRuns()) return false;
    int64_t lastLook = platform::Seconds();
    for (HWND frame : FrameWindows()) WinStartTimer(frame, kTimer, kPeriod);
    while (UILCountFrames() && HandleMessage(queue)) {
        if (UIAppGetNumDocs() > 0 || platform::Seconds() == lastLook) continue;
        lastLook = platform::Seconds();
        if (!OwnBrowserRuns()) break;
    }
    return true;
}

int Run(const Request& request, HMQ queue) {
    shell::StartViewer(request.command); // meanwhile, the screen opens
    if (!platform::HasScreen()) return kExitNoDisplay;
    if (!Start(request, queue)) return ServeOwnBrowser(queue) ? 0 : kExitNotDone;
    RunMessageLoop(queue);
    return 0;
}

} // namespace

// Runs the viewer with a command line, and returns the exit code. The launcher finds this function by its
// name.
VELX_API int processCommand__6ViewerFPCc(const char* text) {
    const HAB thread = habGlobal = WinInitialize();
    const HMQ queue = WinCreateMsgQueue();
    const int result = Run(Parse(text), queue);
    WinPostQueueMsg(queue, WM_QUIT, 0, 0); // closes all questions, because the program ends now
    SendToFrames(WM_SAVEAPPLICATION);
    UILShutdown();
    WinDestroyMsgQueue(queue);
    WinTerminate(thread);
    return result;
}
