// The command line of the viewer, parsed into switches, a printer and a file. UILInit takes the command line
// as text, with these switches:
//
//     /p    only print the file; the printer's name may stand between two bytes 0xFF
//     /h    show no empty window    /o    show no Open dialog          /s    show no start-up screen
//     /d    or /D: if the file does not open, test whether it can be changed, not only whether it can be read
//
// In the text, a switch is recognized anywhere, even inside the file name. So the file name must be a drive
// path, which contains no slash. A name with blanks needs quotes.
#pragma once

#include "platform/control/api.h"

#include <string>

namespace shell {

inline constexpr char kPrinterMark = '\xFF';

struct CommandLine {
    bool print = false, noWindow = false, noOpenDialog = false, noSplash = false, testUpdate = false;
    std::string printer;
    std::string file; // empty if there is no file
};

CommandLine ParseCommandLine(std::string text);

// Starts the viewer if necessary, and opens or prints the file of `command`. Returns whether that succeeded.
// Also returns true if a file to open cannot be accessed, because the user can then choose another one.
VELX_TYPE bool RunCommandLine(const CommandLine& command);

// Starts the viewer if necessary, without opening the file of `command`.
VELX_TYPE void StartViewer(const CommandLine& command);

} // namespace shell
