/*
 * Feeds short bytecode programs to FETTExecute and checks the numbers, control values or point
 * positions that they leave. Machine supplies a small font state and a glyph; Run executes code on
 * them, and Answer also saves the top of the stack in storage, where a test can read it. Points,
 * storage and definitions stay in a Machine between runs, so the tests with tables of cases build
 * a new one for each case.
 */
#include "fontengine/truetype/interpreter.h"

#include <gtest/gtest.h>
#include <list>

namespace {

using Code = std::vector<uint8_t>;

// An interpreter, and a glyph with two contours: a square with sides of 100/64 pixels, and a single point. A
// font unit is 1/128 of a pixel.
struct Machine {
    TTSTransform transform;
    FETTGlobalState state;
    FETTParams params;
    FETTWork work;
    std::vector<TTSPoint> points;
    // Points 0 to 3 form the square and point 4 stands alone; the phantom points behind them
    // belong to no contour.
    std::vector<uint16_t> ends = {3, 4};
    std::list<Code> codes; // a list, because functions must stay at their address

    static TTSFont::Profile Profile() {
        TTSFont::Profile profile = {};
        // Indices 0 to 3 are thus valid, and 4 is the first that is not, which several failing
        // cases use.
        profile.twilightPoints = profile.storage = profile.functions = profile.instructionDefs = 4;
        profile.stack = 40;
        return profile;
    }

    explicit Machine(const TTSTransform& how = TTSTransform())
        : transform(how), state(Profile(), TTSScaling(16 * kFixedOne, 2048), 16 * kFixedOne) {
        state.memory.controlValues = {0, 70, 128, -70};
        // Positions are in 1/64 pixels. At 16 pixels for 2048 units, a font unit is half of that,
        // hence the doubled third pair.
        auto add = [&](int x, int y) { points.push_back({{x, y}, {x, y}, {2 * x, 2 * y}, true, 0}); };
        add(0, 0), add(0, 100), add(100, 100), add(100, 0), add(50, 50);
        add(0, 0), add(150, 0), add(0, 0), add(0, 0); // phantom points
    }

    // Programs other than a glyph's get an empty glyph. The code is copied into `codes` because
    // the functions it defines point into it and may be called in a later run.
    void Run(const Code& code, FETTProgram program = kGlyphProgram) {
        codes.push_back(code);
        TTSElement glyph;
        if (program == kGlyphProgram) {
            glyph.points = points.data();
            glyph.pointCount = int(points.size());
            glyph.ends = ends.data();
            glyph.contourCount = int(ends.size());
        }
        FETTExecute(program, codes.back(), glyph, &params, &state, transform, &work);
    }
    // Returns the number that the code leaves on top of the stack.
    int32_t Answer(Code code, FETTProgram program = kGlyphProgram) {
        // With an answer of 7 on the stack, this pushes 0, swaps the two and lets WS pop 7 as the
        // value and 0 as the index.
        code.insert(code.end(), {0xB0, 0, 0x23, 0x42}); // writes it to storage 0
        Run(code, program);
        return state.memory.storage[0];
    }
};

// Distances are in 1/64 pixels: MUL gives 96 * 96 / 64 = 144, and DIV gives -7 * 64 / 128 = -3.5,
// cut to -3. The SROUND byte 0x48 selects a period of 64 and a threshold of 32, so 95 + 32 = 127
// falls to 64, while 96 + 32 = 128 stays. In the jump cases, the skipped 0x2D bytes would cause a
// panic if they were run.
TEST(Interpreter, Computes) {
    const struct {
        const char* what;
        Code code;
        int32_t answer;
    } cases[] = {
        {"PUSHB is unsigned", {0xB0, 0xFF}, 255},
        {"PUSHW is signed", {0xB8, 0xFF, 0xFF}, -1},
        {"NPUSHW, SUB", {0x41, 2, 0, 5, 0, 7, 0x61}, -2},
        {"MUL rounds in 26.6", {0xB1, 96, 96, 0x63}, 144},
        {"DIV truncates", {0xB8, 0xFF, 0xF9, 0xB0, 128, 0x62}, -3},
        {"DIV by zero", {0xB1, 1, 0, 0x62}, INT32_MAX},
        {"DIV of a negative one by zero", {0xB8, 0xFF, 0xFF, 0xB0, 0, 0x62}, INT32_MIN},
        {"EVEN rounds to the grid whatever the round state", {0x7D, 0xB0, 100, 0x57}, 1},
        {"CEILING", {0xB0, 65, 0x67}, 128},
        {"MINDEX", {0xB3, 9, 8, 7, 3, 0x26}, 9},
        {"CINDEX", {0xB3, 9, 8, 7, 2, 0x25}, 8},
        {"ROLL", {0xB2, 9, 8, 7, 0x8A}, 9},
        {"DEPTH after CLEAR", {0xB1, 1, 2, 0x22, 0x24}, 0},
        {"LT compares the lower entry with the upper one", {0xB1, 1, 2, 0x50}, 1},
        {"ROUND to grid", {0xB8, 0xFF, 0xFF, 0x68}, 0},
        {"ROUND away from zero", {0xB8, 0xFF, 0xE0, 0x68}, -64},
        {"ROUND to half grid", {0x19, 0xB0, 0, 0x68}, 32},
        {"ROUND to double grid", {0x3D, 0xB0, 50, 0x68}, 64},
        {"SROUND below its threshold", {0xB0, 0x48, 0x76, 0xB0, 95, 0x68}, 64},
        {"SROUND at its threshold", {0xB0, 0x48, 0x76, 0xB0, 96, 0x68}, 128},
        {"S45ROUND", {0xB0, 0x48, 0x77, 0xB0, 100, 0x68}, 91},
        {"IF skips to its own ELSE, over pushed bytes", //
         {0xB0, 0, 0x58, 0xB0, 0x1B, 0x58, 0x1B, 0x59, 0x1B, 0xB0, 5, 0x59},
         5},
        {"ELSE is skipped behind the first branch", {0xB0, 1, 0x58, 0xB0, 3, 0x1B, 0xB0, 5, 0x59}, 3},
        {"JMPR counts from itself", {0xB0, 3, 0x1C, 0x2D, 0x2D, 0xB0, 4}, 4},
        {"JROF", {0xB2, 7, 3, 0, 0x79, 0x2D, 0x2D}, 7},
        {"GETINFO knows version and no stretch", {0xB0, 7, 0x88}, 2},
        {"MPPEM", {0x4B}, 16},
        {"RCVT", {0xB0, 1, 0x45}, 70},
        {"WCVTF converts from font units", {0xB1, 1, 100, 0x70, 0xB0, 1, 0x45}, 50},
        {"GC before hinting", {0xB0, 2, 0x47}, 100},
        {"MD in font units, scaled", {0xB1, 2, 0, 0x4A}, 100},
        {"GPV after SPVTL at a right angle", {0xB1, 0, 2, 0x07, 0x0C, 0x21}, 11585},
        {"the glyph's advance", {0x28}, 150},
    };
    for (auto& one : cases) EXPECT_EQ(Machine().Answer(one.code), one.answer) << one.what;
}

TEST(Interpreter, FunctionsAndNewInstructions) {
    Machine machine;
    // Function 1 adds 2, according to its second definition. The new instruction 0x91 calls it.
    const Code definitions = {0xB0, 1,    0x2C, 0xB0, 9,    0x60, 0x2D, 0xB0, 1,    0x2C, 0xB0,
                              2,    0x60, 0x2D, 0xB0, 0x91, 0x89, 0xB0, 1,    0x2B, 0x2D};
    machine.Run(definitions, kFontProgram);
    // The second definition gives 10 + 2 = 12, where the first would give 19. Five calls in a row
    // give 10 + 5 * 2 = 20.
    EXPECT_EQ(machine.Answer({0xB1, 10, 1, 0x2B}), 12) << "CALL";
    EXPECT_EQ(machine.Answer({0xB2, 10, 5, 1, 0x2A}), 20) << "LOOPCALL";
    EXPECT_EQ(machine.Answer({0xB2, 10, 0, 1, 0x2A}), 10) << "LOOPCALL, not once";
    EXPECT_EQ(machine.Answer({0xB0, 10, 0x91}), 12) << "defined instruction";
}

TEST(Interpreter, StopsDamagedPrograms) {
    const struct {
        const char* what;
        Code code;
    } cases[] = {
        {"ENDF outside", {0x2D}},
        {"no such instruction", {0x91}},
        {"empty stack", {0x60}},
        {"full stack", {0x40, 41, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0,
                        0,    0,  0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0}},
        {"bytes to push beyond the end", {0xB7, 1}},
        {"IF without EIF", {0xB0, 0, 0x58}},
        {"jump before the start", {0xB8, 0xFF, 0, 0x1C}},
        {"jump beyond the end", {0xB0, 9, 0x1C}},
        {"point", {0xB0, 9, 0x2F}},
        {"negative point", {0xB8, 0xFF, 0xFF, 0x2F}},
        {"reference point", {0xB1, 0, 99, 0x10, 0xC0}},
        {"zone", {0xB0, 2, 0x13}},
        {"control value", {0xB1, 0, 4, 0x3F}},
        {"function without definition", {0xB0, 1, 0x2B}},
        {"function number", {0xB0, 4, 0x2B}},
        {"definition in a glyph", {0xB0, 0, 0x2C, 0x2D}},
        {"MINDEX below the stack", {0xB0, 2, 0x26}},
    };
    for (auto& one : cases) {
        Machine machine;
        // The error is caught here because its code must be checked as well: damage is kTTSPanic,
        // not kTTSTooLong.
        try {
            machine.Run(one.code);
            ADD_FAILURE() << one.what;
        } catch (const FEError& error) {
            EXPECT_EQ(error.code, kTTSPanic) << one.what;
        }
    }
    Machine machine;
    machine.Run({0xB0, 0, 0x2C, 0xB0, 0, 0x2B, 0x2D, 0xB0, 1, 0x2C, 0x2D}, kFontProgram);
    EXPECT_THROW(machine.Run({0xB0, 0, 0x2B}), FEError) << "a function that calls itself";
    // The first program pushes -3 and jumps back to its own start. The second squares 32767 in
    // 26.6, which gives 16776192, and calls the empty function 1 that often, far beyond the limit
    // of 500000 steps. A run that throws does not write its steps back, so both start with the
    // same budget.
    for (const Code& endless :
         {Code{0xB8, 0xFF, 0xFD, 0x1C}, Code{0xB8, 0x7F, 0xFF, 0x20, 0x63, 0xB0, 1, 0x2A}}) {
        try {
            machine.Run(endless);
            ADD_FAILURE();
        } catch (const FEError& error) {
            EXPECT_EQ(error.code, kTTSTooLong);
        }
    }
}

// Real fonts make such mistakes. Lato sets control values that it does not have, and a few glyphs of DejaVu
// Sans pop one point too many.
TEST(Interpreter, PassesOverWhatTheFontLacks) {
    // In the first three, 4 is the index and 99 the value. The delta byte 0x7F matches this size,
    // so those pairs would act if their targets existed.
    const Code codes[] = {
        {0xB1, 4, 99, 0x70},       // WCVTF
        {0xB1, 4, 99, 0x44},       // WCVTP
        {0xB1, 4, 99, 0x42},       // WS
        {0xB2, 0x7F, 4, 1, 0x73},  // DELTAC
        {0xB2, 0x7F, 99, 1, 0x5D}, // DELTAP
        {0xB0, 200, 0x5D},         // DELTAP with more pairs than there are
        {0xB2, 99, 5, 0x17, 0x80}, // FLIPPT, for more points than there are
        {0xB1, 0, 99, 0x81},       // FLIPRGON
    };
    for (const Code& code : codes) {
        Machine machine;
        EXPECT_NO_THROW(machine.Run(code)) << testing::PrintToString(code);
        EXPECT_EQ(machine.state.memory.controlValues, Machine().state.memory.controlValues);
    }
    EXPECT_EQ(Machine().Answer({0xB0, 4, 0x45}), 0) << "RCVT";
    EXPECT_EQ(Machine().Answer({0xB0, 4, 0x43}), 0) << "RS";
}

// MIAP takes a control value only within the cut-in of 68: 128 is 28 away from point 2, but 78
// away from point 4, which keeps its 50 and is rounded to 64. The delta byte 0x7F means 9 + 7 = 16
// pixels per em and eight steps of 1/8 pixel, so point 3 moves from 100 to 164. Pairs are read
// from the lowest in the stack, so a leading 0x8F, for size 17, ends the list.
TEST(Interpreter, MovesPoints) {
    // `places` has the hinted positions of the square's corners and of the single point, in x if `axis` does
    // not say otherwise.
    const struct {
        const char* what;
        Code code;
        std::vector<int> places;
        // Only this axis is compared, so a move along the other one goes unnoticed.
        TTSAxis axis = kX;
    } cases[] = {
        {"MDAP rounds", {0xB0, 2, 0x2F}, {0, 0, 128, 100, 50}},
        {"MIAP takes a near control value", {0xB1, 2, 2, 0x3F}, {0, 0, 128, 100, 50}},
        {"MIAP leaves a far one", {0xB1, 4, 2, 0x3F}, {0, 0, 100, 100, 64}},
        {"MDRP keeps the minimum distance", {0xB3, 4, 0, 3, 0, 0x10, 0x2F, 0x10, 0xCC}, {0, 0, 100, 128, 64}},
        {"MIRP with a control value", {0xB3, 3, 1, 0, 0, 0x10, 0x2E, 0xEC}, {0, 0, 100, 64, 50}},
        {"MIRP turns the value to the point's side",
         {0xB3, 3, 3, 0, 0, 0x10, 0x2E, 0xEC},
         {0, 0, 100, 64, 50}},
        {"MSIRP", {0xB2, 3, 90, 0, 0x10, 0x3A}, {0, 0, 100, 90, 50}},
        {"IP keeps proportions", {0xB3, 4, 3, 0, 3, 0x2F, 0x11, 0x12, 0x39}, {0, 0, 100, 128, 64}},
        {"ALIGNRP, twice", {0xB3, 2, 3, 0, 2, 0x17, 0x10, 0x3C}, {0, 0, 0, 0, 50}},
        {"ALIGNPTS meet half-way", {0xB1, 0, 3, 0x27}, {50, 0, 100, 50, 50}},
        {"SHP follows the reference", {0xB2, 2, 3, 3, 0x2F, 0x12, 0x32}, {0, 0, 128, 128, 50}},
        {"SHC leaves the reference", {0xB2, 0, 3, 3, 0x2F, 0x12, 0x34}, {28, 28, 128, 128, 50}},
        {"SHPIX", {0xB1, 1, 64, 0x38}, {0, 64, 100, 100, 50}},
        {"SCFS", {0xB1, 1, 30, 0x48}, {0, 30, 100, 100, 50}},
        {"IUP moves the untouched ones along", {0xB1, 0, 3, 0x2F, 0x2F, 0x31}, {0, 0, 128, 128, 50}},
        {"IUP with one touched point", {0xB0, 3, 0x2F, 0x31}, {28, 28, 128, 128, 50}},
        {"IUP of the other axis", {0x00, 0xB0, 2, 0x2F, 0x30}, {28, 128, 128, 28, 50}, kY},
        {"UTP lets IUP move it again",
         {0xB3, 1, 0, 1, 3, 0x2F, 0x2F, 0x2F, 0x29, 0x31},
         {0, 0, 128, 128, 50}},
        {"ISECT of the diagonals", {0xB4, 1, 0, 2, 1, 3, 0x0F}, {0, 50, 100, 100, 50}},
        {"DELTAP at this size", {0xB4, 0x7F, 3, 0x8F, 2, 2, 0x5D}, {0, 0, 100, 164, 50}},
        {"DELTAP stops at the first pair above", {0xB4, 0x8F, 2, 0x7F, 3, 2, 0x5D}, {0, 0, 100, 100, 50}},
        {"freedom at a right angle to the projection", {0x00, 0x05, 0xB0, 2, 0x2F}, {0, 0, 128, 100, 50}},
        {"a stem loses a pixel", {0xB2, 0, 3, 1, 0x8F}, {0, 0, 95, 95, 50}},
    };
    for (auto& one : cases) {
        Machine machine;
        ASSERT_NO_THROW(machine.Run(one.code)) << one.what;
        std::vector<int> places;
        for (int i = 0; i < 5; i++) places.push_back(machine.points[size_t(i)].now[one.axis]);
        EXPECT_EQ(places, one.places) << one.what;
    }
}

// The matrix scales y to a half, so the y axis is hinted at half the size.
TEST(Interpreter, RespectsStretch) {
    TTSMatrix half;
    half.yy = kFixedHalf;
    const TTSTransform stretched(half);
    // 0x00 selects the y axis and 0x01 the x axis, so 16 pixels per em become 8 only in y.
    EXPECT_EQ(Machine(stretched).Answer({0x00, 0x4B}), 8);
    EXPECT_EQ(Machine(stretched).Answer({0x01, 0x4B}), 16);
    // Control values are converted to the stretch of the current axis when read: entry 2, which is
    // 128, reads as 64 along y. A written 66 must therefore be scaled up when stored, or it would
    // read back as 33.
    EXPECT_EQ(Machine(stretched).Answer({0x00, 0xB0, 2, 0x45}), 64);
    EXPECT_EQ(Machine(stretched).Answer({0x00, 0xB1, 1, 66, 0x44, 0xB0, 1, 0x45}), 66)
        << "written and read back";
    // Selector 6 asks about rotation and stretching; the answer 0x200 reports only the stretching.
    EXPECT_EQ(Machine(stretched).Answer({0xB0, 6, 0x88}), 0x200);
}

TEST(Interpreter, PreProgramSetsTheStage) {
    Machine machine;
    // MIAP places twilight point 2 at control value 2, INSTCTRL turns hinting off, SCANCTRL sets
    // 0x1FF, and SCANTYPE puts type 1 into the upper half, which makes 0x101FF.
    machine.Run({0xB0, 0, 0x16, 0xB1, 2, 2, 0x3E, 0xB1, 1, 1, 0x8E, 0xB8, 1, 0xFF, 0x85, 0xB0, 1, 0x8D},
                kPreProgram);
    EXPECT_EQ(machine.state.memory.twilight[2].now[kX], 128);
    EXPECT_TRUE(machine.state.hintingOff);
    EXPECT_EQ(machine.params.scanControl, 0x101FFu);
    // The flag is cleared first, so that the same INSTCTRL would show if it had an effect in a
    // glyph program.
    machine.state.hintingOff = false;
    machine.Run({0xB1, 1, 1, 0x8E});
    EXPECT_FALSE(machine.state.hintingOff) << "a glyph cannot turn hinting off";
}

} // namespace
