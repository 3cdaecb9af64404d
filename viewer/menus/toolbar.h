// The application's toolbar: a row of buttons that every document window shows in a view of its own.
//
//     UIToolButton* button = UIToolButtonNew(name, icon, false, false);
//     UIToolButtonSetExecuteProc(button, Count, 0);
//     UIToolBarAddButton(toolbar, button, true, UIToolBarGetButtonByName(toolbar, atom::endToolsGroup));
//
// A button belongs to the code that created it.
#pragma once

#include "viewer/menus/command_procs.h"

// The kinds of windows in which a button is shown. A button can have both flags.
inline constexpr int16_t kToolButtonInternal = 1; // in the viewer's own windows
inline constexpr int16_t kToolButtonExternal = 2; // with a document in another program's window

// --- Buttons ---------------------------------------------------------------------

VELX_API UIToolButton* UIToolButtonNew(RTAtom name, UIIcon icon, RTBool longOnly, RTBool isSeparator);
VELX_API void UIToolButtonDestroy(UIToolButton* button);
VELX_API void UIToolButtonRemove(UIToolButton* button); // removes the button from its toolbar

VELX_API RTAtom UIToolButtonGetName(UIToolButton* button);
VELX_API UIIcon UIToolButtonGetIcon(UIToolButton* button);
VELX_API RTBool UIToolButtonGetLongOnly(UIToolButton* button);
VELX_API RTBool UIToolButtonIsSeparator(UIToolButton* button);
VELX_API const char* UIToolButtonGetHelpText(UIToolButton* button); // null when there is none
VELX_API void UIToolButtonSetHelpText(UIToolButton* button, const char* text);
VELX_API int16_t UIToolButtonGetLocation(UIToolButton* button);
// Sets `location`, the kinds of windows in which `button` is shown. Call this before the button is added to
// the toolbar.
VELX_API void UIToolButtonSetLocation(UIToolButton* button, int16_t location);
VELX_API RTWord UIToolButtonGetServerData(UIToolButton* button);
VELX_API void UIToolButtonSetServerData(UIToolButton* button, RTWord serverData);

VELX_API void UIToolButtonSetExecuteProc(UIToolButton* button, UIExecuteProc procedure, RTWord clientData);
VELX_API void UIToolButtonSetComputeEnabledProc(UIToolButton* button, UIComputeEnabledProc procedure,
                                                RTWord clientData);
VELX_API void UIToolButtonSetComputeMarkedProc(UIToolButton* button, UIComputeMarkedProc procedure,
                                               RTWord clientData);
// These functions work like those for menu items, such as UIMenuItemIsEnabled, with two differences. A button
// without an execute procedure is disabled, and running a button does not refresh the toolbar.
VELX_API RTBool UIToolButtonIsEnabled(UIToolButton* button);
VELX_API RTBool UIToolButtonIsMarked(UIToolButton* button);
VELX_API void UIToolButtonExecute(UIToolButton* button);
// Whether pressing `button` now could change what the window of `doc` shows. Returns false for the buttons of
// plug-ins.
VELX_API RTBool UIToolButtonLeavesPage(UIToolButton* button, UIDoc* doc);

// Returns the number of buttons in front of `button` that are shown in the kinds of windows in `locations`,
// such as kToolButtonInternal.
VELX_API int32_t UIToolButtonGetIndexByLocation(UIToolButton* button, int16_t locations);
VELX_API int32_t UIToolButtonGetIndex(UIToolButton* button);
VELX_API int32_t UIToolButtonGetExternalIndex(UIToolButton* button);

// --- The toolbar -----------------------------------------------------------------

VELX_API UIToolBar* UIToolBarNew();
VELX_API void UIToolBarDestroy(UIToolBar* toolbar); // also destroys the viewer's own buttons
VELX_API RTWord UIToolBarGetServerData(UIToolBar* toolbar);

// Adds `button` in front of `other` if `before` is true, and behind it otherwise. If `other` is null,
// `button` becomes the first or the last one. Does nothing if `other` is not in the toolbar.
VELX_API void UIToolBarAddButton(UIToolBar* toolbar, UIToolButton* button, RTBool before,
                                 UIToolButton* other);
VELX_API void UIToolBarRemoveButton(UIToolBar* toolbar, UIToolButton* button);
VELX_API int32_t UIToolBarGetNumButtons(UIToolBar* toolbar);
VELX_API UIToolButton* UIToolBarGetButtonByName(UIToolBar* toolbar, RTAtom name);
VELX_API UIToolButton* UIToolBarGetButtonByServerData(UIToolBar* toolbar, RTWord serverData);

using UIToolButtonEnumProc = RTBool (*)(UIToolButton* button, RTWord clientData); // returns false to stop
VELX_API void UIToolBarEnumButtonsByLocation(UIToolBar* toolbar, int16_t locations,
                                             UIToolButtonEnumProc procedure, RTWord clientData);
VELX_API void UIToolBarEnumButtons(UIToolBar* toolbar, UIToolButtonEnumProc procedure, RTWord clientData);

VELX_API void UIToolBarShow(UIToolBar* toolbar);
VELX_API void UIToolBarHide(UIToolBar* toolbar);
VELX_API RTBool UIToolBarIsVisible(UIToolBar* toolbar);
VELX_API RTBool UIToolBarIsRoomFor(UIToolBar* toolbar, int16_t buttons, int16_t separators);
VELX_API void UIToolBarGetFrame(UIToolBar* toolbar, UIRect* frame);

// Redraws the buttons that have become enabled, disabled, marked or unmarked since they were drawn, in all
// windows that show the toolbar.
VELX_API void UIToolBarUpdateButtonStates(UIToolBar* toolbar);
// Call these functions before and after a group of changes to the toolbar. Such groups can be nested. At the
// end of the outermost group, UIToolBarResumeUpdates updates the states of all buttons. Within a group, you
// can still call UIToolBarUpdateButtonStates, which updates the buttons at once.
VELX_API void UIToolBarSuspendUpdates(UIToolBar* toolbar);
VELX_API void UIToolBarResumeUpdates(UIToolBar* toolbar);

// The procedures that the shell registers for the toolbar. Any of them may be null.
struct UIToolBarServer {
    RTWord (*newToolBar)(UIToolBar* toolbar) = nullptr;
    void (*destroyToolBar)(UIToolBar* toolbar) = nullptr;
    void (*updateButtonStates)(UIToolBar* toolbar) = nullptr;
    RTBool (*isRoomFor)(UIToolBar* toolbar, int16_t buttons, int16_t separators) = nullptr;
    void (*show)(UIToolBar* toolbar) = nullptr;
    void (*hide)(UIToolBar* toolbar) = nullptr;
    // Called when a button was added, but only for buttons in the viewer's own windows.
    void (*buttonAdded)(UIToolBar* toolbar, UIToolButton* button) = nullptr;
    void (*buttonRemoved)(UIToolBar* toolbar, UIToolButton* button) = nullptr;
    void (*getFrame)(UIToolBar* toolbar, UIRect* frame) = nullptr;
    RTWord (*newButton)(UIToolButton* button) = nullptr;
    void (*destroyButton)(UIToolButton* button) = nullptr;
    RTBool (*isVisible)(UIToolBar* toolbar) = nullptr;
};
VELX_API void UIToolBarRegisterServer(const UIToolBarServer* server); // only the pointer is kept

// --- Views of the class "UIToolBarView" --------------------------------------------

inline constexpr int32_t kToolBarThickness = 29;
enum UIToolBarSide : int16_t { kToolBarTop, kToolBarRight, kToolBarLeft, kToolBarBottom };

// The creation data of a view that shows the toolbar. The new view adds itself to `toolbar`.
struct UIToolBarViewParams {
    UIToolBar* toolbar;
    UIDoc* doc; // may be null
    RTBool external;
};

struct UIToolBarViewButton {
    UIToolButton* button;
    int32_t index;
};
// The index of a button that stands alone at the far end of the bar.
inline constexpr int32_t kToolBarFarEnd = -1;

enum UIToolBarViewValue : int32_t {
    kToolBarViewAddButton,    // set: UIToolBarViewButton*
    kToolBarViewRemoveButton, // set: UIToolButton*
    kToolBarViewHideButton,   // set: an index
    kToolBarViewShowButton,   // set: an index
    kToolBarViewSide,         // set and get: UIToolBarSide; new views take the side that was set last
    kToolBarViewMovable,      // set
    kToolBarViewRefresh,      // set
    kToolBarViewExternal = 9, // get
    kToolBarViewDoc = 1000,   // set: UIDoc*
};

// Adds a view to the toolbar. The view gets all buttons, and is notified when buttons are added or removed.
VELX_API void UIToolBarAddView(UIToolBar* toolbar, UIView* view);
VELX_API void UIToolBarRemoveView(UIToolBar* toolbar, UIView* view);
VELX_API UIToolButton* UIToolBarViewGetButtonAtPoint(UIView* view, int32_t x, int32_t y);

namespace viewer {
void RegisterToolBarViewClass();
} // namespace viewer
