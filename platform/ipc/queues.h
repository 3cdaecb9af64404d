// Queues: any process can write, but only the one that created the queue can read.
//
// An element is three numbers. Its address usually is that of shared memory, which the writer has
// given to the owner or which both have. A name begins with \QUEUES\; case does not matter. The
// queue ends when its owner closes it or ends.
#pragma once

#include "platform/control/processes/processes.h"

using HQUEUE = uint32_t;

enum QueueOrder { QUE_FIFO, QUE_LIFO, QUE_PRIORITY }; // by priority: 15 first, 0 last

struct QueueElement {
    PID writer;
    uint32_t request, length, priority;
    void* data;
};

VELX_API APIRET DosCreateQueue(HQUEUE* queue, QueueOrder order, const char* name); // ERROR_QUE_DUPLICATE
VELX_API APIRET DosOpenQueue(PID* owner, HQUEUE* queue, const char* name);         // ERROR_QUE_NAME_NOT_EXIST
VELX_API APIRET DosCloseQueue(HQUEUE queue);

// ERROR_QUE_INVALID_HANDLE when the owner is gone, ERROR_QUE_NO_MEMORY when 2,048 elements wait.
VELX_API APIRET DosWriteQueue(HQUEUE queue, uint32_t request, uint32_t length, const void* data,
                              uint32_t priority);
// ERROR_QUE_EMPTY after the time-out. Closing the queue on another thread ends the wait.
VELX_API APIRET DosReadQueue(HQUEUE queue, QueueElement* element, uint32_t timeout);
