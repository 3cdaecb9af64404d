// Images of every kind, in every position, at once and in bands.
#include "graphics/test_port.h"

#include <gtest/gtest.h>

#include <cmath>
#include <cstring>
#include <string>

namespace {

// Draws small made-up images with DRWImage and compares the pixels of a TestPort with known
// colors, or with a second drawing that must look the same. Unit maps pixel coordinates to the
// unit square, with row 0 at y = 1. Tests that call Draw first concatenate a matrix that puts this
// square on the page, while the others pass the identity, so that a sample meets exactly one
// device pixel. Samples owns the bytes to which its map points, and Draw hands this map on, whole
// or cut into bands.
constexpr FloatMatrix Unit(int width, int height) {
    return {1.0f / float(width), 0, 0, -1.0f / float(height), 0, 1};
}

// Draws `image` into the unit square, at once if `bandRows` is 0, otherwise in bands that repeat two rows.
void Draw(DRWPort* port, const DRWPixelMap& image, uint32_t flags = 1, int bandRows = 0) {
    // A band gets the matrix of the whole image, because its rows keep their numbers. Since right
    // and bottom serve as width and height, the image must begin at (0, 0).
    const FloatMatrix unit = Unit(image.right, image.bottom);
    if (bandRows == 0) return DRWImage(port, &image, &unit, flags);
    // Each band begins two rows above the end of the previous one: 20 rows in bands of 8 are 0 to
    // 8, 6 to 14 and 12 to 20. With fewer than 3 rows, `top` would not advance and the loop would
    // not end.
    for (int top = 0, bottom = 0; bottom < image.bottom; top = bottom - 2) {
        bottom = std::min(top + bandRows, image.bottom);
        DRWPixelMap band = image;
        band.top = top;
        band.bottom = bottom;
        // `data` points to the first row of the band, not to row 0 of the image, so it must move
        // together with `top`.
        band.data = static_cast<uint8_t*>(image.data) + int64_t(top) * image.rowBytes;
        DRWImage(port, &band, &unit, flags);
    }
}

// An image together with its memory. `map` points into `bytes`, so a copy of this struct would
// still refer to the bytes of the original, and `bytes` must not be resized.
struct Samples {
    std::vector<uint8_t> bytes;
    DRWPixelMap map;
    // Rows are rounded up to whole bytes, so 21 pixels with 1 bit take 3 bytes. All bytes start as
    // 0, which is black in gray and RGB images.
    Samples(int width, int height, int16_t kind, int16_t bits)
        : bytes(size_t((width * bits + 7) / 8) * size_t(height)) {
        map = {0, 0, width, height, bytes.data(), (width * bits + 7) / 8, kind, bits};
    }
    // Fills the image with a pattern in which a shifted, missing or repeated row shows. It works
    // for 1 bit per pixel and for whole bytes per pixel; with 4 bits, `step` would be 0 and the
    // division by it would fail.
    void Paint() {
        const int step = map.bitsPerPixel == 1 ? 1 : map.bitsPerPixel / 8;
        for (int y = 0; y < map.bottom; ++y)
            for (int x = 0; x < map.rowBytes; ++x) {
                const double u = double(x / step) / map.right, v = double(y) / map.bottom;
                // The factor x % step + 1 gives each channel its own frequency, so that mixed-up
                // channels are noticed. The wave stays between 7 and 247.
                const double wave = 127 + 120 * std::sin(20 * u * (x % step + 1)) * std::cos(9 * v);
                uint8_t& byte = bytes[size_t(y) * size_t(map.rowBytes) + size_t(x)];
                // Blocks of 16 by 16 pixels in diagonal stripes are 255, above the peak of the
                // wave, which adds hard edges to the smooth picture.
                byte = uint8_t((x / step / 16 + y / 16) % 5 == 0 ? 255 : wave);
                // With 1 bit per pixel the byte holds eight pixels, and the pattern changes from
                // byte to byte and every three rows.
                if (map.bitsPerPixel == 1) byte = uint8_t(x * 37 + y / 3 * 11);
            }
    }
};

TEST(Images, SamplesOfEveryKind) {
    // Each image has one row with four pixels.
    const Fixed inverse[] = {kFixedOne, 0, kFixedOne, 0, kFixedOne, 0, kFixedOne, 0};
    // A Decode pair gives the values for the smallest and the largest sample. With `half`, the
    // sample 100 becomes 50 (0x32). For a palette the values are indices, so `backwards` turns
    // index 0 into 3 and 3 into 0.
    const Fixed half[] = {0, kFixedHalf}, backwards[] = {IntToFixed(3), 0};
    // An entry of the color palette has four bytes: one that is ignored, then red, green and blue.
    // Entries of the gray palette have one byte.
    const uint8_t colors[] = {0, 255, 0, 0, 0, 0, 255, 0, 0, 0, 0, 255, 0, 9, 8, 7},
                  grays[] = {10, 20, 30, 40};
    const struct {
        const char* name;
        int16_t kind, bits;
        // Samples are packed from the highest bit down and may cross bytes: 0x8A, 0xE0 is 100 010
        // 101 110 in groups of three bits, which is red, green, magenta and yellow.
        std::vector<uint8_t> bytes;
        std::vector<uint32_t> expected;
        const Fixed* decode = nullptr;
        const void* palette = nullptr;
    } cases[] = {
        {"gray 1", kDRWGray, 1, {0xA0}, {0xFFFFFF, 0, 0xFFFFFF, 0}},
        {"gray 1 inverted", kDRWGray, 1, {0xA0}, {0, 0xFFFFFF, 0, 0xFFFFFF}, inverse},
        {"gray 2", kDRWGray, 2, {0x1B}, {0, 0x555555, 0xAAAAAA, 0xFFFFFF}},
        {"gray 4", kDRWGray, 4, {0x0F, 0x37}, {0, 0xFFFFFF, 0x333333, 0x777777}},
        {"gray 8", kDRWGray, 8, {1, 2, 3, 4}, {0x010101, 0x020202, 0x030303, 0x040404}},
        {"gray 8 half", kDRWGray, 8, {0, 100, 200, 255}, {0, 0x323232, 0x646464, 0x808080}, half},
        {"rgb 1", kDRWRGB, 3, {0x8A, 0xE0}, {0xFF0000, 0x00FF00, 0xFF00FF, 0xFFFF00}},
        {"rgb 4",
         kDRWRGB,
         12,
         {0x12, 0x3F, 0x00, 0x0F, 0x00, 0x0F},
         {0x112233, 0xFF0000, 0x00FF00, 0x0000FF}},
        {"rgb 8",
         kDRWRGB,
         24,
         {1, 2, 3, 4, 5, 6, 7, 8, 9, 10, 11, 12},
         {0x010203, 0x040506, 0x070809, 0x0A0B0C}},
        {"rgb 8 inverted",
         kDRWRGB,
         24,
         {0, 255, 0, 1, 2, 3, 0, 0, 0, 255, 255, 255},
         {0xFF00FF, 0xFEFDFC, 0xFFFFFF, 0},
         inverse},
        {"palette 1", kDRWRGB, 1, {0x50}, {0xFF0000, 0x00FF00, 0xFF0000, 0x00FF00}, nullptr, colors},
        {"palette 2", kDRWRGB, 2, {0x1B}, {0xFF0000, 0x00FF00, 0x0000FF, 0x090807}, nullptr, colors},
        {"palette 2 backwards",
         kDRWRGB,
         2,
         {0x1B},
         {0x090807, 0x0000FF, 0x00FF00, 0xFF0000},
         backwards,
         colors},
        {"palette 8 beyond its end",
         kDRWRGB,
         8,
         {0, 3, 4, 255},
         {0xFF0000, 0x090807, 0x090807, 0x090807},
         nullptr,
         colors},
        {"palette of grays",
         kDRWGray,
         4,
         {0x01, 0x23},
         {0x0A0A0A, 0x141414, 0x1E1E1E, 0x282828},
         nullptr,
         grays},
        {"cmyk white", kDRWCMYK, 32, std::vector<uint8_t>(16, 0), {0xFFFFFF, 0xFFFFFF, 0xFFFFFF, 0xFFFFFF}},
    };
    for (const auto& item : cases) {
        TestPort page(4, 1);
        // The image has a single row, so the number of all its bytes is also its rowBytes.
        DRWPixelMap image = {0,
                             0,
                             4,
                             1,
                             const_cast<uint8_t*>(item.bytes.data()),
                             int32_t(item.bytes.size()),
                             item.kind,
                             item.bits,
                             item.decode,
                             item.palette ? 4 : 0,
                             item.palette};
        // The identity puts sample x on device pixel x, so the colors must be exact, without any
        // blending.
        const FixedMatrix same = kIdentity;
        DRWImage(page.port, &image, &same, 0);
        EXPECT_EQ(DRWGetError(page.port), 0) << item.name;
        for (int x = 0; x < 4; ++x)
            EXPECT_EQ(page.At(x, 0), item.expected[size_t(x)]) << item.name << " " << x;
    }
}

TEST(Images, StandAsTheMatrixSays) {
    // The first row is red and green, the second one blue and black.
    uint8_t corners[] = {255, 0, 0, 0, 255, 0, 0, 0, 255, 0, 0, 0};
    const DRWPixelMap image = {0, 0, 2, 2, corners, 6, kDRWRGB, 24};
    const struct {
        // The matrix in whole units. In {0, 40, 40, 0, 0, 0}, the device x comes from the image's
        // y and the device y from its x, so red, at x = 0 and y = 1, lands in the upper right
        // corner: "BRKG".
        int a, b, c, d, h, v;
        std::string seen; // the colors in the corners of the page, row by row
    } cases[] = {
        {40, 0, 0, -40, 0, 40, "RGBK"}, {40, 0, 0, 40, 0, 0, "BKRG"},     {-40, 0, 0, -40, 40, 40, "GRKB"},
        {-40, 0, 0, 40, 40, 0, "KBGR"}, {0, 40, 40, 0, 0, 0, "BRKG"},     {0, -40, 40, 0, 0, 40, "KGBR"},
        {0, 40, -40, 0, 40, 0, "RBGK"}, {0, -40, -40, 0, 40, 40, "GKRB"},
    };
    for (const auto& item : cases) {
        TestPort page(40, 40);
        const FixedMatrix place = {IntToFixed(item.a), IntToFixed(item.b), IntToFixed(item.c),
                                   IntToFixed(item.d), IntToFixed(item.h), IntToFixed(item.v)};
        DRWConcat(page.port, &place, 0);
        Draw(page.port, image);
        std::string seen;
        // Visits the pixels (0, 0), (39, 0), (0, 39) and (39, 39), the order in which `seen` is
        // written.
        for (int i = 0; i < 4; ++i) {
            const uint32_t color = page.At(i % 2 * 39, i / 2 * 39);
            // Only pure colors get a letter. A corner that is blended with a neighbor or left
            // white becomes '?' and fails the comparison.
            seen += color == 0xFF0000   ? 'R'
                    : color == 0x00FF00 ? 'G'
                    : color == 0x0000FF ? 'B'
                    : color == 0        ? 'K'
                                        : '?';
        }
        EXPECT_EQ(seen, item.seen);
    }
}

// Matrices that draw an image in its own size, reduced, enlarged, reduced in one direction but enlarged in
// the other, turned, mirrored, and at an angle.
const FixedMatrix kPlaces[] = {
    {IntToFixed(160), 0, 0, IntToFixed(-131), -(5 << 16), 120 << 16},
    {IntToFixed(70), 0, 0, IntToFixed(-53), 5 << 16, 70 << 16},
    {IntToFixed(190), 0, 0, IntToFixed(-170), -(20 << 16), 160 << 16},
    {IntToFixed(60), 0, 0, IntToFixed(170), 20 << 16, -(7 << 16)},
    {0x12345, 0, 0, IntToFixed(-190), 20 << 16, 170 << 16},
    {0, IntToFixed(90), IntToFixed(61), 0, 3 << 16, 4 << 16},
    {0, IntToFixed(-150), IntToFixed(-170), 0, 150 << 16, 150 << 16},
    {IntToFixed(60), IntToFixed(20), IntToFixed(20), IntToFixed(-60), 10 << 16, 80 << 16},
    {IntToFixed(160), IntToFixed(80), IntToFixed(70), IntToFixed(-160), -(20 << 16), 80 << 16},
};

TEST(Images, BandsJoinWithoutASeam) {
    const struct {
        int16_t kind, bits;
        uint32_t flags;
    } cases[] = {{kDRWRGB, 24, 1}, {kDRWGray, 8, 1}, {kDRWGray, 1, 1}, {kDRWGray, 1, 1 | kDRWImageMask}};
    for (const auto& item : cases) {
        Samples picture(160, 131, item.kind, item.bits);
        picture.Paint();
        // This must be a reference, since the message below computes the index of the place from
        // its address.
        for (const FixedMatrix& place : kPlaces) {
            auto draw = [&](int bandRows) {
                TestPort page(150, 150);
                // Only the case with kDRWImageMask paints in this color; the others bring their
                // own.
                page.Color(0.2, 0.1, 0);
                DRWConcat(page.port, &place, 0);
                Draw(page.port, picture.map, item.flags, bandRows);
                EXPECT_EQ(DRWGetError(page.port), 0);
                return page.bytes;
            };
            const std::vector<uint8_t> whole = draw(0);
            // 3 is the smallest height that Draw can handle. It advances by one row for each band,
            // so the 131 rows take 129 calls, and nearly every row is drawn three times.
            for (int bandRows : {3, 4, 17, 50}) {
                const std::vector<uint8_t> bands = draw(bandRows);
                int worst = 0;
                for (size_t i = 0; i < whole.size(); ++i)
                    worst = std::max(worst, std::abs(whole[i] - bands[i]));
                // Rounding may differ by one level in a channel. A seam, or a row that is blended
                // twice, would differ by more.
                EXPECT_LE(worst, 1) << item.bits << " bits, " << bandRows << " rows, place "
                                    << &place - kPlaces;
            }
        }
    }
}

// Clients draw only the visible bands, and some of them again when a part of the window is uncovered.
TEST(Images, BandsMayBeLeftOutAndComeAgain) {
    Samples picture(160, 131, kDRWRGB, 24);
    picture.Paint();
    for (const FixedMatrix& place : kPlaces) {
        TestPort whole(150, 150), page(150, 150);
        DRWConcat(whole.port, &place, 0);
        DRWConcat(page.port, &place, 0);
        Draw(whole.port, picture.map);
        const FloatMatrix unit = Unit(160, 131);
        auto band = [&](int top, int bottom) {
            DRWPixelMap rows = picture.map;
            rows.top = top;
            rows.bottom = bottom;
            // 480 is the length of a row: 160 pixels of 3 bytes.
            rows.data = &picture.bytes[size_t(top) * 480];
            DRWImage(page.port, &rows, &unit, 1);
        };
        band(20, 40), band(38, 60);
        // Wipes the page behind the port's back. The two bands that follow were drawn before, and
        // if the port skipped them as already done, their rows would stay white.
        std::fill(page.bytes.begin(), page.bytes.end(), uint8_t(0xFF));
        band(20, 40), band(38, 60), band(80, 100);

        // Rows inside each band, in the overlap of two bands, and outside of all bands.
        const struct {
            // Row 39 lies in the two rows that the bands 20 to 40 and 38 to 60 share. The other
            // rows keep a distance from the ends of the bands, so that a reduced image doesn't mix
            // in rows from beyond them.
            int row;
            bool drawn;
        } rows[] = {{10, false}, {30, true}, {39, true}, {50, true}, {70, false}, {90, true}, {110, false}};
        for (const auto& row : rows)
            for (double column = 0.05; column < 1; column += 0.1) {
                // Computes where the middle of the row lands on the page, first in the unit square
                // and then through `place`. For the first place, row 30 gives y = 30.5 - 131 + 120
                // = 19.5, which is pixel 19.
                const double down = 1 - (row.row + 0.5) / 131;
                const int x = int(FixedToDouble(place.a) * column + FixedToDouble(place.c) * down +
                                  FixedToDouble(place.h));
                const int y = int(FixedToDouble(place.b) * column + FixedToDouble(place.d) * down +
                                  FixedToDouble(place.v));
                // Some places reach beyond the page, where there is nothing to compare.
                if (x < 0 || y < 0 || x >= 150 || y >= 150) continue;
                ASSERT_EQ(page.At(x, y), row.drawn ? whole.At(x, y) : 0xFFFFFF)
                    << row.row << " " << &place - kPlaces;
            }
    }
}

// Pictures that are turned by 90 degrees can be painted in strips from right to left. If a picture is one
// pixel high, all strips are in the same row.
TEST(Images, TurnedLinesAreCompleteInAnAntiAliasedClip) {
    // Its single byte is 0, so it is one black pixel.
    Samples black(1, 1, kDRWGray, 8);
    // Paints the black pixel over row 1 of the page, from x = 0 to 100, whichever matrix is given.
    const auto draw = [&](int a, int b, int c, int d, int h) {
        TestPort page(100, 3);
        // The circles form one path of ten dots, whose soft edges leave many pixels partly
        // covered. Strips that were blended one by one, or lost, would change these pixels.
        for (int x = 5; x < 100; x += 10) page.Circle(x, 1, 4);
        DRWClip(page.port);
        const FixedMatrix place = {IntToFixed(a), IntToFixed(b), IntToFixed(c),
                                   IntToFixed(d), IntToFixed(h), kFixedOne};
        DRWConcat(page.port, &place, 0);
        Draw(page.port, black.map);
        return page.bytes;
    };
    const std::vector<uint8_t> upright = draw(100, 0, 0, 1, 0);
    // Comparing with == keeps a failure from printing the whole page.
    EXPECT_TRUE(draw(0, 1, 100, 0, 0) == upright);
    EXPECT_TRUE(draw(0, 1, -100, 0, 100) == upright);
}

// Images with 1 bit for each pixel, such as bar codes and scans, must keep sharp edges when they are
// enlarged.
TEST(Images, LargeSamplesHaveEdgesAtAnAngle) {
    Samples picture(8, 8, kDRWGray, 1);
    // 0x0F makes the left four columns black and the right four white, so the image has one edge,
    // in its middle.
    std::fill(picture.bytes.begin(), picture.bytes.end(), uint8_t(0x0F));
    TestPort page(120, 120);
    const FixedMatrix place = {IntToFixed(80),  IntToFixed(20), IntToFixed(20),
                               IntToFixed(-80), 10 << 16,       90 << 16};
    DRWConcat(page.port, &place, 0);
    Draw(page.port, picture.map);
    int gray = 0;
    // Row 60 crosses the edge near x = 60, and the range stays inside the image, so that its
    // outline isn't counted. A sample is about 10 pixels wide; smoothing between samples would
    // give far more than 3 gray pixels.
    for (int x = 20; x < 90; ++x) gray += page.At(x, 60) != 0 && page.At(x, 60) != 0xFFFFFF;
    EXPECT_LE(gray, 3);
}

TEST(Images, ReductionsAverage) {
    for (int size : {7, 30, 99}) {
        // Black and white lines of one sample each must become gray.
        Samples picture(1000, 1000, kDRWGray, 1);
        // 0x55 is 01010101, and all rows are equal, so the lines are vertical. The second matrix
        // below turns them.
        std::fill(picture.bytes.begin(), picture.bytes.end(), uint8_t(0x55));
        for (const FixedMatrix& place :
             {FixedMatrix{IntToFixed(size), 0, 0, IntToFixed(-size), 0, IntToFixed(size)},
              FixedMatrix{0, IntToFixed(size), IntToFixed(size), 0, 0, 0}}) {
            TestPort page(100, 100);
            DRWConcat(page.port, &place, 0);
            Draw(page.port, picture.map);
            // At size 99, a pixel covers about 10.1 samples, so black and white don't balance
            // exactly; hence the tolerance of 7. Picking single samples instead of averaging would
            // give 0 or 255.
            for (int i = 0; i < size; ++i) EXPECT_NEAR(int(page.At(i, size / 2) & 255), 128, 7) << size;
        }
    }
}

TEST(Images, SmallSamplesKeepTheirEdgesAndPicturesAreSmooth) {
    // Both images are black, white, black: 0x40 begins with the bits 0, 1, 0.
    uint8_t bits[] = {0x40}, grays[] = {0, 255, 0};
    const struct {
        DRWPixelMap map;
        bool smooth;
    } cases[] = {{{0, 0, 3, 1, bits, 1, kDRWGray, 1}, false}, {{0, 0, 3, 1, grays, 3, kDRWGray, 8}, true}};
    for (const auto& item : cases) {
        TestPort page(90, 10);
        const FixedMatrix place = {IntToFixed(90), 0, 0, IntToFixed(10), 0, 0};
        DRWConcat(page.port, &place, 0);
        Draw(page.port, item.map);
        // Each sample is 30 pixels wide. Pixel 5 lies outside the center of the first sample, so
        // it has no neighbor to blend with, and pixel 45 is at the center of the white one.
        EXPECT_EQ(page.At(5, 5), 0u);
        EXPECT_GT(page.At(45, 5) & 255, 250u);
        // Pixels 34 and 25 lie on either side of the edge at 30. With sharp edges they are pure
        // white and black; in a smooth picture, both are mixtures.
        EXPECT_EQ((page.At(34, 5) & 255) == 255, !item.smooth);
        EXPECT_EQ((page.At(25, 5) & 255) == 0, !item.smooth);
    }
}

// A port caches small stencils (images that paint the current color). Each case changes something that the
// cache must notice.
TEST(Images, StencilsLookAsOnANewPort) {
    const Fixed inverted[] = {kFixedOne, 0};
    const struct {
        // The second case is the base from which the later ones depart, by one changed byte, by
        // swapped or negative sizes, or by `decode`. It returns at the end, when a wrong entry
        // could be found. The first case is cut off by the left edge of the page.
        int width, height, x;
        uint8_t lastByte;
        const Fixed* decode;
    } cases[] = {{9, 7, -4, 0, nullptr},  {9, 7, 12, 0, nullptr},  {9, 7, 12, 0xFF, nullptr},
                 {7, 9, 12, 0, nullptr},  {-9, 7, 12, 0, nullptr}, {9, -7, 12, 0, nullptr},
                 {9, 7, 12, 0, inverted}, {9, 7, 12, 0, nullptr}};
    Samples letter(21, 20, kDRWGray, 1);
    letter.Paint();
    TestPort used(24, 24);
    for (const auto& item : cases) {
        // Changes the pixels while their address stays the same, so comparing pointers would not
        // be enough for a cache.
        letter.bytes.back() = item.lastByte;
        letter.map.decode = item.decode;
        TestPort fresh(24, 24);
        std::ranges::fill(used.bytes, 0xFF);
        for (DRWPort* port : {used.port, fresh.port}) {
            const FixedMatrix place = {
                IntToFixed(item.width), 0, 0, IntToFixed(item.height), IntToFixed(item.x), IntToFixed(12)};
            // `used` lives through all cases. Without saving and restoring, the matrices would
            // pile up on it.
            DRWGSave(port);
            DRWConcat(port, &place, 0);
            Draw(port, letter.map, kDRWImageMask, port == fresh.port ? 8 : 0); // bands are never cached
            DRWGRestore(port);
        }
        EXPECT_TRUE(std::ranges::equal(used.bytes, fresh.bytes, [](int a, int b) {
            return std::abs(a - b) <= 1;
        })) << &item - cases;
        // Two blank pages would be equal as well, so something dark must have been painted.
        EXPECT_LT(std::ranges::min(used.bytes), 200);
    }
}

TEST(Images, WideAndHighOnes) {
    // Each size has one side above 65535, which 16 bits cannot hold.
    for (const auto& [width, height] : {std::pair(100000, 3), std::pair(3, 100000), std::pair(70000, 90)}) {
        Samples picture(width, height, kDRWRGB, 24);
        // In an image of one color, any average must give exactly 0x33, however many samples it
        // takes. An overflowing sum would show.
        std::fill(picture.bytes.begin(), picture.bytes.end(), uint8_t(0x33));
        for (int scale : {1, 30, 32000}) {
            TestPort page(50, 50);
            // The offset keeps pixel (0, 0) inside the image at every scale. At scale 1 the whole
            // image shrinks into this pixel; at 32000 only its lower left corner is visible.
            const FixedMatrix place = {IntToFixed(scale),  0, 0,
                                       IntToFixed(-scale), 0, IntToFixed(std::min(scale, 50))};
            DRWConcat(page.port, &place, 0);
            Draw(page.port, picture.map);
            EXPECT_EQ(page.At(0, 0), 0x333333u) << width << " " << scale;
            EXPECT_EQ(DRWGetError(page.port), 0);
        }
    }
}

// To highlight a part of a page, its pixels are drawn onto themselves with an inverting Decode array.
TEST(Images, InvertingTwiceChangesNothing) {
    TestPort page(100, 80);
    page.Color(0.3, 0.5, 0.1);
    page.Circle(50, 40, 30), DRWFill(page.port);
    const std::vector<uint8_t> before = page.bytes;
    const Fixed inverse[] = {kFixedOne, 0, kFixedOne, 0, kFixedOne, 0};
    // The source is the page's own memory, so each pixel must be read before it is overwritten.
    DRWPixelMap pixels = page.map;
    pixels.decode = inverse;
    const FixedMatrix same = kIdentity;
    DRWGSave(page.port);
    page.Rect(20, 20, 60, 30), DRWClip(page.port);
    DRWImage(page.port, &pixels, &same, 0);
    // (21, 21) is inside the clip but outside the circle, so white has become black. (19, 21) lies
    // just left of the clip.
    EXPECT_EQ(page.At(21, 21), 0x000000u);
    EXPECT_EQ(page.At(19, 21), 0xFFFFFFu);
    DRWImage(page.port, &pixels, &same, 0);
    DRWGRestore(page.port);
    for (int y = 0; y < 80; ++y)
        for (int x = 0; x < 100; ++x) {
            uint32_t pixel;
            // Pixels take 4 bytes, of which the highest isn't part of the color and is masked out.
            std::memcpy(&pixel, &before[size_t(y * 100 + x) * 4], 4);
            ASSERT_EQ(page.At(x, y), pixel & 0xFFFFFF);
        }
}

TEST(Images, NonsenseIsRefused) {
    uint8_t bytes[64] = {};
    // Each case breaks one rule: no data, rows too short, no columns, no rows, an unknown kind, 3
    // bits for gray, 8 bits for RGB without a palette, a stencil with 8 bits, and CMYK with 24
    // bits.
    const struct {
        DRWPixelMap map;
        uint32_t flags;
    } cases[] = {
        {{0, 0, 4, 4, nullptr, 4, kDRWGray, 8}, 0}, {{0, 0, 4, 4, bytes, 3, kDRWGray, 8}, 0},
        {{0, 0, 0, 4, bytes, 4, kDRWGray, 8}, 0},   {{0, 4, 4, 4, bytes, 4, kDRWGray, 8}, 0},
        {{0, 0, 4, 4, bytes, 16, -1, 8}, 0},        {{0, 0, 4, 4, bytes, 16, kDRWGray, 3}, 0},
        {{0, 0, 4, 4, bytes, 16, kDRWRGB, 8}, 0},   {{0, 0, 4, 4, bytes, 16, kDRWGray, 8}, kDRWImageMask},
        {{0, 0, 4, 4, bytes, 16, kDRWCMYK, 24}, 0},
    };
    for (const auto& item : cases) {
        // Every case needs a new port, because an error stays with the port and would make the
        // next case pass by itself.
        TestPort page(10, 10);
        const FixedMatrix same = kIdentity;
        DRWImage(page.port, &item.map, &same, item.flags);
        EXPECT_EQ(DRWGetError(page.port), kDRWErrorArgument) << &item - cases;
    }
}

} // namespace
