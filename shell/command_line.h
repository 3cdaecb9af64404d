// The argument text that UILInit is given: switches, a printer and a file.
//
//     /p    print the file and end; the printer's name may stand between two bytes 0xFF
//     /h    show no window          /o    show no Open dialog          /s    show no start-up screen
//     /d    or /D: test whether the file can be changed, not only whether it can be read
//
// A switch is recognized anywhere, even inside the file name, so the name has to be a drive
// path. A name with blanks needs quotes.
#pragma once

#include <string>

namespace shell {

inline constexpr char kPrinterMark = '\xFF';

struct CommandLine {
    bool print = false, noWindow = false, noOpenDialog = false, noSplash = false, testUpdate = false;
    std::string printer;
    std::string file; // empty if none
};

CommandLine ParseCommandLine(std::string text);

} // namespace shell
