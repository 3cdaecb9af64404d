// Finds the plug-ins and helper programs in the browser's directory. The profiles contain the path of this
// directory under "Netscape" and "2.02". Its folder PLUGINS has the plug-ins, and its file netscape.ini lists
// the helper programs for other types.
#pragma once

#include "companions/browser/plug_in_interface.h"
#include "platform/control/modules/modules.h"

namespace browser {

// Creates the browser's directory, with a link to this program in it. The directory is C:\NETSCAPE unless the
// profiles name another one.
bool InstallBrowser();

struct PlugIn {
    platform::Module* module;
    std::string type, extension;
    NPPlugInFunctions functions = {};
    bool isStarted = false;
};

PlugIn* PlugInForType(const std::string& type);                // null if there is none
PlugIn* PlugInForName(const std::string& name);                // chosen by the extension of `name`
bool Start(PlugIn* plugIn, const NPBrowserFunctions* browser); // does nothing if it has been started
void ShutDownPlugIns();

// Returns the helper program that opens files of this type, as DosExecPgm needs it. Returns an empty string
// if there is none.
std::string HelperForType(const std::string& type);

} // namespace browser
