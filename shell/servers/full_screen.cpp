// Full screen. The current frame becomes the main window. If this program owns the screen, the host's window
// fills the whole display. Borders and scroll bars lie beyond the edges of the screen.
#include "viewer/doc/full_screen.h"

#include "platform/windows/queue.h"
#include "platform/windows/screen.h"
#include "shell/dialogs/servers.h"
#include "shell/frames.h"
#include "shell/servers/client_area.h"
#include "shell/servers/events.h"
#include "shell/servers/menus.h"
#include "shell/servers/servers.h"
#include "viewer/doc/doc.h"
#include "viewer/doc/view_def.h"
#include "viewer/page/page_view.h"
#include "viewer/view/view.h"

namespace shell {

namespace {

bool on = false;
HWND startedFrom = HWND_DESKTOP;
int16_t paneWidth = 0;           // width of the side pane before full screen
std::vector<HWND> hiddenDialogs; // they are shown again after full screen

UIView* PageOf(const UILFrame* record) {
    UIPageView* pageView = record && record->document ? UIDocGetPageView(record->document) : nullptr;
    return pageView ? UIPageViewGetUIView(pageView) : nullptr;
}

void SetBare(const UILFrame& record, bool bare) {
    UIViewSetValue(record.clientView, kClientAreaFullScreen, bare);
    WinSendMsg(record.frame, kMessageFullScreen, bare, 0);
}

} // namespace

HWND FullScreenFrame() { return startedFrom; }
bool InFullScreen() { return on; }

void CoverScreen(HWND frame) {
    const HWND page = WindowOf(PageOf(UILFindFrame(frame)));
    if (!page) return;
    POINTL corner = {};
    WinMapWindowPoints(page, frame, &corner, 1);
    const RECTL screen = RectOf(HWND_DESKTOP), outer = RectOf(frame), inner = RectOf(page);
    WinSetWindowPos(frame, HWND_TOP, -corner.x, -corner.y, screen.xRight + outer.xRight - inner.xRight,
                    screen.yTop + outer.yTop - inner.yTop,
                    SWP_NOADJUST | SWP_SHOW | SWP_ZORDER | SWP_MOVE | SWP_SIZE);
}

RTBool BeginFullScreen() {
    const UILFrame* record = CurrentFrame();
    if (!record) return false;
    on = true;
    startedFrom = record->frame;
    for (HWND dialog : {ArticlesDialogWindow(), FindDialogWindow()})
        if (WinIsWindowVisible(dialog) && WinShowWindow(dialog, false)) hiddenDialogs.push_back(dialog);

    paneWidth = record->document ? UIDocGetSplitterPosition(record->document) : 0;
    ChooseMainWindows();
    // SetBare stores which bars are visible, and UIAppFullScreenSetUp hides them. So SetBare comes first.
    for (const UILFrame* each : Frames()) SetBare(*each, true);
    UIAppFullScreenSetUp();
    RefreshAccelerators();
    if (paneWidth) UIDocSetSplitterPosition(record->document, 0);
    if (UIView* page = PageOf(record)) UIViewSetFocus(page);
    CoverScreen(record->frame);
    platform::SetFullScreen(true);
    return true;
}

void EndFullScreen() {
    if (!std::exchange(on, false)) return;
    platform::SetFullScreen(false);
    UIAppFullScreenTearDown();
    // SetBare restores the bars of a frame. UIAppFullScreenTearDown also changes the bars of the current
    // frame, so it must be called before SetBare.
    for (const UILFrame* record : Frames()) SetBare(*record, false);
    RefreshAccelerators();
    if (const UILFrame* record = UILFindFrame(startedFrom); record && record->document && paneWidth)
        UIDocSetSplitterPosition(record->document, paneWidth);
    ChooseMainWindows();
    WinSendMsg(platform::MainWindow(), WM_SYSVALUECHANGED, SV_CXSCREEN,
               SV_CYSCREEN); // makes the window fit the screen again
    for (HWND dialog : std::exchange(hiddenDialogs, {}))
        WinSetWindowPos(dialog, HWND_TOP, 0, 0, 0, 0, SWP_SHOW | SWP_ZORDER | SWP_ACTIVATE);
}

} // namespace shell
