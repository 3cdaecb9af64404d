// Icon files (.ico). They contain several pictures of one icon, in any order. Each is a bitmap or a PNG file.
// Internal to platform/windows.
#pragma once

#include "platform/windows/drawing/png_file.h"

namespace platform {

// Decodes `file`, the contents of an icon file or a PNG file. Returns the smallest picture, from which
// Pixmap::finer leads to the larger ones.
std::optional<Image> ReadIcon(std::string_view file);

// Reduces an icon to at most `most` bytes. `file` is the contents of an icon file or a PNG file. If it is
// small enough, returns it unchanged. Otherwise returns an icon file with only the smaller pictures. Returns
// an empty string if `file` is not valid, or if no picture is small enough.
std::string FittingIcon(const std::string& file, size_t most);

} // namespace platform
