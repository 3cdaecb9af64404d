// Icons that come as the bytes of a PNG file.
#pragma once

#include "platform/windows/pointer.h"

namespace platform {
VELX_TYPE HPOINTER PointerFromPng(Resource file); // 0 when it is none
}
