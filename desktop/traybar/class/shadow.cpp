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
    // Removes the command Duplicate from the menu of a button's shadow. The copy would lie in the hidden
    // folder, out of the user's sight.
    bool wpFilterPopupMenu(uint16_t command) override {
        somTraceMethod("shadow", "TDShadow", "");
        return !(dockOwner_ && command == WPMENUID_DUPLICATE) && WPShadow::wpFilterPopupMenu(command);
    }
    // Removes the shadow's button from the tray if the shadow is moved to another folder. But the button
    // stays if the shadow is moved to the hidden folder for such shadows. For example, a repair of the
    // desktop can move a shadow back there.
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
