#include "tools/fuzz/commands.h"
#include "tools/fuzz/damage.h"

#include <cstdio>

#ifdef HAVE_LIBFUZZER

extern "C" int LLVMFuzzerRunDriver(int* count, char*** words, int (*use)(const uint8_t* data, size_t size));
extern "C" size_t LLVMFuzzerMutate(uint8_t* data, size_t size, size_t room);

// Changes an input for libFuzzer. Two thirds of the changes are made by libFuzzer itself, which changes any
// bytes. The others are made by the function Damage, which finds the numbers and references in a file.
extern "C" size_t LLVMFuzzerCustomMutator(uint8_t* data, size_t size, size_t room, unsigned seed) {
    std::mt19937 random(seed);
    if (random() % 3) return LLVMFuzzerMutate(data, size, room);
    const std::string_view before(reinterpret_cast<const char*>(data), size);
    std::string after(before);
    Damage(&after, before, random);
    return after.copy(reinterpret_cast<char*>(data), room);
}

int Search(InputUser use, int count, char** words) {
    static InputUser user;
    user = use;
    return LLVMFuzzerRunDriver(&count, &words, [](const uint8_t* data, size_t size) {
        user({reinterpret_cast<const char*>(data), size});
        return 0;
    });
}

#else

int Search(InputUser, int, char**) {
    fputs("fuzz: this build has no libFuzzer; tools/fuzz/run makes one that has\n", stderr);
    return 1;
}

#endif
