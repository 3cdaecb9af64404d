// Creates pointers from the contents of files.
#pragma once

#include "platform/windows/pointer.h"

namespace platform {
VELX_TYPE HPOINTER PointerFromPng(Resource file);  // returns 0 if it is not a PNG file
VELX_TYPE HPOINTER PointerFromIcon(Resource file); // reads icon files (.ico) and PNG files
// Reduces an icon to at most `most` bytes. `file` is the contents of an icon file or a PNG file. If it is
// small enough, returns it unchanged. Otherwise returns the contents of an icon file with only the smaller
// pictures. Returns an empty string if `file` is not valid, or if no picture is small enough.
VELX_TYPE std::string FittingIconFile(const std::string& file, size_t most);
} // namespace platform
