// pagerun glyphs: lists the glyphs of a page. Prints the code, the origin, the width in the font's dictionary
// and in the font program that draws the glyph, and the names of the font and of any substitute.
#include "content/text/glyph_places.h"
#include "fonts/font_services.h"
#include "platform/control/text/code_page.h"
#include "tools/pagerun/opened.h"

#include <cstdio>

namespace {

void Print(const PDGlyphPlace& glyph) {
    for (int32_t i = 0; i < glyph.length; i++) printf("%02X", glyph.code[i]);
    printf(" %9.4f %9.4f %7.1f", glyph.x, glyph.y, FixedToDouble(glyph.width) * 1000);
    Fixed drawn;
    if (FSGetGlyphWidth(glyph.font, glyph.code, glyph.length, &drawn))
        printf(" %7.1f", FixedToDouble(drawn) * 1000);
    else
        printf(" %7s", "-");
    char name[128], program[128];
    RTAtom kind;
    PDFontGetName(glyph.font, name, sizeof name);
    const bool isSubstitute = FSGetFontInfo(glyph.font, program, sizeof program, &kind) & kFontInfoSubstitute;
    printf("  %s\n", platform::ToUtf8(name + (isSubstitute ? " as " + std::string(program) : "")).c_str());
}

RTBool PrintText(PDContentMachine* machine, const PDTextChunk* chunk, RTWord) {
    for (const PDGlyphPlace& glyph : PDTextGetGlyphPlaces(machine, *chunk)) Print(glyph);
    return true;
}

} // namespace

int ShowGlyphs(const Arguments& arguments) {
    const Opened opened(arguments);
    const PDPagePtr page(PDDocAcquirePage(opened.doc, opened.PageIndex(arguments.words[1])));
    PDPageEnumTextWithAnnots(page.get(), PrintText, 0);
    return kDone;
}
