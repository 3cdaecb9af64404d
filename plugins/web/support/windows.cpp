/*
 * Wraps Presentation Manager calls for message boxes, file dialogs, window placement, message
 * dispatch, list boxes and named values attached to windows. Both kinds of dialog hold a
 * PlugSupModal while they are open, which tells the viewer about the modal state and restores the
 * focus afterwards. The named values live in a WindowData behind the window's QWL_USER pointer,
 * and a subclass procedure frees them with the window.
 */
#include "plugins/web/support/windows.h"

#include "platform/windows/controls/dialogs/dialog.h"
#include "platform/windows/controls/dialogs/dialog_item.h"
#include "platform/windows/controls/dialogs/file_dialog.h"
#include "platform/windows/controls/lists/list_box.h"
#include "platform/windows/message.h"
#include "platform/windows/queue.h"
#include "plugins/web/support/plug_in.h"
#include "plugins/web/support/resources.h"
#include "viewer/base/app_server.h"

#include <map>

namespace {

constexpr uint32_t kMessageBoxId = 100;
constexpr size_t kLongestMessage = 263;

struct WindowData {
    static constexpr size_t kMostWords = 3;
    PFNWP replacedProcedure;
    // The transparent comparison lets find() take a string_view without building a string.
    std::map<std::string, intptr_t, std::less<>> words;
};

// Any pointer in QWL_USER is taken for a WindowData, so windows used here must not keep something
// else there.
WindowData* DataOf(HWND window) { return static_cast<WindowData*>(WinQueryWindowPtr(window, QWL_USER)); }

MRESULT WindowDataProc(HWND window, uint32_t message, MPARAM mp1, MPARAM mp2) {
    // Fetched first, because WM_DESTROY deletes the data but must still reach the replaced
    // procedure.
    const PFNWP replaced = DataOf(window)->replacedProcedure;
    if (message == WM_DESTROY) {
        delete DataOf(window);
        // Later lookups during the destruction then find no data instead of freed memory.
        WinSetWindowPtr(window, QWL_USER, nullptr);
        WinSubclassWindow(window, replaced);
    }
    return replaced(window, message, mp1, mp2);
}

} // namespace

// The focus is recorded before the modal state begins, since initializers run before the body.
PlugSupModal::PlugSupModal() : focus_(WinQueryFocus()) { UIAppBeginModal(nullptr); }

PlugSupModal::~PlugSupModal() {
    UIAppEndModal();
    // The window may have been destroyed while the dialog was open.
    if (WinIsWindow(focus_)) WinSetFocus(focus_);
}

uint32_t PlugSupMessageBox(uint32_t buttons, uint32_t icon, int stringId,
                           std::initializer_list<PlugSupArgument> arguments) {
    // Cut after formatting, so that long arguments count towards the limit too.
    const std::string text = PlugSupFormat(PlugSupLoadString(stringId), arguments).substr(0, kLongestMessage);
    const std::string caption = PlugSupLoadString(kPlugIn.captionString);
    const PlugSupModal modal;
    return WinMessageBox(HWND_DESKTOP, WinQueryActiveWindow(), text.c_str(), caption.c_str(), kMessageBoxId,
                         uint8_t(buttons | icon) | MB_MOVEABLE);
}

std::optional<std::string> PlugSupFileDialog(HWND owner, const std::string& title, std::string_view extension,
                                             bool save) {
    FILEDLG record = {.cbSize = sizeof record,
                      .fl = FDS_CENTER | (save ? FDS_SAVEAS_DIALOG : FDS_OPEN_DIALOG),
                      .pszTitle = title.c_str()};
    // This field carries the file filter in, such as "*.pdf", and the chosen path out.
    PlugSupStrCopy(record.szFullFile, std::string("*.").append(extension), sizeof record.szFullFile);
    const PlugSupModal modal;
    if (!WinFileDlg(HWND_DESKTOP, owner, &record) || record.lReturn != DID_OK) return std::nullopt;
    return record.szFullFile;
}

void PlugSupBeep(Alarm style) { WinAlarm(style); }

void PlugSupSetDialogFont(HWND window, bool plain) {
    const std::string font = PlugSupFormat("%d.Helvetica%s", {gPlugSupPointSize, plain ? "" : ".Bold"});
    // The length includes the terminator.
    WinSetPresParam(window, PP_FONTNAMESIZE, font.c_str(), int(font.size()) + 1);
}

void PlugSupCentreWindow(HWND window) {
    SWP place;
    if (!WinQueryWindowPos(window, &place)) return;
    // Without SWP_SIZE the two zeros are ignored, and the window keeps its size.
    WinSetWindowPos(window, HWND_TOP, (WinQuerySysValue(SV_CXSCREEN) - place.cx) / 2,
                    (WinQuerySysValue(SV_CYSCREEN) - place.cy) / 2, 0, 0,
                    SWP_MOVE | SWP_ZORDER | SWP_SHOW | SWP_ACTIVATE);
}

bool PlugSupDispatchMessages(HWND window) {
    // The limit returns control to the caller even if messages keep arriving.
    constexpr int kMostMessages = 11;
    int count = 0;
    for (QMSG message; count < kMostMessages; count++) {
        // Looks without removing, so that WM_QUIT stays in the queue for the loop that has to end.
        if (!WinPeekMsg(&message, window, 0, 0, PM_NOREMOVE) || message.msg == WM_QUIT) break;
        if (!WinPeekMsg(&message, window, message.msg, message.msg, PM_REMOVE)) break;
        WinDispatchMsg(&message);
    }
    return count > 0;
}

void PlugSupSetWindowData(HWND window, std::string_view name, intptr_t data) {
    if (!WinIsWindow(window)) return;
    // The first value set for a window installs the subclass procedure; later ones reuse its data.
    if (!DataOf(window))
        WinSetWindowPtr(window, QWL_USER, new WindowData{WinSubclassWindow(window, WindowDataProc)});
    auto& words = DataOf(window)->words;
    // Erasing first lets a name be replaced when the map is full, and makes data of 0 remove the
    // name. A fourth name is not stored.
    words.erase(std::string(name));
    if (data && words.size() < WindowData::kMostWords) words.emplace(name, data);
}

intptr_t PlugSupGetWindowData(HWND window, std::string_view name) {
    const WindowData* data = DataOf(window);
    if (!data) return 0;
    const auto word = data->words.find(name);
    return word == data->words.end() ? 0 : word->second;
}

bool PlugSupSelectListItem(HWND list, int start, const std::string& text) {
    const MRESULT row =
        WinSendMsg(list, LM_SEARCHSTRING, Words(LSS_CASESENSITIVE, start), WordOf(text.c_str()));
    // A search without a match returns a negative row in the low 16 bits.
    if (int16_t(row) < 0) return false;
    WinSendMsg(list, LM_SELECTITEM, row, true);
    return true;
}

void PlugSupListSelectionToText(HWND list, int index) {
    const std::string text = platform::DialogItem(list).RowText(index);
    // An empty row leaves the present text in place.
    if (!text.empty()) WinSetWindowText(list, text.c_str());
}
