// Extensions: plug-ins of any kind, and the host itself.
//
// Each kind of extension has a handler, which loads, unloads and names its extensions. When the program
// starts, all extensions go through four stages. Each stage is completed for all of them before the next one
// begins. So every function table exists before another plug-in asks for it:
//
//   handshake   the plug-in tells its name and its procedures for the other stages
//   export      it creates its own host function tables
//   import      it gets the tables of others, replaces entries in them, and registers what it adds
//   initialize  it begins its work
//
// An extension that fails is reported and unloaded, and the others continue.
#pragma once

#include "support/extensions/hft.h"

inline constexpr RTErrorCode kErrorHandshake = 0x400B0003;
inline constexpr RTErrorCode kErrorStageFailed = 0x400B0004;
inline constexpr RTErrorCode kErrorExtensionNameTaken = 0x400B0005;
inline constexpr RTErrorCode kErrorCannotLoad = 0x400B0008;

inline constexpr int32_t kHandshakeVersion = 0x20000; // the only version

// --- What a plug-in sees ---------------------------------------------------

struct RTExtension;

struct RTHandshakeData {
    int32_t version;
    RTAtom hostName;
    // The plug-in fills in the following fields. The procedures may be null.
    RTAtom name;
    RTBool (*exportTables)();
    RTBool (*importReplaceAndRegister)();
    RTBool (*initialize)();
    void (*unload)();
};
using RTHandshakeProc = RTBool (*)(int32_t version, RTHandshakeData* data);

struct RTSetupData {
    int32_t version;
    RTExtension* extension;
    HFT core;                  // the table "Core"
    RTHandshakeProc handshake; // set by the plug-in
};
using RTSetupProc = RTBool (*)(int32_t version, RTSetupData* data);

// --- Handlers --------------------------------------------------------------

// A handler for one kind of extension. A handler for plug-ins needs `load` and `getName`. The other
// procedures may be null.
struct RTExtensionHandler {
    int32_t size = sizeof(RTExtensionHandler);
    RTBool (*load)(RTExtensionHandler* handler, RTWord handlerData, RTSetupProc* setup,
                   int32_t* version) = nullptr;
    void (*unload)(RTExtensionHandler* handler, RTWord handlerData) = nullptr;
    // Writes the display name of the extension to `buffer`, and returns its length. If `buffer` is null,
    // returns the length of the complete name.
    int32_t (*getName)(RTExtensionHandler* handler, RTWord handlerData, char* buffer, int32_t size) = nullptr;
    // Returns an address at which the host can call the extension's `procedure`.
    void* (*callbackCreate)(RTExtensionHandler* handler, RTWord handlerData, void* procedure) = nullptr;
    void (*callbackDestroy)(RTExtensionHandler* handler, RTWord handlerData, void* callback) = nullptr;
};

VELX_API void RTRegisterExtensionHandlerByName(RTAtom name, RTExtensionHandler* handler);
VELX_API RTExtensionHandler* RTGetExtensionHandlerByName(RTAtom name);

// Calls `procedure` for each handler until it returns false. Returns the handler for which `procedure` has
// returned false, or null.
using RTHandlerEnumProc = RTBool (*)(RTExtensionHandler* handler, RTWord clientData);
VELX_API RTExtensionHandler* RTEnumExtensionHandlers(RTHandlerEnumProc procedure, RTWord clientData);

// --- Extensions ------------------------------------------------------------

extern "C" VELX_TYPE RTExtension* gRTExtension; // the host itself

VELX_API RTExtension* RTExtensionNew(RTAtom handlerName, RTWord handlerData);
VELX_API RTWord RTExtensionGetHandlerData(const RTExtension* extension);
VELX_API void RTExtensionSetName(RTExtension* extension, RTAtom name);
VELX_API int32_t RTExtensionGetUIName(RTExtension* extension, char* buffer, int32_t size);

// Calls `procedure` for each extension except the host until it returns false. Returns the extension for
// which `procedure` has returned false, or null.
using RTExtensionEnumProc = RTBool (*)(RTExtension* extension, RTWord clientData);
VELX_API RTExtension* RTEnumExtensions(RTExtensionEnumProc procedure, RTWord clientData, RTBool skipUnloaded);

// Returns the address at which the host can call a procedure of an extension. This is `procedure` itself,
// unless the extension's handler has a `callbackCreate`.
VELX_API void* RTCallbackCreate(RTExtension* extension, void* procedure);
VELX_API void RTCallbackDestroy(RTExtension* extension, void* callback);
VELX_API void RTCallbackDestroy_20(void* callback); // for callbacks of extensions that are plug-in files

// --- Start and end ---------------------------------------------------------

enum RTExtensionStage : int32_t {
    kStageHandshake,
    kStageExport,
    kStageImport,
    kStageInitialize,
    kStageUnload
};

// The host calls an RTStageProgressProc before an extension goes through a stage, and an RTStageErrorProc if
// the extension has failed in a stage. Both may be null.
using RTStageProgressProc = void (*)(RTExtension* extension, int32_t stage, RTWord clientData);
using RTStageErrorProc = void (*)(RTExtension* extension, int32_t stage, RTErrorCode error,
                                  RTWord clientData);

VELX_API void RTExtensionMgrInitAllExtensions(RTStageProgressProc progress, RTStageErrorProc error,
                                              RTWord clientData);
VELX_API void RTExtensionUnload(RTExtension* extension);
VELX_API void RTExtensionMgrUnloadAllExtensions(RTStageProgressProc progress, RTStageErrorProc error,
                                                RTWord clientData);

void RTExtensionMgrInit();
void RTExtensionMgrShutdown();
