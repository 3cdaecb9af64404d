// The record of the application. There is one; it is empty before UIAppInit and after UIAppShutdown.
#pragma once

#include "viewer/annots/action_handler.h"
#include "viewer/app/app.h"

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
    std::vector<UIMenuItem*> windowMenuItems; // a slot for each number; null when it is free

    std::vector<UITool*> tools;
    UITool* activeTool = nullptr;
    UITool* lastActiveTool = nullptr;
    RTAtom defaultTool = kNoAtom;
    std::vector<UIAnnotHandler*> annotHandlers;
    std::vector<UITransHandler*> transHandlers;
    std::vector<UIActionHandler*> actionHandlers;
    // Also those that were replaced, for a plug-in may still pass actions on to them.
    std::vector<std::unique_ptr<UIActionHandler>> allActionHandlers;

    RTWord currentActionDialog = 0;
    bool allowCloseOnCrossDoc = true;
    bool blindOpen = false;
    bool printing = false;
    bool fullUpdate = false;
};

namespace viewer {

UIApp& App();

} // namespace viewer
