// Compares the speed of hinted TrueType glyphs in our engine and in FreeType.
#include "fontengine/truetype/char_map.h"
#include "fontengine/truetype/scaler.h"
#include "fontengine/truetype/size.h"
#include "fontengine/truetype/test_font.h"

#include <benchmark/benchmark.h>
#include <fstream>
#include <ft2build.h>
#include <iterator>
#include FT_FREETYPE_H

namespace {

// The first argument of each benchmark except Instructions is an index into this list.
const char* const kFonts[] = {"/usr/share/fonts/truetype/dejavu/DejaVuSans.ttf",
                              "/usr/share/fonts/truetype/open-sans/OpenSans-Regular.ttf"};
// Both engines draw these 52 letters in this order. The loops stop at 52 to leave out the
// terminating zero.
const char kLetters[] = "abcdefghijklmnopqrstuvwxyzABCDEFGHIJKLMNOPQRSTUVWXYZ";

// Holds one font and what is needed to draw its letters at one size. Members are initialized in
// the order of their declaration, so `engine` and `matrix` are ready when the constructor calls
// Prepare, which also needs `rec`.
struct Ours {
    explicit Ours(int64_t font, int64_t size)
        : matrix{IntToFixed(int(size)), 0, 0, -IntToFixed(int(size)), 0, 0} {
        std::ifstream file(kFonts[font], std::ios::binary);
        rec = TestFont::Open({std::istreambuf_iterator<char>(file), {}});
        FECharMap map;
        map.Select(TTSTables(*rec), 3, 1);
        for (size_t i = 0; i < 52; i++) letters[i] = map.Glyph(uint16_t(kLetters[i]));
        Prepare();
    }
    // Replaces the transform by a new one of the same size. NewSize calls this to repeat the work
    // that a new size causes.
    void Prepare() { engine.NewTransform(*rec, 0, matrix, {0x16A09, 0x16A09, 1}, nullptr, &at); }
    void Draw(size_t i) {
        FEBuildRequest request = {&metrics};
        engine.BuildBitmap(*at, {*rec, 0, letters[i % 52]}, request, &bitmap);
    }

    FEEngine& engine = *FENewEngineTT();
    const FixedMatrix matrix;
    std::unique_ptr<FETTRec> rec;
    std::unique_ptr<FETransform> at;
    int letters[52];
    FEGlyphMetrics metrics;
    FEGlyphBitmap bitmap;
};

struct FreeType {
    explicit FreeType(int64_t font, int64_t size) {
        FT_Init_FreeType(&library);
        FT_New_Face(library, kFonts[font], 0, &face);
        FT_Set_Pixel_Sizes(face, 0, FT_UInt(size));
        for (size_t i = 0; i < 52; i++) letters[i] = FT_Get_Char_Index(face, FT_ULong(kLetters[i]));
    }
    // This also frees the face, which belongs to the library.
    ~FreeType() { FT_Done_FreeType(library); }
    void Draw(size_t i) { FT_Load_Glyph(face, letters[i % 52], FT_LOAD_RENDER | FT_LOAD_TARGET_MONO); }

    FT_Library library;
    FT_Face face;
    FT_UInt letters[52];
};

template <class Engine> void HintedBitmap(benchmark::State& state) {
    // The font is opened and the letters are looked up before the timed loop starts.
    Engine engine(state.range(0), state.range(1));
    size_t i = 0;
    for (auto _ : state) engine.Draw(i++);
}
BENCHMARK(HintedBitmap<Ours>)->ArgsProduct({{0, 1}, {12, 24}});
BENCHMARK(HintedBitmap<FreeType>)->ArgsProduct({{0, 1}, {12, 24}});

// Measures how long the first glyph at a new size takes. This includes the font's programs, which are run for
// each new size.
void NewSize(benchmark::State& state) {
    Ours ours(state.range(0), 12);
    for (auto _ : state) {
        ours.Prepare();
        ours.Draw(0);
    }
}
BENCHMARK(NewSize)->Arg(0)->Arg(1);

void NewSizeFreeType(benchmark::State& state) {
    FreeType theirs(state.range(0), 12);
    FT_UInt size = 12;
    for (auto _ : state) {
        // The size alternates between 13 and 12. The constructor has set 12, so each iteration
        // asks for a size other than the current one.
        FT_Set_Pixel_Sizes(theirs.face, 0, size ^= 1);
        theirs.Draw(0);
    }
}
BENCHMARK(NewSizeFreeType)->Arg(0)->Arg(1);

// Measures the interpreter with a function of four simple instructions.
void Instructions(benchmark::State& state) {
    constexpr int kCalls = 10000;
    TTSFont::Profile profile = {};
    profile.functions = 1;
    profile.stack = 16;
    FETTGlobalState global(profile, TTSScaling(12 * kFixedOne, 2048), 12 * kFixedOne);
    FETTParams params;
    const std::vector<uint8_t> definition = {0xB0, 0, 0x2C, 0xB0, 1, 0x20, 0x60, 0x21, 0x2D};
    // The number of calls takes two bytes, the high one first: 10000 becomes 0x27 and 0x10.
    const std::vector<uint8_t> loop = {0xB8, kCalls >> 8, kCalls & 0xFF, 0xB0, 0, 0x2A};
    FETTWork work;
    // Defines the function once, outside the timed loop. The loop passes the same `global`, where
    // the function is found.
    FETTExecute(kFontProgram, definition, {}, &params, &global, TTSTransform(), &work);
    for (auto _ : state) {
        // Each run gets the full number of steps, whatever the run before has left over.
        work.steps = FETTWork::kStepLimit;
        FETTExecute(kPreProgram, loop, {}, &params, &global, TTSTransform(), &work);
    }
    // Counts the four instructions of each call, 40000 per iteration, and not the work of calling.
    state.SetItemsProcessed(int64_t(state.iterations()) * kCalls * 4);
}
BENCHMARK(Instructions);

} // namespace
