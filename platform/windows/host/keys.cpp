/*
 * Maps the key codes of SDL to the keys and characters that programs know, by searching one fixed
 * table by code or by name. Keyboard::Key first replaces keypad codes if Num Lock is off, so that
 * the table needs no rows for them. The sign that a key types with AltGr is asked from the X
 * server instead, because it depends on the active layout.
 */
#include "platform/windows/host/keys.h"

#include "platform/windows/host/late_x11.h"
#include "platform/windows/message.h"

#include <SDL_keycode.h>

#include <strings.h>
#include <utility>

namespace platform {

namespace {
// The first match wins, so the name "Shift" or "Ctrl" yields the left key. A character of 0 means
// that the key types none; Keyboard::Key then lets the right Alt key count as Alt.
constexpr NamedKey kKeys[] = {
    {"Enter", SDLK_RETURN, VK_NEWLINE, '\r'},
    {"PadEnter", SDLK_KP_ENTER, VK_ENTER, '\r'},
    {"Tab", SDLK_TAB, VK_TAB, '\t'},
    {"Backspace", SDLK_BACKSPACE, VK_BACKSPACE, '\b'},
    {"Esc", SDLK_ESCAPE, VK_ESC, 27},
    {"Space", SDLK_SPACE, VK_SPACE, ' '},
    {"PageUp", SDLK_PAGEUP, VK_PAGEUP, 0},
    {"PageDown", SDLK_PAGEDOWN, VK_PAGEDOWN, 0},
    {"End", SDLK_END, VK_END, 0},
    {"Home", SDLK_HOME, VK_HOME, 0},
    {"Left", SDLK_LEFT, VK_LEFT, 0},
    {"Up", SDLK_UP, VK_UP, 0},
    {"Right", SDLK_RIGHT, VK_RIGHT, 0},
    {"Down", SDLK_DOWN, VK_DOWN, 0},
    {"Insert", SDLK_INSERT, VK_INSERT, 0},
    {"Delete", SDLK_DELETE, VK_DELETE, 0},
    {"Shift", SDLK_LSHIFT, VK_SHIFT, 0},
    {"Shift", SDLK_RSHIFT, VK_SHIFT, 0},
    {"Ctrl", SDLK_LCTRL, VK_CTRL, 0},
    {"Ctrl", SDLK_RCTRL, VK_CTRL, 0},
    {"Alt", SDLK_LALT, VK_ALT, 0},
    {"CapsLock", SDLK_CAPSLOCK, VK_CAPSLOCK, 0},
    {"F1", SDLK_F1, VK_F1, 0},
    {"F2", SDLK_F2, VK_F1 + 1, 0},
    {"F3", SDLK_F3, VK_F1 + 2, 0},
    {"F4", SDLK_F4, VK_F1 + 3, 0},
    {"F5", SDLK_F5, VK_F1 + 4, 0},
    {"F6", SDLK_F6, VK_F1 + 5, 0},
    {"F7", SDLK_F7, VK_F1 + 6, 0},
    {"F8", SDLK_F8, VK_F1 + 7, 0},
    {"F9", SDLK_F9, VK_F1 + 8, 0},
    {"F10", SDLK_F10, VK_F1 + 9, 0},
    {"F11", SDLK_F11, VK_F1 + 10, 0},
    {"F12", SDLK_F12, VK_F1 + 11, 0},
};
} // namespace

// Keypad 5 has no counterpart and comes back unchanged, like any other key. Keypad 7 becomes
// SDLK_HOME, which FindKey turns into VK_HOME.
int32_t WithoutNumLock(int32_t host) {
    constexpr std::pair<int32_t, int32_t> kKeypad[] = {
        {SDLK_KP_0, SDLK_INSERT},     {SDLK_KP_1, SDLK_END},  {SDLK_KP_2, SDLK_DOWN},
        {SDLK_KP_3, SDLK_PAGEDOWN},   {SDLK_KP_4, SDLK_LEFT}, {SDLK_KP_6, SDLK_RIGHT},
        {SDLK_KP_7, SDLK_HOME},       {SDLK_KP_8, SDLK_UP},   {SDLK_KP_9, SDLK_PAGEUP},
        {SDLK_KP_PERIOD, SDLK_DELETE}};
    for (const auto& [digit, arrow] : kKeypad)
        if (digit == host) return arrow;
    return host;
}

// Returns 0 if there is no X display or no such sign; the caller then treats the key as an
// ordinary shortcut.
int32_t SignWithAltGr(int32_t host) {
    constexpr int kFirstKey = 8, kLastKey = 255, kPlain = 0, kWithShift = 1, kWithAltGr = 2;
    Display* display = x11.Load() ? XOpenDisplay(nullptr) : nullptr;
    if (!display) return 0;
    XkbStateRec state = {};
    XkbGetState(display, XkbUseCoreKbd, &state);
    const auto symbol = [&](int key, int level) {
        return XkbKeycodeToKeysym(display, KeyCode(key), state.group, level);
    };
    // Keysyms of ASCII characters equal their codes, so `host` can be compared directly. On a
    // German keyboard, '8' matches a plain key whose AltGr level is '['. Plain matches on all keys
    // come before those with Shift.
    KeySym sign = 0;
    // SDL can report a key as its digit, even if the digit needs Shift. So `host` is also compared with the
    // characters that need Shift.
    for (int level : {kPlain, kWithShift})
        for (int key = kFirstKey; key <= kLastKey && !sign; key++)
            if (symbol(key, level) == KeySym(host)) sign = symbol(key, kWithAltGr);
    XCloseDisplay(display);
    // Only visible ASCII counts. The euro sign, keysym 0x20AC, gives 0.
    return sign > ' ' && sign < 127 ? int32_t(sign) : 0;
}

const NamedKey* FindKey(int32_t host) {
    for (const NamedKey& key : kKeys)
        if (key.host == host) return &key;
    return nullptr;
}

// Ignores case. The result points into the static table, so it stays valid and must not be freed.
const NamedKey* FindKey(const char* name) {
    for (const NamedKey& key : kKeys)
        if (strcasecmp(key.name, name) == 0) return &key;
    return nullptr;
}

} // namespace platform
