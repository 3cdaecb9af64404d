// Memory with purge procedures.
//
// All bulk data is allocated here. When the process's memory budget is reached,
// the registered purge procedures are asked to give memory back, highest
// priority first, until one of them does; then the allocation is tried once
// more. A purge procedure can therefore run inside any call that allocates: a
// cache must be consistent before it allocates. Purging takes the core lock, so a
// thread outside the core may wait for it when memory is short.
#pragma once

#include "platform/control/api.h"
#include "support/types.h"

#include <memory>
#include <new>

// Null when there is no memory. A size of 0 gives one byte.
VELX_API void* RTmalloc(int32_t size);
VELX_API void* RTcalloc(int32_t count, int32_t size);
VELX_API void* RTrealloc(void* block, int32_t size);

// The same, but raise kErrorOutOfMemory instead of returning null.
VELX_API void* RTSureMalloc(int32_t size);
VELX_API void* RTSureCalloc(int32_t count, int32_t size);
VELX_API void* RTSureRealloc(void* block, int32_t size);

// For large blocks such as pixels and paths, which may need the memory of many small caches:
// purges until the allocation succeeds. Returns null if nothing more can be evicted.
VELX_API void* RTInsistentMalloc(int32_t size);

VELX_API void RTfree(void* block);
VELX_API void RTFreeSecret(void* block); // for passwords and keys: overwrites the block first

// What is left of the memory budget.
VELX_API uint32_t RTMemAvail();

// Frees about `amount` bytes (0: anything, negative: as much as possible) and
// returns whether it freed something. Must not throw.
using MemPurgeProc = RTBool (*)(int32_t amount, RTWord clientData);

VELX_API void MemRegisterClientCallback(MemPurgeProc procedure, RTWord clientData, uint32_t priority);
VELX_API void MemUnregisterClientCallback(MemPurgeProc procedure, RTWord clientData);

// Runs the purge procedures until one frees something.
VELX_API RTBool MemInvokeClientCallbacks(int32_t amount);

inline constexpr int32_t kRTDebugPurgeAll = 12;
// The operation kRTDebugPurgeAll purges everything that can be purged.
VELX_API int32_t RTDebug(int32_t operation, RTWord, RTWord);

// A block that frees itself.
struct RTFreeBlock {
    void operator()(void* block) const { RTfree(block); }
};
template <class T = uint8_t> using RTBlock = std::unique_ptr<T[], RTFreeBlock>;

// Lets objects and containers live in this memory:
//   struct Decoder : RTAllocated { ... };      new Decoder
//   std::vector<uint8_t, RTAllocator<uint8_t>>
struct RTAllocated {
    static void* operator new(size_t size) { return RTSureMalloc(int32_t(size)); }
    static void operator delete(void* block) { RTfree(block); }
};

VELX_API void*
RTAllocateLarge(size_t size); // purges until it succeeds, otherwise raises; sizes above 2 GB are refused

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
