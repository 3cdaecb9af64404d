// Runs the programs (charstrings) of Type 1 and compact glyphs.
//
// A run calculates the glyph's metrics, passes its stems to the hinter, and draws the outline in the
// normalized device space of the context.
// Internal to fontengine/type1.
#pragma once

#include "fontengine/type1/context.h"
#include "fontengine/type1/flex.h"
#include "fontengine/type1/hinter.h"

// The two parts of an accented glyph. `accent` and `base` are codes of the standard encoding.
struct FESeacRecord {
    FixedPoint offset; // of the accent, in character space
    int accent, base;
};

class FEInterpreter {
public:
    // Without `path`, only the metrics are calculated. Without `hinter`, the outline is drawn as designed.
    FEInterpreter(FET1Context& context, FEPathProcs* path, FEHinter* hinter)
        : context_(context), path_(path), hinter_(hinter) {}

    enum Outcome { kFinished, kAccented };

    // Runs the program of a glyph in the context's font. `metrics` may be null. For an accented glyph, only
    // stores its parts in `seac`, and returns kAccented. Raises an FEError if the program cannot be run.
    Outcome Run(int glyph, FEGlyphMetrics* metrics, FESeacRecord* seac);

private:
    // An operand of a glyph program: a 16.16 number with additional bits, so that large integers can be
    // divided.
    using Operand = int64_t;

    static constexpr int kMostOperands = 48;
    static constexpr int kMostStems = 96;
    static constexpr int kDeepestCall = 10;
    static constexpr int kMostSteps = 200000;

    struct Frame {
        const uint8_t *next, *end;
    };
    struct Stem {
        FEHinter::Direction direction;
        FEHinter::Hint hint;
        bool counter;
    };

    void Start(std::span<const uint8_t> program);
    void Execute();

    void Push(Operand value);
    Operand Pop();
    int PopInteger() { return int(Pop() >> 16); }
    Fixed Arg(int i) const { return fixed_detail::Saturate(stack_[i]); }
    void Need(int count) const;
    uint8_t NextByte();
    void PushNumber(uint8_t first);
    void Call(const FEByteStrings& subrs, int32_t bias);

    void Operator(int code);
    void Escape(int code);
    void Arithmetic(int code);
    void StackOperator(int code);
    void CallOther();
    void Blend(int values);
    void Return(int count);
    Fixed& Transient(int index);
    void CopyRegistry(bool store);

    void SetMetrics(FixedPoint sideBearing, FixedPoint width);
    void TakeWidth(int operands, bool move);

    void AddStems(FEHinter::Direction direction);
    void AddStem3(FEHinter::Direction direction);
    void ApplyStems(const uint8_t* mask);
    void Mask(bool counters);

    void MoveBy(Fixed dx, Fixed dy);
    void LineBy(Fixed dx, Fixed dy);
    void CurveBy(Fixed dx1, Fixed dy1, Fixed dx2, Fixed dy2, Fixed dx3, Fixed dy3);
    void Lines(int first, int end);
    void AlternatingLines(bool horizontal);
    void Curves(int first, int end);
    void AlternatingCurves(bool horizontal);
    void ParallelCurves(bool horizontal);
    void Flex(int code);
    void DrawFlex(Fixed height);
    bool Draws() const { return path_ && !collecting_; }
    void ClosePath();
    void Open();
    FixedPoint Hinted(FixedPoint p) { return hinter_ ? hinter_->Map(p) : p; }
    void DrawLine(FixedPoint hinted);
    void DrawCurve(FixedPoint control1, FixedPoint control2, FixedPoint to);

    FET1Context& context_;
    FEPathProcs* path_;
    FEHinter* hinter_;
    FEGlyphMetrics* metrics_ = nullptr;
    FEGlyphMetrics wanted_; // the overrides that the caller has asked for
    FESeacRecord* seac_ = nullptr;

    bool type2_ = false;
    bool collecting_ = false; // whether this is the first run, which only collects hints
    bool finished_ = false, accented_ = false;
    int steps_ = 0;

    Operand stack_[kMostOperands];
    int count_ = 0;
    Operand results_[kMostOperands]; // results of OtherSubrs, which the operator pop fetches
    int resultCount_ = 0;
    Frame calls_[kDeepestCall + 1];
    int depth_ = 0;

    std::array<Stem, kMostStems> stems_;
    int stemCount_ = 0;
    bool stemsApplied_ = false;
    std::vector<Fixed> counters_; // counter data from OtherSubrs 12 and 13

    bool haveWidth_ = false;
    FixedPoint bearing_ = {};
    FixedPoint origin_ = {}; // the side bearing point, moved by the context's shift
    FixedPoint current_ = {}, device_ = {};
    bool open_ = false;

    FixedPoint flexMoves_[7];
    int flexCount_ = -1; // -1 outside a flex
};
