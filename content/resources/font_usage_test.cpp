/*
 * Tests the record of character codes shown with each font, and the separate record of the kinds
 * of Japanese characters. Both are looked up by font index, and each has a clear call of its own.
 */
#include "content/resources/font_usage.h"

#include "content/test_page.h"

namespace {

using FontUsage = PageTest;

TEST_F(FontUsage, NotesCodesByFont) {
    PDFontUsage usage;
    usage.Mark(3, reinterpret_cast<const uint8_t*>("abba"), 4);
    // As an unsigned byte, \xFF is code 255, the highest index that the codes must be able to
    // hold.
    usage.Mark(5, reinterpret_cast<const uint8_t*>("\xFF"), 1);
    const PDFontUsage::Codes& codes = *usage.Find(3);
    // Codes are flags, not counts: the four bytes of "abba" set two of them.
    EXPECT_EQ(std::count(codes.begin(), codes.end(), true), 2);
    EXPECT_TRUE(codes['a'] && (*usage.Find(5))[255]);
    EXPECT_EQ(usage.Find(4), nullptr);
    usage.Clear();
    EXPECT_EQ(usage.Find(3), nullptr);
}

TEST_F(FontUsage, TellsKindsOfJapaneseCharacters) {
    auto font = [&](const std::string& encoding, RTAtom collection) {
        const std::string name = RTAtomGetString(collection); // registry and ordering
        const size_t hyphen = name.find('-');
        const LumObj dict = Parse("<< /Type /Font /Subtype /Type0 /BaseFont /X /Encoding /" + encoding +
                                  " /DescendantFonts [ << /Type /Font /Subtype /CIDFontType0 /BaseFont /X "
                                  "/CIDSystemInfo << /Registry (" +
                                  name.substr(0, hyphen) + ") /Ordering (" + name.substr(hyphen + 1) +
                                  ") /Supplement 0 >> >> ] >>");
        return PDDocFontsGet(fonts, PDFontCreateFromLumObj(fonts, dict, kNoAtom));
    };
    PDFontUsage usage;
    auto mark = [&](int index, const char* text, const PDFont* which) {
        usage.MarkJapanese(index, reinterpret_cast<const uint8_t*>(text), int(strlen(text)), which);
        return usage.FindJapanese(index).kinds;
    };
    const PDFont* japanese = font("90ms-RKSJ-H", atom::Japan1);
    EXPECT_EQ(mark(1, "\x82\xA0", japanese), PDJapaneseUse::kDoubleByte);
    // The kinds of one index add up. This text has only single-byte characters, and kDoubleByte
    // remains from the call before.
    EXPECT_EQ(mark(1, "a\xB1", japanese), PDJapaneseUse::kDoubleByte | PDJapaneseUse::kSingleByte);
    // Indexes 2 and 3 are fresh, so a result of 0 shows that these fonts record nothing.
    EXPECT_EQ(mark(2, "a", font("90ms-RKSJ-H", atom::Korea1)), 0);
    EXPECT_EQ(mark(3, "a", font("90pv-RKSJ-H", atom::Japan1)), 0);
    usage.ClearJapanese();
    EXPECT_EQ(usage.FindJapanese(1).kinds, 0);
}

} // namespace
