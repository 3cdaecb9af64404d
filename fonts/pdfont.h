// The fonts of documents.
//
// A PDFont stands for a font dictionary. It belongs to the table of its document and lives as
// long as that; its index there is what contents keep. Its properties are read from the
// dictionary when they are first needed, and cached.
//
// No text is lost because of a damaged dictionary: missing or invalid entries are taken from the font
// program, or replaced by typical values. Only transient errors are raised, as while the file is
// arriving; the same call works later.
//
// How glyphs get onto the page: text_server.h.
#pragma once

#include "objects/object.h"

#include <memory>

struct PDDoc;
struct PDDocFonts;
struct PDFont;
struct FSTextServer;
class FSFontRef;
class PDCodeDecoder;
class PDTextProcs;

// --- The table of a document -----------------------------------------------------

PDDocFonts* PDDocNewFontList(PDDoc* doc, LumDoc* lumDoc);
void PDDocDisposeFontList(PDDocFonts* fonts); // with all that its fonts hold
LumDoc* PDDocFontsGetLumDoc(const PDDocFonts* fonts);
PDDoc* PDDocFontsGetDoc(const PDDocFonts* fonts);

// What the fonts need from their document.
inline constexpr RTErrorCode kErrorEmbeddedFont = 0x40030031; // its program is not available
struct PDDocFontProcs {
    void (*request)(PDDoc* doc, LumObj stream); // that will be read, in case it has not arrived
    void (*report)(PDDoc* doc, RTErrorCode code, const char* fontName);
};
void PDDocFontsSetProcs(PDDocFonts* fonts, const PDDocFontProcs* procs);

// The index of the font for a dictionary, or for a name when the dictionary is null; made when
// it is new. -1 when there can't be one. Helvetica by its name always works.
int32_t PDFontCreateFromLumObj(PDDocFonts* fonts, LumObj dict, RTAtom name);

int32_t PDDocFontsCount(const PDDocFonts* fonts);
PDFont* PDDocFontsGet(const PDDocFonts* fonts, int32_t index);
PDFont* PDDocGetFont(PDDocFonts* fonts, LumObj dict); // null instead of -1

// A font that is acquired keeps its programs even when memory is short.
PDFont* PDDocAcquireFontByIndex(PDDocFonts* fonts, int32_t index);
void PDFontRelease(PDFont* font);

// --- The dictionary ------------------------------------------------------------------

VELX_API LumObj PDFontGetLumObj(const PDFont* font); // null for a font by name
VELX_API RTAtom PDFontGetSubtype(const PDFont* font);
VELX_API int32_t PDFontGetIndex(const PDFont* font); // in the table

// BaseFont. Copying returns the length; what doesn't fit is cut off.
VELX_API int32_t PDFontGetName(const PDFont* font, char* buffer, int32_t size);
VELX_API RTAtom PDFontGetNameAtom(const PDFont* font);
VELX_API RTBool PDFontIsSubset(const PDFont* font); // "ABCDEF+Name"
RTBool PDFontIsBase13Font(const PDFont* font);      // Courier, Helvetica, Times or Symbol

// Fonts for more than 256 characters: a Type0 font and those that it is made of.
RTBool PDFontIsCIDFont(const PDFont* font);                              // any of the three
VELX_API int32_t PDFontGetDescCnt(const PDFont* font);                   // 0 unless Type0
VELX_API PDFont* PDFontGetDescendant(const PDFont* font, int32_t index); // else kErrorBadParameter
RTAtom PDFontGetCIDSystemInfo(const PDFont* font); // the collection, "Adobe-Japan1"; or kNoAtom

// --- The descriptor --------------------------------------------------------------------

inline constexpr int32_t kFontFixedPitch = 0x01;
inline constexpr int32_t kFontSerif = 0x02;
inline constexpr int32_t kFontSymbolic = 0x04;
inline constexpr int32_t kFontScript = 0x08;
inline constexpr int32_t kFontNonsymbolic = 0x20;
inline constexpr int32_t kFontItalic = 0x40;
inline constexpr int32_t kFontForceBold = 0x40000;

VELX_API int32_t PDFontGetFlags(const PDFont* font); // 0 for Type0

// In thousandths of the em; 0 where nothing is known. `size` is that of the caller's record.
struct PDFontMetrics {
    int32_t size = sizeof(PDFontMetrics);
    int32_t flags;
    int16_t left, bottom, right, top; // FontBBox
    int16_t ascent, descent, leading, capHeight, xHeight;
    int16_t stemV, stemH;
    int16_t missingWidth, avgWidth, maxWidth;
    Fixed italicAngle;
};
VELX_API void PDFontGetMetrics(PDFont* font, PDFontMetrics* metrics);
VELX_API void PDFontGetBBox(PDFont* font, FixedRect* box); // in thousandths of the em
int16_t PDFontGetStemV(PDFont* font);                      // 0 if it isn't given
VELX_API void PDFontGetFontMatrix(PDFont* font, FixedMatrix* matrix);
// The same exactly: its numbers are small, usually short decimal ones, and were rounded to 16 binary
// places when they were read.
FloatMatrix PDFontGetExactMatrix(PDFont* font);

// The box around all glyphs, where 1.0 is the em. `left` is kNoFontBox until it is known.
inline constexpr Fixed kNoFontBox = 0x7FFFFFFE;
void PDFontGetCachedBBox(PDFont* font, FixedRect* box);
void PDFontSetCachedBBox(PDFont* font, const FixedRect* box);
// Whether the box has to be found out from the glyphs, as they are compiled (Type 3).
bool PDFontGetBBoxFlag(PDFont* font);

// --- Codes -------------------------------------------------------------------------------

int32_t PDFontGetWMode(PDFont* font);    // 1: vertical
int32_t PDFontGetCharSize(PDFont* font); // bytes of a code: 1, or 2 for all CID fonts

// How strings are split into codes, and their properties for text handling. Both live as long as the font.
struct PDFontEncoding {
    const PDCodeDecoder* decoder;
    const PDTextProcs* procs;
};
PDFontEncoding PDFontGetEncoding(PDFont* font);

// The names of the glyphs by code, 256 of them, null for codes without one. Null when the font
// has no encoding. Valid as long as the font.
const char* const* PDFontGetGlyphNames(PDFont* font);
// The same, valid until they are released, even if the document is closed earlier.
VELX_API const char* const* PDFontAcquireEncodingArray(PDFont* font);
VELX_API void PDFontEncodingArrayRelease(const char* const* names); // null is ignored

inline constexpr int16_t kFontNoEncoding = -1;
inline constexpr int16_t kFontMacRoman = 0, kFontMacExpert = 1, kFontWinAnsi = 2, kFontStandard = 3;
inline constexpr int16_t kFontOwnEncoding = 5; // one of these with differences
inline constexpr int16_t kFontMultiByte = 6;
VELX_API int16_t PDFontGetEncodingIndex(PDFont* font);
RTAtom PDFontGetEncodingAtom(const PDFont* font);               // Encoding, when it is a name; else 0
VELX_API const char* PDFontGetEncodingName(const PDFont* font); // the same, or null

// 1: the font has the letters of the standard Latin set; 0: others.
VELX_API int16_t PDFontGetCharSet(PDFont* font);

// The Unicode text (UTF-16) of the first code of a string. Returns its length, 0 for none.
int32_t PDFontGetUnicode(PDFont* font, const uint8_t* text, int32_t length, char16_t* unicode, int32_t room);

// For each code that of the same character in the encoding of the system; -1 if it has none.
// Null for composite fonts.
const int16_t* PDFontGetXlateTable(PDFont* font);
VELX_API const int16_t* PDFontAcquireXlateTable(PDFont* font); // the same, valid until it is released
VELX_API void PDFontXlateTableRelease(const int16_t* table);   // null is ignored
// Through this table, with spaces where it has nothing; false for a font without one.
VELX_API RTBool PDFontXlateString(PDFont* font, const uint8_t* in, uint8_t* out, int32_t count);
RTBool PDFontXlateStringToPDFDocEnc(PDFont* font, const uint8_t* in, uint8_t* out, int32_t count);
VELX_API RTBool PDFontXlateWidths(PDFont* font, const int16_t* in, int16_t* out); // 256 each

// How page text treats control characters in strings of this font; the sum of:
inline constexpr uint16_t kFontDropsReturns = 0x01; // at the end of a string
inline constexpr uint16_t kFontDropsLineFeeds = 0x02;
inline constexpr uint16_t kFontTabsAreSpaces = 0x20;
inline constexpr uint16_t kFontNulsAreSpaces = 0x40;
uint16_t PDFontGetStateFlags(PDFont* font);

// --- Widths --------------------------------------------------------------------------------

// A distance in text as documents give it: in thousandths of the em, with 16 binary places. Sums of
// these are exact, while widths that were rounded to ems drift along a line.
struct PDTextDistance {
    int64_t thousandths = 0;

    static PDTextDistance OfEms(Fixed ems) { return {int64_t(ems) * 1000}; }
    Fixed InEms() const {
        return fixed_detail::Saturate((thousandths + (thousandths < 0 ? -500 : 500)) / 1000);
    }
    void operator+=(PDTextDistance more) { thousandths += more.thousandths; }
};

// How far the text moves on after each code, per unit of font size. Lives as long as the font.
class PDFontWidths {
public:
    virtual ~PDFontWidths() = default;

    // Of simple fonts, by code; null for others.
    const PDTextDistance* byCode = nullptr;

    // Takes the first code off a text and returns its width.
    PDTextDistance NextExact(const uint8_t** text, int32_t* length) const {
        if (!byCode) return NextOfMany(text, length);
        --*length;
        return byCode[*(*text)++];
    }
    Fixed Next(const uint8_t** text, int32_t* length) const { return NextExact(text, length).InEms(); }

    // The same for vertical writing: how far down the text goes (a negative number), and where the
    // glyph's vertical origin lies, seen from its horizontal one.
    virtual Fixed NextVertical(const uint8_t** text, int32_t* length, FixedPoint* origin) const;

protected:
    virtual PDTextDistance NextOfMany(const uint8_t** text, int32_t* length) const;
};
const PDFontWidths* PDFontGetWidthObj(PDFont* font);
// 256 of them, in thousandths of the em; false for composite fonts.
VELX_API RTBool PDFontGetWidths(PDFont* font, int16_t* widths);

// --- The font program -------------------------------------------------------------------------

VELX_API RTBool PDFontIsEmbedded(const PDFont* font);

// The font program that draws this font: the embedded one, an installed one, or one that
// resembles it. Bound on first use. Null for a Type 3 font, or when the system has no fonts.
//
// While the embedded program is still arriving, another one is shown in its place. After
// PDFontExtractEmbeddedFont has read it, the next use switches to it.
VELX_API const FSFontRef* PDFontGetRef(PDFont* font);
VELX_API RTBool PDFontHaveRef(const PDFont* font);
VELX_API void PDFontClearRef(PDFont* font);          // the next use binds afresh
RTBool PDFontSetRefInUse(PDFont* font, RTBool on);   // protects it from eviction; returns the old state
VELX_API RTBool PDFontWasFauxed(const PDFont* font); // drawn with a substitute

// The name of the program that the printer has in the font's place; length 0 if none.
VELX_API int32_t PDFontGetAlias(const PDFont* font, char* buffer, int32_t size);
VELX_API void PDFontSetAlias(PDFont* font, const char* name);

// Delivers the embedded program in sections; without a procedure it is only made available.
// A program that is not available is remembered and reported to the document, and the error raised.
inline constexpr int32_t kFontClearText = 1; // of a Type 1 program
inline constexpr int32_t kFontEncrypted = 2; // its binary part
inline constexpr int32_t kFontOtherSection = 3;
using PDFontSectionProc = void (*)(int32_t kind, const uint8_t* bytes, int32_t length, RTWord clientData);
VELX_API void PDFontExtractEmbeddedFont(PDFont* font, int32_t flags, PDFontSectionProc procedure,
                                        RTWord clientData);

// --- Data that clients attach to a font -----------------------------------------------------------

// What page content keeps with a Type 3 font. The font frees it when memory is short, but not
// while it is busy.
struct PDFontRenderRec {
    virtual ~PDFontRenderRec() = default;
    int busy = 0;
};
std::unique_ptr<PDFontRenderRec>& PDFontGetRenderRec(PDFont* font);
// Frees the record unless it is busy, and returns whether there was one.
bool PDFontProcContextClear(PDFont* font);
void PDFontReleaseCachedData(PDFont* font); // everything that can be made again

// Flags for code that enumerates fonts. The font services neither read nor set them.
struct PDFontMarks {
    int32_t kind = 0;
    LumObj page;
};
PDFontMarks& PDFontGetMarks(PDFont* font);

// --- What it draws on: contents draw text on devices of the kinds 0 and 1 --------------------------
int32_t FSTextServerDeviceKind(FSTextServer* server);
