/*
 * Keeps the registered drivers and hands each URL to one that takes it. FinishStart chooses the
 * current driver once, and NetJumpOpenURL calls it in case that has not happened yet. A URL is
 * resolved against its document and offered to the pre-handlers, the newest first, and then to the
 * driver. The drivers are in lists because their elements stay in place when others are added:
 * `current` and the pointers returned by NetJumpRegisterDriver point at them until
 * NetJumpUnregisterAll.
 */
#include "plugins/web/urlplug/drivers.h"

#include "plugins/web/support/windows.h"
#include "plugins/web/urlplug/dde.h"
#include "plugins/web/urlplug/dialogs.h"
#include "plugins/web/urlplug/links.h"
#include "plugins/web/urlplug/progress.h"
#include "plugins/web/urlplug/settings.h"
#include "plugins/web/urlplug/texts.h"
#include "plugins/web/urlplug/wait_cursor.h"
#include "support/error.h"

#include <algorithm>
#include <utility>

namespace urlplug {
namespace {

std::list<NetJumpDriver> drivers, preHandlers;
const NetJumpDriver* current = nullptr;
bool started = false, opening = false;

template <class Test> const NetJumpDriver* FindDriver(Test test) {
    const auto driver = std::ranges::find_if(drivers, test);
    return driver == drivers.end() ? nullptr : &*driver;
}

void NetJumpSelectDriver() {
    // The saved name comes first. The browser's program decides only if there is a choice, and the
    // last resort is the driver registered most recently, at the front.
    const NetJumpDriver* driver = NetJumpFindDriverByName(settings.driver);
    if (!driver && drivers.size() > 1) driver = NetJumpFindDriverForApplication(BrowserProgram());
    if (!driver && !drivers.empty()) driver = &drivers.front();
    NetJumpSetCurrentDriver(driver);
}

} // namespace

const std::list<NetJumpDriver>& Drivers() { return drivers; }

const NetJumpDriver* NetJumpFindDriverByName(std::string_view name) {
    return FindDriver([=](const NetJumpDriver& driver) { return driver.name == name; });
}

const NetJumpDriver* NetJumpFindDriverForApplication(const std::string& program) {
    return FindDriver([&](const NetJumpDriver& driver) {
        return driver.Call(&NetJumpDriverProcs::matchesApplication, program.c_str());
    });
}

void NetJumpUnregisterAll() {
    // Cleared first, because it points into the list.
    current = nullptr;
    drivers.clear();
    preHandlers.clear();
}

void FinishStart() {
    // `started` is set before the attempt, so a failed start is not repeated.
    if (!std::exchange(started, true) && NetJumpDdeStart()) NetJumpSelectDriver();
}

const NetJumpDriver* CurrentDriver() { return current; }

void NetJumpSetCurrentDriver(const NetJumpDriver* driver) {
    // An error in the old driver must not prevent the change.
    if (current) RTIgnoreErrors([] { current->Call(&NetJumpDriverProcs::activate, RTBool(false)); });
    current = driver;
    if (driver) driver->Call(&NetJumpDriverProcs::activate, RTBool(true));
}

// Offers a URL to the pre-handlers, and then to `driver`. Returns false if none of them takes the URL. Also
// returns false if another call of this function is still running. This can happen because a driver may
// handle messages, for example another click on a link.
bool NetJumpOpenURLWithDriver(const NetJumpDriver& driver, UIDoc* doc, const std::string& url,
                              const char* formData) {
    if (std::exchange(opening, true)) return false;
    // Also resets the flag if a driver raises an error. Otherwise no link would open any more.
    const AtExit done([] { opening = false; });
    ForgetEarlierCancel();
    const WaitCursor cursor;
    const std::string resolved = Resolved(doc, url);
    const auto takes = [&](const NetJumpDriver& taker) {
        return taker.Call(&NetJumpDriverProcs::openURL, doc, resolved.c_str(), formData) != 0;
    };
    return std::ranges::any_of(preHandlers, takes) || takes(driver);
}

} // namespace urlplug

using namespace urlplug;

NetJumpDriver* NetJumpRegisterDriver(const char* name, RTWord clientData, const NetJumpDriverProcs* procs) {
    if (!name || !procs) return nullptr;
    const bool isPreHandler = procs->type == kNetJumpPreHandler;
    // Names identify ordinary drivers in the settings, so they must be unique. Pre-handlers are
    // never looked up by name.
    if (!isPreHandler && NetJumpFindDriverByName(name)) return nullptr;
    // The name is copied, but `procs` is not: the caller's table must exist as long as the driver
    // is registered.
    return &(isPreHandler ? preHandlers : drivers).emplace_front(name, clientData, procs);
}

RTBool NetJumpOpenURL(UIDoc* doc, const char* url, const char* formData) {
    FinishStart();
    return current && NetJumpOpenURLWithDriver(*current, doc, url ? url : "", formData);
}

const char* NetJumpGetApplication(RTBool prompt) {
    if (prompt && BrowserProgram().empty() &&
        PlugSupMessageBox(MB_YESNO, MB_QUERY, kTextAskForBrowser) == MBID_YES)
        NetJumpPrefsDialog();
    static std::string program;
    // Read again because the dialog may have changed it. The result points into a static string
    // and holds until the next call.
    program = BrowserProgram();
    return program.c_str();
}
