#include "launcher/docclass/printing.h"

#include "platform/control/files/files.h"
#include "platform/control/processes/processes.h"
#include "platform/control/text/messages.h"
#include "platform/windows/controls/dialogs/message_box.h"
#include "platform/windows/controls/string_table.h"
#include "platform/windows/queue.h"

#include <deque>
#include <mutex>
#include <thread>

namespace docclass {

namespace {

constexpr char kViewer[] = "VELLIXA.EXE", kViewerObject[] = "<VELLIXA_PERUSA_EXE>", kQueueMark = '\xFF';
constexpr int kTextCaption = 2, kTextNotStarted = 16502;
constexpr size_t kMaxPath = 4096;

enum Reason {
    kNoViewerPath = 480,
    kNoViewerObject = 486,
    kNotStarted = 497,
    kNoDetails = 507,
    kNoProgram = 517
};

// Loads the library with the viewer's texts. It is next to the library that is registered for the desktop
// class kClassName.
platform::Module* LanguageLibrary() {
    std::vector<OBJCLASS> classes;
    WinEnumObjectClasses(&classes);
    for (const auto& [name, module] : classes)
        if (const size_t end = module.rfind('\\'); name == kClassName)
            return platform::LoadModule(module.substr(0, end == module.npos ? 0 : end) + "\\LOCALEPM.DLL");
    return nullptr;
}

void Replace(std::string* text, const char* conversion, uint32_t number) {
    char digits[16];
    snprintf(digits, sizeof digits, conversion[1] == 'X' ? "%X" : "%u", number);
    if (const size_t at = text->find(conversion); at != text->npos) text->replace(at, 2, digits);
}

void ShowFailure(Reason reason, APIRET code) {
    ERRINFO info;
    WinGetErrorInfo(&info);
    platform::Module* language = LanguageLibrary();
    const auto load = [&](int id, const char* builtIn) {
        const std::string text = language ? platform::LoadText(language, id) : "";
        return text.empty() ? builtIn : text;
    };
    std::string text = load(kTextNotStarted, "Unable to start Vellixa Perusa; reason = %d, rc = 0x%X");
    Replace(&text, "%d", reason);
    Replace(&text, "%X", code);
    for (const std::string& message : info.messages) text += '\n' + message;

    const HAB thread = WinInitialize();
    const HMQ queue = WinCreateMsgQueue();
    WinMessageBox(HWND_DESKTOP, HWND_DESKTOP, text.c_str(), load(kTextCaption, "Tarvo Vellixa").c_str(), 1,
                  MB_MOVEABLE | MB_ERROR | MB_ENTER);
    WinDestroyMsgQueue(queue);
    WinTerminate(thread);
}

APIRET Run(const std::string& program, const std::string& tail, const char* environment) {
    RESULTCODES result;
    return DosExecPgm(nullptr, 0, EXEC_SYNC, platform::ArgumentBlock(program, tail).c_str(), environment,
                      &result, program.c_str());
}

// Starts the viewer by the path of its desktop object, after another attempt has failed with `firstCode`.
// Returns 0 or an error. If there is no such object or path, shows a message and returns `firstCode`.
APIRET RunViewerObject(const std::string& tail, APIRET firstCode) {
    const HOBJECT viewer = WinQueryObject(kViewerObject);
    char path[kMaxPath];
    if (viewer && WinQueryObjectPath(viewer, path, sizeof path)) return Run(path, tail, nullptr);
    ShowFailure(viewer ? kNoViewerPath : kNoViewerObject, firstCode);
    return firstCode;
}

// Whether `program`, which is associated with PDF files, exists and is not the viewer. Documents are not
// printed by such a program, because it does not know the viewer's switches for printing. It would only open
// a window, and the next document would wait until the user closes this window.
bool IsOtherProgram(const std::string& program) {
    const std::string file = platform::FindProgramFile(program);
    return !file.empty() && !platform::SameFile(file, platform::FindProgramFile(kViewer));
}

void Print(const PrintRequest& request) {
    if (!request.program) return ShowFailure(kNoProgram, NO_ERROR);
    PROGDETAILS program = *request.program;
    if (program.executable.empty()) return ShowFailure(kNoDetails, NO_ERROR);
    if (IsOtherProgram(program.executable)) program = {kViewer};

    const std::string file = platform::QuotedArgument(request.document->Path()),
                      queue = platform::QuotedArgument(kQueueMark + request.queue + kQueueMark);
    APIRET code = Run(program.executable, file + " /s /p " + queue,
                      program.environment.empty() ? nullptr : EnvironmentBlock(program).c_str());
    if (code) code = RunViewerObject(file + ' ' + queue + " /s /p", code);
    if (code) ShowFailure(kNotStarted, code);
}

// The unfinished requests. The first one is being printed. The backlog is never destroyed, because the
// printing thread may still use it.
struct Backlog {
    std::mutex mutex;
    std::deque<PrintRequest> requests;
};
Backlog& backlog = *new Backlog;

void PrintAll() {
    for (std::unique_lock lock(backlog.mutex); !backlog.requests.empty(); backlog.requests.pop_front()) {
        const PrintRequest request = backlog.requests.front();
        lock.unlock();
        Print(request);
        lock.lock();
    }
}

} // namespace

void PrintSoon(PrintRequest request) {
    std::lock_guard lock(backlog.mutex);
    backlog.requests.push_back(std::move(request));
    if (backlog.requests.size() == 1) std::thread(PrintAll).detach();
}

} // namespace docclass
