// A command line: switches, a printer and a file. VIEWER (shell/host) makes one for each file that the
// program is given; UILInit takes it as a text, with these switches:
//
//     /p    print the file and end; the printer's name may stand between two bytes 0xFF
//     /h    show no window          /o    show no Open dialog          /s    show no start-up screen
//     /d    or /D: test whether the file can be changed, not only whether it can be read
//
// In the text, a switch is recognized anywhere, even inside the file name, so the name has to be a drive
// path. A name with blanks needs quotes.
#pragma once

#include "platform/control/api.h"

#include <string>

namespace shell {

inline constexpr char kPrinterMark = '\xFF';

struct CommandLine {
    bool print = false, noWindow = false, noOpenDialog = false, noSplash = false, testUpdate = false;
    std::string printer;
    std::string file; // empty if none
};

CommandLine ParseCommandLine(std::string text);

// The work of UILInit, with the same result.
VELX_TYPE bool RunCommandLine(const CommandLine& command);

// Only starts the viewer, if it has not started yet.
VELX_TYPE void StartViewer(const CommandLine& command);

} // namespace shell
