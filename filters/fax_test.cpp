// Tests of fax data in all its variants.
#include "filters/test_codecs.h"

#include <fstream>

using namespace std::string_literals;

namespace {

// The lambda keeps its own copy of `params`, so a caller can pass a temporary or change its
// parameters for the next filter.
OpenFilter Fax(FaxParams params, bool encode = false) {
    return [=](RTStm* below) {
        return encode ? CCITTFaxEncodeStmOpen(below, params) : CCITTFaxDecodeStmOpen(below, params);
    };
}

// Converts binary digits to bytes. The last byte is completed with zeros.
std::string Bits(std::string_view digits) {
    std::string bytes;
    int count = 0;
    for (char digit : digits)
        if (digit != ' ') {
            // Only digits are counted, so the spaces between code words do not move any bits. The
            // first digit becomes the highest bit: "10011" gives 0x98.
            if (count % 8 == 0) bytes += '\0';
            if (digit == '1') bytes.back() = char(bytes.back() | 0x80 >> count % 8);
            count++;
        }
    return bytes;
}

std::string Times(int count, const std::string& digits) {
    std::string result;
    while (count-- > 0) result += digits;
    return result;
}

// The file was made by another program. It has white and black runs of every length that has a code word.
TEST(Fax, KnowsAllRunCodes) {
    std::string rows;
    for (int code = 0; code < 104; code++) {
        // The same order as in FaxRunCodes: 0 to 63 are the lengths themselves, 64 is a run of 64
        // and 103 is a run of 2560.
        size_t run = size_t(code < 64 ? code : (code - 63) * 64);
        // Ones are white here because blackIs1 is not set. A row is twice as wide as the longest
        // run, so a white and a black run of 2560 just fill it.
        rows += Bits(std::string(run, '1') + std::string(run, '0') + std::string(5120 - 2 * run, '1'));
    }
    std::ifstream file(TEST_FILES "/runs.g3", std::ios::binary);
    std::string coded(std::istreambuf_iterator<char>(file), {});
    // The last value is the number of bytes used, so the decoder must also consume the codes that
    // end the data.
    EXPECT_EQ(Decode(coded, Fax({.columns = 5120})), (Decoded{rows, false, coded.size()}));
    EXPECT_EQ(Encode(rows, Fax({.columns = 5120}, true)), coded);
}

TEST(Fax, WritesTheseCodes) {
    const std::string endOfLine = "000000000001";
    const struct {
        const char* what;
        FaxParams params;
        // `coded` holds binary digits, with spaces only for the reader. For example, 3000 white
        // pixels are split into 2560, 384 and 56, which gives three code words.
        std::string rows, coded;
    } cases[] = {
        {"make-up and terminating code",
         {.columns = 1728, .endOfBlock = false},
         std::string(216, '\xFF'),
         "010011011 00110101"},
        {"run above 2560",
         {.columns = 3000, .endOfBlock = false},
         std::string(375, '\xFF'),
         "000000011111 00110111 01011001"},
        {"three equal rows with tags",
         {.k = 4, .columns = 8, .endOfLine = true, .endOfBlock = false},
         "\xF0\xF0\xF0",
         endOfLine + "1 1011 011" + endOfLine + "0 1 1" + endOfLine + "0 1 1"},
        // The second row skips five runs of the first one. Six, as in the next case, are too many.
        {"passes",
         {.k = -1, .columns = 16, .endOfBlock = false, .blackIs1 = true},
         "\x55\x47\x00\x07"s,
         Times(5, "001 000111 010") + "0000010 1" + Times(5, "0001") + "1 1"},
        {"too many passes",
         {.k = -1, .columns = 16, .endOfBlock = false, .blackIs1 = true},
         "\x55\x53\x00\x03"s,
         Times(6, "001 000111 010") + "000010 1" + "001 110100 11"},
        {"group 4 ends with two codes", {.k = -1, .columns = 8}, "\xFF", "1" + endOfLine + endOfLine},
        {"codes end on bytes",
         {.columns = 8, .endOfLine = true, .encodedByteAlign = true, .endOfBlock = false},
         "\xFF\xFF",
         "0000" + endOfLine + "10011 0000000" + endOfLine + "10011"},
    };
    for (auto& c : cases) EXPECT_EQ(Encode(c.rows, Fax(c.params, true)), Bits(c.coded)) << c.what;
}

// Makes a picture with runs as in text, some long runs, and pairs of similar rows.
std::string Picture(int columns, int rows) {
    std::string picture;
    std::string noise = Noise(100000);
    // Each row takes at least one number, so `at` is at least 105 when row 5 steps back by 40.
    // Starting at 0, the unsigned index could wrap around.
    size_t at = 100;
    for (int y = 0; y < rows; y++) {
        std::string row;
        if (y % 7 == 5) at -= 40; // nearly the row above
        // The lowest bit of the first number chooses the first color. The same number is then used
        // again as the length of the first run.
        for (char color = char(noise[at] & 1); int(row.size()) < columns; color ^= 1) {
            // Without the cast, numbers above 127 would be negative where char is signed, and the
            // long runs would never occur.
            auto run = uint8_t(noise[at++]);
            // Numbers below 200 give 0 to 8 pixels. A run of 0 pixels joins its two neighbors,
            // which have the same color. From 200 on, a run has at least 2600 pixels and fills the
            // rest of the row.
            row.append(run < 200 ? run % 9 : run * 13, char('0' + color));
        }
        // Every row is converted separately, so it begins with a new byte. With 1001 columns it
        // takes 126 bytes, and the last 7 bits are 0, as in the decoder's output.
        picture += Bits(row.substr(0, size_t(columns)));
    }
    return picture;
}

TEST(Fax, RoundTripInEveryVariant) {
    for (int variant = 0; variant < 3 * 32; variant++) {
        FaxParams params;
        // K becomes -2, 0 or 2: only two-dimensional rows, only one-dimensional rows, or a
        // mixture.
        params.k = variant % 3 * 2 - 2;
        int flags = variant / 3;
        params.endOfLine = flags & 1;
        params.encodedByteAlign = flags & 2;
        params.endOfBlock = flags & 4;
        params.blackIs1 = flags & 8;
        // 1001 columns end inside a byte and inside a 64-bit word of the decoder. 64 columns fill
        // one word exactly, so a change at the end of the row falls into the extra word.
        params.columns = flags & 16 ? 1001 : 64;
        // Without codes at the end, only the number of rows tells the decoder where to stop. With
        // them, 0 makes it rely on the codes alone.
        params.rows = params.endOfBlock ? 0 : 30;
        std::string picture = Picture(params.columns, 30);
        std::string coded = Encode(picture, Fax(params, true));
        // The line feed after the data begins with zeros, like an end-of-line code.
        EXPECT_EQ(Decode(coded + "\nEI", Fax(params)), (Decoded{picture, false, coded.size()})) << variant;
        if (params.endOfBlock) {
            params.rows = 30; // the codes at the end are still skipped
            EXPECT_EQ(Decode(coded + "\nEI", Fax(params)), (Decoded{picture, false, coded.size()}))
                << variant;
        }
    }
}

TEST(Fax, DecodesSpecialData) {
    const std::string endOfLine = "000000000001";
    const FaxParams narrow = {.k = -1, .columns = 8};
    const struct {
        const char* what;
        FaxParams params;
        std::string coded;
        // Rows completed before the damage are still expected in the output. In "pixels as they
        // are", the groups give 1 white, 2 black, 4 white, 1 black and 7 white pixels, and a
        // vertical code ends the last black run at column 16: 0x9E 0xFE.
        Decoded expected;
    } cases[] = {
        {"fewer rows wanted", {.columns = 8, .rows = 2}, "10011 10011 10011", {"\xFF\xFF", false, 2}},
        {"one column", {.k = -1, .columns = 1}, "1 1" + endOfLine + endOfLine, {"\x80\x80", false, 4}},
        {"padding stays 0", {.columns = 3, .rows = 1, .blackIs1 = true}, "00110101 10", {"\xE0", false, 2}},
        {"pixels as they are",
         {.k = -1, .columns = 16, .rows = 1, .uncompressed = true},
         "0000001111 01 1 00001 000001 000000001 1 1",
         {"\x9E\xFE", false, 5}},
        {"pixels not allowed", {.k = -1, .columns = 16}, "0000001111 01 1 00001", {"", true, 0}},
        {"row too long", narrow, "1 001 10011 11", {"\xFF", true, 0}},
        {"change behind the end", narrow, "011", {"", true, 0}},
        {"cut row", {.columns = 64}, "11011 00110101 0111", {std::string(8, '\xFF'), true, 0}},
        {"row of several end-of-line codes",
         {.columns = 8},
         "10011" + endOfLine + endOfLine + "10011",
         {"\xFF", true, 0}},
        {"no columns", {.columns = 0}, "1", {"", true, 0}},
        {"too many columns", {.columns = INT32_MAX}, "1", {"", true, 0}},
    };
    for (auto& c : cases) {
        Decoded decoded = Decode(Bits(c.coded), Fax(c.params));
        if (c.expected.damaged) decoded.used = 0; // the position after damaged data does not matter
        EXPECT_EQ(decoded, c.expected) << c.what;
    }
}

TEST(Fax, PartOfARowIsAnError) {
    std::string coded;
    // A row of 32 columns has 4 bytes, so the 5 bytes written below are one row and a quarter of
    // the next.
    RTStm* filter = CCITTFaxEncodeStmOpen(RTProcStmWrOpen(AppendTo, RTWord(&coded)), {.columns = 32});
    EXPECT_EQ(RTStmWrite("\xFF\xFF\xFF\xFF\xFF", 1, 5, filter), 5);
    // Flushing in the middle of a row is no error, because Encode leaves the incomplete row for
    // later data. Only Finish, when the stream is closed, knows that the rest will not come.
    EXPECT_EQ(RTStmFlush(filter), 0);
    EXPECT_NE(RTStmClose(filter), 0u);
}

} // namespace
