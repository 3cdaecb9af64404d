// The text of a backup: a record for each program, shadow and the like, after those of the folders that
// hold it. Records refer to each other by identifiers, so an object that has none is given one.
#pragma once

#include "desktop/tools/backup/backup_folder.h"
#include "platform/desktop/objects.h"

namespace desktools {

inline constexpr char kIncompatible[] = "FATAL ERROR: The format of the workplace shells data\n"
                                        "             seems incompatible with this program!\n";

struct BackupFailure {
    std::string message;
};

// Writes the icons as it goes, and says what it does. Throws BackupFailure.
std::string BackUpDesktop(HOBJECT desktop, NewBackup* files, bool answersYes);

} // namespace desktools
