// The libpng functions that the platform uses.
// Internal to platform/windows.
#pragma once

#include "platform/control/modules/late_library.h"

#include <png.h>

namespace platform {

// ReadPng and EncodePng call Load before they use any of these functions, and return an empty
// result if it fails.
inline constinit LateLibrary libpng("libpng16.so.16");
LATE_FUNCTION(libpng, png_create_info_struct);
LATE_FUNCTION(libpng, png_create_read_struct);
LATE_FUNCTION(libpng, png_destroy_read_struct);
LATE_FUNCTION(libpng, png_error);
LATE_FUNCTION(libpng, png_get_PLTE);
LATE_FUNCTION(libpng, png_get_bit_depth);
LATE_FUNCTION(libpng, png_get_image_height);
LATE_FUNCTION(libpng, png_get_image_width);
LATE_FUNCTION(libpng, png_get_io_ptr);
LATE_FUNCTION(libpng, png_get_oFFs);
LATE_FUNCTION(libpng, png_get_rowbytes);
// Writing needs only this function. It creates and destroys the structures of libpng itself, and
// PNG_IMAGE_PNG_SIZE_MAX is a macro.
LATE_FUNCTION(libpng, png_image_write_to_memory);
LATE_FUNCTION(libpng, png_longjmp);
LATE_FUNCTION(libpng, png_read_end);
LATE_FUNCTION(libpng, png_read_image);
LATE_FUNCTION(libpng, png_read_info);
LATE_FUNCTION(libpng, png_read_update_info);
LATE_FUNCTION(libpng, png_set_add_alpha);
LATE_FUNCTION(libpng, png_set_bgr);
LATE_FUNCTION(libpng, png_set_expand);
LATE_FUNCTION(libpng, png_set_gray_to_rgb);
LATE_FUNCTION(libpng, png_set_interlace_handling);
// Needed although png_file.cpp does not name it: the macro png_jmpbuf in its setjmp lines expands
// to a call of this function.
LATE_FUNCTION(libpng, png_set_longjmp_fn);
LATE_FUNCTION(libpng, png_set_read_fn);
LATE_FUNCTION(libpng, png_set_strip_16);
LATE_FUNCTION(libpng, png_set_user_limits);

} // namespace platform
