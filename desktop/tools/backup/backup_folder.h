// The files of a backup: DESKSAVE.DAT, the one before it as DESKSAVE.OLD, and DKSV0000.ICO and so on.
//
// A new backup leaves all of them alone until it is whole. Its icons are written as DKSVnnnn.NEW and
// its text as DESKSAVE.TMP; when that is renamed to DESKSAVE.NEW, the backup counts. Only then are
// the files renamed, and if that is interrupted, the next run completes it.
#pragma once

#include "platform/control/files/files.h"

#include <optional>

namespace desktools {

inline constexpr char kBackupName[] = "DESKSAVE.DAT";

// Completes the renaming of a finished backup, or deletes what an interrupted one has left. `folder` ends
// with a backslash. Also true if there is neither.
bool FinishBackup(const std::string& folder);

class NewBackup {
public:
    explicit NewBackup(std::string folder);
    NewBackup(const NewBackup&) = delete;
    ~NewBackup(); // removes what was not committed

    // False if the text's file cannot be made, as when another backup into this folder is under way.
    explicit operator bool() const { return file_ != 0; }

    // The full name that the file will have; nothing if it cannot be written.
    std::optional<std::string> CreateIconFile(std::string_view icon, const std::string& longName);

    // Refused if an icon is missing, and an earlier backup would have to make way.
    bool Commit(std::string_view text);

private:
    std::string folder_;
    platform::FileHandle file_ = 0;
    int icons_ = 0;
    bool lacksIcon_ = false, committed_ = false;
};

} // namespace desktools
