// The regions of programs, which use them by handle.
#include "platform/windows/drawing/region.h"

#include "platform/windows/drawing/space.h"

#include <algorithm>

using namespace platform;

namespace {

Area AreaOf(int count, const RECTL* rects) {
    std::vector<Box> boxes;
    for (int i = 0; i < count; i++)
        boxes.push_back({rects[i].xLeft, rects[i].yBottom, rects[i].xRight, rects[i].yTop});
    std::erase_if(boxes, [](const Box& box) { return Empty(box); });
    return Area(std::span<const Box>(boxes));
}

// Returns the region with this handle. Returns null if it is a clip region or the handle is invalid.
Region* FindUnlessClip(HRGN handle) {
    Region* region = FindObject(Objects().regions, handle);
    if (region && region->clipOf) {
        Fail(PMERR_REGION_IS_CLIP_REGION);
        return nullptr;
    }
    return region;
}

} // namespace

HRGN GpiCreateRegion(int count, const RECTL* rects) {
    Lock lock(TheDesk().mutex);
    HRGN handle = NewHandle();
    Objects().regions[handle].area = AreaOf(count, rects);
    return handle;
}

bool GpiDestroyRegion(HRGN handle) {
    Lock lock(TheDesk().mutex);
    return FindUnlessClip(handle) && Objects().regions.erase(handle);
}

bool GpiSetRegion(HRGN handle, int count, const RECTL* rects) {
    Lock lock(TheDesk().mutex);
    Region* region = FindUnlessClip(handle);
    if (region) region->area = AreaOf(count, rects);
    return region;
}

RegionKind GpiCombineRegion(HRGN result, HRGN a, HRGN b, RegionMode mode) {
    Lock lock(TheDesk().mutex);
    Region* target = FindUnlessClip(result);
    Region* first = target ? FindObject(Objects().regions, a) : nullptr;
    Region* second = first ? (mode == CRGN_COPY ? first : FindObject(Objects().regions, b)) : nullptr;
    if (!second) return RGN_ERROR;
    switch (mode) {
    case CRGN_OR: target->area = first->area | second->area; break;
    case CRGN_AND: target->area = first->area & second->area; break;
    case CRGN_DIFF: target->area = first->area - second->area; break;
    case CRGN_COPY: target->area = Area(first->area); break;
    }
    return KindOf(target->area);
}

bool GpiOffsetRegion(HRGN handle, const POINTL* by) {
    Lock lock(TheDesk().mutex);
    Region* region = FindUnlessClip(handle);
    if (region) region->area.Move(by->x, by->y);
    return region;
}

RegionKind GpiQueryRegionBox(HRGN handle, RECTL* box) {
    Lock lock(TheDesk().mutex);
    Region* region = FindObject(Objects().regions, handle);
    if (!region) return RGN_ERROR;
    Box bounds = region->area.Empty() ? Box{} : region->area.Bounds();
    *box = {bounds.left, bounds.top, bounds.right, bounds.bottom};
    return KindOf(region->area);
}

int GpiQueryRegionRects(HRGN handle, RECTL* rects, int size) {
    Lock lock(TheDesk().mutex);
    Region* region = FindObject(Objects().regions, handle);
    if (!region) return 0;
    // In a region, y grows upwards, and the boxes with the smallest y come first. But the caller gets the
    // uppermost row first. The sort is stable, so the boxes in a row stay in order from left to right.
    std::vector<Box> boxes(region->area.Boxes().begin(), region->area.Boxes().end());
    std::stable_sort(boxes.begin(), boxes.end(), [](const Box& a, const Box& b) { return a.top > b.top; });
    for (int i = 0; i < std::min(size, int(boxes.size())); i++)
        rects[i] = {boxes[size_t(i)].left, boxes[size_t(i)].top, boxes[size_t(i)].right,
                    boxes[size_t(i)].bottom};
    return int(boxes.size());
}
