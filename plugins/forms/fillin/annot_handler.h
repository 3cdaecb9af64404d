// The viewer's handler for widgets. With the hand it lets the user fill the form in, by way of each widget's
// kind (widgets/kind.h); with the form tool it hands everything to that (tool/widget_editing.h).
#pragma once

namespace forms {

void RegisterWidgetHandler();

} // namespace forms
