// The text screen: a grid of cells, each with a character of code page 437 and an attribute for its colors.
//
// The first call that uses the cells or the cursor, except for VioGetBuf, shows the grid on the terminal
// until the process ends. Meanwhile, everything that this program or its child processes write to the
// standard output or standard error appears at the cursor, unless it goes to a file. At the end, the terminal
// is restored, and the text on the grid is printed there.
//
// Without a terminal, or with the environment variable VIO_SCRIPT, which names a file that plays the user
// (script.h), the grid exists only in memory. All functions can be called from any thread.
#pragma once

#include "platform/control/return_codes.h"

#include <span>
#include <string_view>

enum : APIRET { ERROR_VIO_MODE = 355, ERROR_VIO_ROW = 358, ERROR_VIO_COL = 359 };
enum : APIRET { ERROR_VIO_NO_POPUP = 405, ERROR_VIO_EXISTING_POPUP = 406, ERROR_VIO_DETACHED = 465 };

struct VioCell {
    char character = ' ';
    // The colors of the cell. The lower four bits are the foreground, the upper four the background: each is
    // the sum of 1 for blue, 2 for green, 4 for red, and 8 for a bright color.
    uint8_t attribute = 0x07;
    bool operator==(const VioCell&) const = default;
};

struct VIOMODEINFO {
    int color; // bits of color: 4, or 0 on a terminal without colors
    int col, row;
    int vres; // scan lines, 16 to a row
};

// Gets the size of the grid. Initially, it is that of the terminal, but at least 80 columns and 24 rows, or
// 80 by 25 without a terminal.
VELX_API APIRET VioGetMode(VIOMODEINFO* mode);
VELX_API APIRET VioSetMode(const VIOMODEINFO* mode); // uses only `col` and `row`, up to 1,000 each

// Gets all cells row by row, for reading only. They are valid until the size of the grid changes, or VioPopUp
// or VioEndPopUp is called. Returns ERROR_VIO_DETACHED if there is neither a terminal nor a script that plays
// the user (script.h).
VELX_API APIRET VioGetBuf(std::span<const VioCell>* cells);

// Gets and sets the position of the cursor, counted from 0. A position outside the grid causes ERROR_VIO_ROW
// or ERROR_VIO_COL.
VELX_API APIRET VioGetCurPos(int* row, int* column);
VELX_API APIRET VioSetCurPos(int row, int column);

struct VIOCURSORINFO {
    int yStart, cEnd; // the first and last scan line; if they are at least 8 apart, the cursor is a block
    int attr;         // -1 hides the cursor
};
VELX_API APIRET VioSetCurType(const VIOCURSORINFO* cursor);

// These functions write or read consecutive cells, up to the end of the screen, and do not move the cursor.
// They return ERROR_VIO_ROW or ERROR_VIO_COL if the first position is outside the grid.
VELX_API APIRET VioWrtNCell(VioCell cell, int count, int row, int column);
VELX_API APIRET VioWrtNChar(char character, int count, int row, int column);
VELX_API APIRET VioWrtNAttr(uint8_t attribute, int count, int row, int column);
VELX_API APIRET VioWrtCharStr(std::string_view text, int row, int column);
VELX_API APIRET VioWrtCellStr(std::span<const VioCell> cells, int row, int column);
VELX_API APIRET VioReadCellStr(std::span<VioCell> cells, int row, int column);

// Scrolls a rectangle, and fills the free rows with `fill`. The rectangle includes `bottom` and `right`,
// which may be beyond the screen.
VELX_API APIRET VioScrollUp(int top, int left, int bottom, int right, int lines, VioCell fill);
VELX_API APIRET VioScrollDn(int top, int left, int bottom, int right, int lines, VioCell fill);

// VioPopUp shows a blank screen, and VioEndPopUp restores the earlier one.
VELX_API APIRET VioPopUp();
VELX_API APIRET VioEndPopUp();

// Rings the terminal's bell, and waits for `milliseconds`. `frequency` has no effect. Without a terminal, the
// function returns at once.
VELX_API APIRET DosBeep(uint32_t frequency, uint32_t milliseconds);
