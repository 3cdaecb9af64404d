// Places the icons of the desktop. Each stays where the user has seen it last, and a new one gets a free
// cell.
#include "platform/desktop/pmwp/views/folder_view.h"
#include "platform/desktop/pmwp/workplace/workplace.h"
#include "platform/windows/screen.h"

#include <algorithm>
#include <cmath>

namespace platform::desktop {

// Stores a position for each icon that has none yet: the position at which the user has last seen the icon.
// Without a stored position, an icon can move when another object appears, disappears or is renamed.
void FolderView::KeepPlaces(const std::vector<Item>& before) {
    const auto isSame = [](const Item& a, const Item& b) {
        return a.object == b.object && a.title == b.title;
    };
    if (looks_.alwaysSorted || std::ranges::equal(before, items_, isSame)) return;
    std::vector<std::pair<WPObject*, POINTL>> places;
    for (const Item& item : before)
        if (std::ranges::count(items_, item.object, &Item::object) && !Folder()->IconPosition(item.object))
            places.push_back({item.object, PlaceOf(item)});
    if (!places.empty()) Folder()->SetIconPositions(places);
}

// Returns how many pixels are reserved at the top of the screen, for example for a bar. Each icon is shown
// this many pixels below its stored position.
int32_t FolderView::ReservedAtTop() const {
    RECTL area;
    WinQueryDesktopWorkArea(&area);
    return Size().y - area.yTop;
}

POINTL FolderView::PlaceOf(const Item& item) const {
    return {CellOf(item).xLeft, CellOf(item).yBottom + ReservedAtTop()};
}

// Icons keep their distance from the upper left corner when the screen gets another size.
void FolderView::FollowScreen() {
    Profile& user = TheWorkplace().user;
    const int32_t gained = Size().y - StoredScreenSize(user).height;
    if (gained) Folder()->RaiseIcons(gained);
    StoreScreenSize(&user, {Size().x, Size().y});
}

// Calculates the positions of all icons. Icons without a stored position fill the free cells of the work
// area, column by column.
void FolderView::PlaceOnDesktop() {
    FollowScreen();
    RECTL area;
    WinQueryDesktopWorkArea(&area);
    const int32_t screenTop = Size().y;
    const int32_t rows = std::max(1, (area.yTop - area.yBottom - kMargin) / cell_.y);
    const int32_t cells = rows * std::max(1, (area.xRight - area.xLeft - kMargin) / cell_.x);
    std::vector<POINTL> taken;
    // Whether the cell of an icon at `at` overlaps a cell at one of the `others` by more than `part` of its
    // width and height.
    const auto overlapsOneOf = [&](const std::vector<POINTL>& others, POINTL at, double part) {
        return std::ranges::any_of(others, [&](POINTL other) {
            return abs(other.x - at.x) < (1 - part) * cell_.x && abs(other.y - at.y) < (1 - part) * cell_.y;
        });
    };
    const auto overlaps = [&](const Item* item, double part) {
        return overlapsOneOf(taken, item->corner, part);
    };

    std::vector<Item*> covered, outside, unplaced;
    for (Item& item : items_) {
        const std::optional<POINTL> at =
            looks_.alwaysSorted ? std::nullopt : Folder()->IconPosition(item.object);
        if (!at) {
            unplaced.push_back(&item);
            continue;
        }
        const POINTL wanted = {at->x, at->y - ReservedAtTop()};
        const POINTL inside = {std::max(area.xLeft, std::min(wanted.x, area.xRight - cell_.x)),
                               std::max(area.yBottom, std::min(wanted.y, area.yTop - cell_.y))};
        item.corner = {inside.x, screenTop - inside.y - cell_.y};
        if (inside != wanted)
            outside.push_back(&item);
        else
            overlaps(&item, 0.5) ? covered.push_back(&item) : taken.push_back(item.corner);
    }
    const auto corner = [&](int32_t cell) -> POINTL {
        return {area.xLeft + kMargin + cell / rows * cell_.x,
                screenTop - area.yTop + kMargin + cell % rows * cell_.y};
    };
    // An icon can have the same position as another one, for example because a setup string says so. Such an
    // icon is moved to the nearest cell that is completely free, or else to the nearest one that no other
    // icon covers by more than half.
    for (Item* item : covered) {
        const POINTL wanted = item->corner;
        const auto distance = [&](POINTL at) { return std::hypot(at.x - wanted.x, at.y - wanted.y); };
        std::optional<POINTL> nearest;
        for (const double part : {0.0, 0.5}) {
            for (int32_t cell = 0; cell < cells; cell++) {
                item->corner = corner(cell);
                if (!overlaps(item, part) && (!nearest || distance(item->corner) < distance(*nearest)))
                    nearest = item->corner;
            }
            if (nearest) break;
        }
        taken.push_back(item->corner = nearest.value_or(wanted));
    }
    // Icons outside of the work area, for example on a smaller screen, are moved to its edge, or to a free
    // cell if they would cover another icon there.
    for (Item* item : outside) overlaps(item, 0.5) ? unplaced.push_back(item) : taken.push_back(item->corner);

    // The positions of icons from a backup can be wrong by up to one percent of the screen. So a cell counts
    // as free even if other icons overlap it by that much. If the user has put icons between the cells,
    // perhaps no cell is free. Then cells are used that no icon covers by more than half.
    const double percent = std::max(double(Size().x) / cell_.x, double(Size().y) / cell_.y) / 100;
    std::vector<POINTL> places;
    for (int32_t cell = 0; cell < cells; cell++)
        if (!overlapsOneOf(taken, corner(cell), 0.5)) places.push_back(corner(cell));
    std::ranges::stable_partition(places, [&](POINTL at) { return !overlapsOneOf(taken, at, percent); });

    // On a full desktop, all icons without a free cell lie on each other in the last cell. Objects with an
    // identifier, such as Home and Drives, must stay visible, so they get the first free cells.
    const auto hasIdentifier = [](const Item* item) { return !item->object->wpQueryObjectID().empty(); };
    if (unplaced.size() > places.size()) std::ranges::stable_partition(unplaced, hasIdentifier);
    for (size_t i = 0; i < unplaced.size(); i++)
        unplaced[i]->corner = i < places.size() ? places[i] : corner(cells - 1);

    // If an object without an identifier still covers an object that has one, the former is moved to the last
    // cell that contains no object with an identifier. If there is no such cell, it stays where it is.
    std::vector<POINTL> visible;
    for (const Item& item : items_)
        if (hasIdentifier(&item)) visible.push_back(item.corner);
    int32_t last = cells - 1;
    while (last >= 0 && overlapsOneOf(visible, corner(last), 0.5)) last--;
    if (last < 0) return;
    for (Item& item : items_)
        if (!hasIdentifier(&item) && overlapsOneOf(visible, item.corner, 0.5)) item.corner = corner(last);
}

} // namespace platform::desktop
