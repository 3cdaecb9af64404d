// The speed of the codecs with data of realistic size. Flate is compared with zlib alone.
#include "filters/filters.h"

#include <benchmark/benchmark.h>

#include <cmath>
#include <string>
#include <zlib.h>

namespace {

// `text` is the address of a std::string that must outlive the stream. Returning `size` tells the
// stream that all bytes were taken.
int32_t AppendTo(void* data, int32_t size, RTWord text) {
    reinterpret_cast<std::string*>(text)->append(static_cast<char*>(data), size_t(size));
    return size;
}

template <class Open> std::string Encode(const std::string& plain, Open open) {
    std::string coded;
    RTStm* filter = open(RTProcStmWrOpen(AppendTo, RTWord(&coded)));
    RTStmWrite(plain.data(), 1, int32_t(plain.size()), filter);
    // Closing makes the encoder write what it still holds, so it must happen before `coded` is
    // returned.
    RTStmClose(filter);
    return coded;
}

template <class Open> void Decode(benchmark::State& state, const std::string& coded, Open open) {
    int64_t bytes = 0;
    for (auto _ : state) {
        RTStmPtr filter(open(RTMemStmRdOpen(coded.data(), int32_t(coded.size()))));
        // RTStmGetc takes one byte of a new buffer and leaves the others in `count`. A buffer of
        // 4096 bytes thus adds 4095 + 1, and setting `count` to 0 forces the next call to decode
        // again. This way the time goes into the codec and not into reading single bytes.
        while (RTStmGetc(filter.get()) >= 0) { // buffer by buffer
            bytes += filter->count + 1;
            filter->count = 0;
        }
    }
    state.SetBytesProcessed(bytes);
}

// Adds up smooth waves, hard edges and noise. The fixed seed makes the pixels the same in each
// run, so that results can be compared.
std::string Photograph(int width, int height) {
    std::string pixels;
    uint32_t seed = 1;
    for (int y = 0; y < height; y++)
        for (int x = 0; x < width; x++) {
            double shade = std::sin(x * 0.013 + std::sin(y * 0.021) * 3) + std::sin(y * 0.07 + x * 0.003);
            // Integer division gives tiles of 90 x 130 pixels with steps of 0, 18 or 36. At y = 0,
            // the step is 18 from x = 90 and 0 again from x = 270.
            double edge = (x / 90 + y / 130) % 3 * 18;
            for (int c = 0; c < 3; c++) {
                seed = seed * 1664525 + 1013904223;
                // The top byte of the seed gives a grain from -5 to about 5.6. With all other
                // parts the sum stays between about 9 and 248, so std::clamp changes nothing
                // unless these amounts are raised.
                double grain = double(seed >> 24) / 24 - 5;
                pixels += char(std::clamp(110 + shade * (30 + 9 * c) + edge + grain, 0.0, 255.0));
            }
        }
    return pixels;
}

// One bit stands for one pixel, so each step of 8 in `x` makes one byte. Lines of text repeat
// every 52 rows, with 30 rows of letters and a margin of 200 pixels.
std::string Page(int width, int height) {
    std::string bits;
    for (int y = 0; y < height; y++)
        for (int x = 0; x < width; x += 8) {
            bool isText = y % 52 < 30 && x > 200 && x < width - 200 && y > 200 && y < height - 200;
            // The number depends only on the cell of 24 x 52 pixels, so a letter keeps its pattern
            // through all of its rows.
            uint32_t letter = uint32_t(x / 24 + y / 52 * 101) * 2654435761u;
            // Takes three other bits for every 6 rows of the letter. Row 13 is in strip 2 and uses
            // bits 6 to 8.
            uint32_t shape = letter >> (y % 52 / 6 * 3) & 7;
            // Shapes 4 to 7 stay blank. The others clear four neighboring bits, moved by the shape
            // and by one more in every third row. Shape 0 gives ~0x1E, which is stored as 0xE1.
            bits += char(isText && shape < 4 ? ~(0x3C << (shape + y % 3 / 2) >> 1) : 0xFF);
        }
    return bits;
}

const std::string& Picture() {
    static const std::string picture = Photograph(3000, 2000);
    return picture;
}

void JPEG(benchmark::State& state) {
    DCTParams params = {.columns = 3000, .rows = 2000, .colors = 3};
    if (state.range(0)) params.hSamples[0] = params.vSamples[0] = 2;
    // The library can call this function several times to find the number of iterations. The
    // static strings avoid encoding the picture again each time.
    static std::string coded[2];
    auto& data = coded[state.range(0)];
    if (data.empty()) data = Encode(Picture(), [&](RTStm* below) { return DCTEncodeStmOpen(below, params); });
    Decode(state, data, [](RTStm* below) { return DCTDecodeStmOpen(below); });
    state.counters["pixels"] = benchmark::Counter(6e6, benchmark::Counter::kIsIterationInvariantRate);
}
BENCHMARK(JPEG)->ArgName("subsampled")->Arg(0)->Arg(1)->Unit(benchmark::kMillisecond);

void JPEGEncoding(benchmark::State& state) {
    // The first component has 2 x 2 blocks in a unit and the others have one, so these keep a
    // quarter of the samples.
    DCTParams params = {
        .columns = 3000, .rows = 2000, .colors = 3, .hSamples = {2, 1, 1, 1}, .vSamples = {2, 1, 1, 1}};
    for (auto _ : state) Encode(Picture(), [&](RTStm* below) { return DCTEncodeStmOpen(below, params); });
    state.counters["pixels"] = benchmark::Counter(6e6, benchmark::Counter::kIsIterationInvariantRate);
}
BENCHMARK(JPEGEncoding)->Unit(benchmark::kMillisecond);

void FaxPage(benchmark::State& state) { // A4 at 300 dpi
    FaxParams params = {.k = int32_t(state.range(0)), .columns = 2480};
    std::string coded =
        Encode(Page(2480, 3508), [&](RTStm* below) { return CCITTFaxEncodeStmOpen(below, params); });
    Decode(state, coded, [&](RTStm* below) { return CCITTFaxDecodeStmOpen(below, params); });
}
BENCHMARK(FaxPage)->ArgName("K")->Arg(-1)->Arg(0)->Arg(4)->Unit(benchmark::kMillisecond);

void LZW(benchmark::State& state) {
    std::string coded = Encode(Picture(), [](RTStm* below) { return LZWEncodeStmOpen(below); });
    Decode(state, coded, [](RTStm* below) { return LZWDecodeStmOpen(below); });
}
BENCHMARK(LZW)->Unit(benchmark::kMillisecond);

// The predictor is the index, so it must be from 0 to 15. An empty string means that this variant
// has not been encoded yet.
const std::string& Deflated(int predictor) {
    static std::string coded[16];
    FlateParams params = {predictor, 3000, 3, 8, 6};
    if (coded[predictor].empty())
        coded[predictor] = Encode(Picture(), [&](RTStm* below) { return FlateEncodeStmOpen(below, params); });
    return coded[predictor];
}

void Flate(benchmark::State& state) {
    FlateParams params = {int32_t(state.range(0)), 3000, 3, 8};
    Decode(state, Deflated(params.predictor),
           [&](RTStm* below) { return FlateDecodeStmOpen(below, params); });
}
BENCHMARK(Flate)->ArgName("predictor")->Arg(1)->Arg(2)->Arg(12)->Arg(14)->Unit(benchmark::kMillisecond);

void PlainZlib(benchmark::State& state) {
    const std::string& coded = Deflated(int(state.range(0)));
    // PNG predictors put one method byte before each row, so the inflated data can be 2000 bytes
    // longer than the picture.
    std::string plain(Picture().size() + 2000, '\0');
    for (auto _ : state) {
        // uncompress replaces the size with the length of its output, so the full capacity has to
        // be set again each time.
        uLongf size = plain.size();
        uncompress(reinterpret_cast<Bytef*>(plain.data()), &size,
                   reinterpret_cast<const Bytef*>(coded.data()), coded.size());
    }
    state.SetBytesProcessed(int64_t(state.iterations()) * int64_t(Picture().size()));
}
BENCHMARK(PlainZlib)->ArgName("predictor")->Arg(1)->Arg(12)->Unit(benchmark::kMillisecond);

void ASCII85(benchmark::State& state) {
    std::string coded = Encode(Picture(), ASCII85EncodeStmOpen);
    Decode(state, coded, ASCII85DecodeStmOpen);
}
BENCHMARK(ASCII85)->Unit(benchmark::kMillisecond);

} // namespace
