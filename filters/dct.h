// What the JPEG decoder and encoder have in common: frames, transforms, and the conversion of colors.
//
// An image is coded in blocks of 8 x 8 samples. A component can have fewer samples than the image has pixels.
// A unit (MCU in the JPEG standard) consists of the blocks of all components that cover the same pixels.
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

// The first bytes of the APP14 segment, which says how the colors were transformed.
inline constexpr uint8_t kTransformTag[5] = {0x41, 0x64, 0x6F, 0x62, 0x65};

// The zigzag order in which the coefficients of a block are coded. Each element is row * 8 + column.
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

// The base class of the decoder and the encoder. The text explains a failure to developers. Readers of the
// stream only see its error flag.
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
// Returns why the codec of a stream has failed, or "" if it has not.
const char* DCTFailureText(const RTStm* stm);

// --- Frames -----------------------------------------------------------------

struct DCTComponent {
    int id = 0;
    int h = 1, v = 1; // number of blocks in a unit, across and down
    int quantTable = 0;
};

struct DCTFrame {
    int32_t width = 0, height = 0;
    int count = 0;
    std::array<DCTComponent, 4> components;
    int hMax = 1, vMax = 1;
    int32_t unitsWide = 0, unitsHigh = 0;

    // Checks the sampling factors, and calculates hMax, vMax, unitsWide and unitsHigh.
    void SetUpSampling(DCTFailure& failure, bool extended);
};

// How colors are coded. The numbers 0 to 2 are also used in the APP14 segment and in
// DCTParams::colorTransform.
enum DCTTransform : int { kNoTransform, kYCbCr, kYCCK, kUndecided = 0x3FFF };

// Returns the color transform for an image with this number of components. `transform` is the value from the
// image or from the parameters:
//   kNoTransform  returns kNoTransform
//   kUndecided    returns kYCbCr for three components, otherwise kNoTransform
//   kYCbCr        returns kYCbCr for three components, kYCCK for four, otherwise kNoTransform
//   kYCCK         returns kYCCK for four components
// Raises kErrorImageCodec in all other cases.
int ResolveTransform(DCTFailure& failure, int transform, int components);

// --- Blocks -----------------------------------------------------------------

// In memory, the coefficients of a block are in the order of rows, not in zigzag order.

// Calculates the 64 samples of a block from its coefficients and quantizers.
void InverseDCT(const int16_t* coefficients, const uint16_t* quantizers, uint8_t* samples,
                ptrdiff_t rowBytes);
// Calculates the coefficients of 64 samples. They are 8 times as large as the JPEG standard defines them.
void ForwardDCT(const uint8_t* samples, ptrdiff_t rowBytes, int16_t* coefficients);

// --- Rows of colors ---------------------------------------------------------

// A row of samples for each component. Each row has one sample for each pixel.
using DCTRows = std::array<const uint8_t*, 4>;
using DCTNewRows = std::array<uint8_t*, 4>;

void JoinSamples(const DCTRows& rows, int components, uint8_t* pixels, int32_t count);
void RowFromYCbCr(const DCTRows& rows, uint8_t* pixels, int32_t count); // to RGB
void RowFromYCCK(const DCTRows& rows, uint8_t* pixels, int32_t count);  // to CMYK

void SplitSamples(const uint8_t* pixels, int components, const DCTNewRows& rows, int32_t count);
void RowToYCbCr(const uint8_t* pixels, const DCTNewRows& rows, int32_t count);
void RowToYCCK(const uint8_t* pixels, const DCTNewRows& rows, int32_t count);

// These functions convert between the samples and the pixels of a row, with `h` samples for `hMax` pixels.
// WidenSamples repeats samples to fill `count` pixels. NarrowSamples reduces `count` pixels to averages.
void WidenSamples(const uint8_t* from, uint8_t* to, int32_t count, int h, int hMax);
void NarrowSamples(const uint8_t* from, uint8_t* to, int32_t count, int h, int hMax);

} // namespace filters
