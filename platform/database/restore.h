// Restores a database whose file is damaged or missing.
//
// Missing pages of a database are taken from its copy (platform/control/files/stored_file.h), if there is
// one. If this does not make the database intact, a new one is made from the copy and all rows that can still
// be read in the damaged file. For a table that can be read to its end, only the rows in the damaged file are
// used. The damaged file is kept under another name, and the user is notified.
// Internal to platform/database.
#pragma once

#include <cstddef>
#include <string>

namespace platform {

inline constexpr size_t kLargestCopy = 256 << 20; // bytes

// Restores the database if it is damaged or missing. Call this before the database is opened. Throws
// DatabaseError if the damaged file cannot be replaced.
void RestoreIfDamaged(const std::string& hostPath);

} // namespace platform
