// What names and paths must look like. The functions that return one refuse the call for a bad one.
// Internal to platform/network.
#pragma once

#include "platform/control/text/code_page.h"
#include "platform/network/network.h"

namespace platform::network {

inline constexpr size_t kLongestComputerName = 15, kLongestShareName = 12, kLongestText = 260;

// Not empty, and without blanks, quotes, and what has a meaning in paths and lists.
bool IsValidName(Text name, size_t longest);
std::string ValidName(Text name, size_t longest, APIRET refusal = ERROR_INVALID_NAME); // in upper case
bool IsSpecialGroup(Text name);

std::string BareComputer(Text name); // in upper case, without the backslashes before it
Names Words(Text list);              // in upper case; blanks, commas and semicolons part them

// A full path on a drive of this machine, without "." and "..".
std::string LocalPath(Text path);
// The path by which access profiles and limits are stored: names that only look like an alias stay as they
// are. Others could be given the same path by intent, but the same profile then applies to both.
std::string StoredPath(Text path);
// The same, in upper case, as versions stored it in which an alias could also be a number.
std::string FormerPath(Text path);
// The same or a name under \PRINT, \COMM or \PIPE, in upper case. The top of a drive is "C:".
std::string ResourceName(Text resource);
std::string LogFilePath(Text name);  // a local path, or a bare name in the folder of the service
std::string ParentOf(Text resource); // empty at the top
bool IsAtOrUnder(Text resource, Text base);

} // namespace platform::network
