// Starting and ending the support layer, and the configuration values by which the host tells plug-ins about
// itself.
#pragma once

#include "platform/control/api.h"
#include "support/types.h"

// Starts the support layer. Memory, errors, lists, pools, dictionaries and fixed-point numbers can be used
// without this.
VELX_API void RTInitialize();
VELX_API void RTShutdown(); // closes the files that are still open

// Returns the configuration value of a key, or -1 if there is none. RTInitialize sets "Product" to the name
// of the product's edition, a C string. It sets "CanEdit" to 0, unless the host has set that value before.
VELX_API RTWord RTGetConfiguration(RTAtom key);
VELX_API void RTSetConfiguration(RTAtom key, RTWord value);
