// The dialog that finds objects by their titles, in a folder and all folders inside it.
#include "platform/desktop/pmwp/classes/find.h"
#include "platform/desktop/pmwp/classes/workplace.h"
#include "platform/desktop/pmwp/views/views.h"
#include "platform/windows/controls/dialogs/dialog.h"
#include "platform/windows/controls/lists/list_box.h"
#include "platform/windows/message.h"
#include "platform/windows/queue.h"
#include "platform/windows/timer.h"

namespace platform::desktop {

namespace {

enum : uint32_t { kTitleField = 10, kPlaceChoice, kFoundList, kSummary, kOpenButton };
constexpr uint32_t kSearchTimer = 1;
constexpr size_t kMostFound = 1000, kWorkAtOnce = 2000, kWorkOfFolder = 40; // in objects

void AddRow(HWND dialog, uint32_t list, const std::string& text, WPObject* object) {
    const MRESULT row =
        WinSendDlgItemMsg(dialog, list, LM_INSERTITEM, LIT_END, WordOf(OneLine(text).c_str()));
    WinSendDlgItemMsg(dialog, list, LM_SETITEMHANDLE, row, WordOf(object));
}

WPObject* Selected(HWND dialog, uint32_t list) {
    const MRESULT row = WinSendDlgItemMsg(dialog, list, LM_QUERYSELECTION, LIT_FIRST, 0);
    return row < 0 ? nullptr
                   : AddressOf<WPObject>(WinSendDlgItemMsg(dialog, list, LM_QUERYITEMHANDLE, row, 0));
}

// A search does not follow shadows, so the folders that they lead to are offered as places of their own.
void FillPlaces(HWND dialog, WPFolder* folder) {
    AddRow(dialog, kPlaceChoice, folder->wpQueryTitle(), folder);
    for (WPObject* object : folder->wpQueryContent())
        if (WPFolder* behind = AsFolder(object); behind && behind != object)
            AddRow(dialog, kPlaceChoice, object->wpQueryTitle(), behind);
    WinSendDlgItemMsg(dialog, kPlaceChoice, LM_SELECTITEM, 0, true);
}

// The search that is under way. It continues whenever the shell has nothing else to do.
std::optional<FolderWalk> walk;

void SearchOn(HWND dialog) {
    std::vector<WPObject*> found;
    for (size_t work = 0; work < kWorkAtOnce && walk && walk->HasMore();)
        work += kWorkOfFolder + walk->Step(&found);

    size_t count = size_t(WinSendDlgItemMsg(dialog, kFoundList, LM_QUERYITEMCOUNT, 0, 0));
    const bool tooMany = count + found.size() > kMostFound;
    if (tooMany) found.resize(kMostFound - count);
    for (WPObject* object : found) {
        WPFolder* folder = object->wpQueryFolder();
        AddRow(dialog, kFoundList,
               object->wpQueryTitle() + (folder ? "   (" + folder->wpQueryTitle() + ")" : ""), object);
        if (count++ == 0) WinSendDlgItemMsg(dialog, kFoundList, LM_SELECTITEM, 0, true);
    }
    WinEnableControl(dialog, kOpenButton, count > 0);
    const TextId summary = tooMany                       ? kTextFoundTooMany
                           : walk && walk->HasMore()     ? kTextSearching
                           : walk && walk->WasCutShort() ? kTextTooManyFolders
                           : count                       ? kTextFound
                                                         : kTextFoundNothing;
    WinSetDlgItemText(dialog, kSummary, Text(summary, std::to_string(count)).c_str());
    if (summary != kTextSearching) WinStopTimer(dialog, kSearchTimer);
}

void Search(HWND dialog) {
    char text[256];
    WinQueryDlgItemText(dialog, kTitleField, sizeof text, text);
    std::string pattern = text;
    if (pattern.find_first_of("*?") == pattern.npos) pattern = "*" + pattern + "*";

    walk.reset();
    if (WPFolder* folder = AsFolder(Selected(dialog, kPlaceChoice)))
        walk.emplace(std::vector{somFindClass("WPObject")}, pattern, folder, true);
    WinSendDlgItemMsg(dialog, kFoundList, LM_DELETEALL, 0, 0);
    WinStartTimer(dialog, kSearchTimer, 1);
    SearchOn(dialog);
}

MRESULT FindProcedure(HWND dialog, uint32_t message, MPARAM mp1, MPARAM mp2) {
    const uint32_t command = message == WM_COMMAND ? LowWord(mp1) : 0;
    if (command == DID_OK) {
        Search(dialog);
    } else if (message == WM_TIMER && mp1 == kSearchTimer) {
        SearchOn(dialog);
    } else if (command == kOpenButton || (message == WM_CONTROL && mp1 == Words(kFoundList, LN_ENTER))) {
        if (WPObject* object = Selected(dialog, kFoundList)) OpenForUser(object, OPEN_DEFAULT, dialog);
    } else if (command == DID_CANCEL || message == WM_CLOSE) {
        WinDestroyWindow(dialog);
    } else {
        return WinDefDlgProc(dialog, message, mp1, mp2);
    }
    return true;
}

} // namespace

void ShowFindDialog(WPFolder* folder) {
    static HWND dialog = 0;
    if (!folder) return;
    if (dialog) WinDestroyWindow(dialog);
    dialog = WinLoadDlg(HWND_DESKTOP, 0, FindProcedure, ShellModule(), kDialogFind, nullptr);
    FillPlaces(dialog, folder);
    EnterInWindowList(dialog);
    WinSetWindowPos(dialog, HWND_TOP, 0, 0, 0, 0, SWP_ZORDER | SWP_SHOW | SWP_ACTIVATE);
    WinSetFocus(WinWindowFromID(dialog, kTitleField));
}

} // namespace platform::desktop
