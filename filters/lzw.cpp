// The codec for LZW. The code 256 clears the table, and 257 ends the data. Every other code stands for a
// string in the table.
//
// Each code for a string also adds a new string to the table, until it is full: the string of the previous
// code and one more byte. The first code after the table was cleared adds nothing.
//
// Codes have 9 bits at first, and become longer when the table grows, up to 12 bits. They become longer
// `earlyChange` entries earlier than necessary.

#include "filters/bits.h"
#include "filters/codec.h"
#include "filters/filters.h"
#include "filters/predictor.h"

#include <atomic>

using namespace filters;

namespace {

constexpr int kClear = 256;
constexpr int kEnd = 257;
constexpr int kFirstFree = 258;
constexpr int kTableSize = 4096;
constexpr int kLastEncoded = 4092; // when the table has this entry, the encoder clears it
constexpr int kLongestString = kTableSize - kFirstFree + 1;

struct CodeCounter {
    int earlyChange;
    int width = 9;
    int next = kFirstFree;

    explicit CodeCounter(int early) : earlyChange(early) {}
    void Clear() {
        width = 9;
        next = kFirstFree;
    }
    void GrowWhenDue() {
        if (width < 12 && next + int64_t(earlyChange) == 1 << width) width++;
    }
};

struct DecodeTable : RTAllocated {
    struct Entry {
        uint16_t prefix; // the entry of the string without its last byte
        uint16_t length;
        uint8_t first, last;
    };
    Entry entries[kTableSize];

    DecodeTable() {
        for (int i = 0; i < 256; i++) entries[i] = {0, 1, uint8_t(i), uint8_t(i)};
    }
    void Add(int code, int prefix, uint8_t last) {
        const Entry& before = entries[prefix];
        entries[code] = {uint16_t(prefix), uint16_t(before.length + 1), before.first, last};
    }
};

// A hash table of strings and their codes. The key of a string is made of its last byte and the code of the
// string before that byte. A slot contains the key and, in the lowest 12 bits, the code. Empty slots are 0.
struct EncodeTable : RTAllocated {
    static constexpr int kSizeLog = 14, kCodeBits = 12;
    uint32_t slots[1 << kSizeLog];

    void Clear() { std::memset(slots, 0, sizeof slots); }
    uint32_t& Find(uint32_t string) {
        uint32_t at = string * 0x9E3779B1u >> (32 - kSizeLog);
        while (slots[at] >> kCodeBits != string && slots[at]) at = (at + 1) & ((1 << kSizeLog) - 1);
        return slots[at];
    }
};

// The table of a stream. When the stream is closed, its table is kept for the next stream.
template <class Table> class Lent {
public:
    Lent() : table_(spare_.exchange(nullptr)) {
        if (!table_) table_ = new Table;
    }
    ~Lent() { delete spare_.exchange(table_); }
    Lent(const Lent&) = delete;
    Lent& operator=(const Lent&) = delete;
    Table* operator->() const { return table_; }
    Table& operator*() const { return *table_; }

private:
    static inline std::atomic<Table*> spare_ = nullptr;
    Table* table_;
};

std::unique_ptr<Predictor> PredictorFor(const LZWParams& params, bool encode, int32_t largestPiece) {
    bool known = params.predictor == 2 || (params.predictor >= 10 && params.predictor <= 15);
    return PredictorNew(
        {encode, known ? params.predictor : 1, params.columns, params.colors, params.bitsPerComponent},
        largestPiece);
}

struct LZWDecoder : Decoder {
    static constexpr int kPiece = 16384;
    Lent<DecodeTable> table;
    CodeCounter codes;
    int previous = -1; // the previous code, or -1 after a clear code
    BitRest rest;
    std::unique_ptr<Predictor> predictor;
    uint8_t buffer[kPiece + kLongestString];

    explicit LZWDecoder(const LZWParams& params)
        : codes(params.earlyChange), predictor(PredictorFor(params, false, sizeof buffer)) {
        if (!predictor) state = Damaged;
    }

    std::span<uint8_t> Decode() override {
        uint8_t* data = buffer;
        int32_t length = int32_t(DecodeStrings() - buffer);
        if (!predictor->Apply(&data, &length)) state = Damaged;
        return {data, size_t(length)};
    }

    uint8_t* DecodeStrings() {
        BitReader bits(rest, below);
        DecodeTable::Entry* entries = table->entries;
        uint8_t* out = buffer;
        while (out < buffer + kPiece) {
            if (!bits.Need(codes.width)) {
                state = Damaged;
                break;
            }
            int code = int(bits.Peek(codes.width));
            bits.Drop(codes.width);
            if (code == kClear) {
                codes.Clear();
                previous = -1;
                continue;
            }
            bool isNew = code == codes.next; // it stands for the previous string and its first byte
            if (code == kEnd || code > codes.next || (isNew && previous < 0)) {
                state = Ended;
                break;
            }
            if (previous >= 0 && codes.next < kTableSize) {
                table->Add(codes.next, previous, entries[isNew ? previous : code].first);
                codes.next++;
                codes.GrowWhenDue();
            }
            previous = code;

            // The string of a code is written from its end to its start, because `prefix` is the entry for
            // the bytes before the last one.
            const DecodeTable::Entry* entry = &entries[code];
            uint8_t* start = out;
            out += entry->length;
            for (uint8_t* at = out; at > start; entry = &entries[entry->prefix]) *--at = entry->last;
        }
        return out;
    }
};

struct LZWEncoder : Encoder {
    Lent<EncodeTable> table;
    CodeCounter codes;
    int previous = -1; // the code of the bytes that are not written yet
    int32_t pixelBytes;
    std::unique_ptr<Predictor> predictor;
    BitWriter bits;
    uint8_t buffer[4096];
    uint8_t coded[sizeof buffer * 4];

    explicit LZWEncoder(const LZWParams& params)
        : codes(params.earlyChange),
          pixelBytes(params.predictor == 2 && params.bitsPerComponent == 8 ? params.colors : 1),
          predictor(PredictorFor(params, true, sizeof buffer)) {
        if (!predictor) {
            stream.error = 1;
            return;
        }
        table->Clear();
        bits.out = coded;
        bits.Put(kClear, codes.width);
    }

    // If the TIFF predictor is used for 8-bit samples, only whole pixels are encoded. The bytes of an
    // incomplete pixel at the end are left for the next call.
    int32_t Encode(uint8_t* data, int32_t size) override {
        int32_t left = size % pixelBytes;
        int32_t length = size - left;
        predictor->Apply(&data, &length);
        EncodeBytes(data, data + length);
        WriteCoded();
        return left;
    }

    // Works on copies of the members, so that they can stay in registers.
    void EncodeBytes(const uint8_t* next, const uint8_t* end) {
        if (next == end) return;
        EncodeTable& strings = *table;
        BitWriter writer = bits;
        CodeCounter counter = codes;
        uint32_t prefix = previous < 0 ? *next++ : uint32_t(previous);
        for (; next < end; next++) {
            const uint32_t string = prefix << 8 | *next;
            uint32_t& slot = strings.Find(string);
            if (slot) {
                prefix = slot & (kTableSize - 1);
                continue;
            }
            writer.Put(prefix, counter.width);
            if (counter.next > kLastEncoded) {
                writer.Put(kClear, counter.width);
                counter.Clear();
                strings.Clear();
            } else {
                slot = string << EncodeTable::kCodeBits | uint32_t(counter.next);
                counter.GrowWhenDue();
                counter.next++;
            }
            prefix = *next;
        }
        bits = writer;
        codes = counter;
        previous = int(prefix);
    }

    void Finish(uint8_t* data, int32_t size) override {
        Encode(data, size);
        if (previous >= 0) {
            bits.Put(uint32_t(previous), codes.width);
            codes.GrowWhenDue(); // the decoder adds an entry for this code too
        }
        bits.Put(kEnd, codes.width);
        bits.Align();
        WriteCoded();
    }

    void WriteCoded() {
        Write(coded, int32_t(bits.out - coded));
        bits.out = coded;
    }
};

} // namespace

RTStm* LZWDecodeStmOpen(RTStm* below, const LZWParams& params) {
    return OpenDecoder(new LZWDecoder(params), below);
}

RTStm* LZWEncodeStmOpen(RTStm* below, const LZWParams& params) {
    auto* encoder = new LZWEncoder(params);
    return OpenEncoder(encoder, below, encoder->buffer);
}
