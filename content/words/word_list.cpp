// Adds words to a list, and sets the attributes that depend on their characters.
#include "content/words/word_list.h"

// A deque that grows at its end leaves its elements in place, so the addresses in `inContent` stay
// valid. The copy takes over the indexes of its characters and areas, not the data behind them.
PDWord* PDWordList::Add(const PDWord& word) {
    words.push_back(word);
    words.back().contentIndex = int32_t(inContent.size());
    inContent.push_back(&words.back());
    return &words.back();
}

void PDWordList::NumberSorted() {
    for (size_t i = 0; i < sorted.size(); i++) sorted[i]->sortedIndex = int32_t(i);
}

// `written` stays unchanged, so a later sort can return to it.
void PDWord::ReadAs(PDTurn how) {
    turn = how;
    const bool isVertical = how == kUpwards || how == kDownwards;
    attributes = uint16_t((attributes & ~kWordVertical) | (isVertical ? kWordVertical : 0));
}

// Clears only the two flags for the ends of the word. The others accumulate over repeated calls.
void PDWord::AddCharacterAttributes() {
    attributes &= ~(kWordBeginsWithPunctuation | kWordEndsWithPunctuation);
    for (const PDWordChar& character : Chars()) {
        const uint16_t type = character.type;
        attributes |= type & (kTypeLetter | kTypeOtherLetter | kTypeDigit | kTypePunctuation | kTypeHyphen |
                              kTypeLigature);
        if (!(type & (kTypeLetter | kTypeOtherLetter | kTypeDigit))) attributes |= kWordOther;
        if (type & kTypeUnknown) attributes |= kWordUnknown;
    }
    if (length == 0) return;
    const PDWordChar& first = Chars().front();
    // An unknown character with the code 0x85 thus marks the start of a word, but not its end.
    const bool isDoubleByte = first.type & kTypeUnknown && first.code >= 0x80;
    if (first.type & kTypePunctuation || isDoubleByte) attributes |= kWordBeginsWithPunctuation;
    if (Chars().back().type & kTypePunctuation) attributes |= kWordEndsWithPunctuation;
}
