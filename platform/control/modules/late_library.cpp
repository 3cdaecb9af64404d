/*
 * Opens a library on first use and keeps its handle in the object. Load returns false on failure
 * and leaves the reason in a text that all libraries share, while Find ends the process.
 */
#include "platform/control/modules/late_library.h"

#include <cstdio>
#include <cstdlib>
#include <dlfcn.h>
#include <mutex>

namespace platform {

static std::mutex problemLock;
static std::string problem;

bool LateLibrary::Load() {
    // After a failure the handle stays null, so the next call tries again.
    if (!handle_) handle_ = dlopen(hostName_, RTLD_LAZY); // two threads get the same handle
    if (handle_) return true;
    const std::lock_guard guard(problemLock);
    problem = dlerror();
    return false;
}

void* LateLibrary::Find(const char* function) {
    if (void* address = Load() ? dlsym(handle_, function) : nullptr) return address;
    fprintf(stderr, "%s was called, but %s is not loaded or does not have it\n", function, hostName_);
    std::abort();
}

std::string LateLibraryProblem() {
    const std::lock_guard guard(problemLock);
    return problem;
}

} // namespace platform
