// Builds the menu bar, the toolbar and pop-up menus from tables. places.cpp has the viewer's own tables.
#pragma once

#include "viewer/base/action_effect.h"
#include "viewer/menus/command_procs.h"

VELX_API void UIMenubarLoadBuiltInMenus(); // adds them to the application's menu bar
VELX_API void UIToolBarLoadBuiltInButtons(UIToolBar* toolbar);

// The kinds of records in the table of a menu. A menu is a kMenuBegin, the records of its items, and a
// kMenuEnd. A submenu begins with a kMenuSubmenu instead.
enum UIMenuRecordKind : uint8_t {
    kMenuBegin,
    kMenuItem,
    kMenuSubmenu,
    kMenuSeparator,
    kMenuEnd,
    kMenuTableEnd
};

// A record in the table of a menu. An item without any procedure is the built-in command with the same name.
// A title in the record replaces that of the command.
struct UIMenuTableRecord {
    UIMenuRecordKind kind;
    const char* name = "";
    viewer::TextId title = {};
    viewer::TextId help = {};
    UIExecuteProc execute = nullptr;
    UIComputeEnabledProc enabled = nullptr;
    UIComputeMarkedProc marked = nullptr;
    RTBool allowedInFullScreen = false;
    RTWord executeData = 0, enabledData = 0, markedData = 0;
    UIActionEffect effect = kEffectCommand;
    RTBool worksInBrowser = false;
};

// Creates the menu with which `table` begins, without shortcuts. Returns null if the table does not begin
// with a menu. If `clientData` is not 0, the procedures of the items get `clientData` instead of the client
// data in the table. For the built-in commands, `clientData` is the UIDoc on which the commands act.
VELX_API UIMenu* UIMenuNewFromTable(const UIMenuTableRecord* table, RTWord clientData);

VELX_API const UIMenuTableRecord UIEditPopUpTable[];
VELX_API const UIMenuTableRecord UIZoomPopUpTable[];
VELX_API const UIMenuTableRecord UILayoutPopUpTable[];
VELX_API const UIMenuTableRecord UIPagePopUpTable[]; // for a right click on a page
