// The fax decoder. It finds the changing elements of each row, which are the columns where the color changes,
// and converts them to pixels when the row is complete. Rows begin with white.

#include "filters/bits.h"
#include "filters/fax_codes.h"
#include "filters/filters.h"

#include <vector>

using namespace filters;

namespace {

// --- Tables -----------------------------------------------------------------

constexpr int kInvalid = -1;
constexpr int kUncompressed = -2;

// A table that finds the code word with which the next bits begin. Code words of more than `First` bits need
// a second look-up with the `Second` bits after them.
template <int First, int Second, size_t Seconds> struct CodeTable {
    struct Entry {
        int16_t value = kInvalid;
        uint8_t length = First + Second;
        uint8_t second = 0; // table for the second look-up, or 0 if the code is complete
    };
    std::array<Entry, size_t{1} << First> first;
    std::array<std::array<Entry, size_t{1} << Second>, Seconds> seconds;
    uint8_t used = 1;

    // Sets the default values of all entries, because the compiler does not apply them in nested arrays.
    constexpr CodeTable() {
        first.fill({});
        for (auto& entries : seconds) entries.fill({});
    }

    constexpr void Add(FaxCode code, int value) {
        Entry entry{int16_t(value), code.length, 0};
        if (code.length <= First) {
            size_t count = size_t{1} << (First - code.length);
            for (size_t i = 0; i < count; i++) first[code.bits * count + i] = entry;
        } else {
            int rest = code.length - First;
            uint8_t& second = first[size_t(code.bits >> rest)].second;
            if (second == 0) second = used++;
            size_t count = size_t{1} << (Second - rest);
            size_t at = size_t(code.bits & ((1 << rest) - 1)) * count;
            for (size_t i = 0; i < count; i++) seconds[second][at + i] = entry;
        }
    }
    const Entry& Find(const BitReader& bits) const {
        const Entry& entry = first[bits.Peek(First)];
        return entry.second == 0 ? entry
                                 : seconds[entry.second][bits.Peek(First + Second) & ((1 << Second) - 1)];
    }
};

using RunTable = CodeTable<8, 5, 32>;
constexpr RunTable MakeRunTable(const FaxRunCodes& codes) {
    RunTable table;
    for (size_t i = 0; i < codes.size(); i++) table.Add(codes[i], RunOfCode(i));
    table.Add(kFaxUncompressed1D, kUncompressed);
    return table;
}
constexpr RunTable kRuns[2] = {MakeRunTable(kFaxRuns[0]), MakeRunTable(kFaxRuns[1])};

// The modes of two-dimensional coding. The numbers 0 to 6 are the indices of the codes in kFaxVertical.
constexpr int kPass = 7;
constexpr int kHorizontal = 8;
using ModeTable = CodeTable<7, 3, 2>;
constexpr ModeTable kModes = [] {
    ModeTable table;
    for (int i = 0; i < 7; i++) table.Add(kFaxVertical[i], i);
    table.Add(kFaxPass, kPass);
    table.Add(kFaxHorizontal, kHorizontal);
    table.Add(kFaxUncompressed2D, kUncompressed);
    return table;
}();

template <class Table> int Next(BitReader& bits, const Table& table) {
    for (;;) {
        auto& code = table.Find(bits);
        if (code.length <= bits.Available()) {
            bits.Drop(code.length);
            return code.value;
        }
        if (!bits.More()) return kInvalid;
    }
}

// --- Rows -------------------------------------------------------------------

// The changing elements of a row, in ascending order. After the last one, the number of columns is repeated a
// few times, so that a search always finds an end.
struct Changes {
    std::vector<int32_t, RTAllocator<int32_t>> at;
    size_t count = 0;

    explicit Changes(int32_t columns) : at(size_t(columns) + 10, columns) {}

    bool IsBlack() const { return count & 1; } // the color after the last change
    void Add(int32_t position) {
        if (count > 0 && at[count - 1] == position) {
            count--; // the run has no pixels
        } else {
            at[count++] = position;
        }
    }
    void Finish(int32_t columns) { std::fill_n(at.begin() + ptrdiff_t(count), 4, columns); }
};

// Decodes one row after the other. Decode returns false if the row is damaged.
class RowDecoder {
public:
    RowDecoder(int32_t columns, bool uncompressed)
        : columns_(columns), uncompressed_(uncompressed), row_(columns), above_(columns) {}

    const Changes& Row() const { return row_; }

    bool Decode(BitReader& bits, bool twoDimensions) {
        std::swap(row_, above_);
        row_.count = 0;
        bool good = twoDimensions ? DecodeTwoDimensions(bits) : DecodeRuns(bits);
        row_.Finish(columns_);
        return good;
    }

private:
    bool DecodeRuns(BitReader& bits) {
        for (int32_t position = 0; position < columns_;)
            if (!AddRun(bits, position)) return false;
        return true;
    }

    // Decodes a run in the next color, or uncompressed pixels. Moves `position` to their end.
    bool AddRun(BitReader& bits, int32_t& position) {
        const RunTable& table = kRuns[row_.IsBlack()];
        for (;;) {
            int run = Next(bits, table);
            if (run == kUncompressed) return AddPixels(bits, position);
            if (run < 0 || run > columns_ - position) return false;
            position += run;
            if (run < 64) break;
        }
        row_.Add(position);
        return true;
    }

    bool DecodeTwoDimensions(BitReader& bits) {
        const int32_t* above = above_.at.data();
        int32_t position = -1; // before the first pixel, so that a change there counts
        size_t next = 0;       // index of the change in the row above to which the next change is relative
        auto skipPassed = [&] {
            while (above[next] <= position && above[next] < columns_) next += 2;
        };
        while (position < columns_) {
            int mode = Next(bits, kModes);
            if (mode == kPass) {
                position = above[next + 1];
                skipPassed();
            } else if (mode >= 0 && mode < kPass) {
                int32_t change = above[next] + mode - 3;
                if (change < std::max(position, 0) || change > columns_) return false;
                row_.Add(change);
                position = change;
                next = next > 0 ? next - 1 : 1; // the next change is to the other color
                skipPassed();
            } else {
                position = std::max(position, 0);
                if (mode == kHorizontal) {
                    if (!AddRun(bits, position) || !AddRun(bits, position)) return false;
                } else if (mode != kUncompressed || !AddPixels(bits, position)) {
                    return false;
                }
                next = row_.IsBlack();
                skipPassed();
            }
        }
        return true;
    }

    // Decodes uncompressed pixels. They are coded as groups of n bits with the value 0 and a final bit with
    // the value 1. Their meaning depends on n:
    //   0 to 4      n white pixels and a black pixel
    //   5           5 white pixels
    //   6 or more   n - 6 white pixels, and the end of this mode; the next bit is the color of the next run
    bool AddPixels(BitReader& bits, int32_t& position) {
        if (!uncompressed_) return false;
        auto takeBit = [&] {
            if (!bits.Need(1)) return kInvalid;
            int bit = int(bits.Peek(1));
            bits.Drop(1);
            return bit;
        };
        for (;;) {
            int zeros = 0;
            int bit;
            while ((bit = takeBit()) == 0) zeros++;
            if (bit < 0 || zeros > 10) return false;
            bool ends = zeros >= 6;
            int white = ends ? zeros - 6 : zeros;
            if (white > 0) {
                if (row_.IsBlack()) row_.Add(position);
                position += white;
            }
            if (zeros < 5) {
                if (!row_.IsBlack()) row_.Add(position);
                position++;
            }
            if (position > columns_) return false;
            if (ends) {
                int color = takeBit();
                if (color < 0) return false;
                if (row_.IsBlack() != bool(color)) row_.Add(position);
                return true;
            }
        }
    }

    int32_t columns_;
    bool uncompressed_;
    Changes row_, above_;
};

// --- The stream -------------------------------------------------------------

struct FaxDecoder : Decoder {
    FaxParams params;
    int32_t rowsDone = 0;
    BitRest rest;
    RowDecoder rows;
    std::vector<uint64_t, RTAllocator<uint64_t>> pixels;

    explicit FaxDecoder(const FaxParams& p)
        : params(p), rows(params.columns, params.uncompressed), pixels(size_t(params.columns) / 64 + 1) {}

    std::span<uint8_t> Decode() override {
        BitReader bits(rest, below);
        if (params.rows > 0 && rowsDone == params.rows) {
            SkipEndOfBlock(bits);
            state = Ended;
            return {};
        }
        if (params.encodedByteAlign && !params.endOfLine) bits.DropToByte();
        if (params.endOfLine && rowsDone == 0) FindEndOfLine(bits);
        if (state == Running) SkipEndsOfLines(bits);
        if (state != Running) return {};

        bool twoDimensions = params.k < 0;
        if (params.k > 0 && bits.Need(1)) {
            twoDimensions = bits.Peek(1) == 0;
            bits.Drop(1);
        }
        if (!rows.Decode(bits, twoDimensions)) {
            state = Damaged;
            return {};
        }
        rowsDone++;
        return Paint(rows.Row());
    }

    void FindEndOfLine(BitReader& bits) {
        while (!bits.IsNext(kFaxEndOfLine.bits, kFaxEndOfLine.length)) {
            if (!bits.Need(1)) return EndOfInput();
            bits.Drop(1);
        }
    }

    // Skips the end-of-line codes in front of a row. Each of them may begin with additional zeros. Six
    // consecutive codes end the data, or two if K is negative. If K is greater than 0, each code is followed
    // by a bit, which is 1 if the next row is one-dimensional or missing.
    void SkipEndsOfLines(BitReader& bits) {
        const int last = params.k < 0 ? 2 : 6;
        int count = 0;
        while (bits.IsNext(0, 11)) {
            int zeros = 0;
            for (; bits.Need(1) && bits.Peek(1) == 0; zeros++) bits.Drop(1);
            if (!bits.Need(1)) return EndOfInput();
            bits.Drop(1);
            count++;
            if (count > 1 && zeros > 11 && !params.encodedByteAlign) break;
            if (params.k > 0) {
                if (count < last && !bits.IsNext(uint64_t{1} << 11, 12)) break;
                if (bits.Need(1)) bits.Drop(1);
            }
            if (count == last) {
                state = Ended;
                return;
            }
        }
        if (count > 1) state = Damaged;
    }

    // Skips the codes that end the data, which can follow even if the number of rows is known. A single
    // end-of-line code could be other data, so only two or more of them are skipped.
    void SkipEndOfBlock(BitReader& bits) {
        int fill = 0;
        if (params.encodedByteAlign) fill = (bits.Available() + (params.endOfLine ? 4 : 0)) % 8;
        int length = params.k > 0 ? 13 : 12;
        uint64_t code = params.k > 0 ? 3 : 1;
        if (bits.IsNext(code << length | code, fill + 2 * length)) SkipEndsOfLines(bits);
    }

    std::span<uint8_t> Paint(const Changes& row) {
        std::fill(pixels.begin(), pixels.end(), uint64_t{0});
        for (size_t i = 0; i < row.count; i++) pixels[size_t(row.at[i]) / 64] |= kTopBit >> row.at[i] % 64;
        uint64_t color = params.blackIs1 ? 0 : ~uint64_t{0}; // the previous pixel's color, in all bits
        for (uint64_t& word : pixels) {
            if (word == 0) {
                word = color;
                continue;
            }
            for (int distance = 1; distance < 64; distance *= 2) word ^= word >> distance;
            word ^= color;
            color = word & 1 ? ~uint64_t{0} : 0;
            word = __builtin_bswap64(word);
        }
        uint64_t& last = pixels[size_t(params.columns) / 64];
        last &= __builtin_bswap64(~(~uint64_t{0} >> params.columns % 64));
        return {reinterpret_cast<uint8_t*>(pixels.data()), size_t(params.columns + 7) / 8};
    }
    static constexpr uint64_t kTopBit = uint64_t{1} << 63;
};

} // namespace

RTStm* CCITTFaxDecodeStmOpen(RTStm* below, const FaxParams& params) {
    bool possible = params.columns > 0 && params.columns <= kMostFaxColumns;
    auto* decoder = new FaxDecoder(possible ? params : FaxParams{});
    if (!possible) decoder->state = Decoder::Damaged;
    return OpenDecoder(decoder, below);
}
