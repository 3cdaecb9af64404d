#include "fontengine/truetype/glyph_loader.h"

#include "fontengine/truetype/reader.h"
#include "fontengine/work.h"

namespace {

constexpr int kMaxDepth = 16;
constexpr int kMaxComponents = 1000; // in one glyph, including nested components
constexpr size_t kMaxPoints = UINT16_MAX;
// The number of phantom points that a composite glyph takes over from a component with kUseMyMetrics: both
// origins and the advance.
constexpr int kMetricsCount = kSecondOrigin + 1;

enum PointFlag { kOnCurve = 1, kShortX = 2, kShortY = 4, kRepeat = 8, kSameX = 0x10, kSameY = 0x20 };

enum ComponentFlag {
    kWords = 1,
    kOffsets = 2, // the arguments are offsets, otherwise two points that meet
    kRoundOffsets = 4,
    kOneScale = 8,
    kMoreComponents = 0x20,
    kTwoScales = 0x40,
    kFourScales = 0x80,
    kInstructions = 0x100,
    kUseMyMetrics = 0x200,
};

Fixed ReadScale(TTSReader& reader) { return reader.S16() * 4; } // 2.14

// Flags in `scanControl`, a value that a font's programs can change. The flags select the sizes and
// transformations at which thin parts of a glyph get at least one pixel instead of vanishing. The low byte of
// `scanControl` is the size that kKeepToSize and kNotAboveSize refer to, in pixels per em.
enum ScanControl {
    kKeepToSize = 0x100,
    kKeepRotated = 0x200,
    kKeepStretched = 0x400,
    kNotAboveSize = 0x800,
    kOnlyRotated = 0x1000,
    kOnlyStretched = 0x2000,
};

TTSOutline::Dropout DropoutFor(uint32_t control, const TTSSize& size) {
    constexpr int kAllSizes = 255;
    int limit = control & 0xFF, ppem = std::min(FixedRound(size.pixelsPerEm), kAllSizes);
    bool rotated = size.transform.rotated, stretched = size.transform.Stretched();
    uint32_t type = control >> 16;
    bool never = type == 2 || (control & kNotAboveSize && ppem > limit) ||
                 (control & kOnlyRotated && !rotated) || (control & kOnlyStretched && !stretched);
    bool keep = (control & kKeepToSize && (ppem <= limit || limit == kAllSizes)) ||
                (control & kKeepRotated && rotated) || (control & kKeepStretched && stretched);
    if (never || !keep) return TTSOutline::kVanish;
    return type & 1 ? TTSOutline::kKeepWithoutStubs : TTSOutline::kKeep;
}

} // namespace

struct TTSGlyphLoader::Component {
    int flags, glyph, argument1, argument2;
    TTSMatrix scale;

    explicit Component(TTSReader& reader) {
        flags = reader.U16();
        glyph = reader.U16();
        auto argument = [&]() -> int {
            if (flags & kWords) return reader.S16();
            return flags & kOffsets ? int8_t(reader.U8()) : reader.U8();
        };
        argument1 = argument();
        argument2 = argument();
        if (flags & kFourScales) {
            scale.xx = ReadScale(reader);
            scale.xy = ReadScale(reader);
            scale.yx = ReadScale(reader);
            scale.yy = ReadScale(reader);
        } else if (flags & kTwoScales) {
            scale.xx = ReadScale(reader);
            scale.yy = ReadScale(reader);
        } else if (flags & kOneScale) {
            scale.xx = scale.yy = ReadScale(reader);
        }
    }
    bool IsScaled() const { return flags & (kOneScale | kTwoScales | kFourScales); }
};

void TTSGlyphLoader::Load(TTSSize& size, int glyph, bool hinted, TTSOutline* outline) {
    if (glyph < 0 || glyph >= size.font->profile.glyphs) FERaise(kTTSNoGlyph, "sfnt: no such glyph");
    size_ = &size;
    FEWork::done += FEWork::kGlyph;
    work_.steps = FETTWork::kStepLimit;
    hinted_ = hinted;
    bool prepared = hinted && size.Prepare(&work_);
    // Preparing a new size runs programs of the font, which uses up some of the allowed steps. The glyph gets
    // the full number nevertheless, so that its result does not depend on whether the size was new.
    work_.steps = FETTWork::kStepLimit;
    programs_ = prepared && !size.state->hintingOff;

    auto read = [&] {
        transform_ = size.transform;
        component_ = {};
        componentsLeft_ = kMaxComponents;
        points_.clear();
        ends_.clear();
        scanControl_ = prepared ? size.state->params.scanControl : FETTParams::kKeepAlways;
        return Read(glyph, 0);
    };
    Part part;
    try {
        part = read();
    } catch (const FEError& error) {
        bool fromProgram =
            error.code == kTTSPanic || error.code == kTTSTooLong || error.code == kTTSBadInstructions;
        if (!programs_ || !fromProgram) throw;
        if (error.code == kTTSTooLong) size.GiveUpPrograms();
        programs_ = false;
        part = read();
    }

    TTSPoint* points = Points(part);
    if (!size.transform.identity) {
        TTSMatrix rest = size.transform.Rest();
        for (int i = 0; i < part.pointCount + kPhantomCount; i++) rest.Apply(points[i].now);
        for (int i = 0; i < part.pointCount && size.transform.diagonal; i++)
            points[i].now[kX] = Add(points[i].now[kX], 1);
    }
    outline->Clear();
    outline->dropout = DropoutFor(scanControl_, size);
    outline->advance = metrics_.advance;
    outline->sideBearing = metrics_.sideBearing;
    int start = 0;
    for (int end : ends_) {
        outline->AddContour(points + start, points + end);
        start = end + 1;
    }
    for (int i = 0; i < kPhantomCount; i++)
        for (int axis : {kX, kY}) outline->phantoms[i][axis] = points[part.pointCount + i].now[axis];
}

TTSGlyphLoader::Part TTSGlyphLoader::Read(int glyph, int depth) {
    if (depth > kMaxDepth || --componentsLeft_ < 0 || glyph >= size_->font->profile.glyphs)
        FERaise(kTTSBadGlyph, "sfnt: components without end");
    const TTSFont::Metrics metrics = size_->font->GlyphMetrics(glyph);
    const FEBytes data = size_->font->GlyphData(glyph);
    TTSReader reader(data.bytes);
    int contours = reader.S16(), leftEnd = reader.S16();
    reader.Skip(6);

    Part part = {int(points_.size()), 0, ends_.size()};
    std::span<const uint8_t> instructions;
    TTSPoint componentMetrics[kMetricsCount];
    bool useComponentMetrics = false;
    if (contours > 0) {
        instructions = ReadSimple(reader, contours, &part);
    } else if (contours == 0) { // a glyph without an outline has one point
        ends_.push_back(0);
        AddPoints(&part, 1);
        Points(part)->onCurve = true;
    } else if (contours == -1) {
        int flags;
        do {
            const Component component(reader);
            flags = component.flags;
            if (reader.PastEnd()) FERaise(kTTSBadGlyph, "sfnt: component list without end");
            ReadComponent(component, part, depth);
            if (flags & kUseMyMetrics) {
                useComponentMetrics = true;
                std::copy_n(points_.end() - kPhantomCount, kMetricsCount, componentMetrics);
            }
            points_.resize(points_.size() - kPhantomCount);
        } while (flags & kMoreComponents);
        part.pointCount = int(points_.size()) - part.firstPoint;
        AddPoints(&part, 0);
        if (flags & kInstructions) instructions = reader.Bytes(size_t(reader.U16()));
    } else {
        FERaise(kTTSBadGlyph, "sfnt: unknown kind of glyph");
    }
    Fit(part, metrics, leftEnd, contours < 0, instructions);
    metrics_ = metrics; // the outermost glyph sets its metrics last
    if (useComponentMetrics) std::copy_n(componentMetrics, kMetricsCount, Points(part) + part.pointCount);
    return part;
}

// Adds `count` points to a glyph or component, followed by the phantom points.
void TTSGlyphLoader::AddPoints(Part* part, int count) {
    size_t total = points_.size() + size_t(count) + kPhantomCount;
    if (total > kMaxPoints) FERaise(kTTSBadPoints, "sfnt: too many points");
    points_.resize(total);
    FEWork::done += FEWork::kPoint * (count + kPhantomCount);
    part->pointCount += count;
}

// Reads a glyph that has contours of its own. Returns its instructions.
std::span<const uint8_t> TTSGlyphLoader::ReadSimple(TTSReader& reader, int contours, Part* part) {
    const TTSFont::Profile& profile = size_->font->profile;
    if (contours > profile.contours) FERaise(kTTSBadContours, "sfnt: too many contours");
    int last = 0;
    for (int i = 0; i < contours; i++) {
        int end = reader.U16();
        if (end < last) FERaise(kTTSBadContours, "sfnt: contours out of order");
        ends_.push_back(uint16_t(end));
        last = end;
    }
    int count = last + 1;
    if (count > profile.points) FERaise(kTTSBadPoints, "sfnt: too many points");
    AddPoints(part, count);

    int instructionBytes = reader.U16();
    if (programs_ && instructionBytes > profile.instructions)
        FERaise(kTTSBadInstructions, "sfnt: too many instructions");
    std::span<const uint8_t> instructions = reader.Bytes(size_t(instructionBytes));

    // The data contains the flags of all points, then all x coordinates, and then all y coordinates. Each
    // coordinate is stored as the difference from that of the previous point. The flags are kept in `touched`
    // until the coordinates have been read.
    TTSPoint *points = Points(*part), *end = points + count;
    for (TTSPoint* point = points; point < end;) {
        int flags = reader.U8(), repeats = flags & kRepeat ? reader.U8() : 0;
        for (; repeats >= 0 && point < end; repeats--, point++) {
            point->touched = uint8_t(flags);
            point->onCurve = flags & kOnCurve;
        }
    }
    auto readAxis = [&](TTSAxis axis, int shortFlag, int sameFlag) {
        int32_t place = 0;
        for (TTSPoint* point = points; point < end; point++) {
            int flags = point->touched;
            if (flags & shortFlag) {
                int difference = reader.U8();
                place = Add(place, flags & sameFlag ? difference : -difference);
            } else if (!(flags & sameFlag)) {
                place = Add(place, reader.S16());
            }
            point->unscaled[axis] = place;
        }
    };
    readAxis(kX, kShortX, kSameX);
    readAxis(kY, kShortY, kSameY);
    if (reader.PastEnd()) FERaise(kTTSBadPoints, "sfnt: glyph is cut off");
    return instructions;
}

// Scales a glyph or component. If `hinted_` is set, also rounds its origin and its advance to whole pixels.
// If `programs_` is set, too, runs the glyph's own program, which hints the outline.
//
// A component is rotated, slanted or mirrored only after that, because the programs of fonts are made for
// upright glyphs.
void TTSGlyphLoader::Fit(const Part& part, const TTSFont::Metrics& metrics, int leftEnd, bool composite,
                         std::span<const uint8_t> instructions) {
    const TTSScaling& scale = size_->scale;
    TTSPoint *points = Points(part), *phantoms = points + part.pointCount, *end = phantoms + kPhantomCount;
    phantoms[kOrigin].unscaled[kX] = phantoms[kSecondOrigin].unscaled[kX] = leftEnd - metrics.sideBearing;
    phantoms[kAdvance].unscaled[kX] = leftEnd - metrics.sideBearing + metrics.advance;
    phantoms[kLeftEnd].unscaled[kX] = leftEnd;

    // The components of a composite glyph have already been scaled, so only its phantom points are scaled
    // here.
    for (TTSPoint* point = composite ? phantoms : points; point < end; point++) {
        for (int axis : {kX, kY}) {
            int32_t& unscaled = point->unscaled[axis];
            if (transform_.stretch[axis] != kFixedOne)
                unscaled = FEFixMul(unscaled, transform_.stretch[axis]);
            point->now[axis] = point->scaled[axis] = scale(unscaled);
        }
    }
    if (hinted_) {
        int32_t origin = phantoms[kOrigin].now[kX], wholeOrigin = RoundToPixel(origin);
        int32_t shift = composite ? 0 : Sub(wholeOrigin, origin);
        for (TTSPoint* point = points; point < end; point++) {
            point->now[kX] = Add(point->now[kX], shift);
            std::copy_n(point->now, 2, point->scaled);
            point->touched = 0;
        }
        phantoms[kOrigin].now[kX] = phantoms[kOrigin].scaled[kX] = wholeOrigin;
        int32_t unscaled = Sub(phantoms[kAdvance].unscaled[kX], phantoms[kOrigin].unscaled[kX]);
        Fixed advance = TTSMulDiv(size_->pixelsPerEm, unscaled, size_->font->unitsPerEm);
        phantoms[kAdvance].now[kX] = RoundToPixel(Add(wholeOrigin, Add(advance, 0x200) >> 10));
        if (programs_) RunProgram(part, composite, instructions);
        int32_t start = phantoms[kOrigin].now[kX];
        phantoms[kAdvance].now[kX] = Add(start, RoundToPixel(Sub(phantoms[kAdvance].now[kX], start)));
    }
    if (!composite && component_.Turns()) TurnComponent(part);
}

void TTSGlyphLoader::RunProgram(const Part& part, bool composite, std::span<const uint8_t> instructions) {
    FETTParams params = size_->state->params;
    scanControl_ = params.scanControl;
    if (instructions.empty()) return;
    TTSElement element;
    element.points = Points(part);
    element.pointCount = part.pointCount + kPhantomCount;
    element.ends = ends_.data() + part.firstContour;
    element.contourCount = int(ends_.size() - part.firstContour);
    if (composite) // its components have been moved since they were scaled
        for (int i = 0; i < element.pointCount; i++)
            for (int axis : {kX, kY})
                element.points[i].unscaled[axis] = TTSMulDiv(
                    element.points[i].now[axis], size_->font->unitsPerEm * 1024, size_->pixelsPerEm);
    FETTExecute(kGlyphProgram, instructions, element, &params, size_->state.get(), transform_, &work_);
    scanControl_ = params.scanControl;
}

void TTSGlyphLoader::ReadComponent(const Component& component, const Part& whole, int depth) {
    const TTSTransform outerTransform = transform_;
    const TTSMatrix outerComponent = component_;
    if (component.IsScaled()) {
        transform_ = TTSTransform(transform_.matrix.After(component.scale));
        component_ = component_.After(component.scale);
    }
    const Part part = Read(component.glyph, depth + 1);
    transform_ = outerTransform;
    component_ = outerComponent;

    TTSPoint* points = Points(part);
    const int count = part.pointCount, before = part.firstPoint - whole.firstPoint;
    int32_t offset[2];
    if (component.flags & kOffsets) {
        offset[kX] = size_->scale(component.argument1);
        offset[kY] = size_->scale(component.argument2);
        component_.Apply(offset);
        for (int axis : {kX, kY}) {
            offset[axis] = FEFixMul(offset[axis], size_->transform.stretch[axis]);
            if (hinted_ && component.flags & kRoundOffsets) offset[axis] = RoundToPixel(offset[axis]);
        }
    } else {
        int fixed = uint16_t(component.argument1), moved = uint16_t(component.argument2);
        if (fixed >= before || moved >= count + kPhantomCount)
            FERaise(kTTSBadPoints, "sfnt: components without a joint");
        for (int axis : {kX, kY}) offset[axis] = Sub(Points(whole)[fixed].now[axis], points[moved].now[axis]);
    }
    // The phantom points stay. Otherwise, if the whole glyph used the metrics of this component, its origin
    // would move, too, and the offset would have no effect.
    for (TTSPoint* point = points; point < points + count; point++)
        for (int axis : {kX, kY}) point->now[axis] = Add(point->now[axis], offset[axis]);
    for (size_t i = part.firstContour; i < ends_.size(); i++) ends_[i] = uint16_t(ends_[i] + before);
}

// Turns or mirrors a component. This is done after hinting, because the programs of fonts are made for
// upright glyphs.
void TTSGlyphLoader::TurnComponent(const Part& part) {
    TTSPoint* points = Points(part);
    for (int i = 0; i < part.pointCount + kPhantomCount; i++) {
        TTSPoint& point = points[i];
        for (int axis : {kX, kY})
            point.now[axis] =
                transform_.stretch[axis] ? FEFixDiv(point.now[axis], transform_.stretch[axis]) : 0;
        component_.Apply(point.now);
        for (int axis : {kX, kY}) point.now[axis] = FEFixMul(point.now[axis], size_->transform.stretch[axis]);
    }
}
