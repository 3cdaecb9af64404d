/*
 * Keeps one scroll position and lets it glide toward a goal. SetExtent sets the range, GoTo and
 * Show jump, and Command moves goal_ and starts a timer whose messages must be passed to Tick
 * until position_ reaches goal_. Both values stay between 0 and Last(). No pixels of the contents
 * are moved here: the caller shifts its picture by the distance returned.
 */
#include "platform/windows/controls/scroller.h"

#include "platform/windows/controls/scroll_bar.h"

#include <algorithm>

namespace platform {

void Scroller::SetExtent(int32_t content, int32_t page, int32_t line) {
    content_ = std::max(content, 0), page_ = std::max(page, 0), line_ = std::max(line, 1);
    position_ = std::clamp(position_, 0, Last());
    goal_ = std::clamp(goal_, 0, Last());
    if (bar_) SetScrollBar(bar_, position_, Last(), page_);
}

void Scroller::PlaceBar(const RECTL& rect) {
    if (rect.xLeft >= rect.xRight || rect.yBottom >= rect.yTop) {
        if (bar_) WinShowWindow(bar_, false);
        return;
    }
    if (!bar_)
        bar_ = WinCreateWindow(window_, WC_SCROLLBAR, "", vertical_ ? SBS_VERT : SBS_HORZ, 0, 0, 0, 0,
                               window_, HWND_TOP, vertical_ ? FID_VERTSCROLL : FID_HORZSCROLL);
    WinSetWindowPos(bar_, 0, rect.xLeft, rect.yBottom, rect.xRight - rect.xLeft, rect.yTop - rect.yBottom,
                    SWP_MOVE | SWP_SIZE | SWP_SHOW);
    SetScrollBar(bar_, position_, Last(), page_);
}

int32_t Scroller::GoTo(int32_t position) {
    if (goal_ != position_) WinStopTimer(window_, Timer());
    int32_t before = position_;
    position_ = goal_ = std::clamp(position, 0, Last());
    if (bar_ && position_ != before) SetScrollBar(bar_, position_, Last(), page_);
    return position_ - before;
}

// Compares with goal_, so a range that smooth scrolling is about to show causes no jump. A range
// larger than the page is shown from its start.
int32_t Scroller::Show(int32_t from, int32_t to) {
    if (from < goal_ || to - from > page_) return GoTo(from);
    if (to > goal_ + page_) return GoTo(to - page_);
    return 0;
}

int32_t Scroller::Command(uint16_t command) {
    int32_t page = std::max(page_ - line_, line_);
    switch (command) {
    case SB_SLIDERTRACK:
    case SB_SLIDERPOSITION: return GoTo(int32_t(WinSendMsg(bar_, SBM_QUERYPOS, 0, 0)));
    case SB_LINEUP: goal_ -= line_; break;
    case SB_LINEDOWN: goal_ += line_; break;
    case SB_PAGEUP: goal_ -= page; break;
    case SB_PAGEDOWN: goal_ += page; break;
    default: return 0;
    }
    goal_ = std::clamp(goal_, 0, Last());
    if (goal_ == position_) return 0;
    // Started before Tick, which stops the timer if its first step already reaches the goal.
    WinStartTimer(window_, Timer(), 12);
    return Tick();
}

// Goes a third of the way plus one unit, or all of it when fewer than 3 units are left: 30 units
// take steps of 11, 7, 5, 3, 2 and 2.
int32_t Scroller::Tick() {
    int32_t way = goal_ - position_;
    int32_t step = way / 3 ? way / 3 + (way > 0 ? 1 : -1) : way;
    position_ += step;
    if (position_ == goal_) WinStopTimer(window_, Timer());
    if (bar_) SetScrollBar(bar_, position_, Last(), page_);
    return step;
}

} // namespace platform
