// The command-line options, and the state that the checks of one run share.
#pragma once

#include "platform/desktop/objects.h"
#include "platform/desktop/profiles.h"

#include <array>
#include <optional>
#include <string>

namespace prfaudit {

// The checks speak of the desktop's stored data throughout.
using namespace platform;
using namespace platform::desktop;

inline constexpr char kDesktopId[] = "<WP_DESKTOP>";

enum class WriteLevel { kFindings, kAll, kAllInLog, kLogOnly };
enum class YesLevel { kAsk, kDefaults, kNoIntroductions };

struct Settings {
    bool correct = false;
    std::optional<std::string> alternateDirectory;
    std::string logFile = "PRFAUDIT.LOG";
    WriteLevel writeLevel = WriteLevel::kFindings;
    bool silent = false;
    bool onlyExistingDrives = false;
    std::string desktopQuery = kDesktopId;
    YesLevel yesLevel = YesLevel::kAsk;
    bool testFolders = false;
    bool handlesOnly = false;

    bool AnswersItself() const { return yesLevel != YesLevel::kAsk; }
    bool OffersChecks() const { return !silent && yesLevel != YesLevel::kNoIntroductions; }
};
inline Settings settings;

// False after it has printed the help, or what is wrong.
bool ReadCommandLine(int count, char** words);

// A byte for each number of a file.
using NumberTable = std::array<uint8_t, 0x10000>;

struct Run {
    HINI user = HINI_USERPROFILE, system = HINI_SYSTEMPROFILE;
    HOBJECT desktop = 0; // looked up only to make corrections
    HOBJECT (*MoveObjectEntry)(HOBJECT object, HOBJECT folder) = nullptr;
    NumberTable HandleInUseTable = {}; // the files that objects refer to, and the folders above them
    bool knowsUse = true;              // all checks have run, each of which marks some of those
    bool needsReset = false;           // something was changed without the shell's knowledge
    bool recheck = false;              // the integrity of the handles is to be checked again at the end
};
inline Run run;

// The backups and the list of startup classes lie beside the standard profiles. The program's own folder
// is shared by all users, and mostly cannot be written to.
std::string OwnFile(const char* name);

} // namespace prfaudit
