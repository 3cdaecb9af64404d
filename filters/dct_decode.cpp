// The JPEG decoder. It decodes the image in bands, which are rows of units (see dct.h), to one plane for each
// component. Then the rows of the band are converted to pixels and returned one by one.
//
// If the components are in separate scans, no row is complete before the last scan. Then the planes hold the
// whole image.

#include "filters/dct_header.h"

#include <algorithm>
#include <utility>
#include <vector>

using namespace filters;

namespace {

using Bytes = std::vector<uint8_t, RTAllocator<uint8_t>>;

constexpr uint8_t kGray = 128; // where there is no data
constexpr int64_t kMostBuffered = 1 << 27;

struct Plane {
    int32_t rowBytes = 0;
    Bytes samples;
    Bytes wide; // a row with a sample for each column, if the component has fewer
};

struct DCTDecoder : Decoder, DCTFailure {
    DCTHeader header{*this};
    int parameterTransform;
    int transform = kNoTransform;

    std::array<Plane, 4> planes;
    Bytes pixels;
    int32_t row = 0;       // the next row to return
    int32_t rowsReady = 0; // number of rows that are decoded
    int32_t firstRow = 0;  // the first row in the planes
    bool isWhole = false;  // the planes hold the whole image
    bool givenUp = false;

    bool inScan = false;
    int componentsDone = 0; // one bit for each component
    int32_t band = 0;
    int32_t unitsDone = 0; // units of this band that are decoded
    DCTBits bits;
    int32_t unitsToRestart = 0;
    std::array<int16_t, 4> predictions{};
    alignas(16) int16_t block[64] = {}; // coefficients; between two blocks, all but the first are 0

    explicit DCTDecoder(const DCTParams& params) : parameterTransform(params.colorTransform) {}

    std::span<uint8_t> Decode() override {
        if (row < rowsReady) return ConvertRow(row++);
        if (givenUp) {
            state = Damaged;
            return {};
        }
        RTErrorCode error = RTTry([&] { inScan ? DecodeBand() : ReadHeader(); });
        if (error == kErrorImageCodec) {
            givenUp = true;
            SaveRows();
        } else if (error) {
            Raise(error);
        }
        return {};
    }

    // --- Scans --------------------------------------------------------------

    void ReadHeader() {
        bool isComplete = rowsReady > 0;
        BorrowedBytes in(below);
        if (!header.ReadToScan(in, std::exchange(bits.marker, 0))) {
            if (!isComplete) Fail("Premature EOI");
            state = Ended;
            return;
        }
        if (isComplete) Fail("Scan behind the last row");
        if (planes[0].rowBytes == 0) AllocatePlanes();
        inScan = true;
        band = 0;
        StartInterval();
    }

    void AllocatePlanes() {
        const DCTFrame& frame = header.frame;
        bool decided = header.transform != kUndecided || parameterTransform < 0;
        transform = ResolveTransform(*this, decided ? header.transform : parameterTransform, frame.count);
        isWhole = header.scan.count < frame.count;
        int64_t total = 0;
        for (int i = 0; i < frame.count; i++) {
            auto& component = frame.components[size_t(i)];
            Plane& plane = planes[size_t(i)];
            plane.rowBytes = frame.unitsWide * component.h * 8;
            int64_t size = int64_t{plane.rowBytes} * component.v * 8 * (isWhole ? frame.unitsHigh : 1);
            total += size;
            if (total > kMostBuffered) Fail("Cannot allocate %ld bytes", long(total));
            plane.samples.assign(size_t(size), kGray);
            if (component.h < frame.hMax) plane.wide.resize(size_t(frame.width));
        }
        pixels.resize(size_t(frame.width) * size_t(frame.count));
    }

    void StartInterval() {
        bits = {};
        predictions = {};
        unitsToRestart = header.restartInterval;
    }

    // --- Bands --------------------------------------------------------------

    void DecodeBand() {
        const DCTFrame& frame = header.frame;
        const DCTScan& scan = header.scan;
        // If a scan has only one component, its blocks are coded one by one, whatever the sampling factors.
        bool single = scan.count == 1;
        auto& first = frame.components[size_t(scan.components[0].index)];
        int32_t units = single ? BlocksFor(frame.width, first.h, frame.hMax) : frame.unitsWide;
        int32_t bands = single ? BlocksFor(frame.height, first.v, frame.vMax) : frame.unitsHigh;

        DCTEntropyReader reader(bits, below);
        for (unitsDone = 0; unitsDone < units; unitsDone++) {
            if (header.restartInterval > 0 && unitsToRestart-- == 0) {
                if (!reader.Restart()) FailAtMarker(reader.Marker());
                predictions = {};
                unitsToRestart = header.restartInterval - 1;
            }
            for (int i = 0; i < scan.count; i++) {
                auto& component = frame.components[size_t(scan.components[size_t(i)].index)];
                int h = single ? 1 : component.h, v = single ? 1 : component.v;
                for (int y = 0; y < v; y++)
                    for (int x = 0; x < h; x++)
                        DecodeBlock(reader, scan.components[size_t(i)], unitsDone * h + x,
                                    (isWhole ? band * v : 0) + y);
            }
        }
        band++;
        if (!isWhole) {
            firstRow = rowsReady;
            rowsReady = std::min(frame.height, firstRow + 8 * frame.vMax);
        }
        if (band == bands) EndScan();
    }

    static int32_t BlocksFor(int32_t pixelCount, int factor, int most) {
        return ((pixelCount * factor + most - 1) / most + 7) / 8;
    }

    void DecodeBlock(DCTEntropyReader& reader, const DCTScan::Component& component, int32_t x, int32_t y) {
        auto index = size_t(component.index);
        int last = reader.DecodeBlock(header.dcTables[size_t(component.dcTable)],
                                      header.acTables[size_t(component.acTable)], predictions[index], block);
        if (reader.UsedTooMuch()) FailAtMarker(reader.Marker());
        if (last < 0) Fail("Bad Huffcodes in 8x8 block no. %ld", BlockNumber(x));
        if (last > 63) Fail("Zero-runs beyond block end on block %ld", BlockNumber(x));

        Plane& plane = planes[index];
        uint8_t* samples = plane.samples.data() + ptrdiff_t{y} * 8 * plane.rowBytes + ptrdiff_t{x} * 8;
        const uint16_t* quantizers = header.quantizers[header.frame.components[index].quantTable];
        if (last > 0) {
            InverseDCT(block, quantizers, samples, plane.rowBytes);
            std::fill(std::begin(block), std::end(block), int16_t(0));
        } else {
            int level = int16_t(block[0] * quantizers[0]);
            FillBlock(samples, plane.rowBytes, uint8_t(std::clamp(((level + 4) >> 3) + 128, 0, 255)));
        }
    }

    static void FillBlock(uint8_t* samples, int32_t rowBytes, uint8_t value) {
        for (int y = 0; y < 8; y++) std::memset(samples + ptrdiff_t{y} * rowBytes, value, 8);
    }

    long BlockNumber(int32_t x) const { return long{band} * header.frame.unitsWide + x; }

    [[noreturn]] void FailAtMarker(int marker) {
        if (marker < 0) Fail("Source EOF in 8x8 block no. %ld", BlockNumber(unitsDone));
        if (marker >= kRST0 && marker < kRST0 + 8)
            Fail("Unexpected JPEG RST%d marker in MCU", marker - kRST0);
        Fail("Illegal JPEG marker 0x%2X in MCU", unsigned(marker));
    }

    void EndScan() {
        inScan = false;
        for (int i = 0; i < header.scan.count; i++)
            componentsDone |= 1 << header.scan.components[size_t(i)].index;
        if (componentsDone == (1 << header.frame.count) - 1) rowsReady = header.frame.height;
    }

    // Makes the decoded part of the image available after a failure. Samples that were not decoded are gray.
    // If the planes hold the whole image, all its rows become available, otherwise only those of the current
    // band.
    void SaveRows() {
        if (isWhole && rowsReady == 0 && (componentsDone || band > 0)) rowsReady = header.frame.height;
        if (isWhole || !inScan || unitsDone == 0) return;
        const DCTFrame& frame = header.frame;
        for (int i = 0; i < frame.count; i++) {
            auto& component = frame.components[size_t(i)];
            Plane& plane = planes[size_t(i)];
            for (int32_t y = 0; y < component.v; y++)
                for (int32_t x = unitsDone * component.h; x < frame.unitsWide * component.h; x++)
                    FillBlock(plane.samples.data() + ptrdiff_t{y} * 8 * plane.rowBytes + x * 8,
                              plane.rowBytes, kGray);
        }
        firstRow = rowsReady;
        rowsReady = std::min(frame.height, firstRow + 8 * frame.vMax);
    }

    // --- Rows ---------------------------------------------------------------

    std::span<uint8_t> ConvertRow(int32_t y) {
        const DCTFrame& frame = header.frame;
        DCTRows rows{};
        for (int i = 0; i < frame.count; i++) {
            auto& component = frame.components[size_t(i)];
            Plane& plane = planes[size_t(i)];
            int32_t planeRow = (y - firstRow) * component.v / frame.vMax;
            const uint8_t* samples = plane.samples.data() + ptrdiff_t{planeRow} * plane.rowBytes;
            if (component.h < frame.hMax) {
                WidenSamples(samples, plane.wide.data(), frame.width, component.h, frame.hMax);
                samples = plane.wide.data();
            }
            rows[size_t(i)] = samples;
        }
        switch (transform) {
        case kYCbCr: RowFromYCbCr(rows, pixels.data(), frame.width); break;
        case kYCCK: RowFromYCCK(rows, pixels.data(), frame.width); break;
        default: JoinSamples(rows, frame.count, pixels.data(), frame.width);
        }
        return pixels;
    }
};

} // namespace

RTStm* DCTDecodeStmOpen(RTStm* below, const DCTParams& params) {
    return OpenDecoder(new DCTDecoder(params), below);
}
