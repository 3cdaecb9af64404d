// Removes the punctuation around words, and inserts spaces between the words of a text.
#include "content/words/word_list.h"
#include "content/words/word_text.h"
#include "platform/control/text/code_page.h"
#include "support/resources.h"

#include <algorithm>
#include <cstring>
#include <memory>

namespace {

bool IsDigit(uint8_t c) { return c >= '0' && c <= '9'; }
// Setting bit 0x20 turns an ASCII capital into its small letter, so 'A' (0x41) is tested as 'a'
// (0x61). Letters with accents are not matched.
bool IsLetter(uint8_t c) { return (c | 0x20) >= 'a' && (c | 0x20) <= 'z'; }

struct FreeResource {
    void operator()(void* data) const { RTFreeResourceData(data); }
};

// Looks up the types of characters, such as kTypeDigit, in the table `types`. If `types` is null, uses the
// table for the system's encoding.
class Types {
public:
    // A table from the caller is only pointed to, so it must outlive this object. The system's
    // table must have 512 bytes, one 16-bit entry for each of the 256 byte values.
    explicit Types(const uint16_t* types) : types_(types) {
        if (types) return;
        int32_t size = 0;
        own_.reset(RTLoadOwnResourceData(resource::CharacterClasses, &size));
        if (!own_ || size < 512) Raise(kErrorNoResource);
        types_ = static_cast<const uint16_t*>(own_.get());
    }
    // The cast is needed because `char` can be signed. A byte such as 0xE9 would otherwise be a
    // negative index.
    uint16_t operator[](char c) const { return types_[uint8_t(c)]; }

private:
    const uint16_t* types_;
    // Null if the caller passed a table, so that only a loaded resource is freed.
    std::unique_ptr<void, FreeResource> own_;
};

// A lead byte just before the terminator counts as a single character. Otherwise the loops below
// would step over the end of the string.
bool IsPair(const char* text) { return text[0] && text[1] && platform::IsLeadByte(uint8_t(*text)); }

} // namespace

// Returns whether the result is shorter than the word, because characters were removed or because
// `size`, which includes the terminator, was too small. If `size` is not positive, `buffer` is not
// touched.
RTBool PDWordFilterWord(const PDWord* word, char* buffer, int16_t size, int16_t* length) {
    *length = 0;
    if (size <= 0) return word->length > 0;
    std::span<const PDWordChar> chars = word->Chars();
    chars = chars.first(std::min(chars.size(), size_t(size) - 1));
    // A word with digits but no letters is trimmed by stricter rules: only a digit, or a sign
    // directly before one, can begin it.
    const bool isNumber = word->Has(kTypeDigit) && !word->Has(kTypeLetter | kTypeOtherLetter | kWordLigature);
    auto isPlain = [=](const PDWordChar& c) { return IsDigit(c.code) || (!isNumber && IsLetter(c.code)); };
    auto begins = [&](size_t i) {
        const uint16_t type = chars[i].type;
        if (type & kTypeDigit || (type & kTypeUnknown && isPlain(chars[i]))) return true;
        // The hyphen of "-5" is kept, but that of "-a" is removed.
        if (isNumber)
            return type & (kTypeHyphen | kTypeComma | kTypeStop) && i + 1 < chars.size() &&
                   chars[i + 1].type & kTypeDigit;
        return (type & (kTypeLetter | kTypeAccent | kTypeLigature | kTypeOtherLetter)) != 0;
    };
    auto isTrailing = [&](const PDWordChar& c) {
        if (c.type & kTypeHyphen || (c.type & kTypePunctuation && !(c.type & kTypeInWord))) return true;
        return c.type & kTypeUnknown && !isPlain(c);
    };
    size_t first = 0, end = chars.size();
    while (first < end && !begins(first)) first++;
    while (end > first + 1 && isTrailing(chars[end - 1])) end--;
    for (const PDWordChar& c : chars.subspan(first, end - first)) {
        // Inside the word, ordinary punctuation stays. Only line hyphens and characters of unknown
        // type are dropped, except ASCII letters and digits.
        const bool isLeftOut =
            c.type & kTypeLineHyphen || (c.type & kTypeUnknown && !IsDigit(c.code) && !IsLetter(c.code));
        if (!isLeftOut) buffer[(*length)++] = char(c.code);
    }
    buffer[*length] = 0;
    return *length < word->length;
}

// Copies `text` and moves `out` back whenever the characters just written turn out to surround a
// word: "(a, b)!" becomes "a b". `buffer` needs room for the whole text and its terminator.
// Returns whether the text became shorter.
RTBool PDWordFilterString(const uint16_t* charTypes, char* buffer, const char* text) {
    const Types types(charTypes);
    const size_t oldLength = std::strlen(text);
    char* out = buffer;
    char* zone = buffer;         // the start of the spaces and punctuation before a word
    char* punctuation = nullptr; // the start of punctuation that may be at the end of a word
    while (*text) {
        if (*text == ' ') {
            // `zone` stays at the first space or the punctuation before it, so "a - b" and "a, b"
            // both become "a b", and several spaces become one.
            if (!zone) zone = punctuation ? punctuation : out;
            out = zone;
            punctuation = nullptr;
            *out++ = *text++;
            continue;
        }
        const bool isPair = IsPair(text);
        const uint16_t type = isPair ? 0 : types[*text];
        if (!(type & kTypePunctuation) || type & kTypeInWord) {
            // Punctuation is dropped only if a space or the start of the text precedes it. In
            // "a.b", `zone` is null, so the stop stays.
            if (zone && punctuation) out = punctuation;
            zone = punctuation = nullptr;
            // Copies the lead byte. The statement at the end of the loop copies the second byte.
            if (isPair) *out++ = *text++;
        } else if (!(zone && type & (kTypeHyphen | kTypeComma | kTypeStop) && types[text[1]] & kTypeDigit)) {
            if (!punctuation) punctuation = out;
        }
        *out++ = *text++;
    }
    if (zone || punctuation) out = zone ? zone : punctuation;
    // Spaces before the first word leave one space at the start, because `zone` begins at
    // `buffer`.
    char* start = buffer;
    while (start < out && *start == ' ') start++;
    std::memmove(buffer, start, size_t(out - start));
    buffer[out - start] = 0;
    return size_t(out - start) != oldLength;
}

// Returns whether a character of two bytes is a letter or digit that is as wide as an ideograph.
static bool IsWideLetter(const char* pair) {
    const uint8_t trail = uint8_t(pair[1]);
    return uint8_t(pair[0]) == 0x82 && ((trail >= 0x4F && trail <= 0x58) ||
                                        (trail >= 0x60 && trail <= 0x79) || (trail >= 0x81 && trail <= 0x9A));
}

// Returns the number of inserted spaces, not whether all of the text fitted. The output can grow
// ahead of the input, so `buffer` must not overlap `text`.
int16_t PDWordSplitString(const uint16_t* charTypes, char* buffer, const char* text, int16_t size) {
    if (size <= 0) return 0;
    const Types types(charTypes);
    int room = size - 1;
    int16_t spaces = 0;
    bool hasWord = false, isEnded = false;
    const char* last = nullptr; // the character before `text`
    for (int length; *text && room > 0; last = text, text += length) {
        const bool isPair = IsPair(text), afterPair = last && text - last == 2;
        length = isPair ? 2 : 1;
        bool needsSpace = false;
        if (isPair) {
            // Each character of two bytes becomes a word of its own, but consecutive wide letters
            // and digits stay together.
            needsSpace = last && *last != ' ' && !(afterPair && IsWideLetter(last) && IsWideLetter(text));
        } else if (*text == ' ') {
            hasWord = isEnded = false;
        } else if (const uint16_t type = types[*text]; !(type & kTypeNoWord) || type & kTypeInWord) {
            // The space is inserted only when the next word begins, so "a,b" becomes "a, b", while
            // "(a" is unchanged because no word came before the parenthesis.
            needsSpace = afterPair || (hasWord && isEnded);
            hasWord = true;
            isEnded = false;
        } else {
            // A comma or stop between two digits does not end the word, so "1,000" stays whole.
            const bool isInNumber = hasWord && type & (kTypeComma | kTypeStop) && last &&
                                    types[*last] & kTypeDigit && types[text[1]] & kTypeDigit;
            needsSpace = afterPair;
            isEnded |= !isInNumber;
        }
        // Stops before a character that does not fit together with its space. So no pair is cut in
        // half, and one byte is left for the terminator.
        if (room < length + needsSpace) break;
        if (needsSpace) {
            *buffer++ = ' ';
            spaces++;
        }
        buffer = std::copy_n(text, length, buffer);
        room -= length + needsSpace;
    }
    *buffer = 0;
    return spaces;
}
