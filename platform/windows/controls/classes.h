// The system's window classes, and what all controls have in common.
//
// A control notifies its owner of events with WM_CONTROL, and of commands with WM_COMMAND. Its
// first window word belongs to the program.
#pragma once

#include "platform/windows/window.h"

inline constexpr char WC_FRAME[] = "#1";
inline constexpr char WC_COMBOBOX[] = "#2";
inline constexpr char WC_BUTTON[] = "#3";
inline constexpr char WC_MENU[] = "#4";
inline constexpr char WC_STATIC[] = "#5";
inline constexpr char WC_ENTRYFIELD[] = "#6";
inline constexpr char WC_LISTBOX[] = "#7";
inline constexpr char WC_SCROLLBAR[] = "#8";
inline constexpr char WC_TITLEBAR[] = "#9";
inline constexpr char WC_MLE[] = "#10"; // a field of many lines
inline constexpr char WC_SPINBUTTON[] = "#32";
inline constexpr char WC_CONTAINER[] = "#37";
inline constexpr char WC_NOTEBOOK[] = "#40";
inline constexpr char WC_VALUESET[] = "#39"; // colors to choose from

enum : uint32_t {
    WM_SYSCOMMAND = 0x21, // mp1: SC_ command; mp2: as for WM_COMMAND
    WM_HELP = 0x22,       // the same, from help buttons and F1
    WM_CONTROL = 0x30,    // mp1: the control's id and its notification; mp2: what the notification says

    // A dialog asks how to treat a control; the result is DLGC_ flags.
    WM_QUERYDLGCODE = 0x3A,

    // Before a frame or dialog paints its background. mp1: presentation space; mp2: RECTL*.
    // Return true if nothing is left to do.
    WM_ERASEBACKGROUND = 0x4F,
};

// Where a command comes from: the second word of WM_COMMAND, with 1 in its upper half when
// it was given by pointer.
enum : uint16_t { CMDSRC_PUSHBUTTON = 1, CMDSRC_MENU = 2, CMDSRC_ACCELERATOR = 8, CMDSRC_OTHER = 0 };

enum : MRESULT {
    DLGC_ENTRYFIELD = 0x1, // its text is selected when Tab leads to it
    DLGC_BUTTON = 0x2,     // a push button; Enter presses it
    DLGC_RADIOBUTTON = 0x4,
    DLGC_CHECKBOX = 0x8,
    DLGC_STATIC = 0x10, // a mnemonic in it leads to the next control
    DLGC_DEFAULT = 0x20,
    DLGC_MENU = 0x80,
};

// Styles for controls in a dialog, above those of the classes.
enum : uint32_t {
    WS_GROUP = 0x00010000,   // the first of a group that the arrow keys walk through
    WS_TABSTOP = 0x00020000, // Tab leads to it
};

namespace platform {
// Registers the classes. The library does so itself when it is loaded; only programs that link
// its parts directly have to call this.
void RegisterControls();
} // namespace platform
