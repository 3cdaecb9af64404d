// The handler to which the viewer passes the events of widgets. While the hand tool is active, the user fills
// in the form, and each widget's kind (widgets/kind.h) deals with the events. While the form tool is active,
// tool/widget_editing.h deals with them.
#pragma once

namespace forms {

void RegisterWidgetHandler();

} // namespace forms
