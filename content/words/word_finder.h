// The words on the pages of a document.
//
//     PDWordFinder* finder = PDDocGetWordFinder(doc, 0);
//     PDWord* first; PDWord** sorted; int32_t count;
//     PDWordFinderAcquireWordList(finder, page, &first, &sorted, nullptr, &count);
//     for (int32_t i = 0; i < count; i++) ... sorted[i] ...
//     PDWordFinderReleaseWordList(finder, page);
//
// A finder keeps the words of a page at least until all users have released them. Functions that get neither
// a page nor a word use the page that was acquired last. Each document has its own finder, which is destroyed
// when the document is closed. Clients can create more finders.
//
// A word ends at a space, or after a punctuation mark. Each ideograph is a word. Texts are in the encoding of
// the system, and positions in the user space of the page.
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

inline constexpr uint16_t kFinderSorts = 0x04;         // also returns the sorted table if the page is cached
inline constexpr uint16_t kFinderContentOrder = 0x08;  // returns the table in the order of the content
inline constexpr uint16_t kFinderReadsColumns = 0x100; // sorts by columns if no text is vertical

// Creates a word finder. `characterTypes` and `encoding` have the type and the glyph name of each character
// in the system's encoding. `ligatures` has the names of ligatures, and ends with a null. If a table is null,
// the usual one is used. Version 0 is the latest one.
VELX_API PDWordFinder* PDDocCreateWordFinder(PDDoc* doc, const uint16_t* characterTypes,
                                             const char* const* encoding, const char* const* ligatures,
                                             int16_t version, uint16_t flags, RTWord clientData);
// Destroys a finder. Does nothing if a word list is still acquired, or for the document's own finder.
VELX_API void PDWordFinderDestroy(PDWordFinder* finder);
VELX_API int16_t PDWordFinderGetLatestAlgVersion(const PDWordFinder* finder);

// Returns the document's own word finder, or null if this finder has another version than `version`. 0 stands
// for the latest version.
VELX_API PDWordFinder* PDDocGetWordFinder(PDDoc* doc, int16_t version);
// Discards the words of pages that have changed, and corrects the page numbers of the others. Call this after
// each change. `change` is a kind of change from page_contents.h. Does nothing if `skip` is not 0.
VELX_API void PDDocVerifyWordFinder(PDDoc* doc, int16_t change, int32_t firstPage, int32_t lastPage,
                                    int32_t skip);
// Destroys a finder without the checks of PDWordFinderDestroy. Called for the document's own finder when the
// document is closed.
void PDWordFinderDestroyOwn(PDWordFinder* finder);

// Called after the words of a page were found. `clientData` is the value that was passed to
// PDDocCreateWordFinder.
using PDWordPageProc = void (*)(PDWordFinder* finder, int32_t zero, int32_t minusOne, RTWord clientData);
VELX_API void PDWordFinderSetPageProc(PDWordFinder* finder, PDWordPageProc procedure);

// --- Word lists ----------------------------------------------------------------
//
// Words are counted from 0, in the order of the page content. In the sorted table, they are in reading order:
// line by line, or block by block if the page has a composite font.

// Finds the words of a page. `count` receives their number, and `first` the first word in the page content.
// `sorted` receives the table of the words in reading order, and `contentOrder` the table in the order of the
// page content. `sorted` and `contentOrder` may be null. If the page has no words, or if an error is raised,
// only `count` is set, to 0.
//
// To get the sorted table in every case, create the finder with kFinderSorts. Without this flag, `sorted` is
// left unchanged if the words of the page are already cached. If the finder was created without
// kFinderContentOrder, `contentOrder` receives null.
VELX_API void PDWordFinderAcquireWordList(PDWordFinder* finder, int32_t page, PDWord** first,
                                          PDWord*** sorted, PDWord*** contentOrder, int32_t* count);
VELX_API void PDWordFinderReleaseWordList(PDWordFinder* finder, int32_t page);
// Returns the number of the current page, or -1 if no words are cached. The current page is the cached page
// that was acquired last. Functions that get neither a page nor a word use its words.
VELX_API int32_t PDWordFinderGetCachedPgNum(const PDWordFinder* finder);

// Adds a copy of a word to the words of the current page (PDWordFinderGetCachedPgNum). Tables of these words
// that were returned before are then no longer valid.
VELX_API RTBool PDWordFinderCacheWord(PDWordFinder* finder, const PDWord* word);

inline constexpr int16_t kOrderVertical = -1; // in columns from right to left, as vertical text
inline constexpr int16_t kOrderByPosition = 1;
VELX_API void PDWordFinderSetWordSortOrder(PDWordFinder* finder, int32_t page, int16_t order);

// The orders in which PDWordFinderGetWordArray can return the words.
inline constexpr int32_t kArraySorted = 0;  // in reading order, as in the sorted table
inline constexpr int32_t kArrayRows = 2;    // line by line, from top to bottom
inline constexpr int32_t kArrayColumns = 3; // in columns from right to left, as vertical text
// Returns a new table of the words of the current page (PDWordFinderGetCachedPgNum). `kind` is the order of
// the words: kArraySorted, kArrayRows or kArrayColumns. Any other value stands for the order of the page
// content. Returns null if no words are cached. The caller must free the table with RTfree.
VELX_API PDWord** PDWordFinderGetWordArray(PDWordFinder* finder, int32_t kind);

inline constexpr int32_t kEveryPage = -3;
using PDWordEnumProc = RTBool (*)(PDWordFinder* finder, PDWord* word, int32_t page, RTWord clientData);
VELX_API RTBool PDWordFinderEnumWords(PDWordFinder* finder, int32_t page, PDWordEnumProc procedure,
                                      RTWord clientData);

// GetNthWord, GetNextWord and GetOffset return null if there is no such word.
VELX_API PDWord* PDWordFinderGetNthWord(PDWordFinder* finder, int32_t n);
VELX_API PDWord* PDWordFinderGetNextWord(PDWordFinder* finder, const PDWord* word);
VELX_API int32_t PDWordFinderGetWordIndex(PDWordFinder* finder, const PDWord* word);
VELX_API PDWord* PDWordFinderGetOffset(PDWordFinder* finder, int32_t characterOffset);
// GetSortedWord returns the address of the word's entry in the sorted table. From there, the caller can reach
// the words before and after it. GetReadingWord returns the address of the word's entry in the table in the
// order of the content. It returns null if the finder was created without kFinderContentOrder.
// GetSortedWordIndex and GetReadingWordIndex convert such an address to an index in the table.
VELX_API PDWord** PDWordFinderGetSortedWord(PDWordFinder* finder, const PDWord* word);
VELX_API int32_t PDWordFinderGetSortedWordIndex(PDWordFinder* finder, PDWord* const* place);
VELX_API PDWord** PDWordFinderGetReadingWord(PDWordFinder* finder, const PDWord* word);
VELX_API int32_t PDWordFinderGetReadingWordIndex(PDWordFinder* finder, PDWord* const* place);

// These functions find the word at `point`, and return the address of its entry in the sorted table of the
// page's words. They set `inside` to 1. If there is no word at `point`, they return the next word in reading
// order, or null, and set `inside` to 0.
//
// If the page has blocks of text, FindCursorPoint looks for the next word in the block that is nearest to
// `point`. If `point` is after the end of the last block, it returns the last word, and sets `inside` to 1.
// `towardStart` is ignored.
VELX_API PDWord** PDWordFinderFindCursorPoint(PDWordFinder* finder, FixedPoint point, int16_t* inside,
                                              int16_t towardStart);
VELX_API PDWord** PDWordFinderFindPoint(PDWordFinder* finder, FixedPoint point, int16_t* inside);

// The types of characters, as flags. Most of them come from the table of character classes
// (support/data/README.md). The word finder adds the others.
enum : uint16_t {
    kTypeLetter = 0x0002,
    kTypeOtherLetter = 0x0004, // a letter of a composite font
    kTypeDigit = 0x0008,
    kTypePunctuation = 0x0010,
    kTypeHyphen = 0x0020,
    kTypeLineHyphen = 0x0040, // a hyphen that breaks a word at the end of a line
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
    kWordBroken = 0x0040,   // has a hyphen at the end of a line
    kWordLigature = 0x0080, // has a glyph that stands for several letters
    // Also set if the word begins with a character that has two bytes in the system's encoding.
    kWordBeginsWithPunctuation = 0x0100,
    kWordEndsWithPunctuation = 0x0200,
    kWordUnknown = 0x0400, // has a character that the system's encoding lacks
    kWordBeforeSpace = 0x0800,
    kWordRotated = 0x1000, // slanted, so that it has quadrilaterals but no boxes
    kWordVertical = 0x2000,
    kWordClosed = 0x4000, // ends without a space; the next word is not a part of it
    kWordEndsLine = 0x8000,
};
VELX_API uint16_t PDWordGetAttr(const PDWord* word);
VELX_API RTBool PDWordIsLastWordOnLine(const PDWord* word);
VELX_API RTBool PDWordIsRotated(const PDWord* word);

VELX_API uint8_t PDWordGetLength(const PDWord* word);
// Writes up to `size` bytes of the word's text to `buffer`, followed by a zero byte if there is room for it.
VELX_API void PDWordGetString(const PDWord* word, char* buffer, int32_t size);
VELX_API void PDWordGetCharacterTypes(const PDWord* word, uint16_t* types, int32_t count);
// Writes up to `size` characters of the word to `text`, as Unicode code points, and returns the number of
// characters in the word. Characters that the system's encoding lacks are included. If the word has several
// characters for one code point, such as "AE" for Æ, the first of them gets the code point, and the others
// are 0.
VELX_API int32_t PDWordGetUnicode(const PDWord* word, char32_t* text, int32_t size);

// Returns the position of the word's first character among all characters that the page shows.
VELX_API uint16_t PDWordGetCharOffset(const PDWord* word);
int32_t PDWordGetFullCharOffset(const PDWord* word); // not limited to 16 bits
// Returns how many characters of the page the word takes up (see PDWordGetCharOffset), minus its length. A
// ligature, for example, can be a single character of the page, but several of the word.
VELX_API int8_t PDWordGetCharDelta(const PDWord* word);
VELX_API uint16_t PDWordGetNthCharCOffset(const PDWordFinder* finder, const PDWord* word, int32_t n);

// A word has a quadrilateral and a box for each line that it is on. A slanted word (kWordRotated) has no
// boxes.
VELX_API int32_t PDWordGetNumQuads(const PDWord* word);
VELX_API RTBool PDWordGetNthQuad(const PDWord* word, int32_t n, FixedQuad* quad);
VELX_API int32_t PDWordGetNumBBox(const PDWord* word);
VELX_API RTBool PDWordGetNthBBox(const PDWord* word, int32_t n, FixedRect* box);
// Returns the box of the quadrilateral `n` of the word. If the word runs upwards or downwards, the box is
// turned as if the text ran from left to right.
VELX_API RTBool PDWordNormalizeNthBBox(const PDWord* word, int32_t n, FixedRect* box);

// --- Its styles ----------------------------------------------------------------

// A style in a word, from the character `firstCharacter` to the start of the next style.
struct PDStyle {
    const PDStyle* next;
    int32_t style; // its index among the styles of the finder
    int32_t firstCharacter;
    const PDWordFinder* finder;
};
struct PDStyleColor {
    int32_t space; // 0 gray, 1 RGB, 2 CMYK
    Fixed values[4];
};
// PDWordGetStyles returns the style of a word's first character, and PDWordGetNthCharStyle that of the
// character `n`. The member `next` leads to the later styles of the word. The result is valid until the next
// call of either function.
VELX_API const PDStyle* PDWordGetStyles(PDWordFinder* finder, const PDWord* word);
VELX_API const PDStyle* PDWordGetNthCharStyle(PDWordFinder* finder, const PDWord* word, int32_t n);
VELX_API int32_t PDWordGetStyleTransition(const PDWord* word, int32_t* characters, int32_t max);
// If the word finder has no style with the index `style->style`, PDStyleGetFont returns null,
// PDStyleGetFontSize returns 0, and PDStyleGetColor leaves `color` unchanged.
VELX_API PDFont* PDStyleGetFont(const PDStyle* style);
VELX_API Fixed PDStyleGetFontSize(const PDStyle* style);
VELX_API void PDStyleGetColor(const PDStyle* style, PDStyleColor* color);

// --- Fonts ---------------------------------------------------------------------

VELX_API int32_t PDFindFontLocale(const PDFont* font); // 1 if composite, otherwise 0
// Returns whether the page uses a composite font.
VELX_API RTBool PDWFindCJKFont(PDPage* page);
