// A window that shows the objects in a folder as icons, as a tree or with details. The desktop is such a
// window, too, but its icons are where the user has put them.
//
// folder_view.cpp reads the objects and calculates the layout, desktop_icons.cpp places the icons of the
// desktop, and folder_paint.cpp draws. folder_input.cpp handles the pointer and the keys, and folder_drop.cpp
// handles dropped objects.
// Internal to platform/desktop/pmwp.
#pragma once

#include "platform/control/files/file_watch.h"
#include "platform/desktop/pmwp/classes/looks.h"
#include "platform/desktop/pmwp/views/background.h"
#include "platform/desktop/pmwp/views/view.h"
#include "platform/desktop/pmwp/workplace/seen_files.h"

#include <set>

struct DRAGINFO;

namespace platform::desktop {

class FolderView : public View {
public:
    FolderView(HWND window, WPFolder* folder, uint32_t view);

private:
    struct Item {
        WPObject* object;
        std::string title;
        int32_t depth = 0;  // in a tree
        POINTL corner = {}; // from the top left corner of the content
        bool selected = false;
    };
    struct Column {
        int32_t number; // kSortByTitle, or the number of a detail
        DETAILSCOLUMN info;
        int32_t left = 0, right = 0;
    };
    enum Tool { kToolUp, kToolIcons, kToolTree, kToolDetails, kTools };
    static constexpr int32_t kMargin = 8, kIndent = 20;

    MRESULT Handle(uint32_t message, MPARAM mp1, MPARAM mp2) override;
    WPFolder* Folder() const { return static_cast<WPFolder*>(object_); }
    bool IsDesktop() const { return frame_ == window_; }

    void Refresh() override;
    bool IsLarge() const override { return items_.size() > 200; }
    void AddContent(WPFolder* folder, int32_t depth);
    int32_t SortColumn() const;
    void Sort(std::vector<Item>* items) const;
    void ChooseColumns();
    void LayOut();
    int32_t ReservedAtTop() const;
    POINTL PlaceOf(const Item& item) const;
    void KeepPlaces(const std::vector<Item>& before);
    void FollowScreen();
    void PlaceOnDesktop();
    void ScrollTo(int32_t top);
    void Scroll(uint16_t command);
    void Reveal(const Item& item);
    void GoTo(WPFolder* folder, uint32_t view);
    // These functions return the texts in the status bar, such as "12 objects, 3 selected". If the free space
    // is not known, its text is empty.
    std::string CountText() const;
    std::string FreeSpaceText() const;
    RECTL Area() const; // the part of the window in which the content scrolls
    RECTL CellOf(const Item& item) const;
    RECTL ToolRect(Tool tool) const;
    RECTL TitleRect(const Column& column) const;
    int32_t IconSize() const;
    Item* ItemAt(POINTL at);
    Item* Current();

    void Paint(HPS ps, const RECTL& stale) override;
    void PaintItem(HPS ps, const Item& item);
    void PaintTitleBelow(HPS ps, const Item& item, RECTL rect, int32_t color);
    void PaintBranch(HPS ps, const Item& item, const RECTL& cell);
    void PaintDetails(HPS ps, const Item& item, const RECTL& cell, int32_t color);
    void PaintBars(HPS ps);
    int32_t Ground() const;

    void Select(Item* item, uint16_t keys);
    std::vector<WPObject*> Selection() const;
    void Press(POINTL at, uint32_t button, uint16_t keys);
    bool PressBars(POINTL at);
    void Pull(POINTL at);
    void Release(POINTL at, uint16_t keys);
    bool EndPress();
    bool Key(uint16_t flags, uint16_t key);
    bool Character(uint16_t flags, char character);
    void Step(POINTL direction, uint16_t keys);
    bool Expand(Item* item, bool open);
    void UseTool(Tool tool);
    void Open(const std::vector<WPObject*>& objects, uint16_t keys);
    void Command(uint16_t command) override;

    bool IsRearranged(DRAGINFO* info, WPObject* target) const;
    WPObject* DropTarget(DRAGINFO* info, const std::vector<WPObject*>& dragged);
    MRESULT DragOver(DRAGINFO* info);
    void Drop(DRAGINFO* info);
    void Rearrange(const std::vector<WPObject*>& dragged, POINTL by);
    void Highlight(WPObject* target);

    // The folder for which the window was opened. The window's position is stored with this folder.
    WPFolder* const first_;
    Looks looks_;
    Background background_;
    FileWatch watch_;
    HWND bar_ = 0;
    std::vector<Item> items_;
    std::vector<std::string> titles_; // the titles of all icons, converted with Spelled, then sorted
    std::vector<Column> columns_;
    std::set<WPObject*> expanded_;
    int32_t sortBy_ = 0; // the column that the user has clicked; 0: as the folder says
    bool descending_ = false;
    POINTL cell_ = {};
    int32_t line_ = 0, top_ = 0, height_ = 0;
    WPObject *current_ = nullptr, *dropTarget_ = nullptr;
    std::optional<POINTL> pressed_; // where a drag or a lasso would begin
    POINTL pressPlace_ = {};        // the position of the last press
    uint32_t pressTime_ = 0;
    const WPObject* pressedObject_ = nullptr; // under the pointer at the last press
    uint32_t button_ = 0;
    bool selectsAtRelease_ = false; // the press was on the selection
    POINTL dragStart_ = {};
    std::optional<RECTL> lasso_;
    std::optional<FolderState> state_;
    std::string typed_;
    uint64_t typedAt_ = 0;
};

} // namespace platform::desktop
