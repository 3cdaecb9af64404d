// Internal to desktop/tools/boxes.
#pragma once

#include <cstdarg>
#include <string_view>

// Declares the variable `text`, and formats `format` with the variadic arguments after the parameter `last`
// into it.
#define BOX_FORMAT(text, format, last)                                                                       \
    va_list arguments;                                                                                       \
    va_start(arguments, last);                                                                               \
    const char* text = box_format(format, arguments);                                                        \
    va_end(arguments)

namespace boxes {

// Reads the attribute table from the user's attribute file, if that exists and has the right size.
void ReadAttributeFile();

// Writes a text to the screen, and leaves the attributes (colors) of the cells unchanged.
void Write(int row, int column, std::string_view text);

// Returns the key code of a mouse press that has not been reported yet, or kKeyNone if there is none.
int TakePress();
// Discards the mouse presses that have not been reported yet.
void ForgetPresses();
// Returns the key code of a mouse button that is down or has been clicked, or kKeyNone if there is none.
// Waits a moment for the release of the button, because a click would otherwise be reported several times.
int AwaitClick();
// Whether the last key code for a mouse button was only a repetition, because the button is still down.
bool ClickRepeats();

} // namespace boxes
