// Measures how long it takes to draw a page with 5,000 glyphs in four fonts again.
#include "content/draw/draw.h"
#include "content/machine.h"
#include "content/resources/doc_fonts.h"
#include "content/text/text.h"
#include "fonts/font_services.h"
#include "fonts/glyphs/text_server.h"
#include "graphics/test_port.h"
#include "objects/containers.h"
#include "objects/document.h"
#include "objects/storage/store.h"
#include "objects/syntax/parse_object.h"
#include "support/files/file.h"

#include <benchmark/benchmark.h>

#include <string>

namespace {

// The 60 lines of 84 glyphs make 5,040 glyphs. `Lines` takes each line from a string of 85
// characters, so kGlyphsInLine must not exceed that length.
constexpr int kWidth = 612, kHeight = 792;
constexpr int kLines = 60, kGlyphsInLine = 84;

// The constructor starts the libraries and builds a document with one page, and the destructor
// takes everything down in the opposite order. The machine goes first, because it was created with
// the document and the fonts and draws to the port. `port_` outlives the body of the destructor,
// as members are destroyed after it.
class Page {
public:
    explicit Page(const std::string& contents) {
        LumInit(
            [](const RTFileSys**, RTPathName* path) { *path = RTFileSysGetTempPathName(nullptr, nullptr); },
            nullptr, 200000);
        PDDrawInitialize();
        PDDrawStartPainting();
        PDTextStart();
        FSInitialize();
        PDGetDrawPreferences()->antialiasLevel = 25;
        doc_ = LumNewDoc(false);
        fonts_ = PDDocFontUsageNew(nullptr, doc_);
        server_ = FSTextServerCreateBitmap();
        const LumObj page =
            Parse("<< /Resources << /Font << /F0 << /Type /Font /Subtype /Type1 /BaseFont /Times-Roman >>"
                  "/F1 << /Type /Font /Subtype /Type1 /BaseFont /Helvetica >>"
                  "/F2 << /Type /Font /Subtype /Type1 /BaseFont /Times-Italic >>"
                  "/F3 << /Type /Font /Subtype /Type1 /BaseFont /Courier >> >> >> >>");
        const RTStmPtr source(RTMemStmRdOpen(contents.data(), int32_t(contents.size())));
        LumDictPut(page, atom::Contents, LumNewStream(doc_, true, source.get(), 0, false, {}, {}, -1));
        machine_ = PDContentMachineNew(doc_, 1, fonts_, page, {});
        DRWSetMatrix(port_.port, &kMatrix);
    }
    ~Page() {
        PDContentMachineDestroy(machine_);
        FSTextServerDestroy(server_);
        PDDocFontUsageDestroy(fonts_);
        FSShutdown();
        PDDrawStopPainting();
        PDDrawShutdown();
        LumFinalize();
    }
    // The machine, the fonts and the text server stay alive between calls, so a repeated call
    // measures drawing and not setup. The machine must be attached to the port after each reset
    // and before the run.
    void Draw() {
        PDContentMachineReset(machine_);
        PDContentMachineAttach(machine_, {.port = port_.port, .textServer = server_, .matrix = &kToDevice});
        PDContentMachineRun(machine_, nullptr);
    }

private:
    LumObj Parse(const std::string& text) {
        const RTStmPtr stm(RTMemStmRdOpen(text.data(), int32_t(text.size())));
        return LumParseObject(doc_, stm.get());
    }

    // Flips the vertical axis, because user space counts upward and the port counts downward. The
    // user space height 760 becomes 792 - 760 = 32 in the port.
    static constexpr FixedMatrix kMatrix = {kFixedOne, 0, 0, -kFixedOne, 0, IntToFixed(kHeight)};
    static constexpr DoubleMatrix kToDevice = DoubleMatrix::From(kMatrix);
    TestPort port_{kWidth, kHeight};
    LumDoc* doc_;
    PDDocFonts* fonts_;
    FSTextServer* server_;
    PDContentMachine* machine_;
};

// Returns the content of a page of text. Each TJ array has `glyphsInPiece` glyphs.
std::string Lines(int glyphsInPiece) {
    const std::string words =
        "The quick brown fox jumps over the lazy dog, and nobody knows why it always does so. ";
    // T* comes before the text of each line, so the first baseline is at 760 - 12 = 748 and the
    // last one at 760 - 60 * 12 = 40. All lines stay on the page.
    std::string text = "BT 12 TL 1 0 0 1 60 760 Tm ";
    for (int line = 0; line < kLines; line++) {
        text += "/F" + std::to_string(line % 4) + " 10 Tf T* ";
        // `glyphsInPiece` must be positive, or the loop doesn't end, and must divide 84, or the
        // last piece takes in the character behind the line. With 6, a line has 14 arrays of two
        // strings with 3 glyphs each. With 1, the first string of each array is empty.
        for (int i = 0; i < kGlyphsInLine; i += glyphsInPiece) {
            const std::string piece = words.substr(size_t(i), size_t(glyphsInPiece));
            text +=
                "[(" + piece.substr(0, piece.size() / 2) + ")-20(" + piece.substr(piece.size() / 2) + ")]TJ ";
        }
    }
    return text + "ET";
}

void TextPage(benchmark::State& state) {
    Page page(Lines(int(state.range(0))));
    // Draws once before the timed loop, so that work done only for the first drawing is not
    // measured.
    page.Draw();
    for (auto _ : state) page.Draw();
}
// The arguments give 60, 840 and 5,040 TJ arrays for the same glyphs, which shows the cost of
// splitting text into small pieces.
BENCHMARK(TextPage)->Arg(kGlyphsInLine)->Arg(6)->Arg(1)->Unit(benchmark::kMillisecond);

} // namespace
