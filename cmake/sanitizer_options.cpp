// Linked into every program that is built with a sanitizer: what these get wrong about the host.

// The search for leaks misjudges where libraries that are loaded late keep their threads' data, and now and
// then faults there.
extern "C" [[gnu::visibility("default")]] const char* __asan_default_options() {
    return "intercept_tls_get_addr=0";
}

// The thread sanitizer overlooks pthread_mutex_clocklock, and takes the unlocking for a mistake.
extern "C" [[gnu::visibility("default")]] const char* __tsan_default_suppressions() {
    return "mutex:DosReleaseMutexSem";
}
