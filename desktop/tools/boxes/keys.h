// Reads the keyboard and the mouse. Keys and mouse buttons are reported as 16-bit codes.
//
// The code of a printable key is its character. The code of any other key has the scan code in the high byte
// and the character, if any, in the low byte. A key that is pressed with Alt is reported as kKeyAlt, followed
// by its character, if it has one. Except for digits, this is the character with Shift: Alt+X gives "X", and
// Alt+1 gives "1".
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
    // The first of twelve consecutive codes for the cursor keys while Scroll Lock is on. The first four codes
    // are for left, right, up and down. The next four are for the same keys with the left Shift key, and the
    // last four with the right Shift key. box_set_arrow_remap enables these codes.
    kKeyScrollLeft = 0x1001,
};

VELX_API int box_get_key();          // waits for a key; kKeyNone at the end of the input
VELX_API int box_peek_key();         // the next code, which stays in the queue, or kKeyNone
VELX_API bool box_push_key(int key); // adds a code to the queue; false if it has 49 already
VELX_API void box_flush_keys();

// A hook that can supply and replace keys. box_get_key first calls the hook with 0. If the hook returns a key
// code, box_get_key returns that. Otherwise, box_get_key reads a key, calls the hook with its code, and uses
// the code that the hook returns. If that is 0, the key is ignored. Codes from box_push_key are not passed to
// the hook.
using BoxKeyHook = int (*)(int key);
VELX_API BoxKeyHook box_set_key_hook(BoxKeyHook hook); // returns the previous hook

// Sets whether Enter on the numeric keypad has the code kKeyKeypadEnter instead of kKeyEnter. Returns the
// previous setting.
VELX_API bool box_keep_keypad_enter(bool keep);
// Sets whether the cursor keys have special codes while Scroll Lock is on (see kKeyScrollLeft).
VELX_API void box_set_arrow_remap(bool remap);

// box_mouse_init opens the mouse, and returns false if there is none. The other mouse functions then do
// nothing.
VELX_API bool box_mouse_init();
VELX_API bool box_mouse_present();
// Shows or hides the mouse pointer, which is initially hidden. After hiding it several times, it must be
// shown as many times to become visible.
VELX_API void box_mouse_show(bool show);
VELX_API void box_mouse_poll();

// These functions report the last press or release of a mouse button, with the position of the pointer.
// `button` is 0 or 1. They return 1 for a press or a release, 2 for a press that completes a double click,
// and 0 if there is nothing new.
VELX_API int box_mouse_pressed(int button, int* row, int* column);
VELX_API int box_mouse_released(int button, int* row, int* column);

enum { kButton1Down = 0x01, kButton2Down = 0x02, kButton1Double = 0x10, kButton2Double = 0x20 };
VELX_API int box_mouse_state(int* row, int* column);
VELX_API void box_mouse_move(int row, int column);

// These functions return the position of the last mouse press that was reported as a key code.
VELX_API int box_mouse_row();
VELX_API int box_mouse_col();
