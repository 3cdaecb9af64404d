// Makes a photo smaller while it is decoded, by averaging blocks of neighboring samples.
// Internal to content/draw.
#pragma once

#include "content/draw/image_record.h"
#include "support/files/stream.h"

struct PDImageSize {
    int32_t width, height, rowBytes;
    int64_t Bytes() const { return int64_t(height) * rowBytes; }
};

class PDImageReducer {
public:
    static constexpr int kMaxReduction = 16; // samples across and down that become a single one

    // Returns whether an image can be reduced to fewer samples. This is possible if its samples are colors
    // with 8 bits for each component.
    static bool CanReduce(const PDImageRec& image);

    static PDImageSize SizeOf(const PDImageRec& image, int reduction);

    PDImageReducer(const PDImageRec& image, int reduction);

    // Reads the next rows of the image from `stm`, and reduces them: each block of neighboring samples
    // becomes a single sample, which is their average. Writes up to `count` rows of the reduced image to
    // `rows`, and returns the number of rows that were written.
    int32_t Read(RTStm* stm, uint8_t* rows, int32_t count);

private:
    void AddUp(const uint8_t* row);
    template <int kComponents> void WriteMeans(uint8_t* row, int rowCount) const;

    const int reduction_, components_;
    const int32_t width_;
    int32_t rowsLeft_;
    PDBytes row_;
    std::vector<uint16_t> sums_; // the sum of each column
};
