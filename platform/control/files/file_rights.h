// Copies the owner and the permissions of a file to the file that replaces it, or to its copy. Only the
// platform layer uses this.
#pragma once

#include <string>
#include <sys/stat.h>

namespace platform {

// Gives the open file `file` the owner, permissions and extended attributes of the file `original`, which has
// the status `status`. Whatever the file system or the user's rights do not allow is left out. If the group
// or the access control list cannot be copied, the group of the new file gets no more rights than all users
// have.
void TakeOverRights(int file, const std::string& original, const struct stat& status);

} // namespace platform
