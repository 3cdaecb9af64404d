/*
 * Points are shifted and turned while they are recorded, so Replay only passes the stored elements
 * on and measures them.
 */
#include "fontengine/type1/outline.h"

#include "fontengine/error.h"

#include <algorithm>

namespace {
constexpr size_t kMostElements = 1 << 20;
// Indexed by Element::kind, so the order must match that of FEOutline::Kind. A curve also stores
// its starting point.
constexpr int kPoints[] = {1, 1, 4, 0}; // number of points of each kind of element
} // namespace

void FEOutline::Add(Element element) {
    if (elements_.size() == kMostElements) FERaise(kFEErrorNoRoom, "outline too long");
    for (int i = 0; i < kPoints[element.kind]; i++) {
        FixedPoint moved;
        // The offset comes before mirroring and turning, so callers give it in the upright space.
        FixedPointAdd(&moved, &element.points[i], &offset_);
        element.points[i] = orient_(moved);
    }
    elements_.push_back(element);
}

FixedRect FEOutline::Replay(FEPathProcs& path) const {
    // Inside out, so that the first point replaces all four sides.
    FixedRect box = {kFixedMax, kFixedMax, kFixedMin, kFixedMin};
    path.Begin();
    for (const Element& element : elements_) {
        const FixedPoint* p = element.points;
        switch (element.kind) {
        case kMove: path.MoveTo(p[0]); break;
        case kLine: path.LineTo(p[0]); break;
        case kCurve: path.CurveTo(p[0], p[1], p[2], p[3]); break;
        case kClose: path.Close(); break;
        }
        for (int i = 0; i < kPoints[element.kind]; i++) {
            // Control points count too, so the box can be larger than the curve.
            box = {std::min(box.left, p[i].h), std::min(box.top, p[i].v), std::max(box.right, p[i].h),
                   std::max(box.bottom, p[i].v)};
        }
    }
    path.End();
    return elements_.empty() ? FixedRect{} : box;
}
