// The interpreter for the instructions of TrueType fonts.
//
// The font program defines functions. The pre-program adjusts the control values, such as stem widths and the
// heights of letters, to a size. Both run once for each size. The program of a glyph then moves the points of
// the glyph to the pixel grid.
//
// These programs are untrusted. A program that does something forbidden, or that runs for too long, is ended
// with an FEError: kTTSPanic or kTTSTooLong.
// Internal to fontengine/truetype.
#pragma once

#include "fontengine/truetype/element.h"
#include "fontengine/truetype/font.h"
#include "fontengine/truetype/transform.h"

enum FETTRounding : uint8_t {
    kRoundToHalfGrid,
    kRoundToGrid,
    kRoundToDoubleGrid,
    kRoundDownToGrid,
    kRoundUpToGrid,
    kRoundOff,
    kRoundSuper,
    kRoundSuper45,
};

// The part of the graphics state that the programs of glyphs inherit from the pre-program.
struct FETTParams {
    // The value of `scanControl` that keeps thin parts at all sizes. It is used if the font has no
    // pre-program, or if the font's programs cannot be run.
    static constexpr uint32_t kKeepAlways = 0x1FF;

    int32_t controlValueCutIn = 68; // 26.6, like all distances
    int32_t singleWidthCutIn = 0;
    int32_t singleWidthValue = 0;
    int16_t singleWidth = 0; // font units
    int32_t minimumDistance = kPixel;
    uint32_t scanControl = 0; // dropout control: for which sizes, and in the upper half its type
    FETTRounding rounding = kRoundToGrid;
    struct {
        int32_t mask = 0, period = 0, phase = 0, threshold = 0;
        Frac period45 = 0;
    } super;
    int16_t deltaBase = 9, deltaShift = 3;
    bool autoFlip = true;
};

// The code of a function or instruction that the font defines.
struct FETTFuncDef {
    const uint8_t* start = nullptr; // null if not defined
    const uint8_t* end = nullptr;
};

enum FETTProgram { kFontProgram, kPreProgram, kGlyphProgram };

// The memory of a font's programs. Every glyph starts with what the pre-program has left in it, so the result
// does not depend on earlier glyphs.
struct FETTMemory {
    template <class T> using Vector = std::vector<T, RTAllocator<T>>;

    Vector<int32_t> storage;
    Vector<int32_t> controlValues; // 26.6
    Vector<TTSPoint> twilight;     // points that belong to no glyph
};

// The state of a font at one size.
struct FETTGlobalState {
    FETTGlobalState(const TTSFont::Profile& profile, const TTSScaling& scale, Fixed pixelsPerEm);

    TTSScaling scale;
    Fixed pixelsPerEm;
    int32_t compensations[4] = {}; // for gray, black and white distances

    FETTMemory memory;
    uint16_t twilightEnd; // index of the last twilight point, which ends their only contour
    FETTMemory::Vector<FETTFuncDef> functions;
    struct FETTInstrDef {
        uint8_t opcode;
        FETTFuncDef body;
    };
    std::vector<FETTInstrDef> instructions;
    int maxInstructions;
    int stackSize;

    FETTParams params;         // the parameters that every glyph starts with
    bool hintingOff = false;   // the pre-program has turned off the programs of glyphs
    bool keepDefaults = false; // the parameters of the pre-program do not apply to glyphs
};

// The working memory of the interpreter, which every glyph reuses.
struct FETTWork {
    // The number of steps that the programs of a glyph and of all its components may take together.
    static constexpr int32_t kStepLimit = 500000;

    int32_t steps = kStepLimit; // steps that are left
    std::vector<int32_t> stack;
};

// Runs a program. `glyph` has the points of the glyph, and is empty for the font program and the pre-program.
// `params` has the parameters of the graphics state, which the program can change.
void FETTExecute(FETTProgram program, std::span<const uint8_t> code, const TTSElement& glyph,
                 FETTParams* params, FETTGlobalState* state, const TTSTransform& transform, FETTWork* work);
