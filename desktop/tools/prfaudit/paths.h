// Whether files and drives are there, as far as the switches want that tested.
#pragma once

#include <string>

namespace prfaudit {

inline bool HasDriveLetter(const std::string& path) { return path.size() >= 2 && path[1] == ':'; }
inline bool IsNetworkPath(const std::string& path) { return path.starts_with("\\\\"); }

bool IsLocalDrive(char letter); // with a medium that can be read
bool IsRemovableDrive(char letter);
bool IsLocalFileSystem(char letter);
inline bool IsFixedDrive(char letter) { return IsLocalDrive(letter) && !IsRemovableDrive(letter); }

// False also for a path that is not to be tested: any of other profiles, and with /R one on a drive or
// share that may just be away.
bool PathMissing(const std::string& path);
// The same, and a missing path gets `note` appended.
bool NoteIfMissing(std::string* path, const char* note);

// Offers to make a folder again, with those above it.
bool RecreateDirectory(const std::string& path);

} // namespace prfaudit
