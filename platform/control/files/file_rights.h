// What a file takes over from the one that it copies or replaces. For the inside of the platform.
#pragma once

#include <string>
#include <sys/stat.h>

namespace platform {

// Gives an open file the owner, the permissions and the host's attributes of another one, as far as its file
// system and the user's rights allow. A group never gets more rights than it had.
void TakeOverRights(int file, const std::string& original, const struct stat& status);

} // namespace platform
