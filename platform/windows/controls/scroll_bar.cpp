/*
 * Implements the scroll bar, which turns pointer input into scroll messages for its owner. Press,
 * Drag and Release follow one action of the user: `part_` is the part being held, and `over_` the
 * part under the pointer. Measure computes the geometry that both painting and hit testing use, so
 * they agree. The bar does not scroll by itself when an arrow or the space beside the thumb is
 * pressed: it tells the owner, which is expected to set the new position.
 */
#include "platform/windows/controls/scroll_bar.h"

#include "platform/windows/controls/control.h"
#include "platform/windows/controls/procedures.h"

#include <algorithm>

namespace platform {

namespace {

constexpr uint32_t kRepeat = 1;
constexpr uint32_t kFirstWait = 350, kNextWait = 45; // milliseconds
constexpr int32_t kSmallestThumb = 24;

// Positions along the bar are counted from its upper or left end.
class ScrollBar : public Control {
public:
    using Control::Control;
    MRESULT Handle(uint32_t message, MPARAM mp1, MPARAM mp2) override;

    // An empty range is the result if `last` is below `first`, as std::clamp needs ordered limits.
    // While the user drags the thumb, `track_` keeps its value, so a program that sets the
    // position does not pull the thumb away from the pointer.
    void Set(int32_t position, int32_t first, int32_t last) {
        first_ = first, last_ = std::max(first, last);
        position_ = std::clamp(position, first_, last_);
        if (part_ != Thumb) track_ = position_;
        Redraw();
    }
    // The total is never less than the visible part, so the thumb is not longer than its track. A
    // total of 0 means that the size is unknown.
    void SetPage(int64_t visible, int64_t total) {
        visible_ = std::max<int64_t>(visible, 0), total_ = std::max(total, visible_);
        Redraw();
    }

private:
    // The values are the commands for the owner, so Tell can send a part as it is.
    enum Part : uint16_t {
        None = 0,
        LineUp = SB_LINEUP,
        LineDown = SB_LINEDOWN,
        PageUp = SB_PAGEUP,
        PageDown = SB_PAGEDOWN,
        Thumb = SB_SLIDERTRACK,
    };
    struct Shape {
        // The lengths of the bar and of each arrow button, and the positions at which the thumb begins and
        // ends.
        int32_t length, arrow, from, to;
    };

    bool Vertical() const { return Style() & SBS_VERT; }
    // The topmost row has y = yTop - 1, which becomes 0.
    int32_t Along(POINTL at) const { return Vertical() ? Rect().yTop - 1 - at.y : at.x; }
    Shape Measure() const;
    Part PartAt(POINTL at) const;
    Part PartAtPointer() const;
    // Only the two slider commands carry a position. The owner handles the message before this
    // returns, and may change the bar meanwhile.
    void Tell(uint16_t command) {
        HWND owner = Owner() ? Owner() : WinQueryWindow(window, QW_PARENT);
        WinSendMsg(owner, Vertical() ? WM_VSCROLL : WM_HSCROLL, MPARAM(Id()),
                   Words(command == SB_SLIDERTRACK || command == SB_SLIDERPOSITION ? track_ : 0, command));
    }
    void Press(POINTL at);
    void Drag(POINTL at);
    void Release();
    void Paint();

    // `position_` is the position that was set, `track_` the one at which the thumb is drawn. They
    // differ only during a drag.
    int32_t first_ = 0, last_ = 0, position_ = 0, track_ = 0;
    int64_t visible_ = 0, total_ = 0;
    Part part_ = None, over_ = None;
    // The distance from the start of the thumb to the point where the user gripped it.
    int32_t grip_ = 0;
    HWND before_ = 0; // the window that had captured the pointer before
};

// For example, a bar 200 long and 16 wide has arrows of 16 and a room of 168. If 10 of 40 lines
// are visible, the thumb is 168 * 10 / 40 = 42 long. At position 15 of 0 to 30, it begins at 16 +
// 126 * 15 / 30 = 79 and ends at 121.
ScrollBar::Shape ScrollBar::Measure() const {
    RECTL rect = Rect();
    int32_t length = Vertical() ? rect.yTop : rect.xRight, across = Vertical() ? rect.xRight : rect.yTop;
    // On a very short bar, the arrows share the length and leave almost no room.
    int32_t arrow = std::min(across, length / 2), room = length - 2 * arrow;
    int64_t thumb = total_ > 0 ? room * visible_ / total_ : room / 4;
    // The lower limit must not exceed `room`, or std::clamp would be undefined on a short bar.
    thumb = std::clamp<int64_t>(thumb, std::min(kSmallestThumb, room), room);
    int64_t range = int64_t(last_) - first_;
    int32_t at = range > 0 ? int32_t((room - thumb) * (int64_t(track_) - first_) / range) : 0;
    return {length, arrow, arrow + at, arrow + at + int32_t(thumb)};
}

ScrollBar::Part ScrollBar::PartAt(POINTL at) const {
    RECTL rect = Rect();
    if (!WinPtInRect(&rect, &at) || last_ <= first_) return None;
    Shape shape = Measure();
    int32_t along = Along(at);
    if (along < shape.arrow) return LineUp;
    if (along >= shape.length - shape.arrow) return LineDown;
    return along < shape.from ? PageUp : along >= shape.to ? PageDown : Thumb;
}

ScrollBar::Part ScrollBar::PartAtPointer() const {
    POINTL at;
    WinQueryPointerPos(&at);
    WinMapWindowPoints(HWND_DESKTOP, window, &at, 1);
    return PartAt(at);
}

void ScrollBar::Press(POINTL at) {
    part_ = over_ = PartAt(at);
    if (part_ == None) return;
    before_ = WinQueryCapture();
    WinSetCapture(window);
    Redraw();
    if (part_ == Thumb) {
        grip_ = Along(at) - Measure().from;
    } else {
        // The first step is sent at once; the timer repeats it after a longer first wait.
        WinStartTimer(window, kRepeat, kFirstWait);
        Tell(part_);
    }
}

void ScrollBar::Drag(POINTL at) {
    if (part_ != Thumb) {
        Part over = PartAt(at);
        if (over != over_) over_ = over, Redraw();
        return;
    }
    Shape shape = Measure();
    int64_t room = shape.length - 2 * shape.arrow - (shape.to - shape.from), range = int64_t(last_) - first_;
    int64_t along = std::clamp<int64_t>(Along(at) - grip_ - shape.arrow, 0, room);
    // Reverses the calculation in Measure, but rounds to the nearest position. With 126 units to
    // move in and a range of 0 to 30, 65 gives 15 and 66 gives 16.
    int32_t track = room > 0 ? int32_t(first_ + (along * range + room / 2) / room) : first_;
    if (track == track_) return;
    track_ = track;
    Redraw();
    Tell(SB_SLIDERTRACK);
    // Paints now, so that the thumb keeps up with the pointer while more moves are waiting.
    WinUpdateWindow(window);
}

void ScrollBar::Release() {
    if (part_ == None) return;
    // Cleared before anything is sent, so that a position which the owner sets in response also
    // moves the thumb, and a second release does nothing.
    Part part = std::exchange(part_, None);
    WinStopTimer(window, kRepeat);
    over_ = PartAtPointer();
    WinSetCapture(before_);
    Redraw();
    if (part == Thumb) {
        position_ = track_;
        Tell(SB_SLIDERPOSITION);
    }
    Tell(SB_ENDSCROLL);
}

void ScrollBar::Paint() {
    Painter on(window);
    on.Fill(on.rect, SYSCLR_DIALOGBACKGROUND);
    Shape shape = Measure();
    bool active = last_ > first_ && Enabled();
    // Converts a stretch along the bar to a rectangle. In a vertical bar 200 high, 0 to 16 becomes
    // y from 184 to 200.
    auto part = [&](int32_t from, int32_t to) {
        return Vertical() ? RECTL{0, on.rect.yTop - to, on.rect.xRight, on.rect.yTop - from}
                          : RECTL{from, 0, to, on.rect.yTop};
    };
    auto arrow = [&](Part which, int32_t from, Arrow direction) {
        RECTL box = part(from, from + shape.arrow);
        if (active && over_ == which) {
            RECTL inner = box;
            WinInflateRect(&inner, -1, -1);
            int32_t color = part_ == which ? SYSCLR_BUTTONPRESSED : SYSCLR_BUTTONHOVER;
            on.Box(inner, color, color);
        }
        on.ArrowHead(box, direction, active ? SYSCLR_FAINTTEXT : SYSCLR_FIELDBORDER);
    };
    arrow(LineUp, 0, Vertical() ? Arrow::Up : Arrow::Left);
    arrow(LineDown, shape.length - shape.arrow, Vertical() ? Arrow::Down : Arrow::Right);
    if (!active) return;
    RECTL thumb = part(shape.from, shape.to);
    WinInflateRect(&thumb, Vertical() ? -4 : 0, Vertical() ? 0 : -4);
    int32_t color = part_ == Thumb || over_ == Thumb ? SYSCLR_FAINTTEXT : SYSCLR_SCROLLTHUMB;
    on.Box(thumb, color, color);
}

MRESULT ScrollBar::Handle(uint32_t message, MPARAM mp1, MPARAM mp2) {
    switch (message) {
    case WM_PAINT: return Paint(), 0;
    case WM_SIZE:
    case WM_ENABLE: Redraw(); return 0;
    case WM_BUTTON1DOWN:
    case WM_BUTTON1DBLCLK: Press(PointOf(mp1)); return 1;
    case WM_MOUSEMOVE:
        WinSetPointer(WinQuerySysPointer(SPTR_ARROW));
        // If no part is held, Drag only updates the highlighted part.
        if (part_ != None || over_ != PartAt(PointOf(mp1))) Drag(PointOf(mp1));
        return 1;
    case WM_POINTERLEFT:
        if (part_ == None && over_ != None) over_ = None, Redraw();
        return 0;
    case WM_BUTTON1UP: Release(); return 1;
    case WM_TIMER: {
        WinStartTimer(window, kRepeat, kNextWait);
        // Repeats only while the pointer is on the held part. Paging therefore stops when the
        // thumb arrives under the pointer, and goes on if the pointer returns to the part.
        if (PartAtPointer() == part_) Tell(part_);
        return 0;
    }
    case SBM_SETSCROLLBAR:
        // The words are signed here: 0xFFFF means -1.
        Set(int16_t(LowWord(mp1)), int16_t(LowWord(mp2)), int16_t(HighWord(mp2)));
        return 1;
    case SBM_SETPOS: Set(int16_t(LowWord(mp1)), first_, last_); return 1;
    case SBM_QUERYPOS: return part_ == Thumb ? track_ : position_;
    case SBM_QUERYRANGE: return Words(first_, last_);
    case SBM_SETTHUMBSIZE: SetPage(LowWord(mp1), HighWord(mp1)); return 1;
    }
    return Default(message, mp1, mp2);
}

} // namespace

MRESULT ScrollBarProc(HWND window, uint32_t message, MPARAM mp1, MPARAM mp2) {
    return ControlProc<ScrollBar>(window, message, mp1, mp2);
}

void SetScrollBar(HWND bar, int32_t position, int32_t last, int32_t page) {
    auto object = ObjectOf<ScrollBar>(bar);
    if (!object) return;
    // `last` is the highest position, not the number of lines: 40 lines with 10 visible have a
    // `last` of 30, and 30 + 10 gives the total again. The sum is made in 64 bits, so it cannot
    // overflow.
    object->SetPage(page, int64_t(last) + page);
    object->Set(position, 0, last);
}

} // namespace platform
