// Copies of font tables for clients that may use them longer than the font exists.
#include "fonts/pdfont.h"
#include "support/memory.h"

#include <algorithm>
#include <cstring>
#include <span>

static constexpr int32_t kCodes = 256;

// The copy is a single block: 256 pointers, followed by the text of the names they point to.
// Returns null if the font has no names. The caller must pass the result to
// PDFontEncodingArrayRelease.
const char* const* PDFontAcquireEncodingArray(PDFont* font) {
    const char* const* names = PDFontGetGlyphNames(font);
    if (!names) return nullptr;
    size_t size = kCodes * sizeof *names;
    for (const char* name : std::span(names, kCodes)) size += name ? strlen(name) + 1 : 0;

    auto* copy = static_cast<char**>(RTSureCalloc(1, int32_t(size)));
    char* text = reinterpret_cast<char*>(copy + kCodes);
    for (int code = 0; code < kCodes; code++) {
        // The block was zeroed, so a code without a name keeps a null pointer.
        if (!names[code]) continue;
        copy[code] = strcpy(text, names[code]);
        text += strlen(text) + 1;
    }
    return copy;
}

// The names are in the same block as the pointers, so they must not be freed one by one.
void PDFontEncodingArrayRelease(const char* const* names) { RTfree(const_cast<const char**>(names)); }

const int16_t* PDFontAcquireXlateTable(PDFont* font) {
    const int16_t* table = PDFontGetXlateTable(font);
    if (!table) return nullptr;
    auto* copy = static_cast<int16_t*>(RTSureCalloc(kCodes, sizeof *table));
    std::copy_n(table, kCodes, copy);
    return copy;
}

void PDFontXlateTableRelease(const int16_t* table) { RTfree(const_cast<int16_t*>(table)); }
