// Internal to desktop/tools/boxes.
// What the library's files share.
#pragma once

#include <cstdarg>
#include <string_view>

// Declares `text`, formatted from the arguments that follow `last`.
#define BOX_FORMAT(text, format, last)                                                                       \
    va_list arguments;                                                                                       \
    va_start(arguments, last);                                                                               \
    const char* text = box_format(format, arguments);                                                        \
    va_end(arguments)

namespace boxes {

// Replaces the attribute table by the user's file, if there is a good one.
void ReadAttributeFile();

// Writes the characters of a text, and leaves the attributes.
void Write(int row, int column, std::string_view text);

// The code of a press that has not been reported yet, or kKeyNone.
int TakePress();
// The code of a button that is down, after giving it some time to come up; or kKeyNone.
int AwaitClick();
// Whether the last mouse code only repeated a button that is still held.
bool ClickRepeats();

} // namespace boxes
