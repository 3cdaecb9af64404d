// Tests a codec without a document. The first line of an input contains the codec's name and its parameters:
//
//     fax -1 1728 0 1 1 7
//
// The numbers are K or the predictor, the columns, the rows or the early change, the colors, the bits per
// component, and flags.
//
// If the codec also has an encoder, decoded data must be the same after it has been encoded and decoded
// again.
#include "filters/filters.h"
#include "support/startup.h"
#include "tools/fuzz/use.h"

#include <cstdlib>

namespace {

struct Parameters {
    int kind = 0, columns = 1, rows = 0, colors = 1, bits = 8, flags = 0;

    template <class Params> Params OfRows() const {
        Params params;
        params.predictor = kind, params.columns = columns, params.colors = colors,
        params.bitsPerComponent = bits;
        return params;
    }
    LZWParams LZW() const {
        LZWParams params = OfRows<LZWParams>();
        params.earlyChange = rows;
        return params;
    }
    FaxParams Fax() const {
        const auto has = [this](int flag) { return (flags & flag) != 0; };
        return {kind, columns, rows, has(1), has(2), has(4), has(8), has(16)};
    }
};

using OpenCodec = RTStm* (*)(RTStm* below, const Parameters& parameters);

constexpr struct {
    std::string_view name;
    OpenCodec decode, encode;
} kCodecs[] = {
    {"hex", [](RTStm* below, const Parameters&) { return ASCIIHexDecodeStmOpen(below); },
     [](RTStm* below, const Parameters&) { return ASCIIHexEncodeStmOpen(below); }},
    {"a85", [](RTStm* below, const Parameters&) { return ASCII85DecodeStmOpen(below); },
     [](RTStm* below, const Parameters&) { return ASCII85EncodeStmOpen(below); }},
    {"run", [](RTStm* below, const Parameters&) { return RunLengthDecodeStmOpen(below); },
     [](RTStm* below, const Parameters& p) { return RunLengthEncodeStmOpen(below, p.columns & 0xFFFF); }},
    {"lzw", [](RTStm* below, const Parameters& p) { return LZWDecodeStmOpen(below, p.LZW()); },
     [](RTStm* below, const Parameters& p) { return LZWEncodeStmOpen(below, p.LZW()); }},
    {"flate",
     [](RTStm* below, const Parameters& p) { return FlateDecodeStmOpen(below, p.OfRows<FlateParams>()); },
     nullptr},
    {"fax", [](RTStm* below, const Parameters& p) { return CCITTFaxDecodeStmOpen(below, p.Fax()); }, nullptr},
    {"dct",
     [](RTStm* below, const Parameters& p) { return DCTDecodeStmOpen(below, {.colorTransform = p.kind}); },
     nullptr},
};

// Returns the decoded data, or an empty string if it is damaged or too long.
std::string Decode(std::string_view coded, OpenCodec open, const Parameters& parameters) {
    constexpr size_t kLongest = 256 << 10;
    std::string plain;
    RTIgnoreErrors([&] {
        const RTStmPtr stm(open(RTMemStmRdOpen(coded.data(), int32_t(coded.size())), parameters));
        char buffer[4096];
        for (int32_t count; (count = RTStmRead(buffer, 1, sizeof buffer, stm.get())) > 0;)
            if (plain.append(buffer, size_t(count)).size() > kLongest) break;
        if (stm->error || plain.size() > kLongest) plain.clear();
    });
    return plain;
}

std::string Encode(const std::string& plain, OpenCodec open, const Parameters& parameters) {
    std::string coded;
    const auto append = [](void* data, int32_t size, RTWord text) {
        reinterpret_cast<std::string*>(text)->append(static_cast<char*>(data), size_t(size));
        return size;
    };
    RTStm* stm = open(RTProcStmWrOpen(append, reinterpret_cast<RTWord>(&coded)), parameters);
    RTStmWrite(plain.data(), 1, int32_t(plain.size()), stm);
    return RTStmClose(stm) ? "" : coded;
}

} // namespace

void UseCodec(std::string_view input) {
    static const bool isStarted = (RTInitialize(), true);
    const std::string line(input.substr(0, std::min<size_t>(input.find('\n'), 200)));
    const std::string_view data = input.substr(std::min(line.size() + 1, input.size()));
    char name[8] = "";
    Parameters p;
    std::sscanf(line.c_str(), "%7s %d %d %d %d %d %d", name, &p.kind, &p.columns, &p.rows, &p.colors, &p.bits,
                &p.flags);
    for (const auto& codec : kCodecs) {
        if (codec.name != name || !isStarted) continue;
        const std::string plain = Decode(data, codec.decode, p);
        const bool hasRows = p.kind > 1; // the last row may be incomplete
        if (plain.empty() || !codec.encode || hasRows) continue;
        if (Decode(Encode(plain, codec.encode, p), codec.decode, p) != plain) std::abort();
    }
}
