// Internal to platform/console.
// The characters and colors of the text screen, its cursor, and how plain text is written at the cursor.
#pragma once

#include "platform/console/video.h"

#include <string>
#include <vector>

namespace platform {

char32_t CellToUnicode(char character);

class Grid {
public:
    enum class Cursor { Hidden, Line, Block };

    Grid(int rows, int columns) : rows_(rows), columns_(columns), cells_(size_t(rows * columns)) {}

    int Rows() const { return rows_; }
    int Columns() const { return columns_; }
    void Resize(int rows, int columns); // keeps the part that still fits

    APIRET Check(int row, int column) const;
    // Returns up to `count` consecutive cells from a position, continuing in the next row. The position must
    // be valid according to Check.
    std::span<VioCell> From(int row, int column, size_t count);
    std::span<VioCell> Row(int row) { return From(row, 0, size_t(columns_)); }
    std::string RowText(int row); // UTF-8, without blanks at the end

    // Scrolls a rectangle inside the grid up, or down if `lines` is negative, and fills the free rows.
    void Scroll(int top, int left, int bottom, int right, int lines, VioCell fill);

    // Writes UTF-8 text at the cursor. A character may be split between two calls.
    void Print(std::string_view utf8);

    int cursorRow = 0, cursorColumn = 0;
    Cursor cursor = Cursor::Line;
    int pointerRow = 0, pointerColumn = 0; // the position of the mouse pointer
    bool pointerDrawn = false;
    // The row in which the program has last written text or set the cursor. A terminal that is too small
    // shows this part of the grid.
    int busyRow = 0;

private:
    void Put(char32_t character);
    void NewLine();

    int rows_, columns_;
    std::vector<VioCell> cells_;
    char32_t partial_ = 0;
    int missingBytes_ = 0;
};

} // namespace platform
