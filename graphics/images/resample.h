// Scales images: converts rows of samples to lines of pixels. If an image is reduced, each pixel is the
// average of all samples that it covers. If it is enlarged, samples are interpolated or keep sharp edges.
// Internal to graphics.
#pragma once

#include "graphics/images/samples.h"

namespace graphics {

enum class Enlarge { Smooth, Sharp };

// The samples along one axis from which a pixel is calculated. The pixel is the weighted average of the
// samples `first` to `last`. These two have the weights `firstWeight` and `lastWeight`. All samples between
// them have the weight 1.
struct Tap {
    int32_t first, last;
    float firstWeight, lastWeight; // lastWeight is 0 if `first` is also the last sample
    float Sum() const { return firstWeight + lastWeight + float(std::max(last - first - 1, 0)); }
};

// Where the pixels of a scaled image lie among its samples, along one axis.
struct Axis {
    double begin;      // where pixel 0 begins, in samples
    double perPixel;   // number of samples for each pixel
    int32_t low, high; // the available samples are `low` to `high` - 1
    Enlarge enlarge;

    bool IsSmooth() const { return perPixel < 1 && enlarge == Enlarge::Smooth; }
    bool IsPlain() const { return perPixel == 1 && begin == std::floor(begin); }
    Tap At(int64_t pixel) const;
};

// Scales an image whose rows can come in several bands. A line is a row of the scaled image.
class Resampler {
public:
    explicit Resampler(const DRWMemObj* memory)
        : taps_(Allocator<Tap>(memory)), whole_(Allocator<uint16_t>(memory)), sums_(Allocator<float>(memory)),
          line_(Allocator<uint8_t>(memory)) {}

    // Sets which pixels of a line the function Line returns: `count` pixels, from the pixel `first` to the
    // right. If `backwards` is true, they go from the pixel `first` to the left.
    void SetColumns(const Axis& columns, int64_t first, int32_t count, bool backwards);

    // Returns the line `index` of the scaled image, as one byte for each channel of a pixel. `samples` has a
    // band of the image, and `more` says whether another band follows. If the line also needs rows of the
    // next band, returns null. Then call this function again with the next band.
    const uint8_t* Line(int64_t index, const Axis& rows, SampleReader& samples, bool more);

private:
    void AddRows(SampleReader& samples, double from, double to, double perPixel);
    void Reduce(int channels);

    // SetColumns sets the members from here to `plain_`.
    Vector<Tap> taps_;
    int32_t firstSample_ = 0, sampleCount_ = 0; // the samples that the taps use
    bool plain_ = false;                        // whether each pixel is exactly one sample

    // The line of the scaled image that is being calculated. For each column, `sums_` has the weighted sum of
    // the image rows so far. Image rows that lie completely inside the line all have the same weight. So they
    // are first added up as integers in `whole_`, which is faster.
    Vector<uint16_t> whole_; // the sum of up to 256 rows
    Vector<float> sums_;
    float weight_ = 0;
    int64_t begun_ = -1; // the line that also needs rows of the next band, or -1
    double reached_ = 0; // how much of the line `begun_` is done, from 0 to 1
    Vector<uint8_t> line_;
};

} // namespace graphics
