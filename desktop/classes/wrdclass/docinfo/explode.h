// Unpacks data that was "imploded": literals, plain or in a fixed prefix code, and copies from up to
// 4 KB back. It unpacks only as far as it is asked to.
// Internal to desktop/classes/wrdclass/docinfo.
#pragma once

#include <cstdint>
#include <string>
#include <string_view>

namespace wrdclass {

class Exploder {
public:
    static constexpr size_t kMaxOutput = 64 << 20;

    explicit Exploder(std::string_view packed); // which must outlive it

    // All that is unpacked so far. It is shorter than `length` if the data ends, or is cut or damaged,
    // before that.
    std::string_view Reach(uint64_t length);

private:
    struct Code;
    uint32_t Bits(int count);
    uint32_t Symbol(const Code& code);
    void Step();

    std::string_view input_;
    uint32_t bits_ = 0;
    int bitCount_ = 0;
    bool ended_ = false, codedLiterals_;
    int lowDistanceBits_;
    std::string output_;
};

} // namespace wrdclass
