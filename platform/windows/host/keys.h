// Keys that are more than a character: their names in scripts, and what they send.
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
int32_t WithoutNumLock(int32_t host); // what a digit of the keypad is then; any other key stays as it is
const NamedKey* FindKey(int32_t host);
// The sign that a key of the user's keyboard has with AltGr, or 0. Only for signs of ASCII.
int32_t SignWithAltGr(int32_t host);
const NamedKey* FindKey(const char* name); // without regard to case

} // namespace platform
