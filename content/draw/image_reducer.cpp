/*
 * Shrinks an image while it is read from a stream, holding one full-size row at a time. Read adds
 * the rows of a block into column sums, from which WriteMeans makes one output row. The count of
 * remaining rows carries over between calls, so they must continue on the same stream.
 */
#include "content/draw/image_reducer.h"

#include <algorithm>
#include <array>

// Rounds up, so that a partial block at the edge counts: 10 samples in parts of 4 give 3.
static int32_t Parts(int32_t whole, int part) { return (whole - 1) / part + 1; }

bool PDImageReducer::CanReduce(const PDImageRec& image) {
    return image.bitsPerComponent == 8 && image.samplesAre == PDImageRec::Plain && !image.imageMask;
}

PDImageSize PDImageReducer::SizeOf(const PDImageRec& image, int reduction) {
    // Unreduced samples may be smaller than a byte, so the row size comes from the image.
    if (reduction == 1) return {image.width, image.height, image.bytesPerRow};
    const int32_t width = Parts(image.width, reduction);
    return {width, Parts(image.height, reduction), width * image.samplesPerPixel};
}

PDImageReducer::PDImageReducer(const PDImageRec& image, int reduction)
    : reduction_(reduction), components_(image.samplesPerPixel), width_(image.width), rowsLeft_(image.height),
      row_(size_t(image.bytesPerRow)), sums_(size_t(image.bytesPerRow)) {}

int32_t PDImageReducer::Read(RTStm* stm, uint8_t* rows, int32_t count) {
    const int32_t rowBytes = Parts(width_, reduction_) * components_;
    for (int32_t done = 0; done < count; done++, rows += rowBytes) {
        const int wanted = std::min(rowsLeft_, reduction_);
        int rowCount = 0;
        std::ranges::fill(sums_, 0);
        while (rowCount < wanted &&
               RTStmRead(row_.data(), 1, int32_t(row_.size()), stm) == int32_t(row_.size()))
            AddUp(row_.data()), rowCount++;
        // An incomplete row is dropped, and a block with fewer rows is averaged over those that
        // arrived.
        if (rowCount == 0) return done;
        switch (components_) {
        case 1: WriteMeans<1>(rows, rowCount); break;
        case 3: WriteMeans<3>(rows, rowCount); break;
        default: WriteMeans<4>(rows, rowCount);
        }
        rowsLeft_ -= rowCount;
    }
    return count;
}

// 16 bits suffice: with kMaxReduction rows, a sum is at most 16 * 255 = 4080.
void PDImageReducer::AddUp(const uint8_t* row) {
    for (size_t i = 0; i < sums_.size(); i++) sums_[i] = uint16_t(sums_[i] + row[i]);
}

template <int kComponents> void PDImageReducer::WriteMeans(uint8_t* row, int rowCount) const {
    const uint16_t* sum = sums_.data();
    for (int32_t left = width_; left > 0; left -= reduction_) {
        // The last block may be narrower, so the divisor counts only the samples added.
        const int columns = std::min(left, reduction_), samples = columns * rowCount;
        std::array<uint32_t, kComponents> totals;
        totals.fill(uint32_t(samples) / 2); // so that the division rounds
        for (int i = 0; i < columns; i++)
            for (uint32_t& total : totals) total += *sum++;
        for (const uint32_t total : totals) *row++ = uint8_t(total / uint32_t(samples));
    }
}
