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

    // Returns a number that identifies this tray, and is never 0 or used again in this process. The shadows
    // behind the buttons store it to find their tray.
    int32_t Identity() const { return identity_; }
    static DockWidget* WithIdentity(int32_t identity); // returns null if that tray no longer exists

    // Whether a tray contains the handle `shadow` for a shadow that exists only in other user profiles. A new
    // shadow with such a handle would appear as a button when the trays are loaded again.
    static bool IsOfOtherProfiles(HOBJECT shadow);

    // Returns the name of the tray. If tray 0 has no name yet, gives it the standard name, and marks it as in
    // use.
    std::string Name() override;
    void SetName(const std::string& name) override;

    // These functions add a button before the first one whose middle is to the right of `at`, or at the end
    // if `at` is null, and schedule a save.
    void AddObject(HOBJECT object, const POINTL* at) override;
    // Adds no button if the tray already has one for `object`.
    void AddUniqueObject(HOBJECT object, const POINTL* at);
    void InsertButton(std::unique_ptr<StatusObject> button, const POINTL* at);

    // These functions remove buttons, but not the shadows behind them.
    void RemoveObject(HOBJECT shadow);
    void RemoveDeadObjects();
    void Clear();

    void ShowNextTray(); // skips trays that are not in use

    DockWidgetConfig Contents();
    // Replaces the buttons of the tray. A shadow that is missing because the desktop uses other user profiles
    // gets no button, but Contents still returns it. A deleted shadow is dropped.
    void SetContents(const DockWidgetConfig& contents);

    void SizeChanged() override;
    TextRef HelpTextId() override { return kTextCurrentTray; }
    void Click() override { ShowNextTray(); }
    void SaveRecord(WidgetRecord* record) override;
    bool RestoreRecord(const WidgetRecord& record) override;
    MRESULT DragOver(DRAGINFO* info, POINTL) override { return DockDragOver(info); }
    void Drop(DRAGINFO* info, POINTL at) override { DockDrop(info, at); }

    // These functions handle objects that are dragged over the tray or dropped on it, or near the left or
    // right side of a button.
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
    // The contents that the tray has got because its file could not be read. The file is not overwritten
    // until the contents of the tray differ from these.
    std::optional<DockWidgetConfig> unread_;
};

DockWidget* FindDock(int tray); // returns null if the bar has no such tray

} // namespace traybar
