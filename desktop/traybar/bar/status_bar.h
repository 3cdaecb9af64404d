// The bar: one window along the top or bottom edge of the screen, its widgets and its options.
//
// A process has one at most, and uses it on the thread of its window only, so there is no lock. It is
// made with `new` and ends when its window is destroyed. Changes are saved ten seconds after the last one.
#pragma once

#include "desktop/traybar/widgets/widget.h"
#include "platform/windows/controls/bubble.h"
#include "platform/windows/message.h"

class WPObject;

namespace traybar {

class Tray;

enum WidgetId : uint16_t {
    kIdDesktopMenu = 1000,
    kIdWindowList,
    kIdLockup,
    kIdShutdown,
    kIdCloseBar,
    kIdFind,
    kIdMonitor,
    kIdTrayMenu,
    kIdFirstTray, // and 15 more
    kIdAssistance = 1024,
    kIdInbox,
    kIdClock,
};

enum : uint32_t {
    WMU_KILLPROCESS = 0x129A, // mp1: the process. Asks first
    WMU_DELETEBAR = 0x129B,
};

class StatusBar {
public:
    // Reads the configuration. The bar is enabled, and its window still hidden; 0 if there can be none.
    explicit StatusBar(HWND parent);
    StatusBar(const StatusBar&) = delete;
    StatusBar& operator=(const StatusBar&) = delete;

    HWND Window() const { return hwnd_; }
    int32_t Height() const { return options_.iconSize + 6; }
    int32_t TextWidth(const std::string& text) const;

    // --- Options. Of these only SetIconSize schedules a save ---
    const BarOptions& Options() const { return options_; }
    void SetPosition(BarPosition position);
    void SetIconSize(uint16_t size);
    void SetAlwaysOnTop(bool on);
    void SetDisplayAlways(bool on);
    void EnableBubbleHelp(bool on);
    void SetLockupShutdown(bool confirm) { options_.confirmLockupShutdown = confirm; }
    void SetResourceMask(uint32_t mask); // the monitor gets SizeChanged
    void ScheduleSave();
    void WriteConfig();         // the dock files too
    void Complain(TextId text); // by ConfigMessage, after the current message; not again while that shows

    // A disabled bar is not on the screen. Only a bar that is enabled, always shown and always on
    // top reserves its strip of the screen; all setters maintain that.
    void Enable(bool on);
    bool IsEnabled() const;
    static inline void (*notify)(uint32_t enabled) = nullptr; // called by every Enable

    WPObject* ownerObject = nullptr; // its menu is the bar's
    bool clickedWithCtrl = false;    // the latest time, although the click may be handled later
    // The window whose entry in the window list is removed when the process ends.
    static inline HWND listedWindow = 0;

    // --- Widgets ---
    WidgetVector& Objects() { return objects_; }
    StatusObject* PushObject(std::unique_ptr<StatusObject> widget);
    StatusObject* FindOrCreateObject(int id);
    void SizeObjects();
    void RemoveObject(StatusObject* widget); // at any depth; schedules a save
    // For a widget that was taken out of its vector: the bar forgets it, and deletes it when that is safe.
    void Retire(std::unique_ptr<StatusObject> widget);
    void MoveObjectButton(StatusObject* button, POINTL to);
    StatusObject* DraggedObject() const { return dragObject_; }

    // --- Trays, numbered from 0 ---
    Tray* FindTray(int tray) const; // null for any other number
    int CurrentTray() const;
    int TrayCount() const; // of those in use
    void SelectTray(int tray);
    // Asks for the name if it is null. Returns the tray; 0 for an empty name; -1 if all are in use.
    int AddTray(const char* name);
    std::string TrayName(int tray) const;
    void SetTrayName(int tray, const std::string& name);
    void RenameCurrentTray();
    void EnableTray(int tray, bool inUse);
    bool IsTrayEnabled(int tray) const;

    // --- The pointer, menus and the bubble ---
    void SetCapture(StatusObject* widget);
    void ReleaseCapture();
    void SetDropTarget(StatusObject* widget); // draws a border around it; null for none
    void MenuOpened(StatusObject* widget);    // it gets the next command; null if no menu is open
    void SetMenuActive(bool active) { menuActive_ = active; }
    void ShowOwnerMenu(POINTL at);
    void PostponeBubble(); // for ten seconds, while something opens
    void DestroyBubble();

private:
    using MouseEvent = void (StatusObject::*)(POINTL);

    // status_bar.cpp
    void SetDefaults();
    bool ReadConfig();
    void FillTrays();
    void End();
    static void AtExit(uint32_t reason);

    // placement.cpp
    void OpenSharedBlock();
    void WriteSharedBlock(const RECTL& place) const;
    RECTL ComputeBarRect(RECTL* workArea);
    void Place();
    void FollowScreen();
    void Restack();

    // layout.cpp
    void CreateMissingTrays();
    void PlaceWidget(int id, int32_t left, int32_t right);
    int32_t PlaceLeftWidgets();
    int32_t PlaceRightWidgets();
    void Forget(StatusObject* widget);

    // window.cpp
    static MRESULT StatusWindowProc(HWND window, uint32_t message, MPARAM mp1, MPARAM mp2);
    MRESULT Handle(uint32_t message, MPARAM mp1, MPARAM mp2);
    void CreateStatusWindow();
    void AttachWindow();
    void OnTimer();
    void SetTimer(bool quick);
    void HideOrShow(bool pointerInside);
    void OnPaint();
    void Paint(HPS ps, const RECTL& update);

    // pointer.cpp
    bool HandlePointer(uint32_t message, POINTL at, uint16_t keys);
    void DispatchMouse(POINTL at, MouseEvent event);
    void SendMouseEvent(StatusObject* widget, POINTL at, MouseEvent event);
    void CancelPress();
    void OnMenuEnd(HWND menu);
    void OnCommand(uint16_t id);
    void BeginDrag(POINTL at);
    MRESULT DragOver(DRAGINFO* info, POINTL at);
    void Drop(DRAGINFO* info, POINTL at);

    // bubble.cpp
    void WatchPointer(POINTL at, bool overBar);
    void ShowBubble(StatusObject* widget);

    HWND hwnd_ = 0, hwndParent_, ownerMenu_ = 0;
    BarOptions options_;
    WidgetVector objects_;
    StatusObject *captureObject_ = nullptr, *bubbleObject_ = nullptr, *menuObject_ = nullptr,
                 *dropTarget_ = nullptr, *dragObject_ = nullptr;
    TextRef bubbleTextId_;
    platform::Bubble bubble_;
    POINTL lastPointer_ = {}, screenSize_ = {};
    uint32_t lastMoveTime_;
    std::optional<uint32_t> saveDue_;
    bool isTimerQuick_ = false;
    std::vector<TextId> complaints_;
    bool pointerHasCome_ = false; // until the user moves it, it lies in a corner of the bar
    bool menuActive_ = false;
    bool slideIn_ = true;
    // What it has taken from the work area: how far that was from the screen's edge, and is now.
    struct Strip {
        BarPosition side;
        int32_t marginBefore, marginAfter;
    };
    std::optional<Strip> strip_;
};

extern StatusBar* TheBar; // null while there is none

// Posts a command to the frontmost open view of the shell, else to the object that owns the bar.
void PostCommandToTopWindow(uint16_t id);

} // namespace traybar
