/*
 * Builds glyphs as pixel runs, bitmaps or paths, and reads their metrics, by running their
 * programs with the settings of an FET1Context. Requests for a glyph pass through Build, which
 * guards the state of the transform. An interpreter then draws into the outline or the scan
 * converter, and for an accented glyph, the base and the accent are drawn by two further runs.
 * These buffers belong to the engine and are shared by its transforms, so each use begins with
 * Start.
 */
#include "fontengine/type1/scaler.h"

#include "fontengine/type1/interpreter.h"
#include "fontengine/type1/outline.h"
#include "fontengine/type1/scan.h"

namespace {

constexpr Fixed kLargestBitmapSize = 400 * kFixedOne; // pixels per em

// Calls `work`, which builds a glyph. If it succeeds, returns kFECollect, and FEEngine::Collect must be
// called before the next glyph is built.
template <class Work> int Build(FETransform& at, Work work) {
    if (at.state != kFEReady) return kFEWrongState;
    at.state = kFECollect;
    int result = kFEFailed;
    // Sets the state on every way out. As `result` starts as kFEFailed, the transform is ready
    // again even if an exception gets past FETry.
    AtExit finish([&] { at.state = result == kFEDone ? kFEDone : kFEReady; });
    result = FETry(work);
    // Success is reported as kFECollect while the state becomes kFEDone, so another Build is
    // refused until the state is kFEReady again.
    return result == kFEDone ? kFECollect : result;
}

class Type1Engine : public FEEngine {
public:
    int NewTransform(const FERec& rec, int dict, const FixedMatrix& matrix, const FEDeviceParams& device,
                     const Fixed* weights, std::unique_ptr<FETransform>* transform) override {
        auto context = std::make_unique<FET1Context>();
        int result = context->SetUp(rec, dict, matrix, device, weights);
        // On failure, `*transform` is left alone and the context is freed here.
        if (result == kFEDone) *transform = std::move(context);
        return result;
    }

    int BuildShape(FETransform& at, const FEGlyph& glyph, FEBuildRequest& request,
                   FERunShape* shape) override {
        return Build(at, [&] { return Rasterize(ContextOf(at), glyph.glyph, request, shape); });
    }

    int BuildBitmap(FETransform& at, const FEGlyph& glyph, FEBuildRequest& request,
                    FEGlyphBitmap* bitmap) override {
        return Build(at, [&] {
            FET1Context& context = ContextOf(at);
            int result = Rasterize(context, glyph.glyph, request, &shape_);
            return result == kFEDone ? FEShapePaint(shape_, bitmap, context.grayMode) : result;
        });
    }

    int BuildPath(FETransform& at, const FEGlyph& glyph, FEBuildRequest& request, FEPathProcs& path,
                  bool hinted) override {
        return Build(at, [&] {
            FET1Context& context = ContextOf(at);
            FEHinter hinter(context);
            FEInterpreter run(context, &outline_, hinted ? &hinter : nullptr);
            FESeacRecord parts;
            outline_.Start(context.orient);
            // The first run fills in the metrics of the whole glyph. For an accented glyph, the
            // outline is then started again, which also resets the offset, so the base stays in
            // its place.
            if (run.Run(glyph.glyph, request.metrics, &parts) == FEInterpreter::kAccented) {
                outline_.Start(context.orient);
                DrawPart(context, run, parts.base);
                // This offset is not oriented here, because the outline turns it together with the
                // points.
                outline_.SetOffset(context.xform.Delta(parts.offset));
                DrawPart(context, run, parts.accent);
            }
            // The client's path is first touched here, after the last run that can raise an error.
            request.bounds = outline_.Replay(path);
            return kFEDone;
        });
    }

    int Metrics(FETransform& at, const FEGlyph& glyph, FEBuildRequest& request) override {
        return Build(at, [&] {
            // Nothing is drawn or hinted. The parts of an accented glyph are not run, since the
            // metrics come from its own program.
            FEInterpreter run(ContextOf(at), nullptr, nullptr);
            FESeacRecord parts;
            run.Run(glyph.glyph, request.metrics, &parts);
            return kFEDone;
        });
    }

    int SetWeights(FETransform& at, const Fixed* weights, int count) override {
        return ContextOf(at).SetWeights(weights, count) ? kFEDone : kFEFailed;
    }

    FixedPoint TransformPoint(const FETransform& at, FixedPoint point) const override {
        auto& context = static_cast<const FET1Context&>(at);
        return context.orient(context.xform.Point(point));
    }
    Fixed Flatness(const FETransform& at) const override {
        return static_cast<const FET1Context&>(at).flatness;
    }
    bool NeedsEmboldening(const FETransform& at) const override {
        auto& context = static_cast<const FET1Context&>(at);
        // A wider stem of exactly 1.5 no longer counts, nor does one of zero.
        return context.values.forceBold && context.widerStem > 0 && context.widerStem < 3 * kFixedHalf;
    }

    void ReleaseMemory() override {
        // Fresh objects replace the old ones, whose memory is freed. Nothing is lost, as builds
        // fill them anew.
        outline_ = {};
        scan_ = {};
        shape_ = accent_ = base_ = {};
    }

private:
    // The cast relies on NewTransform, which creates each transform of this engine as an
    // FET1Context.
    static FET1Context& ContextOf(FETransform& at) { return static_cast<FET1Context&>(at); }

    // Draws one of the two parts of an accented glyph. A part cannot be an accented glyph itself.
    static void DrawPart(FET1Context& context, FEInterpreter& run, int code) {
        uint16_t glyph = context.font ? context.font->GlyphIndexForCode(code) : FET1Rec::kNoGlyph;
        FESeacRecord none;
        // Metrics are null here, so those of the accented glyph are kept. The missing glyph is
        // checked first, so it is never run.
        if (glyph == FET1Rec::kNoGlyph || run.Run(glyph, nullptr, &none) == FEInterpreter::kAccented)
            FERaise(kFEErrorMalformed, "accented glyph without its parts");
    }

    int Rasterize(FET1Context& context, int glyph, FEBuildRequest& request, FERunShape* shape) {
        if (context.pixelsPerEm >= kLargestBitmapSize) return kFETooLarge;
        FEScanConverter::Options options;
        options.flatness = context.flatness;
        options.thinStrokes = context.thinStems;
        options.darken = context.x.darken;
        // Both axes must be hinted, and the size must be medium, or gaps are left as they fall.
        options.openGaps = context.mediumSize && context.x.canHint && context.y.canHint;
        options.orient = context.orient;

        FEHinter hinter(context);
        FEInterpreter run(context, &scan_, &hinter);
        FESeacRecord parts;
        scan_.Start(options);
        if (run.Run(glyph, request.metrics, &parts) == FEInterpreter::kFinished) {
            scan_.Finish(shape);
        } else {
            // The accent is converted to pixels on its own, and moved by whole pixels, so it looks the same
            // on every letter.
            scan_.Start(options);
            DrawPart(context, run, parts.base);
            // The base must be finished before the next Start, which discards the segments in the
            // shared scan converter.
            scan_.Finish(&base_);
            scan_.Start(options);
            DrawPart(context, run, parts.accent);
            scan_.Finish(&accent_);
            FixedPoint offset = context.xform.Delta(parts.offset);
            // Finish has already turned both shapes, so the offset must be turned as well. It is
            // rounded first: (2.6, 5.3) becomes (3, 5), and with mirrorY (3, -5).
            offset = context.orient({FixedRound(offset.h), FixedRound(offset.v)});
            int result = FEShapeUnion(base_, accent_, offset.h, offset.v, shape);
            if (result != kFEDone) return result;
        }
        // Only rows are cut. The bounds are taken afterwards, so they describe the clipped shape
        // in whole pixels.
        if (request.clip) FEShapeCut(shape, request.clip->ymin, request.clip->yend);
        request.bounds = {IntToFixed(shape->xmin), IntToFixed(shape->ymin), IntToFixed(shape->xend),
                          IntToFixed(shape->yend)};
        return kFEDone;
    }

    // These objects are reused for every glyph.
    FEOutline outline_;
    FEScanConverter scan_;
    FERunShape shape_, base_, accent_;
};

// Differs from its base only in how text becomes glyph numbers. Building is inherited.
class CIDEngine final : public Type1Engine {
public:
    int CodeToGlyph(std::span<const uint8_t> text, const FERec& rec, int* dict, int* used) const override {
        auto& font = static_cast<const FECIDRec&>(rec);
        // Codes are two bytes, high byte first: 0x01 0x02 gives 258. With fewer than two bytes,
        // the code is 0 and `*used` is 0, so a caller must not wait for progress.
        int code = text.size() >= 2 ? text[0] << 8 | text[1] : 0;
        *used = text.size() >= 2 ? 2 : 0;
        // A code outside the font becomes glyph 0 before PlaceOf sees it, but its two bytes still
        // count as used.
        if (code >= font.cidCount) code = 0;
        *dict = font.PlaceOf(code).dict;
        return code;
    }
};

} // namespace

FEEngine* FENewEngineT1() {
    // Created at the first call and kept until the program ends, so callers must not delete it.
    static Type1Engine engine;
    return &engine;
}

FEEngine* FENewEngineCID() {
    // A separate object, so its buffers are not shared with the Type 1 engine.
    static CIDEngine engine;
    return &engine;
}
