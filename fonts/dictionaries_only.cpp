// The fonts of a document as far as their dictionaries tell. This file holds the place of the
// font services, which look into the font programs and have text servers, until they are there.
#include "fonts/pdfont.h"

#include "objects/containers.h"

#include <array>
#include <vector>

struct PDFont {
    LumObj dict; // null: a font that is only known by name
    RTAtom name;
    // The first field stays kNoFontBox until PDFontSetCachedBBox is called.
    FixedRect box = {kNoFontBox, 0, 0, 0};
    std::unique_ptr<PDFontRenderRec> renderRec;
    std::unique_ptr<std::array<const char*, 256>> glyphNames;
};

struct PDDocFonts {
    PDDoc* doc;
    LumDoc* lumDoc;
    // Fonts are only appended, so an index stays valid as long as the list. The pointers keep each
    // font at its address when the vector grows.
    std::vector<std::unique_ptr<PDFont>> fonts;
};

PDDocFonts* PDDocNewFontList(PDDoc* doc, LumDoc* lumDoc) { return new PDDocFonts{doc, lumDoc, {}}; }
void PDDocDisposeFontList(PDDocFonts* fonts) { delete fonts; }
LumDoc* PDDocFontsGetLumDoc(const PDDocFonts* fonts) { return fonts->lumDoc; }

// Returns the index of an equal font already in the list, or adds one. With a dictionary, the
// `name` passed in is replaced by its BaseFont; without one, the name alone identifies the font.
// Anything else than a dictionary or null gives -1.
int32_t PDFontCreateFromLumObj(PDDocFonts* fonts, LumObj dict, RTAtom name) {
    if (!LumObjIsNull(dict)) {
        if (!LumObjIs(dict, kLumDict)) return -1;
        name = LumDictGetName(dict, atom::BaseFont);
    }
    for (size_t i = 0; i < fonts->fonts.size(); i++) {
        const PDFont& font = *fonts->fonts[i];
        if (LumObjEqual(font.dict, dict) && font.name == name) return int32_t(i);
    }
    fonts->fonts.push_back(std::make_unique<PDFont>());
    fonts->fonts.back()->dict = dict;
    fonts->fonts.back()->name = name;
    return int32_t(fonts->fonts.size() - 1);
}

int32_t PDDocFontsCount(const PDDocFonts* fonts) { return int32_t(fonts->fonts.size()); }
// The index is not checked here, so callers must sort out the -1 of PDFontCreateFromLumObj first.
PDFont* PDDocFontsGet(const PDDocFonts* fonts, int32_t index) { return fonts->fonts[size_t(index)].get(); }

LumObj PDFontGetLumObj(const PDFont* font) { return font->dict; }
RTAtom PDFontGetSubtype(const PDFont* font) {
    return LumObjIsNull(font->dict) ? RTAtom(atom::Type1) : LumDictGetName(font->dict, atom::Subtype);
}

// Returns null if Encoding is not a dictionary, for example if it is just a name. Otherwise the
// array is built once and belongs to the font; codes without a name in Differences stay null.
const char* const* PDFontGetGlyphNames(PDFont* font) {
    if (font->glyphNames) return font->glyphNames->data();
    const LumObj encoding = LumDictGetOfType(font->dict, atom::Encoding, kLumDict);
    if (LumObjIsNull(encoding)) return nullptr;
    auto names = std::make_unique<std::array<const char*, 256>>();
    // A number sets the code for the names after it: [65 /x /y 97 /z] fills 65, 66 and 97. The
    // type wraps from 255 to 0, so that long lists stay within the array.
    uint8_t code = 0;
    LumForEach(LumDictGetOfType(encoding, atom::Differences, kLumArray), [&](LumObj element, LumObj) {
        if (LumObjIs(element, kLumName)) {
            (*names)[code++] = LumNameString(element);
        } else {
            code = uint8_t(LumIntegerValue(element));
        }
    });
    font->glyphNames = std::move(names);
    return font->glyphNames->data();
}

// Returns the font's own pointer by reference, so that callers can fill or reset it. The font
// frees the record.
std::unique_ptr<PDFontRenderRec>& PDFontGetRenderRec(PDFont* font) { return font->renderRec; }

void PDFontGetCachedBBox(const PDFont* font, FixedRect* box) { *box = font->box; }
void PDFontSetCachedBBox(PDFont* font, const FixedRect* box) { font->box = *box; }
bool PDFontGetBBoxFlag(const PDFont* font) { return PDFontGetSubtype(font) == atom::Type3; }

int32_t FSTextServerDeviceKind(FSTextServer*) { return -1; }
