// Shows the viewer's menus in windows of the platform.
//
// Each menu item has a command number, which is its server data and its identifier in all menu windows. Each
// frame has its own menu bar, which follows every change of the viewer's menus, and an accelerator table made
// from the shortcuts of the items.
#pragma once

#include "platform/windows/window.h"
#include "viewer/base/types.h"

#include <string>

namespace shell {

inline constexpr char kMenubarViewClass[] = "UIMenubarView"; // creation data: pointer to the frame's handle

UIMenuItem* ItemOfCommand(uint16_t command); // null if there is no such item
bool ExecuteCommand(uint16_t command);       // false if the menu bar has no such item
void RefreshAccelerators();                  // for all frames

// --- shortcuts.cpp ---

std::string ShortcutText(UIMenuItem* item); // such as "Ctrl+O"; empty if there is none
// Sets the keyboard shortcuts of a frame: those of the program and those of all items of a menu bar. In full
// screen, Esc is added if the user has chosen that it ends full screen.
void SetAccelerators(HWND frame, UIMenubar* bar);
// Sets the keyboard shortcuts of a frame inside another program's window. Only commands for reading a
// document have shortcuts there.
void SetDocumentAccelerators(HWND frame, UIMenubar* bar);

} // namespace shell
