// Compares the speed of our font engine with that of FreeType.
#include "fontengine/caches.h"
#include "fonts/programs/font_program.h"

#include <benchmark/benchmark.h>
#include <fstream>
#include <ft2build.h>
#include <iterator>
#include FT_FREETYPE_H

namespace {

// Both engines open this one file, so the two benchmarks of a pair work on the same outlines.
const char kFont[] = "/usr/share/fonts/type1/urw-base35/NimbusRoman-Regular.t1";
const char kLetters[] = "abcdefghijklmnopqrstuvwxyzABCDEFGHIJKLMNOPQRSTUVWXYZ";
constexpr int kSize = 12;

// The constructor sets the cache limits and starts the font cache before it opens the font. The
// matrix entry comes last, because its key needs the font's serial.
struct Ours {
    Ours() {
        FECacheSetLimits(1 << 20, 1 << 18, 4096);
        FEFontRecCacheInit();
        std::ifstream file(kFont, std::ios::binary);
        const std::string bytes{std::istreambuf_iterator<char>(file), {}};
        font = FSOpenFontProgram({reinterpret_cast<const uint8_t*>(bytes.data()), bytes.size()});
        // An em becomes 12 pixels. The vertical scale is negative because outlines count upward
        // and pixel rows downward.
        const FixedMatrix matrix = {kSize * kFixedOne, 0, 0, -kSize * kFixedOne, 0, 0};
        const FEMatrixKey key = {matrix.a, 0, 0, matrix.d, font->Rec().serial, 0, 0};
        at = FEMatrixCacheLookup(1, key, font->Engine());
        FEBuildCharPrepare(*at, font->Engine(), &font->Rec(), 0, matrix);
    }
    ~Ours() {
        // Ends the use of the entry that began with the lookup in the constructor.
        at->useCount--;
        FEFontRecCacheShutdown();
    }
    // The letters repeat, so a benchmark can simply count up: 0 and 52 both give the letter a.
    FEGlyph Letter(size_t i) const { return font->Glyph(font->Rec().encoding[uint8_t(kLetters[i % 52])]); }

    FSProgramPtr font;
    FEMatrixEntry* at;
};

struct FreeType {
    FreeType() {
        FT_Init_FreeType(&library);
        FT_New_Face(library, kFont, 0, &face);
        FT_Set_Pixel_Sizes(face, 0, kSize);
        // Looked up in advance, so that the timed loops contain only FT_Load_Glyph.
        for (size_t i = 0; i < 52; i++) letters[i] = FT_Get_Char_Index(face, FT_ULong(kLetters[i]));
    }
    // This also frees the faces of the library, so `face` needs no call of its own.
    ~FreeType() { FT_Done_FreeType(library); }
    FT_Library library;
    FT_Face face;
    FT_UInt letters[52];
};

void UnhintedOutline(benchmark::State& state) {
    Ours ours;
    FENoPath path;
    size_t i = 0;
    for (auto _ : state) FEBuildCharPathTT(*ours.at, ours.font->Engine(), ours.Letter(i++), nullptr, path);
}
BENCHMARK(UnhintedOutline);

void UnhintedOutlineFreeType(benchmark::State& state) {
    FreeType theirs;
    size_t i = 0;
    for (auto _ : state) FT_Load_Glyph(theirs.face, theirs.letters[i++ % 52], FT_LOAD_NO_HINTING);
}
BENCHMARK(UnhintedOutlineFreeType);

void HintedBitmap(benchmark::State& state) {
    Ours ours;
    FEGlyphBitmap bitmap;
    FEGlyphMetrics metrics;
    size_t i = 0;
    for (auto _ : state)
        FEBuildCharBitmap(*ours.at, ours.font->Engine(), ours.Letter(i++), &bitmap, &metrics);
}
BENCHMARK(HintedBitmap);

// With these two flags, FreeType hints for one bit a pixel and also renders the bitmap, not just
// the outline.
void HintedBitmapFreeType(benchmark::State& state) {
    FreeType theirs;
    size_t i = 0;
    for (auto _ : state)
        FT_Load_Glyph(theirs.face, theirs.letters[i++ % 52], FT_LOAD_RENDER | FT_LOAD_TARGET_MONO);
}
BENCHMARK(HintedBitmapFreeType);

void CachedGlyph(benchmark::State& state) {
    Ours ours;
    FEGlyphBitmap bitmap;
    FEGlyphMetrics metrics;
    // Fills the cache before the timing starts. The entries are numbered by position in kLetters,
    // 0 to 51, and the timed loop searches for the same numbers.
    for (int i = 0; i < 52; i++) {
        FEBuildCharBitmap(*ours.at, ours.font->Engine(), ours.Letter(size_t(i)), &bitmap, &metrics);
        FEGlyphCacheBuild(*ours.at, i, 0, metrics, bitmap);
    }
    int i = 0;
    for (auto _ : state) benchmark::DoNotOptimize(FEGlyphCacheFind(*ours.at, i++ % 52, 0));
}
BENCHMARK(CachedGlyph);

// Repeats the preparation from the constructor of Ours with an equal matrix, so each pass does the
// setup for the same size.
void NewSize(benchmark::State& state) {
    Ours ours;
    const FixedMatrix matrix = {kSize * kFixedOne, 0, 0, -kSize * kFixedOne, 0, 0};
    for (auto _ : state)
        FEBuildCharPrepare(*ours.at, ours.font->Engine(), &ours.font->Rec(), 0, matrix, 1, nullptr, true);
}
BENCHMARK(NewSize);

} // namespace
