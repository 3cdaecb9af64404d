// The settings notebooks of objects. A table connects the controls of the standard pages with keywords. OK
// gives the changed settings to the object, as a setup string.
#include "platform/control/files/drives.h"
#include "platform/control/files/shown_names.h"
#include "platform/control/text/quoted.h"
#include "platform/desktop/pmwp/classes/addresses.h"
#include "platform/desktop/pmwp/classes/fields.h"
#include "platform/desktop/pmwp/classes/launch_pad.h"
#include "platform/desktop/pmwp/classes/looks.h"
#include "platform/desktop/pmwp/classes/printers.h"
#include "platform/desktop/pmwp/views/user_task.h"
#include "platform/desktop/pmwp/views/views.h"
#include "platform/desktop/pmwp/workplace/targets.h"
#include "platform/desktop/pmwp/workplace/workplace.h"
#include "platform/windows/controls/dialogs/dialog_window.h"
#include "platform/windows/controls/dialogs/notebook.h"
#include "platform/windows/drawing/text.h"
#include "platform/windows/paint.h"
#include "platform/windows/queue.h"

#include <algorithm>

namespace platform::desktop {

namespace {

// Builds settings notebooks out of pages that are filled and read through one table of controls.
// Opening a notebook lets the object add its pages, and each class calls its parent first, so the
// general page leads. Every SettingsPage remembers what its controls showed at the start. OK sends
// one string through the pages, which append what has changed, and then applies it to the object
// in one step. Until then these pages leave the object alone, so Cancel needs no undo for them.
constexpr uint32_t kMessageCollect = WM_USER + 0x5E7; // mp1: the setup string to add to

// The kind decides how Fill and ValueOf treat a control and how Written encodes it. Check and
// Choice hold an index as text, List keeps its commas as separators, and Shown rows have no
// keyword.
enum class Input { Text, Name, Path, List, Check, Choice, Shown }; // a path may be one of the host

// One row of the table. The control number is the key, while a keyword may occur in several rows,
// such as ICONVIEW for the layout and for small icons.
struct Binding {
    uint32_t control;
    Input input;
    const char* keyword;
    // Returns the value that the control shows. For a check box or a choice, it is the index of a word in
    // `words`.
    std::string (*value)(WPObject*);
    // The order matters, because the value is an index. With the default, an unchecked box writes
    // NO and a checked one YES.
    const char* words = "NO|YES";
    // Used only for choices. The text holds the entries of the list, separated by '|' and in the
    // same order as `words`.
    TextId labels = {};
};
constexpr char kBackgroundKey[] = "BACKGROUND";
// These controls have names because CollectChanges treats them as a pair.
constexpr uint32_t kLayout = 61, kFont = 63;
constexpr uint32_t kPicture = 70, kFit = 71, kColor = 72; // together they set BACKGROUND

// There is one more piece than there are separators, so an empty text gives one empty piece and
// "A||B" gives three.
std::vector<std::string> Pieces(const std::string& text) {
    std::vector<std::string> pieces(1);
    for (char c : text) c == '|' ? void(pieces.emplace_back()) : pieces.back().push_back(c);
    return pieces;
}

template <uint32_t style> std::string HasStyle(WPObject* object) {
    return object->wpQueryStyle() & style ? "1" : "0";
}
// The cast is not checked. Such a row may only be used for controls on pages that a WPLaunchPad
// adds.
template <auto query> std::string OfPad(WPObject* object) {
    return std::to_string((static_cast<WPLaunchPad*>(object)->*query)());
}
// The member is turned into its number, so the words in the table must follow the order of its
// values.
template <auto member> std::string OfLooks(WPObject* object) {
    return std::to_string(int(LooksOf(object->Record(), OPEN_CONTENTS).*member));
}
// Any view other than tree or details counts as the icon view, index 0.
std::string ViewOf(WPObject* object) {
    const uint32_t view = object->wpQueryDefaultView();
    return view == OPEN_TREE ? "1" : view == OPEN_DETAILS ? "2" : "0";
}
// Turns a column into an index of "1|2|3|4". Sorting by type gives index 1, column 3 gives 2, and
// columns outside 1 to 4 are moved to the nearer end, so 9 gives 3.
std::string SortingOf(WPObject* object) {
    const int32_t column = LooksOf(object->Record(), OPEN_CONTENTS).sortBy;
    return std::to_string(column == kSortByType ? 1 : std::clamp(column, 1, 4) - 1);
}
// Splits the number into three parts of 8 bits, so 0x0080FF becomes "0 128 255". Without a color
// the text is empty.
std::string ColorOf(WPObject* object) {
    const std::optional<int32_t> color = LooksOf(object->Record(), OPEN_CONTENTS).ground;
    return color ? std::to_string(*color >> 16) + ' ' + std::to_string(*color >> 8 & 0xFF) + ' ' +
                       std::to_string(*color & 0xFF)
                 : "";
}
// Throws std::bad_cast if the object is not Startable, so its rows belong only on pages of objects
// that can be started.
PROGDETAILS Details(WPObject* object) { return dynamic_cast<Startable&>(*object).wpQueryProgDetails(); }
WPFileSystem* File(WPObject* object) { return static_cast<WPFileSystem*>(object); }

// The order of the rows is part of the logic. The title must stay first, because SettingsPage and
// SettingsDialog use entry 0 for it. The layout must come before the font, because CollectChanges
// learns of a new layout on its way down. The settings also enter the setup string in this order.
constexpr Binding kBindings[] = {
    {20, Input::Name, "TITLE", [](WPObject* o) { return OneLine(o->wpQueryTitle()); }},
    {21, Input::Check, "TEMPLATE", HasStyle<OBJSTYLE_TEMPLATE>},
    {22, Input::Check, "LOCKEDINPLACE", HasStyle<OBJSTYLE_LOCKEDINPLACE>},
    {30, Input::Shown, "", [](WPObject* o) { return FilePath(File(o)->wpQueryRealName()); }},
    {31, Input::Text, "TYPE", [](WPObject* o) { return File(o)->wpQueryType(); }},
    {40, Input::Path, "EXENAME", [](WPObject* o) { return Details(o).executable; }},
    {41, Input::Text, "PARAMETERS", [](WPObject* o) { return Details(o).parameters; }},
    {42, Input::Path, "STARTUPDIR", [](WPObject* o) { return Details(o).startupDirectory; }},
    {50, Input::List, "ASSOCFILTER",
     [](WPObject* o) { return AssociationsOf(kFilterAssociations, o->wpQueryHandle()); }},
    {51, Input::List, "ASSOCTYPE",
     [](WPObject* o) { return AssociationsOf(kTypeAssociations, o->wpQueryHandle()); }},
    {60, Input::Choice, "DEFAULTVIEW", ViewOf, "ICON|TREE|DETAILS", kTextViewChoices},
    {kLayout, Input::Choice, "ICONVIEW", OfLooks<&Looks::flow>, "NONGRID|FLOWED|NONFLOWED", kTextFlowChoices},
    {62, Input::Choice, "DEFAULTSORT", SortingOf, "1|2|3|4", kTextSortChoices},
    {kFont, Input::Text, "ICONFONT", [](WPObject* o) { return LooksOf(o->Record(), OPEN_CONTENTS).font; }},
    {64, Input::Check, "ICONVIEW", OfLooks<&Looks::smallIcons>, "NORMAL|MINI"},
    {65, Input::Check, "SHOWALLINTREEVIEW", OfLooks<&Looks::treeShowsAll>},
    {kPicture, Input::Path, kBackgroundKey,
     [](WPObject* o) { return LooksOf(o->Record(), OPEN_CONTENTS).picture; }},
    {kFit, Input::Choice, kBackgroundKey, OfLooks<&Looks::fit>, "N|T|S", kTextFitChoices},
    {kColor, Input::Text, kBackgroundKey, ColorOf},
    {80, Input::Text, "URL", [](WPObject* o) { return GetText(o->Record(), kUrlAddress); }},
    {81, Input::Path, "BROWSER", [](WPObject* o) { return GetText(o->Record(), kUrlBrowser); }},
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

// One class serves all the standard pages. A page takes care of just those rows whose control
// exists in its own dialog layout.
class SettingsPage : public DialogWindow {
public:
    explicit SettingsPage(WPObject* object) : object_(object) {}

private:
    void Init() override {
        // AddPage gives up its shared pointer when it returns, so the page has to be kept alive
        // together with its window.
        LiveWithWindow();
        for (size_t i = 0; i < std::size(kBindings); i++) {
            // This check comes before the value is asked for. It also keeps the unchecked casts in
            // the table away from objects of another class.
            if (!Item(kBindings[i].control).Window()) continue;
            Fill(kBindings[i], kBindings[i].value(object_));
            // The text is read back from the control instead of being copied from the object. If a
            // control shows a value in another form, the setting does not count as changed for
            // that reason alone.
            shown_[i] = ValueOf(kBindings[i]);
        }
        // An object that must not be renamed still shows its title, but the field cannot be
        // edited.
        if (object_->wpQueryStyle() & OBJSTYLE_NORENAME) Item(kBindings[0].control).Enable(false);
    }

    // Inverse of ValueOf. Names and paths go through SetNames, and everything that is neither a
    // check box nor a choice is set as plain text.
    void Fill(const Binding& binding, const std::string& value) {
        const DialogItem item = Item(binding.control);
        if (binding.input == Input::Check) return item.Check(value == "1");
        if (binding.input == Input::Name || binding.input == Input::Path) return item.SetNames(value);
        if (binding.input != Input::Choice) return item.SetText(value);
        // The entries must be in the list before one of them can be selected by its index.
        for (const std::string& label : Pieces(Text(binding.labels))) item.Append(label);
        item.Select(atoi(value.c_str()));
    }

    // Gives "0" or "1" for a check box and the index for a choice. A choice without a selection
    // counts as its first entry. CollectChanges compares these texts, so the same state must give
    // the same text each time.
    std::string ValueOf(const Binding& binding) const {
        const DialogItem item = Item(binding.control);
        if (binding.input == Input::Check) return std::to_string(item.Checked());
        if (binding.input == Input::Choice) return std::to_string(item.Selection().value_or(0));
        const std::string text = item.Text();
        return binding.input == Input::Path ? PathTypedAs(text) : text;
    }

    // The value of a control, as it is written in a setup string.
    std::string Written(uint32_t control) const {
        // The result of the search is not tested, so `control` must be a number from the table.
        const Binding& binding = *std::ranges::find(kBindings, control, &Binding::control);
        const std::string value = ValueOf(binding);
        // Turns the index into its word. For the box with "NORMAL|MINI", "1" becomes MINI. An
        // index without a word makes at() throw.
        if (binding.input == Input::Check || binding.input == Input::Choice)
            return Pieces(binding.words).at(stoi(value));
        // The empty keyword leaves one character before the value and one after it. Both are cut
        // off at the end, because CollectChanges writes its own '=' and ';'.
        std::string written = SetupString::Key("", value);
        // A comma in a list separates entries and must not be escaped, so "*.TXT^,*.DOC" becomes
        // "*.TXT,*.DOC". In other texts the escape stays.
        for (size_t at; binding.input == Input::List && (at = written.find("^,")) != written.npos;)
            written.erase(at, 1);
        return written.substr(1, written.size() - 2);
    }

    // Joins three controls into one value, since the keyword sets them together. Without a
    // picture, the first fit and the color 0 128 255 give "(none),N,1,C,0 128 255". With a picture
    // its name comes first and the C becomes an I.
    std::string WrittenBackground() const {
        const std::string picture = Written(kPicture);
        return (picture.empty() ? "(none)" : picture) + ',' + Written(kFit) +
               (picture.empty() ? ",1,C," : ",1,I,") + Written(kColor);
    }

    // Adds the settings that the user has changed to a setup string. The others are left out, because another
    // program may have changed them meanwhile. But each layout has a font of its own. So if the user has
    // chosen another layout, the font is added even if the user has not changed it.
    void CollectChanges(std::string* setup) const {
        // Lives for one call, which covers one page. The layout and the font must therefore be on
        // the same page.
        bool hasNewLayout = false;
        for (size_t i = 0; i < std::size(kBindings); i++) {
            const Binding& binding = kBindings[i];
            if (!Item(binding.control).Window()) continue;
            // Compares with what Init read back, not with the present state of the object.
            const bool isChanged = ValueOf(binding) != shown_[i];
            hasNewLayout |= isChanged && binding.control == kLayout;
            // Suppose the user picks another layout and leaves the font alone. The layout row sets
            // the flag, and the font row, which comes later, is then written as well.
            if (!isChanged && !(hasNewLayout && binding.control == kFont)) continue;
            // Each of the three background controls writes the complete value. If two of them have
            // changed, the same setting appears twice, which gives the same result.
            const bool isBackground = binding.keyword == std::string_view(kBackgroundKey);
            *setup += std::string(binding.keyword) + '=' +
                      (isBackground ? WrittenBackground() : Written(binding.control)) + ';';
        }
    }

    bool Handle(uint32_t message, MPARAM mp1, MPARAM mp2) override {
        if (message != kMessageCollect) return DialogWindow::Handle(message, mp1, mp2);
        // The string belongs to the OK method of the dialog, which waits in WinSendMsg. The
        // pointer must not be kept after this call.
        CollectChanges(AddressOf<std::string>(mp1));
        return true;
    }

    WPObject* const object_;
    // Runs parallel to `kBindings`. Entries for controls that are not on this page stay empty.
    std::string shown_[std::size(kBindings)];
};

// The notebook window itself. It knows its pages only as windows and talks to them by messages, so
// it needs no knowledge of what they contain.
class SettingsDialog : public DialogWindow {
public:
    explicit SettingsDialog(WPObject* object) : object_(object) {}

    HWND Open() {
        // Must be asked before the dialog is loaded, while the earlier window is still the active
        // one. OK and Cancel return to it.
        opener_ = WinQueryActiveWindow();
        if (!Load(0, ShellModule(), kDialogSettings)) return 0;
        // The entry has to match the one that is removed on WM_DESTROY.
        object_->wpAddToObjUseList({OPEN_SETTINGS, Window()});
        object_->wpRegisterView(Window(), Text(kTextSettingsOf, OneLine(object_->wpQueryTitle())));
        // The pages must exist before MakeRoom measures them and before the first one is turned
        // to.
        object_->wpAddSettingsPages(Item(kNotebook).Window());
        const MRESULT first = Item(kNotebook).Send(BKM_QUERYPAGEID);
        Item(kNotebook).Send(BKM_TURNTOPAGE, first);
        MakeRoom(object_->somGetClass()->wpclsQuerySettingsPageSize());
        BringToFront();
        const HWND page = HWND(Item(kNotebook).Send(BKM_QUERYPAGEWINDOW, first));
        // The first page is the general one, as WPObject adds it before derived classes add
        // theirs. So the title gets the focus.
        DialogItem(page, kBindings[0].control).Focus();
        return Window();
    }

private:
    static constexpr uint32_t kNotebook = 10;

    void Init() override { LiveWithWindow(); }

    std::vector<HWND> Pages() const {
        std::vector<HWND> pages;
        // Asks for the pages by position until the notebook answers 0, which marks the end.
        for (int i = 0; const MRESULT id = Item(kNotebook).Send(BKM_QUERYPAGEID, i); i++)
            pages.push_back(HWND(Item(kNotebook).Send(BKM_QUERYPAGEWINDOW, id)));
        return pages;
    }

    // Enlarges the notebook until it has room for all its pages, and for pages with a size of `units`, in
    // dialog units.
    void MakeRoom(POINTL units) const {
        const HPS ps = WinGetPS(Window());
        FONTMETRICS font;
        GpiQueryFontMetrics(ps, &font);
        WinReleasePS(ps);
        // A dialog unit is a quarter of the average character width and an eighth of the character
        // height. With characters of 8 by 16 pixels, 200 by 100 units are 400 by 200 pixels.
        POINTL wanted = {units.x * font.lAveCharWidth / 4, units.y * font.lMaxBaselineExt / 8};
        // Starts at the largest number so that the first page replaces it. Without pages it stays
        // there, and the window does not grow.
        POINTL room = {INT32_MAX, INT32_MAX};
        // Each page fills the notebook, or is larger if it needs more room. So the smallest page shows how
        // much room the notebook has.
        for (HWND page : Pages()) {
            const RECTL rect = DialogItem(page).Rect();
            wanted = {std::max(wanted.x, rect.xRight), std::max(wanted.y, rect.yTop)};
            room = {std::min(room.x, rect.xRight), std::min(room.y, rect.yTop)};
        }
        SWP place;
        if (!WinQueryWindowPos(Window(), &place)) return;
        // If the pages are 300 and 380 wide and `units` asks for less, 380 is wanted and there is
        // room for 300, so 80 are missing. The window never shrinks.
        const POINTL more = {std::max(0, wanted.x - room.x), std::max(0, wanted.y - room.y)};
        // Half of the growth goes to each side, so the center stays in place. For 80 more pixels
        // the window moves 40 to the left.
        WinSetWindowPos(Window(), 0, place.x - more.x / 2, place.y - more.y / 2, place.cx + more.x,
                        place.cy + more.y, SWP_MOVE | SWP_SIZE);
    }

    void OK() override {
        std::string setup;
        // WinSendMsg returns after the page has handled the message, so `setup` is complete after
        // the loop.
        for (HWND page : Pages()) WinSendMsg(page, kMessageCollect, WordOf(&setup), 0);
        std::vector<std::string> paths = PathsToChange(object_);
        // The new settings can name further files, which are awaited along with those of the
        // object itself.
        std::ranges::copy(PathsIn(SetupString(setup)), std::back_inserter(paths));
        const AwaitedFiles files(object_, paths);
        // The notebook can be closed or the object freed by the time the files are there, so both
        // are checked before `object_` is used. If the files do not come, nothing is applied.
        if (!files || !Window() || object_->IsFreed()) return;
        // A changed setting can close all views of the object, including this notebook. Window() returns 0
        // then.
        const TargetWatch targets;
        // The changes are committed only if the object has accepted the whole string.
        const bool done = ApplySetup(object_, SetupString(setup)) && TheWorkplace().Commit();
        // The window is asked for again because applying may have closed it. A message then
        // belongs to the desktop.
        const HWND owner = Window() ? Window() : HWND_DESKTOP;
        // A missing target is reported first because it says more than the general complaint. In
        // both cases the notebook is not closed here, so the user can correct the entry.
        if (!targets.HasFoundAll())
            return Tell(owner, Text(kTextTargetMissing, platform::OneLine(targets.LastMissing())));
        if (!done) return Complain(owner, kTextCannotChange, object_);
        CloseAndReturn(Window(), opener_);
    }
    void Cancel() override {
        // A page may have a procedure of its own through PAGEINFO. This message tells it that the
        // changes are dropped.
        for (HWND page : Pages()) WinSendMsg(page, WM_PAGECANCELED, 0, 0);
        CloseAndReturn(Window(), opener_);
    }

    bool Handle(uint32_t message, MPARAM mp1, MPARAM mp2) override {
        // Done here so that the entry goes away however the window is closed. It comes before the
        // base class handles the message, while Window() still gives the handle that was
        // registered.
        if (message == WM_DESTROY) object_->wpDeleteFromObjUseList({OPEN_SETTINGS, Window()});
        return DialogWindow::Handle(message, mp1, mp2);
    }

    WPObject* const object_;
    HWND opener_ = 0;
};

// The page object is passed as a raw pointer, so the shared pointer must hold it while the window
// is loaded. If loading fails, it is freed on return. The last value puts the page behind the
// existing ones.
bool AddPage(WPObject* object, HWND notebook, Dialog layout, TextId tab) {
    const std::shared_ptr<DialogWindow> page = std::make_shared<SettingsPage>(object);
    return object->wpInsertSettingsPage(
        notebook, {ShellModule(), layout, DialogWindow::Procedure, page.get(), Text(tab), true});
}

} // namespace

// The shared pointer is gone after this line. An opened dialog lives on because its Init ties it
// to its window.
HWND OpenSettings(WPObject* object) { return std::make_shared<SettingsDialog>(object)->Open(); }

} // namespace platform::desktop

using namespace platform::desktop;

// Loads the dialog as a child of the notebook and hangs it into a new page. Returns false if the
// dialog cannot be loaded, and the notebook is then unchanged.
bool WPObject::wpInsertSettingsPage(HWND notebook, const PAGEINFO& page) {
    const HWND window = WinLoadDlg(notebook, notebook, page.procedure, page.module, page.dialog, page.data);
    if (!window) return false;
    const MRESULT id =
        WinSendMsg(notebook, BKM_INSERTPAGE, page.last ? BKA_LAST : BKA_FIRST, WordOf(page.tab.c_str()));
    // The window can be attached only now, because the identifier comes from the insertion.
    WinSendMsg(notebook, BKM_SETPAGEWINDOW, id, window);
    return true;
}

bool WPObject::wpAddSettingsPages(HWND notebook) {
    return AddPage(this, notebook, kPageGeneral, kTextTabGeneral);
}

// The chain stops at the first page that fails. Pages added before stay in the notebook, and the
// caller gets false.
bool WPFileSystem::wpAddSettingsPages(HWND notebook) {
    return WPObject::wpAddSettingsPages(notebook) && AddPage(this, notebook, kPageFile, kTextTabFile);
}

bool WPProgram::wpAddSettingsPages(HWND notebook) {
    return WPAbstract::wpAddSettingsPages(notebook) &&
           AddPage(this, notebook, kPageProgram, kTextTabProgram) &&
           AddPage(this, notebook, kPageAssociations, kTextTabAssociations);
}

// Follows the file pages, because WPFileSystem adds its own first. The rows for these two pages
// read the looks of the contents view.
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

// The result is 1 or 0, which wpAddSettingsPages uses as a condition.
int WPLaunchPad::wpAddLaunchPadPage1(HWND notebook) { return AddPage(this, notebook, kPagePad, kTextTabPad); }
int WPLaunchPad::wpAddLaunchPadPage2(HWND notebook) {
    return AddPage(this, notebook, kPageDrawers, kTextTabDrawers);
}

// The second page is added only if the first has succeeded, which also fixes the order of the
// tabs.
bool WPLaunchPad::wpAddSettingsPages(HWND notebook) {
    return WPAbstract::wpAddSettingsPages(notebook) && wpAddLaunchPadPage1(notebook) &&
           wpAddLaunchPadPage2(notebook);
}
