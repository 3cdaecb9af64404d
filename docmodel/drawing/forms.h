// Machines for forms and glyph procedures that are run by themselves.
// Internal to docmodel.
#pragma once

#include "content/content_api.h"

struct PDMachineDestroyer {
    void operator()(PDContentMachine* machine) const { PDContentMachineDestroy(machine); }
};
using PDMachinePtr = std::unique_ptr<PDContentMachine, PDMachineDestroyer>;

// Null resources: its own. The file of the setup is that of the document.
PDMachinePtr PDLumObjNewMachine(LumObj form, LumObj resources, const PDRunSetup& setup);
