// Start and end of the support layer, and the configuration by which the host tells
// plug-ins what they run in.
#pragma once

#include "platform/control/api.h"
#include "support/types.h"

// Memory, errors, lists, pools, dictionaries and fixed-point numbers work without.
VELX_API void RTInitialize();
VELX_API void RTShutdown(); // closes the files that are still open

// The value of a key, or -1. At the start "CanEdit" is 0 and "Product" the address of the
// name of the edition.
VELX_API RTWord RTGetConfiguration(RTAtom key);
VELX_API void RTSetConfiguration(RTAtom key, RTWord value);
