// The glyph programs and subroutines of a Type 1 font that is being created.
#pragma once

#include <cstdint>
#include <initializer_list>
#include <memory_resource>
#include <span>
#include <vector>

namespace type1 {

// The operators of Type 1 glyph programs. For an operator of two bytes, the first byte is the upper byte of
// the value.
enum Operator {
    kHStem = 1,
    kVStem = 3,
    kVMoveTo = 4,
    kRLineTo = 5,
    kHLineTo = 6,
    kVLineTo = 7,
    kRRCurveTo = 8,
    kClosePath = 9,
    kCallSubr = 10,
    kReturn = 11,
    kHSbw = 13,
    kEndChar = 14,
    kRMoveTo = 21,
    kHMoveTo = 22,
    kVHCurveTo = 30,
    kHVCurveTo = 31,
    kDotSection = 0xC00,
    kVStem3 = 0xC01,
    kHStem3 = 0xC02,
    kSeac = 0xC06,
    kSbw = 0xC07,
    kDiv = 0xC0C,
    kCallOtherSubr = 0xC10,
    kPop = 0xC11,
    kSetCurrentPoint = 0xC21,
};

// The first subroutines of each new font. The first four have the numbers of the standard OtherSubrs.
enum StandardSubr { kEndFlex, kBeginFlex, kFlexPoint, kNoHints, kReplaceHints, kStandardSubrs };

// A list of glyph programs or subroutines in one buffer. Code can be added only to the last one.
class CodeBuffer {
public:
    explicit CodeBuffer(std::pmr::memory_resource* memory) : bytes_(memory), starts_(memory) {}

    int Count() const { return int(starts_.size()); }
    std::span<const uint8_t> operator[](int program) const;

    void Begin() { starts_.push_back(bytes_.size()); }
    void CutTo(int count);

    void Add(std::span<const double> operands, Operator code);
    void Add(std::initializer_list<double> operands, Operator code) { Add(std::span(operands), code); }
    void AddMove(double dx, double dy); // with the shortest operator

private:
    void AddInteger(int32_t value);
    void AddNumber(double value);
    void AddOperator(Operator code);

    std::pmr::vector<uint8_t> bytes_;
    std::pmr::vector<size_t> starts_;
};

struct Programs {
    explicit Programs(std::pmr::memory_resource* memory = std::pmr::get_default_resource());

    // Lets the current glyph program replace its stem hints. For this, adds a call of a new subroutine to the
    // program, and begins this subroutine in `subrs`. The caller then adds the new stem hints to `subrs`.
    void BeginHintReplacement();

    CodeBuffer glyphs;
    CodeBuffer subrs; // without the return operator at their end
    bool usesFlex = false;
};

} // namespace type1
