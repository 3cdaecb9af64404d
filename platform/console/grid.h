// Internal to platform/console.
// The cells and the cursor, and how plain text moves over them.
#pragma once

#include "platform/console/video.h"

#include <string>
#include <vector>

namespace platform {

char32_t CellToUnicode(char character);

class Grid {
public:
    enum class Cursor { kHidden, kLine, kBlock };

    Grid(int rows, int columns) : rows_(rows), columns_(columns), cells_(size_t(rows * columns)) {}

    int Rows() const { return rows_; }
    int Columns() const { return columns_; }
    void Resize(int rows, int columns); // keeps what still fits

    APIRET Check(int row, int column) const;
    // Up to `count` cells from a place that passes Check.
    std::span<VioCell> From(int row, int column, size_t count);
    std::span<VioCell> Row(int row) { return From(row, 0, size_t(columns_)); }
    std::string RowText(int row); // UTF-8, without blanks at the end

    // Up, or down for negative lines. Requires a rectangle inside the grid.
    void Scroll(int top, int left, int bottom, int right, int lines, VioCell fill);

    // Writes UTF-8 at the cursor, keeping the attributes unless they are black on black. A character may
    // be split between two calls.
    void Print(std::string_view utf8);

    int cursorRow = 0, cursorColumn = 0;
    Cursor cursor = Cursor::kLine;
    int pointerRow = 0, pointerColumn = 0; // of the mouse
    bool pointerDrawn = false;
    int busyRow = 0; // where something happened last

private:
    void Put(char32_t character);
    void NewLine();

    int rows_, columns_;
    std::vector<VioCell> cells_;
    char32_t partial_ = 0;
    int missingBytes_ = 0;
};

} // namespace platform
