// DockWidget is a tray: a row of buttons for desktop objects, which is stored in a file of its own.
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

    // Returns a number that identifies this tray. The number is never 0, and is not used again in this
    // process. The shadow objects of the buttons store this number to find their tray.
    int32_t Identity() const { return identity_; }
    static DockWidget* WithIdentity(int32_t identity); // returns null if that tray no longer exists

    // Whether the file of a tray contains `shadow` as the handle of a shadow object from another user
    // profile. All user profiles share these files. So a new shadow object in the current profile must not
    // get this handle. Otherwise, that tray would also show a button for the new object when its file is read
    // again.
    static bool IsOfOtherProfiles(HOBJECT shadow);

    // Returns the name of the tray. If tray 0 has no name yet, gives it the standard name, and marks it as in
    // use.
    std::string Name() override;
    void SetName(const std::string& name) override;

    // These functions add a button before the first one whose middle is to the right of `at`, or at the end
    // if `at` is null, and schedule a save.
    void AddObject(HOBJECT object, const POINTL* at) override;
    // Calls AddObject, unless the tray already has a button for `object`.
    void AddUniqueObject(HOBJECT object, const POINTL* at);
    void InsertButton(std::unique_ptr<StatusObject> button, const POINTL* at);

    // These functions remove buttons, but do not delete their shadow objects.
    void RemoveObject(HOBJECT shadow);
    void RemoveDeadObjects();
    void Clear();

    void ShowNextTray(); // skips trays that are not in use

    DockWidgetConfig Contents();
    // Replaces the buttons of the tray by new ones for the shadow objects in `contents`. A shadow that
    // belongs to another user profile than the present one gets no button, but Contents still returns it. A
    // deleted shadow is left out.
    void SetContents(const DockWidgetConfig& contents);

    void SizeChanged() override;
    TextRef HelpTextId() override { return kTextCurrentTray; }
    void Click() override { ShowNextTray(); }
    void SaveRecord(WidgetRecord* record) override;
    bool RestoreRecord(const WidgetRecord& record) override;
    MRESULT DragOver(DRAGINFO* info, POINTL) override { return DockDragOver(info); }
    void Drop(DRAGINFO* info, POINTL at) override { DockDrop(info, at); }

    // These functions handle objects that are dragged over the tray or dropped on it. A button of the tray
    // calls them, too, if the pointer is near its left or right side.
    MRESULT DockDragOver(DRAGINFO* info);
    void DockDrop(DRAGINFO* info, POINTL at);

    AppWidget* dragButton = nullptr;

private:
    std::vector<AppWidget*> Buttons() const;
    std::unique_ptr<StatusObject> TakeOut(const StatusObject* button);
    void Remove(AppWidget* button);
    void Rearranged();

    const int32_t identity_;
    std::string name_;
    std::map<size_t, HOBJECT> missing_; // shadows without a button, by their index in the tray
    // If the file of the tray could not be read, `unread_` contains what the tray contained at that time. As
    // long as the tray has the same contents, the file is not overwritten.
    std::optional<DockWidgetConfig> unread_;
};

DockWidget* FindDock(int tray); // returns null if the bar has no such tray

} // namespace traybar
