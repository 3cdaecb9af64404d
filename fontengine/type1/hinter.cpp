#include "fontengine/type1/hinter.h"

#include <algorithm>

namespace {
constexpr Fixed kThinnestHint = 4 * kFixedOne; // character units
}

void FEHinter::Start() {
    Replace();
    firstSet_ = true;
}

void FEHinter::Insert(Direction direction, const FEEdgePair& pair) {
    if (edges_[direction].IsBuilt()) Replace(); // the font replaces its hints without saying so
    edges_[direction].Insert(pair);
}

void FEHinter::AddStem(Direction direction, Hint hint) {
    if (!Axis(direction).canHint || std::llabs(hint.width) < kThinnestHint) return;
    FEStem stem = FEStem::FromHint(hint.edge, hint.width);
    Insert(direction,
           direction == kVertical ? placer_.Place(context_.x, stem) : placer_.PlaceHorizontal(stem));
}

void FEHinter::AddStem3(Direction direction, const std::array<Hint, 3>& hints) {
    if (!Axis(direction).canHint) return;
    const FEHintAxis& axis = Axis(direction);
    std::array<FEEdgePair, 3> pairs;
    std::transform(hints.begin(), hints.end(), pairs.begin(),
                   [&](Hint hint) { return placer_.Place(axis, FEStem::FromHint(hint.edge, hint.width)); });
    std::sort(pairs.begin(), pairs.end(), [](auto& a, auto& b) { return a.Middle() < b.Middle(); });
    Fixed first = pairs[0].PlacedMiddle();
    Fixed lower = pairs[1].PlacedMiddle() - first, upper = pairs[2].PlacedMiddle() - pairs[1].PlacedMiddle();
    // The counter that brings the whole nearer to its unhinted width.
    bool widened = pairs[2].Middle() - pairs[0].Middle() < lower + upper;
    Fixed counter = widened ? std::min(lower, upper) : std::max(lower, upper);
    for (int i = 0; i < 3; i++) {
        Fixed move = first + i * counter - pairs[i].PlacedMiddle();
        pairs[i].placedLow += move;
        pairs[i].placedHigh += move;
        pairs[i].anchored = true;
        Insert(direction, pairs[i]);
    }
}

void FEHinter::Replace() {
    firstSet_ = false;
    for (FEEdgeList& edges : edges_) edges.Clear();
}

void FEHinter::Build(Direction direction) {
    FEEdgeList& edges = edges_[direction];
    if (context_.mediumSize && firstSet_) edges.Separate(Axis(direction).ToCharacter(kFixedOne));
    edges.Build();
}

FixedPoint FEHinter::Map(FixedPoint p) {
    for (Direction direction : {kHorizontal, kVertical})
        if (!edges_[direction].IsBuilt()) Build(direction);
    return {edges_[kVertical].Map(p.h), edges_[kHorizontal].Map(p.v)};
}
