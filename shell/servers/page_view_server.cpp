// Functions that the viewer's page views call. Drawing stops when the user has already asked for another
// page.
#include "viewer/page/page_view_server.h"

#include "docmodel/docmodel_api.h"
#include "platform/windows/queue.h"
#include "shell/clipboard/servers.h"
#include "shell/frames.h"
#include "shell/machine_port.h"
#include "shell/servers/canvas_server.h"
#include "shell/servers/events.h"
#include "shell/servers/servers.h"
#include "viewer/doc/doc.h"
#include "viewer/menus/toolbar.h"
#include "viewer/page/page_view.h"
#include "viewer/view/canvas.h"
#include "viewer/view/view.h"

namespace shell {

namespace {

// Page numbers start at 0, so only page 0 has no page before it.
bool HasPageBefore(UIPageView* pageView) { return UIPageViewGetPageNum(pageView) > 0; }

// In a document of 10 pages the last number is 9: page 8 gives true, page 9 gives false.
bool HasPageAfter(UIPageView* pageView) {
    return UIPageViewGetPageNum(pageView) < PDDocGetNumPages(UIDocGetPDDoc(UIPageViewGetUIDoc(pageView))) - 1;
}

// A key that would lead past the first or last page does not count, so drawing goes on there.
// Arrow keys count only without Shift, whereas Enter counts on every page.
bool KeyLeavesPage(UIPageView* pageView, uint16_t key, bool shift) {
    if (key == VK_PAGEUP || key == VK_HOME || (!shift && (key == VK_LEFT || key == VK_UP)))
        return HasPageBefore(pageView);
    if (key == VK_PAGEDOWN || key == VK_END || (!shift && (key == VK_RIGHT || key == VK_DOWN)))
        return HasPageAfter(pageView);
    return key == VK_ENTER;
}

bool ClickLeavesPage(UIPageView* pageView, const QMSG& click) {
    UIView* toolbar = ViewOf(click.hwnd);
    if (!toolbar || toolbar != UIDocGetToolBarView(UIPageViewGetUIDoc(pageView))) return false;
    // The message measures y from the bottom edge of the window, but the toolbar looks up its
    // buttons from the top.
    const Point16 at = Downwards(PointOf(click.mp1), WindowHeight(click.hwnd));
    UIToolButton* button = UIToolBarViewGetButtonAtPoint(toolbar, at.h, at.v);
    return button && UIToolButtonLeavesPage(button, UIPageViewGetUIDoc(pageView));
}

// Looks at waiting input without removing it, so the key or click is still in the queue for normal
// handling after drawing has stopped.
RTBool StopDrawing(RTWord clientData) {
    auto* view = AddressOf<UIPageView>(clientData);
    if (WinQueryCapture()) return false; // messages stay in the queue while the pointer is captured
    QMSG message;
    // Comparing both flags with KC_VIRTUALKEY alone accepts the press of a virtual key, but
    // neither its release nor a plain character.
    const bool key = WinPeekMsg(&message, 0, WM_CHAR, WM_CHAR, PM_NOREMOVE) &&
                     (LowWord(message.mp1) & (KC_VIRTUALKEY | KC_KEYUP)) == KC_VIRTUALKEY;
    if (key && HighWord(message.mp2) == VK_ESC) {
        UIPageViewSetUserCanceledDrawing(view, true);
        return true;
    }
    // A waiting key press takes precedence over a click. The second peek overwrites `message`, and
    // ClickLeavesPage reads it only if that peek found a click.
    const bool stop = key ? KeyLeavesPage(view, HighWord(message.mp2), LowWord(message.mp1) & KC_SHIFT)
                          : WinPeekMsg(&message, 0, WM_BUTTON1DOWN, WM_BUTTON1DOWN, PM_NOREMOVE) &&
                                ClickLeavesPage(view, message);
    if (!stop) return false;
    // The page is only partly drawn, so the whole view is marked for drawing again. The cleared
    // flag distinguishes this case from Esc.
    UIPageViewInvalidateAll(view);
    UIPageViewSetUserCanceledDrawing(view, false);
    return true;
}

UIPageViewCancelProc GetDrawCancelProc(UIPageView* pageView, RTWord* clientData) {
    *clientData = WordOf(pageView);
    return StopDrawing;
}

// Returns 0 if there is no view or canvas. Otherwise the canvas stays acquired until
// FreeMachinePort releases it and deletes the record.
RTWord GetMachinePort(UIPageView* pageView) {
    UIView* view = UIPageViewGetUIView(pageView);
    UICanvas* canvas = view ? UIViewAcquireCanvas(view) : nullptr;
    if (!canvas) return 0;
    auto* port = new UILMachinePort{WindowOf(view), SpaceOf(canvas), canvas};
    UIPageViewGetAperture(pageView, &port->aperture);
    return WordOf(port);
}

void FreeMachinePort(UIPageView* pageView, RTWord port) {
    const std::unique_ptr<UILMachinePort> record(AddressOf<UILMachinePort>(port));
    if (!record) return;
    UIView* view = UIPageViewGetUIView(pageView);
    // The plug-in may have changed the color of the presentation space. It is reset through another canvas of
    // the view, because record->canvas no longer exists if the plug-in has kept the port after a drawing.
    if (const viewer::ViewCanvas canvas{view}) UICanvasReset(canvas);
    UIViewReleaseCanvas(view, record->canvas);
}

constexpr UIPageViewServer kServer = {.copyTextSelection = CopyTextSelection,
                                      .getMachinePort = GetMachinePort,
                                      .freeMachinePort = FreeMachinePort,
                                      .getDrawCancelProc = GetDrawCancelProc};

} // namespace

void RegisterPageViewServer() { UIPageViewRegisterServer(&kServer); }

} // namespace shell
