// Arranges what the user sees first of a document, as the caller, the file and the preferences ask: the
// position of its window, the panes and bars, and the page.
#include "docmodel/navigation/actions.h"
#include "support/atom.h"
#include "viewer/app/app.h"
#include "viewer/base/cause.h"
#include "viewer/base/preferences.h"
#include "viewer/base/scopes.h"
#include "viewer/base/texts.h"
#include "viewer/doc/doc_views.h"
#include "viewer/doc/full_screen.h"
#include "viewer/doc/lifetime.h"
#include "viewer/menus/menus.h"
#include "viewer/menus/toolbar.h"
#include "viewer/page/page_view.h"
#include "viewer/view/view.h"
#include "viewer/view/window.h"

#include <algorithm>

namespace viewer {
namespace {

void Resize(UIWindow* window, int32_t width, int32_t height) {
    UIRect frame;
    UIWindowGetFrame(window, &frame);
    frame.right = int16_t(std::min<int32_t>(frame.left + width, INT16_MAX));
    frame.bottom = int16_t(std::min<int32_t>(frame.top + height, INT16_MAX));
    UIWindowSetFrame(window, &frame);
}

class InitialView {
public:
    InitialView(UIDoc* doc, UIDocViewDef* view, bool applyParams)
        : doc_(doc), params_(doc->openParams), view_(view), applyParams_(applyParams),
          window_(UIDocGetUIWindow(doc)), internal_(!UIDocIsExternal(doc)) {
        if (!view_ && params_.useViewDef) view_ = params_.viewDef;
    }

    // Performs the steps of the initial view in their order. Returns the last error. Any step may close the
    // document.
    RTErrorCode Apply() {
        enum AfterError { kStop, kGoOn };
        static constexpr struct {
            void (InitialView::*run)();
            AfterError afterError;
        } steps[] = {
            {&InitialView::Register, kStop},        {&InitialView::PlaceFrame, kStop},
            {&InitialView::SetMainViewMode, kStop}, {&InitialView::OpenSidePane, kGoOn},
            {&InitialView::ReadOpenAction, kGoOn},  {&InitialView::GoToFirstView, kGoOn},
            {&InitialView::EnsurePage, kStop},      {&InitialView::PrepareWindow, kStop},
            {&InitialView::ShowBars, kStop},        {&InitialView::FitWindow, kGoOn},
            {&InitialView::ShowWindow, kStop},      {&InitialView::PerformOpenAction, kGoOn},
        };
        const DocWatch watch(doc_);
        RTErrorCode last = 0;
        for (const auto& step : steps) {
            const RTErrorCode error = RTTry([&] { (this->*step.run)(); });
            if (error) last = error;
            if (!watch || (error && step.afterError == kStop)) break;
        }
        return last;
    }

private:
    bool UsesFrame() const { return applyParams_ && params_.useFrame; }

    void Register() {
        UIDocRefreshName(doc_);
        if (internal_)
            doc_->windowMenuItem = UIAppAddWindowMenuItem(doc_);
        else
            StartPrivateHistory(doc_);
    }

    void PlaceFrame() {
        if (!UsesFrame() || !window_) return;
        if (UIDocIsFullScreenDoc(doc_)) UIAppEndFullScreen();
        UIWindowSetFrame(window_, &params_.frame);
    }

    void SetMainViewMode() {
        doc_->mainViewMode = ViewerPrefs(doc_).hideWindowUI ? kMainViewNoWindowUI : kMainViewNormal;
        if (UIView* main = UIDocGetMainView(doc_))
            UIViewSetValueChildren(main, kDocViewMode, doc_->mainViewMode);
    }

    void OpenSidePane() {
        if (doc_->mainViewMode != kMainViewNormal) return;
        const int16_t mode = PDDocGetPageMode(doc_->pdDoc);
        UIDocSetViewMode(doc_, UIDocViewMode(mode ? mode : PrefNumber(kPrefDefaultOverviewType)));
    }

    void ReadOpenAction() {
        const PDAction action = PDDocGetOpenAction(doc_->pdDoc);
        if (!PDActionIsValid(action)) return;
        (PDActionGetSubtype(action) == atom::GoTo ? destination_ : otherAction_) = action;
    }

    void GoToFirstView() {
        if (view_) return UIDocUseViewDef(doc_, view_);
        if (!doc_->pageView) return;
        const int16_t layout = PDDocGetLayoutMode(doc_->pdDoc);
        UIPageViewSetLayoutMode(doc_->pageView,
                                UILayoutMode(layout ? layout : PrefNumber(kPrefPageViewLayoutMode)));
        if (destination_) UIDocPerformAction(doc_, *destination_);
    }

    void EnsurePage() {
        if (!doc_->pageView || UIPageViewGetPage(doc_->pageView)) return;
        const DocWatch watch(doc_);
        const RTErrorCode error = RTTry([&] { UIPageViewGoTo(doc_->pageView, 0); });
        // If a key has ended the wait for a slow server, the first page is loaded at idle time. Otherwise the
        // window would stay empty.
        if (error == kErrorTransferAborted && watch) return UIPageViewGoToFirstAtIdle(doc_->pageView);
        if (error) Raise(error);
    }

    // Hides a window that will be moved or resized, until that is done.
    void PrepareWindow() {
        if (!window_ || !internal_) return;
        const UIDocViewerPrefs wishes = ViewerPrefs(doc_);
        center_ = wishes.centerWindow && applyParams_;
        fit_ = wishes.fitWindow && !UsesFrame() && doc_->pageView && UIPageViewGetPage(doc_->pageView);
        if (!center_ && !fit_) return;
        UIAppEndFullScreen();
        UIWindowMaximize(window_, true);
        doc_->showAfterOpen = UIWindowIsVisible(window_);
        if (doc_->showAfterOpen) UIWindowHide(window_);
    }

    void ShowBars() {
        if (!internal_) return;
        doc_->barsAreDue = UIAppDoingFullScreen();
        if (!doc_->barsAreDue) ShowBarsAsWished(doc_);
    }

    void FitWindow() {
        if (fit_) FitWindowToPage(doc_);
    }

    void ShowWindow() {
        if (center_) UIWindowCenter(window_);
        if (window_ && applyParams_ && params_.useVisible)
            (params_.visible ? UIWindowShow : UIWindowHide)(window_);
        else if (doc_->showAfterOpen)
            UIWindowShow(window_);
        UIDocClearStatusPanel(doc_, 0);
    }

    void PerformOpenAction() {
        if (!applyParams_ || !otherAction_) return;
        const DocWatch watch(doc_);
        doc_->performingOpenAction = true;
        const AtExit done([&] {
            if (watch) doc_->performingOpenAction = false;
        });
        RTIgnoreErrors([&] { UIDocPerformAction(doc_, *otherAction_); });
    }

    UIDoc* doc_;
    const UIDocOpenParams params_;
    UIDocViewDef* view_;
    const bool applyParams_;
    UIWindow* window_;
    const bool internal_;
    // The open action of the file, which is stored in `destination_` if its type is GoTo, and otherwise in
    // `otherAction_`.
    std::optional<PDAction> destination_, otherAction_;
    bool center_ = false, fit_ = false;
};

} // namespace

// Shows or hides the menu bar and the toolbar, as the viewer preferences of the document say. But a toolbar
// that the user has turned off stays hidden.
void ShowBarsAsWished(UIDoc* doc) {
    const UIDocViewerPrefs wishes = ViewerPrefs(doc);
    (wishes.hideMenubar ? UIMenubarHide : UIMenubarShow)(UIAppGetMenubar());
    const bool hasToolbar = PrefFlag(kPrefShowToolbar) && !wishes.hideToolbar;
    (hasToolbar ? UIToolBarShow : UIToolBarHide)(UIAppGetToolBar());
}

// Resizes the window so that the whole page fits into it, if the screen is large enough. The space for the
// bars depends on the window's size, so they are measured after a first, approximate resize.
void FitWindowToPage(UIDoc* doc) {
    UIPageView* pageView = doc->pageView;
    UIWindow* window = UIDocGetUIWindow(doc);
    FixedRect cropBox;
    PDPageGetCropBox(UIPageViewGetPage(pageView), &cropBox);
    UIRect page;
    UIPageRectToDevice(pageView, &cropBox, &page);
    const int32_t width = page.right - page.left, height = page.bottom - page.top;
    Resize(window, width, height);

    UIRect frame; // the whole window, with title bar and borders
    UIWindowGetFrame(window, &frame);
    const int32_t margins = 2 * UIPageViewGetPageMargin(pageView);
    Resize(window, width + margins + frame.right - frame.left - UIPageViewGetWidth(pageView),
           height + margins + frame.bottom - frame.top - UIPageViewGetHeight(pageView));
}

void UIDocFinishOpen(UIDoc* doc, UIDocViewDef* view, bool applyParams) {
    const ScopedCount nesting(UIDocOpenNestingDepth);
    const ByDocument cause;
    const DocWatch watch(doc);
    const RTErrorCode error = InitialView(doc, view, applyParams).Apply();
    RTIgnoreErrors([&] {
        UIDocAlertError(watch.Get(), kAlertContextFirstView, error);
        if (watch && PDDocGetFlags(doc->pdDoc) & kDocNewerMajor) UIDocAlertNoteCode(doc, kTextNewerVersion);
    });
    if (watch) doc->opening = false;
}

} // namespace viewer
