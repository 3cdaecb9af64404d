// The marker segments of a JPEG stream, up to the scan that follows them.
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

// Collects what the segments say. What one segment sets holds until another changes it.
class DCTHeader {
public:
    explicit DCTHeader(DCTFailure& failure) : failure_(failure) {}

    DCTFrame frame;
    DCTScan scan;
    int transform = kUndecided;
    int32_t restartInterval = 0;
    std::array<DCTDecodeTable, 4> dcTables, acTables;
    uint16_t quantisers[4][64] = {}; // in the order of the transform

    // Reads on, beginning with a marker that was met already (0 or less: none). True: a scan follows;
    // false: the image ends here.
    bool ReadToScan(BorrowedBytes& in, int marker);

private:
    class Segment;
    int NextMarker(BorrowedBytes& in);
    void ReadFrame(Segment& segment);
    void ReadHuffmanTables(Segment& segment);
    void ReadQuantisers(Segment& segment);
    void ReadTransform(Segment& segment);
    void ReadScan(Segment& segment);

    DCTFailure& failure_;
    bool started_ = false; // SOI was met
    bool extended_ = true; // more than baseline is accepted
    bool hasHuffman_ = false;
    int quantTables_ = 0; // one bit for each that was read
};

} // namespace filters
