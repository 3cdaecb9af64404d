// Creates and chains selections of text, and finds the places of their words.
#include "docmodel/pages/page_tree.h"
#include "docmodel/records.h"
#include "docmodel/text/text_select_record.h"
#include "support/containers/record_list.h"
#include "support/quad.h"

#include <algorithm>
#include <queue>

// --- Pages and ranges ----------------------------------------------------------------

PDPageMark::PDPageMark(PDDoc* doc, int32_t number) : doc_(doc), number_(number) {
    PDDocValidate(doc);
    if (number < 0 || number >= PDDocGetNumPages(doc))
        number_ = -1;
    else
        dict_ = PDPageGetLumObj(PDPagePtr(PDDocAcquirePage(doc, number)).get());
}

int32_t PDPageMark::Number() const {
    const PDPageMark now(doc_, number_);
    return LumObjEqual(now.dict_, dict_) ? now.number_ : PageTreeGetPageObjNum(dict_);
}

// Compares the dictionaries of the pages, and also the page numbers: two different pages can have the same
// dictionary, because a page tree can list it several times.
bool PDPageMark::IsSamePage(const PDPageMark& other) const {
    return LumObjEqual(dict_, other.dict_) && Number() == other.Number();
}

PDWordRanges PDRangesOfWords(std::vector<int32_t> words) {
    std::ranges::sort(words);
    PDWordRanges ranges;
    for (const int32_t word : words) {
        if (ranges.empty() || word > ranges.back().endWord) ranges.push_back({word, word, 0, 0});
        ranges.back().endWord = word + 1;
    }
    return ranges;
}

std::span<PDWord* const> PDWordsOfRange(std::span<PDWord* const> words, const PDTextSelectRange& range) {
    const int64_t count = std::ssize(words);
    const int64_t first = std::clamp<int64_t>(range.startWord, 0, count);
    const int64_t end = std::clamp(int64_t(range.endWord) + (range.endOffset != 0), first, count);
    return words.subspan(size_t(first), size_t(end - first));
}

static PDHeldWords WordsOf(const PDTextSelect* selection) {
    return {selection->page.Doc(), selection->page.Number()};
}

// --- Making selections -------------------------------------------------------------------

std::vector<PDTextSelect> PDCopyOfSelection(const PDTextSelect* selection) {
    std::vector<PDTextSelect> copy;
    for (; selection; selection = selection->next) copy.push_back(*selection);
    return copy;
}

PDTextSelect* PDTextSelectNewForPage(const PDPageMark& page, PDWordRanges ranges) {
    return ranges.empty() ? nullptr : new PDTextSelect{.page = page, .ranges = std::move(ranges)};
}

static PDPageMark MarkOf(PDPage* page) {
    PDPageValidate(page);
    return {PDPageGetDoc(page), PDPageGetNumber(page)};
}

// Returns the quadrilateral `n` of a word, counted from 0. A word that is broken across lines has several
// of them. Unless the word is slanted, `topLeft` is the upper left corner on the page, whatever the direction
// of the text.
static FixedQuad NthQuad(const PDWord* word, int32_t n) {
    FixedQuad quad;
    if (FixedRect box; PDWordGetNthBBox(word, n, &box))
        FixedRectToFixedQuad(&box, &quad);
    else
        PDWordGetNthQuad(word, n, &quad);
    return quad;
}

static bool Touches(const FixedRect& rect, const PDWord* word) {
    FixedQuad corners;
    FixedRectToFixedQuad(&rect, &corners);
    for (int32_t i = 0; i < PDWordGetNumQuads(word); i++) {
        const FixedQuad quad = NthQuad(word, i);
        FixedRect box;
        FixedQuadToEnclosingRect(&quad, &box);
        if (PDWordIsRotated(word) ? FixedQuadOverlap(&quad, &corners) : FixedRectOverlap(&box, &rect))
            return true;
    }
    return false;
}

PDTextSelect* PDDocCreateTextSelect(PDDoc* doc, int32_t page, const FixedRect* rect) {
    if (!doc || page < 0 || !rect || FixedRectEmpty(rect)) return nullptr;
    const PDPageMark mark(doc, page);
    const PDHeldWords words(doc, page);
    std::vector<int32_t> touched;
    for (const PDWord* word : words.InContent()) {
        if (Touches(*rect, word)) touched.push_back(PDWordFinderGetWordIndex(words.Finder(), word));
    }
    return PDTextSelectNewForPage(mark, PDRangesOfWords(std::move(touched)));
}

PDTextSelect* PDTextSelectCreateRanges(PDPage* page, const PDTextSelectRange* ranges, int32_t count) {
    if (!ranges || count <= 0) return nullptr;
    return PDTextSelectNewForPage(MarkOf(page), {ranges, ranges + count});
}

RecLst* PDTextSelectRangeConvertSorted(PDPage* page, PDTextSelectRange* ranges, int32_t count) {
    if (!page || !ranges || count <= 0) Raise(kErrorBadParameter);
    const PDHeldWords words(PDPageGetDoc(page), PDPageGetNumber(page));
    std::vector<int32_t> covered;
    for (PDTextSelectRange& range : std::span(ranges, size_t(count))) {
        range.endWord = std::min(range.endWord, words.Count());
        for (const PDWord* word : PDWordsOfRange(words.Sorted(), range))
            covered.push_back(PDWordFinderGetWordIndex(words.Finder(), word));
    }
    std::unique_ptr<RecLst> list(NewRecLst(sizeof(PDTextSelectRange)));
    for (const PDTextSelectRange& range : PDRangesOfWords(std::move(covered))) RecLstAdd(list.get(), &range);
    return list.release();
}

// --- Highlights ---------------------------------------------------------------------------

// Finds the word to which a character of the page belongs. A table with the word of each character makes this
// fast enough for the tens of thousands of highlights that a server can send.
class CharacterTable {
public:
    explicit CharacterTable(std::span<PDWord* const> words) : none_(int32_t(words.size())) {
        using Start = std::pair<int32_t, int32_t>; // the first character and the number of a word
        std::vector<Start> starts;
        int32_t end = 0;
        for (int32_t i = 0; i < none_; i++) {
            starts.emplace_back(PDWordGetFullCharOffset(words[size_t(i)]), i);
            end = std::max(end, PDWordEndOffset(words[size_t(i)]));
        }
        // For each character, the nearest word that begins after it. If a word was drawn backwards, its end
        // has a lower offset than its start, and counts as its beginning.
        std::vector<Start> behind(size_t(end) + 1, Start(INT32_MAX, none_));
        for (const Start& start : starts) {
            const int32_t from = std::min(start.first, PDWordEndOffset(words[size_t(start.second)]));
            if (from > 0) behind[size_t(from) - 1] = std::min(behind[size_t(from) - 1], start);
        }
        for (size_t i = size_t(end); i-- > 0;) behind[i] = std::min(behind[i], behind[i + 1]);

        std::ranges::sort(starts, std::greater());
        // A word can be broken into two pieces, and the content can draw other words between them. The
        // characters of these other words then lie between the start and the end of the broken word, too. A
        // broken word has the index of the piece that is drawn last, so the other words have lower indexes.
        // Choose the word with the lowest index.
        std::priority_queue<int32_t, std::vector<int32_t>, std::greater<>> open;
        for (int32_t character = 0; character < end; character++) {
            for (; !starts.empty() && starts.back().first <= character; starts.pop_back())
                open.push(starts.back().second);
            while (!open.empty() && PDWordEndOffset(words[size_t(open.top())]) <= character) open.pop();
            words_.push_back(open.empty() ? behind[size_t(character)].second : open.top());
        }
    }

    // Returns the index of the word that has the character. If there is none, returns the index of the
    // nearest word after the character, or the number of words if no word follows.
    int32_t WordFrom(int32_t character) const {
        return size_t(character) < words_.size() ? words_[size_t(character)] : none_;
    }

private:
    const int32_t none_;
    std::vector<int32_t> words_;
};

// Returns the range of words that the characters in `entry` cover, or no value if they cover none.
static std::optional<PDTextSelectRange> RangeOf(std::span<PDWord* const> words, const CharacterTable& table,
                                                PDHiliteEntry entry) {
    const int32_t first = table.WordFrom(entry.offset);
    if (first == std::ssize(words)) return {};
    const int32_t start = PDWordGetFullCharOffset(words[size_t(first)]);
    if (start >= entry.offset + std::max<int32_t>(entry.length, 1)) return {};

    const int32_t end = entry.length ? entry.offset + entry.length : PDWordEndOffset(words[size_t(first)]);
    const int32_t last = table.WordFrom(end);
    const int32_t inside = last < std::ssize(words) ? end - PDWordGetFullCharOffset(words[size_t(last)]) : 0;
    return PDTextSelectRange{first, last, entry.offset - start, std::max(inside, 0)};
}

PDTextSelect* PDTextSelectCreatePageHilite(PDPage* page, const PDHiliteEntry* characters, int32_t count) {
    if (!characters || count <= 0) return nullptr;
    const PDPageMark mark = MarkOf(page);
    const PDHeldWords words(mark.Doc(), mark.Number());
    const CharacterTable table(words.InContent());
    PDWordRanges ranges;
    for (const PDHiliteEntry& entry : std::span(characters, size_t(count))) {
        const std::optional<PDTextSelectRange> range = RangeOf(words.InContent(), table, entry);
        if (!range) continue;
        PDTextSelectRange* last = ranges.empty() ? nullptr : &ranges.back();
        if (last && last->endWord == range->startWord && last->endOffset >= range->startOffset) {
            last->endWord = range->endWord;
            last->endOffset = range->endOffset;
        } else {
            ranges.push_back(*range);
        }
    }
    return PDTextSelectNewForPage(mark, std::move(ranges));
}

PDTextSelect* PDTextSelectCreateWordHilite(PDPage* page, const PDHiliteEntry* words, int32_t count) {
    if (!words || count <= 0) return nullptr;
    const PDPageMark mark = MarkOf(page);
    const int32_t onPage = PDHeldWords(mark.Doc(), mark.Number()).Count();
    PDWordRanges ranges;
    for (const PDHiliteEntry& entry : std::span(words, size_t(count))) {
        if (entry.offset >= onPage) continue;
        if (ranges.empty() || ranges.back().endWord != entry.offset)
            ranges.push_back({entry.offset, 0, 0, 0});
        ranges.back().endWord = std::min(entry.offset + std::max<int32_t>(entry.length, 1), onPage);
    }
    return PDTextSelectNewForPage(mark, std::move(ranges));
}

int32_t PDTextSelectGetHiliteList(PDTextSelect* selection, PDHiliteEntry* entries, int32_t max) {
    const int32_t count = PDTextSelectGetRangeCount(selection);
    if (!entries || count == 0) return count;
    const PDHeldWords held = WordsOf(selection);
    const std::span<PDWord* const> words = held.InContent();
    if (words.empty()) return 0;
    auto characterAt = [&](int32_t word, int32_t offset) -> int64_t {
        if (word >= held.Count()) return PDWordEndOffset(words.back());
        return int64_t(PDWordGetFullCharOffset(words[size_t(std::max(word, 0))])) + offset;
    };
    for (int32_t i = 0; i < std::min(count, max); i++) {
        const PDTextSelectRange& range = selection->ranges[size_t(i)];
        const int64_t start = characterAt(range.startWord, range.startOffset);
        const int64_t end = std::max(characterAt(range.endWord, range.endOffset), start);
        entries[i] = {uint16_t(start), uint16_t(end - start)};
    }
    return count;
}

// --- Chains -------------------------------------------------------------------------------

// Adds `added`, a selection on a single page, to the chain that begins with `selection`. If the chain already
// has a selection on this page, that selection gets the ranges of `added`. Otherwise, `added` becomes the
// last selection in the chain.
static void AddPage(PDTextSelect* selection, PDTextSelectPtr added) {
    PDTextSelect* same = PDTextSelectGetTextSelectForPage(selection, added->page.Number());
    if (same) {
        same->ranges.insert(same->ranges.end(), added->ranges.begin(), added->ranges.end());
        same->bounds = emptyFixedRect;
        return;
    }
    while (selection->next) selection = selection->next;
    selection->next = added.release();
}

void PDTextSelectExtend(PDTextSelect* selection, PDTextSelect* added) {
    int32_t page = -1;
    RTTryRead([&] { page = PDTextSelectGetPage(added); });
    if (page < 0) return;
    if (!selection || selection == added || selection->page.Doc() != added->page.Doc())
        Raise(kErrorBadParameter);
    for (PDTextSelectPtr rest(added); rest;) {
        PDTextSelectPtr first = std::move(rest);
        rest.reset(std::exchange(first->next, nullptr));
        AddPage(selection, std::move(first));
    }
}

void PDTextSelectDestroy(PDTextSelect* selection) {
    while (selection) delete std::exchange(selection, selection->next);
}

PDTextSelect* PDTextSelectGetNext(PDTextSelect* selection) { return selection ? selection->next : nullptr; }

PDTextSelect* PDTextSelectGetTextSelectForPage(PDTextSelect* selection, int32_t page) {
    if (!selection) return nullptr;
    std::optional<PDPageMark> wanted;
    RTTryRead([&] { wanted.emplace(selection->page.Doc(), page); });
    if (!wanted) return nullptr;
    while (selection && !selection->page.IsSamePage(*wanted)) selection = selection->next;
    return selection;
}

// --- The selection of one page ----------------------------------------------------------------

PDDoc* PDTextSelectGetDoc(PDTextSelect* selection) { return selection ? selection->page.Doc() : nullptr; }
int32_t PDTextSelectGetPage(PDTextSelect* selection) { return selection ? selection->page.Number() : -1; }
uint32_t PDTextSelectGetFlags(PDTextSelect* selection) { return selection ? selection->flags : 0; }

void PDTextSelectSetFlags(PDTextSelect* selection, uint32_t flags) {
    if (!selection) Raise(kErrorBadParameter);
    selection->flags = flags;
}

void PDDocSetTextSelectVertical(PDTextSelect* selection) {
    if (selection) selection->isVertical = true;
}

int32_t PDTextSelectGetRangeCount(PDTextSelect* selection) {
    return selection ? int32_t(selection->ranges.size()) : 0;
}

void PDTextSelectGetRange(PDTextSelect* selection, int32_t index, PDTextSelectRange* range) {
    if (index < 0 || index >= PDTextSelectGetRangeCount(selection)) Raise(kErrorBadParameter);
    PDTextSelectRange& stored = selection->ranges[size_t(index)];
    if (stored.endWord == kToEndOfPage) stored.endWord = WordsOf(selection).Count();
    if (range) *range = stored;
}

// Calls work(index) once for each selected word, however many ranges cover it.
template <class Work>
static void ForEachSelectedWord(const PDTextSelect* selection, const PDHeldWords& words, Work work) {
    const std::span<PDWord* const> all = words.InContent();
    std::vector<std::pair<int64_t, int64_t>> ranges;
    for (const PDTextSelectRange& range : selection->ranges) {
        const std::span<PDWord* const> covered = PDWordsOfRange(all, range);
        ranges.emplace_back(covered.data() - all.data(), covered.data() - all.data() + std::ssize(covered));
    }
    std::ranges::sort(ranges);
    int64_t next = 0;
    for (const auto& [first, end] : ranges)
        for (next = std::max(next, first); next < end; next++) work(int32_t(next));
}

uint8_t* PDTextSelectHitListCreate(PDTextSelect* selection, int32_t* count) {
    if (!selection) Raise(kErrorBadParameter);
    const PDHeldWords words = WordsOf(selection);
    auto* marks = static_cast<uint8_t*>(RTSureCalloc(words.Count(), 1));
    int64_t sum = 0;
    for (const PDTextSelectRange& range : selection->ranges)
        sum += std::ssize(PDWordsOfRange(words.InContent(), range));
    ForEachSelectedWord(selection, words, [=](int32_t word) { marks[word] = 1; });
    if (count) *count = int32_t(std::min<int64_t>(sum, INT32_MAX));
    return marks;
}

void PDTextSelectHitListDestroy(uint8_t* list) { RTfree(list); }

// --- Where the words stand ----------------------------------------------------------------------

// Calls work(quad) for the quadrilateral around each selected word, until `work` returns false. A word that
// is broken across lines has several quadrilaterals. Leaves out the selections on other pages that are linked
// to `selection`.
template <class Work> static void ForEachQuad(const PDTextSelect& selection, Work work) {
    const PDHeldWords words = WordsOf(&selection);
    for (const PDTextSelectRange& range : selection.ranges) {
        for (const PDWord* word : PDWordsOfRange(words.InContent(), range)) {
            for (int32_t n = 0; n < PDWordGetNumQuads(word); n++) {
                if (!work(NthQuad(word, n))) return;
            }
        }
    }
}

void PDTextSelectEnumQuads(PDTextSelect* selection, PDTextSelectEnumQuadProc procedure, RTWord clientData) {
    if (!selection) return;
    if (!procedure) Raise(kErrorBadParameter);
    PDDocAcquire(selection->page.Doc());
    const PDDocPtr open(selection->page.Doc()); // `procedure` may close the document
    for (const PDTextSelect& part : PDCopyOfSelection(selection)) {
        const int32_t page = part.page.Number();
        ForEachQuad(part, [&](const FixedQuad& quad) { return procedure(clientData, page, &quad); });
    }
}

void PDTextSelectGetBoundingRect(PDTextSelect* selection, FixedRect* rect) {
    if (!rect) Raise(kErrorBadParameter);
    if (selection && FixedRectEmpty(&selection->bounds)) {
        const PDHeldWords words = WordsOf(selection);
        FixedRect bounds = emptyFixedRect;
        ForEachSelectedWord(selection, words, [&](int32_t i) {
            const PDWord* word = words.InContent()[size_t(i)];
            for (int32_t n = 0; n < PDWordGetNumQuads(word); n++) {
                const FixedQuad quad = NthQuad(word, n);
                FixedRect box;
                FixedQuadToEnclosingRect(&quad, &box);
                FixedRectUnion(&bounds, &bounds, &box);
            }
        });
        selection->bounds = bounds;
    }
    *rect = selection ? selection->bounds : emptyFixedRect;
}
