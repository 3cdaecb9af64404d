// Converts the keyboard events of the host, for any keyboard layout, to the keys and characters that programs
// know. Only the host's thread uses this.
// Internal to platform/windows.
#pragma once

#include "platform/windows/host/late_sdl.h"

#include <cstdint>
#include <optional>

namespace platform {

// Makes a key appear pressed to programs while this object exists. Has no effect if `down` is false or the
// key is already pressed.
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
    // From now on, sends an event with all active modifiers before each press of a key or a button. SDL 2
    // itself does not report sticky keys: modifiers that were released, but are active for the next key or
    // click. `windowID` of this event is the ASCII character that the key types, or 0 if it is not known.
    static void WatchModifiers();
    static constexpr uint32_t kModifiers = SDL_LASTEVENT - 1; // the type of the event with the modifiers
    void SetModifiers(const SDL_UserEvent& event) {
        modifiers_ = uint16_t(event.code);
        sign_ = char(event.windowID);
    }

    void Key(const SDL_KeyboardEvent& event);
    // Handles the text that a key produces. SDL reports it after the key.
    void Typed(const char* utf8);
    void Button(int button, const SDL_MouseButtonEvent& event);

private:
    void CommandKey(SDL_Scancode scan, SDL_Keycode code, bool shift, bool repeated);

    struct Modifiers {
        explicit Modifiers(uint16_t held);
        Held shift, ctrl, alt;
    };
    std::optional<Modifiers> untilRelease_; // modifiers that appear pressed until the button is released
    uint16_t modifiers_ = 0;                // the active modifiers for the next key or click
    char sign_ = 0;                         // the ASCII character that the next key types, if it is known

    // The last key that was pressed, if SDL has not reported its text yet. Programs get such a key when its
    // text arrives.
    SDL_Scancode typing_ = SDL_SCANCODE_UNKNOWN;
    bool repeated_ = false, shifted_ = false;
    // Whether programs have already got the last key. If so, the text that SDL reports for this key must be
    // ignored.
    bool commanded_ = false;
    // The character that programs have got for each pressed key. They get it again when the key is released.
    uint16_t characters_[SDL_NUM_SCANCODES] = {};
};

} // namespace platform
