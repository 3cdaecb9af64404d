// Linked into every program that is built with the address sanitizer. Its search for leaks misjudges where
// libraries that are loaded late keep their threads' data, and now and then faults there.
extern "C" [[gnu::visibility("default")]] const char* __asan_default_options() {
    return "intercept_tls_get_addr=0";
}
