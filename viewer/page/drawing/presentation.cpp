// The actions for closing and opening pages, and the transitions between them, if a single page is shown.
#include "docmodel/pages/transitions.h"
#include "objects/containers.h"
#include "support/files/read_mode.h"
#include "support/own_atoms.h"
#include "viewer/app/app.h"
#include "viewer/base/cause.h"
#include "viewer/base/preferences.h"
#include "viewer/base/system.h"
#include "viewer/doc/doc_record.h"
#include "viewer/doc/full_screen.h"
#include "viewer/page/drawing/draw_view.h"
#include "viewer/page/embedded_page.h"
#include "viewer/page/internals.h"
#include "viewer/transitions/transition.h"
#include "viewer/view/canvas.h"

#include <algorithm>

using namespace viewer;

static void RunPageAction(UIDoc* doc, int32_t pageNum, RTAtom event) {
    const DocWatch watch(doc);
    const ByDocument cause;
    const bool wasPerforming = std::exchange(doc->performingOpenAction, true);
    RTIgnoreErrors([&] {
        const PDPagePtr page(PDDocAcquirePage(doc->pdDoc, pageNum));
        const LumObj actions = LumDictGet(PDPageGetLumObj(page.get()), atom::AA);
        const LumObj action = LumObjIs(actions, kLumDict) ? LumDictGet(actions, event) : LumObj();
        if (!LumObjIsNull(action)) UIDocPerformAction(doc, action);
    });
    if (watch) doc->performingOpenAction = wasPerforming;
}

void viewer::RunPageCloseAction(UIPageView* pageView, bool closing) {
    const int32_t pageNum = pageView->drawing.lastPage;
    if (pageView->doc->viewerPrefsOff || pageNum == -1 || (pageNum == pageView->pageNum && !closing)) return;
    pageView->drawing.lastPage = pageView->drawing.openActionPage = -1;
    RunPageAction(pageView->doc, pageNum, atom::C);
}

// Runs the open action of the current page. If open actions have led from this page to other pages and back,
// the action is not run again.
void viewer::RunPageOpenAction(UIPageView* pageView) {
    if (pageView->doc->viewerPrefsOff || pageView->drawing.lastPage != pageView->pageNum) return;
    const int32_t pageNum = pageView->pageNum;
    if (std::exchange(pageView->drawing.openActionPage, pageNum) == pageNum) return;
    const Attachment attached(pageView);
    std::vector<int32_t> leadOn = std::exchange(pageView->drawing.leadOn, {});
    if (std::ranges::count(leadOn, pageNum)) return;
    RunPageAction(pageView->doc, pageNum, atom::O);
    if (!attached || pageView->pageNum == pageNum) return;
    leadOn.push_back(pageNum);
    pageView->drawing.leadOn = std::move(leadOn);
}

namespace {

constexpr int32_t kCursorAlwaysHidden = 1; // a value of kPrefFullScreenCursor

// Whether `transition` has a visible effect. Some programs write a transition without an effect into every
// page. The viewer ignores these transitions, except in full-screen mode. Otherwise it would react slowly
// when the user turns pages: for a transition, the new page is first drawn completely off-screen, and keys
// and clicks are not handled until that is done.
bool HasEffect(PDTrans transition) {
    const RTAtom style = PDTransGetSubtype(transition);
    return style != atom::Unknown && style != atom::R;
}

std::optional<PDTrans> TakeDueTransition(UIPageView* pageView) {
    UIDoc* doc = pageView->doc;
    if (UIAppHasActionTransition()) {
        const PDTrans transition = UIAppGetActionTransition();
        UIAppClearActionTransition();
        return doc->viewerPrefsOff ? std::nullopt : std::optional(transition);
    }
    if (doc->viewerPrefsOff || pageView->drawing.shownPage == pageView->pageNum) return {};
    if (PDPageHasTransition(pageView->page)) {
        const PDTrans own = PDPageGetTransition(pageView->page);
        return HasEffect(own) || UIDocIsFullScreenDoc(doc) ? std::optional(own) : std::nullopt;
    }
    const bool isSlideShow = UIDocIsFullScreenDoc(doc) && !ViewerPrefs(doc).disableFullscreen;
    if (isSlideShow && UIAppHasFullScreenTransition()) return UIAppGetFullScreenTransition();
    return {};
}

// Shows `transition`. Returns false if no handler can show it, or if one of the canvases has no port for
// transitions.
bool Play(PDTrans transition, UICanvas* from, UICanvas* to, const UIRect32& area) {
    UITransHandler* handler = UIAppGetTransHandlerByType(PDTransGetSubtype(transition));
    if (!handler || !RT_HAS(handler, Execute)) return false;
    UITransitionPort* source = UICanvasAcquireTransitionPort(from, &area);
    UITransitionPort* destination = UICanvasAcquireTransitionPort(to, &area);
    const AtExit release([&] {
        UICanvasReleaseTransitionPort(to, destination);
        UICanvasReleaseTransitionPort(from, source);
    });
    if (!source || !destination) return false;
    UITransHandlerExecute(handler, transition, source, destination, PDTransGetDuration(transition));
    return true;
}

bool DrawWithWaitCursor(UIPageView* pageView, UICanvas* offscreen, const UIRect32& update) {
    const bool runsByItself = UIDocIsFullScreenDoc(pageView->doc) && PrefFlag(kPrefUseSlideTimer) &&
                              PrefNumber(kPrefFullScreenCursor) == kCursorAlwaysHidden;
    const UICursor cursor = UISysGetCursor();
    if (!runsByItself) UISysSetCursorID(kCursorWait, false);
    const RTNoWaiting isOnlyAnEffect(PDDocGetFile(UIPageViewGetDoc(pageView)));
    const DrawOutcome outcome = DrawSheetOffscreen(pageView, offscreen, update);
    if (!runsByItself) UISysSetCursor(cursor);
    return outcome.status == DrawOutcome::Finished && !outcome.error;
}

} // namespace

bool viewer::ShowWithTransition(UIPageView* pageView, const UIRect32& update, bool isFirstDrawing) {
    const std::optional<PDTrans> transition = Guarded([&] { return TakeDueTransition(pageView); });
    if (!transition || IsEmpty(update) || UIAppIsPrinting()) return false;
    UIView* view = pageView->view;
    const ViewCanvas screen(view);
    const OffscreenCanvas offscreen(UIViewCreateCanvasOffscreen(view, &update));
    if (!screen || !offscreen) return false;

    ReleasePageDrawing(view);
    if (isFirstDrawing)
        UIViewFill(view, &update, UIDocIsFullScreenDoc(pageView->doc) ? SurroundColor(pageView) : &kWhite);
    const Attachment attached(pageView);
    const bool isDrawn = DrawWithWaitCursor(pageView, offscreen.get(), update);
    if (!attached) return true; // a drawing procedure has closed the document
    if (!isDrawn) {
        pageView->drawing.shownPage = pageView->pageNum; // later slices must not try the transition again
        return false;
    }
    if (!Guarded([&] { return Play(*transition, offscreen.get(), screen, update); }))
        UICanvasCopyBits(offscreen.get(), &update, screen, &update);
    return true;
}
