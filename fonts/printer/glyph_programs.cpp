/*
 * Produces Type 1 charstrings in two ways. FSCopyGlyph runs a Copier through an existing
 * charstring, which collects operands on a stack, checks each operator against its state and
 * writes it out again with subroutine calls expanded in place. Stems from hint replacement go to
 * `programs.subrs`, the rest to `programs.glyphs`, and a failed copy is cut off both. FSTraceGlyph
 * instead lets a font program draw its outline into a Tracer, which turns absolute points into
 * relative operators and drops the hints.
 */
#include "fonts/printer/glyph_programs.h"

#include "fontengine/truetype/reader.h"

#include <cmath>
#include <utility>

namespace {

using namespace type1;

// Returns the number of operands of an operator that is copied unchanged into the new glyph. Returns -1 for
// all other operators.
int OperandsOf(int code) {
    constexpr std::pair<Operator, int> kCounts[] = {
        {kHStem, 2},   {kVStem, 2},     {kHStem3, 6},    {kVStem3, 6},    {kDotSection, 0},
        {kRMoveTo, 2}, {kHMoveTo, 1},   {kVMoveTo, 1},   {kRLineTo, 2},   {kHLineTo, 1},
        {kVLineTo, 1}, {kRRCurveTo, 6}, {kVHCurveTo, 4}, {kHVCurveTo, 4}, {kClosePath, 0},
    };
    for (const auto& [known, count] : kCounts)
        if (known == code) return count;
    // The stack size is never negative, so Do rejects an operator that is not in the table when it
    // compares the two.
    return -1;
}

bool IsStem(int code) { return code == kHStem || code == kVStem || code == kHStem3 || code == kVStem3; }
bool IsMove(int code) { return code == kRMoveTo || code == kHMoveTo || code == kVMoveTo; }

// Decodes a charstring number from its first byte, which must be at least 32. One byte covers -107
// to 107, and two bytes cover 108 to 1131 or their negatives: 248 followed by 10 is 256 + 10 + 108
// = 374. After 255 come four bytes with a signed integer.
double ReadNumber(int first, TTSReader& reader) {
    if (first < 247) return first - 139;
    if (first < 251) return (first - 247) * 256 + reader.U8() + 108;
    if (first < 255) return -(first - 251) * 256 - reader.U8() - 108;
    return int32_t(reader.U32());
}

// Copies a charstring, operator by operator. Run returns kFailed if the charstring has wrong operands or
// unusual operators.
class Copier {
public:
    // kReturned lets the calling charstring continue, while the other two end all levels at once.
    // At the outermost level kReturned is no success, because the glyph has not ended.
    enum Result { kFailed, kReturned, kEnded };

    Copier(const FEByteStrings& subrs, double width, Programs& programs)
        : subrs_(subrs), width_(width), programs_(programs) {}

    Result Run(std::span<const uint8_t> program, int depth) {
        constexpr int kDeepest = 10, kEscape = 12;
        constexpr size_t kMostOperands = 24;
        TTSReader reader(program);
        // The depth stops subroutines that call themselves. The step budget is shared by all
        // levels, so subroutines that call others many times cannot multiply the work. Running out
        // of bytes without an end or a return also fails.
        while (depth <= kDeepest && reader.Position() < program.size() && stepsLeft_-- > 0) {
            int code = reader.U8();
            if (code >= 32) {
                stack_.push_back(ReadNumber(code, reader));
                if (stack_.size() > kMostOperands) break;
                continue;
            }
            // A two-byte operator becomes one value: 12 followed by 12 is 12 * 256 + 12 = 3084.
            if (code == kEscape) code = kEscape << 8 | reader.U8();
            if (code == kReturn) return kReturned;
            if (code == kEndChar) return hasWidth_ && flexPoints_ < 0 && !isInHints_ ? kEnded : kFailed;
            if (code == kCallSubr) {
                if (const Result result = Call(depth); result != kReturned) return result;
            } else if (!Do(code)) {
                break;
            }
        }
        return kFailed;
    }

private:
    // An empty stack gives -1, which the callers reject as a subroutine number or an operand
    // count; kDiv checks the stack itself.
    double Pop() {
        const double top = stack_.empty() ? -1 : stack_.back();
        if (!stack_.empty()) stack_.pop_back();
        return top;
    }

    // Clamping comes before the cast, because converting a double outside the range of int is
    // undefined.
    int PopInteger() { return int(std::clamp(Pop(), -1.0, 65535.0)); }

    Result Call(int depth) {
        const int number = PopInteger();
        if (number < 0 || number >= subrs_.count()) return kFailed;
        // A pending hint replacement applies to exactly one call, so the flag is cleared as it is
        // read. Subroutines nested in that call take this plain path but still write stems to
        // `programs_.subrs`, because isInHints_ stays set.
        if (!std::exchange(replacesHints_, false)) return Run(subrs_[number], depth + 1);
        programs_.BeginHintReplacement();
        isInHints_ = true;
        const Result result = Run(subrs_[number], depth + 1);
        isInHints_ = false;
        return result;
    }

    bool Do(int code) {
        switch (code) {
        case kDiv: {
            // The division is carried out here and only its result is copied: 700 2 div leaves 350
            // on the stack.
            const double divisor = Pop();
            if (stack_.empty() || divisor == 0) return false;
            stack_.back() /= divisor;
            return true;
        }
        case kHSbw:
            // A second kHSbw fails. The side bearing stays and only the width changes: 50 600 hsbw
            // with a new width of 500 becomes 50 500 hsbw.
            if (std::exchange(hasWidth_, true) || stack_.size() != 2) return false;
            stack_[1] = width_;
            return Write(kHSbw);
        case kCallOtherSubr: return hasWidth_ && !isInHints_ && CallOtherSubr();
        case kPop:
            if (results_.empty()) return false;
            stack_.push_back(results_.back());
            results_.pop_back();
            return true;
        case kSetCurrentPoint: // nothing to copy, because the subroutine at the end of a flex sets the point
            stack_.clear();
            return std::exchange(hasEndedFlex_, false);
        }
        // The count must match the whole stack, so surplus operands fail as well as missing ones.
        if (!hasWidth_ || OperandsOf(code) != int(stack_.size())) return false;
        // A hint subroutine may contain only stems, and a flex only moves. Lines and curves also
        // need an earlier move, which the last check ensures.
        if (isInHints_ ? !IsStem(code) : flexPoints_ >= 0 && !IsMove(code)) return false;
        hasPoint_ |= IsMove(code);
        return (hasPoint_ || IsStem(code) || code == kDotSection) && Write(Operator(code));
    }

    bool CallOtherSubr() {
        constexpr int kPointsOfFlex = 7;
        // The number is on top of the stack with the count below it, so the order of these two
        // declarations matters.
        const int number = PopInteger(), count = PopInteger();
        if (count != int(stack_.size())) return false;
        if (number == kNoHints && count == 1) {
            // The subroutine number passes through results_ and returns with kPop, ready for the
            // kCallSubr that Call then treats as a hint replacement. Nothing is written here.
            results_ = std::exchange(stack_, {});
            return replacesHints_ = flexPoints_ < 0;
        }
        if (number == kBeginFlex && count == 0 && flexPoints_ < 0 && hasPoint_) {
            flexPoints_ = 0;
            programs_.usesFlex = true;
        } else if (number == kFlexPoint && count == 0 && flexPoints_ >= 0) {
            flexPoints_++;
        } else if (number == kEndFlex && count == 3 && flexPoints_ == kPointsOfFlex) {
            flexPoints_ = -1;
            hasEndedFlex_ = true;
            // kPop takes from the back, so x must be last: after 50 300 200 the pops give 300,
            // then 200.
            results_ = {stack_[2], stack_[1]};
        } else {
            return false;
        }
        // The call is written as a subroutine of the same number, with any operands of kEndFlex
        // still below it. The new font must therefore supply these subroutines, which usesFlex
        // records.
        stack_.push_back(number);
        return Write(kCallSubr);
    }

    bool Write(Operator code) {
        (isInHints_ ? programs_.subrs : programs_.glyphs).Add(stack_, code);
        stack_.clear();
        return true;
    }

    const FEByteStrings& subrs_;
    const double width_;
    Programs& programs_;
    // The operands, and the results of the last OtherSubr, which kPop moves to the operands.
    std::vector<double> stack_, results_;
    int stepsLeft_ = 10000;
    int flexPoints_ = -1; // the number of points in the current flex, or -1 outside a flex
    bool hasWidth_ = false, hasPoint_ = false, hasEndedFlex_ = false, replacesHints_ = false,
         isInHints_ = false;
};

// Writes an outline as the operators of a Type 1 glyph. The coordinates are rounded to whole units.
class Tracer final : public FEPathProcs {
public:
    Tracer(const FixedMatrix& matrix, CodeBuffer& code) : matrix_(matrix), code_(code) {}

    void MoveTo(FixedPoint to) override {
        Close();
        const Step step = StepTo(to);
        code_.AddMove(step.x, step.y);
    }
    void LineTo(FixedPoint to) override {
        const auto [x, y] = StepTo(to);
        x == 0 ? code_.Add({y}, kVLineTo) : y == 0 ? code_.Add({x}, kHLineTo) : code_.Add({x, y}, kRLineTo);
        isOpen_ = true;
    }
    void CurveTo(FixedPoint, FixedPoint control1, FixedPoint control2, FixedPoint to) override {
        // Each step starts where the previous one ended, so the three calls must stay in this
        // order. The start point is not needed, because at_ already holds it.
        const Step a = StepTo(control1), b = StepTo(control2), c = StepTo(to);
        code_.Add({a.x, a.y, b.x, b.y, c.x, c.y}, kRRCurveTo);
        isOpen_ = true;
    }
    void Close() override {
        // Does nothing if no line or curve followed the last move, so repeated calls are harmless.
        if (std::exchange(isOpen_, false)) code_.Add({}, kClosePath);
    }

private:
    struct Step {
        double x, y;
    };
    Step StepTo(FixedPoint point) {
        FixedMatrixTransform(&point, &matrix_, &point);
        // Positions are rounded, not steps, so errors do not add up: 10.4, 20.8 and 31.2 become
        // 10, 21 and 31, with steps of 10, 11 and 10. Rounded steps would end at 30.
        const Step from = std::exchange(at_, {double(FixedRound(point.h)), double(FixedRound(point.v))});
        return {at_.x - from.x, at_.y - from.y};
    }

    const FixedMatrix matrix_;
    CodeBuffer& code_;
    Step at_ = {};
    bool isOpen_ = false;
};

} // namespace

bool FSCopyGlyph(const FERec& font, int glyph, double width, Programs& programs) {
    // Both counts are taken before anything is added, because a copy that fails late may already
    // have written hint subroutines.
    const int glyphs = programs.glyphs.Count(), subrs = programs.subrs.Count();
    const FEBytes program = font.source->CharString(0, glyph);
    programs.glyphs.Begin();
    if (Copier(font.dicts[0].subrs, width, programs).Run(program.bytes, 0) == Copier::kEnded) {
        programs.glyphs.Add({}, kEndChar);
        return true;
    }
    programs.glyphs.CutTo(glyphs);
    programs.subrs.CutTo(subrs);
    return false;
}

void FSTraceGlyph(const FSFontProgram* program, int glyph, const FixedMatrix& matrix, double advanceX,
                  double advanceY, Programs& programs) {
    CodeBuffer& code = programs.glyphs;
    code.Begin();
    // The side bearing of 0 puts the current point at the origin, where at_ of the Tracer also
    // starts. Only kSbw can hold a vertical advance.
    advanceY == 0 ? code.Add({0, advanceX}, kHSbw) : code.Add({0, 0, advanceX, advanceY}, kSbw);
    Tracer tracer(matrix, code);
    if (program) program->Outline(glyph, tracer);
    // Closes the last contour if Outline left it open, since no further move will do so.
    tracer.Close();
    code.Add({}, kEndChar);
}
