// What the bar knows of its 16 trays. They share one rectangle, and the current one is visible.
#pragma once

#include "desktop/traybar/widgets/widget.h"
#include "platform/desktop/objects.h"

namespace traybar {

inline constexpr int kTrayCount = 16;

enum : uint32_t { DOCK_INUSE = 1, DOCK_DROPPING = 2 };

// RestoreRecord takes the tray's number as the record's data, and reads its dock file.
class Tray : public ButtonWidget {
public:
    explicit Tray(const RECTL& area) : ButtonWidget(area) {}

    WidgetType Type() const final { return WidgetType::Dock; }
    WidgetVector* Objects() final { return &buttons; }

    virtual std::string Name() = 0;
    virtual void SetName(const std::string& name) = 0;
    virtual void AddObject(HOBJECT object, const POINTL* at) = 0; // without a point: at the end

    WidgetVector buttons;
    uint32_t flags = 0;
    int tray = -1;
};

// Empty when the user cancels.
std::string TrayNameDialog(HWND owner, const std::string& initial, bool rename);

} // namespace traybar
