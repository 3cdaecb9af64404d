/*
 * Tests whole conversions through the public functions, and single glyphs through ConvertGlyph.
 * Convert runs a font and gathers the written chunks in a string. RealFonts compares installed
 * fonts with their converted form as FreeType sees both, and damages one at random. The small
 * tests write their inputs as text: Code turns words into bytes, Index packs byte strings, and
 * SmallFont builds a font from both.
 */
#include "print/compact/compact_converter.h"
#include "print/compact/type2_converter.h"

#include <ft2build.h>
#include FT_FREETYPE_H
#include FT_OUTLINE_H
#include FT_TRUETYPE_TABLES_H
#include <gtest/gtest.h>

#include <map>
#include <random>
#include <set>
#include <sstream>

namespace {

using Data = std::vector<uint8_t>;

struct Converted {
    CFFError error;
    std::string text;
};

Converted Convert(const Data& font, int lenIV = 4, bool hex = false, bool eexec = true, int type = 1,
                  bool anyKeyOrder = false) {
    // The lambdas capture nothing, so that they convert to plain function pointers; the string
    // comes back through the client data. The limit is the chunk size given to CFFConvOpen below.
    const auto append = [](const uint8_t* bytes, uint16_t count, bool, void* text) {
        EXPECT_LE(count, 2046);
        static_cast<std::string*>(text)->append(reinterpret_cast<const char*>(bytes), count);
    };
    const auto allocate = [](void** block, size_t size) {
        return size ? (*block = malloc(size)) != nullptr : (free(*block), true);
    };
    Converted result;
    CFFConvState* state;
    result.error = CFFConvOpen(font.data(), font.size(), &state, append, allocate, 2046, &result.text);
    if (!result.error && anyKeyOrder) CFFConvAcceptAnyKeyOrder(state);
    if (!result.error) result.error = CFFConvWriteType1(state, 0, lenIV, hex, eexec, type);
    CFFConvClose(&state);
    return result;
}

// --- Real fonts, read by FreeType --------------------------------------------------------------

class RealFonts : public testing::Test {
protected:
    RealFonts() { FT_Init_FreeType(&library); }
    // This also closes the faces that are still open, such as those the tests get from Open.
    ~RealFonts() override { FT_Done_FreeType(library); }

    FT_Face Open(const std::string& name) {
        FT_Face face = nullptr;
        FT_New_Face(library, ("/usr/share/fonts/opentype/urw-base35/" + name + ".otf").c_str(), 0, &face);
        return face;
    }
    static Data CompactPart(FT_Face face) {
        FT_ULong length = 0;
        // With no buffer and a length of 0, FreeType only stores the table's length, which sizes
        // the buffer for the second call.
        FT_Load_Sfnt_Table(face, FT_MAKE_TAG('C', 'F', 'F', ' '), 0, nullptr, &length);
        Data data(length);
        FT_Load_Sfnt_Table(face, FT_MAKE_TAG('C', 'F', 'F', ' '), 0, data.data(), &length);
        return data;
    }
    static std::vector<long> Shape(FT_Face face, FT_UInt glyph) {
        // Unscaled loading gives whole font units, so outlines can be compared exactly. A glyph
        // that fails to load gives an empty list, which equals no loaded one, since those start
        // with the width.
        if (FT_Load_Glyph(face, glyph, FT_LOAD_NO_SCALE)) return {};
        std::vector<long> numbers = {face->glyph->advance.x};
        for (const FT_Vector& point :
             std::span(face->glyph->outline.points, size_t(face->glyph->outline.n_points)))
            numbers.insert(numbers.end(), {point.x, point.y});
        return numbers;
    }

    FT_Library library;
};

TEST_F(RealFonts, KeepAllTheirOutlinesAndWidths) {
    bool hex = false;
    for (const char* name : {"C059-Roman", "D050000L", "NimbusMonoPS-Bold", "NimbusRoman-Italic",
                             "NimbusSans-Regular", "NimbusSansNarrow-Oblique", "P052-BoldItalic",
                             "StandardSymbolsPS", "URWBookman-Demi", "Z003-MediumItalic"}) {
        const Data compact = CompactPart(Open(name));
        FT_Face original;
        ASSERT_EQ(FT_New_Memory_Face(library, compact.data(), FT_Long(compact.size()), 0, &original), 0)
            << name;
        auto [error, text] = Convert(compact, 4, hex = !hex);
        ASSERT_EQ(error, kCFFDone) << name;
        // FreeType recognizes a Type 1 font by this beginning. The face reads `text` in place, so
        // the string must stay unchanged while the face is open.
        text = "%!PS-AdobeFont-1.0\n" + text;
        FT_Face converted;
        ASSERT_EQ(FT_New_Memory_Face(library, reinterpret_cast<const FT_Byte*>(text.data()),
                                     FT_Long(text.size()), 0, &converted),
                  0);
        ASSERT_EQ(converted->num_glyphs, original->num_glyphs);
        for (FT_UInt glyph = 0; glyph < original->num_glyphs; glyph++) {
            char glyphName[128];
            FT_Get_Glyph_Name(original, glyph, glyphName, sizeof glyphName);
            // Glyphs are matched by name, so the converted font may have them in another order.
            ASSERT_EQ(Shape(converted, FT_Get_Name_Index(converted, glyphName)), Shape(original, glyph))
                << name << " " << glyphName;
        }
        FT_Done_Face(converted);
        FT_Done_Face(original);
    }
}

TEST_F(RealFonts, ThatAreDamagedGiveErrorsAndNothingWorse) {
    const Data font = CompactPart(Open("StandardSymbolsPS"));
    std::mt19937 random(1);
    std::set<CFFError> errors;
    for (int round = 0; round < 150; round++) {
        // The fixed seed repeats the same damage in every run. Every tenth round cuts the font at
        // a random length. Then up to three bytes are overwritten, in odd rounds among the first
        // 150, in even rounds anywhere.
        Data damaged(font.begin(), round % 10 ? font.end() : font.begin() + long(random() % font.size()));
        for (int i = 0; i < 3 && !damaged.empty(); i++)
            damaged[random() % std::min<size_t>(damaged.size(), round % 2 ? 150 : SIZE_MAX)] =
                uint8_t(random());
        errors.insert(Convert(damaged).error);
    }
    EXPECT_GE(errors.size(), 5u);
}

// --- Small ones ----------------------------------------------------------------------------------

const std::map<std::string, int> kOperators = {
    {"hstem", 1},     {"vstem", 3},     {"vmoveto", 4},  {"rlineto", 5},  {"hlineto", 6},
    {"closepath", 9}, {"callsubr", 10}, {"return", 11},  {"hsbw", 13},    {"endchar", 14},
    {"hintmask", 19}, {"cntrmask", 20}, {"rmoveto", 21}, {"hmoveto", 22}, {"vstem3", 0xC01},
    {"seac", 0xC06},  {"add", 0xC0A},   {"div", 0xC0C},  {"hflex", 0xC22}};

// Encodes a glyph program or a dictionary. `text` has operators, integers up to 107, fractions, and "#" with
// hexadecimal bytes.
Data Code(const std::string& text) {
    Data code;
    std::istringstream words(text);
    for (std::string word; words >> word;) {
        if (kOperators.contains(word)) {
            if (kOperators.at(word) > 0xFF) code.push_back(12);
            code.push_back(uint8_t(kOperators.at(word)));
        } else if (word[0] == '#') {
            // Raw bytes stand for what has no name in the table: #8F07 is the number 4 and
            // operator 7.
            for (size_t i = 1; i < word.size(); i += 2)
                code.push_back(uint8_t(std::stoi(word.substr(i, 2), nullptr, 16)));
        } else if (word.find('.') != word.npos) {
            // Only the part after the point is stored, so a fraction must lie from 0 to below 1:
            // 0.5 becomes 255 0 0 128 0.
            const auto fraction = uint16_t(std::lround(std::stod(word) * 65536));
            code.insert(code.end(), {255, 0, 0, uint8_t(fraction >> 8), uint8_t(fraction)});
        } else {
            code.push_back(uint8_t(std::stoi(word) + 139));
        }
    }
    return code;
}

Data Index(const std::vector<Data>& entries) {
    Data index = {0, uint8_t(entries.size()), 1, 1};
    // Each offset is the previous one plus the entry's size: sizes 2 and 3 give 1, 3 and 6.
    // One-byte offsets limit the entries to 254 bytes together.
    for (const Data& entry : entries) index.push_back(uint8_t(index.back() + entry.size()));
    for (const Data& entry : entries) index.insert(index.end(), entry.begin(), entry.end());
    return entries.empty() ? Data{0, 0} : index;
}

TEST(Glyphs, BecomeWhatType1Has) {
    // With two subroutines the bias is 107, so -107 calls the first and -106 the second, which
    // calls itself without end.
    const Data subrs = Index({Code("rlineto return"), Code("-106 callsubr")});
    const compact::T2Font font = {{subrs, 0}, {}, 60, 40};
    // In the first case rmoveto takes two operands, so the 7 before them is the width, added to
    // 40. A stem counts from the end of the previous one: 1 2 3 4 puts the second at 1 + 2 + 3 =
    // 6, and mask #40 selects just that one. For hflex the reference point is 1 + 2 + 4 = 7 to the
    // right, -6 leads back to the first control point, and the curve ends at 9 + 25 = 34.
    const struct {
        const char *type2, *type1, *lastSubr = nullptr;
    } cases[] = {
        {"7 1 2 rmoveto 3 4 5 hlineto 6 vmoveto endchar",
         "0 47 hsbw 1 2 rmoveto 3 hlineto #8F07 5 hlineto closepath 6 vmoveto endchar"},
        {"1 2 -107 callsubr endchar", "0 60 hsbw 0 hmoveto 1 2 rlineto closepath endchar"},
        {"9 hmoveto 3 hlineto hlineto endchar", "0 60 hsbw 9 hmoveto 3 hlineto closepath endchar"},
        {"0.5 0.3333 rmoveto endchar", "0 60 hsbw 5 10 div 1 3 div rmoveto endchar"},
        {"1 2 65 66 endchar", "0 60 hsbw 0 1 2 65 66 seac"},
        {"1 2 3 4 hstem hintmask #80 5 hmoveto hintmask #40 endchar",
         "0 60 hsbw 1 2 hstem 5 hmoveto 5 4 callsubr endchar", "6 4 hstem"},
        {"1 2 3 2 3 2 cntrmask #E0 endchar", "0 60 hsbw 1 2 6 2 11 2 vstem3 endchar"},
        {"9 hmoveto 1 2 3 4 5 6 7 hflex endchar",
         "0 60 hsbw 9 hmoveto 1 callsubr 7 hmoveto 2 callsubr -6 hmoveto 2 callsubr 2 3 rmoveto 2 callsubr 4 "
         "hmoveto 2 callsubr "
         "5 hmoveto 2 callsubr 6 -3 rmoveto 2 callsubr 7 hmoveto 2 callsubr 50 34 0 0 callsubr closepath "
         "endchar"},
    };
    for (const auto& [type2, type1, lastSubr] : cases) {
        type1::Programs programs;
        compact::ConvertGlyph(font, Code(type2), &programs);
        EXPECT_TRUE(std::ranges::equal(programs.glyphs[0], Code(type1))) << type2;
        // Subroutines 0 to 4 are expected in every result, so the first one that a glyph adds is
        // number 5.
        EXPECT_TRUE(lastSubr ? std::ranges::equal(programs.subrs[5], Code(lastSubr))
                             : programs.subrs.Count() == 5)
            << type2;
    }

    // "1 hmoveto" ends without endchar, "0 callsubr" asks for entry 107 of two, and the last text
    // is 49 numbers, one more than fit.
    const std::pair<std::string, CFFError> faults[] = {{"1 hmoveto", kCFFBadOperator},
                                                       {"return", kCFFBadOperator},
                                                       {"1 2 add endchar", kCFFBadOperator},
                                                       {"callsubr", kCFFFewOperands},
                                                       {"0 callsubr", kCFFBadEntry},
                                                       {"-106 callsubr", kCFFNestedTooDeep},
                                                       {"#" + std::string(98, '8'), kCFFStackFull}};
    for (const auto& [type2, error] : faults) {
        type1::Programs programs;
        try {
            compact::ConvertGlyph(font, Code(type2), &programs);
            ADD_FAILURE() << type2;
        } catch (const CFFError thrown) {
            EXPECT_EQ(thrown, error) << type2;
        }
    }
}

// Returns a compact font with three glyphs. Its charset (format 2) is at offset 60, the glyphs at 70, and the
// Private dictionary at 90.
Data SmallFont(const std::string& top, const std::string& privateDict = "") {
    const std::string name = "A (font", notice = "a) quit";
    const Data values = Code(privateDict);
    Data font = {1, 0, 4, 1};
    // Fills with zeros up to `at`, or just appends if the font is already longer. A `top` of more
    // than 18 bytes would therefore push the charset away from offset 60.
    const auto add = [&](size_t at, const Data& part) {
        font.resize(std::max(at, font.size()));
        font.insert(font.end(), part.begin(), part.end());
    };
    add(0, Index({{name.begin(), name.end()}}));
    add(0, Index({Code(top + " 60 #0F 70 #11 " + std::to_string(values.size()) + " 90 #12")}));
    add(0, Index({{notice.begin(), notice.end()}}));
    add(0, Index({}));
    // One range of two strings, 34 and 35, which are the standard names A and B.
    add(60, Code("#0200220001"));
    add(70, Index({Code("endchar"), Code("endchar"), Code("endchar")}));
    add(90, values);
    return font;
}

TEST(Dictionaries, BecomeThoseOfType1) {
    // #1C0187 is 391, the first number after the standard strings, and so the notice. Arrays hold
    // differences: -9 9 means -9 and 0, and 5 5 means 5 and 10. Without encryption the text can be
    // searched, and with no extra bytes a glyph has the 4 bytes of "0 0 hsbw endchar".
    const auto [error, text] = Convert(
        SmallFont("#1C0187 #01 #1E0A5F #0C02", "-9 9 #06 80 #0B 70 10 10 #0C0D 5 5 #0C0C"), -1, false, false);
    ASSERT_EQ(error, kCFFDone);
    for (const char* part :
         {"/Notice (a\\) quit) readonly def\r\n/ItalicAngle 0.5 def\r\n",
          "/FontName /A__font def\r\n/FontType 1 def\r\n", "/PaintType 0 def\r\n",
          "/Encoding StandardEncoding def\r\n", "/BlueValues [ -9 0 ] |-", "/StemSnapH [ 5 10 ] |-",
          "{pop [80 90]} if |-", "/lenIV -1 def", "/Erode{\r\n10.5 ", "\n/A 4 -| ", "\n/B 4 -| "})
        EXPECT_NE(text.find(part), text.npos) << part;
    EXPECT_NE(Convert(SmallFont(""), 7, false, false, 2).text.find("/FontType 2 def"), text.npos);
    // A `lenIV` of 7 is expected to act like 4 here.
    EXPECT_EQ(Convert(SmallFont(""), 7).text, Convert(SmallFont(""), 4).text);
    // Key 5 belongs to the font dictionary and key 1 to FontInfo. Once any order is accepted, the
    // output must match that of the right order.
    EXPECT_EQ(Convert(SmallFont("0 0 9 9 #05 1 #01"), 4, false, true, 1, true).text,
              Convert(SmallFont("1 #01 0 0 9 9 #05")).text);

    Data later = SmallFont("");
    later[0] = 2;
    // 49 bytes are one short of the minimum, A and B have no expert codes, and the last real
    // number has 16 digits where 14 characters are allowed.
    const std::pair<Data, CFFError> faults[] = {{Data(49, 1), kCFFTooShort},
                                                {later, kCFFVersion},
                                                {SmallFont("0 0 9 9 #05 1 #01"), kCFFKeyOrder},
                                                {SmallFont("0 0 9 #05"), kCFFFewOperands},
                                                {SmallFont("1 #10"), kCFFNotExpert},
                                                {SmallFont("3 #0C06"), kCFFBadType},
                                                {SmallFont("", "5"), kCFFLooseOperands},
                                                {SmallFont("#1E1111111111111111 #0C02"), kCFFLongReal}};
    for (const auto& [font, fault] : faults) EXPECT_EQ(Convert(font).error, fault);
}

} // namespace
