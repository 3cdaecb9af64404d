// Settings notebooks. A standard page is a table of controls with the keywords that they stand for;
// when the notebook closes, what was changed goes to the object as a setup string.
#include "platform/desktop/pmwp/classes/programs.h"
#include "platform/desktop/pmwp/classes/workplace.h"
#include "platform/desktop/pmwp/views/views.h"
#include "platform/windows/controls/dialogs/dialog.h"
#include "platform/windows/controls/dialogs/notebook.h"
#include "platform/windows/controls/fields/entry_field.h"
#include "platform/windows/message.h"
#include "platform/windows/queue.h"

#include <algorithm>

namespace platform::desktop {

namespace {

constexpr uint32_t kNotebook = 10, kMessageCollect = WM_USER + 0x5E7; // mp1: the setup string to add to

enum class Input { Text, List, Check, Shown };

struct Binding {
    uint32_t control;
    Input input;
    const char* keyword;
    std::string (*value)(WPObject*);
};

template <uint32_t style> std::string HasStyle(WPObject* object) {
    return object->wpQueryStyle() & style ? "YES" : "NO";
}
PROGDETAILS Details(WPObject* object) { return dynamic_cast<Startable&>(*object).wpQueryProgDetails(); }
WPFileSystem* File(WPObject* object) { return static_cast<WPFileSystem*>(object); }

// The controls of all pages; each page has some of them.
constexpr Binding kBindings[] = {
    {20, Input::Text, "TITLE", [](WPObject* o) { return OneLine(o->wpQueryTitle()); }},
    {21, Input::Check, "TEMPLATE", HasStyle<OBJSTYLE_TEMPLATE>},
    {22, Input::Check, "LOCKEDINPLACE", HasStyle<OBJSTYLE_LOCKEDINPLACE>},
    {30, Input::Shown, "", [](WPObject* o) { return FilePath(File(o)->wpQueryRealName()); }},
    {31, Input::Text, "TYPE", [](WPObject* o) { return File(o)->wpQueryType(); }},
    {40, Input::Text, "EXENAME", [](WPObject* o) { return Details(o).executable; }},
    {41, Input::Text, "PARAMETERS", [](WPObject* o) { return Details(o).parameters; }},
    {42, Input::Text, "STARTUPDIR", [](WPObject* o) { return Details(o).startupDirectory; }},
    {50, Input::List, "ASSOCFILTER",
     [](WPObject* o) { return AssociationsOf(kFilterAssociations, o->wpQueryHandle()); }},
    {51, Input::List, "ASSOCTYPE",
     [](WPObject* o) { return AssociationsOf(kTypeAssociations, o->wpQueryHandle()); }},
};

WPObject* ObjectOf(HWND dialog) { return static_cast<WPObject*>(WinQueryWindowPtr(dialog, QWL_USER)); }

void FillPage(HWND page, WPObject* object) {
    WinSetWindowPtr(page, QWL_USER, object);
    for (const Binding& binding : kBindings) {
        if (!WinWindowFromID(page, binding.control)) continue;
        if (binding.input == Input::Check)
            WinCheckButton(page, binding.control, binding.value(object) == "YES");
        else
            WinSetDlgItemText(page, binding.control, binding.value(object).c_str());
    }
    if (object->wpQueryStyle() & OBJSTYLE_NORENAME) WinEnableControl(page, kBindings[0].control, false);
}

void CollectChanges(HWND page, std::string* setup) {
    for (const Binding& binding : kBindings) {
        if (!WinWindowFromID(page, binding.control) || binding.input == Input::Shown) continue;
        char text[256] = "";
        WinQueryDlgItemText(page, binding.control, sizeof text, text);
        const std::string value = binding.input != Input::Check                     ? text
                                  : WinQueryButtonCheckstate(page, binding.control) ? "YES"
                                                                                    : "NO";
        if (value == binding.value(ObjectOf(page))) continue;
        std::string key = SetupString::Key(binding.keyword, value);
        for (size_t at; binding.input == Input::List && (at = key.find("^,")) != key.npos;) key.erase(at, 1);
        *setup += key;
    }
}

MRESULT PageProcedure(HWND page, uint32_t message, MPARAM mp1, MPARAM mp2) {
    switch (message) {
    case WM_INITDLG: return FillPage(page, AddressOf<WPObject>(mp2)), false;
    case kMessageCollect: return CollectChanges(page, AddressOf<std::string>(mp1)), 0;
    case WM_COMMAND:
        return WinSendMsg(WinQueryWindow(WinQueryWindow(page, QW_PARENT), QW_PARENT), message, mp1, mp2);
    default: return WinDefDlgProc(page, message, mp1, mp2);
    }
}

bool ApplyPages(HWND dialog) {
    const HWND notebook = WinWindowFromID(dialog, kNotebook);
    std::string setup;
    for (int i = 0; const MRESULT id = WinSendMsg(notebook, BKM_QUERYPAGEID, i, 0); i++) {
        const HWND page = HWND(WinSendMsg(notebook, BKM_QUERYPAGEWINDOW, id, 0));
        WinSendMsg(page, kMessageCollect, WordOf(&setup), 0);
    }
    if (ApplySetup(ObjectOf(dialog), SetupString(setup)) && TheWorkplace().Commit()) return true;
    Complain(dialog, kTextCannotChange, ObjectOf(dialog));
    return false;
}

MRESULT SettingsProcedure(HWND dialog, uint32_t message, MPARAM mp1, MPARAM mp2) {
    switch (message) {
    case WM_COMMAND:
        if (LowWord(mp1) == DID_OK && !ApplyPages(dialog)) return 0;
        [[fallthrough]];
    case WM_CLOSE: return WinDestroyWindow(dialog), 0;
    case WM_DESTROY: ObjectOf(dialog)->wpDeleteFromObjUseList({OPEN_SETTINGS, dialog}); break;
    }
    return WinDefDlgProc(dialog, message, mp1, mp2);
}

bool AddPage(WPObject* object, HWND notebook, Dialog page, TextId tab) {
    return object->wpInsertSettingsPage(notebook,
                                        {ShellModule(), page, PageProcedure, object, Text(tab), true});
}

} // namespace

HWND OpenSettings(WPObject* object) {
    const HWND dialog =
        WinLoadDlg(HWND_DESKTOP, 0, SettingsProcedure, ShellModule(), kDialogSettings, nullptr);
    if (!dialog) return 0;
    WinSetWindowPtr(dialog, QWL_USER, object);
    object->wpAddToObjUseList({OPEN_SETTINGS, dialog});
    object->wpRegisterView(dialog, Text(kTextSettingsOf, OneLine(object->wpQueryTitle())));
    const HWND notebook = WinWindowFromID(dialog, kNotebook);
    object->wpAddSettingsPages(notebook);
    const MRESULT first = WinSendMsg(notebook, BKM_QUERYPAGEID, 0, 0);
    WinSendMsg(notebook, BKM_TURNTOPAGE, first, 0);
    WinSetWindowPos(dialog, HWND_TOP, 0, 0, 0, 0, SWP_ZORDER | SWP_SHOW | SWP_ACTIVATE);
    const HWND page = HWND(WinSendMsg(notebook, BKM_QUERYPAGEWINDOW, first, 0));
    if (const HWND title = WinWindowFromID(page, kBindings[0].control)) {
        WinSetFocus(title);
        WinSendMsg(title, EM_SETSEL, Words(0, WinQueryWindowTextLength(title)), 0);
    }
    return dialog;
}

} // namespace platform::desktop

using namespace platform::desktop;

bool WPObject::wpInsertSettingsPage(HWND notebook, const PAGEINFO& page) {
    const HWND window = WinLoadDlg(notebook, notebook, page.procedure, page.module, page.dialog, page.data);
    if (!window) return false;
    const MRESULT id =
        WinSendMsg(notebook, BKM_INSERTPAGE, page.last ? BKA_LAST : BKA_FIRST, WordOf(page.tab.c_str()));
    WinSendMsg(notebook, BKM_SETPAGEWINDOW, id, window);
    return true;
}

bool WPObject::wpAddSettingsPages(HWND notebook) {
    return AddPage(this, notebook, kPageGeneral, kTextTabGeneral);
}

bool WPFileSystem::wpAddSettingsPages(HWND notebook) {
    return WPObject::wpAddSettingsPages(notebook) && AddPage(this, notebook, kPageFile, kTextTabFile);
}

bool WPProgram::wpAddSettingsPages(HWND notebook) {
    return WPAbstract::wpAddSettingsPages(notebook) &&
           AddPage(this, notebook, kPageProgram, kTextTabProgram) &&
           AddPage(this, notebook, kPageAssociations, kTextTabAssociations);
}
