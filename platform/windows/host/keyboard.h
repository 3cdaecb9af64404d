// Turns what the host reports of its keyboard, whatever the layout, into the keys and characters
// that programs know. Used by the host's thread only.
// Internal to platform/windows.
#pragma once

#include "platform/windows/host/late_sdl.h"

#include <cstdint>
#include <optional>

namespace platform {

// While it exists, programs see a key that is down.
class Held {
public:
    Held(uint16_t key, bool down);
    ~Held();
    Held(const Held&) = delete;
    Held& operator=(const Held&) = delete;

private:
    uint16_t key_;
};

class Keyboard {
public:
    // With sticky keys, Shift, Ctrl and Alt hold for the next key or click after they are up again. SDL 2
    // knows only those that are down. From now on, an event with all that hold precedes each key and click.
    static void WatchModifiers();
    static constexpr uint32_t kModifiers = SDL_LASTEVENT - 1; // the type of that event
    void SetModifiers(const SDL_UserEvent& event) { modifiers_ = uint16_t(event.code); }

    void Key(const SDL_KeyboardEvent& event);
    void Typed(const char* utf8); // the text that a key produces is reported after the key
    void Button(int button, const SDL_MouseButtonEvent& event);

private:
    void CommandKey(SDL_Scancode scan, SDL_Keycode code, bool shift, bool repeated);

    struct Modifiers {
        explicit Modifiers(uint16_t held);
        Held shift, ctrl, alt;
    };
    std::optional<Modifiers> untilRelease_; // of the button
    uint16_t modifiers_ = 0;                // for the next key or click

    // A key that produces a character is passed on with it when the text arrives.
    SDL_Scancode typing_ = SDL_SCANCODE_UNKNOWN;
    bool repeated_ = false, shifted_ = false;
    bool commanded_ = false; // the last key was passed on already, so any text that it produces is ignored
    uint16_t characters_[SDL_NUM_SCANCODES] = {};
};

} // namespace platform
