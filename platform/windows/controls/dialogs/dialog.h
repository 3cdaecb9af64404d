// Dialogs are frames with controls. Enter presses the default button. Esc acts like the button with the id
// DID_CANCEL.
//
// The layout of a dialog is a text among the resources of a module. The sizes of the controls are computed
// from their texts and the font, so that long translations fit, too.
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
// Arrangement: column, row, grid COLUMNS, group "title" (a column under a title), buttons (a row at the
//              lower right), space, line
// Controls:    text, icon, bitmap, button, userbutton, check, check3, radio, entry, edit, list, combo,
//              choice (a combo in which the user cannot type), spin, hscroll, vscroll, container, notebook,
//              colors. Each is followed by its identifier and its text, if it has any.
// Options:     width N            the least width, in quarters of the average width of a character
//              height N           the least height, in eighths of the height of a character
//              lines N            the height in lines, for controls such as a list or an edit
//              limit N            the greatest length of a text, in bytes
//              stretch, fixed     whether the item grows when there is more room than needed
//              first              begins a new group of radio buttons
//              default, disabled, hidden, checked, readonly, password, wrap, right, center, multiple,
//              extended, help, nofocus
// Options of a dialog: sizable, bordered, untitled, question
//
// A `question` is a dialog that the user has not called for. It accepts input only after the user has had
// time to see it (question.h).
//
// To try out a layout, store it in a file and call "windemo dialog FILE".
#pragma once

#include "platform/control/modules/modules.h"
#include "platform/windows/controls/classes.h"

enum : uint32_t { DID_OK = 1, DID_CANCEL = 2, DID_ERROR = 0xFFFF };

enum : uint32_t {
    // Sent when all controls exist. mp1: the control that gets the focus; mp2: the creation data. To give the
    // focus to another control, call SetFirstFocus, or call WinSetFocus and return true.
    WM_INITDLG = 0x3B,
};

inline constexpr int kDialogResource = 3;

// These functions create a hidden dialog from a resource or from the text of a layout. It is centered on its
// owner or in its parent.
VELX_API HWND WinLoadDlg(HWND parent, HWND owner, PFNWP procedure, platform::Module* module, int id,
                         void* data);
VELX_API HWND WinCreateDlg(HWND parent, HWND owner, PFNWP procedure, const char* text, void* data);
// Shows a dialog, and handles messages until the dialog is dismissed and hidden. If the owner belongs to this
// process, the owner's frame is disabled during this time. Returns the result from WinDismissDlg.
VELX_API uint32_t WinProcessDlg(HWND dialog);
VELX_API bool WinDismissDlg(HWND dialog, uint32_t result);
// Makes a window system-modal: while it is visible, the windows of other processes stay below it and get no
// input. For a dialog, WinProcessDlg also disables the other windows of this process.
VELX_API bool WinSetSysModalWindow(HWND dialog);
VELX_API HWND WinQuerySysModalWindow(); // 0 if there is none on the screen
// Loads a dialog, runs it with WinProcessDlg, and destroys it. Returns DID_ERROR if it could not be loaded.
VELX_API uint32_t WinDlgBox(HWND parent, HWND owner, PFNWP procedure, platform::Module* module, int id,
                            void* data);

// The default window procedure of dialogs. Any WM_COMMAND dismisses the dialog, with the command as the
// result. A page of a notebook passes WM_COMMAND to the dialog around the notebook.
VELX_API MRESULT WinDefDlgProc(HWND dialog, uint32_t message, MPARAM mp1, MPARAM mp2);

namespace platform {
VELX_TYPE void SetFirstFocus(HWND dialog, HWND control);
// Whether a button must look disabled for a short time. This is the case if its dialog is a question
// (question.h), and the user has clicked or pressed a key before the question accepted input. The button is
// painted again when the question accepts input.
bool ShowsWait(HWND button);
// Marks a radio button, and removes the mark from the others of its group.
void CheckRadioButton(HWND button);
// Called when a push button gets or loses the focus. While a push button has the focus, it is the default
// button.
void ButtonFocused(HWND button, bool focused);
} // namespace platform
