/*
 * Combines an entry field, created as a child window, with two arrows that this control paints and
 * handles itself. The number is stored nowhere but in the text of the child: Value parses it, and
 * Set writes it back within the limits. Arrow keys, clicks, the repeat timer and the SPBM_SPIN
 * messages all meet in Spin. Notifications of the child arrive as WM_CONTROL and are passed on as
 * SPBN_ codes, while text and EM_ messages are forwarded to it.
 */
#include "platform/windows/controls/fields/spin_button.h"

#include "platform/windows/controls/control.h"
#include "platform/windows/controls/fields/entry_field.h"
#include "platform/windows/controls/procedures.h"

#include <algorithm>
#include <charconv>

namespace platform {

namespace {

constexpr uint32_t kEntry = 0x7001, kRepeat = 1;
constexpr int32_t kArrows = 20; // width of the arrows

class SpinButton : public Control {
public:
    using Control::Control;
    MRESULT Handle(uint32_t message, MPARAM mp1, MPARAM mp2) override;

private:
    // Spaces around the number are ignored, and a plus sign is skipped because std::from_chars
    // does not accept one. The whole rest must be a number: "12a" returns false, although `value`
    // is then already 12. An empty text or a number that does not fit leaves `value` as it was.
    bool Value(int32_t* value) const {
        std::string text = TextOf(entry_);
        text.erase(text.find_last_not_of(' ') + 1);
        text.erase(0, text.find_first_not_of(' '));
        const char* start = text.data() + (text.starts_with('+') ? 1 : 0);
        auto [end, error] = std::from_chars(start, text.data() + text.size(), *value);
        return error == std::errc() && end == text.data() + text.size();
    }
    // Takes 64 bits so that a step beyond INT32_MAX is cut to the limit instead of overflowing.
    // Returns false if the limits have changed the value.
    bool Set(int64_t value) {
        int64_t fitting = std::clamp<int64_t>(value, lowest_, highest_);
        WinSetWindowText(entry_, std::to_string(fitting).c_str());
        return fitting == value;
    }
    void Spin(int64_t by) {
        // The starting point if the field has no number: with limits 1 and 10, an empty field and
        // a step of 1 give 2.
        int32_t value = lowest_;
        Value(&value);
        Set(value + by);
        WinSendMsg(entry_, EM_SETSEL, Words(0, 0x7FFF), 0);
        WinUpdateWindow(window);
        // Comes last, so that a receiver that asks for the value gets the new one.
        Notify(by > 0 ? SPBN_UPARROW : SPBN_DOWNARROW);
    }
    void Paint() {
        Painter on(window);
        bool enabled = Enabled(), focused = WinQueryFocus() == entry_;
        DrawField(on, on.rect, focused, enabled, SYSCLR_WINDOW);
        int32_t middle = on.rect.yTop / 2;
        for (int up = 0; up < 2; up++) {
            // The y axis points upwards, so the arrow for up has the half above `middle`.
            RECTL place = {on.rect.xRight - kArrows - 2, up ? middle : 2, on.rect.xRight - 2,
                           up ? on.rect.yTop - 2 : middle};
            if (held_ == (up ? 1 : -1)) on.Fill(place, SYSCLR_BUTTONPRESSED);
            on.ArrowHead(place, up ? Arrow::Up : Arrow::Down,
                         enabled ? SYSCLR_FAINTTEXT : SYSCLR_DISABLEDTEXT);
        }
    }

    HWND entry_ = 0;
    int32_t highest_ = INT32_MAX, lowest_ = 0;
    int held_ = 0; // the pressed arrow: 1 for up, -1 for down, 0 for none
};

MRESULT SpinButton::Handle(uint32_t message, MPARAM mp1, MPARAM mp2) {
    switch (message) {
    case WM_CREATE:
        // The size stays 0 until WM_SIZE. This window is also the owner, and so gets the
        // notifications of the field.
        entry_ = WinCreateWindow(window, WC_ENTRYFIELD, CreationText(window).c_str(),
                                 WS_VISIBLE | (Style() & SPBS_READONLY ? uint32_t(ES_READONLY) : 0), 0, 0, 0,
                                 0, window, HWND_TOP, kEntry);
        return 0;
    case WM_SIZE: {
        RECTL rect = Rect();
        // The field ends where the arrows begin, at xRight - kArrows - 2: in a window 100 wide, it
        // ends at 78, and the arrows take 78 to 98. Paint and the test for clicks use the same
        // border, so change them together.
        WinSetWindowPos(entry_, 0, kTextMargin - 2, 2, std::max(0, rect.xRight - kArrows - kTextMargin),
                        std::max(0, rect.yTop - 4), SWP_MOVE | SWP_SIZE);
        return 0;
    }
    case WM_PAINT: return Paint(), 0;
    case WM_ENABLE: WinInvalidateRect(window, nullptr, true); return 0; // also repaints the entry field
    case WM_SETFOCUS:
        if (mp2) WinSetFocus(entry_);
        return 0;
    case WM_SETWINDOWPARAMS:
    case WM_QUERYWINDOWPARAMS: return WinSendMsg(entry_, message, mp1, mp2);
    case WM_QUERYDLGCODE: return DLGC_ENTRYFIELD;
    case WM_CONTROL: {
        uint16_t what = HighWord(mp1);
        if (what == EN_CHANGE) Notify(SPBN_CHANGE);
        // The frame is drawn differently with the focus, so it must be repainted. Codes other than
        // EN_CHANGE and EN_SETFOCUS count as loss of the focus.
        if (what != EN_CHANGE) Redraw(), Notify(what == EN_SETFOCUS ? SPBN_SETFOCUS : SPBN_KILLFOCUS);
        return 0;
    }
    case WM_CHAR: {
        uint16_t flags = LowWord(mp1), key = HighWord(mp2);
        int64_t by = key == VK_UP         ? 1
                     : key == VK_DOWN     ? -1
                     : key == VK_PAGEUP   ? 10
                     : key == VK_PAGEDOWN ? -10
                                          : 0;
        if (!(flags & KC_VIRTUALKEY) || flags & (KC_KEYUP | KC_ALT) || !by) break;
        Spin(by);
        return 1;
    }
    case WM_VSCROLL:
        if (mp1 || WinQueryFocus() != entry_) break;
        Spin(HighWord(mp2) == SB_LINEUP ? 1 : -1);
        return 1;
    case WM_MOUSEMOVE: WinSetPointer(WinQuerySysPointer(SPTR_ARROW)); return 1;
    case WM_BUTTON1DOWN:
    case WM_BUTTON1DBLCLK:
        WinSetFocus(entry_);
        if (PointOf(mp1).x < Rect().xRight - kArrows - 2) return 1;
        held_ = PointOf(mp1).y >= Rect().yTop / 2 ? 1 : -1;
        // With the capture, the release of the button arrives here even if the pointer has left
        // the window; otherwise the arrow would go on repeating.
        WinSetCapture(window);
        WinStartTimer(window, kRepeat, 350);
        Redraw();
        Spin(held_);
        return 1;
    case WM_TIMER:
        // A tick that was already waiting when the button was released must not change the value.
        // While the button is held, steps come at 0, 350, 400, 450 ms and so on.
        if (!held_) return 0;
        WinStartTimer(window, kRepeat, 50);
        Spin(held_);
        return 0;
    case WM_BUTTON1UP:
        // Without a pressed arrow there is no timer or capture of ours to end.
        if (!std::exchange(held_, 0)) return 1;
        WinStopTimer(window, kRepeat);
        WinSetCapture(0);
        Redraw();
        return 1;
    // std::clamp needs limits in order, so reversed ones are made equal: 5 and 10 give 10 for
    // both, and the answer is false. The number in the field is not adjusted until the next Set.
    case SPBM_SETLIMITS: highest_ = int32_t(std::max(mp1, mp2)), lowest_ = int32_t(mp2); return mp1 >= mp2;
    case SPBM_QUERYLIMITS: *AddressOf<int32_t>(mp1) = highest_, *AddressOf<int32_t>(mp2) = lowest_; return 1;
    case SPBM_SETCURRENTVALUE: return Set(mp1);
    case SPBM_QUERYVALUE: return Value(AddressOf<int32_t>(mp1));
    case SPBM_SPINUP: Spin(mp1); return 1;
    case SPBM_SPINDOWN: Spin(-mp1); return 1;
    case SPBM_SETTEXTLIMIT: return WinSendMsg(entry_, EM_SETTEXTLIMIT, mp1, 0);
    }
    // Relies on the EM_ numbers in this range being consecutive and used for nothing else here.
    if (message >= EM_QUERYCHANGED && message <= EM_SETREADONLY) return WinSendMsg(entry_, message, mp1, mp2);
    return Default(message, mp1, mp2);
}

} // namespace

MRESULT SpinButtonProc(HWND window, uint32_t message, MPARAM mp1, MPARAM mp2) {
    return ControlProc<SpinButton>(window, message, mp1, mp2);
}

} // namespace platform
