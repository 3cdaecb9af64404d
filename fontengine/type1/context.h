// A Type 1 font dictionary that is scaled by one matrix, with the values that hinting needs.
//
// Stems are placed in a normalized device space, where x grows to the right and y grows upwards. If the
// matrix mirrors the glyph or turns it by 90 degrees, this is done to the finished points or pixels instead.
// In the normalized space, an axis can be hinted if it depends on only one coordinate of character space.
// Internal to fontengine/type1.
#pragma once

#include "fontengine/engine.h"
#include "fontengine/type1/orientation.h"
#include "fontengine/type1/stem_snap.h"

// The largest allowed distance between a hint and the origin, in units of character space, so that sums of
// hinted positions do not overflow.
inline constexpr Fixed kFarthestHint = 8000 * kFixedOne;

// An alignment zone. Letters without overshoot end at its flat position. This is the upper edge of a bottom
// zone, and the lower edge of a top zone.
struct FEDeviceZone {
    bool bottom;
    Fixed upper, lower; // character space
    Fixed deviceUpper, deviceLower;
};

// The hinting values for one axis of the normalized device space, in which glyphs are upright.
struct FEHintAxis {
    bool canHint = false;
    Fixed scale = 0; // device pixels per unit of character space
    Fixed darken = kFixedOne;
    FEStemSnap snap;
    Fixed boxLow = 0, boxHigh = 0; // the font's bounding box on the device

    Fixed ToDevice(Fixed x) const { return FEFixMul(x, scale); }
    Fixed ToCharacter(Fixed x) const { return FEFixDiv(x, scale); }
};

class FET1Context final : public FETransform {
public:
    // Sets the context up. Returns kFEDone, or another FEResult if the font or the matrix cannot be used.
    int SetUp(const FERec& record, int dictIndex, const FixedMatrix& matrix, const FEDeviceParams& device,
              const Fixed* designWeights);

    // Changes the weights of the master designs. Returns false if `count` is not the number of designs.
    bool SetWeights(const Fixed* newWeights, int count);

    const FERec* rec = nullptr;
    const FET1Rec* font = nullptr; // null for a CID-keyed font
    const FEFontDict* dict = nullptr;

    FEXform xform;         // from character space to normalized device space
    FixedPoint shift = {}; // translation by up to half a (gray) pixel, in normalized device space
    FEOrientation orient;  // from normalized device space to the real one

    int masterCount = 1;
    std::array<Fixed, kFEMaxMasters> weights = {kFixedOne};
    FEPrivate values; // combined from all master designs

    FEHintAxis x, y; // vertical stems are placed on x, horizontal stems on y
    std::array<FEDeviceZone, kFEMaxZones> zones = {};
    int zoneCount = 0;

    Fixed pixelsPerEm = 0; // on the axis where it is larger
    Fixed flatness = 0;
    int grayMode = 1;
    bool mediumSize = false; // 6.5 to 17.5 pixels per em: small gaps are kept open
    bool thinStems = false;  // stems are one pixel wide, so slanted strokes must be as thin
    Fixed widerStem = 0;     // the larger of the two standard stem widths on the device
    bool stroked = false, evenStroke = false;

    // Data that the program of a glyph can leave for later glyphs.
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
