#include "content/words/word_text.h"
#include "docmodel/words/test_words.h"

TEST_F(WordsTest, FiltersPunctuation) {
    const struct {
        const char* text;
        const char* filtered;
    } cases[] = {
        {"(hello),", "hello"},
        {" \"Yes,\" she  said. ", "Yes she said"},
        {"don't stop", "don't stop"},
        {"at -3.5, or", "at -3.5 or"},
        {"...", ""},
        {"a - b", "a b"},
    };
    for (const auto& each : cases) {
        char buffer[64];
        EXPECT_EQ(PDWordFilterString(nullptr, buffer, each.text), std::string(each.text) != each.filtered)
            << each.text;
        EXPECT_STREQ(buffer, each.filtered) << each.text;
    }

    OpenPages({Text("(Well, 3.14% exam-) Tj T* (ple) Tj")});
    Acquire();
    for (const char* expected : {"Well", "3.14", "example"}) {
        char buffer[16];
        int16_t length;
        EXPECT_TRUE(PDWordFilterWord(*sorted, buffer, sizeof buffer, &length));
        EXPECT_STREQ(buffer, expected);
        EXPECT_EQ(size_t(length), strlen(expected));
        EXPECT_TRUE(PDWordFilterWord(*sorted++, buffer, 3, &length));
        EXPECT_LE(length, 2);
    }
    Release();
}

TEST_F(WordsTest, SplitsTextAsPagesAre) {
    const struct {
        const char* text;
        const char* split;
        int spaces;
    } cases[] = {
        {"end.Next", "end. Next", 1}, {"3.14 see-saw", "3.14 see- saw", 1}, {"plain text", "plain text", 0}};
    for (const auto& each : cases) {
        char buffer[32];
        EXPECT_EQ(PDWordSplitString(nullptr, buffer, each.text, sizeof buffer), each.spaces);
        EXPECT_STREQ(buffer, each.split);
    }
    char buffer[6] = "....."; // shorter than the result
    PDWordSplitString(nullptr, buffer, "end.Next", 5);
    EXPECT_STREQ(buffer, "end.");
}

TEST_F(WordsTest, PutsLigaturesBack) {
    const std::unique_ptr<PDWordCharMap, void (*)(PDWordCharMap*)> map(
        PDWordCharMapNewDefault("200 /a /fi 10 /AE"), [](PDWordCharMap* each) { PDWordFreeIfSet(each); });
    char buffer[8];
    EXPECT_EQ(PDWordCharMapApply("\xC9nd", buffer, sizeof buffer, map.get()), buffer + 4);
    EXPECT_STREQ(buffer, "find");
    PDWordCharMapApply("end\xC9", buffer, 5, map.get());
    EXPECT_STREQ(buffer, "endf");

    OpenPages(
        {"BT /G 10 Tf 100 300 Td (Andfi) Tj ET"},
        "/G << /Type /Font /Subtype /Type1 /BaseFont /Helvetica /Encoding << /Differences [65 /fi] >> >>");
    Acquire();
    EXPECT_EQ(PDWordGetMappedLength(first, map.get()), 5);
    EXPECT_EQ(PDWordGetMappedString(first, buffer, sizeof buffer, map.get()), 5);
    EXPECT_STREQ(buffer, "\xC9ndfi"); // the f and the i stay separate glyphs
    EXPECT_RAISES(kErrorBadParameter, PDWordGetMappedString(first, buffer, 256, map.get()));
    Release();
}
