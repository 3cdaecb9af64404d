// Creates and manages a child window for each view whose class has no server of its own. Their procedure is
// in view_window.cpp.
#include "shell/servers/view_server.h"

#include "fonts/glyphs/text_server.h"
#include "graphics/drawlib.h"
#include "platform/windows/controls/drag.h"
#include "platform/windows/paint.h"
#include "platform/windows/pointer.h"
#include "shell/dialogs/spaces.h"
#include "shell/frames.h"
#include "shell/servers/canvas_server.h"
#include "shell/servers/events.h"
#include "shell/servers/servers.h"
#include "viewer/base/strings.h"

#include <map>

namespace shell {

namespace {

// Takes over a window that exists already. Its former procedure is kept in a map, where
// ViewWindowProc finds it and passes on the messages that it does not handle itself.
RTWord Adopt(UIView* view, RTWord, RTWord window) {
    UILMapSet(kMapViews, HWND(window), WordOf(view));
    UILMapSet(kMapProcedures, HWND(window), WordOf(WinSubclassWindow(HWND(window), ViewWindowProc)));
    return window;
}

// Undoes Adopt and leaves the window alive. The former procedure must be read from the map and put
// back before its entry is removed.
void Disown(UIView* view) {
    const HWND window = WindowOf(view);
    UILMapRemove(kMapViews, window);
    WinSubclassWindow(window, reinterpret_cast<PFNWP>(UILMapGet(kMapProcedures, window)));
    UILMapRemove(kMapProcedures, window);
}

// The window loses its view first, so that messages sent during its destruction no longer reach
// the view.
void Destroy(UIView* view) {
    UILMapRemove(kMapViews, WindowOf(view));
    WinDestroyWindow(WindowOf(view));
}

void InvalidateRegion(UIView* view, UIRegion* region) {
    // The viewer counts from the top and the platform from the bottom, so the region is converted
    // with the window's height. The converted copy belongs to this function, which must destroy
    // it.
    const HRGN stale = PlacedRegion(region, WindowHeight(WindowOf(view)));
    WinInvalidateRegion(WindowOf(view), stale, false);
    GpiDestroyRegion(stale);
}

void InvalidateRect(UIView* view, const UIRect* rect) {
    const RECTL stale = Upwards(*rect, WindowHeight(WindowOf(view)));
    WinInvalidateRect(WindowOf(view), &stale, true);
}

void Scroll(UIView* view, int32_t dx, int32_t dy) {
    // Positive distances move the contents left and up: 10 and 20 shift them 10 to the left and 20
    // upwards. Child windows move along, and the uncovered area is marked for painting.
    WinScrollWindow(WindowOf(view), -dx, dy, nullptr, 0, SW_SCROLLCHILDREN | SW_INVALIDATERGN);
}

// --- Points ------------------------------------------------------------------------------

void Convert(HWND from, HWND to, POINTL at, int16_t* x, int16_t* y) {
    WinMapWindowPoints(from, to, &at, 1);
    // The result must be flipped with the height of the target window, not with that of the
    // source, because the point is already in the target's coordinates.
    const Point16 point = Downwards(at, WindowHeight(to));
    *x = point.h, *y = point.v;
}

void Convert(HWND from, HWND to, int16_t* x, int16_t* y) {
    Convert(from, to, Upwards(*x, *y, WindowHeight(from)), x, y);
}

UIView* ViewFromMousePosition() {
    const POINTL at = PointerPlace();
    return ViewOf(WinWindowFromPoint(HWND_DESKTOP, &at, true));
}

// --- Ports and text servers ------------------------------------------------------------------

// Gives a drawing port the presentation space of its view while the port draws. During painting, this space
// is clipped to the part of the view that needs painting.
void LendSpace(int32_t operation, DRWPort* port, DRWWindowDC* dc, RTWord view) {
    // Remembers the canvas of each port between the two calls, since the release must give back
    // the same canvas. A release without an entry does nothing.
    static std::map<DRWPort*, UICanvas*> borrowed;
    if (operation == kDRWAcquireDC) {
        UICanvas* canvas = borrowed[port] = UIViewAcquireCanvas(AddressOf<UIView>(view));
        dc->presentationSpace = SpaceOf(canvas);
    } else if (operation == kDRWReleaseDC) {
        if (auto entry = borrowed.extract(port)) UIViewReleaseCanvas(AddressOf<UIView>(view), entry.mapped());
    }
}

DRWPort* AcquirePort(UIView* view) {
    DRWPort* port = DRWNewWindowPort(WindowOf(view), &portMemory, 0);
    if (port) DRWSetWinDCProc(port, LendSpace, WordOf(view));
    return port;
}

FSTextServer* AcquireTextServer(UIView* view) {
    const viewer::ViewCanvas canvas(view);
    return FSTextServerCreateRaster(SpaceOf(canvas));
}

// --- Dropped files -------------------------------------------------------------------------

std::string NameOf(HSTR string) {
    // The length does not count the final null. The string has room for it behind its last
    // character, hence the size plus one in the next call.
    std::string name(DrgQueryStrNameLen(string), 0);
    DrgQueryStrName(string, uint32_t(name.size() + 1), name.data());
    return name;
}

// A negative index asks for the number of items. Otherwise, the item's folder and name are joined
// and copied to `buffer`. An index without an item yields an empty text.
int32_t QueryDragAndDrop(UIView*, RTWord dropData, int32_t index, char* buffer, int32_t size) {
    auto* info = AddressOf<DRAGINFO>(dropData);
    if (index < 0) return int32_t(DrgQueryDragitemCount(info));
    const DRAGITEM* item = DrgQueryDragitemPtr(info, uint32_t(index));
    return viewer::CopyText(item ? NameOf(item->hstrContainerName) + NameOf(item->hstrSourceName) : "",
                            buffer, size);
}

// Extends the plain server with adopted windows, drawing, coordinates and dropped files. Adopt and
// Disown belong together: an adopted window is given back, whereas Destroy ends a window that the
// server has created.
UIViewServer DefaultServer() {
    UIViewServer server =
        PlainViewServer("default", [](UIView* view, const UIRect32* rect, RTWord) -> RTWord {
            return NewViewWindow(view, *rect, kViewWindowClass);
        });
    server.CreateFromPlatformData = Adopt;
    server.DestroyPlatformView = Disown;
    server.GetMousePosition = [](UIView* view, int16_t* x, int16_t* y) {
        Convert(HWND_DESKTOP, WindowOf(view), PointerPlace(), x, y);
    };
    server.InvalidateRegion = InvalidateRegion;
    server.InvalidateRect = InvalidateRect;
    server.Scroll = Scroll;
    server.AcquireDRWPort = AcquirePort;
    server.ReleaseDRWPort = [](UIView*, DRWPort* port) { DRWDeletePort(port); };
    server.AcquireTextServer = AcquireTextServer;
    server.ReleaseTextServer = [](UIView*, FSTextServer* textServer) { FSTextServerDestroy(textServer); };
    server.ViewFromMousePosition = ViewFromMousePosition;
    server.PointToScreen = [](UIView* view, int16_t* x, int16_t* y) {
        Convert(WindowOf(view), HWND_DESKTOP, x, y);
    };
    server.ScreenToPoint = [](UIView* view, int16_t* x, int16_t* y) {
        Convert(HWND_DESKTOP, WindowOf(view), x, y);
    };
    server.SetFocus = [](UIView* view) { WinSetFocus(WindowOf(view)); };
    server.QueryDragAndDrop = QueryDragAndDrop;
    return server;
}

} // namespace

uint32_t NewWindowId() {
    static uint32_t last = 0;
    // Runs from 1 to 32767 and then starts again at 1, because 32767 % 32767 + 1 is 1. It never
    // returns 0, which NewViewWindow takes as a request for a new number.
    return last = last % 0x7FFF + 1; // greater numbers identify the parts of a frame
}

// A view without a parent gets a window under HWND_OBJECT, which is not on the screen. The lower
// edge is converted to the platform's direction: in a parent 400 high, a rectangle with bottom 120
// starts at 280. Width and height are at least 1. The view is entered in the map only after
// creation, so messages sent during creation find no view.
HWND NewViewWindow(UIView* view, const UIRect32& rect, const char* windowClass, uint32_t id) {
    const HWND parent = UIViewGetParent(view) ? WindowOf(UIViewGetParent(view)) : HWND_OBJECT;
    const HWND window =
        WinCreateWindow(parent, windowClass, "", WS_VISIBLE | WS_CLIPCHILDREN, rect.left,
                        WindowHeight(parent) - rect.bottom, std::max(viewer::Width(rect), 1),
                        std::max(viewer::Height(rect), 1), parent, HWND_TOP, id ? id : NewWindowId());
    if (!window) Raise(kErrorNotAvailable);
    UILMapSet(kMapViews, window, WordOf(view));
    return window;
}

void PlaceViewWindow(UIView* view) {
    const HWND window = WindowOf(view);
    UIRect32 rect;
    UIViewGetParentRect(view, &rect);
    int32_t x = 0, y = 0;
    UIViewGetOrigin(UIViewGetParent(view), &x, &y);
    // The parent's origin is subtracted because the parent may be scrolled. With a parent height
    // of 400, an origin of 100 and a bottom of 220, the window starts at 100 + 400 - 220 = 280.
    // The order of the windows stays as it is, since no flag asks to change it.
    WinSetWindowPos(window, 0, rect.left - x,
                    y + WindowHeight(WinQueryWindow(window, QW_PARENT)) - rect.bottom, viewer::Width(rect),
                    viewer::Height(rect), SWP_MOVE | SWP_SIZE);
}

// Only the creation differs between plain servers. When the view's rectangle changes, the
// rectangles passed are ignored, and PlaceViewWindow asks the view for its present one.
UIViewServer PlainViewServer(const char* name, decltype(UIViewServer::Create) create) {
    return {
        .name = name,
        .Create = create,
        .Destroy = Destroy,
        .ParentRectDidChange = [](UIView* view, const UIRect32*, const UIRect32*) { PlaceViewWindow(view); },
        .Update = [](UIView* view) { WinUpdateWindow(WindowOf(view)); },
        .Show = [](UIView* view, RTBool show) { WinShowWindow(WindowOf(view), show); },
        .Enable = [](UIView* view, RTBool enable) { WinEnableWindow(WindowOf(view), enable); }};
}

void RegisterViewServer() {
    // Only the address is handed over, so the table must outlive this call.
    static const UIViewServer server = DefaultServer();
    UIViewRegisterServer(&server);
}

} // namespace shell
