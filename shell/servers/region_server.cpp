// Implements the viewer's regions with regions of the platform, whose y axis points upwards.
//
// A region is stored for a window of height 0, and moved up when it is used. So it keeps its distance from
// the top when a view's height changes.
#include "platform/windows/drawing/drawing.h"
#include "shell/servers/canvas_server.h"
#include "shell/servers/events.h"
#include "shell/servers/servers.h"
#include "viewer/view/region.h"

namespace shell {

namespace {

constexpr int32_t kMostRectangles = 25; // the viewer should not put more into one region

HRGN HandleOf(const UIRegion* region) { return region ? HRGN(UIRegionGetServerData(region)) : 0; }

void CopyMoved(HRGN from, HRGN to, int32_t up) {
    const POINTL by = {0, up};
    GpiCombineRegion(to, from, 0, CRGN_COPY);
    GpiOffsetRegion(to, &by);
}

template <RegionMode mode> void Combine(UIRegion* a, UIRegion* b, UIRegion* result) {
    GpiCombineRegion(HandleOf(result), HandleOf(a), HandleOf(b), mode);
}

void Offset(UIRegion* region, int16_t dh, int16_t dv) {
    const POINTL by = {dh, -dv};
    GpiOffsetRegion(HandleOf(region), &by);
}

void SetRect(UIRegion* region, const UIRect* rect) {
    UIRect straight = *rect;
    UIRectStraighten(&straight);
    const RECTL area = Upwards(straight, 0);
    GpiSetRegion(HandleOf(region), 1, &area);
}

void SetQuad(UIRegion* region, const Quad* quad) {
    const Point16 corners[] = {quad->topLeft, quad->topRight, quad->bottomRight, quad->bottomLeft};
    POINTL path[4];
    for (size_t i = 0; i < 4; i++) path[i] = {corners[i].h, -corners[i].v};
    const HPS space = GpiCreatePS(0);
    GpiBeginPath(space);
    GpiMove(space, &path[3]);
    GpiPolyLine(space, 4, path);
    GpiEndPath(space);
    const HRGN inside = GpiPathToRegion(space, POLYGON_WINDING);
    CopyMoved(inside, HandleOf(region), 0);
    GpiDestroyRegion(inside);
    GpiDestroyPS(space);
}

void GetBoundingRect(UIRegion* region, UIRect* rect) {
    RECTL box;
    *rect = GpiQueryRegionBox(HandleOf(region), &box) > RGN_NULL ? Downwards(box, 0) : UIRect{};
}

constexpr UIRegionServer kServer = {
    .create = [](UIView*) -> RTWord { return GpiCreateRegion(0, nullptr); },
    .destroy = [](UIRegion* region) { GpiDestroyRegion(HandleOf(region)); },
    .intersect = Combine<CRGN_AND>,
    .copy = [](UIRegion* source, UIRegion* result) { CopyMoved(HandleOf(source), HandleOf(result), 0); },
    .offset = Offset,
    .unite = Combine<CRGN_OR>,
    .diff = Combine<CRGN_DIFF>,
    .setRect = SetRect,
    .setQuad = SetQuad,
    .getMaximumRectsPerRegion = [](UIRegion*) { return kMostRectangles; },
    .getBoundingRect = GetBoundingRect,
};

} // namespace

HRGN PlacedRegion(UIRegion* region, int32_t height) {
    const HRGN placed = GpiCreateRegion(0, nullptr);
    CopyMoved(HandleOf(region), placed, height);
    return placed;
}

void SetRegion(UIRegion* region, HRGN placed, int32_t height) {
    CopyMoved(placed, HandleOf(region), -height);
}

void RegisterRegionServer() { UIRegionRegisterServer(&kServer); }

} // namespace shell
