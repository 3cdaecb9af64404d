// The bytecode interpreter for TrueType instructions.
//
// A font has three kinds of program. The font program defines functions, once. The
// pre-program runs for each size and adjusts the control values (stem widths, heights of
// letters) to it. Then each glyph's own program moves its points onto the pixel grid.
//
// The programs are untrusted. Each index, jump and stack move is checked, and the steps of
// a run are counted; what is not allowed ends the run with an FEError, kTTSPanic or
// kTTSTooLong.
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

// The part of the graphics state that glyph programs inherit from the pre-program.
struct FETTParams {
    // Dropout control at all sizes; for fonts whose pre-program does not set any.
    static constexpr uint32_t kKeepAlways = 0x1FF;

    int32_t controlValueCutIn = 68; // 26.6, as all distances
    int32_t singleWidthCutIn = 0;
    int32_t singleWidthValue = 0;
    int16_t singleWidth = 0; // font units
    int32_t minimumDistance = kPixel;
    uint32_t scanControl = 0; // dropout control: for which sizes, and its type in the high half
    FETTRounding rounding = kRoundToGrid;
    struct {
        int32_t mask = 0, period = 0, phase = 0, threshold = 0;
        Frac period45 = 0;
    } super;
    int16_t deltaBase = 9, deltaShift = 3;
    bool autoFlip = true;
};

// A piece of the font program or the pre-program.
struct FETTFuncDef {
    const uint8_t* start = nullptr; // null: not defined
    const uint8_t* end = nullptr;
};

enum FETTProgram { kFontProgram, kPreProgram, kGlyphProgram };

// The storage area of the font's programs. Every glyph starts with it as the pre-program left it, so
// that its result does not depend on what was drawn before.
struct FETTMemory {
    template <class T> using Vector = std::vector<T, RTAllocator<T>>;

    Vector<int32_t> storage;
    Vector<int32_t> controlValues; // 26.6
    Vector<TTSPoint> twilight;     // points that belong to no glyph
};

// What lives longer than a run: the state of a font at one size.
struct FETTGlobalState {
    FETTGlobalState(const TTSFont::Profile& profile, const TTSScaling& scale, Fixed pixelsPerEm);

    TTSScaling scale;
    Fixed pixelsPerEm;
    int32_t compensations[4] = {}; // for gray, black and white distances

    FETTMemory memory;
    uint16_t twilightEnd; // its last point, the end of its one contour
    FETTMemory::Vector<FETTFuncDef> functions;
    struct FETTInstrDef {
        uint8_t opcode;
        FETTFuncDef body;
    };
    std::vector<FETTInstrDef> instructions;
    int maxInstructions;
    int stackSize;

    FETTParams params;         // that every glyph starts with
    bool hintingOff = false;   // the pre-program wants no glyph programs at this size
    bool keepDefaults = false; // and its params are not for the glyphs
};

// Scratch space of the interpreter; kept from glyph to glyph for its memory.
struct FETTWork {
    // The programs of one glyph, with all its components, may take this many steps together.
    static constexpr int32_t kStepLimit = 500000;

    int32_t steps = kStepLimit; // left
    std::vector<int32_t> stack;
};

// Runs a program. `glyph` is the zone of the glyph's points, empty for the other programs;
// `params` are the glyph's own.
void FETTExecute(FETTProgram program, std::span<const uint8_t> code, const TTSElement& glyph,
                 FETTParams* params, FETTGlobalState* state, const TTSTransform& transform, FETTWork* work);
