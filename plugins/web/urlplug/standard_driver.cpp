#include "plugins/web/urlplug/standard_driver.h"

#include "platform/control/clock.h"
#include "platform/control/processes/processes.h"
#include "plugins/web/support/plug_in.h"
#include "plugins/web/support/resources.h"
#include "plugins/web/support/windows.h"
#include "plugins/web/urlplug/dde.h"
#include "plugins/web/urlplug/links.h"
#include "plugins/web/urlplug/netjump.h"
#include "plugins/web/urlplug/texts.h"
#include "plugins/web/urlplug/wait_cursor.h"
#include "support/atom.h"
#include "support/error.h"

#include <algorithm>
#include <utility>

namespace urlplug {
namespace {

constexpr RTWord kBrowserKind = 3;
constexpr char kActivateVerb[] = "WWW_Activate", kOpenVerb[] = "WWW_OpenURL";
constexpr int32_t kAnyWindow = -1, kOpenFlags = 4;

// --- Starting the browser --------------------------------------------------------------

constexpr int64_t kSecondsToStart = 30;
constexpr uint32_t kMillisecondsBetweenTries = 10;

std::string ReasonFor(APIRET code) {
    // The error codes that have texts of their own, in the order of these texts.
    constexpr APIRET kCodes[] = {2, 3, 5, 6, 8, 10, 11, 12, 13, 14, 15, 16, 19, 20, 21};
    const APIRET* known = std::ranges::find(kCodes, code);
    return PlugSupLoadString(known == std::end(kCodes) ? kTextUnknownError
                                                       : kTextFirstStartError + int(known - kCodes));
}

void WaitForBrowser() {
    const WaitCursor cursor;
    const int64_t end = platform::Seconds() + kSecondsToStart;
    while (!NetJumpDdeAnswers(kActivateVerb) && platform::Seconds() < end) {
        if (!PlugSupDispatchMessages(0)) platform::Wait(kMillisecondsBetweenTries);
        cursor.Renew();
    }
}

// Starts the browser and waits until it answers. Returns false if it could not be started, but true if it
// does not answer in time.
bool NetJumpStartBrowser() {
    const std::string program = NetJumpGetApplication(true);
    if (program.empty()) {
        PlugSupMessageBox(MB_OK, MB_ERROR, kTextNoBrowser);
        return false;
    }
    RESULTCODES result;
    if (const APIRET code = DosExecPgm(nullptr, 0, EXEC_ASYNC, nullptr, nullptr, &result, program.c_str())) {
        PlugSupMessageBox(MB_OK, MB_ERROR, kTextCannotRun, {ReasonFor(code)});
        return false;
    }
    WaitForBrowser();
    return true;
}

// --- Requests --------------------------------------------------------------------------

// Whether Activate is running. While it waits for the browser, the user can click a link again. This must not
// start a second browser.
bool engaged = false;

// Starts the browser if necessary, and brings it to the front. Returns false if the browser can't be started,
// or if another call of this function is running. If the browser can't be brought to the front, only tells
// the user so.
bool Activate(const char* neededVerb) {
    if (std::exchange(engaged, true)) return false;
    const AtExit done([] { engaged = false; });
    if (!NetJumpDdeAnswers(neededVerb) && !NetJumpStartBrowser()) return false;
    if (!NetJumpDdeRequest(kActivateVerb, PlugSupFormat("%ld,%ld", {kAnyWindow, 0})))
        PlugSupMessageBox(MB_OK, MB_ERROR, kTextNotActivated);
    return true;
}

// --- The driver's procedures -------------------------------------------------------------

RTBool MatchesApplication(RTWord, const char* program) {
    const PlugSupPathParts parts = PlugSupSplitPath(program);
    return PlugSupEqualsIgnoringCase(parts.name + '.' + parts.extension, "netscape.exe");
}

RTBool OpenURL(RTWord, UIDoc* doc, const char* url, const char* formData) {
    NetJumpFollowLink(doc, url ? url : "", formData);
    return true;
}

void BringBrowserForward(RTWord) { Activate(kActivateVerb); }

} // namespace

void RegisterStandardDriver() {
    static const NetJumpDriverProcs procs = {.type = kNetJumpOrdinary,
                                             .matchesApplication = PlugSupCallback(MatchesApplication),
                                             .openURL = PlugSupCallback(OpenURL),
                                             .bringBrowserForward = PlugSupCallback(BringBrowserForward)};
    if (HFT table = RTGetHFTByNameAndVersion(RTAtomFromString("NetJump"), 0))
        PlugSupEntry<decltype(NetJumpRegisterDriver)>(table, kNetJumpRegisterDriver)(
            PlugSupLoadString(kTextStandardDriver).c_str(), kBrowserKind, &procs);
}

void OpenInBrowser(const std::string& url, const std::string& formData) {
    if (!Activate(kOpenVerb)) return;
    // The empty arguments are the file to save to, the type of the form data, and the servers for progress
    // and result.
    const std::string arguments = PlugSupFormat(R"(%s,"",%ld,%ld,%s,"","","")",
                                                {DdeText(url), kAnyWindow, kOpenFlags, DdeText(formData)});
    if (!NetJumpDdeRequest(kOpenVerb, arguments) && !NetJumpCheckCancel(nullptr))
        PlugSupMessageBox(MB_OK, MB_ERROR, kTextNotOpened);
}

} // namespace urlplug
