// Selections of text.
//
//     PDTextSelectPtr selection(PDDocCreateTextSelect(doc, page, &dragged));
//     PDTextSelectEnumQuads(selection.get(), Highlight, view);
//     PDTextSelectEnumText(selection.get(), Append, clipboard);
//
// A selection refers to words of one page by their index in the order of the content
// (content/words/word_finder.h), and gets their text and positions from the document's word finder.
// Selections of several pages form a chain, which is represented by its first selection. A selection follows
// its page if pages are renumbered. It does not keep the document open.
//
// For a null selection, queries return null, 0, -1 or the empty rectangle, unless their comments say
// otherwise.
#pragma once

#include "content/words/word_finder.h"
#include "docmodel/docmodel_api.h"

struct PDTextSelect;
struct RecLst;

// A range of words on a page. The text and the position of a selection always include whole words, even if
// only some characters of `startWord` or `endWord` are selected. Ranges may overlap. Words that the page does
// not have are ignored.
struct PDTextSelectRange {
    int32_t startWord;
    int32_t endWord;     // the word after the last whole one
    int32_t startOffset; // the number of characters of `startWord` that are not selected
    int32_t endOffset;   // the number of characters of `endWord` that are selected

    friend bool operator==(const PDTextSelectRange&, const PDTextSelectRange&) = default;
};
inline constexpr int32_t kToEndOfPage = 0x7FFFFFFF; // as `endWord`: all words up to the end of the page

// A range of characters or words on a page, beginning with the one at `offset`. PDTextSelectCreateWordHilite
// takes ranges of words. All other functions use ranges of characters, counted as by PDWordGetCharOffset. In
// both cases, a `length` of 0 selects a single word.
struct PDHiliteEntry {
    uint16_t offset, length;

    friend bool operator==(const PDHiliteEntry&, const PDHiliteEntry&) = default;
};

static_assert(sizeof(PDTextSelectRange) == 16 && sizeof(PDHiliteEntry) == 4);

// --- Making selections -----------------------------------------------------------
//
// These functions return null if there is nothing to select.

// PDDocCreateTextSelect selects the words that touch `rect`, which is in user space. The other functions
// select the given ranges of words or characters.
VELX_API PDTextSelect* PDDocCreateTextSelect(PDDoc* doc, int32_t page, const FixedRect* rect);
VELX_API PDTextSelect* PDTextSelectCreateRanges(PDPage* page, const PDTextSelectRange* ranges, int32_t count);
VELX_API PDTextSelect* PDTextSelectCreatePageHilite(PDPage* page, const PDHiliteEntry* characters,
                                                    int32_t count);
VELX_API PDTextSelect* PDTextSelectCreateWordHilite(PDPage* page, const PDHiliteEntry* words, int32_t count);

// Returns a new list of ranges that cover the same words as `ranges`. The indexes in `ranges` refer to the
// word finder's sorted table, and those in the new list to the order of the content. If an `endWord` in
// `ranges` is too large, it is reduced to the number of words.
VELX_API RecLst* PDTextSelectRangeConvertSorted(PDPage* page, PDTextSelectRange* ranges, int32_t count);

// Adds `added`, and all selections of other pages that are linked to it, to the chain of `selection`, which
// takes ownership of them. If the chain has a selection of the same page already, the ranges are added to
// that selection. If the page of `added` no longer exists, nothing is done, and `added` still belongs to the
// caller.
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
// Stores the range with the index `index` in `range`. If its `endWord` is kToEndOfPage, this is replaced by
// the number of words on the page. Raises kErrorBadParameter if there is no such range.
VELX_API void PDTextSelectGetRange(PDTextSelect* selection, int32_t index, PDTextSelectRange* range);
// Writes at most `max` ranges of the selection to `entries`, as character offsets and lengths. Returns the
// number of all ranges.
VELX_API int32_t PDTextSelectGetHiliteList(PDTextSelect* selection, PDHiliteEntry* entries, int32_t max);

VELX_API void PDTextSelectGetBoundingRect(PDTextSelect* selection, FixedRect* rect);

// Returns an array with a byte for each word of the page: 1 if the word is selected. `count`, which may be
// null, gets the number of words in the ranges. A word in two ranges counts twice. Raises an error if
// `selection` is null.
VELX_API uint8_t* PDTextSelectHitListCreate(PDTextSelect* selection, int32_t* count);
VELX_API void PDTextSelectHitListDestroy(uint8_t* list);

// --- The whole chain -------------------------------------------------------------------
//
// These functions go through all pages of the chain. If a procedure returns false, only the rest of that page
// is skipped.

using PDTextSelectEnumQuadProc = RTBool (*)(RTWord clientData, int32_t page, const FixedQuad* quad);
// Calls `procedure` with a quadrilateral around each selected word, or around each part of a word that is
// broken across lines.
VELX_API void PDTextSelectEnumQuads(PDTextSelect* selection, PDTextSelectEnumQuadProc procedure,
                                    RTWord clientData);

// A procedure that receives a part of the selected text with its font, size and color. `font` is null only
// for a CR LF between two pages if no text comes before it. The text is in the system's encoding, and has no
// zero byte at the end.
using PDTextSelectEnumTextProc = RTBool (*)(RTWord clientData, PDFont* font, Fixed size,
                                            const PDStyleColor* color, const char* text, int32_t length);
// Calls `procedure` for each selected word, or for each part of a word whose style changes. The space or the
// CR LF after a word, if there is one, is passed together with the word. Between two pages, `procedure` is
// called with only CR LF.
//
// If `procedure` returns false, the rest of the page is skipped. If it returns false for the CR LF between
// two pages, the whole enumeration ends.
VELX_API void PDTextSelectEnumText(PDTextSelect* selection, PDTextSelectEnumTextProc procedure,
                                   RTWord clientData);

// Lets PDTextSelectEnumText pass the ligatures AE and OE as single characters from now on, if the system's
// encoding has them. Ignores `language`.
VELX_API void PDSetTextSelectLanguage(const char* language);
