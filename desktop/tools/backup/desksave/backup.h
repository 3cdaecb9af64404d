// Creates the text of a desktop backup. It has a record for each program, shadow and similar object, after
// those of the folders that contain it. Records refer to each other by identifiers, so an object without one
// gets one.
#pragma once

#include "desktop/tools/backup/backup_folder.h"
#include "platform/desktop/object_handle.h"

namespace desktools {

inline constexpr char kIncompatible[] = "FATAL ERROR: The format of the workplace shells data\n"
                                        "             seems incompatible with this program!\n";

struct BackupFailure {
    std::string message;
};

// Returns the text of a backup, writes the icons to `files`, and prints what it does. Asks the user before it
// gives an identifier to an object, unless `answersYes` is true. Throws BackupFailure.
std::string BackUpDesktop(HOBJECT desktop, NewBackup* files, bool answersYes);

} // namespace desktools
