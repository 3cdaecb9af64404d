/*
 * Plays a user from a file of commands, one per line. Next runs commands until one yields input
 * bytes, in the form that Decode understands; dumps of the grid yield none and are written on the
 * way. A dump that follows a key therefore runs only at the next request for input, when the
 * program has had time to react to that key. An empty result means that the script has ended.
 */
#include "platform/console/script.h"

#include "platform/console/keys.h"

#include <algorithm>
#include <fstream>

namespace platform {
namespace {

std::string Characters(Grid& grid) {
    std::string text;
    for (int row = 0; row < grid.Rows(); row++) text += grid.RowText(row) + '\n';
    text += "cursor " + std::to_string(grid.cursorRow) + ' ' + std::to_string(grid.cursorColumn);
    text += grid.cursor == Grid::Cursor::Hidden ? " hidden\n" : "\n";
    if (!grid.pointerDrawn) return text;
    return text + "pointer " + std::to_string(grid.pointerRow) + ' ' + std::to_string(grid.pointerColumn) +
           '\n';
}

std::string Attributes(Grid& grid) {
    constexpr char kDigits[] = "0123456789ABCDEF";
    std::string text;
    for (int row = 0; row < grid.Rows(); row++) {
        for (VioCell cell : grid.Row(row))
            text += {kDigits[cell.attribute >> 4], kDigits[cell.attribute & 15]};
        text += '\n';
    }
    return text;
}

// Reverses DecodeClick: "3 10" gives "[<0;11;4M" and the same with 'm', each after an escape
// character, so a press and its release.
std::string BytesOfClick(const std::string& place) {
    int row = 0, column = 0, button = 1;
    if (sscanf(place.c_str(), "%3d %3d %1d", &row, &column, &button) < 2) return "";
    const std::string start =
        (button == 2 ? "\033[<2;" : "\033[<0;") + std::to_string(column + 1) + ';' + std::to_string(row + 1);
    return start + 'M' + start + 'm';
}

} // namespace

ConsoleScript::ConsoleScript(const char* file, int output) : output_(output) {
    std::ifstream stream(file);
    if (!stream) fprintf(stderr, "VIO_SCRIPT: cannot read %s\n", file);
    for (std::string line; std::getline(stream, line);) {
        // Next relies on there being no empty lines when it computes size() - 1.
        if (!line.empty() && line[0] != '#') lines_.push_back(line);
    }
}

std::string ConsoleScript::Next(Grid& grid) {
    std::string bytes;
    // The line is removed only after Play, which still reads lines_.front() for its message.
    for (; bytes.empty() && !lines_.empty(); lines_.pop_front()) {
        const std::string& line = lines_.front();
        const size_t blank = std::min(line.find(' '), line.size() - 1);
        bytes = Play(line.substr(0, blank), line.substr(blank + 1), grid);
    }
    return bytes;
}

std::string ConsoleScript::Play(const std::string& command, const std::string& rest, Grid& grid) {
    if (command == "dump" || command == "colors") {
        Append(rest, command == "dump" ? Characters(grid) : Attributes(grid));
        return "";
    }
    const std::string bytes = command == "key"           ? BytesOfKey(rest)
                              : command == "click"       ? BytesOfClick(rest)
                              : command == "doubleclick" ? BytesOfClick(rest) + BytesOfClick(rest)
                              : command == "type"        ? rest
                                                         : "";
    if (bytes.empty()) Append("-", "VIO_SCRIPT: not understood: " + lines_.front() + '\n');
    return bytes;
}

void ConsoleScript::Append(const std::string& file, const std::string& text) {
    // The text is an argument and not the format, because the screen may contain '%'.
    if (file == "-")
        dprintf(output_, "%s", text.c_str());
    else
        std::ofstream(file, std::ios::app) << text;
}

} // namespace platform
