// The window procedure of the viewer's views, which turns messages into events of the views.
#include "platform/windows/controls/drag.h"
#include "platform/windows/drawing/drawing.h"
#include "platform/windows/paint.h"
#include "platform/windows/pointer.h"
#include "platform/windows/queue.h"
#include "platform/windows/session.h"
#include "shell/dialogs/spaces.h"
#include "shell/frames.h"
#include "shell/servers/client_area.h"
#include "shell/servers/events.h"
#include "shell/servers/servers.h"
#include "shell/servers/toolbar_help.h"
#include "shell/servers/view_server.h"
#include "viewer/app/app.h"
#include "viewer/menus/toolbar.h"
#include "viewer/tools/tool.h"
#include "viewer/view/canvas.h"

#include <deque>

namespace shell {

namespace {

// A canvas on which the view draws while this object exists. It is clipped to the part that needs painting.
class PaintCanvas {
public:
    PaintCanvas(UIView* view, HWND window) : view_(view), window_(window), space_(WinGetPS(window)) {
        const HRGN stale = GpiCreateRegion(0, nullptr);
        WinQueryUpdateRegion(window, stale);
        WinValidateRegion(window, stale, false);
        GpiSetClipRegion(space_, stale, nullptr);
        canvas_ = UICanvasCreateFromPlatformData(view, space_);
        if (canvas_) outer_ = UIViewSetCanvas(view, canvas_);
    }
    ~PaintCanvas() {
        if (canvas_ && ViewOf(window_) == view_) UIViewSetCanvas(view_, outer_);
        UICanvasDestroy(canvas_);
        ReleaseSpace(space_);
    }
    PaintCanvas(const PaintCanvas&) = delete;
    PaintCanvas& operator=(const PaintCanvas&) = delete;

private:
    UIView* const view_;
    const HWND window_;
    const HPS space_;
    UICanvas *canvas_ = nullptr, *outer_ = nullptr;
};

void Paint(UIView* view, HWND window) {
    RECTL stale;
    if (!WinQueryUpdateRect(window, &stale)) return;
    const PaintCanvas canvas(view, window);
    const UIRect rect = Downwards(stale, WindowHeight(window));
    UIViewDoDraw(view, &rect);
}

// Paints a window without a view in red. Such a window is a bug, which should be visible.
void PaintOrphan(HWND window) {
    RECTL stale;
    const HPS space = WinBeginPaint(window, &stale);
    WinFillRect(space, &stale, CLR_RED);
    WinEndPaint(space);
}

void Resize(UIView* view, HWND window, MPARAM size) {
    UIViewDoSize(view, int16_t(LowWord(size)), int16_t(HighWord(size)));
    for (HWND child = WinQueryWindow(window, QW_TOP); child; child = WinQueryWindow(child, QW_NEXT))
        if (UIView* inner = ViewOf(child)) PlaceViewWindow(inner);
}

bool IsToolBar(UIView* view) { return viewer::IsOfType(view, "UIToolBarView"); }

void ShowHelp(UIView* view, const char* text) {
    if (UIWindow* frame = UIViewGetUIWindow(view)) ShowHelpInTitle(frame, text);
}

// Lets a view handle a click. Meanwhile, its window captures the pointer until the button is released.
bool Click(UIView* view, HWND window, uint32_t message, MPARAM mp1, MPARAM mp2) {
    const bool first = message == WM_BUTTON1DOWN || message == WM_BUTTON1DBLCLK;
    const int32_t clicks = message == WM_BUTTON1DOWN || message == WM_BUTTON2DOWN ? 1 : 2;
    const Point16 at = Downwards(PointOf(mp1), WindowHeight(window));
    const uint16_t keys = HighWord(mp2);
    const int32_t modifiers =
        (keys & KC_SHIFT ? kModifierShift : 0) | (keys & KC_CTRL ? kModifierControl | kModifierOption : 0);
    if (IsToolBar(view)) HideToolBarHelp(view);
    if (first && IsToolBar(view))
        if (UIToolButton* button = UIToolBarViewGetButtonAtPoint(view, at.h, at.v))
            ShowHelp(view, UIToolButtonGetHelpText(button));

    const EventModifiers held(keys);
    WinSetActiveWindow(window);
    WinSetCapture(window);
    const AtExit release([&] {
        if (WinQueryCapture() == window) WinSetCapture(0);
    });
    return (first ? UIViewDoClick : UIViewDoRightClick)(view, at.h, at.v, clicks, modifiers);
}

// Whether files can be dropped on the viewer now. This is not possible while a modal dialog is open, while
// the viewer is printing, or while a window of the viewer captures the pointer. A capture by another program
// does not matter, because the program from which the user drags the files captures the pointer, too.
bool TakesDrops() {
    return !SomeFrameWaits() && !UIAppIsPrinting() && !platform::IsOwnWindow(WinQueryCapture());
}

// Passes dropped files to the client area of the frame, or ignores them if files cannot be dropped now. Frees
// `info`.
void Drop(UIView* view, DRAGINFO* info) {
    const AtExit free([&] {
        DrgDeleteDraginfoStrHandles(info);
        DrgFreeDraginfo(info);
    });
    while (view && !viewer::IsOfType(view, kClientAreaClass)) view = UIViewGetParent(view);
    if (view && TakesDrops()) UIViewDoDrop(view, WordOf(info), info->xDrop, info->yDrop);
}

// A window posts this message to itself when it gets DM_DROP, and opens the dropped files later. Otherwise,
// the program from which the files come would have to wait until they are open.
constexpr uint32_t kMessageDropped = WM_USER + 0xD0;
std::deque<std::pair<HWND, DRAGINFO*>> dropped;

void DropSoon(HWND window, DRAGINFO* info) {
    dropped.push_back({window, info});
    WinPostMsg(window, kMessageDropped, 0, 0);
}

// Handles the next drop on `window`. Frees the data of earlier drops on windows that have closed since.
void DropNext(UIView* view, HWND window) {
    for (bool isDone = false; !isDone && !dropped.empty();) {
        const auto [target, info] = dropped.front();
        dropped.pop_front();
        isDone = target == window;
        Drop(isDone ? view : nullptr, info);
    }
}

// Zooms by one step for each notch of the mouse wheel. Several messages arrive for a notch, one for each
// line. Only the last one zooms.
void ZoomByWheel(UIView* view, MPARAM command) {
    if (LowWord(command) > 1) return;
    POINTL pointer;
    WinQueryMsgPos(&pointer);
    WinMapWindowPoints(HWND_DESKTOP, WindowOf(view), &pointer, 1);
    const Point16 at = Downwards(pointer, WindowHeight(WindowOf(view)));
    UIPageViewStepZoom(viewer::ClassData<UIPageView>(view),
                       ScrollEventOf(HighWord(command)) == kScrollLineBack, &at);
}

void Scroll(UIView* view, uint32_t message, MPARAM bar, MPARAM command) {
    const bool zooms = WinGetKeyState(VK_CTRL) & 0x8000 && viewer::IsOfType(view, "UIPageView");
    if (!bar && zooms) return ZoomByWheel(view, command);
    if (!bar) return ScrollByWheel(view, message, command);
    if (const auto event = ScrollEventOf(HighWord(command)))
        (message == WM_HSCROLL ? UIViewDoHScroll : UIViewDoVScroll)(view, *event, int16_t(LowWord(command)));
}

// Handles a message of a view's window. Returns nothing if the window's own procedure must do it.
std::optional<MRESULT> Handle(UIView* view, HWND window, uint32_t message, MPARAM mp1, MPARAM mp2) {
    // The surrounding program decides what a click on an embedded page does.
    if ((message == WM_BUTTON1UP || message == WM_BUTTON2DOWN) && viewer::IsOfType(view, "UIEmbeddedView"))
        return std::nullopt;
    switch (message) {
    case WM_SIZE: Resize(view, window, mp2); break;
    case WM_PAINT: Paint(view, window); return 0;
    case WM_VSCROLL:
    case WM_HSCROLL: Scroll(view, message, mp1, mp2); return 0;
    case WM_REALIZEPALETTE: RealizePalette(window); break;
    case WM_TIMER:
        if (IsToolBar(view)) PointerRestsOnToolBar(view);
        break;
    case WM_MOUSEMOVE: {
        if (IsToolBar(view)) PointerMovedOnToolBar(view);
        const Point16 at = Downwards(PointOf(mp1), WindowHeight(window));
        return UIViewDoAdjustCursor(view, at.h, at.v);
    }
    case WM_POINTERLEFT:
        if (IsToolBar(view)) PointerLeftToolBar(view);
        UIViewPointerLeft(view);
        return 0;
    case WM_BUTTON1UP: ShowHelp(view, nullptr); return 0;
    case WM_BUTTON1DOWN:
    case WM_BUTTON1DBLCLK:
    case WM_BUTTON2DOWN:
    case WM_BUTTON2DBLCLK:
        if (!BringDialogToFront() && Click(view, window, message, mp1, mp2)) return 0;
        break;
    case DM_DRAGOVER: return Words(TakesDrops() ? DOR_DROP : DOR_NODROP, DO_COPY);
    case DM_DRAGLEAVE: return 0;
    case DM_DROP: DropSoon(window, AddressOf<DRAGINFO>(mp1)); return 0;
    case kMessageDropped: DropNext(view, window); return 0;
    }
    return std::nullopt;
}

} // namespace

MRESULT ViewWindowProc(HWND window, uint32_t message, MPARAM mp1, MPARAM mp2) {
    const auto own = reinterpret_cast<PFNWP>(UILMapGet(kMapProcedures, window));
    UIView* view = ViewOf(window);
    if (!view && message == WM_PAINT) return PaintOrphan(window), 0;
    return AnswerSafely([&] {
        if (const auto answer = view ? Handle(view, window, message, mp1, mp2) : std::nullopt) return *answer;
        return (own ? own : WinDefWindowProc)(window, message, mp1, mp2);
    });
}

} // namespace shell
