// Demonstrates frames, menus, dialogs and controls. A frame lists what the user does in it, and a dialog
// contains every kind of control.
#include "tools/windemo/controls.h"

#include "platform/control/modules/modules.h"
#include "platform/windows/controls/button.h"
#include "platform/windows/controls/clipboard.h"
#include "platform/windows/controls/dialogs/color_dialog.h"
#include "platform/windows/controls/dialogs/dialog.h"
#include "platform/windows/controls/dialogs/dialog_item.h"
#include "platform/windows/controls/dialogs/file_dialog.h"
#include "platform/windows/controls/dialogs/message_box.h"
#include "platform/windows/controls/dialogs/notebook.h"
#include "platform/windows/controls/drag.h"
#include "platform/windows/controls/fields/edit.h"
#include "platform/windows/controls/fields/spin_button.h"
#include "platform/windows/controls/frames/frame.h"
#include "platform/windows/controls/frames/menu.h"
#include "platform/windows/controls/lists/combo_box.h"
#include "platform/windows/controls/lists/container.h"
#include "platform/windows/controls/scroll_bar.h"
#include "platform/windows/drawing/drawing.h"
#include "platform/windows/message.h"
#include "platform/windows/paint.h"
#include "platform/windows/queue.h"
#include "platform/windows/screen.h"

#include <cstdarg>
#include <cstdio>
#include <cstring>
#include <fstream>
#include <sstream>
#include <string>

using platform::DialogItem;

namespace {

// The module with the menu of the frame and the dialogs 100 and 101. ShowControls loads it before
// it creates anything that needs it.
platform::Module* texts;
// `list` is set while the frame is being created, in WM_CREATE of its client window. Say writes to
// it, so nothing may call Say earlier.
HWND frame, list;

[[gnu::format(printf, 1, 2)]] void Say(const char* format, ...) {
    char text[400];
    va_list arguments;
    va_start(arguments, format);
    // Cuts a longer message to 399 characters, for example one with a long path.
    std::vsnprintf(text, sizeof text, format, arguments);
    va_end(arguments);
    MRESULT row = WinSendMsg(list, LM_INSERTITEM, LIT_END, MPARAM(text));
    // Inserting returns the index of the new row. Selecting it marks the latest event.
    WinSendMsg(list, LM_SELECTITEM, row, 1);
}

// --- The dialog with every control -----------------------------------------------------------

void Fill(HWND dialog) {
    for (const char* city :
         {"Aarhus", "Bern", "Brno", "Bruges", "Cork", "Delft", "Graz", "Lund", "Oslo", "Porto", "Turku"})
        DialogItem(dialog, 103).Send(LM_INSERTITEM, LIT_SORTASCENDING, MPARAM(city));
    for (const char* paper : {"A4", "A3", "Letter", "Legal"}) DialogItem(dialog, 104).Append(paper);
    DialogItem(dialog, 104).Select(0);
    DialogItem(dialog, 105).SetSpinLimits(1, 1000);
    DialogItem(dialog, 105).SetSpinValue(1);
    for (int i = 1; i <= 40; i++) {
        std::string text = "Item " + std::to_string(i);
        DialogItem(dialog, 122).Append(text);
    }
    const CONTAINERCOLUMN columns[] = {
        {"Font", DT_LEFT}, {"Type", DT_LEFT}, {"Encoding", DT_LEFT}, {"Size", DT_RIGHT}};
    // The 4 is the number of columns. Each record below is an array with one string for each of
    // them, so a new column needs a further string in every row.
    DialogItem(dialog, 121).Send(CM_SETCOLUMNS, MPARAM(columns), 4);
    const char* const fonts[][4] = {
        {"Helvetica", "Type 1", "Windows", "31"},         {"Times-Roman", "Type 1", "Windows", "34"},
        {"Courier", "Type 1", "Standard", "28"},          {"Minion-BoldItalic", "TrueType", "Custom", "112"},
        {"Symbol", "Type 1", "Built-in", "19"},           {"ZapfDingbats", "Type 1", "Built-in", "22"},
        {"HeiseiMin-W3", "Type 0", "90ms-RKSJ-H", "4100"}};
    for (const auto& font : fonts) DialogItem(dialog, 121).Send(CM_INSERTRECORD, LIT_END, MPARAM(font));
    DialogItem(dialog, 141).Send(SBM_SETSCROLLBAR, 0, Words(0, 100));
    // The position goes from 0 to 100, and the thumb stands for 10 of 110 units, so it takes about
    // an eleventh of the bar.
    DialogItem(dialog, 141).Send(SBM_SETTHUMBSIZE, Words(10, 110));
    HWND notebook = WinWindowFromID(dialog, 130);
    for (const char* tab : {"Pa~per", "T~ray"}) {
        MRESULT page = WinSendMsg(notebook, BKM_INSERTPAGE, BKA_LAST, MPARAM(tab));
        // The pages are built from text, not from the resources. Their first check box depends on
        // the first letter of the tab: "Pa~per" gets "Glossy" and "T~ray" gets "Automatic".
        std::string text = "dialog \"\" untitled\n column\n  check 1 \"" +
                           std::string(tab[0] == 'P' ? "Glossy" : "Automatic") + "\"\n  check 2 \"Thick\"";
        HWND window = WinCreateDlg(notebook, dialog, nullptr, text.c_str(), nullptr);
        WinSendMsg(notebook, BKM_SETPAGEWINDOW, page, MPARAM(window));
    }
}

MRESULT ControlsProc(HWND dialog, uint32_t message, MPARAM mp1, MPARAM mp2) {
    switch (message) {
    case WM_INITDLG: Fill(dialog); return 0;
    case WM_HELP:
        WinMessageBox(HWND_DESKTOP, dialog,
                      "Tab goes from control to control, the arrow keys move inside one.", "Help", 0,
                      MB_OK | MB_INFORMATION);
        return 0;
    case WM_HSCROLL: {
        // The message tells only what was clicked, so the new position is computed from the
        // current one. An arrow moves it by 1, and a click beside the thumb by 10, which is the
        // size of the thumb.
        MRESULT position = DialogItem(dialog, 141).Send(SBM_QUERYPOS);
        uint16_t command = HighWord(mp2);
        if (command == SB_LINEUP || command == SB_PAGEUP) position -= command == SB_PAGEUP ? 10 : 1;
        if (command == SB_LINEDOWN || command == SB_PAGEDOWN) position += command == SB_PAGEDOWN ? 10 : 1;
        // While the user drags the thumb, its position is only read and shown. Setting it would
        // interfere with the dragging.
        if (command != SB_SLIDERTRACK) DialogItem(dialog, 141).Send(SBM_SETPOS, position < 0 ? 0 : position);
        // The number is kept between 0 and 100: a page down from 95 makes 105, and 100 is shown.
        DialogItem(dialog, 142).SetNumber(int32_t(position < 0 ? 0 : position > 100 ? 100 : position));
        return 0;
    }
    case WM_CONTROL:
        // Button 140 is drawn by its owner, here as a plain rectangle that darkens while the
        // button is pressed. Both halves of mp1 are tested, because another kind of control can
        // use the same notification number for something else. Returning here also keeps each
        // repaint out of the list.
        if (HighWord(mp1) == BN_PAINT && LowWord(mp1) == 140) {
            auto* button = AddressOf<USERBUTTON>(mp2);
            RECTL rect;
            WinQueryWindowRect(button->hwnd, &rect);
            WinFillRect(button->hps, &rect, button->fsState & BDS_HILITED ? 0x207070 : 0x40A0A0);
            return 0;
        }
        Say("Control %d: notification %d", LowWord(mp1), HighWord(mp1));
        return 0;
    // Leaves the switch instead of returning, because the default procedure must get the command
    // to end the dialog.
    case WM_COMMAND: Say("The dialog ends with %d", LowWord(mp1)); break;
    }
    return WinDefDlgProc(dialog, message, mp1, mp2);
}

MRESULT PageProc(HWND dialog, uint32_t message, MPARAM mp1, MPARAM mp2) {
    if (message == WM_INITDLG) {
        DialogItem(dialog, 222).SetSpinLimits(1, 120);
        DialogItem(dialog, 222).SetSpinValue(7);
        return 0;
    }
    // Only OK is checked. Cancel goes straight to the default procedure, which ends the dialog
    // whatever the field contains.
    if (message == WM_COMMAND && LowWord(mp1) == DID_OK) {
        const int32_t page = DialogItem(dialog, 222).SpinValue();
        if (page < 1 || page > 120) {
            WinAlarm(WA_ERROR);
            WinMessageBox(HWND_DESKTOP, dialog, "The page must lie between 1 and 120.", "Go to page", 0,
                          MB_CANCEL | MB_ERROR);
            // Returning without the default procedure keeps the dialog open, so that the user can
            // correct the number. A valid page is listed and then passed on, which ends the
            // dialog.
            return 0;
        }
        Say("Page %d", page);
    }
    return WinDefDlgProc(dialog, message, mp1, mp2);
}

// --- The frame ---------------------------------------------------------------------------------

void AskForFile(bool saves) {
    // Static, so that what one dialog leaves in the record is there for the next one.
    static FILEDLG record = {sizeof(FILEDLG), FDS_CENTER, 0, nullptr, nullptr, nullptr, nullptr, "*.*", 0, 0};
    // Removes the kind of the previous dialog, which is still in the static record, and keeps
    // FDS_CENTER only if it is still set.
    record.fl = (record.fl & FDS_CENTER) | (saves ? FDS_SAVEAS_DIALOG : FDS_OPEN_DIALOG);
    record.pszTitle = saves ? "Save as" : "Open";
    record.pszOKButton = saves ? "~Save" : "~Open";
    if (!WinFileDlg(HWND_DESKTOP, frame, &record)) return;
    // Only the first dialog is centered. The flag never returns, because the next call keeps it
    // only if it is set.
    record.fl &= ~uint32_t(FDS_CENTER);
    Say(record.lReturn == DID_OK ? "File: %s" : "No file: %s", record.szFullFile);
}

// Command passes its number less 211: 0 to 3 choose a box from the table, 4 is a box with three
// buttons of its own, and 5 is one that is not modal.
void ShowMessage(uint32_t kind) {
    constexpr struct {
        const char* text;
        uint32_t style;
    } kBoxes[] = {{"The document has 12 pages.", MB_OK | MB_INFORMATION},
                  {"This document has been changed.\nDo you want to save it before it is closed?",
                   MB_YESNOCANCEL | MB_QUERY},
                  {"The printer does not answer. The job waits in the queue until it does; "
                   "you can go on working meanwhile, or look at the queue now.",
                   MB_RETRYCANCEL | MB_WARNING},
                  {"The file could not be opened.", MB_CANCEL | MB_ERROR}};
    if (kind < 4) {
        Say("Answer: %u",
            WinMessageBox(HWND_DESKTOP, frame, kBoxes[kind].text, "Demonstration", 1, kBoxes[kind].style));
        return;
    }
    MB2INFO own = {
        0, 3, MB_QUERY, 0, {{"~Open it", 6, 0}, {"~Leave it", 7, BS_DEFAULT}, {"Do not ask ~again", 5, 0}}};
    if (kind == 5) own = {0, 2, MB_WARNING | MB_NONMODAL, 0, {{"OK", 1, BS_DEFAULT}, {"Cancel", 2, 0}}};
    Say("Answer: %u", WinMessageBox2(HWND_DESKTOP, frame, "Open the program that belongs to this file?",
                                     "Demonstration", 300, &own));
}

void Command(uint32_t id) {
    HWND menu = WinWindowFromID(frame, FID_MENU);
    // Commands that return from their branch don't reach the last line. Their dialogs and boxes
    // write to the list themselves.
    if (id == 101 || id == 102) return AskForFile(id == 102);
    if (id == 201) return void(WinDlgBox(HWND_DESKTOP, frame, ControlsProc, texts, 100, nullptr));
    if (id == 202) return void(WinDlgBox(HWND_DESKTOP, frame, PageProc, texts, 101, nullptr));
    if (id == 203) {
        // Opens the color dialog in the same way as programs that load the library PMCTLS only when they need
        // it. They find the function by its number.
        static COLORDLG record = {sizeof(COLORDLG), 0, 0x2F6FBA, nullptr};
        platform::Module* module = platform::LoadModule("PMCTLS");
        void* entry = module ? platform::ModuleEntry(module, 294) : nullptr;
        if (!entry) return Say("PMCTLS has no color dialog");
        // decltype only takes the type of the function from its declaration. The call goes through
        // the entry that was found at run time.
        if (reinterpret_cast<decltype(&WinColorDlg)>(entry)(HWND_DESKTOP, frame, &record))
            Say("Color: %06X", record.color);
        return;
    }
    if (id >= 211 && id <= 216) return ShowMessage(id - 211);
    if (id == 301 || id == 302) {
        MRESULT now = WinSendMsg(menu, MM_QUERYITEMATTR, Words(int32_t(id), 1), MIA_CHECKED);
        // The first MIA_CHECKED says which attribute changes, and the second value is its new
        // state. So the check mark is inverted, and other attributes stay as they are.
        WinSendMsg(menu, MM_SETITEMATTR, Words(int32_t(id), 1), Words(MIA_CHECKED, now ? 0 : MIA_CHECKED));
    }
    Say("Command %u", id);
}

MRESULT ClientProc(HWND window, uint32_t message, MPARAM mp1, MPARAM mp2) {
    switch (message) {
    case WM_CREATE:
        // The list has no size yet. It gets one from WM_SIZE, which makes it fill the client
        // window.
        list = WinCreateWindow(window, WC_LISTBOX, "", WS_VISIBLE, 0, 0, 0, 0, window, HWND_TOP, 1);
        return 0;
    case WM_SIZE:
        WinSetWindowPos(list, 0, 0, 0, int16_t(LowWord(mp2)), int16_t(HighWord(mp2)), SWP_SIZE);
        return 0;
    case WM_SETFOCUS:
        // mp2 is not 0 when the window receives the focus. The list takes it over, so that the
        // keys work there.
        if (mp2) WinSetFocus(list);
        return 0;
    case WM_COMMAND: Command(LowWord(mp1)); return 0;
    case WM_MENUSELECT: Say("Menu item %d %s", LowWord(mp1), HighWord(mp1) ? "chosen" : "selected"); return 0;
    case DM_DRAGOVER: return Words(DOR_DROP, DO_COPY);
    case DM_DROP: {
        auto* info = AddressOf<DRAGINFO>(mp1);
        for (uint32_t i = 0; i < DrgQueryDragitemCount(info); i++) {
            char folder[260], name[260];
            DrgQueryStrName(DrgQueryDragitemPtr(info, i)->hstrContainerName, sizeof folder, folder);
            DrgQueryStrName(DrgQueryDragitemPtr(info, i)->hstrSourceName, sizeof name, name);
            Say("Dropped: %s%s", folder, name);
        }
        // The receiver of a drop frees it. The strings must go first, because their handles are
        // stored in the structure that the next call frees.
        DrgDeleteDraginfoStrHandles(info);
        DrgFreeDraginfo(info);
        return 0;
    }
    }
    return WinDefWindowProc(window, message, mp1, mp2);
}

} // namespace

void ShowControls(bool floating) {
    texts = platform::LoadModule("windemo_resources");
    // Without the resources there is neither a menu nor a dialog, so it stops before any window
    // exists.
    if (!texts) return void(std::fprintf(stderr, "windemo: its resources are missing\n"));
    WinRegisterClass("Client", ClientProc, CS_SIZEREDRAW, 1);
    uint32_t flags = FCF_TITLEBAR | FCF_SYSMENU | FCF_MENU | FCF_SIZEBORDER | FCF_MINBUTTON | FCF_MAXBUTTON |
                     FCF_SHELLPOSITION | FCF_ACCELTABLE;
    HWND client;
    frame = WinCreateStdWindow(HWND_DESKTOP, WS_VISIBLE, &flags, "Client", "Controls", 0, texts, 1, &client);
    MENUITEM item;
    // Asks for the entry 4 of the menu bar to learn the handle of its submenu, which receives the
    // lines below.
    WinSendMsg(WinWindowFromID(frame, FID_MENU), MM_QUERYITEM, 4, MPARAM(&item));
    for (int i = 1; i <= 50; i++) {
        // The lines get the numbers 401 to 450. Command has no branch for them, so choosing the
        // first one only lists "Command 401".
        MENUITEM line = {MIT_END, MIS_TEXT, 0, uint16_t(400 + i), 0, 0};
        WinSendMsg(item.hwndSubMenu, MM_INSERTITEM, MPARAM(&line),
                   MPARAM(("Line " + std::to_string(i)).c_str()));
    }
    if (!floating) platform::SetMainWindow(frame);
    Say("Everything that happens is listed here. Ctrl+D opens the dialog with every control.");
    // Runs until WinGetMsg returns false, which happens when the program is told to quit.
    for (QMSG message; WinGetMsg(&message);) WinDispatchMsg(&message);
}

int ShowDialogOf(const char* hostPath) {
    std::ifstream file(hostPath);
    std::stringstream text;
    text << file.rdbuf();
    // A file that can't be opened gives no dialog, and neither does a text that WinCreateDlg
    // rejects. Both cases end with the same message and the result 1.
    HWND dialog = file ? WinCreateDlg(HWND_DESKTOP, 0, nullptr, text.str().c_str(), nullptr) : 0;
    if (!dialog) return std::fprintf(stderr, "windemo: %s holds no dialog\n", hostPath), 1;
    // Prints the number with which the dialog ended, so a script can read it from stdout.
    std::printf("%u\n", WinProcessDlg(dialog));
    return 0;
}
