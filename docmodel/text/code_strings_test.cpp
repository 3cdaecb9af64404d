/*
 * Checks the conversion of strings with two small CMaps built in memory, and the choice of
 * substitutes with documents built from text. The characters that the first CMap yields are the
 * codes that the second one reads, so the ranges and the two-byte length must agree in both. Only
 * the tests of fonts open documents, so only they use ModelTest to start the core.
 */
#include "docmodel/text/code_strings.h"

#include "docmodel/test_model.h"
#include "fonts/cmap/cmap.h"
#include "objects/document.h"

namespace {

// Characters() maps the letters a to z to the characters 1 to 26, and A to Z to the characters 300 to 325.
// Codes() maps the characters from 1 on to the codes "a", "b" and so on, and those from 300 on to the codes
// "a0", "a1" and so on of font 1.
std::shared_ptr<const PDCMap> Characters() {
    PDCMapBuilder builder;
    builder.Add('A', 'Z', 1, PDCode::kCID, 300, 2);
    builder.Add('a', 'z', 1, PDCode::kCID, 1, 2);
    return builder.Finish();
}
std::shared_ptr<const PDCMap> Codes() {
    PDCMapBuilder builder;
    builder.Add(1, 26, 2, PDCode::kCode, 'a', 1);
    builder.SetFont(1);
    // The first value holds "a0" as one number with the high byte first, so character 301, one
    // further, gives "a1".
    builder.Add(300, 325, 2, PDCode::kCode, 'a' << 8 | '0', 2);
    return builder.Finish();
}

TEST(CodeStrings, GoThroughOneOrTwoTables) {
    const auto characters = Characters(), codes = Codes();
    // B is character 301, which is 01 2D. The length is given because the expected text starts
    // with a zero byte.
    EXPECT_EQ(PDEncodeXLateString(*characters, nullptr, "aB"), std::string("\0\1\1\x2D", 4));
    EXPECT_EQ(PDEncodeXLateString(*characters, codes.get(), "abAz"), "aba0z");
    EXPECT_EQ(PDEncodeXLateString(*characters, codes.get(), ""), "");
}

TEST(CodeStrings, FallIntoPiecesByFontAndSize) {
    const auto characters = Characters(), codes = Codes();
    std::string_view text = "abcABz";
    std::string pieces, piece;
    while (!text.empty()) {
        const int font = PDEncodeDecodeString(*characters, codes.get(), &text, 2, &piece);
        pieces += std::to_string(font) + piece + " ";
    }
    // The room of 2 ends the first piece after "ab". The two bytes of "a0" fill a piece alone, and
    // the return to font 0 separates "z" from "a1".
    EXPECT_EQ(pieces, "0ab 0c 1a0 1a1 0z ");
}

using CompositeFonts = ModelTest;

TEST_F(CompositeFonts, TellWhatCanStandInForThem) {
    const struct {
        std::string encoding, ordering;
        bool needsRoman;
        RTAtom key;
    } cases[] = {{"83pv-RKSJ-H", "Japan1", true, atom::Proportional},
                 {"ETen-B5-V", "CNS1", false, atom::Alphabetic},
                 {"Identity-H", "Identity", true, atom::Default}};
    for (const auto& each : cases) {
        const PDDocPtr doc(Open(FileText(
            {{1, "<< /Pages 2 0 R >>"},
             {2, "<< /Type /Page >>"},
             {3, "<< /Subtype /Type0 /Encoding /" + each.encoding + " /DescendantFonts [4 0 R] >>"},
             {4, "<< /CIDSystemInfo << /Registry (Adobe) /Ordering (" + each.ordering + ") >> >>"}})));
        // The page doesn't refer to the font, so it is fetched by its object, number 3.
        const PDFont* font =
            PDDocGetFont(PDDocGetFonts(doc.get()), LumDocGetObject(PDDocGetLumDoc(doc.get()), 3));
        EXPECT_EQ(PDEncodeNeedsRomanSubstFont(font), each.needsRoman);
        EXPECT_EQ(PDEncodeGetPropRomanKey(font), each.key);

        const std::string name = "Adobe-" + each.ordering + "-H-Host";
        const auto length = int32_t(name.size());
        char buffer[40] = "";
        // This size is one byte too small, so the buffer must stay empty while the length is still
        // returned.
        EXPECT_EQ(PDEncodeGetSubstCMapName(font, "Host", buffer, length + 1), length);
        EXPECT_STREQ(buffer, "");
        PDEncodeGetSubstCMapName(font, "Host", buffer, length + 2);
        EXPECT_EQ(buffer, name);
    }
}

} // namespace
