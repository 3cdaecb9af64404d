// The library's diagnostic lines on the standard error stream. None of them stops anything.
#pragma once

#include <source_location>

namespace traybar {

// The first line of a process is preceded by an empty one.
int TracePrintf(const char* format, ...) __attribute__((format(printf, 1, 2)));

// Says where a line comes from: {"dock", "AppWidget::LockObject()"}.
struct Place {
    Place(const char* inModule, const char* inFunction,
          unsigned atLine = std::source_location::current().line())
        : module(inModule), function(inFunction), line(atLine) {}
    const char *module, *function;
    unsigned line;
};

void Trace(Place place);      // this point was reached; printed only while the classes are traced
void TraceRaise(Place place); // the arguments were refused
// Reports a condition that does not hold, and returns whether it does.
bool Assert(bool holds, Place place, const char* condition);

} // namespace traybar
