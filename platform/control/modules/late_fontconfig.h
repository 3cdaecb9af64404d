// The fontconfig functions that the platform uses. The library is loaded when the first one is called.
#pragma once

#include "platform/control/modules/late_library.h"

#include <fontconfig/fontconfig.h>

namespace platform {

// Being inline, this is one object for all files that include the header, so they share one
// handle. It must precede the functions, which refer to it.
inline constinit LateLibrary fontconfig("libfontconfig.so.1");
// Each of these lines declares an object with the name and type of the library's function. Code in
// this namespace finds it before the global function, and its first use looks up the address.
LATE_FUNCTION(fontconfig, FcCharSetAddChar);
LATE_FUNCTION(fontconfig, FcCharSetCreate);
LATE_FUNCTION(fontconfig, FcCharSetDestroy);
LATE_FUNCTION(fontconfig, FcCharSetHasChar);
LATE_FUNCTION(fontconfig, FcConfigSubstitute);
LATE_FUNCTION(fontconfig, FcDefaultSubstitute);
LATE_FUNCTION(fontconfig, FcFontList);
LATE_FUNCTION(fontconfig, FcFontMatch);
LATE_FUNCTION(fontconfig, FcFontSetDestroy);
LATE_FUNCTION(fontconfig, FcObjectSetAdd);
LATE_FUNCTION(fontconfig, FcObjectSetCreate);
LATE_FUNCTION(fontconfig, FcObjectSetDestroy);
LATE_FUNCTION(fontconfig, FcPatternAddBool);
LATE_FUNCTION(fontconfig, FcPatternAddCharSet);
LATE_FUNCTION(fontconfig, FcPatternAddInteger);
LATE_FUNCTION(fontconfig, FcPatternAddString);
LATE_FUNCTION(fontconfig, FcPatternCreate);
LATE_FUNCTION(fontconfig, FcPatternDestroy);
LATE_FUNCTION(fontconfig, FcPatternGetCharSet);
LATE_FUNCTION(fontconfig, FcPatternGetInteger);
LATE_FUNCTION(fontconfig, FcPatternGetString);

} // namespace platform
