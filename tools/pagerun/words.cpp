// pagerun text: prints the text of a document in reading order.
//
// pagerun words: lists the words of a page with their positions and styles.
#include "content/words/word_finder.h"
#include "fonts/pdfont.h"
#include "platform/control/text/code_page.h"
#include "tools/pagerun/opened.h"
#include "tools/pagerun/output.h"

#include <algorithm>
#include <cstdio>
#include <memory>
#include <unordered_map>
#include <vector>

namespace {

// Returns the text of a word without the hyphen that divides it at the end of a line.
std::string TextOf(const PDWord* word) {
    char32_t characters[256];
    uint16_t types[256];
    const int32_t length = PDWordGetUnicode(word, characters, 256);
    PDWordGetCharacterTypes(word, types, 256);
    std::string text;
    for (int32_t i = 0; i < length; i++) {
        // Omits the hyphen only if more of the word follows: "exam-" and "ple" on two lines become
        // "example", but a word that ends in its hyphen keeps it. Characters with the value 0 are
        // left out too.
        const bool breaksLine = types[i] & kTypeLineHyphen && i + 1 < length;
        if (characters[i] && !breaksLine) platform::AppendUtf8(&text, characters[i]);
    }
    return OneLine(text);
}

// The words of a page in reading order.
class PageWords {
public:
    PageWords(PDWordFinder* finder, int32_t page) : finder_(finder), page_(page) {
        PDWord* first;
        PDWordFinderAcquireWordList(finder_, page, &first, nullptr, nullptr, &count_);
        if (count_ > 0) words_ = PDWordFinderGetSortedWord(finder_, first);
        // The sorted word is a slot in the array of sorted words, and `first` need not come first
        // there. Going back by the index of the slot leads to the start: at index 2, the pointer
        // moves back by two slots. On a page without words the pointer stays null, and begin()
        // equals end().
        if (count_ > 0) words_ -= PDWordFinderGetSortedWordIndex(finder_, words_);
    }
    ~PageWords() { PDWordFinderReleaseWordList(finder_, page_); }
    // A copy would release the same word list a second time.
    PageWords(const PageWords&) = delete;
    PageWords& operator=(const PageWords&) = delete;

    PDWord** begin() const { return words_; }
    PDWord** end() const { return words_ + count_; }
    PDWordFinder* Finder() const { return finder_; }

private:
    PDWordFinder* finder_;
    int32_t page_, count_ = 0;
    PDWord** words_ = nullptr;
};

// Whether `word` is on the same line as `last`, the word before it. Compares their extents above and below
// the baseline of `last`.
bool IsOnLine(const PDWord* last, const PDWord* word) {
    FixedQuad line, other;
    // A word of several quads is divided, for example between two lines. Then the answer is no,
    // and TextOfPage starts a new line after that word.
    if (PDWordGetNumQuads(last) != 1 || !PDWordGetNthQuad(last, 0, &line) ||
        !PDWordGetNthQuad(word, 0, &other))
        return false;
    const bool hasWidth = line.bottomLeft != line.bottomRight;
    // The direction of the baseline. A word without width has none, so it counts as horizontal,
    // with the direction (1, 0).
    const double x = hasWidth ? FixedToDouble(line.bottomRight.h) - FixedToDouble(line.bottomLeft.h) : 1,
                 y = hasWidth ? FixedToDouble(line.bottomRight.v) - FixedToDouble(line.bottomLeft.v) : 0;
    // The cross product with the direction of the baseline measures how far a point lies across
    // it, at any rotation. The result is multiplied by the length of the baseline: at a width of
    // 50, a height of 700 gives 35000. Both words use the same factor, so it doesn't affect the
    // comparison.
    const auto across = [=](FixedPoint at) { return FixedToDouble(at.v) * x - FixedToDouble(at.h) * y; };
    const auto extent = [=](const FixedQuad& quad) {
        return std::minmax({across(quad.bottomLeft), across(quad.topLeft)});
    };
    const auto [bottom, top] = extent(line);
    const auto [otherBottom, otherTop] = extent(other);
    // The extents must overlap by more than a third of the height of the new word. If `last`
    // reaches from 700 to 712, a small raised word from 706 to 712 overlaps by 6, which is more
    // than 2, and stays on the line. A word from 688 to 700 overlaps by 0 and starts a new one.
    return std::min(top, otherTop) - std::max(bottom, otherBottom) > (otherTop - otherBottom) / 3;
}

// Finds words that are copies of earlier ones. Some programs write text several times, slightly shifted, to
// make it bold.
class Shadows {
public:
    // Whether the same word has already occurred at almost the same position. If not, remembers the word.
    bool Has(const PDWord* word, const std::string& text) {
        FixedQuad quad;
        if (!PDWordGetNthQuad(word, 0, &quad)) return false;
        const auto distance = [](FixedPoint a, FixedPoint b) {
            // Takes the larger of the two differences. They are computed in 64 bits, so that
            // values far apart don't overflow.
            return std::max(std::abs(int64_t(a.h) - b.h), std::abs(int64_t(a.v) - b.v));
        };
        // An eighth of the left edge: for an upright word 12 points high, a copy must be less than
        // 1.5 points away. If the edge has no length, nothing is near enough, and the word is
        // kept.
        const int64_t near = distance(quad.topLeft, quad.bottomLeft) / 8;
        const auto isHere = [&](FixedPoint other) { return distance(quad.bottomLeft, other) < near; };
        std::vector<FixedPoint>& same = places_[text];
        constexpr size_t kMost = 32; // compares only the last ones, because copies follow soon
        if (std::any_of(same.end() - ptrdiff_t(std::min(same.size(), kMost)), same.end(), isHere))
            return true;
        // The position of a copy is not stored, so later copies are compared with the word that
        // was kept and can't drift away from it step by step.
        same.push_back(quad.bottomLeft);
        return false;
    }

private:
    std::unordered_map<std::string, std::vector<FixedPoint>> places_;
};

std::string TextOfPage(PDWordFinder* finder, int32_t page) {
    std::string text;
    const PDWord* last = nullptr;
    Shadows shadows;
    // The loop keeps the temporary PageWords alive until it ends. Then the word list is released,
    // so after the loop `last` may be compared with null but not read.
    for (const PDWord* word : PageWords(finder, page)) {
        const std::string own = TextOf(word);
        // A copy doesn't become `last`, so the line and the space before the next word still
        // depend on the word that was printed.
        if (shadows.Has(word, own)) continue;
        // What separates two words depends on both, so it is added before the second one. Without
        // a new line or the attribute for a space, the words are joined.
        if (last && !IsOnLine(last, word))
            text += '\n';
        else if (last && (PDWordGetAttr(last) & kWordBeforeSpace))
            text += ' ';
        text += own;
        last = word;
    }
    if (last) text += '\n';
    return text;
}

std::string Describe(const PDWord* word) {
    std::string text;
    char part[128];
    for (int32_t i = 0; i < PDWordGetNumQuads(word); i++) {
        FixedQuad quad;
        PDWordGetNthQuad(word, i, &quad);
        // Two opposite corners come first, because they are enough for an upright word. A rotated
        // word needs all four.
        const FixedPoint corners[] = {quad.bottomLeft, quad.topRight, quad.bottomRight, quad.topLeft};
        text += i > 0 ? " + " : "";
        for (int corner = 0; corner < (PDWordIsRotated(word) ? 4 : 2); corner++) {
            snprintf(part, sizeof part, "%s%.1f,%.1f", corner ? " " : "", FixedToDouble(corners[corner].h),
                     FixedToDouble(corners[corner].v));
            text += part;
        }
    }
    return text;
}

std::string Describe(const PDStyle* style) {
    char font[128] = "", part[256];
    if (const PDFont* known = PDStyleGetFont(style)) PDFontGetName(known, font, sizeof font);
    PDStyleColor color = {};
    PDStyleGetColor(style, &color);
    snprintf(part, sizeof part, "%s %.1f", font, FixedToDouble(PDStyleGetFontSize(style)));
    std::string text = platform::ToUtf8(part);
    // How many values a color has, by its color space. Only these are printed, the first after a
    // space and the others after commas, as in " 1,0,0.5".
    static constexpr int components[] = {1, 3, 4};
    for (int i = 0; i < components[color.space]; i++) {
        snprintf(part, sizeof part, "%c%g", i ? ',' : ' ', FixedToDouble(color.values[i]));
        text += part;
    }
    return text;
}

} // namespace

int ShowText(const Arguments& arguments) {
    const Opened opened(arguments);
    const std::unique_ptr<PDWordFinder, decltype(&PDWordFinderDestroy)> finder(
        PDDocCreateWordFinder(opened.doc, nullptr, nullptr, nullptr, 0, kFinderReadsColumns, 0),
        PDWordFinderDestroy);
    int result = kDone;
    for (int32_t i = 0; i < PDDocGetNumPages(opened.doc); i++) {
        // Each page is tried separately, so the document goes on after a page that fails. The text
        // of a page is complete before it is written, so a page whose text fails prints no part of
        // it.
        const RTErrorCode error = RTTry([&] {
            const std::string text = TextOfPage(finder.get(), i);
            fwrite(text.data(), 1, text.size(), stdout);
        });
        if (error) result = ComplainOfPage(i, error);
        result |= opened.ComplainOfBlank({i, i});
    }
    return result;
}

int ShowWords(const Arguments& arguments) {
    const Opened opened(arguments);
    const int32_t page = opened.PageIndex(arguments.words[1]);
    // This finder comes from the document and isn't destroyed here, unlike the one that ShowText
    // creates for itself.
    const PageWords words(PDDocGetWordFinder(opened.doc, 0), page);
    for (const PDWord* word : words) {
        printf("%-20s %04X  %s", TextOf(word).c_str(), PDWordGetAttr(word), Describe(word).c_str());
        // A word can change its style in the middle. Each entry of the linked list gives the index
        // of the character where its style starts.
        for (const PDStyle* style = PDWordGetStyles(words.Finder(), word); style; style = style->next)
            printf("  [%d] %s", style->firstCharacter, Describe(style).c_str());
        printf("\n");
    }
    return opened.ComplainOfBlank({page, page});
}
