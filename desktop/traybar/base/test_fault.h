// Causes a real processor fault in a test. It writes to a protected page, because the sanitizers do not
// report this kind of fault before the program's own handler gets it.
#pragma once

#include <sys/mman.h>

inline void TouchForbiddenMemory() {
    static void* const page = mmap(nullptr, 1, PROT_NONE, MAP_PRIVATE | MAP_ANONYMOUS, -1, 0);
    *static_cast<volatile char*>(page) = 1;
}
