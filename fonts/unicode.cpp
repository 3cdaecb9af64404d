// Finds the Unicode text of a font's codes.
//
// Without a ToUnicode map, it is derived from glyph names, or from the tables of Asian character collections.
#include "fonts/collections.h"
#include "fonts/document_font.h"
#include "fonts/standard_fonts.h"
#include "objects/streams/stream_data.h"
#include "support/own_atoms.h"

#include <algorithm>
#include <array>
#include <string>

namespace {

constexpr int32_t kZapfDingbats = 13; // the number of this standard font

// Writes a character as UTF-16, and returns the number of units. Returns 0 for the unknown character 0, or if
// there is no room.
int32_t Put(uint32_t unicode, char16_t* text, int32_t room) {
    if (unicode == 0 || room < 1) return 0;
    if (unicode <= 0xFFFF) return text[0] = char16_t(unicode), 1;
    if (unicode > 0x10FFFF || room < 2) return 0;
    text[0] = char16_t(0xD800 | (unicode - 0x10000) >> 10);
    text[1] = char16_t(0xDC00 | (unicode & 0x3FF));
    return 2;
}

// Writes the text that a ToUnicode map gives for a code, and returns the number of UTF-16 units. Returns 0 if
// the text is unknown or begins with a zero character. Some maps use the syntax for CIDs by mistake. Their
// CIDs are Unicode values.
int32_t PutMapped(const PDCode& code, char16_t* text, int32_t room) {
    int32_t length = 0;
    if (code.kind == PDCode::kCode || code.kind == PDCode::kCID) {
        if (code.valueLength > 2 && room > 0) text[length++] = char16_t(code.value >> 16);
        if (length < room) text[length++] = char16_t(code.value);
    } else if (code.kind == PDCode::kText) {
        for (int32_t i = 0; i + 1 < code.valueLength && length < room; i += 2)
            text[length++] = char16_t(uint8_t(code.text[i]) << 8 | uint8_t(code.text[i + 1]));
    }
    return length > 0 && text[0] == 0 ? 0 : length;
}

// Writes the character that `cid` stands for in `collection` to `text`, and returns the number of UTF-16
// units. Returns 0 if the character is unknown, or if Unicode does not have it as a single character.
int32_t PutCID(RTAtom collection, uint32_t cid, char16_t* text, int32_t room) {
    int32_t length = PutMapped(FSTextOfCID(collection, cid), text, room);
    // Many ideographs are followed by a variation selector (U+FE00 to U+FE0F, or U+E0100 to U+E01EF). It only
    // chooses between shapes of the same character, so it is removed.
    if (length > 1 && (text[length - 1] & 0xFFF0) == 0xFE00) length--;
    if (length > 2 && text[length - 2] == 0xDB40) length -= 2;
    const bool isPair = length == 2 && (text[0] & 0xFC00) == 0xD800;
    return length == 1 || isPair ? length : 0;
}

// Looks up a code of one byte as if it had two, or the reverse, because the codes in some ToUnicode maps have
// the wrong length. Writes the text and returns its length, like PutMapped.
int32_t PutFromOtherLength(const PDCMap& map, const uint8_t* code, int32_t length, char16_t* text,
                           int32_t room) {
    const uint8_t longer[] = {0, *code};
    if (length == 1) return PutMapped(map.Decode(longer, 2), text, room);
    return length == 2 && *code == 0 ? PutMapped(map.Decode(code + 1, 1), text, room) : 0;
}

// Returns the characters of the glyphs whose names contain a code, such as "a66".
const PDCodeNames& CodeNamesOf(PDFont& font) {
    const char* const* names = PDFontGetGlyphNames(&font);
    if (font.names->codeNames) return *font.names->codeNames;
    // The names include those of the BaseEncoding. Only CharProcs tells which glyphs a bitmap font has.
    std::array<bool, 256> hasBitmap = {};
    const LumObj bitmaps = font.subtype == atom::Type3 ? LumDictGet(font.dict, atom::CharProcs) : LumObj();
    for (size_t i = 0; i < 256 && LumObjIs(bitmaps, kLumDict); i++)
        hasBitmap[i] = names[i] && LumDictKnown(bitmaps, RTAtomFromString(names[i]));
    return font.names->codeNames.emplace(PDReadCodeNames(names, hasBitmap));
}

// Returns the character of a glyph name of ZapfDingbats, such as "a66". The characters below are in the order
// of the font's codes.
uint32_t UnicodeOfDingbat(const char* name) {
    constexpr std::u16string_view kCharacters =
        u" ✁✂✃✄☎✆✇✈✉☛☞✌✍✎✏✐✑✒✓✔✕✖✗✘✙✚✛✜✝✞✟✠✡✢✣✤✥✦✧★✩✪✫✬✭✮✯✰✱✲✳✴✵✶✷✸✹✺✻✼✽✾✿❀❁❂❃❄❅❆❇"
        u"❈❉❊❋●❍■❏❐❑❒▲▼◆❖◗❘❙❚❛❜❝❞❡❢❣❤❥❦❧♣♦♥♠①②③④⑤⑥⑦⑧⑨⑩❶❷❸❹❺❻❼❽❾❿➀➁➂➃➄➅➆➇➈➉➊➋➌➍➎➏➐➑"
        u"➒➓➔→↔↕➘➙➚➛➜➝➞➟➠➡➢➣➤➥➦➧➨➩➪➫➬➭➮➯➱➲➳➴➵➶➷➸➹➺➻➼➽➾";
    size_t at = 0;
    for (const char* each : PDFindStandardFont(kZapfDingbats).encoding) {
        if (each && std::string_view(each) == name) return at < kCharacters.size() ? kCharacters[at] : 0;
        at += each != nullptr;
    }
    return 0;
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
    const LumObj map = LumObjIsNull(font.dict) ? LumObj() : LumDictGet(font.dict, atom::ToUnicode);
    if (LumObjIs(map, kLumStream)) font.toUnicode = PDFontReadCMap(font, map);
    // ToUnicode can name a predefined CMap. Identity-H means that the codes are Unicode values.
    if (LumObjIs(map, kLumName) && font.subtype == atom::Type0)
        if (RTTryRead([&] { font.toUnicode = PDAcquireCMapByName(LumNameValue(map)); }))
            PDFontReport(font, kErrorCMap);
    font.readToUnicode = true;
    return font.toUnicode.get();
}

int32_t PDFontGetUnicode(PDFont* font, const uint8_t* text, int32_t length, char16_t* unicode, int32_t room) {
    if (length <= 0) return 0;
    const char* const* names = PDFontGetGlyphNames(font);
    const char* name = names ? names[*text] : nullptr;
    if (name && font->subtype == atom::Type3 && CodeNamesOf(*font).areInBase36)
        if (const int32_t found = Put(CodeNamesOf(*font).unicodes[*text], unicode, room)) return found;
    const PDCMap* map = PDFontToUnicode(*font);
    if (const int32_t found = map ? PutMapped(map->Decode(text, length), unicode, room) : 0) return found;
    if (const int32_t found = name ? Put(PDUnicodeOfGlyphName(name), unicode, room) : 0) return found;
    if (const int32_t found = map ? PutFromOtherLength(*map, text, length, unicode, room) : 0) return found;
    if (name && PDStandardFontOf(*font) == kZapfDingbats) return Put(UnicodeOfDingbat(name), unicode, room);
    if (name) return Put(CodeNamesOf(*font).unicodes[*text], unicode, room);
    if (names) return 0;
    const PDCode code = PDFontGetEncoding(font).decoder->Decode(text, length);
    if (font->codesAreUnicode) return Put(code.code, unicode, room);
    return PutCID(PDFontGetCIDSystemInfo(font), code.value, unicode, room);
}
