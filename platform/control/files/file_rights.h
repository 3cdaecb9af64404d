// Copies the owner and the permissions of a file to the file that replaces it, or to its copy.
#pragma once

#include <string>
#include <sys/stat.h>

namespace platform {

// Gives the open file `file` the owner, permissions and extended attributes of the file `original`, which has
// the status `status`. Security labels, capabilities, and whatever the file system or the user's rights do
// not allow are left out. If the group or the access control list cannot be copied, the group of the new file
// gets no more rights than all users have.
void TakeOverRights(int file, const std::string& original, const struct stat& status);

} // namespace platform
