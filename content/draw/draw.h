// Start and end of what draws pages: paths, colors, forms and images.
#pragma once

#include "platform/control/api.h"
#include "support/types.h"

// After PDDrawInitialize, and before PDDrawShutdown.
VELX_API void PDDrawStartPainting();
VELX_API void PDDrawStopPainting();

// Keeps decoded images in a cache of this size in bytes. Only the first call with more than 0 makes a
// difference.
VELX_API void PDDrawInitImageCache(int32_t bytes);
void PDDrawForgetDocument(int32_t serial); // its images leave the cache
