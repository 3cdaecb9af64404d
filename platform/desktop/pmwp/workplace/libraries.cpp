// Loads the class libraries that come with the desktop. Each exports the function `bool InstallObjects()`,
// which registers its classes and creates its objects. It is called at every start until it returns true, so
// objects that the user deletes later are not created again.
#include "platform/control/bytes.h"
#include "platform/desktop/pmwp/workplace/workplace.h"

namespace platform::desktop {

void InstallLibraries() {
    constexpr char kInstalled[] = "PM_Workplace:Installed";
    Profile& user = TheWorkplace().user;
    for (const char* name : {"DOCCLASS", "TRAYBAR", "WRDCLASS"}) {
        Module* module = user.Read(kInstalled, name).empty() ? LoadModule(name) : nullptr;
        void* entry = module ? ModuleEntry(module, "InstallObjects") : nullptr;
        if (entry && reinterpret_cast<bool (*)()>(entry)()) user.Write(kInstalled, name, Terminated("Y"));
    }
}

} // namespace platform::desktop
