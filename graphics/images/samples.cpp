/*
 * Turns packed image samples into device colors in two steps. SampleReader unpacks a row to one
 * byte for each channel, and ColorReader looks those bytes up in tables that its constructor has
 * filled, so that Decode and gamma are calculated once for each byte value and not for each pixel.
 * Indexed images go the other way round: ReadPalette sends the palette through a ColorReader
 * first, and SampleReader then replaces indexes by finished colors. The readers repeat none of the
 * checks in IsImage, so an image has to meet them beforehand.
 */
#include "graphics/images/samples.h"

#include <array>
#include <cstring>

namespace graphics {

namespace {

int ChannelsOf(int kind) { return kind == kDRWGray ? 1 : kind == kDRWCMYK ? 4 : 3; }
bool IsIndexed(const DRWPixelMap& image) { return image.paletteCount > 0 && image.palette; }

// Returns whether the image has one of the pixel formats that only devices have: RGB with 16 or 32 bits for
// each pixel (see DRWPixelMap).
bool IsDevicePixels(const DRWPixelMap& image) {
    return image.kind == kDRWRGB && !IsIndexed(image) &&
           (image.bitsPerPixel == 16 || image.bitsPerPixel == 32);
}

int SampleBits(const DRWPixelMap& image) {
    // An index is one sample that fills the whole pixel. Device pixels give 16 / 3 = 5 or 32 / 3 =
    // 10 here. Neither is 8, so SampleReader::Row does not mistake them for plain bytes.
    return IsIndexed(image) ? image.bitsPerPixel : image.bitsPerPixel / ChannelsOf(image.kind);
}

// For each possible byte, its eight 1-bit samples as bytes that are 0 or 255.
constexpr auto kSpread = [] {
    std::array<std::array<uint8_t, 8>, 256> table{};
    for (int byte = 0; byte < 256; ++byte)
        for (int i = 0; i < 8; ++i) table[byte][i] = byte & (0x80 >> i) ? 255 : 0;
    return table;
}();

} // namespace

// Goes sample by sample up to a byte boundary, then takes whole bytes from kSpread if it can, and
// finishes the rest one by one.
void UnpackSamples(const uint8_t* row, int bits, int64_t first, int64_t count, int scale, uint8_t* bytes) {
    const int perByte = 8 / bits, mask = (1 << bits) - 1;
    int64_t i = 0;
    auto one = [&] {
        const int64_t sample = first + i;
        // The first sample of a byte is in its highest bits. With 2 bits, sample 5 is the second
        // one in byte 1, and the shift is 8 - 2 - 1 * 2 = 4.
        const int shift = 8 - bits - int(sample % perByte) * bits;
        bytes[i++] = uint8_t((row[sample / perByte] >> shift & mask) * scale);
    };
    if (bits == 1 && scale == 255) {
        while (i < count && (first + i) % 8 != 0) one();
        for (; i + 8 <= count; i += 8) std::memcpy(bytes + i, kSpread[row[(first + i) / 8]].data(), 8);
    }
    while (i < count) one();
}

bool IsImage(const DRWPixelMap& image) {
    if (!image.data || image.right <= image.left || image.bottom <= image.top) return false;
    const int64_t width = int64_t(image.right) - image.left;
    // The width limit keeps four channels for each pixel within int32_t. A row of 10 pixels with 1
    // bit needs (10 + 7) / 8 = 2 bytes.
    if (width > INT32_MAX / 4 || image.rowBytes < (width * image.bitsPerPixel + 7) / 8) return false;
    if (image.kind < kDRWGray || image.kind > kDRWLab) return false;
    if (IsDevicePixels(image)) return true;
    const int bits = SampleBits(image), channels = IsIndexed(image) ? 1 : ChannelsOf(image.kind);
    // The product exposes a remainder that the division in SampleBits dropped: 25 bits for RGB
    // give 8 * 3 = 24.
    return bits * channels == image.bitsPerPixel && (bits == 1 || bits == 2 || bits == 4 || bits == 8);
}

SampleReader::SampleReader(const DRWPixelMap& image, const Rgb* palette, const DRWMemObj* memory)
    : image_(image), palette_(palette), channels_(palette ? 3 : ChannelsOf(image.kind)),
      bits_(SampleBits(image)), row_(Allocator<uint8_t>(memory)) {}

const uint8_t* SampleReader::Row(int32_t y, int32_t first, int32_t count) {
    const uint8_t* row =
        static_cast<const uint8_t*>(image_.data) + (int64_t(y) - image_.top) * image_.rowBytes;
    first -= image_.left;
    // Such samples are bytes already, so the result points into the image itself and row_ stays
    // unused.
    if (!palette_ && bits_ == 8) return row + int64_t(first) * channels_;

    const size_t size = size_t(count) * channels_;
    if (row_.size() < size) row_.resize(size);
    uint8_t* bytes = row_.data();
    auto colors = [&](auto&& color) {
        for (int32_t i = 0; i < count; ++i) {
            const Rgb rgb = color(i);
            *bytes++ = uint8_t(rgb >> 16);
            *bytes++ = uint8_t(rgb >> 8);
            *bytes++ = uint8_t(rgb);
        }
    };
    if (IsDevicePixels(image_)) {
        const int size4 = image_.bitsPerPixel / 8;
        colors([&](int32_t i) -> Rgb {
            uint32_t pixel = 0;
            std::memcpy(&pixel, row + (int64_t(first) + i) * size4, size_t(size4));
            return size4 == 4 ? pixel : FromRgb565(uint16_t(pixel));
        });
    } else if (palette_) {
        // The indexes are stored at the end of the buffer. The colors fill it from the start, and overwrite
        // only indexes that were already used.
        uint8_t* indexes = bytes + size - count;
        if (bits_ == 8)
            std::memcpy(indexes, row + first, size_t(count));
        else
            UnpackSamples(row, bits_, first, count, 1, indexes);
        // With 10 pixels the indexes are in bytes 20 to 29. The last pixel reads byte 29 before it
        // writes bytes 27 to 29.
        colors([&](int32_t i) { return palette_[indexes[i]]; });
    } else {
        // The scale stretches the largest sample to 255: it is 255, 85 or 17 for 1, 2 or 4 bits.
        UnpackSamples(row, bits_, int64_t(first) * channels_, int64_t(size), 255 / ((1 << bits_) - 1), bytes);
    }
    return row_.data();
}

// Picks the way from the kind of color and fills only the table that Convert reads for it.
// `device` is kept by reference, so it must outlive the reader.
ColorReader::ColorReader(const DRWPixelMap& image, bool calibrated, const Calibrations& calibrations,
                         const DRWDeviceColors& device)
    : device_(device), toDevice_(calibrations.ToDevice(image.kind, device)) {
    if (image.kind == kDRWRGB && !calibrated && !image.decode) {
        way_ = Way::Unchanged; // needs no tables, which would take most of the time for a small image
        return;
    }
    const Fixed* range = calibrations.lab.range;
    const double lab[4][2] = {{0, 100},
                              {FixedToDouble(range[0]), FixedToDouble(range[1])},
                              {FixedToDouble(range[2]), FixedToDouble(range[3])}};
    // Returns the value of a color component for a byte of the image, as its Decode array says.
    auto value = [&](int channel, int byte) {
        double low = image.kind == kDRWLab ? lab[channel][0] : 0,
               high = image.kind == kDRWLab ? lab[channel][1] : 1;
        double from = low, to = high;
        if (image.decode)
            from = FixedToDouble(image.decode[2 * channel]),
            to = FixedToDouble(image.decode[2 * channel + 1]);
        // A Decode array of 1 and 0 inverts: byte 51 becomes 1 - 51 / 255 = 0.8. Unlike
        // std::clamp, this is also defined if `low` exceeds `high`.
        return std::max(low, std::min(high, from + byte * (to - from) / 255));
    };

    if (image.kind == kDRWGray) {
        way_ = Way::Gray;
        const double gamma = std::max(FixedToDouble(calibrations.gray.gamma), 0.0);
        for (int byte = 0; byte < 256; ++byte) {
            const double x = value(0, byte);
            // A gamma of zero or less counts as 1. Without calibration, the multiplication copies
            // the level to red, green and blue: 0.5 becomes 128 and then 0x808080.
            grays_[byte] = calibrated ? device.Encode(toDevice_({std::pow(x, gamma > 0 ? gamma : 1), 0, 0}))
                                      : uint32_t(x * 255 + 0.5) * 0x010101;
        }
        return;
    }
    if (image.kind == kDRWCMYK) {
        way_ = Way::Inks;
    } else if (image.kind == kDRWLab) {
        way_ = Way::Lab;
    } else if (calibrated) {
        way_ = Way::Cie;
    }
    for (int channel = 0; channel < ChannelsOf(image.kind); ++channel) {
        const double gamma = std::max(FixedToDouble(calibrations.rgb.gamma[channel % 3]), 0.0);
        for (int byte = 0; byte < 256; ++byte) {
            const double x = value(channel, byte);
            float& result = values_[channel][byte];
            switch (way_) {
            case Way::Plain: levels_[channel][byte] = uint8_t(x * 255 + 0.5); break;
            case Way::Inks: result = DotArea(channel, float(x)); break;
            case Way::Cie: result = float(std::pow(x, gamma > 0 ? gamma : 1)); break;
            case Way::Lab:
                // The divisor for b is negative so that Convert only has to add: the L term alone
                // leads to Y, and together with the a or b term to X or Z.
                result = float(channel == 0 ? (x + 16) / 116 : channel == 1 ? x / 500 : x / -200);
                break;
            case Way::Unchanged:
            case Way::Gray: break;
            }
        }
    }
}

void ColorReader::Convert(const uint8_t* bytes, int32_t count, Rgb* colors) const {
    if (way_ == Way::Unchanged) {
        for (int32_t i = 0; i < count; ++i, bytes += 3) colors[i] = MakeRgb(bytes[0], bytes[1], bytes[2]);
        return;
    }
    if (way_ == Way::Gray) {
        for (int32_t i = 0; i < count; ++i) colors[i] = grays_[bytes[i]];
        return;
    }
    if (way_ == Way::Plain) {
        for (int32_t i = 0; i < count; ++i, bytes += 3)
            colors[i] = MakeRgb(levels_[0][bytes[0]], levels_[1][bytes[1]], levels_[2][bytes[2]]);
        return;
    }
    // CMYK, calibrated and Lab colors take longer to convert. So the color of a pixel is used again if the
    // next pixel has the same bytes.
    const size_t size = way_ == Way::Inks ? 4 : 3;
    for (int32_t i = 0; i < count; ++i, bytes += size) {
        if (i > 0 && std::memcmp(bytes, bytes - size, size) == 0) {
            colors[i] = colors[i - 1];
            continue;
        }
        const float a = values_[0][bytes[0]], b = values_[1][bytes[1]], c = values_[2][bytes[2]];
        if (way_ == Way::Inks) {
            const float areas[4] = {a, b, c, values_[3][bytes[3]]};
            colors[i] = DotsColor(areas);
        } else {
            const Triple components =
                way_ == Way::Cie ? Triple{a, b, c} : Triple{LabCurve(a + b), LabCurve(a), LabCurve(a + c)};
            colors[i] = device_.Encode(toDevice_(components));
        }
    }
}

void ReadPalette(const DRWPixelMap& image, bool calibrated, const Calibrations& calibrations,
                 const DRWDeviceColors& device, Rgb palette[256]) {
    // Converts the palette like a row of pixels, but without the Decode array, which applies to the indexes.
    const int32_t count = std::min(image.paletteCount, 256);
    const int channels = ChannelsOf(image.kind);
    uint8_t entries[256 * 4];
    const uint8_t* bytes = static_cast<const uint8_t*>(image.palette);
    if (channels == 3) {
        // Entries with three channels take four bytes, and the color is in the last three. Convert
        // expects them without the gap. Gray and CMYK entries are already packed.
        for (int32_t i = 0; i < count; ++i) std::copy_n(bytes + 4 * i + 1, 3, entries + 3 * i);
        bytes = entries;
    }
    DRWPixelMap plain = image;
    plain.decode = nullptr;
    Rgb colors[256];
    ColorReader(plain, calibrated, calibrations, device).Convert(bytes, count, colors);

    const int last = (1 << image.bitsPerPixel) - 1;
    double from = 0, to = last;
    if (image.decode) from = FixedToDouble(image.decode[0]), to = FixedToDouble(image.decode[1]);
    for (int sample = 0; sample < 256; ++sample) {
        const double index = from + sample * (to - from) / last;
        // Without a Decode array, the index is the sample itself. An index beyond the palette
        // takes the last color: with 10 entries, sample 12 gives colors[9].
        palette[sample] = colors[int(std::clamp(index, 0.0, double(count - 1)) + 0.5)];
    }
}

} // namespace graphics
