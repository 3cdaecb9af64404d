/*
 * Checks how text is converted between the encodings of document strings and the code page of the
 * system, and how the first bytes of two-byte characters are recognized. The first two tests go
 * from the document to the system, the third goes back, and the last sets its own table of lead
 * bytes. Inputs that begin with FE FF or FF FE are UTF-16, and the others have one byte per
 * character.
 */
#include "docmodel/text/host_encoding.h"

#include "docmodel/test_model.h"
#include "platform/control/files/shown_names.h"

namespace {

using HostEncoding = ModelTest;

// The system has code page 850 in the tests.
TEST_F(HostEncoding, TextsOfDocumentsBecomeThoseOfTheSystem) {
    // Texts with zero bytes in the middle need an explicit length, because a plain literal ends at
    // its first zero. The literals with a language code are split after 1B, because the hex escape
    // would otherwise take in the letters d and e.
    const struct {
        std::string document, host;
    } cases[] = {
        {"plain", "plain"},
        {"\xE4", "\x84"}, // ä
        {"it\x90s \x8Dq\x8E \x84 \x93nd\x83", "it's \"q\" - find..."},
        {"a\x81", "a "}, // a dagger, which has no similar character
        {"5 \x8B", "5 o/oo"},
        {std::string("\xFE\xFF\0A\0\xE4\x20\xAC", 8), "A\x84\xD5"}, // Aä€
        {"\xFE\xFF\x20\x19\x20\x14", "'-"},                         // ’—
        {std::string("\xFF\xFE\xE4\0", 4), "\x84"},
        {std::string("\xFE\xFF\0\x1B"
                     "deDE\0\x1B\0A",
                     12),
         "A"}, // in German
        {std::string("\xFE\xFF\0\x1B"
                     "de\0A",
                     8),
         "A"},
        {"\xFE\xFF\xD8\x35\0", " "}, // half of a surrogate pair
        {"\xFF\xFE\x41", ""},
        {"\xFE\xFF", ""},
    };
    for (const auto& each : cases) {
        char text[20] = {};
        int32_t encoding;
        const auto length = int32_t(each.document.size());
        // Without a buffer, the call must report the same length as the real conversion below.
        EXPECT_EQ(PDXlateToHostEx(each.document.data(), length, &encoding, nullptr, 0),
                  int32_t(each.host.size()));
        EXPECT_EQ(PDXlateToHostEx(each.document.data(), length, &encoding, text, sizeof text),
                  int32_t(each.host.size()));
        EXPECT_EQ(text, each.host);
    }
}

TEST_F(HostEncoding, CharactersThatTheSystemLacksAreShownAllTheSame) {
    const std::string greeting("\xFE\xFF\x04\x1F\x04\x40\0\r\x65\xE5\0\xE4\xD8\x3D\xDE\x00\x20\x2E", 18);
    EXPECT_EQ(platform::ShownUtf8(PDTextToHost(greeting)), "Пр\r日ä😀 ");
    EXPECT_EQ(platform::ShownUtf8(PDTextToHost("\xFE\xFF\x01\x59\x20\x19")), "ř'");
    EXPECT_EQ(platform::ShownUtf8(PDTextToHost("\227t\341b")), "Štáb");
    // If there is not enough room, no alias is cut in the middle.
    const std::string many("\xFE\xFF\x03\xB1\x03\xB2\x03\xB3\x03\xB4", 10);
    EXPECT_EQ(platform::ShownUtf8(PDTextToHost(many, 25)), "αβγδ");
    EXPECT_EQ(PDTextToHost("plain", 3), "pla");
}

TEST_F(HostEncoding, TextsOfTheSystemBecomeThoseOfDocuments) {
    char text[20];
    const auto convert = [&](int32_t encoding, const char* host, int32_t size) {
        // The filling shows which bytes the conversion has left alone.
        memset(text, '#', sizeof text);
        return PDXlateToPDFDocEncEx(encoding, host, int32_t(strlen(host)), text, size);
    };
    EXPECT_EQ(convert(0, "a\x84", 10), 2);
    EXPECT_STREQ(text, "a\xE4");
    // Five letters fill the five bytes, so no zero byte follows them.
    EXPECT_EQ(convert(0, "hello", 5), 5);
    EXPECT_EQ(std::string(text, 6), "hello#");
    // Two bytes for the byte order mark and two for each character make 6. Two zero bytes end the
    // text.
    EXPECT_EQ(convert(7, "a\x84", 20), 6);
    EXPECT_EQ(std::string(text, 9), std::string("\xFE\xFF\0a\0\xE4\0\0#", 9));
    // The result is the full length, 2 + 2 * 2, even though only one byte is written.
    EXPECT_EQ(convert(7, "ab", 1), 6);
    EXPECT_EQ(std::string(text, 2), "\xFE#");
}

TEST_F(HostEncoding, LeadBytesBelongToTheEncodingOfTheSystem) {
    static const uint8_t leads[256] = {0, 1};
    const uint8_t bytes[] = {0, 1};
    EXPECT_EQ(PDIsHostFirstByte(&bytes[1]), 0);
    PDSetHostEncoding(5, leads);
    EXPECT_EQ(PDIsHostFirstByte(&bytes[1]), 1);
    EXPECT_EQ(PDIsHostFirstByte(&bytes[0]), 0);
    // The table counts only for encoding 5, which was set with it.
    EXPECT_EQ(PDIsFirstByte(4, &bytes[1]), 0);
}

} // namespace
