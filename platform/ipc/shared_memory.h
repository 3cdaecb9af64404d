// Memory that several processes share at the same address, which is below 2 GB and fits into 32 bits.
//
// A new block is filled with zeros. It exists until the last process that has it frees it or ends. A faulty
// process may have written its contents, so compare each length in them with SharedBytesAt.
#pragma once

#include "platform/control/processes/processes.h"

#include <cstddef>

// Allocates a shared block. `name` is null or begins with \SHAREMEM\, and its case does not matter. Returns
// ERROR_ALREADY_EXISTS if the name is in use, and ERROR_INVALID_NAME if it is not valid.
VELX_API APIRET DosAllocSharedMem(void** block, const char* name, size_t size);
// Opens the shared block with this name, or returns ERROR_FILE_NOT_FOUND if there is none.
VELX_API APIRET DosGetNamedSharedMem(void** block, const char* name);
// Opens the shared block that begins at the address `block`. A block has the same address in every process,
// so another process can tell this one the address. Returns ERROR_INVALID_ADDRESS if no block begins there.
VELX_API APIRET DosGetSharedMem(const void* block);

// Gives a shared block to another process, which must free it later. Nothing changes if that process already
// has the block. Returns ERROR_INVALID_PROCID unless the process uses windows, owns a queue or has a shared
// block.
VELX_API APIRET DosGiveSharedMem(const void* block, PID process);

// Frees a shared block. Call this once for each time that this process has allocated or opened the block. A
// block that another process has given to this one (DosGiveSharedMem) counts as opened once, unless this
// process already had the block at that time. Returns ERROR_INVALID_ADDRESS if this process has no block at
// the address `block`.
VELX_API APIRET DosFreeMem(const void* block);

namespace platform {

// Returns the number of bytes from `address` to the end of its shared block, or 0 if this process has no such
// block.
VELX_TYPE size_t SharedBytesAt(const void* address);

} // namespace platform
