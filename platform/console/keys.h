// Internal to platform/console.
// Converts the byte sequences of a terminal to keys and clicks.
#pragma once

#include "platform/console/input.h"

namespace platform {

struct Click {
    uint16_t button; // MOUSE_
    bool down;
    int row, column;
};

struct ShiftChange {
    uint16_t key; // KBDSTF_
    bool down;
};

struct Decoded {
    size_t length = 0; // 0 if more bytes are needed
    std::optional<KBDKEYINFO> key;
    std::optional<Click> click;
    std::optional<ShiftChange> shift;
};

// The first key or click of some bytes. What means nothing here has only a length.
// With `complete`, no more bytes belong to it, so an escape alone is the Escape key.
Decoded Decode(std::string_view bytes, bool complete);

// What a terminal sends for "Enter", "F1", "Alt+x", "Shift+Up", "Alt" or "y"; empty for an unknown name.
std::string BytesOfKey(std::string_view name);

} // namespace platform
