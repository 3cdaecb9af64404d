// The bar's interface to its 16 trays, which are rows of buttons for desktop objects. All trays have the same
// rectangle, and only the current one is visible.
#pragma once

#include "desktop/traybar/widgets/widget.h"
#include "platform/desktop/object_handle.h"

namespace traybar {

inline constexpr int kTrayCount = 16;

enum : uint32_t { DOCK_INUSE = 1, DOCK_DROPPING = 2 };

// A tray of the bar. Each tray stores its name and its buttons in a file of its own. RestoreRecord gets the
// number of the tray in WidgetRecord::data, and reads the file with this number.
class Tray : public ButtonWidget {
public:
    explicit Tray(const RECTL& area) : ButtonWidget(area) {}

    WidgetType Type() const final { return WidgetType::Dock; }
    WidgetVector* Objects() final { return &buttons; }

    virtual std::string Name() = 0;
    virtual void SetName(const std::string& name) = 0;
    // Adds a button for `object` at the point `at`, or at the end of the tray if `at` is null.
    virtual void AddObject(HOBJECT object, const POINTL* at) = 0;

    WidgetVector buttons;
    uint32_t flags = 0;
    int tray = -1;
};

// Asks the user for the name of a tray. When the dialog opens, its entry field contains `initial`. Returns an
// empty string if the user cancels, or if the dialog is already open. `rename` selects the dialog's title.
std::string TrayNameDialog(HWND owner, const std::string& initial, bool rename);

} // namespace traybar
