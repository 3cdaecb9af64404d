// The order in which a page is read whose text stands in columns.
//
// Columns are told by the gutter between them: white that goes down through several lines, with text on
// both sides. The words are cut at the longest gutter into what is above it, to the left, to the right
// and below, and each part is cut again. What has no gutter is a block, read line by line.
#include "content/words/word_order.h"

#include <algorithm>
#include <array>

namespace {

constexpr size_t kLeastLines = 3;   // with text on both sides of a gutter
constexpr double kLeastWhite = 0.6; // its width, in heights of the text
constexpr int kLeastText = 5; // that a line has beside it, on average: narrower ones are lists and tables
constexpr int kFarLine = 2;   // white above a line that belongs to neither column, in heights
constexpr size_t kMostRounds = 64; // in which each word may be looked at

struct Gutter {
    Fixed left, right;
    size_t firstLine, lastLine; // those with text on both sides
    size_t lines = 0;           // of them
    int64_t textLeft = 0, textRight = 0;
};

using Line = std::span<const PDPlacedWord>;

// The lines of a part, and the white in them.
class GutterSearch {
public:
    GutterSearch(std::span<const PDPlacedWord> words, const std::vector<size_t>& ends)
        : words_(words), ends_(ends) {
        int64_t heights = 0;
        for (const PDPlacedWord& word : words) heights += int64_t(word.box.top) - word.box.bottom;
        height_ = Fixed(heights / int64_t(words.size()));
        least_ = Fixed(kLeastWhite * height_);
    }

    // Null lines: there is none.
    Gutter FindLongest() {
        for (size_t i = 0, first = 0; i < ends_.size(); first = ends_[i++])
            AddLine(i, words_.subspan(first, ends_[i] - first));
        for (const Gutter& gutter : open_) Close(gutter);
        if (longest_.lines > 0) Extend();
        return longest_;
    }

private:
    // Gutters go on as far as the line leaves them white; its gaps begin new ones.
    void AddLine(size_t number, Line line) {
        std::vector<Gutter> next;
        Fixed end = line[0].box.right;
        std::vector<std::pair<Fixed, Fixed>> gaps = {{kFixedMin, line[0].box.left}};
        for (const PDPlacedWord& word : line) {
            if (int64_t(word.box.left) - end >= least_) gaps.push_back({end, word.box.left});
            end = std::max(end, word.box.right);
        }
        gaps.push_back({end, kFixedMax});
        const Fixed left = line[0].box.left, right = end;

        std::vector<bool> isTaken(gaps.size());
        for (const Gutter& gutter : open_) {
            bool goesOn = false;
            for (size_t i = 0; i < gaps.size() && !goesOn; i++) {
                Gutter rest = gutter;
                rest.left = std::max(rest.left, gaps[i].first);
                rest.right = std::min(rest.right, gaps[i].second);
                if (int64_t(rest.right) - rest.left < least_) continue;
                goesOn = isTaken[i] = true;
                if (i > 0 && i + 1 < gaps.size()) Count(rest, number, left, right);
                next.push_back(rest);
            }
            if (!goesOn) Close(gutter);
        }
        for (size_t i = 1; i + 1 < gaps.size(); i++) {
            if (isTaken[i]) continue;
            next.push_back({gaps[i].first, gaps[i].second, number, number});
            Count(next.back(), number, left, right);
        }
        open_ = std::move(next);
    }

    Line LineAt(size_t number) const {
        const size_t first = number > 0 ? ends_[number - 1] : 0;
        return words_.subspan(first, ends_[number] - first);
    }

    // One column may begin before the other, or be longer.
    void Extend() {
        auto goesOn = [this](size_t line, size_t upper) {
            const Fixed white = LineAt(upper)[0].box.bottom - LineAt(upper + 1)[0].box.top;
            return white <= kFarLine * height_ &&
                   std::ranges::none_of(LineAt(line), [this](const auto& word) {
                       return word.box.left < longest_.right && word.box.right > longest_.left;
                   });
        };
        size_t &first = longest_.firstLine, &last = longest_.lastLine;
        while (first > 0 && goesOn(first - 1, first - 1)) first--;
        while (last + 1 < ends_.size() && goesOn(last + 1, last)) last++;
    }

    static void Count(Gutter& gutter, size_t line, Fixed left, Fixed right) {
        gutter.lastLine = line;
        gutter.lines++;
        gutter.textLeft += int64_t(gutter.left) - left;
        gutter.textRight += int64_t(right) - gutter.right;
    }

    void Close(const Gutter& gutter) {
        const int64_t least = int64_t(height_) * kLeastText * int64_t(gutter.lines);
        if (gutter.lines >= kLeastLines && gutter.lines > longest_.lines && gutter.textLeft >= least &&
            gutter.textRight >= least)
            longest_ = gutter;
    }

    std::span<const PDPlacedWord> words_;
    const std::vector<size_t>& ends_;
    Fixed height_, least_;
    std::vector<Gutter> open_;
    Gutter longest_ = {};
};

// Puts the words of one direction into the order of reading, and answers where the blocks end.
std::vector<size_t> SortBlocks(std::span<PDPlacedWord> words) {
    std::vector<size_t> blockEnds;
    std::vector<std::span<PDPlacedWord>> parts = {words}; // to be read from the last one on
    for (size_t left = kMostRounds * words.size(); !parts.empty();) {
        const std::span<PDPlacedWord> part = parts.back();
        parts.pop_back();
        if (part.empty()) continue;
        const std::vector<size_t> ends = PDSortLines(part, PDBottomsMeet);
        const Gutter gutter = left >= part.size() ? GutterSearch(part, ends).FindLongest() : Gutter();
        left -= std::min(left, part.size());
        if (gutter.lines == 0) {
            blockEnds.push_back(size_t(&part.back() - words.data()) + 1);
            continue;
        }
        const size_t above = gutter.firstLine > 0 ? ends[gutter.firstLine - 1] : 0;
        const std::span<PDPlacedWord> beside = part.subspan(above, ends[gutter.lastLine] - above);
        const auto right = std::ranges::stable_partition(
            beside, [&](const PDPlacedWord& word) { return word.box.left < gutter.right; });
        const size_t onLeft = beside.size() - right.size();
        parts.push_back(part.subspan(above + beside.size()));
        parts.push_back(beside.subspan(onLeft));
        parts.push_back(beside.first(onLeft));
        parts.push_back(part.first(above));
    }
    return blockEnds;
}

// Ideographs of a font for horizontal text can stand below each other: then they are closer to the next
// line than to the next word.
bool IsSetVertically(std::span<const PDPlacedWord> block, const std::vector<size_t>& lineEnds) {
    int64_t gaps = 0, spacings = 0;
    int64_t gapCount = 0, spacingCount = 0;
    for (size_t i = 1, line = 0; i < block.size(); i++) {
        const FixedRect &last = block[i - 1].box, &box = block[i].box;
        const PDWord& word = *block[i].word;
        if (word.Chars()[0].unicode < kFirstIdeograph) return false;
        if (i == lineEnds[line]) {
            line++;
            spacings += last.bottom - box.top;
            spacingCount++;
        } else {
            gaps += box.left - last.right;
            gapCount++;
        }
    }
    if (spacingCount == 0) return false;
    if (gapCount == 0) return true;
    // The boxes of closely set lines overlap, but their ideographs have no gaps either.
    const int64_t least = (int64_t(block[0].box.right) - block[0].box.left) / 8;
    return std::max(spacings / spacingCount, least) < gaps / gapCount;
}

} // namespace

void PDWordSortInBlocks(PDWordList& words) {
    std::array<PDPlacedWords, 4> byTurn;
    for (PDWord* word : words.inContent) {
        word->ReadAs(word->written);
        byTurn[word->turn].emplace_back(word, word->turn);
    }
    // What most words do is the direction of the page.
    std::ranges::stable_sort(byTurn, std::greater(), &PDPlacedWords::size);

    words.sorted.clear();
    words.blocks.clear();
    for (PDPlacedWords& placed : byTurn) {
        size_t first = 0;
        for (const size_t end : SortBlocks(placed)) {
            std::span<PDPlacedWord> block = std::span(placed).subspan(first, end - first);
            first = end;
            PDBlockRange range = {.first = int32_t(words.sorted.size()), .box = block[0].word->box};
            const std::vector<size_t> lineEnds = PDSortLines(block, PDBottomsMeet);
            PDFollowDirections(block, lineEnds);
            if (block[0].word->turn == kUpright && IsSetVertically(block, lineEnds)) {
                for (PDPlacedWord& word : block) {
                    word.word->ReadAs(kDownwards);
                    word = PDPlacedWord(word.word, kDownwards);
                }
                PDSortLines(block, PDMiddlesMeet);
            }
            for (const PDPlacedWord& word : block) {
                FixedRectUnion(&range.box, &range.box, &word.word->box);
                words.sorted.push_back(word.word);
            }
            range.last = int32_t(words.sorted.size()) - 1;
            range.isVertical = block[0].word->Has(kWordVertical);
            words.blocks.push_back(range);
        }
    }
    words.NumberSorted();
}
