// The host function tables of the support layer: "Core", which a plug-in gets when it is set up, and
// "VelxSupport".
#pragma once

#include "platform/control/api.h"
#include "support/fixed.h"

struct HFTDefinition;
extern HFTDefinition coreTable, velxSupportTable;

// Fixed-point functions under the names that plug-ins know.
VELX_API Fixed RTHFTClientFixedMul(Fixed a, Fixed b);
VELX_API Fixed RTHFTClientFixedDiv(Fixed a, Fixed b);
VELX_API char* RTHFTClientFixedToCString(Fixed x, char* buffer, int32_t size, int16_t decimals);
VELX_API Fixed RTHFTClientCStringToFixed(const char* text);
