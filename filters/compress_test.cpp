// LZW, Flate and the row predictors that both can use.
#include "filters/predictor.h"
#include "filters/test_codecs.h"

using namespace filters;

using namespace std::string_literals;

namespace {

// The lambda copies `params` and `encode`, so the returned function can be used after this call
// has ended.
OpenFilter LZW(LZWParams params, bool encode = false) {
    return [=](RTStm* below) {
        return encode ? LZWEncodeStmOpen(below, params) : LZWDecodeStmOpen(below, params);
    };
}
OpenFilter Flate(FlateParams params, bool encode = false) {
    return [=](RTStm* below) {
        return encode ? FlateEncodeStmOpen(below, params) : FlateDecodeStmOpen(below, params);
    };
}

// --- LZW --------------------------------------------------------------------

TEST(LZW, DecodesPublishedExample) {
    // The "EI" after the data must stay unread: the 9 in the expected result is the length of
    // `coded` alone.
    const std::string coded = "\x80\x0B\x60\x50\x22\x0C\x0C\x85\x01"s;
    EXPECT_EQ(Decode(coded + "EI", LZW({})), (Decoded{"-----A---B", false, 9}));
    EXPECT_EQ(Encode("-----A---B", LZW({}, true)), coded);
}

// The data is long enough to need codes of every width and to fill the table.
TEST(LZW, RoundTripAcrossWidthsAndClears) {
    for (int early : {0, 1})
        for (const std::string& plain : {Noise(30000), std::string(30000, 'x'), Noise(300), ""s}) {
            // The encoder and the decoder must use the same `earlyChange`, because it moves the
            // point at which codes get wider.
            std::string coded = Encode(plain, LZW({.earlyChange = early}, true));
            EXPECT_EQ(Decode(coded + "EI", LZW({.earlyChange = early})),
                      (Decoded{plain, false, coded.size()}));
        }
}

// Data that is cut off must still give all that was decoded before the cut, and report the damage.
// The three bytes of the second check contain the 9-bit codes 256, which clears the table, and
// 258, the first free one. After a clear there is no previous string from which 258 could be made,
// so there is no output.
TEST(LZW, DamagedData) {
    std::string coded = Encode(Noise(5000), LZW({}, true));
    Decoded cut = Decode(coded.substr(0, 3000), LZW({}));
    EXPECT_TRUE(cut.damaged);
    EXPECT_GT(cut.data.size(), 2000u);
    EXPECT_EQ(cut.data, Noise(5000).substr(0, cut.data.size()));
    // The first free code is valid only if there is a string before it.
    EXPECT_EQ(Decode("\x80\x40\x80"s, LZW({})).data, "");
    // So few codes never leave the first width, so even an extreme `earlyChange` must not change
    // the result.
    EXPECT_EQ(Decode(Encode("abab", LZW({}, true)), LZW({.earlyChange = INT32_MIN})).data, "abab");
}

// The second decoder runs from start to end while the first one is in the middle of its data. The
// first must then continue with its own state.
TEST(LZW, TwoStreamsAtOnce) {
    std::string coded = Encode("abcabcabcabc", LZW({}, true));
    RTStmPtr first(LZWDecodeStmOpen(RTMemStmRdOpen(coded.data(), int32_t(coded.size()))));
    EXPECT_EQ(RTStmGetc(first.get()), 'a');
    EXPECT_EQ(Decode(coded, LZW({})).data, "abcabcabcabc");
    EXPECT_EQ(RTStmGetc(first.get()), 'b');
}

// --- Flate ------------------------------------------------------------------

TEST(Flate, StandsBehindTheChecksum) {
    // The expected number of used bytes includes the checksum at the end of the zlib data, but not
    // the "EI" behind it.
    for (int effort : {-1, 0, 1, 6, 12})
        for (const std::string& plain : {Noise(200000), std::string(200000, 'x'), ""s}) {
            std::string coded = Encode(plain, Flate({.effort = effort}, true));
            EXPECT_EQ(DecodeIn(coded + "EI", 1 << 30, Flate({})), (Decoded{plain, false, coded.size()}));
            EXPECT_EQ(DecodeIn(coded + "EI", 1, Flate({})), (Decoded{plain, false, coded.size()}));
        }
}

// The long run packs so tightly that the first 200 coded bytes stand for more than 50000 plain
// ones, which must arrive although the end is missing. With a wrong checksum, all data arrives and
// only the damage flag tells the difference.
TEST(Flate, DeliversWhatCanBeHad) {
    const std::string plain = std::string(100000, 'x') + Noise(1000);
    std::string coded = Encode(plain, Flate({}, true));
    Decoded cut = Decode(coded.substr(0, 200), Flate({}));
    EXPECT_TRUE(cut.damaged);
    EXPECT_GT(cut.data.size(), 50000u);
    EXPECT_EQ(cut.data, plain.substr(0, cut.data.size()));

    coded.back() ^= 1; // the checksum
    EXPECT_EQ(Decode(coded, Flate({})), (Decoded{plain, true, coded.size()}));
}

// The cases are an unknown predictor, 16-bit samples with the TIFF predictor, an empty row, a row
// size that overflows, and a negative number of colors. Decoding must fail before it uses a single
// byte, and encoding must accept none.
TEST(Flate, ImpossibleRowsAreAnError) {
    std::string coded = Encode("abc", Flate({}, true));
    for (FlateParams params :
         {FlateParams{.predictor = 5}, FlateParams{.predictor = 2, .bitsPerComponent = 16},
          FlateParams{.predictor = 12, .columns = 0},
          FlateParams{.predictor = 12, .columns = INT32_MAX, .colors = INT32_MAX},
          FlateParams{.predictor = 2, .columns = 1, .colors = -1}}) {
        EXPECT_EQ(Decode(coded, Flate(params)), (Decoded{"", true, 0}));
        RTStmPtr encoder(FlateEncodeStmOpen(RTNullStmOpen(), params));
        EXPECT_EQ(RTStmWrite("abc", 1, 3, encoder.get()), 0);
    }
}

// --- Predictors -------------------------------------------------------------

std::string Apply(PredictorParams params, std::string data, size_t piece, bool* known = nullptr) {
    // No test passes a piece longer than the 1000 given here.
    auto predictor = PredictorNew(params, 1000);
    std::string result;
    for (size_t at = 0; at < data.size(); at += piece) {
        auto* bytes = reinterpret_cast<uint8_t*>(data.data() + at);
        int32_t length = int32_t(std::min(piece, data.size() - at));
        // Apply replaces the pointer and the length with those of its result, which can be shorter
        // or longer than the piece.
        bool ok = predictor->Apply(&bytes, &length);
        if (known) *known = ok;
        result.append(reinterpret_cast<char*>(bytes), size_t(length));
        // The output of the failing call has been appended already, so the rows before the unknown
        // method are kept.
        if (!ok) break;
    }
    return result;
}

// Rows of three pixels with three colors, for all five methods of prediction.
TEST(Predictor, DecodesPngRows) {
    // Each coded row is a method byte and 9 bytes of differences. In the third row, method 1 adds
    // the pixel to the left: 01 07 00 is followed by 7F F9 80, which gives 80 00 80 modulo 256.
    const std::string coded = "\x02\x64\x07\xC8\xFF\x01\x00\xFF\x80\x64"s
                              "\x04\x00\xF8\x37\xFB\x08\x64\x0D\x7A\x9C"s
                              "\x01\x01\x07\x00\x7F\xF9\x80\x7F\xFA\x7A"s
                              "\x03\xFA\xFC\x07\x0B\x82\xBD\x24\x82\xE7"s
                              "\x00\x80\xFA\x80\xFA\xFA\xC8\xFA\x64\xC8"s
                              "\x04\x80\x86\x87\x48\x81\xE4\xB8\x7F\x9D"s
                              "\x03\x01\xBF\xFC\x9D\x48\x50\xBA\x63\xFF"s;
    const std::string plain = "\x64\x07\xC8\xFF\x01\x00\xFF\x80\x64"s
                              "\x64\xFF\xFF\xFA\x07\x64\x07\xFA\x00"s
                              "\x01\x07\x00\x80\x00\x80\xFF\xFA\xFA"s
                              "\xFA\xFF\x07\xC8\x01\x00\x07\xFF\x64"s
                              "\x80\xFA\x80\xFA\xFA\xC8\xFA\x64\xC8"s
                              "\x00\x80\x07\xC8\x01\x64\x80\x80\x01"s
                              "\x01\xFF\xFF\x01\xC8\x01\xFA\x07\x00"s;
    // Rows have 3 pixels * 3 colors * 8 bits, or 9 bytes. The loop tries each piece size from 1 to
    // all 70 bytes, so pieces end at every place in a row.
    const PredictorParams params = {false, 15, 3, 3, 8};
    for (size_t piece = 1; piece <= coded.size(); piece++)
        EXPECT_EQ(Apply(params, coded, piece), plain) << piece;

    bool known = true;
    // After one good row of 10 bytes, the method 5 does not exist. The 9 plain bytes of the good
    // row must still come out.
    EXPECT_EQ(Apply(params, coded.substr(0, 10) + "\x05" + coded, 100, &known), plain.substr(0, 9));
    EXPECT_FALSE(known);
}

// The samples 1, 3, 5 become 1, 2, 2, and the padding A stays. The next row starts anew: 2, 1, 0
// becomes 2, F, F, because differences wrap at 4 bits.
TEST(Predictor, TiffKeepsPaddingAndRestartsEachRow) {
    // A row has three samples of 4 bits. The last half byte is not a sample.
    EXPECT_EQ(Apply({true, 2, 3, 1, 4}, "\x13\x5A\x21\x0B", 1), "\x12\x2A\x2F\xFB");
    EXPECT_EQ(Apply({false, 2, 3, 1, 4}, "\x12\x2A\x2F\xFB", 3), "\x13\x5A\x21\x0B");
    // A row has two pixels of three bytes. "bdf" minus "abc" is 1, 2, 3, and the last "abc" begins
    // a new row, so it is unchanged even though this row is incomplete.
    EXPECT_EQ(Apply({true, 2, 2, 3, 8}, "abcbdfabc", 100), "abc\1\2\3abc");
}

TEST(Predictor, RoundTripInAnyPieces) {
    // Some rows end with unused bits: 77 pixels of one bit take 10 bytes, with 3 bits left. For
    // some sizes the 1000 bytes also end within a row.
    const struct {
        int columns, colors, bits;
    } rows[] = {{31, 3, 8}, {10, 4, 8}, {1, 1, 8}, {77, 1, 1}, {13, 3, 2}, {5, 1, 4}, {7, 3, 16}};
    const std::string plain = Noise(1000);
    for (int kind : {1, 2, 10, 11, 12, 13, 14, 15})
        for (auto& row : rows)
            for (size_t piece : {size_t{3}, size_t{50}, size_t{1000}}) {
                if (kind == 2 && row.bits == 16) continue;
                PredictorParams params = {true, kind, row.columns, row.colors, row.bits};
                std::string coded = Apply(params, plain, piece);
                // Kinds 10 to 14 fix the method, so 12 writes a 2. With 15 the encoder chooses,
                // and method 1 is expected for the first row.
                if (kind > 2) {
                    EXPECT_EQ(coded[0], kind == 15 ? 1 : kind - 10);
                }
                params.encode = false;
                // Decoding uses other pieces than encoding: 3 becomes 1000, and 50 becomes 953.
                // The result must not depend on where pieces end.
                EXPECT_EQ(Apply(params, coded, 1003 - piece), plain) << kind << ' ' << row.columns;
            }
}

TEST(Predictor, WorksForBothCodecs) {
    const std::string plain = Noise(30 * 3 * 100);
    for (int kind : {2, 12}) {
        std::string coded = Encode(plain, Flate({kind, 30, 3, 8}, true));
        EXPECT_EQ(Decode(coded, Flate({kind, 30, 3, 8})).data, plain);
        coded = Encode(plain, LZW({kind, 30, 3, 8}, true));
        EXPECT_EQ(Decode(coded, LZW({kind, 30, 3, 8})).data, plain);
    }
    // LZW with the TIFF predictor writes whole pixels only.
    EXPECT_EQ(Decode(Encode("abcdefg", LZW({2, 2, 3, 8}, true)), LZW({2, 2, 3, 8})).data, "abcdef");
}

} // namespace
