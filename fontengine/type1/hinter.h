// The hints of one glyph.
//
// A glyph's program declares stems while it draws, in sets that replace each other. The program is run
// through the hinter twice. The first time it only collects the stems; then it places them all, so that a
// stem is in the same place in every set and equal counters stay equal. The second time each set becomes the
// edges through which the outline is mapped.
// Internal to fontengine/type1.
#pragma once

#include "fontengine/type1/edge_list.h"
#include "fontengine/type1/stem_place.h"

class FEHinter {
public:
    explicit FEHinter(const FET1Context& context) : context_(context), placer_(context) {}

    enum Direction { kHorizontal, kVertical };
    // An edge, from the glyph's origin, and a width.
    struct Hint {
        Fixed edge, width;
    };

    // Before the program runs for the first time, and in between.
    void StartCollecting();
    void StartDrawing();

    void AddStem(Direction direction, Hint hint);
    // Three stems with equal counters between them.
    void AddStem3(Direction direction, const std::array<Hint, 3>& hints);
    // Starts a new set of hints.
    void Replace();

    // While collecting, for glyphs whose many stems are placed together: ideographs, and those
    // that ask for it. The outline tells how long each stem is.
    bool ControlsCounters() const { return collecting_ && controlCounters_; }
    void ControlCounters() { controlCounters_ = true; }
    void AddSegment(FixedPoint from, FixedPoint to);
    // Stems that the font itself groups: how many groups, then the stems of each as edge and
    // width from the stem before, the last one with a negative width; first the horizontal
    // ones, then the vertical ones. Only neighbors of one group get even counters then.
    void AddCounters(std::span<const Fixed> data, FixedPoint origin);

    // A point of the outline with the hints applied, still in character space.
    FixedPoint Map(FixedPoint p);

private:
    static constexpr size_t kMostStems = 192;

    struct Node {
        Direction direction;
        FEStem stem;
        Fixed width = 0, center = 0; // on the device
        bool anchored = false;       // placed by a zone or together with others
        bool single = false;         // only an edge
        FEEdgePair pair = {};
        bool current = true;                             // in the present set
        Fixed from = kFarthestHint, to = -kFarthestHint; // how far the outline follows it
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
    std::vector<std::array<size_t, 3>> groups_;        // of nodes, from AddStem3
    std::vector<std::pair<size_t, size_t>> neighbors_; // of one group, from AddCounters
    bool collecting_ = false, controlCounters_ = false;

    FEEdgeList edges_[2];
    bool firstSet_ = true;
};
