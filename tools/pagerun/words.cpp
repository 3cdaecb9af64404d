// pagerun text: the words of a document, as they are read. pagerun words: those of a page, with their
// places and styles.
#include "content/words/word_finder.h"
#include "fonts/pdfont.h"
#include "platform/control/text/code_page.h"
#include "tools/pagerun/opened.h"

#include <cstdio>

namespace {

// As it would stand on one line.
std::string TextOf(const PDWord* word) {
    char32_t characters[256];
    uint16_t types[256];
    const int32_t length = PDWordGetUnicode(word, characters, 256);
    PDWordGetCharacterTypes(word, types, 256);
    std::string text;
    for (int32_t i = 0; i < length; i++) {
        const bool breaksLine = types[i] & kTypeLineHyphen && i + 1 < length;
        if (characters[i] && !breaksLine) platform::AppendUtf8(&text, characters[i]);
    }
    return text;
}

// The words of a page in the order in which they are read.
class PageWords {
public:
    PageWords(PDDoc* doc, int32_t page) : finder_(PDDocGetWordFinder(doc, 0)), page_(page) {
        PDWord* first;
        PDWordFinderAcquireWordList(finder_, page, &first, nullptr, nullptr, &count_);
        if (count_ > 0) words_ = PDWordFinderGetSortedWord(finder_, first);
        if (count_ > 0) words_ -= PDWordFinderGetSortedWordIndex(finder_, words_);
    }
    ~PageWords() { PDWordFinderReleaseWordList(finder_, page_); }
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

// Whether a word is on the same line as the one before.
bool IsOnLine(const PDWord* last, const PDWord* word) {
    if (PDWordGetNumQuads(last) != 1 || PDWordIsRotated(last) != PDWordIsRotated(word)) return false;
    FixedRect a, b;
    PDWordNormalizeNthBBox(last, 0, &a);
    PDWordNormalizeNthBBox(word, 0, &b);
    FixedRectUpright(&a);
    FixedRectUpright(&b);
    return a.bottom < b.top && b.bottom < a.top &&
           std::min(a.top, b.top) - std::max(a.bottom, b.bottom) > (b.top - b.bottom) / 3;
}

std::string TextOfPage(PDDoc* doc, int32_t page) {
    std::string text;
    const PDWord* last = nullptr;
    for (const PDWord* word : PageWords(doc, page)) {
        if (last && !IsOnLine(last, word))
            text += '\n';
        else if (last && (PDWordGetAttr(last) & kWordBeforeSpace))
            text += ' ';
        text += TextOf(word);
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
    int result = kDone;
    for (int32_t i = 0; i < PDDocGetNumPages(opened.doc); i++) {
        const RTErrorCode error = RTTry([&] {
            const std::string text = TextOfPage(opened.doc, i);
            fwrite(text.data(), 1, text.size(), stdout);
        });
        if (error) result = ComplainOfPage(i, error);
    }
    return result;
}

int ShowWords(const Arguments& arguments) {
    const Opened opened(arguments);
    const PageWords words(opened.doc, opened.PageIndex(arguments.words[1]));
    for (const PDWord* word : words) {
        printf("%-20s %04X  %s", TextOf(word).c_str(), PDWordGetAttr(word), Describe(word).c_str());
        for (const PDStyle* style = PDWordGetStyles(words.Finder(), word); style; style = style->next)
            printf("  [%d] %s", style->firstCharacter, Describe(style).c_str());
        printf("\n");
    }
    return kDone;
}
