// Shared code of the built-in tools, which adds them to the Tools menu and the toolbar.
// Internal to viewer/tools.
#pragma once

#include "viewer/base/icons.h"
#include "viewer/base/texts.h"
#include "viewer/commands/command.h"
#include "viewer/tools/tool.h"

namespace viewer {

// The usual procedures, for a tool that needs no more than an active document.
Command ToolCommand(UITool* tool);
// For a tool that selects, which the document has to allow.
Command SelectionToolCommand(UITool* tool);

// Both go behind the tools that are there already.
struct ToolMenuItem {
    const char* name;
    TextId title, help;
    StandardIcon icon;
    char key; // with Ctrl and Shift
    bool allowedInFullScreen = false;
};
void AddToolMenuItem(const ToolMenuItem& description, const Command& command);
void AddToolButton(const char* name, int16_t location, TextId help, StandardIcon icon,
                   const Command& command);

bool MayCopy(UIDoc* doc);

// Erases the document's selection before the user makes a new one.
void BeginNewSelection(UIPageView* pageView);

// Lets the user drag out a rectangle, and returns it in page space. After a mere click it is emptyFixedRect.
FixedRect DragOutPageRect(UIPageView* pageView, int16_t x, int16_t y);

} // namespace viewer
