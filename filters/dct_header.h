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

// Collects what the segments say. The values of a segment apply until another segment changes them.
class DCTHeader {
public:
    explicit DCTHeader(DCTFailure& failure) : failure_(failure) {}

    DCTFrame frame;
    DCTScan scan;
    int transform = kUndecided;
    int32_t restartInterval = 0;
    std::array<DCTDecodeTable, 4> dcTables, acTables;
    uint16_t quantizers[4][64] = {}; // in the order of the transform

    // Continues reading, starting with a marker that was already read (0 or less if there is none).
    // True: a scan follows; false: the image ends here.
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
    bool started_ = false; // SOI was met
    bool extended_ = true; // more than baseline is accepted
    bool hasHuffman_ = false;
    int quantTables_ = 0; // one bit for each that was read
};

} // namespace filters
