// Passes events to a tool, and adds a tool to the menu and the toolbar.
#include "docmodel/security/security.h"
#include "support/atom.h"
#include "support/error.h"
#include "support/extensions/extension.h"
#include "viewer/app/app.h"
#include "viewer/base/calls.h"
#include "viewer/base/geometry.h"
#include "viewer/base/strings.h"
#include "viewer/base/system.h"
#include "viewer/doc/doc.h"
#include "viewer/doc/selection.h"
#include "viewer/menus/menus.h"
#include "viewer/menus/toolbar_records.h"
#include "viewer/page/annotations.h"
#include "viewer/page/drag.h"
#include "viewer/tools/built_in_tools.h"

using namespace viewer;

// Calls the procedures of a tool record for callers who need not test its pointers, and connects
// tools to the menu and the toolbar. A null tool or an absent procedure mostly means that the
// event is not handled, but the cursor has a fallback. A menu item or button works through a
// Command, which pairs each procedure with a word of client data. ToolCommand stores the tool's
// address in that word, and StdExecute and StdComputeMarked turn it back into a pointer, so the
// record must outlive the item and the button.
RTAtom UIToolGetType(UITool* tool) {
    RTAtom type = kNoAtom;
    // The assignment is inside the guarded call, so an error in getType leaves kNoAtom in place.
    if (tool && tool->getType) RTIgnoreErrors([&] { type = tool->getType(tool); });
    return type;
}

RTBool UIToolIsPersistent(UITool* tool) {
    // A null tool or one without isPersistent counts as persistent, whereas an error in
    // isPersistent gives false.
    if (!tool || !tool->isPersistent) return true;
    RTBool isPersistent = false;
    RTIgnoreErrors([&] { isPersistent = tool->isPersistent(tool); });
    return isPersistent;
}

RTBool UIToolDoClick(UITool* tool, UIPageView* pageView, int16_t x, int16_t y, int16_t modifiers,
                     int16_t clicks) {
    // This call is not guarded, so an error that the tool raises passes on to the caller.
    return tool && tool->doClick && tool->doClick(tool, pageView, x, y, modifiers, clicks);
}

// Tools do not get clicks of the right button, because these open the context menu.
RTBool UIToolDoRightClick(UITool*, UIPageView*, int16_t, int16_t, int16_t, int16_t) { return false; }

RTBool UIToolDoKeyDown(UITool* tool, uint16_t key, int16_t modifiers) {
    return tool && tool->doKeyDown && tool->doKeyDown(tool, key, modifiers);
}

RTBool UIToolAdjustCursor(UITool* tool, UIPageView* pageView, int16_t x, int16_t y) {
    if (!tool) return false;
    // A tool with its own adjustCursor must itself let annotations go first, as the call below
    // does for the others.
    if (tool->adjustCursor) return tool->adjustCursor(tool, pageView, x, y);
    if (!UIPageViewDeferAdjustToAnnot(pageView, x, y)) UISysSetCursorID(tool->cursorID, true);
    return true;
}

void UIToolDoLeave(UITool* tool, UIPageView* pageView) {
    if (tool && RT_HAS(tool, doLeave)) tool->doLeave(tool, pageView);
}

// The Option key is read when the command runs, so the same item can activate the tool either way.
void StdExecute(RTWord tool) { UIAppSetActiveTool(FromWord<UITool*>(tool), !UISysOptionKeyIsDown()); }

RTBool StdComputeMarked(RTWord tool) {
    // Without an active document no tool is marked, even if one is active.
    return UIAppGetActiveDoc() && UIAppGetActiveTool() == FromWord<UITool*>(tool);
}

RTBool StdComputeEnabled(RTWord permission) {
    UIDoc* doc = UIAppGetActiveDoc();
    return doc && (!permission || UIDocCheckPermission(doc, int32_t(permission)));
}

RTBool StdComputeEnabledSelChange(RTWord permission) {
    // The order matters: the first test is false without an active document, so the second gets a
    // document.
    return StdComputeEnabled(permission) && UIDocCanChangeSelection(UIAppGetActiveDoc());
}

namespace viewer {

Command ToolCommand(UITool* tool) {
    const auto data = ToWord(tool);
    return {{StdExecute, data}, {StdComputeEnabled, 0}, {StdComputeMarked, data}};
}

Command SelectionToolCommand(UITool* tool) {
    Command command = ToolCommand(tool);
    // Replaces the permission 0, for which any active document is enough. The other two procedures
    // still get the tool.
    command.enabled = {StdComputeEnabledSelChange, kMayCopy};
    return command;
}

void AddToolMenuItem(const ToolMenuItem& description, const Command& command) {
    const UIMenuPtr menu(UIMenubarAcquireMenuByName(UIAppGetMenubar(), "Tools"));
    if (!menu) return;
    const UIMenuItemPtr item(UIMenuItemNew(Text(description.title).c_str(), description.name, nullptr, false,
                                           description.key, kModifierOption | kModifierShift,
                                           UISysGetStandardIcon(description.icon), gRTExtension));
    UIMenuItemSetHelpText(item.get(), Text(description.help).c_str());
    UIMenuItemSetAllowedInFullScreen(item.get(), description.allowedInFullScreen);
    UIMenuItemSetExecuteProc(item.get(), command.execute.procedure, command.execute.clientData);
    UIMenuItemSetComputeEnabledProc(item.get(), command.enabled.procedure, command.enabled.clientData);
    UIMenuItemSetComputeMarkedProc(item.get(), command.marked.procedure, command.marked.clientData);

    const UIMenuItemPtr groupEnd(UIMenuAcquireMenuItemByName(menu.get(), "endToolsGroup"));
    // The item takes the index of the marker "endToolsGroup" and pushes it down, so items keep the
    // order of the calls. If the marker is at 4, the first item gets 4 and the next one 5.
    UIMenuAddMenuItem(menu.get(), item.get(),
                      groupEnd ? UIMenuGetMenuItemIndex(menu.get(), groupEnd.get()) : kMenuAppend);
}

void AddToolButton(const char* name, int16_t location, TextId help, StandardIcon icon,
                   const Command& command) {
    UIToolBar* toolbar = UIAppGetToolBar();
    if (!toolbar) return;
    AddBuiltInButton(toolbar, {name, location, help, icon, command},
                     UIToolBarGetButtonByName(toolbar, atom::endToolsGroup));
}

bool MayCopy(UIDoc* doc) { return UIDocCheckPermission(doc, kMayCopy); }

void BeginNewSelection(UIPageView* pageView) {
    UIDocClearSelection(UIPageViewGetUIDoc(pageView), true);
    // Clearing the selection can end with the document closed, so the view is asked for it again
    // before drawing.
    if (UIPageViewGetUIDoc(pageView)) UIPageViewDrawNow(pageView);
}

FixedRect DragOutPageRect(UIPageView* pageView, int16_t x, int16_t y) {
    UIRect dragged = {};
    // If the button is already up, this was a mere click: `dragged` stays empty, and so does the
    // result.
    if (UISysMouseIsStillDown() && UIPageViewGetUIDoc(pageView))
        UIPageViewDragOutNewRect(pageView, x, y, &dragged);
    FixedRect rect = emptyFixedRect;
    // The document may have been closed during the drag, and then there is no page to convert the
    // rectangle to.
    if (UIPageViewGetUIDoc(pageView) && !IsEmpty(dragged)) UIPageDeviceRectToPage(pageView, &dragged, &rect);
    return rect;
}

} // namespace viewer
