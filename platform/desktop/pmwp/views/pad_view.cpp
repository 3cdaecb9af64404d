// The windows of a launch pad: its row of buttons, and the drawers that open across that row.
#include "platform/desktop/pmwp/classes/dragging.h"
#include "platform/desktop/pmwp/classes/launch_pad.h"
#include "platform/desktop/pmwp/views/drawing.h"
#include "platform/desktop/pmwp/views/view.h"
#include "platform/desktop/pmwp/workplace/workplace.h"
#include "platform/windows/controls/frames/frame.h"
#include "platform/windows/paint.h"
#include "platform/windows/pointer.h"
#include "platform/windows/queue.h"
#include "platform/windows/timer.h"

#include <algorithm>

namespace platform::desktop {

namespace {

// Lays out, draws and operates the buttons of a launch pad, with one PadView for the pad and
// another for each open drawer. Refresh rebuilds buttons_ and size_ from the pad object, and
// drawing and pointer input then work on this list through RectOf and IndexAt. Handle turns clicks
// into Choose, which opens an object, runs a desktop command or toggles a drawer. The pad object
// holds the window handle of each drawer, which is how the views know what is open.
constexpr int32_t kGap = 6, kHandle = 14, kTextWidth = 84;
constexpr uint32_t kFloatTimer = 1, kFloatPeriod = 500;

class PadView : public View {
public:
    PadView(HWND window, WPLaunchPad* pad, uint32_t drawer)
        : View(window, pad, drawer ? OPEN_DEFAULT : OPEN_CONTENTS), pad_(pad), drawer_(drawer) {
        // Tells the pad which window shows this drawer, with 0 for the pad's own row. WM_DESTROY
        // takes the entry back.
        pad->wpSetDrawerHWND(drawer, window);
    }
    POINTL WantedSize() const { return FrameSizeFor(window_, size_); }

private:
    // One of the members object, drawer, action and isHint tells what kind of button this is. An
    // object with a drawer takes two entries in buttons_: its own button and the handle.
    struct Button {
        RECTL place; // from the top left corner: yBottom is the upper edge
        WPObject* object = nullptr;
        uint32_t drawer = 0;
        ACTIONBUTTON action = {};
        bool isHint = false; // a text that is shown in an empty pad or drawer
    };

    MRESULT Handle(uint32_t message, MPARAM mp1, MPARAM mp2) override;
    void Refresh() override;
    void Paint(HPS ps, const RECTL& stale) override;
    void PaintButton(HPS ps, const Button& button, RECTL rect);
    int32_t WidthForTitle() const;
    void AddButtons(POINTL cell, int32_t line, int32_t hintWidth);
    void Append(Button button, POINTL cell);
    RECTL RectOf(const Button& button) const;
    int IndexAt(POINTL at) const;
    void Mark(int index);
    void Choose(Button button);
    void ToggleDrawer(const Button& handle);
    void Float();
    bool Drop(DRAGINFO* info, bool really);

    // Drawers run across the pad. For a horizontal pad, false != false gives a horizontal row, and
    // false != true gives vertical drawers.
    bool IsVertical() const { return pad_->wpQueryDisplayVertical() != (drawer_ > 0); }
    bool ShowsText() const {
        return drawer_ ? pad_->wpQueryDisplayTextInDrawers() : pad_->wpQueryDisplayText();
    }
    int32_t IconSize() const { return pad_->wpQueryDisplaySmallIcons() ? kSmallIcon : kLargeIcon; }

    WPLaunchPad* const pad_;
    const uint32_t drawer_;
    std::vector<Button> buttons_;
    POINTL size_ = {};
    // An index into buttons_, or -1 if no button is marked. It holds only until Refresh rebuilds
    // the list.
    int marked_ = -1;
    // Where button 1 went down. Empty if no click or drag can follow.
    std::optional<POINTL> pressed_;
};

void PadView::Append(Button button, POINTL cell) {
    const POINTL at = IsVertical() ? POINTL{0, size_.y} : POINTL{size_.x, 0};
    button.place = {at.x, at.y, at.x + cell.x, at.y + cell.y};
    // size_ is both the extent of the content and the place for the next button. In a horizontal
    // row of size 44 by 58, another cell of that size goes from 44 to 88, and the row becomes 88
    // wide.
    size_ = {std::max(size_.x, button.place.xRight), std::max(size_.y, button.place.yTop)};
    buttons_.push_back(button);
}

void PadView::AddButtons(POINTL cell, int32_t line, int32_t hintWidth) {
    const int32_t handle = drawer_ ? 0 : kHandle;
    const POINTL whole = IsVertical() ? POINTL{cell.x + handle, cell.y} : POINTL{cell.x, cell.y + handle};
    uint32_t place = 0;
    for (HOBJECT shadow : pad_->wpQueryObjectList(drawer_)) {
        WPObject* object = WPLaunchPad::HeldObject(shadow);
        // `place` is counted before anything is skipped, because it is also the number of the
        // object's drawer. A button without an object is kept if its drawer has content, which
        // could not be reached otherwise.
        if (++place, !object && (drawer_ || pad_->wpQueryObjectList(place).empty())) continue;
        Append({.object = object}, whole);
        if (drawer_ || place >= WPLaunchPad::kDrawers) continue;
        // This reference is valid until the push_back below, which may move the buttons, so the
        // cell must be divided before that.
        RECTL& own = buttons_.back().place;
        // The handle is cut from the cell, so that the two do not overlap. In a vertical pad, a
        // cell from 0 to 58 becomes a button from 0 to 44 and a strip from 44 to 58. In a
        // horizontal one the strip is the upper 14 pixels.
        RECTL strip = own;
        (IsVertical() ? strip.xLeft = own.xRight -= kHandle : strip.yTop = own.yBottom += kHandle);
        buttons_.push_back({.place = strip, .drawer = place});
    }
    // Tested before the command buttons are added, so a pad that has just those still shows where
    // to drop objects.
    if (buttons_.empty()) Append({.isHint = true}, {std::max(whole.x, hintWidth), whole.y});
    const uint32_t style = pad_->wpQueryActionButtonStyle();
    if (drawer_ || style == ACTION_BUTTONS_OFF) return;
    const int32_t icon = style == ACTION_BUTTONS_MINI ? kSmallIcon : kLargeIcon;
    const POINTL least = style == ACTION_BUTTONS_TEXT ? POINTL{kTextWidth, line + 2 * kGap}
                                                      : POINTL{icon + 2 * kGap, icon + 2 * kGap};
    for (const ACTIONBUTTON& action : pad_->wpQueryActionButtons()) {
        Append({.action = action}, IsVertical() ? POINTL{std::max(least.x + handle, whole.x), least.y}
                                                : POINTL{least.x, std::max(least.y + handle, whole.y)});
        // The button of an object has the handle of its drawer beside it. The button of a command leaves that
        // room free, so that all buttons are in line.
        RECTL& own = buttons_.back().place;
        (IsVertical() ? own.xRight -= handle : own.yBottom += handle);
    }
}

// Returns the width that the pad needs to show its title, or 0 if it has no title bar.
int32_t PadView::WidthForTitle() const {
    const HWND bar = WinWindowFromID(frame_, FID_TITLEBAR);
    RECTL title = {}, frame = {};
    if (!bar || !WinQueryWindowRect(bar, &title) || !WinQueryWindowRect(frame_, &frame)) return 0;
    const HPS ps = WinGetPS(bar);
    // A long title counts for at most 168 pixels, so it cannot widen the pad without limit.
    const int32_t width = std::min(WidthOf(ps, OneLine(pad_->wpQueryTitle())), 2 * kTextWidth);
    WinReleasePS(ps);
    // The difference is what the frame needs beside the title bar. With a frame of 200, a title
    // bar of 160 and a text of 90, the result is 40 + 90 + 18 = 148.
    return frame.xRight - title.xRight + width + 3 * kGap;
}

void PadView::Refresh() {
    const HPS ps = WinGetPS(window_);
    const int32_t line = LineHeight(ps), side = IconSize() + 2 * kGap,
                  hintWidth = WidthOf(ps, Text(kTextDropHere)) + 2 * kGap;
    WinReleasePS(ps);
    buttons_.clear();
    size_ = {};
    // The old index would point to a different button in the new list, or past its end.
    marked_ = -1;
    POINTL cell = ShowsText() ? POINTL{kTextWidth, side + line} : POINTL{side, side};
    // AddButtons adds the handle to the cell again, so it is subtracted here.
    if (IsVertical() && !drawer_) cell.x = std::max(cell.x, WidthForTitle() - kHandle);
    AddButtons(cell, line, hintWidth);
    WinSetWindowText(frame_, OneLine(pad_->wpQueryTitle()).c_str());
    // A frame that is not visible yet is left alone. wpOpen and ToggleDrawer give it its size when
    // they show it.
    if (SWP place; WinIsWindowVisible(frame_) && WinQueryWindowPos(frame_, &place))
        PlaceViewFrame(window_, {place.x, place.y}, WantedSize());
    !drawer_ && pad_->wpQueryFloatOnTop() ? WinStartTimer(window_, kFloatTimer, kFloatPeriod)
                                          : WinStopTimer(window_, kFloatTimer);
    Redraw();
}

// Converts from the layout, which counts down from the top, to window coordinates, which count up
// from the bottom. In a view 58 high, a button from 14 to 58 gets yBottom 0 and yTop 44.
RECTL PadView::RectOf(const Button& button) const {
    return {button.place.xLeft, Size().y - button.place.yTop, button.place.xRight,
            Size().y - button.place.yBottom};
}

int PadView::IndexAt(POINTL at) const {
    const auto found =
        std::ranges::find_if(buttons_, [&](auto& button) { return Contains(RectOf(button), at); });
    return found == buttons_.end() ? -1 : int(found - buttons_.begin());
}

void PadView::Mark(int index) {
    if (std::exchange(marked_, index) != index) Redraw();
}

void PadView::PaintButton(HPS ps, const Button& button, RECTL rect) {
    const POINTL middle = {(rect.xLeft + rect.xRight) / 2, (rect.yBottom + rect.yTop) / 2};
    const int32_t ink = WinQuerySysColor(SYSCLR_WINDOWTEXT);
    const uint32_t style = pad_->wpQueryActionButtonStyle();
    if (button.drawer) {
        // The mark points away from the row while the drawer is closed and back while it is open.
        const int32_t way = pad_->wpQueryDrawerHWND(button.drawer) ? -1 : 1;
        const bool isEmpty = pad_->wpQueryObjectList(button.drawer).empty();
        DrawPointerMark(ps, middle, IsVertical() ? POINTL{way, 0} : POINTL{0, way},
                        isEmpty ? WinQuerySysColor(SYSCLR_DISABLEDTEXT) : ink);
    } else if (button.action.command && style == ACTION_BUTTONS_TEXT) {
        DrawLine(ps, button.action.title, rect, ink, DT_CENTER);
    } else if (button.action.command) {
        // In a horizontal pad the icon is centered at the height of the object icons, so that
        // small command icons line up with large ones even if titles are shown below.
        const int32_t size = style == ACTION_BUTTONS_MINI ? kSmallIcon : kLargeIcon,
                      level = IsVertical() ? middle.y : rect.yTop - kGap - IconSize() / 2;
        WinStretchPointer(ps, middle.x - size / 2, level - size / 2, size, size, button.action.icon);
    } else if (button.isHint) {
        DrawLine(ps, Text(kTextDropHere), rect, WinQuerySysColor(SYSCLR_FAINTTEXT), DT_CENTER);
    } else if (button.object && !button.object->IsFreed()) {
        const int32_t size = IconSize(), bottom = rect.yTop - kGap - size;
        WinStretchPointer(ps, middle.x - size / 2, bottom, size, size, button.object->wpQueryIcon());
        if (ShowsText())
            DrawLine(ps, button.object->wpQueryTitle(),
                     {rect.xLeft + 2, rect.yBottom, rect.xRight - 2, bottom}, ink, DT_CENTER);
    }
}

void PadView::Paint(HPS ps, const RECTL& stale) {
    const int32_t ground = WinQuerySysColor(SYSCLR_DIALOGBACKGROUND);
    WinFillRect(ps, &stale, ground);
    // The mark is filled before the buttons are drawn, so that it lies behind their icons and
    // texts.
    if (marked_ >= 0) FillRounded(ps, RectOf(buttons_[marked_]), Blend(ground, AccentOn(ground), 18));
    for (const Button& button : buttons_) PaintButton(ps, button, RectOf(button));
}

// Opens or closes a drawer. It opens above the pad or to the right of it or, if there is no room, on the
// opposite side.
void PadView::ToggleDrawer(const Button& handle) {
    Redraw();
    if (const HWND open = pad_->wpQueryDrawerHWND(handle.drawer))
        return void(WinSendMsg(open, WM_CLOSE, 0, 0));
    const HWND client = MakeViewFrame(pad_, FCF_BORDER);
    if (!client) return;
    // An owned window stays above its owner. Float also recognizes the pad's drawers by this
    // owner.
    WinSetOwner(WinQueryWindow(client, QW_PARENT), frame_);
    const auto view = std::make_shared<PadView>(client, pad_, handle.drawer);
    Attach(view);
    const POINTL size = view->WantedSize();
    // The drawer starts at the edge of its handle. The other coordinate is replaced below with an
    // outer edge of the pad's frame.
    POINTL at = {RectOf(handle).xLeft, RectOf(handle).yBottom};
    WinMapWindowPoints(window_, HWND_DESKTOP, &at, 1);
    SWP pad;
    RECTL area;
    WinQueryWindowPos(frame_, &pad);
    WinQueryDesktopWorkArea(&area);
    // For a pad at 900 that is 58 wide, a drawer of 200 would end at 1158. If the work area ends
    // at 1024, the drawer goes to 900 - 200 = 700 instead.
    if (IsVertical())
        at.x = pad.x + pad.cx + size.x <= area.xRight ? pad.x + pad.cx : pad.x - size.x;
    else
        at.y = pad.y + pad.cy + size.y <= area.yTop ? pad.y + pad.cy : pad.y - size.y;
    ShowViewFrame(client, at, size);
}

// Takes the button by value, because a command or the closing of the drawer may change or end the
// list that it came from.
void PadView::Choose(Button button) {
    if (button.drawer) return ToggleDrawer(button);
    if (WPFolder* desktop = FolderNamed(kDesktopId); desktop && button.action.command)
        desktop->wpMenuItemSelected(frame_, button.action.command);
    if (!button.object) return;
    // The drawer closes before the object opens. Its frame may be gone by then, so OpenForUser
    // gets 0 as the owner.
    if (drawer_ && pad_->wpQueryCloseDrawer()) WinDestroyWindow(frame_);
    OpenForUser(button.object, OPEN_DEFAULT, 0);
}

// Keeps the pad just above the active window. It does not go to the top, because open menus must stay above
// it.
void PadView::Float() {
    const HWND active = WinQueryActiveWindow();
    // Walks up from the pad, so the pad moves only if the active window is above it. One of its
    // own drawers does not count.
    for (HWND above = frame_; (above = WinQueryWindow(above, QW_PREV));) {
        if (above != active || WinQueryWindow(active, QW_OWNER) == frame_) continue;
        const HWND higher = WinQueryWindow(active, QW_PREV);
        // A window is placed behind the one that is given, so naming the neighbor above the active
        // window puts the pad between the two.
        return void(WinSetWindowPos(frame_, higher ? higher : HWND_TOP, 0, 0, 0, 0, SWP_ZORDER));
    }
}

// Returns whether the pad accepts what is being dragged, and takes it if `really` is true. The object of the
// button under the pointer gets the dragged objects if it accepts them. Otherwise they become new buttons, in
// this window or in the drawer whose handle is under the pointer.
bool PadView::Drop(DRAGINFO* info, bool really) {
    const std::vector<WPObject*> dragged =
        DrgAccessDraginfo(info) ? DraggedObjects(info) : std::vector<WPObject*>();
    if (dragged.empty()) return false;
    Mark(IndexAt(PointOnScreenToOwn({info->xDrop, info->yDrop})));
    const Button button = marked_ < 0 ? Button() : buttons_[marked_];
    const uint16_t operation = DragOperation(info);
    const auto allGoTo = [&](WPObject* target) {
        return target &&
               std::ranges::all_of(dragged, [&](auto* each) { return target->wpDragOver(each, operation); });
    };
    if (allGoTo(button.object))
        return !really || (DropForUser(dragged, button.object, operation, frame_), true);
    // Objects dragged from this window are not added to it again, but they may go to the handle of
    // a drawer.
    if (!allGoTo(pad_) || (info->hwndSource == window_ && !button.drawer)) return false;
    return !really || pad_->wpSetObjectListFromObjects(button.drawer ? button.drawer : drawer_, dragged);
}

MRESULT PadView::Handle(uint32_t message, MPARAM mp1, MPARAM mp2) {
    const POINTL at = PointOf(mp1);
    switch (message) {
    case WM_BUTTON1DOWN:
    case WM_BUTTON1DBLCLK: return pressed_ = at, Mark(IndexAt(at)), true;
    case WM_BUTTON1UP: {
        // A click needs the press and the release on the same button. This must be worked out
        // before Mark(-1) forgets which one was pressed.
        const bool isClick = std::exchange(pressed_, std::nullopt) && marked_ >= 0 && marked_ == IndexAt(at);
        Mark(-1);
        if (isClick) Choose(buttons_[IndexAt(at)]);
        return true;
    }
    case WM_MOUSEMOVE:
        if (pressed_ && IsDrag(*pressed_, at)) {
            // Read before Mark(-1) clears the index. Without an object, as on a handle, a command
            // or a free spot, the drag moves the whole window.
            WPObject* object = marked_ < 0 ? nullptr : buttons_[marked_].object;
            pressed_.reset();
            Mark(-1);
            if (object && IsHeld(VK_BUTTON1)) Drag({object});
            if (!object && WinGetKeyState(VK_BUTTON1) & 0x8000)
                WinPostMsg(frame_, WM_SYSCOMMAND, SC_MOVE, Words(0, true));
        }
        break;
    case WM_CONTEXTMENU: {
        WPObject* object = IndexAt(at) < 0 ? nullptr : buttons_[IndexAt(at)].object;
        return ShowMenu(object ? object : pad_, at), true;
    }
    case WM_TIMER:
        if (mp1 == kFloatTimer) Float();
        break;
    case DM_DRAGOVER:
        return Drop(AddressOf<DRAGINFO>(mp1), false) ? Words(DOR_DROP, DO_LINK) : Words(DOR_NODROP, 0);
    case DM_DROP:
        Drop(AddressOf<DRAGINFO>(mp1), true);
        // The receiver of a drop has to free the drag information. The string handles go first,
        // because they are stored in the structure that the next call frees.
        DrgDeleteDraginfoStrHandles(AddressOf<DRAGINFO>(mp1));
        DrgFreeDraginfo(AddressOf<DRAGINFO>(mp1));
        [[fallthrough]];
    case DM_DRAGLEAVE: return Mark(-1), 0;
    case WM_DESTROY:
        // The place of the pad is stored while its frame still exists. Drawers are placed anew
        // beside their handle each time.
        if (!drawer_) RememberViewPlace(pad_, frame_);
        // The handle is cleared before the refresh, because PaintButton reads it to decide which
        // way the mark of the drawer points.
        pad_->wpSetDrawerHWND(drawer_, 0);
        pad_->wpRefreshDrawer(0);
        break;
    }
    return View::Handle(message, mp1, mp2);
}

} // namespace

} // namespace platform::desktop

HWND WPLaunchPad::wpOpen(uint32_t view) {
    using namespace platform::desktop;
    if (view != OPEN_CONTENTS || !ShellHasWindows() || IsFreed()) return WPAbstract::wpOpen(view);
    if (wpSwitchTo(view)) return HWND_DESKTOP; // only one window can have its drawers
    const uint32_t controls = wpQueryHideLaunchPadFrameCtls() ? 0u : FCF_TITLEBAR | FCF_SYSMENU;
    const HWND client = MakeViewFrame(this, FCF_BORDER | FCF_TASKLIST | controls);
    if (!client) return 0;
    const auto pad = std::make_shared<PadView>(client, this, 0);
    View::Attach(pad);
    const std::optional<RECTL> stored = StoredViewPlace(this);
    // Without a stored place, the pad goes to the middle of the lower screen edge, since y counts
    // from the bottom.
    const POINTL size = pad->WantedSize(), middle = {(WinQuerySysValue(SV_CXSCREEN) - size.x) / 2, 0};
    // Only the corner of the stored place is used. The size comes from the present buttons, which
    // may have changed since.
    ShowViewFrame(client, stored ? POINTL{stored->xLeft, stored->yBottom} : middle, size);
    return WinQueryWindow(client, QW_PARENT);
}
