/*
 * Settles the layout of units and the color transform for an image, and rejects unusable values
 * through DCTFailure, whose text can be read from the stream afterwards.
 */
#include "filters/dct.h"

#include <algorithm>

namespace filters {

const char* DCTFailureText(const RTStm* stm) {
    // The cast gives null for a stream whose state is not derived from DCTFailure.
    auto* failure = dynamic_cast<const DCTFailure*>(stm->state);
    return failure ? failure->text : "";
}

void DCTFrame::SetUpSampling(DCTFailure& failure, bool extended) {
    int blocks = 0;
    hMax = vMax = 1;
    for (int i = 0; i < count; i++) {
        auto& component = components[size_t(i)];
        if (component.h < 1 || component.h > 4 || component.v < 1 || component.v > 4)
            failure.Fail("Sampling not [1..4]");
        if (count == 1) component.h = component.v = 1; // a single component is coded block by block
        hMax = std::max(hMax, component.h);
        vMax = std::max(vMax, component.v);
        blocks += component.h * component.v;
    }
    if (blocks > 10 && !extended) failure.Fail("Sum(HSamples * VSamples) > 10 limit");
    // Rounds up, so that a partly covered unit counts: a width of 100 with `hMax` 2 gives (100 +
    // 15) / 16 = 7.
    unitsWide = (width + 8 * hMax - 1) / (8 * hMax);
    unitsHigh = (height + 8 * vMax - 1) / (8 * vMax);
}

int ResolveTransform(DCTFailure& failure, int transform, int components) {
    if (transform == kUndecided) return components == 3 ? kYCbCr : kNoTransform;
    if (transform == kYCbCr) return components == 4 ? kYCCK : components == 3 ? kYCbCr : kNoTransform;
    if (transform == kNoTransform || (transform == kYCCK && components == 4)) return transform;
    failure.Fail("Unusable ColorTransform=%ld", long(transform));
}

} // namespace filters
