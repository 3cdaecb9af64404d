/*
 * Makes fonts from dictionary text and from built or installed programs, then checks which glyphs,
 * names, widths and matrices the library gives for their codes. A test usually creates a PDFont
 * with Font, gets its FSFontRef through PDFontGetRef, and lets the font's decoder turn bytes into
 * the code that is looked up. The first tests deal with embedded programs, the later ones with
 * substitutes and with programs that are damaged or arrive late. Many expectations name the URW
 * fonts or DejaVu Sans, so these must be installed.
 */
#include "fontengine/truetype/test_font.h"
#include "fonts/document_font.h"
#include "fonts/font_ref.h"
#include "fonts/test_fonts.h"
#include "objects/test_arriving.h"
#include "objects/test_file.h"
#include "platform/control/memory.h"

#include <fstream>
#include <iterator>

namespace {

std::vector<uint8_t> ReadFile(const std::string& path) {
    std::ifstream file(path, std::ios::binary);
    return {std::istreambuf_iterator<char>(file), {}};
}

class BoundFonts : public FontTest {
protected:
    // Decodes the code at the start of `code`. A code that contains a zero byte needs an explicit
    // length, as in {"\0\2", 2}, because a plain literal would end at the zero.
    static FSFontRef::Glyph Find(PDFont* font, std::string_view code) {
        const auto* text = reinterpret_cast<const uint8_t*>(code.data());
        return PDFontGetRef(font)->Find(PDFontGetEncoding(font).decoder->Decode(text, int32_t(code.size())));
    }
    // Returns the glyph of a code in the first font program, or -1 if there is none.
    static int Glyph(PDFont* font, std::string_view code) {
        const FSFontRef::Glyph glyph = Find(font, code);
        // A glyph from a later program counts as missing here. FSFontRef looks in other fonts when
        // the embedded program fails, and such a find must not pass for a glyph of the embedded
        // program.
        return glyph.number == FSFontRef::Glyph::kNone || glyph.program > 0 ? -1 : glyph.number;
    }
    static std::string GlyphName(PDFont* font, std::string_view code) {
        const FSFontRef::Glyph glyph = Find(font, code);
        return glyph.number == FSFontRef::Glyph::kNone
                   ? ""
                   : PDFontGetRef(font)->Program(glyph).GlyphName(glyph.number);
    }
};

// A character map of a TrueType font. It contains two consecutive codes.
struct Map {
    int platform, encoding, firstCode;
};

// Creates a TrueType font with these character maps. The first map has the glyphs 1 and 2, the second one 3
// and 4, and so on. The last glyph is called "named".
std::vector<uint8_t> TrueTypeWith(const std::vector<Map>& maps) {
    TestFont font;
    // Glyph 0 and the named glyph come on top of two glyphs for each map. With one map there are
    // four glyphs, and "named" is glyph 3.
    const int glyphs = 2 + 2 * int(maps.size());
    for (int i = 0; i < glyphs; i++) font.Add({TestFont::Box(0, 0, 100 + i, 500)}, 600);
    TestFont::Bytes table, subtables;
    TestFont::Put16(&table, {0, int(maps.size())});
    for (size_t i = 0; i < maps.size(); i++) {
        TestFont::Put16(&table, {maps[i].platform, maps[i].encoding});
        // The offset counts from the start of the table: 4 bytes of header, 8 for each map, and
        // the subtables written so far. With two maps of 14 bytes each, the subtables begin at 20
        // and 34.
        TestFont::Put32(&table, uint32_t(4 + 8 * maps.size() + subtables.size()));
        const int glyph = 1 + 2 * int(i);
        const int code = maps[i].firstCode;
        // Encoding 10 gets a subtable of format 12, whose codes have 32 bits and are written here
        // as two halves. Its single group covers both codes. The other maps get format 6, a plain
        // list of glyphs, which can hold only codes of 16 bits.
        if (maps[i].encoding == 10)
            TestFont::Put16(&subtables,
                            {12, 0, 0, 28, 0, 0, 0, 1, code >> 16, code, code >> 16, code + 1, 0, glyph});
        else
            TestFont::Put16(&subtables, {6, 14, 0, code, 2, glyph, glyph + 1});
    }
    table.insert(table.end(), subtables.begin(), subtables.end());
    // Without any maps, the font has no cmap table at all, which is a case of its own in the test
    // below.
    if (!maps.empty()) font.moreTables["cmap"] = table;
    TestFont::Bytes& post = font.moreTables["post"];
    TestFont::Put32(&post, 0x20000);
    post.resize(32);
    TestFont::Put16(&post, {glyphs});
    // In this version of the table, the numbers below 258 mean the standard Macintosh names, and 0
    // is .notdef. Number 258 is the first name stored in the font itself, which follows as a
    // length byte and its letters.
    for (int i = 0; i < glyphs; i++) TestFont::Put16(&post, {i == glyphs - 1 ? 258 : 0});
    for (char c : std::string("\5named")) post.push_back(uint8_t(c));
    return font.File();
}

TEST_F(BoundFonts, FindGlyphsThroughAnyMixtureOfMaps) {
    // Each map covers its first code and the next one, here usually A and B. Symbol maps often add
    // 0xF000 to the code, so 0xF041 belongs to A. Adieresis is 0xC4 in Unicode but 0x80 in the Mac
    // encoding.
    constexpr Map kUnicode = {3, 1, 'A'}, kMac = {1, 0, 'A'}, kSymbols = {3, 0, 0xF041},
                  kPlainSymbols = {3, 0, 'A'}, kMacUnicode = {0, 3, 'A'}, kAccents = {3, 1, 0xC4},
                  kMacAccents = {1, 0, 0x80};
    // The differences start at code 65, so A shows Adieresis and B shows the glyph called "named".
    const std::string winAnsi = "/Encoding /WinAnsiEncoding",
                      differs = "/Encoding << /Differences [65 /Adieresis /named] >>";
    struct {
        std::vector<Map> maps;
        int flags;
        std::string encoding;
        const char* code;
        // The number tells which map was used: 1 and 2 come from the first, 3 and 4 from the
        // second. For example, A in {kMac, kUnicode} must give 3, so the Unicode map wins although
        // it comes second. The exception is a font with one map, where 3 is the named glyph. -1
        // means that the embedded program has no glyph for the code.
        int glyph;
    } const kCases[] = {
        {{kMac, kUnicode}, 32, winAnsi, "A", 3},
        {{kMac}, 32, winAnsi, "B", 2},
        {{kMacUnicode}, 32, winAnsi, "B", 2},
        {{kUnicode}, 4, winAnsi, "A", 1},       // called symbolic by mistake
        {{kMac, kSymbols}, 4, winAnsi, "A", 3}, // symbols are found by their own codes
        {{kMac, kSymbols}, 4, "", "A", 3},
        {{kPlainSymbols}, 4, "", "B", 2},
        {{kUnicode, kMac}, 4, "", "A", 3},
        {{kUnicode}, 4, "", "A", 1},
        {{kSymbols}, 32, winAnsi, "A", 1}, // called nonsymbolic by mistake
        {{kAccents}, 32, differs, "A", 1},
        {{kMacAccents}, 32, differs, "A", 1}, // through the Mac code of the name
        {{kAccents}, 32, differs, "B", 3},    // through the name in the font
        {{}, 4, "", "\1", 1},                 // without a map, codes are glyph numbers
        {{{3, 10, 'A'}}, 32, winAnsi, "B", 2},
        {{{3, 10, 0x1D400}}, 32, "/Encoding << /Differences [65 /u1D401] >>", "A", 2},
        {{{3, 1, 0xF041}}, 4, "", "B", 2}, // symbols in a Unicode map
        {{{3, 2, 'A'}}, 4, "", "B", 2},    // a Japanese map
        {{kUnicode}, 32, winAnsi, "z", -1},
        {{{3, 1, 0xFFFF}}, 32, winAnsi, "A", -1},
    };
    for (auto& one : kCases) {
        PDFont* font = Font("/Subtype /TrueType " + one.encoding, "/Flags " + std::to_string(one.flags),
                            atom::FontFile2, TrueTypeWith(one.maps));
        // The message is the index of the failing case.
        EXPECT_EQ(Glyph(font, one.code), one.glyph) << &one - kCases;
        // A font with its own program does not count as replaced, even if a single character is
        // missing from it.
        EXPECT_FALSE(PDFontWasFauxed(font));
    }
}

TEST_F(BoundFonts, ShowALetterThatASubsetKeepsAsGlyphZero) {
    TestFont program;
    // Both glyphs are half an em wide, which equals 500 in the document's /Widths.
    for (int i = 0; i < 2; i++) program.Add({TestFont::Box(0, 0, 100, 500)}, TestFont::kUnitsPerEm / 2);
    // The program's map gives glyph 0 to A and C, and glyph 1 to B. In the document, C is wider than glyph 0.
    TestFont::Put16(&program.moreTables["cmap"], {0, 1, 3, 0, 0, 12, 6, 16, 0, 0xF041, 3, 0, 1, 0});
    PDFont* font = Font("/Subtype /TrueType /BaseFont /ABCDEF+Test /FirstChar 65 /LastChar 68 "
                        "/Widths [ 500 500 700 500 ] /Encoding /WinAnsiEncoding",
                        "/Flags 4", atom::FontFile2, program.File());
    // A is listed in the program's map, and its width of 500 agrees with glyph 0, so glyph 0 is
    // its letter. C is listed too, but its width of 700 differs. D has the right width, but the
    // map does not list it.
    EXPECT_EQ(Glyph(font, "A"), 0);
    EXPECT_EQ(Glyph(font, "B"), 1);
    EXPECT_EQ(Glyph(font, "C"), -1);
    EXPECT_EQ(Glyph(font, "D"), -1);
}

TEST_F(BoundFonts, MapCIDsToGlyphs) {
    // Builds a composite font around one descendant with an embedded TrueType program. The
    // CIDToGIDMap comes either from `entries`, as a name, or from `map`, as a stream.
    auto font = [&](const char* entries, LumObj map) {
        const LumObj descendant = Parse("<< /Subtype /CIDFontType2 " + std::string(entries) + " >>");
        const LumObj descriptor = Parse("<< >>");
        LumDictPut(descriptor, atom::FontFile2, Stream(TrueTypeWith({{3, 1, 'A'}})));
        LumDictPut(descendant, atom::FontDescriptor, descriptor);
        if (!LumObjIsNull(map)) LumDictPut(descendant, RTAtomFromString("CIDToGIDMap"), map);
        const LumObj dict = Parse("<< /Subtype /Type0 /Encoding /Identity-H /DescendantFonts [] >>");
        LumArrayPut(LumDictGet(dict, atom::DescendantFonts), 0, descendant);
        return Font(dict);
    };
    EXPECT_EQ(Glyph(font("/CIDToGIDMap /Identity", {}), {"\0\2", 2}), 2);
    // The program has only the glyphs 0 to 3.
    EXPECT_EQ(Glyph(font("", {}), {"\0\x09", 2}), -1) << "no such glyph";
    // The map has two bytes for each CID: CID 0 gets glyph 0, CID 1 glyph 3 and CID 2 glyph 1. For
    // CID 3, bytes 6 and 7 are needed, but the seven bytes end with byte 6.
    PDFont* mapped = font("", Stream(std::string_view("\0\0\0\3\0\1\0", 7)));
    EXPECT_EQ(Glyph(mapped, {"\0\1", 2}), 3);
    EXPECT_EQ(Glyph(mapped, {"\0\2", 2}), 1);
    EXPECT_EQ(Glyph(mapped, {"\0\3", 2}), -1) << "the map ends in the middle";
    // This is static because a lambda can be converted to a function pointer only if it captures
    // nothing.
    static RTErrorCode reported;
    constexpr PDDocFontProcs kProcs = {nullptr,
                                       [](PDDoc*, RTErrorCode error, const char*) { reported = error; }};
    PDDocFontsSetProcs(fonts, &kProcs);
    // The map is unreadable in two ways: its filter is unknown, or its data is not what the filter
    // expects.
    for (const char* filter : {"/Filter /Unheard", "/Filter /FlateDecode"}) {
        SCOPED_TRACE(filter);
        reported = 0;
        PDFont* unreadable = font("", Stream("some", filter));
        LumDictPut(PDFontGetLumObj(unreadable), RTAtomFromString("ToUnicode"),
                   Stream("1 beginbfchar <0001> <0041> endbfchar"));
        // The embedded program has no glyph called A, so this name shows that the glyph comes from
        // another font. It is found through the ToUnicode map, which says that code 1 is A.
        EXPECT_EQ(GlyphName(unreadable, {"\0\1", 2}), "A") << "of another font, because the map is lost";
        EXPECT_EQ(reported, kErrorEmbeddedFont);
    }
    PDDocFontsSetProcs(fonts, nullptr);
}

TEST_F(BoundFonts, UseTheProgramsOwnEncoding) {
    const auto program = ReadFile("/usr/share/fonts/type1/urw-base35/NimbusRoman-Regular.t1");
    PDFont* font = Font("/Subtype /Type1", "/Flags 4", atom::FontFile, program);
    // Code 0xAE is fi in the standard encoding of Type 1 fonts, but the registered sign in
    // WinAnsiEncoding. The document names no encoding, so the program's own must apply.
    EXPECT_EQ(GlyphName(font, "\xAE"), "fi");
    EXPECT_STREQ(PDFontGetGlyphNames(font)[0xAE], "fi");
    // The same Type 1 program now stands under FontFile3, so its kind has to be told from its data
    // and not from the key.
    font = Font("/Subtype /Type1 /Encoding << /Differences [1 /A /mu1 /uni0416 /Zhe] >>", "/Flags 4",
                atom::FontFile3, program);
    EXPECT_EQ(GlyphName(font, "\1"), "A");
    // Code 3 is called uni0416 in the document. The program has no glyph of that name, so the
    // glyph is found by the character U+0416.
    EXPECT_EQ(GlyphName(font, "\3"), "afii10024") << "the name that this font has for it";
    EXPECT_EQ(GlyphName(font, "\xAE"), "fi") << "where nothing differs";
}

// These fonts have neither glyph names nor an encoding in the document.
TEST_F(BoundFonts, ShowWhetherTheirCodesAreThoseOfWindows) {
    PDFont* font = Font("/Subtype /TrueType", "/Flags 4", atom::FontFile2, TrueTypeWith({{3, 1, 0xE4}}));
    EXPECT_STREQ(PDFontGetGlyphNames(font)[0xE4], "adieresis");

    // Creates a font whose codes from 0x96 have these glyphs.
    const auto fontWith = [&](const std::vector<int>& glyphs, const char* entries = "") {
        TestFont program;
        // There must be more than 177 glyphs, because the codes below refer to glyph 177.
        for (int i = 0; i < 180; i++) program.Add({TestFont::Box(0, 0, 100, 500)}, 600);
        TestFont::Bytes& map = program.moreTables["cmap"];
        const int count = int(glyphs.size());
        // Writes a single Mac map whose subtable lists the glyphs from code 0x96 on. The subtable
        // has 10 bytes before the list and 2 for each glyph.
        TestFont::Put16(&map, {0, 1, 1, 0, 0, 12, 6, 10 + 2 * count, 0, 0x96, count});
        TestFont::Put16(&map, glyphs);
        return Font(std::string("/Subtype /TrueType ") + entries, "/Flags 4", atom::FontFile2,
                    program.File());
    };
    constexpr int kNtilde = 120, kEndash = 177; // the numbers of these glyphs in most fonts
    // Code 0x96 is an en dash in the Windows encoding and ntilde in the Mac encoding. The glyph
    // number decides: 177 with no glyphs at the next three codes suggests Windows, while 120
    // suggests Mac. If the codes right after 0x96 have glyphs too, the number 177 is not enough,
    // and the Mac reading stays.
    EXPECT_STREQ(PDFontGetGlyphNames(fontWith({kEndash, 0, 0, 0, 4}))[0x96], "endash");
    EXPECT_STREQ(PDFontGetGlyphNames(fontWith({kEndash, 0, 0, 0, 4}))[0x9A], "scaron");
    EXPECT_STREQ(PDFontGetGlyphNames(fontWith({kNtilde}))[0x96], "ntilde");
    EXPECT_STREQ(PDFontGetGlyphNames(fontWith({kEndash, 3, 4}))[0x96], "ntilde") << "a chance";

    // The list covers the codes from 0x96 to 0xD0, which are 59 entries. Those in between stay 0,
    // which means no glyph.
    std::vector<int> glyphs(0xD0 - 0x96 + 1);
    glyphs.front() = kEndash;
    glyphs.back() = 4; // another glyph for the code 0xD0, which is the dash in MacRomanEncoding
    font = fontWith(glyphs, "/Encoding << /Differences [39 /quotesingle] >>");
    // A search for the name endash through its Mac code 0xD0 would end at glyph 4. The expected
    // 177 is the glyph that the map gives to 0x96 itself.
    EXPECT_EQ(Glyph(font, "\x96"), kEndash);
}

TEST_F(BoundFonts, KeepInstalledProgramsLongerThanEmbeddedOnes) {
    // The two programs differ only in the first code of their map, so they have the same length. A
    // cache that compared just the name and the length would mix them up.
    const std::vector<uint8_t> one = TrueTypeWith({{3, 1, 'A'}}), other = TrueTypeWith({{3, 1, 'B'}});
    // The serial number identifies an opened program. If two fonts give the same one, they share
    // the program; a new number means that it was opened again. A default Glyph refers to the
    // first program.
    const auto serialOf = [](PDFont* font) { return PDFontGetRef(font)->Program({}).Rec().serial; };
    const auto embedded = [&](std::span<const uint8_t> program) {
        return serialOf(Font("/Subtype /TrueType /BaseFont /Same", "", atom::FontFile2, program));
    };
    const auto installed = [&] { return serialOf(Font("/Subtype /Type1 /BaseFont /Helvetica")); };
    const auto closeDocument = [&] {
        // The new list is created before the old one is disposed of, so `fonts` refers to a valid
        // list throughout.
        PDDocDisposeFontList(std::exchange(fonts, PDDocNewFontList(nullptr, doc)));
    };
    const int32_t first = embedded(one), standard = installed();
    EXPECT_NE(embedded(other), first) << "the same name and length";
    EXPECT_EQ(embedded(one), first);

    closeDocument();
    EXPECT_NE(embedded(one), first) << "it went with its document";
    EXPECT_EQ(installed(), standard);

    // Closing the document first leaves none of its fonts bound to the standard program, so the
    // purge can drop it.
    closeDocument();
    RTDebug(kRTDebugPurgeAll, 0, 0);
    EXPECT_NE(installed(), standard) << "it gave way when memory was short";
}

TEST_F(BoundFonts, KeepTheirProgramWhileItIsAskedForWidths) {
    const auto program = ReadFile("/usr/share/fonts/type1/urw-base35/NimbusRoman-Regular.t1");
    // Each round allows 10,000 bytes more than the last, from 0 to 990,000, so that memory runs
    // out at a different point of the work. Each round also needs a new font, because widths that
    // are already known would not be asked for again.
    for (uint64_t room = 0; room < 1'000'000; room += 10'000) {
        PDFont* font = Font("/Subtype /Type1", "/Flags 4", atom::FontFile, program);
        RTDebug(kRTDebugPurgeAll, 0, 0);
        const uint64_t budget = platform::SetMemoryBudget(platform::MemoryUsed() + room);
        // With little room this call may fail. The error is ignored, because what counts is that
        // the next call, with the old budget restored, still gives the right width.
        RTIgnoreErrors([&] { PDFontGetWidthObj(font); }); // the font program is evicted meanwhile
        platform::SetMemoryBudget(budget);
        EXPECT_EQ(FixedRound(PDFontGetWidthObj(font)->byCode['A'].InEms() * 1000), 722);
    }
}

// --- Fonts that documents don't bring along ---------------------------------------------

TEST_F(BoundFonts, ResembleWhatIsMissing) {
    // In /Flags, 1 stands for a fixed pitch, 2 for serifs, 32 for a nonsymbolic font and 64 for
    // italics. So 34 asks for a font with serifs, 98 for an italic one with serifs and 33 for one
    // with a fixed pitch. Where the name itself tells the weight or the family, as in
    // Unheard-Roman or Times-Roman, it outweighs a large /StemV.
    const std::pair<const char*, const char*> cases[] = {
        {"/BaseFont /Helvetica", "NimbusSans-Regular"},
        {"/BaseFont /ArialMT", "NimbusSans-Regular"},
        {"/BaseFont /Arial,BoldItalic", "NimbusSans-BoldItalic"},
        {"/BaseFont /TimesNewRomanPS-BoldMT", "NimbusRoman-Bold"},
        {"/BaseFont /ABCDEF+TimesNewRomanPSMT", "NimbusRoman-Regular"},
        {"/BaseFont /CourierNewPS-ItalicMT", "NimbusMonoPS-Italic"},
        {"/BaseFont /Symbol", "StandardSymbolsPS"},
        {"/BaseFont /ZapfDingbats", "D050000L"},
        {"/BaseFont /MonotypeSorts", "D050000L"},
        {"/BaseFont /ArialNarrow-Bold", "NimbusSansNarrow-Bold"},
        {"/BaseFont /BookAntiqua", "P052-Roman"},
        {"/BaseFont /Unheard /FontDescriptor << /Flags 34 >>", "NimbusRoman-Regular"},
        {"/BaseFont /Unheard /FontDescriptor << /Flags 98 /StemV 140 >>", "NimbusRoman-BoldItalic"},
        {"/BaseFont /Unheard /FontDescriptor << /Flags 33 >>", "NimbusMonoPS-Regular"},
        {"/BaseFont /Unheard-Black /FontDescriptor << /Flags 32 /ItalicAngle -12 >>",
         "NimbusSans-BoldItalic"},
        {"/BaseFont /Unheard-BdIt", "NimbusSans-BoldItalic"},
        {"/BaseFont /Unheard-Roman /FontDescriptor << /Flags 32 /StemV 120 >>", "NimbusSans-Regular"},
        {"/BaseFont /UnheardRoman-Book", "NimbusRoman-Regular"},
        {"/BaseFont /Unheard /FontDescriptor << /StemV 141 /FontBBox [0 0 941 700] >>", "NimbusSans-Regular"},
        {"/BaseFont /Times-Roman /FontDescriptor << /StemV 111 >>", "NimbusRoman-Regular"},
        {"/BaseFont /UnheardGothic /FontDescriptor << /Flags 33 >>", "NimbusMonoPS-Regular"},
        {"/BaseFont /MonotypeUnheard", "NimbusSans-Regular"},
        {"/BaseFont /CMBX10", "NimbusRoman-Bold"},
        {"/BaseFont /ABCDEF+DejaVuSans,Bold", "DejaVuSans-Bold"}, // it is installed
        {"", "NimbusSans-Regular"},
    };
    for (auto [entries, name] : cases) {
        PDFont* font = Font("/Subtype /TrueType " + std::string(entries));
        // The test stops here if nothing was found, because the next line uses the pointer.
        ASSERT_TRUE(PDFontGetRef(font));
        EXPECT_EQ(PDFontGetRef(font)->Name(), name) << entries;
        EXPECT_TRUE(PDFontWasFauxed(font));
    }
}

TEST_F(BoundFonts, KeepToTheDocumentsWidths) {
    std::string widths;
    // The widths run through 300 to 900, so that some are narrower and some wider than the
    // substitute's glyphs. A is code 65, and 65 % 7 is 2, so its width is 500.
    for (int code = 'A'; code <= 'z'; code++) widths += std::to_string(300 + code % 7 * 100) + " ";
    PDFont* font =
        Font("/Subtype /TrueType /BaseFont /Unheard /Encoding /WinAnsiEncoding /FirstChar 65 /Widths [" +
             widths + "]");
    const FSFontRef& ref = *PDFontGetRef(font);
    for (char code = 'A'; code <= 'z'; code++) {
        const FSFontRef::Glyph glyph = Find(font, {&code, 1});
        const Fixed natural = ref.Program(glyph).Advance(glyph.number);
        const Fixed fitted = FixedMul(natural, ref.MatrixFor(glyph, kIdentity).a);
        const Fixed wanted = PDFontGetWidthObj(font)->byCode[int(code)].InEms();
        // A difference below 1/50 em is left uncorrected, so the glyph may be wider than wanted by
        // that much.
        EXPECT_LE(fitted, wanted + kFixedOne / 50) << code;
        // Scales are rounded down to a multiple of 1/64, which can make a glyph slightly too
        // narrow; 1/40 em leaves room for this. A glyph that would have to grow a lot stays below
        // the wanted width, because stretching is limited. Then it must at least keep its natural
        // width.
        EXPECT_GE(fitted, std::min(natural, wanted - kFixedOne / 40)) << "no narrower than it has to be";
    }
}

// Which font replaces a Japanese one depends on the machine.
TEST_F(BoundFonts, SlantTheirSubstitutesOnlyIfTheseAreUpright) {
    PDFont* font = Font("/Subtype /Type0 /Encoding /Identity-H /DescendantFonts [<< /Subtype /CIDFontType0"
                        " /BaseFont /Unheard-Italic /CIDSystemInfo << /Registry (Adobe) /Ordering (Japan1)"
                        " /Supplement 2 >> >>]");
    // Identity-H makes this CID 34, which is the letter A in the Japan1 collection.
    const FSFontRef::Glyph letter = Find(font, {"\0\x22", 2});
    const std::string& name = PDFontGetRef(font)->Program(letter).Rec().name;
    const bool isItalic = name.find("Italic") != name.npos || name.find("Oblique") != name.npos;
    // The matrix has a slant exactly if the name of the chosen program does not say that it is
    // italic already.
    EXPECT_EQ(PDFontGetRef(font)->MatrixFor(letter, kIdentity).c == 0, isItalic) << name;
}

TEST_F(BoundFonts, OfTheStandardAreMadeNarrowerButNotWider) {
    PDFont* font = Font("/Subtype /Type1 /BaseFont /Courier /FirstChar 65 /Widths [300 900]");
    // The glyphs of Courier are all 600 wide, so a width of 300 halves A. For B, 900 would need a
    // scale of 1.5, but substitutes for the standard fonts are limited to a scale of 1.
    EXPECT_EQ(PDFontGetRef(font)->MatrixFor(Find(font, "A"), kIdentity).a, kFixedHalf);
    EXPECT_EQ(PDFontGetRef(font)->MatrixFor(Find(font, "B"), kIdentity).a, kFixedOne);
}

TEST_F(BoundFonts, ThatAreInstalledKeepTheNumbersOfTheirGlyphs) {
    auto font = [&](const char* name) {
        return Font(
            "/Subtype /Type0 /Encoding /Identity-H /DescendantFonts [<< /Subtype /CIDFontType2 /BaseFont /" +
            std::string(name) + " >>]");
    };
    // The two bytes form the CID 0x0301. The installed font has the very name that the document
    // asks for, so the CID is taken as its glyph number.
    EXPECT_EQ(Glyph(font("DejaVuSans"), "\3\1"), 0x301);
    // The prefix marks a subset, so the CID says nothing about the glyphs of the installed font.
    // Without a ToUnicode map the character is unknown as well, and no glyph is found.
    EXPECT_EQ(Glyph(font("ABCDEF+DejaVuSans"), "\3\1"), -1) << "a subset has numbers of its own";
}

TEST_F(BoundFonts, ShowTheMarksOfLists) {
    PDFont* font = Font("/Subtype /TrueType /BaseFont /ABCDEF+Wingdings /Encoding /WinAnsiEncoding");
    const FSFontRef::Glyph tick = Find(font, "\xFC");
    // Any installed font may supply the tick, so the expected number is asked from the program
    // that was chosen. WinAnsiEncoding would make 0xFC a letter, but in Wingdings the code is a
    // tick.
    EXPECT_EQ(tick.number, PDFontGetRef(font)->Program(tick).ByUnicode(U'✓'));

    const LumObj dict = Parse("<< /Subtype /Type0 /Encoding /Identity-H /DescendantFonts"
                              " [<< /Subtype /CIDFontType2 /BaseFont /SymbolMT >>] >>");
    // The text is the private character U+F0B7. Its last byte, 0xB7, is the code of the bullet in
    // Symbol.
    LumDictPut(dict, RTAtomFromString("ToUnicode"), Stream("1 beginbfchar <0078> <F0B7> endbfchar"));
    // The literal is a zero byte followed by the letter x, that is, the code 0x0078.
    EXPECT_EQ(GlyphName(Font(dict), {"\0x", 2}), "bullet");
}

TEST_F(BoundFonts, ShowTheTextOfCodesWithoutAnEncoding) {
    const LumObj dict =
        Parse("<< /Subtype /TrueType /BaseFont /AAAAAA+Lost /FontDescriptor << /Flags 4 >> >>");
    // Code 2 stands for the two characters f and i. They are looked up as the single ligature
    // U+FB01, which is why one glyph named fi is expected.
    LumDictPut(dict, RTAtomFromString("ToUnicode"),
               Stream("4 beginbfchar <01> <0041> <02> <00660069> <03> <0416> <04> <4E9C> endbfchar"));
    PDFont* font = Font(dict);
    EXPECT_EQ(GlyphName(font, "\1"), "A");
    EXPECT_EQ(GlyphName(font, "\2"), "fi");
    EXPECT_EQ(GlyphName(font, "\3"), "afii10024");
}

TEST_F(BoundFonts, ReplaceProgramsThatAreOfNoUse) {
    const std::vector<uint8_t> rubbish(5000, 0x55);
    PDFont* font = Font("/Subtype /TrueType /BaseFont /Georgia", "/Flags 34", atom::FontFile2, rubbish);
    ASSERT_TRUE(PDFontGetRef(font));
    EXPECT_EQ(PDFontGetRef(font)->Name(), "NimbusRoman-Regular");
    // The font still counts as embedded, because the document has a program for it, even if
    // another one is used.
    EXPECT_TRUE(PDFontIsEmbedded(font));
    EXPECT_EQ(GlyphName(font, "A"), "A");

    font = Font("/Subtype /TrueType /BaseFont /Georgia /Encoding /WinAnsiEncoding", "/Flags 34",
                atom::FontFile2, TrueTypeWith({{3, 1, 'A'}}));
    EXPECT_EQ(Glyph(font, "A"), 1);
    // The embedded program has only A and B, so G is taken from a substitute while A keeps its own
    // glyph.
    EXPECT_EQ(GlyphName(font, "G"), "G");
}

TEST_F(BoundFonts, ReplaceProgramsThatWereDamagedOnTheirWay) {
    const std::vector<uint8_t> program = TrueTypeWith({{3, 1, 'A'}});
    std::string hex;
    for (uint8_t byte : program) hex += "0123456789abcdef"[byte >> 4], hex += "0123456789abcdef"[byte & 15];
    // The last digit is spoiled, so that the filter fails only at the very end of the data.
    hex.back() = '!';
    // If /Length1 is the size of the program, the embedded program is still used. If it promises
    // one byte more than that, a substitute takes its place.
    for (const size_t lost : {0, 1}) {
        const LumObj dict =
            Parse("<< /Subtype /TrueType /BaseFont /Georgia /FontDescriptor << /Flags 34 >> >>");
        LumDictPut(LumDictGet(dict, atom::FontDescriptor), atom::FontFile2,
                   Stream(hex, "/Filter /AHx /Length1 " + std::to_string(program.size() + lost)));
        PDFont* font = Font(dict);
        // Called only for its effect: binding the font decides whether a substitute is needed.
        PDFontGetRef(font);
        EXPECT_EQ(PDFontWasFauxed(font), lost != 0);
    }
}

TEST_F(BoundFonts, ShowAnotherProgramUntilTheirsArrives) {
    const auto program = ReadFile("/usr/share/fonts/type1/urw-base35/D050000L.t1");
    std::string hex;
    for (uint8_t byte : program) hex += "0123456789abcdef"[byte >> 4], hex += "0123456789abcdef"[byte & 15];
    TestFile text;
    // The length includes the > that ends the hexadecimal data.
    text.Add({{1, "<< /Length " + std::to_string(hex.size() + 1) + " /Filter /ASCIIHexDecode >> stream\n" +
                      hex + ">\nendstream"},
              {2, "<< /Type /Font /Subtype /Type1 /BaseFont /Late /FontDescriptor << /FontFile 1 0 R >> >>"}},
             "/Root 2 0 R");
    source = {.text = text.text, .length = int32_t(text.text.size())};
    RTFile* file = RTFileOpen(&served, nullptr, kFileRead);
    LumDoc* arriving = LumNewDoc(true);
    LumDocOpen(arriving, RTFileStmRdOpen(file, 1024), nullptr, false, 0, 0);
    PDDocFonts* list = PDDocNewFontList(nullptr, arriving);
    PDFont* font = PDDocGetFont(list, LumDocGetRoot(arriving));
    EXPECT_TRUE(PDFontIsEmbedded(font));
    // The loop below relies on this: reading a part of the file that is still on its way has to
    // raise an error.
    RTFileRaiseIfBusy(file, true);
    const auto widthOfA = [&] { return FixedRound(PDFontGetWidthObj(font)->byCode['a'].InEms() * 1000); };

    EXPECT_EQ(GlyphName(font, "a"), "a");
    EXPECT_TRUE(PDFontWasFauxed(font));
    EXPECT_STREQ(PDFontGetGlyphNames(font)['a'], "a");
    // Until the program is there, names, widths and characters all come from the substitute.
    EXPECT_EQ(widthOfA(), 556);
    EXPECT_EQ(PDFontGetXlateTable(font)['a'], 'a');
    int waits = 0;
    // Each failed attempt delivers another part of the file, until the program can be read. The
    // limit turns a source that never finishes into a failure instead of an endless loop.
    while (RTTry([&] { PDFontExtractEmbeddedFont(font, 0, nullptr, 0); }) == kErrorNotThereYet) {
        ASSERT_LT(++waits, 1000);
        source.Deliver();
    }
    // Without any wait, the program would have been there from the start, and the checks above
    // would prove nothing.
    EXPECT_GT(waits, 0);
    // The same PDFont must now drop everything that it took from the substitute. Its code for a
    // shows the glyph a60, which has another width and no character in the table.
    EXPECT_EQ(GlyphName(font, "a"), "a60");
    EXPECT_FALSE(PDFontWasFauxed(font));
    EXPECT_EQ(widthOfA(), 789);
    EXPECT_STREQ(PDFontGetGlyphNames(font)['a'], "a60");
    EXPECT_EQ(PDFontGetXlateTable(font)['a'], -1);
    // The font list goes before the document that it reads from, and the document before its file.
    PDDocDisposeFontList(list);
    LumDocClose(arriving);
    RTFileClose(file);
}

} // namespace
