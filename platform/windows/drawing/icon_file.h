// Icon files of other systems (.ico): several pictures of one icon, in any order, as bitmaps or PNG files.
// Internal to platform/windows.
#pragma once

#include "platform/windows/drawing/png_file.h"

namespace platform {

// Also reads a PNG file. The smallest picture comes first, and each leads to the next larger one.
std::optional<Image> ReadIcon(std::string_view file);

// The file, or one with its smaller pictures if it has more than `most` bytes. Empty if it cannot be read.
std::string FittingIcon(const std::string& file, size_t most);

} // namespace platform
