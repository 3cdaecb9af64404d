/*
 * Encodes numbers and operators into the bytes of Type 1 glyph programs. A buffer keeps its
 * programs end to end and remembers where each one starts, so `Begin` must come before the first
 * `Add`, and a program ends where the next one begins. The constructor of `Programs` fills the
 * first subroutines in the order of `StandardSubr`, because the number of a subroutine is its
 * position.
 */
#include "print/compact/type1_code.h"

#include <algorithm>
#include <cmath>

namespace type1 {

std::span<const uint8_t> CodeBuffer::operator[](int program) const {
    const size_t start = starts_[size_t(program)];
    const size_t end = program + 1 < Count() ? starts_[size_t(program) + 1] : bytes_.size();
    return std::span(bytes_).subspan(start, end - start);
}

void CodeBuffer::CutTo(int count) {
    if (count >= Count()) return;
    bytes_.resize(starts_[size_t(count)]);
    starts_.resize(size_t(count));
}

void CodeBuffer::Add(std::span<const double> operands, Operator code) {
    for (const double operand : operands) AddNumber(operand);
    AddOperator(code);
}

void CodeBuffer::AddMove(double dx, double dy) {
    dx == 0 ? Add({dy}, kVMoveTo) : dy == 0 ? Add({dx}, kHMoveTo) : Add({dx, dy}, kRMoveTo);
}

void CodeBuffer::AddOperator(Operator code) {
    if (code > 0xFF) bytes_.push_back(uint8_t(code >> 8));
    bytes_.push_back(uint8_t(code));
}

void CodeBuffer::AddInteger(int32_t value) {
    // Values from -107 to 107 take one byte, those up to 1131 in either direction two, and all
    // others five. For 1000, `beyond` is 892, which gives the bytes 247 + 3 and 124; for -1000,
    // the first byte is 251 + 3.
    const int32_t beyond = std::abs(value) - 108;
    if (beyond < 0) return bytes_.push_back(uint8_t(value + 139));
    if (beyond < 1024) {
        bytes_.push_back(uint8_t((value > 0 ? 247 : 251) + beyond / 256));
        return bytes_.push_back(uint8_t(beyond));
    }
    bytes_.push_back(255);
    for (int shift = 24; shift >= 0; shift -= 8) bytes_.push_back(uint8_t(value >> shift));
}

// Returns a denominator for a quotient close to `value`, because Type 1 glyph programs have no fractions.
static int DenominatorOf(double value) {
    constexpr int kLargest = 500;
    const auto fits = [=](int denominator) {
        const double product = value * denominator;
        return std::abs(product - std::nearbyint(product)) <= 0.001;
    };
    for (const int usual : {10, 100})
        if (fits(usual)) return usual;
    // One third fits neither 10 nor 100, and gives 3 here. Without a match the search ends at 500,
    // where rounding changes the value by at most 0.001.
    int denominator = 1;
    while (denominator < kLargest && !fits(denominator)) denominator++;
    return denominator;
}

void CodeBuffer::AddNumber(double value) {
    // A number in a Type 1 glyph program must be between -32000 and 32000. This limit does not apply to the
    // numerator of a division, so `value * denominator` can be larger.
    value = std::clamp(value, -32000.0, 32000.0);
    if (value == int32_t(value)) return AddInteger(int32_t(value));
    const int denominator = DenominatorOf(value);
    AddInteger(int32_t(std::lround(value * denominator)));
    AddInteger(denominator);
    AddOperator(kDiv);
}

Programs::Programs(std::pmr::memory_resource* memory) : glyphs(memory), subrs(memory) {
    subrs.Begin();
    subrs.Add({3, kEndFlex}, kCallOtherSubr);
    for (const Operator code : {kPop, kPop, kSetCurrentPoint}) subrs.Add({}, code);
    for (const double otherSubr : {kBeginFlex, kFlexPoint}) {
        subrs.Begin();
        subrs.Add({0, otherSubr}, kCallOtherSubr);
    }
    // Subroutine 3 stays empty. Subroutine 4 hands the number it was given to OtherSubr 3, and
    // calls the number that comes back.
    subrs.Begin();
    subrs.Begin();
    subrs.Add({1, kNoHints}, kCallOtherSubr);
    for (const Operator code : {kPop, kCallSubr}) subrs.Add({}, code);
}

void Programs::BeginHintReplacement() {
    // `Count()` is read before `Begin`, so it is the number that the new subroutine will get: 5
    // for the first one.
    glyphs.Add({double(subrs.Count()), kReplaceHints}, kCallSubr);
    subrs.Begin();
}

} // namespace type1
