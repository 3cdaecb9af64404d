// Allocation with a retry after each purge, and the registry of purge procedures.
#include "support/memory.h"

#include "platform/control/memory.h"
#include "support/core_lock.h"
#include "support/error.h"

#include <algorithm>
#include <list>
#include <malloc.h>

namespace {

struct PurgeRecord {
    MemPurgeProc procedure; // null if it was unregistered during a purge
    RTWord clientData;
    uint32_t priority;
};

// The purge procedures, beginning with the highest priority, then in the order of their registration.
std::list<PurgeRecord> purgeRecords;
// Set while MemInvokeClientCallbacks walks the list. It stops nested purges and keeps records from
// being erased under the loop.
bool purging = false;

// Tries at most twice, the second time only if a purge procedure reports success. The procedures
// get 0 as the amount, not the real size.
template <class Attempt> void* AllocateWithPurge(Attempt attempt) {
    if (void* block = attempt()) return block;
    return MemInvokeClientCallbacks(0) ? attempt() : nullptr;
}

void* Sure(void* block) {
    if (!block) Raise(kErrorOutOfMemory);
    return block;
}

// Calls a purge procedure and returns whether it has freed something. Returns false after an error.
bool Purge(const PurgeRecord& record, int32_t amount) {
    bool freed = false;
    try {
        RTIgnoreErrors([&] { freed = record.procedure(amount, record.clientData); });
    } catch (const RTError&) {
    }
    return freed;
}

} // namespace

void* RTmalloc(int32_t size) {
    if (size < 0) return nullptr;
    // A size of 0 becomes 1, so that null means failure and not an empty block.
    return AllocateWithPurge([=] { return platform::Allocate(std::max(size, 1)); });
}

void* RTcalloc(int32_t count, int32_t size) {
    if (count < 0 || size < 0) return nullptr;
    // The factors are widened before they are multiplied: 65536 * 65536 would overflow an int32_t.
    size_t total = std::max<size_t>(size_t(count) * size_t(size), 1);
    return AllocateWithPurge([=] { return platform::AllocateCleared(total); });
}

void* RTrealloc(void* block, int32_t size) {
    if (!block) return RTmalloc(size);
    // A negative size leaves the old block allocated, whereas 0 frees it.
    if (size < 0) return nullptr;
    if (size == 0) {
        RTfree(block);
        return nullptr;
    }
    return AllocateWithPurge([=] { return platform::Reallocate(block, size); });
}

void* RTSureMalloc(int32_t size) { return Sure(RTmalloc(size)); }
void* RTSureCalloc(int32_t count, int32_t size) { return Sure(RTcalloc(count, size)); }
// For size 0, RTrealloc would free the block and return null, which Sure would report as out of
// memory.
void* RTSureRealloc(void* block, int32_t size) { return Sure(RTrealloc(block, size == 0 ? 1 : size)); }

void* RTInsistentMalloc(int32_t size) {
    if (size < 0) return nullptr;
    // Purges as often as needed, and gives up only when no procedure frees anything more.
    for (;;) {
        void* block = platform::Allocate(std::max(size, 1));
        if (block || !MemInvokeClientCallbacks(size)) return block;
    }
}

void* RTAllocateLarge(size_t size) {
    if (size > INT32_MAX) Raise(kErrorOutOfMemory);
    return Sure(RTInsistentMalloc(int32_t(size)));
}

void RTfree(void* block) { platform::Free(block); }
void RTFreeSecret(void* block) { platform::FreeSecret(block); }

uint32_t RTMemAvail() { return uint32_t(std::min<uint64_t>(platform::MemoryAvailable(), INT32_MAX)); }

void MemRegisterClientCallback(MemPurgeProc procedure, RTWord clientData, uint32_t priority) {
    // The strict comparison puts a new record behind those of equal priority: a new 5 in the list
    // 5, 5, 3 goes before the 3.
    auto place = std::find_if(purgeRecords.begin(), purgeRecords.end(),
                              [=](const PurgeRecord& record) { return record.priority < priority; });
    purgeRecords.insert(place, {procedure, clientData, priority});
}

void MemUnregisterClientCallback(MemPurgeProc procedure, RTWord clientData) {
    auto place = std::find_if(purgeRecords.begin(), purgeRecords.end(), [=](const PurgeRecord& record) {
        return record.procedure == procedure && record.clientData == clientData;
    });
    if (place == purgeRecords.end()) return;
    // Erasing the record that is being called would invalidate the iterator of the purge loop, so
    // it is only marked and removed after the loop.
    if (purging)
        place->procedure = nullptr;
    else
        purgeRecords.erase(place);
}

RTBool MemInvokeClientCallbacks(int32_t amount) {
    CoreLock inside; // the allocating thread may be outside the core
    // A purge procedure that allocates memory itself can get here again. It is told that nothing
    // was freed, which ends the recursion.
    if (purging) return false;
    purging = true;
    bool freed = false;
    for (const PurgeRecord& record : purgeRecords) {
        freed = record.procedure && Purge(record, amount);
        // Procedures of lower priority are spared as soon as one has freed something. A further
        // call starts again from the top.
        if (freed) break;
    }
    purging = false;
    purgeRecords.remove_if([](const PurgeRecord& record) { return !record.procedure; });
    return freed;
}

int32_t RTDebug(int32_t operation, RTWord, RTWord) {
    switch (operation) {
    case 6: return 1;
    // Each call stops at the first success, so it is repeated until no procedure frees anything.
    // Then malloc_trim can return free heap memory to the system.
    case kRTDebugPurgeAll:
        while (MemInvokeClientCallbacks(-1)) continue;
        malloc_trim(0);
        return 0;
    default: // the other operations from 2 to 14 are not supported
        return operation >= 2 && operation <= 14 ? -1 : 0;
    }
}
