// The rules for names and paths. The functions that return a name or path refuse the call if it is not valid.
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

std::string BareComputer(Text name); // in upper case, without the backslashes before it
Names Words(Text list);              // in upper case; separated by blanks, commas or semicolons

// Returns a full path on a drive of this machine, without "." and "..".
std::string LocalPath(Text path);
// Returns the path under which the access profile and the limit of a folder are stored. It can contain
// aliases of host names (host_names.h), but a host name that only looks like an alias is stored as it is.
// Another file could be given the same stored path on purpose. The same profile then applies to both files.
std::string StoredPath(Text path);
// Returns the path under which earlier versions have stored a profile or limit, in upper case. In these
// versions, the alias of a file name could also be a number.
std::string FormerPath(Text path);
// Returns the name of a resource in upper case: a stored path, or a name under \PRINT, \COMM or \PIPE. The
// root folder of a drive is "C:", without a backslash.
std::string ResourceName(Text resource);
std::string LogFilePath(Text name);  // takes a local path, or only the name of a file in C:\LAN
std::string ParentOf(Text resource); // empty at the top
bool IsAtOrUnder(Text resource, Text base);

} // namespace platform::network
