// Functions that test whether files and drives exist, as far as the command-line options permit.
#pragma once

#include <string>

namespace prfaudit {

inline bool HasDriveLetter(const std::string& path) { return path.size() >= 2 && path[1] == ':'; }
inline bool IsNetworkPath(const std::string& path) { return path.starts_with("\\\\"); }

bool IsLocalDrive(char letter); // false if its medium cannot be read
bool IsRemovableDrive(char letter);
bool IsLocalFileSystem(char letter);
inline bool IsFixedDrive(char letter) { return IsLocalDrive(letter) && !IsRemovableDrive(letter); }

// Whether a file or folder is missing. With the option /A (alternate profiles), always returns false. With
// the option /R or /Y, returns false for files on removable and network drives, and on drives and shares that
// are not available.
bool PathMissing(const std::string& path);
// Whether PathMissing returns true for `*path`. If so, appends `note` to `*path`.
bool NoteIfMissing(std::string* path, const char* note);

// The state of the file or object to which a record refers. `Away` means that a file is missing now, but may
// come back. By default, a record that refers to such a file is kept. `Gone` means that the object no longer
// exists, or that the record is wrong for another reason.
enum class Target { There, Away, Gone };

// Asks the user whether to create a missing folder again, with the folders above it. Returns true if it was
// created.
bool RecreateDirectory(const std::string& path);

} // namespace prfaudit
