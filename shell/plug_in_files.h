// Finds and loads the viewer's plug-ins. They are the modules named *.api in the folder plug_ins next to the
// language library. The environment variable VELLIXA_PLUG_INS can name another folder of the host.
#pragma once

#include "platform/control/modules/modules.h"
#include "support/extensions/extension.h"
#include "viewer/base/app_server.h"

#include <string>

struct UILPlugInFile {
    std::string path;
    RTBool (*entry)(int32_t hostVersion, int32_t* version, RTSetupProc* setup, const void* platformData);
    platform::Module* module;
};

// The last argument of PlugInMain, the entry point of a plug-in.
struct UILPlugInPlatformData {
    RTWord window; // the frame in which full screen was last started, or the desktop window
    platform::Module* module;
};

VELX_API RTExtensionHandler* WIN_GetPlugInFileHandler();

// Loads each plug-in file and calls `procedure` with a pointer to its UILPlugInFile, until `procedure`
// returns false. Returns the pointer for which `procedure` returned false, or 0 if there was none. Silently
// skips files that are not plug-ins.
VELX_API RTWord WIN_EnumPlugInFiles(UIPlugInFileEnumProc procedure, RTWord clientData);
