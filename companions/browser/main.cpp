// The web browser that the viewer's plug-ins work with; see docs/browser.md.
//
//     netscape                  passes the addresses of the viewer's links on to the user's own browser
//     netscape URL|FILE...      shows each document in a window, by a plug-in
//     netscape --install        creates the browser's directory, in which plug-ins are installed
#include "companions/browser/dde_server.h"
#include "companions/browser/directory.h"
#include "companions/browser/page.h"
#include "companions/browser/texts.h"
#include "platform/control/help.h"
#include "platform/control/notices.h"
#include "platform/control/processes/machine.h"
#include "platform/windows/controls/system_texts.h"
#include "platform/windows/queue.h"
#include "platform/windows/screen.h"
#include "platform/windows/session.h"

#include <algorithm>
#include <cstdlib>

using namespace browser;

namespace {

constexpr int kExitFailed = 1, kExitCalledWrongly = 2;

struct CommandLine {
    std::vector<std::string> addresses;
    std::optional<Embedding> embedding;
    bool install = false, isWrong = false;
};

CommandLine Parse(std::span<char*> words) {
    CommandLine command;
    for (const std::string word : words) {
        const std::string name = word.substr(0, word.find('='));
        const std::string value = word.substr(std::min(name.size() + 1, word.size()));
        if (!word.starts_with('-'))
            command.addresses.push_back(word);
        else if (name == "--embed")
            command.embedding = Embedding{value};
        else if (name == "--patience" && std::atoi(value.c_str()) > 0)
            gPatience = std::atoi(value.c_str());
        else
            (word == "--install" ? command.install : command.isWrong) = true;
    }
    return command;
}

int Complain(TextId text, int exitCode) { return std::fprintf(stderr, "%s\n", Text(text).c_str()), exitCode; }

// Runs the message loop until the browser ends. During a shutdown, the browser's windows stay open as long as
// the viewer shows documents in them, because the viewer may ask the user about these documents, or may still
// need their data for a print job. The browser waits for the viewer even if a log-out closes the screen
// meanwhile. Once the screen has closed, the shutdown can no longer be declined.
void HandleMessages() {
    bool isShuttingDown = false, hasScreenClosed = false;
    for (QMSG message; !isShuttingDown || ViewerShowsDocument();) {
        if (WinGetMsg(&message))
            WinDispatchMsg(&message);
        else if (!message.mp1 && !isShuttingDown)
            return;
        else
            isShuttingDown = true, hasScreenClosed |= !message.mp1;
        if (!hasScreenClosed && platform::StateOfShutdown() == platform::ShutdownState::Declined)
            isShuttingDown = false;
    }
}

} // namespace

int main(int count, char** words) {
    if (platform::AnswersHelp(count, words)) return 0;
    const CommandLine command = Parse({words + 1, words + count});
    if (command.isWrong) return platform::PrintHelp(stderr), kExitCalledWrongly;
    if (command.install) return InstallBrowser() ? 0 : Complain(kTextNotInstalled, kExitFailed);
    if (!command.addresses.empty() && !platform::HasScreen()) return Complain(kTextNoScreen, kExitFailed);

    const HAB thread = WinInitialize();
    const HMQ queue = WinCreateMsgQueue();
    // Without a process number, the browser and the viewer are unable to find each other.
    if (!platform::ProcessNumber()) {
        platform::ShowError(platform::DataFolderProblem().c_str());
        return kExitFailed;
    }
    if (command.addresses.empty() && !StartDdeServer()) return Complain(kTextNoScreen, kExitFailed);
    for (const std::string& address : command.addresses) OpenPage(address, command.embedding);
    HandleMessages();
    CloseAllPages();
    ShutDownPlugIns();
    WinDestroyMsgQueue(queue);
    WinTerminate(thread);
    return 0;
}
