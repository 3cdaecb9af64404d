// The selection server for annotations. It also stores the page of the selected annotation in the page view.
#include "support/atom.h"
#include "support/memory.h"
#include "viewer/annots/annot_handler.h"
#include "viewer/app/app.h"
#include "viewer/doc/doc_record.h"
#include "viewer/doc/selection.h"
#include "viewer/page/annotations.h"
#include "viewer/page/internals.h"

using namespace viewer;

namespace {

PDAnnot AnnotOf(RTWord data) { return *FromWord<const PDAnnot*>(data); }
UIAnnotHandler* HandlerOf(PDAnnot annot) { return UIAppGetAnnotHandlerByName(PDAnnotGetSubtype(annot)); }

// Returns the page that the annotation is on, or -1. The visible pages are searched first.
int32_t FindPageOf(UIPageView* pageView, PDAnnot annot) {
    const int32_t count = PageCount(pageView),
                  first = std::max(UIPageViewGetFirstVisiblePageNum(pageView), 0);
    for (int32_t i = 0; i < count; i++) {
        if (IsOnPage(pageView, annot, (first + i) % count)) return (first + i) % count;
    }
    return -1;
}

template <class Notify> RTErrorCode TellHandler(UIPageView* pageView, PDAnnot annot, Notify notify) {
    ForgetAnnotEntries(pageView);
    return RTTry([&] {
        const PageSwitch onItsPage(pageView, pageView->annots.selectedPage);
        if (UIAnnotHandler* handler = HandlerOf(annot)) notify(handler, annot, pageView);
    });
}

RTAtom AnnotGetType() { return atom::Annotation; }

void AnnotGettingSelection(UIDoc* doc, RTWord data, RTBool) {
    UIPageView* pageView = UIDocGetPageView(doc);
    if (!pageView) return;
    const Attachment attached(pageView); // the handler can perform an action that closes the document
    RTErrorCode error = RTTry([&] { pageView->annots.selectedPage = FindPageOf(pageView, AnnotOf(data)); });
    if (!error) error = TellHandler(pageView, AnnotOf(data), UIAnnotHandlerNotifyAnnotAddedToSelection);
    ForgetAnnotEntries(pageView);
    UIDocAlertError(attached ? doc : nullptr, kAlertContextAnnot, error);
}

void AnnotLosingSelection(UIDoc* doc, RTWord data, RTBool) {
    const AtExit release([=] { RTfree(FromWord<void*>(data)); });
    UIPageView* pageView = UIDocGetPageView(doc);
    if (!pageView) return;
    const Attachment attached(pageView);
    const RTErrorCode error =
        TellHandler(pageView, AnnotOf(data), UIAnnotHandlerNotifyAnnotRemovedFromSelection);
    pageView->annots.selectedPage = -1;
    ForgetAnnotEntries(pageView);
    UIDocAlertError(attached ? doc : nullptr, kAlertContextAnnot, error);
}

void AnnotShowSelection(UIDoc* doc, RTWord data) {
    UIPageView* pageView = UIDocGetPageView(doc);
    if (!pageView || pageView->annots.selectedPage == -1) return;
    const PDAnnot annot = AnnotOf(data);
    const PageViewOperation operation(pageView);
    UIPageViewGoTo(pageView, pageView->annots.selectedPage);
    UIPageViewScrollToAnnot(pageView, annot);
}

RTBool AnnotDoKeyDown(UIDoc* doc, RTWord data, uint16_t key, int16_t modifiers) {
    RTBool isHandled = false;
    const DocWatch watch(doc);
    const RTErrorCode error = RTTry([&] {
        UIAnnotHandler* handler = HandlerOf(AnnotOf(data));
        isHandled = handler && RT_HAS(handler, DoKeyDown) &&
                    handler->DoKeyDown(handler, AnnotOf(data), key, modifiers);
    });
    UIDocAlertError(watch.Get(), kAlertContextAnnot, error);
    return isHandled;
}

const UIDocSelectionServer annotSelectionServer = {
    .getType = AnnotGetType,
    .gainSelection = AnnotGettingSelection,
    .loseSelection = AnnotLosingSelection,
    .showSelection = AnnotShowSelection,
    .keyDown = AnnotDoKeyDown,
};

} // namespace

void viewer::RegisterAnnotSelectionServer() { UIDocRegisterSelectionServer(&annotSelectionServer); }

const PDAnnot* viewer::SelectedAnnot(UIDoc* doc) {
    return FromWord<const PDAnnot*>(UIDocGetSelectionByType(doc, atom::Annotation));
}

bool viewer::IsOnPage(UIPageView* pageView, PDAnnot annot, int32_t pageNum) {
    const PDPagePtr page(PDDocAcquirePage(UIPageViewGetDoc(pageView), pageNum));
    return PDPageGetAnnotIndex(page.get(), annot) >= 0;
}
