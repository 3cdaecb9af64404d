// Creates the bar's widgets from their types or from their records in the configuration file. Only the
// factory knows all widget classes.
#pragma once

#include "desktop/traybar/widgets/widget.h"

namespace traybar {

// Creates a widget of the type `type`. Returns null if the factory has no class for this type. `bitmapId` is
// the number of the picture on a button; widgets that need no such number ignore it.
std::unique_ptr<StatusObject> CreateWidget(WidgetType type, const RECTL& rect, uint32_t bitmapId);
// Creates a widget from its record in the configuration file. Returns null if the factory has no class for
// the record's type, or if the widget refuses the record.
std::unique_ptr<StatusObject> CreateWidgetFromRecord(const WidgetRecord& record);

} // namespace traybar
