// Memory for the pixels of windows and of pages to print, which the budget (memory.h) does not limit.
#pragma once

#include "platform/control/api.h"

#include <cstddef>

namespace platform {

// Cleared; in huge pages if the program has called TuneHeapForBitmaps. Freed with std::free. Throws
// std::bad_alloc.
VELX_TYPE void* AllocatePixels(size_t size);

} // namespace platform
