// Extensions: plug-ins of any kind, and the host itself.
//
// A handler is responsible for one kind: it loads, unloads and names such extensions. At the
// start all extensions go through four stages, each stage over all of them before the next
// begins, so that every table exists before it is requested:
//
//   handshake   the plug-in gives its name and its procedures for the other stages
//   export      it makes its host function tables
//   import      it gets the tables of others, replaces entries, registers what it adds
//   initialize  it starts to work
//
// One that fails is reported and unloaded; the others continue.
#pragma once

#include "support/extensions/hft.h"

inline constexpr RTErrorCode kErrorHandshake = 0x400B0003;
inline constexpr RTErrorCode kErrorStageFailed = 0x400B0004;
inline constexpr RTErrorCode kErrorExtensionNameTaken = 0x400B0005;
inline constexpr RTErrorCode kErrorCannotLoad = 0x400B0008;

inline constexpr int32_t kHandshakeVersion = 0x20000; // the only one there is

// --- What a plug-in sees ---------------------------------------------------

struct RTExtension;

struct RTHandshakeData {
    int32_t version;
    RTAtom hostName;
    // To be filled in by the plug-in. The procedures may be null.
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
    RTHandshakeProc handshake; // to be filled in by the plug-in
};
using RTSetupProc = RTBool (*)(int32_t version, RTSetupData* data);

// --- Handlers --------------------------------------------------------------

// All procedures but getName may be null.
struct RTExtensionHandler {
    int32_t size = sizeof(RTExtensionHandler);
    RTBool (*load)(RTExtensionHandler* handler, RTWord handlerData, RTSetupProc* setup,
                   int32_t* version) = nullptr;
    void (*unload)(RTExtensionHandler* handler, RTWord handlerData) = nullptr;
    // The name for the user; returns its length, which is the length needed when the buffer is null.
    int32_t (*getName)(RTExtensionHandler* handler, RTWord handlerData, char* buffer, int32_t size) = nullptr;
    // A form of the procedure in which the extension can be called.
    void* (*callbackCreate)(RTExtensionHandler* handler, RTWord handlerData, void* procedure) = nullptr;
    void (*callbackDestroy)(RTExtensionHandler* handler, RTWord handlerData, void* callback) = nullptr;
};

VELX_API void RTRegisterExtensionHandlerByName(RTAtom name, RTExtensionHandler* handler);
VELX_API RTExtensionHandler* RTGetExtensionHandlerByName(RTAtom name);

// Enumerations stop when the procedure returns false, and return where they stopped.
using RTHandlerEnumProc = RTBool (*)(RTExtensionHandler* handler, RTWord clientData);
VELX_API RTExtensionHandler* RTEnumExtensionHandlers(RTHandlerEnumProc procedure, RTWord clientData);

// --- Extensions ------------------------------------------------------------

extern "C" VELX_TYPE RTExtension* gRTExtension; // the host

VELX_API RTExtension* RTExtensionNew(RTAtom handlerName, RTWord handlerData);
VELX_API RTWord RTExtensionGetHandlerData(const RTExtension* extension);
VELX_API void RTExtensionSetName(RTExtension* extension, RTAtom name);
VELX_API int32_t RTExtensionGetUIName(RTExtension* extension, char* buffer, int32_t size);

using RTExtensionEnumProc = RTBool (*)(RTExtension* extension, RTWord clientData);
VELX_API RTExtension* RTEnumExtensions(RTExtensionEnumProc procedure, RTWord clientData, RTBool skipUnloaded);

// Every procedure that a plug-in hands to the host is made a callback first.
VELX_API void* RTCallbackCreate(RTExtension* extension, void* procedure);
VELX_API void RTCallbackDestroy(RTExtension* extension, void* callback);
VELX_API void RTCallbackDestroy_20(void* callback); // of an extension from a plug-in file

// --- Start and end ---------------------------------------------------------

enum RTExtensionStage : int32_t {
    kStageHandshake,
    kStageExport,
    kStageImport,
    kStageInitialize,
    kStageUnload
};

// Either may be null.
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
