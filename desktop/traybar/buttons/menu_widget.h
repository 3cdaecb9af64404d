// Buttons that open a menu of the desktop's objects, of the help folder, or of the trays.
#pragma once

#include "desktop/traybar/menu/popup_menu.h"
#include "desktop/traybar/widgets/command_widget.h"

class WPFolder;

namespace traybar {

// A button that opens a menu of the objects on the desktop. A derived class can open another menu in Click.
// If it does so with OpenMenu, DoCommand gets the identifier of the chosen item.
class MenuWidget : public CommandWidget, private MenuOwner {
public:
    using CommandWidget::CommandWidget;

    WidgetType Type() const override { return WidgetType::Menu; }
    void Detach() override { CloseMenu(); }
    TextRef HelpTextId() override { return kTextDesktopMenu; }
    bool HasMenu() override { return true; }
    void Command(uint16_t command) override { DoCommand(command); }
    void Click() override;

protected:
    virtual void DoCommand(uintptr_t /*id*/) {}

    void OpenMenu(std::unique_ptr<PopupMenu> menu);
    void CloseMenu();
    void Navigate(WPFolder* folder) const; // shows a menu of the folder's objects; opens the chosen one

private:
    void MenuClosed() override;
    void ItemChosen(MenuItem* item) override { DoCommand(item->id); }

    PopupMenu* menu_ = nullptr; // null while no menu is open
};

class AssistWidget : public MenuWidget {
public:
    using MenuWidget::MenuWidget;

    WidgetType Type() const override { return WidgetType::Assist; }
    TextRef HelpTextId() override { return kTextAssistance; }
    void Click() override;
};

class TrayWidget : public MenuWidget {
public:
    explicit TrayWidget(const RECTL& area) : MenuWidget(area, kBitmapTrays) {}

    WidgetType Type() const override { return WidgetType::TrayMenu; }
    TextRef HelpTextId() override { return kTextTrayMenu; }
    void Click() override;

private:
    void DoCommand(uintptr_t tray) override;
};

} // namespace traybar
