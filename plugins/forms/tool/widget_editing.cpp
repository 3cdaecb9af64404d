/*
 * Carries out what the user does to a widget while the form can be edited. EditingClick selects
 * the widget and then gives it a place in the tab order, opens its properties or drags it;
 * EditingKey edits, renumbers or moves it or goes to the next one. While gNextTabPlace is set,
 * clicks set the order, keys are refused and DrawForEditing adds numbers. The tab order is the
 * order of the widgets in the page's list of annotations, so moving a widget in that list changes
 * it. Properties are applied while a WidgetMark exists.
 */
#include "plugins/forms/tool/widget_editing.h"

#include "platform/windows/drawing/drawing.h"
#include "platform/windows/drawing/text.h"
#include "plugins/forms/base/editing_host.h"
#include "plugins/forms/fillin/controls.h"
#include "plugins/forms/fillin/focus.h"
#include "plugins/forms/frame/frame.h"
#include "plugins/forms/model/tree.h"
#include "plugins/forms/model/values.h"
#include "plugins/forms/model/widget.h"
#include "plugins/forms/tool/dialogs.h"
#include "plugins/forms/tool/form_tool.h"
#include "plugins/forms/widgets/contents.h"
#include "plugins/forms/widgets/kind.h"
#include "plugins/forms/widgets/on_screen.h"
#include "plugins/web/support/preferences.h"
#include "shell/machine_port.h"
#include "viewer/base/system.h"
#include "viewer/doc/doc.h"
#include "viewer/doc/selection.h"
#include "viewer/page/annotations.h"
#include "viewer/page/drag.h"
#include "viewer/page/page_view_server.h"

#include <utility>

namespace forms {
namespace {

constexpr uint32_t kBlack = 0x000000, kRed = 0xFF0000;
constexpr int32_t kCursorSizeFalling = 1204, kCursorSizeRising = 1205;
constexpr char kPrefSection[] = "Properties", kPrefLastKind[] = "LastWidgetTypeCreated";

bool CtrlIsDown() { return UISysGetModifiers() & kModifierControl; }

// Sets the flag kStateWidgetMark of a widget until the end of a scope. Without this flag, the functions that
// apply the properties of a widget leave most of them unchanged, such as the name and the border.
class WidgetMark {
public:
    explicit WidgetMark(LumObj annot) : annot_(annot) {
        FormsFieldSetWidgetMark(FormsFieldFromAnnot(annot), true);
    }
    ~WidgetMark() {
        // The field is looked up again, so the flag is cleared on the field that the widget
        // belongs to by then. Errors must not leave a destructor.
        RTTryInCleanUp([&] { FormsFieldSetWidgetMark(FormsFieldFromAnnot(annot_), false); });
    }
    // A copy would clear the flag at its own end, while the original still needs it.
    WidgetMark(const WidgetMark&) = delete;

private:
    const LumObj annot_;
};

// Makes a new appearance by setting the value that the field already has, so the value stays the
// same. The mark has to come before the update.
void Regenerate(LumObj annot) {
    FormField* field = FormsFieldFromAnnot(annot);
    FormsFieldMarkForAppearance(field);
    UpdateWidget(field, FormsFieldGetValue(field));
}

// --- The pointer -----------------------------------------------------------------------------------

int32_t TabNumber(UIPageView* pageView, LumObj annot) {
    // Counts from 0 and only among widgets. For an annotation that is not in the list, the result
    // is the number of widgets.
    const std::vector<LumObj> widgets = WidgetsOf(UIPageViewGetPage(pageView));
    return int32_t(std::ranges::find_if(widgets, [&](LumObj other) { return LumObjEqual(other, annot); }) -
                   widgets.begin());
}

void MoveInList(UIPageView* pageView, LumObj annot, int32_t place) {
    PDPage* page = UIPageViewGetPage(pageView);
    const int32_t index = PDPageGetAnnotIndex(page, annot);
    if (index == place) return;
    // The flag covers both steps, since the widget is on no page between them. As errors are
    // caught, it is cleared in any case.
    FormsWidgetSetBusy(annot, true);
    RTIgnoreErrors([&] {
        RemoveAnnotFromPage(page, index);
        // InsertAnnot wants the index of the annotation before the new place, and the count no
        // longer includes the removed one. With two others left, place 0 gives -1, which is before
        // the first, and place 5 gives 1, which is behind the last.
        InsertAnnot(page, std::min(place, PDPageGetNumAnnots(page)) - 1, annot);
    });
    FormsWidgetSetBusy(annot, false);
    InvalidateWidgets(pageView);
}

void Drag(UIPageView* pageView, LumObj annot, int16_t x, int16_t y) {
    const UIRect start = WidgetRect(pageView, annot);
    const Handle handle = FormsRectHitHandle(start, x, y);
    const UICursor before = UISysGetCursor();
    // Shows whether the drag will copy or move. At a handle, the pointer stays as it is, because
    // Ctrl has no effect on resizing.
    if (handle == kNoHandle) ShowToolPointer(CtrlIsDown() ? kPointerCopy : kPointerMove);
    UIRect end = start;
    UIPageViewDragRect(pageView, x, y, &start, &end, int16_t(handle), nullptr);
    UISysSetCursor(before);
    // A press without a movement must not snap, or selecting a widget that lies between whole
    // units would shift it. Snapping can also bring the rectangle back to its start, hence the
    // second comparison.
    if (end != start) FormsSnapDeviceRect(pageView, end);
    if (end == start) return;

    // Ctrl is read again after the drag, so its state at the release decides between moving and
    // copying.
    if (handle != kNoHandle || !CtrlIsDown()) {
        FormsSetWidgetRect(pageView, end, annot);
        // Only a new size needs a new appearance; a moved widget keeps its own.
        if (handle != kNoHandle) Regenerate(annot);
        return;
    }
    FixedRect box;
    UIPageDeviceRectToPage(pageView, &end, &box);
    const LumObj copy = CopyWidget(annot, UIPageViewGetPage(pageView), box);
    // If copying has failed, the original stays selected.
    if (!LumObjIsNull(copy)) FormsSelectWidget(UIPageViewGetUIDoc(pageView), copy);
}

// --- Keys ------------------------------------------------------------------------------------------

void SelectNext(UIPageView* pageView, LumObj annot, int16_t modifiers) {
    LumObj next;
    {
        // The switch to the page ends with this block, before the view scrolls to the widget
        // found.
        const OnPage onItsPage(pageView, UIPageViewGetSelectedAnnotPageNum(pageView));
        next = NextTabStop(pageView, annot, modifiers);
    }
    if (LumObjIsNull(next)) return BeepForNoTabStop();
    ScrollIntoView(pageView, next);
    FormsSelectWidget(UIPageViewGetUIDoc(pageView), next);
}

// Increases the number after the last period of a field's name by `step`. Appends ".0" if there is no period.
void Renumber(UIPageView* pageView, LumObj annot, int step) {
    FormsWidgetProps properties = FormsWidgetPropsNew(annot);
    std::string& name = properties.name;
    const size_t dot = name.rfind('.');
    // Called only if there is a period. Text without digits counts as 0, so "a.b" becomes "a.1"
    // with a step of 1, and "a.9" becomes "a.10". The limits keep the sum far from overflowing 64
    // bits.
    const auto number = [&] {
        return std::clamp<int64_t>(std::strtoll(&name[dot + 1], nullptr, 10), INT32_MIN, INT32_MAX);
    };
    name = dot == name.npos ? name + ".0" : name.substr(0, dot + 1) + std::to_string(number() + step);
    const WidgetMark mark(annot);
    // If the new name is refused, the error is dropped without a message.
    RTIgnoreErrors([&] { FormsWidgetPropsApply(properties, annot); });
    InvalidateWidgets(pageView);
}

// Moves a widget by one unit of the page, or only its right and bottom edges if `resize` is true. If the
// widget is rotated, the directions of the arrow keys are rotated, too.
void Nudge(LumObj annot, uint16_t key, bool resize) {
    // Each key gives a step of one unit in one direction, with y pointing up: Right is (1, 0), and
    // Down is (0, -1).
    int dx = (key == kKeyRight) - (key == kKeyLeft), dy = (key == kKeyUp) - (key == kKeyDown);
    // Each quarter turn makes (dx, dy) into (-dy, dx). In a widget rotated by 90 degrees, Right
    // (1, 0) becomes (0, 1) and moves it up the page; at 180 degrees it becomes (-1, 0).
    for (int turned = 0; turned < FormsGetRotation(annot); turned += 90) dx = -std::exchange(dy, dx);
    FixedRect rect;
    PDAnnotGetRect(annot, &rect);
    const auto move = [](Fixed& edge, int units) { edge = FixedAdd(edge, IntToFixed(units)); };
    // These edges move in both cases. Without rotation, Shift+Up therefore raises the bottom edge
    // and makes the widget one unit less high.
    move(rect.right, dx), move(rect.bottom, dy);
    if (!resize) move(rect.left, dx), move(rect.top, dy);
    SetAnnotRect(annot, rect);
    if (resize) Regenerate(annot);
}

// --- Drawing and properties --------------------------------------------------------------------------

void DrawLabel(UIPageView* pageView, const UIRect& rect, int32_t color, const std::string& text) {
    const RTWord word = UIPageViewGetMachinePort(pageView);
    if (!word) return;
    // The port is given back on every way out from here on.
    const AtExit free([&] { UIPageViewFreeMachinePort(pageView, word); });
    const auto* port = reinterpret_cast<const UILMachinePort*>(word);
    RECTL whole;
    WinQueryWindowRect(port->window, &whole);
    const UIRect r = InWindow(pageView, rect);
    // The window system counts y upward from the bottom edge, the page view downward from the top.
    // In a window 400 high, a rectangle from 10 to 30 gets the bottom 370 and the top 390.
    RECTL place = {r.left, whole.yTop - r.bottom, r.right, whole.yTop - r.top};
    WinDrawText(port->space, int32_t(text.size()), text.c_str(), &place, color, 0, DT_CENTER | DT_VCENTER);
}

RTAtom FormsReadLastWidgetKind() {
    std::string kind;
    // Until a kind has been stored, new widgets start as text fields.
    return PlugSupPrefs(kPrefSection).Read(kPrefLastKind, "s", {&kind}) ? RTAtomFromString(kind.c_str())
                                                                        : names::Text;
}

void FormsWriteLastWidgetKind(RTAtom kind) {
    PlugSupPrefs(kPrefSection).Write(kPrefLastKind, "s", {RTAtomGetString(kind)});
}

void RemoveSelectedWidget(UIDoc* doc, LumObj annot) {
    // The number is read before the selection is cleared, because it is that of the selected
    // annotation's page.
    const int32_t pageNum = UIPageViewGetSelectedAnnotPageNum(UIDocGetPageView(doc));
    UIDocClearSelection(doc, true);
    const PDPagePtr page(PDDocAcquirePage(UIDocGetPDDoc(doc), pageNum));
    RemoveAnnotFromPage(page.get(), PDPageGetAnnotIndex(page.get(), annot));
}

} // namespace

bool EditingClick(UIPageView* pageView, LumObj annot, int16_t x, int16_t y, int16_t clicks) {
    UIDoc* doc = UIPageViewGetUIDoc(pageView);
    if (!FormsWidgetIsSelected(doc, annot)) FormsSelectWidget(doc, annot);
    if (gNextTabPlace) {
        // With Ctrl, the widget keeps its place and the numbering goes on from it: after a Ctrl
        // click on the third widget, the next place is 3, counted from 0.
        if (!CtrlIsDown()) MoveInList(pageView, annot, *gNextTabPlace);
        // Read after the move, so that it counts from where the widget is now.
        gNextTabPlace = TabNumber(pageView, annot) + 1;
        return true;
    }
    if (clicks > 1)
        UIDocDoSelectionProperties(doc);
    else
        Drag(pageView, annot, x, y);
    return false;
}

bool EditingKey(UIPageView* pageView, LumObj annot, uint16_t key, int16_t modifiers) {
    // In tab order mode, no key may change or deselect the widget, so all are left to the caller.
    if (gNextTabPlace) return false;
    switch (key) {
    case kKeyNewline:
    case kKeyEnter: EditProperties(UIPageViewGetUIDoc(pageView), annot); return true;
    case kKeyTab: SelectNext(pageView, annot, modifiers); return true;
    case '+':
    case '-': Renumber(pageView, annot, key == '+' ? 1 : -1); return true;
    case kKeyLeft:
    case kKeyRight:
    case kKeyUp:
    case kKeyDown: Nudge(annot, key, modifiers & kModifierShift); return true;
    default: return false;
    }
}

bool EditingCursor(UIPageView* pageView, LumObj annot, int16_t x, int16_t y) {
    // Indexed by the handle, so the order must match that of the Handle values: first no handle,
    // then the four corners. Corners 1 and 3 share one pointer, as do 2 and 4.
    constexpr int32_t kCursors[] = {kCursorArrow, kCursorSizeFalling, kCursorSizeRising, kCursorSizeFalling,
                                    kCursorSizeRising};
    // Only a selected widget can be resized or moved by a drag right away, so others leave the
    // pointer to the caller.
    if (gNextTabPlace || !FormsWidgetIsSelected(UIPageViewGetUIDoc(pageView), annot)) return false;
    UISysSetCursor(UISysGetStandardCursor(kCursors[FormsRectHitHandle(WidgetRect(pageView, annot), x, y)]));
    return true;
}

void DrawForEditing(UIPageView* pageView, LumObj annot) {
    const bool selected = FormsWidgetIsSelected(UIPageViewGetUIDoc(pageView), annot);
    const uint32_t color = selected ? kRed : kBlack;
    const UIRect rect = WidgetRect(pageView, annot);
    DrawLabel(pageView, rect, CLR_BLACK, FormsGetFieldName(annot));
    FormsDrawWidgetOutline(pageView, annot, color, 1, {}, selected);
    if (!gNextTabPlace) return;
    // The box for the number is 15 by 14 pixels and lies one pixel inside the corner. Clipping
    // keeps it within a smaller widget: at a width of 10, it ends at left + 10.
    UIRect box = MakeRect(rect.left + 1, rect.top + 1, rect.left + 16, rect.top + 15);
    FormsRectClip(rect, box, &box);
    FillRect(pageView, box, color);
    // The number shown starts with 1, while TabNumber counts from 0.
    DrawLabel(pageView, box, CLR_WHITE, std::to_string(TabNumber(pageView, annot) + 1));
}

void EditProperties(UIDoc* view, LumObj annot) {
    if (!FormsToolCanEdit(view)) return;
    // A widget that has just been dragged out has no kind yet. It starts with the kind that was
    // confirmed last.
    const bool isNew = FormsGetWidgetKind(annot) == kNoAtom;
    const FormsWidgetTypeHandler* kind =
        isNew ? FormsFindWidgetType(FormsReadLastWidgetKind()) : HandlerOf(annot);
    if (!kind) return;
    const WidgetMark mark(annot);
    const auto properties = kind->newProperties
                                ? kind->newProperties(annot)
                                : std::make_unique<FormsWidgetProps>(FormsWidgetPropsNew(annot));
    // A new widget has no kind that could be read from it, so the dialog gets it from here.
    properties->kind = kind->getKind();
    if (!Confirmed(gEditingDialogs.properties, view, *properties, annot, isNew)) {
        // Canceling removes a new widget again but leaves an existing one as it was.
        if (isNew) RemoveSelectedWidget(view, annot);
        return;
    }
    // Looked up again, because the user may have chosen another kind in the dialog. A kind without
    // its own function gets only the common properties.
    kind = FormsFindWidgetType(properties->kind);
    (kind && kind->applyProperties ? kind->applyProperties : FormsWidgetPropsApply)(*properties, annot);
    FormsWriteLastWidgetKind(properties->kind);
    InvalidateWidgets(UIDocGetPageView(view));
}

// Returns null on any error. The copy is put on the page last, so a failed attempt leaves no
// widget there.
LumObj CopyWidget(LumObj source, PDPage* page, const FixedRect& rect) {
    LumObj copy;
    const RTErrorCode error = RTTry([&] {
        copy = CreateAnnot(page, names::Widget, rect);
        RemoveEntry(copy, names::F);
        if (!FormsFieldDuplicate(copy, FormsFieldFromAnnot(source), nullptr)) Raise(kErrorBadParameter);
        // The entry must name the page of the copy, which can differ from that of the source.
        if (Has(copy, names::P)) LumDictPut(copy, names::P, PDPageGetLumObj(page));
        InsertAnnot(page, kBehindLastAnnot, copy);
    });
    // `copy` is already set if a later step has failed, so the error decides and not the object.
    return error ? LumObj() : copy;
}

std::vector<LumObj> WidgetsOf(PDPage* page) {
    // A null page gives an empty list. Annotations of other types are dropped, and the rest keep
    // their order, on which TabNumber relies.
    std::vector<LumObj> widgets =
        page ? Elements(Entry(PDPageGetLumObj(page), RTAtomFromString("Annots"))) : std::vector<LumObj>();
    std::erase_if(widgets, [](LumObj annot) { return !IsWidgetDict(annot); });
    return widgets;
}

} // namespace forms
