// Memory in pages of 2 MB.
//
// The first touch of each page of memory is a fault, and with pages of 4 KB the faults of a bitmap
// take longer than drawing on it. Most hosts give huge pages only to those who ask.
// Internal to platform/control.
#pragma once

#include <cstddef>

namespace platform {

// To be told of each block that the host's allocator has just given. Only speed depends on it.
void PreferHugePages(void* block, size_t size);

} // namespace platform
