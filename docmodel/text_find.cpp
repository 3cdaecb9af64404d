// The hits of a search on its current page, and the steps from one to the next.
#include "docmodel/text_find.h"

#include "docmodel/text_match.h"
#include "docmodel/text_select_record.h"

#include <algorithm>
#include <optional>

namespace {

// The finder may sort its words anew between two steps: the order that the hits count in is kept here.
struct PageHits {
    std::vector<PDTextMatch> matches;
    std::vector<int32_t> words; // in that order, their numbers in the content
};

} // namespace

struct PDFind : RTAllocated {
    PDPageMark page;
    std::optional<PageHits> hits;   // none: the page has not been searched
    std::optional<int32_t> current; // none before the first step; one beyond either end after the last
};

// Comparing takes no time worth a question: the procedure is asked once, when the words are there.
static PageHits Search(const PDPageMark& page, const char* text, uint32_t options, PDFindCancelProc cancel,
                       RTWord cancelData) {
    const PDHeldWords words(page.Doc(), page.Number());
    if (words.Count() == 0 || (cancel && cancel(cancelData))) return {};
    PageHits hits = {.matches = PDMatchText(words.Sorted(), text, options)};
    for (const PDWord* word : words.Sorted())
        hits.words.push_back(PDWordFinderGetWordIndex(words.Finder(), word));
    return hits;
}

static PDTextSelect* Select(const PDFind* find, std::span<const PDTextMatch> matches) {
    std::vector<int32_t> words;
    const auto order = find->hits->words.begin();
    for (const PDTextMatch& match : matches)
        words.insert(words.end(), order + match.first, order + match.end);
    return PDTextSelectNewForPage(find->page, PDRangesOfWords(std::move(words)));
}

PDTextSelect* PDFindText(PDFind* find, const char* text, uint32_t options, RTWord, RTWord,
                         PDFindCancelProc cancel, RTWord cancelData) {
    if (!find || (!find->hits && !text)) Raise(kErrorBadParameter);
    if (!find->hits) find->hits = Search(find->page, text, options, cancel, cancelData);

    const std::span<const PDTextMatch> matches = find->hits->matches;
    const int32_t count = int32_t(matches.size());
    if (options & PDFindAllOnPage) {
        if (!find->current) find->current = options & PDFindReverse ? count - 1 : 0;
        return Select(find, matches);
    }
    const int32_t next =
        options & PDFindReverse ? find->current.value_or(count) - 1 : find->current.value_or(-1) + 1;
    PDTextSelect* hit = next >= 0 && next < count ? Select(find, matches.subspan(size_t(next), 1)) : nullptr;
    find->current = std::clamp(next, -1, count);
    return hit;
}

PDFind* PDFindCreate(PDDoc* doc) { return new PDFind{.page = {doc, 0}}; }
void PDFindDestroy(PDFind* find) { delete find; }

PDDoc* PDFindGetDoc(PDFind* find) { return find ? find->page.Doc() : nullptr; }
int32_t PDFindGetPage(PDFind* find) { return find ? find->page.Number() : -1; }

void PDFindSetPage(PDFind* find, int32_t page) {
    if (!find) Raise(kErrorBadParameter);
    *find = {.page = {find->page.Doc(), page}};
}
