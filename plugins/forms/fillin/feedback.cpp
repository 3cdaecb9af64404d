#include "plugins/forms/fillin/feedback.h"

#include "platform/windows/screen.h"
#include "plugins/forms/model/widget.h"
#include "plugins/forms/widgets/look.h"
#include "plugins/forms/widgets/on_screen.h"
#include "viewer/base/system.h"
#include "viewer/page/page_view.h"
#include "viewer/page/primitives.h"

namespace forms {
namespace {

constexpr int32_t kCursorField = 1;

// The widget that is pressed, and the widget under the pointer. These handles are only compared, so they may
// outlive their documents.
LumObj pressedWidget, hoveredWidget;
bool IsSame(LumObj a, LumObj b) { return a.head == b.head && a.word == b.word; }

// The state picks one of several streams, so a check box that is off and one that is on can yield
// different faces.
LumObj AppearanceOf(LumObj annot, RTAtom which) {
    return FormsWidgetGetAppearance(which, FormsWidgetGetState(annot), annot);
}

// Thin borders, and those of width 0, still count as one pixel, or the outline would vanish at a
// small zoom.
int BorderPixels(UIPageView* pageView, const FormsBorder& border) {
    return std::max(ToPixels(pageView, IntToFixed(border.width)), 1);
}

// The side strips leave out the corners, because a pixel that is inverted twice looks as before.
void InvertOutline(UIPageView* pageView, const UIRect& r, int width) {
    for (const UIRect& strip : {MakeRect(r.left, r.top, r.right, r.top + width),
                                MakeRect(r.left, r.bottom - width, r.right, r.bottom),
                                MakeRect(r.left, r.top + width, r.left + width, r.bottom - width),
                                MakeRect(r.right - width, r.top + width, r.right, r.bottom - width)})
        UIPageViewInvertRect(pageView, &strip, false);
}

void DrawEdges(UIPageView* pageView, const UIRect& r, bool upperLeft, SystemColor color) {
    // The right and bottom of a rectangle lie just outside it, so its last column is right - 1.
    const int x = upperLeft ? r.left : r.right - 1, y = upperLeft ? r.top : r.bottom - 1;
    FillRect(pageView, MakeRect(x, r.top, x + 1, r.bottom), WinQuerySysColor(color));
    FillRect(pageView, MakeRect(r.left, y, r.right, y + 1), WinQuerySysColor(color));
}

bool ShowCursor(int32_t id) {
    UISysSetCursor(UISysGetStandardCursor(id));
    return true;
}

} // namespace

bool HasAppearance(LumObj annot, RTAtom which) { return IsStream(AppearanceOf(annot, which)); }

bool DrawAppearance(UIPageView* pageView, RTAtom which, LumObj annot) {
    const LumObj form = AppearanceOf(annot, which);
    if (!IsStream(form)) return false;
    const UIRect rect = WidgetRect(pageView, annot);
    // An error in the stream is swallowed and the result is still true, so ReplaceAppearance does
    // not draw a second time.
    RTIgnoreErrors([&] { UIPageViewDrawLumObj(pageView, form, &rect); });
    return true;
}

void ReplaceAppearance(UIPageView* pageView, RTAtom which, LumObj annot) {
    if (FormsGetWidgetColors(annot).background.Present() && DrawAppearance(pageView, which, annot)) return;
    // Also reached when the widget has a background but lacks this stream.
    FormsInvalidateWidget(pageView, annot, 0, kInvalidateWhole);
    UIPageViewDrawNow(pageView);
}

RTAtom CurrentAppearance(LumObj annot) {
    // Pressed wins over hovered. A pressed widget that has R but no D shows N, not R.
    const RTAtom which = IsSame(annot, pressedWidget)   ? names::D
                         : IsSame(annot, hoveredWidget) ? names::R
                                                        : names::N;
    return which == names::N || HasAppearance(annot, which) ? which : names::N;
}

void ShowPressed(UIPageView* pageView, LumObj annot, bool pressed) {
    const RTAtom mode = FormsWidgetGetHighlight(annot);
    const UIRect rect = WidgetRect(pageView, annot);
    // Inversion undoes itself, so `pressed` plays no part here. Two calls with true in a row would
    // show the widget released.
    if (mode == names::I) UIPageViewInvertRect(pageView, &rect, false);
    if (mode == names::O) InvertOutline(pageView, rect, BorderPixels(pageView, FormsGetBorder(annot)));
    if (mode != names::P && mode != names::T) return;
    // Must come first, because CurrentAppearance reads it.
    pressedWidget = pressed ? annot : LumObj();
    ReplaceAppearance(pageView, CurrentAppearance(annot), annot);
}

void ForgetPressed() { pressedWidget = {}; }

void ShowHovered(UIPageView* pageView, LumObj annot, bool hovered) {
    hoveredWidget = hovered ? annot : LumObj();
    if (HasAppearance(annot, names::R)) ReplaceAppearance(pageView, hovered ? names::R : names::N, annot);
}

void DrawFocusFrame(UIPageView* pageView, LumObj annot) {
    const FormsBorder border = FormsGetBorder(annot);
    const uint32_t color = ColorToRgb(SystemHighlightColor(false));
    const int width = BorderPixels(pageView, border);
    if (border.style == kBorderUnderlined) {
        const UIRect r = WidgetRect(pageView, annot);
        return FillRect(pageView, MakeRect(r.left, r.bottom - width, r.right, r.bottom), color);
    }
    const Fixed dash = 3 * UIPageViewGetZoom(pageView);
    FormsDrawWidgetOutline(pageView, annot, color, int16_t(width), {&dash, border.style == kBorderDashed},
                           false);
}

UIRect DropButtonRect(UIPageView* pageView, LumObj annot) {
    UIRect rect = InnerRect(pageView, annot);
    // With an inner width of 20 pixels and a system button of 16, the button takes 10, so half the
    // field stays free for text.
    rect.left =
        int16_t(rect.right - std::min(WinQuerySysValue(SV_CXDROPBUTTON), (rect.right - rect.left) / 2));
    return rect;
}

void DrawDropButton(UIPageView* pageView, LumObj annot, bool pressed) {
    constexpr int kArrowHeight = 3;
    const UIRect r = DropButtonRect(pageView, annot);
    FillRect(pageView, r, WinQuerySysColor(SYSCLR_BUTTONMIDDLE));
    DrawEdges(pageView, r, true, pressed ? SYSCLR_BUTTONDARK : SYSCLR_BUTTONLIGHT);
    if (!pressed)
        DrawEdges(pageView, MakeRect(r.left + 1, r.top + 1, r.right - 1, r.bottom - 1), false,
                  SYSCLR_BUTTONDARK);
    DrawEdges(pageView, r, false, SYSCLR_WINDOWFRAME);
    const int x = (r.left + r.right - 1) / 2 + pressed, y = (r.top + r.bottom - kArrowHeight) / 2 + pressed;
    for (int row = 0; row < kArrowHeight; row++) {
        // The reach of 2, 1 and 0 gives rows of 5, 3 and 1 pixels, an arrow that points down.
        const int reach = kArrowHeight - 1 - row;
        UIRect line = MakeRect(x - reach, y + row, x + reach + 1, y + row + 1);
        if (FormsRectClip(r, line, &line)) FillRect(pageView, line, 0);
    }
}

bool TrackPointer(UIPageView* pageView, const UIRect& rect, const std::function<void(bool)>& show) {
    // The document may be closed while the mouse button is held. The loop then ends, and the
    // result is false even if the pointer was inside.
    const ViewWatch doc(UIPageViewGetUIDoc(pageView));
    bool inside = true;
    while (UISysMouseIsStillDown() && doc) {
        int16_t x, y;
        UIPageViewGetMousePosition(pageView, &x, &y);
        if (FormsRectContains(rect, x, y) != inside) show(inside = !inside);
    }
    return doc && inside;
}

bool DrawWhileActive(LumObj annot, UIPageView* pageView, bool active) {
    if (!active) return false;
    DrawAppearance(pageView, names::N, annot);
    DrawFocusFrame(pageView, annot);
    return true;
}

bool DrawCombo(LumObj annot, UIPageView* pageView, bool active) {
    DrawAppearance(pageView, names::N, annot);
    if (active) DrawFocusFrame(pageView, annot);
    DrawDropButton(pageView, annot, active);
    return true;
}

bool ShowFieldCursor(LumObj, UIPageView*, int16_t, int16_t) { return ShowCursor(kCursorField); }
bool ShowArrowCursor(LumObj, UIPageView*, int16_t, int16_t) { return ShowCursor(kCursorArrow); }

bool ShowComboCursor(LumObj annot, UIPageView* pageView, int16_t x, int16_t y) {
    return ShowCursor(FormsRectContains(DropButtonRect(pageView, annot), x, y) ? kCursorArrow : kCursorField);
}

} // namespace forms
