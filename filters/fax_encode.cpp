// The fax encoder. It converts the changing elements of each row, which are the columns where the color
// changes, to code words.

#include "filters/bits.h"
#include "filters/fax_codes.h"
#include "filters/filters.h"

#include <vector>

using namespace filters;

namespace {

template <class T> using Vector = std::vector<T, RTAllocator<T>>;

// The code words of a row. If a row is coded in two ways, only the shorter list is written.
struct CodeList {
    Vector<FaxCode> codes;
    int64_t length = 0; // in bits

    void Clear() {
        codes.clear();
        length = 0;
    }
    void Add(FaxCode code) {
        codes.push_back(code);
        length += code.length;
    }
    void AddRun(int32_t run, bool black) {
        const FaxRunCodes& table = kFaxRuns[black];
        for (; run > kLongestRunCode; run -= kLongestRunCode) Add(table[RunCodeIndex(kLongestRunCode)]);
        if (run >= 64) Add(table[RunCodeIndex(run)]);
        Add(table[RunCodeIndex(run % 64)]);
    }
};

struct FaxEncoder : Encoder {
    static constexpr int kMostPasses = 5;

    FaxParams params;
    Vector<uint8_t> buffer;     // one row
    Vector<int32_t> row, above; // changing elements, then the number of columns a few times
    CodeList runs, relative;    // the codes of the row in one and in two dimensions
    int32_t relativeLeft = 0;   // how many of the next rows may be coded in two dimensions
    BitWriter bits;
    Vector<uint8_t> coded;

    explicit FaxEncoder(const FaxParams& p)
        : params(p), buffer(size_t(params.columns + 7) / 8), above(4, params.columns) {}

    int32_t Encode(uint8_t* data, int32_t size) override {
        if (size < int32_t(buffer.size())) return size; // the stream is flushed in the middle of a row
        FindChanges(data);
        runs.Clear();
        relative.Clear();
        if (params.endOfLine) {
            runs.Add(kFaxEndOfLine);
            relative.Add(kFaxEndOfLine);
        }
        if (params.k > 0) {
            runs.Add({1, 1});
            relative.Add({0, 1});
        }
        if (params.k >= 0) ListRuns();
        bool mayBeRelative = params.k < 0 || relativeLeft > 0;
        if (mayBeRelative) ListRelative();
        bool isRelative = mayBeRelative && (params.k < 0 || relative.length < runs.length);
        relativeLeft = isRelative ? relativeLeft - 1 : params.k - 1;
        WriteCodes(isRelative ? relative : runs);
        row.swap(above);
        return 0;
    }

    void Finish(uint8_t*, int32_t size) override {
        if (size > 0) stream.error = 1; // an incomplete row
        if (params.endOfBlock) {
            runs.Clear();
            for (int i = 0; i < (params.k < 0 ? 2 : 6); i++) {
                runs.Add(kFaxEndOfLine);
                if (params.k > 0) runs.Add({1, 1});
            }
            WriteCodes(runs);
        }
        uint8_t last[1];
        bits.out = last;
        bits.Align();
        Write(last, int32_t(bits.out - last));
    }

    // Finds the pixels whose color differs from the pixel before them. The pixel before the first one counts
    // as white.
    void FindChanges(const uint8_t* data) {
        row.clear();
        uint64_t flip = params.blackIs1 ? 0 : ~uint64_t{0};
        uint64_t before = 0; // the last pixel of the word before
        for (size_t at = 0; at < buffer.size(); at += 8) {
            uint64_t word = flip;
            std::memcpy(&word, data + at, std::min<size_t>(8, buffer.size() - at));
            word = __builtin_bswap64(word) ^ flip;
            uint64_t changes = word ^ (word >> 1 | before << 63);
            before = word & 1;
            for (; changes; changes &= ~(kTopBit >> __builtin_clzll(changes)))
                row.push_back(int32_t(at * 8) + __builtin_clzll(changes));
        }
        while (!row.empty() && row.back() >= params.columns) row.pop_back();
        row.insert(row.end(), 4, params.columns);
    }

    void ListRuns() {
        int32_t position = 0;
        for (size_t i = 0; position < params.columns; position = row[i++])
            runs.AddRun(row[i] - position, i & 1);
    }

    void ListRelative() {
        int32_t position = -1;
        size_t next = 0;  // index of the next change in this row; odd if it is from black to white
        size_t other = 0; // index of the next change above that is in the same direction
        while (position < params.columns) {
            other = (other > 2 ? other - 2 : 0) / 2 * 2 + (next & 1);
            while (above[other] <= position && above[other] < params.columns) other += 2;
            int passes = 0;
            for (; above[other + 1] < row[next]; other += 2) passes++;
            int32_t distance = row[next] - above[other];
            if (distance >= -3 && distance <= 3 && passes <= kMostPasses) {
                for (; passes > 0; passes--) relative.Add(kFaxPass);
                relative.Add(kFaxVertical[distance + 3]);
                position = row[next++];
            } else {
                relative.Add(kFaxHorizontal);
                relative.AddRun(row[next] - std::max(position, 0), next & 1);
                relative.AddRun(row[next + 1] - row[next], !(next & 1));
                position = row[next + 1];
                next += 2;
            }
        }
    }

    // Writes the code words of a row, or those that end the data. If `encodedByteAlign` is set, inserts zeros
    // before the first code word, so that it begins with a new byte. If `endOfLine` is set, too, the first
    // code word is an end-of-line code, and its end is aligned instead.
    void WriteCodes(const CodeList& list) {
        coded.resize(size_t(list.length) / 8 + 16);
        bits.out = coded.data();
        if (params.encodedByteAlign) bits.Put(0, ((params.endOfLine ? 12 : 8) - bits.BitsInLastByte()) % 8);
        for (FaxCode code : list.codes) bits.Put(code.bits, code.length);
        Write(coded.data(), int32_t(bits.out - coded.data()));
    }
    static constexpr uint64_t kTopBit = uint64_t{1} << 63;
};

} // namespace

RTStm* CCITTFaxEncodeStmOpen(RTStm* below, const FaxParams& params) {
    bool possible = params.columns > 0 && params.columns <= kMostFaxColumns;
    auto* encoder = new FaxEncoder(possible ? params : FaxParams{});
    if (!possible) encoder->stream.error = 1;
    return OpenEncoder(encoder, below, encoder->buffer);
}
