// Reduces a photo while it is decoded: each sample of the result is the mean of a square of samples.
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
    static constexpr int kMaxReduction = 16; // the sums of so many samples fit

    // The samples have 8 bits for each component, and are colors.
    static bool CanReduce(const PDImageRec& image);

    static PDImageSize SizeOf(const PDImageRec& image, int reduction);

    PDImageReducer(const PDImageRec& image, int reduction);

    // Writes this many reduced rows, and returns how many there were.
    int32_t Read(RTStm* stm, uint8_t* rows, int32_t count);

private:
    void AddUp(const uint8_t* row);
    void WriteMeans(uint8_t* row, int rowCount) const;

    const int reduction_, components_;
    const int32_t width_;
    int32_t rowsLeft_; // of the image, still to be read
    PDBytes row_;
    std::vector<uint16_t> sums_; // of the columns
};
