/*
 * Lets the user browse drives and folders and choose a file name. WinFileDlg loads the dialog and
 * runs it until it is dismissed, while WinDefFileDlgProc handles its messages with a Browser that
 * is kept in the window from WM_INITDLG to WM_DESTROY. Changes of folder go through GoTo to
 * ShowFolder, and a confirmed name goes to Accept, which opens a folder, sets a pattern, or writes
 * the path into the caller's record. Questions to drives may be answered late; a posted message
 * then makes the dialog show its folder again.
 */
#include "platform/windows/controls/dialogs/file_dialog.h"

#include "platform/control/files/drives.h"
#include "platform/control/files/files.h"
#include "platform/control/files/host_names.h"
#include "platform/control/files/remote_drives.h"
#include "platform/control/files/shown_names.h"
#include "platform/control/text/code_page.h"
#include "platform/control/text/quoted.h"
#include "platform/windows/controls/clipboard.h"
#include "platform/windows/controls/control.h"
#include "platform/windows/controls/dialogs/dialog.h"
#include "platform/windows/controls/dialogs/dialog_item.h"
#include "platform/windows/controls/dialogs/message_box.h"
#include "platform/windows/controls/lists/combo_box.h"
#include "platform/windows/controls/system_texts.h"
#include "platform/windows/desk.h"
#include "platform/windows/waiting_input.h"

#include <algorithm>
#include <array>
#include <atomic>
#include <cstring>
#include <filesystem>
#include <sys/stat.h>

namespace platform {

namespace {

enum : uint32_t { kDrive = 101, kFolder, kUp, kList, kName };

constexpr uint32_t kMessageDriveAnswered = WM_USER + 0x7F00;
// One byte of the field is for the terminating zero, which leaves 259 characters.
constexpr size_t kLongestPath = sizeof FILEDLG::szFullFile - 1;

// --- What is on the drives -------------------------------------------------------------------
//
// If a drive does not answer soon, the dialog shows its folders as empty until the answer comes.

struct Listing {
    std::vector<std::string> folders, files;
    bool hasFolderAbove = false; // false for the root of a drive or a share
};

// Start creates it, and WM_DESTROY deletes it. The record belongs to the caller of WinFileDlg and
// must outlive the dialog.
struct Browser {
    FILEDLG* record;
    std::string folder;  // ends in a backslash
    std::string pattern; // only files that match it are shown
    LastKnown<Listing> listings = {};
    bool isWaiting = false; // whether the drive has not listed the folder yet
};

enum class Kind { Nothing, Folder, File, Other };

// Waits as long as the drive takes, so the code of the dialog calls it only inside functions that
// are handed to AskDrive, AwaitDrive or the listings. Since stat follows links, a link has the
// kind of its target, and a broken link is Nothing.
Kind KindOf(const std::string& path) {
    const std::optional<std::string> host = HostPath(path);
    struct stat status;
    if (!host || stat(host->c_str(), &status) != 0) return Kind::Nothing;
    return S_ISDIR(status.st_mode) ? Kind::Folder : S_ISREG(status.st_mode) ? Kind::File : Kind::Other;
}

// Returns the kind of a file, or `otherwise` if its drive does not answer soon.
Kind KindOf(const std::string& path, Kind otherwise) {
    // The question can still be running when AskDrive gives up. It therefore writes to a shared
    // object, not to a local variable of a function that has returned.
    const auto answer = std::make_shared<std::atomic<Kind>>(otherwise);
    return AskDrive(path, [=] { *answer = KindOf(path); }) ? answer->load() : otherwise;
}

// Expects a backslash at the end and skips it in the search: "C:\A\B\" gives "C:\A\". For "C:\"
// nothing is found, and npos + 1 is 0, so the result is empty.
std::string Above(const std::string& folder) {
    return folder.substr(0, folder.rfind('\\', folder.size() - 2) + 1);
}

// Lists a folder. A link can lead to another drive, which may not answer soon. Then the link is listed as a
// file if its name matches `pattern`, and otherwise as a folder.
Listing ReadFolder(const std::string& folder, const std::string& pattern) {
    const std::string drive = RemoteDriveOf(folder);
    const auto kindOf = [&](const std::string& path, Kind otherwise) {
        // Paths on the folder's own drive are asked directly, because this function is already
        // waiting for that drive. Only another drive gets the limited wait.
        return RemoteDriveOf(path) == drive ? KindOf(path) : KindOf(path, otherwise);
    };
    const std::string above = Above(folder);
    // The text alone is not enough: for the root of a share, "\\S\D\", Above returns "\\S\", so
    // the kind of that path decides.
    Listing listing = {.hasFolderAbove = !above.empty() && kindOf(above, Kind::Folder) == Kind::Folder};
    std::error_code error;
    // If the folder cannot be read, the iterator equals the end at once, and the listing has no
    // entries. An error in increment ends the loop in the same way.
    std::filesystem::directory_iterator entries(HostPath(folder).value_or(""), error);
    for (; entries != std::filesystem::directory_iterator(); entries.increment(error)) {
        const std::string hostName = entries->path().filename();
        if (hostName[0] == '.') continue;
        const std::string name = DriveName(hostName);
        // "*.*" must also match names without a dot, so it is treated as "*".
        const bool matches = MatchesPattern(name, pattern == "*.*" ? "*" : pattern);
        // Links are tested first, because is_directory and is_regular_file follow them and could
        // wait for another drive.
        const Kind kind = entries->is_symlink(error)
                              ? kindOf(folder + name, matches ? Kind::File : Kind::Folder)
                          : entries->is_directory(error)    ? Kind::Folder
                          : entries->is_regular_file(error) ? Kind::File
                                                            : Kind::Nothing;
        // The pattern limits only the files. Folders are listed in any case, so that the user can
        // still move through them.
        if (kind == Kind::Folder) listing.folders.push_back(name);
        if (kind == Kind::File && matches) listing.files.push_back(name);
    }
    return listing;
}

// The open file dialog, or 0 if there is none. It gets a message when a drive has answered late.
std::atomic<HWND> openDialog = 0;

void FollowDrives(HWND dialog) {
    openDialog = dialog;
    // The callback is registered once in the process. It reads openDialog each time it runs, so it
    // also serves dialogs that are opened later. It only posts a message, and the dialog's own
    // procedure then fills the list.
    static const bool isFollowing = [] {
        FollowLateAnswers([] {
            if (const HWND shown = openDialog) WinPostMsg(shown, kMessageDriveAnswered, 0, 0);
        });
        return true;
    }();
    (void)isFollowing;
}

// --- The dialog ------------------------------------------------------------------------------

void AppendInOrder(const DialogItem& list, const std::vector<std::string>& names, const char* end) {
    // Pairs compare by the key first, and by the name itself if two keys are equal. The list gets
    // the name, not the key.
    std::vector<std::pair<std::string, std::string>> shown;
    for (const std::string& name : names)
        if (name[0] != '.') shown.emplace_back(SortKey(ShownUtf8(name)), name);
    std::ranges::sort(shown);
    for (const auto& [key, name] : shown) list.Append(name + end);
}

void ShowFolder(HWND dialog, Browser& browser) {
    // Copies, because the reading can go on after this function has returned and the browser has
    // changed or been deleted.
    const std::string folder = browser.folder, pattern = browser.pattern;
    const std::optional<Listing> known =
        browser.listings.Get(folder + pattern, [=] { return ReadFolder(folder, pattern); });
    // Until the drive answers, the lists are empty, but the button for the folder above works if
    // the path has one. So the user can leave a folder whose drive is silent.
    const Listing listing = known.value_or(Listing{.hasFolderAbove = !Above(folder).empty()});
    browser.isWaiting = !known;
    const DialogItem list(dialog, kList);
    // Without this, the list could be painted again for each row.
    WinEnableWindowUpdate(list.Window(), false);
    list.Clear();
    AppendInOrder(list, listing.folders, "\\");
    AppendInOrder(list, listing.files, "");
    WinEnableWindowUpdate(list.Window(), true);
    DialogItem(dialog, kFolder).SetText(browser.folder);
    // For the folder "C:\A\" this is "C:", like the rows that Start adds. A share begins with a
    // backslash and matches no row, so the selection then stays as it is.
    const char letter[] = {browser.folder[0], ':', 0};
    const DialogItem drives(dialog, kDrive);
    const MRESULT drive = drives.Send(LM_SEARCHSTRING, Words(0, LIT_FIRST), WordOf(letter));
    if (drive >= 0) drives.Select(int(drive));
    DialogItem(dialog, kUp).Enable(listing.hasFolderAbove);
}

// Keeps the rule that browser.folder ends in a backslash, on which Above, Whole and the joining of
// names rely. It also overwrites the name field with the selected pattern, so a caller that wants
// another name there must set it afterwards.
void GoTo(HWND dialog, Browser& browser, std::string folder) {
    if (!folder.ends_with('\\')) folder += '\\';
    browser.folder = folder;
    ShowFolder(dialog, browser);
    DialogItem(dialog, kName).SetText(browser.pattern);
    DialogItem(dialog, kName).SelectText();
}

// Returns the full path of a name from the user or the program.
std::string Whole(const Browser& browser, const std::string& typed) {
    // "~/x" becomes the home folder followed by "/x". A name such as "~x" is not changed here.
    if (const char* home = getenv("HOME"); home && (typed == "~" || typed.starts_with("~/")))
        return DrivePath(home + ShownUtf8(typed.substr(1)));
    const std::string name = PathTypedAs(typed);
    if (typed.starts_with('/')) return name; // a path of the host
    bool rooted = name.size() > 1 && name[1] == ':';
    if (rooted || name.starts_with("\\\\")) return FullPath(name); // on a drive, or on a share
    // A path from the root of the current drive: in "C:\A\", the name "\X" means "C:\X".
    if (name.starts_with('\\')) return FullPath(browser.folder.substr(0, 2) + name);
    return FullPath(browser.folder + name);
}

// No is the default button, so pressing Enter without reading does not replace a file.
bool Ask(HWND dialog, const std::string& text) {
    return WinMessageBox(HWND_DESKTOP, dialog, text.c_str(), TextOf(dialog).c_str(), 0,
                         MB_YESNO | MB_WARNING | MB_DEFBUTTON2) == MBID_YES;
}

// The order of the tests matters: a folder is opened, then a name with wildcards becomes the
// pattern, and only what remains is checked as a file name. Each way out before WinDismissDlg
// leaves the dialog open.
void Accept(HWND dialog, Browser& browser) {
    std::string name = DialogItem(dialog, kName).Text();
    if (name.empty()) return;
    // The dialog waits until the drive of the typed path answers, or until the user cancels.
    struct Answer {
        std::string path, folder;
        Kind kind = Kind::Nothing, kindOfFolder = Kind::Nothing;
    };
    // Shared with the question, which may still be running and writing after the user has
    // cancelled.
    const auto answer = std::make_shared<Answer>();
    const std::string typed = Whole(browser, name);
    const auto ask = [=] {
        answer->path = PathMeant(typed);
        // Keeps the backslash: "C:\A\B.TXT" gives "C:\A\".
        answer->folder = answer->path.substr(0, answer->path.rfind('\\') + 1);
        answer->kind = KindOf(answer->path);
        answer->kindOfFolder = KindOf(answer->folder);
    };
    // After a cancelled wait the answer must not be read, since it may be incomplete.
    if (!AwaitDrive(typed, ask, CancelIsWaiting)) return;
    const auto& [path, folder, kind, kindOfFolder] = *answer;
    const size_t slash = path.rfind('\\');
    if (kind == Kind::Folder) return GoTo(dialog, browser, path);
    if (name.find_first_of("*?") != name.npos) {
        // "C:\A\*.TXT" shows the folder "C:\A\" with the pattern "*.TXT".
        browser.pattern = path.substr(slash + 1);
        return GoTo(dialog, browser, folder);
    }
    // Anything that exists counts as there, even if it is not an ordinary file.
    bool saves = browser.record->fl & FDS_SAVEAS_DIALOG, there = kind != Kind::Nothing;
    std::string problem;
    if (kindOfFolder != Kind::Folder)
        problem = SystemText(kTextNoSuchFolder, {OneLine(folder)});
    else if (!saves && !there)
        problem = SystemText(kTextNoSuchFile, {OneLine(path)});
    else if (path.size() > kLongestPath)
        problem = SystemText(kTextNameTooLong, {OneLine(path)});
    if (!problem.empty()) {
        WinMessageBox(HWND_DESKTOP, dialog, problem.c_str(), TextOf(dialog).c_str(), 0, MB_OK | MB_WARNING);
        WinSetFocus(WinWindowFromID(dialog, kName));
        return;
    }
    if (saves && there && !Ask(dialog, SystemText(kTextReplaceFile, {OneLine(path)}))) return;
    // The length was checked above, so at most 259 characters and the zero are copied into the 260
    // bytes.
    std::memcpy(browser.record->szFullFile, path.c_str(), path.size() + 1);
    WinDismissDlg(dialog, DID_OK);
}

// The procedure that the field had before Start replaced it. NameProcedure passes on to it
// whatever it does not handle itself.
PFNWP plainField = nullptr;

// The window procedure of the field for the name. If the user pastes the path of a file, and the code page
// lacks some of its letters, the ordinary field would replace them by similar ones. The path would
// then lead nowhere. So this procedure replaces the contents of the field by the exact path.
MRESULT NameProcedure(HWND field, uint32_t message, MPARAM mp1, MPARAM mp2) {
    std::string text = message == EM_PASTE ? ClipboardUtf8() : "";
    // An ordinary text field also pastes only the text before the line end.
    text.erase(text.find_last_not_of("\r\n") + 1);
    // The exact path is used only if the code page lacks a letter of it, and the text is a single
    // line that begins with "/". Everything else, including all messages other than a paste, goes
    // to the ordinary field.
    bool isExpressed = true;
    FromUtf8(text, &isExpressed);
    if (isExpressed || !text.starts_with('/') || text.find('\n') != text.npos)
        return plainField(field, message, mp1, mp2);
    DialogItem(field).SetNames(DrivePath(text), kLongestPath);
    return 1;
}

void Start(HWND dialog, FILEDLG* record) {
    auto* browser = new Browser{record, "", "*.*"};
    // Must come before the controls are filled and the folder is shown: without this pointer, the
    // window procedure ignores their notifications.
    WinSetWindowPtr(dialog, kSystemWord, browser);
    for (char letter = 'A'; letter <= 'Z'; letter++)
        if (FindDrive(letter)) DialogItem(dialog, kDrive).Append({letter, ':'});
    // The program may have filled the whole array without a terminating zero.
    std::string given(record->szFullFile, strnlen(record->szFullFile, sizeof record->szFullFile));
    // Whole completes relative names with this folder, so it must be set before `given` is
    // examined.
    browser->folder = FullPath(".");
    if (!browser->folder.ends_with('\\')) browser->folder += '\\';
    std::string path = given.empty() ? browser->folder : Whole(*browser, given);
    size_t slash = path.rfind('\\');
    const bool isPattern = path.find_first_of("*?", slash + 1) != path.npos;
    // A folder leaves the name empty, and anything else is split at the last backslash:
    // "C:\A\*.TXT" gives the folder "C:\A\" and the name "*.TXT". If the drive does not answer
    // soon, the last part is taken as a file name.
    std::string name = !isPattern && KindOf(path, Kind::File) == Kind::Folder ? "" : path.substr(slash + 1);
    std::string folder = name.empty() ? path : path.substr(0, slash + 1);
    if (name.find_first_of("*?") != name.npos) browser->pattern = name;
    // A silent drive gets the benefit of the doubt, and its folder is shown as empty for now. If
    // the folder is known to be missing, the dialog begins in the root of the boot drive.
    const bool isThere = KindOf(folder, Kind::Folder) == Kind::Folder;
    // Must precede GoTo, whose first listing may already be answered late.
    FollowDrives(dialog);
    plainField = WinSubclassWindow(WinWindowFromID(dialog, kName), NameProcedure);
    GoTo(dialog, *browser, isThere ? folder : std::string{BootDrive(), ':', '\\'});
    // Only now, because GoTo has just put the pattern into this field.
    if (!name.empty()) DialogItem(dialog, kName).SetNames(name, kLongestPath);
    if (record->pszTitle) WinSetWindowText(dialog, record->pszTitle);
    if (record->pszOKButton) DialogItem(dialog, DID_OK).SetText(record->pszOKButton);
    if (!(record->fl & FDS_CENTER)) WinSetWindowPos(dialog, 0, record->x, record->y, 0, 0, SWP_MOVE);
    DialogItem(dialog, kName).Focus();
}

std::string SelectedText(HWND dialog, uint32_t id) {
    const std::optional<int> row = DialogItem(dialog, id).Selection();
    return row ? DialogItem(dialog, id).RowText(*row) : "";
}

// Selecting a file copies its name to the name field, and entering it also accepts it. Selecting a
// folder does nothing; entering it opens it.
void Told(HWND dialog, Browser& browser, uint32_t id, uint16_t what) {
    if (id == kDrive && what == CBN_LBSELECT) {
        std::string drive = SelectedText(dialog, kDrive);
        // The drive that is already shown is ignored, so the selection that ShowFolder makes
        // cannot start another GoTo.
        if (!drive.empty() && drive[0] != browser.folder[0]) GoTo(dialog, browser, drive + "\\");
    }
    if (id != kList || (what != LN_SELECT && what != LN_ENTER)) return;
    std::string name = SelectedText(dialog, kList);
    if (name.empty()) return;
    // The backslash that ShowFolder adds to folders tells them from files.
    if (!name.ends_with('\\'))
        DialogItem(dialog, kName).SetNames(name, kLongestPath);
    else if (what == LN_ENTER)
        return GoTo(dialog, browser, browser.folder + name);
    if (what == LN_ENTER) Accept(dialog, browser);
}

} // namespace
} // namespace platform

using namespace platform;

MRESULT WinDefFileDlgProc(HWND dialog, uint32_t message, MPARAM mp1, MPARAM mp2) {
    // Null before WM_INITDLG and after WM_DESTROY, so the cases below must check it.
    auto* browser = static_cast<Browser*>(WinQueryWindowPtr(dialog, kSystemWord));
    switch (message) {
    // The 1 says that Start has set the focus itself.
    case WM_INITDLG: Start(dialog, AddressOf<FILEDLG>(mp2)); return 1;
    case WM_CONTROL:
        if (browser) Told(dialog, *browser, LowWord(mp1), HighWord(mp1));
        return 0;
    case WM_COMMAND:
        if (!browser) return 0;
        // Must not reach WinDefDlgProc, which would dismiss the dialog without a checked name.
        // Cancel does go there.
        if (LowWord(mp1) == DID_OK) return Accept(dialog, *browser), 0;
        if (LowWord(mp1) == kUp) {
            std::string folder = browser->folder.substr(0, browser->folder.size() - 1);
            // "C:\A\" was cut to "C:\A" and leads to "C:\". The root is cut to "C:", which has
            // only 2 characters, and nothing happens.
            if (folder.size() > 2) GoTo(dialog, *browser, folder.substr(0, folder.rfind('\\') + 1));
            return 0;
        }
        break;
    case kMessageDriveAnswered:
        // The answer may concern another folder. ShowFolder then finds no listing again and keeps
        // waiting. A list that is already complete is not rebuilt, which would lose the selection.
        if (browser && browser->isWaiting) ShowFolder(dialog, *browser);
        return 0;
    case WM_DESTROY:
        // Cleared first, so that late answers are no longer posted to a window that is going away.
        openDialog = 0;
        WinSetWindowPtr(dialog, kSystemWord, nullptr);
        delete browser;
        break;
    }
    return WinDefDlgProc(dialog, message, mp1, mp2);
}

bool WinFileDlg(HWND parent, HWND owner, FILEDLG* record) {
    // Set in advance, so that it also holds if the dialog cannot be loaded.
    record->lReturn = DID_CANCEL;
    HWND dialog = WinLoadDlg(parent, owner, record->pfnDlgProc ? record->pfnDlgProc : WinDefFileDlgProc,
                             PlatformModule(), kDialogFile, record);
    if (!dialog) return false;
    // A window procedure of the program may dismiss the dialog with other results; they count as
    // Cancel.
    record->lReturn = WinProcessDlg(dialog) == DID_OK ? DID_OK : DID_CANCEL;
    SWP place;
    // The position must be read before the window is destroyed.
    if (WinQueryWindowPos(dialog, &place)) record->x = place.x, record->y = place.y;
    if (WinIsWindow(dialog)) WinDestroyWindow(dialog);
    return true;
}
