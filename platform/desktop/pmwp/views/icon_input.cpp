// What the user does in an icon view: selecting, opening, menus, and drag and drop.
#include "platform/desktop/pmwp/classes/workplace.h"
#include "platform/desktop/pmwp/views/icon_view.h"
#include "platform/windows/controls/drag.h"
#include "platform/windows/message.h"
#include "platform/windows/pointer.h"
#include "platform/windows/window.h"

#include <algorithm>

namespace platform::desktop {

namespace {

// Turns the keys, presses and drags that reach an icon view into a selection and into calls of the
// objects. Presses, steps and letters go through Select, which sets the flags of the items and
// current_; opening, deleting and dragging read the flags back through Selection. Drag fills
// ownDrag before DrgDrag and clears it afterwards, and in between DragOver and Drop compare their
// DRAGINFO with it to tell our own drag from a foreign one. Both ask DropTarget and OperationOf,
// so the same rules decide what is shown and what is done.
constexpr size_t kMaxOpenedAtOnce = 16, kMaxDragged = 0xFFFF;

// What is being dragged from one of our own windows, and where it was taken.
struct OwnDrag {
    DRAGINFO* info = nullptr;
    std::vector<WPObject*> objects;
    POINTL start = {};
};
OwnDrag ownDrag;

std::string NameOf(HSTR string) {
    std::string name(DrgQueryStrNameLen(string), '\0');
    DrgQueryStrName(string, uint32_t(name.size() + 1), name.data());
    return name;
}

// The handle is that of the object itself, but the file is that of its Target(). The string
// handles made here belong to the drag, and Drop or Drag deletes them at its end.
DRAGITEM DragItemOf(WPObject* object, HWND source) {
    DRAGITEM item = {.hwndItem = source,
                     .ulItemID = object->wpQueryHandle(),
                     .fsSupportedOps = DO_COPYABLE | DO_MOVEABLE | DO_LINKABLE};
    auto* file = dynamic_cast<WPFileSystem*>(object->Target());
    item.hstrRMF = DrgAddStrHandle(file ? "<DRM_OBJECT,DRF_OBJECT>,<DRM_OS2FILE,DRF_UNKNOWN>"
                                        : "<DRM_OBJECT,DRF_OBJECT>");
    if (!file) return item;
    const auto [folder, name] = SplitPath(file->wpQueryRealName());
    item.hstrContainerName = DrgAddStrHandle((folder + '\\').c_str());
    item.hstrSourceName = DrgAddStrHandle(name.c_str());
    return item;
}

// Our own drag gives back its pointers. Items of others are looked up by handle or, without
// DRM_OBJECT, by path. What cannot be found is left out, so the result may be shorter than the
// drag, or empty.
std::vector<WPObject*> DraggedObjects(DRAGINFO* info) {
    if (info == ownDrag.info) return ownDrag.objects;
    std::vector<WPObject*> objects;
    for (uint32_t i = 0; const DRAGITEM* item = DrgQueryDragitemPtr(info, i); i++) {
        WPObject* object =
            DrgVerifyRMF(item, "DRM_OBJECT", nullptr)
                ? wpclsQueryObject(HOBJECT(item->ulItemID))
                : TheWorkplace().ByPath(NameOf(item->hstrContainerName) + NameOf(item->hstrSourceName));
        if (object) objects.push_back(object);
    }
    return objects;
}

// What comes from another program stays where it is.
uint16_t OperationOf(DRAGINFO* info) {
    if (info != ownDrag.info) return DO_LINK;
    // Read anew at each call, so the operation follows the keys during a drag. Both keys together
    // are tested first, or Ctrl alone would win.
    const bool ctrl = WinGetKeyState(VK_CTRL) & 0x8000, shift = WinGetKeyState(VK_SHIFT) & 0x8000;
    return ctrl && shift ? DO_LINK : ctrl ? DO_COPY : shift ? DO_MOVE : DO_DEFAULT;
}

} // namespace

std::vector<WPObject*> IconView::Selection() const {
    std::vector<WPObject*> objects;
    for (const Item& item : items_)
        if (item.selected && !item.object->IsFreed()) objects.push_back(item.object);
    return objects;
}

// Ctrl changes one icon, and Shift adds all up to it.
void IconView::Select(Item* item, uint16_t keys) {
    if (!(keys & (KC_CTRL | KC_SHIFT)))
        for (Item& other : items_) other.selected = false;
    Redraw();
    if (!item) return;
    // Both pointers lie in items_, so they order like indices: from 5 to 2, icons 2 to 5 are
    // added, and 2 becomes the start of the next range. Without Shift or a current icon the flag
    // is toggled, which after the clearing above means selecting.
    if (Item* from = Current(); from && keys & KC_SHIFT)
        std::for_each(std::min(from, item), std::max(from, item) + 1,
                      [](Item& between) { between.selected = true; });
    else
        item->selected = !item->selected;
    current_ = item->object;
}

// A press on the selection keeps it, for it may begin a drag.
void IconView::Press(POINTL at, uint16_t keys) {
    WinSetFocus(window_);
    Item* item = ItemAt(at);
    if (!item || !item->selected || keys & (KC_CTRL | KC_SHIFT)) Select(item, keys);
    pressed_ = item ? std::optional(at) : std::nullopt;
}

// To the nearest icon that lies in a direction.
void IconView::Step(int32_t dx, int32_t dy, uint16_t keys) {
    const Item* from = Current();
    Item* best = from || items_.empty() ? nullptr : &items_[0];
    int32_t least = INT32_MAX;
    for (Item& item : items_) {
        if (!from) break;
        const int32_t x = item.corner.x - from->corner.x, y = item.corner.y - from->corner.y;
        // Being off to the side counts double: for a step to the right, an icon 80 ahead scores
        // 80, but one 40 ahead and 40 below scores 120. At equal scores the earlier icon stays.
        const int32_t ahead = x * dx + y * dy, distance = ahead + 2 * abs(x * dy + y * dx);
        if (ahead > 0 && distance < least) least = distance, best = &item;
    }
    if (best) Select(best, keys & KC_SHIFT);
}

void IconView::FindByLetter(char letter) {
    // The search starts behind the current icon and ends with it, so that repeating a letter walks
    // through its icons. With 5 icons and 3 as the current one, the order is 4, 0, 1, 2, 3.
    const size_t start = Current() ? size_t(Current() - items_.data()) + 1 : 0;
    for (size_t i = 0; i < items_.size(); i++) {
        Item& item = items_[(start + i) % items_.size()];
        if (SameWord(item.title.substr(0, 1), {&letter, 1})) return Select(&item, 0);
    }
}

bool IconView::Key(uint16_t flags, uint16_t key, char character) {
    const WPObject* before = current_;
    auto* folder = dynamic_cast<WPFolder*>(object_);
    switch (flags & KC_VIRTUALKEY ? key : 0) {
    case VK_LEFT: Step(-1, 0, flags); break;
    case VK_RIGHT: Step(1, 0, flags); break;
    case VK_UP: Step(0, -1, flags); break;
    case VK_DOWN: Step(0, 1, flags); break;
    case VK_HOME:
    case VK_END:
        if (!items_.empty()) Select(key == VK_HOME ? &items_.front() : &items_.back(), flags & KC_SHIFT);
        break;
    case VK_PAGEUP: Scroll(SB_PAGEUP); break;
    case VK_PAGEDOWN: Scroll(SB_PAGEDOWN); break;
    case VK_NEWLINE:
    case VK_ENTER: OpenSelection(flags & KC_ALT ? OPEN_SETTINGS : OPEN_DEFAULT); break;
    case VK_F2: OpenSelection(OPEN_SETTINGS); break;
    case VK_F5: Refresh(); break;
    case VK_DELETE: DeleteForUser(Selection(), frame_); break;
    case VK_BACKSPACE:
        if (folder && !isDesktop_ && folder->wpQueryFolder())
            OpenForUser(folder->wpQueryFolder(), OPEN_CONTENTS, frame_);
        break;
    case VK_ESC: flags& KC_CTRL ? ShowWindowList() : Select(nullptr, 0); break;
    case VK_F10: {
        if (!(flags & KC_SHIFT)) return false;
        Item* item = Current() && Current()->selected ? Current() : nullptr;
        const RECTL cell = item ? CellOf(*item) : RECTL{0, 0, Size().x, Size().y};
        ShowMenu(item, {(cell.xLeft + cell.xRight) / 2, (cell.yBottom + cell.yTop) / 2});
        break;
    }
    case 0:
        if (flags & KC_CTRL && character == 'a') {
            for (Item& item : items_) item.selected = true;
            Redraw();
            break;
        }
        if (!(flags & KC_CHAR)) return false;
        FindByLetter(character);
        break;
    default: return false;
    }
    // Scrolls only if the current icon has changed, or this would undo PageUp and PageDown. An
    // icon in full view leaves top_ alone. With cells 100 high, a margin of 8 and a window of 400,
    // an icon at 500 moves top_ from 0 to 208, and one at 50 moves it from 300 to 42.
    if (const Item* item = Current(); item && current_ != before)
        ScrollTo(std::min(item->corner.y - kMargin,
                          std::max(top_, item->corner.y + kCellHeight + kMargin - Size().y)));
    return true;
}

void IconView::OpenSelection(uint32_t view) {
    std::vector<WPObject*> objects = Selection();
    // Of 40 selected icons, the first 16 in the order of the view are opened. The minimum keeps
    // resize from adding null pointers to a shorter list.
    objects.resize(std::min(objects.size(), kMaxOpenedAtOnce));
    for (WPObject* object : objects) OpenForUser(object, view, frame_);
}

void IconView::ShowMenu(Item* item, POINTL at) {
    WinDestroyWindow(menu_);
    menuObject_ = item ? item->object : object_;
    menu_ = menuObject_->wpDisplayMenu(window_, at);
}

void IconView::Command(uint16_t command) {
    if (!menuObject_ || menuObject_->IsFreed()) return;
    // Deleting from the menu of an icon takes the whole selection, while other commands go to the
    // object of the menu alone. That object may have been freed while the menu was open, hence the
    // test above.
    if (command == WPMENUID_DELETE && menuObject_ != object_) return DeleteForUser(Selection(), frame_);
    menuObject_->wpMenuItemSelected(frame_, command);
}

void IconView::Drag() {
    // pressed_ must be set. Taking it away keeps further moves of the pointer from starting a
    // second drag.
    const POINTL start = *std::exchange(pressed_, std::nullopt);
    std::vector<WPObject*> objects = Selection();
    std::erase_if(objects, [](WPObject* object) { return object->wpQueryStyle() & OBJSTYLE_NODRAG; });
    DRAGINFO* info = objects.empty() || objects.size() > kMaxDragged
                         ? nullptr
                         : DrgAllocDraginfo(uint32_t(objects.size()));
    if (!info) return;
    for (uint32_t i = 0; i < objects.size(); i++) {
        const DRAGITEM item = DragItemOf(objects[i], window_);
        DrgSetDragitem(info, &item, sizeof item, i);
    }
    TheWorkplace().Commit(); // the handles, which another process may get
    info->hwndSource = window_;
    // Must be set before DrgDrag, for that brings DragOver and Drop to our own windows before it
    // returns.
    ownDrag = {info, objects, start};
    const DRAGIMAGE image = {objects[0]->wpQueryIcon()};
    const HWND target = DrgDrag(window_, info, &image);
    ownDrag = {};
    // A window that took the drop frees the strings and the DRAGINFO itself, as Drop does. Without
    // one, they are still ours.
    if (target) return;
    DrgDeleteDraginfoStrHandles(info);
    DrgFreeDraginfo(info);
}

POINTL IconView::DropPoint(DRAGINFO* info) const {
    POINTL at = {info->xDrop, info->yDrop};
    WinMapWindowPoints(HWND_DESKTOP, window_, &at, 1);
    return at;
}

// The icon under the pointer, else what the window shows. Null if that refuses any of the objects.
WPObject* IconView::DropTarget(DRAGINFO* info, const std::vector<WPObject*>& dragged) {
    const Item* item = ItemAt(DropPoint(info));
    // A dragged icon does not count as a target, so that a short move, which ends over the icon
    // itself, still rearranges it.
    WPObject* target = item && !std::ranges::count(dragged, item->object) ? item->object : object_;
    const bool isRearranged =
        target == object_ && info->hwndSource == window_ && OperationOf(info) == DO_DEFAULT;
    if (isRearranged) return isDesktop_ ? target : nullptr;
    const auto isTaken = [&](WPObject* object) {
        return !object->IsFreed() && target->wpDragOver(object, OperationOf(info));
    };
    // The test for an empty list is needed because all_of is true for one.
    return !dragged.empty() && std::ranges::all_of(dragged, isTaken) ? target : nullptr;
}

void IconView::Highlight(WPObject* target) {
    if (std::exchange(dropTarget_, target) != target) Redraw();
}

MRESULT IconView::DragOver(DRAGINFO* info) {
    Highlight(DrgAccessDraginfo(info) ? DropTarget(info, DraggedObjects(info)) : nullptr);
    return dropTarget_ ? Words(DOR_DROP, OperationOf(info)) : Words(DOR_NODROP, 0);
}

void IconView::Drop(DRAGINFO* info) {
    Highlight(nullptr);
    if (!DrgAccessDraginfo(info)) return;
    const std::vector<WPObject*> dragged = DraggedObjects(info);
    WPObject* target = DropTarget(info, dragged);
    const uint16_t operation = OperationOf(info);
    const bool isRearranged = target == object_ && info->hwndSource == window_ && operation == DO_DEFAULT;
    const POINTL at = DropPoint(info);
    // All that is needed from info has been read by now. It is freed even if nothing takes the
    // objects, so the test for a null target comes later.
    DrgDeleteDraginfoStrHandles(info);
    DrgFreeDraginfo(info);
    if (!target) return;

    auto* folder = dynamic_cast<WPFolder*>(object_);
    if (isRearranged) {
        // The others are fixed where they lie, or they would close the gap.
        std::vector<std::pair<WPObject*, POINTL>> places;
        for (const Item& item : items_) {
            // Each dragged icon moves as far as the pointer did: taken at (100, 200) and dropped
            // at (150, 180), it goes 50 to the right and 20 down. Those locked in place are stored
            // where they are.
            RECTL cell = CellOf(item);
            if (std::ranges::count(dragged, item.object) &&
                !(item.object->wpQueryStyle() & OBJSTYLE_LOCKEDINPLACE))
                WinOffsetRect(&cell, at.x - ownDrag.start.x, at.y - ownDrag.start.y);
            places.push_back({item.object, {cell.xLeft, cell.yBottom}});
        }
        return folder->SetIconPositions(places);
    }
    const std::vector<WPObject*> before =
        isDesktop_ && target == object_ ? folder->wpQueryContent() : std::vector<WPObject*>();
    // The first object that is refused ends the loop. Those before it stay dropped.
    for (WPObject* object : dragged)
        if (!object->wpDroppedOnObject(target) && !target->wpDrop(object, operation))
            return Complain(frame_, kTextCannotDrop, object);
    if (!isDesktop_ || target != object_ || dragged.size() > 1) return;
    // What was not in the content before the drop is new, and its cell is centred on the pointer,
    // with the top kIconSize above it. After a drop of several objects, PlaceOnDesktop finds cells
    // for those without a place.
    for (WPObject* object : folder->wpQueryContent())
        if (!std::ranges::count(before, object))
            folder->SetIconPositions({{object, {at.x - kCellWidth / 2, at.y - kCellHeight + kIconSize}}});
}

} // namespace platform::desktop
