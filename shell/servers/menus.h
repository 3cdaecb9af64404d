// The viewer's menus on the platform.
//
// Each item has a command number, which is its server data and its identifier in every menu window
// that shows it. Each frame has an action bar with menu windows of its own, which follow every change
// of the viewer's menus, and an accelerator table made from the items' shortcuts.
#pragma once

#include "platform/windows/window.h"
#include "viewer/base/types.h"

#include <string>

namespace shell {

inline constexpr char kMenubarViewClass[] = "UIMenubarView"; // its creation data points to the frame

UIMenuItem* ItemOfCommand(uint16_t command); // null if there is none
bool ExecuteCommand(uint16_t command);       // false unless it is that of an item in the menu bar
void RefreshAccelerators();                  // of all frames, when full screen begins or ends

// --- shortcuts.cpp ---

std::string ShortcutText(UIMenuItem* item); // "Ctrl+O"; empty if it has none
// Gives a frame the program's accelerators, those of all items of a menu bar, and Esc in full screen.
void SetAccelerators(HWND frame, UIMenubar* bar);
// For a frame inside another program's window: only those for reading a document. The others are that
// program's.
void SetDocumentAccelerators(HWND frame, UIMenubar* bar);

} // namespace shell
