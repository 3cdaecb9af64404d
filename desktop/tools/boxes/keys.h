// Keys and mouse buttons as 16-bit codes.
//
// A printable key is its character. Any other has its scan code in the high byte, and its character,
// if it has one, in the low byte. Alt with a key comes as kKeyAlt, and then that key's character.
#pragma once

#include "platform/control/api.h"

enum BoxKey {
    kKeyNone = 0,
    kKeyEscape = 0x011B,
    kKeyBackspace = 0x0E08,
    kKeyBackTab = 0x0F00,
    kKeyTab = 0x0F09,
    kKeyEnter = 0x1C0D,
    kKeyKeypadEnter = 0xE00D,
    kKeyUp = 0x4800,
    kKeyLeft = 0x4B00,
    kKeyRight = 0x4D00,
    kKeyDown = 0x5000,
    kKeyAlt = 0xFF1,
    kKeyButton1 = 0xFF2,
    kKeyButton2 = 0xFF3,
    kKeyDoubleClick1 = 0xFF4,
    kKeyDoubleClick2 = 0xFF5,
    // With Scroll Lock: left, right, up and down; then the four with left Shift, then with right Shift.
    kKeyScrollLeft = 0x1001,
};

VELX_API int box_get_key();          // waits; kKeyNone when no key will ever come
VELX_API int box_peek_key();         // the code that waits, which stays; or kKeyNone
VELX_API bool box_push_key(int key); // up to 49
VELX_API void box_flush_keys();

// A hook is first called with 0, and may supply a key. It is then called with each key, and returns
// the key to use instead; 0 discards it.
using BoxKeyHook = int (*)(int key);
VELX_API BoxKeyHook box_set_key_hook(BoxKeyHook hook); // returns the old one

VELX_API bool box_keep_keypad_enter(bool keep); // otherwise it is kKeyEnter; returns the old setting
VELX_API void box_set_arrow_remap(bool remap);  // whether there are the Scroll Lock codes

// Without a mouse the other calls report nothing.
VELX_API bool box_mouse_init();
VELX_API bool box_mouse_present();
VELX_API void box_mouse_show(bool show); // nests; initially hidden once
VELX_API void box_mouse_poll();

// Each press and release of button 0 or 1 is reported once, with its place. A press gives 1, or 2 if it
// makes a double click; a release gives 1; nothing new gives 0.
VELX_API int box_mouse_pressed(int button, int* row, int* column);
VELX_API int box_mouse_released(int button, int* row, int* column);

enum { kButton1Down = 0x01, kButton2Down = 0x02, kButton1Double = 0x10, kButton2Double = 0x20 };
VELX_API int box_mouse_state(int* row, int* column);
VELX_API void box_mouse_move(int row, int column);

// Where the last mouse code came from.
VELX_API int box_mouse_row();
VELX_API int box_mouse_col();
