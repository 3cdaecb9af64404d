// The selection server for text: showing a selection, selecting everything, and copying.
#include "viewer/tools/text_selection.h"
#include "viewer/base/guards.h"

#include "docmodel/navigation/articles.h"
#include "objects/progress.h"
#include "support/atom.h"
#include "support/containers/record_list.h"
#include "viewer/annots/articles.h"
#include "viewer/base/alerts.h"
#include "viewer/base/app_server.h"
#include "viewer/base/calls.h"
#include "viewer/base/geometry.h"
#include "viewer/base/system.h"
#include "viewer/doc/doc.h"
#include "viewer/doc/info/doc_info.h"
#include "viewer/doc/selection.h"
#include "viewer/page/page_view.h"
#include "viewer/tools/built_in_tools.h"
#include "viewer/tools/selection_parts.h"

#include <algorithm>

using namespace viewer;

// Implements the document's "Text" selection as a table of callbacks over PDTextSelect objects.
// Selecting builds one part per page or article bead, chains the parts and hands the result to the
// document, which owns it from then on. Highlights are drawn by inverting pixels, so showing and
// erasing run through the same drawing routine, one page at a time, and the calls must stay
// paired. Copying looks up a registered copy server by format and lets it pass the text to the
// caller's output function.
static constexpr RTErrorCode kErrorNoCopyServers = 0x40000001;
static constexpr RTErrorCode kErrorNoText = 0x40060004;
static constexpr uint32_t kSelectionIsShown = 1; // a flag of a selection
// Shorter jobs get a null monitor. An article of 4 beads runs without progress and one of 5 shows
// it; for visible pages the count is last - first, so it takes 6 pages.
static constexpr int32_t kFewestStepsWithProgress = 5;

// --- Making selections -------------------------------------------------------------

static PDTextSelect* SelectSortedWords(PDPage* page, WordRange words) {
    PDTextSelectRange range = {words.start, words.end, 0, 0};
    // The whole-page range goes to PDTextSelectCreateRanges as it is; other ranges are converted
    // first and may become several records.
    if (words == kWholePage) return PDTextSelectCreateRanges(page, &range, 1);
    const std::unique_ptr<RecLst, decltype(&RecLstDispose)> list(
        PDTextSelectRangeConvertSorted(page, &range, 1), RecLstDispose);
    return PDTextSelectCreateRanges(page, RecLstRecords<PDTextSelectRange>(list.get()).data(), list->count);
}

// Gives null for an empty range, and also when the page or its selection can't be made, because
// errors are swallowed here. Callers must be ready for null.
PDTextSelectPtr viewer::UITextSelectCreateForPage(PDDoc* doc, int32_t page, WordRange range) {
    PDTextSelectPtr selection;
    if (range.IsEmpty()) return selection;
    RTIgnoreErrors(
        [&] { selection.reset(SelectSortedWords(PDPagePtr(PDDocAcquirePage(doc, page)).get(), range)); });
    return selection;
}

// Takes over `part` in any case. The first part becomes the selection without a test of its page;
// a later one is appended if its page number is not negative, and otherwise it is destroyed on
// return.
void viewer::Chain(PDTextSelectPtr& selection, PDTextSelectPtr part) {
    if (!selection)
        selection = std::move(part);
    else if (PDTextSelectGetPage(part.get()) >= 0)
        PDTextSelectExtend(selection.get(), part.release());
}

void viewer::SetTextSelection(UIDoc* doc, PDTextSelectPtr selection, bool highlight) {
    if (!selection) return;
    // UIDocSetSelection can still raise an error after it has made the document the owner of the selection.
    // So `selection` must not own the data during the call, or else the data would be deleted twice. If
    // UIDocSetSelection returns false, the document has not become the owner.
    PDTextSelect* given = selection.release();
    if (!UIDocSetSelection(doc, atom::Text, ToWord(given), highlight)) PDTextSelectDestroy(given);
}

static PDTextSelectPtr SelectWholePage(PDDoc* doc, int32_t page, UICancelProc cancel = nullptr,
                                       RTWord cancelData = 0) {
    // The words stay held until the function returns, so they are still there while the selection
    // is created. A page without words gives null instead of an empty selection.
    const PDHeldWords words(doc, page, cancel, cancelData);
    return words.Count() > 0 ? UITextSelectCreateForPage(doc, page, kWholePage) : nullptr;
}

PDTextSelect* PDDocGetThreadText(PDDoc* doc, PDThread thread, const RTProgressMonitor* monitor,
                                 RTWord monitorData, RTBool (*cancel)(RTWord), RTWord cancelData) {
    // Declared outside the lambda so that the parts found before an error survive it.
    PDTextSelectPtr selection;
    RTIgnoreErrors([&] {
        const int32_t count = PDThreadGetNumBeads(thread);
        const RTProgress progress(count < kFewestStepsWithProgress ? nullptr : monitor, monitorData, count);
        PDBead bead = PDThreadGetFirstBead(thread);
        // The beads of an article form a ring, in which the last one leads back to the first. The
        // count therefore ends the loop, not a null bead. Cancelling is checked before each bead.
        for (int32_t i = 0; i < count && !(cancel && cancel(cancelData)); i++, bead = PDBeadGetNext(bead)) {
            progress.Set(i);
            const PDPagePtr page(PDBeadAcquirePage(bead, doc));
            if (FixedRect rect; page && PDBeadGetRect(bead, &rect))
                Chain(selection,
                      PDTextSelectPtr(PDDocCreateTextSelect(doc, PDPageGetNumber(page.get()), &rect)));
        }
    });
    return selection.release();
}

// Selects the text of the article that is being read. If no article is being read, selects the text of the
// visible pages.
static void UITextSelectAll(UIDoc* doc, RTWord) {
    UIPageView* pageView = UIDocGetPageView(doc);
    if (!pageView) return;
    PDDoc* pdDoc = UIDocGetPDDoc(doc);
    RTWord monitorData = 0, cancelData = 0;
    const RTProgressMonitor* monitor = UIDocGetProgressMonitor(doc, &monitorData);
    const UICancelProc cancel = UIAppGetCancelProc(&cancelData);

    PDTextSelectPtr selection;
    // The article takes precedence over the pages in sight, so text outside its beads is left out
    // even if it is visible.
    if (const int32_t thread = UIPageViewGetThreadIndex(pageView); thread != kNoThread) {
        selection.reset(PDDocGetThreadText(pdDoc, PDDocGetThread(pdDoc, thread), monitor, monitorData, cancel,
                                           cancelData));
    } else {
        const int32_t first = UIPageViewGetFirstVisiblePageNum(pageView),
                      last = UIPageViewGetLastVisiblePageNum(pageView);
        const RTProgress progress(last - first < kFewestStepsWithProgress ? nullptr : monitor, monitorData,
                                  last - first);
        for (int32_t page = first; page <= last && !(cancel && cancel(cancelData)); page++) {
            progress.Set(page - first);
            // Errors are caught page by page, so a page that fails is skipped and the later ones
            // are still added. In PDDocGetThreadText, an error ends the whole loop.
            if (UIPageViewPageNumIsVisible(pageView, page))
                RTIgnoreErrors([&] { Chain(selection, SelectWholePage(pdDoc, page, cancel, cancelData)); });
        }
    }
    // The old selection goes first, even if nothing new was found. SetTextSelection ignores null,
    // so the document is then left without a selection.
    UIDocClearSelection(doc, true);
    SetTextSelection(doc, std::move(selection), true);
}

// --- The highlight -----------------------------------------------------------------

// Whether the highlight of `part` may overlap the area that can be drawn. This test is quicker than finding
// the words of the page. A highlight can extend beyond its last word by at most the height of the line.
static bool MayBeDrawable(UIPageView* pageView, PDTextSelect* part) {
    FixedRect box;
    // If the bounding box can't be found, the answer is yes: drawing needlessly only costs time,
    // while a wrong no would leave out a highlight.
    if (RTTry([&] { PDTextSelectGetBoundingRect(part, &box); })) return true;
    UIRect bounds;
    UIPageRectToEncDevice(pageView, &box, &bounds);
    // Adds the height of the whole box, which is at least that of its last line. A box that is 40
    // high and ends at 300 is tested as if it ended at 340.
    bounds.right = Narrow(bounds.right + Height(bounds));
    const UIRect drawable = DrawableRect(pageView);
    return !FixedRectEmpty(&box) && UIRectOverlap(&bounds, &drawable);
}

static void UIPageViewDrawPageTextSelect(UIPageView* pageView, PDTextSelect* selection, int32_t page,
                                         HighlightMode mode,
                                         const PDColorSpec& color = *UISysGetColor(kColorBlack)) {
    // The part is only borrowed from `selection`, so it is not destroyed here.
    PDTextSelect* part = PDTextSelectGetTextSelectForPage(selection, page);
    if (!part || !UIPageViewPageNumIsVisible(pageView, page)) return;
    // The switch must come before the test and the drawing, because both work in the coordinates
    // of the view's current page. The tests run from cheap to costly, and the words are needed
    // only after all of them have passed.
    const PageSwitch onThatPage(pageView, page);
    if (!MayBeDrawable(pageView, part)) return;
    const UIPageTextState text(pageView, color);
    text.UITextInvertRuns(text.UITextSelectGetPageRuns(part), mode);
}

void UIPageViewHighlightText(UIPageView* pageView, PDTextSelect* selection) {
    UIPageViewDrawPageTextSelect(pageView, selection, UIPageViewGetPageNum(pageView), HighlightMode::Invert,
                                 ViewColor(pageView));
}

// Uses the default black, whatever color the view has. To erase a highlight, it must have been
// drawn in black too, as the document's own selection is.
void viewer::InvertSelection(UIPageView* pageView, PDTextSelect* selection) {
    UIPageViewDrawPageTextSelect(pageView, selection, UIPageViewGetPageNum(pageView), HighlightMode::Invert);
}

void UIPageViewInvalidateText(UIPageView* pageView, PDTextSelect* selection) {
    UIPageViewDrawPageTextSelect(pageView, selection, UIPageViewGetPageNum(pageView),
                                 HighlightMode::Invalidate);
}

// An error while the words are read counts as a miss, as does a selection with no part on the
// current page.
RTBool UIPageViewPointInText(UIPageView* pageView, int16_t x, int16_t y, PDTextSelect* selection) {
    bool isInside = false;
    RTIgnoreErrors([&] {
        PDTextSelect* part = PDTextSelectGetTextSelectForPage(selection, UIPageViewGetPageNum(pageView));
        if (!part) return;
        const UIPageTextState text(pageView);
        isInside = text.UITextRangeHitTest(text.UITextSelectGetPageRuns(part), x, y);
    });
    return isInside;
}

// Shows the highlight of a new selection, or erases that of an old one. Both invert the same pixels.
static void UITextSelectionSetShown(UIDoc* doc, RTWord data, RTBool highlight) {
    auto* selection = FromWord<PDTextSelect*>(data);
    UIPageView* pageView = UIDocGetPageView(doc);
    // Without the flag, the highlight is not on the screen, so inverting would draw it instead of
    // erasing it.
    if (!highlight || !pageView || !(PDTextSelectGetFlags(selection) & kSelectionIsShown)) return;
    // A suspended view is not drawn into; its area is only marked for a later redraw.
    const HighlightMode mode = UIPageViewIsSuspended(pageView) ? HighlightMode::Invalidate
                                                               : HighlightMode::InvertOrInvalidateIfPending;
    const int32_t last = UIPageViewGetLastVisiblePageNum(pageView);
    for (int32_t page = UIPageViewGetFirstVisiblePageNum(pageView); page <= last; page++)
        UIPageViewDrawPageTextSelect(pageView, selection, page, mode);
}

static void Lose(UIDoc* doc, RTWord data, RTBool highlight) {
    // The document gives up its ownership here. The data is destroyed when the function returns,
    // after the highlight has been erased with its help.
    const PDTextSelectPtr selection(FromWord<PDTextSelect*>(data));
    UITextSelectionSetShown(doc, data, highlight);
}

// Redrawing a page wipes out its inverted pixels, so the highlight is put back, on the current
// page only.
static void PageWasDrawn(UIDoc* doc, RTWord data) {
    auto* selection = FromWord<PDTextSelect*>(data);
    UIPageView* pageView = UIDocGetPageView(doc);
    if (pageView && (PDTextSelectGetFlags(selection) & kSelectionIsShown))
        InvertSelection(pageView, selection);
}

static void Show(UIDoc* doc, RTWord) {
    if (UIPageView* pageView = UIDocGetPageView(doc)) UIPageViewShowTextSelection(pageView);
}

// --- Copying -----------------------------------------------------------------------

static const UITextCopyServer* copyServers;

void UITextRegisterCopyServers(const UITextCopyServer* servers) { copyServers = servers; }

void UIDocGetPageText(UIDoc* doc, int32_t page, PDTextSelect* selection, RTAtom format, UITextCopyProc output,
                      RTWord clientData) {
    // The order of the checks decides the result: without servers even a null document raises an
    // error, but with servers a null document returns quietly. Permission is checked before any
    // words are read.
    if (!copyServers) Raise(kErrorNoCopyServers);
    if (!doc) return;
    if (!output) Raise(kErrorBadParameter);
    if (!MayCopy(doc)) Raise(kErrorNotPermitted);
    PDDocAcquire(UIDocGetPDDoc(doc));
    const PDDocPtr open(UIDocGetPDDoc(doc)); // `output` may close the document

    // `wholePage` owns the selection made here and must live until the servers have returned,
    // since `selection` then points into it. A selection from the caller is never destroyed.
    const PDTextSelectPtr wholePage = selection ? nullptr : SelectWholePage(UIDocGetPDDoc(doc), page);
    if (!selection && !(selection = wholePage.get())) Raise(kErrorNoText);

    const std::span servers(copyServers->entries, size_t(copyServers->count));
    const auto match = std::ranges::find(servers, format, &UITextCopyServer::Entry::format);
    // An exact match is served alone. Only if there is none does atom::All run each server in the
    // order of the table; any other unknown format is an error.
    if (match != servers.end()) return match->copy(doc, page, selection, format, output, clientData);
    if (format != atom::All || servers.empty()) Raise(kErrorBadParameter);
    for (const UITextCopyServer::Entry& server : servers)
        server.copy(doc, page, selection, format, output, clientData);
}

static RTBool Copy(UIDoc* doc, RTWord selection) {
    UIPageView* pageView = UIDocGetPageView(doc);
    if (!selection || !pageView) return false;
    // The wait cursor belongs to the lambda, so it is gone before an alert can appear.
    const RTErrorCode error = RTTry([&] {
        const CursorScope wait(kCursorWait);
        UIPageViewCopyTextSelection(pageView);
    });
    UIDocAlertError(doc, kAlertContextNone, error);
    return !error;
}

void viewer::RegisterTextSelectionServer() {
    // Static, because the registration gets a pointer to the table. Both selecting everything and
    // copying are refused if the document forbids copying; copying also needs a selection.
    static constexpr UIDocSelectionServer server = {
        .getType = []() -> RTAtom { return atom::Text; },
        .gainSelection = UITextSelectionSetShown,
        .loseSelection = Lose,
        .canSelectAll = [](UIDoc* doc, RTWord) -> RTBool { return MayCopy(doc); },
        .selectAll = UITextSelectAll,
        .canCopy = [](UIDoc* doc, RTWord selection) -> RTBool { return selection && MayCopy(doc); },
        .copy = Copy,
        .showSelection = Show,
        .selectionDrawn = PageWasDrawn,
    };
    UIDocRegisterSelectionServer(&server);
}
