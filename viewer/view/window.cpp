// Windows: their records, and the calls that go through them to the server and to the handler.
#include "viewer/view/window.h"

#include "viewer/base/cause.h"
#include "viewer/base/strings.h"
#include "viewer/base/system.h"
#include "viewer/view/view_internal.h"

#include <algorithm>
#include <cstring>

using namespace viewer;

// The data of a window. If a Hold (viewer/base/scopes.h) keeps the record after UIWindowDestroy, the window
// has no handler, server or owner data.
struct UIWindow : Holdable {
    // Not owned: the record keeps only the pointer, so the handler must outlive the window or be
    // replaced.
    const UIWindowHandler* handler = nullptr;
    // Null if no server had the requested name, and again once the window is destroyed.
    const UIWindowServer* server = nullptr;
    RTWord serverData = 0;
    int32_t layer = 0;
    uint32_t flags = 0;
    std::string title;
    RTWord ownerData = 0;
    // Set back to null by ForgetMainView when the view is destroyed before the window.
    UIView* mainView = nullptr;
};

namespace {

using Server = UIWindowServer;
using Handler = UIWindowHandler;

std::vector<const Server*> servers;
// Oldest first. A window is listed from the success of its creation until UIWindowDestroy has
// called the server.
std::vector<UIWindow*> windows;

const Server* FindServer(const char* name) {
    // A null name matches no server. Among servers of the same name, the one registered first is
    // found.
    auto server =
        std::ranges::find_if(servers, [&](const Server* s) { return name && !strcmp(s->name, name); });
    return server != servers.end() ? *server : nullptr;
}

// Accepts a null window. Errors of the server pass through to the caller, unlike those in calls
// made with GuardedSlot.
template <class Slot, class... Arguments> auto ToServer(UIWindow* window, Slot slot, Arguments... arguments) {
    return CallSlot(window ? window->server : nullptr, slot, window, arguments...);
}

template <class Slot, class... Arguments>
auto ToHandler(UIWindow* window, Slot slot, Arguments... arguments) {
    // The handler may destroy the window; the Hold keeps the record readable until the call
    // returns.
    Hold hold(window);
    // The handler may draw, so the focus is locked first, but only if there is a procedure to
    // call. The window must not be null here.
    if (HasSlot(window->handler, slot)) UIWindowLockFocus(window);
    return CallSlot(window->handler, slot, window, arguments...);
}

// Asks the window's handler whether the window may be closed or resized. `slot` is the handler's procedure
// for this question. Returns true if the handler has no such procedure, or if it raises an error.
template <class Slot, class... Arguments>
bool HandlerAgrees(UIWindow* window, Slot slot, Arguments... arguments) {
    // Since an error counts as consent, a failing WillClose cannot keep a window open for good.
    return !HasSlot(window->handler, slot) ||
           GuardedOr(true, [&] { return ToHandler(window, slot, arguments...); });
}

} // namespace

// Only the pointer is stored, so the server must stay in place for as long as windows can look it
// up.
void UIWindowRegisterServer(const UIWindowServer* server) { servers.push_back(server); }

UIWindow* UIWindowNewFromServer(int32_t layer, uint32_t flags, const UIWindowHandler* handler,
                                RTWord ownerData, const char* serverName, RTWord platformThing) {
    UIWindow* window = new UIWindow;
    window->handler = handler;
    window->server = FindServer(serverName);
    window->layer = layer;
    // In the layer kWindowLayerWithKeys the flag is added whatever the caller passed, and
    // UIWindowSetWantsKey does not remove it.
    window->flags = layer == kWindowLayerWithKeys ? flags | kWindowWantsKey : flags;
    // The window joins the list last, so an enumeration does not meet one that its server has not
    // finished making. While Create runs, the owner data still reads as 0.
    const RTErrorCode error = RTTry([&] {
        window->serverData = ToServer(window, &Server::Create, platformThing);
        window->ownerData = ownerData;
        windows.push_back(window);
    });
    if (!error) return window;
    // This calls the server's Destroy even if its Create failed, so that procedure has to cope
    // with server data of 0. The error is raised again once the record has been taken apart.
    UIWindowDestroy(window);
    Raise(error);
}

UIWindow* UIWindowNew(int32_t layer, uint32_t flags, const UIWindowHandler* handler, RTWord ownerData) {
    return UIWindowNewFromPlatformThing(layer, flags, handler, ownerData, 0);
}

UIWindow* UIWindowNewFromPlatformThing(int32_t layer, uint32_t flags, const UIWindowHandler* handler,
                                       RTWord ownerData, RTWord platformThing) {
    return UIWindowNewFromServer(layer, flags, handler, ownerData, "default", platformThing);
}

RTBool UIWindowUserClose(UIWindow* window, RTBool quitting) {
    // WillClose may destroy the window. The Hold then keeps the record for UIWindowClose, which
    // finds neither server nor handler in it and does nothing.
    Hold hold(window);
    if (!HandlerAgrees(window, &Handler::WillClose, quitting)) return false;
    UIWindowClose(window);
    return true;
}

// Hides the window and tells the handler, but does not destroy anything. A handler that wants the
// window gone can name UIWindowDestroy as its DidClose.
void UIWindowClose(UIWindow* window) {
    Hold hold(window);
    UIWindowHide(window);
    GuardedSlot(window->handler, &Handler::DidClose, window);
}

void UIWindowDestroy(UIWindow* window) {
    // The flag is set before anything else is called, so a second call from a procedure that runs
    // during the destruction returns at once.
    if (!window || window->destroyed) return;
    Hold hold(window);
    window->destroyed = true;
    // Cleared first, so that the handler hears nothing more while the views and the platform
    // window are taken apart.
    window->handler = nullptr;
    // The views go while the server and its data are still in place, since their own destruction
    // may need the window.
    UIViewDestroy(window->mainView);
    // An error in the server's procedure is dropped, so the steps below still run and the window
    // leaves the list.
    GuardedSlot(window->server, &Server::Destroy, window);
    std::erase(windows, window);
    window->server = nullptr;
    window->serverData = window->ownerData = 0;
    window->mainView = nullptr;
}

void UIAppEnumUIWindows(UIWindowEnumProc procedure, RTWord clientData) {
    // Walks over a copy, because the procedure may make or destroy windows. Those destroyed
    // meanwhile are skipped, and new ones are not visited.
    for (UIWindow* window : std::vector(windows)) {
        if (std::ranges::count(windows, window) && !procedure(window, clientData)) return;
    }
}

// If there is a main view already, it is returned and the class name and creation data are
// ignored. Without a server the result is null.
UIView* UIWindowCreateMainView(UIWindow* window, const char* className, RTWord creationData) {
    if (!window->mainView)
        UIWindowSetMainView(window, ToServer(window, &Server::CreateMainView, className, creationData));
    return window->mainView;
}

// Links both ways: the window to the view and the view to the window. Null only clears the
// window's side.
void UIWindowSetMainView(UIWindow* window, UIView* view) {
    window->mainView = view;
    if (view) UIViewSetUIWindow(view, window);
}

// Searches the whole list, since the view being destroyed may be the main view of no window at
// all.
void viewer::ForgetMainView(const UIView* view) {
    for (UIWindow* window : windows) {
        if (window->mainView == view) window->mainView = nullptr;
    }
}

// This getter and the four after it accept a null window and then return null or 0.
UIView* UIWindowGetMainView(const UIWindow* window) { return window ? window->mainView : nullptr; }
int32_t UIWindowGetUIWindowLayer(const UIWindow* window) { return window ? window->layer : 0; }
uint32_t UIWindowGetFlags(const UIWindow* window) { return window ? window->flags : 0; }
RTWord UIWindowGetServerData(const UIWindow* window) { return window ? window->serverData : 0; }
RTWord UIWindowGetOwnerData(const UIWindow* window) { return window ? window->ownerData : 0; }
void UIWindowSetOwnerData(UIWindow* window, RTWord ownerData) { window->ownerData = ownerData; }

void UIWindowSetHandler(UIWindow* window, const UIWindowHandler* handler) { window->handler = handler; }

void UIWindowSetWantsKey(UIWindow* window, RTBool wantsKey) {
    // Windows of this layer keep the flag that they were given at creation.
    if (window->layer == kWindowLayerWithKeys) return;
    window->flags = wantsKey ? window->flags | kWindowWantsKey : window->flags & ~kWindowWantsKey;
}

// With a null buffer, returns the full length without the terminator, so a caller can ask for the
// size first. With a buffer, the text is cut to fit: "A title" in 4 bytes gives "A t" and the
// result 3.
int32_t UIWindowGetTitle(const UIWindow* window, char* buffer, int32_t size) {
    const std::string_view title = window ? std::string_view(window->title) : "";
    return buffer ? CopyText(title, buffer, size) : int32_t(title.size());
}

void UIWindowSetTitle(UIWindow* window, const char* title) {
    // Stored before the call, because the server receives only the window and has to read the
    // title from it. A null title becomes an empty one.
    window->title = title ? title : "";
    ToServer(window, &Server::SetTitle);
}

// This and the following calls go straight to the server. Without one they do nothing, and those
// with a result return false or 0.
void UIWindowShow(UIWindow* window) { ToServer(window, &Server::Show); }
void UIWindowHide(UIWindow* window) { ToServer(window, &Server::Hide); }
RTBool UIWindowIsVisible(UIWindow* window) { return ToServer(window, &Server::IsVisible); }
void UIWindowMaximize(UIWindow* window, RTBool maximize) { ToServer(window, &Server::Maximize, maximize); }
void UIWindowCenter(UIWindow* window) { ToServer(window, &Server::Center); }
void UIWindowBringToFront(UIWindow* window) { ToServer(window, &Server::BringToFront); }
void UIWindowGetFrame(UIWindow* window, UIRect* frame) { ToServer(window, &Server::GetFrame, frame); }
void UIWindowSetFrame(UIWindow* window, const UIRect* frame) { ToServer(window, &Server::SetFrame, frame); }
void UIWindowGetInterior(UIWindow* window, UIRect* rect) { ToServer(window, &Server::GetInterior, rect); }
void UIWindowInvalidateRect(UIWindow* window, const UIRect* rect) {
    ToServer(window, &Server::InvalidateRect, rect);
}
void UIWindowDrawNow(UIWindow* window) { ToServer(window, &Server::DrawNow); }
void UIWindowLockFocus(UIWindow* window) { ToServer(window, &Server::LockFocus); }
RTBool UIWindowIsKey(UIWindow* window) { return ToServer(window, &Server::IsKey); }
void UIWindowBecomeKey(UIWindow* window) { ToServer(window, &Server::BecomeKey); }
void UIWindowResignKey(UIWindow* window) { ToServer(window, &Server::ResignKey); }
RTWord UIWindowGetPlatformThing(UIWindow* window) { return ToServer(window, &Server::GetPlatformThing); }

RTBool UIWindowHandlePlatformEvent(UIWindow* window, RTWord event) {
    return ToServer(window, &Server::HandlePlatformEvent, event);
}

UICursor UIWindowGetCursorAtPoint(UIWindow* window, int32_t x, int32_t y) {
    // Asked beforehand, so that a server without this procedure yields the arrow and not an empty
    // cursor.
    if (!HasSlot(window->server, &Server::GetCursorAtPoint)) return UISysGetStandardCursor(kCursorArrow);
    return ToServer(window, &Server::GetCursorAtPoint, x, y);
}

void UIWindowMouseDown(UIWindow* window, int16_t x, int16_t y, RTWord flags) {
    ToHandler(window, &Handler::MouseDown, x, y, flags);
}

void UIWindowKeyDown(UIWindow* window, char character, int32_t keyCode) {
    // Lives until the handler returns, so whatever the handler does counts as caused by the user.
    const ByUser cause;
    ToHandler(window, &Handler::KeyDown, character, keyCode);
}

void UIWindowDidActivate(UIWindow* window) { ToHandler(window, &Handler::DidActivate); }
void UIWindowWillDeactivate(UIWindow* window) { ToHandler(window, &Handler::WillDeactivate); }
void UIWindowDidBecomeKey(UIWindow* window) { ToHandler(window, &Handler::DidBecomeKey); }
void UIWindowWillResignKey(UIWindow* window) { ToHandler(window, &Handler::WillResignKey); }
void UIWindowDraw(UIWindow* window, const UIRect* rect) { ToHandler(window, &Handler::Draw, rect); }
void UIWindowPerformEditOp(UIWindow* window, int16_t operation) {
    ToHandler(window, &Handler::PerformEditOp, operation);
}

RTBool UIWindowCanPerformEditOp(UIWindow* window, int16_t operation) {
    return ToHandler(window, &Handler::CanPerformEditOp, operation);
}

void UIWindowAdjustCursor(UIWindow* window, int16_t x, int16_t y) {
    // A handler without this procedure leaves the choice to the window, which then shows the
    // arrow.
    if (HasSlot(window->handler, &Handler::AdjustCursor))
        ToHandler(window, &Handler::AdjustCursor, x, y);
    else
        UISysSetCursorID(kCursorArrow, true);
}

// The frame is passed on as a pointer that can be written to, so the handler can also change the
// size. No procedure, or an error, means consent.
RTBool UIWindowWillBeResized(UIWindow* window, UIRect* frame) {
    return HandlerAgrees(window, &Handler::WillBeResized, frame);
}

void UIWindowDidResize(UIWindow* window) {
    if (!HasSlot(window->handler, &Handler::DidResize)) return;
    // One guard covers both calls: if the frame cannot be read, the handler is not called, and the
    // error goes no further.
    Guarded([&] {
        UIRect frame{};
        UIWindowGetFrame(window, &frame);
        ToHandler(window, &Handler::DidResize, &frame);
    });
}
