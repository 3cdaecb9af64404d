// The framework for plug-ins of the viewer.
//
// A plug-in defines kPlugIn, and is built by plugin() in cmake/plugins.cmake. That function links entry.cpp,
// which does the handshake with the viewer, and defines every function of the tables "Core", "VelxSupport",
// "Lum", "PDModel" and "PdScreen" as a call through its table. So the plug-in can call the functions in the
// viewer's headers. A function in no table causes a link error. The functions of the platform are called
// directly.
//
// Each plug-in has its own copy of this library and of its global variables.
#pragma once

#include "platform/control/modules/modules.h"
#include "support/extensions/extension.h"
#include "support/notifications.h"

struct PlugInDescription {
    const char* extensionName; // identifies the plug-in to the viewer
    const char* name;          // name of the plug-in's log file

    // The texts of a plug-in are in blocks, one for each language. Each block begins with the code of its
    // language. `stride` is the difference between the identifiers of a text in consecutive blocks. Texts
    // before the first block are used for all languages.
    int stride;
    int languageString = 1; // identifier of the first block's language code
    int captionString = 2;  // identifier of the plug-in's name for the user

    // The first three functions are called in this order while the viewer starts, and `unload` when it ends.
    // Each may be null. support/extensions/extension.h explains them.
    RTBool (*exportTables)();
    RTBool (*importReplaceAndRegister)();
    RTBool (*initialize)();
    void (*unload)();
};
extern const PlugInDescription kPlugIn;

// Facts about the plug-in and the viewer, which entry.cpp sets when the plug-in is loaded.
struct PlugInBinding {
    platform::Module* module = nullptr; // has the plug-in's resources
    RTExtension* extension = nullptr;   // owns what the plug-in registers
    int32_t velxSupportVersion = 0, lumVersion = 0, pdModelVersion = 0, pdScreenVersion = 0;
};
inline PlugInBinding gPlugIn;

// Converts a procedure to a callback. Every procedure that a plug-in passes to the viewer must be converted.
template <class Procedure> Procedure* PlugSupCallback(Procedure* procedure) {
    void* address = reinterpret_cast<void*>(procedure);
    return procedure ? reinterpret_cast<Procedure*>(RTCallbackCreate(gPlugIn.extension, address)) : nullptr;
}

template <UINotification notification>
void PlugSupListen(typename UIListenerOf<notification>::Type listener, RTWord clientData = 0) {
    UIExtensionMgrRegisterNotification(notification, gPlugIn.extension,
                                       UIListener<notification>(PlugSupCallback(listener)), clientData);
}

// Offers a table of functions to other plug-ins. Call this in `exportTables`. `definition` must stay valid.
// support/extensions/hft.h explains how to define a table.
bool PlugSupServeTable(HFTDefinition* definition);

// Returns a function from the table of another plug-in, for example NetJumpOpenURL:
//     PlugSupEntry<decltype(NetJumpOpenURL)>(table, kNetJumpOpenURL)(doc, url, nullptr);
template <class Function> Function* PlugSupEntry(HFT table, int32_t selector) {
    return reinterpret_cast<Function*>(table[selector]);
}
