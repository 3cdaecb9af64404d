/*
 * Lets the user choose how and where to print, and writes the choices into the caller's
 * PrintState. The print dialog can open the setup dialog on the same state, and then shows the
 * chosen queue anew; the file dialog only supplies the output path. Some choices also go into the
 * preferences, which the print dialog reads when it opens, so they outlast the state. The list of
 * queues must be filled before either of the first two dialogs runs, since both look up the
 * current queue in it at once.
 */
#include "shell/print/print_dialogs.h"

#include "docmodel/docmodel_api.h"
#include "platform/windows/controls/dialogs/file_dialog.h"
#include "platform/windows/controls/dialogs/message_box.h"
#include "platform/windows/controls/fields/spin_button.h"
#include "shell/dialogs/dialog.h"
#include "shell/dialogs/runners.h"
#include "shell/dialogs/servers.h"
#include "shell/language.h"
#include "shell/preferences_file.h"
#include "shell/utilities.h"
#include "viewer/base/preferences.h"
#include "viewer/base/strings.h"
#include "viewer/doc/doc.h"
#include "viewer/page/page_view.h"

namespace shell {

namespace {

constexpr int kPrintTemplate = 282, kSetupTemplate = 1539;
constexpr int32_t kMostCopies = 1000;

// Ids of the controls in both templates. Names without a number continue from the one before, so
// kSpecificPrinter is 1032 and kHalftones 1164; a name inserted between them would shift those
// that follow. kPrinterName occurs in both dialogs: setup shows the default queue there, the print
// dialog the current one.
enum : uint32_t {
    kProperties = 1024,
    kPrinterName = 1030,
    kDefaultPrinter,
    kSpecificPrinter,
    kPrinterList,
    kSetup = 1039,
    kFrom = 1152,
    kTo,
    kCopies,
    kToFile = 1156,
    kShrink,
    kEveryPage = 1159,
    kCurrentPage,
    kPageRange,
    kLevel1,
    kLevel2,
    kHalftones,
};

class PrinterSetupDialog : public ShellDialog {
public:
    explicit PrinterSetupDialog(PrintState& state) : ShellDialog(kSetupTemplate), state_(state) {}

    void Init() override {
        DialogPlace(this);
        for (const PrintQueueInfo& queue : state_.queues) Item(kPrinterList).Append(NameForUser(queue));
        // Rows have the order of `queues`, so the distance of the current queue from the first
        // element is its row: the third queue gives 2. This needs Queue() to return a reference
        // into that vector, not to a copy.
        Item(kPrinterList).Select(int(&state_.Queue() - state_.queues.data()));
        Item(state_.chosenQueue.empty() ? kDefaultPrinter : kSpecificPrinter).Check();
        Item(kPrinterName).SetLabel(NameForUser(state_.queues[state_.defaultQueue]));
        Item(kPrinterList).Focus();
        isFilled_ = true;
    }

    void ListSelect(int, uint32_t) override {
        if (isFilled_) Item(kSpecificPrinter).Check();
    }

    void ListEnter(int row, uint32_t id) override {
        // Marks the specific printer first, because OK ignores the selected row if that button is
        // not checked.
        ListSelect(row, id);
        PressOK();
    }

    void OK() override {
        const size_t row = size_t(Item(kPrinterList).Selection().value_or(0));
        // An empty name stands for the default queue.
        state_.chosenQueue = Item(kSpecificPrinter).Checked() ? state_.queues[row].name : "";
        Dismiss(DID_OK);
    }

private:
    PrintState& state_;
    // False while Init fills the list. Otherwise a selection reported at that time would check
    // "specific printer" even if the user had kept the default.
    bool isFilled_ = false;
};

class PrintDialog : public ShellDialog {
public:
    PrintDialog(PrintState& state, UIDoc* doc)
        : ShellDialog(kPrintTemplate), state_(state), pageCount_(PDDocGetNumPages(UIDocGetPDDoc(doc))),
          currentPage_(UIPageViewGetPageNum(UIDocGetPageView(doc)) + 1) {}

    void Init() override {
        DialogPlace(this);
        ShowPrinter();
        Item(kShrink).Check(viewer::PrefFlag(kPrefShrinkToFit));
        Item(kToFile).Check(TheSettings().printToFile);
        Item(kCopies).SetSpinLimits(1, kMostCopies);
        Item(kCopies).SetSpinValue(state_.copies);
        Item(kEveryPage).Check();
        // Gives the page fields their limits and values for the first time, whether or not
        // checking the button reports a click.
        ButtonClicked(kEveryPage);
        Item(kEveryPage).Focus();
    }

    void ButtonClicked(uint32_t id) override {
        switch (id) {
        case kEveryPage: return ShowRange(1, pageCount_, false);
        case kCurrentPage: return ShowRange(currentPage_, currentPage_, false);
        case kPageRange: return ShowRange(1, pageCount_, true);
        // These choices are stored at the click, so they remain even if the dialog is then
        // canceled.
        case kLevel1:
        case kLevel2:
        case kHalftones: return StorePostScriptChoices();
        }
    }

    void Command(uint32_t id) override {
        if (id == kProperties) EditJobProperties();
        // The new queue may differ in whether it knows PostScript, so the controls that depend on
        // this are set again.
        if (id == kSetup && RunPrinterSetupDialog(&state_, Window())) ShowPrinter();
    }

    void OK() override {
        // Somebody may type several pages into one field, such as "2-4" or "1,3,5".
        for (const uint32_t id : {kFrom, kTo}) {
            int32_t number;
            // An empty field is accepted here. Other text must be a number that the spin button
            // can deliver, or the dialog stays open with a message about the valid range.
            if (!Item(id).Text().empty() && !Item(id).Send(SPBM_QUERYVALUE, WordOf(&number)))
                return RefuseNumber(id, kTextPageNumber, 1, pageCount_);
        }
        StorePostScriptChoices();
        UIAppSetPreference(kPrefShrinkToFit, state_.shrinkToFit = Item(kShrink).Checked());
        // Level and halftones are read back from the preferences and not from the controls, which
        // are unchecked for a printer without PostScript. The preference holds the opposite of
        // `halftones`.
        state_.psLevel = viewer::PrefNumber(kPrefPSLevel) < 2 ? 1 : 2;
        state_.halftones = !viewer::PrefFlag(kPrefNoHalftones);
        state_.toFile = Item(kToFile).Checked();
        SetPrintToFile(state_.toFile);
        state_.copies = std::clamp(Item(kCopies).SpinValue(), 1, kMostCopies);
        state_.firstPage = Item(kFrom).SpinValue();
        const int32_t last = Item(kTo).SpinValue();
        state_.lastPage = last > 0 ? last : pageCount_; // an empty field means the last page
        // The state is already filled at this point; if the queue fails the check, the dialog
        // stays open so that the user can choose another.
        if (CheckQueue(state_.Queue(), Window())) Dismiss(DID_OK);
    }

private:
    void ShowPrinter() {
        Item(kPrinterName).SetLabel(NameForUser(state_.Queue()));
        isPostScript_ = IsPostScriptQueue(state_.Queue());
        for (const uint32_t id : {kLevel1, kLevel2, kHalftones}) Item(id).Enable(isPostScript_);
        const bool isLevel2 = viewer::PrefNumber(kPrefPSLevel) >= 2;
        Item(kLevel1).Check(isPostScript_ && !isLevel2);
        Item(kLevel2).Check(isPostScript_ && isLevel2);
        Item(kHalftones).Check(isPostScript_ && !viewer::PrefFlag(kPrefNoHalftones));
    }

    void ShowRange(int32_t first, int32_t last, bool isEditable) {
        for (const uint32_t id : {kFrom, kTo}) {
            // The limits come first, so that the value is set within the new range.
            Item(id).SetSpinLimits(1, pageCount_);
            Item(id).SetSpinValue(id == kFrom ? first : last);
            Item(id).Enable(isEditable);
        }
    }

    // Stores the PostScript level and the halftone setting in the preferences. Does nothing for a printer
    // without PostScript, whose controls are empty.
    void StorePostScriptChoices() {
        if (!isPostScript_) return;
        UIAppSetPreference(kPrefPSLevel, Item(kLevel1).Checked() ? 1 : 2);
        UIAppSetPreference(kPrefNoHalftones, !Item(kHalftones).Checked());
    }

    void EditJobProperties() {
        PrintQueueInfo& queue = state_.Queue();
        // Fetches the current job properties without showing a dialog. The copy made next is then
        // a fair basis for seeing whether the user changed anything in the driver's dialog.
        DevPostDeviceModes(&queue.driverData, queue.driverName.c_str(), DPDM_QUERYJOBPROP);
        const DRIVDATA before = queue.driverData;
        DevPostDeviceModes(&queue.driverData, queue.driverName.c_str(), DPDM_POSTJOBPROP, Window());
        if (queue.driverData == before) return;
        // `queue` is part of the state, so the edited properties stay there whatever the answer
        // is. The answer only decides whether they are also stored in the queue itself, and "No"
        // is the default button.
        if (WvAlert(Text(kTextKeepProperties).c_str(), Window(), MB_YESNO | MB_QUERY | MB_DEFBUTTON2) !=
            MBID_YES)
            return;
        // SplSetQueue returns 0 on success, so any other value leads to the alert.
        if (SplSetQueue(nullptr, queue.name.c_str(), &queue, PRQ_DRIVERDATA))
            PrintAlert(kTextPrinterUnreachable, Window());
    }

    PrintState& state_;
    const int32_t pageCount_, currentPage_;
    bool isPostScript_ = false;
};

} // namespace

bool RunPrinterSetupDialog(PrintState* state, HWND owner) {
    PrinterSetupDialog dialog(*state);
    return DialogRunModal(&dialog, owner) == kDialogOK;
}

bool RunPrintDialog(PrintState* state, UIDoc* doc) {
    PrintDialog dialog(*state, doc);
    return DialogRunModal(&dialog, FrameOf(doc)) == kDialogOK;
}

bool RunPrintToFileDialog(PrintState* state, HWND owner) {
    // Keeps the dialog's position between calls. The value {0, 0} is taken to mean that there is
    // none yet, and centers the dialog.
    static POINTL lastPlace;
    const std::string title = Text(kTextPrintToFile);
    FILEDLG dialog = {.cbSize = sizeof dialog,
                      .fl = FDS_SAVEAS_DIALOG | (lastPlace == POINTL{} ? uint32_t(FDS_CENTER) : 0),
                      .pszTitle = title.c_str(),
                      .pszOKButton = title.c_str(),
                      .pfnDlgProc = FileDialogProc,
                      .x = lastPlace.x,
                      .y = lastPlace.y};
    viewer::CopyText(state->outputPath.empty() ? "*.*" : state->outputPath, dialog.szFullFile,
                     sizeof dialog.szFullFile);
    const bool shown = WinFileDlg(HWND_DESKTOP, owner ? owner : HWND_DESKTOP, &dialog);
    // The position is kept even if the user cancels; the path changes only after OK.
    lastPlace = {dialog.x, dialog.y};
    // The result of WinFileDlg tells only whether the dialog could be shown. The button the user
    // pressed is in lReturn.
    if (!shown || dialog.lReturn != DID_OK) return false;
    state->outputPath = dialog.szFullFile;
    return true;
}

} // namespace shell
