// The Unicode text behind the codes of a font.
//
// Documents may give it in a ToUnicode map. Otherwise it is derived from glyph names, and for Asian
// fonts from the tables of their collections.
#include "fonts/collections.h"
#include "fonts/document_font.h"
#include "objects/streams/stream_data.h"
#include "support/atom.h"

#include <algorithm>

namespace {

int32_t Put(uint32_t unicode, char16_t* text, int32_t room) {
    if (unicode == 0 || room < 1) return 0;
    if (unicode <= 0xFFFF) return text[0] = char16_t(unicode), 1;
    if (unicode > 0x10FFFF || room < 2) return 0;
    text[0] = char16_t(0xD800 | (unicode - 0x10000) >> 10);
    text[1] = char16_t(0xDC00 | (unicode & 0x3FF));
    return 2;
}

// UTF-16 in big-endian bytes; what stands for nothing is taken as unknown.
int32_t PutMapped(const PDCode& code, char16_t* text, int32_t room) {
    int32_t length = 0;
    if (code.kind == PDCode::kCode) {
        if (code.valueLength > 2 && room > 0) text[length++] = char16_t(code.value >> 16);
        if (length < room) text[length++] = char16_t(code.value);
    } else if (code.kind == PDCode::kText) {
        for (int32_t i = 0; i + 1 < code.valueLength && length < room; i += 2)
            text[length++] = char16_t(uint8_t(code.text[i]) << 8 | uint8_t(code.text[i + 1]));
    }
    return length > 0 && text[0] == 0 ? 0 : length;
}

} // namespace

std::shared_ptr<const PDCMap> PDFontReadCMap(const PDFont& font, LumObj stream) {
    PDCMapBuilder builder;
    const RTErrorCode error = RTTryRead([&] {
        const RTStmPtr text(LumStreamOpenToKeep(stream));
        PDCMapRead(text.get(), &builder);
    });
    if (error) PDFontReport(font, kErrorCMap);
    return builder.Finish();
}

const PDCMap* PDFontToUnicode(PDFont& font) {
    if (font.readToUnicode) return font.toUnicode.get();
    const LumObj stream =
        LumObjIsNull(font.dict) ? LumObj() : LumDictGet(font.dict, RTAtomFromString("ToUnicode"));
    if (LumObjIs(stream, kLumStream)) font.toUnicode = PDFontReadCMap(font, stream);
    font.readToUnicode = true;
    return font.toUnicode.get();
}

int32_t PDFontGetUnicode(PDFont* font, const uint8_t* text, int32_t length, char16_t* unicode, int32_t room) {
    if (length <= 0) return 0;
    if (const PDCMap* map = PDFontToUnicode(*font))
        if (const int32_t found = PutMapped(map->Decode(text, length), unicode, room)) return found;
    if (const char* const* names = PDFontGetGlyphNames(font))
        return names[*text] ? Put(PDUnicodeOfGlyphName(names[*text]), unicode, room) : 0;
    const PDCode code = PDFontGetEncoding(font).decoder->Decode(text, length);
    if (font->codesAreUnicode) return Put(code.code, unicode, room);
    return Put(FSUnicodeOfCID(PDFontGetCIDSystemInfo(font), code.value), unicode, room);
}
