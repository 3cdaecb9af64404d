// The rules for names and paths. ValidName, LocalPath, ResourceName and LogFilePath throw a Refusal
// (refusal.h) for an invalid name or path.
// Internal to platform/network.
#pragma once

#include "platform/control/text/code_page.h"
#include "platform/network/network.h"

namespace platform::network {

inline constexpr size_t kLongestComputerName = 15, kLongestShareName = 12, kLongestText = 260;

// Whether a name is not empty, not longer than `longest`, and contains no blanks, quotes or characters with a
// special meaning in paths and lists.
bool IsValidName(Text name, size_t longest);
std::string ValidName(Text name, size_t longest, APIRET refusal = ERROR_INVALID_NAME); // in upper case
bool IsSpecialGroup(Text name);

std::string BareComputer(Text name); // in upper case, without leading backslashes
Names Words(Text list);              // in upper case; blanks, commas and semicolons separate them

// Checks that `path` is a full path on a drive of this machine, and returns it without "." and "..".
std::string LocalPath(Text path);
// Returns the path under which the access profile and the limit of a folder are stored. A name that cannot be
// written in a drive path is replaced by its alias (host_names.h). A real name that looks like this alias has
// the same stored path, and therefore the same access profile.
std::string StoredPath(Text path);
// Returns the path, in upper case, under which earlier versions of this program stored the access profile or
// limit of a folder. It can differ from StoredPath, because some names that cannot be written in a drive path
// had another alias (host_names.h) in these versions.
std::string FormerPath(Text path);
// Returns the name under which a resource is stored, in upper case. For a folder or file, this is its path
// (see StoredPath). Other resources have a name under \PRINT, \COMM or \PIPE. The root folder of a drive is
// "C:", without a backslash.
std::string ResourceName(Text resource);
std::string LogFilePath(Text name);  // takes a local path, or only the name of a file in C:\LAN
std::string ParentOf(Text resource); // empty if there is none
bool IsAtOrUnder(Text resource, Text base);

} // namespace platform::network
