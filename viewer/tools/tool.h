// Tools: they define how a page reacts to clicks, keys and the pointer. The application keeps the active one.
//
// Points are in the page view's device space.
#pragma once

#include "viewer/commands/command_procs.h"

// Filled in and kept alive by its owner, who may append fields of their own. Only getType is required.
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

// For the page view. They return whether the event was handled; a null tool handles nothing.
VELX_API RTBool UIToolDoClick(UITool* tool, UIPageView* pageView, int16_t x, int16_t y, int16_t modifiers,
                              int16_t clicks);
VELX_API RTBool UIToolDoRightClick(UITool* tool, UIPageView* pageView, int16_t x, int16_t y,
                                   int16_t modifiers, int16_t clicks);
VELX_API RTBool UIToolDoKeyDown(UITool* tool, uint16_t key, int16_t modifiers);
VELX_API RTBool UIToolAdjustCursor(UITool* tool, UIPageView* pageView, int16_t x, int16_t y);
VELX_API void UIToolDoLeave(UITool* tool, UIPageView* pageView);

// Procedures for the menu item and the button of a tool. A permission of 0 needs only an active document.
VELX_API void StdExecute(RTWord tool);
VELX_API RTBool StdComputeMarked(RTWord tool);
VELX_API RTBool StdComputeEnabled(RTWord permission);
VELX_API RTBool StdComputeEnabledSelChange(RTWord permission);

// Goes to the next larger or smaller of the usual zooms. What lies at `around` in the view's window stays
// there; without it, what lies in the middle.
VELX_API void UIPageViewStepZoom(UIPageView* pageView, RTBool zoomsIn, const Point16* around);

// The built-in tools, with their menu items and buttons, in the order of the start.
VELX_API void UIAppRegisterHandTool();
VELX_API void UIAppRegisterZoomTools();
VELX_API void UIAppRegisterSelectTextTool();
VELX_API void UIAppRegisterSelectGraphicsTool(); // and the selection server "Bitmap"
