// The graphics state, and the stack of states for the operators q and Q.
//
// A page shares one stack with the forms, patterns and glyphs of Type 3 fonts that it runs. Each of these
// works on a copy on top of the stack, and cannot remove the states below it.
#pragma once

#include "content/see_through.h"
#include "graphics/drawlib.h"
#include "support/double_matrix.h"
#include "support/types.h"

#include <array>
#include <memory>
#include <vector>

inline constexpr int kMaxDash = 11;
inline constexpr uint16_t kNoFont = 0xFFFF;

struct PDDrawState {
    DoubleMatrix ctm;         // from user space to device space
    Rect16 clipBox = {};      // a box around the clip; elements outside it are not drawn
    Rect16 clipBounds = {};   // like clipBox, but not limited to the `area` of PDContentMachineRun
    uint16_t noCullDepth = 0; // if it isn't 0, elements outside clipBox are drawn, too
    bool inGlyph = false;     // whether a glyph of a Type 3 font is being drawn

    // --- Text ---
    DoubleMatrix textLineMatrix;            // the text matrix at the start of the line
    double lineAdvance = 0;                 // how far T* moves up: the negative leading
    Fixed charSpacing = 0, wordSpacing = 0; // in unscaled text space units
    Fixed horizScale = kFixedOne;
    Fixed textRise = 0;
    int16_t renderMode = 0;
    uint16_t textDepth = 0; // the number of open text objects, plus one in a Type 3 glyph
    bool textClipPending = false;
    DoublePoint textPos; // the position of the next string

    // --- Color ---
    LumObj fillSpace = {}; // a color space, as a name or an array
    RTAtom fillFamily = 0;
    DRWColor fillColor = {};
    RTAtom fillPattern = 0; // the name of the pattern; 0 if there is none
    LumObj strokeSpace = {};
    RTAtom strokeFamily = 0;
    DRWColor strokeColor = {};
    RTAtom strokePattern = 0;
    RTAtom renderingIntent = 0;
    PDSeeThrough seeThrough;

    uint16_t fontIndex = kNoFont; // an index into the document's fonts
    Fixed fontSize = 0;

    // --- Lines ---
    Fixed lineWidth = 0;
    Fixed flatness = kFixedOne;
    int16_t lineJoin = 0, lineCap = 0;
    Fixed miterLimit = 10 * kFixedOne;
    Fixed dashPhase = 0;
    int16_t dashCount = 0;
    Fixed dashArray[kMaxDash] = {};

    bool glyphIsMask = false; // whether this is a Type 3 glyph without colors of its own
    bool strokeAdjust = true;
    bool overprint = false;
};

class PDDrawStateStack {
public:
    static constexpr int kMax = 168;

    PDDrawStateStack();

    int Depth() const { return depth_; }
    PDDrawState& Top() { return *top_; }

    // Adds a copy of the top state. Raises kErrorListFull if there are already kMax states.
    void Push();
    void CutTo(int depth);
    void Reset() { CutTo(1); }

private:
    static constexpr int kBlock = 8;
    using Block = std::array<PDDrawState, kBlock>;

    // The states are stored in blocks, so that references to them stay valid while the stack grows.
    std::vector<std::unique_ptr<Block>> blocks_;
    int depth_ = 0;
    PDDrawState* top_ = nullptr;
};

// --- Colors --------------------------------------------------------------------

// These functions return false for calibrated colors.
bool PDColorIsBlack(const DRWColor& color);
bool PDColorIsWhite(const DRWColor& color);

// Returns the color that paint with the given opacity has on white paper.
DRWColor PDColorOnWhite(const DRWColor& color, Fixed opacity);
// Returns whether lines have the same color as filled shapes and letters.
bool PDStrokesLikeFill(const PDDrawState& state);

// The color at the beginning of a page: black.
inline constexpr DRWColor kDefaultColor = {0, kFixedOne, kDRWGray, 0, {0, 0, 0, 0}};
