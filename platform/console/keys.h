// Internal to platform/console.
// From what a terminal sends to keys and clicks.
#pragma once

#include "platform/console/input.h"

namespace platform {

struct Click {
    uint16_t button; // MOUSE_
    bool down;
    int row, column;
};

struct Decoded {
    size_t length = 0; // 0: more bytes are needed
    std::optional<KBDKEYINFO> key;
    std::optional<Click> click;
};

// The first key or click of some bytes. What means nothing here has a length and neither of the two.
// With `complete`, no more bytes belong to it, so an escape alone is the Escape key.
Decoded Decode(std::string_view bytes, bool complete);

// What a terminal sends for "Enter", "F1", "Alt+x" or "y"; empty for an unknown name.
std::string BytesOfKey(std::string_view name);

} // namespace platform
