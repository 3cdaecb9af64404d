// Draws lines and frames that join the lines already on the screen.
//
// A line character consists of up to four strokes from the center of its cell to the edges. Where a line is
// drawn over another one, the strokes of both are combined.
#include "desktop/tools/boxes/screen.h"

#include <algorithm>
#include <iterator>
#include <utility>

namespace {

// The strokes of a line character, with two bits for each direction: 0 for no stroke, 1 for a single one, and
// 3 for a double one.
using LineBits = uint8_t;
constexpr LineBits kDown = 0x03, kRight = 0x0C, kUp = 0x30, kLeft = 0xC0;
constexpr LineBits kUpright = kUp | kDown, kLevel = kLeft | kRight, kSingle = 0x55;

constexpr uint8_t kFirstCharacter = 0xB3;
constexpr char kUprightCharacter = '\xB3', kLevelCharacter = '\xC4';
constexpr LineBits kStrokes[] = {
    0x11, 0x51, 0xD1, 0x73, 0x43, 0xC1, 0xF3, 0x33, 0xC3, 0xF0, // │ ┤ ╡ ╢ ╖ ╕ ╣ ║ ╗ ╝
    0x70, 0xD0, 0x41, 0x14, 0x54, 0x45, 0x15, 0x44, 0x55, 0x1D, // ╜ ╛ ┐ └ ┴ ┬ ├ ─ ┼ ╞
    0x37, 0x3C, 0x0F, 0xFC, 0xCF, 0x3F, 0xCC, 0xFF, 0xDC, 0x74, // ╟ ╚ ╔ ╩ ╦ ╠ ═ ╬ ╧ ╨
    0xCD, 0x47, 0x34, 0x1C, 0x0D, 0x07, 0x77, 0xDD, 0x50, 0x05, // ╤ ╥ ╙ ╘ ╒ ╓ ╫ ╪ ┘ ┌
};

// The strokes of a line character for each LinePosition. If the character is drawn over another one, the old
// character loses its strokes in the direction `barred`.
constexpr struct {
    LineBits directions, barred = 0;
} kElements[] = {
    {kDown | kRight},
    {kDown | kLeft},
    {kUp | kRight},
    {kUp | kLeft},
    {kLevel},
    {kUpright},
    {kUpright | kLeft},
    {kUpright | kRight},
    {kLevel | kUp},
    {kLevel | kDown},
    {kLevel | kUpright},
    {kRight},
    {kLeft},
    {kDown},
    {kUp},
    {kUpright, kRight},
    {kUpright, kLeft},
    {kLevel, kDown},
    {kLevel, kUp},
};

// The last column of a screen with 80 columns. Lines in this column do not join lines in the next column,
// even on a wider screen.
constexpr int kRightLimit = 79;

int lineAttribute = kAttrLines;

LineBits StrokesAt(int row, int column) {
    const size_t index = uint8_t(uint8_t(box_read_char(row, column)) - kFirstCharacter);
    return index < std::size(kStrokes) ? kStrokes[index] : 0;
}

char CharacterOf(LineBits strokes) {
    const LineBits* found = std::ranges::find(kStrokes, strokes);
    if (found != std::end(kStrokes)) return char(kFirstCharacter + (found - kStrokes));
    // The code page has no characters for lines from the center of the cell to only one edge, so a line
    // through the whole cell is used.
    return strokes & kUpright ? kUprightCharacter : kLevelCharacter;
}

LineBits InStyle(LineBits directions, int style) {
    return style == kLineDouble ? directions : directions & kSingle;
}

char PlainCharacter(LinePosition position, int style) {
    LineBits directions = kElements[position].directions;
    if (!(directions & kLevel)) directions = kUpright;
    if (!(directions & kUpright)) directions = kLevel;
    return CharacterOf(InStyle(directions, style));
}

// Removes the loose end from the last character of a straight line. For example, the ─ at the right end of a
// line continues to the right edge of its cell, where no other line begins. If a vertical line is drawn
// through this cell, the result must be ┤. With the loose end, it would be ┼.
LineBits WithoutLooseEnd(LineBits strokes, int row, int column) {
    if ((strokes & kUpright) && (strokes & kLevel)) return strokes;
    LineBits joined = 0;
    if (StrokesAt(row - 1, column) & kDown) joined |= kUp;
    if (StrokesAt(row + 1, column) & kUp) joined |= kDown;
    if (StrokesAt(row, column - 1) & kRight) joined |= kLeft;
    if (column != kRightLimit && (StrokesAt(row, column + 1) & kLeft)) joined |= kRight;
    return strokes & joined ? strokes & joined : strokes;
}

// Makes opposite strokes equal, because the code page has no character with a single stroke on one side and a
// double one opposite.
LineBits Evened(LineBits strokes) {
    for (const auto& [one, other] : {std::pair(kUp, kDown), std::pair(kLeft, kRight)}) {
        const LineBits axis = one | other;
        if ((strokes & one) && (strokes & other) && (strokes & axis & ~kSingle)) strokes |= axis;
    }
    return strokes;
}

char JoinedCharacter(int row, int column, LinePosition position, int style) {
    const auto [directions, barred] = kElements[position];
    const LineBits there = StrokesAt(row, column);
    if (there == 0 || there == (directions & kSingle)) return PlainCharacter(position, style);
    const LineBits kept = WithoutLooseEnd(there, row, column) & ~directions;
    return CharacterOf(Evened((kept | InStyle(directions, style)) & ~barred));
}

void PutPlain(int row, int column, LinePosition position, int style) {
    box_fill_cells(row, column, PlainCharacter(position, style), lineAttribute, 1);
}

void DrawFrame(int top, int left, int bottom, int right, int style, decltype(PutPlain) put) {
    put(top, left, kTopLeft, style);
    for (int column = left + 1; column < right; column++) put(top, column, kTopSide, style);
    put(top, right, kTopRight, style);
    for (int row = top + 1; row < bottom; row++) {
        put(row, left, kLeftSide, style);
        put(row, right, kRightSide, style);
    }
    put(bottom, left, kBottomLeft, style);
    for (int column = left + 1; column < right; column++) put(bottom, column, kBottomSide, style);
    put(bottom, right, kBottomRight, style);
}

} // namespace

int box_set_line_attr(int attribute) { return std::exchange(lineAttribute, attribute); }

void box_put_line_char(int row, int column, LinePosition position, int style) {
    box_fill_cells(row, column, JoinedCharacter(row, column, position, style), lineAttribute, 1);
}

void box_hline(int row, int left, int right, int style) {
    box_put_line_char(row, left, kLeftEnd, style);
    for (int column = left + 1; column < right; column++) box_put_line_char(row, column, kHorizontal, style);
    box_put_line_char(row, right, kRightEnd, style);
}

void box_vline(int top, int column, int bottom, int style) {
    box_put_line_char(top, column, kTopEnd, style);
    for (int row = top + 1; row < bottom; row++) box_put_line_char(row, column, kVertical, style);
    box_put_line_char(bottom, column, kBottomEnd, style);
}

void box_frame(int top, int left, int bottom, int right, int style) {
    DrawFrame(top, left, bottom, right, style, box_put_line_char);
}

void box_plain_frame(int top, int left, int bottom, int right, int style) {
    DrawFrame(top, left, bottom, right, style, PutPlain);
}
