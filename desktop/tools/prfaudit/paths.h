// Whether files and drives exist, as far as the command line asks for that test.
#pragma once

#include <string>

namespace prfaudit {

inline bool HasDriveLetter(const std::string& path) { return path.size() >= 2 && path[1] == ':'; }
inline bool IsNetworkPath(const std::string& path) { return path.starts_with("\\\\"); }

bool IsLocalDrive(char letter); // with a medium that can be read
bool IsRemovableDrive(char letter);
bool IsLocalFileSystem(char letter);
inline bool IsFixedDrive(char letter) { return IsLocalDrive(letter) && !IsRemovableDrive(letter); }

// Also false for a path that must not be tested: every path if alternate profiles are checked (/A),
// and with /R a path on a drive or share that may only be temporarily unavailable.
bool PathMissing(const std::string& path);
// The same, and a missing path gets `note` appended.
bool NoteIfMissing(std::string* path, const char* note);

// What a record refers to. A file that is away may be back later, so removing its records is never the usual
// answer; what is gone cannot return.
enum class Target { kThere, kAway, kGone };

// Offers to make a folder again, with those above it.
bool RecreateDirectory(const std::string& path);

} // namespace prfaudit
