// Content machines that run a form or a glyph procedure on its own, without the page that uses it.
// Internal to docmodel.
#pragma once

#include "content/content_api.h"

struct PDMachineDestroyer {
    void operator()(PDContentMachine* machine) const { PDContentMachineDestroy(machine); }
};
using PDMachinePtr = std::unique_ptr<PDContentMachine, PDMachineDestroyer>;

// Creates a machine that runs `form`. If `resources` is null, the form's own resources are used. `setup.file`
// is ignored.
PDMachinePtr PDLumObjNewMachine(LumObj form, LumObj resources, const PDRunSetup& setup);
