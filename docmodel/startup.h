// The start and end of the document model, the user's preferences, and freeing memory on request.
#pragma once

#include "platform/control/api.h"
#include "support/types.h"

// Starts the document model. Call RTInitialize first. If this function raises an error, it has undone the
// whole start.
VELX_API void PDInitialize();
// Shuts the document model down, and closes all open documents. Does nothing if PDInitialize was not called.
VELX_API void PDShutdown();

VELX_API void PDGetVersion(int16_t* major, int16_t* minor); // 3.0
VELX_API const char* PDGetDevelopmentVersion();

// --- Memory --------------------------------------------------------------------

// Asks the caches to free memory until `bytes` bytes are available. Returns how many bytes were freed.
VELX_API int32_t PDFreeMemory(int32_t bytes);

// Sets how many bytes of decoded images are kept in memory; none by default. Only the first call with a
// positive number has an effect.
VELX_API void PDInitImageCache(int32_t bytes);

// --- Preferences of the user ------------------------------------------------------
//
// The preferences for drawing are described at PDDrawPreferences in content/content_api.h.

VELX_API void PDPrefSetGreekLevel(int16_t level);
VELX_API int16_t PDPrefGetGreekLevel();
VELX_API void PDPrefSetAntialiasLevel(int16_t level);
VELX_API int16_t PDPrefGetAntialiasLevel();
VELX_API void PDPrefSetLargeImages(RTBool on);
VELX_API RTBool PDPrefGetLargeImages();
VELX_API void PDPrefSetCalColor(RTBool on);
VELX_API RTBool PDPrefGetCalColor(); // always true: calibrated colors are supported
struct PDColorCal;                   // how the screen displays colors: content/draw/calibration.h
VELX_API RTBool PDPrefSetColorCal(const PDColorCal* screen);
VELX_API RTBool PDPrefGetColorCal(PDColorCal* screen);
VELX_API void PDPrefSetSubstFonts(uint8_t on);
VELX_API uint8_t PDPrefGetSubstFonts();
VELX_API void PDPrefSetTextSelectWordOrder(int16_t order);
VELX_API int16_t PDPrefGetTextSelectWordOrder();
