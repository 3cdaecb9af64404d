// The JPEG encoder, which writes baseline images with all components in one scan. It collects rows of pixels
// until they fill a band, which is one row of units (see dct.h), and then encodes the band.

#include "filters/codec.h"
#include "filters/dct_tables.h"

#include <algorithm>
#include <bit>
#include <cstdlib>
#include <cstring>
#include <vector>

using namespace filters;

namespace {

using Bytes = std::vector<uint8_t, RTAllocator<uint8_t>>;

// Writes coded data. Adds a zero byte after each 0xFF, because a decoder would otherwise take the 0xFF for
// the start of a marker.
class EntropyWriter {
public:
    Bytes out;

    void Put(uint32_t bits, int length) {
        bits_ = bits_ << length | bits;
        for (count_ += length; count_ >= 8;) {
            count_ -= 8;
            auto byte = uint8_t(bits_ >> count_);
            out.push_back(byte);
            if (byte == 0xFF) out.push_back(0);
        }
    }
    // Fills the last byte up with ones.
    void Align() {
        if (count_ > 0) Put((1u << (8 - count_)) - 1, 8 - count_);
    }
    void PutMarker(int marker) {
        Align();
        out.insert(out.end(), {0xFF, uint8_t(marker)});
    }

private:
    uint64_t bits_ = 0;
    int count_ = 0;
};

struct EncodeTable {
    struct Code {
        uint16_t bits = 0;
        uint8_t length = 0;
    };
    std::array<Code, 256> codes{};

    void Build(const DCTHuffmanSpec& spec) {
        uint16_t code = 0;
        size_t index = 0;
        for (int length = 1; length <= 16; length++, code = uint16_t(code << 1))
            for (int i = 0; i < spec.counts[length - 1]; i++)
                codes[spec.symbols[index++]] = {code++, uint8_t(length)};
    }
};

// The Huffman tables and quantizers for some of the components. DCTEncoder has two such sets. The second one
// is for chrominance or, if the colors are not transformed, for the components that have fewer samples than
// others.
struct TableSet {
    const DCTHuffmanSpec *dcSpec, *acSpec;
    EncodeTable dc, ac;
    DCTQuantizers quantizers;
};

struct Plane {
    int tableSet = 0;
    int32_t rowBytes = 0;
    Bytes row;     // one row, with a sample for each pixel
    Bytes rows;    // a band, reduced to the component's width
    Bytes samples; // a band, reduced to the component's width and height
    int prediction = 0;
};

struct DCTEncoder : Encoder, DCTFailure {
    DCTFrame frame;
    int transform;
    int tableSets = 1;
    TableSet tables[2];
    std::array<Plane, 4> planes;
    Bytes buffer; // one row of pixels
    int32_t rowsDone = 0;
    int32_t restartInterval;
    int32_t unitsToRestart;
    int restarts = 0;
    EntropyWriter coded;

    explicit DCTEncoder(const DCTParams& params) {
        if (params.columns == 0) Fail("Columns==0");
        if (params.rows == 0) Fail("Rows==0");
        if (params.colors < 1 || params.colors > 4) Fail("Colors not [1..4]");
        if (std::clamp(params.columns, 1, 65535) != params.columns ||
            std::clamp(params.rows, 1, 65535) != params.rows)
            Fail("Columns or Rows not [1..65535]");
        frame.width = params.columns;
        frame.height = params.rows;
        frame.count = params.colors;
        for (int i = 0; i < frame.count; i++)
            frame.components[size_t(i)] = {i + 1, params.hSamples[i], params.vSamples[i], 0};
        frame.SetUpSampling(*this, false);
        bool isDefault = params.colorTransform < 0;
        transform = ResolveTransform(*this, isDefault ? kUndecided : params.colorTransform, frame.count);
        ChooseTables(params.qFactor);

        buffer.resize(size_t(frame.width) * size_t(frame.count));
        restartInterval =
            (frame.width + (frame.components[0].h == 2 ? 15 : 7)) / (frame.components[0].h == 2 ? 16 : 8);
        unitsToRestart = restartInterval;
    }

    void ChooseTables(Fixed qFactor) {
        for (int i = 0; i < frame.count; i++) {
            auto& component = frame.components[size_t(i)];
            Plane& plane = planes[size_t(i)];
            bool isReduced = component.h < frame.hMax || component.v < frame.vMax;
            plane.tableSet = transform == kNoTransform ? isReduced : i == 1 || i == 2;
            component.quantTable = plane.tableSet;
            if (plane.tableSet == 1) tableSets = 2;
            plane.rowBytes = frame.unitsWide * component.h * 8;
            plane.row.resize(size_t(frame.width));
            plane.rows.resize(size_t(plane.rowBytes) * size_t(frame.vMax) * 8);
            plane.samples.resize(size_t(plane.rowBytes) * size_t(component.v) * 8);
        }
        for (int i = 0; i < tableSets; i++) {
            DCTTableChoice choice = {i == 1, std::max(frame.width, frame.height) > 1299,
                                     frame.hMax + frame.vMax >= 3, std::clamp(qFactor, 6334, 91750)};
            TableSet& set = tables[i];
            set.quantizers = ChooseQuantizers(choice);
            set.dcSpec = &ChooseDCCodes(choice);
            set.acSpec = &ChooseACCodes(choice);
            set.dc.Build(*set.dcSpec);
            set.ac.Build(*set.acSpec);
        }
    }

    // --- Rows ---------------------------------------------------------------

    int32_t Encode(uint8_t* data, int32_t size) override {
        if (size < stream.size) return size; // the stream is flushed in the middle of a row
        if (rowsDone == frame.height) {
            stream.error = 1; // more data than the image has
            return 0;
        }
        RTErrorCode error = RTTry([&] { EncodeRow(data); });
        if (error == kErrorImageCodec)
            stream.error = 1;
        else if (error)
            Raise(error);
        return 0;
    }

    // The end marker is written with the last row, so an incomplete image has none.
    void Finish(uint8_t*, int32_t) override {}

    void SplitRow(const uint8_t* pixels) {
        std::array<uint8_t*, 4> rows{};
        for (int i = 0; i < frame.count; i++) rows[size_t(i)] = planes[size_t(i)].row.data();
        switch (transform) {
        case kYCbCr: RowToYCbCr(pixels, rows, frame.width); break;
        case kYCCK: RowToYCCK(pixels, rows, frame.width); break;
        default: SplitSamples(pixels, frame.count, rows, frame.width);
        }
    }

    void EncodeRow(const uint8_t* pixels) {
        if (rowsDone == 0) WriteHeader();
        int32_t bandRows = 8 * frame.vMax;
        int32_t row = rowsDone % bandRows;
        SplitRow(pixels);
        for (int i = 0; i < frame.count; i++) {
            Plane& plane = planes[size_t(i)];
            NarrowSamples(plane.row.data(), plane.rows.data() + ptrdiff_t{row} * plane.rowBytes, frame.width,
                          frame.components[size_t(i)].h, frame.hMax);
        }
        rowsDone++;
        bool isLast = rowsDone == frame.height;
        if (row + 1 == bandRows || isLast) EncodeBand(row + 1);
        if (isLast) {
            coded.PutMarker(kEOI);
            stream.size = 1; // flushing the stream needs room for one byte
        }
        Write(coded.out.data(), int32_t(coded.out.size()));
        coded.out.clear();
        if (stream.error) Fail("Target error prevents output");
    }

    // --- Bands --------------------------------------------------------------

    void EncodeBand(int32_t rows) {
        std::array<int32_t, 4> blocksWide, blocksHigh; // blocks that are at least partly in the image
        for (int i = 0; i < frame.count; i++) {
            auto& component = frame.components[size_t(i)];
            int32_t width = (frame.width * component.h + frame.hMax - 1) / frame.hMax;
            int32_t height = (rows * component.v + frame.vMax - 1) / frame.vMax;
            CompleteBand(planes[size_t(i)], component, rows, width, height);
            blocksWide[size_t(i)] = (width + 7) / 8;
            blocksHigh[size_t(i)] = (height + 7) / 8;
        }
        for (int32_t unit = 0; unit < frame.unitsWide; unit++) {
            if (unitsToRestart-- == 0) {
                coded.PutMarker(kRST0 + restarts++ % 8);
                for (Plane& plane : planes) plane.prediction = 0;
                unitsToRestart = restartInterval - 1;
            }
            for (int i = 0; i < frame.count; i++) {
                auto& component = frame.components[size_t(i)];
                for (int32_t y = 0; y < component.v; y++)
                    for (int32_t x = unit * component.h; x < (unit + 1) * component.h; x++) {
                        bool isInside = x < blocksWide[size_t(i)] && y < blocksHigh[size_t(i)];
                        EncodeBlock(planes[size_t(i)], isInside, x, y);
                    }
            }
        }
    }

    // Calculates the samples of a component for a band of the image. If the component has fewer rows than the
    // image, its rows are averages of image rows. A block that is only partly inside the image is completed
    // with a mirror image of the inner part.
    void CompleteBand(Plane& plane, const DCTComponent& component, int32_t rows, int32_t width,
                      int32_t height) {
        for (int32_t y = 0; y < component.v * 8; y++) {
            uint8_t* row = plane.samples.data() + ptrdiff_t{y} * plane.rowBytes;
            if (y >= height) {
                std::memcpy(row, row - ptrdiff_t{std::min(2 * (y - height) + 1, y)} * plane.rowBytes,
                            size_t(plane.rowBytes));
                continue;
            }
            int32_t top = y * frame.vMax / component.v;
            int32_t bottom = std::clamp((y + 1) * frame.vMax / component.v, top + 1, rows);
            AverageRows(plane.rows.data() + ptrdiff_t{top} * plane.rowBytes, plane.rowBytes, bottom - top,
                        row, width);
            for (int32_t x = width; x % 8 != 0; x++) row[x] = row[std::max(2 * width - 1 - x, 0)];
        }
    }

    static void AverageRows(const uint8_t* from, ptrdiff_t rowBytes, int32_t rows, uint8_t* to,
                            int32_t count) {
        auto row = [&](int i) { return from + i * rowBytes; };
        auto average = [&](auto sample) {
            for (int32_t x = 0; x < count; x++) to[x] = uint8_t(sample(x));
        };
        switch (rows) {
        case 1: std::copy(from, from + count, to); break;
        case 2: average([a = row(0), b = row(1)](int32_t x) { return (a[x] + b[x] + 1) / 2; }); break;
        case 3:
            average(
                [a = row(0), b = row(1), c = row(2)](int32_t x) { return (a[x] + 2 * b[x] + c[x] + 2) / 4; });
            break;
        default:
            average([a = row(0), b = row(1), c = row(2), d = row(3)](int32_t x) {
                return (a[x] + b[x] + c[x] + d[x] + 2) / 4;
            });
        }
    }

    // --- Blocks -------------------------------------------------------------

    // Codes a block. A block outside of the image repeats the brightness of the one before it, because this
    // needs the fewest bits.
    void EncodeBlock(Plane& plane, bool isInside, int32_t x, int32_t y) {
        const TableSet& set = tables[plane.tableSet];
        int16_t block[64];
        if (!isInside) {
            PutValue(set.dc, 0, 0);
            PutValue(set.ac, 0, 0);
            return;
        }
        ForwardDCT(plane.samples.data() + ptrdiff_t{y} * 8 * plane.rowBytes + x * 8, plane.rowBytes, block);

        int level = Quantize(block[0], set.quantizers.written[0]);
        PutValue(set.dc, 0, level - plane.prediction);
        plane.prediction = level;

        int last = 63;
        while (last > 0 && std::abs(block[kZigzag[size_t(last)]]) < 8 * set.quantizers.threshold[last])
            last--;
        int zeros = 0;
        for (int i = 1; i <= last; i++) {
            int value = Quantize(block[kZigzag[size_t(i)]], set.quantizers.written[i]);
            if (value == 0) {
                zeros++;
                continue;
            }
            for (; zeros > 15; zeros -= 16) PutValue(set.ac, 15, 0);
            PutValue(set.ac, zeros, value);
            zeros = 0;
        }
        if (last < 63) PutValue(set.ac, 0, 0);
    }

    // Divides a coefficient by its quantizer and rounds the result. The coefficients of ForwardDCT are 8
    // times too large.
    static int Quantize(int coefficient, int quantizer) {
        int magnitude = std::abs(coefficient);
        if (magnitude < 4 * quantizer) return 0;
        int value = (magnitude + 4 * quantizer) / (8 * quantizer);
        return coefficient < 0 ? -value : value;
    }

    void PutValue(const EncodeTable& table, int zeros, int value) {
        int size = std::bit_width(unsigned(std::abs(value)));
        const EncodeTable::Code& code = table.codes[size_t(zeros << 4 | size)];
        if (code.length == 0) Fail("Event with no Huffcode in the spec");
        unsigned bits = unsigned(value < 0 ? value - 1 : value) & ((1u << size) - 1);
        coded.Put(uint32_t(code.bits) << size | bits, code.length + size);
    }

    // --- Markers ------------------------------------------------------------

    void WriteHeader() {
        coded.PutMarker(kSOI);
        PutSegment(kAPP14, [&](Bytes& out) {
            out.insert(out.end(), std::begin(kTransformTag), std::end(kTransformTag));
            out.insert(out.end(), {0, 100, 0x80, 0, 0, 0, uint8_t(transform)}); // version, two words of flags
        });
        PutSegment(kDQT, [&](Bytes& out) {
            for (int i = 0; i < tableSets; i++) {
                auto& written = tables[i].quantizers.written;
                out.push_back(uint8_t(i));
                out.insert(out.end(), std::begin(written), std::end(written));
            }
        });
        PutSegment(kSOF0, [&](Bytes& out) {
            out.push_back(8);
            PutWord(out, frame.height);
            PutWord(out, frame.width);
            out.push_back(uint8_t(frame.count));
            for (int i = 0; i < frame.count; i++) {
                auto& component = frame.components[size_t(i)];
                out.insert(out.end(), {uint8_t(component.id), uint8_t(component.h << 4 | component.v),
                                       uint8_t(component.quantTable)});
            }
        });
        PutSegment(kDHT, [&](Bytes& out) {
            for (int isAC = 0; isAC < 2; isAC++)
                for (int i = 0; i < tableSets; i++) {
                    const DCTHuffmanSpec& spec = isAC ? *tables[i].acSpec : *tables[i].dcSpec;
                    out.push_back(uint8_t(isAC << 4 | i));
                    out.insert(out.end(), std::begin(spec.counts), std::end(spec.counts));
                    out.insert(out.end(), spec.symbols.begin(), spec.symbols.end());
                }
        });
        PutSegment(kDRI, [&](Bytes& out) { PutWord(out, restartInterval); });
        PutSegment(kSOS, [&](Bytes& out) {
            out.push_back(uint8_t(frame.count));
            for (int i = 0; i < frame.count; i++)
                out.insert(out.end(), {uint8_t(i + 1), uint8_t(planes[size_t(i)].tableSet * 0x11)});
            out.insert(out.end(), {0, 63, 0});
        });
    }

    static void PutWord(Bytes& out, int32_t word) {
        out.insert(out.end(), {uint8_t(word >> 8), uint8_t(word)});
    }

    template <class Fill> void PutSegment(int marker, Fill fill) {
        coded.PutMarker(marker);
        size_t start = coded.out.size();
        PutWord(coded.out, 0);
        fill(coded.out);
        size_t length = coded.out.size() - start;
        coded.out[start] = uint8_t(length >> 8);
        coded.out[start + 1] = uint8_t(length);
    }
};

} // namespace

RTStm* DCTEncodeStmOpen(RTStm* below, const DCTParams& params) {
    auto* encoder = new DCTEncoder(params);
    return OpenEncoder(encoder, below, encoder->buffer);
}
