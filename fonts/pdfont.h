// The fonts of documents.
//
// A PDFont represents a font dictionary, or a font that has only a name. Each document has a table that owns
// its fonts.
//
// As much text as possible is shown even if a dictionary is damaged: missing or invalid entries are taken
// from the font program, or replaced by typical values. Unless stated otherwise, these functions raise only
// transient errors, for example while the file is still arriving.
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
void PDDocDisposeFontList(PDDocFonts* fonts); // also frees its fonts
LumDoc* PDDocFontsGetLumDoc(const PDDocFonts* fonts);
PDDoc* PDDocFontsGetDoc(const PDDocFonts* fonts);

// The error of an embedded font program that is missing or cannot be used.
inline constexpr RTErrorCode kErrorEmbeddedFont = 0x40030031;
// Callbacks that the owner of a document can provide for its fonts.
struct PDDocFontProcs {
    // Called before PDFontExtractEmbeddedFont reads the font program in `stream`, so that the document can
    // request missing data.
    void (*request)(PDDoc* doc, LumObj stream);
    // Called when a font has a problem, such as kErrorEmbeddedFont.
    void (*report)(PDDoc* doc, RTErrorCode code, const char* fontName);
};
void PDDocFontsSetProcs(PDDocFonts* fonts, const PDDocFontProcs* procs);

// Returns the index of the font for the dictionary `dict`, or for the font called `name` if `dict` is null. A
// new font is added to the table. Returns -1 if `dict` is neither null nor a dictionary, or if `dict` is null
// and `name` is kNoAtom.
int32_t PDFontCreateFromLumObj(PDDocFonts* fonts, LumObj dict, RTAtom name);

int32_t PDDocFontsCount(const PDDocFonts* fonts);
PDFont* PDDocFontsGet(const PDDocFonts* fonts, int32_t index);
// Returns the font for the dictionary `dict`. A new font is added to the table. Returns null if `dict` is not
// a dictionary.
PDFont* PDDocGetFont(PDDocFonts* fonts, LumObj dict);

// These functions acquire and release a font. While a font is acquired, its font program is not evicted.
// PDDocAcquireFontByIndex returns null if there is no such font.
PDFont* PDDocAcquireFontByIndex(PDDocFonts* fonts, int32_t index);
void PDFontRelease(PDFont* font);

// --- The dictionary ------------------------------------------------------------------

VELX_API LumObj PDFontGetLumObj(const PDFont* font); // null if the font was created by its name
VELX_API RTAtom PDFontGetSubtype(const PDFont* font);
VELX_API int32_t PDFontGetIndex(const PDFont* font); // in the document's table of fonts

// Copies the font's name (BaseFont) to `buffer`, and returns the length of the copy. Longer names are cut
// off.
VELX_API int32_t PDFontGetName(const PDFont* font, char* buffer, int32_t size);
VELX_API RTAtom PDFontGetNameAtom(const PDFont* font);
VELX_API RTBool PDFontIsSubset(const PDFont* font); // whether the name is like "ABCDEF+Name"
// Whether this is a simple font with the exact name of a standard font. Returns false for ZapfDingbats.
RTBool PDFontIsBase13Font(const PDFont* font);

// Whether the font is a composite font (Type0), or one of the CID fonts that describe the glyphs of a
// composite font.
RTBool PDFontIsCIDFont(const PDFont* font);
// Returns the number of CID fonts that belong to a composite font, otherwise 0.
VELX_API int32_t PDFontGetDescCnt(const PDFont* font);
// Returns one of the CID fonts that belong to a composite font, counted from 0. Raises kErrorBadParameter if
// there is no such font.
VELX_API PDFont* PDFontGetDescendant(const PDFont* font, int32_t index);
// Returns the character collection of a composite or CID font, for example "Adobe-Japan1". Returns kNoAtom if
// the font does not name one.
RTAtom PDFontGetCIDSystemInfo(const PDFont* font);

// --- The descriptor --------------------------------------------------------------------

inline constexpr int32_t kFontFixedPitch = 0x01;
inline constexpr int32_t kFontSerif = 0x02;
inline constexpr int32_t kFontSymbolic = 0x04;
inline constexpr int32_t kFontScript = 0x08;
inline constexpr int32_t kFontNonsymbolic = 0x20;
inline constexpr int32_t kFontItalic = 0x40;
inline constexpr int32_t kFontForceBold = 0x40000;

VELX_API int32_t PDFontGetFlags(const PDFont* font); // the flags above, and others; 0 for a composite font

// The values of a font descriptor. Lengths are in thousandths of an em, and unknown values are 0.
// PDFontGetMetrics fills no more than `size` bytes.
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
VELX_API void PDFontGetBBox(PDFont* font, FixedRect* box); // in thousandths of an em; Type 3: in glyph units
// Returns the width of the font's stems in thousandths of an em, which is at least 40, or 80 for a TrueType
// font. Returns 0 if the width is unknown.
int16_t PDFontGetStemV(PDFont* font);
VELX_API void PDFontGetFontMatrix(PDFont* font, FixedMatrix* matrix);
// Returns the font's matrix with a higher precision than PDFontGetFontMatrix. It restores short decimal
// numbers such as 0.001, which were rounded to 16 binary places.
FloatMatrix PDFontGetExactMatrix(PDFont* font);

// The value of `left` in the box of a font if the box is not known yet.
inline constexpr Fixed kNoFontBox = 0x7FFFFFFE;
// These functions get and set the box in which all glyphs of a font should fit, in ems.
void PDFontGetCachedBBox(PDFont* font, FixedRect* box);
void PDFontSetCachedBBox(PDFont* font, const FixedRect* box);
// Whether the dictionary of a Type 3 font gives no useful box around its glyphs. The box is then calculated
// from what the glyphs draw.
bool PDFontGetBBoxFlag(PDFont* font);

// --- Codes -------------------------------------------------------------------------------

int32_t PDFontGetWMode(PDFont* font);    // 1 if text is vertical, otherwise 0
int32_t PDFontGetCharSize(PDFont* font); // usual bytes of a code: 2 for composite and CID fonts, otherwise 1

// The objects that interpret strings shown in a font. `decoder` splits a string into codes. `procs` knows
// which characters are spaces, letters and so on. Both exist as long as the font.
struct PDFontEncoding {
    const PDCodeDecoder* decoder;
    const PDTextProcs* procs;
};
PDFontEncoding PDFontGetEncoding(PDFont* font);

// Returns the glyph names of the 256 codes, or null for composite and CID fonts. The name of a code can be
// null. The array exists as long as the font.
const char* const* PDFontGetGlyphNames(PDFont* font);
// Returns a copy of the array of PDFontGetGlyphNames. It can outlive the document, and must be released with
// PDFontEncodingArrayRelease.
VELX_API const char* const* PDFontAcquireEncodingArray(PDFont* font);
VELX_API void PDFontEncodingArrayRelease(const char* const* names); // null is ignored

inline constexpr int16_t kFontNoEncoding = -1;
inline constexpr int16_t kFontMacRoman = 0, kFontMacExpert = 1, kFontWinAnsi = 2, kFontStandard = 3;
inline constexpr int16_t kFontOwnEncoding = 5; // any encoding with Differences, or PDFDocEncoding
inline constexpr int16_t kFontMultiByte = 6;
VELX_API int16_t PDFontGetEncodingIndex(PDFont* font);
// Returns the name in the Encoding entry of the font dictionary, or 0 if there is none.
RTAtom PDFontGetEncodingAtom(const PDFont* font);
// Returns the name in the Encoding entry of the font dictionary as text, or null if there is none.
VELX_API const char* PDFontGetEncodingName(const PDFont* font);

// Returns the character set of the font: 1 for the standard Latin letters, or 0 for any other. This is a
// guess from the kind, the name and the flags of the font.
VELX_API int16_t PDFontGetCharSet(PDFont* font);

// Converts the first code in `text` to Unicode, and writes the result to `unicode`, as up to `room` units of
// UTF-16. Returns the number of units. If the meaning of the code is unknown, returns 0 or writes the
// character U+FFFD.
int32_t PDFontGetUnicode(PDFont* font, const uint8_t* text, int32_t length, char16_t* unicode, int32_t room);

// Returns a table that translates the 256 codes of the font to the system's encoding. Characters that the
// system's encoding lacks have -1. Returns null for composite and CID fonts.
const int16_t* PDFontGetXlateTable(PDFont* font);
// Returns a copy of the table of PDFontGetXlateTable. It can outlive the document, and must be released with
// PDFontXlateTableRelease.
VELX_API const int16_t* PDFontAcquireXlateTable(PDFont* font);
VELX_API void PDFontXlateTableRelease(const int16_t* table); // null is ignored
// Translates `count` codes of the font from `in` to the system's encoding in `out`. Characters that the
// system's encoding lacks become spaces. Returns false for composite and CID fonts.
VELX_API RTBool PDFontXlateString(PDFont* font, const uint8_t* in, uint8_t* out, int32_t count);
// Like PDFontXlateString, but translates to PDFDocEncoding.
RTBool PDFontXlateStringToPDFDocEnc(PDFont* font, const uint8_t* in, uint8_t* out, int32_t count);
// Copies the widths of 256 codes from `in` to `out`. `in` is in the order of the font's encoding, and `out`
// in the order of the system's encoding. Returns false for composite and CID fonts.
VELX_API RTBool PDFontXlateWidths(PDFont* font, const int16_t* in, int16_t* out);

// Flags for control characters in a string that is shown in a font. They say whether carriage returns and
// line feeds are removed from the end of the string, and whether tabs and zero bytes become spaces.
// PDFontGetStateFlags returns the sum of the flags.
inline constexpr uint16_t kFontDropsReturns = 0x01;
inline constexpr uint16_t kFontDropsLineFeeds = 0x02;
inline constexpr uint16_t kFontTabsAreSpaces = 0x20;
inline constexpr uint16_t kFontNulsAreSpaces = 0x40;
uint16_t PDFontGetStateFlags(PDFont* font);

// --- Widths --------------------------------------------------------------------------------

// A distance along a line of text, in thousandths of an em. It is a fixed-point number with 16 binary places.
// Documents use this unit. If widths were converted to ems, rounding errors would add up along a line.
struct PDTextDistance {
    int64_t thousandths = 0;

    static PDTextDistance OfEms(Fixed ems) { return {int64_t(ems) * 1000}; }
    Fixed InEms() const {
        return fixed_detail::Saturate((thousandths + (thousandths < 0 ? -500 : 500)) / 1000);
    }
    void operator+=(PDTextDistance more) { thousandths += more.thousandths; }
};

// The advance widths of a font. The object exists as long as the font.
class PDFontWidths {
public:
    virtual ~PDFontWidths() = default;

    // The widths of a simple font, one for each of its 256 codes. Null for composite and CID fonts.
    const PDTextDistance* byCode = nullptr;

    // Returns the width of the first code in `text`. Advances `text` past the code, and reduces `length`.
    PDTextDistance NextExact(const uint8_t** text, int32_t* length) const {
        if (!byCode) return NextOfMany(text, length);
        --*length;
        return byCode[*(*text)++];
    }
    Fixed Next(const uint8_t** text, int32_t* length) const { return NextExact(text, length).InEms(); }

    // Returns how far vertical text moves after the first code in `text`, in ems. This is usually negative,
    // because text runs downward. `origin` gets the position of the glyph's vertical origin relative to its
    // horizontal origin. Advances `text` past the code, and reduces `length`.
    virtual Fixed NextVertical(const uint8_t** text, int32_t* length, FixedPoint* origin) const;

protected:
    virtual PDTextDistance NextOfMany(const uint8_t** text, int32_t* length) const;
};
const PDFontWidths* PDFontGetWidthObj(PDFont* font);
// Writes the widths of the font's 256 codes to `widths`, in thousandths of an em. Returns false for composite
// and CID fonts.
VELX_API RTBool PDFontGetWidths(PDFont* font, int16_t* widths);

// --- The font program -------------------------------------------------------------------------

VELX_API RTBool PDFontIsEmbedded(const PDFont* font);

// Returns the font program that draws this font, together with the mapping from codes to glyphs. This is the
// embedded program, an installed font with this name, or a similar font. Returns null for a Type 3 font, or
// if there is no usable program.
//
// While the embedded program is still arriving, an installed font is used instead. After
// PDFontExtractEmbeddedFont has read the embedded one, the next call switches to it.
VELX_API const FSFontRef* PDFontGetRef(PDFont* font);
VELX_API RTBool PDFontHaveRef(const PDFont* font);
VELX_API void PDFontClearRef(PDFont* font); // the next use chooses a program again
// Sets whether the font program is protected from eviction. Returns the previous setting.
RTBool PDFontSetRefInUse(PDFont* font, RTBool on);
VELX_API RTBool PDFontWasFauxed(const PDFont* font); // whether an installed font is used to draw it

// These functions get and set the font's name on the printer. PDFontGetAlias returns the length of the
// copy, or 0 if the font has no such name.
VELX_API int32_t PDFontGetAlias(const PDFont* font, char* buffer, int32_t size);
VELX_API void PDFontSetAlias(PDFont* font, const char* name);

// The kinds of sections that PDFontExtractEmbeddedFont passes to its procedure.
inline constexpr int32_t kFontClearText = 1; // the unencrypted text of a Type 1 program
inline constexpr int32_t kFontEncrypted = 2; // the encrypted part of a Type 1 program
inline constexpr int32_t kFontOtherSection = 3;
using PDFontSectionProc = void (*)(int32_t kind, const uint8_t* bytes, int32_t length, RTWord clientData);
// Reads the embedded font program and passes it to `procedure`, section by section. If `procedure` is null,
// only makes sure that the whole program has been downloaded. Raises an error such as kErrorEmbeddedFont if
// the program is missing or cannot be read. If the program is damaged, the document is also notified.
VELX_API void PDFontExtractEmbeddedFont(PDFont* font, int32_t flags, PDFontSectionProc procedure,
                                        RTWord clientData);

// --- Data that clients attach to a font -----------------------------------------------------------

// Data that the interpreter of page contents attaches to a Type 3 font, such as compiled glyphs. The font can
// free it when memory is short, unless `busy` is greater than 0.
struct PDFontRenderRec {
    virtual ~PDFontRenderRec() = default;
    int busy = 0;
};
std::unique_ptr<PDFontRenderRec>& PDFontGetRenderRec(PDFont* font);
// Frees the font's PDFontRenderRec. Returns false if there is none, or if it is busy.
bool PDFontProcContextClear(PDFont* font);
// Frees the font's PDFontRenderRec, unless it is busy. Also releases the font program, unless
// PDFontSetRefInUse protects it.
void PDFontReleaseCachedData(PDFont* font);

// Data that the enumeration of a document's resources stores in its fonts. The font services do not use it.
struct PDFontMarks {
    int32_t kind = 0;
    LumObj page;
};
PDFontMarks& PDFontGetMarks(PDFont* font);

// --- Text servers ---------------------------------------------------------------------------------

// Returns the kind of device that `server` draws on. This is 0 for a presentation space that can draw text
// through FSOutputProcs, and 1 for a bitmap or a screen. On any other kind of device, the text of pages is
// not drawn.
int32_t FSTextServerDeviceKind(FSTextServer* server);
