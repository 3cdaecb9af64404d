// The button for a desktop object. Each button has a shadow of its own for the object, of the class TDShadow,
// in a hidden folder. The button disappears when the shadow is deleted or moved out of that folder.
#pragma once

#include "desktop/traybar/buttons/menu_widget.h"
#include "platform/desktop/object_handle.h"

namespace traybar {

class DockWidget;

inline constexpr char kShadowClass[] = "TDShadow";

// The width of a strip at the left and right side of a button. Objects that are dropped there get buttons of
// their own in the tray.
inline constexpr int32_t kButtonSide = 3;

class AppWidget : public MenuWidget {
public:
    // Creates a button for `target`, and a shadow object that leads to `target`. If `target` is null, call
    // RestoreRecord next, which uses an existing shadow.
    explicit AppWidget(const RECTL& area, WPObject* target = nullptr);

    HOBJECT Handle() const { return handle_; } // the handle of the shadow; 0 if it could not be created
    WPObject* Target();                        // returns null if the object no longer exists
    void SetDock(DockWidget* dock);            // `dock` is the tray with the button; null if it is in no tray

    WidgetType Type() const override { return WidgetType::App; }
    void Detach() override;
    void Paint(HPS ps) override;
    void SizeChanged() override {}
    bool IsVisible() const override; // false if the icon would not fit into the tray
    HPOINTER QueryIcon() override;
    TextRef HelpTextId() override;
    bool HasMenu() override;
    void Click() override;
    void ContextMenu(POINTL at) override;
    MRESULT DragOver(DRAGINFO* info, POINTL at) override;
    void Drop(DRAGINFO* info, POINTL at) override;
    void BeginDrag(POINTL at) override;
    void SaveRecord(WidgetRecord* record) override { record->data = handle_; }
    bool RestoreRecord(const WidgetRecord& record) override;
    bool HasLostObject() override { return !LockObject(); }
    void SwapObject(StatusObject& other) override;

private:
    void DoCommand(uintptr_t command) override;
    bool LockObject(); // finds the object if necessary; returns false if it no longer exists
    bool IsAtSide(POINTL at) const;
    bool Takes(DRAGINFO* info);

    WPObject* object_; // the shadow, or the target itself if the shadow could not be created
    HOBJECT handle_ = 0;
    DockWidget* dock_ = nullptr;
};

} // namespace traybar
