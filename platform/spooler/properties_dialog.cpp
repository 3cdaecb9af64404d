// The dialog in which the user sets a driver's job properties.
#include "platform/spooler/printer.h"
#include "platform/spooler/settings.h"
#include "platform/windows/controls/dialogs/dialog_window.h"
#include "platform/windows/controls/fields/spin_button.h"
#include "platform/windows/controls/system_texts.h"

#include <algorithm>

namespace platform::spooler {

namespace {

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
        for (const Paper& paper : Papers())
            AddRow(kPaper,
                   SystemText(kTextPaper, {paper.name, std::to_string(Millimeters(paper.width)),
                                           std::to_string(Millimeters(paper.height))}),
                   &paper == &settings_.GetPaper());
        for (const int32_t resolution : kResolutions)
            AddRow(kResolution, SystemText(kTextResolution, {std::to_string(resolution)}),
                   resolution == settings_.resolution);
        ShowNumber(kCopies, 1, kMostCopies, settings_.copies);
        ShowNumber(kScaling, kLeastScaling, kMostScaling, settings_.scaling);
    }

    void OK() override {
        settings_.paper = size_t(Item(kPaper).Selection().value_or(0));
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
