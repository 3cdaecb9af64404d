// Boxes for the console tools: messages, questions, a fatal error, and a sign of being busy.
//
// Texts are printf formats in the process code page, cut to 1,023 characters. A "/" breaks the line, so
// a host path must not get into one. There is one current box; closing it restores the screen below it.
// A box that would reach below the screen moves up. All calls belong to one thread.
//
// screen.h draws, and keys.h reads the keyboard and the mouse.
#pragma once

#include "platform/control/api.h"

#include <cstdarg>

struct VioCell;

// Takes the screen's measures, reads the user's attribute file and hides the cursor. Without it the
// boxes work too, with the built-in attributes.
VELX_API void box_init();
// Looked in for the attribute file before PATH and the current directory.
VELX_API void box_set_config_dir(const char* directory);
// The last drawing call of a program: a blank screen and a normal cursor.
VELX_API void box_exit_screen();

enum { kBoxDutch = 1, kBoxEnglish = 2 };
VELX_API int box_get_language();              // initially Dutch
VELX_API bool box_set_language(int language); // refuses any other
enum { kBoxButtonTexts = 1, kBoxPromptText = 2 };
// Up to three texts in the current language; null for a set that is not there.
VELX_API const char* const* box_texts(int set);

// The row around which boxes stand, initially 18. The setter returns the old one, or 0 for a row that
// is too near the edge.
VELX_API int box_get_row();
VELX_API int box_set_row(int row);

// These wait for a key or a click and return its code (keys.h), or 0 at the end of the input. Row 0
// means near the bottom.
VELX_API __attribute__((format(printf, 1, 2))) int box_message(const char* format, ...);
VELX_API __attribute__((format(printf, 1, 3))) int box_message_at(const char* format, int row, ...);

enum { kBoxNo = 0, kBoxYes = 1, kBoxGoBack = 99 };
// Returns one of the three. `mode` is the answer that is selected first; kBoxGoBack adds that button,
// and selects yes. The end of the input means no.
VELX_API __attribute__((format(printf, 1, 4))) int box_ask(const char* format, int row, int mode, ...);

// Waits for a key and ends the process with exit code 1. Here "/" is shown as it is.
VELX_API __attribute__((noreturn, format(printf, 1, 2))) void box_fatal(const char* format, ...);

// A box with a moving row of dots, until it is stopped or replaced by any other box.
VELX_API __attribute__((format(printf, 1, 2))) void box_busy(const char* format, ...);
VELX_API void box_busy_stop();
VELX_API const char* box_busy_text(); // the format of the one that shows, or null

// What the boxes are made of.

struct BoxRecord {
    int top, left, bottom, right;
    int savedBottom, savedRight; // with the shadow
    VioCell* saved;
};

// Valid until the next text is formatted.
VELX_API const char* box_format(const char* format, va_list arguments);
// Returns the width of the widest line. `lines` may be null.
VELX_API int box_measure(const char* text, int* lines);
// Draws a box with the text, and below it an empty line for a prompt or buttons.
VELX_API const BoxRecord* box_open(int width, int row, const char* text, int attribute);
VELX_API void box_close();

// Beeps only if the attribute table says so.
VELX_API void box_beep(int count);
VELX_API void box_tone(int frequency, int milliseconds);
VELX_API void box_sleep(int milliseconds);
// Drive errors come back as codes, and put up no screen of their own.
VELX_API void box_no_hard_errors();
VELX_API void box_nop();
