#include "platform/windows/host/keyboard.h"

#include "platform/control/text/code_page.h"
#include "platform/windows/host/input.h"
#include "platform/windows/host/keys.h"
#include "platform/windows/message.h"

#include <utility>

namespace platform {

namespace {

// The letter, digit or sign that a key has on a US keyboard, by which programs know their shortcuts.
SDL_Keycode OnUSKeyboard(SDL_Scancode scan) {
    const char* name = SDL_GetScancodeName(scan);
    return name[0] && !name[1] ? SDL_Keycode(SDL_tolower(name[0])) : 0;
}

// While it exists, programs see an Alt key that is down.
class RightAlt {
public:
    explicit RightAlt(bool down) : down_(down) {
        if (down_) KeyChanged(VK_ALT, 0, true, false);
    }
    ~RightAlt() {
        if (down_) KeyChanged(VK_ALT, 0, false, true);
    }

private:
    bool down_;
};

} // namespace

void Keyboard::Key(const SDL_KeyboardEvent& event) {
    bool down = event.type == SDL_KEYDOWN;
    const uint16_t modifiers = event.keysym.mod;
    SDL_Keycode code = event.keysym.sym;
    SDL_Scancode scan = event.keysym.scancode;
    if (!(modifiers & KMOD_NUM)) code = WithoutNumLock(code);
    commanded_ = down && modifiers & (KMOD_CTRL | KMOD_LALT);
    const NamedKey* named = FindKey(code);
    if (named && code != SDLK_SPACE) {
        bool back = named->key == VK_TAB && modifiers & KMOD_SHIFT;
        // Alt may have been part of one of the host's own shortcuts, whose other key we never see.
        bool notAlone = named->key == VK_ALT && !down;
        const RightAlt alt(down && modifiers & KMOD_RALT && !named->character);
        KeyChanged(back ? uint16_t(VK_BACKTAB) : named->key, named->character, down,
                   event.repeat || notAlone);
        return;
    }
    if (code == SDLK_KP_PLUS || code == SDLK_KP_MINUS) code = code == SDLK_KP_PLUS ? '+' : '-';
    if (code <= 0 || code & SDLK_SCANCODE_MASK) return; // a key that we have no use for
    if (!down) {
        if (uint16_t character = std::exchange(characters_[scan], uint16_t(0)))
            KeyChanged(character == ' ' ? VK_SPACE : 0, character, false, false);
        return;
    }
    // On many keyboards a bracket is a digit with AltGr.
    if (modifiers & KMOD_CTRL && modifiers & (KMOD_RALT | KMOD_MODE)) {
        if (const int32_t sign = SignWithAltGr(code)) {
            characters_[scan] = uint16_t(sign);
            return KeyChanged(0, characters_[scan], true, event.repeat);
        }
    }
    if (commanded_) return CommandKey(scan, code, modifiers & KMOD_SHIFT, event.repeat);
    typing_ = scan;
    repeated_ = event.repeat;
}

void Keyboard::CommandKey(SDL_Scancode scan, SDL_Keycode code, bool shift, bool repeated) {
    // On a French keyboard the digits need Shift, which would be part of the shortcut. The signs that zoom
    // stay.
    const bool lacksDigit = scan >= SDL_SCANCODE_1 && scan <= SDL_SCANCODE_0 && (code < '0' || code > '9') &&
                            code != '+' && code != '-' && code != '=';
    if (code > 127 || lacksDigit) code = OnUSKeyboard(scan);
    // Programs know a digit with Shift by its symbol on a US keyboard, whatever the host's layout.
    if (shift && code >= '0' && code <= '9') code = ")!@#$%^&*("[code - '0'];
    characters_[scan] = uint16_t(code);
    KeyChanged(code == SDLK_SPACE ? VK_SPACE : 0, characters_[scan], true, repeated);
}

void Keyboard::Typed(const char* utf8) {
    if (commanded_) return;
    const SDL_Scancode scan = std::exchange(typing_, SDL_SCANCODE_UNKNOWN);
    const SDL_Keycode letter = OnUSKeyboard(scan);
    const bool foreign = uint8_t(*utf8) > 127;
    // Where the right Alt key is there for more characters, each letter has another one with it.
    const bool alt = SDL_GetModState() & KMOD_RALT && SDL_isalpha(letter) &&
                     FromUtf8(utf8) == FromUnicode(char32_t(SDL_GetKeyFromScancode(scan)));
    if (alt || (foreign && letter && KeysAreForMenu())) {
        const RightAlt held(alt);
        return CommandKey(scan, letter, false, repeated_);
    }
    for (uint16_t character : TypedCharacters(utf8)) {
        KeyChanged(character == ' ' ? VK_SPACE : 0, character, true, repeated_);
        if (scan != SDL_SCANCODE_UNKNOWN) characters_[scan] = character;
    }
    repeated_ = false;
}

} // namespace platform
