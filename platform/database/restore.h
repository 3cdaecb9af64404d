// Restores a database whose file is damaged or missing.
//
// There is usually a copy of an earlier state beside a database NAME: the file .NAME.good
// (platform/control/files/stored_file.h). Pages that are missing in the database are taken from this copy. If
// that does not result in an intact database, a new one is made from the copy and all rows that can still be
// read in the damaged file. If a table can be read to its end, only the rows in the damaged file are used,
// and not those in the copy. The damaged file is kept under another name, and the user is notified.
// Internal to platform/database.
#pragma once

#include <cstddef>
#include <string>

namespace platform {

inline constexpr size_t kLargestCopy = 256 << 20; // bytes

// Checks a database before it is opened, and restores it if it is damaged. Throws DatabaseError if a damaged
// database cannot be replaced.
void RestoreIfDamaged(const std::string& hostPath);

} // namespace platform
