/*
 * Connects form widgets to the viewer, which calls the procedures here for clicks, keys, pointer
 * movement, selection and drawing. Each procedure first asks whether the form is being edited, and
 * if so hands the event to the form tool or does little itself. Otherwise it passes the event to
 * the procedures for the widget's kind, many of which are optional, and runs the widget's triggers
 * around them. Triggers can close the document or turn the page, so code that continues after one
 * checks its ViewWatch again.
 */
#include "plugins/forms/fillin/annot_handler.h"

#include "platform/windows/message.h"
#include "plugins/forms/actions/triggers.h"
#include "plugins/forms/fillin/feedback.h"
#include "plugins/forms/fillin/focus.h"
#include "plugins/forms/frame/frame.h"
#include "plugins/forms/model/widget.h"
#include "plugins/forms/tool/form_tool.h"
#include "plugins/forms/tool/widget_editing.h"
#include "plugins/forms/widgets/kind.h"
#include "plugins/forms/widgets/on_screen.h"
#include "plugins/web/support/plug_in.h"
#include "viewer/annots/annot_handler.h"
#include "viewer/app/app.h"
#include "viewer/doc/doc.h"
#include "viewer/doc/selection.h"
#include "viewer/page/annotations.h"
#include "viewer/page/page_view.h"
#include "viewer/tools/tool.h"

namespace forms {
namespace {

bool IsEditing(UIPageView* pageView) { return FormsToolCanEdit(UIPageViewGetUIDoc(pageView)); }
// Widgets can be filled in only while the hand tool is active. With another tool, clicks and keys
// are reported as not handled.
bool CanFill(LumObj annot) {
    return UIToolGetType(UIAppGetActiveTool()) == names::Hand && AcceptsInput(annot);
}

// Returns the handler for a widget's kind, or one without procedures if the kind is unknown.
const FormsWidgetTypeHandler& KindOf(LumObj annot) {
    // Static, because the function returns a reference to it. Its procedures are null, so callers
    // must test each procedure before they call it.
    static constexpr FormsWidgetTypeHandler kNone;
    const FormsWidgetTypeHandler* kind = HandlerOf(annot);
    return kind ? *kind : kNone;
}

// --- The pointer ---------------------------------------------------------------------------------

// Follows the mouse pointer after a press on a widget, and shows the widget pressed while the pointer is
// inside. Returns whether the mouse button was released inside the widget.
bool TrackPress(UIPageView* pageView, LumObj annot) {
    const ViewWatch doc(UIPageViewGetUIDoc(pageView));
    const int32_t pageNum = UIPageViewGetPageNum(pageView);
    // Runs on every way out, including the early return after the trigger, so no widget stays
    // recorded as pressed.
    const AtExit forget(ForgetPressed);
    ShowPressed(pageView, annot, true);
    RunTrigger(doc.Get(), annot, names::D);
    // The action for D may have closed the document or turned the page. Then `annot` is no longer
    // what the user is pressing, and the press counts as released outside.
    if (!doc || UIPageViewGetPageNum(pageView) != pageNum) return false;

    const bool inside = TrackPointer(pageView, WidgetRect(pageView, annot),
                                     [&](bool pressed) { ShowPressed(pageView, annot, pressed); });
    // With highlight T, the widget is not set back here and keeps the look that the tracking gave
    // it last.
    if (!doc || FormsWidgetGetHighlight(annot) == names::T) return inside;
    // If the pointer was released outside, the callback has already shown the widget as not
    // pressed.
    if (inside) ShowPressed(pageView, annot, false);
    // ShowPressed can invert the widget's colors when it shows the widget pressed, and invert them a second
    // time when the press is over. If the widget's action has drawn the widget in between, the colors are
    // wrong now, so the widget is drawn again.
    if (doc && FormsHasTriggerAction(annot, names::D))
        FormsInvalidateWidget(pageView, annot, 0, kInvalidateWhole);
    return inside;
}

RTBool DoClick(UIAnnotHandler*, PDAnnot annot, UIPageView* pageView, int16_t x, int16_t y, int16_t modifiers,
               int16_t clicks) {
    if (IsEditing(pageView)) return EditingClick(pageView, annot, x, y, clicks);
    if (!CanFill(annot)) return false;
    const ViewWatch doc(UIPageViewGetUIDoc(pageView));
    const FormsWidgetTypeHandler& kind = KindOf(annot);
    // Must be read before GiveFocus, which can change the answer. A click in a widget that is
    // already selected, for example to move the caret in a text, goes only to the kind's `click`
    // and does not run D and U again.
    const bool isNew = !FormsWidgetIsSelectedByKind(doc.Get(), annot);
    if (isNew) {
        // Kinds that track the press run D inside TrackPress. For the others it runs here, and the
        // click goes on without waiting for the release.
        if (!kind.tracksPress)
            RunTrigger(doc.Get(), annot, names::D);
        else if (!TrackPress(pageView, annot))
            return true;
        // The old selection ends before the new widget gets the focus. Either step can run code
        // that closes the document, so `doc` is tested before each one.
        if (doc) EndFormSelection(doc.Get());
        if (doc && !kind.noFocus) GiveFocus(pageView, annot);
    }
    if (doc && kind.click) kind.click(annot, pageView, x, y, modifiers, clicks);
    if (isNew) RunTrigger(doc.Get(), annot, names::U);
    return true;
}

RTBool AdjustCursor(UIAnnotHandler*, PDAnnot annot, UIPageView* pageView, int16_t x, int16_t y) {
    if (IsEditing(pageView)) return EditingCursor(pageView, annot, x, y);
    if (!CanFill(annot)) return false;
    const FormsWidgetTypeHandler* kind = HandlerOf(annot);
    // Uses HandlerOf instead of KindOf to tell two cases apart. For an unknown kind, the result is
    // true and the cursor stays as it is. For a known kind without `adjustCursor`, it is false,
    // and the viewer may choose the cursor.
    return !kind || (kind->adjustCursor && kind->adjustCursor(annot, pageView, x, y));
}

// Does not ask CanFill, so E and X also run when another tool is active or the widget accepts no
// input.
template <bool enters> void CursorCrosses(UIAnnotHandler*, PDAnnot annot, UIPageView* pageView) {
    if (IsEditing(pageView)) return;
    const ViewWatch doc(UIPageViewGetUIDoc(pageView));
    ShowHovered(pageView, annot, enters);
    RunTrigger(doc.Get(), annot, enters ? names::E : names::X);
}

// --- Keys, selection, drawing --------------------------------------------------------------------

RTBool DoKeyDown(UIAnnotHandler*, PDAnnot annot, uint16_t key, int16_t modifiers) {
    // The viewer passes no page view with a key, so it is taken from the active document.
    UIDoc* doc = UIAppGetActiveDoc();
    UIPageView* pageView = doc ? UIDocGetPageView(doc) : nullptr;
    if (!pageView) return false;
    // Must come before the key is passed on, so that both EditingKey and NavigateFields see one
    // form of this key: Tab with Shift.
    if (key == kKeyBackTab) key = kKeyTab, modifiers |= kModifierShift;
    if (IsEditing(pageView)) return EditingKey(pageView, annot, key, modifiers);
    if (!CanFill(annot)) return false;

    // These keys belong to the navigation and never reach the kind's `key`, whatever the kind is.
    if (key == kKeyTab || key == kKeyEscape || key == kKeyEnter || key == kKeyNewline) {
        NavigateFields(pageView, annot, uint8_t(key), modifiers);
        return true;
    }
    const FormsWidgetTypeHandler& kind = KindOf(annot);
    if (kind.key) kind.key(annot, key == kKeySpace ? ' ' : key, modifiers);
    // A key counts as handled if the kind has a `key` procedure, even if that procedure ignored
    // it.
    return kind.key != nullptr;
}

RTBool TakeFocus(UIAnnotHandler*, UIPageView* pageView, int16_t modifiers) {
    const bool canFill = FormsDocHasForm(UIDocGetPDDoc(UIPageViewGetUIDoc(pageView))) && !IsEditing(pageView);
    return canFill && ReturnFocus(pageView, modifiers);
}

template <bool selected> void SelectionChanged(UIAnnotHandler*, PDAnnot annot, UIPageView* pageView) {
    const bool editing = IsEditing(pageView);
    if (editing) FormsInvalidateWidget(pageView, annot, 0, kInvalidateWhole);
    const FormsWidgetTypeHandler& kind = KindOf(annot);
    // While the form is edited, a kind is not told that its widget was selected, so it does not
    // start filling in. It is still told when the selection ends, so that it can finish what it
    // began before.
    if (kind.selectionChanged && !(editing && selected)) kind.selectionChanged(pageView, annot, selected);
}

void Draw(UIAnnotHandler*, PDAnnot annot, UIPageView* pageView) {
    if (IsEditing(pageView)) return DrawForEditing(pageView, annot);
    const FormsWidgetTypeHandler& kind = KindOf(annot);
    // The stored appearance N is drawn if the kind has no `draw`, or if its `draw` returns false.
    if (!kind.draw ||
        !kind.draw(annot, pageView, FormsWidgetIsSelectedByKind(UIPageViewGetUIDoc(pageView), annot)))
        DrawAppearance(pageView, names::N, annot);
}

// Keeps the selected widget in step with the view after scrolling, zooming or turning the page. If
// its page is out of sight, the selection is cleared instead.
void FollowView(UIPageView* pageView, LumObj annot, int16_t change) {
    const int32_t pageNum = UIPageViewGetSelectedAnnotPageNum(pageView);
    if (!UIPageViewPageNumIsVisible(pageView, pageNum)) {
        UIDocClearSelection(UIPageViewGetUIDoc(pageView), true);
        return;
    }
    const OnPage onItsPage(pageView, pageNum);
    const FormsWidgetTypeHandler& kind = KindOf(annot);
    // A kind without `zoomChanged` gets `viewMoved` for a zoom too, so a kind that treats both
    // alike needs only that one.
    if ((change & kPageViewZoomChanged) && kind.zoomChanged)
        kind.zoomChanged(pageView, change, annot);
    else if (kind.viewMoved)
        kind.viewMoved(pageView, annot);
}

void OnPageViewDidChange(UIPageView* pageView, int16_t change, RTWord) {
    const ViewWatch doc(UIPageViewGetUIDoc(pageView));
    if (!doc) return;
    if (const LumObj selected = SelectedAnnot(doc.Get()); IsWidgetDict(selected))
        FollowView(pageView, selected, change);
    // FollowView can clear the selection, which runs other procedures, so the document is checked
    // again. The rest applies only to a new page, not to scrolling or zooming.
    if (!doc || !(change & kPageViewPageChanged)) return;
    if (IsEditing(pageView))
        EndTabOrderMode(pageView);
    else if (FormsDocHasForm(UIDocGetPDDoc(doc.Get())))
        FocusFirstFieldWhenDrawn(pageView);
}

RTAtom FormsWidgetHandlerType(UIAnnotHandler*) { return names::Widget; }
Fixed FormsWidgetHandlerLayer(UIAnnotHandler*, PDAnnot) { return kFixedOne; }
void DoProperties(UIAnnotHandler*, PDAnnot annot, UIDoc* doc) { EditProperties(doc, annot); }

} // namespace

void RegisterWidgetHandler() {
    // Static, because the viewer is given its address and uses it long after this function has
    // returned.
    static UIAnnotHandler handler = {
        .DoClick = PlugSupCallback(DoClick),
        .AdjustCursor = PlugSupCallback(AdjustCursor),
        .NotifyAnnotRemovedFromSelection = PlugSupCallback(SelectionChanged<false>),
        .NotifyAnnotAddedToSelection = PlugSupCallback(SelectionChanged<true>),
        .Draw = PlugSupCallback(Draw),
        .GetType = PlugSupCallback(FormsWidgetHandlerType),
        .DoProperties = PlugSupCallback(DoProperties),
        .DoKeyDown = PlugSupCallback(DoKeyDown),
        .GetLayer = PlugSupCallback(FormsWidgetHandlerLayer),
        .CursorEnter = PlugSupCallback(CursorCrosses<true>),
        .CursorLeave = PlugSupCallback(CursorCrosses<false>),
        .TakeFocus = PlugSupCallback(TakeFocus),
    };
    UIAppRegisterAnnotHandler(&handler);
    PlugSupListen<kUIPageViewDidChange>(OnPageViewDidChange);
    RegisterFocusListeners();
}

} // namespace forms
