/*
 * Turns pointer and key input into clicks and draws push buttons, check boxes, radio buttons and
 * user buttons with one class, which reads its kind from the window style whenever it needs it.
 * Messages enter through Handle. A press sets pressed_, and the matching release calls Click,
 * which updates the mark of an auto button and then tells the owner. Painting is separate and
 * works from the stored state and the current style, so a change of state has to be followed by
 * Redraw.
 */
#include "platform/windows/controls/button.h"

#include "platform/windows/controls/control.h"
#include "platform/windows/controls/dialogs/dialog.h"
#include "platform/windows/controls/procedures.h"

#include <algorithm>

namespace platform {

namespace {

class Button : public Control {
public:
    using Control::Control;
    MRESULT Handle(uint32_t message, MPARAM mp1, MPARAM mp2) override;

private:
    // The kinds are numbers in the low four bits, not flags, so they can be compared only after
    // masking: style 0x402 is kind 2 with BS_DEFAULT.
    uint32_t Kind() const { return Style() & BS_KIND; }
    bool Marks() const { return Kind() != BS_PUSHBUTTON && Kind() != BS_USERBUTTON; }
    bool Radio() const { return Kind() == BS_RADIOBUTTON || Kind() == BS_AUTORADIOBUTTON; }

    void Click(bool twice, bool byPointer);
    // Paints at once, so that even a short press is seen before the click is handled. The early
    // return avoids a repaint for each pointer move while the button is held.
    void SetPressed(bool pressed) {
        if (pressed_ == pressed) return;
        pressed_ = pressed;
        Redraw();
        WinUpdateWindow(window);
    }
    bool Under(POINTL at) const {
        RECTL rect = Rect();
        return WinPtInRect(&rect, &at);
    }
    bool Key(MPARAM mp1, MPARAM mp2);
    void Paint();
    void PaintMark(Painter& on);

    int32_t check_ = 0;
    // held_ lasts from the press of the pointer button to its release, even while the pointer is
    // outside and pressed_ is therefore false. keyHeld_ marks a press of the space bar that still
    // awaits its release.
    bool pressed_ = false, held_ = false, over_ = false, keyHeld_ = false;
    uint32_t painted_ = 0;
};

void Button::Click(bool twice, bool byPointer) {
    uint32_t kind = Kind();
    // State 2, which BM_SETCHECK can set for any kind, becomes 0 here. The three-state button
    // below runs through 0, 1, 2 and back to 0.
    if (kind == BS_AUTOCHECKBOX) check_ = !check_;
    if (kind == BS_AUTO3STATE) check_ = (check_ + 1) % 3;
    if (kind == BS_AUTORADIOBUTTON) CheckRadioButton(window);
    Redraw();
    if (kind != BS_PUSHBUTTON) {
        Notify(twice ? BN_DBLCLICKED : BN_CLICKED);
        return;
    }
    uint32_t style = Style();
    uint32_t message = WM_COMMAND;
    if (style & (BS_HELP | BS_SYSCOMMAND)) message = style & BS_HELP ? WM_HELP : WM_SYSCOMMAND;
    // Posted, not sent, so the owner acts only after this method has gone on. Without an owner,
    // the click of a push button has no effect.
    if (HWND owner = Owner()) WinPostMsg(owner, message, MPARAM(Id()), Words(CMDSRC_PUSHBUTTON, byPointer));
}

bool Button::Key(MPARAM mp1, MPARAM mp2) {
    uint16_t flags = LowWord(mp1), key = HighWord(mp2);
    if (!(flags & KC_VIRTUALKEY) || flags & (KC_ALT | KC_CTRL) || key != VK_SPACE) return false;
    if (!(flags & KC_KEYUP)) {
        keyHeld_ = true;
        SetPressed(true);
    } else if (std::exchange(keyHeld_, false)) {
        SetPressed(false);
        Click(false, false);
    }
    return true;
}

void Button::PaintMark(Painter& on) {
    bool enabled = Enabled();
    int32_t ink =
        enabled ? ColorOf(window, PP_FOREGROUNDCOLOR, true, SYSCLR_WINDOWTEXT) : int32_t(SYSCLR_DISABLEDTEXT);
    on.Fill(on.rect, GroundOf(window));
    int32_t bottom = (on.rect.yTop - kMarkSize) / 2;
    RECTL mark = {2, bottom, 2 + kMarkSize, bottom + kMarkSize};
    int32_t accent = enabled ? SYSCLR_FOCUS : SYSCLR_DISABLEDTEXT;
    int32_t ground = !enabled   ? SYSCLR_DIALOGBACKGROUND
                     : pressed_ ? SYSCLR_BUTTONPRESSED
                     : over_    ? SYSCLR_BUTTONHOVER
                                : SYSCLR_WINDOW;
    int32_t border = over_ && enabled ? SYSCLR_FOCUS : SYSCLR_BUTTONDARK;
    if (Radio()) {
        on.Disc(mark, ground, check_ ? accent : border, check_ ? 5 : 1);
    } else {
        on.Box(mark, check_ ? accent : ground, check_ ? accent : border, 1, 3);
        if (check_ == 1) on.CheckMark(mark, SYSCLR_WINDOW);
        if (check_ == 2)
            on.Stroke(mark.xLeft + 4.5, bottom + 8, mark.xRight - 4.5, bottom + 8, 2, SYSCLR_WINDOW);
    }
    TextSize size(window);
    std::string text = Text();
    RECTL room = {mark.xRight + kGrid + 2, 0, on.rect.xRight, on.rect.yTop};
    on.Text(room, text, ink, DT_VCENTER | DT_MNEMONIC);
    if (!Focused()) return;
    int32_t half = (size.height + 2) / 2, middle = on.rect.yTop / 2;
    // Centered on the text and cut off at the window's edges. With a window height of 20 and a
    // text height of 14, half is 8 and middle is 10, so the frame reaches from 2 to 19.
    RECTL focus = {room.xLeft - 3, std::max(0, middle - half),
                   std::min(on.rect.xRight, room.xLeft + size.Width(WithoutMnemonic(text)) + 3),
                   std::min(on.rect.yTop, middle + half + 1)};
    if (text.empty()) focus = {0, bottom - 2, mark.xRight + 2, mark.yTop + 2};
    on.Focus(focus);
}

void Button::Paint() {
    Painter on(window);
    uint32_t style = Style();
    bool enabled = Enabled() && !ShowsWait(window);
    if (Kind() == BS_USERBUTTON) {
        uint32_t state = (pressed_ ? uint32_t(BDS_HILITED) : 0) | (enabled ? 0 : uint32_t(BDS_DISABLED)) |
                         (style & BS_DEFAULT ? uint32_t(BDS_DEFAULT) : 0);
        on.Fill(on.rect, GroundOf(window));
        // The exchange hands over the flags of the last painting and stores the new ones. The
        // first painting after a press gives 0x100 now and 0 before, the one after the release 0
        // and 0x100.
        USERBUTTON record = {window, on.ps, state, std::exchange(painted_, state)};
        Notify(BN_PAINT, WordOf(&record));
        if (Focused()) on.Focus(on.rect);
        return;
    }
    if (Marks()) return PaintMark(on);

    bool focused = Focused(), standard = style & BS_DEFAULT;
    int32_t ground = ColorOf(window, PP_BACKGROUNDCOLOR, false, SYSCLR_BUTTON);
    int32_t ink = ColorOf(window, PP_FOREGROUNDCOLOR, false, SYSCLR_WINDOWTEXT);
    int32_t border = SYSCLR_FIELDBORDER;
    if (!enabled) {
        ground = SYSCLR_DIALOGBACKGROUND, ink = SYSCLR_DISABLEDTEXT;
    } else if (standard) { // filled, to be found quickly
        ground = border = SYSCLR_FOCUS, ink = SYSCLR_HILITEFOREGROUND;
        if (pressed_ || over_) ground = border = SYSCLR_ACCENTHOVER;
    } else if (pressed_ || over_) {
        ground = pressed_ ? SYSCLR_BUTTONPRESSED : SYSCLR_BUTTONHOVER, border = SYSCLR_FOCUS;
    }
    on.Fill(on.rect, GroundOf(WinQueryWindow(window, QW_PARENT)));
    RECTL face = on.rect;
    if (focused && enabled) { // a ring with a gap, visible around any color
        on.Box(face, GroundOf(WinQueryWindow(window, QW_PARENT)), SYSCLR_FOCUS, 1, kRadius + 1);
        // The ring and the gap take one pixel each, so an 80 by 24 button keeps a face of 76 by
        // 20.
        WinInflateRect(&face, -2, -2);
    }
    on.Box(face, ground, border);
    RECTL room = face;
    WinInflateRect(&room, -kGrid, 0);
    on.Text(room, Text(), ink, DT_CENTER | DT_VCENTER | DT_MNEMONIC);
}

MRESULT Button::Handle(uint32_t message, MPARAM mp1, MPARAM mp2) {
    switch (message) {
    case WM_PAINT: return Paint(), 0;
    case WM_ENABLE: Redraw(); return 0;
    case WM_SETFOCUS:
        // Losing the focus cancels a press of the space bar, whose release will go elsewhere.
        // While the pointer holds the button, pressed_ must stay, because WM_BUTTON1UP reads it to
        // decide about the click.
        if (!mp2 && !held_) keyHeld_ = pressed_ = false;
        if (Kind() == BS_PUSHBUTTON) ButtonFocused(window, mp2 != 0);
        Redraw();
        return 0;
    case WM_SETWINDOWPARAMS: {
        MRESULT done = Default(message, mp1, mp2);
        Redraw();
        return done;
    }
    case WM_BUTTON1DOWN:
    case WM_BUTTON1DBLCLK:
        if (!(Style() & BS_NOPOINTERFOCUS)) WinSetFocus(window);
        // With the capture, moves and the release arrive here even from outside the window, so
        // held_ is reset reliably.
        WinSetCapture(window);
        held_ = true;
        SetPressed(true);
        // The release that follows still calls Click. A double click thus notifies BN_CLICKED,
        // BN_DBLCLICKED and BN_CLICKED, and an auto check box goes from 0 to 1 and back to 0.
        if (message == WM_BUTTON1DBLCLK && Marks()) Notify(BN_DBLCLICKED);
        return 1;
    case WM_MOUSEMOVE: {
        WinSetPointer(WinQuerySysPointer(SPTR_ARROW));
        bool over = Under(PointOf(mp1));
        if (held_) SetPressed(over);
        if (over != over_) over_ = over, Redraw();
        return 1;
    }
    case WM_POINTERLEFT:
        if (std::exchange(over_, false)) Redraw();
        return 0;
    case WM_BUTTON1UP: {
        if (!std::exchange(held_, false)) return 1;
        WinSetCapture(0);
        // Kept because SetPressed clears it. It is false if the pointer was dragged off the
        // button, which is how the user cancels a click.
        bool pressed = pressed_;
        SetPressed(false);
        if (pressed) Click(false, true);
        return 1;
    }
    case WM_CHAR:
        if (Key(mp1, mp2)) return 1;
        break;
    case WM_QUERYDLGCODE:
        return (Radio()   ? DLGC_RADIOBUTTON
                : Marks() ? DLGC_CHECKBOX
                          : DLGC_BUTTON) |
               (Style() & BS_DEFAULT ? MRESULT(DLGC_DEFAULT) : 0);
    case BM_CLICK:
        if (Enabled()) Click(false, false);
        return 0;
    case BM_QUERYCHECK: return check_;
    case BM_SETCHECK: {
        // Values out of range are clamped, so 5 becomes 2. The owner is not notified.
        int32_t before = std::exchange(check_, std::clamp(int32_t(mp1), 0, 2));
        if (before != check_) Redraw();
        return before;
    }
    case BM_QUERYHILITE: return pressed_;
    case BM_SETHILITE: return std::exchange(pressed_, mp1 != 0), Redraw(), 1;
    case BM_SETDEFAULT: return SetStyle(BS_DEFAULT, mp1), 1;
    }
    return Default(message, mp1, mp2);
}

} // namespace

MRESULT ButtonProc(HWND window, uint32_t message, MPARAM mp1, MPARAM mp2) {
    return ControlProc<Button>(window, message, mp1, mp2);
}

} // namespace platform
