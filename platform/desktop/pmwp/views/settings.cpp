// Settings notebooks. A standard page is a table of controls with the keywords that they stand for;
// when the notebook closes, what was changed goes to the object as a setup string.
#include "platform/desktop/pmwp/classes/addresses.h"
#include "platform/desktop/pmwp/classes/fields.h"
#include "platform/desktop/pmwp/classes/launch_pad.h"
#include "platform/desktop/pmwp/classes/looks.h"
#include "platform/desktop/pmwp/classes/printers.h"
#include "platform/desktop/pmwp/classes/workplace.h"
#include "platform/desktop/pmwp/views/views.h"
#include "platform/windows/controls/dialogs/dialog.h"
#include "platform/windows/controls/dialogs/notebook.h"
#include "platform/windows/controls/fields/entry_field.h"
#include "platform/windows/controls/lists/list_box.h"
#include "platform/windows/drawing/text.h"
#include "platform/windows/paint.h"
#include "platform/windows/queue.h"

#include <algorithm>

namespace platform::desktop {

namespace {

constexpr uint32_t kNotebook = 10, kMessageCollect = WM_USER + 0x5E7; // mp1: the setup string to add to

enum class Input { Text, List, Check, Choice, Shown };

struct Binding {
    uint32_t control;
    Input input;
    const char* keyword;
    std::string (*value)(WPObject*); // of a check box or a choice: the number of its word
    const char* words = "NO|YES";
    TextId labels = {};
};
constexpr char kBackgroundKey[] = "BACKGROUND";
constexpr uint32_t kPicture = 70, kFit = 71, kColor = 72; // which make one keyword together

std::vector<std::string> Pieces(const std::string& text) {
    std::vector<std::string> pieces(1);
    for (char c : text) c == '|' ? void(pieces.emplace_back()) : pieces.back().push_back(c);
    return pieces;
}

template <uint32_t style> std::string HasStyle(WPObject* object) {
    return object->wpQueryStyle() & style ? "1" : "0";
}
template <auto query> std::string OfPad(WPObject* object) {
    return std::to_string((static_cast<WPLaunchPad*>(object)->*query)());
}
template <auto member> std::string OfLooks(WPObject* object) {
    return std::to_string(int(LooksOf(object->Record(), OPEN_CONTENTS).*member));
}
std::string ViewOf(WPObject* object) {
    const uint32_t view = object->wpQueryDefaultView();
    return view == OPEN_TREE ? "1" : view == OPEN_DETAILS ? "2" : "0";
}
std::string SortingOf(WPObject* object) {
    const int32_t column = LooksOf(object->Record(), OPEN_CONTENTS).sortBy;
    return std::to_string(column == kSortByType ? 1 : std::clamp(column, 1, 4) - 1);
}
std::string ColorOf(WPObject* object) {
    const std::optional<int32_t> color = LooksOf(object->Record(), OPEN_CONTENTS).ground;
    return color ? std::to_string(*color >> 16) + ' ' + std::to_string(*color >> 8 & 0xFF) + ' ' +
                       std::to_string(*color & 0xFF)
                 : "";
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
    {60, Input::Choice, "DEFAULTVIEW", ViewOf, "ICON|TREE|DETAILS", kTextViewChoices},
    {61, Input::Choice, "ICONVIEW", OfLooks<&Looks::flow>, "NONGRID|FLOWED|NONFLOWED", kTextFlowChoices},
    {62, Input::Choice, "DEFAULTSORT", SortingOf, "1|2|3|4", kTextSortChoices},
    {63, Input::Text, "ICONFONT", [](WPObject* o) { return LooksOf(o->Record(), OPEN_CONTENTS).font; }},
    {64, Input::Check, "ICONVIEW", OfLooks<&Looks::smallIcons>, "NORMAL|MINI"},
    {65, Input::Check, "SHOWALLINTREEVIEW", OfLooks<&Looks::treeShowsAll>},
    {kPicture, Input::Text, kBackgroundKey,
     [](WPObject* o) { return LooksOf(o->Record(), OPEN_CONTENTS).picture; }},
    {kFit, Input::Choice, kBackgroundKey, OfLooks<&Looks::fit>, "N|T|S", kTextFitChoices},
    {kColor, Input::Text, kBackgroundKey, ColorOf},
    {80, Input::Text, "URL", [](WPObject* o) { return GetText(o->Record(), kUrlAddress); }},
    {81, Input::Text, "BROWSER", [](WPObject* o) { return GetText(o->Record(), kUrlBrowser); }},
    {85, Input::Shown, "", [](WPObject* o) { return GetText(o->Record(), kQueueName); }},
    {86, Input::Check, "JOBDIALOGBEFOREPRINT",
     [](WPObject* o) { return std::to_string(GetNumber(o->Record(), kAsksBeforePrinting) != 0); }},
    {90, Input::Check, "LPVERTICAL", OfPad<&WPLaunchPad::wpQueryDisplayVertical>},
    {91, Input::Check, "LPTEXT", OfPad<&WPLaunchPad::wpQueryDisplayText>},
    {92, Input::Check, "LPSMALLICONS", OfPad<&WPLaunchPad::wpQueryDisplaySmallIcons>},
    {93, Input::Check, "LPFLOAT", OfPad<&WPLaunchPad::wpQueryFloatOnTop>},
    {94, Input::Check, "LPHIDECTLS", OfPad<&WPLaunchPad::wpQueryHideLaunchPadFrameCtls>},
    {95, Input::Choice, "LPACTIONSTYLE", OfPad<&WPLaunchPad::wpQueryActionButtonStyle>,
     "TEXT|OFF|MINI|NORMAL", kTextActionChoices},
    {96, Input::Check, "LPDRAWERTEXT", OfPad<&WPLaunchPad::wpQueryDisplayTextInDrawers>},
    {97, Input::Check, "LPCLOSEDRAWER", OfPad<&WPLaunchPad::wpQueryCloseDrawer>},
};

WPObject* ObjectOf(HWND dialog) { return static_cast<WPObject*>(WinQueryWindowPtr(dialog, QWL_USER)); }

void FillControl(HWND page, const Binding& binding, const std::string& value) {
    if (binding.input == Input::Check) return void(WinCheckButton(page, binding.control, value == "1"));
    if (binding.input != Input::Choice) return void(WinSetDlgItemText(page, binding.control, value.c_str()));
    for (const std::string& label : Pieces(Text(binding.labels)))
        WinSendDlgItemMsg(page, binding.control, LM_INSERTITEM, LIT_END, WordOf(label.c_str()));
    WinSendDlgItemMsg(page, binding.control, LM_SELECTITEM, atoi(value.c_str()), true);
}

void FillPage(HWND page, WPObject* object) {
    WinSetWindowPtr(page, QWL_USER, object);
    for (const Binding& binding : kBindings)
        if (WinWindowFromID(page, binding.control)) FillControl(page, binding, binding.value(object));
    if (object->wpQueryStyle() & OBJSTYLE_NORENAME) WinEnableControl(page, kBindings[0].control, false);
}

std::string ValueIn(HWND page, const Binding& binding) {
    if (binding.input == Input::Check) return std::to_string(WinQueryButtonCheckstate(page, binding.control));
    if (binding.input == Input::Choice)
        return std::to_string(
            std::max<MRESULT>(0, WinSendDlgItemMsg(page, binding.control, LM_QUERYSELECTION, LIT_FIRST, 0)));
    char text[256] = "";
    WinQueryDlgItemText(page, binding.control, sizeof text, text);
    return text;
}

// The value of a control, as it is written in a setup string.
std::string WrittenValue(HWND page, uint32_t control) {
    const Binding& binding = *std::ranges::find(kBindings, control, &Binding::control);
    const std::string value = ValueIn(page, binding);
    if (binding.input == Input::Check || binding.input == Input::Choice)
        return Pieces(binding.words).at(stoi(value));
    std::string written = SetupString::Key("", value);
    for (size_t at; binding.input == Input::List && (at = written.find("^,")) != written.npos;)
        written.erase(at, 1);
    return written.substr(1, written.size() - 2);
}

std::string WrittenBackground(HWND page) {
    const std::string picture = WrittenValue(page, kPicture);
    return (picture.empty() ? "(none)" : picture) + ',' + WrittenValue(page, kFit) +
           (picture.empty() ? ",1,C," : ",1,I,") + WrittenValue(page, kColor);
}

void CollectChanges(HWND page, std::string* setup) {
    for (const Binding& binding : kBindings) {
        if (!WinWindowFromID(page, binding.control) || binding.input == Input::Shown) continue;
        if (ValueIn(page, binding) == binding.value(ObjectOf(page))) continue;
        const bool isBackground = binding.keyword == std::string_view(kBackgroundKey);
        *setup += std::string(binding.keyword) + '=' +
                  (isBackground ? WrittenBackground(page) : WrittenValue(page, binding.control)) + ';';
    }
}

// The notebook grows until it has room for all its pages, and for pages of that size.
void MakeRoom(HWND dialog, HWND notebook, POINTL units) {
    const HPS ps = WinGetPS(dialog);
    FONTMETRICS font;
    GpiQueryFontMetrics(ps, &font);
    WinReleasePS(ps);
    POINTL wanted = {units.x * font.lAveCharWidth / 4, units.y * font.lMaxBaselineExt / 8};
    POINTL room = {INT32_MAX, INT32_MAX};
    // A page has been given the room that there is, unless it needs more.
    for (int i = 0; const MRESULT id = WinSendMsg(notebook, BKM_QUERYPAGEID, i, 0); i++) {
        RECTL page = {};
        WinQueryWindowRect(HWND(WinSendMsg(notebook, BKM_QUERYPAGEWINDOW, id, 0)), &page);
        wanted = {std::max(wanted.x, page.xRight), std::max(wanted.y, page.yTop)};
        room = {std::min(room.x, page.xRight), std::min(room.y, page.yTop)};
    }
    SWP place;
    if (!WinQueryWindowPos(dialog, &place)) return;
    const POINTL more = {std::max(0, wanted.x - room.x), std::max(0, wanted.y - room.y)};
    WinSetWindowPos(dialog, 0, place.x - more.x / 2, place.y - more.y / 2, place.cx + more.x,
                    place.cy + more.y, SWP_MOVE | SWP_SIZE);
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
    WPObject* object = ObjectOf(dialog); // a change can close the object's views, this one among them
    if (ApplySetup(object, SetupString(setup)) && TheWorkplace().Commit()) return true;
    Complain(WinIsWindow(dialog) ? dialog : HWND_DESKTOP, kTextCannotChange, object);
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
    MakeRoom(dialog, notebook, object->somGetClass()->wpclsQuerySettingsPageSize());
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

bool WPFolder::wpAddSettingsPages(HWND notebook) {
    return WPFileSystem::wpAddSettingsPages(notebook) && AddPage(this, notebook, kPageView, kTextTabView) &&
           AddPage(this, notebook, kPageBackground, kTextTabBackground);
}

bool WPUrl::wpAddSettingsPages(HWND notebook) {
    return WPDataFile::wpAddSettingsPages(notebook) && AddPage(this, notebook, kPageAddress, kTextTabAddress);
}

bool WPPrinter::wpAddSettingsPages(HWND notebook) {
    return WPAbstract::wpAddSettingsPages(notebook) && AddPage(this, notebook, kPagePrinter, kTextTabPrinter);
}

int WPLaunchPad::wpAddLaunchPadPage1(HWND notebook) { return AddPage(this, notebook, kPagePad, kTextTabPad); }
int WPLaunchPad::wpAddLaunchPadPage2(HWND notebook) {
    return AddPage(this, notebook, kPageDrawers, kTextTabDrawers);
}

bool WPLaunchPad::wpAddSettingsPages(HWND notebook) {
    return WPAbstract::wpAddSettingsPages(notebook) && wpAddLaunchPadPage1(notebook) &&
           wpAddLaunchPadPage2(notebook);
}
