// Windows: those of documents, and those of plug-ins.
//
// A window has two tables of procedures. The handler is given by the window's owner and receives the events.
// The server is registered by the shell, and controls the window of the platform. Any procedure in these
// tables may be null. A window may be destroyed inside the procedures of its handler.
#pragma once

#include "viewer/base/types.h"

inline constexpr int32_t kWindowLayerWithKeys = 3; // windows in this layer always have kWindowWantsKey
inline constexpr uint32_t kWindowWantsKey = 0x08000000;

struct UIWindowHandler {
    int32_t size = sizeof(UIWindowHandler);
    void (*MouseDown)(UIWindow* window, int16_t x, int16_t y, RTWord flags) = nullptr;
    RTBool (*WillClose)(UIWindow* window, RTBool quitting) = nullptr; // false keeps the window open
    void (*DidClose)(UIWindow* window) = nullptr;
    void (*DidActivate)(UIWindow* window) = nullptr;
    void (*DidBecomeKey)(UIWindow* window) = nullptr;
    void (*KeyDown)(UIWindow* window, char character, int32_t keyCode) = nullptr;
    void (*WillResignKey)(UIWindow* window) = nullptr;
    void (*WillDeactivate)(UIWindow* window) = nullptr;
    void (*Draw)(UIWindow* window, const UIRect* rect) = nullptr;
    RTBool (*WillBeResized)(UIWindow* window, UIRect* frame) = nullptr;
    void (*PerformEditOp)(UIWindow* window, int16_t operation) = nullptr;
    RTBool (*CanPerformEditOp)(UIWindow* window, int16_t operation) = nullptr;
    void (*AdjustCursor)(UIWindow* window, int16_t x, int16_t y) = nullptr;
    void (*DidResize)(UIWindow* window, const UIRect* frame) = nullptr;
};

struct UIWindowServer {
    const char* name;
    // Creates a window of the platform for `window`, and returns the server's own data for it.
    // `platformThing` is 0 or an existing window of the platform. The server decides how to use the existing
    // window. Some servers create the new window inside it. Others create no new window, and use the existing
    // one.
    RTWord (*Create)(UIWindow* window, RTWord platformThing);
    void (*Destroy)(UIWindow* window);
    void (*Maximize)(UIWindow* window, RTBool maximize);
    void (*DrawNow)(UIWindow* window);
    void (*GetInterior)(UIWindow* window, UIRect* rect);
    void (*Show)(UIWindow* window);
    void (*Hide)(UIWindow* window);
    RTBool (*IsVisible)(UIWindow* window);
    RTWord (*GetPlatformThing)(UIWindow* window);
    void (*GetFrame)(UIWindow* window, UIRect* frame); // on the screen, y downwards
    void (*SetFrame)(UIWindow* window, const UIRect* frame);
    void (*Center)(UIWindow* window);
    void (*BringToFront)(UIWindow* window);
    void (*InvalidateRect)(UIWindow* window, const UIRect* rect);
    void (*SetTitle)(UIWindow* window);  // the server reads the title with UIWindowGetTitle
    void (*LockFocus)(UIWindow* window); // called before the handler receives an event
    RTBool (*IsKey)(UIWindow* window);
    void (*BecomeKey)(UIWindow* window);
    void (*ResignKey)(UIWindow* window);
    UIView* (*CreateMainView)(UIWindow* window, const char* className, RTWord creationData);
    RTBool (*HandlePlatformEvent)(UIWindow* window, RTWord event);
    UICursor (*GetCursorAtPoint)(UIWindow* window, int32_t x, int32_t y);
};

// Registers a window server without copying it. If two servers have the same name, the first one is used.
VELX_API void UIWindowRegisterServer(const UIWindowServer* server);

// --- Life -------------------------------------------------------------------------

// These functions create a window, or raise an error. `handler` may be null, and is not copied. If there is
// no server `serverName`, the window never appears on the screen.
VELX_API UIWindow* UIWindowNewFromServer(int32_t layer, uint32_t flags, const UIWindowHandler* handler,
                                         RTWord ownerData, const char* serverName, RTWord platformThing);
VELX_API UIWindow* UIWindowNew(int32_t layer, uint32_t flags, const UIWindowHandler* handler,
                               RTWord ownerData);
VELX_API UIWindow* UIWindowNewFromPlatformThing(int32_t layer, uint32_t flags, const UIWindowHandler* handler,
                                                RTWord ownerData, RTWord platformThing);

// Closes the window unless the handler's WillClose returns false, and returns whether it was closed.
VELX_API RTBool UIWindowUserClose(UIWindow* window, RTBool quitting);
// Hides the window and calls the handler's DidClose, in which the owner should destroy the window.
VELX_API void UIWindowClose(UIWindow* window);
// Destroys the window and its main view without notifying the handler.
VELX_API void UIWindowDestroy(UIWindow* window);

// UIAppEnumUIWindows calls `procedure` for each window, oldest first, until it returns false.
using UIWindowEnumProc = RTBool (*)(UIWindow* window, RTWord clientData);
VELX_API void UIAppEnumUIWindows(UIWindowEnumProc procedure, RTWord clientData);

// --- The properties of a window ---------------------------------------------------

VELX_API UIView* UIWindowCreateMainView(UIWindow* window, const char* className, RTWord creationData);
VELX_API void UIWindowSetMainView(UIWindow* window, UIView* view);
VELX_API UIView* UIWindowGetMainView(const UIWindow* window);

VELX_API int32_t UIWindowGetUIWindowLayer(const UIWindow* window);
VELX_API uint32_t UIWindowGetFlags(const UIWindow* window);
VELX_API void UIWindowSetWantsKey(UIWindow* window, RTBool wantsKey);
VELX_API RTWord UIWindowGetServerData(const UIWindow* window);
VELX_API RTWord UIWindowGetOwnerData(const UIWindow* window);
VELX_API void UIWindowSetOwnerData(UIWindow* window, RTWord ownerData);
VELX_API void UIWindowSetHandler(UIWindow* window, const UIWindowHandler* handler);

// Copies the title to `buffer` and returns the length of the copy. If `buffer` is null, returns the length of
// the title.
VELX_API int32_t UIWindowGetTitle(const UIWindow* window, char* buffer, int32_t size);
VELX_API void UIWindowSetTitle(UIWindow* window, const char* title);

// --- To the server ----------------------------------------------------------------

VELX_API void UIWindowShow(UIWindow* window);
VELX_API void UIWindowHide(UIWindow* window);
VELX_API RTBool UIWindowIsVisible(UIWindow* window);
VELX_API void UIWindowMaximize(UIWindow* window, RTBool maximize);
VELX_API void UIWindowCenter(UIWindow* window);
VELX_API void UIWindowBringToFront(UIWindow* window);
VELX_API void UIWindowGetFrame(UIWindow* window, UIRect* frame);
VELX_API void UIWindowSetFrame(UIWindow* window, const UIRect* frame);
VELX_API void UIWindowGetInterior(UIWindow* window, UIRect* rect);
VELX_API void UIWindowInvalidateRect(UIWindow* window, const UIRect* rect);
VELX_API void UIWindowDrawNow(UIWindow* window);
VELX_API void UIWindowLockFocus(UIWindow* window);
VELX_API RTBool UIWindowIsKey(UIWindow* window);
VELX_API void UIWindowBecomeKey(UIWindow* window);
VELX_API void UIWindowResignKey(UIWindow* window);
VELX_API RTWord UIWindowGetPlatformThing(UIWindow* window);
VELX_API RTBool UIWindowHandlePlatformEvent(UIWindow* window, RTWord event);
VELX_API UICursor UIWindowGetCursorAtPoint(UIWindow* window, int32_t x, int32_t y); // the arrow by default

// --- From the shell, to the handler -----------------------------------------------

// These functions pass an event to the window's handler. If the handler raises an error, the caller gets it.
VELX_API void UIWindowMouseDown(UIWindow* window, int16_t x, int16_t y, RTWord flags);
VELX_API void UIWindowKeyDown(UIWindow* window, char character, int32_t keyCode);
VELX_API void UIWindowDidActivate(UIWindow* window);
VELX_API void UIWindowWillDeactivate(UIWindow* window);
VELX_API void UIWindowDidBecomeKey(UIWindow* window);
VELX_API void UIWindowWillResignKey(UIWindow* window);
VELX_API void UIWindowDraw(UIWindow* window, const UIRect* rect);
// Lets the window's handler set the mouse cursor. If the handler has no procedure for this, sets the arrow.
VELX_API void UIWindowAdjustCursor(UIWindow* window, int16_t x, int16_t y);
VELX_API void UIWindowPerformEditOp(UIWindow* window, int16_t operation);
VELX_API RTBool UIWindowCanPerformEditOp(UIWindow* window, int16_t operation);

// These functions pass an event to the window's handler, and drop its errors. UIWindowWillBeResized returns
// false if the handler refuses the new size.
VELX_API RTBool UIWindowWillBeResized(UIWindow* window, UIRect* frame);
VELX_API void UIWindowDidResize(UIWindow* window);
