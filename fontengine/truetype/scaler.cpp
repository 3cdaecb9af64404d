/*
 * Answers requests for TrueType bitmaps, shapes, paths and metrics. NewTransform pairs the font
 * with a scaler matrix in a TTSSize, which the other calls get back as their transform. Bitmaps
 * and paths first go through Load, which fills the engine's one outline, and are then placed
 * relative to its second origin; Metrics needs no outline. Since these working objects are
 * members, a request overwrites the previous one's outline, and two requests must not run at once.
 */
#include "fontengine/truetype/scaler.h"

#include "fontengine/truetype/glyph_loader.h"
#include "fontengine/truetype/scan.h"

namespace {

// Turns an FEError into a result: kTTSNoData becomes kFENoMemory, and other codes, such as a panic
// in a glyph program, become kFENoGlyph. Exceptions of other types pass on to FETry.
template <class Work> int Build(Work work) {
    return FETry([&]() -> int {
        try {
            return work();
        } catch (const FEError& error) {
            return error.code == kTTSNoData ? kFENoMemory : kFENoGlyph;
        }
    });
}

// Converts 26.6 coordinates, whose y axis points upwards, to device coordinates.
FixedPoint ToDevice(int32_t x, int32_t y) {
    // The constant has 64 bits so that the multiplications below cannot overflow before Saturate
    // limits the result.
    constexpr int64_t kScale = kFixedOne / kPixel;
    return {fixed_detail::Saturate(x * kScale), fixed_detail::Saturate(-y * kScale)};
}

// Keeps the rows inside the clip. Row r lies at y = r - yOrigin, so with yOrigin 10, height 12 and
// a clip from -4 to 1, rows 6 to 10 stay and yOrigin becomes 4. A clip that misses the bitmap
// leaves no rows.
void CutRows(FEGlyphBitmap* bitmap, const FEClip& clip) {
    int above = std::clamp(clip.ymin + bitmap->yOrigin, 0, bitmap->height);
    int height = std::clamp(clip.yend + bitmap->yOrigin, above, bitmap->height) - above;
    bitmap->bits.erase(bitmap->bits.begin(), bitmap->bits.begin() + above * bitmap->rowBytes);
    bitmap->bits.resize(size_t(height * bitmap->rowBytes));
    bitmap->height = height;
    bitmap->yOrigin -= above;
}

class TrueTypeEngine final : public FEEngine {
public:
    int NewTransform(const FERec& rec, int, const FixedMatrix& matrix, const FEDeviceParams& device,
                     const Fixed*, std::unique_ptr<FETransform>* transform) override {
        return Build([&]() -> int {
            try {
                // If the constructor raises an error, font_ keeps the previous font. The inner
                // handler reports kFEFailed, because Build would turn most errors into kFENoGlyph.
                if (!font_ || font_->serial != rec.serial) font_ = std::make_shared<TTSFont>(rec);
            } catch (const FEError&) {
                return kFEFailed;
            }
            FixedMatrix scalerMatrix;
            int result = FETTSetMatrix(matrix, font_->extent, &scalerMatrix);
            if (result == kFEDone) *transform = std::make_unique<TTSSize>(font_, scalerMatrix, device);
            return result;
        });
    }

    int BuildBitmap(FETransform& at, const FEGlyph& glyph, FEBuildRequest& request,
                    FEGlyphBitmap* bitmap) override {
        return Build([&]() -> int {
            Load(at, glyph, true, request.metrics);
            TTSScanConverter::Box box;
            if (!TTSScanConverter::BoxOf(outline_, &box)) {
                bitmap->LayOut(0, 0, 0, 0);
                request.bounds = {};
                return kFEDone;
            }
            const int32_t* origin = outline_.phantoms[kSecondOrigin];
            // The box is in whole pixels but the origin is 26.6, so the difference is rounded:
            // xmin 3 and an origin at 70 give 192 - 70 = 122, rounded to 128, so left is 2. The
            // top is negated because rows run downwards.
            int left = RoundToPixel(Sub(box.xmin * kPixel, origin[kX])) / kPixel;
            int top = -(RoundToPixel(Sub(box.yend * kPixel, origin[kY])) / kPixel);
            int width = box.xend - box.xmin, height = box.yend - box.ymin;
            if (width % 8 == 0) width++; // keeps a bit free at the end of each row
            if (!bitmap->LayOut(left, top, left + width, top + height)) return kFENoBitmapRoom;
            scan_.Paint(outline_, box, bitmap);
            if (request.clip) CutRows(bitmap, *request.clip);
            // The bounds describe the whole glyph, even if the clip has removed rows.
            request.bounds = {IntToFixed(left), IntToFixed(top), IntToFixed(left + width),
                              IntToFixed(top + height)};
            return kFEDone;
        });
    }

    int BuildShape(FETransform& at, const FEGlyph& glyph, FEBuildRequest& request,
                   FERunShape* shape) override {
        int result = BuildBitmap(at, glyph, request, &bitmap_);
        if (result == kFEDone) FEShapeFromBitmap(bitmap_, shape);
        return result;
    }

    int BuildPath(FETransform& at, const FEGlyph& glyph, FEBuildRequest& request, FEPathProcs& path,
                  bool hinted) override {
        return Build([&]() -> int {
            Load(at, glyph, hinted, request.metrics);
            const int32_t* origin = outline_.phantoms[kSecondOrigin];
            // The box includes control points and contours of two points, which Draw skips, so the
            // bounds can be larger than the drawn path.
            FixedPoint topLeft = ToDevice(Sub(outline_.left, origin[kX]), Sub(outline_.top, origin[kY]));
            FixedPoint bottomRight =
                ToDevice(Sub(outline_.right, origin[kX]), Sub(outline_.bottom, origin[kY]));
            request.bounds = {topLeft.h, topLeft.v, bottomRight.h, bottomRight.v};
            outline_.Draw(path);
            return kFEDone;
        });
    }

    int Metrics(FETransform& at, const FEGlyph& glyph, FEBuildRequest& request) override {
        return Build([&]() -> int {
            const TTSSize& size = SizeOf(at);
            if (glyph.glyph < 0 || glyph.glyph >= size.font->profile.glyphs) return kFENoGlyph;
            TTSFont::Metrics metrics = size.font->GlyphMetrics(glyph.glyph);
            // Without metrics to fill, the call still tells whether the glyph exists.
            if (!request.metrics) return kFEDone;
            request.metrics->sideBearing = {size.font->InEms(metrics.sideBearing), 0};
            request.metrics->width = {size.font->InEms(metrics.advance), 0};
            request.metrics->deviceSideBearing = OnDevice(size, request.metrics->sideBearing);
            request.metrics->deviceWidth = OnDevice(size, request.metrics->width);
            return kFEDone;
        });
    }

    FixedPoint TransformPoint(const FETransform& at, FixedPoint point) const override {
        const FixedMatrix& m = static_cast<const TTSSize&>(at).matrix;
        FixedPoint place = OnDevice(static_cast<const TTSSize&>(at), point);
        // OnDevice has already negated the vertical part, so the matrix's vertical offset is
        // subtracted.
        return {Add(place.h, m.h), Sub(place.v, m.v)};
    }

    Fixed MetricsUnit() const override { return 1000 * kFixedOne; }

    void ReleaseMemory() override {
        // With font_ null, the next NewTransform builds the font again, even for the same serial.
        // The others are replaced as whole objects because clearing a vector would keep its
        // capacity.
        font_ = nullptr;
        loader_ = {};
        outline_ = {};
        scan_ = {};
        bitmap_ = {};
    }

private:
    static TTSSize& SizeOf(FETransform& at) { return static_cast<TTSSize&>(at); }

    static FixedPoint OnDevice(const TTSSize& size, FixedPoint v) {
        const FixedMatrix& m = size.matrix;
        return {Add(FEFixMul(m.a, v.h), FEFixMul(m.c, v.v)),
                Negate(Add(FEFixMul(m.b, v.h), FEFixMul(m.d, v.v)))};
    }

    // Loads the outline and the metrics of a glyph. If `metrics` overrides the side bearing, the outline is
    // moved accordingly.
    void Load(FETransform& at, const FEGlyph& glyph, bool hinted, FEGlyphMetrics* metrics) {
        const TTSSize& size = SizeOf(at);
        loader_.Load(SizeOf(at), glyph.glyph, hinted, &outline_);
        if (!metrics) return;
        auto between = [&](TTSPhantom from, TTSPhantom to) {
            const int32_t *a = outline_.phantoms[from], *b = outline_.phantoms[to];
            return ToDevice(Sub(b[kX], a[kX]), Sub(b[kY], a[kY]));
        };
        const FixedPoint ownBearing = {size.font->InEms(outline_.sideBearing), 0};
        const FixedPoint ownWidth = {size.font->InEms(outline_.advance), 0};
        metrics->deviceSideBearing = between(kSecondOrigin, kLeftEnd);
        metrics->deviceWidth = between(kOrigin, kAdvance);
        int overrides = metrics->overrides;
        if (overrides == FEGlyphMetrics::kNone) {
            metrics->sideBearing = ownBearing;
            metrics->width = ownWidth;
            return;
        }
        // The overriding width comes from the caller; unless everything is overridden, its
        // vertical part is the font's own.
        if (overrides != FEGlyphMetrics::kAll) metrics->width.v = ownWidth.v;
        metrics->deviceWidth = OnDevice(size, metrics->width);
        if (overrides == FEGlyphMetrics::kWidthX) {
            metrics->sideBearing = ownBearing;
            return;
        }
        if (overrides == FEGlyphMetrics::kSideBearingAndWidthX) metrics->sideBearing.v = ownBearing.v;
        FixedPoint place = TransformPoint(at, metrics->sideBearing);
        int32_t* origin = outline_.phantoms[kSecondOrigin];
        // Moving the origin one way moves the glyph the other way. If the wanted bearing is one
        // pixel larger, 65536 >> 10 = 64 is subtracted and the glyph lands one pixel further
        // right. The vertical shift is added because the outline's y axis points upwards. The old
        // bearing must be read before it is replaced below.
        origin[kX] = Sub(origin[kX], Sub(place.h, metrics->deviceSideBearing.h) >> 10);
        origin[kY] = Add(origin[kY], Sub(place.v, metrics->deviceSideBearing.v) >> 10);
        metrics->deviceSideBearing = place;
    }

    std::shared_ptr<TTSFont> font_; // the font that was used last

    // These objects are reused for every glyph.
    TTSGlyphLoader loader_;
    TTSOutline outline_;
    TTSScanConverter scan_;
    FEGlyphBitmap bitmap_;
};

} // namespace

// Returns the same engine on each call; it has static storage, so callers must not delete it.
FEEngine* FENewEngineTT() {
    static TrueTypeEngine engine;
    return &engine;
}
