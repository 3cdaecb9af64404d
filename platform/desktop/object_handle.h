// The type of an object's handle. It has a header of its own, because most code that stores or passes handles
// calls no function of objects.h.
#pragma once

#include <cstdint>

using HOBJECT = uint32_t; // 0: none. The upper half is the kind, the lower half a number
