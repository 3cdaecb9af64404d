// Regions: areas of any shape in a view's space, for clipping and for what has to be drawn again.
//
// The shell keeps the area, in 16-bit coordinates that are relative to the origin which the view had when
// the area was last placed. Scrolling therefore does not change any region: each is adjusted when it is
// next used.
#pragma once

#include "viewer/base/types.h"

#include <memory>

struct UIRegionServer {
    RTWord (*create)(UIView* view); // an empty area; returns the server data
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
VELX_API void UIRegionRegisterServer(const UIRegionServer* server); // kept by pointer

VELX_API UIRegion* UIRegionCreate(UIView* view); // empty
VELX_API UIRegion* UIRegionCreateFromServerData(UIView* view, RTWord serverData);
VELX_API void UIRegionDestroy(UIRegion* region); // null is ignored
VELX_API RTWord UIRegionGetServerData(const UIRegion* region);
VELX_API UIView* UIRegionGetUIView(const UIRegion* region);

// Moves the shell's area by as much as the view has scrolled since.
VELX_API void UIRegionSync(UIRegion* region);

// The result may be one of the operands.
VELX_API void UIRegionIntersect(UIRegion* a, UIRegion* b, UIRegion* result);
VELX_API void UIRegionUnion(UIRegion* a, UIRegion* b, UIRegion* result);
VELX_API void UIRegionDiff(UIRegion* a, UIRegion* b, UIRegion* result); // a without b
VELX_API void UIRegionCopy(UIRegion* source, UIRegion* destination);
VELX_API void UIRegionOffset(UIRegion* region, int32_t dh, int32_t dv);

// All in the view's space.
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

// The shell has just put an area into the region that is relative to the view's present origin.
void NoteRegionPlaced(UIRegion* region);

} // namespace viewer
