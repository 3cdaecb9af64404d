// Reading an article bead by bead.
//
// The page view ends the mode whenever it moves, unless threadKeepDepth says that the movement is made
// here. Rectangles of beads are in the device space of their own page, which in a continuous layout need
// not stay the current one.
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
#include "viewer/doc/doc.h"
#include "viewer/page/page_view.h"
#include "viewer/page/page_view_record.h"
#include "viewer/tools/tool.h"

using namespace viewer;

constexpr int32_t kScrollOverlap = 16; // so much of the window stays in sight after a step inside a bead

static void AlertError(UIPageView* view, RTErrorCode error) {
    UIDocAlertError(view->doc, kAlertContextArticle, error);
}

// --- Beads on the screen ------------------------------------------------------------------

static UIRect ApertureOf(UIPageView* view) {
    UIRect aperture;
    UIPageViewGetAperture(view, &aperture);
    return aperture;
}

// -1 for a bead without a page.
static int32_t PageOfBead(UIPageView* view, PDBead bead) {
    const PDPagePtr page(PDBeadAcquirePage(bead, UIPageViewGetDoc(view)));
    return page ? PDPageGetNumber(page.get()) : -1;
}

static int32_t ThreadIndexOfBead(UIPageView* view, PDBead bead) {
    return PDDocGetThreadIndex(UIPageViewGetDoc(view), PDThreadFromLumObj(PDBeadGetThread(bead)));
}

// The part of the bead that lies on the current page. A bead beside the page is stretched to touch it.
static UIRect UIPageViewGetBeadDeviceRect(UIPageView* view, PDBead bead) {
    return Guarded([&] {
        FixedRect box, crop, common;
        if (!PDBeadGetRect(bead, &box)) Raise(kErrorBadBead);
        PDPageGetCropBox(view->page, &crop);
        if (FixedRectIntersect(&common, &box, &crop))
            box = common;
        else
            box = {std::min(box.left, crop.right), std::max(box.top, crop.bottom),
                   std::max(box.right, crop.left), std::min(box.bottom, crop.top)};
        UIRect rect;
        UIPageRectToDevice(view, &box, &rect);
        UIRectStraighten(&rect);
        return rect;
    });
}

static bool IsWhollyInSight(UIPageView* view, PDBead bead) {
    if (PageOfBead(view, bead) != view->pageNum) return false;
    const UIRect rect = UIPageViewGetBeadDeviceRect(view, bead), aperture = ApertureOf(view);
    return rect.left >= aperture.left && rect.top >= aperture.top && rect.right <= aperture.right &&
           rect.bottom <= aperture.bottom;
}

RTBool UIPageViewIsBeadAtPoint(UIPageView* view, int16_t x, int16_t y, PDBead* found) {
    return view->page && Guarded([&] {
               for (int32_t i = 0; i < PDPageGetNumBeads(view->page); i++) {
                   const PDBead bead = PDPageGetBead(view->page, i);
                   if (!PDBeadIsValid(bead)) continue;
                   const UIRect rect = UIPageViewGetBeadDeviceRect(view, bead);
                   if (!PointInUIRect(x, y, &rect)) continue;
                   if (found) *found = bead;
                   return true;
               }
               return false;
           });
}

// --- Showing a bead -----------------------------------------------------------------------

// This bead, or the nearest one in that direction that has a page.
static PDBead BeadWithPage(UIPageView* view, PDBead bead, bool forward) {
    if (PageOfBead(view, bead) >= 0) return bead;
    for (int32_t left = PDThreadGetNumBeads(PDBeadGetThread(bead)); left > 0; left--) {
        bead = forward ? PDBeadGetNext(bead) : PDBeadGetPrev(bead);
        if (PageOfBead(view, bead) >= 0) return bead;
    }
    Raise(kErrorBadThread);
}

// As large as the user allows and the width of the window does.
static void ZoomToBead(UIPageView* view, PDBead bead, int32_t page) {
    UIPageViewZoomTo(view, kZoomFixed, PrefNumber(kPrefMaxThreadZoom));
    UIPageViewGoTo(view, page);
    const int32_t width = Width(UIPageViewGetBeadDeviceRect(view, bead)), room = Width(ApertureOf(view));
    if (width <= room) return;
    UIPageViewZoomTo(view, kZoomFixed, Fixed(int64_t(view->zoom) * room / width));
    UIPageViewGoTo(view, page);
}

static void MoveToBead(UIPageView* view, PDBead bead, bool forward) {
    const int32_t page = PageOfBead(view, bead);
    UIPageViewGoTo(view, page);
    ZoomToBead(view, bead, page);
    const UIRect rect = UIPageViewGetBeadDeviceRect(view, bead), aperture = ApertureOf(view);
    UIPageViewScrollTo(view, Narrow((rect.left + rect.right) / 2 - Width(aperture) / 2),
                       forward ? rect.top : Narrow(rect.bottom - Height(aperture)));
    const PageSwitch onItsPage(view, page);
    UIPageViewSetThreadIndicator(view, rect.left, rect.top);
    view->activeBead = bead;
    view->beadRect = rect;
}

// Reading on, the top of the bead is at the top of the window; reading back, its bottom is at the bottom.
static void UIPageViewShowBead(UIPageView* view, bool forward, PDBead bead) {
    const PageViewOperation operation(view);
    int32_t index = kNoThread;
    const RTErrorCode error = RTTry([&] {
        const ScopedCount keepReading(view->threadKeepDepth);
        MoveToBead(view, BeadWithPage(view, bead, forward), forward);
        index = ThreadIndexOfBead(view, view->activeBead);
    });
    UIPageViewSetThreadIndex(view, index);
    AlertError(view, error);
}

// --- Beginning and ending -----------------------------------------------------------------

int32_t UIPageViewGetThreadIndex(UIPageView* view) { return view->threadIndex; }
PDBead UIPageViewGetActiveBead(UIPageView* view) {
    return view->threadIndex == kNoThread ? PDBead() : view->activeBead;
}
void UIPageViewSetActiveBead(UIPageView* view, PDBead bead) { view->activeBead = bead; }

void UIPageViewSetThreadIndex(UIPageView* view, int32_t index) {
    if (view->threadKeepDepth > 0 || !view->doc) return;
    if (index == kNoThread) view->threadIconPending = false;
    view->threadIndex = index;
    UIPageViewCheckThreadEnds(view);
}

void UIPageViewStartReadingBead(UIPageView* view, PDBead bead) {
    // Going back ends the reading mode, and leaves the window and its side pane unchanged.
    UIDocViewDef& saved = view->threadSavedView;
    UIDocGetViewDef(view->doc, &saved);
    saved.splitterValid = saved.frameValid = false;
    saved.threadIndex = kNoThread;
    AlertError(view, RTTry([&] {
                   ThreadIndexOfBead(view, bead); // raises before anything moves
                   UIPageViewShowBead(view, true, bead);
               }));
}

void UIPageViewStartReadingThread(UIPageView* view, PDThread thread) {
    RTIgnoreErrors([&] { UIPageViewStartReadingBead(view, PDThreadGetFirstBead(thread)); });
}

void UIPageViewDoThreadGoBack(UIPageView* view) {
    UIDocViewDef saved = view->threadSavedView;
    UIDocUseViewDef(view->doc, &saved);
    UIPageViewSetThreadIndex(view, kNoThread); // also when that was the very same view
}

void ExitCurrentThread(RTWord, UIPageView* view) { UIPageViewDoThreadGoBack(view); }

// --- Steps --------------------------------------------------------------------------------

namespace {

struct Step {
    enum Kind { kScroll, kShowBead, kLeave } kind;
    PDBead bead = {};
};

PDThread ThreadBeingRead(UIPageView* view) {
    return PDDocGetThread(UIPageViewGetDoc(view), view->threadIndex);
}

// What a step would do. The page of the active bead has to be the current one.
Step NextStep(UIPageView* view, bool forward) {
    const PDThread thread = ThreadBeingRead(view);
    const PDBead first = PDThreadGetFirstBead(thread);
    const UIRect rect = UIPageViewGetBeadDeviceRect(view, view->activeBead), aperture = ApertureOf(view);
    if (forward ? rect.bottom > aperture.bottom : rect.top < aperture.top) return {Step::kScroll};
    if (!forward) {
        if (PDBeadEqual(view->activeBead, first)) return {Step::kLeave};
        return {Step::kShowBead, PDBeadGetPrev(view->activeBead)};
    }
    // The count ends the walk in a damaged ring that never comes back to the first bead.
    PDBead bead = view->activeBead;
    for (int32_t left = PDThreadGetNumBeads(thread); left > 0; left--) {
        bead = PDBeadGetNext(bead);
        if (PDBeadEqual(bead, first)) break;
        if (!IsWhollyInSight(view, bead)) return {Step::kShowBead, bead};
    }
    return {Step::kLeave};
}

Step PlanStep(UIPageView* view, bool forward) {
    const PageSwitch onItsPage(view, PageOfBead(view, view->activeBead));
    return NextStep(view, forward);
}

void ScrollInBead(UIPageView* view, bool forward) {
    if (forward) {
        const PageSwitch onItsPage(view, PageOfBead(view, view->activeBead));
        const UIRect rect = UIPageViewGetBeadDeviceRect(view, view->activeBead);
        UIPageViewSetThreadIndicator(view, rect.left, ApertureOf(view).bottom);
    }
    const int32_t distance = std::max(Height(ApertureOf(view)) - kScrollOverlap, 1);
    const ScopedCount keepReading(view->threadKeepDepth);
    UIPageViewScroll(view, 0, Narrow(forward ? distance : -distance));
}

void TakeStep(UIPageView* view, bool forward) {
    const Step step = PlanStep(view, forward);
    switch (step.kind) {
    case Step::kScroll: return ScrollInBead(view, forward);
    case Step::kShowBead: return UIPageViewShowBead(view, forward, step.bead);
    case Step::kLeave: return UIPageViewDoThreadGoBack(view);
    }
}

} // namespace

void UIPageViewFollowThread(UIPageView* view, RTBool forward) {
    AlertError(view, RTTry([&] {
                   const PDBead first = PDThreadGetFirstBead(ThreadBeingRead(view));
                   if (!UISysOptionKeyIsDown())
                       TakeStep(view, forward);
                   else if (forward)
                       UIPageViewShowBead(view, true, first);
                   else
                       UIPageViewDoThreadGoBack(view);
               }));
    UIPageViewCheckThreadEnds(view);
}

void UIPageViewCheckThreadEnds(UIPageView* view) {
    view->threadAtStart = view->threadAtEnd = false;
    if (view->threadIndex == kNoThread || UIDocGetFileFlags(view->doc)) return;
    RTIgnoreErrors([&] {
        view->threadAtEnd = PlanStep(view, true).kind == Step::kLeave;
        view->threadAtStart = PlanStep(view, false).kind == Step::kLeave;
    });
}

void UIPageViewDoClickInBead(UIPageView* view, PDBead bead) {
    const bool shift = UISysShiftKeyIsDown(), option = UISysOptionKeyIsDown();
    int32_t index = kNoThread;
    if (RTTry([&] { index = ThreadIndexOfBead(view, bead); })) return;
    const bool beingRead = index != kNoThread && index == view->threadIndex;
    if (beingRead && option && shift)
        UIPageViewDoThreadGoBack(view);
    else if (option)
        UIPageViewStartReadingThread(view, PDBeadGetThread(bead));
    else if (beingRead)
        UIPageViewFollowThread(view, !shift);
    else
        UIPageViewStartReadingBead(view, bead);
}

// --- Threads by their titles --------------------------------------------------------------

static int32_t GetThreadTitle(PDThread thread, char* buffer, int32_t size) {
    return PDThreadGetInfo(thread, "Title", buffer, size);
}

void EnumThreadsByTitle(UIDoc* doc, UIThreadTitleProc procedure, RTWord clientData) {
    RTIgnoreErrors([&] {
        PDDoc* pdDoc = UIDocGetPDDoc(doc);
        PDDocReadAheadThreads(pdDoc);
        for (int32_t i = 0; i < PDDocGetNumThreads(pdDoc); i++) {
            const PDThread thread = PDDocGetThread(pdDoc, i);
            std::string title = ReadHostTitle(GetThreadTitle, thread).text;
            if (title.empty()) title = Format(Text(kTextUntitledArticle), {i + 1});
            if (!procedure(i, title.c_str(), clientData, thread)) return;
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
    UIPageView* view = UIDocGetPageView(doc);
    if (index != kNoThread && view)
        UIPageViewStartReadingThread(view, PDDocGetThread(UIDocGetPDDoc(doc), index));
}
