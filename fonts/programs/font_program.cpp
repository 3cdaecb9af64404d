#include "fonts/programs/font_program.h"

#include "fontengine/caches.h"
#include "fonts/programs/font_servers.h"
#include "support/error.h"

#include <vector>

static std::vector<const FSFontServer*>& Servers() {
    static std::vector<const FSFontServer*> servers = {FSType1Server(), FSCompactServer(),
                                                       FSTrueTypeServer()};
    return servers;
}

void FSRegisterFontServer(const FSFontServer* server) { Servers().push_back(server); }

FSProgramPtr FSOpenFontProgram(const FEBytes& file, int face) {
    FEBytes program = file; // some streams begin with an additional line end
    while (!program.bytes.empty() && (program.bytes[0] == '\r' || program.bytes[0] == '\n'))
        program.bytes = program.bytes.subspan(1);
    const auto& servers = Servers();
    for (auto server = servers.rbegin(); server != servers.rend(); server++) {
        if (FSProgramPtr opened = (*server)->Open(program, face)) {
            opened->file_ = file;
            return opened;
        }
    }
    return nullptr;
}

FSProgramPtr FSOpenFontProgram(std::span<const uint8_t> program) {
    auto copy = std::make_shared<std::vector<uint8_t, RTAllocator<uint8_t>>>(program.begin(), program.end());
    return FSOpenFontProgram({{copy->data(), copy->size()}, copy});
}

FSFontProgram::FSFontProgram(std::unique_ptr<FERec> rec, FEEngine* engine)
    : rec_(std::move(rec)), engine_(engine) {
    rec_->client = reinterpret_cast<RTWord>(this);
}

FEGlyph FSFontProgram::Prepare(FEMatrixEntry& at, int glyph, const FixedMatrix& matrix) const {
    const FEGlyph wanted = Glyph(glyph);
    FEBuildCharPrepare(at, *engine_, rec_.get(), wanted.dict, matrix);
    return wanted;
}

// Outlines are built at a size of Units() pixels per em. The engine cannot enlarge the glyphs of a font with
// very few units per em, such as 64, to 1000 pixels.
int FSFontProgram::Units() const {
    constexpr Fixed kFewUnits = 70 * kFixedOne;
    return !rec_->dicts.empty() && FEMatrixUnitScale(rec_->dicts[0].fontMatrix) < kFewUnits ? 250 : 1000;
}

// Calls `build` for a glyph at a size at which one unit of the outline is one pixel.
template <class Build> bool FSFontProgram::AtUnits(int glyph, Build build) const {
    const FixedMatrix matrix = {Units() * kFixedOne, 0, 0, Units() * kFixedOne, 0, 0};
    constexpr int kKey = 1; // a number that text masks do not use in their keys
    const FEMatrixKey key = {matrix.a, 0, 0, matrix.d, CacheKey(), kKey, 0};
    FEMatrixEntry* at = FEMatrixCacheLookup(int(rec_->dicts.size()), key, *engine_);
    if (!at) return false;
    const AtExit release([&] { at->useCount--; });
    return build(*at, Prepare(*at, glyph, matrix)) == kFEDone;
}

Fixed FSFontProgram::Advance(int glyph) const {
    FEGlyphMetrics metrics;
    const bool known = AtUnits(glyph, [&](FEMatrixEntry& at, const FEGlyph& wanted) {
        return FEBuildCharPathT1(at, *engine_, wanted, &metrics);
    });
    return known ? metrics.deviceWidth.h / Units() : 0;
}

bool FSFontProgram::Outline(int glyph, FEPathProcs& path) const {
    FEGlyphMetrics metrics;
    return AtUnits(glyph, [&](FEMatrixEntry& at, const FEGlyph& wanted) {
        return FEBuildCharPathTT(at, *engine_, wanted, &metrics, path, NeedsHints(glyph));
    });
}

bool FSFontProgram::CanDraw(int glyph) const {
    FENoPath path;
    return Outline(glyph, path);
}
