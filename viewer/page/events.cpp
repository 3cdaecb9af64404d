// Handles clicks, pointer movements and keys in a page view.
//
// A click or a pointer movement is offered to the registered procedures, then to the active tool, and then to
// the annotation under the pointer. In a continuous layout, the page under the pointer is the current one
// meanwhile.
#include "docmodel/text/text_select.h"
#include "viewer/annots/annot_handler.h"
#include "viewer/annots/articles.h"
#include "viewer/app/app.h"
#include "viewer/base/alerts.h"
#include "viewer/base/preferences.h"
#include "viewer/base/system.h"
#include "viewer/commands/commands.h"
#include "viewer/commands/menu_loader.h"
#include "viewer/doc/full_screen.h"
#include "viewer/menus/menus.h"
#include "viewer/page/annotations.h"
#include "viewer/page/controls/controls.h"
#include "viewer/page/history.h"
#include "viewer/page/internals.h"
#include "viewer/page/proc_list.h"
#include "viewer/tools/text_selection.h"
#include "viewer/tools/tool.h"

using namespace viewer;

namespace {

UIProcList<UIPageViewClickProc> clickProcs;
UIProcList<UIPageViewCursorProc> cursorProcs;

bool IsInEmptyCell(UIPageView* pageView, int32_t x, int32_t y) {
    return UIPageViewCellAtPoint(pageView, x, y) != UIPageViewPageAtPoint(pageView, x, y);
}

// Converts the point (viewX, viewY) from view space to the device space of the page there, and calls `handle`
// with the result. During the call, that page is the current one. In a continuous layout, the previous page
// then becomes current again, unless `handle` has gone to another page. Errors are dropped.
template <class Handle> void OnPageUnder(UIPageView* pageView, int32_t viewX, int32_t viewY, Handle handle) {
    const Attachment attached(pageView);
    RTIgnoreErrors([&] {
        const int32_t pageNum = UIPageViewPageAtPoint(pageView, viewX, viewY);
        PageSwitch onThatPage(pageView, pageNum);
        const AtExit keepNewPage([&] {
            if (pageView->pageNum != pageNum || !pageView->layout.columnsOn) onThatPage.Stay();
        });
        int16_t x, y;
        UIPageViewPoint32ToPoint(pageView, viewX, viewY, &x, &y);
        if (attached && pageView->page) handle(x, y);
    });
}

// Calls `handle` for a click at the point (x, y) in view space. The parameters of `handle` are the position
// of the click in the device space of the page under this point. During the call, that page is the current
// one.
//
// In a continuous layout, the controls around the page are updated afterwards, because the click may have
// scrolled the view.
template <class Handle> void ClickOnPageUnder(UIPageView* pageView, int32_t x, int32_t y, Handle handle) {
    const Attachment attached(pageView);
    const bool wasSwitched = std::exchange(pageView->operations.tempPageSwitch, pageView->layout.columnsOn);
    OnPageUnder(pageView, x, y, handle);
    if (!attached) return;
    pageView->operations.tempPageSwitch = wasSwitched;
    if (pageView->layout.columnsOn) UIPageViewUpdateUIExtras(pageView, 0);
}

void DispatchClick(UIPageView* pageView, int16_t x, int16_t y, int16_t modifiers, int16_t clicks) {
    const Attachment attached(pageView);
    const auto ask = [&](UIPageViewClickProc procedure, RTWord clientData) {
        return procedure(pageView, x, y, modifiers, clicks, clientData);
    };
    if (AskInTurn(clickProcs, pageView, ask) ||
        UIToolDoClick(UIAppGetActiveTool(), pageView, x, y, modifiers, clicks))
        return;
    if (attached) UIPageViewDeferClickToAnnot(pageView, x, y, modifiers, clicks);
}

void DispatchCursor(UIPageView* pageView, int16_t x, int16_t y) {
    const auto ask = [&](UIPageViewCursorProc procedure, RTWord clientData) {
        return procedure(pageView, x, y, clientData);
    };
    if (AskInTurn(cursorProcs, pageView, ask))
        LeaveHoveredAnnot();
    else if (!UIToolAdjustCursor(UIAppGetActiveTool(), pageView, x, y))
        UIPageViewDeferAdjustToAnnot(pageView, x, y);
}

// Shows the context menu of the page. If the pointer is on selected text, shows the menu of the application
// instead, which has a command for copying.
void ShowContextMenu(UIPageView* pageView, int16_t x, int16_t y) {
    PDTextSelect* text = UIPageViewGetTextSelection(pageView);
    const bool isOnText = text && UIPageViewPointInText(pageView, x, y, text);
    const UIMenuPtr menu(isOnText ? nullptr : UIMenuNewFromTable(UIPagePopUpTable, ToWord(pageView->doc)));
    if (menu)
        PopUpAtMouse(pageView, menu.get(), true, 0);
    else
        UIAppDoRightButton(pageView->view);
}

} // namespace

void UIPageViewRegisterForClicks(UIPageViewClickProc procedure, RTWord clientData) {
    UIProcListAdd(&clickProcs, procedure, clientData);
}
void UIPageViewUnregisterForClicks(UIPageViewClickProc procedure) {
    UIProcListRemove(&clickProcs, procedure);
}

void UIPageViewRegisterForAdjustCursor(UIPageViewCursorProc procedure, RTWord clientData) {
    UIProcListAdd(&cursorProcs, procedure, clientData);
}
void UIPageViewUnregisterForAdjustCursor(UIPageViewCursorProc procedure) {
    UIProcListRemove(&cursorProcs, procedure);
}

RTBool viewer::PageViewDoClick(UIView* view, int32_t viewX, int32_t viewY, int32_t clicks,
                               int32_t modifiers) {
    UIPageView* pageView = PageViewOf(view);
    if (!HasPage(pageView) || IsInEmptyCell(pageView, viewX, viewY)) return true;
    ClickOnPageUnder(pageView, viewX, viewY, [&](int16_t x, int16_t y) {
        DispatchClick(pageView, x, y, int16_t(modifiers), int16_t(clicks));
    });
    return true;
}

RTBool viewer::PageViewDoRightClick(UIView* view, int32_t viewX, int32_t viewY, int32_t, int32_t) {
    UIPageView* pageView = PageViewOf(view);
    if (!HasPage(pageView) || UIDocIsExternal(pageView->doc)) return false;
    if (UIDocIsFullScreenDoc(pageView->doc)) return true;
    ClickOnPageUnder(pageView, viewX, viewY, [&](int16_t x, int16_t y) { ShowContextMenu(pageView, x, y); });
    return true;
}

RTBool viewer::PageViewDoAdjustCursor(UIView* view, int32_t viewX, int32_t viewY) {
    static bool isAdjusting = false;
    UIPageView* pageView = PageViewOf(view);
    if (!HasPage(pageView) || isAdjusting || pageView->operations.extrasDeferred || UISysMouseIsStillDown())
        return true;
    const ScopedValue adjusting(isAdjusting, true);
    const UIListenerScope closeLater; // many functions adjust the cursor while they use the document
    // Moving the pointer must not make the viewer wait for a page that has not been loaded yet.
    const bool isUnread = pageView->layout.columnsOn && pageView->drawing.unfinished &&
                          IsSlowFile(UIPageViewGetDoc(pageView)) &&
                          UIPageViewPageAtPoint(pageView, viewX, viewY) != pageView->pageNum;
    if (isUnread || IsInEmptyCell(pageView, viewX, viewY))
        UISysSetCursorID(kCursorArrow, true);
    else
        OnPageUnder(pageView, viewX, viewY, [&](int16_t x, int16_t y) { DispatchCursor(pageView, x, y); });
    return true;
}

void UIPageViewAdjustThatCursor(UIPageView*) { UIViewAdjustThatCursor(); }

void viewer::PageViewDoLeave(UIView* view) {
    UIPageView* pageView = PageViewOf(view);
    if (!HasPage(pageView)) return;
    UIToolDoLeave(UIAppGetActiveTool(), pageView);
    LeaveHoveredAnnot();
}

void viewer::PageViewDoSize(UIView* view, int32_t, int32_t) {
    UIPageView* pageView = PageViewOf(view);
    if (!HasPage(pageView)) return;
    int16_t& depth = ViewHistoryState().resizeDepth;
    const ScopedValue resizing(depth, depth + 1);
    UIPageViewZoomTo(pageView, pageView->zoomType, pageView->zoom);
}

void UIPageViewDoClickInFullScreen(UIPageView* pageView) {
    const int32_t last = PageCount(pageView) - 1;
    if (last < 1) return;
    const bool goesBack = UISysShiftKeyIsDown();
    if (pageView->pageNum != (goesBack ? 0 : last))
        (goesBack ? UIPageViewGoToPrevAtIdle : UIPageViewGoToNextAtIdle)(pageView);
    else if (PrefFlag(kPrefWrapSlideShowPages))
        (goesBack ? UIPageViewGoToLastAtIdle : UIPageViewGoToFirstAtIdle)(pageView);
}

namespace {

constexpr uint16_t kKeyF1 = 0x8020;

template <UIScrollCode code> void Scroll(UIPageView* pageView) { UIPageViewDoScroll(pageView, code, 0); }
void LeaveThread(UIPageView* pageView) {
    if (IsReadingThread(pageView)) UIPageViewSetThreadIndex(pageView, kNoThread);
}

template <int16_t modifiers> void FocusAnnot(UIPageView* pageView) {
    UIAppEnumAnnotHandlers(
        [](UIAnnotHandler* handler, RTWord view) -> RTBool {
            const Attachment attached(PageViewOf(view));
            return !RT_HAS(handler, TakeFocus) ||
                   (!handler->TakeFocus(handler, PageViewOf(view), modifiers) && attached);
        },
        ToWord(pageView));
}
void ShowHelp(UIPageView*) { UIAppDoHelpMenu(kHelpFileGuide); }

constexpr struct {
    uint16_t key;
    void (*plain)(UIPageView* pageView);
    void (*shifted)(UIPageView* pageView);
} kKeyCommands[] = {
    {kKeyNewline, UIPageViewReadPageDown, UIPageViewReadPageUp},
    {kKeyEnter, UIPageViewReadPageDown, UIPageViewReadPageUp},
    {kKeyRight, UIPageViewGoToNextAtIdle, Scroll<kScrollLineRight>},
    {kKeyDown, UIPageViewGoToNextAtIdle, Scroll<kScrollLineDown>},
    {kKeyLeft, UIPageViewGoToPrevAtIdle, Scroll<kScrollLineLeft>},
    {kKeyUp, UIPageViewGoToPrevAtIdle, Scroll<kScrollLineUp>},
    {kKeyPageUp, UIPageViewReadPageUp, UIPageViewReadPageUp},
    {kKeyPageDown, UIPageViewReadPageDown, UIPageViewReadPageDown},
    {kKeyHome, UIPageViewGoToFirstAtIdle, UIPageViewGoToFirstAtIdle},
    {kKeyEnd, UIPageViewGoToLastAtIdle, UIPageViewGoToLastAtIdle},
    {kKeyEscape, LeaveThread, LeaveThread},
    {kKeyTab, FocusAnnot<0>, FocusAnnot<kModifierShift>},
    {kKeyBackTab, FocusAnnot<kModifierShift>, FocusAnnot<kModifierShift>},
    {kKeyF1, ShowHelp, ShowHelp},
};

} // namespace

RTBool UIPageViewDoKeyDown(UIPageView* pageView, uint16_t key, int16_t modifiers) {
    if (!IsOnSomePage(pageView)) return false;
    const Attachment attached(pageView);
    if (pageView->page && UIToolDoKeyDown(UIAppGetActiveTool(), key, modifiers)) return true;
    if (!attached) return true;
    for (const auto& command : kKeyCommands) {
        if (command.key != key) continue;
        const RTErrorCode error =
            RTTry([&] { (modifiers & kModifierShift ? command.shifted : command.plain)(pageView); });
        if (error) UIAlertError(kAlertContextNone, error);
        return true;
    }
    return false;
}
