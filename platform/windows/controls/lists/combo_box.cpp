#include "platform/windows/controls/lists/combo_box.h"

#include "platform/windows/controls/control.h"
#include "platform/windows/controls/procedures.h"
#include "platform/windows/window_internals.h"

#include <algorithm>

namespace platform {

namespace {

constexpr uint32_t kEntry = 0x7001, kList = 0x7002;
constexpr int32_t kMostRows = 12;

class ComboBox : public Control {
public:
    using Control::Control;
    MRESULT Handle(uint32_t message, MPARAM mp1, MPARAM mp2) override;

private:
    bool Closed() const { return Style() & CBS_DROPDOWNLIST; } // the user cannot type a text
    bool Active() const { return Focused() || (entry_ && WinQueryFocus() == entry_); }
    MRESULT List(uint32_t message, MPARAM mp1 = 0, MPARAM mp2 = 0) const {
        return WinSendMsg(list_, message, mp1, mp2);
    }
    std::string ItemText(MRESULT row) const;
    void Show(bool open);
    void TakeRow();
    bool Key(MPARAM mp1, MPARAM mp2);
    void PartTold(uint32_t part, uint16_t what);
    void SetText(const char* text);
    void LayOut();
    void Paint();

    HWND entry_ = 0, list_ = 0;
    std::string text_; // the text, if there is no entry field
    int32_t listHeight_ = 0;
    bool open_ = false;
    MRESULT before_ = LIT_NONE; // the selected row when the list opened
};

std::string ComboBox::ItemText(MRESULT row) const {
    std::string text(size_t(List(LM_QUERYITEMTEXTLENGTH, row)), 0);
    List(LM_QUERYITEMTEXT, Words(int32_t(row), int32_t(text.size()) + 1), WordOf(text.data()));
    return text;
}

void ComboBox::SetText(const char* text) {
    if (entry_) {
        WinSetWindowText(entry_, text);
        WinSendMsg(entry_, EM_SETSEL, Words(0, Active() ? 0x7FFF : 0), 0);
        return;
    }
    if (text_ == text) return;
    text_ = text;
    Redraw();
    Notify(CBN_EFCHANGE);
}

// Shows the text of the selected row in the field of the combination box, and notifies the owner.
void ComboBox::TakeRow() {
    MRESULT row = List(LM_QUERYSELECTION, LIT_FIRST);
    if (row < 0) return;
    SetText(ItemText(row).c_str());
    Notify(CBN_LBSELECT);
}

void ComboBox::Show(bool open) {
    if (open == open_ || (open && List(LM_QUERYITEMCOUNT) == 0)) return;
    open_ = open;
    if (!open) {
        if (WinQueryCapture() == list_) WinSetCapture(0);
        WinShowWindow(list_, false);
        Redraw();
        return;
    }
    RECTL rect = Rect();
    int32_t rows = std::min<int32_t>(int32_t(List(LM_QUERYITEMCOUNT)), kMostRows);
    int32_t height = rows * RowHeight(TextSize(window)) + 4;
    if (listHeight_ > 0) height = std::min(height, std::max(listHeight_, 4));
    POINTL corner = {0, -height - 2};
    WinMapWindowPoints(window, HWND_DESKTOP, &corner, 1);
    if (corner.y < 0) corner.y += height + rect.yTop + 4; // above the field if there is no room below
    before_ = List(LM_QUERYSELECTION, LIT_FIRST);
    // The list does not inherit the font, because its parent is the desktop. So the font is copied.
    char font[100];
    if (int size = WinQueryPresParam(window, PP_FONTNAMESIZE, font, sizeof font))
        WinSetPresParam(list_, PP_FONTNAMESIZE, font, size);
    WinSetWindowPos(list_, HWND_TOP, corner.x, corner.y, rect.xRight, height,
                    SWP_MOVE | SWP_SIZE | SWP_ZORDER | SWP_SHOW);
    if (before_ >= 0) List(LM_SETTOPINDEX, std::max<MRESULT>(0, before_ - rows / 2));
    WinSetCapture(list_);
    Redraw();
    Notify(CBN_SHOWLIST);
}

bool ComboBox::Key(MPARAM mp1, MPARAM mp2) {
    uint16_t flags = LowWord(mp1), key = HighWord(mp2);
    if (flags & KC_KEYUP) return false;
    bool arrow = flags & KC_VIRTUALKEY && (key == VK_UP || key == VK_DOWN);
    if ((arrow && flags & KC_ALT) || (flags & KC_VIRTUALKEY && key == VK_F4)) return Show(!open_), true;
    if (open_ && flags & KC_VIRTUALKEY) {
        if (key == VK_ESC) {
            List(LM_SELECTITEM, before_, 1);
            return Show(false), true;
        }
        if (key == VK_NEWLINE || key == VK_ENTER) {
            Show(false);
            TakeRow();
            Notify(CBN_ENTER);
            return true;
        }
        if (key == VK_TAB || key == VK_BACKTAB) return Show(false), TakeRow(), false;
    }
    if (flags & KC_ALT) return false;
    bool moves =
        flags & KC_VIRTUALKEY && (key == VK_UP || key == VK_DOWN || key == VK_PAGEUP || key == VK_PAGEDOWN);
    if (!entry_)
        moves |= (flags & KC_VIRTUALKEY && (key == VK_HOME || key == VK_END)) ||
                 (flags & KC_CHAR && LowWord(mp2) > ' ');
    if (!entry_ && !open_ && flags & KC_VIRTUALKEY && key == VK_SPACE) return Show(true), true;
    if (!moves || List(LM_QUERYITEMCOUNT) == 0) return false;
    return List(WM_CHAR, mp1, mp2) != 0;
}

void ComboBox::PartTold(uint32_t part, uint16_t what) {
    if (part == kEntry) {
        if (what == EN_CHANGE) Notify(CBN_EFCHANGE);
        if (what == EN_KILLFOCUS) Show(false);
        if (what == EN_SETFOCUS || what == EN_KILLFOCUS) Redraw();
        return;
    }
    if (what == LN_KILLFOCUS) {
        List(LM_SELECTITEM, before_, 1);
        Show(false);
    }
    if (what == LN_SELECT && !open_) TakeRow();
    if (what == LN_ENTER) {
        Show(false);
        TakeRow();
        Notify(CBN_ENTER);
    }
}

void ComboBox::LayOut() {
    RECTL rect = Rect();
    int32_t button = WinQuerySysValue(SV_CXDROPBUTTON);
    if (entry_)
        WinSetWindowPos(entry_, 0, kTextMargin - 2, 2, std::max(0, rect.xRight - button - kTextMargin),
                        std::max(0, rect.yTop - 4), SWP_MOVE | SWP_SIZE);
}

void ComboBox::Paint() {
    Painter on(window);
    bool enabled = Enabled();
    int32_t ground = ColorOf(window, PP_BACKGROUNDCOLOR, false, Closed() ? SYSCLR_BUTTON : SYSCLR_WINDOW);
    DrawField(on, on.rect, Active() || open_, enabled, ground);
    int32_t button = WinQuerySysValue(SV_CXDROPBUTTON);
    RECTL place = {on.rect.xRight - button - 4, 0, on.rect.xRight - 2, on.rect.yTop};
    on.ArrowHead(place, Arrow::Down, enabled ? SYSCLR_FAINTTEXT : SYSCLR_DISABLEDTEXT);
    if (entry_) return;
    RECTL room = {kTextMargin - 2, 0, place.xLeft, on.rect.yTop};
    on.Text(room, text_,
            enabled ? ColorOf(window, PP_FOREGROUNDCOLOR, false, SYSCLR_WINDOWTEXT)
                    : int32_t(SYSCLR_DISABLEDTEXT));
}

MRESULT ComboBox::Handle(uint32_t message, MPARAM mp1, MPARAM mp2) {
    switch (message) {
    case WM_CREATE: {
        std::string text = CreationText(window);
        if (Closed())
            text_ = text;
        else
            entry_ = WinCreateWindow(window, WC_ENTRYFIELD, text.c_str(), WS_VISIBLE, 0, 0, 0, 0, window,
                                     HWND_TOP, kEntry);
        if (entry_) WinSendMsg(entry_, EM_SETTEXTLIMIT, 255, 0);
        list_ =
            WinCreateWindow(HWND_DESKTOP, WC_LISTBOX, "", LS_DROPPED, 0, 0, 0, 0, window, HWND_TOP, kList);
        return 0;
    }
    case WM_ADJUSTWINDOWPOS: {
        SWP* to = AddressOf<SWP>(mp1);
        int32_t field = FieldHeight(TextSize(window));
        if (to->fl & SWP_SIZE && to->cy > 2 * field) { // the given height includes the list
            listHeight_ = to->cy - field;
            if (!(to->fl & SWP_MOVE)) to->fl |= SWP_MOVE;
            to->y += to->cy - field;
            to->cy = field;
        }
        return 0;
    }
    case WM_SIZE: return LayOut(), 0;
    case WM_PAINT: return Paint(), 0;
    case WM_ENABLE: WinInvalidateRect(window, nullptr, true); return 0; // also repaints the entry field
    case WM_SETFOCUS:
        if (mp2 && entry_) WinSetFocus(entry_);
        if (!mp2 && !entry_) Show(false);
        Redraw();
        return 0;
    case WM_SETWINDOWPARAMS: SetText(AddressOf<const char>(mp1)); return 1;
    case WM_QUERYWINDOWPARAMS:
        return entry_ ? WinSendMsg(entry_, message, mp1, mp2)
                      : CopyText(text_, AddressOf<char>(mp1), int(mp2));
    case WM_CONTROL: PartTold(LowWord(mp1), HighWord(mp1)); return 0;
    case WM_CHAR:
        if (Key(mp1, mp2)) return 1;
        break;
    case WM_MOUSEMOVE: WinSetPointer(WinQuerySysPointer(SPTR_ARROW)); return 1;
    case WM_BUTTON1DOWN:
    case WM_BUTTON1DBLCLK:
        WinSetFocus(entry_ ? entry_ : window);
        Show(!open_);
        return 1;
    case WM_QUERYDLGCODE: return entry_ ? MRESULT(DLGC_ENTRYFIELD) : 0;
    case CBM_SHOWLIST: Show(mp1 != 0); return 1;
    case CBM_ISLISTSHOWING: return open_;
    case WM_DESTROY: WinDestroyWindow(list_); break;
    }
    if (message >= EM_QUERYCHANGED && message <= EM_SETREADONLY)
        return entry_ ? WinSendMsg(entry_, message, mp1, mp2) : 0;
    if (message >= LM_QUERYITEMCOUNT && message <= LM_QUERYTOPINDEX) return List(message, mp1, mp2);
    return Default(message, mp1, mp2);
}

} // namespace

MRESULT ComboBoxProc(HWND window, uint32_t message, MPARAM mp1, MPARAM mp2) {
    return ControlProc<ComboBox>(window, message, mp1, mp2);
}

} // namespace platform
