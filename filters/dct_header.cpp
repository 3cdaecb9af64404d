/*
 * Parses the marker segments that come before the coded data of a scan. ReadToScan finds each
 * marker, wraps its bytes in a Segment that enforces the length, and passes this to the reader for
 * that kind of segment. The values stay in the members between calls, so tables read before one
 * scan still serve the next. ReadScan then ties the components of the frame to tables that were
 * read. Fail does not return, so the code after a check relies on it.
 */
#include "filters/dct_header.h"

#include <algorithm>

namespace filters {

// The bytes of a marker segment after the marker.
class DCTHeader::Segment {
public:
    Segment(BorrowedBytes& in, DCTFailure& failure, int marker)
        : in_(in), failure_(failure), marker_(marker) {
        // The length includes its own two bytes, so these are allowed first in order to read it. A
        // length of 67 leaves 65 bytes, while 0 or 1 leaves a negative number, which is refused.
        left_ = 2;
        left_ = Word();
        left_ -= 2;
        if (left_ < 0) TooShort();
    }

    int Left() const { return left_; }
    int Byte() {
        if (left_-- <= 0) TooShort();
        int byte = in_.Get();
        if (byte < 0) failure_.Fail("Source EOF during marker");
        return byte;
    }
    int Word() {
        int high = Byte();
        return high << 8 | Byte();
    }
    void Skip() {
        while (left_ > 0) {
            if (!in_.More()) failure_.Fail("Source EOF during marker");
            // A segment can go beyond the buffered bytes, so each turn skips only what lies
            // between next and end.
            int piece = int(std::min<ptrdiff_t>(left_, in_.end - in_.next));
            in_.next += piece;
            left_ -= piece;
        }
    }

private:
    [[noreturn]] void TooShort() { failure_.Fail("%ld marker segment length is too short", long(marker_)); }

    BorrowedBytes& in_;
    DCTFailure& failure_;
    int marker_;
    int left_;
};

int DCTHeader::NextMarker(BorrowedBytes& in) {
    for (int byte = 0;;) {
        while (byte != 0xFF && byte >= 0) byte = in.Get();
        while (byte == 0xFF) byte = in.Get();
        if (byte < 0) failure_.Fail("Source EOF before marker");
        if (byte != 0) return byte; // a zero means that 0xFF was coded data
    }
}

bool DCTHeader::ReadToScan(BorrowedBytes& in, int marker) {
    // The step sets marker to 0 after SOI too, because `continue` runs it, so the caller's marker
    // is used only once.
    for (;; marker = 0) {
        if (marker <= 0) marker = NextMarker(in);
        if (marker == kSOI) {
            started_ = true;
            continue;
        }
        if (!started_ && (marker == kSOS || marker == kDHT || marker == kDQT || marker == kEOI))
            failure_.Fail("SOS, DHT, DQT, or EOI marker before SOI marker");
        // Like SOI, this marker has no length after it, so it has to be handled before a Segment
        // is made.
        if (marker == kEOI) return false;

        bool skipped = (marker >= kAPP0 && marker < kAPP0 + 16) || marker == kCOM;
        bool known = marker == kSOF0 || marker == kSOF1 || marker == kDHT || marker == kDQT ||
                     marker == kDRI || marker == kSOS;
        if (!skipped && !known) failure_.Fail("Non-baseline or invalid marker code = %ld", long(marker));
        Segment segment(in, failure_, marker);
        switch (marker) {
        case kSOF0:
        case kSOF1: ReadFrame(segment); break;
        case kDHT: ReadHuffmanTables(segment); break;
        case kDQT: ReadQuantizers(segment); break;
        case kDRI: restartInterval = segment.Word(); break;
        case kAPP14: ReadTransform(segment); break;
        case kSOS: ReadScan(segment); break;
        }
        // Drops what the reader left, such as the last bytes of an SOS segment. After that, the
        // coded data is next in the stream.
        segment.Skip();
        if (marker == kSOS) return true;
    }
}

void DCTHeader::ReadFrame(Segment& segment) {
    if (frame.count) failure_.Fail("Second SOF marker not allowed");
    if (segment.Byte() != 8) failure_.Fail("Frame spec precision not 8");
    frame.height = segment.Word();
    frame.width = segment.Word();
    if (frame.height == 0) failure_.Fail("0 length image (DNL markers not supported)");
    if (frame.width == 0) failure_.Fail("0 width image");
    int count = segment.Byte();
    if (count < 1 || count > 4) failure_.Fail("Frame no. colors==%ld not [1..4]", long(count));
    for (int i = 0; i < count; i++) {
        DCTComponent& component = frame.components[size_t(i)];
        component.id = segment.Byte();
        int factors = segment.Byte();
        component.h = factors >> 4;
        component.v = factors & 15;
        component.quantTable = segment.Byte();
    }
    // The count is set only after all components are read, and from then on it marks that a frame
    // exists.
    frame.count = count;
    frame.SetUpSampling(failure_, extended_);
}

void DCTHeader::ReadHuffmanTables(Segment& segment) {
    while (segment.Left() > 0) {
        int kind = segment.Byte();
        bool isAC = kind >> 4;
        int table = kind & 15;
        if (kind > 0x13 || table > 3) failure_.Fail("Bad DHT segment table no.");
        uint8_t counts[16], values[256];
        int total = 0;
        for (uint8_t& count : counts) total += count = uint8_t(segment.Byte());
        // AC symbols are 16 runs times 10 sizes plus 0x00 and 0xF0, which makes 162, and DC
        // symbols are the sizes 0 to 11. The limit also keeps the total within `values`, as 16
        // counts could add up to 4080.
        const int most = isAC ? 162 : 12;
        if (total > most) failure_.Fail("Code table over %ld entries", long(most));
        for (int i = 0; i < total; i++) {
            int value = values[i] = uint8_t(segment.Byte());
            if (!isAC && value >= 12) failure_.Fail("DC HuffTable unusable mag. category >= %ld", 12L);
            int size = value & 15, zeros = value >> 4;
            if (isAC && (size > 10 || (size == 0 && zeros != 0 && zeros != 15)))
                failure_.Fail("AC HuffTable unusable value %ld", long(value));
        }
        (isAC ? acTables : dcTables)[size_t(table)].Build(failure_, counts, values, isAC);
        hasHuffman_ = true;
    }
}

void DCTHeader::ReadQuantizers(Segment& segment) {
    while (segment.Left() > 0) {
        int kind = segment.Byte();
        int precision = kind >> 4, table = kind & 15;
        if (precision > 1) failure_.Fail("DQT segment precision Pm=%ld but must be 0.", long(precision));
        if (table > 3) failure_.Fail("DQT segment QTable no. >= 4");
        for (size_t i = 0; i < 64; i++) {
            int quantizer = precision ? segment.Word() : segment.Byte();
            if (quantizer == 0) failure_.Fail("DQT seg. ill. quantizer 0");
            quantizers[table][kZigzag[i]] = uint16_t(quantizer);
        }
        // ReadScan tests these bits, since a DQT segment may come after the frame that names its
        // table.
        quantTables_ |= 1 << table;
    }
}

// Reads an APP14 segment: the tag, a version, two words of flags, and the transform.
void DCTHeader::ReadTransform(Segment& segment) {
    // A segment that is too short or has another tag is no error and leaves `transform` as it was.
    if (segment.Left() < 12) return;
    bool tagged = true;
    for (uint8_t expected : kTransformTag) tagged &= segment.Byte() == expected;
    if (!tagged) return;
    for (int i = 0; i < 3; i++) segment.Word();
    transform = segment.Byte();
}

void DCTHeader::ReadScan(Segment& segment) {
    if (!frame.count || !hasHuffman_ || !quantTables_)
        failure_.Fail("JPEG SOFn, DQT, or DHT marker missing before SOS");
    scan.count = segment.Byte();
    if (scan.count == 0) failure_.Fail("No. scan components=0");
    if (scan.count > frame.count) failure_.Fail("No. scan components > no. frame comp.");
    int index = 0; // the components are in the same order as in the frame
    // The index only moves forward. With the frame IDs 1, 2, 3, a scan of 1, 3 gives the indexes 0
    // and 2, but a scan of 3, 1 or 1, 1 fails.
    for (int i = 0; i < scan.count; i++, index++) {
        int id = segment.Byte();
        while (index < frame.count && frame.components[size_t(index)].id != id) index++;
        if (index == frame.count) failure_.Fail("No frame comp. ID equal to a scan component ID");
        int quantTable = frame.components[size_t(index)].quantTable;
        // The frame can name any byte as its table, so the number is compared with 3 before it is
        // used as a shift.
        if (quantTable > 3 || !(quantTables_ >> quantTable & 1))
            failure_.Fail("SOF specified a QTable >= no. QTables");
        int tables = segment.Byte();
        int dc = tables >> 4, ac = tables & 15;
        if (dc > 3 || ac > 3 || !dcTables[size_t(dc)].defined || !acTables[size_t(ac)].defined)
            failure_.Fail("JPEG SOFn, DQT, or DHT marker missing before SOS");
        scan.components[size_t(i)] = {index, dc, ac};
    }
}

} // namespace filters
