// The two host function tables of the support layer: "Core", which a plug-in gets at its
// handshake, and "VelxSupport", which it asks for by name.
#pragma once

#include "platform/control/api.h"
#include "support/fixed.h"

struct HFTDefinition;
extern HFTDefinition coreTable, velxSupportTable;

// FixedMul, FixedDiv, FixedToCString and CStringToFixed for plug-ins.
VELX_API Fixed RTHFTClientFixedMul(Fixed a, Fixed b);
VELX_API Fixed RTHFTClientFixedDiv(Fixed a, Fixed b);
VELX_API char* RTHFTClientFixedToCString(Fixed x, char* buffer, int32_t size, int16_t decimals);
VELX_API Fixed RTHFTClientCStringToFixed(const char* text);
