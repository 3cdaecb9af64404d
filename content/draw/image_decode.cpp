// Applies the Decode array of an image to its samples, for print jobs that cannot pass the array on.
#include "content/draw/image_record.h"

#include <algorithm>

namespace {

// Returns the value to which the default Decode array maps the largest sample.
Fixed Largest(const PDImageRec* image) {
    // With 4 bits, an index goes up to 15, while other samples go up to 1.0.
    return image->samplesAre == PDImageRec::Indexes ? IntToFixed((1 << image->bitsPerComponent) - 1)
                                                    : kFixedOne;
}

bool AllPairsAre(const PDImageRec* image, Fixed from, Fixed to) {
    for (int i = 0; i < image->samplesPerPixel; i++)
        if (image->decode[2 * i] != from || image->decode[2 * i + 1] != to) return false;
    return true;
}

} // namespace

bool PDImageDecodeIsIdentity(const PDImageRec* image) {
    return !image->hasDecode || AllPairsAre(image, 0, Largest(image));
}

void PDImageDecodeSamples(const PDImageRec* image, uint8_t* bytes, int32_t length) {
    if (PDImageDecodeIsIdentity(image)) return;
    // A reversed array amounts to flipping every bit, whatever the depth: 4-bit sample 3 becomes
    // 12, which is 15 - 3.
    if (AllPairsAre(image, Largest(image), 0)) {
        std::transform(bytes, bytes + length, bytes, [](uint8_t byte) { return uint8_t(~byte); });
        return;
    }
    const int bits = image->bitsPerComponent, most = (1 << bits) - 1;
    // Values up to 1.0 are scaled by 1 << bits, and the clamp brings the top back into range. With
    // 8 bits and the pair 0 0.5, the step is 32768 / 255 = 128, and sample 255 becomes 128 * 255 *
    // 256 >> 16 = 127.
    const int scale = image->samplesAre == PDImageRec::Indexes ? 1 : 1 << bits;
    uint8_t decoded[4][256];
    for (int i = 0; i < image->samplesPerPixel; i++) {
        const int64_t from = image->decode[2 * i], step = (image->decode[2 * i + 1] - from) / most;
        for (int sample = 0; sample <= most; sample++)
            decoded[i][sample] = uint8_t(std::clamp<int64_t>((from + sample * step) * scale >> 16, 0, most));
    }
    // Each row starts at a new byte. An incomplete row at the end is left as it is.
    for (uint8_t* row = bytes; row + image->bytesPerRow <= bytes + length; row += image->bytesPerRow) {
        const int64_t samples = int64_t(image->width) * image->samplesPerPixel;
        for (int64_t i = 0; i < samples; i++) {
            uint8_t& byte = row[i * bits / 8];
            // Samples are packed from the high bits down. With 2 bits, sample 5 is in byte 1 at
            // shift 8 - 2 - 2 = 4.
            const int shift = 8 - bits - int(i * bits % 8);
            const int sample = byte >> shift & most;
            byte = uint8_t((byte & ~(most << shift)) | decoded[i % image->samplesPerPixel][sample] << shift);
        }
    }
}
