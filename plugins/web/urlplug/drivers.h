// The registered drivers for web browsers, and the current one.
// Internal to plugins/web/urlplug.
#pragma once

#include "plugins/web/urlplug/netjump.h"

#include <list>
#include <string>

struct NetJumpDriver {
    std::string name;
    RTWord clientData;
    const NetJumpDriverProcs* procs;

    // Calls a procedure of the driver, or returns false or 0 if the driver lacks it.
    template <class Procedure, class... Arguments>
    auto Call(Procedure NetJumpDriverProcs::*slot, Arguments... arguments) const {
        using Result = decltype((procs->*slot)(clientData, arguments...));
        return procs->*slot ? (procs->*slot)(clientData, arguments...) : Result();
    }
};

namespace urlplug {

const std::list<NetJumpDriver>& Drivers(); // without the pre-handlers; the newest first
const NetJumpDriver* NetJumpFindDriverByName(std::string_view name);
const NetJumpDriver* NetJumpFindDriverForApplication(const std::string& program);
void NetJumpUnregisterAll();

// Starts the DDE client and chooses the current driver, unless this was done before. Call this when the
// viewer is first idle, or before it opens a URL. By then, all plug-ins have registered their drivers.
void FinishStart();

const NetJumpDriver* CurrentDriver(); // null if there is none
void NetJumpSetCurrentDriver(const NetJumpDriver* driver);

bool NetJumpOpenURLWithDriver(const NetJumpDriver& driver, UIDoc* doc, const std::string& url,
                              const char* formData = nullptr);

} // namespace urlplug
