// The graphics state of a running content, and the stack of its copies that q and Q work on.
//
// One stack serves a page and all that it runs: forms, patterns, glyph procedures. Each of
// them works on a copy on top and can't get below it.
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
    DoubleMatrix ctm;         // user space to device space
    Rect16 clipBox = {};      // encloses the clip: what lies outside is not drawn
    Rect16 clipBounds = {};   // the same, not limited to what this run has to draw
    uint16_t noCullDepth = 0; // while it isn't 0, nothing is left out for clipBox

    // --- Text ---
    DoubleMatrix textLineMatrix;            // at the start of the line
    double lineAdvance = 0;                 // how far T* goes up: the leading negated
    Fixed charSpacing = 0, wordSpacing = 0; // in unscaled text space units
    Fixed horizScale = kFixedOne;
    Fixed textRise = 0;
    int16_t renderMode = 0;
    uint16_t textDepth = 0; // open text objects, and one more in a glyph procedure
    bool textClipPending = false;
    DoublePoint textPos; // where the next string begins

    // --- Color ---
    LumObj fillSpace = {}; // a name or an array
    RTAtom fillFamily = 0;
    DRWColor fillColor = {};
    RTAtom fillPattern = 0; // 0 if none
    LumObj strokeSpace = {};
    RTAtom strokeFamily = 0;
    DRWColor strokeColor = {};
    RTAtom strokePattern = 0;
    RTAtom renderingIntent = 0;
    PDSeeThrough seeThrough;

    uint16_t fontIndex = kNoFont; // in the document's table
    Fixed fontSize = 0;

    // --- Lines ---
    Fixed lineWidth = 0;
    Fixed flatness = kFixedOne;
    int16_t lineJoin = 0, lineCap = 0;
    Fixed miterLimit = 10 * kFixedOne;
    Fixed dashPhase = 0;
    int16_t dashCount = 0;
    Fixed dashArray[kMaxDash] = {};

    bool glyphIsMask = false; // the port's color is not changed
    bool strokeAdjust = true;
    bool overprint = false;
};

class PDDrawStateStack {
public:
    static constexpr int kMax = 168;

    PDDrawStateStack();

    int Depth() const { return depth_; }
    PDDrawState& Top() { return *top_; }

    void Push(); // a copy of the top; raises kErrorListFull when there are too many
    void CutTo(int depth);
    void Reset() { CutTo(1); }

private:
    static constexpr int kBlock = 8;
    using Block = std::array<PDDrawState, kBlock>;

    // States are never moved, so references to them stay valid.
    std::vector<std::unique_ptr<Block>> blocks_;
    int depth_ = 0;
    PDDrawState* top_ = nullptr;
};

// --- Colors --------------------------------------------------------------------

// Calibrated colors are neither.
bool PDColorIsBlack(const DRWColor& color);
bool PDColorIsWhite(const DRWColor& color);

// DeviceGray black.
inline constexpr DRWColor kDefaultColor = {0, kFixedOne, kDRWGray, 0, {0, 0, 0, 0}};
