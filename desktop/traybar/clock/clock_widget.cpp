/*
 * Shows the time, the date or a stopwatch in one button of the bar. The text is computed anew at
 * each tick and change of mode, and drawn into a bitmap that is kept until the text, the pressed
 * state, the mode or the size changes; painting copies that bitmap. The stopwatch is a child
 * widget, visible only in its own mode. It derives its time from the system's millisecond counter
 * when asked, so it needs no ticks to keep running.
 */
#include "desktop/traybar/clock/clock_widget.h"

#include "desktop/traybar/bar/status_bar.h"
#include "desktop/traybar/base/look.h"
#include "desktop/traybar/buttons/menu_widget.h"
#include "desktop/traybar/clock/clock_texts.h"
#include "platform/control/clock.h"
#include "platform/windows/drawing/bitmap.h"
#include "platform/windows/queue.h"

#include <ctime>

namespace traybar {

// The stopwatch of the clock, and its button, which opens a menu with the commands for the stopwatch.
class TimerWidget : public MenuWidget {
public:
    TimerWidget() : MenuWidget({}, kBitmapTimer) { visible = false; }

    WidgetType Type() const override { return WidgetType::Timer; }
    TextRef HelpTextId() override { return kTextTimerOptions; }

    void Click() override {
        auto menu = std::make_unique<PopupMenu>();
        for (TextId command : {started_ ? kTextStopTimer : kTextStartTimer, kTextResetTimer})
            menu->AddItem(std::make_unique<MenuItem>(0, command, LoadText(command)));
        OpenMenu(std::move(menu));
    }

    // Unsigned subtraction stays right when the counter wraps round to 0: from 4,294,967,290 to 4
    // it gives 10 milliseconds.
    uint32_t Elapsed() const { return before_ + (started_ ? WinGetCurrentTime() - *started_ : 0); }

private:
    void DoCommand(uintptr_t command) override {
        // A reset lets a running stopwatch run on from 0, and leaves a stopped one stopped.
        const bool runs = command == kTextStartTimer || (started_ && command != kTextStopTimer);
        // Elapsed() needs the old started_, so this has to come before the next line.
        before_ = command == kTextResetTimer ? 0 : Elapsed();
        started_ = runs ? std::optional(WinGetCurrentTime()) : std::nullopt;
    }

    uint32_t before_ = 0;             // the milliseconds at the latest start, stop or reset
    std::optional<uint32_t> started_; // the time of the latest start or reset; empty while stopped
};

namespace {

constexpr int32_t kMargin = 2;

// Draws text in green on black, like a digital display.
void DrawPrettyText(HPS ps, RECTL area, const std::string& text) {
    for (int32_t color : {CLR_BLACK, CLR_WHITE}) {
        WinDrawBorder(ps, &area, 1, 1, color, DB_STANDARD);
        WinInflateRect(&area, -1, -1);
    }
    WinDrawText(ps, -1, text.c_str(), &area, CLR_GREEN, CLR_BLACK, DT_CENTER | DT_VCENTER | DT_ERASERECT);
}

} // namespace

ClockWidget::ClockWidget(const RECTL& area) : ButtonWidget(area) {
    auto timer = std::make_unique<TimerWidget>();
    timer_ = timer.get();
    children_.push_back(std::move(timer));
    text = CurrentText();
}

std::string ClockWidget::CurrentText() const {
    if (mode_ == kTimer) return FormatStopwatch(timer_->Elapsed(), national_.timeSeparator);
    const time_t now = platform::Seconds();
    std::tm local = {};
    tzset(); // the user may have changed the time zone since the desktop was started
    localtime_r(&now, &local);
    // tm_year counts from 1900 and tm_mon from 0.
    if (mode_ == kDate) return national_.Date(local.tm_year + 1900, local.tm_mon + 1, local.tm_mday);
    const std::string half = national_.HalfOfDay(local.tm_hour);
    return national_.Time(local.tm_hour, local.tm_min, local.tm_sec) + (half.empty() ? "" : ' ' + half);
}

// The stopwatch's button is a square as high as the clock, so its width follows from the height.
int32_t ClockWidget::Inset() const { return mode_ == kTimer ? rect.yTop - rect.yBottom + 1 : 0; }

void ClockWidget::Render() {
    RECTL area = {0, 0, rect.xRight - rect.xLeft - Inset() - 2 * kMargin,
                  rect.yTop - rect.yBottom - 2 * kMargin};
    if (area.xRight <= 0 || area.yTop <= 0) return;
    if (!picture_) picture_ = PictureFor(TheBar->Window(), area.xRight, area.yTop);
    if (!picture_) return;
    const int32_t ground = pressed ? kPressedColor : kBarColor;
    WinFillRect(picture_.Space(), &area, ground);
    if (HasSwitch("TDUSEPRETTYCLOCK"))
        DrawPrettyText(picture_.Space(), area, text);
    else
        WinDrawText(picture_.Space(), -1, text.c_str(), &area, kTextColor, ground, DT_CENTER | DT_VCENTER);
    rendered_ = {text, pressed};
}

void ClockWidget::Paint(HPS ps) {
    DrawFrame(ps);
    if (!picture_ || rendered_ != std::pair(text, pressed)) Render();
    // A pressed clock appears one pixel further right and down.
    const POINTL at = {rect.xLeft + Inset() + kMargin + pressed, rect.yBottom + kMargin - pressed};
    if (picture_) WinDrawBitmap(ps, picture_.Bitmap(), nullptr, &at);
}

void ClockWidget::SizeChanged() {
    timer_->rect = {rect.xLeft, rect.yBottom, rect.xLeft + rect.yTop - rect.yBottom, rect.yTop};
    timer_->SizeChanged();
    picture_ = {};
}

TextRef ClockWidget::HelpTextId() {
    return mode_ == kDate ? kTextDate : mode_ == kTimer ? kTextTimer : kTextTime;
}

void ClockWidget::SetMode(uint32_t mode) {
    // Whatever is neither date nor stopwatch becomes the time. So a click in stopwatch mode, which
    // passes 3 + 1 = 4, goes round to the time, and so does a record with an unknown mode.
    mode_ = mode == kDate || mode == kTimer ? Mode(mode) : kTime;
    timer_->visible = mode_ == kTimer;
    text = CurrentText();
    // The room for the text depends on the mode, so the old bitmap may have the wrong width.
    picture_ = {};
}

bool ClockWidget::RestoreRecord(const WidgetRecord& record) {
    SetMode(record.data);
    return true;
}

void ClockWidget::Click() {
    SetMode(mode_ + 1);
    Invalidate();
    TheBar->ScheduleSave();
}

} // namespace traybar
