// The dialog in which the user sets a driver's job properties.
#include "platform/spooler/printer.h"
#include "platform/spooler/settings.h"
#include "platform/windows/controls/dialogs/dialog.h"
#include "platform/windows/controls/fields/spin_button.h"
#include "platform/windows/controls/lists/list_box.h"
#include "platform/windows/window.h"

#include <algorithm>

namespace platform::spooler {

namespace {

enum : uint32_t { kPaper = 10, kResolution, kCopies, kScaling };

constexpr char kHead[] = R"(dialog "Job properties"
  grid 2
    text "~Paper:"
    choice 10 width 130
)";
constexpr char kPostScriptRows[] = R"(    text "~Copies of each page:"
    spin 12 width 40
    text "~Scale (%):"
    spin 13 width 40
)";
constexpr char kRasterRows[] = R"(    text "~Resolution:"
    choice 11 width 130
)";
constexpr char kButtons[] = R"(  buttons
    button 1 "OK" default
    button 2 "Cancel"
)";

void AddChoice(HWND dialog, uint32_t id, const std::string& text, bool isChosen) {
    const MRESULT row = WinSendDlgItemMsg(dialog, id, LM_INSERTITEM, LIT_END, WordOf(text.c_str()));
    if (isChosen) WinSendDlgItemMsg(dialog, id, LM_SELECTITEM, row, true);
}

size_t Chosen(HWND dialog, uint32_t id) {
    return size_t(std::max<MRESULT>(0, WinSendDlgItemMsg(dialog, id, LM_QUERYSELECTION, LIT_FIRST, 0)));
}

void SetSpin(HWND dialog, uint32_t id, int32_t least, int32_t most, int32_t value) {
    WinSendDlgItemMsg(dialog, id, SPBM_SETLIMITS, most, least);
    WinSendDlgItemMsg(dialog, id, SPBM_SETCURRENTVALUE, value, 0);
}

void ReadSpin(HWND dialog, uint32_t id, int32_t least, int32_t most, int32_t* value) {
    int32_t typed = 0;
    if (WinSendDlgItemMsg(dialog, id, SPBM_QUERYVALUE, WordOf(&typed), 0))
        *value = std::clamp(typed, least, most);
}

void Fill(HWND dialog, Driver driver, const Settings& settings) {
    for (const Paper& paper : Papers()) {
        const std::string size =
            std::to_string(Millimeters(paper.width)) + " x " + std::to_string(Millimeters(paper.height));
        AddChoice(dialog, kPaper, paper.name + (" (" + size + " mm)"), &paper == &settings.GetPaper());
    }
    if (driver == Driver::Raster) {
        for (const int32_t resolution : kResolutions)
            AddChoice(dialog, kResolution, std::to_string(resolution) + " dots per inch",
                      resolution == settings.resolution);
    } else {
        SetSpin(dialog, kCopies, 1, kMostCopies, settings.copies);
        SetSpin(dialog, kScaling, kLeastScaling, kMostScaling, settings.scaling);
    }
}

void Read(HWND dialog, Driver driver, Settings* settings) {
    settings->paper = Chosen(dialog, kPaper);
    if (driver == Driver::Raster) {
        settings->resolution = kResolutions[Chosen(dialog, kResolution)];
    } else {
        ReadSpin(dialog, kCopies, 1, kMostCopies, &settings->copies);
        ReadSpin(dialog, kScaling, kLeastScaling, kMostScaling, &settings->scaling);
    }
}

bool Ask(HWND owner, Driver driver, Settings* settings) {
    const std::string layout =
        std::string(kHead) + (driver == Driver::Raster ? kRasterRows : kPostScriptRows) + kButtons;
    const HWND dialog = WinCreateDlg(HWND_DESKTOP, owner, WinDefDlgProc, layout.c_str(), nullptr);
    if (!dialog) return false;
    Fill(dialog, driver, *settings);
    const bool isConfirmed = WinProcessDlg(dialog) == DID_OK;
    if (isConfirmed) Read(dialog, driver, settings);
    WinDestroyWindow(dialog);
    return isConfirmed;
}

} // namespace

} // namespace platform::spooler

bool DevPostDeviceModes(DRIVDATA* data, const char* driverName, DeviceModes mode, HWND owner) {
    using namespace platform::spooler;
    const std::optional<Driver> driver = FindDriver(driverName ? driverName : "");
    Settings settings = Decode(*data);
    if (!driver || (mode == DPDM_POSTJOBPROP && !Ask(owner, *driver, &settings))) return false;
    *data = Encode(settings);
    return true;
}
