// Tools: they define how a page reacts to clicks, keys and the pointer. The application keeps the active one.
//
// Points are in the page view's device space.
#pragma once

#include "viewer/menus/command_procs.h"

// The procedures of a tool. The owner keeps the record alive, and may append fields of its own. Only getType
// is required.
struct UITool {
    int32_t size = sizeof(UITool);
    void (*activate)(UITool* tool, RTBool persistent) = nullptr;
    void (*deactivate)(UITool* tool) = nullptr;
    RTBool (*doClick)(UITool* tool, UIPageView* pageView, int16_t x, int16_t y, int16_t modifiers,
                      int16_t clicks) = nullptr;
    RTBool (*adjustCursor)(UITool* tool, UIPageView* pageView, int16_t x, int16_t y) = nullptr;
    RTBool (*doKeyDown)(UITool* tool, uint16_t key, int16_t modifiers) = nullptr;
    RTAtom (*getType)(UITool* tool) = nullptr;
    RTBool (*isPersistent)(UITool* tool) = nullptr;
    int32_t cursorID = 0;                          // shown when there is no adjustCursor
    UIComputeEnabledProc computeEnabled = nullptr; // asked before the tool becomes active
    RTWord computeEnabledData = 0;
    void (*reserved)() = nullptr;
    void (*doLeave)(UITool* tool, UIPageView* pageView) = nullptr;
};

VELX_API RTAtom UIToolGetType(UITool* tool);      // kNoAtom after an error
VELX_API RTBool UIToolIsPersistent(UITool* tool); // false after an error

// These functions pass an event to `tool`, which may be null. They return whether the tool has handled the
// event.
VELX_API RTBool UIToolDoClick(UITool* tool, UIPageView* pageView, int16_t x, int16_t y, int16_t modifiers,
                              int16_t clicks);
VELX_API RTBool UIToolDoRightClick(UITool* tool, UIPageView* pageView, int16_t x, int16_t y,
                                   int16_t modifiers, int16_t clicks);
VELX_API RTBool UIToolDoKeyDown(UITool* tool, uint16_t key, int16_t modifiers);
VELX_API RTBool UIToolAdjustCursor(UITool* tool, UIPageView* pageView, int16_t x, int16_t y);
VELX_API void UIToolDoLeave(UITool* tool, UIPageView* pageView);

// The procedures for the menu item and the button of a tool. StdComputeEnabled returns whether the active
// document grants `permission`, such as kMayCopy. If `permission` is 0, returns whether any document is
// active.
VELX_API void StdExecute(RTWord tool);
VELX_API RTBool StdComputeMarked(RTWord tool);
VELX_API RTBool StdComputeEnabled(RTWord permission);
VELX_API RTBool StdComputeEnabledSelChange(RTWord permission);

// Goes to the next larger or smaller of the usual zooms. The part of the page that is at the point `around`
// of the window stays at this point, as far as the page can be scrolled. If `around` is null, the middle of
// the window is used.
VELX_API void UIPageViewStepZoom(UIPageView* pageView, RTBool zoomsIn, const Point16* around);

// These functions register the built-in tools and add their menu items. All tools except the last one also
// get a button. The viewer calls these functions in the order below, which is also the order of the menu
// items and buttons.
VELX_API void UIAppRegisterHandTool();
VELX_API void UIAppRegisterZoomTools();
VELX_API void UIAppRegisterSelectTextTool();
VELX_API void UIAppRegisterSelectGraphicsTool(); // also registers the selection server "Bitmap"
