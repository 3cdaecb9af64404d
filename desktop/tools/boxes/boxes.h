// Message boxes for the console tools: messages, questions, fatal errors, and an animated box for a busy
// program.
//
// The texts are printf formats in the process code page. A formatted text is cut to 1,023 characters. A "/"
// in it starts a new line, so it must not contain a path of the host system, such as /tmp/backup. Only one
// box is open at a time. Call all functions from the same thread.
//
// screen.h has the functions that draw, and keys.h those for keyboard and mouse.
#pragma once

#include "platform/control/api.h"

#include <cstdarg>

struct VioCell;

// Selects the colors in the user's attribute file, or the built-in ones for the screen if there is no valid
// file, and hides the cursor.
VELX_API void box_init();
// Sets the directory in which box_init first looks for the attribute file, before the directories of PATH and
// the current one.
VELX_API void box_set_config_dir(const char* directory);
// Clears the screen and shows the normal cursor. Call this at the end of the program.
VELX_API void box_exit_screen();

enum { kBoxDutch = 1, kBoxEnglish = 2 };
VELX_API int box_get_language();              // initially Dutch
VELX_API bool box_set_language(int language); // returns false for any other language
enum { kBoxButtonTexts = 1, kBoxPromptText = 2 };
// Returns the texts of `set` in the current language: three button labels for kBoxButtonTexts, and one text
// for kBoxPromptText. Returns null for any other set.
VELX_API const char* const* box_texts(int set);

// The row near which messages and busy boxes appear, counted from 0, and initially 18. box_set_row returns
// the previous row. For the two top and the two bottom rows of the screen, it returns 0 and changes nothing.
VELX_API int box_get_row();
VELX_API int box_set_row(int row);

// These functions show a message, wait for a key or a click, and return its code (keys.h), or 0 at the end of
// the input. box_message_at shows the message near `row`, or near the bottom of the screen if `row` is 0.
VELX_API __attribute__((format(printf, 1, 2))) int box_message(const char* format, ...);
VELX_API __attribute__((format(printf, 1, 3))) int box_message_at(const char* format, int row, ...);

enum { kBoxNo = 0, kBoxYes = 1, kBoxGoBack = 99 };
// Asks a question, and returns kBoxYes, kBoxNo or kBoxGoBack. `mode` is the answer that is selected at first.
// If `mode` is kBoxGoBack, the box has a third button, "Go back", and Yes is selected at first. At the end of
// the input, returns kBoxNo.
VELX_API __attribute__((format(printf, 1, 4))) int box_ask(const char* format, int row, int mode, ...);

// Shows an error message, waits for a key, and ends the process with exit code 1. In this message, a "/" does
// not start a new line.
VELX_API __attribute__((noreturn, format(printf, 1, 2))) void box_fatal(const char* format, ...);

// Shows a box with an animated row of dots. The box stays until box_busy_stop is called, or until another
// message or question is shown.
VELX_API __attribute__((format(printf, 1, 2))) void box_busy(const char* format, ...);
VELX_API void box_busy_stop();
VELX_API const char* box_busy_text(); // the format string of the busy box that is open, or null

// A box on the screen. Programs can use it and the following functions for boxes of their own.

struct BoxRecord {
    int top, left, bottom, right;
    int savedBottom, savedRight; // the last row and column in `saved`, which includes the shadow
    VioCell* saved;
};

// Formats a text like vprintf, and cuts it to 1,023 characters. The result is valid until this library
// formats another text.
VELX_API const char* box_format(const char* format, va_list arguments);
// Returns the length of the longest line in `text`, in characters. Sets `lines`, unless it is null, to the
// number of lines.
//
// If a line is too long for a box, both numbers are only estimates. box_open splits every such line, if
// possible at a blank. But box_measure splits only the last line, and does not look for blanks. So the box
// can need more rows than `lines`.
VELX_API int box_measure(const char* text, int* lines);
// Draws a box for `width` characters, with `text` and below that an empty line for a prompt or buttons.
VELX_API const BoxRecord* box_open(int width, int row, const char* text, int attribute);
VELX_API void box_close();

// Beeps `count` times. Does nothing if sounds are turned off (see BoxAttributeFile::beep).
VELX_API void box_beep(int count);
VELX_API void box_tone(int frequency, int milliseconds);
VELX_API void box_sleep(int milliseconds);
// These functions have no effect. box_no_hard_errors is for systems that show an error screen when a drive is
// not available.
VELX_API void box_no_hard_errors();
VELX_API void box_nop();
