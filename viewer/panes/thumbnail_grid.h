// The layout of the thumbnail pane: rows of equal cells, each with the picture of a page and its number
// below.
// Internal to viewer/panes.
#pragma once

#include "viewer/base/types.h"

#include <algorithm>

namespace viewer {

struct ThumbnailGrid {
    static constexpr int32_t kLeftMargin = 3, kBottomMargin = 10;

    // The scale of the pages in all thumbnail panes, in pixels for each point.
    static inline Fixed scale = kFixedOne / 8;

    // PictureWidth and PictureHeight return the size of the area for the picture of a page, in pixels. A page
    // of 800 x 848 points fits into this area.
    static int32_t PictureWidth() { return FixedRound(scale * 800); }
    static int32_t PictureHeight() { return FixedRound(scale * 848); }
    static int32_t CellWidth() { return PictureWidth() + 10; }
    static int32_t CellHeight() { return PictureHeight() + 25; }

    static int32_t ColumnsIn(int32_t width) { return std::max(width / CellWidth(), 1); }

    int32_t TotalHeight(int32_t pages) const {
        return (pages + columns - 1) / columns * CellHeight() + kBottomMargin;
    }

    UIRect32 Cell(int32_t page) const {
        const int32_t left = page % columns * CellWidth() + kLeftMargin, top = page / columns * CellHeight();
        return {left, top, left + CellWidth(), top + CellHeight()};
    }

    // Returns the rectangle for a picture of this size, in the middle of the area for the picture of `page`.
    UIRect32 Picture(int32_t page, int32_t width, int32_t height) const {
        const UIRect32 cell = Cell(page);
        const int32_t left = cell.left + 5 + (PictureWidth() - width) / 2;
        const int32_t top = cell.top + 4 + (PictureHeight() - height) / 2;
        return {left, top, left + width, top + height};
    }

    // Returns the page whose cell is nearest to the point (x, y), or the last page if that cell is empty.
    int32_t PageAt(int32_t x, int32_t y, int32_t pages) const {
        const int32_t column = std::clamp((x - kLeftMargin) / CellWidth(), 0, columns - 1);
        return std::min(std::max(y, 0) / CellHeight() * columns + column, pages - 1);
    }

    int32_t columns = 1;
};

} // namespace viewer
