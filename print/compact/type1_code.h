// The glyph programs and subroutines of a Type 1 font, while they are being made.
#pragma once

#include <cstdint>
#include <initializer_list>
#include <memory_resource>
#include <span>
#include <vector>

namespace type1 {

// Operators of two bytes have the first one above the second.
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

// The subroutines that every font begins with. The first four have the numbers of their OtherSubrs.
enum StandardSubr { kEndFlex, kBeginFlex, kFlexPoint, kNoHints, kReplaceHints, kStandardSubrs };

// Programs, one behind the other. Only the last one grows.
class CodeBuffer {
public:
    explicit CodeBuffer(std::pmr::memory_resource* memory) : bytes_(memory), starts_(memory) {}

    int Count() const { return int(starts_.size()); }
    std::span<const uint8_t> operator[](int program) const;

    void Begin() { starts_.push_back(bytes_.size()); }
    void CutTo(int count);

    void Add(std::span<const double> operands, Operator code);
    void Add(std::initializer_list<double> operands, Operator code) { Add(std::span(operands), code); }
    void AddMove(double dx, double dy); // in its shortest form

private:
    void AddInteger(int32_t value);
    void AddNumber(double value);
    void AddOperator(Operator code);

    std::pmr::vector<uint8_t> bytes_;
    std::pmr::vector<size_t> starts_;
};

struct Programs {
    explicit Programs(std::pmr::memory_resource* memory = std::pmr::get_default_resource());

    // Calls a new subroutine from the glyph; its stems are added to `subrs` next.
    void BeginHintReplacement();

    CodeBuffer glyphs;
    CodeBuffer subrs; // without their return
    bool usesFlex = false;
};

} // namespace type1
