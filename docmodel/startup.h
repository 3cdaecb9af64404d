// Initialization and shutdown of the document model; preferences; freeing memory on request.
#pragma once

#include "platform/control/api.h"
#include "support/types.h"

// Call after RTInitialize. If it fails, everything it started is undone.
VELX_API void PDInitialize();
// Closes the documents that are still open. Does nothing before the start.
VELX_API void PDShutdown();

VELX_API void PDGetVersion(int16_t* major, int16_t* minor); // 3.0
VELX_API const char* PDGetDevelopmentVersion();

// --- Memory --------------------------------------------------------------------

// Asks caches for memory until the given number of bytes is available, and returns how many more there are
// than before.
VELX_API int32_t PDFreeMemory(int32_t bytes);

// Bytes for decoded images; 0: they are not kept.
VELX_API void PDInitImageCache(int32_t bytes);

// --- Preferences of the user ------------------------------------------------------
//
// How pages are drawn: see PDDrawPreferences in content/content_api.h.

VELX_API void PDPrefSetGreekLevel(int16_t level);
VELX_API int16_t PDPrefGetGreekLevel();
VELX_API void PDPrefSetAntialiasLevel(int16_t level);
VELX_API int16_t PDPrefGetAntialiasLevel();
VELX_API void PDPrefSetLargeImages(RTBool on);
VELX_API RTBool PDPrefGetLargeImages();
VELX_API void PDPrefSetCalColor(RTBool on);
VELX_API RTBool PDPrefGetCalColor(); // whether the library can do it: always true
struct PDColorCal;                   // how the screen shows colors: content/draw/calibration.h
VELX_API RTBool PDPrefSetColorCal(const PDColorCal* screen);
VELX_API RTBool PDPrefGetColorCal(PDColorCal* screen);
VELX_API void PDPrefSetSubstFonts(uint8_t on);
VELX_API uint8_t PDPrefGetSubstFonts();
VELX_API void PDPrefSetTextSelectWordOrder(int16_t order);
VELX_API int16_t PDPrefGetTextSelectWordOrder();
