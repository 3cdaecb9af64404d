// Internal to platform/console.
// With VIO_SCRIPT=FILE the console lies in memory, and the lines of that file play the user:
//
//     key NAME
//         y, Enter, Escape, Tab, Backspace, Space, PageDown, F1, Shift+Up, Alt+x, Alt, ScrollLock...
//     type TEXT
//         the rest of the line
//     click ROW COLUMN [2], doubleclick ROW COLUMN [2]
//         with the first button, or the second
//     dump FILE
//         adds the rows in UTF-8 to a file of the host, then "cursor ROW COLUMN", and "pointer ROW COLUMN"
//         if that is drawn
//     colors FILE
//         the same for the attributes, two hexadecimal digits each
//
// The file "-" is the standard output, to which plain output is copied too. The script continues whenever the
// program asks KbdCharIn for a key and has none. After its last line the input is at an end. Dumps that are
// left when the program ends show its last screen.
#pragma once

#include "platform/console/grid.h"

#include <deque>

namespace platform {

class ConsoleScript {
public:
    ConsoleScript(const char* file, int output);

    // Plays up to the next input, and answers it as a terminal would send it. Empty at the end.
    std::string Next(Grid& grid);

private:
    std::string Play(const std::string& command, const std::string& rest, Grid& grid);
    void Append(const std::string& file, const std::string& text);

    std::deque<std::string> lines_;
    int output_;
};

} // namespace platform
