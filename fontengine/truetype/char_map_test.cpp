/*
 * Looks up codes in small maps that are written as lists of 16-bit words. FontWithMap wraps such a
 * list in a font file with a single table, from which Select picks the map. The expected glyphs
 * cover the ends of ranges, the gaps between them and entries of 0, and a second test covers the
 * ways in which Select fails.
 */
#include "fontengine/truetype/char_map.h"

#include "fontengine/truetype/test_font.h"

#include <gtest/gtest.h>

namespace {

// The first list is the file header and directory, 28 bytes, and the second one the header of the
// table and the start of the map. Zeros fill the table up to its stated size, so `words` may leave
// out trailing zeros. The map's own length is 0, but Select skips it.
std::unique_ptr<FETTRec> FontWithMap(int format, const std::vector<int>& words) {
    TestFont::Bytes file;
    TestFont::Put16(&file, {1, 0, 1, 0, 0, 0, 'c' << 8 | 'm', 'a' << 8 | 'p', 0, 0, 0, 28, 0, 0x4000});
    TestFont::Put16(&file, {0, 1, 3, 1, 0, 12, format, 0, 0});
    TestFont::Put16(&file, words);
    file.resize(28 + 0x4000);
    return TestFont::Open(file);
}

// Returns a map in format 4 with segments of two codes each. The codes 10, 11, 20, 21 and so on are the
// glyphs 1, 2, 3, 4 and so on.
std::vector<int> Segments(int count) {
    std::vector<int> words = {2 * (count + 1), 0, 0, 0};
    for (int i = 1; i <= count; i++) words.push_back(10 * i + 1);
    words.insert(words.end(), {0xFFFF, 0});
    for (int i = 1; i <= count; i++) words.push_back(10 * i);
    words.push_back(0xFFFF);
    // The delta turns a code into its glyph: for i = 3, 30 - 25 = 5. The last segment's delta of 1
    // turns 0xFFFF into 0.
    for (int i = 1; i <= count; i++) words.push_back(-8 * i - 1);
    words.push_back(1);
    words.resize(words.size() + size_t(count) + 1);
    return words;
}

TEST(CharMap, FindsGlyphs) {
    std::vector<int> twoBytes(256);
    twoBytes[0x81] = 8; // uses the second range; all other bytes use the first one
    // For the code 0x41, the offset 10 leads from its own place to the entry 1, and the delta 5
    // makes this glyph 6.
    twoBytes.insert(twoBytes.end(), {0x41, 2, 5, 10, 0x40, 2, 0, 6, 1, 0, 70, 71});
    const struct {
        int format;
        std::vector<int> words;
        std::vector<std::pair<int, int>> glyphs; // by code
    } cases[] = {
        {0, {0x0102, 0x0304}, {{0, 1}, {3, 4}, {300, 0}}},
        {2, twoBytes, {{0x4100, 6}, {0x4200, 0}, {0x8140, 70}, {0x8141, 71}, {0x8142, 0}}},
        {4, Segments(3), {{10, 1}, {11, 2}, {12, 0}, {31, 6}, {40, 0}, {0xFFFF, 0}}},
        {4, Segments(500), {{10, 1}, {5001, 1000}, {4999, 0}, {2510, 501}}},
        // The glyphs are in an array. An entry of 0 stays 0.
        {4, {2, 0, 0, 0, 0xFFFF, 0, 0x40, 5, 2, 0, 9}, {{0x40, 0}, {0x41, 14}, {0x3F, 0}}},
        {6, {0x20, 2, 8, 9}, {{0x1F, 0}, {0x20, 8}, {0x21, 9}, {0x22, 0}}},
    };
    for (auto& one : cases) {
        const auto rec = FontWithMap(one.format, one.words);
        FECharMap map;
        ASSERT_EQ(map.Select(TTSTables(*rec), 3, 1), 0);
        for (auto [code, glyph] : one.glyphs)
            EXPECT_EQ(map.Glyph(uint16_t(code)), glyph) << "format " << one.format << " code " << code;
    }

    const auto rec = FontWithMap(2, twoBytes);
    FECharMap map;
    ASSERT_EQ(map.Select(TTSTables(*rec), 3, 1), 0);
    int used;
    map.Glyph(0x4141, &used);
    EXPECT_EQ(used, 1);
    map.Glyph(0x8141, &used);
    EXPECT_EQ(used, 2);
}

TEST(CharMap, SaysWhatIsMissing) {
    FECharMap map;
    EXPECT_EQ(map.Select(TTSTables(*FontWithMap(4, {})), 1, 0), kTTSNoCharMap);
    EXPECT_EQ(map.Select(TTSTables(*FontWithMap(12, {})), 3, 1), kTTSBadCharMap);
    // Select resets the map before it searches, so nothing is mapped after a failure.
    EXPECT_EQ(map.Glyph('A'), 0);
    EXPECT_THROW(map.Select(TTSTables(*TestFont::Open(TestFont().File())), 3, 1), FEError);
}

} // namespace
