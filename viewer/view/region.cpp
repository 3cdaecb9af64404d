/*
 * Lets callers use coordinates of the view while the areas are held by a registered server in
 * 16-bit coordinates relative to a scroll position. Each region records that position: setting an
 * area subtracts it, and reading the bounds adds it back. Before two regions are combined, both
 * are shifted to the current position.
 */
#include "viewer/view/region.h"

#include "viewer/base/calls.h"
#include "viewer/base/geometry.h"
#include "viewer/view/view.h"

using namespace viewer;

struct UIRegion {
    RTWord serverData;
    UIView* view;
    int32_t originH = 0, originV = 0; // the scroll position to which the shell's coordinates are relative
};

namespace {

using Server = UIRegionServer;
// Borrowed, and used by each operation including destruction, so the table must outlive the
// regions.
const Server* server;

void CopyOrigin(const UIRegion* from, UIRegion* to) {
    to->originH = from->originH;
    to->originV = from->originV;
}

// The server compares bare coordinates, so `a` and `b` must first be relative to the current
// scroll position. `result` needs no sync, because its old area is replaced.
void Combine(decltype(&Server::unite) slot, UIRegion* a, UIRegion* b, UIRegion* result) {
    UIRegionSync(a);
    UIRegionSync(b);
    CallSlot(server, slot, a, b, result);
    CopyOrigin(a, result);
}

} // namespace

void UIRegionRegisterServer(const UIRegionServer* table) { server = table; }

UIRegion* UIRegionCreate(UIView* view) {
    return UIRegionCreateFromServerData(view, CallSlot(server, &Server::create, view));
}

UIRegion* UIRegionCreateFromServerData(UIView* view, RTWord serverData) {
    UIRegion* region = new UIRegion{serverData, view};
    NoteRegionPlaced(region);
    return region;
}

RegionPtr viewer::RegionOfRect(UIView* view, const UIRect32& rect) {
    RegionPtr region(UIRegionCreate(view));
    UIRegionSetRect32(region.get(), &rect);
    return region;
}

void UIRegionDestroy(UIRegion* region) {
    if (!region) return;
    // Comes before the delete, because the server may still read its data from the region.
    CallSlot(server, &Server::destroy, region);
    delete region;
}

RTWord UIRegionGetServerData(const UIRegion* region) { return region->serverData; }
UIView* UIRegionGetUIView(const UIRegion* region) { return region->view; }

void viewer::NoteRegionPlaced(UIRegion* region) {
    UIViewGetOrigin(region->view, &region->originH, &region->originV);
}

// If the view scrolls from 100 to 130, the area is offset by -30: a relative 50 becomes 20, and
// both mean 150 in the view.
void UIRegionSync(UIRegion* region) {
    const int32_t oldH = region->originH, oldV = region->originV;
    NoteRegionPlaced(region);
    if (oldH != region->originH || oldV != region->originV)
        UIRegionOffset(region, oldH - region->originH, oldV - region->originV);
}

void UIRegionIntersect(UIRegion* a, UIRegion* b, UIRegion* result) {
    Combine(&Server::intersect, a, b, result);
}
void UIRegionUnion(UIRegion* a, UIRegion* b, UIRegion* result) { Combine(&Server::unite, a, b, result); }
void UIRegionDiff(UIRegion* a, UIRegion* b, UIRegion* result) { Combine(&Server::diff, a, b, result); }

void UIRegionCopy(UIRegion* source, UIRegion* destination) {
    CallSlot(server, &Server::copy, source, destination);
    // The source is not synced here. The copy inherits its origin, so a later sync shifts it
    // correctly.
    CopyOrigin(source, destination);
}

void UIRegionOffset(UIRegion* region, int32_t dh, int32_t dv) {
    CallSlot(server, &Server::offset, region, Narrow(dh), Narrow(dv));
}

void UIRegionSetRect(UIRegion* region, const UIRect* rect) {
    const UIRect32 wide = Widen(*rect);
    UIRegionSetRect32(region, &wide);
}

void UIRegionSetRect32(UIRegion* region, const UIRect32* rect) {
    NoteRegionPlaced(region);
    // At scroll position 40000, a top of 40100 becomes 100, which fits in 16 bits.
    const UIRect relative = Narrow(Moved(*rect, -region->originH, -region->originV));
    CallSlot(server, &Server::setRect, region, &relative);
}

void UIRegionSetQuad(UIRegion* region, const Quad* quad) {
    NoteRegionPlaced(region);
    // Far down in a long document, a Quad has only the lower 16 bits of the actual coordinates. Subtracting
    // the scroll position in 16 bits cancels the overflow out.
    auto relative = [&](Point16 corner) {
        // An actual 70000 arrives as 4464. With the origin at 69900 the difference is -65436,
        // which becomes 100 in 16 bits, the same as 70000 - 69900.
        return Point16{int16_t(corner.h - region->originH), int16_t(corner.v - region->originV)};
    };
    const auto& [a, b, c, d] = *quad;
    const Quad moved = {relative(a), relative(b), relative(c), relative(d)};
    CallSlot(server, &Server::setQuad, region, &moved);
}

void UIRegionSetQuad32(UIRegion* region, const Quad* quad) { UIRegionSetQuad(region, quad); }

// Adds the recorded origin, not the current one, so the result is right even if the view has
// scrolled since.
void UIRegionGetBoundingRect(UIRegion* region, UIRect32* rect) {
    UIRect relative{};
    CallSlot(server, &Server::getBoundingRect, region, &relative);
    *rect = Moved(Widen(relative), region->originH, region->originV);
}

int32_t UIRegionGetMaximumRectsPerRegion(UIRegion* region) {
    return CallSlotOr(1, server, &Server::getMaximumRectsPerRegion, region);
}
