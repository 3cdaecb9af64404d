/*
 * Lays out a shown text again inside the word procedure and walks the layout to find each glyph's
 * origin in page space. It relies on Show moving the text position only after the words are
 * reported, so that the state still describes the start of the text.
 */
#include "content/text/glyph_places.h"

#include "content/drawing.h"
#include "content/text/layout.h"
#include "content/text/text.h"
#include "content/text/text_state.h"

#include <algorithm>

std::vector<PDGlyphPlace> PDTextGetGlyphPlaces(PDContentMachine* machine, const PDTextChunk& chunk) {
    std::vector<PDGlyphPlace> places;
    if (chunk.firstByte > 0) return places;
    const PDDrawState& state = machine->State();
    const PDTextLayout layout(machine->tools->scratch, chunk.font, PDTextSpacing::Of(state), machine->segment,
                              *chunk.record, chunk.isArrayPart);
    DoubleMatrix matrix = PDTextComputeRenderMatrix(state);
    // ForEachGlyph starts at the origin of the first glyph, so both the lead and the first offset
    // must be applied.
    matrix.Translate(layout.Lead());
    matrix.Translate(layout.First());
    const DoubleMatrix& page = state.ctm;
    layout.ForEachGlyph(matrix, [&](const uint8_t* code, int32_t length, const DoubleMatrix& glyph) {
        const double x = glyph.h, y = glyph.v;
        PDGlyphPlace place = {
            chunk.font, {}, length, page.a * x + page.c * y + page.h, page.b * x + page.d * y + page.v, 0};
        std::copy_n(code, std::min<size_t>(size_t(length), sizeof place.code), place.code);
        // Next gets the addresses of `code` and `length` and can move them, so the bytes are
        // copied first.
        place.width = PDFontGetWidthObj(chunk.font)->Next(&code, &length);
        places.push_back(place);
    });
    return places;
}
