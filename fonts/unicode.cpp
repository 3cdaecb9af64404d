// The Unicode text behind the codes of a font.
//
// Documents may give it in a ToUnicode map. Otherwise it is derived from glyph names, and for Asian
// fonts from the tables of their collections.
#include "fonts/collections.h"
#include "fonts/document_font.h"
#include "fonts/standard_fonts.h"
#include "objects/streams/stream_data.h"
#include "support/own_atoms.h"

#include <algorithm>
#include <cstdio>
#include <string>

namespace {

constexpr int32_t kZapfDingbats = 13; // among the standard fonts

int32_t Put(uint32_t unicode, char16_t* text, int32_t room) {
    if (unicode == 0 || room < 1) return 0;
    if (unicode <= 0xFFFF) return text[0] = char16_t(unicode), 1;
    if (unicode > 0x10FFFF || room < 2) return 0;
    text[0] = char16_t(0xD800 | (unicode - 0x10000) >> 10);
    text[1] = char16_t(0xDC00 | (unicode & 0x3FF));
    return 2;
}

// UTF-16 in big-endian bytes; what stands for nothing is taken as unknown. Some maps are written like those
// to characters of a collection.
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

// Some maps have codes of one byte for a font whose codes have two, or the other way round.
int32_t PutFromOtherLength(const PDCMap& map, const uint8_t* code, int32_t length, char16_t* text,
                           int32_t room) {
    const uint8_t longer[] = {0, *code};
    if (length == 1) return PutMapped(map.Decode(longer, 2), text, room);
    return length == 2 && *code == 0 ? PutMapped(map.Decode(code + 1, 1), text, room) : 0;
}

// Some programs name the glyphs of a font after their codes. The one for the code 66 is "a66", "MT66", "x42"
// or "B".
bool IsNamedAfter(const char* name, uint8_t code) {
    const char self[] = {char(code), 0};
    char hexadecimal[4];
    std::snprintf(hexadecimal, sizeof hexadecimal, "x%02X", code);
    const char* number = name;
    while (std::isalpha(uint8_t(*number))) number++;
    return std::string_view(name) == self || std::string_view(name) == hexadecimal ||
           (number > name && number == std::to_string(code));
}

// PostScript programs name it "BU": they count from 360 in base 36. Some of these names mean a character,
// too, and a ToUnicode map that was made from them is wrong.
bool IsNumberInBase36(const char* name, uint8_t code) {
    constexpr char digits[] = "0123456789ABCDEFGHIJKLMNOPQRSTUVWXYZ";
    const char number[] = {digits[(360 + code) / 36], digits[(360 + code) % 36], 0};
    return std::string_view(name) == number;
}

// Of a font whose glyphs are named after their codes. Fonts for text have ligatures below the space, in one
// of two places; those for formulas have other glyphs there, and lack a period and a comma where text has
// them.
uint32_t UnicodeOfBitmap(const char* const* names, uint8_t code) {
    if (const char* name = PDEncodeLoadEnc(resource::WinAnsiEncoding)[code])
        return PDUnicodeOfGlyphName(name);
    constexpr int kLigatures = 5; // ff fi fl ffi ffl
    const auto hasSome = [=](int first) {
        return std::any_of(names + first, names + first + kLigatures, [](const char* name) { return name; });
    };
    const int ligature = code - (hasSome(11) ? 11 : 27);
    const bool isLigature = ligature >= 0 && ligature < kLigatures && (names['.'] || names[',']);
    return isLigature ? 0xFB00 + uint32_t(ligature) : 0xFFFD;
}

// The glyph names of ZapfDingbats say nothing. These are its characters, in the order of its codes.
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
    // A name says that the codes are Unicode, or how they become it.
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
    if (name && font->subtype == atom::Type3 && IsNumberInBase36(name, *text))
        return Put(UnicodeOfBitmap(names, *text), unicode, room);
    const PDCMap* map = PDFontToUnicode(*font);
    if (const int32_t found = map ? PutMapped(map->Decode(text, length), unicode, room) : 0) return found;
    if (const int32_t found = name ? Put(PDUnicodeOfGlyphName(name), unicode, room) : 0) return found;
    if (const int32_t found = map ? PutFromOtherLength(*map, text, length, unicode, room) : 0) return found;
    if (name && PDStandardFontOf(*font) == kZapfDingbats) return Put(UnicodeOfDingbat(name), unicode, room);
    if (name && IsNamedAfter(name, *text)) return Put(UnicodeOfBitmap(names, *text), unicode, room);
    if (names) return 0;
    const PDCode code = PDFontGetEncoding(font).decoder->Decode(text, length);
    if (font->codesAreUnicode) return Put(code.code, unicode, room);
    return Put(FSUnicodeOfCID(PDFontGetCIDSystemInfo(font), code.value), unicode, room);
}
