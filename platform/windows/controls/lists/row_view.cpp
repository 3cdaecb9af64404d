/*
 * Keeps the rows, selection and scroll positions that list boxes and containers share, and turns
 * keys, pointer events and timer ticks into changes of them. Handle receives the messages; keys
 * and presses mostly lead to MoveCursor, which updates the selection, scrolls the cursor into view
 * and notifies through the virtual methods of the derived class. `selected_` has one flag for each
 * row and so also defines how many rows there are; `cursor_` is -1 while no row has the cursor.
 * Changes to the number or size of rows must go through LayOut, since the scroll ranges depend on
 * them. Coordinates grow upward, so row 0 is at the greatest y.
 */
#include "platform/windows/controls/lists/row_view.h"

#include "platform/control/files/shown_names.h"
#include "platform/control/text/code_page.h"
#include "platform/control/text/look_alikes.h"

#include <algorithm>

namespace platform {

namespace {
constexpr uint32_t kDragTimer = 0x7E01;
constexpr uint32_t kTypingTime = 1000; // longest pause in a typed word, in milliseconds
} // namespace

// --- Rows --------------------------------------------------------------------------------

void RowView::InsertRow(int32_t at) {
    selected_.insert(selected_.begin() + at, 0);
    if (cursor_ >= at) cursor_++;
    if (anchor_ >= at) anchor_++;
    LayOut();
    Redraw();
}

void RowView::RemoveRow(int32_t at) {
    selected_.erase(selected_.begin() + at);
    // Count() is already the new number here. A cursor below the removed row moves up with its
    // row. If the cursor was on the last row, it goes to the new last one, or to -1 when none is
    // left: with rows 0 to 2 and the cursor on 2, Count() is 2 and the cursor becomes 1.
    if (cursor_ > at || cursor_ >= Count()) cursor_--;
    if (anchor_ > at) anchor_--;
    LayOut();
    Redraw();
}

void RowView::RemoveAll() {
    selected_.clear();
    cursor_ = -1, anchor_ = 0;
    LayOut();
    Redraw();
}

// The part of the control where rows appear: without the border, the header and the scroll bars
// that are needed at the moment. It depends on the extents that LayOut sets, and never has a
// negative size.
RECTL RowView::RowsArea() const {
    RECTL area = Rect();
    if (border_) WinInflateRect(&area, -2, -2);
    area.yTop -= HeaderHeight();
    if (down_.Last() > 0) area.xRight -= WinQuerySysValue(SV_CXVSCROLL);
    if (across_.Last() > 0) area.yBottom += WinQuerySysValue(SV_CYHSCROLL);
    area.xRight = std::max(area.xRight, area.xLeft), area.yTop = std::max(area.yTop, area.yBottom);
    return area;
}

void RowView::LayOut() {
    int32_t row = HeightOfRow(), bar = WinQuerySysValue(SV_CXVSCROLL);
    bool hadDown = down_.Last() > 0, hadAcross = across_.Last() > 0;
    // For example, rows 200 units high just fit an area of 200, until a horizontal bar takes some
    // of it. The first pass finds that this bar is needed, and the second sees the smaller area
    // and adds the vertical one.
    for (int attempt = 0; attempt < 2; attempt++) { // one bar may make the other necessary
        RECTL area = RowsArea();
        down_.SetExtent(Count() * row, area.yTop - area.yBottom, row);
        across_.SetExtent(ContentWidth(), area.xRight - area.xLeft, row);
    }
    bool down = down_.Last() > 0, across = across_.Last() > 0;
    // A bar that has just become unnecessary must still be placed, with an empty rectangle, so
    // only return if there was none before either.
    if (!down && !across && !hadDown && !hadAcross) return;
    RECTL area = RowsArea();
    down_.PlaceBar(down ? RECTL{area.xRight, area.yBottom, area.xRight + bar, area.yTop + HeaderHeight()}
                        : RECTL{});
    across_.PlaceBar(across ? RECTL{area.xLeft, area.yBottom - bar, area.xRight, area.yBottom} : RECTL{});
}

// Accepts a row that is out of sight, and also -1 for no cursor: such a row lies above or below
// the area, so nothing remains after clipping and nothing is invalidated.
void RowView::RedrawRow(int32_t row) {
    RECTL area = RowsArea();
    int32_t height = HeightOfRow(), top = area.yTop + down_.Position() - row * height;
    area.yTop = std::min(area.yTop, top), area.yBottom = std::max(area.yBottom, top - height);
    if (area.yBottom < area.yTop) WinInvalidateRect(window, &area, false);
}

// Takes the distances that the scrollers report after a change. Vertical movement shifts the
// existing pixels of the rows area, so that the header and the bars stay in place; horizontal
// movement redraws the control.
void RowView::Moved(int32_t dx, int32_t dy) {
    RECTL area = RowsArea();
    if (dx)
        Redraw();
    else if (dy)
        WinScrollWindow(window, 0, dy, &area, 0, SW_INVALIDATERGN);
    if (dx || dy) WinUpdateWindow(window);
}

void RowView::ShowRow(int32_t row) {
    if (row < 0) return;
    int32_t height = HeightOfRow();
    Moved(0, down_.Show(row * height, (row + 1) * height));
}

int32_t RowView::RowAt(POINTL at) const {
    RECTL area = RowsArea();
    if (!WinPtInRect(&area, &at)) return -1;
    // The topmost line of pixels is yTop - 1. With yTop 98, rows 20 high and no scrolling, y = 78
    // gives 19 / 20, row 0, and y = 77 gives 20 / 20, row 1.
    int32_t row = (area.yTop - 1 - at.y + down_.Position()) / HeightOfRow();
    return row < Count() ? row : -1;
}

// --- Selection -----------------------------------------------------------------------------

bool RowView::SetSelected(int32_t row, bool selected) {
    // SelectOnly(-1) relies on a row outside the list being ignored here.
    if (row < 0 || row >= Count() || bool(selected_[size_t(row)]) == selected) return false;
    selected_[size_t(row)] = selected;
    RedrawRow(row);
    return true;
}

int32_t RowView::NextSelected(int32_t after) const {
    // The search begins after the given row, so -1 includes row 0. The limit lets a number at or
    // beyond the last row find nothing.
    auto found = std::find(selected_.begin() + std::clamp(after + 1, 0, Count()), selected_.end(), 1);
    return found == selected_.end() ? -1 : int32_t(found - selected_.begin());
}

void RowView::SelectOnly(int32_t row) {
    for (int32_t other = -1; (other = NextSelected(other)) >= 0;)
        if (other != row) SetSelected(other, false);
    SetSelected(row, true);
    // Both the old and the new row of the cursor are redrawn, because the focus frame moves even
    // where the selection stays the same.
    RedrawRow(cursor_);
    cursor_ = row;
    // Without a row, the anchor keeps its place.
    if (row >= 0) anchor_ = row;
    RedrawRow(cursor_);
}

// Moves the cursor to a row, and normally selects only this row. If `extend` is true and the list allows it,
// selects all rows from the anchor to this one. If `keep` is true, leaves the selection unchanged.
void RowView::MoveCursor(int32_t to, bool extend, bool keep) {
    // Needs at least one row, since the upper limit would otherwise be below the lower one.
    // Callers make sure of this.
    to = std::clamp(to, 0, Count() - 1);
    bool changed = false;
    if (choice_ == Choice::Extended && extend) {
        int32_t from = std::min(anchor_, to), last = std::max(anchor_, to);
        // Visits all rows, so that those that drop out of a shrinking range are deselected. With
        // the anchor at 0, going from row 2 back to row 1 deselects row 2.
        for (int32_t row = 0; row < Count(); row++) changed |= SetSelected(row, row >= from && row <= last);
        RedrawRow(std::exchange(cursor_, to));
    } else if (choice_ == Choice::Toggle || keep) {
        RedrawRow(std::exchange(cursor_, to));
    } else {
        // Must be worked out before SelectOnly. It is false only if the cursor is already on this
        // row and no other row is selected.
        changed = to != cursor_ || !selected_[size_t(to)] || NextSelected(to) >= 0 || NextSelected(-1) != to;
        SelectOnly(to);
    }
    RedrawRow(to);
    ShowRow(to);
    // Comes last, because the owner may change the list while it is being notified.
    if (changed) SelectionChanged();
}

bool RowView::Find(MPARAM characterAndKey) {
    uint16_t character = LowWord(characterAndKey);
    uint32_t now = WinGetCurrentTime();
    if (now - typedAt_ > kTypingTime) typed_.clear();
    typedAt_ = now;
    typed_ += char(character);
    // A character of two bytes has its second byte in the upper half of the word.
    if (character > 0xFF) typed_ += char(character >> 8);
    // Typing the same character repeatedly steps through the rows that begin with it.
    std::string wanted = Upper(typed_);
    if (wanted.find_first_not_of(wanted[0]) == wanted.npos) wanted.resize(1);
    // A single character begins below the cursor, so that it steps on. A longer word begins at the
    // cursor, so that a row that still matches is kept.
    int32_t start = wanted.size() == 1 ? cursor_ + 1 : std::max(cursor_, 0);
    for (int32_t i = 0; i < Count(); i++) {
        int32_t row = (start + i) % Count();
        if (!Upper(FromUtf8Loosely(ShownUtf8(RowText(row)))).starts_with(wanted)) continue;
        MoveCursor(row, false, false);
        return true;
    }
    // The character counts as used even if no row matches; it stays in `typed_` until the pause
    // ends the word.
    return true;
}

bool RowView::Key(MPARAM mp1, MPARAM mp2) {
    uint16_t flags = LowWord(mp1), key = HighWord(mp2);
    if (flags & (KC_KEYUP | KC_ALT) || Count() == 0) return false;
    bool shift = flags & KC_SHIFT, ctrl = flags & KC_CTRL && choice_ == Choice::Extended;
    if (flags & KC_VIRTUALKEY) {
        int32_t height = HeightOfRow();
        RECTL area = RowsArea();
        // One row less than fits, so that a row of the old page remains in sight: an area of 96
        // with rows of 20 gives 4 - 1 = 3. It is at least 1, so that the key still moves in a very
        // low control.
        int32_t page = std::max(1, (area.yTop - area.yBottom) / height - 1);
        switch (key) {
        // Without a cursor, Up goes to the first row. The other keys can go past either end,
        // because MoveCursor limits them.
        case VK_UP: MoveCursor(cursor_ < 0 ? 0 : cursor_ - 1, shift, ctrl); return true;
        case VK_DOWN: MoveCursor(cursor_ + 1, shift, ctrl); return true;
        case VK_PAGEUP: MoveCursor(cursor_ - page, shift, ctrl); return true;
        case VK_PAGEDOWN: MoveCursor(cursor_ + page, shift, ctrl); return true;
        case VK_HOME: MoveCursor(0, shift, ctrl); return true;
        case VK_END: MoveCursor(Count() - 1, shift, ctrl); return true;
        case VK_LEFT: Moved(across_.Command(SB_LINEUP), 0); return across_.Last() > 0;
        case VK_RIGHT: Moved(across_.Command(SB_LINEDOWN), 0); return across_.Last() > 0;
        case VK_NEWLINE:
        case VK_ENTER:
            if (cursor_ < 0) return false;
            Entered();
            return true;
        case VK_SPACE:
            // Within a word that is being typed, a space belongs to the word and goes on to Find
            // below.
            if (typed_.empty() || WinGetCurrentTime() - typedAt_ > kTypingTime) {
                if (cursor_ < 0) return MoveCursor(0, false, false), true;
                if (choice_ != Choice::One)
                    SetSelected(cursor_, !selected_[size_t(cursor_)]), SelectionChanged();
                return true;
            }
        }
    }
    // Ctrl+A extends from the first row to the last, which selects every row. `ctrl` is only true
    // if the list allows ranges.
    if (ctrl && LetterOf(mp2) == LetterOf('a')) {
        anchor_ = 0;
        MoveCursor(Count() - 1, true, false);
        return true;
    }
    return flags & KC_CHAR && LowWord(mp2) >= ' ' && Find(mp2);
}

// --- Pointer -------------------------------------------------------------------------------

void RowView::Press(POINTL at, uint16_t keys, bool twice) {
    if (!follows_) WinSetFocus(window);
    int32_t row = RowAt(at);
    if (row < 0) return;
    // Otherwise a double click is handled like a single one. The row must be selected too, because
    // getting the focus places the cursor without selecting.
    if (twice && row == cursor_ && selected_[size_t(row)]) return Entered();
    if (choice_ == Choice::Toggle || (choice_ == Choice::Extended && keys & KC_CTRL)) {
        SetSelected(row, !selected_[size_t(row)]);
        anchor_ = row;
        // Only moves the cursor, since the row has just been switched; MoveCursor therefore does
        // not notify, and the next line does.
        MoveCursor(row, false, true);
        SelectionChanged();
        return;
    }
    MoveCursor(row, keys & KC_SHIFT, false);
    if (row >= Count()) return; // the owner may have emptied the list
    dragging_ = true;
    // With the capture, movements outside the window still arrive, and the timer goes on scrolling
    // while the pointer rests there.
    WinSetCapture(window);
    WinStartTimer(window, kDragTimer, 60);
}

// Moves the cursor to the row at the pointer. While the pointer is above or below the rows, each tick of a
// timer (`isTick`) moves the cursor by one row.
void RowView::Drag(POINTL at, bool isTick) {
    RECTL area = RowsArea();
    // Uses the left edge and a height limited to the area, so leaving the list sideways does not
    // matter, and movement above or below gives at most the first or last visible row.
    int32_t row = RowAt({area.xLeft, std::max(area.yBottom, std::min(at.y, area.yTop - 1))});
    if (row < 0) row = Count() - 1; // the pointer is below the last row
    if (isTick && at.y >= area.yTop) row = cursor_ - 1;
    if (isTick && at.y < area.yBottom) row = cursor_ + 1;
    if (row >= 0 && row != cursor_ && row < Count()) MoveCursor(row, choice_ == Choice::Extended, false);
}

// --- Painting ------------------------------------------------------------------------------

void RowView::Paint() {
    Painter on(window);
    // A dropped list does not take the focus itself, but its selection is shown as if it had it.
    bool focused = Focused() || follows_, enabled = Enabled();
    int32_t ground = ColorOf(window, PP_BACKGROUNDCOLOR, false, SYSCLR_WINDOW);
    int32_t ink = ColorOf(window, PP_FOREGROUNDCOLOR, false, SYSCLR_WINDOWTEXT);
    if (border_)
        DrawField(on, on.rect, focused && !follows_, enabled, ground);
    else
        on.Fill(on.rect, ground);
    RECTL area = RowsArea();
    if (int32_t header = HeaderHeight()) {
        RECTL place = {area.xLeft, area.yTop, on.rect.xRight - 2, area.yTop + header};
        DrawHeader(on, place);
    }
    HRGN region = GpiCreateRegion(1, &area), old = 0;
    GpiSetClipRegion(on.ps, region, &old);
    int32_t height = HeightOfRow(), top = area.yTop + down_.Position();
    // Skips rows above the part to be painted. With yTop 98, rows 20 high and stale.yTop 50, it
    // begins at row 48 / 20 = 2, which reaches from 58 down to 38.
    int32_t first = std::max(0, (top - std::min(area.yTop, on.stale.yTop)) / height);
    for (int32_t row = first; row < Count(); row++) {
        int32_t upper = top - row * height;
        if (upper <= std::max(area.yBottom, on.stale.yBottom)) break;
        RECTL place = {area.xLeft, upper - height, area.xRight, upper};
        bool selected = selected_[size_t(row)];
        int32_t color = !enabled              ? int32_t(SYSCLR_DISABLEDTEXT)
                        : selected && focused ? int32_t(SYSCLR_HILITEFOREGROUND)
                                              : ink;
        if (selected && enabled) {
            int32_t fill = focused ? SYSCLR_HILITEBACKGROUND : SYSCLR_RESTINGSELECTION;
            on.Fill(place, fill);
        }
        RECTL content = place;
        // Only the content moves sideways; the highlight has been filled over the whole visible
        // width.
        content.xLeft -= across_.Position();
        DrawRow(on, row, content, color);
        // In a list with a single choice, the highlight already shows where the cursor is.
        if (row == cursor_ && focused && !follows_ && !(selected && choice_ == Choice::One)) on.Focus(place);
    }
    // The region must be taken out of the presentation space before it can be destroyed.
    GpiSetClipRegion(on.ps, 0, &old);
    GpiDestroyRegion(region);
}

MRESULT RowView::Handle(uint32_t message, MPARAM mp1, MPARAM mp2) {
    switch (message) {
    case WM_PAINT: return Paint(), 0;
    case WM_ENABLE: Redraw(); return 0;
    case WM_PRESPARAMCHANGED:
    case WM_SIZE:
        LayOut();
        Redraw();
        return 0;
    case WM_SETFOCUS:
        // Gives the keyboard a place to start, without selecting the row or notifying the owner of
        // a selection.
        if (mp2 && cursor_ < 0 && Count() > 0) cursor_ = 0;
        Redraw();
        FocusChanged(mp2 != 0);
        return 0;
    case WM_CHAR:
        if (Key(mp1, mp2)) return 1;
        break;
    case WM_BUTTON1DOWN:
    case WM_BUTTON1DBLCLK: Press(PointOf(mp1), HighWord(mp2), message == WM_BUTTON1DBLCLK); return 1;
    case WM_MOUSEMOVE:
        WinSetPointer(WinQuerySysPointer(SPTR_ARROW));
        if (dragging_) Drag(PointOf(mp1), false);
        return 1;
    case WM_BUTTON1UP:
        // Only ends the capture and the timer if Press began them.
        if (std::exchange(dragging_, false)) {
            WinStopTimer(window, kDragTimer);
            WinSetCapture(0);
        }
        return 1;
    case WM_VSCROLL:
        if (down_.Last() <= 0) break;
        Moved(0, down_.Command(HighWord(mp2)));
        return 1;
    case WM_HSCROLL:
        if (across_.Last() <= 0) break;
        Moved(across_.Command(HighWord(mp2)), 0);
        return 1;
    case WM_TIMER:
        if (mp1 == MPARAM(down_.Timer())) return Moved(0, down_.Tick()), 0;
        if (mp1 == MPARAM(across_.Timer())) return Moved(across_.Tick(), 0), 0;
        // A tick can still be waiting in the queue when the button has been released, so it only
        // counts during a drag. It carries no pointer position, which is why this is queried and
        // converted from desktop coordinates.
        if (mp1 == kDragTimer && dragging_) {
            POINTL at;
            WinQueryPointerPos(&at);
            WinMapWindowPoints(HWND_DESKTOP, window, &at, 1);
            Drag(at, true);
        }
        return 0;
    }
    return Default(message, mp1, mp2);
}

} // namespace platform
