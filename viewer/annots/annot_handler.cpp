// The default procedures for annotation handlers, and the handler for subtypes that have none of their own.
#include "viewer/annots/annot_handler.h"

#include "docmodel/errors.h"
#include "docmodel/navigation/annotations.h"
#include "docmodel/pages/page_problem.h"
#include "support/atom.h"
#include "support/memory.h"
#include "support/own_atoms.h"
#include "viewer/annots/built_in_handlers.h"
#include "viewer/app/app.h"
#include "viewer/base/geometry.h"
#include "viewer/base/system.h"
#include "viewer/base/texts.h"
#include "viewer/doc/doc.h"
#include "viewer/doc/selection.h"
#include "viewer/page/annotations.h"
#include "viewer/page/page_view.h"
#include "viewer/page/primitives.h"

#include <algorithm>

using namespace viewer;

// Serves annotations that no other handler takes, and supplies ready-made procedures for handlers
// that need nothing special. The Missing procedures that draw or react to the pointer first ask
// IsInvisible, and then do the work themselves or pass it to their Default counterparts. Drawing
// takes its rectangle from MissingAnnotHandlerGetViewBBox, so the picture and the reported box
// agree. A change of the selection paints nothing at once: it invalidates the annotation's
// rectangle, and the later drawing reads the selection again.
void viewer::RegisterBuiltInHandler(const UIAnnotHandler& handler) {
    // The caller's record may be a temporary, so a copy on the heap is registered. Its memory must
    // come from RTSureMalloc, because the NotifyDestroy procedures in this file release the record
    // with RTfree.
    UIAppRegisterAnnotHandler(new (RTSureMalloc(sizeof handler)) UIAnnotHandler(handler));
}

// Whether the annotation marks words on the page, but has no appearance. Such an annotation is not shown,
// because the icon for a missing appearance would hide the words.
static bool IsMarkWithoutAppearance(PDAnnot annot) {
    constexpr std::string_view kMarks[] = {"Highlight", "Underline", "StrikeOut", "Squiggly"};
    // An annotation with kAnnotInvisible is excluded here, although IsInvisible still covers it.
    // MissingAnnotHandlerGetViewBBox therefore reports a missing appearance only where the file
    // did not hide the mark itself.
    return std::ranges::count(kMarks, RTAtomGetString(PDAnnotGetSubtype(annot))) &&
           !PDAnnotHasAppearances(annot) && !(PDAnnotGetFlags(annot) & kAnnotInvisible);
}

// Whether the annotation is not shown. This includes each "Popup", which only tells where the text of another
// annotation opens.
bool viewer::IsInvisible(PDAnnot annot) {
    // Only the lowest bit of the flags counts here: flags of 5 hide the annotation (5 & 1 is 1),
    // flags of 4 do not.
    return PDAnnotGetFlags(annot) & kAnnotInvisible || PDAnnotGetSubtype(annot) == atom::Popup ||
           IsMarkWithoutAppearance(annot);
}

bool viewer::IsSelected(UIPageView* pageView, PDAnnot annot) {
    return UIDocIsAnnotSelected(UIPageViewGetUIDoc(pageView), annot);
}

static void InvalidateAnnot(UIPageView* pageView, PDAnnot annot) {
    UIRect rect;
    UIPageViewGetAnnotRect(pageView, annot, &rect);
    UIPageViewInvalidateRect(pageView, &rect);
}

void UIAnnotHandlerNotifyAnnotRemovedFromSelection(UIAnnotHandler* handler, PDAnnot annot,
                                                   UIPageView* pageView) {
    // The null test must come first, because RT_HAS looks into the record. Callers may thus pass a
    // null handler, and nothing happens.
    if (handler && RT_HAS(handler, NotifyAnnotRemovedFromSelection))
        handler->NotifyAnnotRemovedFromSelection(handler, annot, pageView);
}

void UIAnnotHandlerNotifyAnnotAddedToSelection(UIAnnotHandler* handler, PDAnnot annot, UIPageView* pageView) {
    if (handler && RT_HAS(handler, NotifyAnnotAddedToSelection))
        handler->NotifyAnnotAddedToSelection(handler, annot, pageView);
}

void UIAnnotHandlerDoProperties(UIAnnotHandler* handler, PDAnnot annot, UIDoc* doc) {
    if (handler && RT_HAS(handler, DoProperties)) handler->DoProperties(handler, annot, doc);
}

RTBool DefaultAnnotHandlerDoClick(UIAnnotHandler* handler, PDAnnot annot, UIPageView* pageView, int16_t,
                                  int16_t, int16_t, int16_t clicks) {
    UIDoc* doc = UIPageViewGetUIDoc(pageView);
    // The click counts as handled even if the selection is locked. In that case the properties are
    // not shown either.
    if (!UIDocCanChangeSelection(doc)) return true;
    // Only a count of 1 selects. A count of 2 or 3 opens the properties without selecting, and
    // higher counts do nothing.
    if (clicks == 1 && !UIDocIsAnnotSelected(doc, annot)) UIDocSelectAnnot(doc, annot);
    if (clicks == 2 || clicks == 3) UIAnnotHandlerDoProperties(handler, annot, doc);
    return true;
}

RTBool DefaultAnnotHandlerAdjustCursor(UIAnnotHandler*, PDAnnot, UIPageView*, int16_t, int16_t) {
    UISysSetCursorID(kCursorArrow, true);
    return true;
}

RTBool DefaultAnnotHandlerInViewBBox(UIAnnotHandler* handler, UIPageView* pageView, PDAnnot annot, int16_t x,
                                     int16_t y) {
    UIRect box;
    // This calls the default box directly, not the handler's own GetViewBBox. A handler with a
    // different box therefore needs its own InViewBBox.
    DefaultAnnotHandlerGetViewBBox(handler, pageView, annot, &box);
    return PointInUIRect(x, y, &box);
}

void DefaultAnnotHandlerGetViewBBox(UIAnnotHandler*, UIPageView* pageView, PDAnnot annot, UIRect* box) {
    *box = {};
    FixedRect rect;
    // If the annotation has no usable Rect, the box keeps the zeros set above.
    if (PDAnnotGetRect(annot, &rect)) UIPageRectToDevice(pageView, &rect, box);
}

void DefaultAnnotHandlerNotifyAnnotRemovedFromSelection(UIAnnotHandler*, PDAnnot annot,
                                                        UIPageView* pageView) {
    InvalidateAnnot(pageView, annot);
}

void DefaultAnnotHandlerNotifyAnnotAddedToSelection(UIAnnotHandler*, PDAnnot annot, UIPageView* pageView) {
    InvalidateAnnot(pageView, annot);
}

void DefaultAnnotHandlerDraw(UIAnnotHandler*, PDAnnot, UIPageView*) {}
void DefaultAnnotHandlerDoProperties(UIAnnotHandler*, PDAnnot, UIDoc*) {}
RTAtom DefaultAnnotHandlerGetType(UIAnnotHandler*) { return atom::null; }
void DefaultAnnotHandlerNotifyDestroy(UIAnnotHandler* handler) { RTfree(handler); }

RTBool MissingAnnotHandlerDoClick(UIAnnotHandler* handler, PDAnnot annot, UIPageView* pageView, int16_t x,
                                  int16_t y, int16_t modifiers, int16_t clicks) {
    // For an annotation that is not shown, the result is false, which tells the caller that the
    // click was not handled.
    return !IsInvisible(annot) &&
           DefaultAnnotHandlerDoClick(handler, annot, pageView, x, y, modifiers, clicks);
}

RTBool MissingAnnotHandlerAdjustCursor(UIAnnotHandler* handler, PDAnnot annot, UIPageView* pageView,
                                       int16_t x, int16_t y) {
    return !IsInvisible(annot) && DefaultAnnotHandlerAdjustCursor(handler, annot, pageView, x, y);
}

// The box is empty for an annotation that is not shown, the whole Rect if there is an appearance,
// and otherwise a square for the icon at the top left corner of the Rect.
void MissingAnnotHandlerGetViewBBox(UIAnnotHandler* handler, UIPageView* pageView, PDAnnot annot,
                                    UIRect* box) {
    constexpr int32_t kIconSize = 32;
    *box = {};
    if (IsInvisible(annot) || !PDAnnotIsValid(annot)) {
        // The annotation is not drawn. Tell the user if that is because it marks words but has no appearance.
        PDPage* page = UIPageViewGetPage(pageView);
        // A "Popup" or an annotation hidden by its flag also gets here, but leaves without a
        // report.
        if (page && IsMarkWithoutAppearance(annot)) PDPageReport(page, kErrorNoAppearance);
        return;
    }
    DefaultAnnotHandlerGetViewBBox(handler, pageView, annot, box);
    if (PDAnnotHasAppearances(annot)) return;
    // The icon has a fixed size in device units, whatever the size of the Rect. A box of (20, 20,
    // 120, 100) becomes (20, 20, 52, 52), and a box only 10 units wide grows to 32.
    box->right = Narrow(box->left + kIconSize);
    box->bottom = Narrow(box->top + kIconSize);
}

void MissingAnnotHandlerNotifyAnnotRemovedFromSelection(UIAnnotHandler*, PDAnnot annot,
                                                        UIPageView* pageView) {
    InvalidateAnnot(pageView, annot);
}

void MissingAnnotHandlerNotifyAnnotAddedToSelection(UIAnnotHandler*, PDAnnot annot, UIPageView* pageView) {
    InvalidateAnnot(pageView, annot);
}

void MissingAnnotHandlerDraw(UIAnnotHandler* handler, PDAnnot annot, UIPageView* pageView) {
    // This returns before the box is computed, so drawing never reports a missing appearance
    // itself.
    if (IsInvisible(annot)) return;
    UIRect box;
    MissingAnnotHandlerGetViewBBox(handler, pageView, annot, &box);
    // The icon is chosen only if there are no appearances at all. If there are some but none can
    // be obtained for the current state, nothing is drawn, and the box is still the whole Rect.
    // Only the icon shows whether the annotation is selected.
    if (!PDAnnotHasAppearances(annot))
        UIPageViewDrawIcon(pageView, kPageIconMissing, &box, IsSelected(pageView, annot));
    else if (LumObj form; PDAnnotGetAppearance(annot, &form))
        UIPageViewDrawLumObj(pageView, form, &box);
}

void MissingAnnotHandlerDoProperties(UIAnnotHandler*, PDAnnot annot, UIDoc* doc) {
    // A double click gets here through DefaultAnnotHandlerDoClick and UIAnnotHandlerDoProperties.
    // The alert receives the subtype, so that the user learns what could not be handled.
    if (!IsInvisible(annot)) UIDocAlertMissing(doc, kTextUnknownAnnot, PDAnnotGetSubtype(annot));
}

// This type marks the record as the fallback for subtypes without a handler, so it must stay
// "Unknown".
RTAtom MissingAnnotHandlerGetType(UIAnnotHandler*) { return atom::Unknown; }
void MissingAnnotHandlerNotifyDestroy(UIAnnotHandler* handler) { RTfree(handler); }

void UIAppRegisterDefaultAnnotHandlers() {
    // The initializers must follow the order of the fields in UIAnnotHandler. `size` keeps its
    // default, the full size of the record, and the procedures not named here, such as InViewBBox
    // and GetLayer, stay null.
    RegisterBuiltInHandler({
        .DoClick = MissingAnnotHandlerDoClick,
        .AdjustCursor = MissingAnnotHandlerAdjustCursor,
        .GetViewBBox = MissingAnnotHandlerGetViewBBox,
        .NotifyAnnotRemovedFromSelection = MissingAnnotHandlerNotifyAnnotRemovedFromSelection,
        .NotifyAnnotAddedToSelection = MissingAnnotHandlerNotifyAnnotAddedToSelection,
        .Draw = MissingAnnotHandlerDraw,
        .GetType = MissingAnnotHandlerGetType,
        .NotifyDestroy = MissingAnnotHandlerNotifyDestroy,
        .DoProperties = MissingAnnotHandlerDoProperties,
    });
}
