// Tests a font program without a document. The font engine builds its glyphs as bitmaps and as outlines, and
// keeps its caches from one input to the next.
#include "fontengine/caches.h"
#include "fonts/programs/font_program.h"
#include "support/startup.h"
#include "tools/fuzz/use.h"

namespace {

struct Engine {
    Engine() {
        RTInitialize();
        FECacheSetLimits(1 << 20, 1 << 18, 4096);
        FEFontRecCacheInit();
    }
};

class NoPath final : public FEPathProcs {
    void MoveTo(FixedPoint) override {}
    void LineTo(FixedPoint) override {}
    void CurveTo(FixedPoint, FixedPoint, FixedPoint, FixedPoint) override {}
    void Close() override {}
};

void Draw(const FSFontProgram& font, int glyph, const FixedMatrix& matrix, int grayMode) {
    const FEMatrixKey key = {matrix.a, matrix.b, matrix.c, matrix.d, font.CacheKey(), grayMode, 0};
    FEMatrixEntry* at = FEMatrixCacheLookup(int(font.Rec().dicts.size()), key, font.Engine());
    if (!at) return;
    const AtExit release([=] { at->useCount--; });
    const FEGlyph prepared = font.Prepare(*at, glyph, matrix);
    FEGlyphBitmap bitmap;
    FEGlyphMetrics metrics;
    FEBuildCharBitmap(*at, font.Engine(), prepared, &bitmap, &metrics);
}

} // namespace

void UseFontProgram(std::string_view bytes) {
    constexpr int kMostGlyphs = 24;
    constexpr FixedMatrix kUpright = {12 * kFixedOne, 0, 0, -12 * kFixedOne, 0, 0},
                          kTurned = {9 * kFixedOne, 7 * kFixedOne, -5 * kFixedOne, 40 * kFixedOne, 0, 0};
    static Engine engine;
    RTIgnoreErrors([&] {
        const FSProgramPtr font =
            FSOpenFontProgram({reinterpret_cast<const uint8_t*>(bytes.data()), bytes.size()});
        if (!font) return;
        TryEach([&] { font->ByName("A"); }, [&] { font->ByUnicode('A'); }, [&] { font->ByCode('A'); },
                [&] { font->ByCID(34); });
        NoPath path;
        for (int glyph = 0; glyph < std::min(font->GlyphCount(), kMostGlyphs); glyph++)
            TryEach([&] { font->GlyphName(glyph); }, [&] { font->Advance(glyph); },
                    [&] { font->VerticalForm(glyph); }, [&] { font->Outline(glyph, path); },
                    [&] { Draw(*font, glyph, kUpright, 1); }, [&] { Draw(*font, glyph, kTurned, 4); });
    });
}
