#include "platform/windows/controls/dialogs/color_dialog.h"

#include "platform/windows/controls/button.h"
#include "platform/windows/controls/control.h"
#include "platform/windows/controls/dialogs/dialog.h"
#include "platform/windows/controls/dialogs/dialog_item.h"
#include "platform/windows/controls/fields/spin_button.h"
#include "platform/windows/controls/procedures.h"
#include "platform/windows/controls/system_texts.h"

#include <algorithm>

namespace platform {

namespace {

enum : uint32_t { kField = 101, kSample, kRed, kGreen, kBlue };

// The first row has grays. The other rows have twelve hues: full, light and dark.
constexpr int kColumns = 12, kRows = 4;
constexpr uint32_t kColors[kRows * kColumns] = {
    0x000000, 0x202020, 0x404040, 0x606060, 0x808080, 0x969696, 0xABABAB, 0xC0C0C0, 0xD4D4D4, 0xE6E6E6,
    0xF4F4F4, 0xFFFFFF, 0xFF0000, 0xFF8000, 0xFFC000, 0xFFFF00, 0x80FF00, 0x00FF00, 0x00FF80, 0x00FFFF,
    0x0080FF, 0x0000FF, 0x8000FF, 0xFF00FF, 0xFFB3B3, 0xFFD9B3, 0xFFECB3, 0xFFFFB3, 0xD9FFB3, 0xB3FFB3,
    0xB3FFD9, 0xB3FFFF, 0xB3D9FF, 0xB3B3FF, 0xD9B3FF, 0xFFB3FF, 0x800000, 0x804000, 0x806000, 0x808000,
    0x408000, 0x008000, 0x008040, 0x008080, 0x004080, 0x000080, 0x400080, 0x800080};

class ColorField : public Control {
public:
    using Control::Control;

    MRESULT Handle(uint32_t message, MPARAM mp1, MPARAM mp2) override {
        switch (message) {
        case WM_PAINT: return Paint(), 0;
        case WM_SETFOCUS: Redraw(); return 0;
        case WM_BUTTON1DOWN:
        case WM_BUTTON1DBLCLK: {
            WinSetFocus(window);
            RECTL rect = Rect();
            POINTL at = PointOf(mp1);
            int column = at.x * kColumns / std::max(rect.xRight, 1),
                row = (rect.yTop - 1 - at.y) * kRows / std::max(rect.yTop, 1);
            Mark(std::clamp(row, 0, kRows - 1) * kColumns + std::clamp(column, 0, kColumns - 1));
            if (message == WM_BUTTON1DBLCLK) Notify(VN_ENTER);
            return 1;
        }
        case WM_MOUSEMOVE: WinSetPointer(WinQuerySysPointer(SPTR_ARROW)); return 1;
        case WM_CHAR: {
            uint16_t flags = LowWord(mp1), key = HighWord(mp2);
            if (!(flags & KC_VIRTUALKEY) || flags & (KC_KEYUP | KC_ALT)) break;
            int step = key == VK_LEFT    ? -1
                       : key == VK_RIGHT ? 1
                       : key == VK_UP    ? -kColumns
                       : key == VK_DOWN  ? kColumns
                                         : 0;
            if (!step) break;
            int to = std::max(marked_, 0) + (marked_ < 0 ? 0 : step);
            if (to >= 0 && to < kRows * kColumns) Mark(to);
            return 1;
        }
        case VM_SELECTCOLOR: {
            auto found = std::find(std::begin(kColors), std::end(kColors), uint32_t(mp1));
            marked_ = found == std::end(kColors) ? -1 : int(found - std::begin(kColors));
            Redraw();
            return marked_ >= 0;
        }
        case VM_QUERYCOLOR: return marked_ < 0 ? -1 : MRESULT(kColors[marked_]);
        }
        return Default(message, mp1, mp2);
    }

private:
    void Mark(int to) {
        marked_ = to;
        Redraw();
        Notify(VN_SELECT);
    }
    void Paint() {
        Painter on(window);
        on.Fill(on.rect, GroundOf(window));
        for (int i = 0; i < kRows * kColumns; i++) {
            int32_t column = i % kColumns, row = i / kColumns;
            RECTL cell = {on.rect.xRight * column / kColumns, on.rect.yTop - on.rect.yTop * (row + 1) / kRows,
                          on.rect.xRight * (column + 1) / kColumns,
                          on.rect.yTop - on.rect.yTop * row / kRows};
            if (i == marked_)
                on.Box(cell, Focused() ? SYSCLR_FOCUS : SYSCLR_BUTTONDARK,
                       Focused() ? SYSCLR_FOCUS : SYSCLR_BUTTONDARK);
            WinInflateRect(&cell, -2, -2);
            if (i == marked_) on.Fill(cell, SYSCLR_WINDOW), WinInflateRect(&cell, -1, -1);
            on.Box(cell, int32_t(kColors[i]), SYSCLR_FIELDBORDER, 1, 2);
        }
        if (Focused() && marked_ < 0) on.Focus(on.rect);
    }

    int marked_ = -1;
};

void ShowColor(HWND dialog, uint32_t color, bool numbers) {
    if (numbers)
        for (uint32_t i = 0; i < 3; i++)
            DialogItem(dialog, kRed + i).SetSpinValue(int32_t(color >> (16 - 8 * i) & 0xFF));
    WinInvalidateRect(WinWindowFromID(dialog, kSample), nullptr, false);
}

} // namespace

MRESULT ColorFieldProc(HWND window, uint32_t message, MPARAM mp1, MPARAM mp2) {
    return ControlProc<ColorField>(window, message, mp1, mp2);
}

} // namespace platform

using namespace platform;

MRESULT WinDefColorDlgProc(HWND dialog, uint32_t message, MPARAM mp1, MPARAM mp2) {
    auto* record = static_cast<COLORDLG*>(WinQueryWindowPtr(dialog, kSystemWord));
    switch (message) {
    case WM_INITDLG: {
        record = AddressOf<COLORDLG>(mp2);
        uint32_t color = record->color & 0xFFFFFF;
        for (uint32_t id : {kRed, kGreen, kBlue}) DialogItem(dialog, id).SetSpinLimits(0, 255);
        ShowColor(dialog, color, true);
        DialogItem(dialog, kField).Send(VM_SELECTCOLOR, MPARAM(color));
        WinSetWindowPtr(dialog, kSystemWord, record);
        return 0;
    }
    case WM_CONTROL: {
        if (!record) return 0;
        uint32_t id = LowWord(mp1);
        uint16_t what = HighWord(mp1);
        if (id == kField && what == VN_SELECT) {
            auto color = uint32_t(DialogItem(dialog, kField).Send(VM_QUERYCOLOR));
            // While the dialog has no record, it ignores the notifications that ShowColor causes.
            WinSetWindowPtr(dialog, kSystemWord, nullptr);
            ShowColor(dialog, color, true);
            WinSetWindowPtr(dialog, kSystemWord, record);
            record->color = color;
        } else if (id == kField && what == VN_ENTER) {
            WinDismissDlg(dialog, DID_OK);
        } else if (id >= kRed && id <= kBlue && what == SPBN_CHANGE) {
            uint32_t color = 0;
            for (uint32_t part : {kRed, kGreen, kBlue})
                color = color << 8 | uint32_t(std::clamp(DialogItem(dialog, part).SpinValue(), 0, 255));
            record->color = color;
            DialogItem(dialog, kField).Send(VM_SELECTCOLOR, MPARAM(color));
            ShowColor(dialog, color, false);
        } else if (id == kSample && what == BN_PAINT && record) {
            auto* place = AddressOf<const USERBUTTON>(mp2);
            Painter on(place->hwnd, place->hps);
            on.Box(on.rect, int32_t(record->color), SYSCLR_FIELDBORDER);
        }
        return 0;
    }
    }
    return WinDefDlgProc(dialog, message, mp1, mp2);
}

uint32_t WinColorDlg(HWND parent, HWND owner, COLORDLG* record) {
    uint32_t before = record->color;
    HWND dialog = WinLoadDlg(parent, owner, record->procedure ? record->procedure : WinDefColorDlgProc,
                             PlatformModule(), kDialogColor, record);
    if (!dialog) return 0;
    bool chosen = WinProcessDlg(dialog) == DID_OK;
    if (WinIsWindow(dialog)) WinDestroyWindow(dialog);
    if (!chosen) record->color = before;
    return chosen;
}
