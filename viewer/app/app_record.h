// The data of the application. There is only one such record. It is empty before UIAppInit and after
// UIAppShutdown.
#pragma once

#include "viewer/annots/action_handler.h"
#include "viewer/app/app.h"

#include <algorithm>
#include <array>
#include <memory>
#include <vector>

struct UIApp {
    UIMenubar* menubar = nullptr;
    UIToolBar* toolBar = nullptr;

    std::vector<UIDoc*> docs; // in the order of opening
    UIDoc* setActiveDoc = nullptr;
    std::array<UIDoc*, 10> pushedDocs{};
    int32_t pushDepth = 0;

    UIMenuItem* windowMenuSeparator = nullptr;
    // The items for documents in the Window menu, in the order of their numbers. Null stands for a free
    // number.
    std::vector<UIMenuItem*> windowMenuItems;
    int32_t mostWindowMenuItems = 0;

    std::vector<UITool*> tools;
    UITool* activeTool = nullptr;
    UITool* lastActiveTool = nullptr;
    RTAtom defaultTool = kNoAtom;
    std::vector<UIAnnotHandler*> annotHandlers;
    std::vector<UIAnnotHandler*> builtInAnnotHandlers; // destroyed with the application
    std::vector<UITransHandler*> transHandlers;
    std::vector<UIActionHandler*> actionHandlers;
    // All action handlers, even those that were replaced. A plug-in may still pass actions on to a replaced
    // handler.
    std::vector<std::unique_ptr<UIActionHandler>> allActionHandlers;

    RTWord currentActionDialog = 0;
    bool allowCloseOnCrossDoc = true;
    bool blindOpen = false;
    bool printing = false;
    bool fullUpdate = false;
};

namespace viewer {

UIApp& App();

// CreateApp creates the menus and the toolbar, and registers the tools and handlers. DestroyApp also works
// after CreateApp has raised an error.
void CreateApp();
void DestroyApp();

// Calls `procedure` with each item of `list` until it returns false. The procedure may change the list:
// removed items are skipped, and added ones are not visited.
template <class Item, class Procedure> bool Enumerate(const std::vector<Item>& list, Procedure procedure) {
    for (const Item& item : std::vector(list)) {
        if (std::ranges::find(list, item) != list.end() && !procedure(item)) return false;
    }
    return true;
}

} // namespace viewer
