// Internal to desktop/tools/boxes.
// Functions that only the source files of the boxes library use.
#pragma once

#include <cstdarg>
#include <string_view>

// Declares a variable `text`. It contains the result of formatting `format` with the variadic arguments after
// the parameter `last`.
#define BOX_FORMAT(text, format, last)                                                                       \
    va_list arguments;                                                                                       \
    va_start(arguments, last);                                                                               \
    const char* text = box_format(format, arguments);                                                        \
    va_end(arguments)

namespace boxes {

// Replaces the attribute table by the contents of the user's attribute file, if that exists and has the right
// size.
void ReadAttributeFile();

// Writes a text to the screen, and leaves the attributes (colors) of the cells unchanged.
void Write(int row, int column, std::string_view text);

// Returns the key code of a mouse press that has not been reported yet, or kKeyNone if there is none.
int TakePress();
// Returns the key code of a mouse button that is down or has been clicked, or kKeyNone. Before it returns a
// code, it waits a short time for the button to be released. Otherwise, a normal click would be reported
// several times.
int AwaitClick();
// Whether the last key code for a mouse button was only a repetition, because the button is still held down.
bool ClickRepeats();

} // namespace boxes
