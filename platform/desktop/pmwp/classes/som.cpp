/*
 * Prints formatted text and method traces to standard error, with traces controlled by an
 * environment variable.
 */
#include "platform/desktop/pmwp/classes/som.h"

#include <cstdarg>
#include <cstdio>
#include <cstdlib>

int somTraceLevel() {
    // The variable is looked up once, on the first call. Text without a leading number counts as
    // 0.
    static const char* const level = getenv("SOM_TRACELEVEL");
    return level ? atoi(level) : 0;
}

void somPrintf(const char* format, ...) {
    va_list arguments;
    va_start(arguments, format);
    vfprintf(stderr, format, arguments);
    va_end(arguments);
}

void somTraceMethod(const char* source, const char* className, const char* prefix, const char* method,
                    int line) {
    if (somTraceLevel() > 0) somPrintf("\"%s\": %d:\tIn %s:%s%s \n", source, line, className, prefix, method);
}
