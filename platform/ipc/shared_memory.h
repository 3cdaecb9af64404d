// Memory that several processes see at the same address, which is below 2 GB and so fits 32 bits.
//
// A block starts cleared and lasts until the last process that has it frees it or ends, even by a crash. What
// is in it was written by another process: check lengths against SharedBytesAt.
#pragma once

#include "platform/control/processes/processes.h"

#include <cstddef>

// `name` is null or begins with \SHAREMEM\; case does not matter. ERROR_ALREADY_EXISTS, ERROR_INVALID_NAME.
VELX_API APIRET DosAllocSharedMem(void** block, const char* name, size_t size);
VELX_API APIRET DosGetNamedSharedMem(void** block, const char* name); // ERROR_FILE_NOT_FOUND
VELX_API APIRET DosGetSharedMem(const void* block);                   // ERROR_INVALID_ADDRESS

// When this returns the other process has the block, and has to free it. It is one that uses
// windows, owns a queue or has a block; else ERROR_INVALID_PROCID. If it has this block already,
// nothing changes.
VELX_API APIRET DosGiveSharedMem(const void* block, PID process);

// Once for each time that it was allocated, got or given. ERROR_INVALID_ADDRESS for anything else.
VELX_API APIRET DosFreeMem(const void* block);

namespace platform {

// How many bytes there are from an address to the end of its block; 0 if this process has no such block.
VELX_TYPE size_t SharedBytesAt(const void* address);

} // namespace platform
