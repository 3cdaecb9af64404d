// Shared code of the built-in tools, which adds them to the Tools menu and the toolbar.
// Internal to viewer/tools.
#pragma once

#include "viewer/base/icons.h"
#include "viewer/base/texts.h"
#include "viewer/menus/command.h"
#include "viewer/tools/tool.h"

namespace viewer {

// Returns the procedures of the menu item and the button for a tool. Both are enabled if a document is
// active.
Command ToolCommand(UITool* tool);
// Returns the procedures of the menu item and the button for a tool that selects text or graphics. Both are
// enabled if the active document allows copying.
Command SelectionToolCommand(UITool* tool);

// The description of a tool's item in the Tools menu. AddToolMenuItem and AddToolButton place a new item or
// button behind those of the other tools.
struct ToolMenuItem {
    const char* name;
    TextId title, help;
    StandardIcon icon;
    char key; // the shortcut, together with Ctrl and Shift
    bool allowedInFullScreen = false;
};
void AddToolMenuItem(const ToolMenuItem& description, const Command& command);
void AddToolButton(const char* name, int16_t location, TextId help, StandardIcon icon,
                   const Command& command);

bool MayCopy(UIDoc* doc);

// Clears the document's selection and its highlight, before the user makes a new selection.
void BeginNewSelection(UIPageView* pageView);

// Lets the user drag out a rectangle, and returns it in page space. Returns emptyFixedRect after a mere
// click.
FixedRect DragOutPageRect(UIPageView* pageView, int16_t x, int16_t y);

} // namespace viewer
