// Linked into every program that is built with a sanitizer: suppresses known false positives.

// The leak checker misjudges the thread-local storage of libraries that are loaded late, and sometimes
// crashes there.
extern "C" [[gnu::visibility("default")]] const char* __asan_default_options() {
    return "intercept_tls_get_addr=0";
}

// Suppresses leak reports about libraries of the host. Some of them keep memory until the process ends, and
// some store pointers in a form that the leak checker does not recognize. fontconfig is never closed, because
// other libraries may still use it. SDL keeps memory if it finds no display. The C library loses a few bytes
// when it reads LOCPATH.
extern "C" [[gnu::visibility("default")]] const char* __lsan_default_suppressions() {
    return "leak:argz_add_sep\nleak:libfontconfig\nleak:libregina\nleak:libSDL2\n";
}
extern "C" [[gnu::visibility("default")]] const char* __lsan_default_options() {
    return "print_suppressions=0";
}

// The thread sanitizer does not know pthread_mutex_clocklock, and reports the matching unlock as an error.
// When a process ends, ReleaseFiles redirects descriptors that other threads may still use, which is
// harmless.
extern "C" [[gnu::visibility("default")]] const char* __tsan_default_suppressions() {
    return "mutex:DosReleaseMutexSem\nrace:platform::ReleaseFiles\n";
}
