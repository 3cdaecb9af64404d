// Reads and writes files with data of the user, such as settings and the desktop's objects, so that they
// survive a killed process, a power failure and a bad disk.
//
// Each stored file has a hidden copy of its last good state in the same folder. If ReadStoredFile finds that
// the file is damaged, unreadable or missing, it renames the damaged file, puts the copy in its place, and
// notes the damage for the user. docs/architecture.md has the rules for all stored data.
#pragma once

#include "platform/control/api.h"

#include <functional>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

namespace platform {

// The functions that return an int return 0 or the host's errno.

// Writes `bytes` to the file `path`, and then to its backup copy, from which ReadStoredFile can restore the
// file. If the process or the host crashes meanwhile, either the old or the new file is there.
VELX_TYPE int WriteStoredFile(std::string_view path, std::string_view bytes);

// Reads the file `path`, and restores it from its backup copy if it is damaged. `isWhole` must check the
// whole file, up to its last byte. Without a good copy, the damaged file is renamed, and `bytes` receives its
// contents. The caller then has to write the intact part to a new file.
using IsWhole = std::function<bool(std::string_view bytes)>;
VELX_TYPE int ReadStoredFile(std::string_view path, size_t limit, const IsWhole& isWhole, std::string* bytes);

// Like ReadStoredFile, but changes no file. If the file is damaged, `bytes` receives the contents of its good
// copy, if there is one.
VELX_TYPE int PeekStoredFile(std::string_view path, size_t limit, const IsWhole& isWhole, std::string* bytes);

// Deletes a stored file and its copy. If the copy remained, the next ReadStoredFile would restore the file.
VELX_TYPE int RemoveStoredFile(std::string_view path);

// --- The steps of writing and reading, for stores that are not read and written as a whole ---

// These functions write and read the backup copy of the file `path`. ReadGoodCopy returns nothing if there is
// no intact copy. WriteGoodCopy does not wait for the disk, so the file itself must have been synced to the
// disk before. Otherwise a power failure could damage both.
VELX_TYPE int WriteGoodCopy(std::string_view path, std::string_view bytes);
VELX_TYPE std::optional<std::string> ReadGoodCopy(std::string_view path, size_t limit);
VELX_TYPE std::string GoodCopyPath(std::string_view path);
// Renames a damaged file, for example to OS2.INI.damaged1. Returns its new path, or an empty text if this
// failed.
VELX_TYPE std::string SetAsideFile(std::string_view path);

// --- Telling the user ---

struct Damage {
    std::string path;
    std::string keptAs; // the new path of the damaged file; empty if missing or not renamed
    // Whether the file was restored from its last good state. If not, only its intact part is used.
    bool restored = false;
    friend bool operator==(const Damage&, const Damage&) = default;
};
// Reports a damaged file on the standard error, and stores the report for TakeNewsOfDamage.
VELX_TYPE void NoteDamage(const Damage& damage);
// Returns the stored reports of damaged files, and deletes them.
VELX_TYPE std::vector<Damage> TakeNewsOfDamage();

} // namespace platform
