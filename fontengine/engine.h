// The interface of the font engine: glyphs as bitmaps, shapes, outlines and metrics.
//
// Each kind of font has an FEEngine, which scales, hints and paints its glyphs. To draw text, look up the
// cache entry for the font and the matrix, prepare it, and then ask for glyphs:
//
//     FEMatrixEntry* at = FEMatrixCacheLookup(...);
//     FEBuildCharPrepare(*at, engine, rec, dict, matrix);
//     int result = FEBuildCharBitmap(*at, engine, {*rec, dict, glyph}, &bitmap, &metrics);
//
// A point in character space (usually in thousandths of an em) is transformed by the font's own matrix first,
// if it has one, and then by the caller's matrix, which converts ems to pixels. For upright text on a device
// whose rows are counted downwards, the caller's matrix is (size, 0, 0, -size, 0, 0).
#pragma once

#include "fontengine/error.h"
#include "fontengine/font_record.h"
#include "fontengine/path.h"
#include "fontengine/run_shape.h"
#include "platform/control/api.h"

#include <memory>

// Identifies one glyph. `dict` is the font dictionary that it belongs to, and `glyph` is its index, or in a
// CID-keyed font its CID.
struct FEGlyph {
    const FERec& rec;
    int dict;
    int glyph;
};

// The side bearing point and the advance width of a glyph. The engine fills in these values. With an
// override, the caller gives some of the values in character space, for example the widths in a document.
struct FEGlyphMetrics {
    enum Override { kNone = 0, kWidthX = 1, kSideBearingAndWidthX = 2, kAll = 4 };

    FixedPoint sideBearing = {}, width = {}; // character space
    int overrides = kNone;
    FixedPoint deviceSideBearing = {}, deviceWidth = {};
};

// The range of rows that a glyph's bitmap or shape may have. The rest of the glyph is cut off.
struct FEClip {
    static constexpr int16_t kUnbounded = 32767; // the value of `yend` for no limit; -32768 for `ymin`
    int16_t ymin = -32768, yend = kUnbounded;
};

struct FEBuildRequest {
    FEGlyphMetrics* metrics = nullptr; // may be absent
    const FEClip* clip = nullptr;      // may be absent
    FixedRect bounds = {};             // result: the glyph's box on the device; `top` is its first row
};

struct FEDeviceParams {
    Fixed darkenX, darkenY; // the width of the dot that the device paints for a pixel, in pixels
    int grayMode;           // 1, or 2 or 4 if the caller averages the bitmap over 2 x 2 or 4 x 4 pixels
};

// The state of an engine for one font dictionary and one matrix.
class FETransform {
public:
    virtual ~FETransform() = default;
    // The Type 1 engines set this to kFECollect while they build a glyph. After a success, it is kFEDone
    // until Collect is called. At all other times, it is kFEReady.
    int state = kFEReady;
};

// The engine for one kind of font.
//
// The functions that build something return an FEResult, and never raise an FEError. They can still raise
// other errors, for example if font data has not arrived yet.
class FEEngine {
public:
    virtual ~FEEngine() = default;

    // Creates the transform, which is the engine's state for the font dictionary `dict` at `matrix`.
    // `weights` has the weights of the master designs in a multiple-master font, or is null for the font's
    // default weights.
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

    // Changes the weights of the master designs in a multiple-master font, for the next glyphs. Stem widths
    // and alignment zones still have the values for the earlier weights.
    virtual int SetWeights(FETransform&, const Fixed* /*weights*/, int /*count*/) { return kFEFailed; }
    virtual FixedPoint TransformPoint(const FETransform& at, FixedPoint point) const = 0;

    // Returns how far straight lines may deviate from the true curve of an outline, in pixels.
    virtual Fixed Flatness(const FETransform&) const { return kFixedHalf; }

    // Whether the caller should embolden glyphs at this size. This is so if the font asks for it, and its
    // standard stems are thinner than 1.5 pixels.
    virtual bool NeedsEmboldening(const FETransform&) const { return false; }

    // Returns the unit of the character-space values in FEGlyphMetrics, in thousandths of an em. This is 1000
    // for TrueType fonts, whose values are in ems, and usually 1 for others.
    virtual Fixed MetricsUnit() const { return kFixedOne; }

    // Reads the code of one glyph from the start of `text`, for fonts whose codes have more than one byte.
    // Returns the glyph, and its font dictionary in `dict`. `used` receives the length of the code in bytes,
    // or 0 if `text` does not contain a whole code.
    virtual int CodeToGlyph(std::span<const uint8_t> /*text*/, const FERec&, int* dict, int* used) const {
        *dict = *used = 0;
        return 0;
    }

    // Frees the memory that the engine keeps for the next glyph.
    virtual void ReleaseMemory() {}

    // Makes a transform ready for the next glyph, and returns kFEDone. Call this when a function such as
    // BuildBitmap has returned kFECollect, which means that it has built its glyph. If a glyph is still being
    // built, does nothing and returns kFECollect.
    static int Collect(FETransform& at);
};

// The state of one font dictionary in an FEMatrixEntry (fontengine/caches.h).
struct FEDictRecord {
    std::unique_ptr<FETransform> transform; // null before it is created, and if that has failed
    bool tried = false;                     // whether NewTransform has returned, successfully or not
};

struct FEMatrixEntry;

// Creates the transform of the font dictionary `dict`, and returns an FEResult. If this fails, the functions
// that build glyphs return kFEFailed.
//
// Only the first call for `at` and `dict` creates the transform. Later calls do nothing and return kFEDone,
// even if the first one has returned a failure. With `recreate`, every call creates the transform anew.
//
// The first call can also raise an error, for example if font data has not arrived yet. The next call then
// tries again.
//
// `weights` has the weights of the master designs in a multiple-master font, or is null for the font's
// default weights.
VELX_TYPE int FEBuildCharPrepare(FEMatrixEntry& at, FEEngine& engine, const FERec* rec, int dict,
                                 const FixedMatrix& matrix, int grayMode = 1, const Fixed* weights = nullptr,
                                 bool recreate = false);

// Builds the bitmap of a glyph, with one bit for each pixel. Rows outside `clip` are cut off.
VELX_TYPE int FEBuildCharBitmap(FEMatrixEntry& at, FEEngine& engine, const FEGlyph& glyph,
                                FEGlyphBitmap* bitmap, FEGlyphMetrics* metrics, const FEClip* clip = nullptr);

// Builds the shape of a glyph without hints. `box` receives the glyph's box in whole pixels.
VELX_TYPE int FEBuildCharBox(FEMatrixEntry& at, FEEngine& engine, const FEGlyph& glyph, FERunShape* shape,
                             Rect16* box, FEGlyphMetrics* metrics);

// Gets the metrics of a glyph. Despite its name, this function builds no path, and is for all font formats.
VELX_TYPE int FEBuildCharPathT1(FEMatrixEntry& at, FEEngine& engine, const FEGlyph& glyph,
                                FEGlyphMetrics* metrics);

// Sends the outline of a glyph to `path`. Hints are applied only if `hinted` is true.
VELX_TYPE int FEBuildCharPathTT(FEMatrixEntry& at, FEEngine& engine, const FEGlyph& glyph,
                                FEGlyphMetrics* metrics, FEPathProcs& path, bool hinted = false);

// Returns whether the caller should embolden the glyphs at this size (see FEEngine::NeedsEmboldening).
// Despite its name, this function does not calculate any bounds.
bool FEBuildCharBounds(const FEMatrixEntry& at, const FEEngine& engine, int dict);

// Transforms a point from character space to device space. Returns false if `dict` has no transform.
bool FEInstCallSetup(const FEMatrixEntry& at, const FEEngine& engine, int dict, FixedPoint point,
                     FixedPoint* device);
