// The button for the list of windows. With Ctrl held, it lists processes, and kills the chosen one, normally
// after a question. This works only if the environment variable KILLFEATUREENABLED or TDKILLFEATUREENABLED is
// defined.
#pragma once

#include "desktop/traybar/buttons/menu_widget.h"

namespace traybar {

class TaskWidget : public MenuWidget {
public:
    using MenuWidget::MenuWidget;

    WidgetType Type() const override { return WidgetType::Task; }
    TextRef HelpTextId() override { return kTextWindowList; }
    void Click() override;

private:
    void DoCommand(uintptr_t entryOrProcess) override;

    bool killMode_ = false;
};

} // namespace traybar
