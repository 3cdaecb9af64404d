// Places the items of a menu and paints the menu. The items fill one column after the other. If there is no
// room for all, the last item tells how many are shown.
#include "desktop/traybar/menu/popup_menu.h"

#include "desktop/traybar/bar/status_bar.h"
#include "desktop/traybar/base/guard.h"
#include "desktop/traybar/base/library.h"
#include "platform/windows/paint.h"
#include "platform/windows/screen.h"

#include <algorithm>

namespace traybar {

namespace {

// The gap between two columns is wide enough for the double line that Paint draws in it.
constexpr int32_t kBorder = 2, kColumnGap = 4, kScrollStep = 10;

// Returns how far the range from `start` to `end` must be moved to lie on a screen of the size `screen`. If
// it is too long, its start is on the screen.
int32_t ShiftOntoScreen(int32_t start, int32_t end, int32_t screen) {
    // A start below 0 moves to kBorder, and an end beyond the screen moves to its last pixel. On a
    // screen of 800, a range from 790 to 850 shifts by 799 - 850 = -51 and lies at 739 to 799. A
    // range from 10 to 900 would shift by -101, but the maximum with -10 puts its start at 0.
    int32_t shift = start < 0 ? kBorder - start : 0;
    if (end + shift > screen) shift = screen - 1 - end;
    return std::max(shift, -start);
}

} // namespace

void PopupMenu::RemoveDoubledSeparators() {
    // Must come before the erasure, which may delete the selected separator. Items of other kinds
    // are not erased, so any other selection stays valid.
    if (current_ && current_->IsSeparator()) current_ = nullptr;
    const auto doubled = [](const auto& a, const auto& b) { return a->IsSeparator() && b->IsSeparator(); };
    items.erase(std::unique(items.begin(), items.end(), doubled), items.end());
}

POINTL PopupMenu::Layout() {
    const int32_t iconSize = TheBar ? TheBar->Options().iconSize : kSmallIcons;
    const int32_t tallest = WinQuerySysValue(SV_CYSCREEN) - iconSize - 7,
                  widest = WinQuerySysValue(SV_CXSCREEN);
    // At least 1, even for an empty menu, because ItemRect divides by it. A screen of 600 with
    // icons of 20 gives 573 / 20 = 28 rows.
    rowsPerColumn_ =
        std::max<size_t>(1, std::min(items.size(), size_t(std::max(0, tallest / MenuItem::kHeight))));
    columns_.clear();
    visibleCount_ = 0;

    const WindowSpace ps(hwnd_);
    int32_t right = 0;
    while (visibleCount_ < items.size()) {
        const size_t end = std::min(items.size(), visibleCount_ + rowsPerColumn_);
        Column column = {columns_.empty() ? 0 : right + kColumnGap, 0};
        for (size_t i = visibleCount_; i < end; i++)
            column.width = std::max(column.width, items[i]->Width(ps));
        // The first column is accepted at any width and then cut to the screen. So a menu with
        // items shows at least one, and `visibleCount_ - 1` below cannot wrap around.
        if (!columns_.empty() && column.left + column.width > widest) break;
        column.width = std::min(column.width, widest);
        columns_.push_back(column);
        right = column.left + column.width;
        visibleCount_ = end;
    }
    if (visibleCount_ < items.size()) {
        // The note replaces the last item that fitted, so `visibleCount_` items remain. Their
        // number falls with each repetition, and a single column is always accepted, so the
        // recursion ends.
        LeaveOutFrom(visibleCount_ - 1);
        return Layout(); // The new last item may be wider than its column.
    }
    return {right, int32_t(std::min(rowsPerColumn_, visibleCount_)) * MenuItem::kHeight};
}

void PopupMenu::LeaveOutFrom(size_t index) {
    const auto first = items.begin() + ptrdiff_t(index);
    if (std::any_of(first, items.end(), [this](const auto& item) { return item.get() == current_; }))
        current_ = nullptr;
    items.erase(first, items.end());
    // Counted after the erasure, which also removes the note of an earlier pass.
    const auto left = std::ranges::count_if(items, [](const auto& item) { return !item->IsSeparator(); });
    AddItem(
        std::make_unique<MenuItem>(kItemInactive, 0, LoadText(kTextTooManyObjects, std::to_string(left))));
}

RECTL PopupMenu::PlaceOnScreen(POINTL size) const {
    const int32_t height = size.y + 2 * kBorder;
    // y grows upward. Three items give a height of 64; centered on y = 300, the menu reaches from
    // 268 to 332.
    const int32_t bottom = point_.y - (flags & kOpenUpward ? 0 : flags & kOpenDownward ? height : height / 2);
    RECTL place = {point_.x, bottom, point_.x + size.x, bottom + height};
    WinOffsetRect(&place, ShiftOntoScreen(place.xLeft, place.xRight, WinQuerySysValue(SV_CXSCREEN)),
                  ShiftOntoScreen(place.yBottom, place.yTop, WinQuerySysValue(SV_CYSCREEN)));
    return place;
}

RECTL PopupMenu::ItemRect(size_t index) const {
    // `index` must be less than `visibleCount_`, or there is no such column. With 28 rows, index
    // 30 is in column 1, row 2.
    const Column& column = columns_[index / rowsPerColumn_];
    const int32_t top = rect_.yTop - kBorder - int32_t(index % rowsPerColumn_) * MenuItem::kHeight;
    return {column.left + 1, top - MenuItem::kHeight, column.left + column.width - kBorder, top};
}

MenuItem* PopupMenu::ItemAt(POINTL at) const {
    for (size_t i = 0; i < visibleCount_; i++)
        if (const RECTL rect = ItemRect(i); WinPtInRect(&rect, &at)) return items[i].get();
    return nullptr;
}

size_t PopupMenu::IndexOf(const MenuItem* item) const {
    size_t index = 0;
    while (index < visibleCount_ && items[index].get() != item) index++;
    return index;
}

void PopupMenu::OnPaint() {
    RECTL update;
    const HPS ps = WinBeginPaint(hwnd_, &update);
    platform::OffscreenBitmap picture;
    // Only the first painting after Show is animated. The bitmap gets the whole menu, whereas
    // painting without it is limited to the update area.
    if (animate_ && flags & (kRevealScrolling | kRevealDissolving) && HasSwitch("SCROLLUP"))
        picture = PictureFor(hwnd_, rect_.xRight, rect_.yTop);
    if (picture) {
        Guarded([&] { Paint(picture.Space(), rect_); });
        if (flags & kRevealDissolving) DissolveReveal(hwnd_, picture.Bitmap());
        if (flags & kRevealScrolling) ScrollReveal(ps, rect_, picture.Bitmap(), flags, 0, kScrollStep);
    } else {
        Guarded([&] { Paint(ps, update); });
    }
    animate_ = false;
    WinEndPaint(ps);
}

void PopupMenu::Paint(HPS ps, const RECTL& update) {
    WinFillRect(ps, &update, kMenuColor);
    for (size_t i = 0; i < visibleCount_; i++)
        if (const RECTL rect = ItemRect(i); GpiRectVisible(ps, &rect)) items[i]->Paint(ps, rect);

    for (size_t i = 1; i < columns_.size(); i++) {
        // The gap covers left - 4 to left - 1, so the two lines leave a pixel free on each side.
        const int32_t x = columns_[i].left - 3;
        DrawLines(ps, kReliefDark, {{x, rect_.yTop - 3}, {x, 3}});
        DrawLines(ps, kReliefLight, {{x + 1, rect_.yTop - 2}, {x + 1, 2}});
    }
    const int32_t right = rect_.xRight - 1, top = rect_.yTop - 1;
    DrawLines(ps, kReliefDark, {{right, top}, {right, 0}, {0, 0}});
    DrawLines(ps, kReliefLight, {{0, 0}, {0, top}, {right - 1, top}});
}

} // namespace traybar
