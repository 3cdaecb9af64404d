// JPEG images. The files were written by other programs from the picture that PictureOf makes.
#include "filters/dct.h"
#include "filters/test_codecs.h"

#include <cmath>
#include <fstream>

using namespace filters;

using namespace std::string_literals;

namespace {

OpenFilter DCT(DCTParams params = {}, bool encode = false) {
    return [=](RTStm* below) {
        return encode ? DCTEncodeStmOpen(below, params) : DCTDecodeStmOpen(below, params);
    };
}

std::string FileOf(const std::string& name) {
    std::ifstream file(TEST_FILES "/" + name, std::ios::binary);
    return {std::istreambuf_iterator<char>(file), {}};
}

// Makes a picture with soft slopes, which change little when they are encoded.
std::string PictureOf(int colors, int width = 37, int height = 21) {
    std::string picture;
    for (int y = 0; y < height; y++)
        for (int x = 0; x < width; x++) {
            // At the default size, the values fit into a byte: the first goes from 40 up to 220,
            // the second from 230 down to 70.
            int pixel[] = {40 + 5 * x, 230 - 8 * y, 60 + 2 * x + 3 * y, 20 + x + y};
            // A gray picture has the luminance of the same colors. The first pixel is 0.299 * 40 +
            // 0.587 * 230 + 0.114 * 60 = 153.81, so 154.
            if (colors == 1)
                pixel[0] = int(std::lround(0.299 * pixel[0] + 0.587 * pixel[1] + 0.114 * pixel[2]));
            for (int c = 0; c < colors; c++) picture += char(pixel[c]);
        }
    return picture;
}

int LargestDifference(const std::string& a, const std::string& b) {
    // Two bytes differ by 255 at most, so 256 is above every tolerance.
    if (a.size() != b.size()) return 256;
    int largest = 0;
    for (size_t i = 0; i < a.size(); i++)
        largest = std::max(largest, std::abs(uint8_t(a[i]) - uint8_t(b[i])));
    return largest;
}

std::string Inverted(std::string text) {
    for (char& c : text) c = char(~c);
    return text;
}

// The size of 37 x 21 is no multiple of 8 or 16, so these files also test blocks that extend past
// the right and bottom edges.
TEST(DCTDecode, FilesOfOtherPrograms) {
    const struct {
        const char* name;
        int colors, tolerance;
    } files[] = {
        {"full.jpg", 3, 3},     // a chrominance sample for each pixel
        {"half.jpg", 3, 14},    // one for each 2 x 2 pixels, with restart markers
        {"wide.jpg", 3, 7},     // one for each 2 x 1 pixels
        {"rgb.jpg", 3, 2},      // marked as not transformed
        {"gray.jpg", 1, 2},     // without chrominance
        {"extended.jpg", 3, 8}, // extended sequential, 16-bit quantizers
        {"scans.jpg", 3, 14},   // the first component in a scan of its own
        {"cmyk.jpg", 4, 3},
    };
    for (auto& file : files) {
        std::string coded = FileOf(file.name);
        // The two bytes after the image must stay unread, which the comparison of `used` below
        // checks.
        Decoded decoded = Decode(coded + "EI", DCT());
        std::string expected = PictureOf(file.colors);
        if (file.colors == 4) expected = Inverted(expected); // the program that wrote this file inverts CMYK
        EXPECT_LE(LargestDifference(decoded.data, expected), file.tolerance) << file.name;
        EXPECT_FALSE(decoded.damaged) << file.name;
        EXPECT_EQ(decoded.used, coded.size()) << file.name;
    }
}

TEST(DCTDecode, ParameterDecidesUnmarkedColors) {
    std::string unmarked = FileOf("full.jpg");
    std::string plain = Decode(unmarked, DCT({.colorTransform = 0})).data;
    // Without the transform, luminance is taken for red: the first pixel should have 40 but gets
    // about 154.
    EXPECT_GT(LargestDifference(plain, PictureOf(3)), 50);
    // The marker in the file overrides the parameter.
    EXPECT_LE(LargestDifference(Decode(FileOf("rgb.jpg"), DCT({.colorTransform = 1})).data, PictureOf(3)), 2);
}

TEST(DCTDecode, CutImageGivesItsRows) {
    for (const char* name : {"full.jpg", "half.jpg"}) {
        std::string coded = FileOf(name), whole = Decode(coded, DCT()).data;
        Decoded cut = Decode(coded.substr(0, coded.size() - 20), DCT());
        EXPECT_TRUE(cut.damaged);
        EXPECT_EQ(cut.data.size(), whole.size());
        // The first 16 rows have 37 * 3 bytes each. They are one row of 16 x 16 units in half.jpg
        // and two rows of 8 x 8 blocks in full.jpg, so damage in the last rows must not change
        // them.
        size_t sound = 37 * 3 * 16;
        EXPECT_EQ(cut.data.substr(0, sound), whole.substr(0, sound));
    }
}

// Reads until the filter gives no more data, because the failure may come late. The text is copied
// to the result before the filter is released.
std::string FailureOf(const std::string& coded) {
    RTStmPtr filter(DCTDecodeStmOpen(RTMemStmRdOpen(coded.data(), int32_t(coded.size()))));
    char buffer[100];
    while (RTStmRead(buffer, 1, sizeof buffer, filter.get()) > 0) {
    }
    EXPECT_TRUE(filter->error);
    return DCTFailureText(filter.get());
}

TEST(DCTDecode, RefusesWhatItCannotDecode) {
    const std::string good = FileOf("gray.jpg");
    // Returns the good file with one byte changed. The offset counts from the 0xFF of the first
    // such marker: 2 and 3 are the length, and the contents start at 4. In a frame segment, 6 and
    // 8 are the low bytes of height and width, and 11 has the sampling factors.
    auto changed = [&](std::string_view marker, size_t offset, int value) {
        std::string bad = good;
        bad[bad.find(marker) + offset] = char(value);
        return bad;
    };
    // Marker 0xC2 appears as 194 and 0xDB as 219. The SOS segment of a gray file takes 10 bytes
    // with its marker, so the coded data starts there. The counts that begin with 3 ask for three
    // codes of one bit, where only two exist, but their sum of 12 passes the earlier check of the
    // total.
    const struct {
        std::string coded, failure;
    } cases[] = {
        {FileOf("progressive.jpg"), "Non-baseline or invalid marker code = 194"},
        {"", "Source EOF before marker"},
        {good.substr(2), "SOS, DHT, DQT, or EOI marker before SOI marker"},
        {good.substr(0, 40), "Source EOF during marker"},
        {changed("\xFF\xC0", 4, 12), "Frame spec precision not 8"},
        {changed("\xFF\xC0", 6, 0), "0 length image (DNL markers not supported)"},
        {changed("\xFF\xC0", 8, 0), "0 width image"},
        {changed("\xFF\xC0", 9, 5), "Frame no. colors==5 not [1..4]"},
        {changed("\xFF\xC0", 11, 0x51), "Sampling not [1..4]"},
        {changed("\xFF\xC0", 12, 2), "SOF specified a QTable >= no. QTables"},
        {changed("\xFF\xDB", 5, 0), "DQT seg. ill. quantizer 0"},
        {changed("\xFF\xDB", 3, 10), "219 marker segment length is too short"},
        {std::string(good).replace(good.find("\xFF\xC4") + 5, 9, "\3\1\5\1\1\1\0\0\0", 9),
         "Over-committed Huffman spec."},
        {changed("\xFF\xC4", 4, 0x20), "Bad DHT segment table no."},
        {changed("\xFF\xDA", 5, 9), "No frame comp. ID equal to a scan component ID"},
        {changed("\xFF\xDA", 4, 2), "No. scan components > no. frame comp."},
        {changed("\xFF\xDA", 6, 0x11), "JPEG SOFn, DQT, or DHT marker missing before SOS"},
        {good.substr(0, good.find("\xFF\xDA") + 10) + "\xFF\xD9", "Illegal JPEG marker 0xD9 in MCU"},
        {good.substr(0, good.find("\xFF\xDA") + 10) + "\xFF\xD3", "Unexpected JPEG RST3 marker in MCU"},
        {good.substr(0, good.size() - 20), "Source EOF in 8x8 block no. 13"},
    };
    for (auto& c : cases) EXPECT_EQ(FailureOf(c.coded), c.failure);
}

// --- Encoder ----------------------------------------------------------------

TEST(DCTEncode, RoundTrip) {
    // Only the sampling factors of the first component vary. With three transformed colors, the
    // tolerance is 10 for 1 x 1 but 20 for 2 x 2, where four pixels share a chrominance sample.
    const struct {
        int colors, h, v, transform, tolerance;
    } cases[] = {{1, 1, 1, -1, 4}, {3, 1, 1, -1, 10}, {3, 2, 1, -1, 12}, {3, 2, 2, -1, 20}, {3, 1, 4, -1, 25},
                 {3, 1, 1, 0, 6},  {4, 1, 1, 0, 6},   {4, 1, 1, 1, 10},  {3, 3, 1, -1, 16}, {2, 2, 1, 0, 12}};
    // 37 x 21 leaves partial blocks in both directions, 1 x 1 is less than a block, and 16 x 25
    // has whole blocks across but one row over at the bottom.
    for (auto& c : cases)
        for (auto [width, height] : {std::pair(37, 21), std::pair(1, 1), std::pair(16, 25)}) {
            DCTParams params = {.columns = width, .rows = height, .colors = c.colors, .qFactor = 8000};
            params.hSamples[0] = c.h;
            params.vSamples[0] = c.v;
            params.colorTransform = c.transform;
            std::string picture = PictureOf(c.colors, width, height);
            std::string coded = Encode(picture, DCT(params, true));
            // The decoder isn't given the encoder's parameters, so it has to find the size and the
            // sampling in the coded data.
            Decoded decoded = Decode(coded, DCT());
            EXPECT_FALSE(decoded.damaged);
            EXPECT_LE(LargestDifference(decoded.data, picture), c.tolerance)
                << c.colors << ' ' << c.h << ' ' << c.v << ' ' << c.transform << ' ' << width;
        }
}

// The Huffman tables for every quality must have codes for the strongest contrasts.
TEST(DCTEncode, EncodesNoise) {
    std::string noise = Noise(64 * 64 * 3);
    // Each byte becomes 0 or 255 by its top bit, which gives the largest steps that samples allow.
    for (char& c : noise) c = c & 0x80 ? char(255) : char(0);
    for (int32_t qFactor : {0, 8191, 8192, 49151, 49152, 65536, 200000})
        for (int transform : {0, 1}) {
            DCTParams params = {.columns = 64, .rows = 64, .colors = 3, .qFactor = qFactor};
            params.colorTransform = transform;
            EXPECT_EQ(Decode(Encode(noise, DCT(params, true)), DCT()).data.size(), noise.size());
        }
}

TEST(DCTEncode, ChoosesTables) {
    // `dcCodes` has the numbers of codes with 1 to 4 bits. These strings begin with a zero byte
    // and need the suffix s, as they would be empty without it.
    const struct {
        const char* what;
        DCTParams params;
        std::string luminance, chrominance, dcCodes; // the first bytes of each
    } cases[] = {
        {"default",
         {.columns = 8, .rows = 8, .colors = 3},
         "\x06\x04\x04\x04\x05",
         "\x06\x07\x07\x0C\x0B",
         "\x00\x00\x07\x01"s},
        {"large",
         {.columns = 1300, .rows = 8, .colors = 3},
         "\x06\x04\x04\x06\x05",
         "\x06\x08\x08\x12\x0B",
         "\x00\x00\x07\x01"s},
        {"coarse",
         {.columns = 8, .rows = 8, .colors = 3, .qFactor = 0x20000},
         "\x13\x0F\x0F\x0F\x11",
         "\x14\x19\x19\x2D\x26",
         "\x00\x01\x05\x01"s},
        {"subsampled",
         {.columns = 8, .rows = 8, .colors = 3, .hSamples = {2, 1, 1, 1}},
         "\x06\x04\x04\x04\x05",
         "\x06\x06\x06\x06\x07",
         "\x00\x00\x07\x01"s},
    };
    for (auto& c : cases) {
        std::string coded = Encode(std::string(size_t(c.params.columns * 24), 'x'), DCT(c.params, true));
        // The length 0x84 is 132: two bytes for itself and 65 for each of two tables, which are a
        // table number and 64 quantizers. So the first quantizers start at 5, and the second at 5
        // + 64 + 1 = 70.
        size_t quantizers = coded.find("\xFF\xDB\x00\x84\x00"s), codes = coded.find("\xFF\xC4");
        // Without a match, npos + 5 would wrap round to 4, and the comparisons would look at
        // unrelated bytes.
        ASSERT_NE(quantizers, std::string::npos);
        EXPECT_EQ(coded.substr(quantizers + 5, 5), c.luminance) << c.what;
        EXPECT_EQ(coded.substr(quantizers + 70, 5), c.chrominance) << c.what;
        EXPECT_EQ(coded.substr(codes + 5, 4), c.dcCodes) << c.what;
    }
}

TEST(DCTEncode, CompleteAndIncompleteImages) {
    std::string coded;
    // Writes the given number of bytes to an image that needs 10 * 10 = 100. Returns how many were
    // taken and whether closing gave an error. The output is appended through the address of
    // `coded`, which therefore has to outlive the filter.
    auto write = [&](int32_t bytes) {
        coded.clear();
        RTStm* filter = DCTEncodeStmOpen(RTProcStmWrOpen(AppendTo, RTWord(&coded)),
                                         {.columns = 10, .rows = 10, .colors = 1});
        int32_t written = RTStmWrite(std::string(200, 'x').data(), 1, bytes, filter);
        EXPECT_EQ(RTStmFlush(filter), bytes > 101 ? -1 : 0);
        RTErrorCode error = RTStmClose(filter);
        return std::pair(written, error != 0);
    };
    EXPECT_EQ(write(100), std::pair(100, false));
    EXPECT_EQ(coded.substr(coded.size() - 2), "\xFF\xD9");
    EXPECT_EQ(write(95), std::pair(95, false)); // no error, but no end marker either
    // The minimum keeps the subtraction from going below zero if fewer than two bytes were
    // written.
    EXPECT_NE(coded.substr(coded.size() - std::min<size_t>(coded.size(), 2)), "\xFF\xD9");
    auto [written, failed] = write(120); // more than the image has
    EXPECT_LT(written, 120);
    EXPECT_TRUE(failed);
}

TEST(DCTEncode, RefusesParameters) {
    // A width of 65536 doesn't fit into the 16 bits that a frame segment has for it. The factors 4
    // x 4 are each in range, but with the other components they make 16 + 1 + 1 = 18 blocks in a
    // unit, and JPEG allows 10.
    for (DCTParams params :
         {DCTParams{.columns = 0, .rows = 1, .colors = 1}, DCTParams{.columns = 1, .rows = 0, .colors = 1},
          DCTParams{.columns = 1, .rows = 1, .colors = 5},
          DCTParams{.columns = 65536, .rows = 1, .colors = 1},
          DCTParams{.columns = 1, .rows = 1, .colors = 3, .hSamples = {5, 1, 1, 1}},
          DCTParams{.columns = 1, .rows = 1, .colors = 3, .hSamples = {4, 1, 1, 1}, .vSamples = {4, 1, 1, 1}},
          DCTParams{.columns = 1, .rows = 1, .colors = 3, .colorTransform = 2}}) {
        RTStmPtr below(RTNullStmOpen());
        EXPECT_EQ(RTTry([&] { DCTEncodeStmOpen(below.get(), params); }), kErrorImageCodec);
    }
}

} // namespace
