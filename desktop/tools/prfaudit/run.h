// The command-line options of PRFAUDIT, and the state that its checks share.
#pragma once

#include "platform/desktop/object_handle.h"
#include "platform/desktop/profiles.h"

#include <array>
#include <optional>
#include <string>

namespace prfaudit {

// All checks need many names of these namespaces.
using namespace platform;
using namespace platform::desktop;

inline constexpr char kDesktopId[] = "<WP_DESKTOP>";

enum class WriteLevel { Findings, All, AllInLog, LogOnly };
enum class YesLevel { Ask, Defaults, NoIntroductions };

struct Settings {
    bool correct = false;
    std::optional<std::string> alternateDirectory;
    std::string logFile = "PRFAUDIT.LOG";
    WriteLevel writeLevel = WriteLevel::Findings;
    bool silent = false;
    bool onlyExistingDrives = false;
    std::string desktopQuery = kDesktopId;
    YesLevel yesLevel = YesLevel::Ask;
    bool testFolders = false;
    bool handlesOnly = false;

    bool AnswersItself() const { return yesLevel != YesLevel::Ask; }
    bool OffersChecks() const { return !silent && yesLevel != YesLevel::NoIntroductions; }
};
inline Settings settings;

// Reads the command line into `settings`. Returns false if it has printed the help or an error message; the
// program must then exit.
bool ReadCommandLine(int count, char** words);

// A table with one byte for each possible number of a file or folder.
using NumberTable = std::array<uint8_t, 0x10000>;

struct Run {
    HINI user = HINI_USERPROFILE, system = HINI_SYSTEMPROFILE;
    HOBJECT desktop = 0; // set only if corrections are enabled
    HOBJECT (*MoveObjectEntry)(HOBJECT object, HOBJECT folder) = nullptr;
    // Contains 1 for each file that the checks have found in use, and for each folder above it.
    NumberTable HandleInUseTable = {};
    // Whether HandleInUseTable is complete. It is incomplete if a check was skipped.
    bool knowsUse = true;
    bool needsReset = false; // the shell must be restarted to notice changes
    bool recheck = false;    // CheckHandlesIntegrity must run again at the end
};
inline Run run;

// Returns the path of a file that belongs to PRFAUDIT, such as a backup. The file is in the folder \OS2 of
// the boot drive, because the folder of the program is usually read-only.
std::string OwnFile(const char* name);

} // namespace prfaudit
