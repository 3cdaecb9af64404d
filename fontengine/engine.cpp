/*
 * Prepares transforms for font dictionaries and passes glyph requests on to an FEEngine.
 * FEBuildCharPrepare stores the transform in the dictionary's record, and the other functions find
 * it there through TransformOf, so building a glyph without an earlier successful preparation
 * fails. A Type 1 engine leaves a finished glyph waiting as kFECollect; Finish collects it at
 * once, so that the transform can take the next glyph.
 */
#include "fontengine/engine.h"

#include "fontengine/caches.h"
#include "fontengine/path_sweep.h"

namespace {

// The assumed width of the dot that a device paints for a pixel, in pixels. Hinting makes stems thinner to
// compensate for it.
constexpr Fixed kDarkening = 0x16A09; // the square root of 2

FETransform* TransformOf(const FEMatrixEntry& at, int dict) {
    return dict >= 0 && size_t(dict) < at.dicts.size() ? at.dicts[dict].transform.get() : nullptr;
}

int Finish(FETransform& transform, int result) {
    return result == kFECollect ? FEEngine::Collect(transform) : result;
}

// The engine sends the unhinted outline to the sweep, which then fills the shape. FETry also
// covers the sweep, so an FEError or a lack of memory there becomes a result.
int FERenderShapeBox(FETransform& transform, FEEngine& engine, const FEGlyph& glyph, FEBuildRequest& request,
                     FERunShape* shape) {
    FEPathSweep sweep(engine.Flatness(transform));
    return FETry([&] {
        // Collecting before the sweep leaves the transform ready even if the sweep fails.
        int built = Finish(transform, engine.BuildPath(transform, glyph, request, sweep, false));
        return built == kFEDone ? sweep.Sweep(shape, &request.bounds) : built;
    });
}

} // namespace

int FEEngine::Collect(FETransform& at) {
    if (at.state == kFECollect) return kFECollect; // still being built
    int result = at.state;
    at.state = kFEReady;
    // Collecting a transform that is already ready counts as success, so a second call returns
    // kFEDone again.
    return result == kFEReady ? kFEDone : result;
}

int FEBuildCharPrepare(FEMatrixEntry& at, FEEngine& engine, const FERec* rec, int dict,
                       const FixedMatrix& matrix, int grayMode, const Fixed* weights, bool recreate) {
    if (!rec || !rec->HasDict(dict) || size_t(dict) >= at.dicts.size()) {
        FEInternalError();
        return kFEFailed;
    }
    FEDictRecord& record = at.dicts[dict];
    if (record.tried && !recreate) return kFEDone;
    // The old transform goes first, so a failed creation leaves null here instead of a transform
    // for earlier parameters.
    record.transform.reset();
    const FEDeviceParams device = {kDarkening, kDarkening, grayMode};
    int result = engine.NewTransform(*rec, dict, matrix, device, weights, &record.transform);
    // Set after the call, because an error raised in NewTransform must leave a first attempt open
    // for another try.
    record.tried = true;
    return result;
}

int FEBuildCharBitmap(FEMatrixEntry& at, FEEngine& engine, const FEGlyph& glyph, FEGlyphBitmap* bitmap,
                      FEGlyphMetrics* metrics, const FEClip* clip) {
    FETransform* transform = TransformOf(at, glyph.dict);
    if (!transform) return kFEFailed;
    FEBuildRequest request = {metrics, clip};
    bitmap->rowBytes = 0;
    return Finish(*transform, engine.BuildBitmap(*transform, glyph, request, bitmap));
}

int FEBuildCharBox(FEMatrixEntry& at, FEEngine& engine, const FEGlyph& glyph, FERunShape* shape, Rect16* box,
                   FEGlyphMetrics* metrics) {
    if (!shape) return kFEBadPath;
    FETransform* transform = TransformOf(at, glyph.dict);
    if (!transform) return kFEFailed;
    FEBuildRequest request = {metrics};
    const int result = FERenderShapeBox(*transform, engine, glyph, request, shape);
    if (result != kFEDone) return result;
    // The box is written only after a success, and the caller may pass null for it.
    if (box) *box = {shape->xmin, shape->yend, shape->xend, shape->ymin};
    return kFEDone;
}

int FEBuildCharPathT1(FEMatrixEntry& at, FEEngine& engine, const FEGlyph& glyph, FEGlyphMetrics* metrics) {
    FETransform* transform = TransformOf(at, glyph.dict);
    if (!transform) return kFEFailed;
    FEBuildRequest request = {metrics};
    return Finish(*transform, engine.Metrics(*transform, glyph, request));
}

int FEBuildCharPathTT(FEMatrixEntry& at, FEEngine& engine, const FEGlyph& glyph, FEGlyphMetrics* metrics,
                      FEPathProcs& path, bool hinted) {
    FETransform* transform = TransformOf(at, glyph.dict);
    if (!transform) return kFEFailed;
    FEBuildRequest request = {metrics};
    return Finish(*transform, engine.BuildPath(*transform, glyph, request, path, hinted));
}

bool FEBuildCharBounds(const FEMatrixEntry& at, const FEEngine& engine, int dict) {
    FETransform* transform = TransformOf(at, dict);
    return transform && engine.NeedsEmboldening(*transform);
}

bool FEInstCallSetup(const FEMatrixEntry& at, const FEEngine& engine, int dict, FixedPoint point,
                     FixedPoint* device) {
    FETransform* transform = TransformOf(at, dict);
    // Without a transform, `device` keeps its old value.
    if (transform) *device = engine.TransformPoint(*transform, point);
    return transform != nullptr;
}
