#include "content/draw/smooth_scan.h"

#include "content/device_matrix.h"

#include <array>
#include <cstring>
#include <utility>

namespace {

// For each byte of a scan, its eight samples as bytes that are 0 or 255.
constexpr auto kSpread = [] {
    std::array<std::array<uint8_t, 8>, 256> table{};
    for (int byte = 0; byte < 256; byte++)
        for (int i = 0; i < 8; i++) table[size_t(byte)][size_t(i)] = byte & 0x80 >> i ? 255 : 0;
    return table;
}();

// For each byte of a scan, the number of white samples in each of its four pairs of neighboring samples.
// These four numbers are the bytes of the table entry.
constexpr auto kPairs = [] {
    std::array<uint32_t, 256> table{};
    for (uint32_t byte = 0; byte < 256; byte++)
        for (uint32_t i = 0; i < 4; i++) {
            const uint32_t pair = byte >> (6 - 2 * i) & 3;
            table[byte] |= (pair - (pair >> 1)) << 8 * i;
        }
    return table;
}();

// Converts the number of white samples in four blocks of 2 x 2 samples to gray levels. `counts` has a byte
// for each block.
uint32_t ToGray(uint32_t counts) {
    constexpr uint32_t kOnes = 0x01010101;
    return counts * 63 + counts - ((counts + kOnes) >> 2 & kOnes); // the results are 0 64 128 191 255
}

// Returns the byte with which the samples must be XORed so that 1 means white.
uint8_t InverseOf(const DRWPixelMap& scan) { return scan.decode && scan.decode[0] != 0 ? 0xFF : 0; }

} // namespace

PDSamplesPerPixel PDDrawSamplesPerPixel(const DRWPort* port, const PDImageRec& image) {
    const DoubleMatrix m = PDDeviceMatrixOf(port);
    return {image.width / std::max(std::hypot(m.a, m.b), 1.0),
            image.height / std::max(std::hypot(m.c, m.d), 1.0)};
}

int PDDrawSmoothFactor(const PDContentMachine* machine, const PDImageRec& image) {
    const bool isScan = image.bitsPerComponent == 1 && image.samplesAre == PDImageRec::Plain &&
                        !image.imageMask &&
                        (image.family == atom::DeviceGray || image.family == atom::CalGray);
    const Fixed from = image.decode[0], to = image.decode[1];
    const bool isPlain = !image.hasDecode || (from == 0 && to == kFixedOne) || (from == kFixedOne && to == 0);
    if (machine->antialiasLevel == 0 || !isScan || !isPlain) return 1;
    const PDSamplesPerPixel samples = PDDrawSamplesPerPixel(machine->port, image);
    return int(std::ceil(std::max({samples.across, samples.down, 1.0})));
}

PDScanSmoother::PDScanSmoother(int factor) {
    constexpr int kMaxHalvings = 2;
    for (; factor >= 4 && halvings_ < kMaxHalvings; factor /= 2) halvings_++;
    if (factor < 4) passes_ = factor / 2 + (factor == 3);
}

void PDScanSmoother::Rows::SetSize(int32_t newWidth, int32_t newHeight) {
    width = newWidth;
    height = newHeight;
    bytes.resize((size_t(width) + 2) * size_t(height) + 8); // Spread writes eight samples at once
}

void PDScanSmoother::Spread(const DRWPixelMap& scan) {
    const uint8_t inverse = InverseOf(scan);
    rows_.SetSize(scan.right, scan.bottom - scan.top);
    for (int32_t y = 0; y < rows_.height; y++) {
        const uint8_t* bits = static_cast<const uint8_t*>(scan.data) + int64_t(y) * scan.rowBytes;
        uint8_t* row = rows_.Row(y);
        for (int32_t x = 0; x < rows_.width; x += 8) memcpy(row + x, kSpread[*bits++ ^ inverse].data(), 8);
        rows_.CloseRow(y);
    }
}

// Converts the bits of a scan to gray bytes, and reduces the scan to half its width and height. An odd last
// column or row counts twice.
void PDScanSmoother::SpreadHalved(const DRWPixelMap& scan) {
    const uint8_t inverse = InverseOf(scan);
    const int32_t count = scan.bottom - scan.top, lastByte = (scan.right - 1) / 8;
    const int lastBit = 7 - (scan.right - 1) % 8;
    const uint32_t beyond = scan.right % 2 ? 1u << (lastBit - 1) : 0; // the bit after the last column
    rows_.SetSize((scan.right + 1) / 2, (count + 1) / 2);
    for (int32_t y = 0; y < rows_.height; y++) {
        const uint8_t* upper = static_cast<const uint8_t*>(scan.data) + int64_t(2 * y) * scan.rowBytes;
        const uint8_t* lower = 2 * y + 1 < count ? upper + scan.rowBytes : upper;
        uint8_t* row = rows_.Row(y);
        for (int32_t i = 0; i <= lastByte; i++) {
            uint32_t above = upper[i] ^ inverse, below = lower[i] ^ inverse;
            if (i == lastByte && beyond) {
                above = (above & ~beyond) | (above >> 1 & beyond);
                below = (below & ~beyond) | (below >> 1 & beyond);
            }
            const uint32_t gray = ToGray(kPairs[above] + kPairs[below]);
            memcpy(row + 4 * i, &gray, sizeof gray);
        }
        rows_.CloseRow(y);
    }
}

// Reduces the gray scan to half its width and height. An odd last column or row counts twice.
void PDScanSmoother::Halve() {
    others_.SetSize((rows_.width + 1) / 2, (rows_.height + 1) / 2);
    for (int32_t y = 0; y < others_.height; y++) {
        const uint8_t *upper = rows_.Row(2 * y), *lower = rows_.NearestRow(2 * y + 1);
        uint8_t* row = others_.Row(y);
        for (int32_t x = 0; x < others_.width; x++)
            row[x] = uint8_t((upper[2 * x] + upper[2 * x + 1] + lower[2 * x] + lower[2 * x + 1] + 2) / 4);
        others_.CloseRow(y);
    }
    std::swap(rows_, others_);
}

void PDScanSmoother::Soften() {
    const int32_t width = rows_.width;
    others_.SetSize(width, rows_.height);
    for (int32_t y = 0; y < rows_.height; y++) {
        const uint8_t *above = rows_.NearestRow(y - 1), *from = rows_.Row(y),
                      *below = rows_.NearestRow(y + 1);
        uint8_t* __restrict row = others_.Row(y);
        for (int32_t x = 0; x < width; x++)
            row[x] = uint8_t((from[x - 1] + from[x + 1] + above[x] + below[x] + 4 * from[x]) / 8);
        others_.CloseRow(y);
    }
    std::swap(rows_, others_);
}

void PDScanSmoother::Draw(DRWPort* port, const DRWPixelMap& scan, int32_t height, uint32_t flags) {
    halvings_ > 0 ? SpreadHalved(scan) : Spread(scan);
    for (int i = 1; i < halvings_; i++) Halve();
    for (int i = 0; i < passes_; i++) Soften();

    // The first and the last rows of a band lack neighbors. They are left out here, and drawn with the band
    // before or after this one, which also has their neighbors.
    const int32_t spare = std::min(passes_, (kBandRows >> halvings_) / 2);
    const int32_t first = scan.top > 0 ? spare : 0, last = rows_.height - (scan.bottom < height ? spare : 0);
    DRWPixelMap gray = scan;
    gray.top = (scan.top >> halvings_) + first;
    gray.bottom = (scan.top >> halvings_) + last;
    gray.right = rows_.width;
    gray.data = rows_.Row(first);
    gray.rowBytes = rows_.width + 2;
    gray.bitsPerPixel = 8;
    gray.decode = nullptr;
    const int32_t halved = ((height - 1) >> halvings_) + 1;
    const FloatMatrix matrix = {1.0f / float(rows_.width), 0, 0, -1.0f / float(halved), 0, 1};
    DRWImage(port, &gray, &matrix, flags);
}
