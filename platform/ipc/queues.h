// Queues between processes. Any process can write to a queue, but only the process that created it can read
// it.
//
// An element consists of a request code, a length and an address, which the writer chooses freely. The
// address is usually in shared memory that both processes have. The name of a queue begins with \QUEUES\, and
// its case does not matter. A queue exists until its owner closes it or ends.
#pragma once

#include "platform/control/processes/processes.h"

using HQUEUE = uint32_t;

enum QueueOrder { QUE_FIFO, QUE_LIFO, QUE_PRIORITY }; // QUE_PRIORITY: 15 first, 0 last

struct QueueElement {
    PID writer;
    uint32_t request, length, priority;
    void* data;
};

// Creates a queue, or returns ERROR_QUE_DUPLICATE if the name is in use.
VELX_API APIRET DosCreateQueue(HQUEUE* queue, QueueOrder order, const char* name);
// Opens an existing queue for writing. Returns ERROR_QUE_NAME_NOT_EXIST if there is none with this name.
VELX_API APIRET DosOpenQueue(PID* owner, HQUEUE* queue, const char* name);
VELX_API APIRET DosCloseQueue(HQUEUE queue);

// Adds an element to the queue. Returns ERROR_QUE_INVALID_HANDLE if the owner has closed the queue or ended,
// and ERROR_QUE_NO_MEMORY if 2,048 elements are waiting.
VELX_API APIRET DosWriteQueue(HQUEUE queue, uint32_t request, uint32_t length, const void* data,
                              uint32_t priority);
// Waits for an element, and removes it from the queue. Returns ERROR_QUE_EMPTY if the time is up. The wait
// also ends if another thread closes the queue.
VELX_API APIRET DosReadQueue(HQUEUE queue, QueueElement* element, uint32_t timeout);
