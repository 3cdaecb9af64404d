/*
 * Formats diagnostic messages for the standard error stream; Trace, TraceRaise and Assert all pass
 * the parts of a Place on to TracePrintf.
 */
#include "desktop/traybar/base/trace.h"

#include "platform/desktop/pmwp/classes/som.h"

#include <atomic>
#include <cstdarg>
#include <cstdio>

namespace traybar {

int TracePrintf(const char* format, ...) {
    static std::atomic<bool> first = true;
    // exchange stores false and returns the old value in one atomic step. So even if several
    // threads write first messages at once, just one adds the empty line.
    if (first.exchange(false)) std::fputc('\n', stderr);
    va_list arguments;
    va_start(arguments, format);
    const int written = std::vfprintf(stderr, format, arguments);
    va_end(arguments);
    return written;
}

void Trace(Place place) {
    if (somTraceLevel() > 0) TracePrintf("%s %u: (%s) Trace\n", place.module, place.line, place.function);
}

void TraceRaise(Place place) { TracePrintf("%s %u: (%s) Raise\n", place.module, place.line, place.function); }

bool Assert(bool holds, Place place, const char* condition) {
    if (!holds)
        TracePrintf("%s %u: (%s) Assertion(%s) failed\n", place.module, place.line, place.function,
                    condition);
    return holds;
}

} // namespace traybar
