// Causes a real processor fault in a test, of a kind that the sanitizers do not report before the program's
// own handler gets it.
#pragma once

#include <sys/mman.h>

inline void TouchForbiddenMemory() {
    static void* const page = mmap(nullptr, 1, PROT_NONE, MAP_PRIVATE | MAP_ANONYMOUS, -1, 0);
    *static_cast<volatile char*>(page) = 1;
}
