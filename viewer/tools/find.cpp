// Goes through the pages of a document during a search. The document model finds the matches on each page.
#include "viewer/tools/find.h"

#include "docmodel/navigation/annotations.h"
#include "docmodel/text/text_find.h"
#include "support/atom.h"
#include "support/files/read_mode.h"
#include "viewer/base/alerts.h"
#include "viewer/base/calls.h"
#include "viewer/base/scopes.h"
#include "viewer/doc/doc.h"
#include "viewer/page/page_view.h"

#include <optional>

using namespace viewer;

// The state of a search. It is destroyed when its document is closed, which can happen while the search waits
// for the user.
struct UIFind : Holdable {
    UIDoc* doc = nullptr;
    PDFindPtr onPage;
    int32_t startPage = 0;
    bool hasFound = false; // since the last reset
    bool isCanceled = false;

    bool IsStopped() const { return isCanceled || destroyed; }
};

namespace {

// Goes through all pages once, beginning at any of them, and reports each step to the monitor.
class PageWalk {
public:
    PageWalk(PDDoc* doc, int32_t start, bool backward, const UIFindMonitor* monitor, RTWord monitorData)
        : count_(PDDocGetNumPages(doc)), start_(start), page_(start), backward_(backward),
          monitor_(monitor ? *monitor : UIFindMonitor{}), data_(monitorData) {}

    int32_t Page() const { return page_; }
    bool WasDeclined() const { return wasDeclined_; }

    // Goes to the next page. Returns false if the search began there, or if the user does not want to
    // continue at the other end of the document.
    bool Advance() {
        const int32_t neighbor = backward_ ? page_ - 1 : page_ + 1;
        page_ = (neighbor + count_) % count_;
        if (page_ == start_) return false;
        wasDeclined_ = page_ != neighbor && monitor_.askWrap && !monitor_.askWrap(backward_, data_);
        return !wasDeclined_;
    }

    void Report(int32_t page) const {
        if (monitor_.reportPage) monitor_.reportPage(page, data_);
    }
    void FoundHere() const {
        if (monitor_.foundAtPage) monitor_.foundAtPage(page_, data_);
    }
    bool TellsEnd() const { return monitor_.searchEnded != nullptr; }
    void End(bool nothingFound) const {
        if (monitor_.searchEnded) monitor_.searchEnded(nothingFound, data_);
    }

private:
    int32_t count_, start_, page_;
    bool backward_, wasDeclined_ = false;
    UIFindMonitor monitor_;
    RTWord data_;
};

PDDocPtr KeepOpen(PDDoc* doc) {
    PDDocAcquire(doc);
    return PDDocPtr(doc);
}

} // namespace

// --- Text ------------------------------------------------------------------------

UIFind* UIFindCreate(UIDoc* doc) {
    auto find = std::make_unique<UIFind>();
    find->doc = doc;
    find->onPage.reset(PDFindCreate(UIDocGetPDDoc(doc)));
    return find.release();
}

void UIFindDestroy(UIFind* find) {
    if (!find) return;
    const Hold lastHolderFrees(find);
    find->destroyed = true;
}

void UIFindReset(UIFind* find, int32_t page) {
    PDFindSetPage(find->onPage.get(), page);
    find->startPage = page;
    find->hasFound = find->isCanceled = false;
}

RTBool UIFindWasSuccessful(UIFind* find) { return find->hasFound; }
int32_t UIFindGetPageNum(UIFind* find) { return PDFindGetPage(find->onPage.get()); }

RTBool UIFindCancelProc(RTWord data) {
    const auto* context = FromWord<const UIFindCancelContext*>(data);
    if (context->cancel && context->cancel(context->cancelData) == 1) context->find->isCanceled = true;
    return context->find->IsStopped();
}

// Returns the page on which the search begins. Normally, this page has been set already. But if UIFindReset
// was called with a page that does not exist, the page is set here. It is the last page if the number was
// `count` (the number of pages), and otherwise the first page.
static int32_t PageToStartOn(UIFind* find, int32_t count) {
    if (UIFindGetPageNum(find) < 0)
        PDFindSetPage(find->onPage.get(), find->startPage == count ? count - 1 : 0);
    return UIFindGetPageNum(find);
}

PDTextSelect* UIFindText(UIFind* find, const char* text, uint32_t flags, const UIFindMonitor* monitor,
                         RTWord monitorData, RTWord reserved1, RTWord reserved2, UIFindCancelTest cancel,
                         RTWord cancelData) {
    PDFind* onPage = find->onPage.get();
    const PDDocPtr doc = KeepOpen(PDFindGetDoc(onPage));
    const Hold hold(find);
    const int32_t count = PDDocGetNumPages(doc.get());
    const int32_t start = PageToStartOn(find, count);
    if (start < 0) return nullptr;
    PDDocReadAheadPages(doc.get(), start, count - start);

    const UIFindCancelContext context = {find, cancel, cancelData};
    const auto contextData = ToWord(&context);
    find->isCanceled = false;
    const RTWaitLimit untilCanceled(UIFindCancelProc, contextData);
    PageWalk walk(doc.get(), start, flags & PDFindReverse, monitor, monitorData);
    while (true) {
        PDTextSelectPtr hit;
        const RTErrorCode error = RTTry([&] {
            hit.reset(PDFindText(onPage, text, flags, reserved1, reserved2, UIFindCancelProc, contextData));
        });
        if (error && !find->IsStopped()) Raise(error);
        if (hit && !find->destroyed) {
            find->hasFound = true;
            return hit.release();
        }
        // Ask here, too, whether the search is canceled, because PDFindText does not ask on a page without
        // words.
        if (find->IsStopped() || UIFindCancelProc(contextData) || !walk.Advance() || find->destroyed) break;
        walk.Report(walk.Page());
        PDFindSetPage(onPage, walk.Page());
    }
    if (find->destroyed) return nullptr;

    // Unless UIFindReset is called first, the next search begins on the page on which this search has ended.
    // PDFindSetPage makes it look at this whole page again.
    //
    // If the user has declined to continue at the other end of the document, PDFindSetPage is not called. The
    // next search then finds nothing more on this page, and asks the user the same question again.
    if (!walk.WasDeclined()) PDFindSetPage(onPage, UIFindGetPageNum(find));
    if (!find->isCanceled) {
        walk.Report(start);
        if (!walk.WasDeclined()) walk.End(!find->hasFound);
    } else if (UIPageView* pageView = UIDocGetPageView(find->doc)) {
        walk.Report(UIPageViewGetPageNum(pageView));
    }
    return nullptr;
}

// --- Notes -----------------------------------------------------------------------

namespace {

// The position of a note, for sorting from top to bottom and from left to right.
using NotePlace = std::pair<int64_t, Fixed>;
constexpr NotePlace kTopOfPage = {INT64_MIN, 0};

NotePlace PlaceOf(PDAnnot note) {
    FixedRect rect;
    return PDAnnotGetRect(note, &rect) ? NotePlace(-int64_t(rect.top), rect.left) : kTopOfPage;
}

// Returns the first note of the page, or the one that follows `current`. Notes at the same position are in
// the order of the page's list of annotations. If that list contains a note twice, only its first place
// counts.
std::optional<PDAnnot> UIFindNoteOnPage(PDDoc* doc, int32_t pageNum, const PDAnnot* current) {
    const PDPagePtr page(PDDocAcquirePage(doc, pageNum));
    NotePlace after = kTopOfPage;
    int32_t index = -1;
    if (current)
        RTIgnoreErrors([&] {
            after = PlaceOf(*current);
            index = PDPageGetAnnotIndex(page.get(), *current);
        });
    std::optional<PDAnnot> first;
    for (int32_t i = 0; i < PDPageGetNumAnnots(page.get()); i++) {
        const PDAnnot annot = PDPageGetAnnot(page.get(), i);
        if (!PDAnnotIsValid(annot) || PDAnnotGetSubtype(annot) != atom::Text) continue;
        if (PDAnnotGetFlags(annot) & kAnnotHidden) continue;
        const NotePlace place = PlaceOf(annot);
        if (place < after || (first && place >= PlaceOf(*first))) continue;
        if (place > after || (i > index && PDPageGetAnnotIndex(page.get(), annot) > index)) first = annot;
    }
    return first;
}

} // namespace

RTBool UIFindNextTextNote(PDDoc* doc, int32_t page, const PDAnnot* current, PDAnnot* next,
                          const UIFindMonitor* monitor, RTWord monitorData, UIFindCancelTest cancel,
                          RTWord cancelData) {
    const PDDocPtr held = KeepOpen(doc);
    std::optional<PDAnnot> found;
    auto search = [&](int32_t pageNum, const PDAnnot* after = nullptr) {
        return RTTry([&] {
            if ((found = UIFindNoteOnPage(doc, pageNum, after))) *next = *found;
        });
    };

    if (const RTErrorCode error = search(page, current)) UIAlertError(kAlertContextAnnotUse, error);
    if (found || page < 0 || page >= PDDocGetNumPages(doc)) return found.has_value();

    PageWalk walk(doc, page, false, monitor, monitorData);
    bool isCanceled = false;
    while (!isCanceled && walk.Advance()) {
        walk.Report(walk.Page());
        search(walk.Page());
        if (found) {
            walk.FoundHere();
            return true;
        }
        isCanceled = cancel && cancel(cancelData);
    }
    // If all other pages have been searched without a hit, search `page` again, this time from its top. This
    // can find the current note itself.
    if (!isCanceled && !walk.WasDeclined() && walk.TellsEnd()) {
        search(page);
        walk.End(!found);
    }
    walk.Report(page);
    return found.has_value();
}
