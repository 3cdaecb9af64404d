// Byte buffers that can have more than 64 KB, for programs that link to the core library. The suite itself
// uses std::vector.
//
// The items in a buffer are distributed over segments. The handle of an item has the number of its segment,
// counted from 1, in the high 16 bits, and its offset in the segment in the low 16 bits. An item must fit
// into one segment.
#pragma once

#include "platform/control/api.h"

#include <cstdint>

struct SegRecLst;

// Creates a buffer whose segments have `segmentSize` bytes. An item starts a new segment if it would leave
// fewer than 4 bytes of the last segment free. If `segmentSize` is 0, segments grow up to the limit of 64 KB.
// Returns null if the first segment can't be allocated.
VELX_API SegRecLst* NewSegRecLst(int32_t segmentSize);
VELX_API void SegRecLstDispose(SegRecLst* buffer);

// Appends a copy of the bytes, or zeros if `bytes` is null, and returns the handle of this item. Raises an
// error if there is no more room or memory.
VELX_API uint32_t SegRecLstAppend(SegRecLst* buffer, const void* bytes, uint16_t length);
VELX_API void* SegRecLstGetItem(SegRecLst* buffer, uint32_t handle);
VELX_API void SegRecLstShrink(SegRecLst* buffer); // frees unused memory when the buffer is complete
