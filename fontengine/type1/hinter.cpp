#include "fontengine/type1/hinter.h"

#include "fontengine/type1/counters.h"

#include <algorithm>
#include <optional>

namespace {

constexpr Fixed kThinnestHint = 4 * kFixedOne; // character units
constexpr Fixed kSameEdge = 2 * kFixedOne;
constexpr int kMostGroups = 63;

bool IsNear(Fixed a, Fixed b) { return std::abs(a - b) < kSameEdge; }

} // namespace

void FEHinter::StartCollecting() {
    nodes_.clear();
    groups_.clear();
    neighbors_.clear();
    collecting_ = true;
    controlCounters_ = context_.dict->languageGroup == 1;
}

void FEHinter::StartDrawing() {
    // With anti-aliasing, a pixel is the average of several samples. Hinting would align all strokes of an
    // ideograph to whole samples, which causes uneven gray patterns. So ideographs and similar glyphs are
    // drawn without hints: StartCollecting removes the stems that were collected.
    if (controlCounters_ && context_.grayMode > 1) StartCollecting();
    collecting_ = false;
    for (Node& node : nodes_) Place(node);
    if (controlCounters_) {
        PlaceTogether(kHorizontal);
        PlaceTogether(kVertical);
    } else {
        for (const std::array<size_t, 3>& group : groups_)
            EvenCounters({&nodes_[group[0]], &nodes_[group[1]], &nodes_[group[2]]});
    }
    for (Node& node : nodes_)
        if (!node.single)
            node.pair =
                placer_.PairAt(Axis(node.direction), node.stem, node.width, node.center, node.anchored);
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
        if (node)
            node->current = true;
        else if (nodes_.size() < kMostStems)
            nodes_.push_back({direction, stem});
        return;
    }
    if (!node) return;
    // If coordinates have already been mapped with the current set of hints, a stem begins a new set, even if
    // the glyph's program does not say so.
    if (edges_[direction].IsBuilt()) Replace();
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
    for (Node& node : nodes_) node.current = false;
}

// If a straight segment of the outline runs along an edge of a stem, makes the stem long enough to include
// this segment.
void FEHinter::AddSegment(FixedPoint from, FixedPoint to) {
    constexpr Fixed kStraight = 2 * kFixedOne, kShortest = 15 * kFixedOne, kNearest = 3 * kFixedOne;
    int64_t dx = int64_t(to.h) - from.h, dy = int64_t(to.v) - from.v;
    bool vertical = std::llabs(dx) <= kStraight && std::llabs(dy) >= kShortest;
    bool horizontal = std::llabs(dy) <= kStraight && std::llabs(dx) >= kShortest;
    if (!vertical && !horizontal) return;
    if (vertical) std::swap(from.h, from.v), std::swap(to.h, to.v);
    // The inside of the outline is to the left of its direction. So the direction of the segment tells
    // whether it can be the lower (or left) edge of a stem.
    bool lowEdge = vertical ? dy < 0 : dx > 0;
    Node* nearest = nullptr;
    int64_t best = kNearest;
    for (Node& node : nodes_) {
        if (!node.current || node.direction != (vertical ? kVertical : kHorizontal)) continue;
        int64_t distance =
            std::llabs((lowEdge ? node.stem.low : node.stem.high) - (int64_t(from.v) + to.v) / 2);
        if (node.stem.ghost != FEStem::kNone || distance >= best) continue;
        best = distance;
        nearest = &node;
    }
    if (!nearest) return;
    nearest->from = std::max(std::min({nearest->from, from.h, to.h}), -kFarthestHint);
    nearest->to = std::min(std::max({nearest->to, from.h, to.h}), kFarthestHint);
}

void FEHinter::AddCounters(std::span<const Fixed> data, FixedPoint origin) {
    size_t next = 0;
    int groups = 0;
    auto take = [&] { return next < data.size() ? data[next++] : 0; };
    for (Direction direction : {kHorizontal, kVertical}) {
        Fixed start = direction == kVertical ? origin.h : origin.v;
        for (int group = FixedFloor(take()); group > 0; group--) {
            Fixed edge = start;
            std::optional<size_t> below;
            for (bool last = false; !last;) {
                Fixed low = take(), width = take();
                if (width == 0 || groups == kMostGroups) { // the data is damaged
                    neighbors_.clear();
                    controlCounters_ = false;
                    return;
                }
                last = width < 0;
                edge = fixed_detail::Add(edge, low);
                if (last) edge = fixed_detail::Add(edge, width), width = -width;
                AddStem(direction, {edge, width});
                if (Node* node = Find(direction, FEStem::FromHint(edge, width))) {
                    node->from = 0;
                    node->to = 1000 * kFixedOne;
                    const auto index = size_t(node - nodes_.data());
                    if (below) neighbors_.emplace_back(*below, index);
                    below = index;
                }
                edge = fixed_detail::Add(edge, width);
            }
            groups++;
        }
    }
}

void FEHinter::Place(Node& node) {
    const FEHintAxis& axis = Axis(node.direction);
    if (node.stem.ghost != FEStem::kNone) {
        node.single = true;
        node.pair = placer_.PlaceGhost(axis, node.stem);
        node.anchored = node.pair.anchored;
        return;
    }
    node.width = placer_.SnappedWidth(axis, node.stem);
    node.anchored = node.direction == kHorizontal && placer_.ZoneCenter(node.stem, node.width, &node.center);
    if (!node.anchored)
        node.center = placer_.Center(node.stem, node.width, axis.ToDevice(node.stem.Middle()));
}

// Makes the two counters between three stems equal, if possible. The lowest stem stays where it is, and so
// does the highest one if it is anchored.
void FEHinter::EvenCounters(const std::array<Node*, 3>& stems) {
    std::array<Node*, 3> s = stems;
    std::sort(s.begin(), s.end(), [](Node* a, Node* b) { return a->stem.low < b->stem.low; });
    if (std::any_of(s.begin(), s.end(), [](Node* node) { return node->single; })) return;
    const FEHintAxis& axis = Axis(s[0]->direction);
    // In compact fonts, the two counters may have different sizes in the design. Do not change them if they
    // differ by more than a pixel.
    const Fixed designed = s[0]->stem.Middle() / 2 + s[2]->stem.Middle() / 2 - s[1]->stem.Middle();
    if (std::abs(axis.ToDevice(designed)) > kFixedHalf) return;
    Fixed lower = s[1]->center - s[0]->center, upper = s[2]->center - s[1]->center;
    // Give both counters the smaller or the larger size. Choose the one that keeps the outer stems closer to
    // the design.
    bool widened = axis.ToDevice(s[2]->stem.Middle() - s[0]->stem.Middle()) < lower + upper;
    Fixed counter = widened ? std::min(lower, upper) : std::max(lower, upper);
    if (s[2]->anchored) {
        if (!s[1]->anchored)
            s[1]->center = placer_.Center(s[1]->stem, s[1]->width, s[0]->center + (lower + upper) / 2);
    } else {
        s[1]->center = s[0]->center + counter;
        s[2]->center = s[0]->center + 2 * counter;
    }
    for (Node* node : s) node->anchored = true;
}

void FEHinter::PlaceTogether(Direction direction) {
    const FEHintAxis& axis = Axis(direction);
    std::vector<Node*> nodes;
    for (Node& node : nodes_)
        if (node.direction == direction && !node.single) nodes.push_back(&node);
    std::sort(nodes.begin(), nodes.end(), [](Node* a, Node* b) { return a->stem.low < b->stem.low; });
    std::vector<FECounterStem> stems;
    for (Node* node : nodes) {
        Fixed width = std::max(FixedRound(node->width), 1) * kFixedOne;
        Fixed low = IntToFixed(FixedRound(node->center - width / 2));
        stems.push_back({axis.ToDevice(node->stem.low), axis.ToDevice(node->stem.high), node->from, node->to,
                         low, low + width, node->anchored});
    }
    const auto placeOf = [&](size_t node) {
        return int(std::ranges::find(nodes, &nodes_[node]) - nodes.begin());
    };
    std::vector<FENeighbors> declared;
    for (auto [below, above] : neighbors_)
        if (nodes_[below].direction == direction) declared.emplace_back(placeOf(below), placeOf(above));
    FECounterControl(stems, axis.ToDevice(12 * kFixedOne), context_.dict->expansionFactor,
                     neighbors_.empty() ? nullptr : &declared);
    for (size_t i = 0; i < nodes.size(); i++) {
        nodes[i]->center = stems[i].placedLow / 2 + stems[i].placedHigh / 2;
        nodes[i]->width = stems[i].placedHigh - stems[i].placedLow;
        nodes[i]->anchored = stems[i].placed;
    }
}

void FEHinter::Build() {
    // An anchored horizontal stem should have the same position in all parts of the glyph. So add all these
    // stems to the current set of hints, even if they belong to another set. Leave out those that overlap
    // with a stem of the current set.
    for (const Node& node : nodes_) {
        if (node.direction != kHorizontal || !node.anchored) continue;
        auto overlaps = [&](const FEEdgePair& pair) {
            return pair.low <= node.stem.high && pair.high >= node.stem.low;
        };
        std::span<const FEEdgePair> pairs = edges_[kHorizontal].Pairs();
        if (std::none_of(pairs.begin(), pairs.end(), overlaps)) edges_[kHorizontal].Insert(node.pair);
    }
    for (Direction direction : {kHorizontal, kVertical}) {
        if (context_.mediumSize && firstSet_)
            edges_[direction].Separate(Axis(direction).ToCharacter(kFixedOne));
        edges_[direction].Build();
    }
}

FixedPoint FEHinter::Map(FixedPoint p) {
    if (!edges_[kVertical].IsBuilt()) Build();
    return {edges_[kVertical].Map(p.h), edges_[kHorizontal].Map(p.v)};
}
