// Starts and ends the viewer. The shell should register its servers for the application, the system and
// alerts before it calls UIAppInit.
#pragma once

#include "support/error.h"
#include "support/extensions/hft.h"
#include "viewer/base/types.h"

using UIStartupProgressProc = void (*)(const char* message);
using UIStartupProc = void (*)();

// Starts the libraries, the application and the plug-ins. Any parameter that is a procedure may be null. If
// the start fails, shows a message and returns false. UIAppShutdown can then end what has been started.
//
// `replaceServers` is called before the preferences are read. In this procedure, the shell registers its view
// classes and its remaining servers. Some of them replace built-in ones.
VELX_API RTBool UIAppInit(RTTopHandler topHandler, int32_t imageCacheBytes, int32_t pageCacheBytes,
                          UIStartupProgressProc progress, RTWord unused, UIStartupProc replaceServers,
                          UIStartupProc beforePlugIns);

// Saves the preferences, closes all documents without asking the user, and shuts down the viewer and its
// libraries.
VELX_API void UIAppShutdown();

// Handles an error that nothing else handles: shows a message and quits the application. UIAppInit uses this
// function if its parameter `topHandler` is null.
VELX_API void DefaultRaiseWithoutHandler(RTErrorCode error);

// Passes the preferences on to the toolbar, the panes and the document model.
VELX_API void UIAppApplyPrefs();

// Returns the table "PdScreen" (see pdscreen.h). All versions up to 0x20002 have the same table. Returns null
// for later versions.
VELX_API HFT ProvidePdScreenHFT(HFTServer* server, int32_t version, RTWord clientData);
VELX_API void DestroyPdScreenHFT(HFTServer* server, RTWord clientData);
VELX_API HFT UIAppBuildPdScreenHFT(HFTServer* server);
