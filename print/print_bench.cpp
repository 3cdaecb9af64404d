/*
 * Times whole print jobs of one-page documents, and separately the conversion of three-byte pixels
 * to four ink bytes. The page benchmarks build a document in memory and print it through
 * Press::Run, whose client throws the PostScript away, so no device or file is timed. The plate
 * benchmarks call the converter directly, once for building its grid and once for using it.
 */
#include "docmodel/drawing/page_contents.h"
#include "print/color/plate_conversion.h"
#include "print/test_printer.h"

#include <benchmark/benchmark.h>

#include <random>

namespace {

struct Press : PrinterTest {
    void TestBody() override {}
    void Run(benchmark::State& state, const TestPage& page, const PDPrintParams& params) {
        const PDDocPtr doc(Open(TextOf(page)));
        TestClient client(doc.get(), params);
        // Claims to have accepted every byte, because a smaller result would end the job with
        // kErrorStreamWrite.
        client.write = [](const void*, int32_t length, PDPrintClient*) { return length; };
        for (auto _ : state) {
            // Marks the contents as changed before each job, so that an iteration does not profit
            // from what an earlier one kept of the page.
            PDPageNotifyContentsDidChange(PDPagePtr(PDDocAcquirePage(doc.get(), 0)).get());
            client.Print();
        }
    }
};

void TextPage(benchmark::State& state) {
    TestPage page = {"BT /F 10 Tf 12 TL ",
                     "/Font << /F << /Type /Font /Subtype /Type1 /BaseFont /Times-Roman >> >>"};
    for (int line = 0; line < 60; line++) {
        page.content += "T* [";
        for (int word = 0; word < 12; word++) page.content += "(w)10(ord)-250";
        page.content += "] TJ\n";
    }
    Press().Run(state, page, {});
}
BENCHMARK(TextPage);

// Returns samples like those of a photograph: smooth, with a little noise.
std::string Photograph(size_t bytes) {
    std::string samples(bytes, '\0');
    std::mt19937 random;
    // Sample 31 is 1 + 50 plus noise of 0 to 3. The largest possible sum is 99 + 100 + 3 = 202,
    // which fits in a byte. The generator has its default seed, so each run gets the same samples.
    for (size_t i = 0; i < bytes; i++) samples[i] = char(i / 30 % 100 + i % 3 * 50 + random() % 4);
    return samples;
}

void Image(benchmark::State& state, PDPrintParams params) {
    const std::string samples = Photograph(3'000'000);
    const std::string image = TestStream(
        "/Subtype /Image /Width 1000 /Height 1000 /BitsPerComponent 8 /ColorSpace /DeviceRGB", samples);
    Press().Run(state, {"/I Do", "/XObject << /I 5 0 R >>", {image}}, params);
    state.SetBytesProcessed(state.iterations() * int64_t(samples.size()));
}
BENCHMARK_CAPTURE(Image, Hex, {.languageLevel = 1});
BENCHMARK_CAPTURE(Image, LZW, {});
BENCHMARK_CAPTURE(Image, ASCII85, {.binaryData = false, .noCompression = true});

PSColorConvParams ImpureInks() {
    PSColorConvParams params = {};
    // Bits 8, 4 and 2 of the corner stand for colors 0, 1 and 2, since the shift binds tighter
    // than the `&`. Corner 10 sets colors 0 and 2 to 0, and color 1 to kFixedOne - 10000. Odd
    // corners stay zero.
    for (int corner = 0; corner < 16; corner += 2)
        for (int color = 0; color < 3; color++)
            params.corners[corner][color] = corner & 8 >> color ? 0 : kFixedOne - corner * 1000;
    return params;
}

void PlateGrid(benchmark::State& state) {
    const PSColorConvParams params = ImpureInks();
    for (auto _ : state) PSColorConvFree(PSColorConvNew(&params, kHeavyBlack, 17));
}
BENCHMARK(PlateGrid);

void PlatePixels(benchmark::State& state) {
    constexpr int32_t kPixels = 100'000;
    const PSColorConvParams params = ImpureInks();
    // Built outside the loop, so that only the conversion of pixels is timed here.
    PSColorConvGrid* grid = PSColorConvNew(&params, kHeavyBlack, 17);
    const std::string pixels = Photograph(3 * kPixels);
    std::vector<uint8_t> inks(4 * kPixels);
    for (auto _ : state)
        PSColorConvPixels(grid, reinterpret_cast<const uint8_t*>(pixels.data()), inks.data(), kPixels, true,
                          15);
    state.SetItemsProcessed(state.iterations() * kPixels);
    PSColorConvFree(grid);
}
BENCHMARK(PlatePixels);

} // namespace
