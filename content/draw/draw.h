// Starts and ends the part of the program that draws paths, colors, forms and images.
#pragma once

#include "platform/control/api.h"
#include "support/types.h"

// PDDrawStartPainting registers the operators for paths, colors, forms and images. Call it after
// PDDrawInitialize. PDDrawStopPainting frees the cache of images. Call it before PDDrawShutdown.
VELX_API void PDDrawStartPainting();
VELX_API void PDDrawStopPainting();

// Creates the cache of decoded images. Only the first call with more than 0 bytes has an effect.
VELX_API void PDDrawInitImageCache(int32_t bytes);
void PDDrawForgetDocument(int32_t serial); // removes its images from the cache
