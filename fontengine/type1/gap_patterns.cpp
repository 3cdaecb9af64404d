#include "fontengine/type1/gap_patterns.h"

#include <algorithm>
#include <iterator>
#include <utility>

namespace {

using Pixel = FEGapPatterns::Pixel;

// The offsets of the eight neighbors of a pixel. The index is the number of the direction. A quarter turn
// adds 2 to it.
constexpr Pixel kDirections[] = {{-1, 1}, {0, 1}, {1, 1}, {1, 0}, {1, -1}, {0, -1}, {-1, -1}, {-1, 0}};

int DirectionTo(Pixel from, Pixel to) {
    int direction = 0;
    while (kDirections[direction].x != to.x - from.x || kDirections[direction].y != to.y - from.y)
        direction++;
    return direction;
}

constexpr int kUnknown = 255; // the end is an added pixel, so it is not known what belongs to its stroke

// What to do with a pixel that touches another stroke. This must be the first or last pixel of a run
// (FEGapPatterns::Run).
// - `key` describes the situation. Its upper bits say which of the eight neighbors belong to the pixel's own
//   stroke. Its lower 8 bits are the direction of the other stroke.
// - `action` is an index in kActions. If this action moves the pixel, `direction` says where to.
// - If `action` is kSequence, `direction` is an index in kSequences instead.
struct Pattern {
    int key, action, direction;
};
constexpr Pattern kPatterns[] = {
    {0x0102, 13, 0}, {0x0103, 13, 1}, {0x0104, 13, 2}, {0x0105, 13, 3}, {0x0106, 13, 4}, {0x0203, 9, 0},
    {0x0204, 4, 0},  {0x0205, 4, 0},  {0x0206, 4, 0},  {0x0207, 9, 0},  {0x0303, 10, 0}, {0x0304, 6, 0},
    {0x0305, 6, 0},  {0x0306, 6, 0},  {0x0504, 1, 1},  {0x0505, 1, 1},  {0x0506, 1, 1},  {0x0604, 6, 0},
    {0x0605, 6, 0},  {0x0606, 6, 0},  {0x0607, 10, 0}, {0x0704, 8, 0},  {0x0705, 8, 0},  {0x0706, 8, 0},
    {0x0905, 3, 1},  {0x0906, 2, 1},  {0x0A05, 11, 0}, {0x0A06, 7, 0},  {0x0A07, 11, 0}, {0x0B05, 11, 0},
    {0x0B06, 7, 0},  {0x0E05, 12, 0}, {0x0E06, 8, 0},  {0x0E07, 12, 0}, {0x0F05, 12, 0}, {0x0F06, 8, 0},
    {0x1206, 2, 3},  {0x1207, 3, 3},  {0x1306, 2, 3},  {0x1706, 2, 3},  {0x1906, 2, 1},  {0x1A06, 7, 0},
    {0x1A07, 11, 0}, {0x1B06, 8, 0},  {0x1E06, 8, 0},  {0x1E07, 12, 0}, {0x1F06, 8, 0}};
static_assert(std::size(kPatterns) == 47);

// An action opens a gap between two strokes. It removes the pixel at the end of a run, or moves it to a
// neighboring row or column.
enum { kShorten = 1, kMove = 2 };
constexpr struct {
    int kind, priority;
} kActions[] = {{kMove, 40},    {kMove, 32},    {kMove, 36},    {kMove, 14},    {kShorten, 24},
                {kShorten, 24}, {kShorten, 20}, {kShorten, 22}, {kShorten, 18}, {kShorten, 10},
                {kShorten, 6},  {kShorten, 8},  {kShorten, 4}};

// The value of Pattern::action for a pixel that touches the rest of its stroke only at one corner. There are
// several actions that can separate such a pixel from another stroke. kSequences lists them in the order in
// which they are tried, until one succeeds.
constexpr int kSequence = 13;
struct Step {
    int action, direction;
};
constexpr struct {
    Step steps[3];
    int count;
} kSequences[] = {{{{0, 7}, {5, 0}}, 2},
                  {{{0, 7}, {5, 0}}, 2},
                  {{{0, 7}, {0, 1}, {5, 0}}, 3},
                  {{{0, 1}, {5, 0}}, 2},
                  {{{0, 1}, {5, 0}}, 2}};

constexpr int Turn(int around) { return (around << 2 | around >> 6) & 0xFF; }

} // namespace

void FEGapPatterns::Start(const FECrossings* lines, Pixel corner, int width, int height) {
    lines_ = lines;
    left_ = corner.x;
    right_ = corner.x + width;
    top_ = corner.y;
    bottom_ = corner.y + height;
    rows_.resize(std::max(rows_.size(), size_t(height)));
    for (std::vector<Run>& row : rows_) row.clear();
}

bool FEGapPatterns::Add(int row, const Run& run) {
    constexpr size_t kMostRuns = 256;
    std::vector<Run>& runs = *RowAt(row);
    runs.push_back(run);
    return runs.size() <= kMostRuns;
}

std::vector<FEGapPatterns::Run>* FEGapPatterns::RowAt(int row) {
    return row >= top_ && row < bottom_ ? &rows_[size_t(row - top_)] : nullptr;
}

FEGapPatterns::Run* FEGapPatterns::RunAt(Pixel pixel) {
    std::vector<Run>* row = RowAt(pixel.y);
    if (!row) return nullptr;
    const auto found =
        std::ranges::find_if(*row, [=](const Run& run) { return run.first <= pixel.x && pixel.x < run.end; });
    return found == row->end() ? nullptr : &*found;
}

bool FEGapPatterns::AddPixel(Pixel pixel) {
    if (Run* before = RunAt({pixel.x - 1, pixel.y}))
        before->end++;
    else if (Run* behind = RunAt({pixel.x + 1, pixel.y}))
        behind->first--;
    else
        return Add(pixel.y, {pixel.x, pixel.x + 1, nullptr, nullptr});
    return true;
}

// Returns which of the eight neighbors of `pixel` belong to the same stroke, with one bit for each direction.
// `run` is the run that contains `pixel`. A neighbor belongs to the same stroke if it is in `run`, or if the
// outline directly connects the left ends or the right ends of both runs.
int FEGapPatterns::Around(const Run& run, Pixel pixel) {
    if (!run.from) return kUnknown;
    int around = 0;
    for (int direction = 0; direction < 8; direction++) {
        const Pixel neighbor = {pixel.x + kDirections[direction].x, pixel.y + kDirections[direction].y};
        const Run* other = RunAt(neighbor);
        if (!other) continue;
        const auto leads = [&](const FECrossings::Crossing* a, const FECrossings::Crossing* b) {
            return a && b && lines_->AreNeighbors(*a, *b);
        };
        if (other == &run || leads(run.from, other->from) || leads(run.to, other->to))
            around |= 1 << direction;
    }
    return around;
}

FEGapPatterns::End FEGapPatterns::EndAt(Pixel pixel, Pixel facing) {
    End end = {pixel, RunAt(pixel)};
    if (end.run && pixel.x != end.run->first && pixel.x != end.run->end - 1) end.run = nullptr;
    if (!end.run) return end;
    end.side = pixel.x != end.run->first;
    end.around = Around(*end.run, pixel);
    if (end.around == kUnknown) return end;

    // kPatterns has each pattern in only one of its four orientations. Turn the pattern to this orientation.
    int pattern = end.around, turned = end.around, rotation = 0;
    for (int turn = 1; turn <= 3; turn++) {
        const int before = std::exchange(turned, Turn(turned));
        if (turned >= pattern || before < 64) continue;
        pattern = turned;
        rotation = 2 * turn;
    }
    const int key = (DirectionTo(pixel, facing) + rotation) % 8 + 256 * pattern;
    const auto found = std::ranges::lower_bound(kPatterns, key, {}, &Pattern::key);
    if (found == std::end(kPatterns) || found->key != key) return end;

    const auto add = [&](int action, int direction) {
        const auto [kind, priority] = kActions[action];
        end.actions[size_t(end.count++)] = {kind, priority, (direction - rotation + 8) % 8};
    };
    if (found->action != kSequence) {
        add(found->action, found->direction);
    } else {
        const auto& sequence = kSequences[found->direction];
        for (int i = 0; i < sequence.count; i++) add(sequence.steps[i].action, sequence.steps[i].direction);
    }
    return end;
}

// Each of the two pixels can have actions that open a gap between them. Tries these actions in the order of
// their priorities, until one succeeds. If two priorities are equal, the action of the lower pixel is
// preferred, or that of the right one if both are in the same row.
void FEGapPatterns::Separate(Pixel a, Pixel b) {
    if (IsFree(a) || IsFree(b)) return; // there is a gap already
    End ends[] = {EndAt(a, b), EndAt(b, a)};
    const size_t preferred = a.y != b.y ? a.y > b.y : a.x < b.x;
    while (ends[0].Priority() || ends[1].Priority()) {
        if (ends[0].Priority() == ends[1].Priority())
            for (Action& action : ends[preferred].actions) action.priority++;
        End& end = ends[ends[1].Priority() > ends[0].Priority()];
        if (Act(end, end.actions[size_t(end.next++)])) return;
    }
}

bool FEGapPatterns::Act(End& end, const Action& action) {
    if (action.kind == kShorten) {
        if (end.run->isMoved[end.side]) return false;
        Shorten(end);
        return true;
    }
    switch (action.direction) {
    case 1: return MoveToRow(end, 1);
    case 3: return MoveAcross(end, 1);
    case 5: return MoveToRow(end, -1);
    case 7: return MoveAcross(end, -1);
    default: return true;
    }
}

void FEGapPatterns::Shorten(End& end) {
    end.side == 0 ? end.run->first++ : end.run->end--;
    end.run->isMoved[end.side] = true;
}

bool FEGapPatterns::MoveAcross(End& end, int step) {
    const auto [x, y] = end.pixel;
    const int target = x + step;
    if (end.run->end - end.run->first != 1 || target < left_ || target >= right_ || !IsFree({target, y}))
        return false;
    for (const int row : {y - 1, y, y + 1})
        if (!IsFree({target + step, row})) return false;
    end.run->first += step;
    end.run->end += step;
    return true;
}

// Moves the pixel at the end of a run to the next or previous row. There must be a run of the same stroke in
// that row that touches the pixel at a corner. This run becomes one pixel longer, and the pixel's own run one
// pixel shorter. Returns false if this is not possible.
bool FEGapPatterns::MoveToRow(End& end, int step) {
    const auto [x, y] = end.pixel;
    const int row = y + step;
    if (!RowAt(row) || end.run->isMoved[end.side] || !IsFree({x, row})) return false;
    for (const int column : {x - 1, x, x + 1})
        if (!IsFree({column, row + step})) return false;
    const int before = step > 0 ? 0 : 6, behind = step > 0 ? 2 : 4; // the directions of the corners
    if (end.around >> before & 1)
        RunAt({x - 1, row})->end++;
    else if (end.around >> behind & 1)
        RunAt({x + 1, row})->first--;
    else
        return false;
    Shorten(end);
    return true;
}
