// The texts that programs load by number from the resources of a module. They are in UTF-8 files (see
// outline.h) with the identifiers 1, 2, 3 and so on:
//
//   2 "Vellixa"
//   61204 = 61210       # the same text as number 61210, which can be in any of the files
//   base 13158 0        # up to the next "base", text n has the numbers 13158 + n and 0 + n
//   0x1D "..."
//
// If two texts have the same number, the first one is used.
#pragma once

#include "platform/control/modules/modules.h"

#include <initializer_list>
#include <string>
#include <string_view>

// Copies the text with the number `id` from the resources of `module` to `buffer`, which has `size` bytes.
// Returns the length of the copied text, or 0 if there is no text with this number.
VELX_API int WinLoadString(platform::Module* module, int id, int size, char* buffer);

namespace platform {

inline constexpr int kStringResource = 6;

// Returns the text with the number `id` from the resources of `module`, in the process code page. Returns an
// empty text if there is none with this number. The `details` replace the "%s" in the text, in this order.
VELX_TYPE std::string LoadText(Module* module, int id, std::initializer_list<std::string_view> details = {});

} // namespace platform
