// Enumerates the text of a selection, in runs of one style.
//
// The word finder keeps no spaces and ends of lines. They are derived from the places and attributes of the
// words.
#include "content/words/word_text.h"
#include "docmodel/records.h"
#include "docmodel/text/text_select_record.h"
#include "docmodel/text/text_utf8.h"
#include "platform/control/text/code_page.h"

#include <algorithm>
#include <string>
#include <string_view>

namespace {

constexpr std::string_view kSpace = " ", kNewLine = "\r\n";
constexpr int32_t kLongestWord = 255;

// --- Between words --------------------------------------------------------------------

// The position and the height of a word, measured across the direction in which it is written.
struct Extent {
    explicit Extent(const PDWord* word) {
        FixedRect box = {};
        PDWordNormalizeNthBBox(word, 0, &box);
        bottom = box.bottom;
        height = std::abs(int64_t(box.top) - box.bottom);
    }
    int64_t bottom, height;
};

// Returns the text between `word` and `next`: a space, the end of a line, or an empty text. `next` is null
// after the last word of the page. If the page has no ideographs, the result can be empty only after a
// punctuation mark.
std::string_view Separator(const PDWord* word, const PDWord* next, bool mayHaveIdeographs) {
    const bool endsWithMark = PDWordGetAttr(word) & kWordEndsWithPunctuation;
    if (!next) return endsWithMark ? "" : kSpace;

    const Extent own(word), other(next);
    if (4 * std::abs(other.bottom - own.bottom) > 3 * std::min(own.height, other.height)) return kNewLine;
    if (PDWordGetAttr(word) & kWordBeforeSpace) return kSpace;
    if (endsWithMark) return other.bottom < own.bottom - own.height / 2 ? kSpace : "";
    return mayHaveIdeographs ? "" : kSpace;
}

// Calls visit(finder, word, separator) for each selected word of a page, until it returns false. `separator`
// is the space or the end of the line after the word, or empty.
template <class Visit> void ForEachWord(PDTextSelect* selection, Visit visit) {
    const PDPagePtr page(PDDocAcquirePage(selection->page.Doc(), selection->page.Number()));
    const PDHeldWords words(selection->page.Doc(), PDPageGetNumber(page.get()));
    PDWordFinder* finder = words.Finder();
    const RTBlock<PDWord*> columns(selection->isVertical ? PDWordFinderGetWordArray(finder, kArrayColumns)
                                                         : nullptr);
    PDWord* const* order = columns ? columns.get() : words.InContent().data();
    const bool mayHaveIdeographs = PDWFindCJKFont(page.get());

    int32_t left;
    const RTBlock<> marks(PDTextSelectHitListCreate(selection, &left));
    auto isSelected = [&](const PDWord* word) { return marks[PDWordFinderGetWordIndex(finder, word)]; };
    // If the words are visited in the order of the content, begin with the first selected word. `marks` has
    // the same order, so it shows which word that is. If the words are visited in columns, begin with the
    // first word.
    const auto first =
        columns ? 0 : int32_t(std::find(marks.get(), marks.get() + words.Count(), 1) - marks.get());
    for (int32_t i = first; i < words.Count() && left > 0; i++) {
        if (!isSelected(order[i])) continue;
        const PDWord* next = i + 1 < words.Count() ? order[i + 1] : nullptr;
        std::string_view separator = Separator(order[i], next, mayHaveIdeographs);
        // If the next word is not selected, a space stands for the words that are left out.
        if (separator.empty() && next && !isSelected(next)) separator = kSpace;
        if (!visit(finder, order[i], --left > 0 ? separator : "")) return;
    }
}

// --- Runs -------------------------------------------------------------------------------

// Returns the index in `joined` of the character that has the index `character` in `word`. `joined` is the
// text of the word, but can have a ligature instead of two letters. A ligature is recognized by its code,
// which differs from that of the first letter.
size_t PlaceIn(std::string_view joined, const PDWord* word, int32_t character) {
    char letters[kLongestWord];
    PDWordGetString(word, letters, kLongestWord);
    size_t place = 0;
    for (int32_t i = 0; i < character && place < joined.size(); place++)
        i += letters[i] == joined[place] ? 1 : 2;
    return place;
}

class RunSender {
public:
    RunSender(PDTextSelectEnumTextProc procedure, RTWord clientData)
        : procedure_(procedure), clientData_(clientData) {
        static constexpr const char* names[] = {"AE", "ae", "OE", "oe"};
        if (PDGetGlobals()->joinsLigatures)
            ligatures_.reset(PDWordCharMapParse(names, std::size(names), nullptr));
    }

    void SendPage(PDTextSelect* selection) {
        ForEachWord(selection, [this](PDWordFinder* finder, const PDWord* word, std::string_view separator) {
            return SendWord(finder, word, separator);
        });
    }

    // Passes a text to the client's procedure, with the font, size and color that were used last.
    bool Send(std::string_view text) {
        return procedure_(clientData_, font_, size_, &color_, text.data(), int32_t(text.size()));
    }

private:
    bool SendWord(PDWordFinder* finder, const PDWord* word, std::string_view separator) {
        char joined[kLongestWord];
        std::string text(joined, size_t(PDWordGetMappedString(word, joined, kLongestWord, ligatures_.get())));
        text += separator;
        // Copy the first style, because the finder overwrites it if the client's procedure asks for the
        // styles of another word.
        const PDStyle first = *PDWordGetStyles(finder, word);
        size_t start = 0;
        for (const PDStyle* style = &first; style; style = style->next) {
            font_ = PDStyleGetFont(style);
            size_ = PDStyleGetFontSize(style);
            PDStyleGetColor(style, &color_);
            const size_t end = style->next ? PlaceIn(text, word, style->next->firstCharacter) : text.size();
            if (!Send(std::string_view(text).substr(start, end - start))) return false;
            start = end;
        }
        return true;
    }

    PDTextSelectEnumTextProc procedure_;
    RTWord clientData_;
    PDWordCharMapPtr ligatures_;
    PDFont* font_ = nullptr;
    Fixed size_ = 0;
    PDStyleColor color_ = {};
};

} // namespace

void PDTextSelectEnumText(PDTextSelect* selection, PDTextSelectEnumTextProc procedure, RTWord clientData) {
    if (!selection) return;
    if (!procedure) Raise(kErrorBadParameter);
    PDDocAcquire(selection->page.Doc());
    const PDDocPtr open(selection->page.Doc()); // `procedure` may close the document
    RunSender sender(procedure, clientData);
    for (PDTextSelect& part : PDCopyOfSelection(selection)) {
        sender.SendPage(&part);
        if (part.next && !sender.Send(kNewLine)) return;
    }
}

std::string PDTextSelectGetUtf8(PDTextSelect* selection) {
    std::string text;
    for (; selection; selection = selection->next) {
        ForEachWord(selection, [&](PDWordFinder*, const PDWord* word, std::string_view separator) {
            char32_t characters[kLongestWord];
            const int32_t count = std::min(PDWordGetUnicode(word, characters, kLongestWord), kLongestWord);
            for (const char32_t character : std::span(characters, size_t(count))) {
                if (character) platform::AppendUtf8(&text, character);
            }
            text += separator;
            return true;
        });
        if (selection->next) text += kNewLine;
    }
    return text;
}

void PDSetTextSelectLanguage(const char*) { PDGetGlobals()->joinsLigatures = true; }
