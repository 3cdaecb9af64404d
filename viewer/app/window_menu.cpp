// The numbered items at the end of the Window menu, one for each internal document. A document keeps its
// number while it is open, and a new one takes the lowest that is free.
#include "viewer/app/app_record.h"

#include "support/extensions/extension.h"
#include "viewer/base/calls.h"
#include "viewer/base/strings.h"
#include "viewer/base/texts.h"
#include "viewer/doc/doc.h"
#include "viewer/doc/opening/recent_files.h"
#include "viewer/menus/menus.h"
#include "viewer/view/window.h"

#include <utility>

using namespace viewer;

namespace {

constexpr size_t kTitleSize = 256;

// Returns the index of the slot that holds `item`, or the number of slots if there is none.
size_t SlotOf(const UIMenuItem* item) {
    const auto& slots = App().windowMenuItems;
    return size_t(std::ranges::find(slots, item) - slots.begin());
}

// Returns the number with which a document's menu item begins. The last digit of this number is the mnemonic.
std::string NumberOf(size_t slot) {
    std::string number = std::to_string(slot + 1);
    return number.insert(number.size() - 1, "&") + " ";
}

std::string ItemTitle(const std::string& number, UIDoc* doc) {
    char title[kTitleSize], escaped[2 * kTitleSize];
    UIDocGetWindowTitle(doc, title, int32_t(kTitleSize - number.size()));
    UIDocEscapeMenuTitle(escaped, title);
    return number + escaped;
}

void BringDocumentToFront(RTWord doc) { UIWindowBringToFront(UIDocGetUIWindow(FromWord<UIDoc*>(doc))); }
RTBool IsDocumentInFront(RTWord doc) { return FromWord<UIDoc*>(doc) == UIAppGetActiveDoc(); }

} // namespace

UIMenuItem* UIAppAddWindowMenuItem(UIDoc* doc) {
    UIApp& app = App();
    const UIMenuPtr menu(UIMenubarAcquireMenuByName(app.menubar, "Window"));
    const size_t slot = SlotOf(nullptr);
    if (!menu || int32_t(slot) >= app.mostWindowMenuItems) return nullptr;
    if (slot == app.windowMenuItems.size()) app.windowMenuItems.push_back(nullptr);
    if (!UIMenuItemGetParentMenu(app.windowMenuSeparator))
        UIMenuAddMenuItem(menu.get(), app.windowMenuSeparator, kMenuAppend);

    const std::string title = ItemTitle(NumberOf(slot), doc);
    UIMenuItemPtr item(UIMenuItemNew(title.c_str(), nullptr, nullptr, false, 0, 0, 0, gRTExtension));
    UIMenuItemSetExecuteProc(item.get(), BringDocumentToFront, ToWord(doc));
    UIMenuItemSetComputeMarkedProc(item.get(), IsDocumentInFront, ToWord(doc));
    UIMenuItemSetHelpText(item.get(), Text(kHelpBringToFront).c_str());

    UIMenuItem* previous = slot > 0 ? app.windowMenuItems[slot - 1] : app.windowMenuSeparator;
    UIMenuAddMenuItem(menu.get(), item.get(), UIMenuGetMenuItemIndex(menu.get(), previous) + 1);
    app.windowMenuItems[slot] = UIMenuItemAcquire(item.get());
    return item.release();
}

void UIAppUpdateWindowMenuItem(UIDoc* doc, UIMenuItem* item) {
    const size_t slot = SlotOf(item);
    UIMenuItemSetTitle(item,
                       ItemTitle(slot < App().windowMenuItems.size() ? NumberOf(slot) : "", doc).c_str());
}

void UIAppRemoveWindowMenuItem(UIMenuItem* item) {
    auto& slots = App().windowMenuItems;
    const size_t slot = SlotOf(item);
    UIMenuItemRemove(item);
    if (slot < slots.size()) UIMenuItemRelease(std::exchange(slots[slot], nullptr));
    if (std::ranges::none_of(slots, std::identity())) UIMenuItemRemove(App().windowMenuSeparator);
}
