// What the desktop's first start has the library do.
#include "platform/desktop/objects.h"
#include "platform/desktop/pmwp/classes/object.h"

// The object lies in the system's setup folder; its shadow in the startup folder opens it at each start.
VELX_API bool InstallObjects() {
    constexpr char kBarId[] = "<WP_TRAYDOCK>";
    for (const char* name : {"TrayDock", "TDShadow", "TDFolder"})
        if (!WinRegisterObjectClass(name, "TRAYBAR")) return false;
    if (!ShellHasWindows()) return false;
    const std::string id = kBarId;
    if (!WinQueryObject(kBarId))
        WinCreateObject("TrayDock", "", ("OBJECTID=" + id).c_str(), "<WP_CONFIG>", CO_FAILIFEXISTS);
    return WinCreateObject("WPShadow", "", ("OBJECTID=<WP_TRAYDOCK_START>;SHADOWID=" + id).c_str(),
                           "<WP_START>", CO_UPDATEIFEXISTS);
}
