// The fonts of documents, as page content uses them.
//
// A PDFont stands for a font dictionary. It belongs to the table of its document and lives as
// long as that; its index there is what contents keep. Whatever needs the font's data can raise
// kErrorNotThereYet while the file is arriving, and works when it is called again.
#pragma once

#include "objects/object.h"

#include <memory>

struct PDDoc;
struct PDDocFonts;
struct PDFont;
struct FSTextServer;

// --- The table of a document -----------------------------------------------------

PDDocFonts* PDDocNewFontList(PDDoc* doc, LumDoc* lumDoc);
void PDDocDisposeFontList(PDDocFonts* fonts); // with all that its fonts hold
LumDoc* PDDocFontsGetLumDoc(const PDDocFonts* fonts);

// The index of the font for a dictionary, or for a name when the dictionary is null; made when
// it is new. -1 when there can't be one. Helvetica by its name always works.
int32_t PDFontCreateFromLumObj(PDDocFonts* fonts, LumObj dict, RTAtom name);

int32_t PDDocFontsCount(const PDDocFonts* fonts);
PDFont* PDDocFontsGet(const PDDocFonts* fonts, int32_t index);

// --- A font ----------------------------------------------------------------------

LumObj PDFontGetLumObj(const PDFont* font);
RTAtom PDFontGetSubtype(const PDFont* font);

// The names of the glyphs by code, 256 of them, null for codes without one. Null when the font
// has no encoding. Valid as long as the font.
const char* const* PDFontGetGlyphNames(PDFont* font);

// What page content keeps with a Type 3 font. The font frees it when memory is short, but not
// while it is busy.
struct PDFontRenderRec {
    virtual ~PDFontRenderRec() = default;
    int busy = 0;
};
std::unique_ptr<PDFontRenderRec>& PDFontGetRenderRec(PDFont* font);

// The box around all glyphs, where 1.0 is the em. `left` is kNoFontBox until it is known.
inline constexpr Fixed kNoFontBox = 0x7FFFFFFE;
void PDFontGetCachedBBox(const PDFont* font, FixedRect* box);
void PDFontSetCachedBBox(PDFont* font, const FixedRect* box);
// Whether the box has to be found out from the glyphs, as they are compiled (Type 3).
bool PDFontGetBBoxFlag(const PDFont* font);

// --- The text server ---------------------------------------------------------------

// What it draws on: contents draw text on devices of the kinds 0 and 1.
int32_t FSTextServerDeviceKind(FSTextServer* server);
