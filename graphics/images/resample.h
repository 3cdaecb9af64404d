// Rows of samples to lines of pixels: reductions average everything that a pixel covers,
// enlargements interpolate between samples or keep their edges sharp.
// Internal to graphics.
#pragma once

#include "graphics/images/samples.h"

namespace graphics {

enum class Enlarge { Smooth, Sharp };

// The samples that make a pixel along one axis: from the first to the last, those in between
// with the weight 1.
struct Tap {
    int32_t first, last;
    float firstWeight, lastWeight; // the last one 0 when they are the same sample
    float Sum() const { return firstWeight + lastWeight + float(std::max(last - first - 1, 0)); }
};

// Pixels along one axis of an image, counted from where it begins.
struct Axis {
    double begin;      // where pixel 0 begins, in samples
    double perPixel;   // samples
    int32_t low, high; // the samples that there are
    Enlarge enlarge;

    bool IsSmooth() const { return perPixel < 1 && enlarge == Enlarge::Smooth; }
    bool IsPlain() const { return perPixel == 1 && begin == std::floor(begin); }
    Tap At(int64_t pixel) const;
};

// Makes the lines of a picture from its rows, which may come in several bands.
class Resampler {
public:
    explicit Resampler(const DRWMemObj* memory)
        : taps_(Allocator<Tap>(memory)), whole_(Allocator<uint16_t>(memory)), sums_(Allocator<float>(memory)),
          line_(Allocator<uint8_t>(memory)) {}

    // The pixels of every line: number `first` and on, or back from there.
    void SetColumns(const Axis& columns, int64_t first, int32_t count, bool backwards);

    // The line of the picture as bytes, one for each channel; null when it needs rows of the next
    // band. `more` tells whether there is one. A line that was begun is then finished.
    const uint8_t* Line(int64_t index, const Axis& rows, SampleReader& samples, bool more);

private:
    void AddRows(SampleReader& samples, double from, double to, double perPixel);
    void Reduce(int channels);

    // Columns
    Vector<Tap> taps_;
    int32_t firstSample_ = 0, sampleCount_ = 0; // that the taps reach
    bool plain_ = false;                        // a sample for each pixel

    // The line being made: for each sample column the weighted sum of its rows.
    Vector<uint16_t> whole_; // rows that count fully
    Vector<float> sums_;
    float weight_ = 0;
    int64_t begun_ = -1; // the line whose sums wait for the next band
    double reached_ = 0; // how far into it, in pixels
    Vector<uint8_t> line_;
};

} // namespace graphics
