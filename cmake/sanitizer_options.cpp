// Linked into every program that is built with a sanitizer: suppresses known false positives.

// The leak checker misjudges the thread-local storage of libraries that are loaded late, and sometimes
// crashes there.
extern "C" [[gnu::visibility("default")]] const char* __asan_default_options() {
    return "intercept_tls_get_addr=0";
}

// The thread sanitizer does not know pthread_mutex_clocklock, and reports the matching unlock as an error.
extern "C" [[gnu::visibility("default")]] const char* __tsan_default_suppressions() {
    return "mutex:DosReleaseMutexSem";
}
