/*
 * Finds a server that can open a font program, and measures glyphs by having the engine build
 * their outlines.
 */
#include "fonts/font_program.h"

#include "fontengine/caches.h"
#include "fonts/font_servers.h"
#include "support/error.h"

#include <vector>

static std::vector<const FSFontServer*>& Servers() {
    static std::vector<const FSFontServer*> servers = {FSType1Server(), FSCompactServer(),
                                                       FSTrueTypeServer()};
    return servers;
}

void FSRegisterFontServer(const FSFontServer* server) { Servers().push_back(server); }

FSProgramPtr FSOpenFontProgram(const FEBytes& program, int face) {
    const auto& servers = Servers();
    // The server registered last is asked first, so a registered server comes before the three
    // built-in ones.
    for (auto server = servers.rbegin(); server != servers.rend(); server++)
        if (FSProgramPtr opened = (*server)->Open(program, face)) return opened;
    return nullptr;
}

FSProgramPtr FSOpenFontProgram(std::span<const uint8_t> program) {
    // The copy travels with the pointer to it, so the caller's span need not outlive the call.
    auto copy = std::make_shared<std::vector<uint8_t, RTAllocator<uint8_t>>>(program.begin(), program.end());
    return FSOpenFontProgram({{copy->data(), copy->size()}, copy});
}

Fixed FSFontProgram::Advance(int glyph) const {
    constexpr int kUnits = 1000;
    // The glyph is built at 1000 units per em, so that the width keeps more digits: 722.0 divided
    // by 1000 gives 0.722 em.
    constexpr FixedMatrix kMatrix = {kUnits * kFixedOne, 0, 0, kUnits * kFixedOne, 0, 0};
    FEMatrixEntry* at = FEMatrixCacheLookup(int(rec_->dicts.size()),
                                            {kMatrix.a, 0, 0, kMatrix.d, rec_->serial, 0, 0}, *engine_);
    if (!at) return 0;
    // Also runs if the build fails, so the entry does not stay in use.
    const AtExit release([&] { at->useCount--; });
    const FEGlyph wanted = Glyph(glyph);
    FEGlyphMetrics metrics;
    FEBuildCharPrepare(*at, *engine_, rec_.get(), wanted.dict, kMatrix);
    if (FEBuildCharPathT1(*at, *engine_, wanted, &metrics) != kFEDone) return 0;
    return metrics.deviceWidth.h / kUnits;
}
