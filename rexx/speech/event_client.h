// The client of an event recorder, an outside program that collects the trace lines of others.
//
// A line goes into the next free slot of the recorder's shared block (event_block.h) and is announced
// through its queue. While the client is attached, faults of the thread that started it are recorded too.
#pragma once

#include "platform/control/return_codes.h"

#include <string_view>

namespace speech {

inline constexpr size_t EVR_MAX_EVENT_SIZE = 255; // of a line with its terminator; longer ones are cut

// Where the last operation failed. The numbers are shown to the user.
enum class FailurePoint {
    kNone,
    kBlock,
    kQueue,
    kMutex,
    kEvent,
    kNoFreeSlot,
    kMutexRequest,
    kQueueWrite,
    kNotConnected,
};
FailurePoint EvrFailurePoint();

// Attaches to the recorder of a program, given by its name or command line. A failure is also
// reported on the standard output.
APIRET EvrStart(std::string_view program);
APIRET EvrStop(); // on the thread that started it

// Waits some five seconds at most for a free slot, then drops the line.
__attribute__((format(printf, 1, 2))) APIRET EvrWriteEvent(const char* format, ...);

} // namespace speech
