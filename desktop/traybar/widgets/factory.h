// The only place that knows all widget classes.
#pragma once

#include "desktop/traybar/widgets/widget.h"

namespace traybar {

// Null for a type that has no class. Only buttons with a picture use `bitmapId`.
std::unique_ptr<StatusObject> CreateWidget(WidgetType type, const RECTL& rect, uint32_t bitmapId);
// Also null when the widget refuses the record.
std::unique_ptr<StatusObject> CreateWidgetFromRecord(const WidgetRecord& record);

} // namespace traybar
