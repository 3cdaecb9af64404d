// Writes the files of a desktop backup: DESKSAVE.DAT with a text that describes the objects, and DKSV0000.ICO
// and so on with their icons. The previous DESKSAVE.DAT is kept as DESKSAVE.OLD.
//
// The icons of a new backup are first written to DKSVnnnn.NEW, and its text to DESKSAVE.TMP. The backup is
// complete when DESKSAVE.TMP has been renamed to DESKSAVE.NEW. Then all new files get their final names. If
// this is interrupted, the next run of DESKSAVE or DESKLOAD continues it.
#pragma once

#include "platform/control/files/files.h"

#include <optional>

namespace desktools {

inline constexpr char kBackupName[] = "DESKSAVE.DAT";

// Gives the files of a complete backup in `folder` their final names, or deletes an interrupted backup.
// Returns false if a file could not be renamed. `folder` ends with a backslash.
bool FinishBackup(const std::string& folder);

class NewBackup {
public:
    explicit NewBackup(std::string folder);
    NewBackup(const NewBackup&) = delete;
    ~NewBackup(); // deletes the new files if they were not committed

    // Whether the backup could be started. Returns false, for example, while another backup is being written
    // to this folder.
    explicit operator bool() const { return file_ != 0; }

    // Writes an icon to a file, and returns the full path that it will have after Commit, or nullopt if that
    // fails.
    std::optional<std::string> CreateIconFile(std::string_view icon, const std::string& longName);

    // Writes `text`, which describes the objects, and replaces the earlier backup by the new one. Returns
    // false if that fails. If an icon could not be saved and there is an earlier backup, keeps the earlier
    // backup and returns false.
    bool Commit(std::string_view text);

private:
    std::string folder_;
    platform::FileHandle file_ = 0;
    int icons_ = 0;
    bool lacksIcon_ = false, committed_ = false;
};

} // namespace desktools
