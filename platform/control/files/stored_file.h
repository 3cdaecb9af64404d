// Files that a program keeps for its user: settings, trays, the desktop's data. What they contain must
// survive a kill, a power failure and a bad disk.
//
// Each has a hidden copy of its last good state beside it. A reader that finds the file damaged, unreadable
// or missing keeps it under another name, puts the copy in its place, and notes the damage for the user.
// docs/architecture.md has the rules for everything that is stored.
#pragma once

#include "platform/control/api.h"

#include <functional>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

namespace platform {

// These return 0 or the host's errno.

// After a crash at any moment the old file or the new one is there.
VELX_TYPE int WriteStoredFile(std::string_view path, std::string_view bytes);

// `isWhole` has to test all of the structure, to the last byte. If there is no good copy of a damaged file,
// its bytes are returned as they are. The file is then no longer there, so the caller has to write the intact
// part.
using IsWhole = std::function<bool(std::string_view bytes)>;
VELX_TYPE int ReadStoredFile(std::string_view path, size_t limit, const IsWhole& isWhole, std::string* bytes);

// The same for programs that only look: the good copy in place of a damaged file, and nothing is changed.
VELX_TYPE int PeekStoredFile(std::string_view path, size_t limit, const IsWhole& isWhole, std::string* bytes);

// For what the user has deleted: otherwise the copy would bring it back.
VELX_TYPE int RemoveStoredFile(std::string_view path);

// --- The steps of writing and reading, for stores that are not read and written as a whole ---

// For a file that is on the disk already.
VELX_TYPE int WriteGoodCopy(std::string_view path, std::string_view bytes);
VELX_TYPE std::optional<std::string> ReadGoodCopy(std::string_view path, size_t limit);
VELX_TYPE std::string GoodCopyPath(std::string_view path);
// Renames a file, for example to OS2.INI.damaged1, and returns the new path. It is empty if that failed.
VELX_TYPE std::string SetAsideFile(std::string_view path);

// --- Telling the user ---

struct Damage {
    std::string path;
    std::string keptAs;    // empty if the file was missing, or could not be renamed
    bool restored = false; // from the last good state. Otherwise the intact part is in use, if there is any
    friend bool operator==(const Damage&, const Damage&) = default;
};
// Writes a line to the standard error, and keeps the damage for the next program that can show it.
VELX_TYPE void NoteDamage(const Damage& damage);
VELX_TYPE std::vector<Damage> TakeNewsOfDamage(); // each is returned once

} // namespace platform
