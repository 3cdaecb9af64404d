// Mutex and event semaphores between threads and processes.
//
// The handle of a semaphore is positive, and the same in every process. But each process must create or open
// the semaphore before it uses the handle, and close it as many times. A name is null or begins with \SEM32\,
// and its case does not matter. A semaphore exists until the last process that uses it closes it or ends.
#pragma once

#include "platform/control/processes/processes.h"

using HMTX = uint32_t;
using HEV = uint32_t;

// The attribute that lets other processes open a semaphore without a name. A semaphore with a name can always
// be opened.
enum : uint32_t { DC_SEM_SHARED = 1 };

// Creates a mutex. If `owned` is true, the calling thread owns it. Returns ERROR_DUPLICATE_NAME if the name
// is in use, and ERROR_INVALID_NAME if it is not valid.
VELX_API APIRET DosCreateMutexSem(const char* name, HMTX* mutex, uint32_t attributes, bool owned);
// Opens a mutex by its name, or by the handle in `mutex` if `name` is null. If there is none, returns
// ERROR_SEM_NOT_FOUND for a name, and ERROR_INVALID_HANDLE for a handle.
VELX_API APIRET DosOpenMutexSem(const char* name, HMTX* mutex);
// Closes a mutex. Call this as often as it was created or opened. The last call returns ERROR_SEM_BUSY if
// this process still owns the mutex.
VELX_API APIRET DosCloseMutexSem(HMTX mutex);
// Waits until the calling thread owns the mutex, or returns ERROR_TIMEOUT. The owner may request the mutex
// again, and must release it as many times. After ERROR_SEM_OWNER_DIED, the caller owns the mutex, but the
// protected data may be half changed.
VELX_API APIRET DosRequestMutexSem(HMTX mutex, uint32_t timeout);
// Returns ERROR_NOT_OWNER if the calling thread does not own the mutex.
VELX_API APIRET DosReleaseMutexSem(HMTX mutex);
// Gets the owner of the mutex, and how many times the owner has requested it, or zeros if nobody owns it.
// After the owner has died, the values still describe that owner until the next request.
VELX_API APIRET DosQueryMutexSem(HMTX mutex, PID* process, TID* thread, uint32_t* count);

VELX_API APIRET DosCreateEventSem(const char* name, HEV* event, uint32_t attributes, bool posted);
VELX_API APIRET DosOpenEventSem(const char* name, HEV* event);
VELX_API APIRET DosCloseEventSem(HEV event);
// Wakes all threads that wait for the event, even if the event is reset at once. If the event was already
// posted, this post is counted, too, but the result is ERROR_ALREADY_POSTED.
VELX_API APIRET DosPostEventSem(HEV event);
// Resets the event, and returns the number of posts since the last reset. If there were none, the result is
// ERROR_ALREADY_RESET.
VELX_API APIRET DosResetEventSem(HEV event, uint32_t* posts);
// Waits until the event is posted, or returns ERROR_TIMEOUT.
VELX_API APIRET DosWaitEventSem(HEV event, uint32_t timeout);
