// The icons for annotations: a sheet of paper for a note, and a question mark for an annotation that no
// handler supports.
#include "viewer/page/pen.h"
#include "viewer/page/primitives.h"

using namespace viewer;

namespace {

// Draws the icons with a Pen inside a rectangle in device space. UIPageViewDrawIcon picks the
// drawing by type, and a type that it does not know gets only a black frame. The note takes its
// paper color from the page view's pen, while the question mark has fixed colors and a size that
// follows the height of the rectangle.
constexpr PDColorSpec kLightGray = {1, {0xC0C0, 0xC0C0, 0xC0C0}};
constexpr PDColorSpec kRed = {1, {kFixedOne, 0, 0}};

void DrawNoteIcon(UIPageView* pageView, const UIRect& rect, bool selected) {
    constexpr int32_t kShadow = 2, kFold = 4, kLineGap = 4;
    // Leaves room for the shadow. If rect.right is 20, the paper ends at 17 and the shadow lines
    // are at 18 and 19, the last column inside the rectangle.
    const int32_t left = rect.left, top = rect.top, right = rect.right - kShadow - 1,
                  bottom = rect.bottom - kShadow - 1;
    const PDColorSpec& color = pageView->pen.color;
    const bool isBlack = color.value[0] == 0 && color.value[1] == 0 && color.value[2] == 0;
    // Black ink would vanish on black paper, so the ink is gray there. Swapping comes afterwards,
    // so a selected icon keeps the same contrast.
    const PDColorSpec *paper = &color, *ink = isBlack ? &kMidGray : &kBlack;
    if (selected) std::swap(paper, ink);

    const Pen pen(pageView, *paper);
    pen.Polygon({{left, top}, {right, top}, {right, bottom - kFold}, {right - kFold, bottom}, {left, bottom}},
                UICanvasFillPoly);
    pen.SetColor(*ink);
    for (int32_t line = 1; line <= 3; line++) {
        const int32_t y = top + line * kLineGap;
        // The third line ends at right - 8 instead of right - 4, like the last line of a
        // paragraph.
        pen.Lines({{left + kLineGap, y}, {right - (line == 3 ? 2 : 1) * kLineGap, y}});
    }
    const int32_t foldX = right - kFold - 1, foldY = bottom - kFold - 1;
    pen.Lines({{left, top}, {left, bottom}, {foldX, bottom}, {right, foldY}, {right, top}, {left, top}});
    pen.Lines({{foldX, bottom}, {foldX, foldY}, {right, foldY}});
    for (int32_t i = 1; i <= kShadow; i++) {
        pen.Lines({{left + kShadow, bottom + i},
                   {foldX, bottom + i},
                   {right + i, foldY},
                   {right + i, top + kShadow}});
        // A second slanted stroke, one pixel further, widens the slanted part of the shadow to
        // three adjoining diagonals. That is about as thick as the two straight lines.
        pen.Lines({{foldX + 1, bottom + i}, {right + i, foldY + 1}});
    }
}

void DrawMissingIcon(UIPageView* pageView, const UIRect& rect) {
    constexpr int32_t kFreeHeight = 6, kShadow = 2, kBold = 2;
    constexpr int32_t kLargestMark = 500; // an annotation can be as large as a zoomed page
    const Pen pen(pageView, kLightGray);
    pen.Fill(Widen(rect));
    pen.SetColor(kBlack);
    pen.Frame(Widen(rect));
    // At a height of 6 or less, the font size below would be zero or negative.
    if (!pen.Canvas() || Height(rect) <= kFreeHeight) return;
    UICanvasSetFont(pen.Canvas(), "Helvetica", std::min(Height(rect) - kFreeHeight, kLargestMark), kBold);
    int32_t width, height;
    UICanvasGetTextExtent(pen.Canvas(), "?", 1, &width, &height);
    // Moves the mark back by half the shadow's offset, so that mark and shadow together are
    // centered.
    const int32_t x = rect.left + (Width(rect) - width) / 2 - 1,
                  y = rect.top + (Height(rect) - height) / 2 - 1;
    // The shadow comes first, because the red mark must cover it.
    pen.SetColor(kMidGray);
    pen.Text("?", 1, x + kShadow, y + kShadow);
    pen.SetColor(kRed);
    pen.Text("?", 1, x, y);
}

} // namespace

void UIPageViewDrawIcon(UIPageView* pageView, int16_t type, const UIRect* rect, RTBool selected) {
    if (type == kPageIconNote)
        DrawNoteIcon(pageView, *rect, selected);
    else if (type == kPageIconMissing)
        DrawMissingIcon(pageView, *rect);
    else
        Pen(pageView, kBlack).Frame(Widen(*rect));
}
