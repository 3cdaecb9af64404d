#include "fonts/font_services.h"

#include "fontengine/caches.h"
#include "fonts/encodings.h"
#include "fonts/stand_in.h"
#include "platform/windows/controls/message_box.h"

#include <cstdio>
#include <utility>

// Bytes. A page of text in four fonts has about half a megabyte of glyphs.
constexpr int32_t kGlyphCache = 4 << 20, kCharStringCache = 256 << 10, kLargestGlyph = 64 << 10;

static bool running = false;

// Something is wrong inside the engine. The work goes on, so the user hears of it once.
static void FSInternalError(int code) {
    static bool told = false;
    if (std::exchange(told, true)) return;
    char text[64];
    std::snprintf(text, sizeof text, "Internal error of the font services: %X", unsigned(code));
    WinMessageBox(HWND_DESKTOP, 0, text, nullptr, 0, MB_OK | MB_ERROR);
}

void RegisterFontServers() { FSInitialize(); }

void FSInitialize() {
    if (running) return;
    FECacheSetLimits(kGlyphCache, kCharStringCache, kLargestGlyph);
    running = FEFontRecCacheInit() == kFEDone;
    FESetInternalErrorProc(FSInternalError);
}

void FSShutdown() {
    if (running) FEFontRecCacheShutdown();
    running = false;
    FSForgetInstalledFonts();
}
