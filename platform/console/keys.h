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

// Decodes the first key, click or change of a shift key in `bytes`. For an unknown sequence, only `length` is
// set. If `complete` is true, no more bytes will follow, so a single escape character is the Escape key.
Decoded Decode(std::string_view bytes, bool complete);

// Returns the bytes that a terminal sends for a key such as "Enter", "F1", "Alt+x", "Alt" or "y", or an empty
// text for an unknown name.
std::string BytesOfKey(std::string_view name);

} // namespace platform
