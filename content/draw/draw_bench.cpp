// Measures how long it takes to draw a fax, paths with 50,000 segments, and small images.
#include "content/draw/draw.h"
#include "content/machine.h"
#include "content/resources/doc_fonts.h"
#include "filters/filters.h"
#include "graphics/test_port.h"
#include "objects/containers.h"
#include "objects/document.h"
#include "objects/storage/store.h"
#include "objects/syntax/parse_object.h"
#include "support/files/file.h"

#include <benchmark/benchmark.h>

#include <cmath>
#include <random>
#include <string>

namespace {

constexpr int kWidth = 827, kHeight = 1169; // A4 at 100 dpi

// Holds the document, the page and the machine of one benchmark. The XObjects and then the
// contents are set first, because SetContents creates the machine that Draw needs.
class Page {
public:
    Page() {
        LumInit(
            [](const RTFileSys**, RTPathName* path) { *path = RTFileSysGetTempPathName(nullptr, nullptr); },
            nullptr, 200000);
        PDDrawInitialize();
        PDDrawStartPainting();
        doc_ = LumNewDoc(false);
        fonts_ = PDDocFontUsageNew(nullptr, doc_);
        page_ = Parse("<< /Resources << /XObject << >> >> >>");
        DRWSetMatrix(port_.port, &kMatrix);
    }
    // The machine goes before the fonts that it was given. Resetting the preferences keeps the
    // smoothing of one benchmark out of the next, and PDDrawStopPainting frees the image cache, so
    // that an uncached run does not find the cache of an earlier one.
    ~Page() {
        PDContentMachineDestroy(machine_);
        PDDocFontUsageDestroy(fonts_);
        PDDrawStopPainting();
        *PDGetDrawPreferences() = {};
        PDDrawShutdown();
        LumFinalize();
    }

    void SetContents(const std::string& text) {
        LumDictPut(page_, atom::Contents, Stream(text, ""));
        machine_ = PDContentMachineNew(doc_, 1, fonts_, page_, {});
    }
    // Adds to the dictionary that the constructor put, still empty, into the page's resources.
    void AddXObject(const std::string& name, const std::string& data, const std::string& entries) {
        const LumObj xobjects = LumDictGet(LumDictGet(page_, atom::Resources), atom::XObject);
        LumDictPut(xobjects, RTAtomFromString(name.c_str()), Stream(data, entries));
    }
    // The reset lets the same machine draw the page again from its start. No yield procedure is
    // attached, so a single run draws all of it.
    void Draw() {
        PDContentMachineReset(machine_);
        PDContentMachineAttach(machine_, {.port = port_.port, .matrix = &kToDevice});
        PDContentMachineRun(machine_, nullptr);
    }

private:
    LumObj Parse(const std::string& text) {
        const RTStmPtr stm(RTMemStmRdOpen(text.data(), int32_t(text.size())));
        return LumParseObject(doc_, stm.get());
    }
    LumObj Stream(const std::string& data, const std::string& entries) {
        const RTStmPtr source(RTMemStmRdOpen(data.data(), int32_t(data.size())));
        return LumNewStream(doc_, true, source.get(), 0, false, Parse("<< " + entries + " >>"), {}, -1);
    }

    // Turns the page upside down, because device rows count from the top: y = 0 lands on 1169 and
    // y = 1169 on 0.
    static constexpr FixedMatrix kMatrix = {kFixedOne, 0, 0, -kFixedOne, 0, IntToFixed(kHeight)};
    static constexpr DoubleMatrix kToDevice = DoubleMatrix::From(kMatrix);
    TestPort port_{kWidth, kHeight};
    LumDoc* doc_;
    PDDocFonts* fonts_;
    LumObj page_;
    PDContentMachine* machine_ = nullptr;
};

// Returns a fax page with lines of small marks.
std::string FaxData(int width, int height) {
    std::string coded;
    const auto append = [](void* data, int32_t size, RTWord text) {
        reinterpret_cast<std::string*>(text)->append(static_cast<char*>(data), size_t(size));
        return size;
    };
    const RTStmPtr coder(CCITTFaxEncodeStmOpen(RTProcStmWrOpen(append, reinterpret_cast<RTWord>(&coded)),
                                               {.k = -1, .columns = width}));
    for (int y = 0; y < height; y++)
        for (int x = 0; x < width; x += 8) {
            // Text fills the first 30 rows of each 52, inside margins of 200 pixels. The first
            // such rows are 208 to 237.
            const bool isText = y % 52 < 30 && x > 200 && x < width - 200 && y > 200 && y < height - 200;
            // The multiplication scatters the bits, so that neighboring cells of 24 pixels get
            // different marks, yet each run gets the same page.
            const uint32_t letter = uint32_t(x / 24 + y / 52 * 101) * 2654435761u;
            // Each strip of 6 rows takes its own 3 bits of the letter, so the 30 rows use five
            // groups, at shifts 0 to 12.
            const uint32_t shape = letter >> (y % 52 / 6 * 3) & 7;
            // Half of the shapes leave the byte white. The others clear a few neighboring bits,
            // which are black: shape 2 gives 0x3C << 2 >> 1 = 0x78, inverted 0x87. Every third row
            // is shifted by one more pixel, which roughens the edges as in a scan.
            RTStmPutc(isText && shape < 4 ? ~(0x3C << (shape + uint32_t(y) % 3 / 2) >> 1) & 0xFF : 0xFF,
                      coder.get());
        }
    return coded;
}

void FaxPage(benchmark::State& state) {
    // Static, so that the four variants encode the page only once.
    static const std::string data = FaxData(2480, 3508);
    Page page;
    page.AddXObject("Fax", data,
                    "/Subtype /Image /Width 2480 /Height 3508 /BitsPerComponent 1 /ColorSpace /DeviceGray "
                    "/Filter /CCITTFaxDecode /DecodeParms << /K -1 /Columns 2480 >>");
    page.SetContents("q 827 0 0 1169 0 0 cm /Fax Do Q");
    // The decoded page takes 310 * 3508 bytes, about 1.09 million, which is less than half of this
    // cache.
    if (state.range(0)) PDDrawInitImageCache(4 << 20);
    PDGetDrawPreferences()->antialiasLevel = int16_t(state.range(1));
    // Draws once before the clock starts, so that the loop does not pay for work that only the
    // first drawing does, such as filling the cache.
    page.Draw();
    for (auto _ : state) page.Draw();
}
BENCHMARK(FaxPage)
    ->ArgNames({"cached", "smooth"})
    ->ArgsProduct({{0, 1}, {0, 1}})
    ->Unit(benchmark::kMillisecond);

// Draws 500 paths of 100 short lines each, as on a map.
void Segments(benchmark::State& state) {
    // The fixed seed gives the same paths at each call.
    std::mt19937 random(7);
    const auto between = [&](double low, double high) {
        return std::uniform_real_distribution<>(low, high)(random);
    };
    std::string contents = "0.5 w\n";
    for (int i = 0; i < 500; i++) {
        double x = between(30, kWidth - 30), y = between(30, kHeight - 30), angle = between(0, 6);
        for (int k = 0; k < 100; k++) {
            char text[64];
            snprintf(text, sizeof text, "%.2f %.2f %c\n", x, y, k ? 'l' : 'm');
            contents += text;
            // 0.0628 is about a hundredth of a full turn, so a path of 100 points bends round in a
            // rough circle and stays near its start instead of running off the page.
            angle += between(-0.6, 0.6) + 0.0628;
            x += 3 * std::cos(angle);
            y += 3 * std::sin(angle);
        }
        contents += state.range(0) ? "S\n" : "f\n";
    }
    Page page;
    page.SetContents(contents);
    page.Draw();
    for (auto _ : state) page.Draw();
}
BENCHMARK(Segments)->ArgName("stroke")->Arg(0)->Arg(1)->Unit(benchmark::kMillisecond);

void SmallImages(benchmark::State& state) {
    Page page;
    std::string contents;
    for (int i = 0; i < 1000; i++) {
        const std::string name = "I" + std::to_string(i);
        // Each image is a stream of its own and so has its own place in the cache. With
        // kEntryCost, one takes 768 + 256 bytes, and all 1000 fit into the 4 MB.
        page.AddXObject(name, std::string(16 * 16 * 3, char(i)),
                        "/Subtype /Image /Width 16 /Height 16 /BitsPerComponent 8 /ColorSpace /DeviceRGB");
        // Sets 40 images in a row, 20 pixels apart: image 41 goes to 20 20.
        contents += "q 20 0 0 20 " + std::to_string(i % 40 * 20) + " " + std::to_string(i / 40 * 20) +
                    " cm /" + name + " Do Q\n";
    }
    page.SetContents(contents);
    if (state.range(0)) PDDrawInitImageCache(4 << 20);
    page.Draw();
    for (auto _ : state) page.Draw();
}
BENCHMARK(SmallImages)->ArgName("cached")->Arg(0)->Arg(1)->Unit(benchmark::kMillisecond);

} // namespace
