/*
 * Carries out the Vio calls on the console's grid of cells, which the functions reach through a
 * Console::Access, directly or in a helper. The writing functions differ only in the change that
 * they pass to Write, and both directions of scrolling share Scroll. A first position outside the
 * grid ends a call before any cell is changed. A pop-up swaps the whole grid for another and back.
 */
#include "platform/console/console.h"
#include "platform/console/terminal.h"
#include "platform/control/clock.h"

#include <algorithm>
#include <utility>

using platform::Console;
using platform::Grid;

namespace {

constexpr int kScanLines = 16, kColorBits = 4, kLargestSide = 1000;

// Calls `change` for up to `count` consecutive cells from a position, with the cell and its index, counted
// from 0.
template <class Change> APIRET Write(int row, int column, ptrdiff_t count, Change change) {
    Console::Access console;
    Grid& grid = console->UseGrid();
    if (APIRET code = grid.Check(row, column)) return code;
    size_t index = 0;
    // Without the lower limit of 0, a negative count would become a huge size_t and reach the end
    // of the grid.
    for (VioCell& cell : grid.From(row, column, size_t(std::max<ptrdiff_t>(count, 0)))) change(cell, index++);
    // If the terminal has fewer rows than the grid, Show moves its view to include this row: with
    // 10 lines and busyRow 20, the view starts at row 11 at least.
    grid.busyRow = row;
    return NO_ERROR;
}

APIRET Scroll(int top, int left, int bottom, int right, int lines, VioCell fill) {
    Console::Access console;
    Grid& grid = console->UseGrid();
    if (APIRET code = grid.Check(top, left)) return code;
    // Only the top left corner must be inside the grid. The other is compared before it is cut
    // off, so 0xFFFF is a valid `bottom` and becomes 24 on 25 rows.
    if (bottom < top) return ERROR_VIO_ROW;
    if (right < left) return ERROR_VIO_COL;
    grid.Scroll(top, left, std::min(bottom, grid.Rows() - 1), std::min(right, grid.Columns() - 1), lines,
                fill);
    return NO_ERROR;
}

} // namespace

APIRET VioGetMode(VIOMODEINFO* mode) {
    Console::Access console;
    // Reads the grid without UseGrid, so that asking for the size does not count as using the
    // screen.
    const Grid& grid = console->grid;
    *mode = {console->colors ? kColorBits : 0, grid.Columns(), grid.Rows(), grid.Rows() * kScanLines};
    return NO_ERROR;
}

APIRET VioSetMode(const VIOMODEINFO* mode) {
    if (std::min(mode->row, mode->col) < 1 || std::max(mode->row, mode->col) > kLargestSide)
        return ERROR_VIO_MODE;
    Console::Access()->UseGrid().Resize(mode->row, mode->col);
    return NO_ERROR;
}

APIRET VioGetBuf(std::span<const VioCell>* cells) {
    Console::Access console;
    if (console->kind == Console::Kind::Detached) return ERROR_VIO_DETACHED;
    console->TakeOutput();
    *cells = console->grid.From(0, 0, SIZE_MAX);
    return NO_ERROR;
}

APIRET VioGetCurPos(int* row, int* column) {
    Console::Access console;
    const Grid& grid = console->UseGrid();
    *row = grid.cursorRow;
    *column = grid.cursorColumn;
    return NO_ERROR;
}

APIRET VioSetCurPos(int row, int column) {
    Console::Access console;
    Grid& grid = console->UseGrid();
    if (APIRET code = grid.Check(row, column)) return code;
    grid.cursorRow = grid.busyRow = row;
    grid.cursorColumn = column;
    return NO_ERROR;
}

APIRET VioSetCurType(const VIOCURSORINFO* cursor) {
    using enum Grid::Cursor;
    // The difference counts, not the number of lines: 0 to 7 gives 7 and a line, 0 to 8 gives 8
    // and a block.
    const bool tall = cursor->cEnd - cursor->yStart >= kScanLines / 2;
    Console::Access()->UseGrid().cursor = cursor->attr == -1 ? Hidden : tall ? Block : Line;
    return NO_ERROR;
}

APIRET VioWrtNCell(VioCell model, int count, int row, int column) {
    return Write(row, column, count, [&](VioCell& cell, size_t) { cell = model; });
}

APIRET VioWrtNChar(char character, int count, int row, int column) {
    return Write(row, column, count, [&](VioCell& cell, size_t) { cell.character = character; });
}

APIRET VioWrtNAttr(uint8_t attribute, int count, int row, int column) {
    return Write(row, column, count, [&](VioCell& cell, size_t) { cell.attribute = attribute; });
}

APIRET VioWrtCharStr(std::string_view text, int row, int column) {
    return Write(row, column, std::ssize(text), [&](VioCell& cell, size_t i) { cell.character = text[i]; });
}

APIRET VioWrtCellStr(std::span<const VioCell> cells, int row, int column) {
    return Write(row, column, std::ssize(cells), [&](VioCell& cell, size_t i) { cell = cells[i]; });
}

APIRET VioReadCellStr(std::span<VioCell> cells, int row, int column) {
    Console::Access console;
    Grid& grid = console->UseGrid();
    if (APIRET code = grid.Check(row, column)) return code;
    // Near the end of the grid there are fewer cells than requested, and the rest of the caller's
    // span keeps its contents.
    std::ranges::copy(grid.From(row, column, cells.size()), cells.begin());
    return NO_ERROR;
}

APIRET VioScrollUp(int top, int left, int bottom, int right, int lines, VioCell fill) {
    return Scroll(top, left, bottom, right, std::max(lines, 0), fill);
}

APIRET VioScrollDn(int top, int left, int bottom, int right, int lines, VioCell fill) {
    // A negative number of lines means down for Scroll. The limit of 0 comes first, so a negative
    // argument cannot reverse the direction.
    return Scroll(top, left, bottom, right, -std::max(lines, 0), fill);
}

APIRET VioPopUp() {
    Console::Access console;
    if (console->underPopUp) return ERROR_VIO_EXISTING_POPUP;
    Grid& grid = console->UseGrid();
    // The blank grid gets its size from the old one before that is moved away.
    console->underPopUp = std::exchange(grid, Grid(grid.Rows(), grid.Columns()));
    return NO_ERROR;
}

APIRET VioEndPopUp() {
    Console::Access console;
    if (!console->underPopUp) return ERROR_VIO_NO_POPUP;
    Grid& grid = console->UseGrid();
    // Brings back the earlier grid with its own size and cursor, whatever changed during the
    // pop-up. Emptying `underPopUp` allows the next VioPopUp.
    grid = *std::exchange(console->underPopUp, std::nullopt);
    return NO_ERROR;
}

APIRET DosBeep(uint32_t, uint32_t milliseconds) {
    // The temporary Access ends with this condition, so it is not held during the wait.
    if (Console::Access()->kind != Console::Kind::Terminal) return NO_ERROR;
    platform::terminal::Ring();
    platform::Wait(milliseconds);
    return NO_ERROR;
}
