// The monitor. It shows the battery, the load of the processors or the room on one drive; a click switches to
// the next of these that the bar's mask allows and the machine has.
#pragma once

#include "desktop/traybar/monitor/load_graph.h"
#include "desktop/traybar/widgets/command_widget.h"

namespace traybar {

// Drives are numbered from 1 for A:, and that is also their bit in the mask.
inline constexpr uint32_t kFirstDrive = 3, kLastDrive = 26;
inline char DriveLetter(uint32_t drive) { return char('A' + drive - 1); }

bool IsFixedDrive(uint32_t drive); // it is there, ready, local, and has no removable medium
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
    enum : uint32_t { kBattery = 1, kProcessor = 2 }; // the other monitors are drives

    // All that a gauge shows, so that it is drawn only when it differs.
    struct Reading {
        BitmapId icon = kBitmapProcessor;
        std::string label, caption;
        int32_t usedPerMille = 0;
        friend bool operator==(const Reading&, const Reading&) = default;
    };
    static std::optional<Reading> ReadBattery();
    static std::optional<Reading> QueryDriveSpace(uint32_t drive);
    static std::optional<Reading> Read(uint32_t monitor); // nothing if it is not available

    void ReselectMonitor(uint32_t first);
    void PaintGauge(HPS ps, const RECTL& area) const;

    uint32_t monitor_ = kFirstDrive;
    std::optional<Reading> reading_; // nothing while no monitor is available
    uint32_t lastRead_ = 0;
    BarBitmap icon_{0};
    LoadGraph graph_;
    RECTL graphFor_ = {}; // the rectangle that the graph was made for
};

} // namespace traybar
