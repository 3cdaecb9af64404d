// Reads the command-line switches of PRFAUDIT.
#include "desktop/tools/common/command_line.h"

#include "desktop/tools/prfaudit/run.h"

using desktools::Argument;
using desktools::Print;

namespace prfaudit {
namespace {

constexpr char kHelp[] = "Options: /C     - Write corrections to ini-files\n"
                         "         /APath - Specify different location for ini-files to be checked\n"
                         "         /Llogfilename - specify name of logfile (default PRFAUDIT.LOG)\n"
                         "         /W     - Write all output to logfile\n"
                         "         /S     - Silent run, only write logfile\n"
                         "         /R     - Only warn about missing files on \n"
                         "                  existing non-removable drives\n"
                         "         /Dpath - Specify location of DESKTOP directory\n"
                         "         /Y[:2] - Answer all correcting questions with YES\n"
                         "                  if /Y:2: no confirmation of individual tests.\n"
                         "         /T     - Test classes of all folders on local disks.\n"
                         "         /H     - Only check PM_Workplace:Handles0/1\n"
                         "         /?     - Show info\n";

// A plain /W, or one with any other value, means WriteLevel::All.
WriteLevel WriteLevelOf(std::string_view value) {
    return value == ":2" ? WriteLevel::AllInLog : value == ":3" ? WriteLevel::LogOnly : WriteLevel::All;
}

// Also sets what /R sets, so /Y narrows the checks as well as answering the questions. Any value
// but ":2" selects YesLevel::Defaults.
void AnswerYes(std::string_view value) {
    settings.yesLevel = value == ":2" ? YesLevel::NoIntroductions : YesLevel::Defaults;
    settings.onlyExistingDrives = true;
    Print("/Y Option specified: No checks on removable or non-existing drives!\n");
}

// Returns false if the program should not go on. That includes /?, which is no error but ends the
// reading in the same way.
bool ReadSwitch(const std::string& word) {
    const Argument argument(word);
    if (!argument.IsSwitch()) return Print("Unknown option %s\n", argument.Upper().c_str()), false;
    // The value follows the switch letter directly: "/Y:2" gives ":2", and "/C" gives an empty
    // text. The min covers a word of one character, for which substr(2) would throw.
    const std::string value = word.substr(std::min<size_t>(word.size(), 2));
    // A function, so that the value is read as a path just for the switches that need one.
    const auto path = [&] { return Argument(value).UpperPath(); };
    switch (argument.SwitchLetter()) {
    case 'A': settings.alternateDirectory = path(); break;
    case 'C': settings.correct = true; break;
    case 'D': settings.desktopQuery = path(); break;
    case 'H': settings.handlesOnly = true; break;
    case 'L': settings.logFile = path(); break;
    case 'R': settings.onlyExistingDrives = true; break;
    case 'S': settings.silent = true; break;
    case 'T': settings.testFolders = true; break;
    case 'W': settings.writeLevel = WriteLevelOf(value); break;
    case 'Y': AnswerYes(value); break;
    case '?': return Print("%s", kHelp), false;
    default: return Print("Unknown command line switch %s\n", argument.Upper().c_str()), false;
    }
    return true;
}

} // namespace

// Word 0 is the name of the program. If a switch such as /L is given twice, the last one wins.
bool ReadCommandLine(int count, char** words) {
    for (int i = 1; i < count; i++) {
        if (!ReadSwitch(words[i])) return false;
    }
    // Combinations are checked after all words have been read, so the order of the switches does
    // not matter: "/Y /C" is accepted like "/C /Y".
    if (settings.alternateDirectory && settings.correct) {
        Print("/Axxxx and /Correct cannot be used together!\n(Cannot correct alternate ini-files!)\n");
        return false;
    }
    if (settings.AnswersItself() && !settings.correct)
        return Print("/Y option is useless without /C!\n"), false;
    return true;
}

} // namespace prfaudit
