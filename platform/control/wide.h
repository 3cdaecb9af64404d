// For functions whose loops benefit from wide vector registers, which not every processor has:
// they are compiled for several instruction sets, and the right version is chosen when the
// program is loaded. That is before the thread sanitizer has started, so with it there is only one.
#pragma once

#if defined(__x86_64__) && defined(__GNUC__) && !defined(__clang__) && !defined(__SANITIZE_THREAD__)
#define VELX_WIDE __attribute__((target_clones("arch=x86-64-v4", "arch=x86-64-v3", "default")))
#else
#define VELX_WIDE
#endif
