/*
 * Checks CMaps that come from text, from the builder and by name, and the text functions that work
 * with them. The parsed maps go through two helpers: Parse turns a literal into a map, and Decode
 * writes its first code as a short string, so that one comparison covers length, kind and value.
 * The overlap case and the limit on the number of ranges use the builder directly. The cases with
 * named maps also need CMaps and character types from the resource library or the host, so they
 * depend on data outside the code.
 */
#include "fonts/cmap/cmap.h"
#include "fonts/cmap/text_procs.h"
#include "objects/test_document.h"
#include "support/atom.h"

namespace {

std::shared_ptr<const PDCMap> Parse(std::string_view text) {
    const RTStmPtr stm(RTMemStmRdOpen(text.data(), int32_t(text.size())));
    return PDCMapParse(stm.get());
}

// Returns the first code of a text as "length kind value".
std::string Decode(const PDCMap& map, std::string_view text) {
    const PDCode code = map.Decode(reinterpret_cast<const uint8_t*>(text.data()), int32_t(text.size()));
    // Callers that walk through a string move on by this length, so it must not go past the end.
    // "\x81" alone begins a code of two bytes, but has to come back with length 1.
    EXPECT_LE(code.length, int32_t(text.size()));
    // Only a text has bytes at `text`. They are cut by `valueLength`, so that nothing relies on a
    // null byte at their end.
    const std::string value = code.kind == PDCode::kText ? std::string(code.text, size_t(code.valueLength))
                                                         : std::to_string(code.value);
    return std::to_string(code.length) + " " + std::to_string(code.kind) + " " + value;
}

TEST(CMap, DecodesCodesOfOneAndTwoBytes) {
    const auto map = Parse("2 begincodespacerange <00> <80> <8140> <9FFC> endcodespacerange\n"
                           "1 begincidrange <20> <7E> 1 endcidrange\n"
                           "2 begincidrange <8140> <817E> 633 <8240> <837E> 1000 endcidrange\n"
                           "1 begincidchar <8150> 7 endcidchar\n"
                           "1 beginnotdefrange <00> <1F> 1 endnotdefrange endcmap");
    // A CID is the value of the range plus the distance from its first code: "A" is 0x41, which
    // gives 1 + 0x21 = 34. The rows of <8240> <837E> have 63 codes each (0x40 to 0x7E), so <8340>
    // gets 1000 + 63. A notdef range does not count up: 0x10 gives 1, not 17.
    struct {
        std::string_view text, result;
    } constexpr kCases[] = {
        {"A", "1 1 34"},         {"\x81\x40", "2 1 633"},  {"\x81\x7E!", "2 1 695"},
        {"\x81\x4F", "2 1 648"}, {"\x81\x50", "2 1 7"}, // a character that is added inside an earlier range
        {"\x81\x51", "2 1 650"}, {"\x83\x40", "2 1 1063"}, // the second row of a range
        {"\x85\x20", "2 2 0"},                             // a code of two bytes, as its first byte tells
        {"\x81", "1 2 0"},                                 // an incomplete code
        {"\x10", "1 2 1"},
    };
    for (auto& one : kCases) EXPECT_EQ(Decode(*map, one.text), one.result) << one.text;
}

TEST(CMap, LaterRangesHoldWhereTheyOverlapEarlierOnes) {
    PDCMapBuilder builder;
    auto add = [&](uint32_t low, uint32_t high, uint32_t cid) {
        EXPECT_TRUE(builder.Add(low, high, 1, PDCode::kCID, cid, 2));
    };
    add(10, 20, 100), add(30, 40, 200), add(15, 35, 300), add(18, 19, 400), add(17, 17, 500);
    const auto map = builder.Finish();
    // Code 20 is in the first and the third range, and takes 300 + 5 from the later one. Code 36
    // lies behind the third range, where the rest of the second one must still count from 30: 200
    // + 6.
    const std::pair<char, const char*> cases[] = {{10, "100"}, {14, "104"}, {15, "300"}, {16, "301"},
                                                  {17, "500"}, {18, "400"}, {19, "401"}, {20, "305"},
                                                  {35, "320"}, {36, "206"}};
    for (auto [code, cid] : cases)
        EXPECT_EQ(Decode(*map, {&code, 1}), std::string("1 1 ") + cid) << int(code);
}

TEST(CMap, TurnsCodesIntoText) {
    const auto map = Parse("1 begincodespacerange <0000> <FFFF> endcodespacerange\n"
                           "3 beginbfrange <0003> <0005> <0041> <0010> <0011> [<0066> <00660066>]\n"
                           "<0020> <0021> <414243444546> endbfrange\n"
                           "3 beginbfchar <0030> <004C> endbfchar\n" // the number of entries is wrong
                           "1 beginbfchar <0031> <004D> <0032> <004E> endbfchar endcmap");
    // <0005> is two codes after <0003>, so its value is 0x41 + 2 = 67. Values of up to four bytes
    // come back as codes (kind 0). The six bytes for <0020> are a text (kind 3), whose last letter
    // F becomes G for <0021>.
    EXPECT_EQ(Decode(*map, {"\0\5", 2}), "2 0 67");
    EXPECT_EQ(Decode(*map, {"\0\x10", 2}), "2 0 102");
    EXPECT_EQ(Decode(*map, {"\0\x21", 2}), "2 3 ABCDEG");
    EXPECT_EQ(Decode(*map, {"\0\x32", 2}), "2 0 78");
    // The code space has only codes of one byte, but the entry has a code of two. Both bytes must
    // still be read as this one code.
    const auto other = Parse("1 begincodespacerange <00> <FF> endcodespacerange\n"
                             "1 beginbfchar <0003> <004D> endbfchar endcmap");
    EXPECT_EQ(Decode(*other, {"\0\3", 2}), "2 0 77");
}

TEST(CMap, RefusesWhatMakesNoSense) {
    // Among the reasons are an entry without a value, codes of different lengths, an end without a
    // beginning, a font number above 255 and a second usecmap. <0020> <0110> fails because its
    // last byte would run from 0x20 down to 0x10.
    for (const char* text :
         {"1 beginbfchar <01> endbfchar endcmap", "1 begincidchar <01> /x endcidchar",
          "1 begincodespacerange <00> <0100> endcodespacerange", "endcidrange", "300 usefont",
          "/NoSuchMap usecmap", "/Identity-H usecmap /Identity-H usecmap",
          "1 begincidrange <0020> <0110> 5 endcidrange", "1 begincidchar <0102030405> 5 endcidchar"})
        EXPECT_RAISES(kErrorCMap, Parse(text)) << text;
    PDCMapBuilder builder;
    EXPECT_TRUE(builder.Add(0, 0xFFFFFFFF, 4, PDCode::kCID, 0, 2));  // this is a single range
    // The last byte stops at 0x7F, so the rows have gaps between them and cannot be joined. Each
    // of the 256 * 256 values of the two middle bytes would need its own range.
    EXPECT_FALSE(builder.Add(0, 0x00FFFF7F, 4, PDCode::kCID, 0, 2)); // this would be 65,536 ranges
}

TEST(CMap, ComesByName) {
    struct {
        const char* name;
        std::string_view text, result;
    } constexpr kCases[] = {
        {"90ms-RKSJ-H", "A", "1 1 264"},
        {"90ms-RKSJ-H", "\x88\x9F", "2 1 1125"},
        {"90ms-RKSJ-V", "\x88\x9F", "2 1 1125"},
        {"90ms-RKSJ-V", "\x81\x41", "2 1 7887"}, // the comma for vertical text
        {"UniJIS-UCS2-H", "\x4E\x9C", "2 1 1125"},
    };
    for (auto& one : kCases)
        EXPECT_EQ(Decode(*PDAcquireCMapByName(RTAtomFromString(one.name)), one.text), one.result) << one.name;
    const RTAtom name = RTAtomFromString("GB-EUC-H");
    // `map` has to stay alive for the next line, because the cache holds only weak pointers.
    // Without an owner, the second call would read the CMap again.
    const auto map = PDAcquireCMapByName(name);
    EXPECT_EQ(PDAcquireCMapByName(name), map) << "read once";
}

TEST(TextProcs, CutFields) {
    const uint8_t text[] = "ab cd";
    const uint8_t* at = text;
    int32_t length = 5, field;
    const PDTextProcs& procs = PDSingleByteTextProcs();
    // The field is "ab". The rest begins after the space, so 5 - 2 - 1 = 2 bytes remain.
    EXPECT_EQ(procs.NextField(&at, &length, &field, PDTextProcs::kSpace), text);
    EXPECT_EQ(field, 2);
    EXPECT_EQ(length, 2);
    EXPECT_EQ(procs.NextField(&at, &length, &field, PDTextProcs::kSpace), nullptr);
    EXPECT_EQ(field, 2);
    EXPECT_EQ(length, 0);
}

// The text is "A 日本, 1". Its Latin characters have one byte, and the others two.
TEST(TextProcs, KnowTheCharactersOfJapaneseText) {
    constexpr uint8_t kText[] = "A \x93\xFA\x96\x7B, 1";
    constexpr int32_t kLength = sizeof kText - 1;
    const auto procs = PDNewMultiByteTextProcs(PDAcquireCMapByName(atom::ms90_RKSJ_H), atom::Japan1);
    // The types are indexed by byte offset. The zeros at 3 and 5 stand for the second bytes of the
    // two Japanese characters, where no character begins, and are not compared.
    constexpr uint16_t kTypes[] = {0x0002, 0x8110, 0x1000, 0, 0x1000, 0, 0x8210, 0x8110, 0x0008};
    for (const int32_t i : {0, 1, 2, 4, 6, 7, 8})
        EXPECT_EQ(PDMultiByteGetCharType(*procs, kText + i, kLength - i), kTypes[i]) << i;
    EXPECT_TRUE(procs->IsSpace(kText + 1, 1) && procs->IsLatinType(kText, 1) &&
                procs->IsNoWordPart(kText + 6, 1));
    EXPECT_FALSE(procs->IsLatinType(kText + 2, 2));
    EXPECT_EQ(procs->LastCode(kText, 6), 4);

    const uint8_t* at = kText + 2;
    int32_t length = kLength - 2, field;
    // The field has three characters (two Japanese ones and the comma) but five bytes, so `at`
    // moves by six with the space.
    EXPECT_EQ(procs->NextField(&at, &length, &field, PDTextProcs::kSpace), kText + 2);
    EXPECT_EQ(field, 3);
    EXPECT_EQ(at, kText + 8);
    EXPECT_EQ(procs->NextField(&at, &length, &field, PDTextProcs::kSpace), nullptr);

    const auto unknown = PDNewMultiByteTextProcs(PDAcquireCMapByName(atom::Identity_H), atom::Korea1);
    EXPECT_EQ(PDMultiByteGetCharType(*unknown, kText, 2), 0x1000);
}

} // namespace
