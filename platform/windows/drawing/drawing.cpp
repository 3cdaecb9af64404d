// Drawing functions. The presentation space converts their points to device pixels.
#include "platform/windows/drawing/drawing.h"

#include "platform/windows/drawing/space.h"

#include <algorithm>

namespace platform {

// The color numbers are converted here, at the time of drawing. A color table that is set after
// GpiSetColor therefore still changes how the stored numbers look.
Ink Space::AreaInk() const {
    return {Color(areaColor),        mix == FM_NOTXORSRC, pattern == PATSYM_HALFTONE,
            backMix == BM_OVERPAINT, Color(areaBack),     patternPhase};
}

namespace {

// The largest region that a path can have.
constexpr Box kAnywhere = {-32768, -32768, 32768, 32768};

// The common frame of the functions that set attributes: `set` runs only if the handle is valid,
// and the result tells whether it was.
template <class Set> bool Change(HPS ps, Set set) {
    Drawing on(ps);
    if (on) set(*on);
    return bool(on);
}

std::vector<Point> PenPoints(const Space& space, int count, const POINTL* points) {
    std::vector<Point> result;
    for (int i = 0; i < count; i++) result.push_back(space.PenPoint(points[i]));
    return result;
}

// Draws lines from each point to the next. All pixels are collected first, so that none is inverted twice
// where two lines meet.
void DrawLines(Drawing& on, const std::vector<Point>& points) {
    // With fewer than two points, the loop adds nothing and no pixel changes. AddLine also gets
    // the bounds of the clip region, because pixels outside them cannot be seen.
    std::vector<Box> pixels;
    for (size_t i = 1; i < points.size(); i++)
        AddLine(points[i - 1], points[i], on->PenWidth(), on->clip.Bounds(), pixels);
    on.canvas.Fill(Area(std::span<const Box>(pixels)), on->LineInk());
}

// Fills a box with round corners. All values are in device pixels.
void FillRoundBox(Canvas& canvas, const Box& box, int32_t radius, const Ink& ink) {
    // The radius is at most half of the shorter side, so that the corners cannot overlap. A box of
    // 10 x 6 pixels with radius 8 gets 3.
    const int32_t round = std::clamp(radius, 0, std::min(box.right - box.left, box.bottom - box.top) / 2);
    if (round == 0) return canvas.Fill(box, ink);
    // The box is split into a middle part of full height, two side strips and four corner squares.
    // They do not overlap, so no pixel is drawn twice.
    canvas.Fill(Box{box.left + round, box.top, box.right - round, box.bottom}, ink);
    canvas.Fill(Box{box.left, box.top + round, box.left + round, box.bottom - round}, ink);
    canvas.Fill(Box{box.right - round, box.top + round, box.right, box.bottom - round}, ink);
    std::vector<uint8_t> coverage(size_t(round) * size_t(round));
    for (const bool atRight : {false, true})
        for (const bool atBottom : {false, true}) {
            // The center of the circle, relative to the corner square: its inner corner. For the
            // upper left square, this is (round, round); for the lower right one, it is (0, 0).
            const int32_t middleX = atRight ? 0 : round, middleY = atBottom ? 0 : round;
            // Measures from the center of each pixel to the circle; negative values are inside.
            // With round = 2 in the upper left square, pixel (0, 0) gets 2.12 - 2 = 0.12, and
            // pixel (1, 1) gets 0.71 - 2 = -1.29.
            for (int32_t y = 0; y < round; y++)
                for (int32_t x = 0; x < round; x++)
                    coverage[size_t(y * round + x)] =
                        Coverage(std::hypot(x + 0.5 - middleX, y + 0.5 - middleY) - round);
            canvas.Mask(atRight ? box.right - round : box.left, atBottom ? box.bottom - round : box.top,
                        round, round, coverage.data(), round, ink);
        }
}

} // namespace
} // namespace platform

using namespace platform;

bool GpiCreateLogColorTable(HPS ps, int options, ColorFormat format) {
    return Change(ps, [&](Space& space) {
        // Without LCOL_RESET, the table stays as it is, but the call still succeeds.
        if (options & LCOL_RESET) space.rgb = format == LCOLF_RGB;
    });
}

int32_t GpiQueryRGBColor(HPS ps, int32_t color) {
    Drawing on(ps);
    // The value -1 cannot be confused with a color, because colors use only the lower 24 bits.
    return on ? int32_t(on->Color(color)) : -1;
}

int32_t GpiQueryNearestColor(HPS ps, int32_t color) {
    return GpiQueryRGBColor(ps, color); // the device shows all colors
}

int32_t WinRealizePalette(HWND window, HPS ps) {
    Drawing on(ps);
    return on && FindOrFail(window) ? 0 : -1;
}

bool GpiSetColor(HPS ps, int32_t color) {
    // The background colors and the mix stay as they are.
    return Change(ps, [&](Space& space) { space.color = space.areaColor = space.imageColor = color; });
}

int32_t GpiQueryColor(HPS ps) {
    Drawing on(ps);
    return on ? on->color : 0;
}

bool GpiSetAttrs(HPS ps, Primitive primitive, int32_t color, int32_t backColor) {
    // PRIM_ALL passes all three tests. PRIM_AREA and PRIM_IMAGE each pass one and leave the color
    // of lines alone.
    return Change(ps, [&](Space& space) {
        if (primitive != PRIM_IMAGE) space.areaColor = color, space.areaBack = backColor;
        if (primitive != PRIM_AREA) space.imageColor = color, space.imageBack = backColor;
        if (primitive == PRIM_ALL) space.color = color, space.backColor = backColor;
    });
}

bool GpiSetMix(HPS ps, Mix mix) {
    return Change(ps, [&](Space& space) { space.mix = mix; });
}

bool GpiSetBackMix(HPS ps, BackMix mix) {
    return Change(ps, [&](Space& space) { space.backMix = mix; });
}

bool GpiSetPatternRefPoint(HPS ps, const POINTL* point) {
    return Change(ps, [&](Space& space) {
        const Point at = space.DevicePoint(*point);
        // Only the parity of x + y matters for a pattern of every other pixel. The device points
        // (5, 2) and (6, 3) both give 1, and (4, 2) gives 0.
        space.patternPhase = (at.x ^ at.y) & 1;
    });
}

bool GpiSetPattern(HPS ps, Pattern pattern) {
    return Change(ps, [&](Space& space) { space.pattern = pattern; });
}

bool GpiMove(HPS ps, const POINTL* to) {
    return Change(ps, [&](Space& space) {
        space.position = *to;
        // Within a path, each move starts a new part of the outline. The point is stored in the
        // program's coordinates.
        if (space.inPath) space.path.push_back({*to});
    });
}

bool GpiQueryCurrentPosition(HPS ps, POINTL* at) {
    // If the handle is invalid, `at` is not changed.
    return Change(ps, [&](Space& space) { *at = space.position; });
}

bool GpiLine(HPS ps, const POINTL* to) {
    Drawing on(ps);
    if (!on) return false;
    if (on->inPath) {
        // A path that begins without GpiMove starts at the current position. This also ensures
        // that back() has an element.
        if (on->path.empty()) on->path.push_back({on->position});
        on->path.back().push_back(*to);
    } else
        DrawLines(on, {on->PenPoint(on->position), on->PenPoint(*to)});
    on->position = *to;
    return true;
}

bool GpiPolyLine(HPS ps, int count, const POINTL* points) {
    Drawing on(ps);
    // At least one point is needed, because the last one becomes the current position.
    if (!on || count < 1) return false;
    if (on->inPath) {
        if (on->path.empty()) on->path.push_back({on->position});
        on->path.back().insert(on->path.back().end(), points, points + count);
    } else {
        std::vector<Point> line = PenPoints(*on, count, points);
        // The current position is the first corner, so `count` points give `count` lines. They are
        // drawn in one call, so that shared corners are inverted once.
        line.insert(line.begin(), on->PenPoint(on->position));
        DrawLines(on, line);
    }
    on->position = points[count - 1];
    return true;
}

bool GpiBox(HPS ps, BoxParts parts, const POINTL* corner) {
    Drawing on(ps);
    if (!on) return false;
    const POINTL a = on->position, b = *corner;
    // Both corners belong to the box, but the right and top edges of a rectangle do not, hence the
    // + 1. The corners (1, 1) and (5, 4) give a box of 5 x 4 units. The current position does not
    // move.
    const Box box = on->DeviceBox(
        {std::min(a.x, b.x), std::min(a.y, b.y), std::max(a.x, b.x) + 1, std::max(a.y, b.y) + 1});
    if (parts & DRO_FILL) {
        on.canvas.Fill(box, on->AreaInk());
        if (on->pattern == PATSYM_SOLID && on->areaColor == on->color) return true; // no separate outline
    }
    if (parts & DRO_OUTLINE) {
        const int32_t pen = on->PenWidth();
        const Box inner = {box.left + pen, box.top + pen, box.right - pen, box.bottom - pen};
        // The filling has already inverted the pixels under the outline. Inverting them again
        // would bring back the old pixels there.
        bool inverted = parts & DRO_FILL && on->mix == FM_NOTXORSRC; // no pixel is inverted twice
        if (!inverted) on.canvas.Fill(Area(box) - Area(inner), on->LineInk());
    }
    return true;
}

bool GpiPolygons(HPS ps, int count, const POLYGON* polygons, uint32_t options) {
    Drawing on(ps);
    if (!on) return false;
    std::vector<Outline> outlines;
    std::vector<Box> border;
    Box bounds = on->clip.Bounds();
    for (int i = 0; i < count; i++) {
        Outline outline = PenPoints(*on, polygons[i].ulPoints, polygons[i].aPointl);
        // The modulo closes the outline: with three corners, the lines are 0-1, 1-2 and 2-0.
        for (size_t k = 0; options & POLYGON_BOUNDARY && k < outline.size(); k++)
            AddLine(outline[k], outline[(k + 1) % outline.size()], on->PenWidth(), bounds, border);
        // Moves the corners to the middle of the pen, by 1 pixel for a pen of 3. This comes after
        // AddLine, which takes the points before this shift.
        for (Point& at : outline) at.x += on->PenWidth() / 2, at.y += on->PenWidth() / 2;
        outlines.push_back(std::move(outline));
    }
    // All outlines are evaluated together. With POLYGON_ALTERNATE, a polygon inside another one
    // therefore becomes a hole.
    Area area = Inside(outlines, options & POLYGON_WINDING, true, bounds);
    // The outline is joined to the inside before drawing, so that pixels in both are inverted
    // once.
    area |= Area(std::span<const Box>(border));
    on.canvas.Fill(area, on->AreaInk());
    return true;
}

bool GpiBeginPath(HPS ps) {
    return Change(ps, [](Space& space) {
        space.inPath = true;
        space.path.clear();
    });
}

bool GpiEndPath(HPS ps) {
    // The collected points are kept for GpiPathToRegion.
    return Change(ps, [](Space& space) { space.inPath = false; });
}

HRGN GpiPathToRegion(HPS ps, uint32_t options) {
    std::vector<Outline> outlines;
    Drawing on(ps);
    if (!on) return 0;
    // The coordinates of the path are not converted, because regions use the program's coordinates, too.
    for (const auto& part : std::exchange(on->path, {})) {
        Outline outline;
        for (POINTL at : part) outline.push_back({at.x, at.y});
        outlines.push_back(std::move(outline));
    }
    // The path was moved out above, so a second call gives an empty region. The caller must
    // destroy the new region.
    HRGN region = NewHandle();
    // The argument `centers` is false, because the points of a path are the corners of pixels.
    Objects().regions[region].area = Inside(outlines, options & POLYGON_WINDING, false, kAnywhere);
    return region;
}

bool GpiPaintRegion(HPS ps, HRGN handle) {
    Drawing on(ps);
    Region* region = on ? FindObject(Objects().regions, handle) : nullptr;
    if (!region) return false;
    Area area = Flipped(region->area, on->height);
    // The area was flipped and y now grows downward, so moving up by yBottom is a negative step. A
    // viewport at (4, 2) moves it by (4, -2). The conversion to device pixels comes last.
    on.canvas.Fill(on->grid.Pixels(area.Move(on->viewport.xLeft, -on->viewport.yBottom)), on->AreaInk());
    return true;
}

RegionKind GpiQueryClipBox(HPS ps, RECTL* box) {
    Drawing on(ps);
    if (!on) return RGN_ERROR;
    *box = on->shown.Empty() ? RECTL{} : ToRect(on->shown.Bounds(), on->height);
    // An empty area gives a rectangle of zeros, and this result tells it apart from a real one.
    return KindOf(on->shown);
}

bool GpiRectVisible(HPS ps, const RECTL* rect) {
    Drawing on(ps);
    return on && !(on->shown & Area(on->UnitBox(*rect))).Empty();
}

bool WinFillRect(HPS ps, const RECTL* rect, int32_t color) {
    Drawing on(ps);
    // The ink has just a color, so the mix and pattern of the space have no effect.
    if (on) on.canvas.Fill(on->DeviceBox(*rect), {on->Color(color)});
    return bool(on);
}

bool WinDrawRoundBox(HPS ps, const RECTL* rect, int32_t radius, int32_t fill, int32_t border, int32_t thick) {
    Drawing on(ps);
    if (!on) return false;
    const Scale scale = on->grid.scale();
    Box box = on->DeviceBox(*rect);
    int32_t round = scale.Pixel(radius);
    // The border is drawn as a full shape, and the smaller filling covers its middle. If both
    // colors are equal, one shape is enough.
    if (border != fill) {
        FillRoundBox(on.canvas, box, round, {on->Color(border)});
        const int32_t line = scale.Thickness(thick);
        box = {box.left + line, box.top + line, box.right - line, box.bottom - line};
        // Both arcs keep the same center: radius 6 with a line of 1 leaves 5. If the result is
        // negative, FillRoundBox uses square corners.
        round -= line;
    }
    // A thick border can leave no room for the filling.
    if (!Empty(box)) FillRoundBox(on.canvas, box, round, {on->Color(fill)});
    return true;
}

bool WinFillTriangle(HPS ps, const POINTL corners[3], int32_t color) {
    Drawing on(ps);
    if (!on) return false;
    Point at[3];
    for (int i = 0; i < 3; i++) {
        // A rectangle without size converts a point between pixels, with y then counted from the
        // top.
        const Box corner = on->UnitBox({corners[i].x, corners[i].y, corners[i].x, corners[i].y});
        at[i] = {corner.left, corner.top};
    }
    const auto [left, right] = std::minmax({at[0].x, at[1].x, at[2].x});
    const auto [top, bottom] = std::minmax({at[0].y, at[1].y, at[2].y});
    // Returns how far the point (`x`, `y`) is to the right of the line from the corner `from` to the next
    // corner.
    const auto beside = [&](int from, double x, double y) {
        const Point a = at[from], b = at[(from + 1) % 3];
        return ((b.x - a.x) * (y - a.y) - (b.y - a.y) * (x - a.x)) / std::hypot(b.x - a.x, b.y - a.y);
    };
    // Makes the inside negative for both directions of the corners. If the third corner is 4 to
    // the right of the first line, `way` is -1 and the distance becomes -4.
    const double way = beside(0, at[2].x, at[2].y) > 0 ? -1 : 1;
    on.Cover({left, top, right, bottom}, {on->Color(color)}, [&](double x, double y) {
        // The largest distance decides: it is negative only where the point is inside all three
        // lines.
        return std::max({way * beside(0, x, y), way * beside(1, x, y), way * beside(2, x, y)});
    });
    return true;
}

bool WinDrawBorder(HPS ps, const RECTL* rect, int32_t cx, int32_t cy, int32_t color, uint32_t flags) {
    Drawing on(ps);
    if (!on) return false;
    Box outer = on->DeviceBox(*rect);
    // The thickness is rounded once per direction, so opposite sides are equal.
    const int32_t width = on->grid.scale().Thickness(cx), height = on->grid.scale().Thickness(cy);
    Box inner = {outer.left + width, outer.top + height, outer.right - width, outer.bottom - height};
    // Here each inner edge is converted from units by itself, so it lies exactly where a
    // neighboring shape at that coordinate begins.
    if (flags & DB_WHOLEUNITS)
        inner = on->DeviceBox({rect->xLeft + cx, rect->yBottom + cy, rect->xRight - cx, rect->yTop - cy});
    Ink ink = {on->Color(color)};
    if (flags & DB_AREAATTRS) ink = on->AreaInk();
    // Replaces the value from AreaInk. Without DB_AREAMIXMODE, the border is therefore not
    // inverted, even if the space has the mix FM_NOTXORSRC.
    ink.invert = flags & DB_AREAMIXMODE && on->mix == FM_NOTXORSRC;
    on.canvas.Fill(Area(outer) - Area(inner), ink);
    return true;
}
