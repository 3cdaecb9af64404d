// The browser's directory, which the profiles name under "Netscape" and "2.02". It has the plug-ins in
// PLUGINS, and in netscape.ini the helper programs for types that no plug-in shows.
#pragma once

#include "companions/browser/plug_in_interface.h"
#include "platform/control/modules/modules.h"

namespace browser {

// Makes the directory, C:\NETSCAPE unless the profiles name one, with a link to this program.
bool InstallBrowser();

struct PlugIn {
    platform::Module* module;
    std::string type, extension;
    NPPlugInFunctions functions = {};
    bool isStarted = false;
};

PlugIn* PlugInForType(const std::string& type);                // null if none
PlugIn* PlugInForName(const std::string& name);                // by its extension
bool Start(PlugIn* plugIn, const NPBrowserFunctions* browser); // unless it has been started
void ShutDownPlugIns();

std::string HelperForType(const std::string& type); // for DosExecPgm; empty if none

} // namespace browser
