#include "fontengine/type1/hinter.h"

#include <algorithm>

namespace {

constexpr Fixed kThinnestHint = 4 * kFixedOne; // character units
constexpr Fixed kSameEdge = 2 * kFixedOne;

bool IsNear(Fixed a, Fixed b) { return std::abs(a - b) < kSameEdge; }

} // namespace

void FEHinter::StartCollecting() {
    nodes_.clear();
    groups_.clear();
    collecting_ = true;
}

void FEHinter::StartDrawing() {
    collecting_ = false;
    for (Node& node : nodes_) Place(node);
    for (const std::array<size_t, 3>& group : groups_)
        EvenCounters({&nodes_[group[0]], &nodes_[group[1]], &nodes_[group[2]]});
    FindEvenCounters();
    for (Node& node : nodes_)
        if (!node.single)
            node.pair = placer_.PairAt(Axis(node.direction), node.stem, node.width, node.centre, node.anchored);
    Replace();
    firstSet_ = true;
}

FEHinter::Node* FEHinter::Find(Direction direction, const FEStem& stem) {
    for (Node& node : nodes_)
        if (node.direction == direction && node.stem.ghost == stem.ghost && IsNear(node.stem.low, stem.low) &&
            IsNear(node.stem.high, stem.high))
            return &node;
    return nullptr;
}

void FEHinter::AddStem(Direction direction, Hint hint) {
    if (!Axis(direction).canHint || std::llabs(hint.width) < kThinnestHint) return;
    FEStem stem = FEStem::FromHint(hint.edge, hint.width);
    Node* node = Find(direction, stem);
    if (collecting_) {
        if (!node && nodes_.size() < kMostStems) nodes_.push_back({direction, stem});
        return;
    }
    if (!node) return;
    if (edges_[direction].IsBuilt()) Replace(); // the font replaces its hints without saying so
    edges_[direction].Insert(node->pair);
}

void FEHinter::AddStem3(Direction direction, const std::array<Hint, 3>& hints) {
    for (Hint hint : hints) AddStem(direction, hint);
    if (!collecting_) return;
    std::array<size_t, 3> group;
    for (size_t i = 0; i < 3; i++) {
        Node* node = Find(direction, FEStem::FromHint(hints[i].edge, hints[i].width));
        if (!node) return;
        group[i] = size_t(node - nodes_.data());
    }
    groups_.push_back(group);
}

void FEHinter::Replace() {
    firstSet_ = false;
    for (FEEdgeList& edges : edges_) edges.Clear();
}

void FEHinter::Place(Node& node) {
    const FEHintAxis& axis = Axis(node.direction);
    if (node.stem.ghost != FEStem::kNone) {
        node.single = true;
        node.pair = node.direction == kVertical ? placer_.Place(axis, node.stem) : placer_.PlaceHorizontal(node.stem);
        node.anchored = node.pair.anchored;
        return;
    }
    node.width = placer_.SnappedWidth(axis, node.stem);
    node.anchored = node.direction == kHorizontal && placer_.ZoneCentre(node.stem, node.width, &node.centre);
    if (!node.anchored) node.centre = placer_.Centre(node.stem, node.width, axis.ToDevice(node.stem.Middle()));
}

// Gives three stems counters of the same size. What lies in an alignment zone stays there.
void FEHinter::EvenCounters(const std::array<Node*, 3>& stems) {
    std::array<Node*, 3> s = stems;
    std::sort(s.begin(), s.end(), [](Node* a, Node* b) { return a->stem.low < b->stem.low; });
    if (std::any_of(s.begin(), s.end(), [](Node* node) { return node->single; })) return;
    const FEHintAxis& axis = Axis(s[0]->direction);
    Fixed lower = s[1]->centre - s[0]->centre, upper = s[2]->centre - s[1]->centre;
    // The counter that brings the whole nearer to its true width.
    bool widened = axis.ToDevice(s[2]->stem.Middle() - s[0]->stem.Middle()) < lower + upper;
    Fixed counter = widened ? std::min(lower, upper) : std::max(lower, upper);
    if (s[2]->anchored) {
        if (!s[1]->anchored) s[1]->centre = placer_.Centre(s[1]->stem, s[1]->width, s[0]->centre + (lower + upper) / 2);
    } else {
        s[1]->centre = s[0]->centre + counter;
        s[2]->centre = s[0]->centre + 2 * counter;
    }
    for (Node* node : s) node->anchored = true;
}

// Many fonts declare the stems of an m one by one.
void FEHinter::FindEvenCounters() {
    std::vector<Node*> stems;
    for (Node& node : nodes_)
        if (node.direction == kVertical && !node.single && !node.anchored) stems.push_back(&node);
    for (Node* first : stems) {
        for (Node* second : stems) {
            Fixed step = second->stem.low - first->stem.low;
            if (second->stem.low <= first->stem.high || !IsNear(second->stem.Width(), first->stem.Width())) continue;
            for (Node* third : stems) {
                if (!IsNear(third->stem.low - second->stem.low, step)) continue;
                if (!IsNear(third->stem.Width(), first->stem.Width())) continue;
                return EvenCounters({first, second, third});
            }
        }
    }
}

void FEHinter::Build() {
    // Alignment zones hold in every set.
    for (const Node& node : nodes_) {
        if (node.direction != kHorizontal || !node.anchored) continue;
        auto overlaps = [&](const FEEdgePair& pair) { return pair.low <= node.stem.high && pair.high >= node.stem.low; };
        std::span<FEEdgePair> pairs = edges_[kHorizontal].Pairs();
        if (pairs.size() < FEEdgeList::kMostPairs && std::none_of(pairs.begin(), pairs.end(), overlaps))
            edges_[kHorizontal].Insert(node.pair);
    }
    for (Direction direction : {kHorizontal, kVertical}) {
        if (context_.mediumSize && firstSet_) edges_[direction].Separate(Axis(direction).ToCharacter(kFixedOne));
        edges_[direction].Build();
    }
}

FixedPoint FEHinter::Map(FixedPoint p) {
    if (!edges_[kVertical].IsBuilt()) Build();
    return {edges_[kVertical].Map(p.h), edges_[kHorizontal].Map(p.v)};
}
