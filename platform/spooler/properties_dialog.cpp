// The dialog in which the user sets a driver's job properties.
#include "platform/spooler/host_printers.h"
#include "platform/spooler/printer.h"
#include "platform/spooler/settings.h"
#include "platform/windows/controls/dialogs/dialog_window.h"
#include "platform/windows/controls/fields/spin_button.h"
#include "platform/windows/controls/system_texts.h"

#include <algorithm>

namespace platform::spooler {

namespace {

// Returns the numbers of the papers that the user can choose. Besides those in Papers() and `current`, these
// are the papers that the host's printers are set up for. Otherwise, a user who has chosen A4 for a label
// printer could not choose the label again.
std::vector<size_t> PapersToChoose(size_t current) {
    std::vector<size_t> papers = PapersWith(current);
    for (const HostPrinter& printer : HostPrinters().value_or(std::vector<HostPrinter>()))
        for (const std::optional<size_t> paper : {printer.ownPaper, printer.usualPaper})
            if (paper && !std::ranges::count(papers, *paper)) papers.push_back(*paper);
    return papers;
}

class PropertiesDialog : public DialogWindow {
public:
    PropertiesDialog(Driver driver, Settings* settings) : driver_(driver), settings_(*settings) {}

    bool Confirmed(HWND owner) {
        const int layout = driver_ == Driver::Raster ? kDialogRasterJob : kDialogPostScriptJob;
        return Run(owner, PlatformModule(), layout) == DID_OK;
    }

private:
    enum : uint32_t { kPaper = 10, kResolution, kCopies, kScaling };

    void Init() override {
        for (const size_t number : papers_) {
            const Paper paper = PaperOf(number);
            AddRow(kPaper,
                   SystemText(kTextPaper, {paper.name, std::to_string(Millimeters(paper.width)),
                                           std::to_string(Millimeters(paper.height))}),
                   number == settings_.paper);
        }
        for (const int32_t resolution : kResolutions)
            AddRow(kResolution, SystemText(kTextResolution, {std::to_string(resolution)}),
                   resolution == settings_.resolution);
        ShowNumber(kCopies, 1, kMostCopies, settings_.copies);
        ShowNumber(kScaling, kLeastScaling, kMostScaling, settings_.scaling);
    }

    void OK() override {
        settings_.paper = papers_[size_t(Item(kPaper).Selection().value_or(0))];
        if (const std::optional<int> row = Item(kResolution).Selection())
            settings_.resolution = kResolutions[*row];
        ReadNumber(kCopies, 1, kMostCopies, &settings_.copies);
        ReadNumber(kScaling, kLeastScaling, kMostScaling, &settings_.scaling);
        Dismiss(DID_OK);
    }

    void AddRow(uint32_t list, const std::string& text, bool isSelected) {
        const int row = Item(list).Append(text);
        if (isSelected) Item(list).Select(row);
    }
    void ShowNumber(uint32_t spin, int32_t least, int32_t most, int32_t value) {
        Item(spin).SetSpinLimits(least, most);
        Item(spin).SetSpinValue(value);
    }
    // Reads the number in a field, and limits it to the range from `least` to `most`. `*value` remains
    // unchanged if the field contains no number, or does not exist in this driver's dialog.
    void ReadNumber(uint32_t spin, int32_t least, int32_t most, int32_t* value) {
        int32_t typed = 0;
        if (Item(spin).Send(SPBM_QUERYVALUE, WordOf(&typed))) *value = std::clamp(typed, least, most);
    }

    const Driver driver_;
    Settings& settings_;
    const std::vector<size_t> papers_ = PapersToChoose(settings_.paper); // in the order of the dialog's list
};

} // namespace

} // namespace platform::spooler

bool DevPostDeviceModes(DRIVDATA* data, const char* driverName, DeviceModes mode, HWND owner) {
    using namespace platform::spooler;
    const std::optional<Driver> driver = FindDriver(driverName ? driverName : "");
    Settings settings = Decode(*data);
    if (!driver || (mode == DPDM_POSTJOBPROP && !PropertiesDialog(*driver, &settings).Confirmed(owner)))
        return false;
    *data = Encode(settings);
    return true;
}
