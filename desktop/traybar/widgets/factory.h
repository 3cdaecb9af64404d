// Creates the bar's widgets.
#pragma once

#include "desktop/traybar/widgets/widget.h"

namespace traybar {

// Creates a widget. Returns null if there is no class for widgets of this type. `bitmapId` is the picture on
// a button; other widgets ignore it.
std::unique_ptr<StatusObject> CreateWidget(WidgetType type, const RECTL& rect, uint32_t bitmapId);
// Creates a widget from its record in the configuration file. Returns null if there is no class for widgets
// of its type, or if the widget refuses the record.
std::unique_ptr<StatusObject> CreateWidgetFromRecord(const WidgetRecord& record);

} // namespace traybar
