// Plug-in files: the modules named *.api in the folder plug_ins beside the language library, or
// in the folder of the host that VELLIXA_PLUG_INS names.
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
    RTWord window; // the frame that full screen was last started from, else the screen
    platform::Module* module;
};

VELX_API RTExtensionHandler* WIN_GetPlugInFileHandler();

// Loads each file and hands its UILPlugInFile to the procedure, while that returns true. Returns the
// record at which it stopped, or 0. Files that are not plug-ins are skipped silently.
VELX_API RTWord WIN_EnumPlugInFiles(UIPlugInFileEnumProc procedure, RTWord clientData);
