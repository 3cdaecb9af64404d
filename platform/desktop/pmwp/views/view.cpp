#include "platform/desktop/pmwp/views/view.h"

#include "platform/control/clock.h"
#include "platform/desktop/pmwp/workplace/workplace.h"
#include "platform/windows/controls/classes.h"
#include "platform/windows/controls/drag.h"
#include "platform/windows/controls/frames/frame.h"
#include "platform/windows/drawing/drawing.h"
#include "platform/windows/paint.h"
#include "platform/windows/pointer.h"
#include "platform/windows/queue.h"
#include "platform/windows/session.h"
#include "platform/windows/timer.h"

#include <algorithm>

namespace platform::desktop {

namespace {

constexpr uint32_t kRefreshTimer = 100;
constexpr uint64_t kPauseFactor = 8, kLongestPause = 500; // milliseconds
constexpr size_t kMaxDragged = 0xFFFF;

// The views, by their windows. The pointers are shared, because a view must exist until its running functions
// have returned, even if its window has been destroyed.
std::map<HWND, std::shared_ptr<View>>& ViewsByWindow() {
    static auto* views = new std::map<HWND, std::shared_ptr<View>>;
    return *views;
}

HWND FrameOf(HWND window) {
    const HWND parent = WinQueryWindow(window, QW_PARENT);
    return parent == HWND_DESKTOP ? window : parent;
}

} // namespace

void View::Register() {
    WinRegisterClass(kClientClass, Procedure, CS_SIZEREDRAW, 0);
    WinRegisterClass(kDesktopClass, Procedure, CS_SIZEREDRAW | CS_FRAME, 0);
}

void View::Attach(std::shared_ptr<View> view) {
    ViewsByWindow()[view->window_] = view;
    view->Refresh();
}

void View::TellAll(bool moved) {
    if (moved) LookAgain();
    for (const auto& [window, view] : ViewsByWindow()) moved ? view->RefreshSoon() : view->Redraw();
}

void ShowLateAnswers() {
    for (const auto& [window, view] : ViewsByWindow()) WinPostMsg(window, kMessageLateAnswers, 0, 0);
    for (HWND window : ChildWindows(HWND_DESKTOP)) // class libraries show objects, too
        if (IsOwnWindow(window)) WinInvalidateRect(window, nullptr, true);
}

View::View(HWND window, WPObject* object, uint32_t view) : window_(window), frame_(FrameOf(window)) {
    Show(object, view);
}

void View::Show(WPObject* object, uint32_t view) {
    if (object_) object_->wpDeleteFromObjUseList({view_, frame_});
    object_ = object;
    view_ = view;
    if (view != OPEN_DEFAULT) object->wpAddToObjUseList({view, frame_});
    TellAll(false); // an open folder has another icon
}

MRESULT View::Procedure(HWND window, uint32_t message, MPARAM mp1, MPARAM mp2) {
    const auto found = ViewsByWindow().find(window);
    if (found == ViewsByWindow().end()) return WinDefWindowProc(window, message, mp1, mp2);
    const std::shared_ptr<View> view = found->second;
    return view->Handle(message, mp1, mp2);
}

MRESULT View::Handle(uint32_t message, MPARAM mp1, MPARAM mp2) {
    switch (message) {
    case WM_PAINT: {
        const Awaiting nobody;
        RECTL stale;
        const HPS ps = WinBeginPaint(window_, &stale);
        GpiCreateLogColorTable(ps, LCOL_RESET, LCOLF_RGB);
        Paint(ps, stale);
        return WinEndPaint(ps), 0;
    }
    case kMessageRefresh: return RefreshNow(), 0;
    case kMessageLateAnswers: return RefreshSoon(), 0;
    case WM_TIMER:
        if (mp1 == kRefreshTimer) RefreshNow();
        return 0;
    case WM_COMMAND:
        // The tray bar's find button sends this command without a menu, for the object that the view shows.
        if (LowWord(mp1) == WPMENUID_FIND && LowWord(mp2) == CMDSRC_OTHER) menuObject_ = object_;
        return Command(LowWord(mp1)), 0;
    case WM_CHAR: // F2 and Alt+Enter
        if (const uint16_t flags = LowWord(mp1), key = HighWord(mp2);
            (flags & (KC_VIRTUALKEY | KC_KEYUP)) == KC_VIRTUALKEY &&
            (key == VK_F2 || (flags & KC_ALT && (key == VK_ENTER || key == VK_NEWLINE))))
            return OpenForUser(object_, OPEN_SETTINGS, frame_), true;
        return WinDefWindowProc(window_, message, mp1, mp2);
    case WM_CLOSE: return WinDestroyWindow(frame_), 0;
    case WM_DESTROY:
        object_->wpDeleteFromObjUseList({view_, frame_});
        WinDestroyWindow(menu_);
        ViewsByWindow().erase(window_);
        return TellAll(false), 0;
    default: return WinDefWindowProc(window_, message, mp1, mp2);
    }
}

// Returns how many milliseconds must pass between two refreshes, so that a view does not read thousands of
// objects again after each change.
uint64_t View::RefreshPause() const {
    if (IsWorking()) return std::max(kLongestPause, kPauseFactor * refreshTook_);
    return IsLarge() ? std::min(kLongestPause, kPauseFactor * refreshTook_) : 0;
}

void View::RefreshSoon() {
    const uint64_t now = Milliseconds(), due = std::max(now, refreshedAt_ + RefreshPause());
    if (refreshDue_ && due >= *refreshDue_) return;
    refreshDue_ = due;
    if (due > now)
        WinStartTimer(window_, kRefreshTimer, uint32_t(due - now));
    else
        WinPostMsg(window_, kMessageRefresh, 0, 0);
}

void View::RefreshNow() {
    WinStopTimer(window_, kRefreshTimer);
    refreshDue_.reset();
    const uint64_t start = Milliseconds();
    Refresh();
    refreshedAt_ = Milliseconds();
    refreshTook_ = refreshedAt_ - start;
}

void View::Redraw() { WinInvalidateRect(window_, nullptr, false); }

POINTL View::Size() const {
    RECTL rect = {};
    WinQueryWindowRect(window_, &rect);
    return {rect.xRight, rect.yTop};
}

POINTL View::PointOnScreenToOwn(POINTL at) const {
    WinMapWindowPoints(HWND_DESKTOP, window_, &at, 1);
    return at;
}

void View::ShowMenu(WPObject* object, POINTL at) {
    WinDestroyWindow(menu_);
    menuObject_ = object;
    menu_ = object->wpDisplayMenu(window_, at);
}

void View::Command(uint16_t command) {
    if (menuObject_ && !menuObject_->IsFreed()) menuObject_->wpMenuItemSelected(frame_, command);
}

// Whether the pointer has moved far enough to begin a drag. Use the distance of WinIsDrag, and not a longer
// one. If the pointer leaves the window while a button is held, the window gets only one more WM_MOUSEMOVE,
// as soon as WinIsDrag returns true. If this function returned false then, no drag would begin.
bool View::IsDrag(POINTL from, POINTL to) { return WinIsDrag(from, to); }

bool View::IsHeld(uint32_t button) const {
    if (WinGetKeyState(button) & 0x8000) return true;
    const uint32_t release = button == VK_BUTTON1 ? WM_BUTTON1UP : WM_BUTTON2UP;
    const HWND captor = WinQueryCapture();
    WinSetCapture(window_);
    QMSG message;
    const bool waits = WinPeekMsg(&message, window_, release, release, PM_NOREMOVE);
    if (!waits) WinSetCapture(captor);
    return waits;
}

void View::Drag(const std::vector<WPObject*>& objects) {
    std::vector<DRAGITEM> items;
    for (WPObject* object : objects)
        if (DRAGITEM item = {.hwndItem = window_}; items.size() < kMaxDragged &&
                                                   !(object->wpQueryStyle() & OBJSTYLE_NODRAG) &&
                                                   object->wpFormatDragItem(&item))
            items.push_back(item);
    DRAGINFO* info = items.empty() ? nullptr : DrgAllocDraginfo(uint32_t(items.size()));
    if (!info) return;
    for (uint32_t i = 0; i < items.size(); i++) DrgSetDragitem(info, &items[i], sizeof items[i], i);
    TheWorkplace().Commit(); // stores the handles, which another process may get
    info->hwndSource = window_;
    const DRAGIMAGE image = {objects[0]->wpQueryIcon()};
    if (DrgDrag(window_, info, &image)) return;
    DrgDeleteDraginfoStrHandles(info);
    DrgFreeDraginfo(info);
}

} // namespace platform::desktop
