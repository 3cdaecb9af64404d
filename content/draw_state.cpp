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
    const PDDrawState* source = top_;
    CutTo(depth_ + 1);
    *top_ = *source;
}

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
    case kDRWGray: return c[0] >= 0xFFFF;
    case kDRWRGB: return std::min({c[0], c[1], c[2]}) >= 0xFFFF;
    case kDRWCMYK: return c[0] == 0 && c[1] == 0 && c[2] == 0 && c[3] == 0;
    default: return false;
    }
}
