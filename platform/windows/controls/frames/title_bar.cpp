// The title bar of a frame consists of two windows: the title and the buttons.
#include "platform/windows/controls/control.h"
#include "platform/windows/controls/frames/frame_object.h"
#include "platform/windows/controls/frames/menu.h"
#include "platform/windows/controls/procedures.h"

#include <vector>

namespace platform {

namespace {

class TitleBar : public Control {
public:
    using Control::Control;
    MRESULT Handle(uint32_t message, MPARAM mp1, MPARAM mp2) override;

private:
    HWND Frame() const { return WinQueryWindow(window, QW_PARENT); }
    bool Maximized() const {
        SWP place;
        return WinQueryWindowPos(Frame(), &place) && place.fl & SWP_MAXIMIZE;
    }
    bool Minimized() const {
        SWP place;
        return WinQueryWindowPos(Frame(), &place) && place.fl & SWP_MINIMIZE;
    }
    // Returns the commands (SC_) of the buttons, from left to right.
    std::vector<uint16_t> Buttons() const {
        if (Id() != FID_MINMAX) return {};
        uint32_t flags = uint32_t(WinSendMsg(Frame(), WM_QUERYFRAMEFLAGS, 0, 0));
        std::vector<uint16_t> buttons;
        if (flags & FCF_MINBUTTON) buttons.push_back(Minimized() ? SC_RESTORE : SC_MINIMIZE);
        if (flags & FCF_MAXBUTTON) buttons.push_back(Maximized() ? SC_RESTORE : SC_MAXIMIZE);
        if (flags & FCF_SYSMENU) buttons.push_back(SC_CLOSE);
        return buttons;
    }
    int ButtonAt(POINTL at) const {
        RECTL rect = Rect();
        int32_t first = rect.xRight - kTitleButton * int32_t(Buttons().size());
        return WinPtInRect(&rect, &at) && at.x >= first ? (at.x - first) / kTitleButton : -1;
    }
    void Paint();
    void DrawSymbol(Painter& on, uint16_t button, const RECTL& place, int32_t ink);

    int over_ = -1, pressed_ = -1;
};

void TitleBar::DrawSymbol(Painter& on, uint16_t button, const RECTL& place, int32_t ink) {
    int32_t x = (place.xLeft + place.xRight) / 2 - 5, y = (place.yBottom + place.yTop) / 2 - 5;
    switch (button) {
    case SC_MINIMIZE: on.Line({x, y + 4, x + 10, y + 5}, ink); break;
    case SC_MAXIMIZE: {
        RECTL box = {x, y, x + 10, y + 10};
        WinDrawBorder(on.ps, &box, 1, 1, ink, DB_STANDARD);
        break;
    }
    case SC_RESTORE: {
        RECTL box = {x, y, x + 8, y + 8};
        WinDrawBorder(on.ps, &box, 1, 1, ink, DB_STANDARD);
        on.Line({x + 2, y + 9, x + 10, y + 10}, ink);
        on.Line({x + 9, y + 2, x + 10, y + 10}, ink);
        break;
    }
    case SC_CLOSE:
        on.Stroke(x + 0.5, y + 0.5, x + 9.5, y + 9.5, 1.2, ink);
        on.Stroke(x + 0.5, y + 9.5, x + 9.5, y + 0.5, 1.2, ink);
        break;
    }
}

void TitleBar::Paint() {
    Painter on(window);
    bool active = LooksActive(Frame());
    int32_t ground = active ? SYSCLR_TITLE : SYSCLR_RESTINGTITLE,
            ink = active ? SYSCLR_TITLETEXT : SYSCLR_RESTINGTITLETEXT;
    on.Fill(on.rect, ground);
    std::vector<uint16_t> buttons = Buttons();
    int32_t x = on.rect.xRight - kTitleButton * int32_t(buttons.size());
    if (buttons.empty()) on.Text({kTextMargin, 0, x - kGrid, on.rect.yTop}, TextOf(Frame()), ink);
    for (size_t i = 0; i < buttons.size(); i++, x += kTitleButton) {
        RECTL place = {x, 0, x + kTitleButton, on.rect.yTop};
        bool close = buttons[i] == SC_CLOSE, over = int(i) == over_;
        if (over)
            on.Fill(place, close                ? SYSCLR_CLOSEHOVER
                           : pressed_ == int(i) ? SYSCLR_BUTTONPRESSED
                                                : SYSCLR_BUTTONHOVER);
        DrawSymbol(on, buttons[i], place, over && close ? int32_t(SYSCLR_HILITEFOREGROUND) : ink);
    }
}

MRESULT TitleBar::Handle(uint32_t message, MPARAM mp1, MPARAM mp2) {
    switch (message) {
    case WM_PAINT: return Paint(), 0;
    case WM_BUTTON1DOWN:
    case WM_BUTTON1DBLCLK: {
        pressed_ = ButtonAt(PointOf(mp1));
        uint32_t flags = uint32_t(WinSendMsg(Frame(), WM_QUERYFRAMEFLAGS, 0, 0));
        if (pressed_ >= 0) {
            over_ = pressed_;
            WinSetCapture(window);
            Redraw();
        } else if (message == WM_BUTTON1DBLCLK || Minimized()) {
            if (flags & FCF_MAXBUTTON || Minimized())
                WinPostMsg(Frame(), WM_SYSCOMMAND, Maximized() || Minimized() ? SC_RESTORE : SC_MAXIMIZE,
                           Words(CMDSRC_OTHER, 1));
        } else {
            WinSendMsg(Frame(), WM_SYSCOMMAND, SC_MOVE, Words(CMDSRC_OTHER, 1));
        }
        return 1;
    }
    case WM_CONTEXTMENU: WinPostMsg(Frame(), WM_SYSCOMMAND, SC_SYSMENU, Words(CMDSRC_OTHER, 1)); return 1;
    case WM_MOUSEMOVE: {
        WinSetPointer(WinQuerySysPointer(SPTR_ARROW));
        int over = ButtonAt(PointOf(mp1));
        if (pressed_ >= 0 && over != pressed_) over = -1;
        if (over != over_) over_ = over, Redraw();
        return 1;
    }
    case WM_POINTERLEFT:
        if (std::exchange(over_, -1) >= 0) Redraw();
        return 0;
    case WM_BUTTON1UP: {
        int pressed = std::exchange(pressed_, -1);
        if (pressed < 0) return 1;
        WinSetCapture(0);
        std::vector<uint16_t> buttons = Buttons();
        if (ButtonAt(PointOf(mp1)) == pressed && size_t(pressed) < buttons.size())
            WinPostMsg(Frame(), WM_SYSCOMMAND, buttons[size_t(pressed)], Words(CMDSRC_OTHER, 1));
        over_ = -1;
        Redraw();
        return 1;
    }
    case MM_ITEMPOSITIONFROMID: {
        std::vector<uint16_t> buttons = Buttons();
        for (size_t i = 0; i < buttons.size(); i++)
            if (buttons[i] == LowWord(mp1)) return MRESULT(i);
        return MIT_NONE;
    }
    }
    return Default(message, mp1, mp2);
}

} // namespace

MRESULT TitleBarProc(HWND window, uint32_t message, MPARAM mp1, MPARAM mp2) {
    return ControlProc<TitleBar>(window, message, mp1, mp2);
}

} // namespace platform
