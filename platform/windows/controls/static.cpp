/*
 * Paints texts, group boxes, icons, bitmaps and lines. StaticProc passes each message to a Static,
 * which answers a few itself and gives the rest to Default. Paint fills the ground first and then
 * draws what the SS_KIND bits of the style select. A new text, a new picture or a change of the
 * enabled state only asks for a redraw; the drawing itself is done on WM_PAINT.
 */
#include "platform/windows/controls/static.h"

#include "platform/windows/controls/control.h"
#include "platform/windows/controls/procedures.h"
#include "platform/windows/drawing/bitmap.h"

#include <algorithm>

namespace platform {

namespace {

class Static : public Control {
public:
    using Control::Control;

    MRESULT Handle(uint32_t message, MPARAM mp1, MPARAM mp2) override {
        switch (message) {
        case WM_PAINT: return Paint(), 0;
        case WM_ENABLE: Redraw(); return 0;
        case WM_SETWINDOWPARAMS: {
            // The change goes through Default first, so that the redraw comes after it and not
            // before.
            MRESULT done = Default(message, mp1, mp2);
            Redraw();
            return done;
        }
        case WM_QUERYDLGCODE: return Style() & SS_LITERAL ? 0 : MRESULT(DLGC_STATIC);
        case SM_SETHANDLE:
            // Only the handle is kept. Nothing here frees it, and the former handle is not
            // returned.
            picture_ = uint32_t(mp1);
            Redraw();
            return 1;
        case SM_QUERYHANDLE: return MRESULT(picture_);
        }
        return Default(message, mp1, mp2);
    }

private:
    void Paint() {
        Painter on(window);
        uint32_t style = Style();
        int32_t ink = ColorOf(window, PP_FOREGROUNDCOLOR, true, SYSCLR_WINDOWTEXT);
        if (!Enabled()) ink = SYSCLR_DISABLEDTEXT;
        on.Fill(on.rect, GroundOf(window));
        switch (style & SS_KIND) {
        case SS_GROUPBOX: {
            // A group box is a title with a thin line beside it, without a frame around the controls.
            TextSize size(window);
            RECTL title = {0, on.rect.yTop - size.height, on.rect.xRight, on.rect.yTop};
            std::string text = Text();
            // The line starts two grid units after the title, or at 0 if there is no title.
            int32_t width = text.empty() ? 0 : size.Width(WithoutMnemonic(text)) + 2 * kGrid;
            // Only the default ink becomes faint. Another colour, such as that of a disabled
            // control, stays.
            on.Text(title, text, ink == SYSCLR_WINDOWTEXT ? int32_t(SYSCLR_FAINTTEXT) : ink,
                    DT_MNEMONIC | DT_VCENTER);
            int32_t middle = (title.yBottom + title.yTop) / 2;
            // With a title from 80 to 100, the line covers 90 to 91. The minimum keeps it from
            // starting beyond the right edge after a long title.
            on.Line({std::min(width, on.rect.xRight), middle, on.rect.xRight, middle + 1}, SYSCLR_LINE);
            break;
        }
        case SS_ICON: WinDrawPointer(on.ps, 0, 0, picture_); break;
        case SS_BITMAP: {
            BITMAPINFOHEADER2 header;
            // Without a bitmap whose header can be read, only the ground is shown.
            if (!picture_ || !GpiQueryBitmapInfoHeader(picture_, &header)) break;
            // Two corners of the target, then two of the source: the whole bitmap is stretched to
            // the control, whatever its proportions.
            POINTL points[4] = {{0, 0}, {on.rect.xRight, on.rect.yTop}, {0, 0}, {header.cx, header.cy}};
            GpiWCBitBlt(on.ps, picture_, 4, points, ROP_SRCCOPY, 0);
            break;
        }
        case SS_LINE: {
            int32_t middle = on.rect.yTop / 2;
            on.Line({0, middle, on.rect.xRight, middle + 1}, SYSCLR_LINE);
            break;
        }
        default:
            on.Text(on.rect, Text(), ink,
                    (style & (DT_CENTER | DT_RIGHT | DT_VCENTER | DT_BOTTOM | DT_WORDBREAK)) |
                        (style & SS_LITERAL ? 0 : uint32_t(DT_MNEMONIC)));
        }
    }

    uint32_t picture_ = 0;
};

} // namespace

MRESULT StaticProc(HWND window, uint32_t message, MPARAM mp1, MPARAM mp2) {
    return ControlProc<Static>(window, message, mp1, mp2);
}

} // namespace platform
