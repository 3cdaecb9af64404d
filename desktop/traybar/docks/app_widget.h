// The button for an object of the desktop. It holds a shadow of its own, of the class TDShadow, which lies
// in the hidden folder. When that is deleted or moved away it tells the dock, and the button goes.
#pragma once

#include "desktop/traybar/buttons/menu_widget.h"
#include "platform/desktop/objects.h"

namespace traybar {

class DockWidget;

inline constexpr char kShadowClass[] = "TDShadow";

// What is dropped within so many pixels of a button's left or right side goes into the row.
inline constexpr int32_t kButtonSide = 3;

class AppWidget : public MenuWidget {
public:
    // Makes the shadow. Without a target it takes one that exists, in RestoreRecord.
    explicit AppWidget(const RECTL& area, WPObject* target = nullptr);

    HOBJECT Handle() const { return handle_; } // of the shadow; 0 if none could be made
    WPObject* Target();                        // null when it is gone
    void SetDock(DockWidget* dock);            // null if it lies on the bar itself, or nowhere

    WidgetType Type() const override { return WidgetType::App; }
    void Detach() override;
    void Paint(HPS ps) override;
    void SizeChanged() override {}
    bool IsVisible() const override; // not if its icon would reach beyond the dock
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
    bool LockObject(); // whether `object_` can be used
    bool IsAtSide(POINTL at) const;
    bool Takes(DRAGINFO* info);

    WPObject* object_; // the shadow, or the target itself if there is none
    HOBJECT handle_ = 0;
    DockWidget* dock_ = nullptr;
};

} // namespace traybar
