// The text screen: one grid of cells, each a character of code page 437 and an attribute.
//
// It is shown on the terminal of the standard output, from the first call that uses its cells or its
// cursor until the process ends, however it does. Meanwhile whatever is written to the standard
// output and error, by this program or those it starts, lands on the grid at the cursor. At the end
// the terminal is as it was, with the text that was left on the grid printed below.
//
// Without a terminal the grid lies in memory and plain output is left alone. With VIO_SCRIPT it lies
// in memory too, and a file plays the user; see script.h. All calls may come from any thread.
#pragma once

#include "platform/control/return_codes.h"

#include <span>
#include <string_view>

enum : APIRET { ERROR_VIO_MODE = 355, ERROR_VIO_ROW = 358, ERROR_VIO_COL = 359 };
enum : APIRET { ERROR_VIO_NO_POPUP = 405, ERROR_VIO_EXISTING_POPUP = 406, ERROR_VIO_DETACHED = 465 };

struct VioCell {
    char character = ' ';
    uint8_t attribute = 0x07; // the background in the high half; 1 blue, 2 green, 4 red, 8 bright
    bool operator==(const VioCell&) const = default;
};

struct VIOMODEINFO {
    int color; // bits of color: 4, or 0 on a terminal without colors
    int col, row;
    int vres; // scan lines, 16 to a row
};

// Initially the grid has the size of the terminal, but 80 by 24 at least; in memory, 80 by 25. A terminal
// that is too small shows the part in which something happened last.
VELX_API APIRET VioGetMode(VIOMODEINFO* mode);
VELX_API APIRET VioSetMode(const VIOMODEINFO* mode); // takes columns and rows, up to 1,000 each

// The cells row by row, to read, until the mode changes. ERROR_VIO_DETACHED if they are not visible.
VELX_API APIRET VioGetBuf(std::span<const VioCell>* cells);

// Rows and columns count from 0: ERROR_VIO_ROW and ERROR_VIO_COL for one outside.
VELX_API APIRET VioGetCurPos(int* row, int* column);
VELX_API APIRET VioSetCurPos(int row, int column);

struct VIOCURSORINFO {
    int yStart, cEnd; // scan lines: more than half of a row make a block
    int attr;         // -1: hidden
};
VELX_API APIRET VioSetCurType(const VIOCURSORINFO* cursor);

// These continue in the next row, stop at the end of the screen, and leave the cursor where it is.
VELX_API APIRET VioWrtNCell(VioCell cell, int count, int row, int column);
VELX_API APIRET VioWrtNChar(char character, int count, int row, int column);
VELX_API APIRET VioWrtNAttr(uint8_t attribute, int count, int row, int column);
VELX_API APIRET VioWrtCharStr(std::string_view text, int row, int column);
VELX_API APIRET VioWrtCellStr(std::span<const VioCell> cells, int row, int column);
VELX_API APIRET VioReadCellStr(std::span<VioCell> cells, int row, int column);

// The rectangle includes its bottom and right, which may lie beyond the screen. As many lines as it
// has, or more, clear it.
VELX_API APIRET VioScrollUp(int top, int left, int bottom, int right, int lines, VioCell fill);
VELX_API APIRET VioScrollDn(int top, int left, int bottom, int right, int lines, VioCell fill);

// Shows a blank screen temporarily, and then restores the old one.
VELX_API APIRET VioPopUp();
VELX_API APIRET VioEndPopUp();

// Rings the terminal's bell, which has one pitch, and waits.
VELX_API APIRET DosBeep(uint32_t frequency, uint32_t milliseconds);
