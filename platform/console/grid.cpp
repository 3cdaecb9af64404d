/*
 * Keeps a text screen in memory as cells with a one-byte character code and a color attribute, and
 * changes it as a terminal would. Print decodes UTF-8 and passes characters to Put, which writes a
 * cell or moves the cursor and uses NewLine and Scroll at the edges. The cursor and a half-read
 * character are kept between calls of Print, so text may arrive in pieces.
 */
#include "platform/console/grid.h"

#include "platform/control/text/code_page.h"

#include <algorithm>
#include <bit>

namespace platform {
namespace {

constexpr std::u32string_view kLowCharacters = U" ☺☻♥♦♣♠•◘○◙♂♀♪♫☼►◄↕‼¶§▬↨↑↓→←∟↔▲▼";
constexpr std::u32string_view kHighCharacters = U"⌂ÇüéâäàåçêëèïîìÄÅÉæÆôöòûùÿÖÜ¢£¥₧ƒáíóúñÑªº¿⌐¬½¼¡«»"
                                                U"░▒▓│┤╡╢╖╕╣║╗╝╜╛┐└┴┬├─┼╞╟╚╔╩╦╠═╬╧╨╤╥╙╘╒╓╫╪┘┌█▄▌▐▀"
                                                U"αßΓπΣσµτΦΘΩδ∞φε∩≡±≥≤⌠⌡÷≈°∙·√ⁿ²■\u00A0";
constexpr size_t kFirstHigh = 0x7F;
// CellToUnicode indexes both tables unchecked, so with the ASCII codes between them they must
// cover all 256 codes.
static_assert(kLowCharacters.size() == ' ' && kFirstHigh + kHighCharacters.size() == 256);

constexpr int kTabWidth = 8;

char CellFromUnicode(char32_t character) {
    if (character < kFirstHigh) return char(character);
    // For example, é is at place 3 and becomes 0x7F + 3 = 0x82.
    const size_t place = kHighCharacters.find(character);
    return place == kHighCharacters.npos ? '?' : char(kFirstHigh + place);
}

} // namespace

char32_t CellToUnicode(char character) {
    const size_t code = uint8_t(character);
    if (code < kLowCharacters.size()) return kLowCharacters[code];
    return code < kFirstHigh ? char32_t(code) : kHighCharacters[code - kFirstHigh];
}

// A field that must survive has to be carried over here, since the new grid replaces all of them.
void Grid::Resize(int rows, int columns) {
    if (rows == rows_ && columns == columns_) return;
    Grid next(rows, columns);
    for (int row = 0; row < std::min(rows, rows_); row++)
        std::copy_n(Row(row).begin(), std::min(columns, columns_), next.Row(row).begin());
    next.cursorRow = next.busyRow = std::min(cursorRow, rows - 1);
    next.cursorColumn = std::min(cursorColumn, columns - 1);
    next.cursor = cursor;
    next.pointerRow = std::min(pointerRow, rows - 1);
    next.pointerColumn = std::min(pointerColumn, columns - 1);
    next.pointerDrawn = pointerDrawn;
    *this = std::move(next);
}

APIRET Grid::Check(int row, int column) const {
    if (row < 0 || row >= rows_) return ERROR_VIO_ROW;
    if (column < 0 || column >= columns_) return ERROR_VIO_COL;
    return NO_ERROR;
}

// The position must be valid (see Check). The count is limited by the screen, not the row: on 25
// rows of 80, position 24, 70 leaves 10 cells.
std::span<VioCell> Grid::From(int row, int column, size_t count) {
    const std::span<VioCell> rest = std::span(cells_).subspan(size_t(row * columns_ + column));
    return rest.first(std::min(count, rest.size()));
}

std::string Grid::RowText(int row) {
    std::string text;
    for (VioCell cell : Row(row)) AppendUtf8(&text, CellToUnicode(cell.character));
    // In a blank row, npos + 1 is 0, so everything is erased.
    return text.erase(text.find_last_not_of(' ') + 1);
}

void Grid::Scroll(int top, int left, int bottom, int right, int lines, VioCell fill) {
    if (lines == 0) return;
    const size_t width = size_t(right - left + 1);
    for (int i = 0; i <= bottom - top; i++) {
        // Rows are visited in the direction that reads each source row before it is overwritten. A
        // positive `lines` moves the text up.
        const int row = lines > 0 ? top + i : bottom - i;
        // In 64 bits, even an extreme `lines` cannot overflow. It just clears the area.
        const int64_t source = int64_t(row) + lines;
        if (source < top || source > bottom)
            std::ranges::fill(From(row, left, width), fill);
        else
            std::ranges::copy(From(int(source), left, width), From(row, left, width).begin());
    }
}

void Grid::Print(std::string_view utf8) {
    for (uint8_t byte : utf8) {
        // é arrives as C3 A9. C3 has two leading ones, so it leaves 3 and one missing byte; A9
        // completes it to 3 << 6 | 0x29 = 0xE9.
        const int leadingOnes = std::countl_one(byte);
        if (leadingOnes == 1) {
            partial_ = partial_ << 6 | (byte & 0x3F);
            if (missingBytes_ > 0 && --missingBytes_ == 0) Put(partial_);
            continue;
        }
        partial_ = byte & (0x7F >> leadingOnes);
        missingBytes_ = std::max(leadingOnes - 1, 0);
        if (missingBytes_ == 0) Put(partial_);
    }
    busyRow = cursorRow;
}

void Grid::Put(char32_t character) {
    if (character == '\n') return NewLine();
    if (character == '\r') cursorColumn = 0;
    if (character == '\b') cursorColumn = std::max(cursorColumn - 1, 0);
    // From column 10, this adds 6 and leads to 16.
    if (character == '\t') cursorColumn += kTabWidth - cursorColumn % kTabWidth;
    if (character >= ' ') {
        VioCell& cell = Row(cursorRow)[size_t(cursorColumn++)];
        cell.character = CellFromUnicode(character);
        // Attribute 0 is black on black, so the text would be invisible.
        if (cell.attribute == 0) cell.attribute = VioCell().attribute;
    }
    // Wrapping at once keeps the column valid for the next character.
    if (cursorColumn >= columns_) NewLine();
}

void Grid::NewLine() {
    cursorColumn = 0;
    if (cursorRow < rows_ - 1)
        cursorRow++;
    else
        Scroll(0, 0, rows_ - 1, columns_ - 1, 1, {' ', Row(cursorRow).back().attribute});
}

} // namespace platform
