// Imploded data begins with two bytes: whether literals have a prefix code, and the number of low bits of a
// distance that are stored without a code (but always 2 if the length is 2). Each item after that begins with
// one bit: 0 for a literal, 1 for a length and a distance. Bits are read from the lowest to the highest of
// each byte.
#include "desktop/classes/wrdclass/docinfo/explode.h"

namespace wrdclass {

// A canonical prefix code. `lengths` has a hexadecimal digit for each symbol: the length of its code in bits.
struct Exploder::Code {
    static constexpr int kLongest = 13;

    constexpr explicit Code(std::string_view lengths) {
        size_t next = 0;
        for (int length = 1; length <= kLongest; length++)
            for (size_t symbol = 0; symbol < lengths.size(); symbol++)
                if (lengths[symbol] == "0123456789ABCD"[length])
                    symbols[next++] = uint8_t(symbol), counts[length]++;
    }

    uint8_t counts[kLongest + 1] = {}, symbols[256] = {};
};

Exploder::Exploder(std::string_view packed) : input_(packed) {
    const uint32_t coded = Bits(8);
    codedLiterals_ = coded == 1;
    lowDistanceBits_ = int(Bits(8));
    if (coded > 1 || lowDistanceBits_ < 4 || lowDistanceBits_ > 6) ended_ = true;
}

uint32_t Exploder::Bits(int count) {
    for (; bitCount_ < count; bitCount_ += 8, input_.remove_prefix(1)) {
        if (input_.empty()) return ended_ = true, 0;
        bits_ |= uint32_t(uint8_t(input_[0])) << bitCount_;
    }
    const uint32_t value = bits_ & ((1u << count) - 1);
    bits_ >>= count;
    bitCount_ -= count;
    return value;
}

// Reads the code of a symbol and returns the symbol. The bits are stored inverted. The loop always finds a
// symbol, because the codes for literals, lengths and distances are all complete.
uint32_t Exploder::Symbol(const Code& code) {
    // If the bits read so far are a complete code, `rank` is its index among the codes of this length.
    // `shorter` is the number of shorter codes.
    uint32_t rank = 0, shorter = 0;
    for (int length = 1; length <= Code::kLongest; length++) {
        rank = rank * 2 + (Bits(1) ^ 1);
        if (rank < code.counts[length]) return code.symbols[shorter + rank];
        rank -= code.counts[length];
        shorter += code.counts[length];
    }
    return ended_ = true, 0;
}

void Exploder::Step() {
    static constexpr Code kLiterals("BCCCCCCCC87CC7CCCCCCCCCCCCDCCCCC4A8CACA87789767876777787788CB79B"
                                    "C676657886B967667B66679899B8B9C8C566656665B756556A55558788ABBCCC"
                                    "DDDDDDDDDDDDDDDDDDDDDDDDDDDDDDDDDDDDDDDDDDDDDDDDCCCCCCCCCCCCCCCC"
                                    "CCCCCCCCCCCCCCCCCCCCCCCCCCCCCCCCDCDDDCDDDCDDDDCDDDCCCDDDDDDDDDDD");
    static constexpr Code kLengths("2333444555566677");
    static constexpr Code kDistances("2445555666666666666666777777777777777777777777778888888888888888");
    constexpr uint32_t kLeastLength[] = {3, 2, 4, 5, 6, 7, 8, 9, 10, 12, 16, 24, 40, 72, 136, 264};
    constexpr uint32_t kEndMark = 519;

    if (Bits(1) == 0) {
        const uint32_t literal = codedLiterals_ ? Symbol(kLiterals) : Bits(8);
        if (!ended_) output_ += char(literal);
        return;
    }
    const uint32_t symbol = Symbol(kLengths);
    const uint32_t length = kLeastLength[symbol] + Bits(symbol < 8 ? 0 : int(symbol) - 7);
    const int lowBits = length == 2 ? 2 : lowDistanceBits_;
    const uint32_t high = Symbol(kDistances), distance = (high << lowBits) + Bits(lowBits) + 1;
    if (length == kEndMark || distance > output_.size()) ended_ = true;
    for (uint32_t i = 0; i < length && !ended_; i++) output_ += output_[output_.size() - distance];
}

std::string_view Exploder::Reach(uint64_t length) {
    while (!ended_ && output_.size() < length && length <= kMaxOutput) Step();
    return output_;
}

} // namespace wrdclass
