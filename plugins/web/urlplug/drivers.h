// The registered drivers, the current one, and the opening of a URL.
// Internal to plugins/web/urlplug.
#pragma once

#include "plugins/web/urlplug/netjump.h"

#include <list>
#include <string>

struct NetJumpDriver {
    std::string name;
    RTWord clientData;
    const NetJumpDriverProcs* procs;

    // Calls one of its procedures. One that it lacks does nothing and returns false.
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

// Starts the standard driver and chooses the current one, once. That waits until all plug-ins have
// registered theirs: until the viewer is idle, or a link is followed before then.
void FinishStart();

const NetJumpDriver* CurrentDriver(); // may be null
void NetJumpSetCurrentDriver(const NetJumpDriver* driver);

bool NetJumpOpenURLWithDriver(const NetJumpDriver& driver, UIDoc* doc, const std::string& url,
                              const char* formData = nullptr);

} // namespace urlplug
