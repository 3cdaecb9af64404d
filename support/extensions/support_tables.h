// The two host function tables of the support layer. A plug-in gets the table "Core" when it is set up, and
// asks for "VelxSupport" by its name.
#pragma once

#include "platform/control/api.h"
#include "support/fixed.h"

struct HFTDefinition;
extern HFTDefinition coreTable, velxSupportTable;

// The functions FixedMul, FixedDiv, FixedToCString and CStringToFixed, under the names that plug-ins know.
VELX_API Fixed RTHFTClientFixedMul(Fixed a, Fixed b);
VELX_API Fixed RTHFTClientFixedDiv(Fixed a, Fixed b);
VELX_API char* RTHFTClientFixedToCString(Fixed x, char* buffer, int32_t size, int16_t decimals);
VELX_API Fixed RTHFTClientCStringToFixed(const char* text);
