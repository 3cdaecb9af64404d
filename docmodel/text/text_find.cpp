// Finds the hits of a search on its current page, and steps from one to the next.
#include "docmodel/text/text_find.h"

#include "docmodel/text/text_match.h"
#include "docmodel/text/text_select_record.h"
#include "docmodel/words/finder_record.h"

#include <algorithm>
#include <functional>
#include <map>
#include <optional>

// The words of a hit. Each number is the index of a word in the order in which the page content draws the
// words. This index does not change if the words are sorted again.
using Hit = std::vector<int32_t>;

struct PDFind : RTAllocated {
    PDPageMark page;
    std::optional<std::vector<Hit>> hits; // no value if the page has not been searched
    // The index of the current hit, or no value until PDFindText is called for this page. The index is -1
    // after a step back from the first hit, and the number of hits after a step forward from the last one.
    std::optional<int32_t> current;
    FixedRect place = emptyFixedRect; // the place of the current hit
    int32_t changes = 0;              // PDWordFinder::changes when the page was searched
};

// --- Searching a page ---------------------------------------------------------------

// Returns whether `next` can continue the text of `word`: it must come later on the same line, or be on a
// line just below.
static bool ReadsOn(const PDWord* word, const PDWord* next) {
    FixedRect own = {}, other = {};
    PDWordNormalizeNthBBox(word, PDWordGetNumQuads(word) - 1, &own);
    PDWordNormalizeNthBBox(next, 0, &other);
    if (own.top == own.bottom) return false;
    const double linesDown = (double(own.bottom) - other.bottom) / (double(own.top) - own.bottom);
    const bool isAhead = (other.left > own.left) == (own.right > own.left);
    return linesDown < 2.5 && linesDown > (isAhead ? -0.5 : 0.5);
}

// Returns the hits on a page. The words are searched in two orders, because each order can separate the words
// of a phrase.
//
// The word finder's sorted table can run across columns. A phrase that continues on the next line of its
// column is then not found. The order of the content usually keeps such a phrase together. But it can also
// jump from one part of the page to another. So a hit in this order counts only if each word continues the
// line of the word before it, or is on a line just below.
static std::vector<Hit> Search(const PDHeldWords& words, const char* text, uint32_t options) {
    PDWordFinder* finder = words.Finder();
    std::map<PDWord**, Hit> byPlace; // by the place of the first word in the sorted table
    auto add = [&](std::span<PDWord* const> match) {
        Hit hit;
        for (const PDWord* word : match) hit.push_back(PDWordFinderGetWordIndex(finder, word));
        byPlace.emplace(PDWordFinderGetSortedWord(finder, match.front()), std::move(hit));
    };
    for (const PDTextMatch match : PDMatchText(words.Sorted(), text, options)) add(match);
    if (!std::ranges::equal(words.Sorted(), words.InContent())) {
        for (const PDTextMatch match : PDMatchText(words.InContent(), text, options)) {
            if (std::ranges::adjacent_find(match, std::not_fn(ReadsOn)) == match.end()) add(match);
        }
    }
    std::vector<Hit> hits;
    for (auto& [place, hit] : byPlace) hits.push_back(std::move(hit));
    return hits;
}

// --- Steps ----------------------------------------------------------------------------

static PDTextSelect* Select(const PDFind* find, std::span<const Hit> hits) {
    std::vector<int32_t> words;
    for (const Hit& hit : hits) words.insert(words.end(), hit.begin(), hit.end());
    return PDTextSelectNewForPage(find->page, PDRangesOfWords(std::move(words)));
}

static FixedRect PlaceOf(PDTextSelect* hit) {
    FixedRect place;
    PDTextSelectGetBoundingRect(hit, &place);
    return place;
}

// Finds the hit that PDFindText returned last, after the document was modified and the page was searched
// again. The search then continues from this hit. Returns the index of the hit, or no value if there is no
// hit at its position any more.
static std::optional<int32_t> HitInPlace(const PDFind* find) {
    for (size_t i = 0; i < find->hits->size() && !FixedRectEmpty(&find->place); i++) {
        const PDTextSelectPtr hit(Select(find, std::span(*find->hits).subspan(i, 1)));
        const FixedRect place = PlaceOf(hit.get());
        if (place.left == find->place.left && place.top == find->place.top) return int32_t(i);
    }
    return {};
}

PDTextSelect* PDFindText(PDFind* find, const char* text, uint32_t options, RTWord, RTWord,
                         PDFindCancelProc cancel, RTWord cancelData) {
    if (!find || (!find->hits && !text)) Raise(kErrorBadParameter);
    const int32_t changes = PDDocGetWordFinder(find->page.Doc(), 0)->changes;
    const bool isOutdated = find->hits && text && find->changes != changes;
    if (!find->hits || isOutdated) {
        const RTErrorCode error = RTTry([&] {
            const PDHeldWords words(find->page.Doc(), find->page.Number(), cancel, cancelData);
            // Call the cancel procedure only once, because comparing the words is very fast.
            const bool isCanceled = words.Count() > 0 && cancel && cancel(cancelData);
            find->hits = isCanceled ? std::vector<Hit>() : Search(words, text, options);
        });
        if (error == kErrorWordsCanceled)
            find->hits.emplace(); // the page counts as searched
        else if (error)
            Raise(error);
        find->changes = changes;
        if (isOutdated) find->current = HitInPlace(find);
    }
    const std::span<const Hit> hits = *find->hits;
    const int32_t count = int32_t(hits.size());
    if (options & PDFindAllOnPage) {
        if (!find->current) find->current = options & PDFindReverse ? count - 1 : 0;
        return Select(find, hits);
    }
    const int32_t next =
        options & PDFindReverse ? find->current.value_or(count) - 1 : find->current.value_or(-1) + 1;
    PDTextSelectPtr hit(next >= 0 && next < count ? Select(find, hits.subspan(size_t(next), 1)) : nullptr);
    find->place = PlaceOf(hit.get());
    find->current = std::clamp(next, -1, count);
    return hit.release();
}

PDFind* PDFindCreate(PDDoc* doc) { return new PDFind{.page = {doc, 0}}; }
void PDFindDestroy(PDFind* find) { delete find; }

PDDoc* PDFindGetDoc(PDFind* find) { return find ? find->page.Doc() : nullptr; }
int32_t PDFindGetPage(PDFind* find) { return find ? find->page.Number() : -1; }

void PDFindSetPage(PDFind* find, int32_t page) {
    if (!find) Raise(kErrorBadParameter);
    *find = {.page = {find->page.Doc(), page}};
}
