// Reads a resource from a module's file on the host. The file can be anybody's, and nothing in it is run.
// Internal to platform/control.
#pragma once

#include <string>

namespace platform {

// Empty if the file is not a module, or has no such resource of at most so many bytes.
std::string ResourceInFile(const std::string& hostPath, int type, int identifier, size_t most);

} // namespace platform
