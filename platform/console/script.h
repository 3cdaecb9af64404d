// Internal to platform/console.
// If the environment variable VIO_SCRIPT names a file, the console exists only in memory, and the commands in
// this file play the user:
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
//         adds the attributes of all cells to a file, with two hexadecimal digits each
//
// The file "-" is the standard output, to which the program's plain output is copied, too. The script
// continues when the program calls KbdCharIn and no input is waiting. After the last command, the input is at
// its end. If the program ends earlier, the remaining dumps show its last screen.
#pragma once

#include "platform/console/grid.h"

#include <deque>

namespace platform {

class ConsoleScript {
public:
    ConsoleScript(const char* file, int output);

    // Executes the commands up to the next key, text or click. Returns the bytes that a terminal would send
    // for it, or an empty text at the end of the script.
    std::string Next(Grid& grid);

private:
    std::string Play(const std::string& command, const std::string& rest, Grid& grid);
    void Append(const std::string& file, const std::string& text);

    std::deque<std::string> lines_;
    int output_;
};

} // namespace platform
