/*
 * Keeps each thread's last error twice, so that taking one copy leaves the other for its own
 * reader.
 */
#include "platform/control/last_error.h"

#include <utility>

namespace platform {

namespace {
thread_local uint32_t lastError = 0, errorForInfo = 0;
}

void SetLastError(uint32_t error) { lastError = errorForInfo = error; }

uint32_t TakeLastError() { return std::exchange(lastError, 0); }

uint32_t TakeErrorForInfo() { return std::exchange(errorForInfo, 0); }

} // namespace platform
