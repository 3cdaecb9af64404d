// The engine's interface: glyphs as bitmaps, shapes, outlines and metrics.
//
// Each font format has one FEEngine, which scales, hints and paints its glyphs. The font
// services never call it directly: they look up or make the entry of a font at one matrix
// (FEMatrixCacheLookup), prepare it, and then ask for glyphs:
//
//     FEMatrixEntry* at = FEMatrixCacheLookup(...);
//     FEBuildCharPrepare(*at, engine, rec, dict, matrix);
//     int result = FEBuildCharBitmap(*at, engine, {rec, dict, glyph}, &bitmap, &metrics);
//
// A point (x, y) of character space, usually thousandths of an em, comes out at the
// font's own matrix followed by the caller's, which maps an em to pixels. For upright text
// on a device whose rows count downwards that is (size, 0, 0, -size, 0, 0).
#pragma once

#include "fontengine/error.h"
#include "fontengine/font_record.h"
#include "fontengine/path.h"
#include "fontengine/run_shape.h"
#include "platform/control/api.h"

#include <memory>

// A glyph of a font. For a CID-keyed font `glyph` is the CID.
struct FEGlyph {
    const FERec& rec;
    int dict;
    int glyph;
};

// Side bearing point and advance. The engine fills them in; with an override some of the
// character-space values are the caller's instead (a document's own widths).
struct FEGlyphMetrics {
    enum Override { kNone = 0, kWidthX = 1, kSideBearingAndWidthX = 2, kAll = 4 };

    FixedPoint sideBearing = {}, width = {}; // character space
    int overrides = kNone;
    FixedPoint deviceSideBearing = {}, deviceWidth = {};
};

// Rows that a bitmap or shape may have; the glyph is cut off above and below.
struct FEClip {
    static constexpr int16_t kUnbounded = 32767; // -32768 at the low end
    int16_t ymin = -32768, yend = kUnbounded;
};

struct FEBuildRequest {
    FEGlyphMetrics* metrics = nullptr; // may be absent
    const FEClip* clip = nullptr;      // may be absent
    FixedRect bounds = {};             // out: device box; top is the first row
};

struct FEDeviceParams {
    Fixed darkenX, darkenY; // how much wider than its pixels the device paints a stem
    int grayMode;           // 1, or 2 and 4: the bitmap is to be averaged over 2 x 2, 4 x 4 pixels
};

// A font dictionary at one matrix, as its engine keeps it.
class FETransform {
public:
    virtual ~FETransform() = default;
    int state = kFEReady; // kFECollect while a glyph is built, kFEDone until it is collected
};

// The procedures of one font format. They return an FEResult and raise no FEError.
class FEEngine {
public:
    virtual ~FEEngine() = default;

    // `weights` are those of a multiple-master instance, null for the font's default.
    virtual int NewTransform(const FERec& rec, int dict, const FixedMatrix& matrix,
                             const FEDeviceParams& device, const Fixed* weights,
                             std::unique_ptr<FETransform>* transform) = 0;
    virtual int BuildShape(FETransform& at, const FEGlyph& glyph, FEBuildRequest& request,
                           FERunShape* shape) = 0;
    virtual int BuildBitmap(FETransform& at, const FEGlyph& glyph, FEBuildRequest& request,
                            FEGlyphBitmap* bitmap) = 0;
    virtual int BuildPath(FETransform& at, const FEGlyph& glyph, FEBuildRequest& request, FEPathProcs& path,
                          bool hinted) = 0;
    virtual int Metrics(FETransform& at, const FEGlyph& glyph, FEBuildRequest& request) = 0;

    // Another instance of a multiple-master font, for the next glyphs. Stem widths and
    // alignment zones stay as they are.
    virtual int SetWeights(FETransform&, const Fixed* /*weights*/, int /*count*/) { return kFEFailed; }
    virtual FixedPoint TransformPoint(const FETransform& at, FixedPoint point) const = 0;

    // How far outlines may be from the true curve, in pixels.
    virtual Fixed Flatness(const FETransform&) const { return kFixedHalf; }

    // Whether glyphs at this size should be emboldened: the font asks for it and its stems
    // are thinner than 1.5 pixels.
    virtual bool IsSmallSize(const FETransform&) const { return false; }

    // Thousandths of an em in a unit of character space, in which FEGlyphMetrics count.
    virtual Fixed MetricsUnit() const { return kFixedOne; }

    // Reads one glyph from text, for fonts whose codes are not single bytes. `used` is 0
    // when there is no whole code.
    virtual int CodeToGlyph(std::span<const uint8_t> /*text*/, const FERec&, int* dict, int* used) const {
        *dict = *used = 0;
        return 0;
    }

    // Gives back memory that is kept between glyphs.
    virtual void ReleaseMemory() {}

    // The result of a build that returned kFECollect; the transform is then ready again.
    static int Collect(FETransform& at);
};

// What an FEMatrixEntry (fontengine/caches.h) keeps for each dictionary of its font.
struct FEDictRecord {
    std::unique_ptr<FETransform> transform; // null when it could not be made
    bool tried = false;
};

struct FEMatrixEntry;

// Makes sure that the dictionary has a transform; `recreate` makes it again. kFEDone when an
// earlier call tried already, even if it failed: the other procedures then return kFEFailed.
// `weights` as for NewTransform.
VELX_TYPE int FEBuildCharPrepare(FEMatrixEntry& at, FEEngine& engine, const FERec* rec, int dict,
                                 const FixedMatrix& matrix, int grayMode = 1, const Fixed* weights = nullptr,
                                 bool recreate = false);

// A glyph as a one-bit bitmap.
VELX_TYPE int FEBuildCharBitmap(FEMatrixEntry& at, FEEngine& engine, const FEGlyph& glyph,
                                FEGlyphBitmap* bitmap, FEGlyphMetrics* metrics, const FEClip* clip = nullptr);

// A glyph as a shape, without hints, and its box in whole pixels.
VELX_TYPE int FEBuildCharBox(FEMatrixEntry& at, FEEngine& engine, const FEGlyph& glyph, FERunShape* shape,
                             Rect16* box, FEGlyphMetrics* metrics);

// Metrics only.
VELX_TYPE int FEBuildCharPathT1(FEMatrixEntry& at, FEEngine& engine, const FEGlyph& glyph,
                                FEGlyphMetrics* metrics);

// A glyph's outline, usually without hints.
VELX_TYPE int FEBuildCharPathTT(FEMatrixEntry& at, FEEngine& engine, const FEGlyph& glyph,
                                FEGlyphMetrics* metrics, FEPathProcs& path, bool hinted = false);

// Whether the glyphs want emboldening; see FEEngine::IsSmallSize.
bool FEBuildCharBounds(const FEMatrixEntry& at, const FEEngine& engine, int dict);

// A point of character space in device space. False without a transform.
bool FEInstCallSetup(const FEMatrixEntry& at, const FEEngine& engine, int dict, FixedPoint point,
                     FixedPoint* device);
