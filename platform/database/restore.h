// What becomes of a database whose file is damaged.
//
// Beside NAME is .NAME.good, a copy of an earlier state (platform/control/files/stored_file.h). If the file
// has lost pages, cannot be read or is gone, the copy's pages take the place of the lost ones. If that does
// not give an intact database, a new one is made from the copy and from every row that the damaged one still
// gives; of a table that can be read to its end, only these count. The damaged file keeps its bytes under
// another name, and the user is notified.
// Internal to platform/database.
#pragma once

#include <cstddef>
#include <string>

namespace platform {

inline constexpr size_t kLargestCopy = 256 << 20; // bytes

// Called before a database is opened. Throws DatabaseError if it is damaged and cannot be replaced.
void RestoreIfDamaged(const std::string& hostPath);

} // namespace platform
