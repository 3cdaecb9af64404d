// Updates a page view when annotations change: draws them again, and adapts the pop-up of the selected note.
#include "content/words/word_finder.h"
#include "docmodel/drawing/page_contents.h"
#include "docmodel/text/text_select.h"
#include "support/atom.h"
#include "viewer/annots/notes.h"
#include "viewer/doc/selection.h"
#include "viewer/page/annotations.h"
#include "viewer/page/internals.h"

using namespace viewer;

namespace {

constexpr int32_t kAnyPage = -1;

// Whether the selected text may contain words of annotations. Such a selection must be cleared when an
// annotation changes, because the numbers of these words can change, too.
bool HasWordsOfAnnots(PDTextSelect* selection) {
    for (; selection; selection = PDTextSelectGetNext(selection)) {
        FixedRect text, rect;
        PDTextSelectGetBoundingRect(selection, &text);
        const PDPagePtr page(PDDocAcquirePage(PDTextSelectGetDoc(selection), PDTextSelectGetPage(selection)));
        for (int32_t i = 0; i < PDPageGetNumAnnots(page.get()); i++) {
            const PDAnnot annot = PDPageGetAnnot(page.get(), i);
            if (PDAnnotHasAppearances(annot) && PDAnnotGetRect(annot, &rect) &&
                FixedRectOverlap(&rect, &text))
                return true;
        }
    }
    return false;
}

// Returns the page view in `clientData`, or null if `object` does not belong to the document of that page
// view. Discards everything that is out of date after a change of an annotation: the list of annotations, the
// words of the document, and selected text that may contain words of annotations.
UIPageView* Affected(LumObj object, RTWord clientData) {
    UIPageView* pageView = PageViewOf(clientData);
    if (!pageView->doc || LumObjGetDoc(object) != PDDocGetLumDoc(UIPageViewGetDoc(pageView))) return nullptr;
    ForgetAnnotEntries(pageView);
    PDTextSelect* selection = UIPageViewGetTextSelection(pageView);
    if (GuardedOr(true, [=] { return HasWordsOfAnnots(selection); }))
        UIDocClearSelection(pageView->doc, true);
    PDDoc* doc = UIPageViewGetDoc(pageView);
    PDDocVerifyWordFinder(doc, kChangeAddContents, 0, PDDocGetNumPages(doc) - 1, 0);
    return pageView;
}

// Whether the page view must redraw changed annotations. During an operation (UIPageViewBeginOperation), the
// code that has changed them redraws them itself.
bool MustRedraw(const UIPageView* pageView) { return HasPage(pageView) && pageView->operations.depth == 0; }

bool IsPopupShown(UIPageView* pageView) {
    return pageView->annots.activeNote && UIViewIsVisible(pageView->annots.activeNote);
}

int32_t VisiblePageOf(UIPageView* pageView, PDAnnot annot) {
    if (UIDocIsAnnotSelected(pageView->doc, annot)) return pageView->annots.selectedPage;
    const int32_t last = UIPageViewGetLastVisiblePageNum(pageView);
    for (int32_t pageNum = UIPageViewGetFirstVisiblePageNum(pageView); pageNum <= last; pageNum++) {
        if (IsOnPage(pageView, annot, pageNum)) return pageNum;
    }
    return -1;
}

void Redraw(UIPageView* pageView, PDAnnot annot, int32_t pageNum) {
    if (!MustRedraw(pageView)) return;
    if (pageNum == kAnyPage) pageNum = VisiblePageOf(pageView, annot);
    if (!UIPageViewPageNumIsVisible(pageView, pageNum)) return;
    const PageSwitch onItsPage(pageView, pageNum);
    UIRect rect;
    UIPageViewGetAnnotRect(pageView, annot, &rect);
    UIPageViewInvalidateRect(pageView, &rect);
}

// Updates the pop-up of the selected note after the entry `key` of the note has changed. Returns false if the
// note on the page still has to be redrawn.
bool FollowSelectedNote(UIPageView* pageView, PDAnnot note, RTAtom key) {
    const PageSwitch onItsPage(pageView, pageView->annots.selectedPage);
    const bool isShown = IsPopupShown(pageView);
    if (key == atom::Open) {
        if (PDTextAnnotIsOpen(note) && !isShown) UITextAnnotOpenPopup(pageView, note);
        if (!PDTextAnnotIsOpen(note) && isShown) UITextAnnotHidePopup(pageView);
        return true;
    }
    if (!isShown) return false;
    if (key == atom::Contents)
        UITextAnnotLoadContents(pageView, note);
    else if (key == atom::Rect)
        PlaceOpenNote(pageView);
    else
        UIViewInvalidateAllChildren(pageView->annots.activeNote);
    return true;
}

void PageViewNotifyAnnotChanged(PDAnnot annot, RTAtom key, RTErrorCode, RTWord clientData) {
    UIPageView* pageView = Affected(annot, clientData);
    if (!pageView) return;
    const bool isHiddenNow = key == atom::F && (PDAnnotGetFlags(annot) & kAnnotHidden);
    if (isHiddenNow && UIDocIsAnnotSelected(pageView->doc, annot)) UIDocClearSelection(pageView->doc, true);
    if (!MustRedraw(pageView)) return;
    const bool isSelectedNote =
        UIDocIsAnnotSelected(pageView->doc, annot) && PDAnnotGetSubtype(annot) == atom::Text;
    if (!isSelectedNote || !FollowSelectedNote(pageView, annot, key)) Redraw(pageView, annot, kAnyPage);
}

void PageViewNotifyAnnotWillChange(PDAnnot annot, RTAtom, RTWord clientData) {
    if (UIPageView* pageView = Affected(annot, clientData)) Redraw(pageView, annot, kAnyPage);
}

void PageViewNotifyAnnotAdded(PDPage* page, PDAnnot annot, RTErrorCode, RTWord clientData) {
    if (UIPageView* pageView = Affected(PDPageGetLumObj(page), clientData))
        Redraw(pageView, annot, PDPageGetNumber(page));
}

void PageViewNotifyWillRemoveAnnot(PDPage* page, int32_t index, RTWord clientData) {
    UIPageView* pageView = Affected(PDPageGetLumObj(page), clientData);
    if (!pageView) return;
    const PDAnnot annot = PDPageGetAnnot(page, index);
    LeaveHoveredAnnot(annot);
    Redraw(pageView, annot, PDPageGetNumber(page));
}

void PageViewNotifyAnnotRemoved(PDPage* page, int32_t, RTErrorCode, RTWord clientData) {
    Affected(PDPageGetLumObj(page), clientData);
}

} // namespace

void viewer::PlaceOpenNote(UIPageView* pageView) {
    const PDAnnot* selected = SelectedAnnot(pageView->doc);
    if (!selected || !IsPopupShown(pageView) || PDAnnotGetSubtype(*selected) != atom::Text) return;
    const PageSwitch onItsPage(pageView, pageView->annots.selectedPage);
    UIRect rect;
    UIPageViewGetAnnotRect(pageView, *selected, &rect);
    UIPageViewPlaceNotePopup(pageView, &rect);
}

void viewer::ListenForAnnotChanges(UIPageView* pageView, bool listen) {
    Listen<kPDAnnotDidChange>(pageView, listen, PageViewNotifyAnnotChanged);
    Listen<kPDAnnotWillChange>(pageView, listen, PageViewNotifyAnnotWillChange);
    Listen<kPDPageDidAddAnnot>(pageView, listen, PageViewNotifyAnnotAdded);
    Listen<kPDPageWillRemoveAnnot>(pageView, listen, PageViewNotifyWillRemoveAnnot);
    Listen<kPDPageDidRemoveAnnot>(pageView, listen, PageViewNotifyAnnotRemoved);
}
