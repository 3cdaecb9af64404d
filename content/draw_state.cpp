/*
 * Stores the graphics states in blocks that are kept for reuse when the stack shrinks, and
 * compares colors by how they look on paper. Push and Reset both go through CutTo, which alone
 * moves the top. PDStrokesLikeFill first mixes both colors with white according to their opacity
 * and then compares the results.
 */
#include "content/draw_state.h"

#include "support/error.h"

#include <algorithm>

PDDrawStateStack::PDDrawStateStack() {
    blocks_.push_back(std::make_unique<Block>());
    Reset();
}

void PDDrawStateStack::Push() {
    if (depth_ == kMax) Raise(kErrorListFull);
    if (size_t(depth_ / kBlock) == blocks_.size()) blocks_.push_back(std::make_unique<Block>());
    // CutTo changes `top_`, so the old top has to be remembered first. It stays valid even if a
    // block was just added.
    const PDDrawState* source = top_;
    CutTo(depth_ + 1);
    *top_ = *source;
}

// `depth` must be at least 1, and its block must exist. For depth 9, this is slot 0 of the second
// block.
void PDDrawStateStack::CutTo(int depth) {
    depth_ = depth;
    top_ = &(*blocks_[size_t((depth - 1) / kBlock)])[size_t((depth - 1) % kBlock)];
}

bool PDColorIsBlack(const DRWColor& color) {
    const Fixed* c = color.components;
    if (color.calibrated) return false;
    switch (color.kind) {
    case kDRWGray: return c[0] == 0;
    case kDRWRGB: return c[0] == 0 && c[1] == 0 && c[2] == 0;
    case kDRWCMYK: return c[3] >= 0xFFFF || std::min({c[0], c[1], c[2]}) >= 0xFFFF;
    default: return false;
    }
}

bool PDColorIsWhite(const DRWColor& color) {
    const Fixed* c = color.components;
    if (color.calibrated) return false;
    switch (color.kind) {
    // 0xFFFF is one less than kFixedOne. Both count as full, because PDColorOnWhite uses 0xFFFF
    // for white.
    case kDRWGray: return c[0] >= 0xFFFF;
    case kDRWRGB: return std::min({c[0], c[1], c[2]}) >= 0xFFFF;
    case kDRWCMYK: return c[0] == 0 && c[1] == 0 && c[2] == 0 && c[3] == 0;
    default: return false;
    }
}

DRWColor PDColorOnWhite(const DRWColor& color, Fixed opacity) {
    // In gray and RGB, the components of white have the largest value. In CMYK and Lab, they are 0, except
    // for the lightness in Lab, which is 100.
    const bool isLight = color.kind == kDRWGray || color.kind == kDRWRGB;
    const Fixed white = isLight ? kFixedOne - 1 : 0;
    DRWColor mixed = color;
    for (Fixed& component : mixed.components) component = white + FixedMul(component - white, opacity);
    // The loop mixed the lightness with 0 instead of 100. With opacity 0.25, a lightness of 40
    // becomes 10 there, and the missing 75 is added here.
    if (color.kind == kDRWLab) mixed.components[0] += 100 * (kFixedOne - opacity);
    return mixed;
}

bool PDStrokesLikeFill(const PDDrawState& state) {
    const DRWColor fill = PDColorOnWhite(state.fillColor, state.seeThrough.OfFill());
    const DRWColor stroke = PDColorOnWhite(state.strokeColor, state.seeThrough.OfStroke());
    return (fill.kind == stroke.kind && std::ranges::equal(fill.components, stroke.components)) ||
           (PDColorIsBlack(fill) && PDColorIsBlack(stroke));
}
