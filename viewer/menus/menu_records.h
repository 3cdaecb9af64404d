// The records behind the menu bar, its menus and their items.
#pragma once

#include "viewer/menus/command.h"
#include "viewer/menus/menubar_server.h"
#include "viewer/menus/menus.h"

#include <algorithm>
#include <optional>
#include <string>
#include <utility>
#include <vector>

struct UIMenubar {
    RTWord serverData = 0;
    std::vector<UIMenu*> menus; // holds one reference to each
    bool isVisible = true;
};

struct UIMenu {
    std::string title;
    RTAtom name;
    RTExtension* owner;
    RTWord serverData = 0;
    int32_t references = 1;
    UIMenubar* parentBar = nullptr;
    UIMenuItem* parentItem = nullptr;
    std::vector<UIMenuItem*> items = {}; // holds one reference to each
};

struct UIMenuItem {
    std::string title;
    RTAtom name;
    RTExtension* owner;
    UIMenuShortcut shortcut;
    UIIcon icon;
    bool isLongOnly;
    bool isAllowedInFullScreen = false;
    bool worksInBrowser = false;
    UIActionEffect effect = kEffectCommand;
    RTWord serverData = 0;
    int32_t references = 1;
    UIMenu* parent = nullptr;
    UIMenu* submenu = nullptr; // holds one reference
    viewer::Command command = {};
    std::optional<std::string> helpText = {};
};

namespace viewer {

const UIMenubarServer& MenubarServer(); // without procedures until the shell registers its own

inline char UpperCaseKey(char key) { return key >= 'a' && key <= 'z' ? char(key - 'a' + 'A') : key; }

template <class T> int32_t IndexIn(const std::vector<T*>& list, const T* entry) {
    const auto place = std::ranges::find(list, entry);
    return place == list.end() ? -1 : int32_t(place - list.begin());
}

template <class T> T* EntryAt(const std::vector<T*>& list, int32_t index) {
    return index >= 0 && index < std::ssize(list) ? list[size_t(index)] : nullptr;
}

// Inserts `entry` into `list` and returns its index there. See kMenuAppend for special values of `index`.
template <class T> int32_t InsertAt(std::vector<T*>& list, T* entry, int32_t index) {
    const int32_t count = int32_t(list.size());
    index = index == kMenuAppend ? count : std::clamp(index, 0, count);
    list.insert(list.begin() + index, entry);
    return index;
}

} // namespace viewer
