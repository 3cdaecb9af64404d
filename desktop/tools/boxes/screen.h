// Drawing on the text screen: cells, texts, and lines that join those already there.
//
// Rows and columns count from 0, and a rectangle includes its border. An attribute is always an index
// into the attribute table, which the user may replace with a file. What lies outside the screen is
// left out. Single characters are those of the screen's code page 437; texts are in the process's.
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

// As a file it has 54 bytes, in this order.
struct BoxAttributeFile {
    uint16_t firstWord; // kept for the caller
    uint16_t beep;      // 1: box_beep sounds
    uint8_t attributes[kAttrCount];
};

VELX_API void box_video_init(); // puts the built-in table for color or mono in force
VELX_API BoxAttributeFile* box_attr_table();
VELX_API void box_set_first_word(uint16_t word);
VELX_API void box_set_beep(uint16_t word);
VELX_API uint8_t box_attr(int attribute);
// For kAttrPlain: saves its look, up to 10 deep, brings it back, and gives it the look of another.
VELX_API bool box_push_attr();
VELX_API bool box_pop_attr();
VELX_API void box_use_attr(int attribute);

VELX_API int box_last_row();
VELX_API int box_last_col();
VELX_API bool box_is_colour();
VELX_API const VioCell* box_video_buffer(); // row by row; null if the screen is not visible

enum { kCursorHidden, kCursorNormal, kCursorBlock };
VELX_API void box_cursor_pos(int row, int column);
VELX_API void box_cursor_type(int type);

// These continue in the next row.
VELX_API void box_fill_cells(int row, int column, char character, int attribute, int count);
VELX_API void box_fill_chars(int row, int column, char character, int count);
VELX_API void box_fill_attr(int row, int column, int attribute, int count);
VELX_API void box_fill_rect_attr(int top, int left, int bottom, int right, int attribute);
// The text is cut or filled with blanks to the length of the field. The two are the same.
VELX_API void box_write_field(int row, int column, const char* text, int length);
VELX_API void box_write_text(int row, int column, const char* text, int length);
VELX_API char box_read_char(int row, int column);

// Blanks from there to the end of the screen.
VELX_API void box_clear_from_attr(int row, int column, int attribute);
VELX_API void box_clear_from(int row, int column);
// Moves what is inside the rectangle's border up, or down for negative lines. No lines blank it.
VELX_API void box_scroll(int top, int left, int bottom, int right, int lines, int attribute);
VELX_API void box_scroll_plain(int top, int left, int bottom, int right, int lines);

// Room for the cells of a rectangle. Lack of memory is fatal.
VELX_API VioCell* box_malloc(int top, int left, int bottom, int right);
VELX_API void box_free(VioCell* cells);
VELX_API void box_save_rect(int top, int left, int bottom, int right, VioCell* cells);
VELX_API void box_restore_rect(int top, int left, int bottom, int right, const VioCell* cells);
// Copies of the whole screen, up to 5.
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
    kLeftSide, // A side of a frame lets no line continue into the frame.
    kRightSide,
    kTopSide,
    kBottomSide,
};

VELX_API int box_set_line_attr(int attribute); // returns the old one
VELX_API void box_put_line_char(int row, int column, LinePosition position, int style);
VELX_API void box_hline(int row, int left, int right, int style);
VELX_API void box_vline(int top, int column, int bottom, int style);
VELX_API void box_frame(int top, int left, int bottom, int right, int style);
VELX_API void box_plain_frame(int top, int left, int bottom, int right, int style); // joins nothing

// The attribute of the boxes' shadows, initially kAttrNone. The setter returns the old one.
VELX_API int box_set_shadow(int attribute);
VELX_API int box_get_shadow();
VELX_API void box_shadow(int top, int left, int bottom, int right, int attribute);
