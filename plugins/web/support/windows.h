// Message boxes, the file dialog, and small helpers for windows and lists.
#pragma once

#include "platform/windows/controls/dialogs/message_box.h"
#include "platform/windows/screen.h"
#include "plugins/web/support/texts.h"

// Tells the viewer of a modal window for the length of a scope, and gives the focus back afterwards.
class PlugSupModal {
public:
    PlugSupModal();
    ~PlugSupModal();
    PlugSupModal(const PlugSupModal&) = delete;

private:
    HWND focus_;
};

// Shows a text of the plug-in, formatted by PlugSupFormat, under the plug-in's name. Returns MBID_...
//     PlugSupMessageBox(MB_OK, MB_ERROR, kTextNotFound, {name});
uint32_t PlugSupMessageBox(uint32_t buttons, uint32_t icon, int stringId,
                           std::initializer_list<PlugSupArgument> arguments = {});

// Asks for a file, showing those with the extension initially. Nothing when the user cancels.
std::optional<std::string> PlugSupFileDialog(HWND owner, const std::string& title, std::string_view extension,
                                             bool save = false);

void PlugSupBeep(Alarm style);

inline int gPlugSupPointSize = 8; // of PlugSupSetDialogFont
void PlugSupSetDialogFont(HWND window, bool plain);
void PlugSupCentreWindow(HWND window); // and shows and activates it

// Handles a few waiting messages of a window, or of all for 0. Returns whether there were any. A request
// to quit stays in the queue.
bool PlugSupDispatchMessages(HWND window);

// Up to three named words of a window, which go with it. They take its user word. 0 frees a name.
void PlugSupSetWindowData(HWND window, std::string_view name, intptr_t data);
intptr_t PlugSupGetWindowData(HWND window, std::string_view name);

// For list boxes and combination boxes. `start` is the row to search behind, or LIT_FIRST.
bool PlugSupSelectListItem(HWND list, int start, const std::string& text);
void PlugSupListSelectionToText(HWND list, int index);
