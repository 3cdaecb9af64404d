// Installs the tray bar. The desktop calls InstallObjects at each start until it returns true.
#include "platform/desktop/objects.h"
#include "platform/desktop/pmwp/classes/object.h"

// Registers the classes of the library, and creates the bar's object in the system setup folder. Also creates
// a shadow in the startup folder, which opens the bar when the desktop starts.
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
