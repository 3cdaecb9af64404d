#include "fonts/font_services.h"

#include "fontengine/caches.h"
#include "fonts/encodings.h"
#include "fonts/stand_in.h"

// Bytes. A page of text in four fonts has about half a megabyte of glyphs.
constexpr int32_t kGlyphCache = 8 << 20, kCharStringCache = 256 << 10, kLargestGlyph = 64 << 10;

static bool running = false;

void RegisterFontServers() { FSInitialize(); }

void FSInitialize() {
    if (running) return;
    FECacheSetLimits(kGlyphCache, kCharStringCache, kLargestGlyph);
    running = FEFontRecCacheInit() == kFEDone;
}

void FSShutdown() {
    if (running) FEFontRecCacheShutdown();
    running = false;
    FSForgetInstalledFonts();
}
