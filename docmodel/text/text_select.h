// Selections of text.
//
//     PDTextSelectPtr selection(PDDocCreateTextSelect(doc, page, &dragged));
//     PDTextSelectEnumQuads(selection.get(), Highlight, view);
//     PDTextSelectEnumText(selection.get(), Append, clipboard);
//
// A selection stores neither text nor positions: it refers to words of one page by their index in content
// order (content/words/word_finder.h), and gets everything else from the document's word finder.
// Selections of several pages form a chain, which is known by its first one. A selection follows its page
// when that gets another number. It does not keep the document open.
//
// Queries of a null selection return null, 0, -1 or the empty rectangle, unless they say otherwise.
// Related: text_rtf.h (a selection as rich text), text_find.h (searching).
#pragma once

#include "content/words/word_finder.h"
#include "docmodel/docmodel_api.h"

struct PDTextSelect;
struct RecLst;

// Positions and text always cover whole words: the word `endWord` is included if any of its characters are
// selected. Ranges are kept as they come, and may overlap. Words that the page doesn't have are skipped.
struct PDTextSelectRange {
    int32_t startWord;
    int32_t endWord;     // after the last whole word
    int32_t startOffset; // characters of the first word in front of the selection
    int32_t endOffset;   // characters of the word `endWord` in the selection

    friend bool operator==(const PDTextSelectRange&, const PDTextSelectRange&) = default;
};
inline constexpr int32_t kToEndOfPage = 0x7FFFFFFF; // as `endWord`

// Characters of the page's text (PDWordGetCharOffset), or words. A length of 0 counts as 1.
struct PDHiliteEntry {
    uint16_t offset, length;

    friend bool operator==(const PDHiliteEntry&, const PDHiliteEntry&) = default;
};

static_assert(sizeof(PDTextSelectRange) == 16 && sizeof(PDHiliteEntry) == 4);

// --- Making selections -----------------------------------------------------------
//
// All return null when there is nothing to select.

// The words that a rectangle in the page's user space touches.
VELX_API PDTextSelect* PDDocCreateTextSelect(PDDoc* doc, int32_t page, const FixedRect* rect);
VELX_API PDTextSelect* PDTextSelectCreateRanges(PDPage* page, const PDTextSelectRange* ranges, int32_t count);
VELX_API PDTextSelect* PDTextSelectCreatePageHilite(PDPage* page, const PDHiliteEntry* characters,
                                                    int32_t count);
VELX_API PDTextSelect* PDTextSelectCreateWordHilite(PDPage* page, const PDHiliteEntry* words, int32_t count);

// For ranges that count in the finder's sorted table: a new list of ranges with the same words, in the
// order of the content. Each `endWord` of the caller is cut to the number of words.
VELX_API RecLst* PDTextSelectRangeConvertSorted(PDPage* page, PDTextSelectRange* ranges, int32_t count);

// Takes ownership of `added` and its chain: ranges on a page that is already selected are appended there,
// other pages go to the end of the chain. A selection whose page no longer exists remains the caller's.
VELX_API void PDTextSelectExtend(PDTextSelect* selection, PDTextSelect* added);

VELX_API void PDDocSetTextSelectVertical(PDTextSelect* selection); // its text is read in columns
VELX_API void PDTextSelectDestroy(PDTextSelect* selection);        // and all after it; null is ignored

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
// The flags are the client's own; a new selection has kPDTextSelectInitialFlags.
VELX_API uint32_t PDTextSelectGetFlags(PDTextSelect* selection);
VELX_API void PDTextSelectSetFlags(PDTextSelect* selection, uint32_t flags); // null raises

VELX_API int32_t PDTextSelectGetRangeCount(PDTextSelect* selection);
// With the number of words in place of kToEndOfPage. Raises where there is no such range.
VELX_API void PDTextSelectGetRange(PDTextSelect* selection, int32_t index, PDTextSelectRange* range);
// The characters of at most `max` ranges. Returns how many ranges there are.
VELX_API int32_t PDTextSelectGetHiliteList(PDTextSelect* selection, PDHiliteEntry* entries, int32_t max);

VELX_API void PDTextSelectGetBoundingRect(PDTextSelect* selection, FixedRect* rect);

// A byte for each word of the page, 1 for the selected ones. `count`, which may be null, gets the sum of
// the words of all ranges. A null selection raises.
VELX_API uint8_t* PDTextSelectHitListCreate(PDTextSelect* selection, int32_t* count);
VELX_API void PDTextSelectHitListDestroy(uint8_t* list);

// --- The whole chain -------------------------------------------------------------------
//
// If a procedure returns false, the rest of that page is skipped, but not the next page.

// Where the words stand: one quadrilateral for each line of each word.
using PDTextSelectEnumQuadProc = RTBool (*)(RTWord clientData, int32_t page, const FixedQuad* quad);
VELX_API void PDTextSelectEnumQuads(PDTextSelect* selection, PDTextSelectEnumQuadProc procedure,
                                    RTWord clientData);

// The text in runs of one style, none longer than a word with the space or the CR LF after it. It is in
// the system's encoding and has no zero byte at its end. Between two pages there is a run of only CR
// LF; returning false for it ends the enumeration.
using PDTextSelectEnumTextProc = RTBool (*)(RTWord clientData, PDFont* font, Fixed size,
                                            const PDStyleColor* color, const char* text, int32_t length);
VELX_API void PDTextSelectEnumText(PDTextSelect* selection, PDTextSelectEnumTextProc procedure,
                                   RTWord clientData);

// From now on, in any language, the ligatures AE and OE are copied as single characters if the
// system's encoding has them.
VELX_API void PDSetTextSelectLanguage(const char* language);
