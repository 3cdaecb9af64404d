// The toolbar and its buttons.
#include "support/atom.h"
#include "support/error.h"
#include "support/extensions/extension.h"
#include "support/notifications.h"
#include "viewer/base/calls.h"
#include "viewer/base/icons.h"
#include "viewer/base/preferences.h"
#include "viewer/base/strings.h"
#include "viewer/base/system.h"
#include "viewer/menus/toolbar_records.h"
#include "viewer/view/view.h"

#include <algorithm>
#include <memory>

using namespace viewer;

// Keeps the ordered list of toolbar buttons and reports its changes to a registered table of shell
// procedures and to the views that show the bar. A button is created first, gets its location,
// command and help text, and is then added to a toolbar, which passes it to the shell and to each
// attached view. Links run both ways: the toolbar lists its buttons, and a button points back to
// its toolbar, so adding, removing and destroying must keep the two in step. Button states are not
// stored here but computed from the command when asked. Opening or closing a document, or ending
// the outermost suspended group, makes the shell and the views update them.
static const UIToolBarServer* registeredServer;

void UIToolBarRegisterServer(const UIToolBarServer* server) { registeredServer = server; }

// Falls back to a table whose procedures are all null, so callers need only test the procedure
// they want. The table is looked up on each call, so a server registered later takes effect from
// the next call.
static const UIToolBarServer& Server() {
    static constexpr UIToolBarServer none;
    return registeredServer ? *registeredServer : none;
}

// --- Buttons ---------------------------------------------------------------------

void viewer::AddBuiltInButton(UIToolBar* toolbar, const BuiltInButton& description, UIToolButton* before) {
    const bool isSeparator = !description.command.execute.procedure;
    const UIIcon icon = isSeparator ? 0 : UISysGetStandardIcon(description.icon);
    UIToolButton* button = UIToolButtonNew(RTAtomFromString(description.name), icon, false, isSeparator);
    button->isBuiltIn = true;
    // The location and command must be set before UIToolBarAddButton below, which uses the
    // location to decide whether the shell and the views get the button.
    button->location = description.location;
    button->command = description.command;
    button->leavesPage = description.leavesPage;
    if (!isSeparator) button->helpText = Text(description.help);
    // With a null `before`, both arguments say "not before anything", which puts the button at the
    // end.
    UIToolBarAddButton(toolbar, button, before != nullptr, before);
}

UIToolButton* UIToolButtonNew(RTAtom name, UIIcon icon, RTBool longOnly, RTBool isSeparator) {
    if (!icon && !isSeparator) icon = UISysGetStandardIcon(kIconUnknownButton);
    // The deleter is the full destroy function, so if the shell's procedure throws, the button is
    // also taken out of the views and reported as destroyed.
    std::unique_ptr<UIToolButton, decltype(&UIToolButtonDestroy)> button(
        new UIToolButton{name, icon, longOnly != 0, isSeparator != 0}, UIToolButtonDestroy);
    if (const auto create = Server().newButton) button->serverData = create(button.get());
    return button.release();
}

void UIToolButtonDestroy(UIToolButton* button) {
    if (!button) return;
    // The button leaves its toolbar first, which tells the attached views. ForgetButtonInViews
    // then covers views that still show it although it is in no toolbar.
    UIToolButtonRemove(button);
    ForgetButtonInViews(button);
    // Frees the record at the end of the function, after the shell's procedure has had a last look
    // at a button that is still intact.
    const std::unique_ptr<UIToolButton> owned(button);
    if (const auto destroy = Server().destroyButton) destroy(button);
}

// Does nothing for a button without a toolbar, because UIToolBarRemoveButton returns at once when
// the toolbar is null.
void UIToolButtonRemove(UIToolButton* button) { UIToolBarRemoveButton(button->toolbar, button); }

RTAtom UIToolButtonGetName(UIToolButton* button) { return button->name; }
UIIcon UIToolButtonGetIcon(UIToolButton* button) { return button->icon; }
RTBool UIToolButtonGetLongOnly(UIToolButton* button) { return button->isLongOnly; }
RTBool UIToolButtonIsSeparator(UIToolButton* button) { return button->isSeparator; }
int16_t UIToolButtonGetLocation(UIToolButton* button) { return button->location; }
void UIToolButtonSetLocation(UIToolButton* button, int16_t location) { button->location = location; }
RTWord UIToolButtonGetServerData(UIToolButton* button) { return button->serverData; }
void UIToolButtonSetServerData(UIToolButton* button, RTWord serverData) { button->serverData = serverData; }

const char* UIToolButtonGetHelpText(UIToolButton* button) {
    // The pointer leads into the button's own string, so it holds only until the help text is
    // changed or the button is destroyed.
    return button->helpText ? button->helpText->c_str() : nullptr;
}

void UIToolButtonSetHelpText(UIToolButton* button, const char* text) {
    button->helpText = text ? std::optional<std::string>(text) : std::nullopt;
}

void UIToolButtonSetExecuteProc(UIToolButton* button, UIExecuteProc procedure, RTWord clientData) {
    button->command.execute = {procedure, clientData};
}

void UIToolButtonSetComputeEnabledProc(UIToolButton* button, UIComputeEnabledProc procedure,
                                       RTWord clientData) {
    button->command.enabled = {procedure, clientData};
}

void UIToolButtonSetComputeMarkedProc(UIToolButton* button, UIComputeMarkedProc procedure,
                                      RTWord clientData) {
    button->command.marked = {procedure, clientData};
}

RTBool UIToolButtonIsEnabled(UIToolButton* button) {
    // A separator has no execute procedure either when it comes from AddBuiltInButton, so it
    // counts as disabled.
    return button->command.execute.procedure && IsEnabled(button->command);
}
RTBool UIToolButtonIsMarked(UIToolButton* button) { return IsMarked(button->command); }
void UIToolButtonExecute(UIToolButton* button) { Run(button->command); }

RTBool UIToolButtonLeavesPage(UIToolButton* button, UIDoc* doc) {
    return button->leavesPage && button->leavesPage(ToWord(doc));
}

int32_t UIToolButtonGetIndexByLocation(UIToolButton* button, int16_t locations) {
    if (!button->toolbar) return 0;
    const std::vector<UIToolButton*>& buttons = button->toolbar->buttons;
    // Counts only up to the button itself. If the buttons in front have the locations 1, 3 and 2,
    // asking for kToolButtonExternal (2) gives 2, because 1 & 2 is zero.
    return int32_t(std::count_if(buttons.begin(), std::ranges::find(buttons, button),
                                 [=](const UIToolButton* each) { return each->location & locations; }));
}

int32_t UIToolButtonGetIndex(UIToolButton* button) {
    return UIToolButtonGetIndexByLocation(button, kToolButtonInternal);
}

int32_t UIToolButtonGetExternalIndex(UIToolButton* button) {
    return UIToolButtonGetIndexByLocation(button, kToolButtonExternal);
}

// --- The toolbar -----------------------------------------------------------------

static void DocDidOpen(UIDoc*, RTErrorCode, RTWord toolbar) {
    UIToolBarUpdateButtonStates(FromWord<UIToolBar*>(toolbar));
}
static void DocDidClose(UIDoc* doc, RTWord toolbar) { DocDidOpen(doc, 0, toolbar); }

static void FollowDocuments(UIToolBar* toolbar, bool follow) {
    // Registering and unregistering go through the same two calls with the same arguments, so that
    // what is removed matches what was added.
    const auto change = follow ? UIExtensionMgrRegisterNotification : UIExtensionMgrUnregisterNotification;
    const auto data = ToWord(toolbar);
    change(kUIDocDidOpen, gRTExtension, UIListener<kUIDocDidOpen>(DocDidOpen), data);
    change(kUIDocDidClose, gRTExtension, UIListener<kUIDocDidClose>(DocDidClose), data);
}

UIToolBar* UIToolBarNew() {
    auto toolbar = std::make_unique<UIToolBar>();
    // The server data is stored before the toolbar is shown or hidden, so those shell procedures
    // can already read it.
    if (const auto create = Server().newToolBar) toolbar->serverData = create(toolbar.get());
    PrefFlag(kPrefShowToolbar) ? UIToolBarShow(toolbar.get()) : UIToolBarHide(toolbar.get());
    FollowDocuments(toolbar.get(), true);
    return toolbar.release();
}

void UIToolBarDestroy(UIToolBar* toolbar) {
    if (!toolbar) return;
    // Stops the notifications first, since they carry a pointer to this toolbar.
    FollowDocuments(toolbar, false);
    if (const auto destroy = Server().destroyToolBar) destroy(toolbar);
    ForgetToolBarInViews(toolbar);
    for (UIToolButton* button : toolbar->buttons) {
        // Clearing the link makes UIToolButtonDestroy skip UIToolBarRemoveButton's work, which
        // would otherwise erase from the list that this loop walks. Buttons that are not built in
        // live on without a toolbar and stay with their owners.
        button->toolbar = nullptr;
        if (button->isBuiltIn) UIToolButtonDestroy(button);
    }
    delete toolbar;
}

RTWord UIToolBarGetServerData(UIToolBar* toolbar) { return toolbar ? toolbar->serverData : 0; }

void UIToolBarShow(UIToolBar* toolbar) {
    if (!toolbar) return;
    if (const auto show = Server().show) show(toolbar);
    toolbar->isVisible = true;
}

void UIToolBarHide(UIToolBar* toolbar) {
    if (!toolbar) return;
    if (const auto hide = Server().hide) hide(toolbar);
    toolbar->isVisible = false;
}

RTBool UIToolBarIsVisible(UIToolBar* toolbar) {
    if (!toolbar) return false;
    // The shell's answer takes precedence. The stored flag counts only when the shell has no
    // procedure for this.
    return Server().isVisible ? Server().isVisible(toolbar) : toolbar->isVisible;
}

RTBool UIToolBarIsRoomFor(UIToolBar* toolbar, int16_t buttons, int16_t separators) {
    // Without a shell procedure, there is always room.
    return !Server().isRoomFor || Server().isRoomFor(toolbar, buttons, separators);
}

void UIToolBarGetFrame(UIToolBar* toolbar, UIRect* frame) {
    *frame = {};
    if (const auto getFrame = Server().getFrame) getFrame(toolbar, frame);
}

// --- The buttons of the toolbar --------------------------------------------------

// Adds `button` to a view of the toolbar. The view ignores a button that is not for its kind of window.
static void AddToView(UIView* view, UIToolButton* button) {
    const bool isExternal = UIViewGetValue(view, kToolBarViewExternal);
    // The index counts only buttons for the view's kind of window, because the view holds no
    // others. The record is a local variable, so the view must copy what it needs during the call.
    const UIToolBarViewButton added = {button, isExternal ? UIToolButtonGetExternalIndex(button)
                                                          : UIToolButtonGetIndex(button)};
    UIViewSetValue(view, kToolBarViewAddButton, ToWord(&added));
}

void UIToolBarAddButton(UIToolBar* toolbar, UIToolButton* button, RTBool before, UIToolButton* other) {
    // Refusing a button that already has a toolbar keeps it from being listed twice or in two
    // toolbars.
    if (!toolbar || !button || button->toolbar || (other && other->toolbar != toolbar)) return;
    std::vector<UIToolButton*>& buttons = toolbar->buttons;
    // With the buttons A, B and C and `other` = B, the new button goes to position 1 if `before`
    // is true and to position 2 otherwise.
    if (other)
        buttons.insert(std::ranges::find(buttons, other) + (before ? 0 : 1), button);
    else
        buttons.insert(before ? buttons.begin() : buttons.end(), button);
    // Must be set before the views are told, because the index that AddToView computes is 0 for a
    // button without a toolbar.
    button->toolbar = toolbar;

    const auto added = Server().buttonAdded;
    if (added && (button->location & kToolButtonInternal)) added(toolbar, button);
    for (UIView* view : toolbar->views) AddToView(view, button);
}

void UIToolBarRemoveButton(UIToolBar* toolbar, UIToolButton* button) {
    if (!toolbar || !button || button->toolbar != toolbar) return;
    const auto removed = Server().buttonRemoved;
    // The shell and the views are told while the button is still in the list and linked, so its
    // index can still be computed.
    if (removed && (button->location & kToolButtonInternal)) removed(toolbar, button);
    for (UIView* view : toolbar->views) UIViewSetValue(view, kToolBarViewRemoveButton, ToWord(button));
    std::erase(toolbar->buttons, button);
    button->toolbar = nullptr;
}

int32_t UIToolBarGetNumButtons(UIToolBar* toolbar) { return toolbar ? int32_t(toolbar->buttons.size()) : 0; }

template <class Field>
static UIToolButton* FindButton(UIToolBar* toolbar, Field UIToolButton::*field, Field value) {
    if (!toolbar) return nullptr;
    // Compares one field of each button and takes the first match, so with equal names or server
    // data the button nearest the front wins.
    const auto found = std::ranges::find(toolbar->buttons, value, field);
    return found == toolbar->buttons.end() ? nullptr : *found;
}

UIToolButton* UIToolBarGetButtonByName(UIToolBar* toolbar, RTAtom name) {
    return FindButton(toolbar, &UIToolButton::name, name);
}

UIToolButton* UIToolBarGetButtonByServerData(UIToolBar* toolbar, RTWord serverData) {
    return FindButton(toolbar, &UIToolButton::serverData, serverData);
}

// Calls `procedure` for each button that is shown in at least one of the kinds of windows in `locations`,
// until it returns false. The procedure may remove and destroy buttons.
void UIToolBarEnumButtonsByLocation(UIToolBar* toolbar, int16_t locations, UIToolButtonEnumProc procedure,
                                    RTWord clientData) {
    if (!toolbar) return;
    // Walks a copy, since the procedure may change the list. Buttons added meanwhile are not in
    // the copy.
    for (UIToolButton* button : std::vector(toolbar->buttons)) {
        // The membership test must come first: a button that is gone from the list may have been
        // destroyed, and reading its location would touch freed memory.
        if (!std::ranges::count(toolbar->buttons, button) || !(button->location & locations)) continue;
        if (!procedure(button, clientData)) return;
    }
}

void UIToolBarEnumButtons(UIToolBar* toolbar, UIToolButtonEnumProc procedure, RTWord clientData) {
    UIToolBarEnumButtonsByLocation(toolbar, kToolButtonInternal, procedure, clientData);
}

// --- The views of the toolbar ----------------------------------------------------

void UIToolBarAddView(UIToolBar* toolbar, UIView* view) {
    if (!toolbar || !view || std::ranges::count(toolbar->views, view)) return;
    // The view is asked for its kind of window here, so its own data must be in place before it is
    // added.
    for (UIToolButton* button : toolbar->buttons) AddToView(view, button);
    toolbar->views.insert(toolbar->views.begin(), view);
}

void UIToolBarRemoveView(UIToolBar* toolbar, UIView* view) {
    if (toolbar) std::erase(toolbar->views, view);
}

void UIToolBarUpdateButtonStates(UIToolBar* toolbar) {
    if (!toolbar) return;
    if (const auto update = Server().updateButtonStates) update(toolbar);
    // Goes by index and rereads the size, because refreshing runs the buttons' procedures, and
    // these could change the list of views.
    for (size_t i = 0; i < toolbar->views.size(); i++)
        UIViewSetValue(toolbar->views[i], kToolBarViewRefresh, 0);
}

void UIToolBarSuspendUpdates(UIToolBar* toolbar) {
    if (toolbar) toolbar->suspendDepth++;
}

void UIToolBarResumeUpdates(UIToolBar* toolbar) {
    // With two nested groups the depth goes from 2 to 1 without an update, then from 1 to 0 with
    // one. Each call needs its earlier UIToolBarSuspendUpdates.
    if (toolbar && --toolbar->suspendDepth == 0) UIToolBarUpdateButtonStates(toolbar);
}
