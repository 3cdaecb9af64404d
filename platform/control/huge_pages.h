// Memory in pages of 2 MB.
//
// The first touch of each page of memory is a fault, and with pages of 4 KB the faults of a bitmap
// take longer than drawing on it. Most hosts give huge pages only on request.
// Internal to platform/control.
#pragma once

#include <cstddef>

namespace platform {

// To be called for each new block from the host's allocator. It affects only speed.
void PreferHugePages(void* block, size_t size);

} // namespace platform
