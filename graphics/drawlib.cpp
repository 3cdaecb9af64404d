// The functions of the library that work on ports. DRWMask is in images/mask.cpp.
#include "graphics/drawlib.h"

#include "graphics/port.h"
#include "graphics/units.h"

#include <utility>

using namespace graphics;

// --- Ports -----------------------------------------------------------------------

static DRWPort* NewPort(const DRWMemObj* memory, PortTarget target) {
    // The port is built in memory of the client's allocator and keeps a copy of that allocator,
    // which DRWDeletePort needs to free it.
    void* block = memory->allocate(int32_t(sizeof(DRWPort)), memory->word);
    return block ? new (block) DRWPort(*memory, std::move(target)) : nullptr;
}

DRWPort* DRWNewRasterPort(const DRWMemObj* memory, int32_t, int32_t, DRWRasterDevice* device) {
    Canvas canvas;
    // The canvas serves only as a test here. The port keeps the pointer to the device, so the
    // device must outlive it.
    if (!memory || !device || !MapDevice(*device, &canvas)) return nullptr;
    return NewPort(memory, {.device = device});
}

DRWPort* DRWNewBitmapPort(RTWord presentationSpace, const DRWMemObj* memory, int32_t) {
    auto surface = platform::SurfaceOf(uintptr_t(presentationSpace));
    DRWPort* port = memory && surface ? NewPort(memory, {.surface = std::move(surface)}) : nullptr;
    if (port) port->FollowUnits();
    return port;
}

DRWPort* DRWNewWindowPort(RTWord window, const DRWMemObj* memory, int32_t) {
    return memory && window ? NewPort(memory, {.isWindow = true}) : nullptr;
}

void DRWDeletePort(DRWPort* port) {
    if (!port) return;
    const DRWMemObj memory = port->memory;
    port->~DRWPort();
    memory.free(port, memory.word);
}

void DRWSetWinDCProc(DRWPort* port, DRWWinDCProc procedure, RTWord clientData) {
    if (!port) return;
    port->ReleaseDC();
    port->target.windowProc = procedure;
    port->target.windowData = clientData;
}

// Begin and End nest by a count, and only the outermost pair acquires and releases the DC: after
// Begin, Begin, End it is still held. An End without a Begin is ignored. Pause and Resume release
// and acquire it whatever the count is, and leave the count as it is.
int32_t DRWSetPortModalUpdate(DRWPort* port, int32_t mode) {
    if (!port) return 0;
    PortTarget& target = port->target;
    // Tells the window's procedure which part of the window is visible. Returns false if none is.
    auto report = [&](int32_t operation) {
        DRWWindowDC dc = {};
        if (target.surface) {
            const platform::Pixels pixels = target.surface->Map();
            Box seen = {};
            // The first box starts the union, so the result does not depend on how Union treats
            // the empty `seen`.
            for (int32_t i = 0; i < pixels.visibleCount; ++i)
                seen = i == 0 ? pixels.visible[0] : Union(seen, pixels.visible[i]);
            dc.visible = ToRect16(seen);
        }
        if (target.windowProc) target.windowProc(operation, port, &dc, target.windowData);
        return !Rect16Empty(&dc.visible);
    };
    switch (mode) {
    case kDRWUpdateEnd:
        if (target.updates > 0 && --target.updates == 0) port->ReleaseDC();
        return 1;
    case kDRWUpdateBegin:
        if (target.updates++ == 0) port->AcquireDC();
        return 1;
    case kDRWUpdatePause:
        // The report reads the surface, so it comes before the release here and after the
        // acquisition in Resume.
        if (target.isWindow) report(kDRWPauseDC);
        port->ReleaseDC();
        return 1;
    case kDRWUpdateResume: port->AcquireDC(); return !target.isWindow || report(kDRWResumeDC);
    default: return 1;
    }
}

void DRWSetCancelProc(DRWPort* port, DRWCancelProc procedure, RTWord clientData) {
    if (port) port->scanner.cancel = port->stroker.cancel = {procedure, clientData};
}

void DRWSetAntiAliasPolicy(DRWPort* port, int32_t text, int32_t graphics) {
    if (!port) return;
    port->smoothText = text != 0;
    port->smoothGraphics = graphics != 0;
}

int32_t DRWPortType(const DRWPort*) { return 0; }

// Reading the error also clears it, so a second call returns 0 until something fails again.
uint8_t DRWGetError(DRWPort* port) { return port ? std::exchange(port->error, uint8_t(0)) : uint8_t(0); }

// --- Graphics state ---------------------------------------------------------------

void DRWGSave(DRWPort* port) {
    Try(port, [&] {
        // The copy is saved before the flag is cleared. So DRWCacheClip works once more at the new
        // level, and DRWGRestore brings back the flag of the old one.
        port->saved.push_back(port->state);
        port->state.hasCachedClip = false;
    });
}

void DRWGRestore(DRWPort* port) {
    if (!port || port->saved.empty()) return;
    port->state = std::move(port->saved.back());
    port->saved.pop_back();
}

void DRWGRestoreAll(DRWPort* port) {
    if (!port || port->saved.empty()) return;
    // The first saved state is the outermost: after three saves, this returns to the state before
    // the first of them, at level 0.
    port->state = std::move(port->saved.front());
    port->saved.clear();
}

int32_t DRWCurrentGStateLevel(const DRWPort* port) { return port ? int32_t(port->saved.size()) : 0; }

static void Concat(DRWPort* port, const Matrix& matrix) {
    // The new matrix applies before the old one. After DRWScale by 2 and then DRWTranslate by 10,
    // x = 1 becomes (1 + 10) * 2 = 22.
    if (port) port->state.matrix = matrix.Then(port->state.matrix);
}

void DRWConcat(DRWPort* port, const FixedMatrix* matrix, int32_t) { Concat(port, Matrix::From(*matrix)); }
void DRWConcatDouble(DRWPort* port, const DoubleMatrix* m) {
    Concat(port, {m->a, m->b, m->c, m->d, m->h, m->v});
}
void DRWTranslate(DRWPort* port, Fixed x, Fixed y) {
    Concat(port, {1, 0, 0, 1, FixedToDouble(x), FixedToDouble(y)});
}
void DRWScale(DRWPort* port, Fixed x, Fixed y) {
    Concat(port, {FixedToDouble(x), 0, 0, FixedToDouble(y), 0, 0});
}

static const Matrix& UnitsOf(DRWPort* port) {
    // The units of a window port depend on the pixels of its window. Creating a Drawing acquires these pixels
    // and updates port->units.
    const Drawing drawing(*port);
    return port->units;
}

void DRWAlignOrigin(DRWPort* port) {
    if (!port) return;
    UnitsOf(port);
    Matrix& matrix = port->state.matrix;
    // Rounds just the origin, with halves upward: 10.5 becomes 11 and -10.5 becomes -10.
    matrix.h = std::floor(matrix.h + 0.5), matrix.v = std::floor(matrix.v + 0.5);
}

Fixed DRWOnDevice(const DRWPort* port, Fixed units) {
    // Takes the units last known to the port and, unlike UnitsOf, does not acquire the pixels of a
    // window. With a scale of 2, 1.5 units become 3 pixels.
    return DoubleToFixed(FixedToDouble(units) * (port ? port->units.a : platform::ScreenScale()));
}

void DRWSetMatrix(DRWPort* port, const FixedMatrix* matrix) {
    if (port) port->state.matrix = Matrix::From(*matrix);
}

// Returns 0 without a port, 1 if `fixed` was set, and 2 if the matrix does not fit 16.16 numbers.
// With 2, `fixed` is left unchanged and only `floats`, which may be null, receives the matrix.
int32_t DRWCurrentMatrix(const DRWPort* port, FixedMatrix* fixed, FloatMatrix* floats) {
    if (!port) return 0;
    const Matrix& m = port->state.matrix;
    const double parts[] = {m.a, m.b, m.c, m.d, m.h, m.v};
    // 16.16 numbers are too imprecise for a matrix with a very small scale, and can't hold values from 32768
    // on.
    double scale = std::max({std::abs(m.a), std::abs(m.b), std::abs(m.c), std::abs(m.d)});
    // At 1 / 32, a 16.16 number has 2048 units, so rounding by half a unit changes the scale by at
    // most 1 part in 4096.
    bool fits = scale >= 1.0 / 32;
    for (double part : parts) fits = fits && std::abs(part) < 32767;
    if (floats) *floats = {float(m.a), float(m.b), float(m.c), float(m.d), float(m.h), float(m.v)};
    if (!fits) return 2;
    auto round = [](double x) { return Fixed(std::floor(x * 65536 + 0.5)); };
    *fixed = {round(m.a), round(m.b), round(m.c), round(m.d), round(m.h), round(m.v)};
    return 1;
}

void DRWCurrentDoubleMatrix(const DRWPort* port, DoubleMatrix* matrix) {
    const Matrix m = port ? port->state.matrix : Matrix();
    *matrix = {m.a, m.b, m.c, m.d, m.h, m.v};
}

void DRWSetLineWidth(DRWPort* port, Fixed width) {
    if (port) port->state.line.width = std::abs(FixedToDouble(width));
}

void DRWSetLineDash(DRWPort* port, Fixed phase, int32_t count, const Fixed* lengths) {
    if (!port) return;
    // The count is checked first, because the lengths are read up to it and later copied to the
    // fixed array `dashes`. On failure the old dashes stay.
    if (count < 0 || count > LineStyle::kMaxDashes ||
        std::any_of(lengths, lengths + count, [](Fixed x) { return x < 0; }))
        return port->Fail(kDRWErrorArgument);
    LineStyle& line = port->state.line;
    line.dashPhase = FixedToDouble(phase);
    // Dashes and gaps that are all zero would never advance along the line, so such a pattern
    // counts as no dashes. A pattern like 0, 3 is kept.
    line.dashCount = std::any_of(lengths, lengths + count, [](Fixed x) { return x > 0; }) ? count : 0;
    std::transform(lengths, lengths + count, line.dashes, FixedToFloat);
}

void DRWSetLineJoin(DRWPort* port, int32_t join) {
    if (port) port->state.line.join = join == 1 ? Join::Round : join == 2 ? Join::Bevel : Join::Miter;
}
void DRWSetLineCap(DRWPort* port, int32_t cap) {
    if (port) port->state.line.cap = cap == 1 ? Cap::Round : cap == 2 ? Cap::Square : Cap::Butt;
}
void DRWSetMiterLimit(DRWPort* port, Fixed limit) {
    if (port) port->state.line.miterLimit = std::max(FixedToDouble(limit), 1.0);
}
void DRWSetStrokeAdjust(DRWPort* port, int32_t on) {
    if (port) port->state.line.adjust = on != 0;
}
void DRWSetOverPrint(DRWPort*, int32_t) {}

void DRWSetColor(DRWPort* port, const DRWColor* color) {
    if (!port) return;
    if (color->kind < kDRWGray || color->kind > kDRWLab) return port->Fail(kDRWErrorArgument);
    // Converts at once, with the calibrations and the device as they are now. Calibrations that
    // are set later apply only to colors set after them.
    port->state.color = ConvertColor(*color, port->state.calibrations, ColorsOf(port->target.device));
}

static void SetPlainColor(DRWPort* port, int32_t kind, Fixed c1, Fixed c2 = 0, Fixed c3 = 0, Fixed c4 = 0) {
    // The 0 after the kind marks the color as not calibrated, so gray and RGB are used as they
    // are, whatever calibrations are set.
    const DRWColor color = {0, kFixedOne, kind, 0, {c1, c2, c3, c4}};
    DRWSetColor(port, &color);
}

void DRWSetGray(DRWPort* port, Fixed gray) { SetPlainColor(port, kDRWGray, gray); }
void DRWSetRGBColor(DRWPort* port, Fixed red, Fixed green, Fixed blue) {
    SetPlainColor(port, kDRWRGB, red, green, blue);
}
void DRWSetCalCMYKColor(DRWPort* port, Fixed cyan, Fixed magenta, Fixed yellow, Fixed black) {
    SetPlainColor(port, kDRWCMYK, cyan, magenta, yellow, black);
}

void DRWSetGrayCalibration(DRWPort* port, const DRWGrayCalibration* calibration) {
    if (port) port->state.calibrations.gray = *calibration;
}
void DRWSetRGBCalibration(DRWPort* port, const DRWRGBCalibration* calibration) {
    if (port) port->state.calibrations.rgb = *calibration;
}
void DRWSetLabCalibration(DRWPort* port, const DRWLabCalibration* calibration) {
    if (port) port->state.calibrations.lab = *calibration;
}

// --- Paths --------------------------------------------------------------------------

static Point OnDevice(const DRWPort* port, DoublePoint point) {
    // Points are transformed as they are added, so a later change of the matrix does not move
    // them. Stroke, in contrast, passes on the matrix that is current when it is called.
    return port->state.matrix({point.h, point.v});
}

void DRWNewPath(DRWPort* port) {
    if (port) port->path.Clear();
}
void DRWMoveTo(DRWPort* port, DoublePoint point) {
    Try(port, [&] { port->path.Move(OnDevice(port, point)); });
}
void DRWLineTo(DRWPort* port, DoublePoint point) {
    Try(port, [&] { port->path.Line(OnDevice(port, point)); });
}
void DRWCurveTo(DRWPort* port, DoublePoint p1, DoublePoint p2, DoublePoint p3) {
    Try(port, [&] { port->path.Curve(OnDevice(port, p1), OnDevice(port, p2), OnDevice(port, p3)); });
}
void DRWCurveToV(DRWPort* port, DoublePoint p2, DoublePoint p3) {
    Try(port, [&] {
        // The current point is already in device coordinates and must not be transformed again.
        // Without one, `p2` also serves as the first control point.
        const Point first = port->path.HasCurrentPoint() ? port->path.CurrentPoint() : OnDevice(port, p2);
        port->path.Curve(first, OnDevice(port, p2), OnDevice(port, p3));
    });
}
void DRWClosePath(DRWPort* port) {
    Try(port, [&] { port->path.Close(); });
}

// Uses up the path whether or not anything is drawn. Fine fills on a smooth drawing keep the exact
// shape. Other fills align rectangles first, and a path that is just one rectangle skips the
// scanner.
static void Fill(DRWPort* port, FillRule rule, bool isFine) {
    Try(port, [&] {
        Path& path = port->path;
        AtEnd clear([&] { path.Clear(); });
        if (path.steps.size() < 2) return;
        Drawing drawing(*port);
        if (!isFine || !drawing.IsSmooth()) {
            Rectangle rectangle;
            if (path.IsRectangle(&rectangle)) return drawing.Fill(rectangle.Aligned());
            path.AlignRectangles(rule);
        }
        if (drawing.Reaches(path.Bounds()))
            port->scanner.Scan(drawing.Area(), rule, drawing.Sink(),
                               [&](Scanner& lines) { path.AddLines(lines); });
    });
}

void DRWFill(DRWPort* port) { Fill(port, FillRule::NonZero, false); }
void DRWEOFill(DRWPort* port) { Fill(port, FillRule::EvenOdd, false); }
void DRWFillFine(DRWPort* port) { Fill(port, FillRule::NonZero, true); }
void DRWEOFillFine(DRWPort* port) { Fill(port, FillRule::EvenOdd, true); }

static void Stroke(DRWPort* port, double thinnest) {
    Try(port, [&] {
        AtEnd clear([&] { port->path.Clear(); });
        Drawing drawing(*port);
        const State& state = port->state;
        const Outlines& outlines = port->stroker.Stroke(port->path, state.matrix, state.line,
                                                        drawing.IsSmooth() ? thinnest : 1, drawing.Clip());
        // The nonzero rule keeps places solid where parts of the outlines overlap, as they can
        // where a line crosses itself.
        if (drawing.Reaches(outlines.Bounds()))
            port->scanner.Scan(drawing.Area(), FillRule::NonZero, drawing.Sink(),
                               [&](Scanner& lines) { outlines.AddLines(lines); });
    });
}

void DRWStroke(DRWPort* port) { Stroke(port, 1); }
void DRWStrokeFine(DRWPort* port, Fixed thinnest) {
    constexpr double kFinest = 1.0 / 64; // a finer line is invisible, and its outline would be inaccurate
    Stroke(port, std::max(FixedToDouble(thinnest), kFinest));
}

static void Clip(DRWPort* port, FillRule rule) {
    Try(port, [&] {
        Path& path = port->path;
        AtEnd clear([&] { path.Clear(); });
        Rectangle rectangle;
        State& state = port->state;
        if (path.IsRectangle(&rectangle)) {
            state.clip = Intersect(state.clip, rectangle.Touched());
            return;
        }
        // The bounds are taken before the callback moves the path away. `clear` then leaves the
        // moved path empty and ready for new steps.
        ClipTo(*port, path.Bounds(), [&](SoftClip& clip) { clip.SetPath(std::move(path), rule); });
    });
}

void DRWClip(DRWPort* port) { Clip(port, FillRule::NonZero); }
void DRWEOClip(DRWPort* port) { Clip(port, FillRule::EvenOdd); }

// --- Boxes on the device --------------------------------------------------------------

void DRWCacheClip(DRWPort* port, const Rect16* clip) {
    // Applies only the first clip after each DRWGSave, because the test itself sets the flag.
    if (!port || std::exchange(port->state.hasCachedClip, true)) return;
    const Matrix& units = UnitsOf(port);
    const auto corner = [&](int32_t x, int32_t y) {
        const Point at = units({double(x), double(y)});
        // Edges are rounded alike, so boxes that share an edge share it on the device too: with a
        // scale of 1.5, 3 becomes 4.5 and then 5.
        return std::pair(ToPixel(std::floor(at.x + 0.5)), ToPixel(std::floor(at.y + 0.5)));
    };
    const Box box = ToBox(*clip);
    const auto [left, top] = corner(box.left, box.top);
    const auto [right, bottom] = corner(box.right, box.bottom);
    port->state.clip = Intersect(port->state.clip, {left, top, right, bottom});
}

int32_t DRWClipClassDev(DRWPort* port, const Rect16* box) {
    int32_t result = -1;
    Try(port, [&] {
        Drawing drawing(*port);
        const Box asked = ToBox(*box), seen = Intersect(asked, drawing.Clip());
        if (Empty(seen)) return;
        SoftClip* clip = port->state.softClip.get();
        result = clip ? clip->GetShape(port->scanner).Classify(seen) : 1;
        // The shape was asked only about the part inside the clip box. So 1 becomes 0 if some of
        // the box was cut off or the drawing is covered. If nothing was left, the result is still
        // -1.
        if (result == 1 && (seen != asked || drawing.IsCovered())) result = 0;
    });
    return result;
}

void DRWCacheFill(DRWPort* port, const DRWFillRecord* record) {
    // Records with a selector above 255 paint nothing and set no error.
    if (record->selector > 255) return;
    Try(port, [&] {
        Drawing(*port).Fill(ToBox({record->left, record->bottom, record->right, record->top}));
    });
}

// --- Images ------------------------------------------------------------------------------

void DRWImage(DRWPort* port, const DRWPixelMap* image, const FloatMatrix* matrix, uint32_t flags) {
    Try(port, [&] {
        const bool stencil = flags & kDRWImageMask;
        if (!IsImage(*image) || (stencil && image->bitsPerPixel != 1)) return port->Fail(kDRWErrorArgument);
        Drawing drawing(*port);
        const Band band = {*image, Frame(*image, Matrix::From(*matrix), port->state.matrix), stencil,
                           (flags & kDRWImageCalibrated) != 0, (flags & kDRWImageBlocks) != 0};
        std::optional<Picture>& picture = port->picture;
        // An image may come in bands, one call for each. The picture is kept between calls as long
        // as GoesOn accepts the next band. GoesOn is given only the band, so a calibration that
        // changes between bands does not by itself start a new picture.
        if (!picture || !picture->GoesOn(band)) {
            // Estimated nanoseconds for the tables that convert the colors of an image. Those of calibrated
            // gray and RGB colors contain powers, which take long to calculate.
            constexpr int64_t kTables = 2000, kTablesOfPowers = 15'000;
            const bool hasPowers = band.calibrated && (image->kind == kDRWGray || image->kind == kDRWRGB);
            // Counted before the tables are built, so that the cancel count also covers time in
            // which nothing is scanned. Stencils have no colors of their own to convert.
            if (!stencil) port->scanner.cancel.Count(hasPowers ? kTablesOfPowers : kTables);
            picture.emplace(band, port->state.calibrations, ColorsOf(port->target.device), &port->memory);
        }
        // A band that can't be seen skips only the drawing. The picture must still exist for the
        // bands that follow, and the test for the last band must still run.
        if (drawing.Reaches(band.frame.Bounds(image->top, image->bottom)))
            picture->Draw(band,
                          {drawing.Clip(), drawing.Sink(), drawing.Ink(), port->scanner, port->stencils});
        if (band.frame.complete) picture.reset();
    });
}
