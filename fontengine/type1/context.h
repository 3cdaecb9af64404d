// A Type 1 font dictionary at one matrix.
//
// Hinting works in a normalized device space in which x grows to the right and y upwards:
// a matrix that mirrors the glyph or turns it by 90 degrees is stored without that, and the
// finished points are oriented. In that space each axis can be hinted when it depends on
// one character coordinate only; it is then a mere scale.
// Internal to fontengine/type1.
#pragma once

#include "fontengine/engine.h"
#include "fontengine/type1/orientation.h"
#include "fontengine/type1/stem_snap.h"

// Hints lie within this distance from the origin, in character units; sums and differences
// of hinted places then stay in range.
inline constexpr Fixed kFarthestHint = 8000 * kFixedOne;

// An alignment zone. The flat position, where letters without overshoot end, is the upper
// edge of a bottom zone and the lower edge of a top zone.
struct FEDeviceZone {
    bool bottom;
    Fixed upper, lower; // character space
    Fixed deviceUpper, deviceLower;
};

// One axis of the normalized device space.
struct FEHintAxis {
    bool canHint = false;
    Fixed scale = 0; // device pixels per character unit
    Fixed darken = kFixedOne;
    FEStemSnap snap;
    Fixed boxLow = 0, boxHigh = 0; // the font's box on the device

    Fixed ToDevice(Fixed x) const { return FEFixMul(x, scale); }
    Fixed ToCharacter(Fixed x) const { return FEFixDiv(x, scale); }
};

class FET1Context final : public FETransform {
public:
    // kFEDone or the FEResult of a matrix that cannot be used.
    int SetUp(const FERec& record, int dictIndex, const FixedMatrix& matrix, const FEDeviceParams& device,
              const Fixed* designWeights);

    // False for a count that the font does not have.
    bool SetWeights(const Fixed* newWeights, int count);

    const FERec* rec = nullptr;
    const FET1Rec* font = nullptr; // null for a CID-keyed font
    const FEFontDict* dict = nullptr;

    FEXform xform;         // character to normalized device space
    FixedPoint shift = {}; // by parts of a pixel, in the same space
    FEOrientation orient;  // from there to the true one

    int masterCount = 1;
    std::array<Fixed, kFEMaxMasters> weights = {kFixedOne};
    FEPrivate values; // blended

    FEHintAxis x, y; // x places vertical stems
    std::array<FEDeviceZone, kFEMaxZones> zones = {};
    int zoneCount = 0;

    Fixed pixelsPerEm = 0; // the larger one of both axes
    Fixed flatness = 0;
    int grayMode = 1;
    bool mediumSize = false; // 6.5 to 17.5 pixels: small gaps are kept open
    bool thinStems = false;  // stems are one pixel wide, slanted strokes are kept as thin
    Fixed widerStem = 0;     // the larger standard width on the device
    bool stroked = false, evenStroke = false;

    // What a program may keep from glyph to glyph.
    std::vector<Fixed> transient;
    uint32_t randomState = 0;

private:
    int SetMatrix(const FixedMatrix& matrix, int gray);
    void Blend();
    void LimitValues();
    void SetBox();
    void SetStems();
    void SetZones();
};
