// The words of a page, as the finder keeps them.
//
// Words never move in memory. Their characters and styles are stored together for the whole list, so
// that a page with many words needs few allocations.
#pragma once

#include "content/words/line_frame.h"
#include "content/words/word_finder.h"
#include "support/memory.h"

#include <deque>
#include <span>
#include <vector>

template <class T> using PDWordStore = std::vector<T, RTAllocator<T>>;

struct PDWordChar {
    uint16_t type;
    uint8_t code;     // in the encoding of the system
    char32_t unicode; // 0: the rest of the character before
};

struct PDWordList;

struct PDWord {
    PDWordList* list;
    FixedRect box; // the first one; around all of it when it is rotated
    int32_t firstChar, firstArea, areaCount;
    int32_t firstJoint = 0, jointCount = 0;
    const PDStyle* changes = nullptr; // of the style, after the first character
    int32_t style;                    // of the first character
    int32_t offset;                   // of its first character on the page
    int32_t sortedIndex = 0, contentIndex = 0;
    uint16_t attributes = 0;
    uint8_t length = 0;
    int8_t delta = 0;
    PDTurn written = kUpright;    // how its glyphs run
    PDTurn turn = kUpright;       // how it is read: orders can change that
    bool hasVerticalFont = false; // at its first character
    bool isJoined = false;        // now a part of another word

    bool Has(uint16_t attribute) const { return attributes & attribute; }
    std::span<PDWordChar> Chars() const;
    std::span<const FixedQuad> Areas() const;
    void AddCharacterAttributes(); // what its characters tell

    void ReadAs(PDTurn how);
};

// The characters from the first one on stand elsewhere on the page than those before.
struct PDWordJoint {
    int32_t firstChar, offset;
};

// Words that stand together, as a range of the sorted table.
struct PDBlockRange {
    int32_t first, last;
    FixedRect box;
    bool isVertical;
};

struct PDWordList {
    const PDWordFinder* finder = nullptr;
    std::deque<PDWord, RTAllocator<PDWord>> words;
    PDWordStore<PDWord*> inContent, sorted;
    PDWordStore<PDBlockRange> blocks;
    PDWordStore<PDWordChar> chars;
    PDWordStore<FixedQuad> areas;
    PDWordStore<PDWordJoint> joints;
    std::deque<PDStyle, RTAllocator<PDStyle>> changes;

    PDWord* Add(const PDWord& word); // at the end of the content
    void NumberSorted();
};

inline std::span<PDWordChar> PDWord::Chars() const {
    return {list->chars.data() + firstChar, size_t(length)};
}
inline std::span<const FixedQuad> PDWord::Areas() const {
    return {list->areas.data() + firstArea, size_t(areaCount)};
}

// A box as the text runs: from left to right, the first line at the top.
inline FixedRect PDTurnBox(const FixedRect& box, PDTurn turn) {
    switch (turn) {
    case kUpwards: return {box.bottom, -box.left, box.top, -box.right};
    case kUpsideDown: return {-box.right, -box.bottom, -box.left, -box.top};
    case kDownwards: return {-box.top, box.right, -box.bottom, box.left};
    default: return box;
    }
}
inline FixedPoint PDTurnPoint(FixedPoint point, PDTurn turn) {
    const FixedRect box = PDTurnBox({point.h, point.v, point.h, point.v}, turn);
    return {box.left, box.top};
}
