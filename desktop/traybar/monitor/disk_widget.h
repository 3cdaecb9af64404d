// The monitor of the bar: a widget that shows the battery, the load of the processors, or the free space on a
// drive. A click switches to the next one that is available and allowed by BarOptions::resourceMask.
#pragma once

#include "desktop/traybar/monitor/load_graph.h"
#include "desktop/traybar/widgets/command_widget.h"

namespace traybar {

// The first and the last drive whose free space the monitor widget can show. Drives are numbered from 1,
// which is A:.
inline constexpr uint32_t kFirstDrive = 3, kLastDrive = 26;
inline char DriveLetter(uint32_t drive) { return char('A' + drive - 1); }

// Whether the drive exists, is ready and local, and has no removable medium. Also returns true for a local
// drive that has not answered yet.
bool IsFixedDrive(uint32_t drive);
bool PowerDevicePresent();

class DiskWidget : public ButtonWidget {
public:
    explicit DiskWidget(const RECTL& area) : ButtonWidget(area) {}

    WidgetType Type() const override { return WidgetType::Disk; }
    void Paint(HPS ps) override;
    void Tick() override;
    bool IsLively() const override { return monitor_ == kProcessor; }
    void SizeChanged() override;
    TextRef HelpTextId() override;
    TextRef HintTextId() override { return kTextHint; }
    void SaveRecord(WidgetRecord* record) override { record->data = monitor_; }
    bool RestoreRecord(const WidgetRecord& record) override;
    void Click() override;

private:
    enum : uint32_t { kBattery = 1, kProcessor = 2 }; // all greater numbers are drives

    // The values that the monitor shows, except for the graph. The widget is drawn again only if they have
    // changed.
    struct Reading {
        BitmapId icon = kBitmapProcessor;
        std::string label, caption;
        int32_t usedPerMille = 0;
        friend bool operator==(const Reading&, const Reading&) = default;
    };
    static std::optional<Reading> ReadBattery();
    static std::optional<Reading> QueryDriveSpace(uint32_t drive);
    static std::optional<Reading> Read(uint32_t monitor); // nullopt if `monitor` is missing or not allowed

    void ReselectMonitor(uint32_t first);
    void PaintGauge(HPS ps, const RECTL& area) const;

    uint32_t monitor_ = kFirstDrive;
    std::optional<Reading> reading_; // empty while no monitor is available
    uint32_t lastRead_ = 0;
    BarBitmap icon_{0};
    LoadGraph graph_;
    RECTL graphFor_ = {};
};

} // namespace traybar
