/*
 * Executes the program of a glyph, in Type 1 or compact form, and turns it into metrics, hints and
 * an outline. With a hinter, Run goes through the program twice: once to collect stems, then,
 * unless the glyph turns out to be accented, once more to draw. Start resets the state before each
 * pass, and Execute feeds numbers to the stack and codes to Operator and Escape. Drawing operators
 * become displacements from current_, which stays in unhinted character space; points are hinted
 * and transformed just before they reach the path.
 */
#include "fontengine/type1/interpreter.h"

#include "fontengine/caches.h"
#include "fontengine/type1/operators.h"
#include "fontengine/work.h"

#include <algorithm>

using fixed_detail::Add;
using fixed_detail::Sub;

namespace {

// Does not return, so code after a failed check can rely on the condition, for example before it
// indexes an array.
[[noreturn]] void Malformed(const char* what) { FERaise(kFEErrorMalformed, what); }

// Returns the program of a glyph. If it had to be decrypted, it is added to the cache.
FEBytes FetchProgram(const FET1Context& context, int glyph) {
    // A program found in the cache returns early and is not charged as work again.
    const FERec& rec = *context.rec;
    FEBytes program = FECharStringCacheGet(rec.serial, glyph);
    if (program) return program;
    // The difference of the pointers is the index of the dictionary, so context.dict must point
    // into rec.dicts.
    if (rec.source) program = rec.source->CharString(int(context.dict - rec.dicts.data()), glyph);
    if (!program) FERaise(kFEErrorBase - kFENoProgram, "no charstring");
    // Bytes with an owner were made for this call, so they are charged by size and stored. Bytes
    // without one are returned as they are.
    if (program.owner) {
        FEWork::done += FEWork::kByte * int64_t(program.bytes.size());
        FECharStringCacheStore(rec.serial, glyph, program.bytes);
    }
    return program;
}

} // namespace

FEInterpreter::Outcome FEInterpreter::Run(int glyph, FEGlyphMetrics* metrics, FESeacRecord* seac) {
    FEWork::done += FEWork::kGlyph;
    FEBytes program = FetchProgram(context_, glyph);
    metrics_ = metrics;
    // The caller passes its overrides in the same object that receives the results. The copy keeps
    // them intact, since SetMetrics overwrites the object in the first pass and needs the
    // overrides again in the second.
    if (metrics) wanted_ = *metrics;
    // Must point to a record if the glyph may be an accented one, since seac and endchar write to
    // it without a test.
    seac_ = seac;
    if (hinter_) {
        collecting_ = true;
        hinter_->StartCollecting();
        Start(program.bytes);
        Execute();
        // The record in seac is already filled and this glyph has no outline of its own to draw,
        // so the second pass is left out.
        if (accented_) return kAccented;
        hinter_->StartDrawing();
    }
    collecting_ = false;
    Start(program.bytes);
    Execute();
    return accented_ ? kAccented : kFinished;
}

// Both passes must begin from the same state. For example, SetMetrics adds the side bearing to
// origin_, so without the reset the second pass would add it twice.
void FEInterpreter::Start(std::span<const uint8_t> program) {
    type2_ = context_.dict->charStringType == 2;
    finished_ = accented_ = false;
    steps_ = count_ = resultCount_ = 0;
    calls_[0] = {program.data(), program.data() + program.size()};
    depth_ = stemCount_ = 0;
    stemsApplied_ = haveWidth_ = open_ = false;
    // -1 means that no flex is being collected. From 0 on, MoveBy records points instead of
    // moving.
    flexCount_ = -1;
    counters_.clear();
    bearing_ = {};
    // The shift is brought back into character space, so that it is part of the coordinates before
    // they are hinted and transformed.
    current_ = origin_ = context_.xform.InvDelta(context_.shift);
}

// --- Operands and programs ---------------------------------------------------------

void FEInterpreter::Execute() {
    while (!finished_) {
        // Nested calls can multiply: a short program whose subroutines call each other several
        // times may run for a huge number of steps. The limit on depth alone would not stop this.
        if (++steps_ > kMostSteps) Malformed("too many steps");
        FEWork::done += FEWork::kStep;
        Frame& frame = calls_[depth_];
        // The end of a subroutine acts as a return. The end of the glyph acts as endchar (14),
        // which closes the path and sets finished_, so that the loop ends.
        if (frame.next == frame.end) { // some programs lack the final endchar or return
            if (depth_ > 0)
                depth_--;
            else
                Operator(14);
            continue;
        }
        uint8_t code = *frame.next++;
        // 28 is the one code below 32 that begins a number.
        if (code >= 32 || code == 28)
            PushNumber(code);
        else
            Operator(code);
    }
}

// Operands have 16 fraction bits, so the limit of 2^47 corresponds to 2^31. Thus even the largest
// 32-bit integer that PushNumber reads from a Type 1 program keeps its value here.
void FEInterpreter::Push(Operand value) {
    if (count_ == kMostOperands) Malformed("too many operands");
    constexpr Operand kLargest = Operand(1) << 47;
    stack_[count_++] = std::clamp(value, -kLargest, kLargest);
}

FEInterpreter::Operand FEInterpreter::Pop() {
    Need(1);
    return stack_[--count_];
}

// A negative count is an error too, which matters if the count itself comes from an operand.
void FEInterpreter::Need(int count) const {
    if (count < 0 || count_ < count) Malformed("too few operands");
}

// Reads only from the current frame, so a number or mask cannot continue in the calling program.
uint8_t FEInterpreter::NextByte() {
    Frame& frame = calls_[depth_];
    if (frame.next == frame.end) Malformed("cut off");
    return *frame.next++;
}

// The first byte selects the format. One byte gives -107 to 107 (139 is 0). Two bytes give 108 to
// 1131, or the same range negated: 247 0 is 108, and 254 255 is -3 * 256 - 255 - 108 = -1131.
void FEInterpreter::PushNumber(uint8_t first) {
    int value;
    if (first == 28) {
        // The high byte is read in its own statement, because C++ does not fix the order in which
        // the operands of | are evaluated.
        uint8_t high = NextByte();
        value = int16_t(high << 8 | NextByte());
    } else if (first < 247) {
        value = first - 139;
    } else if (first < 251) {
        value = (first - 247) * 256 + NextByte() + 108;
    } else if (first < 255) {
        value = -(first - 251) * 256 - NextByte() - 108;
    } else {
        uint32_t bits = 0;
        for (int i = 0; i < 4; i++) bits = bits << 8 | NextByte();
        // The same four bytes mean different things: 00 01 80 00 is 1.5 in a compact font, but the
        // integer 98304 in a Type 1 font.
        if (type2_) return Push(int32_t(bits)); // already a 16.16 number
        value = int32_t(bits);
    }
    Push(Operand(value) * kFixedOne);
}

void FEInterpreter::Call(const FEByteStrings& subrs, int32_t bias) {
    // The sum is made in 64 bits, so an extreme operand cannot overflow before the range check.
    // With a bias of 107, the operand -107 calls subroutine 0.
    int64_t number = int64_t(PopInteger()) + bias;
    if (number < 0 || number >= subrs.count()) Malformed("no such subroutine");
    if (depth_ == kDeepestCall) Malformed("calls nested too deep");
    std::span<const uint8_t> program = subrs[int(number)];
    // The caller's frame already points behind the call operator, so a return only has to decrease
    // depth_. The remaining operands stay on the stack for the subroutine.
    calls_[++depth_] = {program.data(), program.data() + program.size()};
}

// --- Operators -------------------------------------------------------------------

void FEInterpreter::Operator(int code) {
    // Cases that end with break consume the whole stack, which is cleared below. Cases that return
    // leave it alone, because calls, returns and blend must keep operands for the operators that
    // follow.
    switch (code) {
    case type1::callsubr: return Call(context_.dict->subrs, context_.dict->subroutineNumberBias);
    case type1::callgsubr: return Call(context_.rec->globalSubrs, context_.dict->gSubNumberBias);
    case type1::return_:
        if (depth_ == 0) Malformed("return from the glyph");
        depth_--;
        return;
    case type1::escape: return Escape(NextByte());
    case type1::blend: return Blend(PopInteger());

    case type1::hstem:
    case type1::hstemhm: AddStems(FEHinter::kHorizontal); break;
    case type1::vstem:
    case type1::vstemhm: AddStems(FEHinter::kVertical); break;
    case type1::hintmask:
    case type1::cntrmask: Mask(code == type1::cntrmask); break;

    // TakeWidth must come first, since it may remove the width from the bottom of the stack. The
    // move then takes its operands from the top, so surplus ones below are ignored.
    case type1::vmoveto:
        TakeWidth(1, true);
        Need(1);
        MoveBy(0, Arg(count_ - 1));
        break;
    case type1::hmoveto:
        TakeWidth(1, true);
        Need(1);
        MoveBy(Arg(count_ - 1), 0);
        break;
    case type1::rmoveto:
        TakeWidth(2, true);
        Need(2);
        MoveBy(Arg(count_ - 2), Arg(count_ - 1));
        break;
    case type1::moveto:
        TakeWidth(2, true);
        Need(2);
        MoveBy(Add(Arg(count_ - 2), origin_.h), Arg(count_ - 1));
        break;

    case type1::rlineto: Lines(0, count_); break;
    case type1::hlineto: AlternatingLines(true); break;
    case type1::vlineto: AlternatingLines(false); break;
    case type1::rrcurveto:
    case type1::rcurveline: { // operands that are left over after the curves make a line
        // With 14 operands, the first 12 make two curves and the last 2 a line.
        int curves = count_ / 6 * 6;
        Curves(0, curves);
        Lines(curves, count_);
        break;
    }
    case type1::rlinecurve: {
        Need(6);
        // The last six operands are reserved for the curve. With 10 operands, the first 4 make two
        // lines.
        Lines(0, count_ - 6);
        Curves(count_ - 6, count_);
        break;
    }
    // The operands are points, with x counted from origin_.h, but CurveBy expects displacements.
    // So the preceding point is subtracted from each, beginning with the current point.
    case type1::curveto: {
        Need(6);
        Fixed x = origin_.h;
        FixedPoint from = current_, p[3];
        for (int i = 0; i < 3; i++) p[i] = {Add(Arg(2 * i), x), Arg(2 * i + 1)};
        CurveBy(Sub(p[0].h, from.h), Sub(p[0].v, from.v), Sub(p[1].h, p[0].h), Sub(p[1].v, p[0].v),
                Sub(p[2].h, p[1].h), Sub(p[2].v, p[1].v));
        break;
    }
    case type1::vvcurveto: ParallelCurves(false); break;
    case type1::hhcurveto: ParallelCurves(true); break;
    case type1::vhcurveto: AlternatingCurves(false); break;
    case type1::hvcurveto: AlternatingCurves(true); break;
    case type1::closepath: ClosePath(); break;

    case type1::hsbw:
        Need(2);
        SetMetrics({Arg(0), 0}, {Arg(1), 0});
        break;
    case type1::endchar:
        if (type2_) {
            // Four operands describe an accented glyph, and a fifth below them is the width. With
            // fewer than four, any operand is taken as the width.
            TakeWidth(count_ >= 4 ? 4 : 0, true);
            // finished_ is already set here if TakeWidth found that only the metrics are wanted.
            // Then the glyph is not reported as accented.
            if (count_ >= 4 && !finished_) {
                *seac_ = {{Add(bearing_.h, Arg(count_ - 4)), Add(bearing_.v, Arg(count_ - 3))},
                          int(Arg(count_ - 1) >> 16),
                          int(Arg(count_ - 2) >> 16)};
                accented_ = true;
            }
        }
        ClosePath();
        finished_ = true;
        break;
    default: Malformed("unknown operator");
    }
    count_ = 0;
}

void FEInterpreter::Escape(int code) {
    // As in Operator, cases that return manage the stack themselves, and the others clear it at
    // the end.
    switch (code) {
    case type1::dotsection: break;
    case type1::vstem3: AddStem3(FEHinter::kVertical); break;
    case type1::hstem3: AddStem3(FEHinter::kHorizontal); break;
    // The accent is placed by its side bearing point, so its own side bearing, the first operand,
    // is subtracted. With a bearing of 50 and operands 30 120 for the first two, its x offset is
    // 50 + 120 - 30 = 140. The glyph's metrics must have been set before.
    case type1::seac: {
        Need(5);
        *seac_ = {{Sub(Add(bearing_.h, Arg(1)), Arg(0)), Add(bearing_.v, Arg(2))},
                  int(Arg(4) >> 16),
                  int(Arg(3) >> 16)};
        accented_ = finished_ = true;
        break;
    }
    case type1::sbw:
        Need(4);
        SetMetrics({Arg(0), Arg(1)}, {Arg(2), Arg(3)});
        break;
    case type1::callothersubr: return CallOther();
    // Moves one result of callothersubr to the operand stack, the last one first.
    case type1::pop:
        if (resultCount_ == 0) Malformed("nothing to pop");
        return Push(results_[--resultCount_]);
    case type1::setcurrentpoint:
        Need(2);
        current_ = {Arg(0), Arg(1)};
        break;
    case type1::hflex:
    case type1::flex:
    case type1::hflex1:
    case type1::flex1: Flex(code); break;
    case type1::cntron:
        // What counts is the first pass: from here on, segments are passed to the hinter, and
        // StartDrawing can then place the stems together.
        if (hinter_) hinter_->ControlCounters();
        break;
    case type1::store:
    case type1::load: return CopyRegistry(code == type1::store);
    case type1::drop:
    case type1::put:
    case type1::get:
    case type1::dup:
    case type1::exch:
    case type1::index:
    case type1::roll: return StackOperator(code);
    default: return Arithmetic(code);
    }
    count_ = 0;
}

// --- Metrics -----------------------------------------------------------------

void FEInterpreter::SetMetrics(FixedPoint sideBearing, FixedPoint width) {
    // Only the first metrics of a pass count. A second call would move origin_ again, and with it
    // the stems and points that follow.
    if (haveWidth_) return;
    haveWidth_ = true;
    if (metrics_) {
        constexpr Fixed kFarthestBearing = 2000 * kFixedOne, kLargestWidth = 0x17CFFFFF;
        auto replace = [](Fixed& value, Fixed by, Fixed largest) {
            // The limits apply to the caller's overrides, not to values from the font.
            if (std::llabs(by) > largest)
                FERaise(kFEErrorOverride, "sidebearing or width override out of bounds");
            value = by;
        };
        // The comparisons rely on the order of the override kinds: kSideBearingAndWidthX and those
        // after it include the horizontal bearing. Vertical values are replaced only with kAll.
        if (wanted_.overrides != FEGlyphMetrics::kNone) replace(width.h, wanted_.width.h, kLargestWidth);
        if (wanted_.overrides == FEGlyphMetrics::kAll) replace(width.v, wanted_.width.v, kLargestWidth);
        if (wanted_.overrides >= FEGlyphMetrics::kSideBearingAndWidthX)
            replace(sideBearing.h, wanted_.sideBearing.h, kFarthestBearing);
        if (wanted_.overrides == FEGlyphMetrics::kAll)
            replace(sideBearing.v, wanted_.sideBearing.v, kFarthestBearing);
    }
    // Kept without the shift that origin_ contains, because the offset of an accent is computed
    // from the bearing alone.
    bearing_ = sideBearing;
    origin_ = current_ = {Add(origin_.h, sideBearing.h), Add(origin_.v, sideBearing.v)};
    if (metrics_) {
        metrics_->sideBearing = origin_;
        metrics_->width = width;
        metrics_->deviceSideBearing = context_.orient(context_.xform.Point(origin_));
        metrics_->deviceWidth = context_.orient(context_.xform.Point(width));
    }
    if (!path_) finished_ = true; // only the metrics are wanted
}

// Sets the width of a glyph in a compact font. The first stem, mask, move or endchar operator of the glyph
// can have an additional first operand: the glyph's width minus the font's nominal width. Without this
// operand, the glyph has the font's default width.
//
// `operands` is the number of operands that the current operator needs, without the additional one. `move`
// must be true for moves and endchar, and false for stems and masks.
void FEInterpreter::TakeWidth(int operands, bool move) {
    if (!type2_ || haveWidth_) return;
    const FEPrivate& font = context_.values;
    // With a nominal width of 500, rmoveto with operands 20 5 7 sets the width to 520 and leaves 5
    // 7.
    if (count_ > operands) {
        SetMetrics({}, {Add(font.nominalWidthX, Arg(0)), 0});
        // Moves the operands down, because many operators index them from the bottom of the stack.
        std::copy(stack_ + 1, stack_ + count_, stack_);
        count_--;
    } else if (move) {
        SetMetrics({font.defaultSidebearingX, font.defaultSidebearingY},
                   {font.defaultWidthX, font.defaultWidthY});
    } else {
        SetMetrics({}, {font.defaultWidthX, 0});
    }
}

// --- Hints -------------------------------------------------------------------

void FEInterpreter::AddStems(FEHinter::Direction direction) {
    // A Type 1 font declares one stem per operator, which goes to the hinter at once. Stems of a
    // compact font are kept in stems_ until ApplyStems selects among them.
    if (!type2_) {
        Need(2);
        Fixed origin = direction == FEHinter::kVertical ? origin_.h : origin_.v;
        if (hinter_) hinter_->AddStem(direction, {Add(Arg(0), origin), Arg(1)});
        return;
    }
    // Stems take pairs, so an odd count reveals a width: for 5 operands this passes 4, and
    // TakeWidth removes the first one.
    TakeWidth(count_ & ~1, false);
    Fixed edge = 0;
    // Each distance starts at the upper edge of the previous stem. Operands 10 20 30 40 give a
    // stem at 10 with width 20 and one at 10 + 20 + 30 = 60 with width 40. If the width was known
    // before, an odd operand at the bottom is skipped.
    for (int i = count_ & 1; i + 1 < count_; i += 2) {
        // Protects stems_ and also the mask array in Mask, which has one bit for each possible
        // stem.
        if (stemCount_ == kMostStems) Malformed("too many stems");
        edge = Add(edge, Arg(i));
        stems_[stemCount_++] = {direction, {edge, Arg(i + 1)}, false};
        edge = Add(edge, Arg(i + 1));
    }
}

void FEInterpreter::AddStem3(FEHinter::Direction direction) {
    Need(6);
    Fixed origin = direction == FEHinter::kVertical ? origin_.h : origin_.v;
    std::array<FEHinter::Hint, 3> hints;
    for (int i = 0; i < 3; i++) hints[i] = {Add(Arg(2 * i), origin), Arg(2 * i + 1)};
    if (hinter_) hinter_->AddStem3(direction, hints);
}

// Executes hintmask and cntrmask, with which a glyph of a compact font selects some of its stems.
void FEInterpreter::Mask(bool counters) {
    // Operands before a mask are vertical stems whose operator was left out. They must be added
    // first, since the number of stems determines the length of the mask.
    AddStems(FEHinter::kVertical);
    uint8_t mask[kMostStems / 8];
    // Ten stems take two bytes, with the first stem in the highest bit. A wrong length would make
    // Execute run mask bytes as operators.
    for (int i = 0; i < (stemCount_ + 7) / 8; i++) mask[i] = NextByte();
    if (!counters) return ApplyStems(mask);
    // Only marks the stems. The marks take effect when ApplyStems next passes these stems to the
    // hinter.
    for (int i = 0; i < stemCount_; i++)
        if (mask[i / 8] >> (7 - i % 8) & 1) stems_[i].counter = true;
}

void FEInterpreter::ApplyStems(const uint8_t* mask) {
    // The first set must not call Replace, which would end the hinter's first set. FEHinter::Build
    // treats that set differently at medium sizes.
    if (hinter_ && stemsApplied_) hinter_->Replace();
    stemsApplied_ = true;
    if (!hinter_) return;
    // Each mask goes through all stems, so they count as steps. Otherwise a program with many
    // stems and masks could do far more work than the limit intends.
    steps_ += stemCount_;
    FEWork::done += FEWork::kStem * stemCount_;
    for (FEHinter::Direction direction : {FEHinter::kHorizontal, FEHinter::kVertical}) {
        Fixed origin = direction == FEHinter::kVertical ? origin_.h : origin_.v;
        std::array<FEHinter::Hint, 3> group;
        int grouped = 0;
        for (int i = 0; i < stemCount_; i++) {
            const Stem& stem = stems_[i];
            // Without a mask, all stems are selected.
            if (stem.direction != direction || (mask && !(mask[i / 8] >> (7 - i % 8) & 1))) continue;
            FEHinter::Hint hint = {Add(stem.hint.edge, origin), stem.hint.width};
            if (!stem.counter) {
                hinter_->AddStem(direction, hint);
                continue;
            }
            // Marked stems are passed on in threes, in the order of their declaration. Of five
            // marked stems, three form a group, and the other two are added as ordinary stems
            // after the loop.
            group[grouped++] = hint;
            if (grouped < 3) continue;
            hinter_->AddStem3(direction, group);
            grouped = 0;
        }
        for (int i = 0; i < grouped; i++) hinter_->AddStem(direction, group[i]);
    }
}

// --- The outline ---------------------------------------------------------------

void FEInterpreter::MoveBy(Fixed dx, Fixed dy) {
    // Inside a flex, moves give its points, not new contours. There is room for seven, the first
    // being the reference point.
    if (flexCount_ >= 0) {
        if (flexCount_ == 7) Malformed("flex with too many points");
        current_ = {Add(current_.h, dx), Add(current_.v, dy)};
        flexMoves_[flexCount_++] = current_;
        return;
    }
    // A glyph that reaches its first move without a hintmask uses all its stems. They must be
    // applied before any point is mapped.
    if (type2_ && !stemsApplied_) ApplyStems(nullptr);
    ClosePath();
    current_ = {Add(current_.h, dx), Add(current_.v, dy)};
}

// Does nothing if no contour is open, so closepath followed by a move closes the contour just
// once.
void FEInterpreter::ClosePath() {
    if (open_ && Draws()) path_->Close();
    open_ = false;
}

// Starts a contour when its first line or curve is drawn, so that the path has no empty contours.
void FEInterpreter::Open() {
    if (open_) return;
    open_ = true;
    // The start is mapped only now, so a hintmask between the move and the first line still
    // applies to it.
    device_ = context_.xform.Point(Hinted(current_));
    path_->MoveTo(device_);
}

void FEInterpreter::DrawLine(FixedPoint hinted) {
    device_ = context_.xform.Point(hinted);
    path_->LineTo(device_);
}

void FEInterpreter::DrawCurve(FixedPoint control1, FixedPoint control2, FixedPoint to) {
    // The curve starts at the device point where the last line or curve ended. Mapping the start
    // again could leave a gap if the hints were replaced in between.
    FixedPoint from = device_;
    device_ = context_.xform.Point(to);
    path_->CurveTo(from, context_.xform.Point(control1), context_.xform.Point(control2), device_);
}

void FEInterpreter::LineBy(Fixed dx, Fixed dy) {
    // Open uses current_ as the start of the contour, so it must run before current_ advances.
    if (Draws()) Open();
    FixedPoint from = current_;
    current_ = {Add(current_.h, dx), Add(current_.v, dy)};
    if (Draws())
        DrawLine(Hinted(current_));
    else if (collecting_ && hinter_->ControlsCounters())
        hinter_->AddSegment(from, current_);
}

void FEInterpreter::CurveBy(Fixed dx1, Fixed dy1, Fixed dx2, Fixed dy2, Fixed dx3, Fixed dy3) {
    if (Draws()) Open();
    FixedPoint from = current_;
    FixedPoint control1 = {Add(current_.h, dx1), Add(current_.v, dy1)};
    FixedPoint control2 = {Add(control1.h, dx2), Add(control1.v, dy2)};
    current_ = {Add(control2.h, dx3), Add(control2.v, dy3)};
    if (Draws()) {
        control1 = Hinted(control1);
        control2 = Hinted(control2);
        DrawCurve(control1, control2, Hinted(current_));
    } else if (collecting_ && hinter_->ControlsCounters()) {
        // The ends of a curve run along its control lines, so these are reported as segments. This
        // way the edge of a round stroke can also extend a stem; AddSegment drops slanted and
        // short ones.
        hinter_->AddSegment(from, control1);
        hinter_->AddSegment(control2, current_);
    }
}

void FEInterpreter::Lines(int first, int end) {
    // An incomplete pair at the end is ignored.
    for (int i = first; i + 1 < end; i += 2) LineBy(Arg(i), Arg(i + 1));
}

void FEInterpreter::AlternatingLines(bool horizontal) {
    for (int i = 0; i < count_; i++, horizontal = !horizontal)
        horizontal ? LineBy(Arg(i), 0) : LineBy(0, Arg(i));
}

void FEInterpreter::Curves(int first, int end) {
    for (int i = first; i + 5 < end; i += 6)
        CurveBy(Arg(i), Arg(i + 1), Arg(i + 2), Arg(i + 3), Arg(i + 4), Arg(i + 5));
}

// Draws curves with four operands each. A curve that starts horizontally ends vertically, and the next one
// starts vertically and ends horizontally. `horizontal` tells how the first curve starts. With a fifth
// operand, the last curve ends in any direction.
void FEInterpreter::AlternatingCurves(bool horizontal) {
    for (int i = 0; i + 3 < count_; i += 4, horizontal = !horizontal) {
        // True only for the last curve: with 9 operands, 9 remain at the first curve and 5 at the
        // second, which takes the ninth.
        Fixed last = count_ - i == 5 ? Arg(i + 4) : 0;
        if (horizontal)
            CurveBy(Arg(i), 0, Arg(i + 1), Arg(i + 2), last, Arg(i + 3));
        else
            CurveBy(0, Arg(i), Arg(i + 1), Arg(i + 2), Arg(i + 3), last);
    }
}

// Draws curves that start and end horizontally, or vertically. With an additional first operand, the first
// curve starts in any direction.
void FEInterpreter::ParallelCurves(bool horizontal) {
    // Complete curves take multiples of four, so an odd count reveals the additional operand. The
    // loop sets `aside` to 0 after the first curve.
    int first = count_ & 1;
    Fixed aside = first ? Arg(0) : 0;
    for (int i = first; i + 3 < count_; i += 4, aside = 0) {
        if (horizontal)
            CurveBy(Arg(i), aside, Arg(i + 1), Arg(i + 2), Arg(i + 3), 0);
        else
            CurveBy(aside, Arg(i), Arg(i + 1), Arg(i + 2), 0, Arg(i + 3));
    }
}

// --- Flex --------------------------------------------------------------------

// Executes one of the flex operators. The operands contain the displacements of the next six points.
void FEInterpreter::Flex(int code) {
    constexpr Fixed kUsualHeight = 50 * kFixedOne;
    // Indexed by the operator's code, so the order is hflex, flex, hflex1, flex1.
    static constexpr int kOperands[] = {7, 13, 9, 11};
    Need(kOperands[code - type1::hflex]);
    Fixed height = code == type1::flex ? Arg(12) : kUsualHeight;
    FixedPoint d[6];
    auto a = [&](int i) { return Arg(i); };
    switch (code) {
    case type1::hflex:
        // The end returns to the y of the start: the fifth displacement undoes the vertical part
        // of the second.
        d[0] = {a(0), 0}, d[1] = {a(1), a(2)}, d[2] = {a(3), 0};
        d[3] = {a(4), 0}, d[4] = {a(5), Sub(0, a(2))}, d[5] = {a(6), 0};
        break;
    case type1::hflex1:
        d[0] = {a(0), a(1)}, d[1] = {a(2), a(3)}, d[2] = {a(4), 0};
        // The last vertical displacement cancels the sum of the others, so this flex also ends at
        // the y where it began.
        d[3] = {a(5), 0}, d[4] = {a(6), a(7)}, d[5] = {a(8), Sub(0, Add(Add(a(1), a(3)), a(7)))};
        break;
    default: // flex, and flex1, whose end has the same x or y as its start
        for (int i = 0; i < 5; i++) d[i] = {a(2 * i), a(2 * i + 1)};
        if (code == type1::flex) {
            d[5] = {a(10), a(11)};
            break;
        }
        FixedPoint sum = {};
        for (int i = 0; i < 5; i++) sum = {Add(sum.h, d[i].h), Add(sum.v, d[i].v)};
        // The last operand goes along the main direction, and the other coordinate returns to the
        // start. If the first five displacements add up to 90, 4, the sixth is the operand
        // horizontally and -4 vertically.
        if (std::llabs(sum.h) > std::llabs(sum.v))
            d[5] = {a(10), Sub(0, sum.v)};
        else
            d[5] = {Sub(0, sum.h), a(10)};
    }
    FixedPoint start = current_, p = current_;
    for (int i = 0; i < 6; i++) flexMoves_[i + 1] = p = {Add(p.h, d[i].h), Add(p.v, d[i].v)};
    FixedPoint joint = flexMoves_[3], end = flexMoves_[6];
    bool wide = std::llabs(int64_t(end.h) - start.h) >= std::llabs(int64_t(end.v) - start.v);
    // These operators give no reference point, so one is made: the joint, moved across the flex to
    // the level of the end point.
    flexMoves_[0] = wide ? FixedPoint{joint.h, end.v} : FixedPoint{end.h, joint.v};
    DrawFlex(height);
}

// Draws a flex from the seven points in flexMoves_ (reference point, two control points, joint, two control
// points, end). In a compact font, `current_` is still the start of the first curve. In a Type 1 font, it is
// already the end of the flex.
void FEInterpreter::DrawFlex(Fixed height) {
    const FixedPoint* p = flexMoves_;
    if (Draws()) {
        Open();
        FixedPoint hinted[7];
        std::transform(p, p + 7, hinted, [this](FixedPoint point) { return Hinted(point); });
        // Without a hinter, the flex is drawn as its two curves. FEFlexHinted may choose a
        // straight line instead, which goes directly to the end.
        FEFlexPath path = {false, hinted[1], hinted[2], hinted[3], hinted[4], hinted[5], hinted[6]};
        if (hinter_) {
            // The reference point and the joint are passed both unhinted and hinted.
            const FEFlexPoints flex = {p[0],      hinted[0], hinted[1], hinted[2], p[3],
                                       hinted[3], hinted[4], hinted[5], hinted[6]};
            path = FEFlexHinted(flex, height, context_.xform, context_.stroked);
        }
        if (path.straight) {
            DrawLine(path.end);
        } else {
            DrawCurve(path.control1, path.control2, path.joint);
            DrawCurve(path.control3, path.control4, path.end);
        }
    }
    // Set even if nothing is drawn, and to the unhinted end, so that later displacements do not
    // pick up changes made by the hints.
    current_ = p[6];
}
