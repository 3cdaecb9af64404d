// Stores the recent files in the preferences, and shows them in the File menu.
#include "viewer/doc/opening/recent_files.h"

#include "docmodel/text/host_encoding.h"
#include "support/extensions/extension.h"
#include "support/files/host_files.h"
#include "viewer/annots/action_handler.h"
#include "viewer/app/app.h"
#include "viewer/base/calls.h"
#include "viewer/base/preferences.h"
#include "viewer/base/strings.h"
#include "viewer/base/texts.h"
#include "viewer/doc/doc_record.h"
#include "viewer/menus/menus.h"

using namespace viewer;

namespace {

// Keeps a list of paths, latest first, in consecutive preferences, and rebuilds the menu items
// from it. Recording a file changes the preferences and then the menu, and choosing an item opens
// whatever path its preference holds at that time. The list has no gaps, so the first empty
// preference ends it.
constexpr size_t kMostRecent = 4;
constexpr int32_t kLongestPath = 45; // the longest path in a menu item

using Paths = std::vector<std::string>;

UIAppPrefIndex PrefOf(size_t entry) { return UIAppPrefIndex(kPrefRecentFile1 + entry); }
// Entries count from 0 and items from 1, so entry 0 is "RecentFile1".
std::string ItemName(size_t entry) { return Format("RecentFile%d", {entry + 1}); }

UIMenuItemPtr AcquireItem(size_t entry) {
    return UIMenuItemPtr(UIMenubarAcquireMenuItemByName(UIAppGetMenubar(), ItemName(entry).c_str()));
}

Paths StoredPaths() {
    Paths paths;
    while (paths.size() < kMostRecent) {
        const char* path = PrefText(PrefOf(paths.size()));
        if (!path || !*path) break;
        paths.push_back(path);
    }
    return paths;
}

std::string ItemTitle(size_t entry, const std::string& stored) {
    std::string path = RTShownPath(stored.c_str());
    ShortenPath(path.data(), kLongestPath, path.starts_with('/') ? '/' : '\\', 0);
    // Each character becomes at most two, so this is enough. The unused rest is cut off below by
    // c_str().
    std::string escaped(2 * path.size(), '\0');
    UIDocEscapeMenuTitle(escaped.data(), path.c_str());
    return Format("&%d %s", {entry + 1, escaped.c_str()});
}

// Shows the paths of the recent files in the File menu. The item for the first file exists from the start, as
// a placeholder.
void ShowInMenu(const Paths& paths) {
    UIMenuItemPtr previous;
    for (size_t entry = 0; entry < paths.size(); entry++) {
        const std::string title = ItemTitle(entry, paths[entry]);
        UIMenuItemPtr item = AcquireItem(entry);
        if (item) {
            UIMenuItemSetTitle(item.get(), title.c_str());
        } else if (UIMenu* menu = UIMenuItemGetParentMenu(previous.get())) {
            item.reset(
                UIMenuItemNew(title.c_str(), ItemName(entry).c_str(), nullptr, false, 0, 0, 0, gRTExtension));
            // A new item goes right behind the previous one, which keeps the order of the list.
            UIMenuAddMenuItem(menu, item.get(), UIMenuGetMenuItemIndex(menu, previous.get()) + 1);
        }
        UIMenuItemSetHelpText(item.get(), Text(kHelpRecentFile).c_str());
        // The item carries the index of its preference, not the path.
        UIMenuItemSetExecuteProc(item.get(), UIDocOpenRecentFileProc, PrefOf(entry));
        UIMenuItemSetComputeEnabledProc(item.get(), nullptr, 0);
        previous = std::move(item);
    }
}

} // namespace

void UIDocBuildRecentFileItems() { ShowInMenu(StoredPaths()); }

void UIDocRecordRecentFile(UIDoc* doc) {
    RTFile* file = PDDocGetFile(doc->pdDoc);
    if (doc->title || RTFileGetFileSys(file) != RTGetDefaultFileSys() || !AcquireItem(0)) return;
    const RTPathPtr pathName(RTFileAcquirePathName(file));
    const std::string path =
        reinterpret_cast<const char*>(pathName.get()); // a path of the default file system is a C string

    Paths paths = StoredPaths();
    if (path.empty() || (!paths.empty() && paths[0] == path)) return;
    // Removing the path first keeps it unique: "d c b a" with b becomes "b d c a".
    std::erase(paths, path);
    paths.insert(paths.begin(), path);
    if (paths.size() > kMostRecent) paths.pop_back();
    // The list never gets shorter here, so no old entry is left behind its end.
    for (size_t entry = 0; entry < paths.size(); entry++)
        UIAppSetPreference(PrefOf(entry), ToWord(paths[entry].c_str()));
    ShowInMenu(paths);
}

void UIDocOpenRecentFileProc(RTWord preference) {
    const char* text = PrefText(UIAppPrefIndex(preference));
    if (!text || !*text) return;
    const RTPathPtr path(RTPathFromPlatformPath(text));
    if (path) UIDocOpenFromFile(path.get(), RTGetDefaultFileSys(), nullptr);
}

// The destination needs room for twice the source and the final null.
void UIDocEscapeMenuTitle(char* destination, const char* source) {
    while (*source) {
        // Copies the first byte of a two-byte character here and its second below, so a second
        // byte that looks like & is not doubled. A first byte at the very end is copied alone, or
        // the loop would run past the null.
        if (PDIsHostFirstByte(reinterpret_cast<const uint8_t*>(source)) && source[1])
            *destination++ = *source++;
        else if (*source == '&')
            *destination++ = '&';
        *destination++ = *source++;
    }
    *destination = '\0';
}
