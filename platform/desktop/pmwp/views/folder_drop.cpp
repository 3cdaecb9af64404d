// Handles objects that are dragged over the window of a folder, or dropped there.
#include "platform/desktop/pmwp/classes/dragging.h"
#include "platform/desktop/pmwp/views/drawing.h"
#include "platform/desktop/pmwp/views/folder_view.h"
#include "platform/desktop/pmwp/workplace/workplace.h"

#include <algorithm>

namespace platform::desktop {

bool FolderView::IsRearranged(DRAGINFO* info, WPObject* target) const {
    return target == object_ && info->hwndSource == window_ && DragOperation(info) == DO_DEFAULT &&
           view_ != OPEN_TREE;
}

// Returns the object that gets the dragged objects if they are dropped now: the icon under the pointer, or
// else the window's folder. Returns null if the dragged objects cannot be dropped here.
WPObject* FolderView::DropTarget(DRAGINFO* info, const std::vector<WPObject*>& dragged) {
    const uint16_t operation = DragOperation(info);
    const auto takesAll = [&](WPObject* target) {
        return !dragged.empty() && std::ranges::all_of(dragged, [&](WPObject* object) {
            return target->wpDragOver(object, operation);
        });
    };
    const Item* item = ItemAt(PointOnScreenToOwn({info->xDrop, info->yDrop}));
    if (item && !std::ranges::count(dragged, item->object)) {
        if (takesAll(item->object)) return item->object;
        // A list with a single column has no free room between the icons. So if an icon refuses the dragged
        // objects, they can be dropped into the window's folder.
        if (looks_.flow != Looks::Flow::Column) return nullptr;
    }
    if (IsRearranged(info, object_)) return IsDesktop() ? object_ : nullptr;
    return takesAll(object_) ? object_ : nullptr;
}

void FolderView::Highlight(WPObject* target) {
    if (std::exchange(dropTarget_, target) != target) Redraw();
}

MRESULT FolderView::DragOver(DRAGINFO* info) {
    Highlight(DrgAccessDraginfo(info) ? DropTarget(info, DraggedObjects(info)) : nullptr);
    return dropTarget_ ? Words(DOR_DROP, DragOperation(info)) : Words(DOR_NODROP, 0);
}

// Moves the dragged icons by `by`. The positions of all other icons are stored, too. Otherwise, those without
// a stored position could move to the place that the dragged icons have left.
void FolderView::Rearrange(const std::vector<WPObject*>& dragged, POINTL by) {
    const std::set<WPObject*> moved(dragged.begin(), dragged.end());
    std::vector<std::pair<WPObject*, POINTL>> places;
    for (const Item& item : items_) {
        POINTL place = PlaceOf(item);
        if (moved.contains(item.object) && !(item.object->wpQueryStyle() & OBJSTYLE_LOCKEDINPLACE))
            place = {place.x + by.x, place.y + by.y};
        places.push_back({item.object, place});
    }
    if (!Folder()->SetIconPositions(places) || !TheWorkplace().CommitLosesNothing())
        Tell(frame_, Text(kTextNotSaved));
}

void FolderView::Drop(DRAGINFO* info) {
    Highlight(nullptr);
    if (!DrgAccessDraginfo(info)) return;
    const std::vector<WPObject*> dragged = DraggedObjects(info);
    WPObject* target = DropTarget(info, dragged);
    const uint16_t operation = DragOperation(info);
    const bool isRearranged = IsRearranged(info, target);
    const POINTL at = PointOnScreenToOwn({info->xDrop, info->yDrop});
    DrgDeleteDraginfoStrHandles(info);
    DrgFreeDraginfo(info);
    if (!target) return;
    if (isRearranged) return Rearrange(dragged, {at.x - dragStart_.x, at.y - dragStart_.y});

    // New objects on the desktop are placed where they were dropped, one below the other.
    const bool isPlaced = IsDesktop() && target == object_;
    const std::vector<WPObject*> content = isPlaced ? object_->wpQueryContent() : std::vector<WPObject*>();
    const std::set<WPObject*> before(content.begin(), content.end());
    DropForUser(dragged, target, operation, frame_);
    if (!isPlaced || !Contains(Area(), at)) return; // the position of a drop can be unknown
    std::vector<std::pair<WPObject*, POINTL>> places;
    POINTL place = {at.x - cell_.x / 2, at.y + kLargeIcon + ReservedAtTop()};
    for (WPObject* object : object_->wpQueryContent())
        if (!before.contains(object)) place.y -= cell_.y, places.push_back({object, place});
    if (!places.empty()) Folder()->SetIconPositions(places);
}

} // namespace platform::desktop
