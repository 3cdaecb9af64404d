// The framework for plug-ins of the viewer.
//
// A plug-in defines kPlugIn and is built by plugin() of cmake/plugins.cmake. That links the entry
// (entry.cpp), which does the handshake and defines every function of the tables "Core", "VelxSupport",
// "Lum", "PDModel" and "PdScreen" as a call through its table. So the plug-in includes the host's
// headers and calls what they declare; a function that is in no table doesn't link. The platform
// layer is called directly.
//
// Each plug-in has its own copy of this library, and of the state in it.
#pragma once

#include "platform/control/modules/modules.h"
#include "support/extensions/extension.h"
#include "support/notifications.h"

struct PlugInDescription {
    const char* extensionName; // by which the viewer knows it
    const char* name;          // of its log

    // The texts of all languages stand in blocks, `stride` identifiers apart. Each block begins with
    // the code of its language; texts in front of the first block serve all languages.
    int stride;
    int languageString = 1; // the first block's code
    int captionString = 2;  // the plug-in's name, for the user

    // The stages; see support/extensions/extension.h. Each may be null.
    RTBool (*exportTables)();
    RTBool (*importReplaceAndRegister)();
    RTBool (*initialize)();
    void (*unload)();
};
extern const PlugInDescription kPlugIn;

// Set by the entry code.
struct PlugInBinding {
    platform::Module* module = nullptr; // has the plug-in's resources
    RTExtension* extension = nullptr;   // owns what the plug-in registers
    int32_t velxSupportVersion = 0, lumVersion = 0, pdModelVersion = 0, pdScreenVersion = 0;
};
inline PlugInBinding gPlugIn;

// Every procedure that is handed to the host goes through this.
template <class Procedure> Procedure* PlugSupCallback(Procedure* procedure) {
    void* address = reinterpret_cast<void*>(procedure);
    return procedure ? reinterpret_cast<Procedure*>(RTCallbackCreate(gPlugIn.extension, address)) : nullptr;
}

template <UINotification notification>
void PlugSupListen(typename UIListenerOf<notification>::Type listener, RTWord clientData = 0) {
    UIExtensionMgrRegisterNotification(notification, gPlugIn.extension,
                                       UIListener<notification>(PlugSupCallback(listener)), clientData);
}

// Serves a table of the plug-in's own, which is made at the first demand. For the export stage; the
// definition must stay. See support/extensions/hft.h for lists of entries.
bool PlugSupServeTable(HFTDefinition* definition);

// Calls an entry of another plug-in's table:
//     PlugSupEntry<decltype(NetJumpOpenURL)>(table, kNetJumpOpenURL)(doc, url, nullptr);
template <class Function> Function* PlugSupEntry(HFT table, int32_t selector) {
    return reinterpret_cast<Function*>(table[selector]);
}
