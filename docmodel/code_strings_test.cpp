/*
 * Checks the translation of texts through one or two small code tables, whole and piece by piece.
 * The first table turns letters into two-byte characters, the second turns those into the codes of
 * font 0 or font 1.
 */
#include "docmodel/code_strings.h"

#include "content/cmap/cmap.h"

#include <gtest/gtest.h>

namespace {

// Bytes become characters, capitals from 300 on; characters from 300 on belong to font 1 and get the
// codes "a0"...
std::shared_ptr<const PDCMap> Characters() {
    PDCMapBuilder builder;
    builder.Add('A', 'Z', 1, PDCode::kCID, 300, 2);
    builder.Add('a', 'z', 1, PDCode::kCID, 1, 2);
    return builder.Finish();
}
std::shared_ptr<const PDCMap> Codes() {
    PDCMapBuilder builder;
    builder.Add(1, 26, 2, PDCode::kCode, 'a', 1);
    // Applies to the ranges added after it, so 1 to 26 stay with font 0.
    builder.SetFont(1);
    builder.Add(300, 325, 2, PDCode::kCode, 'a' << 8 | '0', 2);
    return builder.Finish();
}

TEST(CodeStrings, GoThroughOneOrTwoTables) {
    const auto characters = Characters(), codes = Codes();
    // 'a' becomes 1, the bytes 00 01; 'B' becomes 301, which is 0x012D.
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
    // "c" no longer fits into the 2 bytes after "ab"; "a0" and "a1" fill a piece each; "z" returns
    // to font 0.
    EXPECT_EQ(pieces, "0ab 0c 1a0 1a1 0z ");
}

} // namespace
