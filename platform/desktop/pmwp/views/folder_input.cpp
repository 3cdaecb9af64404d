// What the user does in the window of a folder: selecting, opening, menus, and beginning a drag.
#include "platform/control/clock.h"
#include "platform/control/files/shown_names.h"
#include "platform/control/text/code_page.h"
#include "platform/control/text/look_alikes.h"
#include "platform/desktop/pmwp/views/folder_view.h"
#include "platform/desktop/pmwp/workplace/workplace.h"
#include "platform/windows/message.h"
#include "platform/windows/pointer.h"
#include "platform/windows/window.h"

#include <algorithm>

namespace platform::desktop {

namespace {

constexpr uint64_t kTypingPause = 800; // milliseconds; a letter after that begins another name

bool Overlap(const RECTL& a, const RECTL& b) {
    return a.xLeft < b.xRight && b.xLeft < a.xRight && a.yBottom < b.yTop && b.yBottom < a.yTop;
}

// Returns the folder around `object`, and waits for its drive if necessary. Returns null if there is no such
// folder, or if the user has canceled the wait.
WPFolder* FolderAbove(WPObject* object) {
    if (const Awaiting nobody; WPFolder* known = object->wpQueryFolder()) return known;
    const AwaitedFiles files(object, PathsToChange(object), kTextNoAnswer);
    return files ? object->wpQueryFolder() : nullptr;
}

// Returns the object that opens when the user opens `object`, or null if the user cancels. A link to a remote
// drive is shown as a folder until the drive has answered. But it may lead to a file, so the user has to wait
// for the answer.
WPObject* WhatOpens(WPObject* object) {
    auto* folder = dynamic_cast<WPFolder*>(object);
    const std::string path = folder ? folder->wpQueryRealName() : "";
    const bool isLink = folder && IsOnRemoteDrive(path) && !IsOnRemoteDrive(SplitPath(path).first);
    if (const Awaiting nobody; !isLink || LookAtFile(path)) return object;
    const AwaitedFiles files(object, {path}, kTextOpening);
    if (!files) return nullptr;
    WPObject* present = TheWorkplace().ByPath(path);
    return present ? present : object;
}

} // namespace

std::vector<WPObject*> FolderView::Selection() const {
    std::vector<WPObject*> objects;
    for (const Item& item : items_)
        if (item.selected && !item.object->IsFreed()) objects.push_back(item.object);
    return objects;
}

// Selects only `item`, or nothing if it is null. With Ctrl, only the selection of this icon changes. With
// Shift, all icons between the current one and this one are selected, too.
void FolderView::Select(Item* item, uint16_t keys) {
    if (!(keys & (KC_CTRL | KC_SHIFT)))
        for (Item& other : items_) other.selected = false;
    Redraw();
    if (!item) return;
    if (Item* from = Current(); from && keys & KC_SHIFT)
        std::for_each(std::min(from, item), std::max(from, item) + 1,
                      [](Item& between) { between.selected = true; });
    else
        item->selected = !item->selected;
    current_ = item->object;
}

void FolderView::UseTool(Tool tool) {
    constexpr uint32_t kViews[kTools] = {OPEN_DEFAULT, OPEN_CONTENTS, OPEN_TREE, OPEN_DETAILS};
    if (IsDesktop()) return;
    if (tool != kToolUp) return GoTo(Folder(), kViews[tool]);
    if (WPFolder* above = FolderAbove(object_); above && WinIsWindow(window_)) GoTo(above, view_);
}

bool FolderView::Expand(Item* item, bool open) {
    if (view_ != OPEN_TREE || !item || !LeadsToFolder(item->object)) return false;
    if (!(open ? expanded_.insert(item->object).second : expanded_.erase(item->object))) return false;
    return Refresh(), true;
}

// Handles a press on a tool, a column title, or the mark that expands a folder in a tree. Returns false for a
// press elsewhere in the content.
bool FolderView::PressBars(POINTL at) {
    if (IsDesktop()) return false;
    WinSetFocus(window_);
    for (Tool tool : {kToolUp, kToolIcons, kToolTree, kToolDetails})
        if (const RECTL rect = ToolRect(tool); WinPtInRect(&rect, &at)) return UseTool(tool), true;
    for (const Column& column : columns_) {
        if (const RECTL rect = TitleRect(column); !WinPtInRect(&rect, &at)) continue;
        descending_ = column.number == SortColumn() && !descending_;
        sortBy_ = column.number;
        return Refresh(), true;
    }
    Item* item = ItemAt(at);
    if (item && (at.x - item->corner.x) / kIndent == item->depth &&
        Expand(item, !expanded_.contains(item->object)))
        return true;
    const RECTL area = Area();
    return !WinPtInRect(&area, &at);
}

// Handles a press of a mouse button. A press on a selected icon changes the selection only when the button is
// released, because the user may begin to drag all selected icons.
void FolderView::Press(POINTL at, uint32_t button, uint16_t keys) {
    WinSetFocus(window_);
    Item* item = ItemAt(at);
    selectsAtRelease_ = item && item->selected;
    if (!selectsAtRelease_) Select(item, keys);
    pressed_ = at;
    button_ = button;
    typed_.clear();
}

// Handles a move of the pointer while a button is held. After a press of button 1 between icons, a lasso is
// drawn. After a press on a selected icon, all selected icons are dragged. After a press on any other icon,
// only that one is dragged.
//
// Ctrl and Shift do not change this. With a click, these keys change the selection without clearing it. With
// a drag, they choose between copying and moving.
void FolderView::Pull(POINTL at) {
    const bool isOnItem = pressed_ && !lasso_ && ItemAt(*pressed_);
    if (!pressed_ || (!lasso_ && !IsDrag(*pressed_, at)) || (!isOnItem && button_ != VK_BUTTON1)) return;
    if (!IsHeld(button_)) return void(EndPress());
    if (isOnItem) {
        if (!selectsAtRelease_) Select(ItemAt(*pressed_), 0);
        dragStart_ = *std::exchange(pressed_, std::nullopt);
        return Drag(Selection());
    }
    if (!lasso_) WinSetCapture(window_);
    const RECTL before = lasso_.value_or(RECTL{}), area = Area();
    at.y = std::max(area.yBottom, std::min(at.y, area.yTop));
    lasso_ = {std::min(at.x, pressed_->x), std::min(at.y, pressed_->y), std::max(at.x, pressed_->x),
              std::max(at.y, pressed_->y)};
    for (Item& item : items_) {
        RECTL core = CellOf(item);
        WinInflateRect(&core, -kMargin, -kMargin);
        item.selected = Overlap(core, *lasso_) || (item.selected && !Overlap(core, before));
    }
    Redraw();
}

// Ends a press of a mouse button. Returns whether it was a click.
bool FolderView::EndPress() {
    const bool wasPressed = std::exchange(pressed_, std::nullopt).has_value();
    if (!std::exchange(lasso_, std::nullopt)) return wasPressed;
    WinSetCapture(0);
    Redraw();
    return false;
}

void FolderView::Release(POINTL at, uint16_t keys) {
    const POINTL pressed = pressed_.value_or(at); // the pointer may have slipped to the next icon
    if (Item* item = EndPress() && selectsAtRelease_ ? ItemAt(pressed) : nullptr) Select(item, keys);
}

// Selects the nearest icon in the given direction from the current one.
void FolderView::Step(POINTL direction, uint16_t keys) {
    const Item* from = Current();
    Item* best = from || items_.empty() ? nullptr : &items_[0];
    int32_t least = INT32_MAX;
    for (Item& item : items_) {
        if (!from) break;
        const int32_t x = item.corner.x - from->corner.x, y = item.corner.y - from->corner.y;
        const int32_t ahead = x * direction.x + y * direction.y;
        const int32_t distance = ahead + 2 * abs(x * direction.y + y * direction.x);
        if (ahead > 0 && distance < least) least = distance, best = &item;
    }
    if (best) Select(best, keys & KC_SHIFT), Reveal(*best);
}

bool FolderView::Key(uint16_t flags, uint16_t key) {
    switch (key) {
    case VK_LEFT:
    case VK_RIGHT:
        if (!Expand(Current(), key == VK_RIGHT)) Step({key == VK_RIGHT ? 1 : -1, 0}, flags);
        break;
    case VK_UP: flags& KC_ALT ? UseTool(kToolUp) : Step({0, -1}, flags); break;
    case VK_DOWN: Step({0, 1}, flags); break;
    case VK_HOME:
    case VK_END:
        if (items_.empty()) break;
        Select(key == VK_HOME ? &items_.front() : &items_.back(), flags & KC_SHIFT);
        Reveal(*Current());
        break;
    case VK_PAGEUP: Scroll(SB_PAGEUP); break;
    case VK_PAGEDOWN: Scroll(SB_PAGEDOWN); break;
    case VK_NEWLINE:
    case VK_ENTER:
        if (Selection().empty()) return false;
        Open(Selection(), flags);
        break;
    case VK_F1:
        (Selection().empty() ? object_ : Selection()[0])->wpMenuItemSelected(frame_, WPMENUID_HELP);
        break;
    case VK_F2:
        if (Selection().empty()) return false;
        Open(Selection(), KC_ALT);
        break;
    case VK_F5: LookAgain(), Refresh(); break;
    case VK_DELETE: DeleteForUser(Selection(), frame_); break;
    case VK_BACKSPACE: UseTool(kToolUp); break;
    case VK_ESC: flags& KC_CTRL ? ShowWindowList() : Select(nullptr, 0); break;
    case VK_F10: {
        if (!(flags & KC_SHIFT)) return false;
        const auto first = std::ranges::find_if(items_, &Item::selected); // Ctrl+A sets no current icon
        const Item* item = Current() && Current()->selected ? Current()
                           : first == items_.end()          ? nullptr
                                                            : &*first;
        const RECTL area = Area(), cell = item ? CellOf(*item) : area; // the icon may be out of sight
        ShowMenu(item ? item->object : object_,
                 {std::clamp((cell.xLeft + cell.xRight) / 2, area.xLeft, area.xRight),
                  std::clamp((cell.yBottom + cell.yTop) / 2, area.yBottom, area.yTop)});
        break;
    }
    default: return false;
    }
    typed_.clear();
    return true;
}

// Handles a typed character. A letter selects the next title that begins with all letters typed so far. If
// there is none, it selects the next title that begins with this letter.
bool FolderView::Character(uint16_t flags, char character) {
    if (flags & KC_CTRL && character == 'a') {
        for (Item& item : items_) item.selected = true;
        return Redraw(), true;
    }
    if (flags & KC_CTRL && character >= '1' && character < '0' + kTools)
        return UseTool(Tool(character - '0')), true;
    if (!(flags & KC_CHAR)) return false;
    if (Milliseconds() - std::exchange(typedAt_, Milliseconds()) > kTypingPause) typed_.clear();
    for (const std::string& start : {typed_ + character, std::string(1, character)}) {
        const size_t first = Current() ? size_t(Current() - items_.data()) + (start.size() == 1) : 0;
        for (size_t i = 0; i < items_.size(); i++) {
            Item& item = items_[(first + i) % items_.size()];
            if (!Upper(FromUtf8Loosely(ShownUtf8(item.title))).starts_with(Upper(start))) continue;
            typed_ = start;
            return Select(&item, 0), Reveal(item), true;
        }
    }
    return true;
}

// Opens objects, or their properties if Alt is held. A single folder replaces the one in this window. On the
// desktop, or if Ctrl is held, it gets its own window instead. If this window is in the details view, it
// stays in this view, unless the default view of the new folder is the tree view.
void FolderView::Open(const std::vector<WPObject*>& objects, uint16_t keys) {
    const bool mayReplace = objects.size() == 1 && !IsDesktop() && !(keys & (KC_ALT | KC_CTRL));
    WPObject* object = mayReplace ? WhatOpens(objects[0]) : nullptr;
    if (mayReplace && (!object || !WinIsWindow(window_))) return;
    WPFolder* folder = AsFolder(object);
    if (const uint32_t view = folder ? folder->wpQueryDefaultView() : OPEN_DEFAULT; IsFolderView(view))
        return GoTo(folder, view == OPEN_CONTENTS && view_ == OPEN_DETAILS ? view_ : view);
    OpenForUser(objects, keys & KC_ALT ? OPEN_SETTINGS : OPEN_DEFAULT, frame_);
}

void FolderView::Command(uint16_t command) {
    std::vector<WPObject*> selection = menuObject_ == object_ ? std::vector<WPObject*>() : Selection();
    if (command == WPMENUID_DELETE && !selection.empty()) return DeleteForUser(selection, frame_);
    const bool isPrinted = command == WPMENUID_PRINT;
    const bool isForAll = isPrinted || command == WPMENUID_DUPLICATE || command == WPMENUID_CREATESHADOW;
    if (!isForAll || selection.empty()) return View::Command(command);
    std::erase_if(selection, [&](WPObject* object) { return !object->wpFilterPopupMenu(command); });
    DoForUser(selection, frame_, isPrinted ? kPrinting : TaskTexts{{}, kTextCannotDrop},
              [&](WPObject* object) { return object->wpMenuItemSelected(frame_, command); });
}

} // namespace platform::desktop
