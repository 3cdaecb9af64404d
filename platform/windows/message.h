// The messages that windows get from the system, with what their two words carry.
//
// The messages of frames, menus, dialogs and controls stand with those. Numbers from
// WM_USER on belong to the programs.
#pragma once

#include "platform/windows/types.h"

enum : uint32_t {
    WM_NULL = 0x00,

    // The life of a window.
    WM_CREATE = 0x01,  // mp1: the creation data. Anything but 0 refuses the window
    WM_DESTROY = 0x02, // the window and its children still exist

    // The text of a window, for classes that keep it elsewhere.
    WM_SETWINDOWPARAMS = 0x16,   // mp1: the text
    WM_QUERYWINDOWPARAMS = 0x17, // mp1: a buffer or 0; mp2: its size. Return the whole length

    // Place, size and state. The sizes are those without and with the change.
    WM_ADJUSTWINDOWPOS = 0x03,  // mp1: SWP*, may be changed. Return AWP_ flags
    WM_WINDOWPOSCHANGED = 0x04, // mp1: SWP[2], the new place and the old one
    WM_SIZE = 0x05,             // mp1, mp2: old and new width and height
    WM_MOVE = 0x06,             // only for classes with CS_MOVENOTIFY
    WM_SHOW = 0x07,             // mp1: shown or hidden
    WM_ENABLE = 0x08,           // mp1: enabled or disabled

    // Focus and activation. The window that loses it is notified first, then the one that gets it.
    WM_FOCUSCHANGE = 0x09, // mp1: the other window or 0; mp2: got or lost; then WM_SETFOCUS
    WM_SETFOCUS = 0x0A,    // the same words
    WM_ACTIVATE = 0x0B,    // mp1: got or lost; mp2: the window that has the focus

    WM_PAINT = 0x0C,
    WM_TIMER = 0x0D,   // mp1: the timer
    WM_COMMAND = 0x20, // mp1: the command; mp2: its source, and whether by pointer
    WM_CLOSE = 0x29,
    WM_SAVEAPPLICATION = 0x49, // to a frame: the program ends, time to keep settings
    WM_QUIT = 0x0E,            // ends a message loop; mp1: for a shutdown, which may wait for the user's work

    WM_SYSVALUECHANGED = 0x0F,  // mp1, mp2: the first and the last value that changed
    WM_PRESPARAMCHANGED = 0x10, // mp1: the parameter
    WM_REALIZEPALETTE = 0x5E,
    WM_DRAWCLIPBOARD = 0x62,     // to the clipboard viewer: there is something else on it
    WM_MAINWINDOWCHANGED = 0x18, // mp1: it fills the host's window from now on, or no longer
    WM_CANCELMODE = 0x19,        // the user went to another program: open menus close

    // From the scroll bar mp1 (0: from the wheel); mp2: position and SB_ command. A notch of the wheel
    // brings several lines, whose position counts down to 1. If the window under the pointer does not
    // handle the wheel, the message goes to its parent.
    WM_VSCROLL = 0x11,
    WM_HSCROLL = 0x12,

    WM_CHAR = 0x13, // mp1: KC_ flags, repeat count; mp2: character, VK_ key

    // A key on its way to the window with the focus. mp1: QMSG*, its WM_CHAR; mp2: QMSG* for
    // the message that takes its place. Return true to use that one; WM_NULL swallows the key.
    WM_TRANSLATEACCEL = 0x4B,

    // The pointer. mp1: position in the window; mp2: nothing, KC_ flags.
    WM_MOUSEMOVE = 0x70,
    WM_BUTTON1DOWN = 0x71,
    WM_BUTTON1UP = 0x72,
    WM_BUTTON1DBLCLK = 0x73,
    WM_BUTTON2DOWN = 0x74,
    WM_BUTTON2UP = 0x75,
    WM_BUTTON2DBLCLK = 0x76,
    WM_BUTTON3DOWN = 0x77,
    WM_BUTTON3UP = 0x78,
    WM_BUTTON3DBLCLK = 0x79,
    WM_BEGINDRAG = 0x14,   // button 2 held and moved. mp1: where it was pressed
    WM_CONTEXTMENU = 0x15, // button 2 pressed and released in one place
    WM_POINTERLEFT = 0x7A, // the window that got WM_MOUSEMOVE last: the pointer is elsewhere now

    WM_USER = 0x1000,
};

enum : MRESULT { AWP_ACTIVATE = 0x80000 }; // the window has seen to its activation itself

enum : uint16_t {
    SB_LINEUP = 1, // and left
    SB_LINEDOWN = 2,
    SB_PAGEUP = 3,
    SB_PAGEDOWN = 4,
    SB_SLIDERTRACK = 5,
    SB_SLIDERPOSITION = 6,
    SB_ENDSCROLL = 7,
};

// Flags of WM_CHAR. With Ctrl or Alt held a character key still brings its character,
// but without KC_CHAR.
enum : uint16_t {
    KC_CHAR = 0x01,
    KC_VIRTUALKEY = 0x02,
    KC_SHIFT = 0x08,
    KC_CTRL = 0x10,
    KC_ALT = 0x20,
    KC_KEYUP = 0x40,
    KC_PREVDOWN = 0x80, // the key repeats
};

enum : uint16_t {
    VK_BUTTON1 = 0x01,
    VK_BUTTON2 = 0x02,
    VK_BUTTON3 = 0x03,
    VK_BACKSPACE = 0x05,
    VK_TAB = 0x06,
    VK_BACKTAB = 0x07,
    VK_NEWLINE = 0x08, // the main Enter key
    VK_SHIFT = 0x09,
    VK_CTRL = 0x0A,
    VK_ALT = 0x0B,
    VK_CAPSLOCK = 0x0E,
    VK_ESC = 0x0F,
    VK_SPACE = 0x10,
    VK_PAGEUP = 0x11,
    VK_PAGEDOWN = 0x12,
    VK_END = 0x13,
    VK_HOME = 0x14,
    VK_LEFT = 0x15,
    VK_UP = 0x16,
    VK_RIGHT = 0x17,
    VK_DOWN = 0x18,
    VK_INSERT = 0x1A,
    VK_DELETE = 0x1B,
    VK_ENTER = 0x1E, // the one of the number pad
    VK_F1 = 0x20,
    VK_F2 = 0x21,
    VK_F3 = 0x22,
    VK_F4 = 0x23,
    VK_F5 = 0x24,
    VK_F10 = 0x29,
    VK_F12 = 0x2B,
};
