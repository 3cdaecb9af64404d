// Reads the marker segments of a JPEG stream up to the next scan.
// Internal to filters.
#pragma once

#include "filters/dct_entropy.h"

namespace filters {

struct DCTScan {
    struct Component {
        int index = 0; // in the frame
        int dcTable = 0, acTable = 0;
    };
    int count = 0;
    std::array<Component, 4> components;
};

// The values of the marker segments. A value applies until another segment changes it.
class DCTHeader {
public:
    explicit DCTHeader(DCTFailure& failure) : failure_(failure) {}

    DCTFrame frame;
    DCTScan scan;
    int transform = kUndecided;
    int32_t restartInterval = 0;
    std::array<DCTDecodeTable, 4> dcTables, acTables;
    uint16_t quantizers[4][64] = {}; // row by row, not in zigzag order

    // Reads marker segments. Returns true when a scan follows, and false at the end of the image. `marker` is
    // a marker that was already read, or 0 or less if there is none.
    bool ReadToScan(BorrowedBytes& in, int marker);

private:
    class Segment;
    int NextMarker(BorrowedBytes& in);
    void ReadFrame(Segment& segment);
    void ReadHuffmanTables(Segment& segment);
    void ReadQuantizers(Segment& segment);
    void ReadTransform(Segment& segment);
    void ReadScan(Segment& segment);

    DCTFailure& failure_;
    bool started_ = false; // the marker SOI was read
    bool extended_ = true; // more than baseline is accepted
    bool hasHuffman_ = false;
    int quantTables_ = 0; // one bit for each table that was read
};

} // namespace filters
