#include "desktop/traybar/monitor/disk_widget.h"

#include "desktop/traybar/bar/status_bar.h"
#include "desktop/traybar/base/clip.h"
#include "desktop/traybar/base/look.h"
#include "platform/control/files/drives.h"
#include "platform/control/files/remote_drives.h"
#include "platform/control/files/volumes.h"
#include "platform/windows/queue.h"

#include <algorithm>
#include <utility>

namespace traybar {

namespace {

using platform::BatteryState;

constexpr int32_t kBatteryPeriod = 2000;
constexpr std::chrono::seconds kRemotePeriod(60); // the time after which a remote drive is asked again
constexpr int32_t kIconWidth = 20, kMargin = 2;   // the widths of the icon's area and of the margin
constexpr int32_t kWhole = 1000;
constexpr uint64_t kMegabyte = 1 << 20;

std::optional<platform::Volume> CheckDrive(uint32_t number) {
    const std::optional<platform::Drive> drive = platform::FindDrive(DriveLetter(number));
    if (!drive || drive->remote) return std::nullopt;
    using Known = platform::LastKnown<std::optional<platform::Volume>>;
    static auto& known = *new Known;
    const auto ask = [=] { return platform::QueryVolume(DriveLetter(number)); };
    const std::optional<platform::Volume> volume =
        known.Get(DriveLetter(number) + std::string(":\\"), ask, Known::Clock::now() - kRemotePeriod)
            .value_or(platform::Volume{.ready = true});
    return volume && volume->ready && !volume->removable ? volume : std::nullopt;
}

int EstimatedPercent(BatteryState state) {
    switch (state) {
    case BatteryState::High: return 75;
    case BatteryState::Low: return 30;
    case BatteryState::Critical: return 10;
    default: return 0;
    }
}

// Returns the part of a widget's rectangle for the gauge or the graph, including its border.
RECTL FieldOf(const RECTL& widget) {
    return {widget.xLeft + kMargin + kIconWidth + 1, widget.yBottom + 3, widget.xRight - 3, widget.yTop - 3};
}

RECTL Inside(RECTL field) {
    WinInflateRect(&field, -1, -1);
    return field;
}

// Paints the used or the free part of a gauge. The caption extends over both parts, but has another color in
// each. So only the piece of it in `part` is drawn.
void PaintPart(HPS ps, const RECTL& part, int32_t ground, RECTL box, const std::string& caption,
               int32_t ink) {
    if (part.xLeft >= part.xRight) return;
    const ClipTo clip(ps, part);
    WinFillRect(ps, &part, ground);
    GpiSetBackMix(ps, BM_LEAVEALONE);
    WinDrawText(ps, -1, caption.c_str(), &box, ink, ground, DT_VCENTER);
}

} // namespace

bool IsFixedDrive(uint32_t drive) { return CheckDrive(drive).has_value(); }
bool PowerDevicePresent() { return platform::QueryPower().has_value(); }

std::optional<DiskWidget::Reading> DiskWidget::ReadBattery() {
    const std::optional<platform::PowerStatus> power = platform::QueryPower();
    if (!power) return std::nullopt;
    const int percent = std::clamp(power->percent.value_or(EstimatedPercent(power->battery)), 0, 100);
    return Reading{power->external ? kBitmapExternalPower : kBitmapBattery, "", "", percent * kWhole / 100};
}

std::optional<DiskWidget::Reading> DiskWidget::QueryDriveSpace(uint32_t drive) {
    const std::optional<platform::Volume> volume = CheckDrive(drive);
    if (!volume) return std::nullopt;
    if (!volume->totalBytes)
        return Reading{kBitmapDisk, DriveLetter(drive) + std::string(": ")}; // the drive has not answered yet
    const uint64_t total = volume->totalBytes, free = std::min(volume->freeBytes, total);
    return Reading{kBitmapDisk, DriveLetter(drive) + (":(" + volume->fileSystem + ") "),
                   LoadText(kTextMegabytesFree, std::to_string(free / kMegabyte)),
                   int32_t(double(total - free) * kWhole / double(total))};
}

std::optional<DiskWidget::Reading> DiskWidget::Read(uint32_t monitor) {
    const uint32_t bit = monitor == kBattery     ? kMonitorBattery
                         : monitor == kProcessor ? kMonitorProcessor
                                                 : 1u << monitor;
    if (!(TheBar->Options().resourceMask & bit)) return std::nullopt;
    return monitor == kBattery ? ReadBattery() : monitor == kProcessor ? Reading() : QueryDriveSpace(monitor);
}

// Selects what the widget shows. The number 1 (kBattery) stands for the battery, 2 (kProcessor) for the load
// of the processors, and each greater number for the free space on a drive. Selects the first number that is
// available and allowed by the options. The search begins at `first`, and continues with 1 after the last
// drive.
void DiskWidget::ReselectMonitor(uint32_t first) {
    for (uint32_t step = 0; step < kLastDrive; step++) {
        const uint32_t monitor = (first - 1 + step) % kLastDrive + 1;
        if (!(reading_ = Read(monitor))) continue;
        if (std::exchange(monitor_, monitor) != monitor) TheBar->ScheduleSave();
        break;
    }
    lastRead_ = WinGetCurrentTime();
    Invalidate();
}

void DiskWidget::Click() { ReselectMonitor(monitor_ + 1); }

void DiskWidget::Tick() {
    if (!reading_) return;
    const bool sampled = graph_.SampleLoad();
    if (monitor_ == kProcessor) return sampled ? PaintNow() : void();
    const uint32_t now = WinGetCurrentTime();
    if (monitor_ == kBattery && uint32_t(TimeSince(lastRead_, now)) < kBatteryPeriod) return;
    lastRead_ = now;
    const std::optional<Reading> reading = Read(monitor_);
    if (!reading) return Click();
    if (std::exchange(reading_, reading) != reading) PaintNow();
}

void DiskWidget::SizeChanged() {
    ReselectMonitor(monitor_);
    if (std::exchange(graphFor_, rect) == rect) return; // the graph stays, because its size has not changed
    const RECTL inside = Inside(FieldOf(rect));
    graph_.SetUpLoad(TheBar->Window(), {inside.xRight - inside.xLeft, inside.yTop - inside.yBottom});
}

bool DiskWidget::RestoreRecord(const WidgetRecord& record) {
    if (record.data >= kBattery && record.data <= kLastDrive) monitor_ = record.data;
    return true;
}

TextRef DiskWidget::HelpTextId() {
    if (!reading_) return {};
    switch (reading_->icon) {
    case kBitmapExternalPower: return kTextExternalPower;
    case kBitmapBattery: return kTextBattery;
    case kBitmapProcessor: return kTextActivity;
    default: return kTextDiskSpace;
    }
}

void DiskWidget::Paint(HPS ps) {
    DrawFrame(ps);
    if (!reading_) return;
    RECTL face = rect;
    WinOffsetRect(&face, pressed, -pressed);
    if (icon_.Id() != reading_->icon) icon_.Change(reading_->icon);
    const POINTL size = icon_.Size();
    icon_.Draw(ps,
               {face.xLeft + kMargin + (kIconWidth - size.x) / 2, (face.yBottom + face.yTop - size.y) / 2});

    RECTL field = FieldOf(face), label = field;
    WinDrawText(ps, -1, reading_->label.c_str(), &label, kTextColor, kBarColor, DT_VCENTER);
    field.xLeft += TheBar->TextWidth(reading_->label);
    if (field.xRight - field.xLeft < 2) return;
    WinDrawBorder(ps, &field, 1, 1, kBorderColor, DB_STANDARD);
    if (monitor_ == kProcessor)
        graph_.Draw(ps, {Inside(field).xLeft, Inside(field).yBottom});
    else
        PaintGauge(ps, Inside(field));
}

void DiskWidget::PaintGauge(HPS ps, const RECTL& area) const {
    const RECTL caption = {area.xLeft + 3, area.yBottom - 1, area.xRight, area.yTop + 1};
    RECTL used = area, free = area;
    used.xRight = free.xLeft = area.xLeft + (area.xRight - area.xLeft) * reading_->usedPerMille / kWhole;
    PaintPart(ps, used, kAccentColor, caption, reading_->caption, kAccentTextColor);
    PaintPart(ps, free, kFieldColor, caption, reading_->caption, kTextColor);
}

} // namespace traybar
