// The hand, which is the default tool. Dragging scrolls the page; a click follows an article, advances a
// presentation or clears the selection.
#include "docmodel/navigation/articles.h"
#include "support/atom.h"
#include "support/error.h"
#include "viewer/annots/articles.h"
#include "viewer/app/app.h"
#include "viewer/base/geometry.h"
#include "viewer/base/preferences.h"
#include "viewer/base/scopes.h"
#include "viewer/base/system.h"
#include "viewer/commands/toolbar_records.h"
#include "viewer/doc/full_screen.h"
#include "viewer/doc/selection.h"
#include "viewer/page/annotations.h"
#include "viewer/page/history.h"
#include "viewer/page/page_view.h"
#include "viewer/page/page_view_record.h"
#include "viewer/tools/built_in_tools.h"
#include "viewer/view/view.h"

#include <algorithm>

using namespace viewer;

namespace {

enum Cursor : int32_t {
    kCursorOpenHand = 1002,
    kCursorClosedHand = 1012,
    kCursorNextBead = 1202,
    kCursorPreviousBead = 1207,
    kCursorArticleEnd = 1208,
    kCursorArticleStart = 1209,
    kCursorOtherArticle = 1210,
};

constexpr int32_t kClickTolerance = 8; // pixels that the pointer may move during a click

bool IsReadingArticle(UIPageView* view) { return UIPageViewGetThreadIndex(view) >= 0; }

bool ClickAdvancesPresentation(UIDoc* doc) {
    return UIDocIsFullScreenDoc(doc) && PrefFlag(kPrefFullScreenClick) && !ViewerPrefs(doc).disableFullscreen;
}

// --- Dragging --------------------------------------------------------------------

// In an article only up and down, and no further than the ends of the bead.
void Scroll(UIPageView* view, int32_t dx, int32_t dy) {
    UIRect before, after;
    UIPageViewGetAperture(view, &before);
    if (IsReadingArticle(view)) {
        dx = 0;
        dy = std::clamp(dy, std::min(view->beadRect.top - before.top, 0),
                        std::max(view->beadRect.bottom - before.bottom, 0));
    }
    if (dx == 0 && dy == 0) return;
    UIPageViewScroll(view, Narrow(dx), Narrow(dy));
    UIPageViewGetAperture(view, &after);
    if (after == before) return;
    const ScopedValue drawAtOnce(view->handScrolling, true);
    UIViewUpdate(view->view);
}

// Keeps the grabbed point under the pointer until the release. Returns false when it was only a click.
bool Drag(UIPageView* view, int16_t grabbedX, int16_t grabbedY) {
    UIPageViewDeferUIExtras(view);
    const AtExit flush([view] { RTTryInCleanUp([view] { UIPageViewFlushUIExtras(view); }); });
    const ScopedCount stayInArticle(view->threadKeepDepth);
    const ScrollStep oneStepOfHistory;

    bool isDrag = false;
    while (UISysMouseIsStillDown()) {
        int16_t x, y;
        UIPageViewGetMousePosition(view, &x, &y);
        const int32_t dx = grabbedX - x, dy = grabbedY - y;
        if (!isDrag && std::max(std::abs(dx), std::abs(dy)) > kClickTolerance) {
            isDrag = true;
            if (UIViewCanScroll(view->view)) UISysSetCursorID(kCursorClosedHand, false);
        }
        if (isDrag) Scroll(view, dx, dy);
    }
    return isDrag;
}

RTBool UIHandToolClick(UITool*, UIPageView* view, int16_t x, int16_t y, int16_t modifiers, int16_t clicks) {
    if (UIPageViewDeferClickToAnnot(view, x, y, modifiers, clicks)) return true;

    PDBead bead;
    const bool isOnBead = UIPageViewIsBeadAtPoint(view, x, y, &bead);
    if (!isOnBead) bead = UIPageViewGetActiveBead(view);
    const bool followsArticle = isOnBead || IsReadingArticle(view);
    const bool advances = !followsArticle && ClickAdvancesPresentation(view->doc);
    const bool canScroll = UIViewCanScroll(view->view);
    const bool grabsAtOnce = canScroll && !followsArticle && !advances;

    if (grabsAtOnce) UISysSetCursorID(kCursorClosedHand, false);
    const bool wasDrag = Drag(view, x, y);
    if (grabsAtOnce || (canScroll && wasDrag)) UISysSetCursorID(kCursorOpenHand, true);

    if (!wasDrag) {
        if (advances)
            UIPageViewDoClickInFullScreen(view);
        else if (followsArticle)
            UIPageViewDoClickInBead(view, bead);
        else
            UIDocClearSelection(view->doc, true);
    }
    if (PageViewExists(view)) UIPageViewCheckThreadEnds(view);
    return true;
}

// --- The cursor tells what a click will do ---------------------------------------------

int32_t ThreadAtPoint(UIPageView* view, int16_t x, int16_t y) {
    int32_t thread = kNoThread;
    RTIgnoreErrors([&] {
        if (PDBead bead; UIPageViewIsBeadAtPoint(view, x, y, &bead))
            thread = PDDocGetThreadIndex(UIPageViewGetDoc(view), PDBeadGetThread(bead));
    });
    return thread;
}

Cursor CursorAt(UIPageView* view, int16_t x, int16_t y) {
    const int32_t thread = ThreadAtPoint(view, x, y);
    if (thread != kNoThread && thread != UIPageViewGetThreadIndex(view)) return kCursorOtherArticle;
    if (!IsReadingArticle(view)) return kCursorOpenHand;
    if (UISysOptionKeyIsDown()) return kCursorArticleStart;
    if (UISysShiftKeyIsDown()) return view->threadAtStart ? kCursorArticleStart : kCursorPreviousBead;
    return view->threadAtEnd ? kCursorArticleEnd : kCursorNextBead;
}

RTBool UIHandToolAdjustCursor(UITool*, UIPageView* view, int16_t x, int16_t y) {
    if (!UIPageViewDeferAdjustToAnnot(view, x, y)) UISysSetCursorID(CursorAt(view, x, y), true);
    return true;
}

UITool handTool = {.doClick = UIHandToolClick,
                   .adjustCursor = UIHandToolAdjustCursor,
                   .getType = [](UITool*) -> RTAtom { return atom::Hand; }};

} // namespace

void UIAppRegisterHandTool() {
    constexpr int32_t buttonIcon = 21;
    UIAppRegisterDefaultTool(&handTool);
    AddToolButton("Hand", kToolButtonEverywhere, kHelpHandTool, buttonIcon, ToolCommand(&handTool));
    AddToolMenuItem({.name = "Hand",
                     .title = kTitleHandTool,
                     .help = kHelpHandTool,
                     .icon = 0,
                     .key = '1',
                     .allowedInFullScreen = true},
                    ToolCommand(&handTool));
}
