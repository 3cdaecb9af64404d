// The hand, which is the default tool. Dragging scrolls the page; a click follows an article, advances a
// presentation or clears the selection.
#include "docmodel/navigation/articles.h"
#include "support/atom.h"
#include "support/error.h"
#include "viewer/annots/articles.h"
#include "viewer/app/app.h"
#include "viewer/base/geometry.h"
#include "viewer/base/icons.h"
#include "viewer/base/preferences.h"
#include "viewer/base/scopes.h"
#include "viewer/base/system.h"
#include "viewer/base/texts.h"
#include "viewer/doc/full_screen.h"
#include "viewer/doc/selection.h"
#include "viewer/menus/toolbar_records.h"
#include "viewer/page/annotations.h"
#include "viewer/page/history.h"
#include "viewer/page/page_view.h"
#include "viewer/page/page_view_record.h"
#include "viewer/tools/built_in_tools.h"
#include "viewer/view/view.h"

#include <algorithm>

using namespace viewer;

namespace {

// Scrolls the page while the button is held and, if the pointer has hardly moved, carries out a
// click instead. UIHandToolClick settles what a click would mean before it starts Drag, whose loop
// reads the mouse and passes each distance to Scroll. Only then does it act on the click, since
// Drag has to report first whether there was one. CursorAt answers the same question separately
// while the pointer moves, from the article under it and the modifier keys. Both depend on the
// reading state that is kept in the page view.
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

// A negative index means that no article is being read.
bool IsReadingArticle(UIPageView* pageView) { return UIPageViewGetThreadIndex(pageView) >= 0; }

bool ClickAdvancesPresentation(UIDoc* doc) {
    return UIDocIsFullScreenDoc(doc) && PrefFlag(kPrefFullScreenClick) && !ViewerPrefs(doc).disableFullscreen;
}

// --- Dragging --------------------------------------------------------------------

// Scrolls the page. While an article is being read, the page moves only up and down, and stops at the ends of
// the current bead (a part of the article).
void Scroll(UIPageView* pageView, int32_t dx, int32_t dy) {
    UIRect before, after;
    UIPageViewGetAperture(pageView, &before);
    if (IsReadingArticle(pageView)) {
        dx = 0;
        // The limits always enclose 0, as std::clamp needs ordered bounds. With an aperture from
        // 100 to 500 and a bead from 50 to 900, dy is held between -50 and 400. If the bead fits
        // into the aperture, both limits are 0 and nothing moves.
        dy = std::clamp(dy, std::min(pageView->article.beadRect.top - before.top, 0),
                        std::max(pageView->article.beadRect.bottom - before.bottom, 0));
    }
    if (dx == 0 && dy == 0) return;
    UIPageViewScroll(pageView, Narrow(dx), Narrow(dy));
    UIPageViewGetAperture(pageView, &after);
    // An unchanged aperture means that nothing has moved, so there is nothing to redraw.
    if (after == before) return;
    const ScopedValue drawAtOnce(pageView->drawing.handScrolling, true);
    UIViewUpdate(pageView->view);
}

// Scrolls the page so that the grabbed point stays under the pointer, until the button is released. Returns
// false if the user has only clicked.
bool Drag(UIPageView* pageView, int16_t grabbedX, int16_t grabbedY) {
    UIPageViewDeferUIExtras(pageView);
    // Locals are destroyed in reverse order, so this flush comes last, after the history step and
    // the article count have ended.
    const AtExit flush([pageView] { RTTryInCleanUp([pageView] { UIPageViewFlushUIExtras(pageView); }); });
    const ScopedCount stayInArticle(pageView->article.keepDepth);
    const ScrollStep oneStepOfHistory;

    bool isDrag = false;
    // The document may be closed while the loop runs, so it is checked at every turn.
    while (UISysMouseIsStillDown() && pageView->doc) {
        int16_t x, y;
        UIPageViewGetMousePosition(pageView, &x, &y);
        // The grabbed point stays fixed while the pointer is read anew. With 100 grabbed and the
        // pointer at 80, dx is 20.
        const int32_t dx = grabbedX - x, dy = grabbedY - y;
        // The larger of the two distances counts: 8 pixels are still a click, 9 start a drag. Once
        // started, it remains a drag even if the pointer returns to the grabbed point.
        if (!isDrag && std::max(std::abs(dx), std::abs(dy)) > kClickTolerance) {
            isDrag = true;
            if (UIViewCanScroll(pageView->view)) UISysSetCursorID(kCursorClosedHand, false);
        }
        if (isDrag) Scroll(pageView, dx, dy);
    }
    return isDrag;
}

// An annotation gets the click first. Otherwise an article goes before the presentation, and
// clearing the selection is what remains.
RTBool UIHandToolClick(UITool*, UIPageView* pageView, int16_t x, int16_t y, int16_t modifiers,
                       int16_t clicks) {
    if (UIPageViewDeferClickToAnnot(pageView, x, y, modifiers, clicks)) return true;

    PDBead bead;
    const bool isOnBead = UIPageViewIsBeadAtPoint(pageView, x, y, &bead);
    // While an article is being read, a click beside its beads thus continues from the active one.
    if (!isOnBead) bead = UIPageViewGetActiveBead(pageView);
    const bool followsArticle = isOnBead || IsReadingArticle(pageView);
    const bool advances = !followsArticle && ClickAdvancesPresentation(pageView->doc);
    const bool canScroll = UIViewCanScroll(pageView->view);
    // The hand closes at once only if a click would do no more than clear the selection. In the
    // other cases Drag closes it when the pointer has moved far enough.
    const bool grabsAtOnce = canScroll && !followsArticle && !advances;

    if (grabsAtOnce) UISysSetCursorID(kCursorClosedHand, false);
    const bool wasDrag = Drag(pageView, x, y);
    if (grabsAtOnce || (canScroll && wasDrag)) UISysSetCursorID(kCursorOpenHand, true);
    if (!pageView->doc) return true; // the document has been closed meanwhile

    if (!wasDrag) {
        if (advances)
            UIPageViewDoClickInFullScreen(pageView);
        else if (followsArticle)
            UIPageViewDoClickInBead(pageView, bead);
        else
            UIDocClearSelection(pageView->doc, true);
    }
    // The click may have removed the page view, so the pointer is checked before it is used again.
    if (PageViewExists(pageView)) UIPageViewCheckThreadEnds(pageView);
    return true;
}

// --- The cursor tells what a click will do ---------------------------------------------

int32_t ThreadAtPoint(UIPageView* pageView, int16_t x, int16_t y) {
    int32_t thread = kNoThread;
    // After an error the result remains kNoThread, and the cursor is chosen as if no article were
    // there.
    RTIgnoreErrors([&] {
        if (PDBead bead; UIPageViewIsBeadAtPoint(pageView, x, y, &bead))
            thread = PDDocGetThreadIndex(UIPageViewGetDoc(pageView), PDBeadGetThread(bead));
    });
    return thread;
}

Cursor CursorAt(UIPageView* pageView, int16_t x, int16_t y) {
    const int32_t thread = ThreadAtPoint(pageView, x, y);
    // Without an article being read the current index is negative, so a bead of any article leads
    // to this cursor.
    if (thread != kNoThread && thread != UIPageViewGetThreadIndex(pageView)) return kCursorOtherArticle;
    if (!IsReadingArticle(pageView)) return kCursorOpenHand;
    // The Option key is tested first and therefore wins if Shift is down too.
    if (UISysOptionKeyIsDown()) return kCursorArticleStart;
    if (UISysShiftKeyIsDown()) return pageView->article.atStart ? kCursorArticleStart : kCursorPreviousBead;
    return pageView->article.atEnd ? kCursorArticleEnd : kCursorNextBead;
}

RTBool UIHandToolAdjustCursor(UITool*, UIPageView* pageView, int16_t x, int16_t y) {
    if (!UIPageViewDeferAdjustToAnnot(pageView, x, y)) UISysSetCursorID(CursorAt(pageView, x, y), true);
    return true;
}

UITool handTool = {.doClick = UIHandToolClick,
                   .adjustCursor = UIHandToolAdjustCursor,
                   .getType = [](UITool*) -> RTAtom { return atom::Hand; }};

} // namespace

// The tool has static storage, so its address stays valid for the registration and for both
// commands.
void UIAppRegisterHandTool() {
    UIAppRegisterDefaultTool(&handTool);
    AddToolButton("Hand", kToolButtonEverywhere, kHelpHandTool, kIconHand, ToolCommand(&handTool));
    AddToolMenuItem({.name = "Hand",
                     .title = kTitleHandTool,
                     .help = kHelpHandTool,
                     .icon = kIconHandItem,
                     .key = '1',
                     .allowedInFullScreen = true},
                    ToolCommand(&handTool));
}
