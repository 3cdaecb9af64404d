// Windows: the frames of documents, and the windows of plug-ins.
//
// A window joins two tables of procedures. Its owner's handler receives the events; the shell's server
// makes and drives the window of the platform. Any slot may be null. A window may be destroyed from
// inside its handler.
#pragma once

#include "viewer/base/types.h"

inline constexpr int32_t kWindowLayerWithKeys = 3; // such windows always want keys
inline constexpr uint32_t kWindowWantsKey = 0x08000000;

struct UIWindowHandler {
    int32_t size = sizeof(UIWindowHandler);
    void (*MouseDown)(UIWindow* window, int16_t x, int16_t y, RTWord flags) = nullptr;
    RTBool (*WillClose)(UIWindow* window, RTBool quitting) = nullptr; // false keeps it open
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
    // Makes a window of the platform, or adopts the one that is given; returns the server data.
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
    void (*SetTitle)(UIWindow* window);  // reads it with UIWindowGetTitle
    void (*LockFocus)(UIWindow* window); // before every event
    RTBool (*IsKey)(UIWindow* window);
    void (*BecomeKey)(UIWindow* window);
    void (*ResignKey)(UIWindow* window);
    UIView* (*CreateMainView)(UIWindow* window, const char* className, RTWord creationData);
    RTBool (*HandlePlatformEvent)(UIWindow* window, RTWord event);
    UICursor (*GetCursorAtPoint)(UIWindow* window, int32_t x, int32_t y);
};

// Kept by pointer. Of two with one name the first counts.
VELX_API void UIWindowRegisterServer(const UIWindowServer* server);

// --- Life -------------------------------------------------------------------------

// These raise on failure. The handler is kept by pointer and may be null. A window whose server is
// unknown is still created, but does nothing.
VELX_API UIWindow* UIWindowNewFromServer(int32_t layer, uint32_t flags, const UIWindowHandler* handler,
                                         RTWord ownerData, const char* serverName, RTWord platformThing);
VELX_API UIWindow* UIWindowNew(int32_t layer, uint32_t flags, const UIWindowHandler* handler,
                               RTWord ownerData);
VELX_API UIWindow* UIWindowNewFromPlatformThing(int32_t layer, uint32_t flags, const UIWindowHandler* handler,
                                                RTWord ownerData, RTWord platformThing);

// Asks the handler's WillClose, and closes the window unless that refuses.
VELX_API RTBool UIWindowUserClose(UIWindow* window, RTBool quitting);
VELX_API void UIWindowClose(UIWindow* window);   // hides it and calls DidClose, where the owner destroys it
VELX_API void UIWindowDestroy(UIWindow* window); // with its main view; the handler is not told

// In the order of their creation, while the procedure returns true.
using UIWindowEnumProc = RTBool (*)(UIWindow* window, RTWord clientData);
VELX_API void UIAppEnumUIWindows(UIWindowEnumProc procedure, RTWord clientData);

// --- What it has ------------------------------------------------------------------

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

// Returns the length of the copy, or without a buffer that of the title.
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

// Errors of the handler are passed on.
VELX_API void UIWindowMouseDown(UIWindow* window, int16_t x, int16_t y, RTWord flags);
VELX_API void UIWindowKeyDown(UIWindow* window, char character, int32_t keyCode);
VELX_API void UIWindowDidActivate(UIWindow* window);
VELX_API void UIWindowWillDeactivate(UIWindow* window);
VELX_API void UIWindowDidBecomeKey(UIWindow* window);
VELX_API void UIWindowWillResignKey(UIWindow* window);
VELX_API void UIWindowDraw(UIWindow* window, const UIRect* rect);
VELX_API void UIWindowAdjustCursor(UIWindow* window, int16_t x, int16_t y); // the arrow by default
VELX_API void UIWindowPerformEditOp(UIWindow* window, int16_t operation);
VELX_API RTBool UIWindowCanPerformEditOp(UIWindow* window, int16_t operation);

// Errors of the handler are dropped.
VELX_API RTBool UIWindowWillBeResized(UIWindow* window, UIRect* frame); // false refuses
VELX_API void UIWindowDidResize(UIWindow* window);
