// Makes a photo smaller while it is decoded. Each sample of the result is the mean of a square of samples.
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

    // Returns whether an image can be reduced: its samples must have 8 bits for each component, and be
    // colors, not indexes into a table.
    static bool CanReduce(const PDImageRec& image);

    static PDImageSize SizeOf(const PDImageRec& image, int reduction);

    PDImageReducer(const PDImageRec& image, int reduction);

    // Reads the image from `stm` and writes up to `count` reduced rows. Returns the number of rows that were
    // written.
    int32_t Read(RTStm* stm, uint8_t* rows, int32_t count);

private:
    void AddUp(const uint8_t* row);
    void WriteMeans(uint8_t* row, int rowCount) const;

    const int reduction_, components_;
    const int32_t width_;
    int32_t rowsLeft_; // rows of the image that were not read yet
    PDBytes row_;
    std::vector<uint16_t> sums_; // the sum of each column
};
