// The dialog that finds objects by their titles, in a folder and all folders inside it.
#include "platform/desktop/pmwp/classes/find.h"
#include "platform/desktop/pmwp/views/views.h"
#include "platform/desktop/pmwp/workplace/workplace.h"
#include "platform/windows/controls/dialogs/dialog_window.h"
#include "platform/windows/message.h"
#include "platform/windows/timer.h"

#include <set>

namespace platform::desktop {

namespace {

// How many objects the dialog finds at most, and how many it examines before it handles messages again.
// Reading a folder takes as long as examining `kWorkOfFolder` objects.
constexpr size_t kMostFound = 1000, kWorkAtOnce = 2000, kWorkOfFolder = 40;

class FindDialog : public DialogWindow {
public:
    explicit FindDialog(WPFolder* folder) : folder_(folder) {}

private:
    enum : uint32_t { kTitleField = 10, kPlaceChoice, kFoundList, kSummary, kOpenButton };
    // The timer `kSearchTimer` continues the search. It normally does so at once. If the next folders are on
    // drives that have not answered yet, it waits for `kPause` milliseconds.
    static constexpr uint32_t kSearchTimer = 1, kPause = 20;

    void Init() override {
        LiveWithWindow();
        FillPlaces();
    }

    // Fills the list of folders in which the user can search: `folder_`, the desktop, and the folders to
    // which the shadows in both lead. A search itself does not follow shadows.
    void FillPlaces() {
        std::set<WPObject*> offered = {nullptr};
        for (WPFolder* start : {folder_, FolderNamed(kDesktopId)}) {
            if (!offered.insert(start).second) continue;
            AddRow(kPlaceChoice, start->wpQueryTitle(), start);
            for (WPObject* object : start->wpQueryContent())
                if (WPFolder* behind = AsFolder(object); behind != object && offered.insert(behind).second)
                    AddRow(kPlaceChoice, object->wpQueryTitle(), behind);
        }
        Item(kPlaceChoice).Select(0);
    }

    void AddRow(uint32_t list, const std::string& text, WPObject* object) {
        Item(list).Append(OneLine(text), WordOf(object));
    }
    WPObject* Selected(uint32_t list) const {
        return AddressOf<WPObject>(Item(list).SelectedHandle().value_or(0));
    }

    void OK() override {
        std::string pattern = Item(kTitleField).Text();
        if (pattern.find_first_of("*?") == pattern.npos) pattern = "*" + pattern + "*";

        walk_.reset();
        if (WPFolder* folder = AsFolder(Selected(kPlaceChoice)))
            walk_.emplace(std::vector{somFindClass("WPObject")}, pattern, folder, true);
        Item(kFoundList).Clear();
        WinStartTimer(Window(), kSearchTimer, 1);
        SearchOn();
    }

    void SearchOn() {
        const Awaiting nobody; // `walk_` only reads folders that need no wait
        std::vector<WPObject*> found;
        bool hasStepped = false;
        for (size_t work = 0; work < kWorkAtOnce && walk_ && walk_->HasMore(); work += kWorkOfFolder)
            if (walk_->CanStep()) work += walk_->Step(&found), hasStepped = true;

        size_t count = size_t(Item(kFoundList).Count());
        const bool tooMany = count + found.size() > kMostFound;
        if (tooMany) found.resize(kMostFound - count);
        for (WPObject* object : found) {
            WPFolder* folder = object->wpQueryFolder();
            AddRow(kFoundList, object->wpQueryTitle() + (folder ? "   (" + folder->wpQueryTitle() + ")" : ""),
                   object);
            if (count++ == 0) Item(kFoundList).Select(0);
        }
        Item(kOpenButton).Enable(count > 0);
        const TextId summary = tooMany                         ? kTextFoundTooMany
                               : walk_ && walk_->HasMore()     ? kTextSearching
                               : walk_ && walk_->WasCutShort() ? kTextTooManyFolders
                               : count                         ? kTextFound
                                                               : kTextFoundNothing;
        Item(kSummary).SetText(Text(summary, std::to_string(count)));
        if (summary != kTextSearching)
            WinStopTimer(Window(), kSearchTimer);
        else
            WinStartTimer(Window(), kSearchTimer, hasStepped ? 1 : kPause);
    }

    void Command(uint32_t) override { OpenSelected(); }
    void ListEnter(int, uint32_t list) override {
        if (list == kFoundList) OpenSelected();
    }
    void OpenSelected() {
        if (WPObject* object = Selected(kFoundList)) OpenForUser(object, OPEN_DEFAULT, Window());
    }

    void Cancel() override { WinDestroyWindow(Window()); }

    bool Handle(uint32_t message, MPARAM mp1, MPARAM mp2) override {
        if (message != WM_TIMER || mp1 != kSearchTimer) return DialogWindow::Handle(message, mp1, mp2);
        SearchOn();
        return true;
    }

    WPFolder* const folder_;
    std::optional<FolderWalk> walk_; // continues whenever the shell has nothing else to do
};

} // namespace

void ShowFindDialog(WPFolder* folder) {
    static HWND shown = 0;
    if (!folder) return;
    if (shown) WinDestroyWindow(shown);
    const auto dialog = std::make_shared<FindDialog>(folder);
    dialog->Load(0, ShellModule(), kDialogFind);
    shown = dialog->Window();
    EnterInWindowList(shown);
    dialog->BringToFront();
}

} // namespace platform::desktop
