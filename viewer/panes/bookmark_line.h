// One line of the bookmark pane: a marker that shows whether the item is open, a page icon, and the title.
// Internal to viewer/panes.
#pragma once

#include "docmodel/navigation/bookmarks.h"
#include "viewer/base/types.h"

namespace viewer {

inline constexpr int32_t kBookmarkTopMargin = 4;
inline constexpr int32_t kBookmarkFarRight = 1'000'000; // where titles and highlights end, in pixels

// The font of the bookmark pane, and the sizes in pixels that follow from it.
struct BookmarkMetrics {
    explicit BookmarkMetrics(UIView* view); // `view` may be null

    int32_t LineAt(int32_t y) const { return (y - kBookmarkTopMargin) / lineHeight; }
    int32_t TopOf(int32_t line) const { return kBookmarkTopMargin + line * lineHeight; }

    const char* fontName = nullptr;
    int32_t fontSize = 0, fontStyle = 0;
    int32_t lineHeight = 0;
    int32_t baseline = 0;   // from the top of a line to the lower end of the symbols
    int32_t symbolSize = 0; // the height of the page icon, and of the marker of a closed item
};

// The parts of one line of the bookmark pane. The marker is always at the left edge of the pane, no matter
// how deep the item is in the outline. If the item has no children, the marker is empty.
struct BookmarkAreas {
    BookmarkAreas(const BookmarkMetrics& metrics, int32_t line, PDBookmark bookmark);
    UIRect32 marker, icon, title;
};

// Draws one line of the bookmark pane. Returns the x coordinate at which the title ends.
int32_t DrawBookmarkLine(UICanvas* canvas, const BookmarkMetrics& metrics, int32_t line, PDBookmark bookmark);

} // namespace viewer
