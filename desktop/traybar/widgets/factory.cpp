/*
 * Maps widget types to constructors through one table, so a new type needs only a new entry there.
 * CreateWidget builds a widget from a type, and CreateWidgetFromRecord uses it as the first step
 * in restoring a saved one. The caller owns the result, which is not yet part of the bar.
 */
#include "desktop/traybar/widgets/factory.h"

#include "desktop/traybar/buttons/task_widget.h"
#include "desktop/traybar/clock/clock_widget.h"
#include "desktop/traybar/docks/app_widget.h"
#include "desktop/traybar/docks/dock_widget.h"
#include "desktop/traybar/monitor/disk_widget.h"

namespace traybar {

namespace {

// Takes a bitmap number that it ignores, so that it has the same signature as WithBitmap and fits
// in the same table.
template <class Widget> std::unique_ptr<StatusObject> Plain(const RECTL& rect, uint32_t) {
    return std::make_unique<Widget>(rect);
}
template <class Widget> std::unique_ptr<StatusObject> WithBitmap(const RECTL& rect, uint32_t bitmapId) {
    return std::make_unique<Widget>(rect, bitmapId);
}

// The functions that create widgets, by type. There is none for WidgetType::Timer, because each clock creates
// its own timer widget.
constexpr struct {
    WidgetType type;
    std::unique_ptr<StatusObject> (*create)(const RECTL&, uint32_t);
} kClasses[] = {
    {WidgetType::Plain, Plain<StatusObject>},
    {WidgetType::Text, Plain<TextWidget>},
    {WidgetType::Button, Plain<ButtonWidget>},
    {WidgetType::Clock, Plain<ClockWidget>},
    {WidgetType::Command, WithBitmap<CommandWidget>},
    {WidgetType::Menu, WithBitmap<MenuWidget>},
    {WidgetType::Task, WithBitmap<TaskWidget>},
    {WidgetType::Assist, WithBitmap<AssistWidget>},
    {WidgetType::Disk, Plain<DiskWidget>},
    {WidgetType::Dock, Plain<DockWidget>},
    {WidgetType::App, Plain<AppWidget>},
    {WidgetType::TrayMenu, Plain<TrayWidget>},
};

} // namespace

std::unique_ptr<StatusObject> CreateWidget(WidgetType type, const RECTL& rect, uint32_t bitmapId) {
    for (const auto& known : kClasses)
        if (known.type == type) return known.create(rect, bitmapId);
    return nullptr;
}

std::unique_ptr<StatusObject> CreateWidgetFromRecord(const WidgetRecord& record) {
    // The bitmap number 0 is a placeholder. CommandWidget, for example, takes its real number from
    // the record in RestoreRecord, and loads no picture before that.
    std::unique_ptr<StatusObject> widget = CreateWidget(record.type, record.rect, 0);
    if (!widget) return nullptr;
    widget->id = record.id;
    // A refused widget is destroyed here, before the bar has seen it.
    if (!widget->RestoreRecord(record)) return nullptr;
    widget->clicked = record.clicked;
    return widget;
}

} // namespace traybar
