// Tests every decoder with damaged data, and with data that has not arrived yet. The environment variable
// FILTERS_DAMAGE sets the number of damaged inputs for each case.
#include "filters/test_codecs.h"

#include <cstdlib>
#include <fstream>
#include <random>

namespace {

// A file that can't be opened gives an empty string and no error, so a wrong name shows up only in
// the tests that use the data.
std::string FileOf(const std::string& name) {
    std::ifstream file(TEST_FILES "/" + name, std::ios::binary);
    return {std::istreambuf_iterator<char>(file), {}};
}

// Makes one to four random changes to a copy of the data. The generator is passed by reference, so
// each call continues its sequence and gives different damage.
std::string Damage(std::string data, std::mt19937& random) {
    // A cut at position 0 leaves nothing, and the loop must then stop, because the next position
    // is taken modulo the size.
    for (int changes = 1 + int(random() % 4); changes > 0 && !data.empty(); changes--) {
        size_t at = random() % data.size(), length = 1 + random() % 16;
        switch (random() % 6) {
        case 0: data.resize(at); break;
        case 1: data.erase(at, length); break;
        // Repeats a part of the data at another place. substr makes a copy first, so the insertion
        // can't disturb its own source.
        case 2: data.insert(at, data.substr(random() % data.size(), length)); break;
        case 3: data[at] = char(random() % 2 ? 0xFF : 0); break;
        case 4: data[at] = char(random()); break;
        default: data[at] = char(data[at] ^ 1 << random() % 8);
        }
    }
    return data;
}

// The error of the stream below must reach the reader.
TEST(Damaged, ErrorsOfTheStreamBelowPassThrough) {
    struct Source {
        std::string data;
        size_t arrived, given = 0;
        static int32_t Read(void* buffer, int32_t size, RTWord self) {
            auto* source = reinterpret_cast<Source*>(self);
            // Gives at most 40 bytes at a time, so that the decoders have to ask again within
            // their data.
            size_t count = std::min({size_t(size), size_t{40}, source->arrived - source->given});
            // Running out of arrived bytes raises the error only while more data is to come. Once
            // everything has been given, the count of 0 is a normal end.
            if (count == 0 && source->given < source->data.size()) Raise(kErrorNotThereYet);
            std::memcpy(buffer, source->data.data() + source->given, count);
            source->given += count;
            return int32_t(count);
        }
    };
    const struct {
        std::string data;
        OpenFilter open;
    } cases[] = {
        {Encode(Noise(500), ASCII85EncodeStmOpen), ASCII85DecodeStmOpen},
        {Encode(Noise(500), [](RTStm* below) { return LZWEncodeStmOpen(below); }),
         [](RTStm* below) { return LZWDecodeStmOpen(below); }},
        {Encode(Noise(500), [](RTStm* below) { return FlateEncodeStmOpen(below); }),
         [](RTStm* below) { return FlateDecodeStmOpen(below); }},
        {FileOf("runs.g3"), [](RTStm* below) { return CCITTFaxDecodeStmOpen(below, {.columns = 5120}); }},
        {FileOf("half.jpg"), [](RTStm* below) { return DCTDecodeStmOpen(below); }},
    };
    for (auto& c : cases) {
        // The last 50 bytes never arrive, so each decoder must run into the error. With 600 bytes
        // of data, it comes after 550.
        Source source = {c.data, c.data.size() - 50};
        RTStmPtr filter(c.open(RTProcStmRdOpen(Source::Read, RTWord(&source))));
        char buffer[100];
        EXPECT_EQ(RTTry([&] {
                      while (RTStmRead(buffer, 1, sizeof buffer, filter.get()) > 0) {
                      }
                  }),
                  kErrorNotThereYet);
        // DecoderFill sets the error flag before it calls the codec and clears it only on return.
        // A raised error skips that, so the flag still stops this read.
        EXPECT_EQ(RTStmGetc(filter.get()), -1); // no wrong data after the error
    }
}

TEST(Damaged, DecodersComeToAnEnd) {
    std::string text;
    // Mixes long and short runs of the values 0 to 4. A 16 appends 16 bytes of value 1, while 17
    // appends only 17 % 3 = 2 bytes of value 2.
    for (unsigned char c : Noise(300)) text.append(c % 8 ? c % 3 : c, char(c % 5));

    struct Case {
        std::string name, coded;
        OpenFilter decode;
        size_t mostOutput; // the most bytes that `decode` may return
    };
    std::vector<Case> cases = {
        {"hex", Encode(text, ASCIIHexEncodeStmOpen), ASCIIHexDecodeStmOpen, 4000},
        {"85", Encode(text, ASCII85EncodeStmOpen), ASCII85DecodeStmOpen, 10000},
        {"runs", Encode(text, [](RTStm* below) { return RunLengthEncodeStmOpen(below); }),
         RunLengthDecodeStmOpen, 100000},
    };
    for (int predictor : {1, 2, 15}) {
        LZWParams lzw = {.predictor = predictor, .columns = 17, .colors = 3};
        cases.push_back({"lzw", Encode(text, [=](RTStm* below) { return LZWEncodeStmOpen(below, lzw); }),
                         [=](RTStm* below) { return LZWDecodeStmOpen(below, lzw); }, 4000000});
        FlateParams flate = {.predictor = predictor, .columns = 17, .colors = 3};
        cases.push_back({"flate",
                         Encode(text, [=](RTStm* below) { return FlateEncodeStmOpen(below, flate); }),
                         [=](RTStm* below) { return FlateDecodeStmOpen(below, flate); }, 4000000});
    }
    for (int k : {-1, 0, 4})
        for (bool lines : {false, true}) {
            FaxParams fax = {.k = k, .columns = 136, .endOfLine = lines, .uncompressed = true};
            // 136 columns of one bit take 17 bytes. The text is cut to a multiple of 17, so that
            // the encoder gets whole rows.
            std::string rows = text.substr(0, text.size() / 17 * 17);
            cases.push_back({"fax",
                             Encode(rows, [=](RTStm* below) { return CCITTFaxEncodeStmOpen(below, fax); }),
                             [=](RTStm* below) { return CCITTFaxDecodeStmOpen(below, fax); }, 1000000});
        }
    for (const char* name :
         {"full.jpg", "half.jpg", "wide.jpg", "gray.jpg", "cmyk.jpg", "scans.jpg", "extended.jpg"})
        cases.push_back({name, FileOf(name), [](RTStm* below) { return DCTDecodeStmOpen(below); }, SIZE_MAX});

    const char* wanted = std::getenv("FILTERS_DAMAGE");
    // A value that is not a number gives 0 rounds, and then nothing is tested.
    const int rounds = wanted ? std::atoi(wanted) : 60;
    // The fixed seed makes failures repeatable. All cases share the generator, so another number
    // of rounds also changes the damage of the later cases.
    std::mt19937 random(1);
    for (const Case& c : cases)
        for (int round = 0; round < rounds; round++) {
            std::string damaged = Damage(c.coded, random);
            // The + 1 keeps the number above 0 if the damage has removed all data.
            Trickle trickle{damaged, round % 2 ? damaged.size() + 1 : 1 + random() % 50};
            RTStmPtr filter(c.decode(RTProcStmRdOpen(Trickle::Read, RTWord(&trickle))));
            char buffer[4096];
            size_t output = 0;
            // A decoder that never ends would hang here or exceed `mostOutput`. Leaving the loop
            // is not enough: the stream must also say whether it ended or failed.
            for (int32_t count; (count = RTStmRead(buffer, 1, sizeof buffer, filter.get())) > 0;)
                output += size_t(count);
            ASSERT_TRUE(filter->eof || filter->error) << c.name << ' ' << round;
            ASSERT_LE(output, c.mostOutput) << c.name << ' ' << round;
        }
}

} // namespace
