// The tray bar: a window along the top or bottom edge of the screen, with its widgets and options.
//
// A process has at most one StatusBar. Call its functions on the thread of its window. Create it with `new`.
// It is deleted when its window is destroyed. A scheduled save happens ten seconds after the last call of
// ScheduleSave.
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
    kIdFirstTray, // the other 15 trays have the next numbers
    kIdAssistance = 1024,
    kIdInbox,
    kIdClock,
};

enum : uint32_t {
    WMU_KILLPROCESS = 0x129A, // kills the process in mp1, normally after a question
    WMU_DELETEBAR = 0x129B,
};

class StatusBar {
public:
    // Creates the bar and its window, which is not visible yet, and reads the configuration file. Window()
    // returns 0 if the window could not be created.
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
    void SetResourceMask(uint32_t mask); // says which monitors may be shown
    void ScheduleSave();
    void WriteConfig(); // writes the files of all trays, too
    // Shows an error to the user after the current message of the window has been handled. Does nothing if
    // the same text is already waiting or shown.
    void Complain(TextId text);

    // Enables or disables the bar. If the options displayAlways and alwaysOnTop are both on, an enabled bar
    // reserves its strip of the work area.
    void Enable(bool on);
    bool IsEnabled() const;
    static inline void (*notify)(uint32_t enabled) = nullptr; // called at the end of each call of Enable

    WPObject* ownerObject = nullptr; // the bar's desktop object, which provides its context menu
    // Whether Ctrl was held when the user last pressed or released a mouse button on the bar, or clicked or
    // pressed a key in one of its menus. Ctrl may have been released before the click or key is handled.
    static inline bool clickedWithCtrl = false;
    // The bar's window. Its entry in the window list is removed when the process ends.
    static inline HWND listedWindow = 0;

    // --- Widgets ---
    WidgetVector& Objects() { return objects_; }
    StatusObject* PushObject(std::unique_ptr<StatusObject> widget);
    StatusObject* FindOrCreateObject(int id);
    void SizeObjects();
    // Removes `widget`, even from inside another widget, and schedules a save.
    void RemoveObject(StatusObject* widget);
    // Deletes a widget that was removed from its vector. The widget stays in memory until none of its
    // functions can be running. But the bar forgets it immediately, for example as the receiver of the next
    // menu command.
    void Retire(std::unique_ptr<StatusObject> widget);
    void MoveObjectButton(StatusObject* button, POINTL to);
    StatusObject* DraggedObject() const { return dragObject_; }

    // --- Trays, numbered from 0 ---
    Tray* FindTray(int tray) const; // returns null if there is no such tray
    int CurrentTray() const;
    int TrayCount() const; // counts only the trays in use
    void SelectTray(int tray);
    // Adds a tray and makes it the current one. If `name` is null, asks the user for the name. Returns the
    // tray's number, 0 if the name is empty, or -1 if all trays are in use.
    int AddTray(const char* name);
    std::string TrayName(int tray) const;
    void SetTrayName(int tray, const std::string& name);
    void RenameCurrentTray();
    void EnableTray(int tray, bool inUse);
    bool IsTrayEnabled(int tray) const;

    // --- The pointer, menus and the bubble ---
    void SetCapture(StatusObject* widget);
    void ReleaseCapture();
    // Draws a border around `widget` as the drop target. Null removes the border.
    void SetDropTarget(StatusObject* widget);
    // Tells the bar that `widget` has opened a menu. The bar then passes the next menu command to `widget`.
    // Pass null if no menu is open.
    void MenuOpened(StatusObject* widget);
    void SetMenuActive(bool active) { menuActive_ = active; }
    void ShowOwnerMenu(POINTL at);
    // Shows no bubble help for the next ten seconds, unless the user moves the pointer.
    void PostponeBubble();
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
    // Whether the user has moved the pointer over the bar. At first, the pointer lies in a corner of the
    // screen, and must not cause a bubble help.
    bool pointerHasCome_ = false;
    bool menuActive_ = false;
    bool slideIn_ = true;
    // The strip that the bar has reserved at one edge of the screen. The distance from this edge to the work
    // area is `marginBefore` without the strip, and `marginAfter` with it.
    struct Strip {
        BarPosition side;
        int32_t marginBefore, marginAfter;
    };
    std::optional<Strip> strip_;
};

extern StatusBar* TheBar; // null if there is no bar

// Posts the menu command `id` to the frontmost open view of a desktop object. If there is none, posts the
// command to the tray bar, which lets its `ownerObject` handle it.
void PostCommandToTopWindow(uint16_t id);

} // namespace traybar
