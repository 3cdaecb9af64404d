// Start and end of the viewer. The application, system and alert servers are registered before.
#pragma once

#include "support/error.h"
#include "support/extensions/hft.h"
#include "viewer/base/types.h"

using UIStartupProgressProc = void (*)(const char* message);
using UIStartupProc = void (*)();

// Starts the libraries, the application and the plug-ins. Every procedure may be null. `replaceServers`
// registers all further servers and the shell's view classes, before the preferences are read.
// A failure is shown to the user; UIAppShutdown then undoes what was done.
VELX_API RTBool UIAppInit(RTTopHandler topHandler, int32_t imageCacheBytes, int32_t pageCacheBytes,
                          UIStartupProgressProc progress, RTWord unused, UIStartupProc replaceServers,
                          UIStartupProc beforePlugIns);

// Saves the preferences and closes all documents without asking.
VELX_API void UIAppShutdown();

// The top-level error handler if the shell has none: shows a message and quits.
VELX_API void DefaultRaiseWithoutHandler(RTErrorCode error);

// Passes the preferences on to the toolbar, the panes and the document model. Part of UIAppInit.
VELX_API void UIAppApplyPrefs();

// The server of the table "PdScreen" (see pdscreen.h). Every version up to 0x20002 gets the same table,
// which is built when it is first asked for.
VELX_API HFT ProvidePdScreenHFT(HFTServer* server, int32_t version, RTWord clientData);
VELX_API void DestroyPdScreenHFT(HFTServer* server, RTWord clientData);
VELX_API HFT UIAppBuildPdScreenHFT(HFTServer* server);
