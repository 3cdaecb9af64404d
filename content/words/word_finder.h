// The words on the pages of a document.
//
//     PDWordFinder* finder = PDDocGetWordFinder(doc, 0);
//     PDWord* first; PDWord** sorted; int32_t count;
//     PDWordFinderAcquireWordList(finder, page, &first, &sorted, nullptr, &count);
//     for (int32_t i = 0; i < count; i++) ... sorted[i] ...
//     PDWordFinderReleaseWordList(finder, page);
//
// A finder keeps the words of a page until another page is requested, or until the last user has released
// them. Functions that name no page refer to the one that was acquired last. Each document has a finder of
// its own; others can be made beside it.
//
// A word is what stands between spaces, or up to and with a punctuation mark; each ideograph is a
// word. Its text is in the encoding of the system. Positions are those of the page's user space.
#pragma once

#include "platform/control/api.h"
#include "support/error.h"
#include "support/fixed.h"
#include "support/types.h"

struct PDDoc;
struct PDFont;
struct PDPage;
struct PDWord;
struct PDWordFinder;

// --- Finders -------------------------------------------------------------------

inline constexpr uint16_t kFinderSorts = 0x04;         // returns the sorted table for a cached list too
inline constexpr uint16_t kFinderContentOrder = 0x08;  // returns the table in the order of the content
inline constexpr uint16_t kFinderReadsColumns = 0x100; // sorts one column after the other

// Null tables: the class of each character of the system's encoding (256), its glyph names (256), and
// the names of glyphs that stand for several letters (with a null at the end). Version 0 is the latest.
VELX_API PDWordFinder* PDDocCreateWordFinder(PDDoc* doc, const uint16_t* characterTypes,
                                             const char* const* encoding, const char* const* ligatures,
                                             int16_t version, uint16_t flags, RTWord clientData);
// Does nothing while a word list is acquired, or for the document's own finder.
VELX_API void PDWordFinderDestroy(PDWordFinder* finder);
VELX_API int16_t PDWordFinderGetLatestAlgVersion(const PDWordFinder* finder);

// The document's own one; null when that has another version.
VELX_API PDWordFinder* PDDocGetWordFinder(PDDoc* doc, int16_t version);
// For the document model: its pages have changed, in one of the ways of page_contents.h.
VELX_API void PDDocVerifyWordFinder(PDDoc* doc, int16_t change, int32_t firstPage, int32_t lastPage,
                                    int32_t skip);
void PDWordFinderDestroyOwn(PDWordFinder* finder); // with the document; null is ignored

// Called when the words of a page have been found.
using PDWordPageProc = void (*)(PDWordFinder* finder, int32_t zero, int32_t minusOne, RTWord clientData);
VELX_API void PDWordFinderSetPageProc(PDWordFinder* finder, PDWordPageProc procedure);

// --- Word lists ----------------------------------------------------------------
//
// Words are counted in the order of the content, from 0. The sorted table has them by position: line by
// line, or block by block when the page has a composite font.

// The tables may be null. When the page has no words, only the count is written.
VELX_API void PDWordFinderAcquireWordList(PDWordFinder* finder, int32_t page, PDWord** first,
                                          PDWord*** sorted, PDWord*** contentOrder, int32_t* count);
VELX_API void PDWordFinderReleaseWordList(PDWordFinder* finder, int32_t page);
VELX_API int32_t PDWordFinderGetCachedPgNum(const PDWordFinder* finder); // -1 if none

VELX_API RTBool PDWordFinderCacheWord(PDWordFinder* finder, const PDWord* word); // adds a copy

inline constexpr int16_t kOrderVertical = -1; // columns from right to left; all words count as vertical
inline constexpr int16_t kOrderByPosition = 1;
VELX_API void PDWordFinderSetWordSortOrder(PDWordFinder* finder, int32_t page, int16_t order);

// A new table of the current words, to be freed with RTfree.
inline constexpr int32_t kArraySorted = 0;
inline constexpr int32_t kArrayRows = 2;
inline constexpr int32_t kArrayColumns = 3; // any other: in the order of the content
VELX_API PDWord** PDWordFinderGetWordArray(PDWordFinder* finder, int32_t kind);

inline constexpr int32_t kEveryPage = -3;
using PDWordEnumProc = RTBool (*)(PDWordFinder* finder, PDWord* word, int32_t page, RTWord clientData);
VELX_API RTBool PDWordFinderEnumWords(PDWordFinder* finder, int32_t page, PDWordEnumProc procedure,
                                      RTWord clientData);

// Null where there is no such word.
VELX_API PDWord* PDWordFinderGetNthWord(PDWordFinder* finder, int32_t n);
VELX_API PDWord* PDWordFinderGetNextWord(PDWordFinder* finder, const PDWord* word);
VELX_API int32_t PDWordFinderGetWordIndex(PDWordFinder* finder, const PDWord* word);
VELX_API PDWord* PDWordFinderGetOffset(PDWordFinder* finder, int32_t characterOffset);
// Places in the two tables, from which neighbors can be reached.
VELX_API PDWord** PDWordFinderGetSortedWord(PDWordFinder* finder, const PDWord* word);
VELX_API int32_t PDWordFinderGetSortedWordIndex(PDWordFinder* finder, PDWord* const* place);
VELX_API PDWord** PDWordFinderGetReadingWord(PDWordFinder* finder, const PDWord* word);
VELX_API int32_t PDWordFinderGetReadingWordIndex(PDWordFinder* finder, PDWord* const* place);

// The place, in the sorted table, of the word at a point, with `inside` 1, or of the one that a
// selection from there begins or ends with. The first one uses the blocks of text on the page.
VELX_API PDWord** PDWordFinderFindCursorPoint(PDWordFinder* finder, FixedPoint point, int16_t* inside,
                                              int16_t towardStart);
VELX_API PDWord** PDWordFinderFindPoint(PDWordFinder* finder, FixedPoint point, int16_t* inside);

// Classes of characters, as in support/data/README.md; the words of a page have some more.
enum : uint16_t {
    kTypeLetter = 0x0002,
    kTypeOtherLetter = 0x0004, // of composite fonts
    kTypeDigit = 0x0008,
    kTypePunctuation = 0x0010,
    kTypeHyphen = 0x0020,
    kTypeLineHyphen = 0x0040, // breaks a word at the end of a line
    kTypeLigature = 0x0080,   // one of the letters of a ligature
    kTypeSpace = 0x0100,
    kTypeComma = 0x0200,
    kTypeStop = 0x0400,
    kTypeAccent = 0x0800,
    kTypeUnknown = 0x1000,
    kTypeInWord = 0x4000, // punctuation that belongs to the word
    kTypeNoWord = 0x8000,
};

// --- A word --------------------------------------------------------------------

enum : uint16_t {
    kWordOther = 0x0001, // has characters that are neither letters nor digits
    kWordLetters = 0x0002,
    kWordDigits = 0x0008,
    kWordPunctuation = 0x0010,
    kWordHyphen = 0x0020,
    kWordBroken = 0x0040,   // at the end of a line, with a hyphen
    kWordLigature = 0x0080, // a glyph that stands for several letters
    kWordBeginsWithPunctuation = 0x0100,
    kWordEndsWithPunctuation = 0x0200,
    kWordUnknown = 0x0400, // a character that the system's encoding lacks
    kWordBeforeSpace = 0x0800,
    kWordRotated = 0x1000, // slanted: has quadrilaterals and no boxes
    kWordVertical = 0x2000,
    kWordClosed = 0x4000, // ended without a space: the next one is not a piece of it
    kWordEndsLine = 0x8000,
};
VELX_API uint16_t PDWordGetAttr(const PDWord* word);
VELX_API RTBool PDWordIsLastWordOnLine(const PDWord* word);
VELX_API RTBool PDWordIsRotated(const PDWord* word);

VELX_API uint8_t PDWordGetLength(const PDWord* word);
// At most `size` bytes, and a zero byte when there is room for it.
VELX_API void PDWordGetString(const PDWord* word, char* buffer, int32_t size);
VELX_API void PDWordGetCharacterTypes(const PDWord* word, uint16_t* types, int32_t count);
// In Unicode, even where the system's encoding lacks a character; 0 for a character that is the rest
// of the one before. Returns how many there are.
VELX_API int32_t PDWordGetUnicode(const PDWord* word, char32_t* text, int32_t size);

// Where its characters stand among all that the page shows.
VELX_API uint16_t PDWordGetCharOffset(const PDWord* word);
int32_t PDWordGetFullCharOffset(const PDWord* word);    // not cut to 16 bits
VELX_API int8_t PDWordGetCharDelta(const PDWord* word); // glyphs less characters
VELX_API uint16_t PDWordGetNthCharCOffset(const PDWordFinder* finder, const PDWord* word, int32_t n);

// One for each line that the word stands on.
VELX_API int32_t PDWordGetNumQuads(const PDWord* word);
VELX_API RTBool PDWordGetNthQuad(const PDWord* word, int32_t n, FixedQuad* quad);
VELX_API int32_t PDWordGetNumBBox(const PDWord* word);
VELX_API RTBool PDWordGetNthBBox(const PDWord* word, int32_t n, FixedRect* box);
// As if the text ran from left to right.
VELX_API RTBool PDWordNormalizeNthBBox(const PDWord* word, int32_t n, FixedRect* box);

// --- Its styles ----------------------------------------------------------------

// From a character of a word up to that of the next style.
struct PDStyle {
    const PDStyle* next;
    int32_t style; // among those of the finder
    int32_t firstCharacter;
    const PDWordFinder* finder;
};
struct PDStyleColor {
    int32_t space; // 0 gray, 1 RGB, 2 CMYK
    Fixed values[4];
};
// The first ones are valid until the next call.
VELX_API const PDStyle* PDWordGetStyles(PDWordFinder* finder, const PDWord* word);
VELX_API const PDStyle* PDWordGetNthCharStyle(PDWordFinder* finder, const PDWord* word, int32_t n);
VELX_API int32_t PDWordGetStyleTransition(const PDWord* word, int32_t* characters, int32_t max);
VELX_API PDFont* PDStyleGetFont(const PDStyle* style); // null, 0, unchanged: there is no such style
VELX_API Fixed PDStyleGetFontSize(const PDStyle* style);
VELX_API void PDStyleGetColor(const PDStyle* style, PDStyleColor* color);

// --- Fonts ---------------------------------------------------------------------

VELX_API int32_t PDFindFontLocale(const PDFont* font); // 1: composite
VELX_API RTBool PDWFindCJKFont(PDPage* page);          // whether it uses a composite font
