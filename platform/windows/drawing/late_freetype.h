// The FreeType functions that the platform uses.
// Internal to platform/windows.
#pragma once

#include "platform/control/modules/late_library.h"

#include <ft2build.h>
#include FT_FREETYPE_H

namespace platform {

inline constinit LateLibrary freetype("libfreetype.so.6");
LATE_FUNCTION(freetype, FT_Done_Face);
LATE_FUNCTION(freetype, FT_Get_Char_Index);
LATE_FUNCTION(freetype, FT_Init_FreeType);
LATE_FUNCTION(freetype, FT_Load_Char);
LATE_FUNCTION(freetype, FT_New_Face);
LATE_FUNCTION(freetype, FT_Set_Char_Size);
LATE_FUNCTION(freetype, FT_Set_Transform);

} // namespace platform
