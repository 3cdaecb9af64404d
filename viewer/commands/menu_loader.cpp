// Builds menus and the toolbar from tables.
//
// The title of a menu item may carry its shortcut: "&Find...|o-F". Between the bar and the hyphen stand the
// modifiers, and behind the hyphen the key, or a zero and the key's decimal code.
#include "viewer/commands/menu_loader.h"

#include "docmodel/text/host_encoding.h"
#include "support/extensions/extension.h"
#include "viewer/app/app.h"
#include "viewer/base/strings.h"
#include "viewer/commands/built_in_commands.h"
#include "viewer/commands/places.h"
#include "viewer/menus/menu_records.h"

#include <algorithm>
#include <charconv>

using namespace viewer;

namespace {

// Turns flat arrays of menu records into menus, and toolbar places into buttons. A MenuLoader
// walks its table with one cursor: LoadMenu reads records up to the end of its menu, and LoadItem
// calls it again for a submenu, so nesting follows from the order of the records. An item without
// its own procedures is first completed from the built-in command of the same name; then its title
// is split into text and shortcut. The menu bar takes menus until the table ends, a pop-up takes
// one.
int16_t ModifierOf(char letter) {
    switch (letter) {
    case 'm':
    case 'o': return kModifierOption;
    case 'c': return kModifierCommand;
    case 's': return kModifierShift;
    default: return 0;
    }
}

char KeyOf(std::string_view text) {
    // A leading zero announces a decimal code: "013" gives 13, while "F" gives 'F'. The digit zero
    // must therefore be written as "048", since a lone "0" gives 0, which stands for no key.
    if (!text.starts_with('0')) return text.empty() ? 0 : text[0];
    uint32_t code = 0;
    std::from_chars(text.data(), text.data() + text.size(), code);
    return char(code);
}

// Removes the shortcut from `title` and returns it. The shortcut follows a vertical bar. The search for this
// bar skips double-byte characters, because their second byte may look like a bar.
UIMenuShortcut SplitTitle(std::string& title) {
    size_t bar = 0;
    while (bar < title.size() && title[bar] != '|')
        bar += PDIsHostFirstByte(reinterpret_cast<const uint8_t*>(&title[bar])) ? 2 : 1;
    // A first byte at the very end of the title moves `bar` one past the size, so == would not do
    // here.
    if (bar >= title.size()) return {};

    UIMenuShortcut shortcut = {};
    const size_t hyphen = std::min(title.find('-', bar), title.size());
    // In "&Find...|o-F" the bar is at 8 and the hyphen at 10: 'o' sets kModifierOption, 'F'
    // becomes the key, and the title is cut to 8 bytes. The loop also visits the bar itself, which
    // adds no modifier.
    for (size_t i = bar; i < hyphen; i++) shortcut.modifiers |= ModifierOf(title[i]);
    if (hyphen < title.size()) shortcut.key = KeyOf(std::string_view(title).substr(hyphen + 1));
    title.resize(bar);
    return shortcut;
}

const BuiltInCommand* FindCommand(std::string_view name) {
    for (const auto commands : {FileCommands(), ViewCommands(), WindowCommands()})
        if (const auto found = std::ranges::find(commands, name, &BuiltInCommand::name);
            found != commands.end())
            return &*found;
    return nullptr;
}

UIMenuTableRecord Completed(UIMenuTableRecord item) {
    // Either of these two procedures makes the item independent of the built-in commands, so a
    // placeholder that has just `enabled` is not looked up. `marked` does not count.
    const BuiltInCommand* command = item.execute || item.enabled ? nullptr : FindCommand(item.name);
    if (!command) return item;
    if (!item.title) item.title = TextId(command->title);
    item.help = TextId(command->help);
    item.execute = command->execute;
    item.enabled = command->enabled;
    item.marked = command->marked;
    item.allowedInFullScreen = command->traits & kInFullScreen;
    item.worksInBrowser = command->traits & kInBrowser;
    item.effect = command->effect;
    return item;
}

class MenuLoader {
public:
    MenuLoader(const UIMenuTableRecord* table, bool withShortcuts, RTWord clientData)
        : next_(table), withShortcuts_(withShortcuts), clientData_(clientData) {}

    // Must not be called after the menu of a pop-up table was read: those tables stop at kMenuEnd,
    // and `next_` then points behind the array.
    bool AtEnd() const { return next_->kind == kMenuTableEnd; }

    // Returns the menu that begins at the next record, and moves behind it. If no menu begins there, skips
    // that record and returns null.
    UIMenuPtr NextMenu() {
        const UIMenuTableRecord& record = *next_++;
        return record.kind == kMenuBegin ? LoadMenu(record) : nullptr;
    }

private:
    UIMenuPtr LoadMenu(const UIMenuTableRecord& head) {
        UIMenuPtr menu(UIMenuNew(Text(head.title).c_str(), head.name, gRTExtension));
        // The end record of the table is not consumed here, so it also stops the enclosing menus
        // if a kMenuEnd is lacking.
        while (!AtEnd()) {
            const UIMenuTableRecord& record = *next_++;
            if (record.kind == kMenuEnd) break;
            UIMenuAddMenuItem(menu.get(), LoadItem(record).get(), kMenuAppend);
        }
        return menu;
    }

    UIMenuItemPtr LoadItem(const UIMenuTableRecord& record) {
        switch (record.kind) {
        case kMenuItem: return LoadCommand(Completed(record));
        case kMenuSubmenu: return NewItem(record, Text(record.title), LoadMenu(record).get());
        case kMenuSeparator: return NewItem(record, "-");
        default: return nullptr;
        }
    }

    UIMenuItemPtr LoadCommand(const UIMenuTableRecord& record) {
        std::string title = Text(record.title);
        UIMenuShortcut shortcut = SplitTitle(title);
        // SplitTitle has to run in either case, or the bar and the shortcut would show in the
        // title.
        if (!withShortcuts_) shortcut.key = 0;
        UIMenuItemPtr item = NewItem(record, title, nullptr, shortcut);
        UIMenuItemSetAllowedInFullScreen(item.get(), record.allowedInFullScreen);
        item->effect = record.effect;
        item->worksInBrowser = record.worksInBrowser;
        if (record.help) UIMenuItemSetHelpText(item.get(), Text(record.help).c_str());
        return item;
    }

    UIMenuItemPtr NewItem(const UIMenuTableRecord& record, const std::string& title,
                          UIMenu* submenu = nullptr, UIMenuShortcut shortcut = {}) {
        UIMenuItemPtr item(UIMenuItemNew(title.c_str(), record.name, submenu, true, shortcut.key,
                                         shortcut.modifiers, 0, gRTExtension));
        // A client data of 0 means that the record keeps its own data, so 0 cannot be passed as a
        // replacement.
        auto data = [&](RTWord own) { return clientData_ ? clientData_ : own; };
        UIMenuItemSetExecuteProc(item.get(), record.execute, data(record.executeData));
        UIMenuItemSetComputeEnabledProc(item.get(), record.enabled, data(record.enabledData));
        UIMenuItemSetComputeMarkedProc(item.get(), record.marked, data(record.markedData));
        return item;
    }

    const UIMenuTableRecord* next_;
    bool withShortcuts_;
    RTWord clientData_;
};

} // namespace

void UIMenubarLoadBuiltInMenus() {
    for (MenuLoader loader(kMenubarTable, true, 0); !loader.AtEnd();)
        UIMenubarAddMenu(UIAppGetMenubar(), loader.NextMenu().get(), kMenuAppend);
}

UIMenu* UIMenuNewFromTable(const UIMenuTableRecord* table, RTWord clientData) {
    // The caller takes over the menu; release() keeps the loader's pointer from freeing it.
    return table ? MenuLoader(table, false, clientData).NextMenu().release() : nullptr;
}

void UIToolBarLoadBuiltInButtons(UIToolBar* toolbar) {
    for (const ButtonPlace& place : kToolbarTable) {
        BuiltInButton button = {place.name, place.location};
        if (place.command) {
            // A command named in the toolbar table must exist under exactly that name, because the
            // result is used without a test for null.
            const BuiltInCommand& command = *FindCommand(place.command);
            button.help = TextId(command.help);
            button.icon = command.icon;
            button.command = {{command.execute}, {command.enabled}, {command.marked}};
            button.leavesPage = command.leavesPage;
        }
        AddBuiltInButton(toolbar, button, nullptr);
    }
}
