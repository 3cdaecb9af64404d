// The view class "UIBookmarkView".
//
// Line n of the pane shows the nth visible item, which can be found only by walking the outline. So the pane
// remembers the first item of its last drawing, and starts from there if that is nearer than the beginning of
// the outline.
#include "viewer/panes/bookmark_pane.h"
#include "viewer/base/alerts.h"

#include "viewer/app/app.h"
#include "viewer/base/calls.h"
#include "viewer/base/drawing_slice.h"
#include "viewer/base/geometry.h"
#include "viewer/base/idle.h"
#include "viewer/base/scopes.h"
#include "viewer/base/system.h"
#include "viewer/base/texts.h"
#include "viewer/doc/doc_record.h"
#include "viewer/doc/selection.h"
#include "viewer/panes/bookmark_line.h"
#include "viewer/panes/pane.h"
#include "viewer/view/button.h"
#include "viewer/view/canvas.h"
#include "viewer/view/view.h"

using namespace viewer;

constexpr int32_t kCursorLink = 1100;
constexpr int32_t kLeastScrollWidth = 400, kSidewaysStep = 10;
// A damaged file can claim any number of items. With this limit, the height of the list fits into 32 bits.
constexpr int32_t kMostLines = 1'000'000;

struct UIBookmarkView {
    explicit UIBookmarkView(UIView* itsView) : view(itsView), metrics(itsView) {}

    UIView* view;
    BookmarkMetrics metrics;
    UIDoc* doc = nullptr;
    PDBookmark root = {};
    int operationDepth = 0;

    int32_t cachedLine = -1; // -1 if there is none
    PDBookmark cachedBookmark = {};

    int32_t nextLine = 0, endLine = 0; // lines that the current update still has to draw

    int32_t scrollWidth = kLeastScrollWidth; // up to the end of the longest title that was drawn so far

    Listening listeners[3] = {
        Listen<kPDBookmarkDidChange>(BookmarkViewNotifyBookmarkChanged, this),
        Listen<kPDBookmarkDidChangePosition>(BookmarkViewNotifyBookmarkChangedPosition, this),
        Listen<kPDBookmarkDidDestroy>(BookmarkViewNotifyBookmarkDidDestroy, this),
    };
};

static UIBookmarkView* PaneOf(UIView* view) {
    UIBookmarkView* pane = ClassData<UIBookmarkView>(view);
    return pane && pane->doc ? pane : nullptr;
}

// --- Lines --------------------------------------------------------------------------------

static int32_t NumLines(UIBookmarkView* pane) { return std::min(PDBookmarkGetCount(pane->root), kMostLines); }

// Returns the bookmark that is shown in `line`. If there is no such line, the returned bookmark is not valid.
static PDBookmark BookmarkOfLine(UIBookmarkView* pane, int32_t line) {
    if (line >= NumLines(pane)) return {};
    if (pane->cachedLine >= 0 && line > pane->cachedLine / 2)
        return PDBookmarkGetItemRelative(pane->cachedBookmark, line - pane->cachedLine);
    return PDBookmarkGetItemPriv(UIDocGetPDDoc(pane->doc), line);
}

static void UpdateScrollArea(UIBookmarkView* pane) {
    constexpr int32_t kLeastSlack = 8;
    int32_t lines = 0;
    const RTNeverWait mode = DontWaitForData(pane->doc);
    const RTErrorCode error = RTTry([&] { lines = NumLines(pane); });
    if (error != kErrorNotThereYet) UIDocAlertError(pane->doc, kAlertContextBookmarks, error);

    // Leave an empty space of `slack` pixels below the last line. Its height is chosen so that the pane
    // begins with a whole line when it is scrolled to its end.
    const UIRect32 client = ClientRect(pane->view);
    const int32_t step = pane->metrics.lineHeight;
    int32_t slack = Height(client) % step;
    while (slack < kLeastSlack) slack += step;

    const UIRect32 area = {0, 0, pane->scrollWidth, lines * step + slack};
    UIViewSetScrollArea(pane->view, &area);
    UIViewSetScrollAmounts(pane->view, Width(client) - kSidewaysStep, Height(client) - step - slack,
                           kSidewaysStep, step);
}

// --- Drawing ------------------------------------------------------------------------------

static void DrawLines(UIBookmarkView* pane, UICanvas* canvas, bool inSlices) {
    PDDocReadAheadBookmarks(UIDocGetPDDoc(pane->doc));
    pane->endLine = std::min(pane->endLine, NumLines(pane));
    if (pane->nextLine >= pane->endLine) return;

    PDBookmark bookmark = BookmarkOfLine(pane, pane->nextLine);
    if (PDBookmarkIsValid(bookmark)) {
        pane->cachedLine = pane->nextLine;
        pane->cachedBookmark = bookmark;
    }
    for (const DrawingSlice slice; PDBookmarkIsValid(bookmark); bookmark = PDBookmarkGetNextInSeq(bookmark)) {
        const int32_t end = DrawBookmarkLine(canvas, pane->metrics, pane->nextLine, bookmark);
        pane->scrollWidth = std::max(pane->scrollWidth, end + kSidewaysStep);
        if (++pane->nextLine == pane->endLine || (inSlices && slice.IsOver())) return;
    }
    pane->endLine = pane->nextLine; // the outline has fewer items than it claims
}

static RTBool DoDraw(UIView* view, const UIRect32* update, int32_t pass) {
    const ViewCanvas canvas(view);
    if (!canvas) return true;
    UIBookmarkView* pane = PaneOf(view);
    if (pass != kDrawContinue || !pane) {
        UICanvasSetMode(canvas, kCanvasPaint);
        UIViewFillWhite(view, update);
    }
    if (!pane) return true;
    if (pass != kDrawContinue) {
        // Begin one line earlier, because the letters of that line may reach down into `update`.
        pane->nextLine = std::max(pane->metrics.LineAt(update->top) - 1, 0);
        pane->endLine = pane->metrics.LineAt(update->bottom) + 1;
    }

    const RTNeverWait mode = DontWaitForData(pane->doc);
    const int32_t widthBefore = pane->scrollWidth;
    const RTErrorCode error = RTTry([&] { DrawLines(pane, canvas, pass != kDrawAll); });
    if (pane->scrollWidth != widthBefore) UpdateScrollArea(pane);
    // If data is missing, the drawing continues when it has arrived. Any other error ends it, because a
    // damaged outline would fail again each time.
    return error ? error != kErrorNotThereYet : pane->nextLine >= pane->endLine;
}

// --- The pointer --------------------------------------------------------------------------

namespace {

struct Hit {
    enum Part { kNothing, kMarker, kIcon, kTitle } part = kNothing;
    PDBookmark bookmark = {};
    UIRect32 area = {};
};

Hit HitTest(UIBookmarkView* pane, int32_t x, int32_t y) {
    const int32_t line = pane->metrics.LineAt(y);
    const PDBookmark bookmark = BookmarkOfLine(pane, line);
    if (!PDBookmarkIsValid(bookmark)) return {};
    const BookmarkAreas areas(pane->metrics, line, bookmark);
    if (PointInUIRect32(x, y, &areas.marker)) return {Hit::kMarker, bookmark, areas.marker};
    if (PointInUIRect32(x, y, &areas.title)) return {Hit::kTitle, bookmark, areas.title};
    if (PointInUIRect32(x, y, &areas.icon)) return {Hit::kIcon, bookmark, areas.icon};
    return {};
}

void InvertRow(UIView* view, const UIRect32& row) {
    const ViewCanvas canvas(view);
    if (!canvas) return;
    UICanvasSetMode(canvas, kCanvasHighlight);
    FillRect(canvas, row, kColorBlack);
    UICanvasSetMode(canvas, kCanvasPaint);
}

// Follows the mouse until it is released, and highlights `row` while the mouse is over it. Returns whether
// the mouse was released there.
bool TrackPress(UIView* view, UIRect32 row) {
    row.right = kBookmarkFarRight;
    InvertRow(view, row);
    const bool inside = FollowPress(view, row, [&](bool isInside) {
        InvertRow(view, row);
        UISysSetCursorID(isInside ? kCursorLink : kCursorArrow, false);
    });
    if (inside) InvertRow(view, row);
    return inside;
}

void Toggle(UIBookmarkView* pane, const Hit& hit) {
    UIDocAlertError(pane->doc, kAlertContextBookmarks, RTTry([&] {
                        const ScopedCount operation(pane->operationDepth);
                        PDBookmarkSetOpen(hit.bookmark, !PDBookmarkIsOpen(hit.bookmark));
                    }));
    UpdateScrollArea(pane);
    UIRect32 fromThereDown = Aperture(pane->view);
    fromThereDown.top = std::max(fromThereDown.top, hit.area.top);
    UIViewInvalidateRect(pane->view, &fromThereDown);
}

// Performs the action of the bookmark in `hit`. The action may close the pane or the document.
void Follow(UIDoc* doc, const Hit& hit) {
    const DocWatch watch(doc);
    const RTErrorCode error = RTTry([&] { UIDocPerformAction(doc, PDBookmarkGetAction(hit.bookmark)); });
    if (hit.part == Hit::kTitle) UIDocAlertError(watch.Get(), kAlertContextBookmarks, error);
}

} // namespace

static RTBool DoClick(UIView* view, int32_t x, int32_t y, int32_t, int32_t) {
    UIBookmarkView* pane = PaneOf(view);
    if (!pane) return true;
    Hit hit;
    {
        const RTNeverWait mode = DontWaitForData(pane->doc);
        if (RTTry([&] { hit = HitTest(pane, x, y); })) return true;
    }
    if (hit.part == Hit::kNothing || hit.part == Hit::kIcon) UIDocClearSelection(pane->doc, true);
    if (hit.part == Hit::kMarker)
        Toggle(pane, hit);
    else if (hit.part != Hit::kNothing && TrackPress(view, hit.area))
        Follow(pane->doc, hit);
    return true;
}

static RTBool DoRightClick(UIView* view, int32_t, int32_t, int32_t, int32_t) {
    UIBookmarkView* pane = PaneOf(view);
    if (!pane || UIDocIsExternal(pane->doc)) return false;
    UIAppDoRightButton(view);
    return true;
}

RTBool BMV_DoAdjustCursor(UIView* view, int32_t x, int32_t y) {
    UIBookmarkView* pane = PaneOf(view);
    if (!pane) return true;
    const RTNeverWait mode = DontWaitForData(pane->doc);
    const Hit hit = Guarded([&] { return HitTest(pane, x, y); });
    if (hit.part == Hit::kNothing) {
        UISysSetCursorID(kCursorArrow, true);
    } else if (hit.part == Hit::kMarker) {
        UISysSetCursorID(kCursorArrow, false);
        UIAppSetHelpTextID(PDBookmarkIsOpen(hit.bookmark) ? kHelpHideBookmarks : kHelpShowBookmarksUnder);
    } else {
        UISysSetCursorID(kCursorLink, false);
        UIAppSetHelpTextID(kHelpGoToBookmark);
    }
    return true;
}

// --- Changes of the outline ---------------------------------------------------------------

void BookmarkViewNotifyBookmarkChangedPosition(LumObj bookmark, RTWord data) {
    auto* pane = FromWord<UIBookmarkView*>(data);
    if (!pane->doc) return;
    RTIgnoreErrors([&] {
        const bool inOperation = pane->operationDepth != 0;
        if (!inOperation && LumObjGetDoc(bookmark) != PDDocGetLumDoc(UIDocGetPDDoc(pane->doc))) return;
        pane->cachedLine = -1;
        if (inOperation) return;
        UpdateScrollArea(pane);
        UIBookmarkViewInvalidate(pane);
    });
}

void BookmarkViewNotifyBookmarkChanged(LumObj bookmark, RTAtom, RTErrorCode, RTWord pane) {
    BookmarkViewNotifyBookmarkChangedPosition(bookmark, pane);
}

void BookmarkViewNotifyBookmarkDidDestroy(LumObj bookmark, RTErrorCode, RTWord pane) {
    BookmarkViewNotifyBookmarkChangedPosition(bookmark, pane);
}

void UIBookmarkViewBeginOperation(UIBookmarkView* pane) { pane->operationDepth++; }
void UIBookmarkViewEndOperation(UIBookmarkView* pane) { pane->operationDepth--; }
void UIBookmarkViewInvalidate(UIBookmarkView* pane) { UIViewInvalidateAll(pane->view); }

// --- Life ---------------------------------------------------------------------------------

// Counting the items of a long outline can take long on a slow disk. To show the first page without delay,
// most of them are counted at idle time.
static constexpr uint32_t kFirstCount = 200, kNextCount = 100; // milliseconds
static constexpr uint32_t kPause = 1, kPauseForData = 20;      // ticks

static void CountOn(RTWord data) {
    auto* pane = FromWord<UIBookmarkView*>(data);
    RTBool isDone = true; // stays true after an error
    RTIgnoreErrors([&] { PDDocCountBookmarks(UIDocGetPDDoc(pane->doc), kNextCount, &isDone); });
    if (!isDone) return;
    UIAppUnregisterIdleProc(CountOn, data);
    pane->cachedLine = -1;
    UpdateScrollArea(pane);
    UIBookmarkViewInvalidate(pane);
}

static void SetDoc(UIBookmarkView* pane, UIDoc* doc) {
    UIAppUnregisterIdleProc(CountOn, ToWord(pane));
    if (pane->doc) UIDocSetBookmarkView(pane->doc, nullptr);
    pane->doc = nullptr;
    pane->operationDepth = 0;
    pane->cachedLine = -1;
    pane->nextLine = pane->endLine = 0;
    pane->scrollWidth = kLeastScrollWidth;
    if (!doc) return;

    RTBool isCounted;
    pane->root = PDDocCountBookmarks(UIDocGetPDDoc(doc), kFirstCount, &isCounted);
    pane->doc = doc;
    if (!isCounted)
        UIAppRegisterIdleProc(CountOn, ToWord(pane), UIDocGetFileFlags(doc) ? kPauseForData : kPause);
    UIDocSetBookmarkView(doc, pane);
    UIViewSetOrigin(pane->view, 0, 0, false);
    UIViewInvalidateAll(pane->view);
    UIViewResize(pane->view);
}

UIBookmarkView* UIBookmarkViewCreate(UIDoc* doc, UIView* view) {
    auto pane = std::make_unique<UIBookmarkView>(view);
    SetDoc(pane.get(), doc);
    UIViewEnableIdleDraw(view, true);
    UIViewSetPriority(view, 1);
    return pane.release();
}

void UIBookmarkViewDestroy(UIBookmarkView* pane) {
    SetDoc(pane, nullptr);
    if (ClassData<UIBookmarkView>(pane->view) == pane) UIViewSetHandlerData(pane->view, 0);
    delete pane;
}

UIDoc* UIBookmarkViewGetUIDoc(UIBookmarkView* pane) { return pane->doc; }
UIView* UIBookmarkViewGetUIView(UIBookmarkView* pane) { return pane->view; }

void UIBookmarkViewGetFont(UIBookmarkView* pane, const char** name, int32_t* size, int32_t* style) {
    if (name) *name = pane->metrics.fontName;
    if (size) *size = pane->metrics.fontSize;
    if (style) *style = pane->metrics.fontStyle;
}

static void SetValue(UIView* view, int32_t tag, RTWord value) {
    UIBookmarkView* pane = ClassData<UIBookmarkView>(view);
    if (pane && tag == kPaneValueDoc) SetDoc(pane, FromWord<UIDoc*>(value));
}

static void DoSize(UIView* view, int32_t, int32_t) {
    if (UIBookmarkView* pane = PaneOf(view)) UpdateScrollArea(pane);
}

static const UIViewHandler bookmarkViewClass = {
    .name = "UIBookmarkView",
    .CreateHandlerData = [](UIView* view,
                            RTWord doc) { return ToWord(UIBookmarkViewCreate(FromWord<UIDoc*>(doc), view)); },
    .DestroyHandlerData = [](UIView* view) { UIBookmarkViewDestroy(ClassData<UIBookmarkView>(view)); },
    .SetValue = SetValue,
    .DoDraw = DoDraw,
    .DoClick = DoClick,
    .DoAdjustCursor = BMV_DoAdjustCursor,
    .DoSize = DoSize,
    .DoRightClick = DoRightClick,
};

void UIBookmarkViewRegisterClass() { UIViewRegisterHandler(&bookmarkViewClass); }
