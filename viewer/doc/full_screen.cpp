// Enters and leaves full-screen mode. The shell makes the window cover the screen, and calls functions in
// this file to hide the bars and prepare the documents.
#include "viewer/doc/full_screen.h"

#include "docmodel/navigation/actions.h"
#include "docmodel/pages/transitions.h"
#include "objects/document.h"
#include "support/atom.h"
#include "viewer/app/app.h"
#include "viewer/base/calls.h"
#include "viewer/base/preferences.h"
#include "viewer/base/texts.h"
#include "viewer/doc/doc_views.h"
#include "viewer/doc/lifetime.h"
#include "viewer/doc/selection.h"
#include "viewer/doc/slide_show.h"
#include "viewer/doc/view_def.h"
#include "viewer/menus/menus.h"
#include "viewer/menus/toolbar.h"
#include "viewer/page/history.h"
#include "viewer/page/page_view.h"
#include "viewer/page/page_view_record.h"
#include "viewer/transitions/transition.h"
#include "viewer/view/view.h"

#include <utility>

using namespace viewer;

namespace {

// Switches the internal documents to full-screen mode and back, with one shared record for the
// whole application. Beginning sets `on`, lets the application server enlarge the window, and then
// starts the slide show and creates the chosen transition. Ending goes the other way: the slide
// show stops, the server restores the window, and only then are `on` cleared, the bars updated and
// the transition dropped. The transition requested by an action is kept apart from this and stays
// until it is replaced or cleared.
struct {
    bool on = false;
    PDColorSpec color = {};
    bool menubarWasVisible = false, toolBarWasVisible = false;
    LumDoc* transitionDoc = nullptr; // a document that contains only the transition
    PDTrans transition;
    std::optional<PDTrans> actionTransition;
} state;

// Without a chosen transition, `transitionDoc` stays null, and UIAppHasFullScreenTransition
// returns false.
void MakeTransition() {
    const char* name = PrefText(kPrefFullScreenTransition);
    if (!name || UISysStringEquals(name, kTextNoTransition)) return;
    state.transitionDoc = LumNewDoc(false);
    state.transition = UITransCreatePDTransFromLumDocAndUIName(state.transitionDoc, name, kFixedOne);
}

// The transition belongs to the document, so the reference to it is given up before the document
// is disposed of.
void DropTransition() {
    state.transition = {};
    if (state.transitionDoc) LumDocDispose(std::exchange(state.transitionDoc, nullptr));
}

void TellViews(UIDoc* doc, UIDocMainViewMode mode) {
    if (UIView* main = UIDocGetMainView(doc)) UIViewSetValueChildren(main, kDocViewMode, mode);
}

bool OpensAtDestination(UIDoc* doc) {
    return Guarded([&] { return PDActionGetSubtype(PDDocGetOpenAction(doc->pdDoc)) == atom::GoTo; });
}

// Updates the menu bar and the toolbar after full-screen mode. If the active document was opened in this
// mode, the bars are now shown or hidden as the document asks.
void UpdateBars() {
    // Reading `barsAreDue` also clears it, so that the wishes of a document are applied once and
    // not each time the mode ends.
    UIDoc* doc = UIAppGetActiveDoc();
    if (!doc)
        UIMenubarShow(UIAppGetMenubar());
    else if (std::exchange(doc->barsAreDue, false))
        ShowBarsAsWished(doc);
}

void ForEachInternalDoc(void (*visit)(UIDoc* doc)) {
    ForEachDoc([&](UIDoc* doc) {
        if (!UIDocIsExternal(doc)) visit(doc);
    });
}

} // namespace

RTBool UIAppBeginFullScreen(const PDColorSpec* color) {
    // With no internal document open, the mode can still begin while a document is being opened.
    if (state.on || (UIAppGetNumInternalDocs() == 0 && !UIDocOpening)) return false;
    // The color is copied, so the caller's record need not outlast this call.
    state.color = *(color ? color : PrefColor(kPrefFullScreenColor));
    UIAppSuspendViewHistory();
    // This is set before the server is called, so that code running during the call already finds
    // the mode on. The server's answer then replaces the value.
    state.on = true;
    const RTErrorCode error =
        RTTry([] { state.on = CallSlotOr(true, AppServer(), &UIAppServer::beginFullScreen); });
    // An error waits until the history has been resumed. Raised at once, it would leave the
    // history suspended.
    UIAppResumeViewHistory(UIAppGetActiveDoc());
    if (error) Raise(error);
    if (!state.on) return false;

    // This point is reached only if the server has agreed, so a refusal does not change the tool,
    // the timer or the transition.
    UIAppSetActiveTool(UIAppGetToolByName(atom::Hand), true);
    StartSlideShow();
    MakeTransition();
    return true;
}

void UIAppEndFullScreen() {
    if (!state.on) return;
    StopSlideShow();
    // The mode still counts as on during this call. An error is raised only at the end, so that
    // the state, the bars and the transition are put in order even if the server fails.
    const RTErrorCode error = RTTry([] { CallSlot(AppServer(), &UIAppServer::endFullScreen); });
    state.on = false;
    UpdateBars();
    UIToolBarUpdateButtonStates(UIAppGetToolBar());
    DropTransition();
    if (error) Raise(error);
}

RTBool UIAppDoingFullScreen() { return state.on; }
RTBool UIDocIsFullScreenDoc(UIDoc* doc) { return state.on && doc && !UIDocIsExternal(doc); }

void UIAppFullScreenSetUp() {
    // The visibility must be read before the bar is hidden, or the teardown would never show it
    // again. The same holds for the toolbar.
    state.menubarWasVisible = UIMenubarIsVisible(UIAppGetMenubar());
    UIMenubarHide(UIAppGetMenubar());
    state.toolBarWasVisible = UIToolBarIsVisible(UIAppGetToolBar());
    UIToolBarHide(UIAppGetToolBar());
    ForEachInternalDoc(UIAppFullScreenBeginDoc);
}

void UIAppFullScreenTearDown() {
    const UIDocViewerPrefs wishes = ViewerPrefs(UIAppGetActiveDoc());
    ForEachInternalDoc(UIAppFullScreenEndDoc);
    // A bar returns only if it was visible before and the active document does not ask to hide it.
    if (state.menubarWasVisible && !wishes.hideMenubar) UIMenubarShow(UIAppGetMenubar());
    if (state.toolBarWasVisible && !wishes.hideToolbar) UIToolBarShow(UIAppGetToolBar());
}

void UIAppFullScreenBeginDoc(UIDoc* doc) {
    TellViews(doc, kMainViewFullScreen);
    UIDocClearSelection(doc, true);
    UIPageView* pageView = doc->pageView;
    if (!pageView) return;
    // A document that is being opened at a destination keeps the zoom of that destination. Others
    // are fitted to the screen.
    if (doc != UIDocOpening || !OpensAtDestination(doc)) UIPageViewZoomTo(pageView, kZoomFitPage, kFixedOne);
    UIPageViewSetLayoutMode(pageView, kLayoutSinglePage);
    // Pages count from 0, so -1 stands for none, and the next page is not taken for one that is
    // already shown.
    pageView->drawing.shownPage = pageView->drawing.lastPage = -1;
}

// Beginning the mode leaves `mainViewMode` alone, so it still holds the mode to return to.
void UIAppFullScreenEndDoc(UIDoc* doc) { TellViews(doc, doc->mainViewMode); }

const PDColorSpec* UIAppGetFullScreenColor() { return &state.color; }
UICanvas* UIAppGetFullScreenCanvas() { return nullptr; }

RTBool UIAppHasFullScreenTransition() { return state.transitionDoc && PDTransIsValid(state.transition); }
PDTrans UIAppGetFullScreenTransition() { return state.transition; }

void UIAppSetActionTransition(PDTrans transition) { state.actionTransition = transition; }
void UIAppClearActionTransition() { state.actionTransition.reset(); }
RTBool UIAppHasActionTransition() { return state.actionTransition.has_value(); }
PDTrans UIAppGetActionTransition() { return state.actionTransition.value_or(PDTransNull()); }
