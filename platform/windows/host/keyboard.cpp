#include "platform/windows/host/keyboard.h"

#include "platform/control/text/code_page.h"
#include "platform/windows/host/fingers.h"
#include "platform/windows/host/input.h"
#include "platform/windows/host/keys.h"
#include "platform/windows/host/late_x11.h"
#include "platform/windows/message.h"
#include "platform/windows/pointer.h"

#include <SDL_syswm.h>
#include <X11/keysym.h>

#include <utility>

namespace platform {

namespace {

// Returns the letter, digit or sign that a key has on a US keyboard, or 0 if it has none. The shortcuts of
// programs are defined with these characters.
SDL_Keycode OnUSKeyboard(SDL_Scancode scan) {
    const char* name = SDL_GetScancodeName(scan);
    return name[0] && !name[1] ? SDL_Keycode(SDL_tolower(name[0])) : 0;
}

// Returns the modifiers in an X event for a key or a button. The bits for Alt and AltGr depend on the
// keyboard, so they are replaced by the usual ones, Mod1Mask and Mod5Mask.
//
// XkbKeysymToModifiers can return the bit of Alt for AltGr, too. This happens if the same key is Alt in one
// keyboard layout and AltGr in another. The bit then counts only as Alt.
unsigned ModifiersOf(const XEvent& event) {
    const unsigned state = event.type == KeyPress      ? event.xkey.state
                           : event.type == ButtonPress ? event.xbutton.state
                                                       : 0;
    const auto bitsOf = [&](KeySym key) { return state ? XkbKeysymToModifiers(event.xany.display, key) : 0; };
    const unsigned alt = bitsOf(XK_Alt_L), altGr = bitsOf(XK_ISO_Level3_Shift) & ~alt;
    return (state & (ShiftMask | ControlMask)) | (state & alt ? Mod1Mask : 0) |
           (state & altGr ? Mod5Mask : 0);
}

// Returns the ASCII character that the key in an X event would type without Ctrl, or 0.
char SignOf(const XEvent& event) {
    if (event.type != KeyPress) return 0;
    unsigned used = 0;
    KeySym sign = 0;
    XkbLookupKeySym(event.xkey.display, KeyCode(event.xkey.keycode), event.xkey.state, &used, &sign);
    return sign > ' ' && sign < 127 ? char(sign) : 0;
}

// Returns `modifiers`, which SDL has reported, together with those in `onHost`. SDL does not report sticky
// keys: modifiers that were released, but are active for the next key or click. `onHost` has the modifier
// masks of the X server, such as ShiftMask.
uint16_t WithSticky(uint16_t modifiers, unsigned onHost) {
    constexpr struct {
        unsigned onHost;
        uint16_t known, added;
    } kModifiers[] = {{ShiftMask, KMOD_SHIFT, KMOD_LSHIFT},
                      {ControlMask, KMOD_CTRL, KMOD_LCTRL},
                      {Mod1Mask, KMOD_ALT, KMOD_LALT},
                      {Mod5Mask, KMOD_RALT | KMOD_MODE, KMOD_MODE}}; // AltGr
    for (const auto& modifier : kModifiers)
        if (onHost & modifier.onHost && !(modifiers & modifier.known)) modifiers |= modifier.added;
    return modifiers;
}

// Sends an event with the active modifiers before each press of a key or a button. The modifiers cannot be
// added to `event` itself, because SDL 2 passes only a copy of its event if it is a layer over SDL 3.
//
// On X, SDL calls this function twice for each press. The first call has the event of the X server, which
// contains the modifiers and the key. The second call has SDL's own event.
int TellModifiers(void*, SDL_Event* event) {
    static unsigned onX = 0;
    static char sign = 0;
    if (event->type == SDL_SYSWMEVENT) {
        onX = ModifiersOf(event->syswm.msg->msg.x11.event);
        sign = SignOf(event->syswm.msg->msg.x11.event);
    } else if (event->type == SDL_KEYDOWN || event->type == SDL_MOUSEBUTTONDOWN) {
        SDL_Event ours = {};
        ours.type = Keyboard::kModifiers;
        ours.user.code =
            WithSticky(uint16_t(SDL_GetModState()), std::exchange(onX, 0) | ModifiersOnWayland());
        ours.user.windowID = uint32_t(std::exchange(sign, 0));
        SDL_PushEvent(&ours);
    }
    return 0;
}

} // namespace

Held::Held(uint16_t key, bool down) : key_(down && !(WinGetKeyState(key) & 0x8000) ? key : 0) {
    if (key_) KeyChanged(key_, 0, true, false);
}

Held::~Held() {
    if (key_) KeyChanged(key_, 0, false, true);
}

Keyboard::Modifiers::Modifiers(uint16_t held)
    : shift(VK_SHIFT, held & KMOD_SHIFT), ctrl(VK_CTRL, held & KMOD_CTRL), alt(VK_ALT, held & KMOD_LALT) {}

void Keyboard::WatchModifiers() {
    SDL_EventState(SDL_SYSWMEVENT, SDL_ENABLE);
    SDL_AddEventWatch(TellModifiers, nullptr);
}

void Keyboard::Button(int button, const SDL_MouseButtonEvent& event) {
    const bool down = event.type == SDL_MOUSEBUTTONDOWN;
    if (down) untilRelease_.emplace(modifiers_);
    ButtonChanged(button, down);
    if (!down) untilRelease_.reset();
}

void Keyboard::Key(const SDL_KeyboardEvent& event) {
    bool down = event.type == SDL_KEYDOWN;
    const uint16_t modifiers = event.keysym.mod | (down ? modifiers_ : 0);
    SDL_Keycode code = event.keysym.sym;
    SDL_Scancode scan = event.keysym.scancode;
    if (!(modifiers & KMOD_NUM)) code = WithoutNumLock(code);
    commanded_ = down && modifiers & (KMOD_CTRL | KMOD_LALT);
    const NamedKey* named = FindKey(code);
    if (named && code != SDLK_SPACE) {
        const bool isModifier = named->key == VK_SHIFT || named->key == VK_CTRL || named->key == VK_ALT;
        const Modifiers held(down && !isModifier ? modifiers : 0);
        bool back = named->key == VK_TAB && modifiers & KMOD_SHIFT;
        // Alt may belong to a shortcut of the host whose other key is not reported. So the release of Alt is
        // always reported as repeated. A frame then does not open its menu.
        bool notAlone = named->key == VK_ALT && !down;
        const Held alt(VK_ALT, down && modifiers & KMOD_RALT && !named->character);
        KeyChanged(back ? uint16_t(VK_BACKTAB) : named->key, named->character, down,
                   event.repeat || notAlone);
        return;
    }
    if (code == SDLK_KP_PLUS || code == SDLK_KP_MINUS) code = code == SDLK_KP_PLUS ? '+' : '-';
    if (code <= 0 || code & SDLK_SCANCODE_MASK) return; // a key that programs do not know
    if (!down) {
        if (uint16_t character = std::exchange(characters_[scan], uint16_t(0)))
            KeyChanged(character == ' ' ? VK_SPACE : 0, character, false, false);
        return;
    }
    if (!commanded_) {
        typing_ = scan;
        repeated_ = event.repeat;
        shifted_ = modifiers & KMOD_SHIFT;
        return;
    }
    const Modifiers held(modifiers);
    // On many keyboards, a bracket is typed with AltGr and a digit. So its shortcut with Ctrl also contains
    // AltGr.
    if (modifiers & KMOD_CTRL && modifiers & (KMOD_RALT | KMOD_MODE)) {
        if (const int32_t sign = SignWithAltGr(code)) {
            characters_[scan] = uint16_t(sign);
            return KeyChanged(0, characters_[scan], true, event.repeat);
        }
    }
    CommandKey(scan, code, modifiers & KMOD_SHIFT, event.repeat);
}

void Keyboard::CommandKey(SDL_Scancode scan, SDL_Keycode code, bool shift, bool repeated) {
    // On a French keyboard, the digits need Shift, which would become a part of the shortcut. So a digit key
    // always counts as its digit here, unless it types +, - or =, the shortcuts for zooming.
    const bool isDigitKey = scan >= SDL_SCANCODE_1 && scan <= SDL_SCANCODE_0;
    const bool lacksDigit =
        isDigitKey && (code < '0' || code > '9') && code != '+' && code != '-' && code != '=';
    // On Greek and Hebrew keyboards, some keys type a sign where a US keyboard has a letter, and no other key
    // types that letter. Such a key counts as the letter.
    const SDL_Keycode onUS = OnUSKeyboard(scan);
    const bool lacksLetter =
        SDL_isalpha(onUS) && !SDL_isalnum(code) && SDL_GetScancodeFromKey(onUS) == SDL_SCANCODE_UNKNOWN;
    if (code > 127 || lacksDigit || lacksLetter) code = onUS;
    // On X, SDL reports a digit key as its digit, even if the key types '-' (on French keyboards) or, with
    // Shift, '+' (on Swiss, Hungarian and Turkish ones). Such a key counts as the sign that it types, so
    // that the user can zoom with the keyboard.
    //
    // Thai keyboards do not need this, because their keys at the places of '-' and '=' already count as
    // these signs. `hasUsual` recognizes these keys in two forms: SDL 2 itself reports their Thai letters,
    // but SDL 2 as a layer over SDL 3 reports the signs.
    const SDL_Keycode usual = SDL_GetKeyFromScancode(shift ? SDL_SCANCODE_EQUALS : SDL_SCANCODE_MINUS);
    const bool hasUsual = usual == (shift ? '=' : '-') || (usual > 0xFF && !(usual & SDLK_SCANCODE_MASK));
    if (isDigitKey && sign_ == (shift ? '+' : '-') && !hasUsual) code = sign_;
    // Programs define a shortcut with Shift and a digit by the sign that these two keys type on a US
    // keyboard.
    if (shift && code >= '0' && code <= '9') code = ")!@#$%^&*("[code - '0'];
    characters_[scan] = uint16_t(code);
    KeyChanged(code == SDLK_SPACE ? VK_SPACE : 0, characters_[scan], true, repeated);
}

void Keyboard::Typed(const char* utf8) {
    if (commanded_) return;
    const SDL_Scancode scan = std::exchange(typing_, SDL_SCANCODE_UNKNOWN);
    const SDL_Keycode letter = OnUSKeyboard(scan);
    const bool foreign = uint8_t(*utf8) > 127;
    // On some keyboards, the right Alt key changes the character of each letter key. If the character stays
    // the same, the right Alt key is an ordinary Alt key.
    const bool alt = SDL_GetModState() & KMOD_RALT && SDL_isalpha(letter) &&
                     FromUtf8(utf8) == FromUnicode(char32_t(SDL_GetKeyFromScancode(scan)));
    if (alt || (foreign && letter && KeysAreForMenu())) {
        const Held held(VK_ALT, alt);
        return CommandKey(scan, letter, false, repeated_);
    }
    const Held shift(VK_SHIFT, std::exchange(shifted_, false));
    for (uint16_t character : TypedCharacters(utf8)) {
        KeyChanged(character == ' ' ? VK_SPACE : 0, character, true, repeated_);
        if (scan != SDL_SCANCODE_UNKNOWN) characters_[scan] = character;
    }
    repeated_ = false;
}

} // namespace platform
