#include "graphics/images/resample.h"

#include "platform/control/wide.h"

#include <cstring>
#include <utility>

namespace graphics {

namespace {
typedef float Float4 __attribute__((vector_size(16)));
typedef int32_t Int4 __attribute__((vector_size(16)));
typedef uint8_t Bytes16 __attribute__((vector_size(16)));
// The number of unused elements at the end of line_ and sums_. They are needed because Reduce always reads
// and writes four channels for a pixel, even if the image has fewer.
constexpr size_t kSpare = 3;

Float4 Load4(const float* values) {
    Float4 four;
    std::memcpy(&four, values, sizeof four);
    return four;
}

// Rounds `x` if it differs from a whole number only by a rounding error.
double Snap(double x) {
    const double nearest = std::floor(x + 0.5);
    return std::abs(x - nearest) < 1.0 / 1024 ? nearest : x;
}
} // namespace

Tap Axis::At(int64_t pixel) const {
    auto limited = [&](double sample) { return int32_t(std::clamp<double>(sample, low, high - 1)); };
    if (IsSmooth()) {
        const double middle = begin + (double(pixel) + 0.5) * perPixel - 0.5, sample = std::floor(middle);
        const float part = float(middle - sample);
        const Tap tap = {limited(sample), limited(sample + 1), 1 - part, part};
        return tap.first == tap.last ? Tap{tap.first, tap.first, 1, 0} : tap;
    }
    const double from = Snap(begin + double(pixel) * perPixel),
                 to = Snap(begin + double(pixel + 1) * perPixel);
    const int32_t first = limited(std::floor(from)), last = limited(std::ceil(to) - 1);
    if (first >= last) return {first, first, 1, 0};
    return {first, last, float(first + 1 - std::max<double>(from, low)),
            float(std::min<double>(to, high) - last)};
}

void Resampler::SetColumns(const Axis& columns, int64_t first, int32_t count, bool backwards) {
    taps_.clear();
    taps_.reserve(size_t(count));
    for (int32_t i = 0; i < count; ++i) taps_.push_back(columns.At(backwards ? first - i : first + i));
    const auto [low, high] = std::minmax({taps_.front().first, taps_.back().first});
    firstSample_ = low;
    sampleCount_ = std::max(high, std::max(taps_.front().last, taps_.back().last)) + 1 - low;
    for (Tap& tap : taps_) tap.first -= low, tap.last -= low;
    plain_ = columns.IsPlain() && !backwards && sampleCount_ == count;
    begun_ = -1;
}

// Adds the rows between the coordinates `from` and `to` to the sums of the columns. Rows that lie only partly
// between these coordinates have a smaller weight.
VELX_WIDE void Resampler::AddRows(SampleReader& samples, double from, double to, double perPixel) {
    const size_t size = size_t(sampleCount_) * size_t(samples.Channels());
    const float unit = float(1 / perPixel);
    float* sums = sums_.data();
    auto add = [&](int32_t row, double part) {
        const uint8_t* bytes = samples.Row(row, firstSample_, sampleCount_);
        const float weight = float(part) * unit;
        for (size_t i = 0; i < size; ++i) sums[i] += weight * float(bytes[i]);
    };
    weight_ += float(to - from) * unit;

    int32_t row = int32_t(std::floor(from));
    if (from > row) {
        add(row, std::min<double>(to, row + 1) - from);
        ++row;
    }
    // Rows that lie completely between `from` and `to` are first added up as 16-bit numbers, which is faster.
    // Such a number can hold the sum of 256 rows.
    while (row + 1 <= to) {
        const int32_t end = int32_t(std::min(std::floor(to), row + 256.0));
        if (end - row == 1) {
            add(row++, 1);
            continue;
        }
        uint16_t* whole = whole_.data();
        std::fill_n(whole, size, uint16_t(0));
        for (; row < end; ++row) {
            const uint8_t* bytes = samples.Row(row, firstSample_, sampleCount_);
            for (size_t i = 0; i < size; ++i) whole[i] = uint16_t(whole[i] + bytes[i]);
        }
        for (size_t i = 0; i < size; ++i) sums[i] += unit * float(whole[i]);
    }
    if (to > row) add(row, to - row);
}

// Computes the pixels of the line from `sums_`, which has a weighted sum of image rows for each column.
// Always writes four channels for a pixel. If the image has fewer, the next pixel overwrites the superfluous
// ones.
VELX_WIDE void Resampler::Reduce(int channels) {
    uint8_t* byte = line_.data();
    const float* sums = sums_.data();
    const float scale = 1 / weight_;
    for (const Tap& tap : taps_) {
        const float *first = sums + tap.first * channels, *last = sums + tap.last * channels;
        Float4 total = Load4(first) * tap.firstWeight + Load4(last) * tap.lastWeight;
        for (const float* next = first + channels; next < last; next += channels) total += Load4(next);
        total = total * (scale / tap.Sum()) + 0.5f;
        const auto words = Bytes16(__builtin_convertvector(total < 255 ? total : 255, Int4));
        const auto levels = __builtin_shufflevector(words, words, 0, 4, 8, 12);
        std::memcpy(byte, &levels, sizeof levels);
        byte += channels;
    }
}

const uint8_t* Resampler::Line(int64_t index, const Axis& rows, SampleReader& samples, bool more) {
    const int channels = samples.Channels();
    const size_t size = size_t(sampleCount_) * size_t(channels);
    line_.resize(taps_.size() * size_t(channels) + kSpare);
    sums_.resize(size + kSpare);
    whole_.resize(size);

    const Tap tap = rows.At(index);
    if (rows.IsSmooth()) {
        const double middle = rows.begin + (double(index) + 0.5) * rows.perPixel;
        if (more && middle > rows.high - 0.5) return nullptr; // the row below is in the next band
        const uint8_t* bytes = samples.Row(tap.first, firstSample_, sampleCount_);
        for (size_t i = 0; i < size; ++i) sums_[i] = tap.firstWeight * float(bytes[i]);
        bytes = samples.Row(tap.last, firstSample_, sampleCount_);
        for (size_t i = 0; i < size; ++i) sums_[i] += tap.lastWeight * float(bytes[i]);
        weight_ = 1;
    } else {
        double from = Snap(rows.begin + double(index) * rows.perPixel);
        if (more && from >= rows.high) return nullptr;
        if (plain_ && rows.IsPlain()) return samples.Row(tap.first, firstSample_, sampleCount_);
        const double to = Snap(from + rows.perPixel);
        if (std::exchange(begun_, -1) == index) {
            from += reached_ * rows.perPixel;
        } else {
            std::fill_n(sums_.begin(), size, 0.0f);
            weight_ = 0;
        }
        from = std::clamp<double>(Snap(from), rows.low, rows.high);
        AddRows(samples, from, std::clamp<double>(to, from, rows.high), rows.perPixel);
        if (more && to > rows.high) {
            begun_ = index;
            reached_ = (rows.high - rows.begin) / rows.perPixel - double(index);
            return nullptr;
        }
        if (!(weight_ > 0)) AddRows(samples, tap.first, tap.first + 1, 1); // the line is outside the rows
    }
    Reduce(channels);
    return line_.data();
}

} // namespace graphics
