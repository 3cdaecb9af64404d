// Pointers from the bytes of files.
#pragma once

#include "platform/windows/pointer.h"

namespace platform {
VELX_TYPE HPOINTER PointerFromPng(Resource file);  // 0 if it is not a PNG file
VELX_TYPE HPOINTER PointerFromIcon(Resource file); // the same, but also reads icon files (.ico)
// The file, or one with its smaller pictures if it has more than `most` bytes. Empty if it is no icon.
VELX_TYPE std::string FittingIconFile(const std::string& file, size_t most);
} // namespace platform
