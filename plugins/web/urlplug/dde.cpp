/*
 * Finds the browser through DDE and posts requests to it. One client window serves all
 * conversations: NetJumpDdeConnect asks for a server, DdeProc keeps the window of the browser that
 * answers in `partner`, and the request goes there. NetJumpDdeStart must come first, because it
 * creates the window that receives the answers.
 */
#include "plugins/web/urlplug/dde.h"

#include "platform/windows/dde.h"
#include "platform/windows/window.h"
#include "plugins/web/support/preferences.h"
#include "plugins/web/support/texts.h"

#include <utility>

namespace urlplug {
namespace {

constexpr char kWindowClass[] = "Vellixa NetJump DDE CLASS";
constexpr char kService[] = "Netscape", kAnsweringApplication[] = "NETSCAPE";

HWND instance = 0, partner = 0;

MRESULT DdeProc(HWND window, uint32_t message, MPARAM mp1, MPARAM mp2) {
    if (message != WM_DDE_INITIATEACK) return WinDefWindowProc(window, message, mp1, mp2);
    const bool isBrowser = PlugSupStrEqual(AddressOf<const DDEINIT>(mp2)->pszAppName, kAnsweringApplication);
    if (isBrowser) partner = HWND(mp1);
    return isBrowser;
}

// Asks for a server with this service and topic. If the browser answers, stores its window in `partner` and
// returns true.
bool NetJumpDdeConnect(const char* service, const char* topic) {
    // Cleared first, so that an earlier answer can't pass for an answer to this question.
    partner = 0;
    WinDdeInitiate(instance, service, topic);
    // The answers are sent, not posted, so they have arrived when WinDdeInitiate returns.
    if (!WinIsWindow(partner)) partner = 0;
    return partner != 0;
}

} // namespace

bool NetJumpDdeStart() {
    WinRegisterClass(kWindowClass, DdeProc, 0, 0);
    instance = WinCreateWindow(HWND_DESKTOP, kWindowClass, "DDE Window", 0, 0, 0, 0, 0, 0, HWND_TOP, 0);
    if (instance) WinDdeInitiate(instance, "", ""); // asks all servers
    if (!PlugSupPrefExists()) PlugSupPrefs("NoTimeOut").Write("mailto", "b", {true});
    return instance != 0;
}

void NetJumpDdeStop() {
    if (partner) WinDdePostMsg(std::exchange(partner, 0), instance, WM_DDE_TERMINATE, nullptr);
    if (instance) WinDestroyWindow(std::exchange(instance, 0));
}

bool NetJumpDdeAnswers(const char* verb) { return NetJumpDdeConnect(kService, verb); }

bool NetJumpDdeRequest(const char* verb, const std::string& arguments) {
    if (!NetJumpDdeConnect(kService, verb)) return false;
    void* block = platform::MakeDdeBlock({.status = DDE_FACK, .item = arguments});
    return block && WinDdePostMsg(partner, instance, WM_DDE_REQUEST, block);
}

std::string DdeText(std::string_view text) {
    std::string quoted = "\"";
    // `c` is a reference because the view points at the character itself. For example, a"b becomes
    // "a%22b", with the outer quotes included.
    for (const char& c : text) quoted += c == '"' ? "%22" : std::string_view(&c, 1);
    return quoted + '"';
}

} // namespace urlplug
