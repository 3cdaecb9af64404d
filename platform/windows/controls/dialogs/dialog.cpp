#include "platform/windows/controls/dialogs/dialog.h"

#include "platform/windows/controls/button.h"
#include "platform/windows/controls/dialogs/dialog_layout.h"
#include "platform/windows/controls/dialogs/notebook.h"
#include "platform/windows/controls/fields/entry_field.h"
#include "platform/windows/controls/frames/frame_object.h"
#include "platform/windows/controls/frames/menu.h"
#include "platform/windows/controls/procedures.h"
#include "platform/windows/controls/static.h"
#include "platform/windows/desk.h"
#include "platform/windows/place.h"
#include "platform/windows/question.h"
#include "platform/windows/screen_internals.h"
#include "platform/windows/session.h"
#include "platform/windows/session/members.h"
#include "platform/windows/tree.h"

#include <algorithm>
#include <optional>

namespace platform {

struct DialogState {
    DialogLayout layout;
    std::atomic<uint32_t> result{DID_ERROR};
    HWND standard = 0;          // the default button in the layout
    std::vector<HWND> disabled; // windows disabled while the dialog is modal

    void EnableOthers(HWND dialog) {
        for (HWND frame : std::exchange(disabled, {}))
            if (WinIsWindow(frame)) EnableFor(dialog, frame, true);
    }
};

namespace {

// The message with which WinDismissDlg dismisses a dialog on the dialog's own thread. mp1: the result.
constexpr uint32_t WM_DISMISSDLG = 0x5A;
constexpr uint32_t kWaitTimer = 0x7012;

std::shared_ptr<Frame> DialogOf(HWND window) {
    auto frame = IsOfClass(window, WC_FRAME) ? ObjectOf<Frame>(window) : nullptr;
    return frame && frame->dialog ? frame : nullptr;
}

// Returns the outermost dialog around a window. (The pages of a notebook are dialogs, too.)
HWND OuterDialog(HWND window) {
    HWND found = 0;
    for (; window && window != HWND_DESKTOP; window = WinQueryWindow(window, QW_PARENT))
        if (DialogOf(window)) found = window;
    return found;
}

uint32_t StyleOf(HWND window) { return uint32_t(WinQueryWindowULong(window, QWL_STYLE)); }
MRESULT CodeOf(HWND window) { return WinSendMsg(window, WM_QUERYDLGCODE, 0, 0); }
bool Usable(HWND window) { return StyleOf(window) & WS_VISIBLE && !(StyleOf(window) & WS_DISABLED); }

// Appends the visible controls of a dialog, including those on the pages of notebooks.
void Collect(HWND parent, std::vector<HWND>& controls) {
    for (HWND child = WinQueryWindow(parent, QW_TOP); child; child = WinQueryWindow(child, QW_NEXT)) {
        if (!(StyleOf(child) & WS_VISIBLE)) continue;
        controls.push_back(child);
        if (IsOfClass(child, WC_NOTEBOOK) || DialogOf(child)) Collect(child, controls);
    }
}
std::vector<HWND> ControlsOf(HWND dialog) {
    std::vector<HWND> controls;
    Collect(dialog, controls);
    return controls;
}

// Returns the index of the control that has or contains the focus, or the number of controls if there is
// none.
size_t Current(const std::vector<HWND>& controls) {
    for (HWND window = WinQueryFocus(); window; window = WinQueryWindow(window, QW_PARENT))
        if (auto found = std::find(controls.begin(), controls.end(), window); found != controls.end())
            return size_t(found - controls.begin());
    return controls.size();
}

// Returns the radio buttons in the group of `button`. A group begins with a control that has the style
// WS_GROUP.
std::vector<HWND> GroupOf(HWND button) {
    std::vector<HWND> group;
    bool inside = false;
    HWND parent = WinQueryWindow(button, QW_PARENT);
    for (HWND child = WinQueryWindow(parent, QW_TOP); child; child = WinQueryWindow(child, QW_NEXT)) {
        if (StyleOf(child) & WS_GROUP) {
            if (inside) break;
            group.clear();
        }
        inside |= child == button;
        if (CodeOf(child) & DLGC_RADIOBUTTON) group.push_back(child);
    }
    return group;
}

// Whether the Tab key stops at a control. In a group of radio buttons, the Tab key stops only at the marked
// one, or at the first usable one if no usable one is marked.
bool IsStop(HWND window) {
    if (!(StyleOf(window) & WS_TABSTOP) || !Usable(window)) return false;
    if (!(CodeOf(window) & DLGC_RADIOBUTTON) || WinSendMsg(window, BM_QUERYCHECK, 0, 0)) return true;
    std::vector<HWND> group = GroupOf(window);
    bool marked = std::any_of(group.begin(), group.end(), [](HWND radio) {
        return WinSendMsg(radio, BM_QUERYCHECK, 0, 0) && Usable(radio);
    });
    return !marked && window == *std::find_if(group.begin(), group.end(), Usable);
}

void GiveFocus(HWND window) {
    WinSetFocus(window);
    if (CodeOf(window) & DLGC_ENTRYFIELD && !IsOfClass(window, WC_MLE))
        WinSendMsg(window, EM_SETSEL, Words(0, 0x7FFF), 0);
}

bool Walk(HWND dialog, int step) {
    std::vector<HWND> controls = ControlsOf(dialog);
    size_t count = controls.size(), at = Current(controls);
    if (at == count && step < 0) at = 0;
    for (size_t i = 0; i < count; i++) {
        at = at == count ? 0 : (at + count + size_t(step)) % count;
        if (!IsStop(controls[at])) continue;
        GiveFocus(controls[at]);
        return true;
    }
    return false;
}

// Handles an arrow key: moves the focus to the next button of the group. For radio buttons, this also marks
// the next button.
bool WalkGroup(HWND dialog, int step) {
    std::vector<HWND> controls = ControlsOf(dialog);
    size_t at = Current(controls);
    if (at == controls.size()) return false;
    HWND now = controls[at];
    MRESULT code = CodeOf(now);
    std::vector<HWND> group;
    if (code & DLGC_RADIOBUTTON) {
        group = GroupOf(now);
    } else if (code & (DLGC_BUTTON | DLGC_CHECKBOX)) {
        auto alike = [&](HWND other) { return CodeOf(other) & code & (DLGC_BUTTON | DLGC_CHECKBOX); };
        size_t first = at, last = at;
        while (first > 0 && alike(controls[first - 1])) first--;
        while (last + 1 < controls.size() && alike(controls[last + 1])) last++;
        group.assign(controls.begin() + ptrdiff_t(first), controls.begin() + ptrdiff_t(last) + 1);
    }
    std::erase_if(group, [](HWND window) { return !Usable(window); });
    auto place = std::find(group.begin(), group.end(), now);
    if (group.size() < 2 || place == group.end()) return !group.empty();
    HWND next = group[size_t(place - group.begin() + ptrdiff_t(group.size()) + step) % group.size()];
    WinSetFocus(next);
    if (code & DLGC_RADIOBUTTON) WinSendMsg(next, BM_CLICK, 0, 0);
    return true;
}

bool GoToLetter(HWND dialog, char32_t letter) {
    if (!letter) return false;
    std::vector<HWND> controls = ControlsOf(dialog);
    for (size_t i = 0; i < controls.size(); i++) {
        MRESULT code = CodeOf(controls[i]);
        bool named = code & (DLGC_STATIC | DLGC_BUTTON | DLGC_CHECKBOX | DLGC_RADIOBUTTON);
        if (!named || MnemonicOf(TextOf(controls[i])) != letter) continue;
        if (code & DLGC_STATIC) { // a label: the focus goes to the next control
            size_t next = i + 1;
            while (next < controls.size() && !(StyleOf(controls[next]) & WS_TABSTOP)) next++;
            if (next == controls.size() || !Usable(controls[next])) continue;
            return GiveFocus(controls[next]), true;
        }
        if (!Usable(controls[i])) continue;
        WinSetFocus(controls[i]);
        WinSendMsg(controls[i], BM_CLICK, 0, 0);
        return true;
    }
    return false;
}

bool PressDefault(HWND dialog) {
    std::vector<HWND> controls = ControlsOf(dialog);
    size_t at = Current(controls);
    if (at < controls.size() && CodeOf(controls[at]) & DLGC_BUTTON)
        return WinSendMsg(controls[at], BM_CLICK, 0, 0), true;
    for (HWND control : controls)
        if (CodeOf(control) & DLGC_DEFAULT && Usable(control))
            return WinSendMsg(control, BM_CLICK, 0, 0), true;
    return false;
}

bool Key(HWND window, MPARAM mp1, MPARAM mp2) {
    uint16_t flags = LowWord(mp1), key = HighWord(mp2);
    HWND dialog = OuterDialog(window);
    if (flags & KC_KEYUP || !dialog) return false;
    if (flags & KC_VIRTUALKEY && key != VK_SPACE) {
        if (flags & (KC_ALT | KC_CTRL)) return false;
        switch (key) {
        case VK_TAB: return Walk(dialog, 1);
        case VK_BACKTAB: return Walk(dialog, -1);
        case VK_UP:
        case VK_LEFT: return WalkGroup(dialog, -1);
        case VK_DOWN:
        case VK_RIGHT: return WalkGroup(dialog, 1);
        case VK_NEWLINE:
        case VK_ENTER: return PressDefault(dialog);
        case VK_ESC: return WinPostMsg(dialog, WM_COMMAND, DID_CANCEL, Words(CMDSRC_OTHER, 0));
        }
        return false;
    }
    return !(flags & KC_CTRL) && GoToLetter(dialog, LetterOf(mp2));
}

// Moves the dialog so that the control with the focus is visible. A dialog can be larger than the screen.
void ShowFocus(HWND dialog) {
    const HWND focus = WinQueryFocus();
    RECTL area, control;
    SWP place;
    if (!WinIsChild(focus, dialog) || WinQueryWindow(dialog, QW_PARENT) != HWND_DESKTOP) return;
    WinQueryWindowRect(focus, &control);
    WinMapWindowPoints(focus, HWND_DESKTOP, reinterpret_cast<POINTL*>(&control), 2);
    WinQueryDesktopWorkArea(&area);
    WinQueryWindowPos(dialog, &place);
    const int32_t dx = std::max(std::min(area.xRight - control.xRight, 0), area.xLeft - control.xLeft),
                  dy = std::min(std::max(area.yBottom - control.yBottom, 0), area.yTop - control.yTop);
    if (dx || dy) WinSetWindowPos(dialog, 0, place.x + dx, place.y + dy, 0, 0, SWP_MOVE);
}

void Dismiss(HWND window, uint32_t result) {
    auto frame = DialogOf(window);
    if (!frame) return;
    frame->dialog->result = result;
    WinSetWindowULong(window, QWL_FLAGS, WinQueryWindowULong(window, QWL_FLAGS) | FF_DLGDISMISSED);
    frame->dialog->EnableOthers(window);
    WinShowWindow(window, false);
    WinPostMsg(window, WM_NULL, 0, 0); // wakes the message loop of WinProcessDlg
}

void Arrange(Frame& frame, HWND window) {
    POINTL inside = frame.dialog->layout.Measure(), around = frame.Around(inside.x);
    frame.smallest = {inside.x + around.x, inside.y + around.y};
    WinSetWindowPos(window, 0, 0, 0, frame.smallest.x, frame.smallest.y, SWP_SIZE);
    frame.dialog->layout.Place(frame.Inside());
}

// Closes an open menu. Otherwise the menu would get the keys and clicks for the dialog that is about to open.
void EndMenu() {
    HWND menu = 0;
    {
        Lock lock(TheDesk().mutex);
        menu = TheDesk().keys;
    }
    if (menu) WinSendMsg(menu, MM_ENDMENUMODE, 0, 0);
}

// Centers a dialog on its owner. If it has no visible owner, or if `parent` is not the screen, centers it in
// `parent` instead. If there is room, the whole dialog is inside `parent`.
void Center(HWND dialog, HWND parent, HWND owner) {
    SWP place;
    RECTL area, around;
    WinQueryWindowPos(dialog, &place);
    WinQueryWindowRect(parent, &area);
    around = area;
    if (parent == HWND_DESKTOP) {
        WinQueryDesktopWorkArea(&area);
        around = area;
        if (owner && owner != HWND_DESKTOP && WinIsWindowVisible(owner)) {
            WinQueryWindowRect(owner, &around);
            WinMapWindowPoints(owner, HWND_DESKTOP, reinterpret_cast<POINTL*>(&around), 2);
        }
    }
    int32_t x = (around.xLeft + around.xRight - place.cx) / 2,
            y = (around.yBottom + around.yTop - place.cy) / 2;
    x = std::max(std::min(x, area.xRight - place.cx), area.xLeft);
    y = std::min(std::max(y, area.yBottom), area.yTop - place.cy); // a tall dialog is cut off at the bottom
    WinSetWindowPos(dialog, 0, x, y, 0, 0, SWP_MOVE);
}

} // namespace

void SetFirstFocus(HWND dialog, HWND control) {
    if (auto frame = DialogOf(dialog)) frame->FocusLater(control);
}

bool ShowsWait(HWND button) {
    const uint32_t wait = WaitAfterLostPress(button);
    if (wait) WinStartTimer(OuterDialog(button), kWaitTimer, wait);
    return wait;
}

void CheckRadioButton(HWND button) {
    for (HWND other : GroupOf(button)) WinSendMsg(other, BM_SETCHECK, other == button, 0);
}

void ButtonFocused(HWND button, bool focused) {
    auto frame = DialogOf(OuterDialog(button));
    if (!frame || !frame->dialog->standard || !(CodeOf(button) & DLGC_BUTTON)) return;
    WinSendMsg(frame->dialog->standard, BM_SETDEFAULT, !focused, 0);
    if (button != frame->dialog->standard || focused) WinSendMsg(button, BM_SETDEFAULT, focused, 0);
}

} // namespace platform

using namespace platform;

MRESULT WinDefDlgProc(HWND dialog, uint32_t message, MPARAM mp1, MPARAM mp2) {
    switch (message) {
    case WM_COMMAND:
        if (HWND outer = OuterDialog(dialog); outer != dialog) return WinSendMsg(outer, message, mp1, mp2);
        WinDismissDlg(dialog, LowWord(mp1));
        return 0;
    case WM_CLOSE: WinPostMsg(dialog, WM_COMMAND, DID_CANCEL, Words(CMDSRC_OTHER, 0)); return 0;
    case WM_QUIT: WinDismissDlg(dialog, DID_CANCEL); return 0;
    case WM_DISMISSDLG: Dismiss(dialog, uint32_t(mp1)); return 1;
    case WM_INITDLG:
    case WM_CONTROL:
    case WM_HELP: return 0;
    case WM_TIMER:
        if (mp1 != kWaitTimer) return 0;
        WinStopTimer(dialog, kWaitTimer);
        [[fallthrough]];
    case WM_PRESSLOST: return WinInvalidateRect(dialog, nullptr, true), 0;
    case WM_CHAR:
        if (auto frame = DialogOf(dialog); frame && !frame->Grabbed()) {
            if (Key(dialog, mp1, mp2)) return ShowFocus(OuterDialog(dialog)), 1;
            // Keys that the dialog does not use go to the window around it. For example, a notebook turns its
            // pages with some of them.
            HWND around = WinQueryWindow(dialog, QW_PARENT);
            return around == HWND_DESKTOP ? 0 : WinSendMsg(around, message, mp1, mp2);
        }
        break;
    case WM_PRESPARAMCHANGED: {
        auto frame = DialogOf(dialog);
        if (frame && mp1 == PP_FONTNAMESIZE) Arrange(*frame, dialog);
        break;
    }
    case WM_SIZE: {
        MRESULT answer = FrameProc(dialog, message, mp1, mp2);
        if (auto frame = DialogOf(dialog)) frame->dialog->layout.Place(frame->Inside());
        return answer;
    }
    case WM_DESTROY:
        if (auto frame = DialogOf(dialog)) frame->dialog->EnableOthers(dialog);
        break;
    }
    return FrameProc(dialog, message, mp1, mp2);
}

bool WinSetSysModalWindow(HWND window) {
    Lock lock(TheDesk().mutex);
    TheDesk().modal = window;
    ShareTurn();
    return true;
}

HWND WinQuerySysModalWindow() {
    Lock lock(TheDesk().mutex);
    const Window* window = TheDesk().Find(TheDesk().modal);
    return window && OnScreen(window) ? window->handle : 0;
}

HWND WinCreateDlg(HWND parent, HWND owner, PFNWP procedure, const char* text, void* data) {
    std::vector<OutlineNode> nodes = ParseOutline(text);
    if (nodes.empty() || nodes[0].Kind() != "dialog") return Fail(PMERR_INVALID_PARAMETER);
    const OutlineNode& root = nodes[0];
    const uint32_t style = WS_CLIPCHILDREN | (root.Has("question") || DocumentIsCause() ? WS_QUESTION : 0);
    HWND window = WinCreateWindow(parent, WC_FRAME, root.text.c_str(), style, 0, 0, 0, 0, owner, HWND_TOP,
                                  uint32_t(root.Number(1, 0)));
    auto frame = window ? ObjectOf<Frame>(window) : nullptr;
    if (!frame) return 0;
    frame->dialog = std::make_shared<DialogState>();
    frame->flags = root.Has("untitled") ? 0 : FCF_TITLEBAR | FCF_SYSMENU;
    if (root.Has("bordered")) frame->flags |= FCF_BORDER;
    if (root.Has("sizable")) frame->flags |= FCF_SIZEBORDER | FCF_MAXBUTTON;
    frame->AddParts();
    frame->dialog->layout.Build(window, root.children);
    for (HWND control : ControlsOf(window))
        if (CodeOf(control) & DLGC_DEFAULT) frame->dialog->standard = control;
    WinSubclassWindow(window, procedure ? procedure : WinDefDlgProc);
    Arrange(*frame, window);
    Center(window, parent, owner);

    // Chooses the control that gets the focus first. A push button gets it only if no other control can,
    // because a push button with the focus takes Enter away from the default button.
    std::vector<HWND> stops = ControlsOf(window);
    std::erase_if(stops, [](HWND control) { return !IsStop(control); });
    auto field = std::find_if(stops.begin(), stops.end(),
                              [](HWND control) { return !(CodeOf(control) & DLGC_BUTTON); });
    HWND first = field != stops.end() ? *field : frame->dialog->standard;
    if (!first && !stops.empty()) first = stops.front();
    bool placed = WinSendMsg(window, WM_INITDLG, MPARAM(first), WordOf(data)) != 0;
    if (!WinIsWindow(window)) return 0;
    if (!placed && first && parent == HWND_DESKTOP) {
        if (!frame->HasFocusForLater()) frame->FocusLater(first);
        if (CodeOf(first) & DLGC_ENTRYFIELD && !IsOfClass(first, WC_MLE))
            WinSendMsg(first, EM_SETSEL, Words(0, 0x7FFF), 0);
    }
    return window;
}

HWND WinLoadDlg(HWND parent, HWND owner, PFNWP procedure, Module* module, int id, void* data) {
    Resource text = module ? FindResource(module, kDialogResource, id) : Resource();
    if (!text) return Fail(PMERR_INVALID_PARAMETER);
    return WinCreateDlg(parent, owner, procedure,
                        std::string(static_cast<const char*>(text.data), text.size).c_str(), data);
}

// Returns the window to disable while the dialog runs: the outermost window around the dialog's owner.
// Returns 0 if there is no owner, or if it belongs to another program. An owner in another program stays
// enabled, because it may be the window in which the user unlocks the screen.
static HWND FrameToWait(HWND dialog) {
    HWND window = WinQueryWindow(dialog, QW_OWNER);
    if (!IsOwnWindow(window)) return 0;
    for (;;) {
        const HWND parent = WinQueryWindow(window, QW_PARENT);
        if (!parent || parent == HWND_DESKTOP || parent == HWND_OBJECT) return window;
        window = parent;
    }
}

uint32_t WinProcessDlg(HWND dialog) {
    const std::shared_ptr<Frame> own = DialogOf(dialog);
    if (!own) return DID_ERROR;
    const std::shared_ptr<DialogState> state = own->dialog;
    auto dismissed = [&] {
        return !WinIsWindow(dialog) || WinQueryWindowULong(dialog, QWL_FLAGS) & FF_DLGDISMISSED;
    };
    if (dismissed()) return state->result;
    EndMenu();
    const HWND frame = FrameToWait(dialog);
    WinSetWindowPos(dialog, HWND_TOP, 0, 0, 0, 0, SWP_SHOW | SWP_ACTIVATE | SWP_ZORDER);
    AskForAttention();
    const auto disable = [&](HWND other) {
        if (!other || other == dialog) return;
        state->disabled.push_back(other);
        EnableFor(dialog, other, false);
    };
    if (WinQuerySysModalWindow() == dialog) {
        for (HWND other : ChildWindows(HWND_DESKTOP))
            if (IsOwnWindow(other)) disable(other); // the windows of other processes get no input anyway
    } else {
        disable(frame);
    }
    std::optional<MPARAM> quit;
    while (!dismissed()) {
        QMSG message;
        if (WinGetMsg(&message)) {
            WinDispatchMsg(&message);
            continue;
        }
        if (!WinQueryWindowULong(dialog, QWL_HMQ)) break; // the message queue was destroyed
        quit = message.mp1;
        WinSendMsg(dialog, WM_QUIT, message.mp1, 0);
        if (!dismissed()) WinDismissDlg(dialog, DID_CANCEL);
    }
    // If WM_QUIT has ended this message loop, it is posted again, so that the outer message loop ends, too.
    if (quit && WinIsWindow(dialog))
        WinPostQueueMsg(HMQ(WinQueryWindowULong(dialog, QWL_HMQ)), WM_QUIT, *quit, 0);
    return state->result;
}

bool WinDismissDlg(HWND dialog, uint32_t result) { return WinSendMsg(dialog, WM_DISMISSDLG, result, 0) != 0; }

uint32_t WinDlgBox(HWND parent, HWND owner, PFNWP procedure, Module* module, int id, void* data) {
    HWND dialog = WinLoadDlg(parent, owner, procedure, module, id, data);
    if (!dialog) return DID_ERROR;
    uint32_t result = WinProcessDlg(dialog);
    if (WinIsWindow(dialog)) WinDestroyWindow(dialog);
    return result;
}
