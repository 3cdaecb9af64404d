/*
 * Implements the frame around a program's window: it creates and arranges the title bar, menus,
 * scroll bars and client, and handles moving, sizing, activation and shortcuts. WinCreateStdWindow
 * builds a frame in a fixed order and shows it last. Handle receives the messages: Adjust corrects
 * a new position before it takes effect, and Format arranges the parts after a change of size.
 * Grab, Pull or PullByKey, and Drop share the state of one move or size operation. Translate turns
 * keys into command messages, which come back to Command or go on to the client. Coordinates start
 * at the lower left, so y grows upwards.
 */
#include "platform/windows/controls/frames/frame.h"

#include "platform/windows/controls/button.h"
#include "platform/windows/controls/frames/accelerator.h"
#include "platform/windows/controls/frames/frame_object.h"
#include "platform/windows/controls/frames/menu_items.h"
#include "platform/windows/controls/procedures.h"
#include "platform/windows/controls/scroll_bar.h"
#include "platform/windows/controls/system_texts.h"
#include "platform/windows/desk.h"
#include "platform/windows/host/host.h"
#include "platform/windows/main_windows.h"
#include "platform/windows/question_internals.h"
#include "platform/windows/screen_internals.h"
#include "platform/windows/session.h"
#include "platform/windows/session/members.h"
#include "platform/windows/stored_place.h"
#include "platform/windows/window_list.h"

#include <algorithm>

namespace platform {

namespace {

// In units: how far a corner reaches along the border, the least width to which a frame can be
// pulled, and the distance per press of an arrow key.
constexpr int32_t kCorner = 18, kNarrowest = 160, kStep = 8;
constexpr int32_t kIconRoom = 26, kMinimizedWidth = 200;

// Compares only the lower left corners, so a window of another size at the same corner counts, but
// one that merely overlaps does not.
bool OtherProgramShowsAt(const SWP& place) {
    return std::ranges::any_of(ChildWindows(HWND_DESKTOP), [&](HWND window) {
        SWP taken;
        return !IsOwnWindow(window) && WinIsWindowVisible(window) && WinQueryWindowPos(window, &taken) &&
               taken.x == place.x && taken.y == place.y;
    });
}

// Whether another minimized window is at this position, even behind others.
bool OtherIsMinimizedAt(POINTL at, HWND frame) {
    return std::ranges::any_of(ChildWindows(HWND_DESKTOP), [&](HWND window) {
        SWP place;
        return window != frame && WinIsWindowVisible(window) && WinQueryWindowPos(window, &place) &&
               place.fl & SWP_MINIMIZE && at.x >= place.x && at.x < place.x + place.cx && at.y >= place.y &&
               at.y < place.y + place.cy;
    });
}

// Returns the position for a new frame. A few positions are used in turn. Those at which the frame could hide
// another program's window are avoided.
SWP NextShellPosition() {
    constexpr int kPlaces = 3;
    // Shared by all calls, so the next frame continues where the last one stopped. The steps are
    // 0, 1 and 2 title bar heights, then 0 again.
    static std::atomic<int> made{0};
    SWP place;
    for (int tried = 0; tried < kPlaces; tried++) {
        // Queried anew in each round, because the lines below move `place`. If all three positions
        // are taken, the last one is used.
        WinQueryTaskSizePos(&place);
        const int32_t step = WinQuerySysValue(SV_CYTITLEBAR) * (made++ % kPlaces);
        place.x += step, place.y -= step;
        if (!OtherProgramShowsAt(place)) break;
    }
    return place;
}

} // namespace

// --- Where the parts are -------------------------------------------------------------------

bool Frame::IsMain() const { return IsMainWindow(window); }

// Returns 0 for a frame in its normal state, and also if the position can't be queried.
uint32_t Frame::Placement() const {
    SWP place;
    return WinQueryWindowPos(window, &place) ? place.fl & (SWP_MINIMIZE | SWP_MAXIMIZE) : 0;
}

// The main window and maximized frames have no border. A minimized frame keeps its border.
int32_t Frame::Border() const {
    if (IsMain() || Placement() & SWP_MAXIMIZE) return 0;
    return flags & FCF_SIZEBORDER                ? WinQuerySysValue(SV_CXSIZEBORDER)
           : flags & (FCF_BORDER | FCF_TITLEBAR) ? WinQuerySysValue(SV_CXBORDER)
                                                 : 0;
}

// Returns how much wider and higher the frame is than the area inside it. `width` is the outer
// width, since the height of the menu bar depends on the room it gets. With a border of 4, a title
// of 20 and a menu bar of 18, the result is {8, 46}.
POINTL Frame::Around(int32_t width) const {
    int32_t border = Border(), height = 2 * border;
    if (Part(FID_TITLEBAR) && !IsMain()) height += WinQuerySysValue(SV_CYTITLEBAR);
    if (HWND menu = Part(FID_MENU)) height += MenuBarHeight(menu, width - 2 * border);
    return {2 * border, height};
}

RECTL Frame::Inside() const {
    RECTL rect = Rect();
    int32_t border = Border();
    // Around() counts the lower border too, so one border is added back below. For {8, 46} and a
    // border of 4, the area ends 42 units below the top edge: border, title and menu bar. The
    // limits keep a tiny frame from getting an inverted rectangle.
    POINTL around = Around(rect.xRight);
    return {border, border, std::max(border, rect.xRight - border),
            std::max(border, rect.yTop - around.y + border)};
}

void Frame::Format() {
    RECTL rect = Rect(), inside = Inside();
    int32_t border = Border(), title = WinQuerySysValue(SV_CYTITLEBAR);
    bool main = IsMain(), minimized = Placement() & SWP_MINIMIZE;
    // Skips parts that the frame doesn't have, and never passes on a negative size.
    auto put = [](HWND part, int32_t x, int32_t y, int32_t cx, int32_t cy, bool shown) {
        if (part)
            WinSetWindowPos(part, 0, x, y, std::max(cx, 0), std::max(cy, 0),
                            SWP_MOVE | SWP_SIZE | (shown ? SWP_SHOW : SWP_HIDE));
    };
    int32_t top = rect.yTop - border - title, left = border, right = rect.xRight - border;
    HWND menu = Part(FID_SYSMENU), buttons = Part(FID_MINMAX);
    // The buttons get room for each of the three flags that is set, the system menu included. The
    // title bar takes what remains between the icon and the buttons.
    int32_t icon = menu ? kIconRoom : 0, count = 0;
    for (uint32_t flag : {FCF_MINBUTTON, FCF_MAXBUTTON, FCF_SYSMENU}) count += (flags & flag) != 0;
    int32_t wide = buttons ? count * kTitleButton : 0;
    put(menu, left, top, icon, title, !main);
    put(Part(FID_TITLEBAR), left + icon, top, right - left - icon - wide, title, !main);
    put(buttons, right - wide, top, wide, title, !main);
    if (HWND bar = Part(FID_MENU)) {
        int32_t height = MenuBarHeight(bar, right - left);
        put(bar, left, inside.yTop, right - left, height, !minimized);
    }
    HWND down = Part(FID_VERTSCROLL), across = Part(FID_HORZSCROLL);
    int32_t width = WinQuerySysValue(SV_CXVSCROLL);
    if (across)
        put(across, inside.xLeft, inside.yBottom, inside.xRight - inside.xLeft - (down ? width : 0), width,
            !minimized);
    // The horizontal bar must be placed first: raising the lower edge here makes the vertical bar
    // end above it. The horizontal bar has left the corner between them free.
    if (across) inside.yBottom += width;
    if (down)
        put(down, inside.xRight - width, inside.yBottom, width, inside.yTop - inside.yBottom, !minimized);
    if (down) inside.xRight -= width;
    // While a frame is minimized, its client is hidden. So the frame stores which window inside it had the
    // focus, and gives the focus back to that window when it is restored.
    const HWND focus = WinQueryFocus();
    // Must be determined before the client is shown below, because a hidden client is the sign
    // that the frame was minimized until now.
    const bool returns = !minimized && Client() && !(WinQueryWindowULong(Client(), QWL_STYLE) & WS_VISIBLE);
    if (minimized && focus != window && WinIsChild(focus, window)) focus_ = focus;
    if (minimized)
        WinShowWindow(Client(), false); // the client keeps its size, and so what it shows
    else
        put(Client(), inside.xLeft, inside.yBottom, inside.xRight - inside.xLeft,
            inside.yTop - inside.yBottom, true);
    // Only if the frame itself has the focus. A focus that has meanwhile gone elsewhere is left
    // alone.
    if (returns && focus == window) Activated(true, window);
}

// Creates the parts that `flags` asks for, without a size. They get their places when Format runs,
// so `flags` must be set before this call, and a format must follow it.
void Frame::AddParts() {
    constexpr uint32_t style = WS_VISIBLE;
    if (flags & FCF_TITLEBAR)
        WinCreateWindow(window, WC_TITLEBAR, "", style, 0, 0, 0, 0, window, HWND_TOP, FID_TITLEBAR);
    if (flags & FCF_TITLEBAR && flags & (FCF_MINBUTTON | FCF_MAXBUTTON | FCF_SYSMENU))
        WinCreateWindow(window, WC_TITLEBAR, "", style, 0, 0, 0, 0, window, HWND_TOP, FID_MINMAX);
    if (flags & FCF_SYSMENU) {
        HWND bar = WinCreateWindow(window, WC_MENU, "", style | MS_ACTIONBAR, 0, 0, 0, 0, window, HWND_TOP,
                                   FID_SYSMENU);
        HWND menu = WinLoadMenu(bar, PlatformModule(), kMenuSystem);
        // The system menu is loaded complete, and the commands that this frame doesn't support are
        // removed from it.
        if (!(flags & FCF_SIZEBORDER)) WinSendMsg(menu, MM_DELETEITEM, SC_SIZE, 0);
        if (!(flags & FCF_MINBUTTON)) WinSendMsg(menu, MM_DELETEITEM, SC_MINIMIZE, 0);
        if (!(flags & FCF_MAXBUTTON)) WinSendMsg(menu, MM_DELETEITEM, SC_MAXIMIZE, 0);
        if (!(flags & (FCF_MINBUTTON | FCF_MAXBUTTON))) WinSendMsg(menu, MM_DELETEITEM, SC_RESTORE, 0);
        AddMenuItem(bar, SC_SYSMENU, "", MIS_SUBMENU, 0, menu);
    }
}

// Changes the requested position in place before it takes effect. A request to minimize, maximize
// or restore gets its rectangle here, so callers such as Command pass zeros.
void Frame::Adjust(SWP* to) {
    if (dialog && to->fl & SWP_SIZE)
        to->cx = std::max(to->cx, smallest.x), to->cy = std::max(to->cy, smallest.y);
    if (!(to->fl & (SWP_MINIMIZE | SWP_MAXIMIZE | SWP_RESTORE))) return;
    uint32_t now = Placement();
    if (IsMain()) {
        // The main window passes the request on to the screen. The flags are then cleared so that
        // the window itself doesn't change its state.
        PlaceScreen(to->fl);
        to->fl &= ~uint32_t(SWP_MINIMIZE | SWP_MAXIMIZE | SWP_RESTORE);
        return;
    }
    RECTL area;
    WinQueryDesktopWorkArea(&area);
    if (to->fl & SWP_MAXIMIZE) {
        to->x = area.xLeft, to->y = area.yBottom, to->cx = area.xRight - area.xLeft,
        to->cy = area.yTop - area.yBottom;
    } else if (to->fl & SWP_MINIMIZE) {
        // Minimized frames lie side by side at the lower edge of the screen.
        int32_t height = WinQuerySysValue(SV_CYTITLEBAR) + 2 * WinQuerySysValue(SV_CXSIZEBORDER);
        int32_t x = area.xLeft, y = area.yBottom;
        // Goes through places of the width of a minimized frame, row by row from the bottom, and
        // tests the middle of each. In a work area from 0 to 1000, x runs from 0 to 800. The next
        // would end at 1200, so a new row begins at 0. The rows have no upper limit, so a free
        // place is found even when the screen is full.
        for (;; x += kMinimizedWidth) {
            if (x + kMinimizedWidth > area.xRight) x = area.xLeft, y += height;
            if (!OtherIsMinimizedAt({x + kMinimizedWidth / 2, y + height / 2}, window)) break;
        }
        to->x = x, to->y = y, to->cx = kMinimizedWidth, to->cy = height;
    } else if (now && !(to->fl & (SWP_MOVE | SWP_SIZE))) {
        SWP normal;
        WinQueryNormalPos(window, &normal);
        FitOntoScreen(&normal);
        to->x = normal.x, to->y = normal.y, to->cx = normal.cx, to->cy = normal.cy;
    }
    to->fl |= SWP_MOVE | SWP_SIZE;
}

// Adapts the frame to a changed screen. A minimized or maximized frame requests its present state
// again, so that Adjust computes the place from the new work area. A normal frame is fitted onto
// the screen, but keeps its size if the user can't change it.
void Frame::FollowScreen() {
    SWP place;
    if (IsMain() || !WinQueryWindowPos(window, &place)) return;
    uint32_t change = Placement();
    if (!change) {
        const SWP before = place;
        FitOntoScreen(&place);
        if (!(flags & FCF_SIZEBORDER)) place.cx = before.cx, place.cy = before.cy;
        change = SWP_MOVE | SWP_SIZE;
    }
    WinSetWindowPos(window, 0, place.x, place.y, place.cx, place.cy, change);
}

// If the frame is a dialog, stores the size that the screen must have while the dialog is visible.
void Frame::AskForRoom() {
    const RECTL rect = Rect();
    Lock lock(TheDesk().mutex);
    // A dialog with a sizing border can shrink to `smallest`, so that much room is enough. Any
    // other dialog needs its present size.
    if (Window* own = TheDesk().Find(window); own && dialog)
        own->least = flags & FCF_SIZEBORDER ? smallest : POINTL{rect.xRight, rect.yTop};
}

// Sends a copy of the icon to another process. That process keeps the copy until it asks for the icon again,
// or until the frame is destroyed.
static MRESULT DeliverIconQuery(HWND window, uint32_t message, Packet&, Packet& reply) {
    // Sent before the mutex is taken, so that the frame's window procedure doesn't run under it.
    const auto icon = HPOINTER(WinSendMsg(window, message, 0, 0));
    Lock lock(TheDesk().mutex);
    PackImage(reply, ImageOf(icon).get());
    return 0;
}

static MRESULT UnpackIcon(HWND window, MRESULT, Packet& reply, MPARAM, MPARAM) {
    const HPOINTER copy = PointerFromImage(UnpackImage(reply));
    Lock lock(TheDesk().mutex);
    Window* proxy = TheDesk().Find(window);
    // The new copy takes the place of the previous one, which is removed. If the window is gone by
    // now, nobody would own the new copy, so that one is removed and the result is 0.
    RemovePointer(proxy ? std::exchange(proxy->icon, copy) : copy);
    return proxy ? copy : 0;
}

static const CarriedMessages iconQuery({WM_QUERYICON},
                                       {[](Packet&, MPARAM, MPARAM) {}, DeliverIconQuery, UnpackIcon, 0});
static const CarriedMessages buttonQuery({MM_ITEMPOSITIONFROMID}, MIT_NONE);
static const CarriedMessages commands({WM_SYSCOMMAND, WM_QUERYFRAMEFLAGS, BM_CLICK});

// The frame doesn't take ownership of `icon`. Only `loadedIcon` is destroyed together with the
// frame.
void Frame::SetIcon(HPOINTER icon) {
    icon_ = icon;
    if (HWND menu = Part(FID_SYSMENU)) WinInvalidateRect(menu, nullptr, false);
    Lock lock(TheDesk().mutex);
    if (Window* own = TheDesk().Find(window)) own->icon = icon;
    TitleChanged();
}

// --- Moving and sizing -----------------------------------------------------------------------

int Frame::EdgesAt(POINTL at) const {
    if (!(flags & FCF_SIZEBORDER) || Border() == 0 || Placement()) return 0;
    RECTL rect = Rect();
    int32_t border = Border();
    // Only the border itself reacts, but near its ends it counts as a corner. With a border of 4
    // in a large frame, {2, 150} is the left edge, {2, 10} is the lower left corner, and {30, 10}
    // is no edge at all.
    bool onEdge =
        at.x < border || at.x >= rect.xRight - border || at.y < border || at.y >= rect.yTop - border;
    if (!onEdge) return 0;
    return (at.x < kCorner                  ? Left
            : at.x >= rect.xRight - kCorner ? Right
                                            : 0) |
           (at.y < kCorner                ? Bottom
            : at.y >= rect.yTop - kCorner ? Top
                                          : 0);
}

void Frame::ShowEdge(int edges) {
    SystemPointer shape = SPTR_ARROW;
    if (edges == Left || edges == Right) shape = SPTR_SIZEWE;
    if (edges == Bottom || edges == Top) shape = SPTR_SIZENS;
    if (edges == (Left | Top) || edges == (Right | Bottom)) shape = SPTR_SIZENWSE;
    if (edges == (Right | Top) || edges == (Left | Bottom)) shape = SPTR_SIZENESW;
    WinSetPointer(WinQuerySysPointer(shape));
}

// Starts to move the frame if `edges` is 0, or else to size it at those edges. `before_` is both
// the base for Pull and the position to which Esc returns. Does nothing for the main window, a
// maximized frame or a frame that is already grabbed.
void Frame::Grab(int edges, bool byPointer) {
    if (IsMain() || Placement() & SWP_MAXIMIZE || grabbed_) return;
    SWP place;
    WinQueryWindowPos(window, &place);
    before_ = {place.x, place.y, place.x + place.cx, place.y + place.cy};
    WinQueryPointerPos(&from_);
    grabbed_ = true, pointer_ = byPointer, pulled_ = false, edges_ = edges;
    WinSetCapture(window);
    Lock lock(TheDesk().mutex);
    if (byPointer) from_ = TheDesk().input.pressPlace; // the pointer may have moved since the press
    // Drop resets this. In between, Handle gives the keys that reach the frame to PullByKey
    // instead of the client.
    TheDesk().keys = window;
}

void Frame::PullTo(const RECTL& to) {
    WinSetWindowPos(window, 0, to.xLeft, to.yBottom, to.xRight - to.xLeft, to.yTop - to.yBottom,
                    SWP_MOVE | SWP_SIZE);
}

// Computes each position from `before_` and the whole distance since the press, not from the last
// position. So the frame follows the pointer exactly again after it was held at a limit.
void Frame::Pull() {
    POINTL now;
    WinQueryPointerPos(&now);
    // Sizing starts with the first movement, but moving only once the pointer has gone far enough
    // for a drag. After that, `pulled_` stays set, even if the pointer returns to where it began.
    pulled_ |= edges_ || WinIsDrag(from_, now);
    if (!pulled_) return; // only a click so far
    int32_t dx = now.x - from_.x, dy = now.y - from_.y;
    RECTL to = before_;
    int32_t lowest = 2 * Border() + 2 * WinQuerySysValue(SV_CYTITLEBAR);
    // The opposite edge stays where it is. If a frame from 100 to 400 is pulled at its left edge
    // by 200, the edge stops at 240, since 160 units must remain.
    if (edges_ & Left) to.xLeft = std::min(to.xLeft + dx, to.xRight - kNarrowest);
    if (edges_ & Right) to.xRight = std::max(to.xRight + dx, to.xLeft + kNarrowest);
    if (edges_ & Bottom) to.yBottom = std::min(to.yBottom + dy, to.yTop - lowest);
    if (edges_ & Top) to.yTop = std::max(to.yTop + dy, to.yBottom + lowest);
    if (!edges_) {
        // A part of the title must remain on the screen, so that the frame can be moved again.
        RECTL area;
        WinQueryDesktopWorkArea(&area);
        int32_t title = WinQuerySysValue(SV_CYTITLEBAR);
        // With a work area from 0 to 768, a title of 20 and a top edge at 300, dy is limited to
        // -280 to 468, so the top edge stays between 20 and 768. The zeros keep a frame that is
        // already outside from jumping, and keep the limits in order.
        dy = std::clamp(dy, std::min(0, area.yBottom + title - to.yTop), std::max(0, area.yTop - to.yTop));
        // At least 60 units of the width stay in the work area. A frame from 100 to 400 in an area
        // from 0 to 1000 can move by -340 to 840.
        dx = std::clamp(dx, area.xLeft + 60 - to.xRight, area.xRight - 60 - to.xLeft);
        WinOffsetRect(&to, dx, dy);
    }
    PullTo(to);
}

// Ends the operation, and returns to the old position unless `keep` is set. Can be called at any
// time, as WM_DESTROY and WM_CANCELMODE do: without a grab it does nothing. `grabbed_` is cleared
// first, so a call that arrives during the steps below has no effect.
void Frame::Drop(bool keep) {
    if (!std::exchange(grabbed_, false)) return;
    WinSetCapture(0);
    {
        Lock lock(TheDesk().mutex);
        // Another window may have asked for the keys since, and must keep them. The block releases
        // the mutex before PullTo moves the window.
        if (TheDesk().keys == window) TheDesk().keys = 0;
    }
    if (!keep) PullTo(before_);
}

// Returns true for all keys, so that none reaches the client during the operation. Esc restores
// the old position, and Enter keeps the new one.
bool Frame::PullByKey(MPARAM mp1, MPARAM mp2) {
    uint16_t key = HighWord(mp2);
    if (!(LowWord(mp1) & KC_VIRTUALKEY) || LowWord(mp1) & KC_KEYUP) return true;
    if (key == VK_ESC || key == VK_NEWLINE || key == VK_ENTER) return Drop(key != VK_ESC), true;
    // While the pointer pulls the frame, the arrow keys have no effect, because the next movement
    // would undo them.
    if (pointer_) return true;
    SWP place;
    WinQueryWindowPos(window, &place);
    int32_t dx = key == VK_LEFT ? -kStep : key == VK_RIGHT ? kStep : 0;
    int32_t dy = key == VK_DOWN ? -kStep : key == VK_UP ? kStep : 0;
    RECTL to = {place.x, place.y, place.x + place.cx, place.y + place.cy};
    // Sizing by key begins with SC_SIZE, which takes the right and lower edges. So Right widens
    // the frame, and Down makes it higher by moving its lower edge down. Each step starts from the
    // present position, unlike in Pull.
    if (edges_)
        to.xRight = std::max(to.xRight + dx, to.xLeft + kNarrowest),
        to.yBottom = std::min(to.yBottom + dy, to.yTop - 60);
    else
        WinOffsetRect(&to, dx, dy);
    PullTo(to);
    return true;
}

// --- Commands, keys, activation -----------------------------------------------------------------

void Frame::SetUpSystemMenu(HWND menu) {
    uint32_t now = Placement();
    const struct {
        uint16_t command;
        bool possible;
    } items[] = {{SC_RESTORE, now != 0},
                 {SC_MOVE, !(now & SWP_MAXIMIZE)},
                 {SC_SIZE, now == 0},
                 {SC_MINIMIZE, !(now & SWP_MINIMIZE)},
                 {SC_MAXIMIZE, !(now & SWP_MAXIMIZE)}};
    for (const auto& item : items)
        WinSendMsg(menu, MM_SETITEMATTR, Words(item.command, 0),
                   Words(MIA_DISABLED, item.possible ? 0 : MIA_DISABLED));
}

// Returns the other visible and enabled frames of this program in the window list, from top to bottom, or
// none if this frame is not in the list.
std::vector<HWND> Frame::OtherFrames() const {
    std::vector<HWND> others;
    for (HWND other : flags& FCF_TASKLIST ? ChildWindows(HWND_DESKTOP) : std::vector<HWND>())
        if (other != window && IsOwnWindow(other) && WinIsWindowVisible(other) && WinIsWindowEnabled(other) &&
            uint32_t(WinSendMsg(other, WM_QUERYFRAMEFLAGS, 0, 0)) & FCF_TASKLIST)
            others.push_back(other);
    return others;
}

void Frame::Command(uint16_t command, bool byPointer) {
    switch (command) {
    // Posted rather than sent, so the frame isn't closed while it still handles this command.
    case SC_CLOSE: WinPostMsg(window, WM_CLOSE, 0, 0); break;
    case SC_MINIMIZE: WinSetWindowPos(window, 0, 0, 0, 0, 0, SWP_MINIMIZE); break;
    case SC_MAXIMIZE: WinSetWindowPos(window, 0, 0, 0, 0, 0, SWP_MAXIMIZE); break;
    case SC_RESTORE: WinSetWindowPos(window, 0, 0, 0, 0, 0, SWP_RESTORE | SWP_ACTIVATE); break;
    case SC_HIDE: WinShowWindow(window, false); break;
    // The pointer only moves the frame if its button is still held. After a click on the menu
    // item, the arrow keys do it.
    case SC_MOVE: Grab(0, byPointer && WinGetKeyState(VK_BUTTON1) & 0x8000); break;
    case SC_SIZE: Grab(Right | Bottom, false); break;
    case SC_SYSMENU:
        if (HWND menu = Part(FID_SYSMENU))
            if (WinSendMsg(menu, MM_STARTMENUMODE, 0, 0))
                WinSendMsg(menu, WM_CHAR, Words(KC_VIRTUALKEY, 1), Words(0, VK_DOWN));
        break;
    case SC_NEXTFRAME: // the lowest frame comes to the top, so that all have their turn
        if (const std::vector<HWND> others = OtherFrames(); !others.empty())
            WinSetActiveWindow(others.back());
        break;
    case SC_PREVIOUSFRAME:
        if (const std::vector<HWND> others = OtherFrames(); !others.empty()) {
            // The reverse of SC_NEXTFRAME. With the frames A, B, C from top to bottom,
            // SC_NEXTFRAME gives C, A, B. From there, this puts C behind B and activates A, which
            // gives A, B, C again.
            WinSetWindowPos(window, others.back(), 0, 0, 0, 0, SWP_ZORDER);
            WinSetActiveWindow(others.front());
        }
        break;
    case SC_APPMENU:
        if (HWND menu = Part(FID_MENU)) WinSendMsg(menu, MM_STARTMENUMODE, 0, 0);
        break;
    // The user has pressed Alt and the letter `command` of an item in the menu bar.
    default:
        if (HWND menu = Part(FID_MENU)) WinSendMsg(menu, MM_STARTMENUMODE, command, 0);
    }
}

// Climbs from the window through its parents to the first one that isn't this program's. If that
// is the desktop, the object window or nothing, the frame stands on its own.
static bool LiesInAnotherProgram(HWND window) {
    while (IsOwnWindow(window)) window = WinQueryWindow(window, QW_PARENT);
    return window && window != HWND_DESKTOP && window != HWND_OBJECT;
}

// Writes the message for a key to `command` and returns true, or returns false so that the key
// goes on to the window with the focus. The program's own accelerators come first and can replace
// the shortcuts below.
bool Frame::Translate(const QMSG& key, QMSG* command) {
    if (FindAccelerator(WinQueryAccelTable(window), key, window, command)) return true;
    uint16_t held = LowWord(key.mp1), code = held & KC_VIRTUALKEY ? HighWord(key.mp2) : 0;
    bool up = held & KC_KEYUP, alt = held & KC_ALT && !(held & KC_CTRL);
    HWND bar = Part(FID_MENU);
    MPARAM what = 0;
    if (code == VK_ALT) {
        if (up && altAlone_ && !(held & KC_PREVDOWN) && bar) what = SC_APPMENU;
        // Alt opens the menu bar when it is released, if `altAlone_` is still set. A first press
        // without Shift and Ctrl sets it. Repeats of a held Alt keep it but can't set it again
        // once another key has cleared it.
        altAlone_ = !up && !(held & (KC_SHIFT | KC_CTRL)) && !(held & KC_PREVDOWN && !altAlone_);
    } else {
        altAlone_ = false;
        if (up) return false;
        if (code == VK_F10 && !(held & (KC_SHIFT | KC_CTRL | KC_ALT)) && bar) what = SC_APPMENU;
        if (alt && code == VK_F4 && Part(FID_MINMAX)) what = SC_CLOSE;
        // Shift+Esc opens the system menu, too, because the host's window manager may keep Alt+Space for
        // itself.
        const bool isShiftEsc = code == VK_ESC && (held & (KC_SHIFT | KC_CTRL | KC_ALT)) == KC_SHIFT;
        if ((isShiftEsc || (alt && code == VK_SPACE)) && Part(FID_SYSMENU)) what = SC_SYSMENU;
        // Without another frame to go to, Ctrl+Tab isn't taken, and the focused window gets it.
        if (held & KC_CTRL && !(held & KC_ALT) && (code == VK_TAB || code == VK_BACKTAB) &&
            !OtherFrames().empty())
            what = code == VK_TAB ? SC_NEXTFRAME : SC_PREVIOUSFRAME;
        if (code == VK_F1 && !(held & (KC_SHIFT | KC_CTRL | KC_ALT))) {
            *command = key;
            command->hwnd = window, command->msg = WM_HELP;
            command->mp1 = 0, command->mp2 = Words(CMDSRC_ACCELERATOR, 0);
            return true;
        }
        char32_t letter = alt && !code ? LetterOf(key.mp2) : 0;
        auto menu = letter && bar ? ObjectOf<MenuItems>(bar) : nullptr;
        // Command treats values that aren't SC_ constants as letters, so a letter must lie below
        // SC_SIZE to be told apart. Letters without an item in the bar are left to the focused
        // window.
        if (menu && letter < SC_SIZE && menu->WithLetter(letter) >= 0) what = MPARAM(letter);
    }
    if (!what) return false;
    *command = key;
    command->hwnd = window, command->msg = WM_SYSCOMMAND;
    command->mp1 = what, command->mp2 = Words(CMDSRC_ACCELERATOR, 0);
    return true;
}

// On deactivation, stores the window inside the frame that had the focus. On activation, gives the
// focus back to it, but only if the frame itself or no window has it, so that a direct click on a
// control isn't overruled.
void Frame::Activated(bool got, HWND focus) {
    if (!got) {
        if (focus && focus != window && WinIsChild(focus, window)) focus_ = focus;
    } else if (focus == window || !focus) {
        // The stored window may have been destroyed, hidden or disabled since. Then the client
        // gets the focus. A minimized frame passes it to neither, because its client is hidden.
        HWND next = focus_ && WinIsWindow(focus_) && WinIsWindowVisible(focus_) && WinIsWindowEnabled(focus_)
                        ? focus_
                        : Client();
        if (next && !(Placement() & SWP_MINIMIZE)) WinSetFocus(next);
    }
    for (uint32_t part : {FID_TITLEBAR, FID_MINMAX, FID_SYSMENU})
        if (HWND child = Part(part)) WinInvalidateRect(child, nullptr, false);
    Redraw();
}

void Frame::Paint() {
    Painter on(window);
    // The window procedure can paint the background itself and return a value other than 0. Handle
    // returns 0, so the frame is filled here by default.
    if (!WinSendMsg(window, WM_ERASEBACKGROUND, MPARAM(on.ps), WordOf(&on.rect)))
        on.Fill(on.rect, GroundOf(window));
    int32_t border = Border();
    if (!border) return;
    bool active = LooksActive(window);
    if (border > 1)
        WinDrawBorder(on.ps, &on.rect, border, border, active ? SYSCLR_TITLE : SYSCLR_RESTINGTITLE,
                      DB_STANDARD);
    // Drawn over the outermost unit of a wide border, and the whole border if that is only one
    // unit wide.
    WinDrawBorder(on.ps, &on.rect, 1, 1, active ? SYSCLR_BUTTONDARK : SYSCLR_FIELDBORDER, DB_STANDARD);
}

MRESULT Frame::Handle(uint32_t message, MPARAM mp1, MPARAM mp2) {
    HWND client = Client();
    switch (message) {
    case WM_PAINT: return Paint(), 0;
    case WM_ERASEBACKGROUND: return 0;
    case WM_ADJUSTWINDOWPOS: Adjust(AddressOf<SWP>(mp1)); return 0;
    case WM_UPDATEFRAME:
    case WM_MAINWINDOWCHANGED:
    case WM_SIZE:
        Format();
        Redraw();
        return 0;
    case WM_SHOW: AskForRoom(); break;
    case WM_SYSVALUECHANGED: FollowScreen(); break;
    case WM_CANCELMODE: Drop(true); return 0;
    case WM_ACTIVATE:
        if (mp1) QuestionActivated(window);
        Activated(LowWord(mp1), HWND(mp2));
        return client ? WinSendMsg(client, message, mp1, mp2) : 0;
    case WM_SETWINDOWPARAMS: {
        // Comes first, so that the title bar is drawn with the new text.
        MRESULT done = Default(message, mp1, mp2);
        if (HWND title = Part(FID_TITLEBAR)) WinInvalidateRect(title, nullptr, false);
        return done;
    }
    case WM_QUERYFRAMEFLAGS: return MRESULT(flags);
    case WM_QUERYICON: return MRESULT(icon_);
    case WM_SETICON: return SetIcon(HPOINTER(mp1)), 1;
    // If the frame lies inside a window of another program, that program's accelerators work, too. A frame
    // without a title bar is only a part of the window around it, such as a page of a notebook, so the keys
    // that close or move that window work, too.
    case WM_TRANSLATEACCEL:
        return Translate(*AddressOf<const QMSG>(mp1), AddressOf<QMSG>(mp2)) ||
               ((LiesInAnotherProgram(window) || !Part(FID_TITLEBAR)) &&
                WinDefWindowProc(window, message, mp1, mp2));
    case WM_SYSCOMMAND: Command(LowWord(mp1), HighWord(mp2)); return 0;

    case WM_BUTTON1DOWN:
        if (int edges = EdgesAt(PointOf(mp1))) Grab(edges, true);
        return 1;
    case WM_MOUSEMOVE:
        if (grabbed_ && pointer_)
            Pull();
        else
            ShowEdge(EdgesAt(PointOf(mp1)));
        return 1;
    case WM_BUTTON1UP: Drop(true); return 1;
    case WM_CHAR:
        // Must precede the test for a minimized frame, because such a frame can be moved with the
        // keys, too.
        if (grabbed_) return PullByKey(mp1, mp2);
        // A minimized frame ignores keys that are not shortcuts, because the user could not see what they do.
        if (Placement() & SWP_MINIMIZE) return 0;
        return client ? WinSendMsg(client, message, mp1, mp2) : Default(message, mp1, mp2);

    case WM_INITMENU:
        // The frame only prepares its own system menu. The client prepares all others.
        if (LowWord(mp1) != SC_SYSMENU) return client ? WinSendMsg(client, message, mp1, mp2) : 0;
        SetUpSystemMenu(HWND(mp2));
        return 0;

    case WM_VSCROLL:
    case WM_HSCROLL:
        if (!mp1) break;
        [[fallthrough]];
    case WM_CLOSE:
    case WM_COMMAND:
    case WM_CONTROL:
    case WM_HELP:
    case WM_MENUSELECT:
    case WM_MENUEND:
    case WM_SAVEAPPLICATION:
        // The client handles these in place of the frame, and its result is returned. Without a
        // client, they get the default treatment.
        if (client) return WinSendMsg(client, message, mp1, mp2);
        break;
    case WM_DESTROY:
        Drop(true);
        if (HACCEL keys = WinQueryAccelTable(window)) {
            // Separated from the frame first, so that no frame refers to the destroyed table. The
            // table goes with the frame, whoever created it, so two frames must not share one.
            WinSetAccelTable(0, window);
            WinDestroyAccelTable(keys);
        }
        if (loadedIcon) WinDestroyPointer(loadedIcon);
        break;
    }
    return Default(message, mp1, mp2);
}

MRESULT FrameProc(HWND window, uint32_t message, MPARAM mp1, MPARAM mp2) {
    return ControlProc<Frame>(window, message, mp1, mp2);
}

} // namespace platform

using namespace platform;

HWND WinCreateStdWindow(HWND parent, uint32_t style, const uint32_t* flags, const char* clientClass,
                        const char* title, uint32_t clientStyle, Module* module, int id, HWND* client) {
    // Created without WS_VISIBLE even if `style` has it, so that nothing appears before all parts
    // exist and have their places. The end of the function shows the frame.
    HWND window = WinCreateWindow(parent, WC_FRAME, title, (style & ~uint32_t(WS_VISIBLE)) | WS_CLIPCHILDREN,
                                  0, 0, 0, 0, 0, HWND_TOP, uint32_t(id));
    auto frame = window ? ObjectOf<Frame>(window) : nullptr;
    if (!frame) return 0;
    frame->flags = flags ? *flags : 0;
    frame->AddParts();
    if (frame->flags & FCF_MENU && module)
        if (HWND menu = WinLoadMenu(window, module, id)) {
            WinSetWindowULong(menu, QWL_STYLE, WS_VISIBLE | MS_ACTIONBAR);
            // Part() finds the menu by this number, so it has to be set before the frame is
            // arranged.
            WinSetWindowULong(menu, QWL_ID, FID_MENU);
            WinSetParent(menu, window);
        }
    if (frame->flags & FCF_ACCELTABLE && module)
        if (HACCEL keys = WinLoadAccelTable(module, id)) WinSetAccelTable(keys, window);
    // `loadedIcon` remembers that this icon belongs to the frame, so that WM_DESTROY can free it.
    if (frame->flags & FCF_ICON && module)
        WinSendMsg(window, WM_SETICON, MPARAM(frame->loadedIcon = WinLoadPointer(module, id)), 0);
    HWND inner = 0;
    if (clientClass && *clientClass) {
        inner = WinCreateWindow(window, clientClass, "", clientStyle | WS_VISIBLE, 0, 0, 0, 0, window,
                                HWND_BOTTOM, FID_CLIENT);
        // The menu, accelerators and icon loaded above need no cleanup here, since WM_DESTROY
        // takes care of the table and the icon. `client` isn't written in this case.
        if (!inner) return WinDestroyWindow(window), 0;
    }
    if (client) *client = inner;
    if (SWCNTRL entry; frame->flags & FCF_TASKLIST) {
        entry.hwnd = window;
        WinAddSwitchEntry(&entry);
    }
    if (frame->flags & FCF_SHELLPOSITION) {
        const SWP place = NextShellPosition();
        WinSetWindowPos(window, 0, place.x, place.y, place.cx, place.cy, place.fl);
    } else {
        // Without a new position there is no change of size that would arrange the parts, so the
        // frame is told to do it.
        WinSendMsg(window, WM_UPDATEFRAME, MPARAM(frame->flags), 0);
    }
    if (style & WS_VISIBLE)
        WinSetWindowPos(window, HWND_TOP, 0, 0, 0, 0, SWP_SHOW | SWP_ACTIVATE | SWP_ZORDER);
    return window;
}
