// Dialogs: frames with controls, which the user navigates with Tab, the arrow keys and the
// underlined letters; Enter presses the default button, Esc the one with DID_CANCEL.
//
// The layout of a dialog is a text resource of a module. It describes how the controls are
// arranged; sizes are computed from the texts and the font, so longer texts fit:
//
//   dialog "Go to page"
//     row
//       text "~Page:"
//       spin 222 width 40
//       text 223 "of 999"
//     buttons
//       button 1 "OK" default
//       button 2 "Cancel"
//
// Arranging:  column, row, grid COLUMNS, group "title" (a column under a title), buttons (a
//             row at the lower right), space, line
// Controls:   text, icon, bitmap, button, userbutton, check, check3, radio, entry, edit, list,
//             combo, choice (a combo without a field), spin, hscroll, vscroll, container,
//             notebook, colors; each with its identifier and its text, if it has any
// Further:    width N, height N, limit N    the least size, in dialog units (a quarter of a
//                                           character wide, an eighth high); characters
//             lines N                       the height of a list or an edit
//             stretch, fixed                takes the room that is left over, or does not
//             first                         begins a new group of radio buttons
//             default, disabled, hidden, checked, readonly, password, wrap, right, center,
//             multiple, extended, help, nofocus
// Of a dialog: sizable, untitled, question
//
// A `question` is a dialog that opens by itself. It takes clicks and keys only after the user has had time to
// see it (question.h).
//
// "windemo dialog FILE" shows the dialog of a text, to try it out.
#pragma once

#include "platform/control/modules/modules.h"
#include "platform/windows/controls/classes.h"

enum : uint32_t { DID_OK = 1, DID_CANCEL = 2, DID_ERROR = 0xFFFF };

enum : uint32_t {
    // All controls exist. mp1: the one that gets the focus unless SetFirstFocus is called; mp2: the creation
    // data. Return true after setting the focus to another control.
    WM_INITDLG = 0x3B,
};

inline constexpr int kDialogResource = 3;

// A dialog stays hidden until it is shown or processed. It is centered on its owner.
VELX_API HWND WinLoadDlg(HWND parent, HWND owner, PFNWP procedure, platform::Module* module, int id,
                         void* data);
VELX_API HWND WinCreateDlg(HWND parent, HWND owner, PFNWP procedure, const char* text, void* data);
// Shows a dialog, disables its owner's frame, and handles messages until the dialog is
// dismissed. Returns the result; the dialog then still exists, hidden.
VELX_API uint32_t WinProcessDlg(HWND dialog);
VELX_API bool WinDismissDlg(HWND dialog, uint32_t result);
// A system-modal dialog: all other windows on the screen are disabled while it is processed.
VELX_API bool WinSetSysModalWindow(HWND dialog);
VELX_API HWND WinQuerySysModalWindow(); // 0 if none is showing
// Loads, processes and destroys one. DID_ERROR when there is no such dialog.
VELX_API uint32_t WinDlgBox(HWND parent, HWND owner, PFNWP procedure, platform::Module* module, int id,
                            void* data);

// Dismisses the dialog with the number of any command.
VELX_API MRESULT WinDefDlgProc(HWND dialog, uint32_t message, MPARAM mp1, MPARAM mp2);

namespace platform {
VELX_TYPE void SetFirstFocus(HWND dialog, HWND control); // when the dialog is shown
bool ShowsWait(HWND button); // looks disabled after a lost press (question.h); it is painted again in time
void CheckRadioButton(HWND button);            // and takes the mark from the others of its group
void ButtonFocused(HWND button, bool focused); // a push button with the focus is the default one
} // namespace platform
