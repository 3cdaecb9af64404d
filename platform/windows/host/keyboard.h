// Turns what the host reports of its keyboard, whatever the layout, into the keys and characters
// that programs know. Used by the host's thread only.
// Internal to platform/windows.
#pragma once

#include "platform/windows/host/late_sdl.h"

#include <cstdint>

namespace platform {

class Keyboard {
public:
    void Key(const SDL_KeyboardEvent& event);
    void Typed(const char* utf8); // the text that a key produces is reported after the key

private:
    void CommandKey(SDL_Scancode scan, SDL_Keycode code, bool shift, bool repeated);

    // A key that produces a character is passed on with it when the text arrives.
    SDL_Scancode typing_ = SDL_SCANCODE_UNKNOWN;
    bool repeated_ = false;
    bool commanded_ = false; // the last key was passed on already, so any text that it produces is ignored
    uint16_t characters_[SDL_NUM_SCANCODES] = {};
};

} // namespace platform
