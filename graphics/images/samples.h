// Converts the samples of an image first to bytes, which can be averaged to scale the image, and then to
// colors.
// Internal to graphics.
#pragma once

#include "graphics/color.h"
#include "graphics/memory.h"

namespace graphics {

// Converts `count` samples of 1, 2 or 4 bits to bytes, from the sample `first` of `row` on, and multiplies
// them by `scale`.
void UnpackSamples(const uint8_t* row, int bits, int64_t first, int64_t count, int scale, uint8_t* bytes);

// Reads rows of an image with any number of bits. Each pixel becomes one byte for each channel.
class SampleReader {
public:
    // `palette` has 256 colors, or is null.
    SampleReader(const DRWPixelMap& image, const Rgb* palette, const DRWMemObj* memory);

    int Channels() const { return channels_; }
    // Returns the bytes of `count` pixels in the row `y`, from the column `first` on. The bytes are valid
    // until the next call.
    const uint8_t* Row(int32_t y, int32_t first, int32_t count);
    // Returns the estimated nanoseconds to read a sample.
    int64_t TimeForSample() const { return bits_ < 8 && (bits_ > 1 || palette_) ? 6 : palette_ ? 2 : 1; }

private:
    const DRWPixelMap& image_;
    const Rgb* palette_;
    int channels_; // 1 for gray, 4 for CMYK, 3 for other colors and palettes
    int bits_;     // bits in a sample
    Vector<uint8_t> row_;
};

// Returns whether `image` has data, a supported format and rows that are long enough.
bool IsImage(const DRWPixelMap& image);

// Converts the bytes of pixels to colors of the device, as the image's Decode array says.
class ColorReader {
public:
    ColorReader(const DRWPixelMap& image, bool calibrated, const Calibrations& calibrations,
                const DRWDeviceColors& device);

    void Convert(const uint8_t* bytes, int32_t count, Rgb* colors) const;
    int64_t TimeForPixel() const { return way_ <= Way::Plain ? 1 : 5; } // nanoseconds

private:
    enum class Way { Unchanged, Gray, Plain, Inks, Cie, Lab }; // the fast ones are first, up to Plain
    Way way_ = Way::Plain;
    const DRWDeviceColors& device_;
    CieTransform toDevice_;
    Rgb grays_[256];         // for Way::Gray: the color of each byte
    uint8_t levels_[3][256]; // for Way::Plain: red, green and blue of each byte
    float values_[4][256];   // for Inks: DotArea; for Cie: linear components; for Lab: terms of the formula
};

// Sets `palette` to the color of each value that a pixel of `image` can have.
void ReadPalette(const DRWPixelMap& image, bool calibrated, const Calibrations& calibrations,
                 const DRWDeviceColors& device, Rgb palette[256]);

} // namespace graphics
