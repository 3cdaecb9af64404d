// The messages that windows get from the system, and their parameters `mp1` and `mp2`.
//
// Frames, menus, dialogs and controls have further messages in their own headers. The numbers from WM_USER on
// are for the programs' own messages.
#pragma once

#include "platform/windows/types.h"

enum : uint32_t {
    WM_NULL = 0x00,

    // Messages about the creation and destruction of a window.
    WM_CREATE = 0x01,  // mp1: `data` of WinCreateWindow. Any result but 0 cancels the creation
    WM_DESTROY = 0x02, // sent while the window and its children still exist

    // These messages set and return the text of a window. Classes that store their text elsewhere handle them
    // themselves.
    WM_SETWINDOWPARAMS = 0x16,   // mp1: the new text
    WM_QUERYWINDOWPARAMS = 0x17, // mp1: a buffer or 0; mp2: its size. Returns the length of the whole text

    // Messages about the position, size and state of a window.
    WM_ADJUSTWINDOWPOS = 0x03,  // mp1: SWP* with the request, which the window may change. Returns AWP_ flags
    WM_WINDOWPOSCHANGED = 0x04, // mp1: SWP[2] with the new and the old position and size
    WM_SIZE = 0x05,             // mp1: the old width and height; mp2: the new ones
    WM_MOVE = 0x06,             // sent only to classes with CS_MOVENOTIFY
    WM_SHOW = 0x07,             // mp1: whether the window is being shown
    WM_ENABLE = 0x08,           // mp1: whether the window is now enabled

    // Messages about the focus and the active window. The window that loses the focus or becomes inactive is
    // notified first.
    WM_FOCUSCHANGE = 0x09, // mp1: the other window or 0; mp2: true if this window got the focus
    WM_SETFOCUS = 0x0A,    // follows WM_FOCUSCHANGE, with equal parameters
    WM_ACTIVATE = 0x0B,    // mp1: true if the frame became active; mp2: the window that has or had the focus

    WM_PAINT = 0x0C,
    WM_TIMER = 0x0D,   // mp1: the timer's number
    WM_COMMAND = 0x20, // mp1: the command; mp2: its source, and 1 if it was chosen with the pointer
    WM_CLOSE = 0x29,
    // Sent to frames before the program has to end, for example at a shutdown. The program can then save its
    // settings.
    WM_SAVEAPPLICATION = 0x49,
    // Ends a message loop. If `mp1` is not 0, the program may first ask the user whether to save changes.
    WM_QUIT = 0x0E,

    WM_SYSVALUECHANGED = 0x0F,  // mp1, mp2: the first and the last system value (SV_) that changed
    WM_PRESPARAMCHANGED = 0x10, // mp1: the parameter (PP_)
    WM_REALIZEPALETTE = 0x5E,
    WM_DRAWCLIPBOARD = 0x62,     // sent to the clipboard viewer when the clipboard has new contents
    WM_MAINWINDOWCHANGED = 0x18, // mp1: whether the window became a main window
    WM_CANCELMODE = 0x19,        // the user went to another program of the host, so open menus must close

    // Messages for scrolling. `mp1` is the identifier of the scroll bar, or 0 for the wheel. `mp2` is the
    // position and the SB_ command.
    //
    // A notch of the wheel sends one message for each line that it scrolls. Instead of the position, `mp2`
    // then has the number of messages that remain until the notch is complete, including this one. If the
    // window under the pointer does not handle the wheel, its parent gets the message.
    WM_VSCROLL = 0x11,
    WM_HSCROLL = 0x12,

    WM_CHAR = 0x13, // mp1: KC_ flags and repeat count; mp2: character and VK_ key

    // Sent before a key goes to the window with the focus. `mp1` is a QMSG* with the key's WM_CHAR. To
    // replace this message, the window stores another one in the QMSG* `mp2` and returns true. WM_NULL
    // discards the key.
    WM_TRANSLATEACCEL = 0x4B,

    // Messages of the pointer. `mp1` is its position in the window. The upper half of `mp2` has KC_ flags.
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
    WM_BEGINDRAG = 0x14,   // button 2 is held and the pointer has moved; mp1: where it was pressed
    WM_CONTEXTMENU = 0x15, // button 2 was pressed and released without a drag in between
    WM_POINTERLEFT = 0x7A, // the pointer has left the window that got WM_MOUSEMOVE last; without parameters

    WM_USER = 0x1000,
};

// The value for `mp1` of a WM_QUIT that asks a single program to end, for example so that an installer can
// replace its files. At a shutdown, `mp1` is 1.
enum : MPARAM { QUIT_PROGRAM = 2 };

// A result of WM_ADJUSTWINDOWPOS: the window has activated itself, so the caller need not do it.
enum : MRESULT { AWP_ACTIVATE = 0x80000 };

enum : uint16_t {
    SB_LINEUP = 1, // or to the left
    SB_LINEDOWN = 2,
    SB_PAGEUP = 3,
    SB_PAGEDOWN = 4,
    SB_SLIDERTRACK = 5,
    SB_SLIDERPOSITION = 6,
    SB_ENDSCROLL = 7,
};

// The flags of WM_CHAR. With Ctrl or Alt, the message contains the key's character, but KC_CHAR is not set.
enum : uint16_t {
    KC_CHAR = 0x01,
    KC_VIRTUALKEY = 0x02,
    KC_SHIFT = 0x08,
    KC_CTRL = 0x10,
    KC_ALT = 0x20,
    KC_KEYUP = 0x40,
    KC_PREVDOWN = 0x80, // the key repeats; with KC_KEYUP: releasing Alt must not open a menu
};

enum : uint16_t {
    VK_BUTTON1 = 0x01,
    VK_BUTTON2 = 0x02,
    VK_BUTTON3 = 0x03,
    VK_BACKSPACE = 0x05,
    VK_TAB = 0x06,
    VK_BACKTAB = 0x07,
    VK_NEWLINE = 0x08, // the Enter key of the main keyboard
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
    VK_ENTER = 0x1E, // the Enter key of the number pad
    VK_F1 = 0x20,
    VK_F2 = 0x21,
    VK_F3 = 0x22,
    VK_F4 = 0x23,
    VK_F5 = 0x24,
    VK_F10 = 0x29,
    VK_F12 = 0x2B,
};
