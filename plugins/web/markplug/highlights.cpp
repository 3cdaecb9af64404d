// Draws the highlights of documents, and moves from one to the next. Highlights invert the pixels of the
// page, and drawing them twice would remove them. So they are drawn only after their page, and any change
// requests a redraw of the view.
#include "plugins/web/markplug/highlights.h"

#include "docmodel/navigation/annotations.h"
#include "plugins/web/markplug/hit_list.h"
#include "plugins/web/support/doc_data.h"
#include "support/atom.h"
#include "support/error.h"
#include "support/files/read_mode.h"
#include "viewer/base/system.h"
#include "viewer/doc/doc.h"
#include "viewer/page/page_view.h"
#include "viewer/page/primitives.h"
#include "viewer/tools/text_selection.h"

#include <optional>
#include <span>
#include <utility>

namespace markplug {
namespace {

constexpr PDColorSpec kYellow = {kSpaceRGB, {kFixedOne, kFixedOne, 0}};
constexpr int32_t kMargin = 10; // pixels in front of hits that are larger than the view

struct Position {
    int32_t page = 0, hit = 0; // index of a page in the list of hits, and of a hit on it
};

struct VelxHLSDocState {
    VelxHLSList* list; // owned by this state
    VelxHLSUnits units;
    Position at;
    VelxHLSMode mode;
    PDColorSpec color;
    VelxHLSNotifyProc notify;
    VelxHLSClearProc clear;
    bool isEnding = false; // whether `clear` was called

    const VelxHLSList::Page& Page(int32_t index) const { return list->pages[size_t(index)]; }
    int32_t LastPage() const { return VelxHLSGetPageCount(list) - 1; }
};

RTAtom Key() { return RTAtomFromString("HLS"); }

VelxHLSDocState* StateOf(UIDoc* doc) {
    return static_cast<VelxHLSDocState*>(PlugSupDocDataGet(doc, Key(), Key()));
}

// Returns the state of the document's highlights, or null if there are none.
VelxHLSDocState* StateWithHits(UIDoc* doc) {
    VelxHLSDocState* state = StateOf(doc);
    return state && state->list->count > 0 ? state : nullptr;
}

// --- Showing -----------------------------------------------------------------------

void Redraw(UIDoc* doc) {
    if (UIPageView* pageView = UIDocGetPageView(doc)) UIPageViewInvalidateRect(pageView, nullptr);
}

// Returns the text that is highlighted at a position in the document's list of hits, or null.
PDTextSelectPtr SelectionAt(UIDoc* doc, const VelxHLSDocState& state, Position at) {
    if (state.mode == kHLSModeNoHighlight) return nullptr;
    std::span<const PDHiliteEntry> hits = state.Page(at.page).hits;
    if (state.mode == kHLSModeHit) hits = hits.subspan(size_t(at.hit), 1);
    const PDPagePtr page(PDDocAcquirePage(UIDocGetPDDoc(doc), state.Page(at.page).number));
    const auto count = int32_t(hits.size());
    return PDTextSelectPtr(state.units == kHLSCharacters
                               ? PDTextSelectCreatePageHilite(page.get(), hits.data(), count)
                               : PDTextSelectCreateWordHilite(page.get(), hits.data(), count));
}

// Returns where the view must begin on one axis to center the hits. If these are larger than the view, it
// begins a small margin before them.
int16_t OriginFor(int32_t low, int32_t high, int32_t room) {
    const int32_t origin = high - low >= room ? low - kMargin : low - (room - (high - low)) / 2;
    return int16_t(std::clamp<int32_t>(origin, INT16_MIN, INT16_MAX));
}

void ScrollIntoView(UIPageView* pageView, PDTextSelect* selection) {
    FixedRect box;
    FixedMatrix toDevice;
    PDTextSelectGetBoundingRect(selection, &box);
    if (box == emptyFixedRect) return;
    UIPageViewGetPageToDevMatrix(pageView, &toDevice);
    FixedMatrixTransformRect(&box, &toDevice, &box);
    const auto [left, right] = std::minmax(box.left, box.right);
    const auto [top, bottom] = std::minmax(box.top, box.bottom);
    const UIRect32 hits = {FixedFloor(left), FixedFloor(top), FixedCeil(right), FixedCeil(bottom)};
    UIRect view;
    UIPageViewGetAperture(pageView, &view);
    if (hits.left >= view.left && hits.right <= view.right && hits.top >= view.top &&
        hits.bottom <= view.bottom)
        return;
    UIPageViewScrollTo(pageView, OriginFor(hits.left, hits.right, view.right - view.left),
                       OriginFor(hits.top, hits.bottom, view.bottom - view.top));
}

// Goes to the page of the current position in the document's list of hits. If `scroll` is true, also scrolls
// to the hits at this position.
void ShowPosition(UIDoc* doc, bool scroll) {
    UIPageView* pageView = UIDocGetPageView(doc);
    const VelxHLSDocState* state = StateWithHits(doc);
    Redraw(doc);
    if (!pageView || !state) return;
    const int32_t pageNum = state->Page(state->at.page).number;
    if (pageNum < 0 || pageNum >= PDDocGetNumPages(UIDocGetPDDoc(doc))) return;
    const RTGiveWay giveWay(PDDocGetFile(UIDocGetPDDoc(doc)));
    UIPageViewBeginOperation(pageView);
    RTIgnoreErrors([&] {
        const PDTextSelectPtr selection = scroll ? SelectionAt(doc, *state, state->at) : nullptr;
        if (UIPageViewGetPageNum(pageView) != pageNum) UIPageViewGoTo(pageView, pageNum);
        if (selection) ScrollIntoView(pageView, selection.get());
    });
    UIPageViewEndOperation(pageView);
}

// --- Moving ------------------------------------------------------------------------

int32_t PageInView(UIDoc* doc) {
    UIPageView* pageView = UIDocGetPageView(doc);
    return pageView ? UIPageViewGetPageNum(pageView) : -1;
}

// Returns the position after the current one, or nothing at the end of the list of hits. If hits are shown
// page by page, and the user has gone back from the last page with hits, returns that page again.
std::optional<Position> Next(const VelxHLSDocState& state, int32_t pageInView) {
    const auto [page, hit] = state.at;
    if (state.mode == kHLSModeHit && hit < state.Page(page).LastHit()) return Position{page, hit + 1};
    if (page < state.LastPage()) return Position{page + 1};
    if (state.mode == kHLSModePage && state.Page(page).number > pageInView) return Position{page};
    return {};
}

std::optional<Position> Previous(const VelxHLSDocState& state, int32_t pageInView) {
    const auto [page, hit] = state.at;
    if (state.mode == kHLSModeHit && hit > 0) return Position{page, hit - 1};
    if (page > 0) return Position{page - 1, state.Page(page - 1).LastHit()};
    for (int32_t index = state.LastPage(); state.mode == kHLSModePage && index >= 0; index--)
        if (state.Page(index).number < pageInView) return Position{index};
    return {};
}

std::optional<Position> Target(UIDoc* doc, const VelxHLSDocState& state, VelxHLSMove move) {
    const int32_t last = state.LastPage();
    switch (move) {
    case kHLSNext: return Next(state, PageInView(doc));
    case kHLSPrevious: return Previous(state, PageInView(doc));
    case kHLSFirst: return Position{};
    case kHLSLast: return Position{last, state.mode == kHLSModeHit ? state.Page(last).LastHit() : 0};
    default: return {};
    }
}

void Notify(UIDoc* doc, const VelxHLSDocState& state, VelxHLSMove move) {
    if (state.notify) state.notify(doc, state.list, move, state.list->clientValue);
}

// Goes to the last page with hits that lies before the page in view. Notifies the client as if the user had
// moved there from the beginning of the list, one page with hits after the other.
void ReturnFromView(UIDoc* doc) {
    const int32_t pageInView = PageInView(doc);
    for (int32_t page = 0;; page++) {
        // The notified client may have replaced the document's list of hits.
        VelxHLSDocState* state = StateWithHits(doc);
        if (!state || page > state->LastPage()) break;
        if (state->Page(page).number >= pageInView) continue;
        state->at = {page};
        Notify(doc, *state, kHLSNext);
    }
    ShowPosition(doc, true);
}

} // namespace

bool CanMove(UIDoc* doc, VelxHLSMove move) {
    const VelxHLSDocState* state = StateWithHits(doc);
    return state && Target(doc, *state, move);
}

// Draws the highlights of a page that was just drawn. If the page of the current position is no longer
// visible, the drawn page becomes the current position.
void DrawHighlights(UIPageView* pageView, const UIRect*, RTWord) {
    UIDoc* doc = UIPageViewGetUIDoc(pageView);
    VelxHLSDocState* state = StateWithHits(doc);
    Position at;
    if (!state || !VelxHLSFindPage(state->list, UIPageViewGetPageNum(pageView), &at.page)) return;
    if (!UIPageViewPageNumIsVisible(pageView, state->Page(state->at.page).number)) state->at = at;
    if (state->mode == kHLSModeHit && at.page != state->at.page) return;
    if (at.page == state->at.page) at = state->at;

    PDColorSpec before;
    UIPageViewGetColor(pageView, &before);
    UIPageViewSetColor(pageView, &state->color);
    RTIgnoreErrors([&] {
        if (const PDTextSelectPtr selection = SelectionAt(doc, *state, at))
            UIPageViewHighlightText(pageView, selection.get());
    });
    UIPageViewSetColor(pageView, &before);
}

void ForgetHighlights(UIDoc* doc, RTWord) {
    VelxHLSDocState* state = StateOf(doc);
    if (!state) return;
    // The client is notified first, so that it can still ask for the position. It may also remove or replace
    // the highlights itself, which calls this function again. `list` remains valid until the client is done.
    if (!std::exchange(state->isEnding, true)) {
        const std::unique_ptr<VelxHLSList> list(state->list);
        if (state->clear) RTTryInCleanUp([&] { state->clear(doc, list.get(), list->clientValue); });
        if (VelxHLSGetDocList(doc) != list.get()) return;
    }
    PlugSupDocDataRemove(doc, Key(), Key());
    Redraw(doc);
}

} // namespace markplug

using namespace markplug;

RTBool VelxHLSSetDocHighlights(UIDoc* doc, const VelxHLSList* list, VelxHLSUnits units,
                               VelxHLSNotifyProc notify, VelxHLSClearProc clear, RTBool show,
                               const PDColorSpec* color) {
    if (!doc || !list) return false;
    // `list` may be the document's own list, which is deleted below.
    std::unique_ptr<VelxHLSList> copy(VelxHLSCopyList(list));
    const VelxHLSDocState state = {copy.get(), units, {}, kHLSModePage, color ? *color : kYellow,
                                   notify,     clear};
    ForgetHighlights(doc, 0);
    if (!PlugSupDocDataSet(doc, Key(), Key(), &state, sizeof state)) return false;
    copy.release();
    ShowPosition(doc, show);
    return true;
}

void VelxHLSRemoveDocHighlights(UIDoc* doc, const VelxHLSList* list) {
    if (list && VelxHLSGetDocList(doc) == list) ForgetHighlights(doc, 0);
}

VelxHLSList* VelxHLSGetDocList(UIDoc* doc) { return StateOf(doc) ? StateOf(doc)->list : nullptr; }
VelxHLSMode VelxHLSGetMode(UIDoc* doc) { return StateOf(doc) ? StateOf(doc)->mode : kHLSModePage; }

void VelxHLSSetMode(UIDoc* doc, VelxHLSMode mode) {
    if (!StateOf(doc)) return;
    StateOf(doc)->mode = mode;
    Redraw(doc);
}

void VelxHLSGetColor(UIDoc* doc, PDColorSpec* color) {
    *color = StateOf(doc) ? StateOf(doc)->color : kYellow;
}

void VelxHLSSetColor(UIDoc* doc, const PDColorSpec* color) {
    if (!StateOf(doc)) return;
    StateOf(doc)->color = *color;
    Redraw(doc);
}

RTBool VelxHLSGetPosition(UIDoc* doc, int32_t* pageIndex, int32_t* hitIndex) {
    const VelxHLSDocState* state = StateOf(doc);
    if (!state) return false;
    *pageIndex = state->at.page;
    *hitIndex = state->at.hit;
    return true;
}

RTBool VelxHLSSetPosition(UIDoc* doc, int32_t pageIndex, int32_t hitIndex, RTBool show) {
    VelxHLSDocState* state = StateOf(doc);
    if (!state || !state->list->Has(pageIndex, hitIndex)) return false;
    state->at = {pageIndex, hitIndex};
    ShowPosition(doc, show);
    return true;
}

void VelxHLSGoTo(UIDoc* doc, VelxHLSMove move) {
    VelxHLSDocState* state = StateWithHits(doc);
    if (!state) return;
    if (move == kHLSPrevious && state->mode == kHLSModePage && state->at.page == 0)
        return ReturnFromView(doc);
    const std::optional<Position> target = Target(doc, *state, move);
    if (target) {
        state->at = *target;
    } else if (move == kHLSNext || move == kHLSPrevious) { // at one end of the list of hits
        if (state->mode == kHLSModePage) return ShowPosition(doc, true);
        move = move == kHLSNext ? kHLSNextDoc : kHLSPreviousDoc;
    }
    Notify(doc, *state, move);
    if (target) ShowPosition(doc, true);
}
