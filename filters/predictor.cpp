#include "filters/predictor.h"

#include <algorithm>
#include <cstdlib>
#include <cstring>
#include <vector>

namespace filters {

namespace {

using Bytes = std::vector<uint8_t, RTAllocator<uint8_t>>;

constexpr int64_t kLongestRow = 1 << 26;

struct NoPredictor : Predictor {
    bool Apply(uint8_t**, int32_t*) override { return true; }
};

// --- TIFF -------------------------------------------------------------------

// Replaces each sample by its difference from the same component of the previous pixel, or does the reverse.
// The pixel before the first one of a row is 0. Unused bits in the last byte of a row remain unchanged.
class TiffPredictor : public Predictor {
public:
    TiffPredictor(const PredictorParams& params, int64_t rowBytes)
        : encode_(params.encode), bits_(params.bitsPerComponent), colors_(params.colors),
          rowBytes_(int32_t(rowBytes)), rowSamples_(int64_t{params.columns} * params.colors),
          left_(size_t(params.colors)), nextLeft_(left_) {}

    bool Apply(uint8_t** data, int32_t* length) override {
        uint8_t* at = *data;
        for (int32_t todo = *length; todo > 0;) {
            int32_t piece = std::min(todo, rowBytes_ - position_);
            bits_ == 8 ? ApplyToBytes(at, piece) : ApplyToBits(at, piece);
            at += piece;
            todo -= piece;
            position_ += piece;
            if (position_ == rowBytes_) {
                position_ = component_ = 0;
                std::fill(left_.begin(), left_.end(), uint8_t{0});
            }
        }
        return true;
    }

private:
    void ApplyToBytes(uint8_t* data, int32_t length) {
        int32_t first = std::min(length, colors_); // samples whose neighbor is in left_
        if (encode_) {
            KeepLast(data, length);
            for (int32_t i = length - 1; i >= colors_; i--) data[i] = uint8_t(data[i] - data[i - colors_]);
            for (int32_t i = 0; i < first; i++) data[i] = uint8_t(data[i] - left_[size_t(i)]);
        } else {
            for (int32_t i = 0; i < first; i++) data[i] = uint8_t(data[i] + left_[size_t(i)]);
            for (int32_t i = colors_; i < length; i++) data[i] = uint8_t(data[i] + data[i - colors_]);
            KeepLast(data, length);
        }
        left_.swap(nextLeft_);
    }

    // Stores the last pixel of the data in nextLeft_. If the data is shorter than a pixel, the pixel begins
    // with samples from left_.
    void KeepLast(const uint8_t* data, int32_t length) {
        int32_t fromData = std::min(length, colors_);
        auto next = std::copy(left_.begin() + fromData, left_.end(), nextLeft_.begin());
        std::copy(data + length - fromData, data + length, next);
    }

    void ApplyToBits(uint8_t* data, int32_t length) {
        const int mask = (1 << bits_) - 1;
        int64_t sample = int64_t{position_} * 8 / bits_;
        for (int32_t i = 0; i < length; i++) {
            for (int shift = 8 - bits_; shift >= 0 && sample < rowSamples_; shift -= bits_, sample++) {
                uint8_t& left = left_[size_t(component_)];
                int x = data[i] >> shift & mask;
                int result = (encode_ ? x - left : x + left) & mask;
                left = uint8_t(encode_ ? x : result);
                data[i] = uint8_t((data[i] & ~(mask << shift)) | result << shift);
                if (++component_ == colors_) component_ = 0;
            }
        }
    }

    bool encode_;
    int bits_;
    int32_t colors_;
    int32_t rowBytes_;
    int64_t rowSamples_;
    int32_t position_ = 0;  // in the row
    int32_t component_ = 0; // of the next sample, when samples are smaller than a byte
    Bytes left_, nextLeft_;
};

// --- PNG --------------------------------------------------------------------

enum RowType { None, Sub, Up, Average, Paeth, TypeCount };

inline uint8_t PaethOf(int a, int b, int c) {
    int fromA = std::abs(b - c), fromB = std::abs(a - c), fromC = std::abs(a + b - 2 * c);
    int nearer = fromB <= fromC ? b : c;
    return uint8_t(fromA <= fromB && fromA <= fromC ? a : nearer);
}

// Decodes a piece of a row. In memory, there is at least one pixel in front of `row` and `above`. `Distance`
// is the number of bytes in a pixel, or 0 for unusual sizes. It is a template parameter, so that the compiler
// can keep the last pixel in registers.
template <int Distance>
void DecodeRow(int type, const uint8_t* coded, uint8_t* row, const uint8_t* above, int32_t length,
               int32_t pixelBytes) {
    const int32_t back = Distance ? Distance : pixelBytes;
    switch (type) {
    case None: std::memcpy(row, coded, size_t(length)); break;
    case Sub:
        for (int32_t i = 0; i < length; i++) row[i] = uint8_t(coded[i] + row[i - back]);
        break;
    case Up:
        for (int32_t i = 0; i < length; i++) row[i] = uint8_t(coded[i] + above[i]);
        break;
    case Average:
        for (int32_t i = 0; i < length; i++) row[i] = uint8_t(coded[i] + (row[i - back] + above[i]) / 2);
        break;
    case Paeth:
        for (int32_t i = 0; i < length; i++)
            row[i] = uint8_t(coded[i] + PaethOf(row[i - back], above[i], above[i - back]));
        break;
    }
}

void EncodeRow(int type, uint8_t* coded, const uint8_t* row, const uint8_t* above, int32_t length,
               int32_t back) {
    switch (type) {
    case None: std::memcpy(coded, row, size_t(length)); break;
    case Sub:
        for (int32_t i = 0; i < length; i++) coded[i] = uint8_t(row[i] - row[i - back]);
        break;
    case Up:
        for (int32_t i = 0; i < length; i++) coded[i] = uint8_t(row[i] - above[i]);
        break;
    case Average:
        for (int32_t i = 0; i < length; i++) coded[i] = uint8_t(row[i] - (row[i - back] + above[i]) / 2);
        break;
    case Paeth:
        for (int32_t i = 0; i < length; i++)
            coded[i] = uint8_t(row[i] - PaethOf(row[i - back], above[i], above[i - back]));
        break;
    }
}

class PngPredictor : public Predictor {
public:
    PngPredictor(const PredictorParams& params, int64_t rowBytes, int32_t largestPiece)
        : encodedType_(params.predictor == 15 ? Sub : params.predictor - 10), rowBytes_(int32_t(rowBytes)),
          pixelBytes_(int32_t((int64_t{params.colors} * params.bitsPerComponent + 7) / 8)),
          rows_(2 * size_t(pixelBytes_ + rowBytes_)), row_(rows_.data() + pixelBytes_),
          above_(row_ + rowBytes_ + pixelBytes_) {
        if (params.encode) staging_.resize(size_t(largestPiece + largestPiece / rowBytes_ + 2));
    }

    bool Apply(uint8_t** data, int32_t* length) override {
        const uint8_t* from = *data;
        const uint8_t* end = from + *length;
        bool encode = !staging_.empty();
        uint8_t* start = encode ? staging_.data() : *data;
        uint8_t* to = start;
        bool known = true;
        while (from < end) {
            if (type_ < 0) {
                if (!encode && *from >= TypeCount) {
                    known = false;
                    break;
                }
                type_ = encode ? * to++ = uint8_t(encodedType_) : *from++;
            }
            int32_t piece = int32_t(std::min<ptrdiff_t>(end - from, rowBytes_ - position_));
            uint8_t* row = row_ + position_;
            if (encode) {
                std::memcpy(row, from, size_t(piece));
                EncodeRow(type_, to, row, above_ + position_, piece, pixelBytes_);
            } else {
                Decode(from, row, piece);
                std::memcpy(to, row, size_t(piece));
            }
            from += piece;
            to += piece;
            position_ += piece;
            if (position_ == rowBytes_) {
                std::swap(row_, above_);
                position_ = 0;
                type_ = -1;
            }
        }
        *data = start;
        *length = int32_t(to - start);
        return known;
    }

private:
    void Decode(const uint8_t* from, uint8_t* row, int32_t length) {
        auto* decode = pixelBytes_ == 1   ? DecodeRow<1>
                       : pixelBytes_ == 3 ? DecodeRow<3>
                       : pixelBytes_ == 4 ? DecodeRow<4>
                                          : DecodeRow<0>;
        decode(type_, from, row, above_ + position_, length, pixelBytes_);
    }

    int encodedType_;
    int32_t rowBytes_;
    int32_t pixelBytes_;
    int32_t position_ = 0; // in the row
    int type_ = -1;        // of the current row; -1 if the byte with the type comes next
    Bytes rows_;           // two rows, each with a pixel of zeros in front
    uint8_t* row_;
    uint8_t* above_;
    Bytes staging_; // encoding: the result, which is longer than the data
};

} // namespace

std::unique_ptr<Predictor> PredictorNew(const PredictorParams& params, int32_t largestPiece) {
    int32_t predictor = params.predictor;
    if (predictor == 0 || predictor == 1) return std::make_unique<NoPredictor>();
    if (predictor != 2 && (predictor < 10 || predictor > 15)) return nullptr;

    int32_t bits = params.bitsPerComponent;
    if (params.columns < 1 || params.colors < 1 || bits < 1) return nullptr;
    if (params.colors > kLongestRow || bits > 32) return nullptr;
    int64_t pixelBits = int64_t{params.colors} * bits;
    if (pixelBits > kLongestRow * 8 / params.columns) return nullptr;
    int64_t rowBytes = (pixelBits * params.columns + 7) / 8;

    if (predictor >= 10) return std::make_unique<PngPredictor>(params, rowBytes, largestPiece);
    if (bits != 1 && bits != 2 && bits != 4 && bits != 8) return nullptr;
    return std::make_unique<TiffPredictor>(params, rowBytes);
}

} // namespace filters
