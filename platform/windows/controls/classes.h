// The system's window classes, and what several kinds of controls have in common.
//
// Most controls notify their owner of events with WM_CONTROL, and of commands with WM_COMMAND. The
// program can use window word 0 of each control.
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
inline constexpr char WC_MLE[] = "#10"; // a text field with several lines
inline constexpr char WC_SPINBUTTON[] = "#32";
inline constexpr char WC_CONTAINER[] = "#37";
inline constexpr char WC_NOTEBOOK[] = "#40";
inline constexpr char WC_VALUESET[] = "#39"; // a field with colors to choose from

enum : uint32_t {
    WM_SYSCOMMAND = 0x21, // mp1: a command (SC_), or a letter pressed with Alt; mp2: as for WM_COMMAND
    WM_HELP = 0x22,       // the user wants help. mp1: the command, 0 for F1; mp2: as for WM_COMMAND
    WM_CONTROL = 0x30,    // mp1: the control's id, and the notification; mp2: depends on the notification

    // Sent by a dialog, which asks how to treat the control. The control returns DLGC_ flags.
    WM_QUERYDLGCODE = 0x3A,

    // Sent to a frame or dialog before it fills its background. mp1: presentation space; mp2: RECTL*. Return
    // true if the background is already painted.
    WM_ERASEBACKGROUND = 0x4F,
};

// The source of a command, in the low word of mp2 of WM_COMMAND. The high word is 1 if the user gave the
// command with the pointer.
enum : uint16_t { CMDSRC_PUSHBUTTON = 1, CMDSRC_MENU = 2, CMDSRC_ACCELERATOR = 8, CMDSRC_OTHER = 0 };

enum : MRESULT {
    // A text field. If it has only one line, the dialog selects its text when giving it the focus.
    DLGC_ENTRYFIELD = 0x1,
    DLGC_BUTTON = 0x2, // a push button or user button; Enter presses it while it has the focus
    DLGC_RADIOBUTTON = 0x4,
    DLGC_CHECKBOX = 0x8,
    DLGC_STATIC = 0x10, // a label; its mnemonic moves the focus to the next control
    DLGC_DEFAULT = 0x20,
    DLGC_MENU = 0x80,
};

// Styles for all controls in a dialog.
enum : uint32_t {
    WS_GROUP = 0x00010000,   // the first control of a group, such as radio buttons
    WS_TABSTOP = 0x00020000, // the Tab key stops at this control
};

namespace platform {
// Registers the window classes. Only programs that link the library statically, such as tests, must call this
// function.
void RegisterControls();
} // namespace platform
