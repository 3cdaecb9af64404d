// Applies the hints of one glyph.
//
// The program of a glyph declares stems in sets that replace each other, and is run twice. The first run only
// collects the stems. Then all stems are placed, so that a stem has the same position in every set, and
// counters (the gaps between stems) are even where the font asks for it. In the second run, each set of stems
// becomes a list of edges, which moves the points of the outline.
// Internal to fontengine/type1.
#pragma once

#include "fontengine/type1/edge_list.h"
#include "fontengine/type1/stem_place.h"

class FEHinter {
public:
    explicit FEHinter(const FET1Context& context) : context_(context), placer_(context) {}

    enum Direction { kHorizontal, kVertical };
    // A declared stem: one of its edges, relative to the glyph's origin, and its width.
    struct Hint {
        Fixed edge, width;
    };

    void StartCollecting();
    void StartDrawing();

    void AddStem(Direction direction, Hint hint);
    // Adds three stems. The two counters (gaps) between them are made equal, if possible.
    void AddStem3(Direction direction, const std::array<Hint, 3>& hints);
    // Starts a new set of hints.
    void Replace();

    // Whether AddSegment must be called for each segment of the outline. This is so in the first run of a
    // glyph's program, if FECounterControl should make the counters (gaps between stems) even.
    bool ControlsCounters() const { return collecting_ && controlCounters_; }
    void ControlCounters() { controlCounters_ = true; }
    void AddSegment(FixedPoint from, FixedPoint to);
    // Adds stems that the font has put into groups. When StartDrawing makes counters (the gaps between stems)
    // equal, it considers only the counters between neighbors in a group.
    //
    // `data` has the number of groups of horizontal stems, and then these groups. After that, it has the same
    // for vertical stems. Each stem has two numbers, a distance and a width. The distance leads from the
    // upper or right edge of the previous stem in the group to the lower or left edge of this stem. For the
    // first stem, it begins at `origin` instead.
    //
    // The last stem of a group has a negative width, and its distance leads to its upper or right edge.
    void AddCounters(std::span<const Fixed> data, FixedPoint origin);

    // Applies the hints to a point of the outline. The result is still in character space.
    FixedPoint Map(FixedPoint p);

private:
    static constexpr size_t kMostStems = 192;

    struct Node {
        Direction direction;
        FEStem stem;
        Fixed width = 0, center = 0; // in device pixels
        bool anchored = false;       // placed by an alignment zone or together with other stems
        bool single = false;         // has only one edge
        FEEdgePair pair = {};
        bool current = true;                             // belongs to the current set of hints
        Fixed from = kFarthestHint, to = -kFarthestHint; // the part along which the outline runs
    };

    const FEHintAxis& Axis(Direction direction) const {
        return direction == kVertical ? context_.x : context_.y;
    }
    Node* Find(Direction direction, const FEStem& stem);
    void Place(Node& node);
    void EvenCounters(const std::array<Node*, 3>& stems);
    void PlaceTogether(Direction direction);
    void Build();

    const FET1Context& context_;
    FEStemPlacer placer_;
    std::vector<Node> nodes_;
    std::vector<std::array<size_t, 3>> groups_;        // indices in nodes_, from AddStem3
    std::vector<std::pair<size_t, size_t>> neighbors_; // neighbors in one group, from AddCounters
    bool collecting_ = false, controlCounters_ = false;

    FEEdgeList edges_[2];
    bool firstSet_ = true;
};
