// Unpacks data in the "implode" format. This consists of single bytes, which may have a fixed prefix code,
// and of references to earlier output, up to 4 KB back. Data is unpacked only when needed.
// Internal to desktop/classes/wrdclass/docinfo.
#pragma once

#include <cstdint>
#include <string>
#include <string_view>

namespace wrdclass {

class Exploder {
public:
    static constexpr size_t kMaxOutput = 64 << 20;

    explicit Exploder(std::string_view packed); // `packed` must exist as long as the Exploder

    // Unpacks until there are at least `length` bytes, and returns everything unpacked so far. The result is
    // shorter than `length` if the data ends before that or is damaged, or if `length` is more than
    // kMaxOutput.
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
