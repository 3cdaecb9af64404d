// Sample variables and functions. One source file of each web plug-in includes this header to export them,
// but nothing in the system uses them.
#pragma once

#include "platform/control/modules/modules.h"

VELX_API int32_t data1, data2;
int32_t data1, data2;
static int32_t data3;

VELX_API int32_t function1() { return data1; }
VELX_API int32_t function2() { return data2; }
static int32_t function3() { return data3; }

VELX_ORDINALS = {{1, reinterpret_cast<void*>(function3)}, {}};
