// The reading order of a page with columns: one column after the other, and each column line by line.
//
// The words are first gathered into pieces. A piece is a part of a line that was written without
// interruption, such as a line of a column, or a row of a table. Then the page is divided again and again,
// each time in the first of these ways that is possible:
//
// - Between two lines, if everything above was written before everything below. This separates headings,
//   paragraphs and the rows of a table, even if its cells have several lines.
// - Between the columns and a title above or a page number below them.
// - Into columns, at gaps that reach from the top to the bottom. But columns whose lines alternate, and
//   amounts beside their names, are read line by line. Two columns are always separated if both are text and
//   one was written before the other.
// - Below the lines at the top that have a gap in common. If there are none, below the first line.
//
// Some programs write two columns line by line, across the gap between them. Unlike in a table, most lines of
// such columns are full and have several words.
#include "content/words/word_finder.h"
#include "content/words/word_order.h"

#include <algorithm>
#include <cstdlib>
#include <iterator>
#include <ranges>

namespace {

struct Piece {
    // The box contains all words from left to right, but its top and bottom are those of the widest word.
    // Otherwise raised and lowered characters would make the box too high.
    FixedRect box;
    // The position of the piece in the order of writing. At first, this is the index of its first word in the
    // page content. SplitRows then numbers the pieces again. Columns that were written line by line count as
    // written one after the other from then on.
    int32_t written;
    PDPlacedWords words;
    Fixed widest = 0;
    bool continuesAbove = false; // whether it begins just below the piece that was written before it
    bool isJoined = false;

    explicit Piece(const PDPlacedWord& word) : box(word.box), written(word.word->contentIndex) { Add(word); }

    void Add(const PDPlacedWord& word) {
        const Fixed width = word.box.right - word.box.left;
        if (width > widest) {
            widest = width;
            box.bottom = word.box.bottom;
            box.top = word.box.top;
        }
        box.left = std::min(box.left, word.box.left);
        box.right = std::max(box.right, word.box.right);
        words.push_back(word);
    }
    int64_t Space() const { return (int64_t(box.top) - box.bottom) / 2; } // the widest space within a line
};
using Pieces = std::vector<Piece>;

bool AreLevel(const FixedRect& a, const FixedRect& b) { return PDBottomsMeet(a, b) || PDBottomsMeet(b, a); }

// Returns whether the distance between two boxes would be less than `space` if they were on the same line.
bool AreNear(const FixedRect& a, const FixedRect& b, int64_t space) {
    return a.left < b.right + space && b.left < a.right + space;
}

bool IsNextLine(const Piece& line, const Piece& next) {
    const int64_t space = next.Space();
    return std::abs(int64_t(next.box.left) - line.box.left) < space / 2 &&
           next.box.bottom < line.box.bottom - space && next.box.top > line.box.bottom - space;
}

Pieces ToPieces(const PDDirection& direction) {
    Pieces pieces;
    for (PDWord* word : direction.words) {
        const PDPlacedWord placed(word, direction.frame);
        if (!pieces.empty()) {
            Piece& last = pieces.back();
            const PDPlacedWord& before = last.words.back();
            const bool follows = word->contentIndex == before.word->contentIndex + 1 &&
                                 placed.box.left > before.box.right - last.Space();
            if (follows && (AreLevel(before.box, placed.box) || AreLevel(last.box, placed.box))) {
                last.Add(placed);
                continue;
            }
        }
        pieces.emplace_back(placed);
    }
    return pieces;
}

// --- Columns that were written line by line --------------------------------------------------------

struct Gap {
    Fixed left, right;
    Fixed Width() const { return right - left; }

    // Returns the widest part of the gap that has no words of `row`.
    Gap Within(const Piece& row) const {
        Gap widest = {left, left};
        Fixed from = left;
        const auto end = [&](Fixed at) {
            at = std::min(at, right);
            if (at - from > widest.Width()) widest = {from, at};
        };
        for (const PDPlacedWord& word : row.words) {
            end(word.box.left);
            from = std::max(from, word.box.right);
        }
        end(right);
        return widest;
    }
};

constexpr size_t kFewestWords = 4; // the smallest number of words in a line of text

// Returns whether lines are text and not a table: most of them are about as long as the longest one, and have
// several words without a large gap.
template <class Lines> bool IsText(const Lines& lines) {
    FixedRect box = lines.front().box;
    size_t words = 0, runs = 0;
    for (const Piece& line : lines) {
        FixedRectUnion(&box, &box, &line.box);
        words += line.words.size();
        runs++;
        for (size_t i = 1; i < line.words.size(); i++)
            runs += line.words[i].box.left > line.words[i - 1].box.right + line.Space();
    }
    const auto isFull = [&](const Piece& line) {
        return line.box.right - line.box.left > (box.right - box.left) / 10 * 7;
    };
    return words >= kFewestWords * runs &&
           size_t(std::ranges::count_if(lines, isFull)) * 3 >= lines.size() * 2;
}

Pieces SplitRows(Pieces rows) {
    constexpr size_t kFewest = 5;
    Pieces all;
    for (size_t first = 0, end; first < rows.size(); first = end) {
        Gap gap = Gap{rows[first].box.left, rows[first].box.right}.Within(rows[first]);
        for (end = first + 1; end < rows.size() && rows[end].box.top < rows[end - 1].box.top; end++) {
            const Gap next = gap.Within(rows[end]);
            if (next.Width() < 2 * rows[end].Space()) break;
            gap = next;
        }
        Pieces sides[2];
        if (end - first >= kFewest && gap.Width() >= 2 * rows[first].Space()) {
            for (size_t i = first; i < end; i++) {
                Piece* parts[2] = {};
                for (const PDPlacedWord& word : rows[i].words) {
                    const int side = word.box.left >= gap.right;
                    parts[side] ? parts[side]->Add(word)
                                : void(parts[side] = &sides[side].emplace_back(word));
                }
            }
        }
        // If most lines have text on only one side of the gap, the two sides are not columns. In a list, for
        // example, terms and their explanations can alternate in this way.
        const bool areLevel = 2 * (sides[0].size() + sides[1].size()) >= 3 * (end - first);
        const bool areColumns = areLevel && std::ranges::all_of(sides, [](const Pieces& side) {
                                    return side.size() >= kFewest && IsText(side);
                                });
        if (areColumns) {
            for (Pieces& side : sides) std::ranges::move(SplitRows(std::move(side)), std::back_inserter(all));
        } else {
            std::move(rows.begin() + ptrdiff_t(first), rows.begin() + ptrdiff_t(end),
                      std::back_inserter(all));
        }
    }
    for (size_t i = 0; i < all.size(); i++) {
        all[i].written = int32_t(i);
        all[i].continuesAbove = i > 0 && IsNextLine(all[i - 1], all[i]);
    }
    return all;
}

// --- Dividing ----------------------------------------------------------------------------------------

// Returns whether the words of `piece` fit beside the words of `line`, or into the gaps between them. For
// example, two small lines can be beside a large heading. After one of them has been joined with the heading,
// the other does not fit, because it is above or below the first.
bool FitsInto(const Piece& line, const Piece& piece) {
    constexpr size_t kLongest = 1000; // the largest number of words in a line for which this is checked
    const auto overlap = [space = piece.Space() / 4](const PDPlacedWord& a, const PDPlacedWord& b) {
        return a.box.left + space < b.box.right && b.box.left + space < a.box.right;
    };
    return line.words.size() <= kLongest && std::ranges::none_of(line.words, [&](const PDPlacedWord& word) {
               return std::ranges::any_of(piece.words,
                                          [&](const PDPlacedWord& other) { return overlap(word, other); });
           });
}

// Joins pieces that are next to each other on a line. A word in bold type, for example, may have been written
// after the rest of its line.
void JoinNeighbors(Pieces& pieces) {
    PDSortLines<Piece>(pieces, PDBottomsMeet);
    size_t count = 0;
    for (Piece& piece : pieces) {
        Piece* last = count > 0 ? &pieces[count - 1] : nullptr;
        if (last && !piece.continuesAbove && PDBottomsMeet(last->box, piece.box) &&
            AreNear(last->box, piece.box, piece.Space()) && FitsInto(*last, piece)) {
            last->written = std::min(last->written, piece.written);
            for (const PDPlacedWord& word : piece.words) last->Add(word);
            last->isJoined = true;
        } else if (&pieces[count++] != &piece) {
            pieces[count - 1] = std::move(piece);
        }
    }
    pieces.erase(pieces.begin() + ptrdiff_t(count), pieces.end());
    for (Piece& piece : pieces) {
        if (piece.isJoined)
            std::ranges::stable_sort(piece.words, {}, [](const PDPlacedWord& word) { return word.box.left; });
    }
}

using Part = std::span<Piece>; // sorted from top to bottom

bool ContinuesRow(Part part, size_t i) {
    return i > 0 && i < part.size() && part[i].box.left > part[i - 1].box.left &&
           std::abs(int64_t(part[i].box.bottom) - part[i - 1].box.bottom) <= part[i].Space() / 2;
}

// Returns whether a piece is a note in the margin, at a height between two lines of a text.
bool IsNoteBetweenLines(Part part, size_t i) {
    if (i == 0 || i + 1 >= part.size()) return false;
    const Piece &above = part[i - 1], &note = part[i], &below = part[i + 1];
    const auto isBeside = [&, space = note.Space()](const Piece& line) {
        return line.words.size() >= kFewestWords && !AreNear(line.box, note.box, space) &&
               std::abs(int64_t(line.box.bottom) - note.box.bottom) > space / 2;
    };
    return below.continuesAbove && below.written == above.written + 1 && note.words.size() >= kFewestWords &&
           isBeside(above) && isBeside(below);
}

// Divides a part of the page into sections, from top to bottom. A section ends below a line if everything
// down to this line was written before everything below it (Piece::written). But a note in the margin stays
// in the same section as the line above it.
std::vector<Part> DivideByContent(Part part) {
    std::vector<int32_t> firstBelow(part.size() + 1, INT32_MAX);
    for (size_t i = part.size(); i-- > 0;) firstBelow[i] = std::min(firstBelow[i + 1], part[i].written);
    std::vector<Part> sections;
    int32_t lastAbove = -1;
    for (size_t i = 0, start = 0; i < part.size(); i++) {
        lastAbove = std::max(lastAbove, part[i].written);
        if (lastAbove > firstBelow[i + 1] || ContinuesRow(part, i + 1) || IsNoteBetweenLines(part, i + 1))
            continue;
        sections.push_back(part.subspan(start, i + 1 - start));
        start = i + 1;
    }
    return sections;
}

// Finds the columns at the top of `part`, a part of the page, and stores their boxes in `columns`. Returns
// the number of pieces in these columns. A piece is a line of text or a part of one.
size_t FindColumns(Part part, std::vector<FixedRect>* columns) {
    constexpr size_t kMost = 50; // more columns than text has
    for (size_t i = 0; i < part.size(); i++) {
        if (columns->size() == kMost) return i;
        FixedRect box = part[i].box;
        const auto joins = [&, space = part[i].Space() / 4](const FixedRect& column) {
            if (!AreNear(box, column, space)) return false;
            FixedRectUnion(&box, &box, &column);
            return true;
        };
        std::vector<FixedRect> next = *columns;
        while (std::erase_if(next, joins) > 0) {
        } // the new box may touch further columns
        if (next.empty() && columns->size() > 1) return i;
        next.push_back(box);
        *columns = std::move(next);
    }
    return part.size();
}

bool IsIn(const Piece& piece, const FixedRect& column) {
    return piece.box.left >= column.left && piece.box.left <= column.right;
}

// Finds a column that is above or below all others, such as a title or a page number. Returns the index at
// which `part`, a part of the page, must be divided to separate this column from the others. Returns 0 if
// there is no such column.
size_t FindEndOfSingle(Part part, std::span<const FixedRect> columns) {
    for (const FixedRect& column : columns) {
        const auto isIn = [&](const Piece& piece) { return IsIn(piece, column); };
        const auto count = std::ranges::count_if(part, isIn);
        if (std::ranges::all_of(part.first(size_t(count)), isIn)) return size_t(count);
        if (std::ranges::all_of(part.last(size_t(count)), isIn)) return part.size() - size_t(count);
    }
    return 0;
}

// Returns whether two columns are text, and one was written completely before the other.
bool AreSeparateTexts(std::span<const Piece*> some, std::span<const Piece*> others) {
    constexpr size_t kFewest = 5; // the smallest number of lines in the longer column
    if (some.empty() || others.empty() || std::max(some.size(), others.size()) < kFewest) return false;
    const auto areBefore = [](std::span<const Piece*> first, std::span<const Piece*> second) {
        return std::ranges::max(first, {}, &Piece::written)->written <
               std::ranges::min(second, {}, &Piece::written)->written;
    };
    const auto isText = [](std::span<const Piece*> lines) {
        return IsText(lines | std::views::transform([](const Piece* line) -> const Piece& { return *line; }));
    };
    return (areBefore(some, others) || areBefore(others, some)) && isText(some) && isText(others);
}

// Returns whether two columns are read one after the other. Otherwise they are read line by line. The caller
// must check for columns of amounts (HasAmounts), which are always read line by line.
//
// Columns are read one after the other if they are separate texts (AreSeparateTexts), or if at least half of
// the lines of one column have a line of the other column beside them. Lines above the start or below the end
// of the other column do not count. In a list, terms and explanations can alternate, so that few lines are
// beside each other. Such a list is read line by line.
bool AreBeside(Part part, const FixedRect& column, const FixedRect& other) {
    std::vector<const Piece*> lines[2];
    for (const Piece& piece : part) {
        if (IsIn(piece, column)) lines[0].push_back(&piece);
        if (IsIn(piece, other)) lines[1].push_back(&piece);
    }
    if (AreSeparateTexts(lines[0], lines[1])) return true;
    const auto haveNeighbors = [](std::span<const Piece*> some, std::span<const Piece*> others) {
        size_t count = 0, level = 0, next = 0;
        for (const Piece* line : some) {
            while (next < others.size() && others[next]->box.bottom >= line->box.top) next++;
            if (next == others.size()) break;
            if (line->box.bottom > others.front()->box.top) continue;
            const auto near = others.subspan(next, std::min<size_t>(2, others.size() - next));
            level +=
                std::ranges::any_of(near, [=](const Piece* each) { return AreLevel(each->box, line->box); });
            count++;
        }
        return level > 0 && 2 * level >= count;
    };
    return haveNeighbors(lines[0], lines[1]) || haveNeighbors(lines[1], lines[0]);
}

// Returns whether most lines of a column are amounts. Such a column is read together with the text on its
// left.
bool HasAmounts(Part part, const FixedRect& column) {
    size_t amounts = 0, others = 0; // the others may be titles, for example
    for (size_t i = 0; i < part.size(); i++) {
        if (!IsIn(part[i], column)) continue;
        if (!ContinuesRow(part, i)) return false;
        const auto count = [&](uint16_t attribute) {
            return std::ranges::count_if(
                part[i].words, [&](const PDPlacedWord& placed) { return placed.word->Has(attribute); });
        };
        const bool isAmount = count(kWordDigits) == 1 && count(kWordLetters) == 0;
        (isAmount ? amounts : others)++;
    }
    return amounts > others;
}

// Divides a part of the page into smaller parts, and returns them in reading order.
std::vector<Part> Divide(Part part) {
    std::vector<Part> parts = DivideByContent(part);
    if (parts.size() > 1) return parts;
    std::vector<FixedRect> columns;
    const size_t end = FindColumns(part, &columns);
    if (columns.size() == 1) return {part.first(1), part.subspan(1)};
    if (end < part.size()) return {part.first(end), part.subspan(end)};
    if (const size_t single = FindEndOfSingle(part, columns))
        return {part.first(single), part.subspan(single)};
    parts.clear();
    std::ranges::sort(columns, {}, &FixedRect::left);
    for (size_t i = columns.size(); i-- > 1;) {
        if (AreBeside(part, columns[i - 1], columns[i]) && !HasAmounts(part, columns[i])) continue;
        columns[i - 1].right = columns[i].right;
        columns.erase(columns.begin() + ptrdiff_t(i));
    }
    if (columns.size() == 1) {
        for (size_t i = 0; i < part.size(); i++) parts.push_back(part.subspan(i, 1));
        return parts;
    }
    for (const FixedRect& column : columns) {
        const auto isIn = [&](const Piece& piece) { return piece.box.left <= column.right; };
        const Part rest = std::ranges::stable_partition(part, isIn);
        parts.push_back(part.first(part.size() - rest.size()));
        part = rest;
    }
    return parts;
}

void Read(Part page, PDWordList& words) {
    // The average number of times that each piece may be examined while the page is being divided. When this
    // number is reached, the rest of the page is read line by line.
    constexpr size_t kMostRounds = 100;
    std::vector<Part> ahead = {page};
    for (size_t visited = 0; !ahead.empty();) {
        const Part part = ahead.back();
        ahead.pop_back();
        visited += part.size();
        if (part.size() > 1 && visited / kMostRounds <= page.size()) {
            const std::vector<Part> parts = Divide(part);
            ahead.insert(ahead.end(), parts.rbegin(), parts.rend());
            continue;
        }
        for (const Piece& piece : part)
            for (const PDPlacedWord& placed : piece.words) words.sorted.push_back(placed.word);
    }
}

} // namespace

void PDWordSortByColumns(PDWordList& words) {
    words.blocks.clear();
    words.sorted.clear();
    for (PDWord* word : words.inContent) word->ReadAs(word->written);
    for (const PDDirection& direction : PDSplitByDirection(words.inContent)) {
        Pieces pieces = SplitRows(ToPieces(direction));
        JoinNeighbors(pieces);
        Read(pieces, words);
    }
    words.NumberSorted();
}
