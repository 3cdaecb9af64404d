// The clock of the bar. Each click switches to the next mode: time, date or stopwatch. The stopwatch has a
// button of its own, and keeps running in the other modes.
#pragma once

#include "desktop/traybar/base/offscreen.h"
#include "desktop/traybar/widgets/widget.h"
#include "platform/profile/national.h"

namespace traybar {

class TimerWidget;

class ClockWidget : public ButtonWidget {
public:
    explicit ClockWidget(const RECTL& area);

    WidgetType Type() const override { return WidgetType::Clock; }
    WidgetVector* Objects() override { return &children_; }
    void Paint(HPS ps) override;
    void Tick() override { SetText(CurrentText()); }
    void SizeChanged() override;
    TextRef HelpTextId() override;
    TextRef HintTextId() override { return kTextHint; }
    void SaveRecord(WidgetRecord* record) override { record->data = mode_; }
    bool RestoreRecord(const WidgetRecord& record) override;
    void Click() override;

private:
    enum Mode : uint32_t { kTime = 1, kDate, kTimer };

    std::string CurrentText() const;
    void SetMode(uint32_t mode);
    int32_t Inset() const; // the width of the stopwatch's button, if it is visible
    void Render();

    const platform::NationalSettings national_ = platform::NationalSettings::Load();
    Mode mode_ = kTime;
    WidgetVector children_;
    TimerWidget* timer_;
    platform::OffscreenBitmap picture_;
    std::pair<std::string, bool> rendered_; // the text in `picture_`, and whether the clock was drawn pressed
};

} // namespace traybar
