// The text of a selection, in runs of one style.
//
// The finder keeps no spaces and no ends of lines: what stands between two words is told from their places.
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

// Across the direction in which a word is written.
struct Extent {
    explicit Extent(const PDWord* word) {
        FixedRect box = {};
        PDWordNormalizeNthBBox(word, 0, &box);
        bottom = box.bottom;
        height = std::abs(int64_t(box.top) - box.bottom);
    }
    int64_t bottom, height;
};

// `next` is null behind the last word. Where ideographs may be, a word can end without a space; elsewhere
// only one with a punctuation mark can.
std::string_view Separator(const PDWord* word, const PDWord* next, bool mayHaveIdeographs) {
    const bool endsWithMark = PDWordGetAttr(word) & kWordEndsWithPunctuation;
    if (!next) return endsWithMark ? "" : kSpace;

    const Extent own(word), other(next);
    if (4 * std::abs(other.bottom - own.bottom) > 3 * std::min(own.height, other.height)) return kNewLine;
    if (PDWordGetAttr(word) & kWordBeforeSpace) return kSpace;
    if (endsWithMark) return other.bottom < own.bottom - own.height / 2 ? kSpace : "";
    return mayHaveIdeographs ? "" : kSpace;
}

// The selected words of one page, each with what follows it, until visit(finder, word, separator) returns
// false.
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
    // The marks are in the order of the content.
    const auto first =
        columns ? 0 : int32_t(std::find(marks.get(), marks.get() + words.Count(), 1) - marks.get());
    for (int32_t i = first; i < words.Count() && left > 0; i++) {
        if (!isSelected(order[i])) continue;
        const PDWord* next = i + 1 < words.Count() ? order[i + 1] : nullptr;
        std::string_view separator = Separator(order[i], next, mayHaveIdeographs);
        if (separator.empty() && next && !isSelected(next)) separator = kSpace; // words are left out
        if (!visit(finder, order[i], --left > 0 ? separator : "")) return;
    }
}

// --- Runs -------------------------------------------------------------------------------

// Where a word's character is in its text with the ligatures joined. A ligature's code is not its first
// letter's.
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

    // In the style of the run before.
    bool Send(std::string_view text) {
        return procedure_(clientData_, font_, size_, &color_, text.data(), int32_t(text.size()));
    }

private:
    bool SendWord(PDWordFinder* finder, const PDWord* word, std::string_view separator) {
        char joined[kLongestWord];
        std::string text(joined, size_t(PDWordGetMappedString(word, joined, kLongestWord, ligatures_.get())));
        text += separator;
        const PDStyle first = *PDWordGetStyles(finder, word); // the procedure may ask the finder too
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
    RunSender sender(procedure, clientData);
    for (; selection; selection = selection->next) {
        sender.SendPage(selection);
        if (selection->next && !sender.Send(kNewLine)) return;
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
