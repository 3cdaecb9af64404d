// Mutex and event semaphores between threads and processes.
//
// A handle is the same positive number in every process, but each has to create or open the
// semaphore before it uses it, and close it as often. A name is null or begins with \SEM32\; case
// does not matter. A semaphore lasts until its last user closes it or ends.
#pragma once

#include "platform/control/processes/processes.h"

using HMTX = uint32_t;
using HEV = uint32_t;

// Without it and without a name no other process can open the semaphore.
enum : uint32_t { DC_SEM_SHARED = 1 };

// ERROR_DUPLICATE_NAME, ERROR_INVALID_NAME.
VELX_API APIRET DosCreateMutexSem(const char* name, HMTX* mutex, uint32_t attributes, bool owned);
// By name (ERROR_SEM_NOT_FOUND), or with a null name by the handle in `mutex` (ERROR_INVALID_HANDLE).
VELX_API APIRET DosOpenMutexSem(const char* name, HMTX* mutex);
VELX_API APIRET DosCloseMutexSem(HMTX mutex); // the last time: ERROR_SEM_BUSY while this process owns it
// The owner may ask again, and releases as often. ERROR_TIMEOUT. With ERROR_SEM_OWNER_DIED the caller
// owns the mutex, but what it protects may be half changed.
VELX_API APIRET DosRequestMutexSem(HMTX mutex, uint32_t timeout);
VELX_API APIRET DosReleaseMutexSem(HMTX mutex);                                           // ERROR_NOT_OWNER
VELX_API APIRET DosQueryMutexSem(HMTX mutex, PID* process, TID* thread, uint32_t* count); // all 0 if free

VELX_API APIRET DosCreateEventSem(const char* name, HEV* event, uint32_t attributes, bool posted);
VELX_API APIRET DosOpenEventSem(const char* name, HEV* event);
VELX_API APIRET DosCloseEventSem(HEV event);
// Wakes all waiting threads, even if it is reset at once. A post with ERROR_ALREADY_POSTED still counts.
VELX_API APIRET DosPostEventSem(HEV event);
VELX_API APIRET DosResetEventSem(HEV event, uint32_t* posts); // ERROR_ALREADY_RESET
VELX_API APIRET DosWaitEventSem(HEV event, uint32_t timeout); // ERROR_TIMEOUT
