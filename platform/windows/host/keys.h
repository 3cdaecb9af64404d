// The keys that have a name in scripts, such as Enter or F3, and what they send to programs.
// Internal to platform/windows.
#pragma once

#include <cstdint>

namespace platform {

struct NamedKey {
    const char* name;
    int32_t host; // SDL's key code
    uint16_t key; // VK_
    uint16_t character;
};

// Returns what a key of the keypad stands for while Num Lock is off, such as Home for 7. Returns any other
// key unchanged.
int32_t WithoutNumLock(int32_t host);

// Returns the entry for a key code of SDL, or null if the key has no name.
const NamedKey* FindKey(int32_t host);

// Returns the ASCII character that a key of the user's keyboard produces together with AltGr, or 0.
int32_t SignWithAltGr(int32_t host);

// Returns the entry for a name, in upper or lower case, or null if there is none.
const NamedKey* FindKey(const char* name);

} // namespace platform
