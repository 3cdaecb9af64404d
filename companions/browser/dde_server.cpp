// The DDE server "NETSCAPE". The topic of a conversation is one of two verbs, and the item of a request has
// the verb's arguments:
//
//     WWW_OpenURL    "address","file to save to",window,flags,"form data",...
//     WWW_Activate   window,flags
//
// A request whose first argument is in quotes is WWW_OpenURL. Nothing is ever saved to a file.
#include "companions/browser/dde_server.h"

#include "companions/browser/address/address.h"
#include "companions/browser/host_browser.h"
#include "companions/browser/texts.h"
#include "platform/control/text/quoted.h"
#include "platform/ipc/shared_memory.h"
#include "platform/windows/controls/dialogs/dialog_window.h"
#include "platform/windows/controls/dialogs/message_box.h"
#include "platform/windows/dde.h"
#include "platform/windows/message.h"
#include "platform/windows/queue.h"
#include "platform/windows/timer.h"

#include <strings.h>
#include <utility>

namespace browser {
namespace {

constexpr char kApplication[] = "NETSCAPE", kServerClass[] = "NetscapeDDEServer";
constexpr const char* kVerbs[] = {"WWW_Activate", "WWW_OpenURL"};

constexpr uint32_t kMessageNoBrowser = WM_USER;

HWND server = 0;

// --- Opening an address ------------------------------------------------------------

// Shows an error message. Does nothing if an earlier message is still open. Without this rule, a document
// that opens one link after the other could show messages faster than the user can close them.
void Complain(TextId id, const std::string& address = "") {
    static bool complaining = false;
    if (std::exchange(complaining, true)) return;
    const std::string text = Text(id) + (address.empty() ? "" : "\n\n" + platform::Quoted(address));
    WinMessageBox(HWND_DESKTOP, 0, text.c_str(), Text(kTextTitle).c_str(), 0, MB_OK | MB_ERROR);
    complaining = false;
}

void Open(const std::string& address) {
    const std::optional<std::string> known = AddressForHost(address);
    if (!known) return Complain(kTextRefused, Escaped(address));
    OpenOnHost(*known, [] { WinPostMsg(server, kMessageNoBrowser, 0, 0); });
}

// --- The window ----------------------------------------------------------------------

// The dialog in which the user types an address. Closing only hides it.
class AddressWindow : public platform::DialogWindow {
public:
    void Show() {
        if (!Window()) Load(0, platform::ProgramModule(), kLayout);
        BringToFront();
        WinSetFocus(Item(kField).Window());
    }

private:
    static constexpr int kLayout = 100;
    enum : uint32_t { kField = 101 };

    void OK() override {
        const std::string address = Item(kField).Text();
        Cancel();
        if (!address.empty()) Open(address.find(':') == address.npos ? "https://" + address : address);
    }
    void Cancel() override { WinShowWindow(Window(), false); }
};

// --- The server ------------------------------------------------------------------------

// A program that opens a link first activates the browser, and then sends the address. So the address dialog
// appears only if no address follows within kActivationDelay milliseconds.
constexpr uint32_t kActivationTimer = 1, kActivationDelay = 500;

void Answer(HWND client, const DDEINIT& wanted) {
    const auto matches = [](const char* name, const char* own) {
        return !*name || strcasecmp(name, own) == 0;
    };
    for (const char* verb : kVerbs)
        if (matches(wanted.pszAppName, kApplication) && matches(wanted.pszTopic, verb))
            WinDdeRespond(client, server, kApplication, verb);
}

void Serve(const std::string& request) {
    constexpr size_t kAddress = 0, kFormData = 4;
    if (!request.starts_with('"')) {
        WinStartTimer(server, kActivationTimer, kActivationDelay);
        return;
    }
    WinStopTimer(server, kActivationTimer);
    const std::vector<std::string> arguments = SplitArguments(request);
    if (arguments.size() > kFormData && !arguments[kFormData].empty())
        Complain(kTextNoFormData, Escaped(arguments[kAddress]));
    else
        Open(arguments[kAddress]);
}

MRESULT ServerProc(HWND window, uint32_t message, MPARAM mp1, MPARAM mp2) {
    switch (message) {
    case WM_DDE_INITIATE: Answer(HWND(mp1), *AddressOf<const DDEINIT>(mp2)); return 0;
    case WM_DDE_REQUEST: {
        const std::optional<platform::DdeContents> contents = platform::ReadDdeBlock(AddressOf<void>(mp2));
        DosFreeMem(AddressOf<void>(mp2));
        if (contents) Serve(contents->item);
        return 0;
    }
    case WM_TIMER: {
        static auto* const addresses = new AddressWindow;
        WinStopTimer(window, kActivationTimer);
        addresses->Show();
        return 0;
    }
    case kMessageNoBrowser: Complain(kTextNoBrowser); return 0;
    }
    return WinDefWindowProc(window, message, mp1, mp2);
}

} // namespace

bool StartDdeServer() {
    WinRegisterClass(kServerClass, ServerProc, 0, 0);
    return (server = WinCreateWindow(HWND_DESKTOP, kServerClass, "", 0, 0, 0, 0, 0, 0, HWND_BOTTOM, 0)) != 0;
}

} // namespace browser
