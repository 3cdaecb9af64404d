// Pixels that a member draws and the screen's owner shows: a file in memory, sealed so that neither
// can be made to read outside it.
// Internal to platform/windows.
#pragma once

#include "platform/control/descriptor.h"
#include "platform/windows/desk.h"

namespace platform {

// Ordinary pixels if the host has no such file to give.
std::shared_ptr<Pixmap> NewSharedPixels(int32_t cx, int32_t cy, Scale scale);
// To be read only. Null if the file is not sealed, or too short.
std::shared_ptr<Pixmap> MapSharedPixels(const Descriptor& file, int32_t cx, int32_t cy, Scale scale);

} // namespace platform
