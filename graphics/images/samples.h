// The samples of an image: first as plain bytes, which can be averaged, then as colors.
// Internal to graphics.
#pragma once

#include "graphics/color.h"
#include "graphics/memory.h"

namespace graphics {

// Samples number `first` to `first` + `count` of a row of 1, 2 or 4 bits as bytes, times `scale`.
void UnpackSamples(const uint8_t* row, int bits, int64_t first, int64_t count, int scale, uint8_t* bytes);

// Reads rows of any depth as bytes, one for each channel of a pixel. Only the columns asked for
// are looked at.
class SampleReader {
public:
    // `palette` is null or has 256 colors, for every index that there is.
    SampleReader(const DRWPixelMap& image, const Rgb* palette, const DRWMemObj* memory);

    int Channels() const { return channels_; }
    // The bytes of the columns from `first` on, valid until the next call.
    const uint8_t* Row(int32_t y, int32_t first, int32_t count);
    // In nanoseconds. Black and white samples are unpacked eight at a time, others one by one.
    int64_t TimeForSample() const { return bits_ < 8 && (bits_ > 1 || palette_) ? 6 : palette_ ? 2 : 1; }

private:
    const DRWPixelMap& image_;
    const Rgb* palette_;
    int channels_; // gray 1, colors 3, CMYK 4
    int bits_;     // of a sample
    Vector<uint8_t> row_;
};

// Whether the record describes something that can be drawn, and its rows lie in memory.
bool IsImage(const DRWPixelMap& image);

// Bytes of a row of pixels into the device's colors, by the image's Decode.
class ColorReader {
public:
    ColorReader(const DRWPixelMap& image, bool calibrated, const Calibrations& calibrations,
                const DRWDeviceColors& device);

    void Convert(const uint8_t* bytes, int32_t count, Rgb* colors) const;
    int64_t TimeForPixel() const { return way_ == Way::Gray || way_ == Way::Plain ? 1 : 5; } // nanoseconds

private:
    enum class Way { Gray, Plain, Inks, Cie, Lab };
    Way way_ = Way::Plain;
    const DRWDeviceColors& device_;
    CieTransform toDevice_;
    Rgb grays_[256];         // Gray: the color of each byte
    uint8_t levels_[3][256]; // Plain: red, green and blue
    float values_[4][256];   // else: areas of ink, linear components, parts of Lab
};

// The colors of all indexes: of the image's palette, through its Decode.
void ReadPalette(const DRWPixelMap& image, bool calibrated, const Calibrations& calibrations,
                 const DRWDeviceColors& device, Rgb palette[256]);

} // namespace graphics
