// The records behind the toolbar and its buttons.
#pragma once

#include "viewer/menus/command.h"
#include "viewer/menus/toolbar.h"

#include <optional>
#include <string>
#include <vector>

struct UIToolButton {
    RTAtom name;
    UIIcon icon;
    bool isLongOnly;
    bool isSeparator;
    bool isBuiltIn = false; // destroyed with the toolbar
    int16_t location = kToolButtonInternal;
    RTWord serverData = 0;
    UIToolBar* toolbar = nullptr;
    viewer::Command command = {};
    UIComputeEnabledProc leavesPage = nullptr;
    std::optional<std::string> helpText = {};
};

struct UIToolBar {
    std::vector<UIToolButton*> buttons;
    std::vector<UIView*> views;
    bool isVisible = true;
    int32_t suspendDepth = 0;
    RTWord serverData = 0;
};

namespace viewer {

inline constexpr int16_t kToolButtonEverywhere = kToolButtonInternal | kToolButtonExternal;

// The description of one of the viewer's own buttons. Without a command, it is a separator.
struct BuiltInButton {
    const char* name;
    int16_t location;
    TextId help = {};
    int32_t icon = 0;
    Command command = {};
    UIComputeEnabledProc leavesPage = nullptr;
};

// Adds a button in front of `before`, or at the end if `before` is null.
void AddBuiltInButton(UIToolBar* toolbar, const BuiltInButton& description, UIToolButton* before);

// These functions remove a button or toolbar from all views before it is destroyed. A view can show a button
// that is in no toolbar, and can outlive the toolbar.
void ForgetButtonInViews(UIToolButton* button);
void ForgetToolBarInViews(UIToolBar* toolbar);

} // namespace viewer
