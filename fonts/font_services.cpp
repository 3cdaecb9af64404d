/*
 * Starts, restarts and stops the caches of the font engine. Their sizes are kept here, outside the
 * caches, so raised limits outlast a shutdown and apply at the next start. `running` tells whether
 * the font record cache is up, and so whether a call has to start it, shut it down or leave it
 * alone.
 */
#include "fonts/font_services.h"

#include "fontengine/caches.h"
#include "fontengine/instance.h"
#include "fonts/encodings.h"
#include "fonts/stand_in.h"
#include "platform/control/notices.h"

#include <algorithm>
#include <cstdio>
#include <utility>

// The sizes of the caches, and of the largest glyph that is cached, in bytes.
static int32_t glyphCache = 16 << 20, charStringCache = 256 << 10, largestGlyph = 64 << 10;
static bool running = false;

// Reports an internal error of the font engine. The user is informed only once.
static void FSInternalError(int code) {
    static bool told = false;
    if (std::exchange(told, true)) return;
    char text[64];
    std::snprintf(text, sizeof text, "Internal error of the font services: %X", unsigned(code));
    platform::ShowError(text);
}

void RegisterFontServers() { FSInitialize(); }

void FSInitialize() {
    if (running) return;
    FEInstTableInit();
    FECacheSetLimits(glyphCache, charStringCache, largestGlyph);
    // After a failed start `running` stays false, so the next call tries all of this again.
    running = FEFontRecCacheInit() == kFEDone;
    FESetInternalErrorProc(FSInternalError);
}

void FSRaiseCacheLimits(int32_t glyphs, int32_t charStrings, int32_t largest) {
    if (glyphs <= glyphCache && charStrings <= charStringCache && largest <= largestGlyph) return;
    glyphCache = std::max(glyphs, glyphCache);
    charStringCache = std::max(charStrings, charStringCache);
    largestGlyph = std::max(largest, largestGlyph);
    // While nothing runs, storing the sizes is enough, as FSInitialize passes them on. Otherwise
    // `running` must become false first, or FSInitialize would return at once.
    if (!std::exchange(running, false)) return;
    FEFontRecCacheShutdown();
    FSInitialize();
}

void FSShutdown() {
    if (running) FEFontRecCacheShutdown();
    running = false;
    FEInstTableShutdown();
    FSForgetInstalledFonts();
}
