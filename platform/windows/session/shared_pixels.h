// Pixels that one process draws and the owner of the screen shows. They are in a file in memory, whose size
// is sealed, so that neither process can be made to read outside it.
// Internal to platform/windows.
#pragma once

#include "platform/control/descriptor.h"
#include "platform/windows/desk.h"

namespace platform {

// Creates pixels that can be shared, or ordinary ones if that fails.
std::shared_ptr<Pixmap> NewSharedPixels(int32_t cx, int32_t cy, Scale scale);
// Maps the pixels of another process for reading. Returns null if the file is not sealed or is too short.
std::shared_ptr<Pixmap> MapSharedPixels(const Descriptor& file, int32_t cx, int32_t cy, Scale scale);

} // namespace platform
