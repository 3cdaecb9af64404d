// The hints of one glyph.
//
// The program declares stems while it draws, in sets that replace each other. Each stem is
// placed on the grid as it comes, and the outline that follows is mapped through the edges
// of the current set.
#pragma once

#include "fontengine/type1/edge_list.h"
#include "fontengine/type1/stem_place.h"

class FEHinter {
public:
    explicit FEHinter(const FET1Context& context) : context_(context), placer_(context) {}

    // Ready for the first hint of a run.
    void Start();

    // One stem, given by an edge from the glyph's origin and a width.
    struct Hint {
        Fixed edge, width;
    };
    enum Direction { kHorizontal, kVertical };

    void AddStem(Direction direction, Hint hint);
    // Three stems with equal counters between them.
    void AddStem3(Direction direction, const std::array<Hint, 3>& hints);
    // What comes now belongs to a new set.
    void Replace();

    // A point of the outline with the hints applied, still in character space.
    FixedPoint Map(FixedPoint p);

private:
    const FEHintAxis& Axis(Direction direction) const {
        return direction == kVertical ? context_.x : context_.y;
    }
    void Insert(Direction direction, const FEEdgePair& pair);
    void Build(Direction direction);

    const FET1Context& context_;
    FEStemPlacer placer_;
    FEEdgeList edges_[2];
    bool firstSet_ = true;
};
