// What the JPEG decoder and the JPEG encoder share: the frame, its sampling, the transforms
// and the colors.
//
// An image is coded in blocks of 8 x 8 samples. Components may have fewer samples than the
// image has pixels; the blocks that cover the same pixels, of all components, make a unit.
// Internal to filters.
#pragma once

#include "filters/filters.h"

#include <array>
#include <cstdarg>
#include <cstdio>

namespace filters {

enum DCTMarker : uint8_t {
    kSOF0 = 0xC0, // baseline
    kSOF1 = 0xC1, // extended sequential
    kDHT = 0xC4,
    kRST0 = 0xD0, // to 0xD7
    kSOI = 0xD8,
    kEOI = 0xD9,
    kSOS = 0xDA,
    kDQT = 0xDB,
    kDRI = 0xDD,
    kAPP0 = 0xE0, // to 0xEF
    kAPP14 = 0xEE,
    kCOM = 0xFE
};

// The APP14 segment that tells how the colors were transformed begins with these bytes.
inline constexpr uint8_t kTransformTag[5] = {0x41, 0x64, 0x6F, 0x62, 0x65};

// The order in which the coefficients of a block are coded: row * 8 + column.
inline constexpr std::array<uint8_t, 64> kZigzag = [] {
    std::array<uint8_t, 64> order{};
    int row = 0, column = 0;
    for (int i = 0; i < 64; i++) {
        order[size_t(i)] = uint8_t(row * 8 + column);
        bool up = (row + column) % 2 == 0;
        int& ahead = up ? column : row;
        int& back = up ? row : column;
        if (ahead == 7) {
            back++;
        } else {
            ahead++;
            if (back > 0) back--;
        }
    }
    return order;
}();

// A codec that can fail. The text is for developers who inspect a file; the stream only sets
// its error flag.
struct DCTFailure {
    char text[96] = "";

    [[noreturn]] __attribute__((format(printf, 2, 3))) void Fail(const char* format, ...) {
        va_list arguments;
        va_start(arguments, format);
        std::vsnprintf(text, sizeof text, format, arguments);
        va_end(arguments);
        Raise(kErrorImageCodec);
    }
};
// Why the decoder or the encoder behind a stream failed; "" if it did not.
const char* DCTFailureText(const RTStm* stm);

// --- Frames -----------------------------------------------------------------

struct DCTComponent {
    int id = 0;
    int h = 1, v = 1; // samples across and down in a unit, in blocks
    int quantTable = 0;
};

struct DCTFrame {
    int32_t width = 0, height = 0;
    int count = 0;
    std::array<DCTComponent, 4> components;
    int hMax = 1, vMax = 1;
    int32_t unitsWide = 0, unitsHigh = 0;

    // Checks the sampling factors and derives the numbers below them.
    void SetUpSampling(DCTFailure& failure, bool extended);
};

// How colors are coded, in the APP14 segment and in the parameters.
enum DCTTransform : int { kNoTransform, kYCbCr, kYCCK, kUndecided = 0x3FFF };

// The transform that the parameter means for this number of components. Fails if there is none.
int ResolveTransform(DCTFailure& failure, int transform, int components);

// --- Blocks -----------------------------------------------------------------

// Coefficients lie in their natural order, row by row.

// Multiplies the coefficients with the quantizers and writes the 64 samples they stand for.
void InverseDCT(const int16_t* coefficients, const uint16_t* quantizers, uint8_t* samples,
                ptrdiff_t rowBytes);
// The coefficients of 64 samples, each 8 times as large as those that are coded.
void ForwardDCT(const uint8_t* samples, ptrdiff_t rowBytes, int16_t* coefficients);

// --- Rows of colors ---------------------------------------------------------

// One row of samples for each component, as long as the row of pixels.
using DCTRows = std::array<const uint8_t*, 4>;
using DCTNewRows = std::array<uint8_t*, 4>;

void JoinSamples(const DCTRows& rows, int components, uint8_t* pixels, int32_t count);
void RowFromYCbCr(const DCTRows& rows, uint8_t* pixels, int32_t count); // to RGB
void RowFromYCCK(const DCTRows& rows, uint8_t* pixels, int32_t count);  // to CMYK

void SplitSamples(const uint8_t* pixels, int components, const DCTNewRows& rows, int32_t count);
void RowToYCbCr(const uint8_t* pixels, const DCTNewRows& rows, int32_t count);
void RowToYCCK(const uint8_t* pixels, const DCTNewRows& rows, int32_t count);

// A component has h samples where the image has hMax pixels: repeats samples so that there are
// `count`, or averages `count` pixels.
void WidenSamples(const uint8_t* from, uint8_t* to, int32_t count, int h, int hMax);
void NarrowSamples(const uint8_t* from, uint8_t* to, int32_t count, int h, int hMax);

} // namespace filters
