// The words of a page, as the finder stores them.
//
// Words are never moved in memory. The characters and styles of all words are stored together to need few
// allocations.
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
    char32_t unicode; // 0 if the character before stands for both
};

struct PDWordList;

struct PDWord {
    PDWordList* list;
    FixedRect box; // the first area, or a box around the whole rotated word
    int32_t firstChar, firstArea, areaCount;
    int32_t firstJoint = 0, jointCount = 0;
    const PDStyle* changes = nullptr; // the styles after the first one
    int32_t style;                    // the style of the first character
    int32_t offset;                   // the position of the first character on the page
    int32_t endOffset = 0;            // the position after the last character on the page
    int32_t previousEnd = 0;          // the endOffset of the word before this one in the content
    int32_t sortedIndex = 0, contentIndex = 0;
    uint16_t attributes = 0;
    uint8_t length = 0;
    int8_t delta = 0;
    PDTurn written = kUpright;    // the direction of its glyphs
    PDTurn turn = kUpright;       // the direction for reading, which depends on the order of the words
    bool hasVerticalFont = false; // whether its first character is for vertical writing
    bool isJoined = false;        // whether it has become a part of another word

    bool Has(uint16_t attribute) const { return attributes & attribute; }
    std::span<PDWordChar> Chars() const;
    std::span<const FixedQuad> Areas() const;
    void AddCharacterAttributes();

    void ReadAs(PDTurn how);
};

// A place where two parts of a word were joined, for example the parts before and after a hyphen at the end
// of a line. `firstChar` is the index in the word of the first character after this place. `offset` is the
// position of this character among all characters that the page shows.
struct PDWordJoint {
    int32_t firstChar, offset;
};

// A block of text. `first` and `last` are the indexes of its first and last word in PDWordList::sorted.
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

    PDWord* Add(const PDWord& word); // adds a copy at the end
    void NumberSorted();
};

inline std::span<PDWordChar> PDWord::Chars() const {
    return {list->chars.data() + firstChar, size_t(length)};
}
inline std::span<const FixedQuad> PDWord::Areas() const {
    return {list->areas.data() + firstArea, size_t(areaCount)};
}

// Turns a box so that its text runs from left to right, with the first line at the top.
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
