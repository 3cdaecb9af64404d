// Reading an article bead by bead.
//
// The page view ends the mode whenever it moves, unless article.keepDepth is above 0. Rectangles of beads are
// in the device space of the bead's page, which is not always the current page.
#include "viewer/annots/articles.h"
#include "viewer/base/alerts.h"

#include "docmodel/navigation/articles.h"
#include "viewer/annots/thread_indicator.h"
#include "viewer/app/app.h"
#include "viewer/base/calls.h"
#include "viewer/base/geometry.h"
#include "viewer/base/host_text.h"
#include "viewer/base/preferences.h"
#include "viewer/base/scopes.h"
#include "viewer/base/strings.h"
#include "viewer/base/system.h"
#include "viewer/base/texts.h"
#include "viewer/doc/doc.h"
#include "viewer/page/page_view.h"
#include "viewer/page/page_view_record.h"
#include "viewer/tools/tool.h"

using namespace viewer;

constexpr int32_t kScrollOverlap = 16; // this part of the window stays visible after a step inside a bead

static void AlertError(UIPageView* pageView, RTErrorCode error) {
    UIDocAlertError(pageView->doc, kAlertContextArticle, error);
}

// --- Beads on the screen ------------------------------------------------------------------

static UIRect ApertureOf(UIPageView* pageView) {
    UIRect aperture;
    UIPageViewGetAperture(pageView, &aperture);
    return aperture;
}

static int32_t PageOfBead(UIPageView* pageView, PDBead bead) {
    const PDPagePtr page(PDBeadAcquirePage(bead, UIPageViewGetDoc(pageView)));
    return page ? PDPageGetNumber(page.get()) : -1;
}

static int32_t ThreadIndexOfBead(UIPageView* pageView, PDBead bead) {
    return PDDocGetThreadIndex(UIPageViewGetDoc(pageView), PDThreadFromLumObj(PDBeadGetThread(bead)));
}

// Returns the part of the bead that is on the current page, in device space. A bead completely outside the
// page is extended until it touches the page.
static UIRect UIPageViewGetBeadDeviceRect(UIPageView* pageView, PDBead bead) {
    return Guarded([&] {
        FixedRect box, crop, common;
        if (!PDBeadGetRect(bead, &box)) Raise(kErrorBadBead);
        PDPageGetCropBox(pageView->page, &crop);
        if (FixedRectIntersect(&common, &box, &crop))
            box = common;
        else
            box = {std::min(box.left, crop.right), std::max(box.top, crop.bottom),
                   std::max(box.right, crop.left), std::min(box.bottom, crop.top)};
        UIRect rect;
        UIPageRectToDevice(pageView, &box, &rect);
        UIRectStraighten(&rect);
        return rect;
    });
}

static bool IsWhollyInSight(UIPageView* pageView, PDBead bead) {
    if (PageOfBead(pageView, bead) != pageView->pageNum) return false;
    const UIRect rect = UIPageViewGetBeadDeviceRect(pageView, bead), aperture = ApertureOf(pageView);
    return rect.left >= aperture.left && rect.top >= aperture.top && rect.right <= aperture.right &&
           rect.bottom <= aperture.bottom;
}

RTBool UIPageViewIsBeadAtPoint(UIPageView* pageView, int16_t x, int16_t y, PDBead* found) {
    return pageView->page && Guarded([&] {
               for (int32_t i = 0; i < PDPageGetNumBeads(pageView->page); i++) {
                   const PDBead bead = PDPageGetBead(pageView->page, i);
                   if (!PDBeadIsValid(bead)) continue;
                   const UIRect rect = UIPageViewGetBeadDeviceRect(pageView, bead);
                   if (!PointInUIRect(x, y, &rect)) continue;
                   if (found) *found = bead;
                   return true;
               }
               return false;
           });
}

// --- Showing a bead -----------------------------------------------------------------------

// Returns `bead` if it is on a page. Otherwise, returns the next bead that is on a page, or the previous one
// if `forward` is false.
static PDBead BeadWithPage(UIPageView* pageView, PDBead bead, bool forward) {
    if (PageOfBead(pageView, bead) >= 0) return bead;
    for (int32_t left = PDThreadGetNumBeads(PDBeadGetThread(bead)); left > 0; left--) {
        bead = forward ? PDBeadGetNext(bead) : PDBeadGetPrev(bead);
        if (PageOfBead(pageView, bead) >= 0) return bead;
    }
    Raise(kErrorBadThread);
}

// Shows the bead as large as the user's preference and the width of the window allow.
static void ZoomToBead(UIPageView* pageView, PDBead bead, int32_t page) {
    UIPageViewZoomTo(pageView, kZoomFixed, PrefNumber(kPrefMaxThreadZoom));
    UIPageViewGoTo(pageView, page);
    const int32_t width = Width(UIPageViewGetBeadDeviceRect(pageView, bead)),
                  room = Width(ApertureOf(pageView));
    if (width <= room) return;
    UIPageViewZoomTo(pageView, kZoomFixed, Fixed(int64_t(pageView->zoom) * room / width));
    UIPageViewGoTo(pageView, page);
}

static void MoveToBead(UIPageView* pageView, PDBead bead, bool forward) {
    const int32_t page = PageOfBead(pageView, bead);
    UIPageViewGoTo(pageView, page);
    ZoomToBead(pageView, bead, page);
    const UIRect rect = UIPageViewGetBeadDeviceRect(pageView, bead), aperture = ApertureOf(pageView);
    UIPageViewScrollTo(pageView, Narrow((rect.left + rect.right) / 2 - Width(aperture) / 2),
                       forward ? rect.top : Narrow(rect.bottom - Height(aperture)));
    const PageSwitch onItsPage(pageView, page);
    UIPageViewSetThreadIndicator(pageView, rect.left, rect.top);
    pageView->article.bead = bead;
    pageView->article.beadRect = rect;
}

// Shows a bead. Its top is at the top of the window when the user reads forward, and its bottom is at the
// bottom when the user reads backward.
static void UIPageViewShowBead(UIPageView* pageView, bool forward, PDBead bead) {
    const PageViewOperation operation(pageView);
    int32_t index = kNoThread;
    const RTErrorCode error = RTTry([&] {
        const ScopedCount keepReading(pageView->article.keepDepth);
        MoveToBead(pageView, BeadWithPage(pageView, bead, forward), forward);
        index = ThreadIndexOfBead(pageView, pageView->article.bead);
    });
    UIPageViewSetThreadIndex(pageView, index);
    AlertError(pageView, error);
}

// --- Beginning and ending -----------------------------------------------------------------

int32_t UIPageViewGetThreadIndex(UIPageView* pageView) { return pageView->article.index; }
PDBead UIPageViewGetActiveBead(UIPageView* pageView) {
    return pageView->article.index == kNoThread ? PDBead() : pageView->article.bead;
}
void UIPageViewSetActiveBead(UIPageView* pageView, PDBead bead) { pageView->article.bead = bead; }

void UIPageViewSetThreadIndex(UIPageView* pageView, int32_t index) {
    if (pageView->article.keepDepth > 0 || !pageView->doc) return;
    if (index == kNoThread) pageView->article.iconPending = false;
    pageView->article.index = index;
    UIPageViewCheckThreadEnds(pageView);
}

void UIPageViewStartReadingBead(UIPageView* pageView, PDBead bead) {
    // Restoring the saved view ends the reading mode, and must not change the window or its side pane.
    UIDocViewDef& saved = pageView->article.savedView;
    UIDocGetViewDef(pageView->doc, &saved);
    saved.splitterValid = saved.frameValid = false;
    saved.threadIndex = kNoThread;
    AlertError(pageView, RTTry([&] {
                   ThreadIndexOfBead(pageView, bead); // raises an error before anything moves
                   UIPageViewShowBead(pageView, true, bead);
               }));
}

void UIPageViewStartReadingThread(UIPageView* pageView, PDThread thread) {
    RTIgnoreErrors([&] { UIPageViewStartReadingBead(pageView, PDThreadGetFirstBead(thread)); });
}

void UIPageViewDoThreadGoBack(UIPageView* pageView) {
    UIDocViewDef saved = pageView->article.savedView;
    UIDocUseViewDef(pageView->doc, &saved);
    // Restoring a different view ends the reading mode. But if the saved view is the same as the current one,
    // the page view has not moved, so the mode must be ended here.
    UIPageViewSetThreadIndex(pageView, kNoThread);
}

void ExitCurrentThread(RTWord, UIPageView* pageView) { UIPageViewDoThreadGoBack(pageView); }

// --- Steps --------------------------------------------------------------------------------

namespace {

struct Step {
    enum Kind { kScroll, kShowBead, kLeave } kind;
    PDBead bead = {};
};

PDThread ThreadBeingRead(UIPageView* pageView) {
    return PDDocGetThread(UIPageViewGetDoc(pageView), pageView->article.index);
}

// Returns what happens when the reader goes forward or backward in the article. The page of the bead that is
// being read must be the current page.
Step NextStep(UIPageView* pageView, bool forward) {
    const PDThread thread = ThreadBeingRead(pageView);
    const PDBead first = PDThreadGetFirstBead(thread);
    const UIRect rect = UIPageViewGetBeadDeviceRect(pageView, pageView->article.bead),
                 aperture = ApertureOf(pageView);
    if (forward ? rect.bottom > aperture.bottom : rect.top < aperture.top) return {Step::kScroll};
    if (!forward) {
        if (PDBeadEqual(pageView->article.bead, first)) return {Step::kLeave};
        return {Step::kShowBead, PDBeadGetPrev(pageView->article.bead)};
    }
    // In a damaged file, the beads may never lead back to the first one. Their count then ends the loop.
    PDBead bead = pageView->article.bead;
    for (int32_t left = PDThreadGetNumBeads(thread); left > 0; left--) {
        bead = PDBeadGetNext(bead);
        if (PDBeadEqual(bead, first)) break;
        if (!IsWhollyInSight(pageView, bead)) return {Step::kShowBead, bead};
    }
    return {Step::kLeave};
}

Step PlanStep(UIPageView* pageView, bool forward) {
    const PageSwitch onItsPage(pageView, PageOfBead(pageView, pageView->article.bead));
    return NextStep(pageView, forward);
}

void ScrollInBead(UIPageView* pageView, bool forward) {
    if (forward) {
        const PageSwitch onItsPage(pageView, PageOfBead(pageView, pageView->article.bead));
        const UIRect rect = UIPageViewGetBeadDeviceRect(pageView, pageView->article.bead);
        UIPageViewSetThreadIndicator(pageView, rect.left, ApertureOf(pageView).bottom);
    }
    const int32_t distance = std::max(Height(ApertureOf(pageView)) - kScrollOverlap, 1);
    const ScopedCount keepReading(pageView->article.keepDepth);
    UIPageViewScroll(pageView, 0, Narrow(forward ? distance : -distance));
}

void TakeStep(UIPageView* pageView, bool forward) {
    const Step step = PlanStep(pageView, forward);
    switch (step.kind) {
    case Step::kScroll: return ScrollInBead(pageView, forward);
    case Step::kShowBead: return UIPageViewShowBead(pageView, forward, step.bead);
    case Step::kLeave: return UIPageViewDoThreadGoBack(pageView);
    }
}

} // namespace

void UIPageViewFollowThread(UIPageView* pageView, RTBool forward) {
    AlertError(pageView, RTTry([&] {
                   const PDBead first = PDThreadGetFirstBead(ThreadBeingRead(pageView));
                   if (!UISysOptionKeyIsDown())
                       TakeStep(pageView, forward);
                   else if (forward)
                       UIPageViewShowBead(pageView, true, first);
                   else
                       UIPageViewDoThreadGoBack(pageView);
               }));
    UIPageViewCheckThreadEnds(pageView);
}

void UIPageViewCheckThreadEnds(UIPageView* pageView) {
    pageView->article.atStart = pageView->article.atEnd = false;
    if (pageView->article.index == kNoThread || UIDocGetFileFlags(pageView->doc)) return;
    RTIgnoreErrors([&] {
        pageView->article.atEnd = PlanStep(pageView, true).kind == Step::kLeave;
        pageView->article.atStart = PlanStep(pageView, false).kind == Step::kLeave;
    });
}

void UIPageViewDoClickInBead(UIPageView* pageView, PDBead bead) {
    const bool shift = UISysShiftKeyIsDown(), option = UISysOptionKeyIsDown();
    int32_t index = kNoThread;
    if (RTTry([&] { index = ThreadIndexOfBead(pageView, bead); })) return;
    const bool beingRead = index != kNoThread && index == pageView->article.index;
    if (beingRead && option && shift)
        UIPageViewDoThreadGoBack(pageView);
    else if (option)
        UIPageViewStartReadingThread(pageView, PDBeadGetThread(bead));
    else if (beingRead)
        UIPageViewFollowThread(pageView, !shift);
    else
        UIPageViewStartReadingBead(pageView, bead);
}

// --- Threads by their titles --------------------------------------------------------------

static int32_t GetThreadTitle(PDThread thread, char* buffer, int32_t size) {
    return PDThreadGetInfo(thread, "Title", buffer, size);
}

std::string viewer::TitleOfThread(PDThread thread, int32_t index) {
    const std::string title = ReadHostTitle(GetThreadTitle, thread).text;
    return title.empty() ? Format(Text(kTextUntitledArticle), {index + 1}) : title;
}

void EnumThreadsByTitle(UIDoc* doc, UIThreadTitleProc procedure, RTWord clientData) {
    RTIgnoreErrors([&] {
        PDDoc* pdDoc = UIDocGetPDDoc(doc);
        PDDocReadAheadThreads(pdDoc);
        for (int32_t i = 0; i < PDDocGetNumThreads(pdDoc); i++) {
            const PDThread thread = PDDocGetThread(pdDoc, i);
            if (!procedure(i, TitleOfThread(thread, i).c_str(), clientData, thread)) return;
        }
    });
}

RTBool FindThreadIndex(int32_t index, const char* title, RTWord clientData, PDThread) {
    auto* search = FromWord<UIThreadSearch*>(clientData);
    if (std::string_view(title) != search->title) return true;
    search->index = index;
    return false;
}

int32_t GetThreadIndexByTitle(UIDoc* doc, const char* title) {
    UIThreadSearch search = {title};
    EnumThreadsByTitle(doc, FindThreadIndex, ToWord(&search));
    return search.index;
}

void StartThisThread(UIDoc* doc, const char* title) {
    UITool* tool = UIAppGetActiveTool();
    if (tool && UIToolGetType(tool) == atom::Thread) UIAppSetActiveTool(UIAppGetDefaultTool(), true);
    const int32_t index = GetThreadIndexByTitle(doc, title);
    UIPageView* pageView = UIDocGetPageView(doc);
    if (index != kNoThread && pageView)
        UIPageViewStartReadingThread(pageView, PDDocGetThread(UIDocGetPDDoc(doc), index));
}
