/*
 * Registers the tool with which the user drags out new widgets and, in a host that can edit, adds
 * its toolbar button and menu items. DoClick takes a press on the page, adds an annotation for the
 * dragged rectangle and opens its properties through the selection; HandOver then switches to
 * another tool unless this one is persistent. The callbacks share the global `tool`. They also
 * share gNextTabPlace with the code for clicks on widgets: while it is set, clicks number widgets
 * and create none. RegisterFormTool fills in the callbacks before it adds the button, which reuses
 * one of them.
 */
#include "plugins/forms/tool/form_tool.h"

#include "objects/progress.h"
#include "plugins/forms/base/editing_host.h"
#include "plugins/forms/base/text.h"
#include "plugins/forms/frame/frame.h"
#include "plugins/forms/model/widget.h"
#include "plugins/forms/tool/dialogs.h"
#include "plugins/forms/tool/widget_editing.h"
#include "plugins/forms/widgets/on_screen.h"
#include "plugins/web/support/plug_in.h"
#include "plugins/web/support/resources.h"
#include "viewer/app/app.h"
#include "viewer/base/preferences.h"
#include "viewer/base/system.h"
#include "viewer/doc/doc.h"
#include "viewer/doc/selection.h"
#include "viewer/menus/menus.h"
#include "viewer/menus/toolbar.h"
#include "viewer/page/annotations.h"
#include "viewer/page/drag.h"
#include "viewer/tools/tool.h"

#include <utility>

namespace forms {
namespace {

// kStringFields has no value of its own and so gets 148, one more than kStringDuplicate. An entry
// inserted between the two would shift it.
enum { kStringTool = 18, kStringHelp = 59, kStringDuplicate = 147, kStringFields, kStringTabOrder = 150 };
constexpr int kToolIcon = 200;
constexpr int32_t kCursorCross = 1000;
// ToolEnabled only tests whether this is zero. The value itself is not passed on to MayEditForm.
constexpr RTWord kNeedsPermission = 0x28;

// The host keeps the address of the one instance, and the callbacks use `tool` directly instead of
// their UITool argument.
struct FormsTool : UITool {
    bool persistent = false;
    HBITMAP icon = 0;
    UIToolButton* button = nullptr;
    std::unordered_map<int, HPOINTER> pointers; // loaded when they are first shown
} tool;

// Returns null unless the active document can be edited, so callers need only one test for the
// document and its view.
UIPageView* PageViewToEdit() {
    UIDoc* doc = UIAppGetActiveDoc();
    return FormsToolCanEdit(doc) ? UIDocGetPageView(doc) : nullptr;
}

// --- The tool --------------------------------------------------------------------------------------

// Shows hidden widgets if `show` is true. They are shown while the form tool is active, because the user can
// edit them, too.
void ShowHiddenWidgets(bool show) {
    UIAppSetPreference(kPrefFitAnnotations, show);
    for (UIDoc* doc : OpenViews()) {
        // Errors are caught for each view separately, so that a failure in one does not keep the
        // others from being drawn again.
        RTIgnoreErrors([&] {
            UIDocClearSelection(doc, true);
            if (UIPageView* pageView = UIDocGetPageView(doc)) InvalidateWidgets(pageView);
        });
    }
}

void Activate(UITool*, RTBool persistent) {
    // Without an active document nothing changes, not even tool.persistent.
    if (!UIAppGetActiveDoc()) return;
    tool.persistent = persistent;
    ShowHiddenWidgets(true);
}

void Deactivate(UITool*) {
    // The place is reset before ShowHiddenWidgets draws the widgets again, so the tab numbers
    // disappear without a call of EndTabOrderMode.
    gNextTabPlace.reset();
    ShowHiddenWidgets(false);
}

// A widget at the point takes the click in any case. An annotation of another type takes it only
// if the Option key is up, so with that key the user can drag out a widget on top of, say, a link.
bool AnnotTakesClick(UIPageView* pageView, int16_t x, int16_t y) {
    PDAnnot annot;
    return UIPageViewIsAnnotAtPoint(pageView, x, y, &annot) &&
           (IsWidgetDict(annot) || !(UISysGetModifiers() & kModifierOption));
}

// Adds a widget to the current page, and returns it. Returns null in a host that cannot add annotations.
LumObj AddWidget(UIPageView* pageView, UIRect rect) {
    LumObj widget;
    UIPageViewBeginOperation(pageView);
    // Errors must not leave this block, because the operation begun above has to be ended. After a
    // failure `widget` is still null, which is what the caller tests.
    RTIgnoreErrors([&] {
        FixedRect box;
        FormsSnapDeviceRect(pageView, rect);
        UIPageDeviceRectToPage(pageView, &rect, &box);
        widget = AddNewAnnot(UIPageViewGetPage(pageView), kBehindLastAnnot, names::Widget, box);
    });
    UIPageViewEndOperation(pageView);
    return widget;
}

// Leaves the tool after one use unless it is persistent. The tool used before comes back only if
// it is persistent itself; otherwise the default tool becomes active.
void HandOver() {
    UITool* last = UIAppGetLastActiveTool();
    if (!tool.persistent)
        UIAppSetActiveTool(last && UIToolIsPersistent(last) ? last : UIAppGetDefaultTool(), true);
}

RTBool DoClick(UITool*, UIPageView* pageView, int16_t x, int16_t y, int16_t, int16_t) {
    constexpr int kLargestClick = 8;
    UIDoc* doc = UIPageViewGetUIDoc(pageView);
    if (!FormsToolCanEdit(doc) || AnnotTakesClick(pageView, x, y)) return false;
    // In tab order mode, a click beside the widgets ends the mode and creates nothing.
    if (gNextTabPlace) return EndTabOrderMode(pageView), true;
    // If the button is already up again, there is nothing to drag, and the click only hands over
    // to the next tool.
    if (UISysMouseIsStillDown()) {
        UIRect rect;
        UIPageViewDragOutNewRect(pageView, x, y, &rect);
        // Both sides must be small for the drag to count as a click: 8 by 8 only clears the
        // selection, while 9 by 2 creates a widget. The tool stays active after such a click.
        if (rect.right - rect.left <= kLargestClick && rect.bottom - rect.top <= kLargestClick)
            return UIDocClearSelection(doc, true), true;
        const LumObj widget = AddWidget(pageView, rect);
        const auto describe = [&] {
            FormsSelectWidgetByKind(doc, widget);
            UIDocDoSelectionProperties(doc);
        };
        // RTTry returns an error code, so this return is taken if the properties have failed, and
        // the tool stays active. On success, and also if no widget was added, HandOver follows.
        if (!LumObjIsNull(widget) && RTTry(describe)) return true;
    }
    HandOver();
    return true;
}

// Applies the same test for annotations as DoClick, so the pointer agrees with what a press would
// do. Where the document cannot be edited, it sets the arrow but returns false.
RTBool AdjustCursor(UITool*, UIPageView* pageView, int16_t x, int16_t y) {
    if (UIAppGetActiveTool() != &tool || AnnotTakesClick(pageView, x, y)) return false;
    const bool canEdit = FormsToolCanEdit(UIPageViewGetUIDoc(pageView));
    if (canEdit && gNextTabPlace)
        ShowToolPointer(kPointerTabOrder);
    else
        UISysSetCursor(UISysGetStandardCursor(canEdit ? kCursorCross : kCursorArrow));
    return canEdit;
}

// --- Its commands ----------------------------------------------------------------------------------

void SelectTool(RTWord) { UIAppSetActiveTool(&tool, !(UISysGetModifiers() & kModifierOption)); }
RTBool ToolMarked(RTWord) { return FormsToolCanEdit(UIAppGetActiveDoc()); }

// Serves the tool, the button and the menu item. Each passes kNeedsPermission as its client data;
// with zero, the permission of the document would not be checked.
RTBool ToolEnabled(RTWord permission) {
    UIDoc* doc = UIAppGetActiveDoc();
    return doc && !UIDocIsExternal(doc) && (!permission || MayEditForm(UIDocGetPDDoc(doc)));
}

RTBool DuplicateEnabled(RTWord) {
    UIDoc* doc = UIAppGetActiveDoc();
    // PageViewToEdit comes first, so the other calls are made only for a document that can be
    // edited.
    return PageViewToEdit() && PDDocGetNumPages(UIDocGetPDDoc(doc)) > 1 && IsWidgetDict(SelectedAnnot(doc));
}

void CopyToPages(UIPageView* pageView, LumObj widget, PageRange range) {
    PDDoc* doc = UIDocGetPDDoc(UIPageViewGetUIDoc(pageView));
    const int32_t own = UIPageViewGetSelectedAnnotPageNum(pageView);
    // The range from the dialog is cut to the pages that exist: {-3, 99} becomes {0, 4} in a
    // document of five pages. If nothing is left, the loop does not run.
    range = {std::max(range.first, 0), std::min(range.last, PDDocGetNumPages(doc) - 1)};
    RTWord monitorData = 0, cancelData = 0;
    const RTProgressMonitor* monitor = UIAppGetDocProgressMonitor(&monitorData);
    const RTProgress progress(monitor, monitorData, range.last - range.first + 1);
    const UICancelProc cancel = UIAppGetCancelProc(&cancelData);
    // Cancellation is checked before each page. The copies made until then stay in the document.
    for (int32_t number = range.first; number <= range.last && !(cancel && cancel(cancelData)); number++) {
        // The page of the original is skipped, but it still counts for the progress.
        if (number != own)
            CopyWidget(widget, PDPagePtr(PDDocAcquirePage(doc, number)).get(),
                       FormsDictGetRect(widget, names::Rect));
        progress.Set(number - range.first + 1);
    }
}

void DuplicateExecute(RTWord) {
    UIDoc* doc = UIAppGetActiveDoc();
    if (!DuplicateEnabled(0)) return;
    PageRange range = {0, PDDocGetNumPages(UIDocGetPDDoc(doc)) - 1};
    // The dialog gets `range` by reference, so a changed range arrives here. It starts as the
    // whole document.
    if (!Confirmed(gEditingDialogs.duplicateOnPages, doc, range)) return;
    UIPageView* pageView = UIDocGetPageView(doc);
    UIPageViewBeginOperation(pageView);
    // Ends the operation on every way out, even if copying raises an error.
    const AtExit end([&] { RTTryInCleanUp([&] { UIPageViewEndOperation(pageView); }); });
    CopyToPages(pageView, SelectedAnnot(doc), range);
    InvalidateWidgets(pageView);
}

RTBool TabOrderEnabled(RTWord) {
    UIPageView* pageView = PageViewToEdit();
    return pageView && UIPageViewGetPage(pageView) && PDPageGetNumAnnots(UIPageViewGetPage(pageView)) > 1;
}

RTBool TabOrderMarked(RTWord) { return gNextTabPlace.has_value(); }

void TabOrderExecute(RTWord) {
    // The condition asks whether a place is set, not whether it differs from 0. A mode that has
    // just begun at place 0 is therefore ended by a second call, too.
    gNextTabPlace = gNextTabPlace ? std::nullopt : std::optional(0);
    if (UIPageView* pageView = PageViewToEdit()) InvalidateWidgets(pageView);
}

void AddToolButton() {
    UIToolBar* toolbar = UIAppGetToolBar();
    UIToolButton* button = tool.button =
        UIToolButtonNew(RTAtomFromString("VelxForm:WidgetTool"), tool.icon, true, false);
    UIToolButtonSetExecuteProc(button, PlugSupCallback(SelectTool), 0);
    UIToolButtonSetComputeEnabledProc(button, tool.computeEnabled, kNeedsPermission);
    UIToolButtonSetComputeMarkedProc(button, PlugSupCallback(ToolMarked), 0);
    UIToolButtonSetHelpText(button, LoadText(kStringHelp).c_str());
    UIToolBarAddButton(toolbar, button, true,
                       UIToolBarGetButtonByName(toolbar, RTAtomFromString("endToolsGroup")));
}

void AddMenuItems() {
    // The menu item comes after the item of the article tool. If there is none, it comes after the last tool.
    MenuPlace place = PlaceOfItem("Thread");
    // The index is lowered because the item is added at index + 1. If the separator is at 7, the
    // index becomes 6 and the item goes to 7, just before the separator.
    if (!place.menu) place = PlaceOfItem("endToolsGroup"), place.index--;
    if (place.menu) {
        FormsAddMenuItem(place.menu,
                         {.name = "VelxForm:Tool",
                          .title = kStringTool,
                          .execute = SelectTool,
                          .enabled = ToolEnabled,
                          .marked = ToolMarked,
                          .clientData = kNeedsPermission,
                          .longOnly = true,
                          .icon = tool.icon},
                         place.index + 1);
    }

    place = PlaceOfItem("endOleEditGroup");
    if (!place.menu) place = PlaceOfItem("endEditGroup");
    if (!place.menu) return;
    const UIMenuPtr fields(UIMenuNew("FieldsSubmenu", "VelxForm:FieldsSubmenu", gPlugIn.extension));
    FormsAddMenuItem(fields.get(),
                     {"VelxForm:Duplicate", kStringDuplicate, DuplicateExecute, DuplicateEnabled},
                     kMenuAppend);
    FormsAddMenuItem(fields.get(),
                     {"VelxForm:TabOrder", kStringTabOrder, TabOrderExecute, TabOrderEnabled, TabOrderMarked},
                     kMenuAppend);
    // Separator and submenu are added at the same index, the submenu last. With the place at 9,
    // the separator goes to 10 and is then pushed to 11 by the submenu.
    FormsAddMenuSeparator(place.menu, place.index + 1);
    FormsAddMenuItem(place.menu, {.name = "VelxForm:Fields", .title = kStringFields, .submenu = fields.get()},
                     place.index + 1);
}

} // namespace

void RegisterFormTool(bool canEdit) {
    tool.activate = PlugSupCallback(Activate);
    tool.deactivate = PlugSupCallback(Deactivate);
    tool.doClick = PlugSupCallback(DoClick);
    tool.adjustCursor = PlugSupCallback(AdjustCursor);
    // The plus sign turns the lambda into a plain function pointer.
    tool.getType = PlugSupCallback(+[](UITool*) { return names::Widget; });
    tool.isPersistent = PlugSupCallback(+[](UITool*) -> RTBool { return tool.persistent; });
    tool.computeEnabled = PlugSupCallback(ToolEnabled);
    tool.computeEnabledData = kNeedsPermission;
    UIAppRegisterTool(&tool);
    // The viewer has the registered tool, but no button and no menu items. The icon is loaded
    // first because both of them use it.
    if (!canEdit) return;
    tool.icon = PlugSupLoadBitmap(kToolIcon);
    AddToolButton();
    AddMenuItems();
}

void UnloadFormTool() {
    // The button goes before the icon it was created with. Each field is emptied as its resource
    // is freed, so a second call does nothing.
    if (tool.button) UIToolButtonDestroy(std::exchange(tool.button, nullptr));
    if (tool.icon) PlugSupDeleteBitmap(std::exchange(tool.icon, 0));
    for (const auto& [id, pointer] : std::exchange(tool.pointers, {})) PlugSupDestroyPointer(pointer);
}

void ShowToolPointer(ToolPointer id) {
    // The lookup adds a null entry for a new id, which the next line fills. A pointer that could
    // not be loaded stays null and is tried again at the next call.
    HPOINTER& pointer = tool.pointers[id];
    if (!pointer) pointer = PlugSupLoadPointer(id);
    UISysSetCursor(pointer);
}

void EndTabOrderMode(UIPageView* pageView) {
    // Draws again only if the mode was on, so the call costs nothing otherwise.
    if (std::exchange(gNextTabPlace, std::nullopt)) InvalidateWidgets(pageView);
}

void InvalidateWidgets(UIPageView* pageView) {
    const int32_t last = UIPageViewGetLastVisiblePageNum(pageView);
    // A negative first page number is raised to 0. If the last number is smaller than that,
    // nothing is drawn.
    for (int32_t number = std::max(UIPageViewGetFirstVisiblePageNum(pageView), 0); number <= last; number++) {
        // Switches the view to the page for one pass of the loop, so that UIPageViewGetPage and
        // the invalidation refer to it.
        const OnPage onThatPage(pageView, number);
        for (LumObj widget : WidgetsOf(UIPageViewGetPage(pageView)))
            FormsInvalidateWidget(pageView, widget, 0, kInvalidateWhole);
    }
}

} // namespace forms
