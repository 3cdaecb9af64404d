/*
 * Measures, divides and draws one row of an outline list. BookmarkMetrics comes first, taking its
 * sizes from a canvas or estimating them from the font size. BookmarkAreas turns these sizes, a
 * line number and the depth of the item into three rectangles, and DrawBookmarkLine paints into
 * them. The pane uses the same rectangles to find what the mouse hits, so a change of the layout
 * moves both together.
 */
#include "viewer/panes/bookmark_line.h"

#include "viewer/base/geometry.h"
#include "viewer/base/host_text.h"
#include "viewer/base/system.h"
#include "viewer/view/canvas.h"
#include "viewer/view/view.h"

namespace viewer {

// From this font size on, the marker and the page icon of a bookmark get a second outline inside the first
// one, which makes their lines thicker.
constexpr int32_t kThickFromSize = 18;
constexpr int32_t kIconMargin = 2;

BookmarkMetrics::BookmarkMetrics(UIView* view) {
    UISysGetFont(atom::Bookmark, kAnyEncoding, &fontName, &fontSize, &fontStyle);
    if (view) {
        if (const ViewCanvas canvas{view}) {
            UICanvasSetFont(canvas, fontName, fontSize, fontStyle);
            UICanvasGetFontMetrics(canvas, &lineHeight, &baseline, &symbolSize);
        }
    }
    // Without a view or a canvas, the sizes are estimated: font size 12 gives a height of 18, a
    // baseline of 14 and symbols of 12. The height is at least 1, because LineAt divides by it.
    if (lineHeight <= 0) {
        lineHeight = std::max(fontSize * 155 / 100, 1);
        baseline = fontSize * 122 / 100;
        symbolSize = fontSize;
    }
}

BookmarkAreas::BookmarkAreas(const BookmarkMetrics& metrics, int32_t line, PDBookmark bookmark) {
    const int32_t step = metrics.lineHeight, top = metrics.TopOf(line), bottom = top + step;
    // Column 0 belongs to the marker. With a line height of 18, an item of indent 1 has its icon
    // from 36 to 54, and its title begins at 54.
    const int32_t left = (PDBookmarkGetIndent(bookmark) + 1) * step;
    marker = {0, top, PDBookmarkHasChildren(bookmark) ? step : 0, bottom};
    icon = {left, top, left + step, bottom};
    title = {left + step, top, kBookmarkFarRight, bottom};
}

namespace {

// `count` is deduced from both arrays, so lists of different lengths do not compile.
template <size_t count>
void Outline(UICanvas* canvas, const int32_t (&xs)[count], const int32_t (&ys)[count]) {
    UICanvasFramePoly(canvas, xs, ys, int32_t(count));
}

// DrawMarker and DrawPageIcon draw an outline that stands on the row `y`. If `in` is 1, the outline is one
// pixel further inside.

void DrawMarker(UICanvas* canvas, int32_t x, int32_t y, int32_t size, bool open, int32_t in) {
    // `x` is the tip of the open triangle, but the left edge of the closed one.
    const int32_t half = (size + 1) / 2;
    if (open) {
        Outline(canvas, {x, x - half + 2 * in, x + half - 2 * in}, {y - in, y - half + in, y - half + in});
    } else {
        // For an odd size, `half` is rounded up. Moving down by one keeps the top at y - size: for
        // 11, it is y + 1 - 12.
        y += size % 2;
        Outline(canvas, {x + in, x + in, x + half - in}, {y - 2 * in, y - 2 * half + 2 * in, y - half});
    }
}

void DrawPageIcon(UICanvas* canvas, int32_t x, int32_t y, int32_t size, int32_t in) {
    const int32_t width = size * 85 / 110, fold = size / 4;
    const int32_t left = x + in, right = x + width - in, top = y - size + in, bottom = y - in;
    const int32_t foldX = x + width - fold, foldY = y - size + fold;
    Outline(canvas, {left, left, foldX, right, right}, {bottom, top, top, foldY, bottom});
    UICanvasDrawLine(canvas, foldX - in, top, foldX - in, foldY + in);
    UICanvasDrawLine(canvas, foldX - in, foldY + in, right, foldY + in);
}

} // namespace

int32_t DrawBookmarkLine(UICanvas* canvas, const BookmarkMetrics& metrics, int32_t line,
                         PDBookmark bookmark) {
    const BookmarkAreas areas(metrics, line, bookmark);
    // The last pixel row above the baseline, on which both symbols stand.
    const int32_t y = areas.icon.top + metrics.baseline - 1;
    UICanvasSetMode(canvas, kCanvasPaint);
    SetGray(canvas, 0);
    for (int32_t in = 0; in < (metrics.fontSize >= kThickFromSize ? 2 : 1); in++) {
        if (!IsEmpty(areas.marker))
            DrawMarker(canvas, metrics.lineHeight / 2, y, metrics.symbolSize, PDBookmarkIsOpen(bookmark), in);
        DrawPageIcon(canvas, areas.icon.left + kIconMargin, y, metrics.symbolSize, in);
    }

    std::string title;
    // If RTTryRead swallows an error, the title stays empty and the line still gets its symbols.
    RTTryRead([&] { title = ReadHostTitle(PDBookmarkGetTitle, bookmark).text; });
    UICanvasSetFont(canvas, metrics.fontName, metrics.fontSize, metrics.fontStyle);
    UICanvasDrawText(canvas, title.data(), int32_t(title.size()), areas.title.left, areas.title.top);
    int32_t width = 0;
    UICanvasGetTextExtent(canvas, title.data(), int32_t(title.size()), &width, nullptr);
    return areas.title.left + width;
}

} // namespace viewer
