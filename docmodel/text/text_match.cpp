// The words of a page are written as one line of text, which is then searched. This is done in three ways,
// and a match in any of the three lines counts. For the words "(An exam-" and "ple, well-known)", the lines
// are:
//
//     bare       " AN EXAMPLE WELL KNOWN"
//     literal    "(AN EXAMPLE,WELL-KNOWN)"
//     hyphens    "(AN EXAM-PLE,WELL-KNOWN)"
//
// The last two lines have a space only if there is a letter or digit on both sides of it. So the result is
// the same, whether or not the word finder has separated words at a punctuation mark.
//
// The word finder separates raised text, such as the letters of "19th", from its neighbors. It does the same
// with lowered text that is not smaller. If a page has such text, each line is searched once more without the
// spaces around this text.
#include "docmodel/text/text_match.h"

#include "content/words/word_text.h"
#include "docmodel/text/host_encoding.h"
#include "docmodel/text/shift_jis.h"
#include "docmodel/text/text_find.h"
#include "docmodel/words/held_words.h"
#include "platform/control/text/code_page.h"
#include "support/util.h"

#include <algorithm>
#include <complex>
#include <string>

namespace {

constexpr int16_t kTextSize = 256; // of a word and of the search text, with the zero byte
constexpr std::string_view kMarksBehindWord = ",.;!?-:'\"";

// Stands for a character on the page that the system's encoding lacks. The word finder returns '?' for such a
// character, but a search for a question mark must not find it.
constexpr char kMatchesNothing = '\x7F';

enum class Reading { Bare, Literal, WithHyphens };

// --- Spelling --------------------------------------------------------------------------

// Converts texts so that two texts that match become equal.
class Spelling {
public:
    explicit Spelling(uint32_t options) : options_(options) {}

    std::string operator()(std::string text) const {
        if (isDoubleByte && options_ & PDFindFoldWidth) text = PDShiftJISNarrow(text);
        if (softHyphen_.size() == 1) std::ranges::replace(text, softHyphen_[0], '-');
        if (options_ & PDFindMatchCase) return text;
        if (isDoubleByte) return PDShiftJISUpperCase(text);
        RTuppercase(text.data());
        return text;
    }

    // Returns whether a space between `before` and `behind` matters, because it separates two words.
    bool NeedsSpace(std::string_view before, std::string_view behind) const {
        return !before.empty() && !behind.empty() && IsLetter(before[LastCharacter(before)]) &&
               IsLetter(behind[0]);
    }

    bool BeginsCharacter(std::string_view word, size_t place) const {
        return LastCharacter(word.substr(0, place + 1)) == place;
    }

    const bool isDoubleByte = PDGetHostEncoding() != 0;

private:
    // Japanese characters don't count as letters, because Japanese is written without spaces.
    bool IsLetter(char c) const { return RTisalnum(c) || (uint8_t(c) >= 0x80 && !isDoubleByte); }

    size_t LastCharacter(std::string_view text) const {
        if (!isDoubleByte) return text.size() - 1;
        size_t last = 0;
        for (size_t i = 0; i < text.size(); i += PDShiftJISCharLength(text.substr(i))) last = i;
        return last;
    }

    uint32_t options_;
    // Some documents use soft hyphens as ordinary ones, even in the middle of a line.
    const std::string softHyphen_ = platform::FromUnicode(0xAD);
};

// --- The page ----------------------------------------------------------------------------

std::string Read(const PDWord* word, Reading reading, bool isDoubleByte) {
    char text[kTextSize];
    PDWordGetString(word, text, kTextSize);
    if (reading == Reading::Bare && !(isDoubleByte && uint8_t(text[0]) >= 0x80)) {
        int16_t length;
        PDWordFilterWord(word, text, kTextSize, &length);
        return text;
    }
    if (!(PDWordGetAttr(word) & (kWordBroken | kWordUnknown))) return text;

    uint16_t types[kTextSize];
    PDWordGetCharacterTypes(word, types, kTextSize);
    std::string letters;
    for (size_t i = 0; text[i]; i++) {
        if (reading == Reading::Literal && types[i] & kTypeLineHyphen) continue;
        letters += text[i] == '?' && types[i] & kTypeUnknown ? kMatchesNothing : text[i];
    }
    return letters;
}

// Returns whether `next` directly follows `word`, but is higher or lower on the page.
bool AreShifted(const PDWord* word, const PDWord* next) {
    if (PDWordEndOffset(word) != PDWordGetFullCharOffset(next)) return false;
    FixedQuad own = {}, other = {};
    PDWordGetNthQuad(word, PDWordGetNumQuads(word) - 1, &own);
    PDWordGetNthQuad(next, 0, &other);
    const auto vector = [](FixedPoint from, FixedPoint to) {
        return std::complex<double>(double(to.h) - from.h, double(to.v) - from.v);
    };
    // `step` leads from the end of `word` to the start of `next`. Its real part is the distance upwards, and
    // its imaginary part is the distance along the line, both in heights of `word`.
    const std::complex<double> up = vector(own.bottomRight, own.topRight),
                               step = vector(own.bottomRight, other.bottomLeft) / up;
    const double height = std::max(1.0, std::abs(vector(other.bottomLeft, other.topLeft) / up));
    const double shift = std::abs(step.real()), gap = std::abs(step.imag());
    return gap < height / 12 && shift > height / 12 && shift < height / 2;
}

// Returns whether two words can be read as one, although the word finder has separated them because one is
// raised or lowered. Returns false for:
//  - two numbers: a search for "102" must not find 10 with the exponent 2.
//  - words with a punctuation mark between them: a search for "r1" ignores such marks, and must not find
//    "order," with a raised 1 behind it. But a word that is only a punctuation mark, such as the bracket
//    after the raised letters in "(19th)", can be joined to the word before it.
bool AreOneWord(const PDWord* word, const PDWord* next) {
    if (!AreShifted(word, next)) return false;
    if (PDWordGetAttr(word) & kWordEndsWithPunctuation) return false;
    if (PDWordGetLength(next) > 1 && PDWordGetAttr(next) & kWordBeginsWithPunctuation) return false;
    uint16_t types[kTextSize], first = 0;
    PDWordGetCharacterTypes(word, types, kTextSize);
    PDWordGetCharacterTypes(next, &first, 1);
    return !(types[PDWordGetLength(word) - 1] & first & kTypeDigit);
}

class Line {
public:
    Line(std::span<PDWord* const> words, Reading reading, const Spelling& spelling)
        : words_(words), spelling_(spelling) {
        std::string last;
        const PDWord* before = nullptr;
        for (const PDWord* word : words) {
            std::string text = spelling(Read(word, reading, spelling.isDoubleByte));
            bool isSpaced = reading == Reading::Bare || (before && PDWordGetAttr(before) & kWordBeforeSpace &&
                                                         spelling.NeedsSpace(last, text));
            const bool isOneWord = isSpaced && !last.empty() && AreOneWord(before, word);
            // In a bare line, a word that is only a punctuation mark is empty. It gets no space, because the
            // next word would otherwise have two spaces before it.
            if (isOneWord && text.empty()) isSpaced = false;
            if (isSpaced) text_ += ' ';
            places_.push_back({text_.size(), text_.size() + text.size(), isSpaced && isOneWord});
            text_ += text;
            last = std::move(text);
            before = word;
        }
    }

    // Removes the spaces around raised and lowered text. Returns false if there are none.
    bool JoinRaisedText() {
        if (std::ranges::none_of(places_, &Place::continuesWord)) return false;
        std::string joined;
        size_t copied = 0;
        for (Place& place : places_) {
            if (place.continuesWord) copied++; // skips the space
            joined.append(text_, copied, place.end - copied);
            copied = place.end;
            place.start = joined.size() - (place.end - place.start);
            place.end = joined.size();
        }
        text_ = std::move(joined);
        isJoined_ = true;
        return true;
    }

    void Find(const std::string& text, bool wholeWords, std::vector<PDTextMatch>* matches) const {
        for (size_t at = text_.find(text); at != text_.npos; at = text_.find(text, at + 1)) {
            const size_t end = at + text.size();
            const auto first = WordAt(at), last = WordAt(end - 1);
            if (!spelling_.BeginsCharacter(std::string_view(text_).substr(first->start), at - first->start))
                continue;
            if (wholeWords && !(at == first->start && EndsWord(*last, end))) continue;
            if (wholeWords && (IsJoined(first) || IsJoined(last + 1))) continue;
            matches->push_back(words_.subspan(size_t(first - places_.begin()), size_t(last - first) + 1));
        }
    }

private:
    struct Place {
        size_t start, end;
        // Whether it is separated from the word before it only because one of them is raised or lowered.
        bool continuesWord;
    };
    using Iterator = std::vector<Place>::const_iterator;

    // Returns the word to which the character at `place` in text_ belongs. This character must not be a
    // space.
    Iterator WordAt(size_t place) const { return std::ranges::upper_bound(places_, place, {}, &Place::end); }

    // Returns whether the space before a word was removed.
    bool IsJoined(Iterator word) const { return isJoined_ && word != places_.end() && word->continuesWord; }

    bool EndsWord(const Place& word, size_t end) const {
        return end == word.end || (end + 1 == word.end && kMarksBehindWord.find(text_[end]) != text_.npos);
    }

    std::span<PDWord* const> words_;
    const Spelling& spelling_;
    std::string text_;
    std::vector<Place> places_; // of the words in text_
    bool isJoined_ = false;     // whether JoinRaisedText has removed spaces
};

// --- The text ------------------------------------------------------------------------------

std::string WithoutLigatures(const char* text, bool isDoubleByte) {
    const PDWordCharMapPtr ligatures(isDoubleByte ? nullptr : PDWordCharMapNewDefault(nullptr));
    char letters[kTextSize];
    PDWordCharMapApply(text, letters, kTextSize, ligatures.get());
    return letters;
}

// Returns the text with a single space between its words. Unless `reading` is Bare, leaves out the spaces
// next to punctuation marks and Japanese characters.
std::string Respaced(std::string_view text, Reading reading, const Spelling& spelling) {
    constexpr const char* blanks = " \t\r\n";
    std::string result;
    for (size_t start = text.find_first_not_of(blanks); start != text.npos;) {
        const size_t end = text.find_first_of(blanks, start);
        const std::string_view word = text.substr(start, end - start);
        if (reading == Reading::Bare ? !result.empty() : spelling.NeedsSpace(result, word)) result += ' ';
        result += word;
        start = text.find_first_not_of(blanks, end);
    }
    return result;
}

// Returns the text with spaces where the word finder would separate words, or an empty text if there is
// punctuation around the words.
std::string BareWords(const std::string& text) {
    char split[2 * kTextSize], bare[2 * kTextSize];
    PDWordSplitString(nullptr, split, text.c_str(), sizeof split);
    return PDWordFilterString(nullptr, bare, split) ? "" : bare;
}

} // namespace

std::vector<PDTextMatch> PDMatchText(std::span<PDWord* const> words, const char* text, uint32_t options) {
    const Spelling spelling(options);
    const std::string spelled = spelling(WithoutLigatures(text, spelling.isDoubleByte));
    const std::string literal = Respaced(spelled, Reading::Literal, spelling);

    const bool wholeWords = options & PDFindMatchWholeWord;
    std::vector<PDTextMatch> matches;
    auto look = [&](Reading reading, const std::string& wanted) {
        if (wanted.empty()) return;
        Line line(words, reading, spelling);
        line.Find(wanted, wholeWords, &matches);
        if (line.JoinRaisedText()) line.Find(wanted, wholeWords, &matches);
    };
    look(Reading::Bare, BareWords(Respaced(spelled, Reading::Bare, spelling)));
    look(Reading::Literal, literal);
    if (literal.find('-') != literal.npos) look(Reading::WithHyphens, literal);
    return matches;
}
