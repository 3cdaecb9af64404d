// Marks functions whose loops benefit from wide vector registers, which not every processor has. On x86-64,
// GCC compiles them for several instruction sets, and the right version is chosen when the program is loaded.
// The thread sanitizer does not work this early, so its build has only one version.
#pragma once

#if defined(__x86_64__) && defined(__GNUC__) && !defined(__clang__) && !defined(__SANITIZE_THREAD__)
#define VELX_WIDE __attribute__((target_clones("arch=x86-64-v4", "arch=x86-64-v3", "default")))
#else
#define VELX_WIDE
#endif
