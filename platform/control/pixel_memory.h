// Allocates memory for the pixels of windows and printed pages, outside the memory budget (memory.h).
#pragma once

#include "platform/control/api.h"

#include <cstddef>

namespace platform {

// Returns a block filled with zeros. After TuneHeapForBitmaps, the host is asked to use huge pages for the
// block. Free the block with std::free. Throws std::bad_alloc if there is no memory.
VELX_TYPE void* AllocatePixels(size_t size);

} // namespace platform
