// VELLIXA, the viewer's program file. It puts its own folder first in the module search path, loads the
// module VIEWER, and passes the command line to that.
//
//     vellixa [/s] [/h] [/o] [/p] [--open] [FILE...]
//
// This program's resources also have the icon and accelerators of the viewer's windows, and the PostScript
// procedure sets for printing.
#include "platform/control/help.h"
#include "platform/control/memory.h"
#include "platform/control/modules/late_library.h"
#include "platform/control/modules/modules.h"
#include "platform/desktop/objects.h"
#include "platform/windows/controls/dialogs/message_box.h"
#include "platform/windows/controls/string_table.h"
#include "platform/windows/queue.h"
#include "platform/windows/screen.h"

#include <algorithm>
#include <cctype>
#include <cstdio>
#include <thread>

namespace {

constexpr char kViewer[] = "VIEWER", kEntry[] = "processCommand__6ViewerFPCc";
constexpr int kExitNotLoaded = 0, kExitNoDisplay = 1, kExitNoEntry = 2;
constexpr int kTextCaption = 2;

struct Failure {
    int text;
    const char* builtInText; // used if the language library is missing too
    const char* code;
};
constexpr Failure kNoEntry = {16500, "Error accessing %s.DLL.\nrc = 0x%X", "7F"};
constexpr Failure kNotLoaded = {16501, "Error loading %s.DLL\nrc = Ox%X", "2"};

void Replace(std::string* text, std::string_view what, std::string_view by) {
    if (const size_t at = text->find(what); at != text->npos) text->replace(at, what.size(), by);
}

void ShowFailure(const Failure& failure, const std::string& module, const std::string& details) {
    const HAB thread = WinInitialize();
    const HMQ queue = WinCreateMsgQueue();
    platform::Module* language = platform::LoadModule("localepm");
    auto load = [&](int id, const char* builtIn) {
        const std::string text = language ? platform::LoadText(language, id) : "";
        return text.empty() ? builtIn : text;
    };
    std::string text = load(failure.text, failure.builtInText);
    Replace(&text, "%X", failure.code);
    Replace(&text, "%s", module);
    if (!details.empty()) text += "\n" + details;
    std::fprintf(stderr, "%s\n", text.c_str());
    WinMessageBox(HWND_DESKTOP, HWND_DESKTOP, text.c_str(), load(kTextCaption, "Tarvo Vellixa").c_str(), 1,
                  MB_MOVEABLE | MB_ERROR | MB_ENTER);
    WinDestroyMsgQueue(queue);
    WinTerminate(thread);
}

// Returns the name of the module that could not be loaded. The loader's message begins with it, as in
// "libpmfront.so: ...".
std::string FailedModule(const std::string& complaint) {
    std::string name = complaint.substr(0, complaint.find(": "));
    name.erase(0, name.rfind('/') + 1);
    if (name.starts_with("lib")) name.erase(0, 3);
    name = name.substr(0, name.find('.'));
    std::ranges::transform(name, name.begin(), [](unsigned char c) { return char(std::toupper(c)); });
    return name.empty() ? kViewer : name;
}

std::string ArgumentText(int count, char** arguments) {
    std::string text;
    for (int i = 1; i < count; i++) {
        text += i > 1 ? " \"" : "\"";
        for (const char* c = arguments[i]; *c; c++) text.append(*c == '"' ? 2 : 1, *c);
        text += '"';
    }
    return text;
}

void ReportNoDisplay() {
    const std::string problem = platform::LateLibraryProblem();
    std::fprintf(stderr, "vellixa: no display is available%s%s\n", problem.empty() ? "" : ": ",
                 problem.c_str());
}

// Gives this program's desktop object its identifier, by which other programs find the viewer. This is done
// on the returned thread, because the desktop's process may have to start first. The viewer waits for the
// thread only when it exits.
std::jthread IdentifyProgram(const std::string& program) {
    constexpr char kIdentifier[] = "<VELLIXA_PERUSA_EXE>", kSetup[] = "OBJECTID=<VELLIXA_PERUSA_EXE>";
    if (WinQueryObject(kIdentifier)) return {};
    WinGetLastError();
    if (!platform::WakeDesktop()) return {};
    return std::jthread([=] {
        WinSetObjectData(WinQueryObject(program.c_str()), kSetup);
        platform::LeaveDesktop();
    });
}

} // namespace

int main(int count, char** arguments) {
    if (platform::AnswersHelp(count, arguments)) return 0;
    platform::TuneHeapForBitmaps();
    // The factor by which the forms plug-in converts font sizes from pixels to points. On large screens, the
    // plug-in would use 0.6, which is right for fonts of 120 dots per inch. Here all fonts are for 96 dots
    // per inch, so the factor is 72 / 96.
    setenv("VELX_FONTADJUST", "0.75", false);
    platform::PrepareScreen();
    const std::string program = platform::ModulePath(platform::ProgramModule());
    const std::jthread identifying = IdentifyProgram(program);
    platform::SetLibraryPath(program.substr(0, program.rfind('\\') + 1) + ";" + platform::LibraryPath());

    std::string complaint;
    platform::Module* viewer = platform::LoadModule(kViewer, &complaint);
    if (!viewer) {
        ShowFailure(kNotLoaded, FailedModule(complaint), complaint);
        return kExitNotLoaded;
    }
    const auto processCommand = reinterpret_cast<int (*)(const char*)>(platform::ModuleEntry(viewer, kEntry));
    if (!processCommand) {
        ShowFailure(kNoEntry, kViewer, "");
        return kExitNoEntry;
    }
    const int result = processCommand(ArgumentText(count, arguments).c_str());
    if (result == kExitNoDisplay) ReportNoDisplay();
    return result;
}
