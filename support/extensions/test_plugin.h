// Loads plug-ins in tests.
#pragma once

#include "platform/control/modules/modules.h"
#include "support/extensions/extension.h"

// The `load` procedure of an extension handler for tests. The handler data is the name of the plug-in's
// module.
inline RTBool LoadPlugIn(RTExtensionHandler*, RTWord name, RTSetupProc* setup, int32_t* version) {
    platform::Module* module = platform::LoadModule(reinterpret_cast<const char*>(name));
    auto main = module ? reinterpret_cast<RTBool (*)(int32_t, int32_t*, RTSetupProc*)>(
                             platform::ModuleEntry(module, "PlugInMain"))
                       : nullptr;
    return main && main(0x30000, version, setup);
}
