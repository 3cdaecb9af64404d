// Tests of the codecs whose data is text or simple runs.
#include "filters/test_codecs.h"

using namespace std::string_literals;

namespace {

// `expected.used` also counts blanks and the end mark. Where EI follows the end mark, it checks
// that the decoder leaves those bytes to the next reader.
struct DecodeCase {
    const char* what;
    std::string coded;
    Decoded expected;
};

TEST(ASCIIHex, Decodes) {
    // A missing last digit counts as 0, so 4a6 gives 4A 60. An illegal letter does too, and 4G
    // becomes 40, but the error flag is set and decoding goes on.
    const DecodeCase cases[] = {
        {"odd digit, blanks", "4a6 \t\r\n\f\0>EI"s, {"J`", false, 10}},
        {"no end mark", "4A6", {"J`", false, 3}},
        {"illegal letter", "4142 4G43>", {"AB@C", true, 10}},
    };
    for (auto& c : cases) EXPECT_EQ(Decode(c.coded, ASCIIHexDecodeStmOpen), c.expected) << c.what;
}

TEST(ASCIIHex, EncodesLinesOf64Digits) {
    std::string line(64, '0');
    // 65 bytes make 130 digits: two full lines and the two digits of the last byte.
    EXPECT_EQ(Encode(std::string(65, '\0'), ASCIIHexEncodeStmOpen), line + "\r\n" + line + "\r\n00>");
    EXPECT_EQ(Encode("\xAB", ASCIIHexEncodeStmOpenNoEOD), "AB");
}

TEST(ASCII85, Decodes) {
    // A letter stands for its code minus 33, even an illegal one: \x7F counts as 94, and z inside
    // a group as 89. These set the error flag, but a group above 32 bits just wraps: uuuuu is
    // 4437053124, which leaves 0x08780EC4. A cut group is filled up with the highest digit, 84, so
    // a lone 5 becomes 1096213124, whose top byte is A.
    const DecodeCase cases[] = {
        {"groups, blanks", "87cURD]i,\n\v\0\"Ebo80~>EI"s, {"Hello World!", false, 20}},
        {"cut group", "87cURDZ~>", {"Hello", false, 9}},
        {"one letter", "5~>", {"A", false, 3}},
        {"zeros", "zz~>", {"\0\0\0\0\0\0\0\0"s, false, 4}},
        {"no end mark", "87cURDZ", {"Hello", false, 7}},
        {"half an end mark", "87cURDZ~", {"Hello", false, 8}},
        {"above 32 bits", "uuuuu~>", {"\x08\x78\x0E\xC4"s, false, 7}},
        {"end mark on two lines", "87cUR~\r\n>EI", {"Hell", false, 9}},
        {"wrong end mark", "87cUR~ !>", {"Hell!_", true, 9}},
        {"zeros in a group", "87cz~>", {"Hex", true, 6}},
        {"illegal letter",
         "87\x7FUR87cUR~>",
         {"Hh\x82\xA8"
          "Hell",
          true, 12}},
    };
    for (auto& c : cases) EXPECT_EQ(Decode(c.coded, ASCII85DecodeStmOpen), c.expected) << c.what;
}

TEST(ASCII85, Encodes) {
    EXPECT_EQ(Encode("\0\0\0\0"s, ASCII85EncodeStmOpen), "z~>");
    // The short form z stands for four zero bytes, so a single one is written as a cut group of
    // two letters.
    EXPECT_EQ(Encode("\0"s, ASCII85EncodeStmOpen), "!!~>");
    EXPECT_EQ(Encode("Hello", ASCII85EncodeStmOpen), "87cURDZ~>");
    // A line break does not split a group. After 12 groups the line has 60 letters, after 13 it
    // has 65.
    std::string coded = Encode(std::string(56, 'A'), ASCII85EncodeStmOpen);
    EXPECT_EQ(coded.find("\r\n"), 65u); // the end of the first group that reaches column 64
}

TEST(RunLength, Decodes) {
    // \x02 copies three bytes, and \xFE repeats x 257 - 254 = 3 times. Data may stop between runs
    // without damage, but not within one: \x05 promises six bytes, and the two that exist are
    // still delivered.
    const DecodeCase cases[] = {
        {"both kinds of runs",
         "\x02"
         "abc\xFEx\x80"
         "EI",
         {"abcxxx", false, 7}},
        {"no end mark", "\xFFx", {"xx", false, 2}},
        {"cut literal",
         "\x05"
         "ab",
         {"ab", true, 3}},
        {"repeat without a byte", "\0a\xFF"s, {"a", true, 3}},
    };
    for (auto& c : cases) EXPECT_EQ(Decode(c.coded, RunLengthDecodeStmOpen), c.expected) << c.what;
}

TEST(RunLength, ChoosesRuns) {
    auto coded = [](const std::string& plain, int32_t record = 0) {
        return Encode(plain, [=](RTStm* below) { return RunLengthEncodeStmOpen(below, record); });
    };
    // The literals are split because a hex escape would otherwise take in the A after it.
    EXPECT_EQ(coded("AA"), "\xFF"
                           "A\x80");
    EXPECT_EQ(coded("AB"), "\x01"
                           "AB\x80");
    // The pair BB ends the literal run before it. The suffix s is needed because the coded text
    // contains zero bytes.
    EXPECT_EQ(coded("ABBC"), "\x00"
                             "A\xFF"
                             "B\x00"
                             "C\x80"s);
    // A run has at most 128 bytes, so 300 become 128 + 128 + 44, with the length bytes 129, 129
    // and 213.
    EXPECT_EQ(coded(std::string(300, 'A')), "\x81"
                                            "A\x81"
                                            "A\xD5"
                                            "A\x80");
    // Runs stop at the end of a record, here after three bytes. Without records, one run would
    // cover all six.
    EXPECT_EQ(coded("AAAAAA", 3), "\xFE"
                                  "A\xFE"
                                  "A\x80");
    EXPECT_EQ(coded(""), "\x80");
}

TEST(TextCodecs, RoundTrip) {
    const struct {
        const char* what;
        OpenFilter encode, decode;
    } codecs[] = {
        {"hex", ASCIIHexEncodeStmOpen, ASCIIHexDecodeStmOpen},
        {"85", ASCII85EncodeStmOpen, ASCII85DecodeStmOpen},
        {"runs", [](RTStm* below) { return RunLengthEncodeStmOpen(below); }, RunLengthDecodeStmOpen},
        {"records", [](RTStm* below) { return RunLengthEncodeStmOpen(below, 1000); }, RunLengthDecodeStmOpen},
    };
    std::string runs;
    // The first argument is the count: mostly 0 to 2, but up to 248 if `c` is a multiple of 8,
    // which exceeds the longest run. With only five byte values, neighboring runs can also merge.
    for (unsigned char c : Noise(3000)) runs.append(c % 8 ? c % 3 : c, char(c % 5));
    for (auto& codec : codecs)
        for (const std::string& plain : {Noise(10001), runs, std::string(9999, '\0')}) {
            // The sizes exceed the 4096 bytes of the run codec's buffers, so runs must survive the
            // change from one buffer to the next.
            std::string coded = Encode(plain, codec.encode);
            EXPECT_EQ(Decode(coded + "EI", codec.decode), (Decoded{plain, false, coded.size()}))
                << codec.what;
        }
}

} // namespace
