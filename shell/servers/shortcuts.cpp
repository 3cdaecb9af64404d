// Converts the shortcuts of menu items to texts and to accelerators.
#include "platform/windows/controls/frames/accelerator.h"
#include "platform/windows/controls/frames/frame.h"
#include "platform/windows/message.h"
#include "shell/servers/menus.h"
#include "shell/servers/servers.h"
#include "viewer/base/preferences.h"
#include "viewer/base/strings.h"
#include "viewer/base/texts.h"
#include "viewer/menus/menus.h"

#include <algorithm>
#include <cctype>
#include <vector>

namespace shell {

namespace {

constexpr int kProgramAccelerators = 2;
constexpr char kDeleteKey = '.'; // this shortcut stands for the Delete key

constexpr std::pair<int16_t, viewer::TextId> kModifierTexts[] = {{kModifierOption, viewer::kTextControl},
                                                                 {kModifierCommand, viewer::kTextCommand},
                                                                 {kModifierShift, viewer::kTextShift}};
constexpr std::pair<char, viewer::TextId> kKeyTexts[] = {{'\t', viewer::kTextTab},
                                                         {'\r', viewer::kTextEnter},
                                                         {27, viewer::kTextEscape},
                                                         {kDeleteKey, viewer::kTextDelete}};

// Whether the shortcut `key` is a function key. Of the function keys, only F3, F4 and F5 can be shortcuts.
// They have the same codes as the characters ", # and $, which therefore cannot be shortcuts.
bool IsFunctionKey(char key) { return key >= VK_F3 && key <= VK_F5; }

std::vector<ACCEL> EntriesOf(HACCEL accelerators) {
    if (!accelerators) return {};
    std::vector<uint16_t> memory(WinCopyAccelTable(accelerators, nullptr, 0) / 2 + sizeof(ACCELTABLE));
    auto* table = reinterpret_cast<ACCELTABLE*>(memory.data());
    WinCopyAccelTable(accelerators, table, memory.size() * 2);
    const ACCEL* first = table->aaccel;
    return {first, first + table->cAccel};
}

HACCEL NewTable(const std::vector<ACCEL>& entries) {
    std::vector<uint16_t> memory((sizeof(ACCELTABLE) + entries.size() * sizeof(ACCEL)) / 2);
    auto* table = reinterpret_cast<ACCELTABLE*>(memory.data());
    table->cAccel = uint16_t(entries.size());
    std::ranges::copy(entries, +table->aaccel);
    return WinCreateAccelTable(table);
}

RTBool AddShortcut(UIMenuItem* item, RTWord list) {
    auto& entries = *AddressOf<std::vector<ACCEL>>(list);
    char key = 0;
    int16_t modifiers = 0;
    if (!UIMenuItemGetShortcut(item, &key, &modifiers)) return false;
    const uint16_t command = uint16_t(UIMenuItemGetServerData(item));
    const uint16_t held = (modifiers & (kModifierOption | kModifierCommand) ? AF_CONTROL : 0) |
                          (modifiers & kModifierShift ? AF_SHIFT : 0);
    auto add = [&](uint16_t kind, int code) {
        entries.push_back({uint16_t(held | kind), uint8_t(code), command});
    };

    const int character = uint8_t(key);
    if (IsFunctionKey(key)) {
        add(AF_VIRTUALKEY, character);
    } else if (key == kDeleteKey) {
        add(AF_VIRTUALKEY, VK_DELETE);
    } else if (held & AF_SHIFT && std::isdigit(character)) {
        add(AF_CHAR, ")!@#$%^&*("[character - '0']);
    } else {
        add(AF_CHAR, std::toupper(character));
        add(AF_CHAR, std::tolower(character));
    }
    return false; // the search continues
}

RTBool AddShortcutInBrowser(UIMenuItem* item, RTWord list) {
    return UIMenuItemWorksInBrowser(item) && AddShortcut(item, list);
}

// Sets the accelerators of a frame: `entries`, followed by those in the resources of the program. The first
// accelerator of the program is Ctrl+Insert. It gets the command that Ctrl+C has in `entries`, because both
// keys copy. If `onlyCopy` is true, the other accelerators of the program are left out.
void Install(HWND frame, std::vector<ACCEL> entries, bool onlyCopy) {
    const HACCEL programs = WinLoadAccelTable(platform::ProgramModule(), kProgramAccelerators);
    std::vector<ACCEL> more = EntriesOf(programs);
    const auto copy = std::ranges::find_if(
        entries, [](const ACCEL& entry) { return entry.fs & AF_CHAR && entry.key == 'C'; });
    if (copy != entries.end() && !more.empty()) more.front().cmd = copy->cmd;
    if (onlyCopy && !more.empty()) more.erase(more.begin() + 1, more.end());
    entries.insert(entries.end(), more.begin(), more.end()); // last, so that menu items can use the same keys

    const HACCEL before = WinQueryAccelTable(frame);
    WinSetAccelTable(NewTable(entries), frame);
    for (HACCEL table : {before, programs})
        if (table) WinDestroyAccelTable(table);
}

} // namespace

std::string ShortcutText(UIMenuItem* item) {
    char key = 0;
    int16_t modifiers = 0;
    if (!UIMenuItemGetShortcut(item, &key, &modifiers)) return "";
    std::string text;
    for (const auto& [modifier, name] : kModifierTexts)
        if (modifiers & modifier) text += viewer::Text(name);
    for (const auto& [code, name] : kKeyTexts)
        if (key == code) return text + viewer::Text(name);
    return IsFunctionKey(key) ? text + "F" + std::to_string(key - VK_F1 + 1)
                              : text + char(std::toupper(uint8_t(key)));
}

void SetAccelerators(HWND frame, UIMenubar* bar) {
    std::vector<ACCEL> entries;
    UIMenubarAcquireMenuItemByPredicate(bar, AddShortcut, WordOf(&entries));
    // Esc must end full screen even if a form field or a note on the page has the focus.
    if (InFullScreen() && viewer::PrefFlag(kPrefFullScreenEscape))
        entries.push_back({AF_VIRTUALKEY | AF_SYSCOMMAND, VK_ESC, SC_RESTORE});
    Install(frame, entries, false);
}

void SetDocumentAccelerators(HWND frame, UIMenubar* bar) {
    std::vector<ACCEL> entries;
    UIMenubarAcquireMenuItemByPredicate(bar, AddShortcutInBrowser, WordOf(&entries));
    Install(frame, entries, true);
}

} // namespace shell
