// For plug-ins; the program itself uses std::vector.
//
// Byte buffers without the 64 KB limit: items are spread over segments and addressed by
// handles, the number of the segment (from 1) in the high 16 bits and the offset in the
// low ones. An item must fit into one segment.
#pragma once

#include "platform/control/api.h"

#include <cstdint>

struct SegRecLst;

// A new segment starts when an item would make the last one larger than `segmentSize`
// bytes; 0 lets segments grow as far as they can. Null when there is no memory.
VELX_API SegRecLst* NewSegRecLst(int32_t segmentSize);
VELX_API void SegRecLstDispose(SegRecLst* buffer);

// A copy of the bytes, or zeros for null. Raises when there is no room or memory.
VELX_API uint32_t SegRecLstAppend(SegRecLst* buffer, const void* bytes, uint16_t length);
VELX_API void* SegRecLstGetItem(SegRecLst* buffer, uint32_t handle);
VELX_API void SegRecLstShrink(SegRecLst* buffer); // when nothing more will come
