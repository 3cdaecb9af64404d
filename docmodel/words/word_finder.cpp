// Word finders, and the words of the pages that they keep.
#include "content/words/word_finder.h"

#include "content/content_api.h"
#include "content/words/glyph_names.h"
#include "content/words/word_cutter.h"
#include "content/words/word_order.h"
#include "docmodel/drawing/content_record.h"
#include "docmodel/words/finder_record.h"
#include "docmodel/words/held_words.h"
#include "fonts/encodings.h"
#include "support/atom.h"
#include "support/resources.h"

#include <algorithm>
#include <cstring>

// Finds the words of document pages and keeps them in a list of pages, whose last element is the
// current page that calls without a page number refer to. Acquiring a page reuses its kept words
// or has them found: its text goes through a cutter, is sorted, is shown to the client's page
// procedure and, for some documents, has its fragments joined. Each page has a count of its uses,
// and words may be freed once that count is zero, so an acquired page must be released by the same
// number. When the document changes, kept pages are renumbered or marked stale. The remaining
// functions look up, copy, add or reorder words.
static constexpr int16_t kLatestVersion = 2;

static void Check(bool isRight) {
    if (!isRight) Raise(kErrorBadParameter);
}

// --- Creation ------------------------------------------------------------------------------

static bool IsHeld(const PDWordFinder* finder) {
    return std::ranges::any_of(finder->pages, [](const auto& page) { return *page->uses > 0; });
}

// Gives up the kept words when memory is wanted. It refuses while a single page is in use, because
// clients then have pointers into the words; the result tells whether something was freed.
static RTBool Purge(int32_t, RTWord data) {
    auto* finder = reinterpret_cast<PDWordFinder*>(data);
    if (finder->pages.empty() || IsHeld(finder)) return false;
    finder->pages.clear();
    return true;
}

static std::vector<uint16_t> LoadTypes() {
    int32_t size = 0;
    const RTBlock<uint8_t> data(
        static_cast<uint8_t*>(RTLoadOwnResourceData(resource::CharacterClasses, &size)));
    // The copy below takes 512 bytes, which are 256 entries of two bytes, so a shorter resource
    // must be refused first.
    if (!data || size < 512) Raise(kErrorNoResource);
    std::vector<uint16_t> types(256);
    std::memcpy(types.data(), data.get(), 512);
    return types;
}

// Each table that the caller leaves out is replaced by a default. Version 0 stands for the latest
// one, so 0 and 2 give the same finder, while 3 raises an error.
PDWordFinder* PDDocCreateWordFinder(PDDoc* doc, const uint16_t* characterTypes, const char* const* encoding,
                                    const char* const* ligatures, int16_t version, uint16_t flags,
                                    RTWord clientData) {
    Check(doc && version >= 0 && version <= kLatestVersion);
    std::unique_ptr<PDWordFinder> finder(new PDWordFinder);
    finder->doc = doc;
    // The loaded table is stored in the finder because the encoding set below refers to its data.
    if (!characterTypes) finder->ownTypes = LoadTypes();
    finder->encoding = {characterTypes ? characterTypes : finder->ownTypes.data(),
                        encoding ? encoding : PDEncodeLoadEnc(resource::HostEncoding).data(),
                        ligatures ? ligatures : kPDLigatures};
    finder->flags = flags;
    finder->version = version ? version : kLatestVersion;
    finder->clientData = clientData;
    // The finder's address is the callback's data, so the registration must end before the finder
    // is deleted.
    MemRegisterClientCallback(Purge, reinterpret_cast<RTWord>(finder.get()), 145);
    return finder.release();
}

// Deletes the finder without asking whether its words are in use; PDWordFinderDestroy makes that
// check. The callback goes first, or Purge could be called with a deleted finder.
void PDWordFinderDestroyOwn(PDWordFinder* finder) {
    if (!finder) return;
    MemUnregisterClientCallback(Purge, reinterpret_cast<RTWord>(finder));
    delete finder;
}

// Returns whether the finder is the document's own one. The document may be closed already.
static bool IsOwn(const PDWordFinder* finder) {
    const RTErrorCode closed = RTTry([=] { PDDocValidate(finder->doc); });
    return !closed && finder == PDDocOwnWordFinder(finder->doc);
}

// Does nothing if a page is still held or if the finder belongs to its open document. If the
// document is closed already, IsOwn returns false and the finder is deleted.
void PDWordFinderDestroy(PDWordFinder* finder) {
    if (finder && !IsHeld(finder) && !IsOwn(finder)) PDWordFinderDestroyOwn(finder);
}

int16_t PDWordFinderGetLatestAlgVersion(const PDWordFinder*) { return kLatestVersion; }

// The procedure is called when the words of a page are found, not when a kept page is acquired
// again.
void PDWordFinderSetPageProc(PDWordFinder* finder, PDWordPageProc procedure) { finder->pageProc = procedure; }

// The function is asked while the text of a page is enumerated. If it cancels, the acquisition
// raises kErrorWordsCanceled and the unfinished page is dropped.
void PDWordFinderSetCancelProc(PDWordFinder* finder, RTBool (*cancel)(RTWord), RTWord clientData) {
    finder->cancel = cancel;
    finder->cancelData = clientData;
}

// Returns the document's own finder only if its version matches, where 0 again means the latest
// one. It does not create a finder.
PDWordFinder* PDDocGetWordFinder(PDDoc* doc, int16_t version) {
    PDWordFinder* finder = PDDocOwnWordFinder(doc);
    return finder && finder->version == (version ? version : kLatestVersion) ? finder : nullptr;
}

// --- Changes of the document -------------------------------------------------------------------

void PDDocVerifyWordFinder(PDDoc* doc, int16_t change, int32_t firstPage, int32_t lastPage, int32_t skip) {
    // Page numbers start at 0, and `lastPage` belongs to the range. With page 2 kept, inserting
    // pages 0 to 1 makes it 4; deleting pages 1 to 2 then makes it 2; deleting page 2 itself drops
    // it.
    constexpr int16_t inserted = 0, deleted = 1, without = 4; // the last one does not affect pages
    PDWordFinder* finder = PDDocOwnWordFinder(doc);
    if (skip || !finder || change == without) return;
    finder->changes++;
    const int32_t count = lastPage - firstPage + 1;
    for (const auto& page : finder->pages) {
        // An insertion moves the pages from `firstPage` on, a deletion those behind `lastPage`.
        // Other changes move nothing, so they affect just the pages within the range.
        const bool isMoved = change == inserted || (change == deleted && page->number > lastPage);
        if (page->number < firstPage || (page->number > lastPage && !isMoved)) continue;
        if (isMoved && *page->uses == 0)
            page->number += change == inserted ? count : -count;
        else
            page->isStale = true; // even if it has only moved, because its users have its old number
    }
    // Stale pages that are still held stay until PDWordFinderReleaseWordList brings their count to
    // zero.
    std::erase_if(finder->pages, [](const auto& page) { return page->isStale && *page->uses == 0; });
}

// --- The words of a page --------------------------------------------------------------------------

RTBool PDWFindCJKFont(PDPage* page) {
    // The enumeration stops at the first font for which PDFindFontLocale finds something, and its
    // false result is turned into true here.
    return !PDPageEnumFonts(
        page, [](PDFont* font, void*, RTWord) -> RTBool { return !PDFindFontLocale(font); }, 0);
}

// Returns whether the document was made by a program of the roff family, which can write a word in pieces.
static bool IsMadeByRoff(PDDoc* doc) {
    if (PDDocUseQuorvane(doc)) return false;
    char creator[258];
    PDDocGetInfo(doc, "Creator", creator, sizeof creator);
    // The name may stand anywhere in the text, so "groff 1.2" matches, but capital letters do not.
    return std::strstr(creator, "roff") != nullptr;
}

static void Sort(const PDWordFinder* finder, PDWordFinder::Page& page) {
    // A single word in a vertical font is enough to rule out sorting by columns, even if the
    // client asked for it.
    const bool isVertical = std::ranges::any_of(page.words.words, &PDWord::hasVerticalFont);
    if (finder->flags & kFinderReadsColumns && !isVertical)
        PDWordSortByColumns(page.words);
    else
        PDWordSortReadingOrder(page.words, page.hasComposite);
}

// Finds the words of a page. If the contents are damaged, finds only the words before the damaged part.
static void FindWords(PDWordFinder* finder, PDWordFinder::Page& found) {
    found.words.finder = finder;
    const PDPagePtr page(PDDocAcquirePage(finder->doc, found.number));
    FixedRect cropBox;
    PDPageGetCropBox(page.get(), &cropBox);
    PDWordCutter cutter(found.words, finder->fonts, finder->encoding, finder->styles, cropBox,
                        IsMadeByRoff(finder->doc));
    const PDPageTextProc add = [](PDContentMachine* machine, const PDTextChunk* chunk,
                                  RTWord data) -> RTBool {
        reinterpret_cast<PDWordCutter*>(data)->Add(machine, *chunk);
        return true;
    };
    RTTryRead([&] {
        PDPageEnumTextUnlessCanceled(page.get(), add, reinterpret_cast<RTWord>(&cutter), finder->cancel,
                                     finder->cancelData);
    });
    // A cancellation is no damage: the words found so far must not pass for the whole page, so it
    // is raised as an error that makes Build remove the page.
    if (PDPageWasCancelled(page.get())) Raise(kErrorWordsCanceled);
    cutter.Finish();
    found.hasComposite = PDWFindCJKFont(page.get());
    Sort(finder, found);
    if (finder->pageProc) {
        const size_t count = found.words.words.size();
        // The page is already the current one and sorted, so the procedure can acquire it, read
        // its words and add others with PDWordFinderCacheWord.
        finder->pageProc(finder, 0, -1, finder->clientData);
        // An added word is merely appended to the sorted list. Sorting again moves it to its
        // place: if a copy of "one" is added to "one two", the order becomes "one", "one", "two".
        if (found.words.words.size() > count) Sort(finder, found); // the procedure has added words
    }
    if (!cutter.IsTypeset()) return;
    for (int pass = 0; pass < 2; pass++) PDWordJoinFragments(found.words);
    // PDWordJoinFragments has reduced the number of words, so the blocks, which are ranges of words, must be
    // found again.
    if (found.hasComposite) Sort(finder, found);
}

// Finds the words of the page `number`, and adds them as the last page of the finder.
static void Build(PDWordFinder* finder, int32_t number) {
    Check(number < PDDocGetNumPages(finder->doc));
    // Frees the words that nobody uses before new ones are made. Held pages stay, so several pages
    // can exist at once.
    std::erase_if(finder->pages, [](const auto& page) { return *page->uses == 0; });
    if (finder->pages.empty()) finder->fonts.Limit();
    // A page with this number can still be here if it is held but stale, since
    // PDWordFinderAcquireWordList would have reused a current one.
    const auto old =
        std::ranges::find_if(finder->pages, [=](const auto& page) { return page->number == number; });
    // The old and the new words of a page share one count, because a release names only the page
    // number and cannot tell which of them is meant. Both therefore stay until the last user of
    // either has released the page.
    const auto uses = old != finder->pages.end() ? (*old)->uses : std::make_shared<int32_t>(0);
    finder->pages.emplace_back(new PDWordFinder::Page{.number = number, .uses = uses});
    // Counted before the words are found, so that neither Purge nor a nested acquisition or
    // release by the page procedure can free the unfinished page.
    ++*uses;
    PDWordFinder::Page* const added = finder->Current();
    const RTErrorCode error = RTTry([=] { FindWords(finder, *added); });
    // Make the page the last one again, because procedures of the client may have acquired others.
    const auto place = std::ranges::find(finder->pages, added, [](const auto& page) { return page.get(); });
    // Moves one element to the end and keeps the order of the others: with B as the place, A B C
    // becomes A C B. The removal below also relies on this, as it takes the last page.
    std::rotate(place, place + 1, finder->pages.end());
    if (!error) return;
    // Takes back this use alone. If the count is shared with older words, their users keep them.
    --*uses;
    finder->pages.pop_back();
    Raise(error);
}

// Makes the page current and counts one more use. The arrays handed out are the finder's own, not
// copies, and must not be used after the page is released.
void PDWordFinderAcquireWordList(PDWordFinder* finder, int32_t page, PDWord** first, PDWord*** sorted,
                                 PDWord*** contentOrder, int32_t* count) {
    Check(finder && first && count && page >= 0);
    *count = 0;
    // Stale pages are passed over even if they are held, so a changed page is read anew while
    // earlier users keep their old words.
    const auto known = std::ranges::find_if(
        finder->pages, [=](const auto& each) { return each->number == page && !each->isStale; });
    const bool isKnown = known != finder->pages.end();
    if (isKnown) {
        std::rotate(known, known + 1, finder->pages.end());
        ++*finder->Current()->uses;
    } else {
        Build(finder, page);
    }
    PDWordList& words = *finder->Words();
    *count = int32_t(words.inContent.size());
    // A page without words is held all the same and must be released too; the other results are
    // left untouched.
    if (*count == 0) return;
    *first = words.inContent[0];
    // For a page that was kept already, `*sorted` is set only if the finder has kFinderSorts.
    // Otherwise the caller's variable keeps its value.
    if (sorted && (!isKnown || finder->flags & kFinderSorts)) *sorted = words.sorted.data();
    if (contentOrder) *contentOrder = finder->flags & kFinderContentOrder ? words.inContent.data() : nullptr;
}

void PDWordFinderReleaseWordList(PDWordFinder* finder, int32_t page) {
    Check(finder);
    // Stale pages count here as well, because their users know them by the number they had when
    // they were acquired.
    const auto held = std::ranges::find_if(
        finder->pages, [=](const auto& each) { return each->number == page && *each->uses > 0; });
    if (held == finder->pages.end()) Raise(kErrorOverReleased);
    --*(*held)->uses;
    std::erase_if(finder->pages, [](const auto& each) { return each->isStale && *each->uses == 0; });
    // A single unused page is kept, so acquiring it again costs nothing. With more pages, the
    // unused ones go: if page 0 is held and page 1 is released, only page 0 remains.
    if (finder->pages.size() > 1)
        std::erase_if(finder->pages, [](const auto& each) { return *each->uses == 0; });
}

int32_t PDWordFinderGetCachedPgNum(const PDWordFinder* finder) {
    return finder->pages.empty() ? -1 : finder->Current()->number;
}

void PDWordFinderSetWordSortOrder(PDWordFinder* finder, int32_t page, int16_t order) {
    // Holds the page during the call and makes it the current one, finding its words if needed.
    // With order 0, that is the whole effect.
    const PDHeldWords held(finder->doc, finder, page);
    PDWordFinder::Page& current = *finder->Current();
    if (order == 0 || order == current.order) return;
    current.order = order;
    if (order == kOrderVertical)
        PDWordSortVertical(current.words);
    else
        Sort(finder, current);
}

// Appends a copy of the word to the current page, with its own characters, areas and style
// changes. The word may come from another page or from this one.
RTBool PDWordFinderCacheWord(PDWordFinder* finder, const PDWord* word) {
    Check(finder && word && finder->Words());
    PDWordList& words = *finder->Words();
    PDWord copy = *word;
    copy.list = &words;
    // These indexes point to the ends of the shared stores, so they must be taken before the
    // characters and areas are appended.
    copy.firstChar = int32_t(words.chars.size());
    copy.firstArea = int32_t(words.areas.size());
    // Copied first, because the word may belong to this same list, and a container must not be
    // given a range of its own elements to insert.
    const PDWordStore<PDWordChar> chars(word->Chars().begin(), word->Chars().end());
    const PDWordStore<FixedQuad> areas(word->Areas().begin(), word->Areas().end());
    words.chars.insert(words.chars.end(), chars.begin(), chars.end());
    words.areas.insert(words.areas.end(), areas.begin(), areas.end());
    copy.jointCount = 0;
    copy.changes = nullptr;
    PDStyle* last = nullptr;
    for (const PDStyle* style = word->changes; style; style = style->next) {
        // The chain of style changes is rebuilt with nodes of this list, in the same order. Each
        // node is linked by its address, so the container must not move its elements when it
        // grows.
        words.changes.push_back({nullptr, style->style, style->firstCharacter, finder});
        (last ? last->next : copy.changes) = &words.changes.back();
        last = &words.changes.back();
    }
    // The index is the size before the insertion, so the word comes last in the sorted order until
    // the page is sorted again.
    copy.sortedIndex = int32_t(words.sorted.size());
    words.sorted.push_back(words.Add(copy));
    return true;
}

// Calls the procedure for the words in content order, page after page. Returns false as soon as
// the procedure does, and true if it got through to the end, even without finding words.
RTBool PDWordFinderEnumWords(PDWordFinder* finder, int32_t page, PDWordEnumProc procedure,
                             RTWord clientData) {
    Check(finder && procedure);
    const int32_t pages = PDDocGetNumPages(finder->doc);
    Check(page == kEveryPage || (page >= 0 && page < pages));
    const int32_t end = page == kEveryPage ? pages : page + 1;
    PDDocAcquire(finder->doc);
    const PDDocPtr open(finder->doc); // `procedure` may close the document
    for (int32_t at = page == kEveryPage ? 0 : page; at < end; at++) {
        // Declared after `open`, so it is destroyed first: the page is released before the
        // document's reference is given up, on an early return too.
        const PDHeldWords held(open.get(), finder, at);
        const PDWordList& words = *finder->Words();
        for (int32_t i = 0; i < held.Count(); i++) { // without the words that the procedure adds
            if (!procedure(finder, words.inContent[size_t(i)], at, clientData)) return false;
        }
    }
    return true;
}

// --- Single words -----------------------------------------------------------------------------------

PDWord* PDWordFinderGetNthWord(PDWordFinder* finder, int32_t n) {
    Check(finder);
    const PDWordList* words = finder->Words();
    // `n` counts in content order, not in sorted order, and refers to the current page. A number
    // outside the list gives null.
    return words && n >= 0 && size_t(n) < words->inContent.size() ? words->inContent[size_t(n)] : nullptr;
}

PDWord* PDWordFinderGetNextWord(PDWordFinder* finder, const PDWord* word) {
    Check(finder && word);
    // Uses the word's own list, so this also works for a word of a held page that is no longer the
    // current one.
    const auto& words = word->list->inContent;
    const auto next = size_t(word->contentIndex) + 1;
    return next < words.size() ? words[next] : nullptr;
}

int32_t PDWordFinderGetWordIndex(PDWordFinder* finder, const PDWord* word) {
    Check(finder && word);
    return word->contentIndex;
}

PDWord* PDWordFinderGetOffset(PDWordFinder* finder, int32_t characterOffset) {
    Check(finder);
    if (!finder->Words()) return nullptr;
    for (PDWord* word : finder->Words()->inContent) {
        // The end offset is exclusive. An offset that falls between words, such as that of a
        // space, gives null.
        if (word->offset <= characterOffset && characterOffset < PDWordEndOffset(word)) return word;
    }
    return nullptr;
}

PDWord** PDWordFinderGetSortedWord(PDWordFinder* finder, const PDWord* word) {
    Check(finder && word);
    auto& sorted = word->list->sorted;
    // The result is a place in the list's own array, so another sort can put a different word
    // there.
    return sorted.empty() ? nullptr : &sorted[size_t(word->sortedIndex)];
}

int32_t PDWordFinderGetSortedWordIndex(PDWordFinder* finder, PDWord* const* place) {
    Check(finder && place && *place);
    return (*place)->sortedIndex;
}

PDWord** PDWordFinderGetReadingWord(PDWordFinder* finder, const PDWord* word) {
    Check(finder && word);
    return finder->flags & kFinderContentOrder ? &word->list->inContent[size_t(word->contentIndex)] : nullptr;
}

int32_t PDWordFinderGetReadingWordIndex(PDWordFinder* finder, PDWord* const* place) {
    Check(finder && place && *place);
    return (*place)->contentIndex;
}

// Returns a new array that the finder does not keep, so it belongs to the caller. The array
// carries no length; it has as many elements as the current page has words.
PDWord** PDWordFinderGetWordArray(PDWordFinder* finder, int32_t kind) {
    Check(finder);
    const PDWordList* words = finder->Words();
    if (!words) return nullptr;
    const auto& source = kind == kArraySorted ? words->sorted : words->inContent;
    auto* array = static_cast<PDWord**>(RTSureMalloc(int32_t(source.size() * sizeof(PDWord*))));
    std::ranges::copy(source, array);
    // Only the copied pointers are rearranged, so the finder's own arrays keep their order. Kinds
    // other than these and kArraySorted give the content order.
    if (kind == kArrayRows) PDWordSortRows({array, source.size()});
    if (kind == kArrayColumns) PDWordSortColumns({array, source.size()});
    return array;
}
