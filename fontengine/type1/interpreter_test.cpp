/*
 * Runs small glyph programs through the Type 1 engine and compares the outlines, metrics, result
 * codes and work counts with expected values. A `TestFont` holds the programs as text, `At` makes
 * a transform for one size, and `BuildPath` runs a program and sends the outline to a `Recorder`.
 * `Draw` joins these steps for tests that need only one font at the standard size; the others
 * build by hand because they need weights, other sizes or the state in between. A successful build
 * returns kFECollect, and the same transform accepts no further build until that result is
 * collected.
 */
#include "fontengine/type1/scaler.h"
#include "fontengine/type1/test_font.h"
#include "fontengine/work.h"
#include "support/error.h"

#include <gtest/gtest.h>

namespace {

// Records an outline as text, with coordinates in whole pixels, for example "m 0 0 l 100 0 c ... z".
class Recorder final : public FEPathProcs {
public:
    std::string text;
    void MoveTo(FixedPoint p) override { Add("m", {p}); }
    void LineTo(FixedPoint p) override { Add("l", {p}); }
    // The first point is left out of the text, because it is where the preceding segment ended. A
    // curve is recorded as two control points and its end.
    void CurveTo(FixedPoint, FixedPoint a, FixedPoint b, FixedPoint p) override { Add("c", {a, b, p}); }
    void Close() override { Add("z", {}); }

private:
    void Add(const char* what, std::initializer_list<FixedPoint> points) {
        // The separator goes before each entry except the first, so that expected strings need no
        // trailing space.
        text += (text.empty() ? "" : " ") + std::string(what);
        for (FixedPoint p : points)
            for (Fixed x : {p.h, p.v}) text += " " + std::to_string(FixedRound(x));
    }
};

struct Result {
    int code;
    std::string outline;
    FEGlyphMetrics metrics;
};

// A failure here is only reported by EXPECT_EQ and does not stop the test, so the caller may get a
// null pointer back.
std::unique_ptr<FETransform> At(const FERec& font, Fixed size) {
    std::unique_ptr<FETransform> at;
    EXPECT_EQ(FENewEngineT1()->NewTransform(font, 0, {size, 0, 0, size, 0, 0}, {kFixedOne, kFixedOne, 1},
                                            nullptr, &at),
              0);
    return at;
}

// At size 1000 one unit of character space is one pixel, so expected outlines can be read directly
// from the operands. `metrics` carries the overrides in and the calculated values out. It is a
// copy, so the caller's own structure stays as it was.
Result Draw(const FERec& font, int glyph, FEGlyphMetrics metrics = {}) {
    Recorder path;
    auto at = At(font, 1000 * kFixedOne);
    FEBuildRequest request = {&metrics};
    int code = FENewEngineT1()->BuildPath(*at, {font, 0, glyph}, request, path, false);
    // Only a build that succeeded has something to collect. An error code from `BuildPath` is
    // returned unchanged.
    if (code == kFECollect) code = FEEngine::Collect(*at);
    return {code, path.text, metrics};
}

TEST(Interpreter, DrawsTheOperatorsOfBothFormats) {
    struct Case {
        const char* what;
        int type;
        const char* program;
        const char* outline;
        int code = 0;
    };
    // Some cases depend on details of the number handling. 3000000 does not fit into 16.16, but
    // the wider operands hold it until the division makes it 300. 1.5 / 2 + 100 is 100.75,
    // recorded as 101. Rolling 1 2 3 4 by one gives 4 1 2 3, and three drops leave the 4 as the x
    // displacement. In the case with OtherSubr 3, the 0 is the argument that pop fetches again, so
    // callsubr then runs subroutine 0. Failing programs must leave the outline empty too.
    const Case cases[] = {
        {"lines, closed by the next move", 1,
         "10 500 hsbw 5 vmoveto 20 hlineto 30 vlineto -20 -30 rlineto 1 2 rmoveto 3 4 rlineto closepath "
         "endchar",
         "m 10 5 l 30 5 l 30 35 l 10 5 z m 11 7 l 14 11 z"},
        {"curves", 1, "0 500 hsbw 0 hmoveto 10 20 30 40 vhcurveto 5 6 7 8 hvcurveto closepath endchar",
         "m 0 0 c 0 10 20 40 60 40 c 65 40 71 47 71 55 z"},
        {"a large number divided", 1, "0 500 hsbw 3000000 10000 div 0 rmoveto 1 1 rlineto closepath endchar",
         "m 300 0 l 301 1 z"},
        {"a fraction divided", 2, "1.5 2 div 100 add 0 rmoveto 1 1 rlineto endchar", "m 101 0 l 102 1 z"},
        {"many operands at once", 2, "0 0 rmoveto 10 20 -10 hlineto 1 2 3 4 5 6 7 8 rcurveline endchar",
         "m 0 0 l 10 0 l 10 20 l 0 20 c 1 22 4 26 9 32 l 16 40 z"},
        {"a curve that starts aside", 2, "0 hmoveto 5 10 20 30 40 hhcurveto endchar",
         "m 0 0 c 10 5 30 35 70 35 z"},
        {"roll and index", 2, "1 2 3 4 4 1 roll drop drop drop 0 rmoveto 1 1 rlineto endchar",
         "m 4 0 l 5 1 z"},
        {"a subroutine", 1, "0 500 hsbw 0 callsubr closepath endchar", "m 7 8 l 8 9 z"},
        {"new hints through OtherSubr 3", 1, "0 500 hsbw 0 1 3 callother pop callsubr closepath endchar",
         "m 7 8 l 8 9 z"},
        {"an unknown OtherSubr gives back its arguments", 1,
         "0 500 hsbw 3 4 2 99 callother pop pop rmoveto 1 1 rlineto closepath endchar", "m 3 4 l 4 5 z"},
        {"calls that never end", 1, "0 500 hsbw 1 callsubr endchar", "", kFEFailed},
        {"no such subroutine", 1, "0 500 hsbw 7 callsubr endchar", "", kFEFailed},
        {"too few operands", 1, "0 500 hsbw 1 rmoveto endchar", "", kFEFailed},
        {"a flex of six points", 1,
         "0 0 hsbw 0 1 callother 1 1 rmoveto 1 1 rmoveto 1 1 rmoveto 1 1 rmoveto 1 1 rmoveto 1 1 rmoveto "
         "50 6 6 3 0 callother endchar",
         "", kFEFailed},
    };
    for (const Case& c : cases) {
        SCOPED_TRACE(c.what);
        TestFont font{{"a", c.program}};
        font.dicts[0].charStringType = c.type;
        // The order matters, since programs call these subroutines by number: 0 draws a short
        // line, and 1 calls itself without end.
        font.AddSubr("7 8 rmoveto 1 1 rlineto return");
        font.AddSubr("1 callsubr return");
        Result result = Draw(font, 0);
        EXPECT_EQ(result.code, c.code);
        EXPECT_EQ(result.outline, c.outline);
    }
}

TEST(Interpreter, DrawsFlexAsTwoCurvesInBothFormats) {
    const std::string curves = "m 0 0 l 10 0 c 15 0 25 5 30 5 c 35 5 45 0 50 0 l 50 50 z";
    // The first of the seven moves leads to a reference point that is not on the curve: 10 + 20 =
    // 30, and -15 from there gives the first control point, 15. The other moves give 25 5, 30 5,
    // 35 5, 45 0 and 50 0. The end is then passed again as 50 0, after the flex height of 50.
    TestFont type1(
        {{"a", "0 500 hsbw 0 hmoveto 10 hlineto 0 1 callother 20 0 rmoveto 0 2 callother -15 0 rmoveto "
               "10 5 rmoveto 5 0 rmoveto 5 0 rmoveto 10 -5 rmoveto 5 0 rmoveto 50 50 0 3 0 callother pop pop "
               "setcurrentpoint 50 vlineto closepath endchar"}});
    EXPECT_EQ(Draw(type1, 0).outline, curves);
    // hflex has no reference point, so its first operand is the distance from 10 to the first
    // control point, 15.
    TestFont type2{{"a", "0 hmoveto 10 hlineto 5 10 5 5 5 10 5 hflex 50 vlineto endchar"}};
    type2.dicts[0].charStringType = 2;
    EXPECT_EQ(Draw(type2, 0).outline, curves);
}

TEST(Interpreter, FindsTheWidthOfCompactGlyphs) {
    struct Case {
        const char* program;
        int width;
    };
    // A width is present if the first operator that clears the stack finds one operand more than
    // it needs. It is stored as a difference from nominalWidthX: 50 gives 600 + 50 = 650, and -40
    // gives 560. Without it, defaultWidthX applies. In the last program, 5 5 before hintmask
    // declares a vertical stem, so the mask has two bits in use.
    for (auto [program, width] :
         std::initializer_list<Case>{{"endchar", 300},
                                     {"50 endchar", 650},
                                     {"10 hmoveto 1 hlineto endchar", 300},
                                     {"50 10 hmoveto 1 hlineto endchar", 650},
                                     {"0 20 hstem 1 2 rmoveto endchar", 300},
                                     {"50 0 20 hstem 1 2 rmoveto endchar", 650},
                                     {"-40 0 20 hstemhm 5 5 hintmask =C0 1 hmoveto endchar", 560}}) {
        TestFont font{{"a", program}};
        font.dicts[0].charStringType = 2;
        font.dicts[0].masters[0].defaultWidthX = 300 * kFixedOne;
        font.dicts[0].masters[0].nominalWidthX = 600 * kFixedOne;
        EXPECT_EQ(Draw(font, 0).metrics.width.h, width * kFixedOne) << program;
    }
}

TEST(Interpreter, ReplacesMetricsWhenAskedTo) {
    TestFont font{{"a", "10 500 hsbw 0 vmoveto 100 hlineto 100 vlineto closepath endchar"}};
    FEGlyphMetrics wanted;
    wanted.overrides = FEGlyphMetrics::kSideBearingAndWidthX;
    wanted.sideBearing.h = 30 * kFixedOne;
    wanted.width.h = 700 * kFixedOne;
    // The side bearing of 30 replaces the 10 of the program, which moves the entire outline by 20.
    Result result = Draw(font, 0, wanted);
    EXPECT_EQ(result.outline, "m 30 0 l 130 0 l 130 100 z");
    EXPECT_EQ(result.metrics.width.h, 700 * kFixedOne);
    // At one pixel per unit this width is 6096 pixels. The build must refuse it although the
    // outline has not grown.
    wanted.width.h = 6096 * kFixedOne;
    EXPECT_EQ(Draw(font, 0, wanted).code, kFEMatrixTooLarge);
}

TEST(Interpreter, PutsAccentsInPlace) {
    // The accent is moved by 10 + 35 - 20 in x: side bearing of the glyph, plus the accent's offset, minus
    // the accent's side bearing.
    TestFont font{{"A", "10 500 hsbw 0 vmoveto 100 hlineto 100 vlineto closepath endchar"},
                  {"acute", "20 300 hsbw 50 vmoveto 5 hlineto 5 vlineto closepath endchar"},
                  {"Aacute", "10 500 hsbw 20 35 60 65 194 seac"},
                  {"twice", "10 500 hsbw 20 35 60 66 194 seac"},
                  {"B", "10 500 hsbw 20 35 60 65 194 seac"}};
    // In y, only the offset counts: the accent starts at 50 + 60 = 110. The width is that of the
    // accented glyph, not the accent's 300.
    Result result = Draw(font, font.FindCharName("Aacute", 0));
    EXPECT_EQ(result.outline, "m 10 0 l 110 0 l 110 100 z m 45 110 l 50 110 l 50 115 z");
    EXPECT_EQ(result.metrics.width.h, 500 * kFixedOne);
    // Code 66 is B, which is itself an accented glyph here. Such a glyph cannot be a part of
    // another one.
    EXPECT_EQ(Draw(font, font.FindCharName("twice", 0)).code, kFEFailed);
}

TEST(Interpreter, BlendsMasters) {
    // OtherSubr 15 blends two numbers, and with two masters it requires exactly 2 * 2 = 4
    // arguments. Both first-master values come first, then the differences: 100 + 20 / 4 = 105 and
    // 200 + 40 / 4 = 210.
    TestFont font(
        {{"a", "0 500 hsbw 100 200 20 40 4 15 callother pop pop rmoveto 1 1 rlineto closepath endchar"}});
    font.dicts[0].masters.resize(2);
    const Fixed weights[] = {3 * kFixedOne / 4, kFixedOne / 4};
    std::unique_ptr<FETransform> at;
    const FixedMatrix matrix = {1000 * kFixedOne, 0, 0, 1000 * kFixedOne, 0, 0};
    ASSERT_EQ(FENewEngineT1()->NewTransform(font, 0, matrix, {kFixedOne, kFixedOne, 1}, weights, &at), 0);
    Recorder path;
    FEBuildRequest request;
    EXPECT_EQ(FENewEngineT1()->BuildPath(*at, {font, 0, 0}, request, path, false), kFECollect);
    EXPECT_EQ(path.text, "m 105 210 l 106 211 z");
}

// In compact fonts, masks say which strokes have counters between them. These counters need not be equal.
TEST(Hints, LeaveStrokesWhereTheyBelong) {
    for (const int languageGroup : {0, 1}) {
        // Stem operands are relative to the preceding edge, so the strokes lie at 0 to 100, 200 to
        // 300 and 900 to 1000. The mask selects all three.
        TestFont font{{"a", "0 100 100 100 600.0 100 hstemhm cntrmask =E0 "
                            "0 hmoveto 999.0 hlineto 100 vlineto -999.0 hlineto "
                            "0 100 rmoveto 999.0 hlineto 100 vlineto -999.0 hlineto "
                            "0 600.0 rmoveto 999.0 hlineto 100 vlineto -999.0 hlineto endchar"}};
        font.dicts[0].charStringType = 2;
        font.dicts[0].languageGroup = languageGroup;
        auto at = At(font, 20 * kFixedOne);
        Recorder path;
        FEBuildRequest request;
        ASSERT_EQ(FENewEngineT1()->BuildPath(*at, {font, 0, 0}, request, path, true), kFECollect);
        // At 20 pixels, 100 units are 2 pixels, so the gaps are 2 and 12 pixels. If they were made
        // equal, at 7 pixels each, the middle stroke would start at 9 instead of 4.
        EXPECT_EQ(path.text, "m 0 0 l 20 0 l 20 2 l 0 2 z m 0 4 l 20 4 l 20 6 l 0 6 z "
                             "m 0 18 l 20 18 l 20 20 l 0 20 z");
    }
}

// The glyph has two columns of bars. Each column is a group of stems with equal gaps at every size.
TEST(Hints, KeepDeclaredGroupsApart) {
    // The 18 numbers declare two groups of horizontal stems, then 0 vertical ones. Each number is
    // relative to the one before, and a negative width ends a group: 560 + 250 = 810, then -60
    // leads back to 750. The second group starts again from 0, with 90.
    std::string program =
        "0 1000 hsbw 2 0 60 190 60 190 60 250 -60 90 60 190 60 190 60 250 -60 0 18 13 callother";
    // The first four bars form the left column and the last four the right one. The columns
    // interleave, with only 30 units from the top of a left bar to the bottom of the next right
    // one.
    const int bars[] = {0, 250, 500, 750, 90, 340, 590, 840};
    for (const int low : bars) program += ' ' + std::to_string(low) + " 60 hstem";
    int x = 0, y = 0;
    for (int i = 0; i < 8; i++) {
        const int left = i < 4 ? 0 : 600;
        program += ' ' + std::to_string(left - x) + ' ' + std::to_string(bars[i] - y) +
                   " rmoveto 400 hlineto 60 vlineto -400 hlineto closepath";
        // Closing the path does not move the current point. It stays at the upper left corner of
        // the bar, from which the next rmoveto is measured.
        x = left, y = bars[i] + 60;
    }
    TestFont font{{"a", (program + " endchar").c_str()}};
    font.dicts[0].languageGroup = 1;
    struct Lows final : FEPathProcs {
        std::vector<int> at;
        void MoveTo(FixedPoint p) override { at.push_back(FixedRound(p.v)); }
        void LineTo(FixedPoint) override {}
        void CurveTo(FixedPoint, FixedPoint, FixedPoint, FixedPoint) override {}
        void Close() override {}
    };
    for (int size = 20; size < 49; size++) {
        Lows lows;
        FEBuildRequest request;
        // Each size gets a new transform, so the uncollected result of the previous one is not in
        // the way.
        ASSERT_EQ(FENewEngineT1()->BuildPath(*At(font, size * kFixedOne), {font, 0, 0}, request, lows, true),
                  kFECollect);
        ASSERT_EQ(lows.at.size(), 8u);
        // Each bar begins with one move, so `at` holds the lower edges in drawing order. Rounding
        // bars one by one would fail here: at size 21 the left column lies at 0, 5.25, 10.5 and
        // 15.75, which cannot round to equal steps.
        for (const size_t column : {0, 4}) {
            const int* low = &lows.at[column];
            EXPECT_EQ(low[2] - low[1], low[1] - low[0]) << size;
            EXPECT_EQ(low[3] - low[2], low[2] - low[1]) << size;
        }
    }
}

// A glyph that often chooses other hints takes long, although its program is short.
TEST(Hints, CountAsWorkInEverySet) {
    std::string program = "10 10";
    // Makes 96 stems, as many as the interpreter can hold. They are declared in groups of 16,
    // because 32 operands fit on the stack of 48 and all 192 would not. The last group has no
    // operator of its own; the first hintmask takes it as vertical stems.
    for (int i = 1; i < 96; i++) program += i % 16 ? " 10 10" : " hstemhm 10 10";
    // One bit for each of the 96 stems makes 12 bytes.
    for (int i = 0; i < 1000; i++) program += " hintmask =FF =FF =FF =FF =FF =FF =FF =FF =FF =FF =FF =FF";
    TestFont font{{"a", program + " endchar"}};
    font.dicts[0].charStringType = 2;
    auto at = At(font, 20 * kFixedOne);
    Recorder path;
    FEBuildRequest request;
    // The counter is shared and keeps growing, so only the difference belongs to this build.
    const int64_t before = FEWork::done;
    EXPECT_EQ(FENewEngineT1()->BuildPath(*at, {font, 0, 0}, request, path, true), kFECollect);
    EXPECT_GT(FEWork::done - before, 1'000'000); // nanoseconds
}

// A result must be collected before the next build. After an error of a lower layer, the transform can still
// be used.
TEST(Scaler, KeepsItsStates) {
    struct Late final : FEFontSource {
        std::vector<uint8_t> program = Assemble("0 500 hsbw 0 hmoveto 9 hlineto 9 vlineto closepath endchar");
        bool there = false;
        FEBytes CharString(int, int) override {
            if (!there) Raise(kErrorNotThereYet);
            return {program, nullptr};
        }
    };
    TestFont font{{"a", "endchar"}};
    auto source = std::make_unique<Late>();
    // Keeps access to the source after the font has taken ownership, so that the test can make the
    // program available later.
    Late& late = *source;
    font.source = std::move(source);
    auto at = At(font, 10 * kFixedOne);
    FEEngine& engine = *FENewEngineT1();
    FEBuildRequest request;
    FERunShape shape;
    // This error passes through the engine as a raised error, not as a result code. The failed
    // build must not leave the transform waiting for a collection, or the next build would return
    // kFEWrongState.
    EXPECT_EQ(RTTry([&] { engine.BuildShape(*at, {font, 0, 0}, request, &shape); }), kErrorNotThereYet);
    late.there = true;
    EXPECT_EQ(engine.BuildShape(*at, {font, 0, 0}, request, &shape), kFECollect);
    EXPECT_EQ(engine.BuildShape(*at, {font, 0, 0}, request, &shape), kFEWrongState);
    EXPECT_EQ(FEEngine::Collect(*at), kFEDone);
    EXPECT_EQ(engine.BuildShape(*at, {font, 0, 0}, request, &shape), kFECollect);
}

} // namespace
