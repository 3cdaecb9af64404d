// The desktop classes TDShadow and TDFolder. Each button of a tray has a TDShadow, an object that leads to
// the object that the button opens. A TDFolder is an ordinary folder.
#include "desktop/traybar/base/guard.h"
#include "desktop/traybar/buttons/object_menu.h"
#include "desktop/traybar/docks/dock_widget.h"
#include "platform/desktop/pmwp/classes/files.h"
#include "platform/desktop/pmwp/classes/references.h"
#include "platform/desktop/pmwp/classes/som.h"

namespace traybar {

namespace {

// The shadow object that belongs to a button of a tray. The setup string DOCKOWNER contains the identity of
// the tray. When the shadow is deleted or moved away, it removes the button. It can call the tray directly,
// because a shell with a tray bar calls all objects on the thread of the bar.
class TDShadow : public WPShadow {
public:
    bool wpSetup(const SetupString& setup) override {
        somTraceMethod("shadow", "TDShadow", "");
        if (const auto owner = setup.Value("DOCKOWNER"))
            dockOwner_ = int32_t(strtol(owner->c_str(), nullptr, 10));
        return WPShadow::wpSetup(setup);
    }
    // Removes the command Duplicate from the context menu of a tray button's shadow object. This object is in
    // a hidden folder. A copy would be there, too, so the user would not see it.
    bool wpFilterPopupMenu(uint16_t command) override {
        somTraceMethod("shadow", "TDShadow", "");
        return !(dockOwner_ && command == WPMENUID_DUPLICATE) && WPShadow::wpFilterPopupMenu(command);
    }
    // Moves the shadow object to `folder`, and removes its button from the tray. But the button stays if
    // `folder` is the hidden folder <WP_NOWHERE>, in which the shadow objects of all buttons belong. For
    // example, a repair of the desktop can move a shadow object back there.
    bool wpMoveObject(WPFolder* folder) override {
        somTraceMethod("shadow", "TDShadow", "");
        if (folder->wpQueryObjectID() != kNowhereId) LeaveDock();
        return WPShadow::wpMoveObject(folder);
    }
    bool wpFree() override {
        somTraceMethod("shadow", "TDShadow", "");
        LeaveDock();
        return WPShadow::wpFree();
    }

private:
    void LeaveDock() {
        if (DockWidget* dock = DockWidget::WithIdentity(std::exchange(dockOwner_, 0)))
            Guarded([&] { dock->RemoveObject(wpQueryHandle()); });
    }

    int32_t dockOwner_ = 0;
};

struct M_TDShadow : Metaclass<TDShadow> {
    M_TDShadow() : Metaclass("TDShadow", "WPShadow") {}
};

struct M_TDFolder : Metaclass<WPFolder> {
    M_TDFolder() : Metaclass("TDFolder", "WPFolder") {}
    uint32_t wpclsQueryStyle() override { return CLSSTYLE_NEVERTEMPLATE; }
};

} // namespace

SOM_CLASS(TDShadow, M_TDShadow)
SOM_CLASS(TDFolder, M_TDFolder)

} // namespace traybar
