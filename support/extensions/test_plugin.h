// For the tests: plug-ins in modules.
#pragma once

#include "platform/control/modules/modules.h"
#include "support/extensions/extension.h"

// The load procedure of an extension handler whose data is the module's name.
inline RTBool LoadPlugIn(RTExtensionHandler*, RTWord name, RTSetupProc* setup, int32_t* version) {
    platform::Module* module = platform::LoadModule(reinterpret_cast<const char*>(name));
    auto main = module ? reinterpret_cast<RTBool (*)(int32_t, int32_t*, RTSetupProc*)>(
                             platform::ModuleEntry(module, "PlugInMain"))
                       : nullptr;
    return main && main(0x30000, version, setup);
}
