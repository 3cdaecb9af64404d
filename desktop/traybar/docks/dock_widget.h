// A tray: a row of buttons for objects of the desktop, kept in its dock file.
#pragma once

#include "desktop/traybar/docks/dock_file.h"
#include "desktop/traybar/widgets/tray.h"

#include <map>

namespace traybar {

class AppWidget;

class DockWidget : public Tray {
public:
    explicit DockWidget(const RECTL& area);
    ~DockWidget() override;

    // A number that no other dock of the process ever has, and never 0. Shadows know their dock by it.
    int32_t Identity() const { return identity_; }
    static DockWidget* WithIdentity(int32_t identity); // null once it is gone

    // Whether a tray has a button with this shadow that only other profiles know. With those, another object
    // of that number would appear as the button, too.
    static bool IsOfOtherProfiles(HOBJECT shadow);

    std::string Name() override; // tray 0 gets one, and is in use from then on
    void SetName(const std::string& name) override;

    // These three schedule a save. With a point, the new button comes before the first one whose
    // middle is to the right of it.
    void AddObject(HOBJECT object, const POINTL* at) override;
    void AddUniqueObject(HOBJECT object, const POINTL* at); // unless a button stands for it already
    void InsertButton(std::unique_ptr<StatusObject> button, const POINTL* at);

    // These three leave the shadows as they are.
    void RemoveObject(HOBJECT shadow);
    void RemoveDeadObjects();
    void Clear();

    void ShowNextTray(); // of those in use, if there is another

    DockWidgetConfig Contents();
    // A shadow that is missing, because the desktop uses other profiles, has no button but stays in the
    // contents. One that has been deleted does not.
    void SetContents(const DockWidgetConfig& contents);

    void SizeChanged() override;
    TextRef HelpTextId() override { return kTextCurrentTray; }
    void Click() override { ShowNextTray(); }
    void SaveRecord(WidgetRecord* record) override;
    bool RestoreRecord(const WidgetRecord& record) override;
    MRESULT DragOver(DRAGINFO* info, POINTL) override { return DockDragOver(info); }
    void Drop(DRAGINFO* info, POINTL at) override { DockDrop(info, at); }

    // For the row itself. The bar passes a drag over a button to that button, which calls these when the
    // pointer is near its sides.
    MRESULT DockDragOver(DRAGINFO* info);
    void DockDrop(DRAGINFO* info, POINTL at);

    AppWidget* dragButton = nullptr; // while the user drags one of its buttons

private:
    std::vector<AppWidget*> Buttons() const;
    std::unique_ptr<StatusObject> TakeOut(const StatusObject* button);
    void Remove(AppWidget* button);
    void Rearranged();

    const int32_t identity_;
    std::string name_;
    std::map<size_t, HOBJECT> missing_;      // by its place in the row
    std::optional<DockWidgetConfig> unread_; // its file could not be read, and stays while it holds just this
};

DockWidget* FindDock(int tray); // of the bar; null for any other number

} // namespace traybar
