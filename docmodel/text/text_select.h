// Selections of text.
//
//     PDTextSelectPtr selection(PDDocCreateTextSelect(doc, page, &dragged));
//     PDTextSelectEnumQuads(selection.get(), Highlight, view);
//     PDTextSelectEnumText(selection.get(), Append, clipboard);
//
// A selection stores neither text nor positions. It refers to words of one page by their index in the order
// of the content (content/words/word_finder.h), and gets everything else from the document's word finder.
// Selections of several pages form a chain, which is represented by its first selection. If pages are
// renumbered, a selection follows its page. It does not keep the document open.
//
// If the selection is null, queries return null, 0, -1 or the empty rectangle, unless their comments say
// otherwise. Related headers: text_rtf.h (a selection as rich text), text_find.h (searching).
#pragma once

#include "content/words/word_finder.h"
#include "docmodel/docmodel_api.h"

struct PDTextSelect;
struct RecLst;

// A range of words on a page. Functions that return positions or text always use whole words: the word
// `endWord` is included if any of its characters are selected. Ranges are kept as they were given, and may
// overlap. Words that the page does not have are ignored.
struct PDTextSelectRange {
    int32_t startWord;
    int32_t endWord;     // the word after the last whole one
    int32_t startOffset; // the number of characters of `startWord` that are not selected
    int32_t endOffset;   // the number of characters of `endWord` that are selected

    friend bool operator==(const PDTextSelectRange&, const PDTextSelectRange&) = default;
};
inline constexpr int32_t kToEndOfPage = 0x7FFFFFFF; // as `endWord`: all words up to the end of the page

// A range of characters on a page, counted in the same way as by PDWordGetCharOffset. For
// PDTextSelectCreateWordHilite, it is a range of words. A `length` of 0 selects one word.
struct PDHiliteEntry {
    uint16_t offset, length;

    friend bool operator==(const PDHiliteEntry&, const PDHiliteEntry&) = default;
};

static_assert(sizeof(PDTextSelectRange) == 16 && sizeof(PDHiliteEntry) == 4);

// --- Making selections -----------------------------------------------------------
//
// These functions return null if there is nothing to select.

// Selects the words that touch `rect`, a rectangle in the page's user space.
VELX_API PDTextSelect* PDDocCreateTextSelect(PDDoc* doc, int32_t page, const FixedRect* rect);
VELX_API PDTextSelect* PDTextSelectCreateRanges(PDPage* page, const PDTextSelectRange* ranges, int32_t count);
VELX_API PDTextSelect* PDTextSelectCreatePageHilite(PDPage* page, const PDHiliteEntry* characters,
                                                    int32_t count);
VELX_API PDTextSelect* PDTextSelectCreateWordHilite(PDPage* page, const PDHiliteEntry* words, int32_t count);

// Converts ranges that count words in the order of the word finder's sorted table. Returns a new list of
// ranges for the same words, which count them in the order of the content. If an `endWord` in `ranges` is
// greater than the number of words, it is changed to that number.
VELX_API RecLst* PDTextSelectRangeConvertSorted(PDPage* page, PDTextSelectRange* ranges, int32_t count);

// Adds `added`, and all selections that follow it in its chain, to the chain of `selection`. Takes ownership
// of them. Ranges on a page that is selected already are added to the selection of that page. Other pages are
// put at the end of the chain. If the page of `added` no longer exists, nothing is done, and `added` still
// belongs to the caller.
VELX_API void PDTextSelectExtend(PDTextSelect* selection, PDTextSelect* added);

VELX_API void PDDocSetTextSelectVertical(PDTextSelect* selection); // the text is read in vertical columns
VELX_API void PDTextSelectDestroy(PDTextSelect* selection);        // also destroys its chain; null is ignored

struct PDTextSelectDestroyer {
    void operator()(PDTextSelect* selection) const { PDTextSelectDestroy(selection); }
};
using PDTextSelectPtr = std::unique_ptr<PDTextSelect, PDTextSelectDestroyer>;

// --- The selection of one page -------------------------------------------------------

VELX_API PDDoc* PDTextSelectGetDoc(PDTextSelect* selection);
VELX_API int32_t PDTextSelectGetPage(PDTextSelect* selection);
VELX_API PDTextSelect* PDTextSelectGetNext(PDTextSelect* selection);
VELX_API PDTextSelect* PDTextSelectGetTextSelectForPage(PDTextSelect* selection, int32_t page);

inline constexpr uint32_t kPDTextSelectInitialFlags = 1;
// Flags for the client's use. A new selection has kPDTextSelectInitialFlags.
VELX_API uint32_t PDTextSelectGetFlags(PDTextSelect* selection);
VELX_API void PDTextSelectSetFlags(PDTextSelect* selection, uint32_t flags); // raises an error for null

VELX_API int32_t PDTextSelectGetRangeCount(PDTextSelect* selection);
// Returns a range of the selection. If its `endWord` is kToEndOfPage, this is replaced by the number of words
// on the page. Raises kErrorBadParameter if there is no such range.
VELX_API void PDTextSelectGetRange(PDTextSelect* selection, int32_t index, PDTextSelectRange* range);
// Writes the ranges of the selection to `entries`, as character offsets and lengths, but at most `max` of
// them. Returns the number of ranges in the selection.
VELX_API int32_t PDTextSelectGetHiliteList(PDTextSelect* selection, PDHiliteEntry* entries, int32_t max);

VELX_API void PDTextSelectGetBoundingRect(PDTextSelect* selection, FixedRect* rect);

// Returns an array with a byte for each word of the page, which is 1 if the word is selected. `count`, which
// may be null, gets the sum of the words in all ranges. Raises an error if `selection` is null.
VELX_API uint8_t* PDTextSelectHitListCreate(PDTextSelect* selection, int32_t* count);
VELX_API void PDTextSelectHitListDestroy(uint8_t* list);

// --- The whole chain -------------------------------------------------------------------
//
// These functions go through all pages of the chain. If a procedure returns false, the rest of that page is
// skipped, but not the next page.

// Calls `procedure` with the places of the selected words. Each place is a quadrilateral. A word that is
// broken across lines has one for each line.
using PDTextSelectEnumQuadProc = RTBool (*)(RTWord clientData, int32_t page, const FixedQuad* quad);
VELX_API void PDTextSelectEnumQuads(PDTextSelect* selection, PDTextSelectEnumQuadProc procedure,
                                    RTWord clientData);

// Calls `procedure` with the selected text, in runs of one style. A run is not longer than a word with the
// space or the CR LF after it. Its text is in the system's encoding, and has no zero byte at the end. Between
// two pages, there is a run of only CR LF. If the procedure returns false for that one, the whole enumeration
// ends. For any other run, only the rest of the page is skipped.
using PDTextSelectEnumTextProc = RTBool (*)(RTWord clientData, PDFont* font, Fixed size,
                                            const PDStyleColor* color, const char* text, int32_t length);
VELX_API void PDTextSelectEnumText(PDTextSelect* selection, PDTextSelectEnumTextProc procedure,
                                   RTWord clientData);

// From now on, the ligatures AE and OE are copied as single characters if the system's encoding has them. The
// parameter `language` is ignored.
VELX_API void PDSetTextSelectLanguage(const char* language);
