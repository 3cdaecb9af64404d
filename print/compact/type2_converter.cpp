/*
 * Interprets a Type 2 glyph program and writes the same glyph as a Type 1 program. `Interpret`
 * follows subroutine calls and gathers operands; for other operators it copies them to `numbers_`,
 * from where `Convert` and its helpers take them with `Next`. One `T2ConvState` serves one glyph
 * with all its subroutines, so the width, stems, path state and current point carry over between
 * calls. The order of output matters: the width comes first, the stem hints known by then precede
 * the first move, and later hints usually go into new subroutines.
 */
#include "print/compact/type2_converter.h"

#include <array>
#include <cmath>
#include <utility>

namespace compact {
namespace {

using namespace type1;

// The operators of Type 2 glyph programs that Type 1 lacks or uses differently.
enum Type2Operator {
    kHStemHM = 18,
    kHintMask = 19,
    kCounterMask = 20,
    kVStemHM = 23,
    kRCurveLine = 24,
    kRLineCurve = 25,
    kVVCurveTo = 26,
    kHHCurveTo = 27,
    kCallGlobalSubr = 29,
    kHFlex = Escaped(34),
    kFlex = Escaped(35),
    kHFlex1 = Escaped(36),
    kFlex1 = Escaped(37),
    kUnassigned = Escaped(38), // converted to a call of an empty OtherSubr
};

// `start` is measured from the origin, not from the previous stem as in the Type 2 operands.
struct T2StemHint {
    double start, width;
    bool isVertical;
    bool isCounter = false;
};

void Require(bool condition) {
    if (!condition) throw kCFFBadOperator;
}

class T2ConvState {
public:
    T2ConvState(const T2Font& font, Programs* programs)
        : font_(font), programs_(*programs), code_(programs->glyphs) {}

    // Converts the program of a glyph, or one of its subroutines, from Type 2 to Type 1. Returns true when
    // the glyph has ended, and false when a subroutine returns to its caller.
    bool Interpret(Bytes charString, int depth) {
        constexpr int kDeepest = 100;
        if (depth > kDeepest) throw kCFFNestedTooDeep;
        Reader reader(charString);
        for (;;) {
            const int code = ReadOperator(reader, Syntax::CharString, &stack_);
            Require(code >= 0 && stepsLeft_-- > 0);
            // Operands stay on `stack_` across calls and returns, because a subroutine may use
            // operands that its caller pushed, or leave some for it.
            if (code == kCallSubr || code == kCallGlobalSubr) {
                if (Interpret(TakeSubr(code == kCallSubr ? font_.localSubrs : font_.globalSubrs), depth + 1))
                    return true;
                continue;
            }
            if (code == kReturn) return Require(depth > 0), false;
            for (const CFFOperand& operand : stack_) numbers_[count_++] = operand.value;
            Convert(code, reader);
            if (code == kEndChar) return true;
            stack_.clear();
            next_ = count_ = 0;
        }
    }

private:
    using Mask = std::vector<bool>; // whether each stem hint applies

    Bytes TakeSubr(const CFFIndex& subrs) {
        if (stack_.empty()) throw kCFFFewOperands;
        // The operand is the position less the bias: with a bias of 107, -107 means the first
        // subroutine.
        const int number = int(stack_.back().value);
        stack_.pop_back();
        return subrs[number + subrs.Bias()];
    }

    size_t Left() const { return count_ - next_; }
    // Throws when no operand is left. Calls inside braces run from left to right, so `{Next(),
    // Next()}` takes the operands in their order; as function arguments in parentheses, their
    // order would not be certain.
    double Next() { return Require(Left() > 0), numbers_[next_++]; }

    void Convert(int code, Reader& reader) {
        switch (code) {
        case kHStem:
        case kHStemHM: return AddStems(false);
        case kVStem:
        case kVStemHM: return AddStems(true);
        // Operands before a mask are vertical stems without an operator of their own. They must be
        // added first, since the number of stems decides how many mask bytes follow.
        case kHintMask: return AddStems(true), ReplaceHints(ReadMask(reader));
        case kCounterMask: return AddStems(true), MarkCounters(ReadMask(reader));
        case kRMoveTo: return Move(kRMoveTo, 2);
        case kHMoveTo:
        case kVMoveTo: return Move(Operator(code), 1);
        case kEndChar: return End();
        case kDotSection:
            Require(Left() == 0);
            EndPath();
            return code_.Add({}, kDotSection);
        // OtherSubr 6 is the last of the empty ones that `Output::WriteSubrs` writes. Operands
        // other than a width are dropped.
        case kUnassigned: TakeWidth(Left() > 0); return code_.Add({0, 6}, kCallOtherSubr);
        default:
            BeginDrawing();
            Draw(code);
            Require(Left() == 0);
        }
    }

    // --- Width and ends ---

    void TakeWidth(bool isGiven) {
        // Only the first call has an effect, so the first operator that can carry a width settles
        // it. The operand is a difference: 20 with a `nominalWidth` of 500 gives 520.
        if (!std::exchange(needsWidth_, false)) return;
        code_.Add({0, isGiven ? Next() + font_.nominalWidth : font_.defaultWidth}, kHSbw);
    }

    void EndPath() {
        if (path_ == Path::Drawing) code_.Add({}, kClosePath);
        path_ = Path::Moved;
        WriteFirstHints();
    }

    void End() {
        constexpr size_t kAccentOperands = 4;
        // One operand is a width, four combine a base character with an accent, and five are both.
        // Type 1 wants a side bearing before the four, here 0, and `kSeac` also ends the glyph, so
        // no `kEndChar` follows.
        TakeWidth(Left() % kAccentOperands == 1);
        if (Left() == kAccentOperands) return code_.Add({0, Next(), Next(), Next(), Next()}, kSeac);
        Require(Left() == 0);
        EndPath();
        code_.Add({}, kEndChar);
    }

    // --- Hints ---

    void AddStems(bool areVertical) {
        constexpr size_t kMostStems = 128;
        TakeWidth(Left() % 2 == 1);
        // Each stem is measured from the end of the previous one, and each operator starts again
        // from 0. The operands 10 20 30 40 give a stem at 10 with width 20, and one at 60 with
        // width 40.
        for (double edge = 0; Left() > 0;) {
            if (stems_.size() == kMostStems) throw kCFFManyStems;
            stems_.push_back({edge + Next(), Next(), areVertical});
            edge = stems_.back().start + stems_.back().width;
        }
    }

    Mask ReadMask(Reader& reader) const {
        Mask mask;
        // A mask fills whole bytes, highest bit first: nine stems take two bytes, and the seven
        // entries left over are ignored.
        while (mask.size() < stems_.size()) {
            Require(!reader.AtEnd());
            const uint32_t byte = reader.Read();
            for (uint32_t bit = 0x80; bit != 0; bit >>= 1) mask.push_back(byte & bit);
        }
        return mask;
    }

    void MarkCounters(const Mask& mask) {
        // A mark lasts for the rest of the glyph, but has an effect only when the stems are next
        // written.
        for (size_t i = 0; i < stems_.size(); i++) stems_[i].isCounter |= mask[i];
    }

    void WriteStems(const Mask& mask, CodeBuffer& to) {
        std::vector<double> counters[2];
        for (size_t i = 0; i < stems_.size(); i++) {
            if (!mask[i]) continue;
            const T2StemHint& stem = stems_[i];
            // While this is false, `ReplaceHints` has nothing to replace and needs no subroutine.
            hasHints_ = true;
            if (stem.isCounter) {
                counters[stem.isVertical].insert(counters[stem.isVertical].end(), {stem.start, stem.width});
            } else {
                to.Add({stem.start, stem.width}, stem.isVertical ? kVStem : kHStem);
            }
        }
        WriteCounters(counters[0], kHStem, kHStem3, to);
        WriteCounters(counters[1], kVStem, kVStem3, to);
    }

    static void WriteCounters(std::span<const double> stems, Operator one, Operator three, CodeBuffer& to) {
        // Three stems, which are six numbers, share one operator. One or two become ordinary
        // stems, and more than three in one direction are rejected.
        Require(stems.size() <= 6);
        if (stems.size() == 6) return to.Add(stems, three);
        for (size_t i = 0; i < stems.size(); i += 2) to.Add(stems.subspan(i, 2), one);
    }

    void WriteFirstHints() {
        if (std::exchange(stemsArePending_, false)) WriteStems(Mask(stems_.size(), true), code_);
    }

    void ReplaceHints(const Mask& mask) {
        // The first mask goes straight into the glyph program, as does any mask before a stem has
        // been written. Later ones need a new subroutine, which `BeginHintReplacement` makes the
        // last of `subrs`, ready for the stems.
        if (std::exchange(stemsArePending_, false) || !hasHints_) return WriteStems(mask, code_);
        programs_.BeginHintReplacement();
        WriteStems(mask, programs_.subrs);
    }

    // --- Paths ---

    // Adds an operator whose operands are distances, alternately along the x and the y axis, and moves the
    // current point by them.
    void Add(std::initializer_list<double> distances, Operator code, bool beginsAcross = true) {
        code_.Add(distances, code);
        bool isAcross = beginsAcross;
        for (const double distance : distances) (std::exchange(isAcross, !isAcross) ? x_ : y_) += distance;
    }

    void Move(Operator code, size_t operands) {
        // One operand too many is the width. If the width is already settled, the operand stays
        // and the next check rejects it.
        TakeWidth(Left() > operands);
        Require(Left() == operands);
        EndPath();
        operands == 2 ? Add({Next(), Next()}, code) : Add({Next()}, code, code == kHMoveTo);
    }

    void BeginDrawing() {
        TakeWidth(false);
        WriteFirstHints();
        // Type 1 needs a move before the first line or curve, so a path without one gets a move by
        // 0.
        if (path_ == Path::None) code_.Add({0}, kHMoveTo);
        path_ = Path::Drawing;
    }

    void Line() { Add({Next(), Next()}, kRLineTo); }
    void Curve() { Add({Next(), Next(), Next(), Next(), Next(), Next()}, kRRCurveTo); }

    // Most operators may also have no operands, and then draw nothing. Some fonts contain such operators.
    void Draw(int code) {
        switch (code) {
        case kRLineTo:
            while (Left() > 0) Line();
            return;
        case kHLineTo:
        case kVLineTo:
            for (bool isAcross = code == kHLineTo; Left() > 0; isAcross = !isAcross)
                Add({Next()}, isAcross ? kHLineTo : kVLineTo, isAcross);
            return;
        case kRRCurveTo:
            while (Left() > 0) Curve();
            return;
        // The last two operands are the line, so 8 operands give one curve and one line. Without
        // operands, `Line` throws.
        case kRCurveLine:
            while (Left() > 2) Curve();
            return Line();
        case kRLineCurve:
            while (Left() > 6) Line();
            return Curve();
        case kVVCurveTo:
            // With an odd count, the first operand is the horizontal start of the first curve
            // alone: 1 2 3 4 5 becomes 1 2 3 4 0 5.
            for (double dx = Left() % 2 ? Next() : 0; Left() > 0; dx = 0)
                Add({dx, Next(), Next(), Next(), 0, Next()}, kRRCurveTo);
            return;
        case kHHCurveTo:
            // Here the extra operand is vertical, although it comes first: 1 2 3 4 5 becomes 2 1 3
            // 4 5 0.
            for (double dy = Left() % 2 ? Next() : 0; Left() > 0; dy = 0)
                Add({Next(), dy, Next(), Next(), Next(), 0}, kRRCurveTo);
            return;
        case kVHCurveTo:
        case kHVCurveTo:
            for (bool isAcross = code == kHVCurveTo; Left() > 0; isAcross = !isAcross) TurningCurve(isAcross);
            return;
        default: return DrawFlex(code);
        }
    }

    // Adds a curve that begins along one axis and ends along the other. Only the last curve of an operator
    // can have a fifth operand, and end in any direction.
    void TurningCurve(bool beginsAcross) {
        const double first = Next(), dx = Next(), dy = Next(), last = Next();
        // The fifth operand fills the distance that would otherwise be 0 at the end. With
        // `kHVCurveTo`, 10 20 30 40 5 becomes 10 0 20 30 5 40.
        if (Left() == 1) {
            return beginsAcross ? Add({first, 0, dx, dy, Next(), last}, kRRCurveTo)
                                : Add({0, first, dx, dy, last, Next()}, kRRCurveTo);
        }
        // These distances do not alternate between the axes, so the current point is moved here
        // and not by the `Add` of this class.
        code_.Add({first, dx, dy, last}, beginsAcross ? kHVCurveTo : kVHCurveTo);
        x_ += dx + (beginsAcross ? first : last);
        y_ += dy + (beginsAcross ? last : first);
    }

    // --- Flex ---

    using FlexPoints = std::array<double, 12>; // six distances, each from the previous point

    static double Sum(const FlexPoints& points, size_t axis, size_t count) {
        double sum = 0;
        for (size_t i = 0; i < count; i++) sum += points[2 * i + axis];
        return sum;
    }

    void DrawFlex(int code) {
        constexpr double kUsualDepth = 50;
        FlexPoints p = {};
        if (code == kFlex) {
            for (double& distance : p) distance = Next();
            return WriteFlex(p, Next());
        }
        if (code == kHFlex) {
            p = {Next(), 0, Next(), Next(), Next(), 0, Next(), 0, Next(), 0, Next(), 0};
            // The fifth point undoes the rise of the second, so the flex ends at the height where
            // it began.
            p[9] = -p[3];
        } else if (code == kHFlex1) {
            p = {Next(), Next(), Next(), Next(), Next(), 0, Next(), 0, Next(), Next(), Next(), 0};
            p[11] = -Sum(p, 1, 5);
        } else {
            // `Draw` sends each operator that it does not know here, so this check also rejects
            // unknown codes.
            Require(code == kFlex1);
            for (size_t i = 0; i < 10; i++) p[i] = Next();
            const double dx = Sum(p, 0, 5), dy = Sum(p, 1, 5), last = Next();
            // The last operand runs along the axis with the larger total, and the other axis
            // returns to its start. Totals of 100 and 5 with a last operand of 20 give the final
            // distances 20 and -5.
            const bool isAcross = std::abs(dy) < std::abs(dx);
            p[10] = isAcross ? last : -dx;
            p[11] = isAcross ? -dy : last;
        }
        WriteFlex(p, kUsualDepth);
    }

    void WriteFlex(const FlexPoints& p, double depth) {
        const double dx = Sum(p, 0, 6), dy = Sum(p, 1, 6);
        const bool isAcross = std::abs(dy) < std::abs(dx);
        // For a flex along x, the reference point has the x of the point where the two curves meet
        // and the y of the end. For one along y, it is the reverse.
        const double referenceX = isAcross ? Sum(p, 0, 3) : dx, referenceY = isAcross ? dy : Sum(p, 1, 3);
        const auto addPoint = [&](double x, double y) {
            code_.AddMove(x, y);
            code_.Add({kFlexPoint}, kCallSubr);
        };
        // Without this, `WriteSubrs` would write empty procedures for flex.
        programs_.usesFlex = true;
        code_.Add({kBeginFlex}, kCallSubr);
        addPoint(referenceX, referenceY);
        // The first of the seven moves goes to the reference point, so the second must subtract it
        // to reach the first control point.
        addPoint(p[0] - referenceX, p[1] - referenceY);
        for (size_t i = 2; i < p.size(); i += 2) addPoint(p[i], p[i + 1]);
        // The end point is absolute, which is why `x_` and `y_` must follow each move, line and
        // curve.
        code_.Add({depth, x_ += dx, y_ += dy, kEndFlex}, kCallSubr);
    }

    const T2Font& font_;
    Programs& programs_;
    CodeBuffer& code_;

    Operands stack_;
    double numbers_[48]; // the operands of the operator that is being converted
    size_t count_ = 0, next_ = 0;
    // The number of operators that may still be converted. Without a limit, a few subroutines that each call
    // the next one twice could take forever.
    int stepsLeft_ = 20000;

    std::vector<T2StemHint> stems_;
    // `None` means that no move has been written yet, and `Drawing` that a path is open and still
    // needs `kClosePath`.
    enum class Path { None, Moved, Drawing } path_ = Path::None;
    bool needsWidth_ = true, stemsArePending_ = true, hasHints_ = false;
    double x_ = 0, y_ = 0;
};

} // namespace

void ConvertGlyph(const T2Font& font, Bytes charString, Programs* programs) {
    // `Begin` comes first because code goes to the last program. If the conversion throws, the
    // unfinished program and any new subroutines stay in `programs`; `CutTo` can remove them.
    programs->glyphs.Begin();
    T2ConvState(font, programs).Interpret(charString, 0);
}

} // namespace compact
