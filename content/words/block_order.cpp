// The reading order of a page with composite fonts, which may have both horizontal and vertical text.
//
// The words are gathered line by line into blocks (text_block.h). Blocks that touch are merged. If most words
// are written horizontally, the blocks are read in columns from left to right. If most words are written
// vertically, the blocks are read in rows from top to bottom, and each row from right to left.
#include "content/words/text_block.h"

#include <algorithm>

namespace {

using Blocks = std::vector<PDTextBlock>;

// The largest number of blocks. It is limited, because each block is compared with all others. As soon as
// there are so many blocks, all words that remain are added to the current block.
constexpr size_t kMostBlocks = 1000;

// --- Gathering ---------------------------------------------------------------------------------

// Returns the block to which `word` belongs, or null if the word must begin a new block. `current` is the
// block of the previous word. Call this function if the distance between the two words is unusual for this
// block. The result can still be `current`, for example if `word` begins a new line.
PDTextBlock* FindBlock(Blocks& blocks, PDTextBlock* current, const FixedRect& word) {
    if (word.left > current->Box().right || word.right < current->Box().left) {
        const auto found = std::find_if(blocks.rbegin(), blocks.rend(),
                                        [&](const PDTextBlock& block) { return block.SpansEdgeOf(word); });
        if (found == blocks.rend()) return nullptr;
        current = &*found;
    }
    return current->EndsAbove(word) ? nullptr : current;
}

Blocks Gather(PDPlacedWords& words) {
    PDSortLines<PDPlacedWord>(words, PDMiddlesMeet);
    Blocks blocks;
    PDTextBlock* current = &blocks.emplace_back(words.front());
    for (const PDPlacedWord& word : std::span(words).subspan(1)) {
        const bool follows = blocks.size() == kMostBlocks || current->IsContinuedBy(word.box);
        if (!follows) current = FindBlock(blocks, current, word.box);
        if (current)
            current->Add(word, follows);
        else
            current = &blocks.emplace_back(word);
    }
    for (PDTextBlock& block : blocks) {
        for (PDTextBlock& other : blocks) block.Merge(other);
    }
    std::erase_if(blocks, [](const PDTextBlock& block) { return block.IsEmpty(); });
    return blocks;
}

// --- Comparing -----------------------------------------------------------------------------------

// How far apart the edges of two blocks may be and still count as aligned.
struct Tolerance {
    int64_t across, down;

    Tolerance(const PDTextBlock& a, const PDTextBlock& b)
        : across(std::max<int64_t>((a.Gap() + b.Gap()) / 2, 0) / 2),
          down(std::max<int64_t>((a.Spacing() + b.Spacing()) / 2, 0) / 2) {}
};

// Returns whether the box `a` is read before the box `b`.
using Comparator = bool (*)(const FixedRect& a, const FixedRect& b, Tolerance tolerance);

bool IsHigher(const FixedRect& a, const FixedRect& b, Tolerance by) { return a.top > b.top + by.down; }
bool IsFurtherRight(const FixedRect& a, const FixedRect& b, Tolerance by) {
    return a.right > b.right + by.across;
}

// Returns whether `a` is read before `b` according to `rule`. If `rule` prefers neither, `tieBreak` decides.
bool Decide(Comparator rule, Comparator tieBreak, const FixedRect& a, const FixedRect& b, Tolerance by) {
    return rule(a, b, by) || (!rule(b, a, by) && tieBreak(a, b, by));
}

bool IsShiftedLeft(const FixedRect& a, const FixedRect& b, Tolerance by) {
    return a.left + by.across < b.left && a.right < b.right;
}
bool IsShiftedUp(const FixedRect& a, const FixedRect& b, Tolerance by) {
    return a.top > b.top + by.down && a.bottom > b.bottom;
}
bool IsWhollyLeft(const FixedRect& a, const FixedRect& b, Tolerance by) {
    return a.right + by.across < b.left;
}
bool IsWhollyAbove(const FixedRect& a, const FixedRect& b, Tolerance by) {
    return b.top + by.down < a.bottom;
}

bool PDBlockCmpColumns(const FixedRect& a, const FixedRect& b, Tolerance by) {
    return Decide(IsShiftedLeft, IsHigher, a, b, by);
}
bool PDBlockCmpRows(const FixedRect& a, const FixedRect& b, Tolerance by) {
    return Decide(IsShiftedUp, IsFurtherRight, a, b, by);
}
bool PDBlockCmpLeftOf(const FixedRect& a, const FixedRect& b, Tolerance by) {
    return Decide(IsWhollyLeft, IsHigher, a, b, by);
}
bool PDBlockCmpAbove(const FixedRect& a, const FixedRect& b, Tolerance by) {
    return Decide(IsWhollyAbove, IsFurtherRight, a, b, by);
}

// --- Ordering ------------------------------------------------------------------------------------
//
// The comparators are not transitive, as a general sort algorithm requires. So the blocks are inserted one by
// one.

using Order = std::span<PDTextBlock*>;

bool Precedes(const PDTextBlock* a, const PDTextBlock* b, Comparator comparator) {
    return comparator(a->Box(), b->Box(), Tolerance(*a, *b));
}

// Moves a block before the first block that must be read after it.
void MoveForward(Order order, Order::iterator block, Comparator comparator) {
    const auto place = std::find_if(
        order.begin(), block, [&](const PDTextBlock* other) { return Precedes(*block, other, comparator); });
    std::rotate(place, block, block + 1);
}

void SortByInsertion(Order order, bool isVertical) {
    const Comparator comparator = isVertical ? PDBlockCmpRows : PDBlockCmpColumns;
    for (auto block = order.begin(); block != order.end(); block++) {
        if (block != order.begin() && Precedes(block[0], block[-1], comparator))
            MoveForward(order, block, comparator);
    }
}

bool IsMostlyVertical(Blocks& blocks) {
    ptrdiff_t lead = 0;
    for (PDTextBlock& block : blocks) lead += std::ssize(block.Words()) * (block.IsVertical() ? 1 : -1);
    return lead > 0;
}

std::vector<PDTextBlock*> PutInOrder(Blocks& blocks) {
    std::vector<PDTextBlock*> all;
    for (PDTextBlock& block : blocks) all.push_back(&block);
    const Order order = all;
    const bool isVertical = IsMostlyVertical(blocks);
    const auto isAsPage = [=](const PDTextBlock* block) { return block->IsVertical() == isVertical; };

    SortByInsertion(order, isVertical);
    for (auto block = order.begin(); block != order.end(); block++) {
        if (isAsPage(*block)) MoveForward(order, block, isVertical ? PDBlockCmpAbove : PDBlockCmpLeftOf);
    }
    // Some blocks are not written in the direction of most words, such as vertical blocks on a page with
    // mostly horizontal text. Consecutive blocks of this kind are sorted by the rules for their own
    // direction.
    for (auto first = order.begin(); first != order.end();) {
        first = std::find_if_not(first, order.end(), isAsPage);
        const auto end = std::find_if(first, order.end(), isAsPage);
        SortByInsertion({first, end}, !isVertical);
        first = end;
    }
    return all;
}

// Words that are upright if the page is turned by a certain angle.
struct Layer {
    PDLineFrame frame;
    PDPlacedWords words;
};

// Groups words by the angle of their glyphs, the largest group first. Latin words that lie on their side in
// vertical text are in the same group as that text.
std::vector<Layer> SplitIntoLayers(const PDWordList& words) {
    std::vector<Layer> layers;
    for (const PDDirection& direction : PDSplitByDirection(words.inContent)) {
        const bool isVerticalWriting = std::ranges::any_of(direction.words, &PDWord::hasVerticalFont);
        const PDLineFrame frame = direction.frame.Turned(isVerticalWriting ? kUpwards : kUpright);
        auto layer =
            std::ranges::find_if(layers, [&](const Layer& each) { return each.frame.IsLike(frame); });
        if (layer == layers.end()) layer = layers.insert(layer, {frame, {}});
        for (PDWord* word : direction.words) layer->words.emplace_back(word, layer->frame);
    }
    std::ranges::stable_sort(layers, std::greater(), [](const Layer& layer) { return layer.words.size(); });
    return layers;
}

void Append(PDWordList& words, PDTextBlock& block, const PDLineFrame& layer) {
    const PDLineFrame frame = layer.Turned(block.IsVertical() ? kDownwards : kUpright);
    PDPlacedWords& placed = block.Words();
    for (PDPlacedWord& word : placed) word = PDPlacedWord(word.word, frame);
    PDSortLines<PDPlacedWord>(placed, PDMiddlesMeet);

    PDBlockRange range = {.first = int32_t(words.sorted.size()), .box = placed.front().word->box};
    for (const PDPlacedWord& word : placed) {
        word.word->ReadAs(frame.turn);
        FixedRectUnion(&range.box, &range.box, &word.word->box);
        words.sorted.push_back(word.word);
    }
    range.last = int32_t(words.sorted.size()) - 1;
    range.isVertical = placed.front().word->Has(kWordVertical);
    words.blocks.push_back(range);
}

} // namespace

void PDWordSortCJK(PDWordList& words) {
    words.sorted.clear();
    words.blocks.clear();
    for (Layer& layer : SplitIntoLayers(words)) {
        Blocks blocks = Gather(layer.words);
        for (PDTextBlock* block : PutInOrder(blocks)) Append(words, *block, layer.frame);
    }
    words.NumberSorted();
}
