// The handler for the events of widgets. While the hand tool is active, each widget's kind (widgets/kind.h)
// deals with them. While the form tool is active, tool/widget_editing.h does.
#pragma once

namespace forms {

void RegisterWidgetHandler();

} // namespace forms
