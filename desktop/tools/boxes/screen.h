// Functions that draw on the text screen: cells, texts, and lines that join the lines already there.
//
// Rows and columns are counted from 0, and a rectangle includes its last row and column. The colors of a cell
// are an attribute, which is an index into the attribute table. Whatever is outside the screen is not drawn.
// Single characters are in code page 437, and texts in the process code page.
#pragma once

#include "platform/control/api.h"

#include <cstdint>

struct VioCell;

enum BoxAttribute {
    kAttrPlain = 0,
    kAttrSelected = 1,
    kAttrLines = 5,
    kAttrBackground = 8,
    kAttrMarked = 12,
    kAttrFatal = 16,
    kAttrMessage = 17,
    kAttrBusy = 18,
    kAttrQuestion = 19,
    kAttrCount = 50,
    kAttrNone = 255,
};

// The attribute table, with the colors for each BoxAttribute. The user's attribute file has the same layout,
// and is 54 bytes long.
struct BoxAttributeFile {
    uint16_t firstWord; // not used by this library
    uint16_t beep;      // 1 enables box_beep
    uint8_t attributes[kAttrCount];
};

// Resets the attribute table to the built-in one, which differs between color and monochrome screens.
VELX_API void box_video_init();
VELX_API BoxAttributeFile* box_attr_table();
VELX_API void box_set_first_word(uint16_t word);
VELX_API void box_set_beep(uint16_t word);
VELX_API uint8_t box_attr(int attribute);
// These functions change the colors of kAttrPlain. box_push_attr saves them, up to 10 times. box_pop_attr
// restores those that were saved last. box_use_attr replaces them by the colors of `attribute`.
VELX_API bool box_push_attr();
VELX_API bool box_pop_attr();
VELX_API void box_use_attr(int attribute);

VELX_API int box_last_row();
VELX_API int box_last_col();
VELX_API bool box_is_colour();
VELX_API const VioCell* box_video_buffer(); // all cells, row by row; null if the screen is not visible

enum { kCursorHidden, kCursorNormal, kCursorBlock };
VELX_API void box_cursor_pos(int row, int column);
VELX_API void box_cursor_type(int type);

// box_fill_cells, box_fill_chars and box_fill_attr fill `count` cells. At the end of a row, they continue in
// the next row. box_fill_chars changes only characters, and box_fill_attr only attributes.
VELX_API void box_fill_cells(int row, int column, char character, int attribute, int count);
VELX_API void box_fill_chars(int row, int column, char character, int count);
VELX_API void box_fill_attr(int row, int column, int attribute, int count);
VELX_API void box_fill_rect_attr(int top, int left, int bottom, int right, int attribute);
// These two functions do the same: they write `text`, cut or padded with blanks to `length` characters.
VELX_API void box_write_field(int row, int column, const char* text, int length);
VELX_API void box_write_text(int row, int column, const char* text, int length);
VELX_API char box_read_char(int row, int column);

// These functions clear the screen from the given position to the end. box_clear_from uses the attribute
// kAttrPlain.
VELX_API void box_clear_from_attr(int row, int column, int attribute);
VELX_API void box_clear_from(int row, int column);
// These functions scroll the contents of a rectangle, without its border, up by `lines` rows, or down if
// `lines` is negative. If `lines` is 0, they clear the contents.
VELX_API void box_scroll(int top, int left, int bottom, int right, int lines, int attribute);
VELX_API void box_scroll_plain(int top, int left, int bottom, int right, int lines);

// Allocates memory for the cells that box_save_rect saves. If there is not enough, ends the program with an
// error message.
VELX_API VioCell* box_malloc(int top, int left, int bottom, int right);
VELX_API void box_free(VioCell* cells);
VELX_API void box_save_rect(int top, int left, int bottom, int right, VioCell* cells);
VELX_API void box_restore_rect(int top, int left, int bottom, int right, const VioCell* cells);
// box_push_screen saves the contents of the whole screen, up to 5 times. box_pop_screen restores the contents
// that were saved last.
VELX_API bool box_push_screen();
VELX_API bool box_pop_screen();

enum { kLineSingle = 1, kLineDouble = 2 };
enum LinePosition {
    kTopLeft,
    kTopRight,
    kBottomLeft,
    kBottomRight,
    kHorizontal,
    kVertical,
    kBranchLeft,
    kBranchRight,
    kBranchUp,
    kBranchDown,
    kCross,
    kLeftEnd,
    kRightEnd,
    kTopEnd,
    kBottomEnd,
    // The sides of a frame. If a side is drawn across an existing line, the part of that line inside the
    // frame is not joined to the side. For example, if both lines are single, the left side gets ┤ there
    // instead of ┼.
    kLeftSide,
    kRightSide,
    kTopSide,
    kBottomSide,
};

VELX_API int box_set_line_attr(int attribute); // returns the previous attribute
VELX_API void box_put_line_char(int row, int column, LinePosition position, int style);
VELX_API void box_hline(int row, int left, int right, int style);
VELX_API void box_vline(int top, int column, int bottom, int style);
VELX_API void box_frame(int top, int left, int bottom, int right, int style);
// Draws a frame like box_frame, but does not join it to other lines.
VELX_API void box_plain_frame(int top, int left, int bottom, int right, int style);

// The attribute for the shadows of boxes, initially kAttrNone (no shadows). box_set_shadow returns the
// previous attribute.
VELX_API int box_set_shadow(int attribute);
VELX_API int box_get_shadow();
VELX_API void box_shadow(int top, int left, int bottom, int right, int attribute);
