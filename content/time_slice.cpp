/*
 * Begin turns the budget into a deadline on the clock that HasPassed reads.
 */
#include "content/time_slice.h"

#include "platform/control/clock.h"

void PDTimeSlice::Begin() { deadline_ = budget_ ? platform::Milliseconds() + budget_ : kNoDeadline; }

bool PDTimeSlice::HasPassed(uint64_t deadline) { return platform::Milliseconds() >= deadline; }
