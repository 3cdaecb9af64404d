// Regions: areas of any shape in a view's space, for clipping and for the parts of a view that have to be
// drawn again.
//
// The shell stores the area of a region in 16-bit coordinates, relative to the scroll position of the view.
// So each region must be adjusted after the view has scrolled. This is done when the region is next used.
#pragma once

#include "viewer/base/types.h"

#include <memory>

struct UIRegionServer {
    RTWord (*create)(UIView* view); // creates an empty area, returns the server's data for it
    void (*destroy)(UIRegion* region);
    void (*intersect)(UIRegion* a, UIRegion* b, UIRegion* result);
    void (*copy)(UIRegion* source, UIRegion* destination);
    void (*offset)(UIRegion* region, int16_t dh, int16_t dv);
    void (*unite)(UIRegion* a, UIRegion* b, UIRegion* result);
    void (*diff)(UIRegion* a, UIRegion* b, UIRegion* result);
    void (*setRect)(UIRegion* region, const UIRect* rect);
    void (*setQuad)(UIRegion* region, const Quad* quad);
    int32_t (*getMaximumRectsPerRegion)(UIRegion* region);
    void (*getBoundingRect)(UIRegion* region, UIRect* rect);
};
VELX_API void UIRegionRegisterServer(const UIRegionServer* server); // does not copy `server`

VELX_API UIRegion* UIRegionCreate(UIView* view); // creates an empty region
VELX_API UIRegion* UIRegionCreateFromServerData(UIView* view, RTWord serverData);
VELX_API void UIRegionDestroy(UIRegion* region); // null is ignored
VELX_API RTWord UIRegionGetServerData(const UIRegion* region);
VELX_API UIView* UIRegionGetUIView(const UIRegion* region);

// Adjusts the area of `region` to the view's current scroll position.
VELX_API void UIRegionSync(UIRegion* region);

// These functions combine `a` and `b`. `result` may be the same region as `a` or `b`.
VELX_API void UIRegionIntersect(UIRegion* a, UIRegion* b, UIRegion* result);
VELX_API void UIRegionUnion(UIRegion* a, UIRegion* b, UIRegion* result);
VELX_API void UIRegionDiff(UIRegion* a, UIRegion* b, UIRegion* result); // `a` without `b`
VELX_API void UIRegionCopy(UIRegion* source, UIRegion* destination);
VELX_API void UIRegionOffset(UIRegion* region, int32_t dh, int32_t dv);

// These functions use coordinates in the view's space, which stay the same when the view scrolls.
VELX_API void UIRegionSetRect(UIRegion* region, const UIRect* rect);
VELX_API void UIRegionSetRect32(UIRegion* region, const UIRect32* rect);
VELX_API void UIRegionSetQuad(UIRegion* region, const Quad* quad);
VELX_API void UIRegionSetQuad32(UIRegion* region, const Quad* quad);
VELX_API void UIRegionGetBoundingRect(UIRegion* region, UIRect32* rect);

VELX_API int32_t UIRegionGetMaximumRectsPerRegion(UIRegion* region); // 1 by default

namespace viewer {

struct DestroyRegion {
    void operator()(UIRegion* region) const { UIRegionDestroy(region); }
};
using RegionPtr = std::unique_ptr<UIRegion, DestroyRegion>;

RegionPtr RegionOfRect(UIView* view, const UIRect32& rect);

// Records that the coordinates of `region` are relative to the view's current scroll position. Call this
// whenever the area of `region` is set anew.
void NoteRegionPlaced(UIRegion* region);

} // namespace viewer
