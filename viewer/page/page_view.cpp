// The life of a page view: its class, its record, the document that is attached to it, and its server.
#include "support/files/read_mode.h"
#include "viewer/annots/articles.h"
#include "viewer/base/alerts.h"
#include "viewer/base/app_server.h"
#include "viewer/base/preferences.h"
#include "viewer/doc/selection.h"
#include "viewer/page/annotations.h"
#include "viewer/page/controls/controls.h"
#include "viewer/page/drawing/draw_view.h"
#include "viewer/page/embedded_page.h"
#include "viewer/page/internals.h"
#include "viewer/page/page_view_server.h"
#include "viewer/tools/text_selection.h"

#include <algorithm>

using namespace viewer;

namespace {

constexpr int32_t kDrawingPriority = 2; // pages are drawn before the side pane
constexpr int32_t kFirstOrigin = -5;

// Copied into a page view when it is created, so a server registered later does not reach the page
// views that already exist.
const UIPageViewServer* registeredServer = nullptr;
std::vector<const UIPageView*> allPageViews;

// Clears the page view's pointer to a child that is being destroyed.
void ForgetChild(UIView* view, UIView* child) {
    UIPageView* pageView = PageViewOf(view);
    if (pageView && child == pageView->pageTip) pageView->pageTip = nullptr;
    if (pageView && child == pageView->annots.activeNote) pageView->annots.activeNote = nullptr;
}

const UIViewHandler pageViewClass = {
    .name = "UIPageView",
    .CreateHandlerData = CreatePageViewData,
    .DestroyHandlerData = DestroyPageViewData,
    .SetValue = SetPageViewValue,
    .DoDraw = UIPageViewDraw,
    .DoClick = PageViewDoClick,
    .DoAdjustCursor = PageViewDoAdjustCursor,
    .DoSize = PageViewDoSize,
    .ChildRemoved = ForgetChild,
    .DoRightClick = PageViewDoRightClick,
    .DoLeave = PageViewDoLeave,
};

// Must run before Reset, which replaces `pageView->doc`. The idle work is cancelled here because
// it was requested for the old document.
void Detach(UIPageView* pageView) {
    UIDoc* doc = pageView->doc;
    // If the document was closed while a listener was running, it is freed later than its page view. Its
    // selection could still use the page view then, so it is cleared here.
    if (SelectedAnnot(doc) || UIDocIsDead(doc)) RTIgnoreErrors([&] { UIDocClearSelection(doc, true); });
    LeaveHoveredAnnot(pageView);
    CancelGoToAtIdle(pageView);
    CancelExtrasAtIdle(pageView);
    ReleasePageDrawing(pageView->view);
    UIPageViewInvalidatePageNum(pageView);
    // The document may have been given to another page view in the meantime, and that link must
    // stay.
    if (UIDocGetPageView(doc) == pageView) UIDocSetPageView(doc, nullptr);
}

void Reset(UIPageView* pageView, UIDoc* doc) {
    // The member is cleared before the note is destroyed, so it never points to a view that is
    // going away.
    UIViewDestroy(std::exchange(pageView->annots.activeNote, nullptr));
    // A PageSwitch remembers this count in `attachments_`. A different count shows that the
    // document was detached or replaced during its scope, even if the same document was attached
    // again.
    pageView->attachments++;
    // Resets only the PageViewState part. `view` is outside it: Create sets it before the first
    // call, and it is still used below.
    static_cast<PageViewState&>(*pageView) = {};
    pageView->doc = doc;
    pageView->zoomType = UIZoomType(PrefNumber(kPrefDefaultZoomType));
    pageView->zoom = PrefNumber(kPrefDefaultZoomScale);
    pageView->layout.fullScrolling = PrefFlag(kPrefFullScrolling);
    UIViewSetOrigin(pageView->view, kFirstOrigin, kFirstOrigin, true);
}

RTWord Create(UIView* view, UIDoc* doc, bool embedded) {
    auto* pageView = new UIPageView;
    allPageViews.push_back(pageView);
    // From here on, `pageView` is deleted together with `view`, even if an error occurs.
    UIViewSetHandlerData(view, ToWord(pageView));
    pageView->view = view;
    pageView->server = registeredServer;
    pageView->embedded = embedded;
    UIViewEnableDragAndDrop(view, true);
    UIViewEnableIdleDraw(view, true);
    UIViewSetPriority(view, kDrawingPriority);
    CreateControls(pageView, doc);
    UIPageViewSetDoc(pageView, doc);
    ListenForPageChanges(pageView, true);
    ListenForAnnotChanges(pageView, true);
    return ToWord(pageView);
}

} // namespace

void UIPageViewRegisterClass() {
    UIViewRegisterHandler(&pageViewClass);
    UIViewRegisterHandler(&splitterHandleClass);
    // The procedures draw in the order of registration, so the icon is drawn after the
    // annotations. Without the unregistering, a repeated start would make each of them draw twice.
    for (UIPageViewDrawProc procedure : {PageViewDrawAnnots, DrawIconCallback}) {
        UIPageViewUnregisterForDrawing(procedure); // registered by an earlier start
        UIPageViewRegisterForDrawing(procedure, 0);
    }
    RegisterAnnotSelectionServer();
    RegisterTextSelectionServer();
}

RTWord viewer::CreatePageViewData(UIView* view, RTWord doc) {
    return Create(view, FromWord<UIDoc*>(doc), false);
}

RTWord viewer::CreateEmbeddedPageViewData(UIView* view, RTWord doc) {
    return Create(view, FromWord<UIDoc*>(doc), true);
}

void viewer::DestroyPageViewData(UIView* view) { UIPageViewDestroy(PageViewOf(view)); }

void viewer::SetPageViewValue(UIView* view, int32_t tag, RTWord value) {
    UIPageView* pageView = PageViewOf(view);
    if (pageView && tag == kPageViewDocValue) UIPageViewSetDoc(pageView, FromWord<UIDoc*>(value));
}

void UIPageViewDestroy(UIPageView* pageView) {
    // A page view can be destroyed directly or through its view, so a second call must do nothing.
    if (!pageView || pageView->destroyed) return;
    // Keeps `pageView` valid up to the last line, whatever the calls in between set off.
    const Hold hold(pageView);
    // The document is detached first, because Detach and Reset still need `pageView->view`.
    UIPageViewSetDoc(pageView, nullptr);
    ListenForPageChanges(pageView, false);
    ListenForAnnotChanges(pageView, false);
    DestroyControls(pageView);
    // With the handler data at 0, destroying the view later finds no page view, and
    // DestroyPageViewData has nothing left to do.
    UIViewSetHandlerData(std::exchange(pageView->view, nullptr), 0);
    std::erase(allPageViews, pageView);
    pageView->destroyed = true;
}

bool viewer::PageViewExists(const UIPageView* pageView) {
    // Compares addresses only and does not read `*pageView`, so the pointer may be one whose page
    // view is already deleted.
    return std::ranges::count(allPageViews, pageView) > 0;
}

// Also used with a null `doc`, which leaves the page view empty. The document learns of its page
// view last, when the state is reset and the controls are attached. An error is shown instead of
// raised, so Create and UIPageViewDestroy go on with their remaining steps.
void UIPageViewSetDoc(UIPageView* pageView, UIDoc* doc) {
    const RTErrorCode error = RTTry([&] {
        if (pageView->doc) Detach(pageView);
        Reset(pageView, doc);
        AttachControls(pageView);
        if (doc) UIDocSetPageView(doc, pageView);
    });
    UIDocAlertError(doc, kAlertContextPlain, error);
}

UIView* UIPageViewGetUIView(UIPageView* pageView) { return pageView->view; }
UIDoc* UIPageViewGetUIDoc(UIPageView* pageView) { return pageView->doc; }
PDDoc* UIPageViewGetDoc(UIPageView* pageView) { return UIDocGetPDDoc(pageView->doc); }

RTBool UIDocIsEmbedded(UIDoc* doc) { return doc && IsOfType(UIDocGetMainView(doc), "UIEmbeddedView"); }

int32_t viewer::PageCount(UIPageView* pageView) {
    PDDoc* doc = UIPageViewGetDoc(pageView);
    return doc ? PDDocGetNumPages(doc) : 0;
}

bool viewer::IsSlowFile(PDDoc* doc) {
    RTFile* file = PDDocGetFile(doc);
    return file && (RTFileGetFlags(file) & kFileIsSlow);
}

bool viewer::PageHasArrived(PDDoc* doc, int32_t pageNum) {
    RTFile* file = PDDocGetFile(doc);
    // Without either flag there is nothing to wait for, so the page need not be acquired to find
    // out.
    if (!file || !(RTFileGetFlags(file) & (kFileIsSlow | kFileIsRemote))) return true;
    const RTNeverWait neverWait(file);
    // Acquiring the page is only a test, and PDPagePtr releases it at once. Any error other than
    // kErrorNotThereYet counts as arrived, since waiting longer would not help.
    return RTTry([=] { const PDPagePtr page(PDDocAcquirePage(doc, pageNum)); }) != kErrorNotThereYet;
}

void viewer::ReportPageError(UIPageView* pageView, RTErrorCode error) {
    // An aborted transfer is passed on to the caller, which has to stop. Other errors end here,
    // shown to the user unless their severity is silent.
    if (error == kErrorTransferAborted) Raise(error);
    if (RTErrorSeverity(error) != kSeveritySilent) UIDocAlertError(pageView->doc, kAlertContextPlain, error);
}

void UIPageViewRegisterServer(const UIPageViewServer* server) { registeredServer = server; }

RTWord UIPageViewGetMachinePort(UIPageView* pageView) {
    // The port is shared and counted. Two calls in a row ask the server once and leave the count
    // at 2. A port of 0 means that there is none yet, so the next call asks again.
    if (!pageView->drawing.machinePort)
        pageView->drawing.machinePort =
            CallSlot(pageView->server, &UIPageViewServer::getMachinePort, pageView);
    pageView->drawing.machinePortUses++;
    return pageView->drawing.machinePort;
}

void UIPageViewFreeMachinePort(UIPageView* pageView, RTWord) {
    // With a count of 2, the first call lowers it to 1 and returns, and the second reaches 0 and
    // frees the port. The test for 0 comes first so that a surplus call does not lower the count
    // further.
    if (pageView->drawing.machinePortUses == 0 || --pageView->drawing.machinePortUses > 0) return;
    if (const RTWord port = std::exchange(pageView->drawing.machinePort, 0))
        CallSlot(pageView->server, &UIPageViewServer::freeMachinePort, pageView, port);
}

UIPageViewCancelProc UIPageViewGetDrawCancelProc(UIPageView* pageView, RTWord* clientData) {
    // The server may leave this slot empty, and the application's procedure is used then.
    if (!HasSlot(pageView->server, &UIPageViewServer::getDrawCancelProc))
        return UIAppGetCancelProc(clientData);
    return pageView->server->getDrawCancelProc(pageView, clientData);
}
