// The list of the current page's annotations, for drawing them and for finding the one under the pointer.
//
// The list is made only when it is needed, because the current page of a continuous layout changes all the
// time. Handlers may change the page or its annotations, so code that calls them works on a copy of the list.
//
// The viewer asks for the place of an annotation in the middle of other work. If the handler then closes the
// document, UIListenerScope delays that.
#include "viewer/page/annotations.h"

#include "content/work_limit.h"
#include "support/files/read_mode.h"
#include "viewer/annots/annot_handler.h"
#include "viewer/app/app.h"
#include "viewer/base/cause.h"
#include "viewer/base/drawing_slice.h"
#include "viewer/base/idle.h"
#include "viewer/base/preferences.h"
#include "viewer/base/system.h"
#include "viewer/doc/selection.h"
#include "viewer/page/drawing/draw_view.h"
#include "viewer/page/internals.h"
#include "viewer/view/view_record.h"

#include <optional>
#include <ranges>

using namespace viewer;

namespace {

// --- The list --------------------------------------------------------------------------------

UIRect RectBy(UIAnnotHandler* handler, UIPageView* pageView, PDAnnot annot) {
    UIRect rect = {};
    FixedRect box;
    if (handler && RT_HAS(handler, GetViewBBox))
        handler->GetViewBBox(handler, pageView, annot, &rect);
    else if (PDAnnotGetRect(annot, &box))
        rect = OnDevice(pageView, box);
    return rect;
}

std::optional<AnnotEntry> EntryFor(UIPageView* pageView, PDAnnot annot) {
    if ((PDAnnotGetFlags(annot) & kAnnotHidden) && !PrefFlag(kPrefFitAnnotations)) return {};
    const RTAtom subtype = PDAnnotGetSubtype(annot);
    UIAnnotHandler* handler = subtype == kNoAtom ? nullptr : UIAppGetAnnotHandlerByName(subtype);
    if (!handler) return {};
    const UIRect rect = RectBy(handler, pageView, annot);
    if (IsEmpty(rect)) return {};
    const Fixed layer = RT_HAS(handler, GetLayer) ? handler->GetLayer(handler, annot) : kDefaultAnnotLayer;
    return AnnotEntry{handler, annot, std::abs(std::max(layer, -kFixedMax)), rect, subtype};
}

// Lists the annotations of the current page from the lowest to the topmost one. The selected one is above all
// others in its layer. Returns false if some can't be read at the moment.
bool ListAnnots(UIPageView* pageView, std::vector<AnnotEntry>* entries) {
    bool isComplete = true;
    const auto attempt = [&](auto work) { isComplete &= !RTIsTransient(RTTry(work)); };
    int32_t count = 0;
    attempt([&] { count = PDPageGetNumAnnots(pageView->page); });
    for (int32_t i = 0; i < count; i++) {
        attempt([&] {
            if (const auto entry = EntryFor(pageView, PDPageGetAnnot(pageView->page, i)))
                entries->push_back(*entry);
        });
    }
    const PDAnnot* selected = SelectedAnnot(pageView->doc);
    std::ranges::stable_sort(*entries, {}, [&](const AnnotEntry& entry) {
        return std::pair(entry.layer, selected && PDAnnotEqual(*selected, entry.annot));
    });
    return isComplete;
}

std::optional<AnnotEntry> EntryAt(UIPageView* pageView, int16_t x, int16_t y) {
    const UIListenerScope closeLater;
    std::vector<AnnotEntry> candidates;
    for (const AnnotEntry& entry : AnnotEntries(pageView)) {
        if (PointInUIRect(x, y, &entry.rect)) candidates.push_back(entry);
    }
    for (const AnnotEntry& entry : candidates | std::views::reverse) {
        UIAnnotHandler* handler = entry.handler;
        const auto isInside = [&] { return handler->InViewBBox(handler, pageView, entry.annot, x, y); };
        if (!RT_HAS(handler, InViewBBox) || Guarded(isInside)) return entry;
    }
    return {};
}

// Returns the annotation that gets a click or a pointer movement at the point (x, y). While Shift is held, no
// annotation gets these events, so that the reader can click on the page under an annotation.
std::optional<AnnotEntry> TargetAt(UIPageView* pageView, int16_t x, int16_t y) {
    return UISysShiftKeyIsDown() ? std::nullopt : EntryAt(pageView, x, y);
}

// --- Annotations whose data has not arrived -----------------------------------------------------

constexpr uint32_t kPauseForData = 30; // ticks

enum Drawn { Whole, Partly, Interrupted };

Drawn DrawAnnots(UIPageView* pageView, const UIRect* update) {
    const Attachment attached(pageView);
    const PDSharedWork ofAll;
    InterruptibleForms appearances;
    RTFile* file = PDDocGetFile(UIPageViewGetDoc(pageView));
    const int32_t missed = RTFileCountMissed(file);
    const RTNeverWait neverWait(file);
    for (const AnnotEntry& entry : std::vector(AnnotEntries(pageView))) {
        if (!attached || !UIRectOverlap(&entry.rect, update) || !RT_HAS(entry.handler, Draw)) continue;
        RTIgnoreErrors([&] { entry.handler->Draw(entry.handler, entry.annot, pageView); });
        if (attached && appearances.AreInterrupted()) return Interrupted;
    }
    return attached && RTFileCountMissed(file) != missed ? Partly : Whole;
}

// Draws the annotations of all visible pages off-screen. Returns Whole if no data is missing any more and
// user input has not interrupted the drawing.
Drawn TryToDraw(UIPageView* pageView) {
    UIView* view = pageView->view;
    const Attachment attached(pageView);
    const Hold hold(view);
    const ScopedValue drawing(pageView->isDrawing, true);
    const UIRect32 area = Aperture(view);
    const OffscreenCanvas offscreen(UIViewCreateCanvasOffscreen(view, &area));
    if (!offscreen) return Whole;
    UICanvas* shown = UIViewSetCanvas(view, offscreen.get());
    const AtExit showAgain([&] { UIViewSetCanvas(view, shown); });
    Drawn drawn = Whole;
    ForEachVisiblePage(pageView, [&] {
        UIRect seen;
        UIPageViewGetAperture(pageView, &seen);
        drawn = std::max(drawn, DrawAnnots(pageView, &seen));
    });
    return drawn;
}

// An idle procedure that redraws the page when all data of its annotations has arrived. If the page were
// redrawn for each piece of data, it would flicker.
void DrawAgain(RTWord data) {
    UIPageView* pageView = PageViewOf(data);
    const bool isShown = PageViewExists(pageView) && HasPage(pageView);
    if (isShown && (pageView->isDrawing || TryToDraw(pageView) != Whole)) return;
    UIAppUnregisterIdleProc(DrawAgain, data);
    if (isShown && PageViewExists(pageView)) UIPageViewInvalidateAll(pageView);
}

// --- The annotation under the pointer ----------------------------------------------------------

struct Hover {
    UIPageView* pageView;
    UIAnnotHandler* handler;
    PDAnnot annot;
    int32_t pageNum;
};
std::optional<Hover> hover;

bool IsHovered(PDAnnot annot) { return hover && PDAnnotEqual(hover->annot, annot); }

void Enter(UIPageView* pageView, const AnnotEntry& entry) {
    hover = {pageView, entry.handler, entry.annot, pageView->pageNum};
    const ByDocument cause;
    if (RT_HAS(entry.handler, CursorEnter)) entry.handler->CursorEnter(entry.handler, entry.annot, pageView);
}

RTBool AdjustCursor(UIPageView* pageView, int16_t x, int16_t y) {
    const Attachment attached(pageView);
    std::optional<AnnotEntry> entry = TargetAt(pageView, x, y);
    if (hover && !(entry && IsHovered(entry->annot))) {
        LeaveHoveredAnnot();
        // Look again, because the handler of the annotation that the pointer has left may have shown or
        // hidden other annotations.
        entry = attached ? TargetAt(pageView, x, y) : std::nullopt;
    }
    if (!entry) return false;
    if (!hover) Enter(pageView, *entry);
    UIAnnotHandler* handler = entry->handler;
    return attached && RT_HAS(handler, AdjustCursor) &&
           handler->AdjustCursor(handler, entry->annot, pageView, x, y);
}

void StoreRect(UIPageView* pageView, PDAnnot annot, const UIRect& rect, uint8_t alertContext) {
    const FixedRect box = OnPage(pageView->deviceToPage, rect);
    UIDocAlertError(pageView->doc, alertContext, RTTry([&] { PDAnnotSetRect(annot, &box); }));
}

} // namespace

const std::vector<AnnotEntry>& viewer::AnnotEntries(UIPageView* pageView) {
    if (pageView->page && pageView->annots.page == pageView->pageNum) return pageView->annots.entries;
    pageView->annots.entries.clear();
    // If a handler asks for the list while it is being made, it gets an empty list.
    pageView->annots.page = pageView->pageNum;
    std::vector<AnnotEntry> entries;
    const UIListenerScope closeLater;
    if (!HasPage(pageView) || !ListAnnots(pageView, &entries)) ForgetAnnotEntries(pageView);
    return pageView->annots.entries = std::move(entries);
}

void viewer::PageViewDrawAnnots(UIPageView* pageView, const UIRect* update, RTWord) {
    const Drawn drawn = DrawAnnots(pageView, update);
    if (drawn == Interrupted) UIPageViewInvalidateRect(pageView, update);
    if (drawn != Partly) return;
    UIAppUnregisterIdleProc(DrawAgain, ToWord(pageView));
    UIAppRegisterIdleProc(DrawAgain, ToWord(pageView), kPauseForData);
}

void UIPageViewInvalidateAnnots(UIPageView* pageView, RTAtom subtype) {
    if (!HasPage(pageView)) return;
    ForgetAnnotEntries(pageView);
    ForEachVisiblePage(pageView, [&] {
        for (const AnnotEntry& entry : AnnotEntries(pageView)) {
            if (subtype == kNoAtom || entry.subtype == subtype)
                UIPageViewInvalidateRect(pageView, &entry.rect);
        }
    });
}

// --- The pointer -----------------------------------------------------------------------------------

RTBool UIPageViewIsAnnotAtPoint(UIPageView* pageView, int16_t x, int16_t y, LumObj* annot) {
    const std::optional<AnnotEntry> entry = EntryAt(pageView, x, y);
    if (entry && annot) *annot = entry->annot;
    return entry.has_value();
}

RTBool UIPageViewDeferClickToAnnot(UIPageView* pageView, int16_t x, int16_t y, int16_t modifiers,
                                   int16_t clicks) {
    const Attachment attached(pageView);
    const bool isHandled = Guarded([&] {
        const std::optional<AnnotEntry> entry = TargetAt(pageView, x, y);
        return entry && RT_HAS(entry->handler, DoClick) &&
               entry->handler->DoClick(entry->handler, entry->annot, pageView, x, y, modifiers, clicks);
    });
    return isHandled || !attached;
}

RTBool UIPageViewDeferAdjustToAnnot(UIPageView* pageView, int16_t x, int16_t y) {
    if (!HasPage(pageView)) return false;
    PDDocAcquire(UIPageViewGetDoc(pageView));
    const PDDocPtr doc(UIPageViewGetDoc(pageView)); // an action may close the document
    const RTReadMode mode(PDDocGetFile(doc.get()), RTReadMode::RaiseNotThereYet);
    const Attachment attached(pageView);
    return Guarded([&] { return AdjustCursor(pageView, x, y); }) || !attached;
}

void viewer::LeaveHoveredAnnot() {
    const std::optional<Hover> left = std::exchange(hover, std::nullopt);
    if (!left || !RT_HAS(left->handler, CursorLeave)) return;
    const ByDocument cause;
    RTIgnoreErrors([&] {
        UIPageView* pageView = left->pageView;
        PageSwitch onItsPage(pageView, pageView->layout.columnsOn ? left->pageNum : -1);
        const int32_t pageNum = pageView->pageNum;
        left->handler->CursorLeave(left->handler, left->annot, pageView);
        if (pageView->pageNum != pageNum) onItsPage.Stay();
    });
}

void viewer::LeaveHoveredAnnot(const UIPageView* pageView) {
    if (hover && hover->pageView == pageView) LeaveHoveredAnnot();
}

void viewer::LeaveHoveredAnnot(PDAnnot annot) {
    if (IsHovered(annot)) LeaveHoveredAnnot();
}

// --- The rectangle of an annotation ------------------------------------------------------------------

void UIPageViewGetAnnotRect(UIPageView* pageView, LumObj annot, UIRect* rect) {
    const UIListenerScope closeLater;
    *rect = Guarded(
        [&] { return RectBy(UIAppGetAnnotHandlerByName(PDAnnotGetSubtype(annot)), pageView, annot); });
}

void UIPageViewGetClippedAnnotRect(UIPageView* pageView, LumObj annot, UIRect* rect) {
    UIRect seen;
    UIPageViewGetAperture(pageView, &seen);
    UIPageViewGetAnnotRect(pageView, annot, rect);
    UIRectIntersect(&seen, rect, rect);
}

void UIPageViewSetAnnotRect(UIPageView* pageView, LumObj annot, const UIRect* rect) {
    StoreRect(pageView, annot, *rect, kAlertContextAnnotUse);
}

// Moves the annotation to the point (x, y) by changing its stored rectangle. For a closed note, this is the
// rectangle of the note's window, not that of the icon.
void UIPageViewSetAnnotLocation(UIPageView* pageView, LumObj annot, int16_t x, int16_t y) {
    const UIRect rect = Guarded([&] { return RectBy(nullptr, pageView, annot); });
    StoreRect(pageView, annot, Narrow(Moved(Widen(rect), x - rect.left, y - rect.top)), kAlertContextAnnot);
}

void UIPageViewScrollToAnnot(UIPageView* pageView, LumObj annot) {
    constexpr int16_t kMargin = 10;
    UIRect rect;
    UIPageViewGetAnnotRect(pageView, annot, &rect);
    UIPageViewScrollToRect(pageView, &rect, true, true, kMargin);
}

UIView* UIPageViewGetActiveTextNote(UIPageView* pageView) { return pageView->annots.activeNote; }
void UIPageViewSetActiveTextNote(UIPageView* pageView, UIView* popup) { pageView->annots.activeNote = popup; }
int32_t UIPageViewGetSelectedAnnotPageNum(UIPageView* pageView) { return pageView->annots.selectedPage; }
