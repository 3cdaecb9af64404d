/*
 * Checks how fonts are made from PDF dictionaries and what they report: kind, glyph names, widths,
 * Unicode text and translations between encodings. Most tests build a dictionary from PDF syntax,
 * turn it into a font with a fixture helper and compare the answers with literal values. Widths
 * and Unicode carry a string of codes through the font's own decoding, so they also check how many
 * bytes a code takes. Several cases feed in malformed entries and expect a usable fallback instead
 * of an error. The tables of cases print the entries on failure, which identifies the row.
 */
#include "fonts/encodings.h"
#include "fonts/programs/test_type1.h"
#include "fonts/test_fonts.h"

#include "fonts/cmap/code_decoder.h"

#include <cstring>
#include <memory>
#include <sstream>

namespace {

class DocumentFonts : public FontTest {
protected:
    // Returns the widths of the codes in a text, in thousandths of an em.
    static std::string Widths(PDFont* font, std::string_view text) {
        // Next moves this pointer and lowers the length by the bytes of one code, so the loop
        // takes as many turns as the text has codes, not bytes.
        auto* at = reinterpret_cast<const uint8_t*>(text.data());
        auto length = int32_t(text.size());
        std::string all;
        // A width is a 16.16 fraction of an em. Half an em is 32768; times 1000 that is 32768000,
        // which FixedRound turns into 500. The factor is 64 bits wide so that the product cannot
        // overflow before the cast.
        while (length > 0)
            all +=
                std::to_string(FixedRound(Fixed(PDFontGetWidthObj(font)->Next(&at, &length) * 1000LL))) + " ";
        return all;
    }
    static std::u16string Unicode(PDFont* font, std::string_view code) {
        char16_t text[8];
        const auto* bytes = reinterpret_cast<const uint8_t*>(code.data());
        // The returned count sets the length of the string, so a code without Unicode gives an
        // empty string and the unset part of the buffer is never read.
        return {text, size_t(PDFontGetUnicode(font, bytes, int32_t(code.size()), text, 8))};
    }
};

TEST_F(DocumentFonts, AreMadeOnceForEachDictionary) {
    const LumObj dict = Parse("<< /Type /Font /Subtype /Type1 /BaseFont /ABCDEF+Foo >>");
    const int32_t index = PDFontCreateFromLumObj(fonts, dict, kNoAtom);
    // The dictionary decides, not the name passed with it: another name still gives the same
    // index. Without a dictionary, as below, the name alone identifies the font.
    EXPECT_EQ(PDFontCreateFromLumObj(fonts, dict, atom::Helvetica), index);
    const int32_t byName = PDFontCreateFromLumObj(fonts, {}, atom::Helvetica);
    EXPECT_NE(byName, index);
    EXPECT_EQ(PDFontCreateFromLumObj(fonts, {}, atom::Helvetica), byName);
    // An object that is neither empty nor a dictionary is refused with -1, even though a usable
    // name comes with it.
    EXPECT_EQ(PDFontCreateFromLumObj(fonts, Parse("[1]"), atom::Helvetica), -1);
    PDFont* font = PDDocFontsGet(fonts, index);
    // There is room for five characters and the terminating zero, so the longer name is cut and
    // the returned length is that of the cut name.
    char name[6];
    EXPECT_EQ(PDFontGetName(font, name, sizeof name), 5);
    EXPECT_STREQ(name, "ABCDE");
    EXPECT_TRUE(PDFontIsSubset(font));
    EXPECT_FALSE(PDFontIsBase13Font(font));
    EXPECT_TRUE(PDFontIsBase13Font(PDDocFontsGet(fonts, byName)));
}

TEST_F(DocumentFonts, FindTheirKind) {
    // Apart from the first row, the subtype is missing or is not a name, and the kind must follow
    // from another entry that is typical of it. With no hint at all, the font counts as Type 1.
    const std::pair<const char*, RTAtom> cases[] = {
        {"/Subtype /TrueType", atom::TrueType},       {"/DescendantFonts []", atom::Type0},
        {"/Subtype 7 /CharProcs << >>", atom::Type3}, {"/FontDescriptor << /FontFile2 3 >>", atom::TrueType},
        {"/CIDSystemInfo << >>", atom::CIDFontType0}, {"", atom::Type1},
    };
    for (auto [entries, subtype] : cases) EXPECT_EQ(PDFontGetSubtype(Font(entries)), subtype) << entries;
}

TEST_F(DocumentFonts, NameTheirGlyphs) {
    // In a Differences array a number sets the next code and each name then takes one code. After
    // 254, /y gets 254, /z gets 255 and /none would get 256, which is outside the table. The
    // malformed array must still reach 255 for /z despite the leading string. A Type 3 font has no
    // base encoding to fall back on, so its unnamed codes stay null.
    struct {
        const char* entries;
        int code;
        const char* name;
        int index;
    } constexpr kCases[] = {
        {"/Subtype /Type1 /Encoding /WinAnsiEncoding", 0x80, "Euro", kFontWinAnsi},
        {"/Subtype /Type1 /Encoding /MacRomanEncoding", 0x80, "Adieresis", kFontMacRoman},
        {"/Subtype /Type1 /Encoding /PDFDocEncoding", 0x80, "bullet", kFontOwnEncoding},
        {"/Subtype /Type1", 0x27, "quoteright", kFontNoEncoding},
        {"/Subtype /Type1 /BaseFont /Symbol", 'a', "alpha", kFontNoEncoding},
        {"/Subtype /TrueType /BaseFont /MonotypeSorts /Encoding /WinAnsiEncoding", 0xA8, "a112",
         kFontNoEncoding},
        {"/Subtype /Type1 /Encoding << /BaseEncoding /WinAnsiEncoding /Differences [65 /B 7 /x 254 /y /z "
         "/none] >>",
         'A', "B", kFontOwnEncoding},
        {"/Subtype /Type1 /Encoding << /Differences [(a) 255 /z /none -1 /none 65] >>", 255, "z",
         kFontOwnEncoding},
        {"/Subtype /Type3 /Encoding << /Differences [1 /first] >>", 'A', nullptr, kFontOwnEncoding},
        {"/Subtype /Type1 /Encoding 5", 'A', "A", kFontNoEncoding},
    };
    for (auto& one : kCases) {
        PDFont* font = Font(one.entries);
        EXPECT_STREQ(PDFontGetGlyphNames(font)[one.code], one.name) << one.entries;
        EXPECT_EQ(PDFontGetEncodingIndex(font), one.index) << one.entries;
    }
}

// The name of a glyph can be as long as the font program, which would slow down each letter of a text.
TEST_F(DocumentFonts, CutLongGlyphNames) {
    const std::string name(100'000, 'x');
    const Parts parts = MakeType1("/Encoding 256 array dup 65 /" + name + " put readonly def", "",
                                  {{".notdef", "0 250 hsbw endchar"}, {name.c_str(), "0 500 hsbw endchar"}});
    // The clear portion comes first and the encrypted one follows it, as in a real Type 1 font
    // program.
    const std::string program = parts.clear + Encrypt(parts.secret, 55665);
    PDFont* font = Font("/Subtype /Type1", "/Flags 4", atom::FontFile,
                        {reinterpret_cast<const uint8_t*>(program.data()), program.size()});
    EXPECT_EQ(std::string_view(PDFontGetGlyphNames(font)['A']), name.substr(0, 127));
    // The width 500 belongs to the glyph with the full name, while .notdef has 250. The glyph must
    // therefore be found although the table of names holds just 127 characters of its name.
    EXPECT_EQ(Widths(font, "A"), "500 ");
}

TEST_F(DocumentFonts, KnowTheirWidths) {
    // In the first row A is 500, the null for B counts as 0, and 333.3 is rounded for C. D lies
    // past the array and @ before it, so both get MissingWidth. For Type 3 the font matrix scales
    // the widths: 57 * 0.01 is 0.57 em, or 570. A negative FirstChar still counts: with -3, code 1
    // is the fifth entry. The largest FirstChar checks that the index arithmetic does not overflow
    // into the array.
    struct {
        const char *entries, *text, *widths;
    } constexpr kCases[] = {
        {"/Subtype /TrueType /FirstChar 65 /Widths [500 null 333.3] /FontDescriptor << /MissingWidth 250 >>",
         "ABCD@", "500 0 333 250 250 "},
        {"/Subtype /Type1 /BaseFont /Arial,Bold", "AW", "722 944 "},
        {"/Subtype /Type1 /BaseFont /Symbol", "a", "631 "},
        {"/Subtype /Type1 /BaseFont /Courier /Encoding << /Differences [65 /afii10024] >>", "A", "600 "},
        {"/Subtype /Type3 /FontMatrix [0.00048828 0 0 1 0 0] /FirstChar 65 /Widths [2048]", "A", "1000 "},
        // 0.001 cannot be stored exactly as a 16.16 number.
        {"/Subtype /Type3 /FontMatrix [0.001 0 0 0.001 0 0] /FirstChar 65 /Widths [1000]", "A", "1000 "},
        {"/Subtype /Type3 /FontMatrix [0.01 0 0 0.01 0 0] /FirstChar 65 /Widths [57]", "A", "570 "},
        {"/Subtype /Type1 /FirstChar -3 /Widths [1 2 3 4 5]", std::string_view("\1").data(), "5 "},
        {"/Subtype /Type1 /FirstChar 2147483647 /Widths [1 2]", "A", "0 "},
    };
    for (auto& one : kCases) EXPECT_EQ(Widths(Font(one.entries), one.text), one.widths) << one.entries;
}

// W mixes lists with ranges: 1 [100 200] covers CIDs 1 and 2, and 5 7 300 covers 5 to 7. The later
// 6 6 400 overrides that range for CID 6. The entries after CID 9 are out of range, reversed or of
// the wrong type, and must not disturb the good ones.
TEST_F(DocumentFonts, OfManyCharactersKnowTheirWidths) {
    auto font = [&](const char* encoding) {
        return Font("/Subtype /Type0 /Encoding /" + std::string(encoding) +
                    " /DescendantFonts [<< /Subtype /CIDFontType2 /DW 900"
                    " /W [1 [100 200] 5 7 300 6 6 400 9 [500] 70000 [1] 8 2 600 (x) 10]"
                    " /DW2 [800 -900] /W2 [2 3 -500 250 700 9 [-400 1 2]] >>]");
    };
    PDFont* horizontal = font("Identity-H");
    // The length is explicit because the text contains zero bytes. Its 15 bytes are seven codes of
    // two bytes and a lone last byte, which gets the default width 900, like CID 3, which W does
    // not list.
    EXPECT_EQ(Widths(horizontal, {"\0\1\0\2\0\3\0\5\0\6\0\7\0\x09\0", 15}),
              "100 200 900 300 400 300 500 900 ");
    EXPECT_EQ(PDFontGetWMode(horizontal), 0);

    const LumObj own = Parse("<< /Subtype /Type0 >>");
    // The writing mode is defined inside the embedded CMap itself; the stream's dictionary does
    // not state it here.
    LumDictPut(own, atom::Encoding, Stream("/WMode 1 def 1 begincidchar <01> 1 endcidchar"));
    EXPECT_EQ(PDFontGetWMode(Font(own)), 1);

    PDFont* vertical = font("Identity-V");
    EXPECT_EQ(PDFontGetWMode(vertical), 1);
    // CID 1 is not in W2, so DW2 gives its advance of -900 and its vertical origin of 800. Its
    // horizontal origin is half its width of 100, hence 50. CID 2 falls in the range 2 to 3, and
    // CID 9 has its own list.
    const uint8_t text[] = {0, 1, 0, 2, 0, 9};
    const uint8_t* at = text;
    int32_t length = sizeof text;
    std::string all;
    while (length > 0) {
        FixedPoint origin;
        const Fixed down = PDFontGetWidthObj(vertical)->NextVertical(&at, &length, &origin);
        for (Fixed value : {down, origin.h, origin.v})
            all += std::to_string(FixedRound(Fixed(value * 1000LL))) + " ";
    }
    EXPECT_EQ(all, "-900 50 800 -500 250 700 -400 1 2 ");
}

TEST(GlyphNames, AreAllFound) {
    int32_t size = 0;
    // The resource must be given back with RTFreeResourceData, which the pointer does even if an
    // assertion leaves the test early.
    const std::unique_ptr<void, decltype(&RTFreeResourceData)> list(
        RTLoadOwnResourceData(resource::GlyphNames, &size), RTFreeResourceData);
    ASSERT_TRUE(list);
    std::istringstream lines(static_cast<const char*>(list.get()));
    int count = 0;
    std::string name;
    // Reading stops at the first line that is not a name and a hexadecimal number. The check of
    // the count below keeps a damaged or shortened list from passing unnoticed.
    for (uint32_t unicode; lines >> name >> std::hex >> unicode; count++)
        EXPECT_EQ(PDUnicodeOfGlyphName(name.c_str()), unicode) << name;
    EXPECT_GT(count, 3000);
    // Some of these are near misses, one letter short or one letter too long, so a search that
    // matches just a prefix would fail here.
    for (const char* unknown : {"", "!", "AEmacro", "Euroo", "zzz"})
        EXPECT_EQ(PDUnicodeOfGlyphName(unknown), 0u) << unknown;
}

TEST_F(DocumentFonts, TellTheirText) {
    // The names take codes 1 to 5. They cover a listed name, a uniXXXX name, a name whose suffix
    // after the dot is ignored, and /g17, which says nothing about its character and gives no
    // text.
    const LumObj simple = Parse(
        "<< /Subtype /Type1 /Encoding << /Differences [1 /fi /uni0416 /Alpha.swash /g17 /uhorntilde] >> >>");
    PDFont* font = Font(simple);
    EXPECT_EQ(Unicode(font, "\1"), u"\uFB01");
    EXPECT_EQ(Unicode(font, "\2"), u"\u0416");
    EXPECT_EQ(Unicode(font, "\3"), u"\u0391");
    EXPECT_EQ(Unicode(font, "\4"), u"");
    EXPECT_EQ(Unicode(font, "\5"), u"\u1EEF"); // Vietnamese

    font = Font("/Subtype /Type1 /BaseFont /ZapfDingbats");
    EXPECT_EQ(Unicode(font, "4"), u"\u2714");
    EXPECT_EQ(Unicode(font, "\xFE"), u"\u27BE");

    // The document's ToUnicode map has priority. If it is damaged, only the part before the damage is used.
    const LumObj told = Parse("<< /Subtype /Type1 /Encoding /WinAnsiEncoding >>");
    // Code 41 maps to two characters, and D835 DC00 is one surrogate pair: 0x10000 + 0x35 * 0x400
    // = 0x1D400. The second block promises five entries but breaks after one, which still counts.
    // E is not in the map and falls back to the encoding.
    LumDictPut(
        told, RTAtomFromString("ToUnicode"),
        Stream("2 beginbfchar <41> <00660066> <42> <D835DC00> endbfchar 5 beginbfchar <43> <0044> oops"));
    font = Font(told);
    EXPECT_EQ(Unicode(font, "A"), u"ff");
    EXPECT_EQ(Unicode(font, "B"), u"\U0001D400");
    EXPECT_EQ(Unicode(font, "C"), u"D");
    EXPECT_EQ(Unicode(font, "E"), u"E");

    // There is no ToUnicode map here, so the text follows from the character collection: the two
    // bytes 04 65 are CID 1125 in Adobe-Japan1.
    font = Font("/Subtype /Type0 /Encoding /Identity-H /DescendantFonts [<< /Subtype /CIDFontType0"
                " /CIDSystemInfo << /Registry (Adobe) /Ordering (Japan1) /Supplement 2 >> >>]");
    EXPECT_STREQ(RTAtomGetString(PDFontGetCIDSystemInfo(font)), "Adobe-Japan1");
    EXPECT_EQ(Unicode(font, {"\x04\x65", 2}), u"\u4E9C");
    EXPECT_EQ(Unicode(font, {"\x06\xC7", 2}), u"\u50C5"); // without its variation selector

    // These ToUnicode maps have common mistakes, but are usable.
    const LumObj composite =
        Parse("<< /Subtype /Type0 /Encoding /Identity-H /DescendantFonts [<< /Subtype /CIDFontType2 >>] >>");
    // In turn: a predefined CMap name instead of a stream, one-byte codes for a font with two-byte
    // codes, and CID ranges instead of bf ranges. Each must still map 0x0049 to I.
    const LumObj maps[] = {LumDirectName(RTAtomFromString("Identity-H")),
                           Stream("1 beginbfrange <20> <7E> <0020> endbfrange endcmap"),
                           Stream("1 begincidrange <0000> <FFFF> 0 endcidrange endcmap")};
    for (const LumObj map : maps) {
        LumDictPut(composite, RTAtomFromString("ToUnicode"), map);
        EXPECT_EQ(Unicode(Font(composite), {"\0I", 2}), u"I");
    }
    // The reverse mismatch: the map has two-byte codes but the font has one-byte codes. The name
    // /g65 gives no text, so the expected letter can come from the map alone.
    const LumObj numbered = Parse("<< /Subtype /Type1 /Encoding << /Differences [65 /g65] >> >>");
    LumDictPut(numbered, RTAtomFromString("ToUnicode"),
               Stream("1 beginbfchar <0041> <0416> endbfchar endcmap"));
    EXPECT_EQ(Unicode(Font(numbered), "A"), u"\u0416");
}

TEST_F(DocumentFonts, TranslateBetweenEncodings) {
    // The tables are signed and wider than a byte so that -1 can mark a character without a
    // counterpart, while all 256 byte values remain usable.
    int16_t toHost[256], fromHost[256];
    ASSERT_TRUE(PDFontHostTablesInit(toHost, fromHost));
    EXPECT_EQ(toHost[0xE4], 0x84) << "a with dieresis, in code page 850";
    EXPECT_EQ(fromHost[0x84], 0xE4);
    EXPECT_EQ(toHost['\r'], '\r');
    EXPECT_EQ(toHost[0x80], -1) << "a bullet";

    PDFont* font = Font("/Subtype /Type1 /Encoding << /Differences [1 /adieresis /nothing /A] >>");
    const uint8_t in[] = {1, 2, 3};
    uint8_t out[3];
    ASSERT_TRUE(PDFontXlateString(font, in, out, 3));
    // The unknown name /nothing becomes a space, so the output keeps one byte for each input byte.
    EXPECT_EQ(std::memcmp(out, "\x84 A", 3), 0);
    ASSERT_TRUE(PDFontXlateStringToPDFDocEnc(font, in, out, 3));
    EXPECT_EQ(std::memcmp(out, "\xE4 A", 3), 0);
}

TEST_F(DocumentFonts, HandOutTablesThatOutliveThem) {
    PDDocFonts* own = PDDocNewFontList(nullptr, doc);
    // Font is used just to get a dictionary of the document. The fonts under test belong to the
    // separate list, which can then be disposed of without touching the fixture's list.
    const LumObj dict = PDFontGetLumObj(Font("/Subtype /Type1 /Encoding << /Differences [1 /adieresis] >>"));
    const char* const* names = PDFontAcquireEncodingArray(PDDocGetFont(own, dict));
    const int16_t* table = PDFontAcquireXlateTable(PDDocGetFont(own, dict));
    PDDocDisposeFontList(own);
    // The tables are read after their list is gone and stay valid until the release calls below.
    // Code 0 has no name, and 251 keeps its name from the standard encoding because Differences
    // changes code 1 alone.
    EXPECT_EQ(names[0], nullptr);
    EXPECT_STREQ(names[1], "adieresis");
    EXPECT_STREQ(names[251], "germandbls");
    EXPECT_EQ(table[1], 0x84);
    EXPECT_EQ(table[255], -1);
    PDFontEncodingArrayRelease(names);
    PDFontXlateTableRelease(table);

    // A composite font has no table of 256 glyph names, so both calls return null.
    EXPECT_EQ(PDFontAcquireEncodingArray(Font("/Subtype /Type0")), nullptr);
    EXPECT_EQ(PDFontAcquireXlateTable(Font("/Subtype /Type0")), nullptr);
}

TEST_F(DocumentFonts, AreNotMadeByAPurge) {
    Font("/Subtype /Type0 /DescendantFonts [<< /Subtype /CIDFontType2 >>]");
    // The descendant has not been asked for yet. The callbacks that free memory must not create it
    // while they visit the fonts, or the count would be 2.
    MemInvokeClientCallbacks(-1);
    EXPECT_EQ(PDDocFontsCount(fonts), 1);
}

TEST_F(DocumentFonts, OfDamagedDocumentsDoNotLoop) {
    // The dictionary is an indirect object, so it can be listed as its own descendant. Following
    // that reference without a check would never end.
    const LumObj dict = LumNewDict(doc, true, 4);
    LumDictPut(dict, atom::Subtype, LumDirectName(atom::Type0));
    const LumObj list = LumNewArray(doc, false, 1);
    LumArrayPut(list, 0, dict);
    LumDictPut(dict, atom::DescendantFonts, list);
    PDFont* font = Font(dict);
    EXPECT_EQ(PDFontGetDescCnt(font), 0);
    EXPECT_RAISES(kErrorBadParameter, PDFontGetDescendant(font, 0));
    // Codes still take two bytes without a descendant: "ab" is one code and the lone "c" another,
    // each with the default width of 1000.
    EXPECT_EQ(Widths(font, "abc"), "1000 1000 ");
}

} // namespace
