// Message boxes, the file dialog, and small helpers for windows and lists.
#pragma once

#include "platform/windows/controls/dialogs/message_box.h"
#include "platform/windows/screen.h"
#include "plugins/web/support/texts.h"

// Tells the viewer that a modal window is open as long as this object exists. The destructor gives the focus
// back to the window that had it before.
class PlugSupModal {
public:
    PlugSupModal();
    ~PlugSupModal();
    PlugSupModal(const PlugSupModal&) = delete;

private:
    HWND focus_;
};

// Shows a message box with a text of the plug-in, into which PlugSupFormat inserts the arguments. Returns the
// button that the user has pressed, such as MBID_YES. Example:
//     PlugSupMessageBox(MB_OK, MB_ERROR, kTextNotFound, {name});
uint32_t PlugSupMessageBox(uint32_t buttons, uint32_t icon, int stringId,
                           std::initializer_list<PlugSupArgument> arguments = {});

// Lets the user choose a file. At first, the dialog shows only files with this extension. Returns nothing if
// the user cancels.
std::optional<std::string> PlugSupFileDialog(HWND owner, const std::string& title, std::string_view extension,
                                             bool save = false);

void PlugSupBeep(Alarm style);

inline int gPlugSupPointSize = 8; // font size for PlugSupSetDialogFont
void PlugSupSetDialogFont(HWND window, bool plain);
void PlugSupCentreWindow(HWND window); // also shows and activates it

// Handles a few waiting messages of `window`, or of all windows if it is 0. Returns whether there were any. A
// message to quit stays in the queue.
bool PlugSupDispatchMessages(HWND window);

// These functions store up to three named numbers for a window, which must not use its QWL_USER data for
// anything else. Storing 0 removes the name.
void PlugSupSetWindowData(HWND window, std::string_view name, intptr_t data);
intptr_t PlugSupGetWindowData(HWND window, std::string_view name);

// PlugSupSelectListItem searches the rows after the row `start`, or all rows if `start` is LIT_FIRST, and
// selects the first one with this text. Returns false if there is none. PlugSupListSelectionToText copies a
// row to the entry field of a combination box.
bool PlugSupSelectListItem(HWND list, int start, const std::string& text);
void PlugSupListSelectionToText(HWND list, int index);
