/*
 * Builds small compact fonts byte by byte and checks what the parser makes of them. The helpers
 * create the single structures, Join puts them in file order, and Parse reads the result. The top
 * dictionary contains offsets of structures that follow it, so each test first builds it with the
 * place 0 to learn its size. This works because operands have a fixed width. Two tests use
 * overlapping data to check limits, and the third checks CIDs without a glyph.
 */
#include "fonts/programs/cff_parser.h"

#include <gtest/gtest.h>

namespace {

using Bytes = std::vector<uint8_t>;

// Appends the lowest `count` bytes of a value, with the highest of them first. For example, 0x0102
// with a count of 2 appends 1 and 2.
void Put(Bytes* bytes, size_t value, int count) {
    while (count-- > 0) bytes->push_back(uint8_t(value >> 8 * count));
}

// Creates an INDEX. Each string extends from one offset to the next. The offsets are relative to `data`, and
// begin with 1.
Bytes Index(const std::vector<size_t>& offsets, const Bytes& data) {
    Bytes index;
    // There is one more offset than strings, because the last one marks the end.
    Put(&index, offsets.size() - 1, 2);
    Put(&index, 4, 1);
    for (size_t offset : offsets) Put(&index, offset, 4);
    index.insert(index.end(), data.begin(), data.end());
    return index;
}
Bytes Index(const Bytes& one) { return Index({1, 1 + one.size()}, one); }

// Creates an INDEX with 1,000 strings that overlap. Each begins one byte later than the one before, and
// extends to the end of the `size` bytes. There are empty strings between them.
Bytes Overlapping(size_t size) {
    std::vector<size_t> offsets;
    // The offsets go forward to the end and then back, so the strings with odd numbers end before
    // they begin, and the parser treats them as empty. The 2,000 offsets make 1,999 strings, and
    // those with even numbers have text.
    for (size_t i = 1; i <= 1000; i++) offsets.insert(offsets.end(), {i, size + 1});
    return Index(offsets, Bytes(size, 'x'));
}

// An operand or an operator of a dictionary.
struct Entry {
    int value;
    bool isOperator = false;
};
constexpr Entry kCharset = {15, true}, kCharStrings = {17, true}, kPrivate = {18, true},
                kROS = {0x0C1E, true}, kFDArray = {0x0C24, true}, kFDSelect = {0x0C25, true};
Bytes Dict(std::initializer_list<Entry> entries) {
    Bytes dict;
    for (const Entry& entry : entries) {
        // Byte 29 announces a number of 4 bytes. Using it even for small numbers keeps the size of
        // a dictionary independent of its offsets.
        if (!entry.isOperator) dict.push_back(29);
        Put(&dict, size_t(entry.value), !entry.isOperator ? 4 : entry.value > 255 ? 2 : 1);
    }
    return dict;
}

Bytes Join(std::initializer_list<Bytes> parts) {
    Bytes all;
    for (const Bytes& part : parts) all.insert(all.end(), part.begin(), part.end());
    return all;
}

// The record gets no owner for the bytes, so after `file` ends, tests may look at copied data such
// as names and maps, but not at glyph programs.
std::unique_ptr<FERec> Parse(const Bytes& file) { return FSParseCFF({file, nullptr}); }

// A hostile font can use the same bytes thousands of times, but must not take much more memory than its size.
TEST(CompactFonts, DoNotCopyOverlappingStringsInFull) {
    constexpr int kGlyphs = 1000, kFirstString = 391;
    constexpr size_t kSize = 50000;
    const Bytes header = {1, 0, 4, 4}, name = Index({'T'}), strings = Overlapping(kSize);
    Bytes charset = {0};
    // Steps of 2 select the strings with text and skip the empty ones between them.
    for (int i = 0; i < kGlyphs; i++) Put(&charset, size_t(kFirstString + 2 * i), 2);
    std::vector<size_t> offsets(kGlyphs + 2);
    for (size_t i = 0; i < offsets.size(); i++) offsets[i] = i + 1;
    const auto top = [](size_t place) {
        // The charset begins at `place` and takes 1 + 2 * 1,000 bytes. The glyph programs follow
        // it.
        return Index(Dict({{int(place)}, kCharset, {int(place) + 1 + 2 * kGlyphs}, kCharStrings}));
    };
    const size_t place = header.size() + name.size() + top(0).size() + 2 * strings.size();
    const std::unique_ptr<FERec> rec = Parse(
        Join({header, name, top(place), strings, strings, charset, Index(offsets, Bytes(kGlyphs + 1, 14))}));
    const auto* font = dynamic_cast<const FET1Rec*>(rec.get());
    ASSERT_TRUE(font);
    ASSERT_EQ(font->GlyphCount(), kGlyphs + 1);
    size_t names = 0, subrs = 0;
    for (int i = 0; i <= kGlyphs; i++) names += font->GlyphName(i).size();
    for (int i = 0; i < font->globalSubrs.count(); i++) subrs += font->globalSubrs[i].size();
    // 1,000 names of 127 characters and the 7 of .notdef make 127,007. In full, the names would
    // have about 49.5 million characters.
    EXPECT_LT(names, 130 * kGlyphs);
    EXPECT_GT(subrs, kSize);
    // The file has 123,058 bytes, so the limit of 16 times its size is 1,968,928. The first 39
    // subroutines with text fit, and 40 * 50,000 is just above the limit.
    EXPECT_LT(subrs, 40 * kSize);
}

TEST(CompactFonts, ReadOnlyTheStartOfLongDictionaries) {
    constexpr int kDicts = 256;
    const Bytes header = {1, 0, 4, 4}, name = Index({'T'}), none = {0, 0}, glyphs = Index({14});
    const auto top = [](size_t place) {
        // `glyphs` takes 12 bytes: 3 for the header, 8 for two offsets and 1 for the program. So
        // the font dictionaries begin at `place` + 12.
        return Index(Dict({{0}, {0}, {0}, kROS, {int(place)}, kCharStrings, {int(place) + 12}, kFDArray}));
    };
    // Each byte 21 is an operator without operands, so each would be a step for the parser. All
    // 256 dictionaries refer to the same 8 MiB from the start of the file, which makes 2 GiB
    // without a limit, but 16 MiB if 65,536 bytes of each are read.
    const Bytes values(8 << 20, 21), dict = Dict({{int(values.size())}, {0}, kPrivate});
    std::vector<size_t> offsets;
    for (size_t i = 0; i <= kDicts; i++) offsets.push_back(1 + i * dict.size());
    Bytes dicts;
    for (int i = 0; i < kDicts; i++) dicts.insert(dicts.end(), dict.begin(), dict.end());
    const size_t place = header.size() + name.size() + top(0).size() + 2 * none.size();
    const std::unique_ptr<FERec> rec =
        Parse(Join({header, name, top(place), none, none, glyphs, Index(offsets, dicts), values}));
    ASSERT_TRUE(rec);
    EXPECT_EQ(rec->dicts.size(), size_t(kDicts));
}

TEST(CompactFonts, ShowGlyphZeroWithItsOwnDictionaryForMissingCIDs) {
    const Bytes header = {1, 0, 4, 4}, name = Index({'T'}), none = {0, 0},
                glyphs = Index({1, 2, 3}, {14, 14}), dicts = Index({1, 1, 1}, {}), charset = {0, 0, 5},
                choice = {0, 1, 0};
    const auto top = [&](size_t place) {
        const int at = int(place), afterGlyphs = at + int(glyphs.size()),
                  afterDicts = afterGlyphs + int(dicts.size()),
                  afterCharset = afterDicts + int(charset.size());
        return Index(Dict({{0},
                           {0},
                           {0},
                           kROS,
                           {at},
                           kCharStrings,
                           {afterGlyphs},
                           kFDArray,
                           {afterDicts},
                           kCharset,
                           {afterCharset},
                           kFDSelect}));
    };
    const size_t place = header.size() + name.size() + top(0).size() + 2 * none.size();
    const std::unique_ptr<FERec> rec =
        Parse(Join({header, name, top(place), none, none, glyphs, dicts, charset, choice}));
    const auto* font = dynamic_cast<const FECIDRec*>(rec.get());
    ASSERT_TRUE(font);
    // Glyph 0 has dictionary 1, and glyph 1 has CID 5 and dictionary 0. CID 3 is a gap inside the
    // map, and CID 9 lies beyond its 6 entries. Both must get the dictionary of glyph 0.
    for (const auto& [cid, dict] : {std::pair{0, 1}, {3, 1}, {5, 0}, {9, 1}})
        EXPECT_EQ(font->PlaceOf(cid).dict, dict) << cid;
}

} // namespace
