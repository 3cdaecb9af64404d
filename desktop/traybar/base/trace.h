// Diagnostic messages of the tray bar on the standard error stream. Even a failed Assert does not end the
// program.
#pragma once

#include <source_location>

namespace traybar {

// Writes a message to the standard error stream, like printf. The first call also writes an empty line before
// the message.
int TracePrintf(const char* format, ...) __attribute__((format(printf, 1, 2)));

// The place in the code that a message names, such as {"dock", "AppWidget::LockObject()"}.
struct Place {
    Place(const char* inModule, const char* inFunction,
          unsigned atLine = std::source_location::current().line())
        : module(inModule), function(inFunction), line(atLine) {}
    const char *module, *function;
    unsigned line;
};

// Reports that `place` was reached, if the tracing of desktop classes is switched on.
void Trace(Place place);
void TraceRaise(Place place); // reports that the function in `place` cannot do what it was asked to do
// Returns `holds`. If that is false, reports the text `condition`.
bool Assert(bool holds, Place place, const char* condition);

} // namespace traybar
