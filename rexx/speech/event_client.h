// The client of an event recorder, a separate program that collects trace lines of other programs.
//
// A line is written to the next free slot in the recorder's shared memory (event_block.h), and announced
// through its queue. Until EvrStop, faults of the thread that has called EvrStart are recorded, too.
#pragma once

#include "platform/control/return_codes.h"

#include <string_view>

namespace speech {

inline constexpr size_t EVR_MAX_EVENT_SIZE = 255; // bytes of a line with its terminator; longer lines are cut

// The step at which the last operation failed. Its number is shown to the user.
enum class FailurePoint {
    None,
    Block,
    Queue,
    Mutex,
    Event,
    NoFreeSlot,
    MutexRequest,
    QueueWrite,
    NotConnected,
};
FailurePoint EvrFailurePoint();

// Connects this process to the event recorder, so that EvrWriteEvent can send lines. `program` is the name or
// the path of a program. If arguments follow the path, it must be in double quotes, and the arguments must
// not contain any. The recorder collects the lines under the program's file name, without ".EXE". A failure
// is also reported on the standard output.
APIRET EvrStart(std::string_view program);
APIRET EvrStop(); // call this on the thread that has called EvrStart

// Sends a line to the recorder. Drops the line if the recorder's shared memory has no free slot for it within
// a few seconds.
__attribute__((format(printf, 1, 2))) APIRET EvrWriteEvent(const char* format, ...);

} // namespace speech
