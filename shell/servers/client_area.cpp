/*
 * Fills the inside of a frame: a toolbar strip along one side and, in the rest, either the view of
 * a document or the empty view. Each view of this class has one ClientArea, which Create allocates
 * and Destroy frees. Requests arrive in SetValue as tagged values. It changes the ClientArea and
 * then requests a resize, so that LayOut can place the children again. ShowBar sends such values
 * to the current frame or, if there is none, changes the defaults that Create reads.
 */
#include "shell/servers/client_area.h"

#include "platform/windows/controls/frames/frame.h"
#include "platform/windows/queue.h"
#include "shell/frames.h"
#include "shell/language.h"
#include "shell/servers/events.h"
#include "shell/servers/menus.h"
#include "shell/servers/servers.h"
#include "viewer/app/app.h"
#include "viewer/base/guards.h"
#include "viewer/base/system.h"
#include "viewer/doc/doc_views.h"
#include "viewer/doc/view_def.h"
#include "viewer/menus/toolbar.h"
#include "viewer/view/view.h"
#include "viewer/view/window.h"

#include <optional>

namespace shell {

namespace {

struct Bars {
    bool toolbar = true, menubar = true;
};
// Changed only while there is no current frame. Hiding a bar in an open frame therefore does not
// affect later frames.
Bars barsOfNewFrames;

// While no document is shown, `content` and `empty` are the same view. The pointers to children
// become null in ChildRemoved, so the code must expect null in them.
struct ClientArea {
    HWND frame;
    UIView *toolbar = nullptr, *menubar = nullptr, *empty = nullptr, *content = nullptr;
    UIDoc* document = nullptr;
    Bars shown;
    // Has a value exactly while full screen is on.
    std::optional<Bars> beforeFullScreen;

    // For the toolbar, this only records the state, and the next LayOut applies it. The menu bar
    // is a window of its own, so it is moved out of the frame or back at once, and the frame is
    // told to update its menu.
    void ShowBars(Bars wanted) {
        shown.toolbar = wanted.toolbar;
        if (std::exchange(shown.menubar, wanted.menubar) == wanted.menubar) return;
        WinSetParent(WindowOf(menubar), shown.menubar ? frame : HWND_OBJECT);
        WinSendMsg(frame, WM_UPDATEFRAME, FCF_MENU, 0);
    }

    void SetContent(UIView* view) {
        // `content` changes before the old view is destroyed. ChildRemoved clears each field that
        // equals the removed child, so it cannot clear the new content. Setting the same view
        // again destroys nothing.
        UIView* before = std::exchange(content, view ? view : empty);
        if (before != empty && before != content) UIViewDestroy(before);
        // The view `empty` is visible only while the frame has no document. While it is hidden, it still gets
        // the view mode of the document, such as full screen. This mode is reset before the view is shown.
        // Otherwise, the view could have no status row.
        if (empty && content == empty) UIViewSetValueChildren(empty, viewer::kDocViewMode, kMainViewNormal);
        UIViewShow(empty, content == empty);
        if (UIWindow* window = ViewerWindowOf(frame); window && !view)
            UIWindowSetTitle(window, Text(kTextApplicationTitle).c_str());
    }

    void SetFullScreen(bool on) {
        // A second request to turn full screen on must not get further, or it would save the
        // hidden bars as the state to restore. With bars {true, false}, turning it on saves that
        // pair and shows {false, false}, and turning it off brings back {true, false}.
        if (on == beforeFullScreen.has_value()) return;
        if (on) beforeFullScreen = shown;
        ShowBars(on ? Bars{false, false} : *std::exchange(beforeFullScreen, std::nullopt));
    }
};

ClientArea* AreaOf(UIView* view) { return viewer::ClassData<ClientArea>(view); }

RTWord Create(UIView* view, RTWord frame) {
    auto* area = new ClientArea{HWND(frame)};
    UIToolBarViewParams params = {UIAppGetToolBar()};
    area->toolbar = UIViewCreate("UIToolBarView", WordOf(&params), nullptr, view);
    if (area->toolbar) UIToolBarAddView(params.toolbar, area->toolbar);
    // The menu bar gets the address of the handle, while the empty view below gets the handle
    // itself.
    area->menubar = UIViewCreate(kMenubarViewClass, WordOf(&area->frame), nullptr, view);
    area->content = area->empty = UIViewCreate(kEmptyViewClass, frame, nullptr, view);
    // `shown` starts with both bars true, so the menu bar is moved only if the default hides it.
    area->ShowBars(barsOfNewFrames);
    return WordOf(area);
}

void Destroy(UIView* view) {
    const std::unique_ptr<ClientArea> area(AreaOf(view));
    // The frame's record can outlive this view, so it must not keep a pointer to it. The record
    // may also be gone already.
    if (UILFrame* record = UILFindFrame(area->frame)) record->clientView = nullptr;
}

void ChildRemoved(UIView* view, UIView* child) {
    ClientArea* area = AreaOf(view);
    if (!area) return;
    if (child == area->toolbar) UIToolBarRemoveView(UIAppGetToolBar(), child);
    // The loop does not stop at the first match, because the empty view can be in both `empty` and
    // `content`.
    for (UIView** part : {&area->toolbar, &area->menubar, &area->empty, &area->content})
        if (*part == child) *part = nullptr;
}

void SetValue(UIView* view, int32_t tag, RTWord value) {
    ClientArea& area = *AreaOf(view);
    switch (tag) {
    case kClientAreaContent: area.SetContent(AddressOf<UIView>(value)); break;
    case kClientAreaDocument:
    // Both tags store the document and pass it to the toolbar, which knows it only by its own tag.
    case kToolBarViewDoc:
        area.document = AddressOf<UIDoc>(value);
        UIViewSetValue(area.toolbar, kToolBarViewDoc, value);
        break;
    // ShowBars takes the state of both bars, so the one that is not meant is passed on unchanged.
    case kClientAreaToolBarShown: area.ShowBars({value != 0, area.shown.menubar}); break;
    case kClientAreaMenubarShown: area.ShowBars({area.shown.toolbar, value != 0}); break;
    case kClientAreaFullScreen: area.SetFullScreen(value != 0); break;
    }
    UIViewResize(view);
}

RTWord GetValue(UIView* view, int32_t tag) {
    const ClientArea& area = *AreaOf(view);
    switch (tag) {
    // Without a document, this is the empty view and not null.
    case kClientAreaContent: return WordOf(area.content);
    case kClientAreaDocument: return WordOf(area.document);
    case kClientAreaToolBarShown: return area.shown.toolbar;
    case kClientAreaMenubarShown: return area.shown.menubar;
    }
    return 0;
}

// Cuts the strip for the toolbar off one side of the rectangle `*rest`, and returns the strip.
UIRect32 CutBand(UIRect32* rest, RTWord side) {
    UIRect32 band = *rest;
    switch (side) {
    // The chained assignment gives both rectangles the same edge, so they neither overlap nor
    // leave a gap. If the thickness were 30 and the width 800, the strip would span 770 to 800 and
    // the rest would end at 770.
    case kToolBarRight: rest->right = band.left = band.right - kToolBarThickness; break;
    case kToolBarLeft: rest->left = band.right = band.left + kToolBarThickness; break;
    case kToolBarBottom: rest->bottom = band.top = band.bottom - kToolBarThickness; break;
    default: rest->top = band.bottom = band.top + kToolBarThickness;
    }
    return band;
}

void LayOut(UIView* view, int32_t width, int32_t height) {
    const ClientArea* area = AreaOf(view);
    if (!area) return; // called while Create is still creating the menu bar
    UIRect32 rest = {0, 0, width, height};
    const UIRect32 band =
        area->shown.toolbar ? CutBand(&rest, UIViewGetValue(area->toolbar, kToolBarViewSide)) : UIRect32{};
    if (area->toolbar) UIViewSetParentRect(area->toolbar, &band);
    if (area->content) UIViewSetParentRect(area->content, &rest);
}

constexpr UIViewHandler kHandler = {.name = kClientAreaClass,
                                    .CreateHandlerData = Create,
                                    .DestroyHandlerData = Destroy,
                                    .SetValue = SetValue,
                                    .GetValue = GetValue,
                                    .DoSize = LayOut,
                                    .ChildRemoved = ChildRemoved,
                                    .DoDrop = OpenDroppedFiles};

RTBool ToolBarIsShown(UIToolBar*) {
    // Without a frame, the answer comes from the same setting that ShowBar would change.
    return CurrentFrame() ? UIViewGetValue(CurrentFrame()->clientView, kClientAreaToolBarShown) != 0
                          : barsOfNewFrames.toolbar;
}

constexpr UIToolBarServer kToolBarServer = {
    .show = [](UIToolBar*) { ShowBar(kClientAreaToolBarShown, true); },
    .hide = [](UIToolBar*) { ShowBar(kClientAreaToolBarShown, false); },
    .isVisible = ToolBarIsShown};

} // namespace

void ShowBar(UILClientAreaValue bar, bool shown) {
    if (CurrentFrame())
        UIViewSetValue(CurrentFrame()->clientView, bar, shown);
    else
        (bar == kClientAreaToolBarShown ? barsOfNewFrames.toolbar : barsOfNewFrames.menubar) = shown;
}

void OpenDroppedFiles(UIView* view, RTWord dropData, int32_t, int32_t) {
    std::vector<std::string> paths; // read all, because opening the first file may destroy the view
    // With the index -1, the query returns the number of files instead of a path.
    for (int32_t i = 0; i < UIViewQueryDragAndDrop(view, dropData, -1, nullptr, 0); i++) {
        char path[1024];
        UIViewQueryDragAndDrop(view, dropData, i, path, sizeof path);
        paths.push_back(path);
    }
    const viewer::CursorScope wait(kCursorWait);
    for (const std::string& path : paths) OpenInOwnFrame(path.c_str());
}

void RegisterClientArea() { UIViewRegisterHandler(&kHandler); }
void RegisterToolBarServer() { UIToolBarRegisterServer(&kToolBarServer); }

} // namespace shell
