/*
 * Loads a library when a function is first looked up, and ends the process with code 127 if either
 * is missing.
 */
#include "platform/control/late_library.h"

#include <cstdio>
#include <cstdlib>
#include <dlfcn.h>

namespace platform {

void* LateLibrary::Find(const char* function) {
    constexpr int kCannotBeLoaded = 127;
    if (!handle_) handle_ = dlopen(hostName_, RTLD_LAZY); // two threads get the same
    if (void* address = handle_ ? dlsym(handle_, function) : nullptr) return address;
    fprintf(stderr, "%s\n", dlerror());
    std::_Exit(kCannotBeLoaded);
}

} // namespace platform
