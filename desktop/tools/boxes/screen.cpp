// Draws cells, texts and rectangles on the text screen, and saves and restores parts of it.
#include "desktop/tools/boxes/screen.h"

#include "desktop/tools/boxes/boxes.h"
#include "desktop/tools/boxes/internals.h"
#include "platform/console/video.h"
#include "platform/control/text/code_page.h"

#include <algorithm>
#include <new>
#include <utility>
#include <vector>

namespace {

constexpr int kScreenCodePage = 437;
constexpr size_t kMostScreens = 5;

int shadowAttribute = kAttrNone;
std::vector<std::vector<VioCell>> savedScreens;

// The mode is queried at each call and not kept, so the sizes derived from it follow a change of
// the screen mode.
VIOMODEINFO Mode() {
    VIOMODEINFO mode;
    VioGetMode(&mode);
    return mode;
}

int CellCount() { return Mode().row * Mode().col; }
// Both ends are included: 3 to 7 gives 5. A reversed range gives 0 instead of wrapping around to a
// huge size_t.
size_t Span(int first, int last) { return size_t(std::max(last - first + 1, 0)); }

std::string ForScreen(std::string_view text) {
    return platform::Translate(text, platform::CodePage(), kScreenCodePage);
}

} // namespace

void boxes::Write(int row, int column, std::string_view text) { VioWrtCharStr(ForScreen(text), row, column); }

int box_last_row() { return Mode().row - 1; }
int box_last_col() { return Mode().col - 1; }
bool box_is_colour() { return Mode().color != 0; }

const VioCell* box_video_buffer() {
    std::span<const VioCell> cells;
    return VioGetBuf(&cells) == NO_ERROR ? cells.data() : nullptr;
}

void box_cursor_pos(int row, int column) { VioSetCurPos(row, column); }

void box_cursor_type(int type) {
    const int height = Mode().vres / Mode().row;
    const VIOCURSORINFO shape = {type == kCursorBlock ? 0 : height - 2, height - 1,
                                 type == kCursorHidden ? -1 : 0};
    VioSetCurType(&shape);
}

void box_fill_cells(int row, int column, char character, int attribute, int count) {
    VioWrtNCell({character, box_attr(attribute)}, count, row, column);
}

void box_fill_chars(int row, int column, char character, int count) {
    VioWrtNChar(character, count, row, column);
}

void box_fill_attr(int row, int column, int attribute, int count) {
    VioWrtNAttr(box_attr(attribute), count, row, column);
}

void box_fill_rect_attr(int top, int left, int bottom, int right, int attribute) {
    // Each row is filled separately because box_fill_attr continues in the next row, so one long
    // fill would also color cells beside the rectangle.
    for (int row = top; row <= bottom; row++) box_fill_attr(row, left, attribute, right - left + 1);
}

void box_write_field(int row, int column, const char* text, int length) {
    std::string field = ForScreen(text);
    // The text is translated before it is cut or padded, so `length` counts characters on the
    // screen. A negative length gives an empty field, and a large one is limited to one full
    // screen.
    field.resize(size_t(std::clamp(length, 0, CellCount())), ' ');
    VioWrtCharStr(field, row, column);
}

void box_write_text(int row, int column, const char* text, int length) {
    box_write_field(row, column, text, length);
}

char box_read_char(int row, int column) {
    VioCell cell;
    VioReadCellStr({&cell, 1}, row, column);
    return cell.character;
}

void box_clear_from_attr(int row, int column, int attribute) {
    // The cell count of the whole screen is enough to reach the end from any position.
    box_fill_cells(row, column, ' ', attribute, CellCount());
}

void box_clear_from(int row, int column) { box_clear_from_attr(row, column, kAttrPlain); }

void box_scroll(int top, int left, int bottom, int right, int lines, int attribute) {
    const auto scroll = lines < 0 ? VioScrollDn : VioScrollUp;
    // To clear, it scrolls by more rows than the contents have: between borders at rows 2 and 10
    // there are 7 rows, and the scroll is by 8.
    scroll(top + 1, left + 1, bottom - 1, right - 1, lines == 0 ? bottom - top : std::abs(lines),
           {' ', box_attr(attribute)});
}

void box_scroll_plain(int top, int left, int bottom, int right, int lines) {
    box_scroll(top, left, bottom, right, lines, kAttrPlain);
}

VioCell* box_malloc(int top, int left, int bottom, int right) {
    // The nothrow form returns null on failure, which the check below needs; a plain new would
    // throw instead. The caller releases the cells with box_free.
    VioCell* cells = new (std::nothrow) VioCell[Span(top, bottom) * Span(left, right)];
    if (!cells) box_fatal("box_malloc : Not enough memory available");
    return cells;
}

void box_free(VioCell* cells) { delete[] cells; }

void box_save_rect(int top, int left, int bottom, int right, VioCell* cells) {
    const size_t width = Span(left, right);
    // The rows are stored without gaps, so `cells` must have room for width times height, and
    // box_restore_rect needs a rectangle of the same size to put them back correctly.
    for (int row = top; row <= bottom; row++, cells += width) VioReadCellStr({cells, width}, row, left);
}

void box_restore_rect(int top, int left, int bottom, int right, const VioCell* cells) {
    const size_t width = Span(left, right);
    for (int row = top; row <= bottom; row++, cells += width) VioWrtCellStr({cells, width}, row, left);
}

bool box_push_screen() {
    if (savedScreens.size() == kMostScreens) return false;
    // The new entry is created at full screen size first, and the cells are read directly into it.
    VioReadCellStr(savedScreens.emplace_back(size_t(CellCount())), 0, 0);
    return true;
}

bool box_pop_screen() {
    if (savedScreens.empty()) return false;
    VioWrtCellStr(savedScreens.back(), 0, 0);
    savedScreens.pop_back();
    return true;
}

int box_set_shadow(int attribute) { return std::exchange(shadowAttribute, attribute); }
int box_get_shadow() { return shadowAttribute; }

void box_shadow(int top, int left, int bottom, int right, int attribute) {
    // This also covers kAttrNone, which is 255, so no shadow is drawn by default.
    if (attribute >= kAttrCount) return;
    if (right < box_last_col()) box_fill_rect_attr(top + 1, right + 1, bottom, right + 1, attribute);
    // The strip is shifted right by one column: a box from 10 to 20 gets columns 11 to 21. At the
    // right edge of the screen it is shortened, since the fill would otherwise continue in the
    // next row.
    if (bottom < box_last_row())
        box_fill_attr(bottom + 1, left + 1, attribute, std::min(right - left + 1, box_last_col() - left));
}
