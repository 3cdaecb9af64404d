// Draws the text of a page at 72 dpi: 5,000 glyphs in four fonts.
#include "fonts/font_services.h"
#include "fonts/glyphs/text_server.h"
#include "objects/document.h"
#include "objects/storage/store.h"
#include "support/atom.h"
#include "support/files/file.h"

#include <benchmark/benchmark.h>
#include <string_view>

namespace {

constexpr const char* kFonts[] = {"Times-Roman", "Times-Italic", "Helvetica-Bold", "Courier"};
constexpr std::string_view kText =
    "The quick brown fox jumps over the lazy dog, and 1234567890 other animals (among them zebras) watch it; "
    "nobody KNOWS WHY. Perhaps it is fun, perhaps vexing: ask Jim, who was quizzed by Dr. Black. ";
// The baselines go from 40 to 40 + 49 * 11 = 579, so all lines fit on a page 792 pixels high.
constexpr int kLines = 50, kColumns = 100, kSize = 9, kLeading = 11;

// A document with the four fonts, and the buffers for drawing it. The destructor takes things down
// in reverse order: the font list first, then the font services, and the object library last.
class Page {
public:
    Page() {
        LumInit(
            [](const RTFileSys**, RTPathName* path) { *path = RTFileSysGetTempPathName(nullptr, nullptr); },
            nullptr, 1'000'000);
        doc_ = LumNewDoc(false);
        fonts_ = PDDocNewFontList(nullptr, doc_);
        // The widths are not used here. Asking for them now puts their first request into the
        // setup, which PageDrawnFirst does not time.
        for (const char* name : kFonts)
            PDFontGetWidthObj(
                PDDocFontsGet(fonts_, PDFontCreateFromLumObj(fonts_, {}, RTAtomFromString(name))));
    }
    ~Page() {
        PDDocDisposeFontList(fonts_);
        FSShutdown();
        LumFinalize();
    }

    // Draws each line in four pieces of about five words, each in the next font.
    void Draw() {
        for (int line = 0; line < kLines; line++) {
            Fixed x = IntToFixed(20);
            for (int piece = 0; piece < 4; piece++) {
                PDFont* font = PDDocFontsGet(fonts_, (line + piece) % 4);
                const int length = kColumns / 4;
                const auto* codes = reinterpret_cast<const uint8_t*>(kText.data()) +
                                    (line * 7 + piece * length) % (int(kText.size()) - length);
                const PDTextDistance* widths = PDFontGetWidthObj(font)->byCode;
                Fixed width = 0;
                // Stores each advance in ems and adds it to the width of the piece.
                for (int i = 0; i < length; i++) width += (advances_[i] = {widths[codes[i]].InEms(), 0}).h;
                mask_.Begin({8, 4}, {0, 0, 612, 792});
                mask_.Add({font,
                           codes,
                           length,
                           {kSize * kFixedOne, 0, 0, -kSize * kFixedOne, x, IntToFixed(40 + line * kLeading)},
                           advances_});
                // In this box `top` is the larger number, so top - bottom is the count of rows.
                const Rect16& box = mask_.Box();
                // Rounds up to a multiple of 4 bytes: a box 30 pixels wide gets rows of 32.
                const int rowBytes = (box.right - box.left + 3) & ~3;
                // Clears the buffer for every piece, but keeps its memory when the next piece
                // needs less.
                rows_.assign(size_t(rowBytes * (box.top - box.bottom)), 0);
                mask_.Paint(rows_.data(), box, rowBytes);
                benchmark::DoNotOptimize(rows_.data());
                // Turns ems into pixels. In Courier, 25 glyphs of 0.6 em are 15 em, which moves
                // the next piece 135 pixels to the right.
                x += kSize * width;
            }
        }
    }

private:
    LumDoc* doc_;
    PDDocFonts* fonts_;
    FSTextMask mask_;
    FixedPoint advances_[kColumns];
    std::vector<uint8_t> rows_;
};

void PageRedrawn(benchmark::State& state) {
    Page page;
    // Drawn once without timing, so that the loop measures only repeated drawing.
    page.Draw();
    for (auto _ : state) page.Draw();
}
BENCHMARK(PageRedrawn)->Unit(benchmark::kMillisecond);

// Measures how long it takes to draw a document for the first time.
void PageDrawnFirst(benchmark::State& state) {
    for (auto _ : state) {
        state.PauseTiming();
        auto page = std::make_unique<Page>();
        state.ResumeTiming();
        page->Draw();
        state.PauseTiming();
        // Destroyed while the timing is paused. At the end of the scope, the shutdown would be
        // measured as well.
        page.reset();
        state.ResumeTiming();
    }
}
BENCHMARK(PageDrawnFirst)->Unit(benchmark::kMillisecond);

} // namespace
