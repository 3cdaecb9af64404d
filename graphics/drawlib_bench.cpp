// Measures drawing with this library and, if it is installed, with cairo.
#include "graphics/test_port.h"

#include <benchmark/benchmark.h>

#include <cmath>
#include <random>
#ifdef HAVE_CAIRO
#include <cairo.h>
#endif

namespace {

constexpr int kWidth = 1700, kHeight = 2200;

struct Spot {
    double x, y;
};
using Line = std::vector<Spot>;

// 500 outlines of 100 short segments each, like the lines of a map.
const std::vector<Line>& Contours() {
    // The outlines are built on the first call and then kept, so the benchmarks of both libraries
    // draw the same lines. The fixed seed also repeats them in later runs of the same build.
    static const std::vector<Line> contours = [] {
        std::mt19937 random(7);
        auto between = [&](double low, double high) {
            return std::uniform_real_distribution<>(low, high)(random);
        };
        std::vector<Line> lines(500);
        for (Line& line : lines) {
            Spot at = {between(50, kWidth - 50), between(50, kHeight - 50)};
            double angle = between(0, 6);
            for (int i = 0; i < 100; ++i) {
                line.push_back(at);
                // The random turns average out to zero, while the constant adds 100 * 0.0628 =
                // 6.28 radians, about a full turn. An outline therefore tends to curl back towards
                // its start instead of running straight off the page.
                angle += between(-0.6, 0.6) + 0.0628;
                at = {at.x + 4 * std::cos(angle), at.y + 4 * std::sin(angle)};
            }
        }
        return lines;
    }();
    return contours;
}

// An image of 12 megapixels.
constexpr int kImageWidth = 4000, kImageHeight = 3000;
const std::vector<uint8_t>& Image() {
    static const std::vector<uint8_t> image = [] {
        std::vector<uint8_t> samples(size_t(kImageWidth) * kImageHeight * 3);
        // Takes bits 24 to 31 of the product, so that neighbouring samples differ widely without a
        // random generator: sample 1 is 158 and sample 2 is 60.
        for (size_t i = 0; i < samples.size(); ++i) samples[i] = uint8_t(i * 2654435761u >> 24);
        return samples;
    }();
    return image;
}

// A mask in the shape of the letter "o".
constexpr int kGlyphWidth = 12, kGlyphHeight = 14;
const uint8_t* Glyph() {
    static const std::vector<uint8_t> glyph = [] {
        std::vector<uint8_t> pixels(kGlyphWidth * kGlyphHeight);
        for (int i = 0; i < int(pixels.size()); ++i) {
            // Measures how far the pixel is from a circle of radius 4.5 around the middle of the
            // mask. Up to 0.7 pixels away the value is 255, from 1.7 on it is 0, and in between it
            // fades. In row 6, column 1 gives 255, column 0 gives 172 and column 5, inside the
            // ring, gives 0.
            const double edge = std::abs(std::hypot(i % kGlyphWidth - 5.5, i / kGlyphWidth - 6.5) - 4.5);
            pixels[size_t(i)] = uint8_t(255 * std::clamp(1.7 - edge, 0.0, 1.0));
        }
        return pixels;
    }();
    return glyph.data();
}
// Puts 125 masks in a row, so mask 126 is at (33, 36). The steps of 13 and 16 exceed the mask's 12
// by 14 pixels, so masks never overlap, and 10000 of them end at row 1298, still on the page.
Spot GlyphPlace(int i) { return {double(i % 125 * 13 + 20), double(i / 125 * 16 + 20)}; }

void Fill(benchmark::State& state) {
    TestPort page(kWidth, kHeight);
    for (auto _ : state) {
        for (const Line& line : Contours()) {
            // The loop variable must be a reference, because its address tells the first spot,
            // which starts a new subpath, from the others.
            for (const Spot& spot : line)
                &spot == &line[0] ? page.Move(spot.x, spot.y) : page.Line(spot.x, spot.y);
            DRWClosePath(page.port);
        }
        // All 500 outlines form one path that is drawn by a single call. That call also clears the
        // path, so the next iteration starts empty.
        state.range(0) ? DRWStroke(page.port) : DRWFill(page.port);
    }
}
BENCHMARK(Fill)->ArgName("stroke")->Arg(0)->Arg(1)->Unit(benchmark::kMillisecond);

void Masks(benchmark::State& state) {
    TestPort page(kWidth, kHeight);
    struct Letter {
        int x, y;
    };
    // The first procedure returns 0, so that the library goes on to ask for the box and the pixels
    // of the mask.
    const DRWMaskProcs procs = {
        [](const DRWMaskProcs*, void*, uint32_t, DRWPort*, const Rect16*, const FixedMatrix*) { return 0; },
        [](const DRWMaskProcs*, void* data, uint32_t, const FixedMatrix*, const Rect16*, Rect16* box,
           int16_t* gray) {
            const Letter& letter = *static_cast<Letter*>(data);
            *box = {int16_t(letter.x), int16_t(letter.y), int16_t(letter.x + kGlyphWidth),
                    int16_t(letter.y + kGlyphHeight)};
            *gray = 1;
        },
        [](const DRWMaskProcs*, void*, const FixedMatrix*, int16_t, uint8_t* buffer, const Rect16*,
           int32_t rowBytes) {
            // Copies row by row, because the buffer's rows may be longer than the mask's.
            for (int y = 0; y < kGlyphHeight; ++y)
                std::copy_n(Glyph() + y * kGlyphWidth, kGlyphWidth, buffer + int64_t(y) * rowBytes);
        }};
    for (auto _ : state) {
        for (int i = 0; i < 10000; ++i) {
            Letter letter = {int(GlyphPlace(i).x), int(GlyphPlace(i).y)};
            DRWMask(page.port, &procs, &letter, kDRWMaskPaint);
        }
    }
}
BENCHMARK(Masks)->Unit(benchmark::kMillisecond);

void Reduce(benchmark::State& state) {
    TestPort page(kWidth, kHeight);
    const int bandRows = int(state.range(0));
    // Turns the unit square upside down, since y grows downwards here: its upper edge y = 1 lands
    // on 820 - 800 = 20, and y = 0 on 820. The image shrinks to about 1067 by 800 pixels, 3.75
    // times smaller in each direction.
    const FixedMatrix place = {IntToFixed(1067), 0, 0, IntToFixed(-800), IntToFixed(20), IntToFixed(820)};
    const FloatMatrix unit = {1.0f / kImageWidth, 0, 0, -1.0f / kImageHeight, 0, 1};
    for (auto _ : state) {
        DRWGSave(page.port);
        DRWConcat(page.port, &place, 0);
        // Each band repeats the last two rows of the one before, so bands of 40 rows advance by 38
        // and bands of 4 by only 2. A band must have more than 2 rows to advance at all. After the
        // last band, `top` becomes the image height, because stepping back two rows there would
        // repeat that band forever.
        for (int top = 0, bottom; top < kImageHeight; top = bottom == kImageHeight ? bottom : bottom - 2) {
            bottom = std::min(top + bandRows, kImageHeight);
            const DRWPixelMap band = {0,
                                      top,
                                      kImageWidth,
                                      bottom,
                                      const_cast<uint8_t*>(&Image()[size_t(top) * kImageWidth * 3]),
                                      kImageWidth * 3,
                                      kDRWRGB,
                                      24};
            DRWImage(page.port, &band, &unit, 1);
        }
        DRWGRestore(page.port);
    }
}
BENCHMARK(Reduce)->ArgName("bandRows")->Arg(kImageHeight)->Arg(40)->Arg(4)->Unit(benchmark::kMillisecond);

void ClipPage(benchmark::State& state) {
    TestPort page(kWidth, kHeight);
    for (auto _ : state) {
        // Clips can only shrink, so the state is saved and restored around each iteration to begin
        // with the whole page again.
        DRWGSave(page.port);
        page.Circle(kWidth / 2, kHeight / 2, 840);
        DRWClip(page.port);
        page.Rect(0, 0, kWidth, kHeight);
        DRWFill(page.port);
        DRWGRestore(page.port);
    }
}
BENCHMARK(ClipPage)->Unit(benchmark::kMillisecond);

#ifdef HAVE_CAIRO
struct CairoPage {
    // Members are initialized in the order of their declaration, so the surface must stay before
    // the context that draws on it.
    cairo_surface_t* surface = cairo_image_surface_create(CAIRO_FORMAT_RGB24, kWidth, kHeight);
    cairo_t* page = cairo_create(surface);
    CairoPage() { cairo_set_line_width(page, 1); }
    ~CairoPage() {
        cairo_destroy(page);
        cairo_surface_destroy(surface);
    }
};

void CairoFill(benchmark::State& state) {
    CairoPage cairo;
    for (auto _ : state) {
        for (const Line& line : Contours()) {
            for (const Spot& spot : line)
                (&spot == &line[0] ? cairo_move_to : cairo_line_to)(cairo.page, spot.x, spot.y);
            cairo_close_path(cairo.page);
            // Each outline is stroked alone. In cairo, this is much faster than stroking all outlines at
            // once.
            if (state.range(0)) cairo_stroke(cairo.page);
        }
        if (!state.range(0)) cairo_fill(cairo.page);
    }
}
BENCHMARK(CairoFill)->ArgName("stroke")->Arg(0)->Arg(1)->Unit(benchmark::kMillisecond);

void CairoMasks(benchmark::State& state) {
    CairoPage cairo;
    for (auto _ : state) {
        for (int i = 0; i < 10000; ++i) {
            // The surface uses the mask's pixels in place, which works because they stay
            // allocated. Cairo wants rows padded to 4 bytes, and the width of 12 already is; a
            // width of 13 would need a stride of 16.
            cairo_surface_t* glyph = cairo_image_surface_create_for_data(
                const_cast<uint8_t*>(Glyph()), CAIRO_FORMAT_A8, kGlyphWidth, kGlyphHeight, kGlyphWidth);
            cairo_mask_surface(cairo.page, glyph, GlyphPlace(i).x, GlyphPlace(i).y);
            cairo_surface_destroy(glyph);
        }
    }
}
BENCHMARK(CairoMasks)->Unit(benchmark::kMillisecond);

void CairoReduce(benchmark::State& state) {
    CairoPage cairo;
    cairo_surface_t* image = cairo_image_surface_create(CAIRO_FORMAT_RGB24, kImageWidth, kImageHeight);
    for (auto _ : state) {
        cairo_save(cairo.page);
        // The translation comes before the scale so that 20 means whole pixels. In the other
        // order, the offset would shrink to about 5.
        cairo_translate(cairo.page, 20, 20);
        cairo_scale(cairo.page, 1067.0 / kImageWidth, 800.0 / kImageHeight);
        cairo_set_source_surface(cairo.page, image, 0, 0);
        cairo_paint(cairo.page);
        cairo_restore(cairo.page);
    }
    cairo_surface_destroy(image);
}
BENCHMARK(CairoReduce)->Unit(benchmark::kMillisecond);

void CairoClipPage(benchmark::State& state) {
    CairoPage cairo;
    for (auto _ : state) {
        cairo_save(cairo.page);
        cairo_arc(cairo.page, kWidth / 2, kHeight / 2, 840, 0, 6.2831853);
        // Clipping also clears the circle from the path, so the fill below covers just the
        // rectangle, limited by the clip.
        cairo_clip(cairo.page);
        cairo_rectangle(cairo.page, 0, 0, kWidth, kHeight);
        cairo_fill(cairo.page);
        cairo_restore(cairo.page);
    }
}
BENCHMARK(CairoClipPage)->Unit(benchmark::kMillisecond);
#endif

} // namespace
