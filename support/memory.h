// Allocation of memory within a budget, and the procedures that free memory when it is short.
//
// Bulk data, such as images and the data of streams, is allocated with these functions. When the process has
// reached its memory budget, the registered purge procedures are called until one of them has freed
// something. Then the allocation is tried again.
//
// A purge procedure can run inside any function that allocates, so a cache must be in a consistent state
// before it allocates. Purging also takes the core lock (support/core_lock.h). A thread that does not hold
// this lock may have to wait for it.
#pragma once

#include "platform/control/api.h"
#include "support/types.h"

#include <memory>
#include <new>

// These functions return null if there is not enough memory. For a size of 0, RTmalloc and RTcalloc allocate
// one byte, but RTrealloc frees an existing block and returns null.
VELX_API void* RTmalloc(int32_t size);
VELX_API void* RTcalloc(int32_t count, int32_t size);
VELX_API void* RTrealloc(void* block, int32_t size);

// These functions do the same as RTmalloc, RTcalloc and RTrealloc, but raise kErrorOutOfMemory instead of
// returning null. For a size of 0, RTSureRealloc shrinks the block to one byte.
VELX_API void* RTSureMalloc(int32_t size);
VELX_API void* RTSureCalloc(int32_t count, int32_t size);
VELX_API void* RTSureRealloc(void* block, int32_t size);

// Allocates a large block, which may need the memory of many small caches. Calls purge procedures until the
// allocation succeeds. Returns null if nothing more can be freed.
VELX_API void* RTInsistentMalloc(int32_t size);

VELX_API void RTfree(void* block);
VELX_API void RTFreeSecret(void* block); // for passwords and keys: overwrites the block first

// Returns how many bytes are left of the memory budget, but at most INT32_MAX.
VELX_API uint32_t RTMemAvail();

// A purge procedure, which should free about `amount` bytes, for example those of a cache. 0 stands for any
// amount, and a negative number for as much as possible. Returns whether it has freed something. Must not
// throw an exception.
using MemPurgeProc = RTBool (*)(int32_t amount, RTWord clientData);

VELX_API void MemRegisterClientCallback(MemPurgeProc procedure, RTWord clientData, uint32_t priority);
VELX_API void MemUnregisterClientCallback(MemPurgeProc procedure, RTWord clientData);

// Calls the purge procedures, beginning with the highest priority, until one of them has freed something.
// Returns whether one has. Does nothing during a purge.
VELX_API RTBool MemInvokeClientCallbacks(int32_t amount);

inline constexpr int32_t kRTDebugPurgeAll = 12;
// The operation kRTDebugPurgeAll frees all memory that the purge procedures can free. No other operation has
// an effect.
VELX_API int32_t RTDebug(int32_t operation, RTWord, RTWord);

// The deleter of RTBlock, a smart pointer to a block from RTmalloc.
struct RTFreeBlock {
    void operator()(void* block) const { RTfree(block); }
};
template <class T = uint8_t> using RTBlock = std::unique_ptr<T[], RTFreeBlock>;

// A base class for objects that are allocated with RTSureMalloc. RTAllocator allocates the elements of
// containers with RTAllocateLarge:
//   struct Decoder : RTAllocated { ... };      new Decoder
//   std::vector<uint8_t, RTAllocator<uint8_t>>
struct RTAllocated {
    static void* operator new(size_t size) { return RTSureMalloc(int32_t(size)); }
    static void operator delete(void* block) { RTfree(block); }
};

// Allocates a block like RTInsistentMalloc, but raises kErrorOutOfMemory if that fails.
VELX_API void* RTAllocateLarge(size_t size);

template <class T> struct RTAllocator {
    using value_type = T;
    RTAllocator() = default;
    template <class U> RTAllocator(const RTAllocator<U>&) {}
    T* allocate(size_t count) {
        if (count > SIZE_MAX / sizeof(T)) throw std::bad_array_new_length();
        return static_cast<T*>(RTAllocateLarge(count * sizeof(T)));
    }
    void deallocate(T* block, size_t) { RTfree(block); }
    template <class U> bool operator==(const RTAllocator<U>&) const { return true; }
};
