/*
 * Tests how stream objects store, encode, measure and return their data, mostly by reading it back
 * and comparing the bytes. One group of tests creates streams from memory with NewStream, which
 * destroys the source, so that data can come back only from the document's own copy. Another group
 * opens small files built with TestFile, whose lengths or keywords are wrong, and expects the real
 * data nevertheless. The rest covers filter chains, outside files, and failures, after which old
 * data, object counts and memory use must be as before.
 */
#include "objects/streams/stream_data.h"

#include "filters/filters.h"
#include "objects/security/encryption.h"
#include "objects/storage/document_record.h"
#include "objects/streams/filter_chain.h"
#include "objects/test_document.h"
#include "objects/test_file.h"
#include "platform/control/memory.h"

#include <fstream>

using namespace objects;

namespace {

class Streams : public DocumentTest {
protected:
    static std::string ReadAll(RTStm* stm) {
        // Reads at most 100000 bytes, so longer test data would be cut off here. Damage that a
        // filter reports fails the test even if the bytes are right.
        std::string data(100000, '\0');
        data.resize(size_t(RTStmRead(data.data(), 1, int32_t(data.size()), stm)));
        EXPECT_FALSE(stm->error);
        return data;
    }
    static std::string Data(LumObj stream, LumDataForm form) {
        return ReadAll(RTStmPtr(LumStreamOpenStm(stream, form)).get());
    }

    // Returns a new stream object. The source of its data is closed and overwritten before that.
    LumObj NewStream(std::string data, bool decoded, LumObj dict = {}, int32_t start = 0,
                     int32_t length = -1) {
        RTStmPtr source(RTMemStmRdOpen(data.data(), int32_t(data.size())));
        LumObj stream = LumNewStream(doc, true, source.get(), start, decoded, dict, {}, length);
        // If the new stream still referred to this buffer, question marks would show up in the
        // comparisons.
        data.assign(data.size(), '?');
        return stream;
    }
};

TEST_F(Streams, LeaveNothingBehindWhenThereIsNoMemoryForAFilter) {
    const uint64_t used = platform::MemoryUsed();
    int failures = 0;
    // 100 attempts, with 0 to 198000 bytes to spare, so that memory runs out at different steps of
    // opening the filter.
    for (uint64_t room = 0; room < 200'000; room += 2000) {
        RTStmPtr below(RTMemStmRdOpen("", 0));
        const uint64_t budget = platform::SetMemoryBudget(platform::MemoryUsed() + room);
        // The budget must be lifted again before the next attempt and before the expectations
        // below, which may need memory themselves.
        const AtExit restore([=] { platform::SetMemoryBudget(budget); });
        RTStmPtr filter;
        if (RTTry([&] { filter.reset(FlateDecodeStmOpen(below.get())); }))
            failures++;
        else
            below.release(); // owned by the filter now
    }
    // Makes sure that the small budgets really caused failures. Without them, the comparison of
    // the memory use would prove little.
    EXPECT_GT(failures, 30);
    EXPECT_EQ(platform::MemoryUsed(), used);
}

TEST_F(Streams, KeepTheirDataWithoutTheSource) {
    std::string text;
    // The pattern changes its step all the time, so lost or shifted bytes are noticed. 9000 bytes
    // need at least three pieces of the 4096-byte buffer in Slice.
    for (int i = 0; i < 9000; i++) text += char(i * i >> 3);
    LumObj all = NewStream(text, false);
    LumObj part = NewStream(text, false, Parse("<< /Type /X >>"), 100, 50);
    EXPECT_EQ(Data(all, kDataStored), text);
    EXPECT_EQ(LumStreamLength(all), 9000);
    EXPECT_EQ(Data(part, kDataDecoded), text.substr(100, 50));
    EXPECT_EQ(LumDictGetName(part, atom::Type), RTAtomFromString("X"));
    EXPECT_EQ(Data(NewStream("", false, {}, 0, 0), kDataDecoded), "");
    // This data does not lie in a document file, so it has no position there.
    EXPECT_RAISES(kErrorNotForThisObject, LumStreamPos(all));

    // After a change of the dictionary, the stream still has its data.
    LumDictPut(part, atom::Type, LumDirectInteger(1));
    LumObjUnload(part);
    EXPECT_EQ(Data(part, kDataStored), text.substr(100, 50));

    uint8_t buffer[10];
    EXPECT_EQ(LumStreamGetData(all, buffer, 10), 10);
    EXPECT_EQ(std::string_view(reinterpret_cast<char*>(buffer), 10), text.substr(0, 10));
}

TEST_F(Streams, AreEncodedByTheirFilters) {
    std::string text(5000, 'x');
    // The first filter is the first one for decoding, so encoding runs in the opposite order: the
    // text is compressed, and the result is written as hexadecimal digits.
    LumObj filters = LumNewFilterValue(doc, {atom::ASCIIHexDecode, atom::Fl});
    LumObj dict = LumNewDict(doc, false, 2);
    LumDictPut(dict, atom::Filter, filters);
    LumObj stream = NewStream(text, true, dict);
    EXPECT_EQ(Data(stream, kDataDecoded), text);
    std::string stored = Data(stream, kDataStored);
    EXPECT_EQ(stored.find_first_not_of("0123456789ABCDEFabcdef>\r\n"), std::string::npos);
    // Length must count the encoded bytes, not the 5000 bytes of the text.
    EXPECT_EQ(int32_t(stored.size()), LumStreamLength(stream));
    EXPECT_EQ(Text(stream).find("/Filter [ /ASCIIHexDecode /Fl ]") != std::string::npos, true);
}

TEST_F(Streams, ImagesAreEncodedByTheirParameters) {
    // One byte per pixel for 64 x 16 gray pixels, and one bit per pixel for the fax image, where a
    // row of 64 pixels takes 8 bytes.
    std::string gray(64 * 16, '\x80'), bits(8 * 16, '\x0F');
    LumObj jpeg = NewStream(gray, true, Parse("<</Filter/DCT/EncodeParms<</Columns 64/Rows 16/Colors 1>>>>"));
    // These two bytes begin every JPEG file. The lossy format returns the image exactly because it
    // is a uniform gray of 128, the level that JPEG subtracts before its transform, so there is
    // nothing to round.
    EXPECT_EQ(Data(jpeg, kDataStored).substr(0, 2), "\xFF\xD8");
    EXPECT_EQ(Data(jpeg, kDataDecoded), gray);
    LumObj fax = NewStream(bits, true,
                           Parse("<</Filter[/CCF]/EncodeParms[<</K -1/Columns 64/Rows 16>>]"
                                 "/DecodeParms[<</K -1/Columns 64/Rows 16>>]>>"));
    // Every row equals the one above it, which two-dimensional fax coding stores in a few bits. So
    // the 128 bytes must shrink to less than half.
    EXPECT_LT(LumStreamLength(fax), 60);
    EXPECT_EQ(Data(fax, kDataDecoded), bits);
}

TEST_F(Streams, DataWithoutAnEndMarkEndsWithItsLength) {
    // Three encodings of "abc" without their end marks, which would be ">", "~>" and the byte
    // 0x80. In the run-length data, the byte 2 announces three literal bytes. The decoders must
    // accept the end of the data below them instead.
    const std::pair<const char*, std::string> cases[] = {{"AHx", "616263"}, {"A85", "@:E^"}, {"RL", "\2abc"}};
    for (const auto& [filter, coded] : cases) {
        const std::string text =
            TestFile().Add({{1, TestStream("/Filter /" + std::string(filter), coded)}}, "/Root 1 0 R").text;
        Open(text);
        EXPECT_EQ(Data(LumDocGetObject(doc, 1), kDataDecoded), "abc") << filter;
    }
}

TEST_F(Streams, FiltersNeedNoLength) {
    // None of these gives a number: a string, a reference to an object that cannot be parsed, and
    // a reference to an object that the file does not have.
    for (const char* length : {"(x)", "2 0 R", "9 0 R"}) {
        TestFile file;
        file.Add({{1, "<< /Filter /AHx /Length " + std::string(length) + " >>\nstream\n616263>\nendstream"},
                  {2, "<< damaged"}},
                 "/Root 1 0 R");
        Open(file.text);
        EXPECT_EQ(Data(LumDocGetObject(doc, 1), kDataDecoded), "abc") << length;
    }
}

TEST_F(Streams, ReadOneFileInTurns) {
    std::string a(20000, 'a'), b = "62626262>";
    TestFile file;
    file.Add({{1, "<< /Length 20000 >> stream\r\n" + a + "\nendstream"},
              {2, "<< /Length 3 /Filter /AHx >>\nstream\r" + b + "\nendstream"}}, // a wrong length
             "/Root 1 0 R");
    LumDocOpen(doc, RTMemStmRdOpen(file.text.data(), int32_t(file.text.size())), nullptr, false, 0, 0);
    RTStmPtr first(LumStreamOpenStm(LumDocGetObject(doc, 1), kDataDecoded));
    RTStmPtr second(LumStreamOpenStm(LumDocGetObject(doc, 2), kDataDecoded));
    std::string fromFirst, fromSecond;
    // 5000 bytes exceed the 4096-byte buffer of a slice, so the first stream has to refill while
    // the second is in use. Each slice must go to its own position for this, or it would continue
    // at the place where the other one stopped.
    for (int i = 0; i < 4; i++) {
        for (int k = 0; k < 5000; k++) fromFirst += char(RTStmGetc(first.get()));
        fromSecond += char(RTStmGetc(second.get()));
    }
    EXPECT_EQ(RTStmGetc(first.get()), -1);
    EXPECT_EQ(RTStmGetc(second.get()), -1);
    EXPECT_EQ(fromFirst, a);
    // Four pairs of digits give four letters, one per round. With the stated length of 3, the
    // decoder would get no more than "626".
    EXPECT_EQ(fromSecond, "bbbb");
    // The position counts from the start of the file and is that of the first byte after the line
    // end behind "stream".
    EXPECT_EQ(file.text[size_t(LumStreamPos(LumDocGetObject(doc, 1)))], 'a');
}

// The Length of encoded data is an indirect object. It stays in the dictionary when the data is replaced,
// unless the new length is given as 0.
TEST_F(Streams, EncodedDataCanBeReplacedByNone) {
    for (const int32_t length : {0, -1}) {
        const LumObj stream = NewStream("old", true, Parse("<< /Filter /LZWDecode >>"));
        LumStreamSetData(stream, RTStmPtr(RTMemStmRdOpen("", 0)).get(), 0, true, {}, {}, length);
        EXPECT_EQ(Data(stream, kDataDecoded), "");
        // An encoder may write some codes even for empty input, so the test does not demand that
        // nothing is stored. The Length and the stored size must agree in both cases.
        EXPECT_EQ(int32_t(Data(stream, kDataStored).size()), LumStreamLength(stream));
    }
}

TEST_F(Streams, AFailedChangeChangesNothing) {
    LumObj stream = NewStream("old", false);
    LumObj dict = Parse("<< /Filter /Unknown >>");
    RTStmPtr source(RTMemStmRdOpen("new", 3));
    // Three ways to fail: a filter that cannot be opened for encoding, a source with 3 bytes where
    // 99 are wanted, and no source at all.
    EXPECT_RAISES(kErrorUnknownFilter, LumStreamSetData(stream, source.get(), 0, true, dict, {}, 3));
    EXPECT_RAISES(kErrorStreamShort, LumStreamSetData(stream, source.get(), 0, false, {}, {}, 99));
    EXPECT_RAISES(kErrorBadParameter, LumStreamSetData(stream, nullptr, 0, false, {}, {}, -1));
    EXPECT_EQ(Data(stream, kDataDecoded), "old");
    EXPECT_EQ(LumStreamLength(stream), 3);
    // The same source works again after the failures, because the data is taken from the given
    // start, 0, and not from where the failed attempt stopped.
    LumStreamSetData(stream, source.get(), 0, false, {}, {}, 3);
    EXPECT_EQ(Data(stream, kDataDecoded), "new");
    // The dictionary of a new stream must be a direct object, and an array is no substitute for
    // it.
    EXPECT_RAISES(kErrorIndirectStreamDict, NewStream("x", false, LumNewDict(doc, true, 1)));
    EXPECT_RAISES(kErrorNotDict, NewStream("x", false, Parse("[]")));
}

// A plug-in may try again and again, so each attempt must free the objects that it has created.
TEST_F(Streams, OnesThatCannotBeCreatedLeaveNothingBehind) {
    const LumObj dict = Parse("<< /Filter /Unknown >>");
    const auto fail = [&] {
        EXPECT_RAISES(kErrorStreamShort, NewStream("x", false, {}, 0, 99));
        EXPECT_RAISES(kErrorUnknownFilter, NewStream("x", true, dict));
        // Counts the entries of both object tables, so that a forgotten object of either kind is
        // noticed.
        return doc->tables[0].count + doc->tables[1].count;
    };
    // The first round may enlarge the tables. The second one must manage with the entries that the
    // first has freed, so the sum stays equal.
    const int32_t objects = fail();
    EXPECT_EQ(fail(), objects);
    // The caller's dictionary must not keep a Length from the failed attempt.
    EXPECT_FALSE(LumDictKnown(dict, atom::Length));
}

// The stream must not keep a source that the caller closes, even if its old Length cannot be read.
TEST_F(Streams, AFailedChangeForgetsItsSource) {
    const std::string text =
        TestFile()
            .Add({{1, "<< /Length 2 0 R >> stream\nold\nendstream"}, {2, "<< damaged"}}, "/Root 1 0 R")
            .text;
    Open(text);
    const LumObj stream = LumDocGetObject(doc, 1);
    // The source is a temporary object that is closed at the end of this statement. If the stream
    // still named it as the place of its data, the next line would read from a closed stream.
    EXPECT_RAISES(kSyntaxKeyword,
                  LumStreamSetData(stream, RTStmPtr(RTMemStmRdOpen("new", 3)).get(), 0, false, {}, {}, -1));
    EXPECT_EQ(Data(stream, kDataDecoded), "old");
}

TEST_F(Streams, WrongLengthsAreCorrected) {
    const std::string zeros(100, '\0');
    const struct {
        std::string length, data, expected;
    } cases[] = {
        {"/Length 3", "abc", "abc"},
        {"/Length 4", "abc\n", "abc\n"},
        {"/Length 1", "abc", "abc"},
        {"/Length 0", "abc", "abc"},
        {"/Length 0", "", ""},
        {"/Length 99", "abc", "abc"}, // the stated end is inside the next stream
        {"/Length 99999999", "abc", "abc"},
        {"/Length -7", "abc", "abc"},
        {"/Length 2 0 R", "abc", "abc"}, // an integer, but not the right one
        {"/Length 9 0 R", "abc", "abc"},
        {"/Length 1 0 R", "abc", "abc"},
        {"/Length /x", "abc", "abc"},
        {"", "abc", "abc"},
        {"/Length 5", "abc" + zeros.substr(95), "abc" + zeros.substr(95)},
        {"/Length 5", "abc" + zeros, "abc" + zeros},
        {"/Length 3", "abc\nendstream ", "abc"},
    };
    // Object 2 is the wrong integer to which one Length refers. Object 3 is long enough for the
    // stated end of 99 bytes to fall into it.
    for (const auto& [length, data, expected] : cases) {
        TestFile file;
        file.Add({{1, "<< " + length + " >> stream\n" + data + "\nendstream"},
                  {2, "77"},
                  {3, TestStream("", std::string(200, 'x'))}},
                 "/Root 1 0 R");
        Open(file.text);
        const LumObj stream = LumDocGetObject(doc, 1);
        EXPECT_EQ(LumStreamLength(stream), int32_t(expected.size())) << length;
        for (const LumDataForm form : {kDataStored, kDataDecoded})
            EXPECT_EQ(Data(stream, form), expected) << length;
        // The dictionary must show the corrected number, even where Length was a reference or
        // missing. Reading a damaged file must not mark the document as changed, though.
        const std::string stated = "/Length " + std::to_string(expected.size());
        EXPECT_NE(Text(stream).find(stated), std::string::npos) << length;
        EXPECT_FALSE(LumDocIsDirty(doc));
    }
}

// The line end after encrypted data is not encrypted.
TEST_F(Streams, WrongLengthsOfEncipheredData) {
    const uint8_t key[] = {1, 2, 3, 4, 5};
    std::string data = "abc";
    LumEncryptData(data.data(), 3, data.data(), key, sizeof key);
    // Length 1 is wrong, so the end has to be searched for. With "\r\n", the search gives 5 bytes,
    // and 3 remain without the line end. In the last case, "endstream" does not start a line and
    // is recognized by the "endobj" behind it.
    for (const char* end : {"\n", "\r", "\r\n", ""}) {
        TestFile file;
        file.Add({{1, "<< /Length 1 >> stream\n" + data + end + "endstream"}}, "/Root 1 0 R");
        Open(file.text);
        LumDocSetCryptData(doc, 0, key, sizeof key);
        EXPECT_EQ(Data(LumDocGetObject(doc, 1), kDataDecoded), "abc") << end;
    }
}

// Each stream seems to reach to the end of the file. Searching the rest for each one would take very long.
TEST_F(Streams, WithoutEndsAreNotSearchedAgainAndAgain) {
    constexpr int kCount = 30000;
    std::vector<std::pair<int, std::string>> objects;
    // The comment sign keeps "<<" from following "obj" directly. Otherwise the header of the next
    // object would be taken as the end of the stream before it.
    for (int number = 1; number <= kCount; number++) objects.emplace_back(number, "%\n<<>>stream\nx");
    TestFile file;
    file.Add(objects, "/Root 1 0 R");
    // The replacement is as long as the keyword, so the offsets of the objects stay right.
    for (size_t at = 0; (at = file.text.find("endobj", at)) != file.text.npos;)
        file.text.replace(at, 6, "(lost)");
    Open(file.text);
    // Going backwards, each search can stop at the start of the next stream, whose end is known
    // already. If every search ran to the end of the file, the 30000 streams would need about 450
    // million steps from object to object.
    for (int number = kCount; number > 0; number--)
        EXPECT_GT(LumStreamLength(LumDocGetObject(doc, number)), 0);
}

TEST_F(Streams, FilterChains) {
    auto decode = [&](const char* dict, std::string data) {
        RTStmPtr bottom(RTMemStmRdOpen(data.data(), int32_t(data.size())));
        RTStm* top = LumStreamOpenDecodeChain(Parse(dict), {}, true, bottom.get());
        std::string result = ReadAll(top);
        // If there are no filters, `top` is `bottom` itself, which its smart pointer closes.
        // Otherwise the filters are closed down to `bottom`, so that it is not closed twice.
        if (top != bottom.get()) RTStmClose2(top, bottom.get());
        return result;
    };
    EXPECT_EQ(decode("<<>>", "as it is"), "as it is");
    EXPECT_EQ(decode("<</Filter[]>>", "as it is"), "as it is");
    EXPECT_EQ(decode("<</F/AHx>>", "4142>"), "AB");
    // The digits give the bytes FE 41 80 00 00. FE is 254 and repeats the next byte 257 - 254 = 3
    // times, 80 ends the data, and the zeros after it must be ignored.
    EXPECT_EQ(decode("<</Filter[/ASCIIHexDecode/RL]>>", "FE41800000>"), "AAA");
    EXPECT_RAISES(kErrorUnknownFilter, decode("<</Filter[/AHx/What]>>", "41>"));
    EXPECT_RAISES(kErrorNotName, decode("<</Filter[/AHx 1]>>", "41>"));
    EXPECT_RAISES(kErrorNotNumber, decode("<</Filter/Fl/DecodeParms<</Columns/x>>>>", "x"));

    // The parameters belong to the filter with the same index. In this LZW data, the code length grows one
    // code early.
    const std::string lzw = "800B6050220C0C8501>";
    // EarlyChange is 1 by default. So stating it, a null, an array that is too short, the short
    // name DP and no parameters must all give the same text.
    for (const char* params :
         {"/DecodeParms[null<</EarlyChange 1>>]", "/DecodeParms[null]", "/DP[null null]", ""}) {
        std::string dict = std::string("<</Filter[/AHx/LZW]") + params + ">>";
        EXPECT_EQ(decode(dict.c_str(), lzw), "-----A---B") << params;
    }
    // Predictor 2 adds the byte to the left, and with 10 columns the whole text is one row: 2D, 2D
    // + 2D = 5A, 5A + 2D = 87, and so on. At the "A", E1 + 41 = 122 is cut to 22, the quotation
    // mark.
    EXPECT_EQ(decode("<</Filter[/AHx/LZW]/DecodeParms[null<</Predictor 2/Columns 10>>]>>", lzw),
              "-Z\x87\xB4\xE1\"O|\xA9\xEB");
}

// The run-length code 0x81 0x81 stands for 128 bytes of 0x81.
TEST_F(Streams, ToBeKeptEndWhenTheyGrowOutOfProportion) {
    const auto keep = [&](const char* dict, const std::string& data) {
        const RTStmPtr stm(LumStreamOpenToKeep(NewStream(data, false, Parse(dict))));
        // Three megabytes, more than the two that are expected, so that the first case is read up
        // to its end.
        std::string kept(3 << 20, '\0');
        const auto size = size_t(RTStmRead(kept.data(), 1, int32_t(kept.size()), stm.get()));
        return std::pair(size >> 20, stm->error != 0);
    };
    using Outcome = std::pair<size_t, bool>; // megabytes, and whether it counts as damaged
    // 32768 bytes are 16384 pairs of 128 bytes each, which makes exactly 2 megabytes. This growth
    // by 64 is still accepted.
    EXPECT_EQ(keep("<</Filter/RL>>", std::string(1 << 15, '\x81') + '\x80'), Outcome(2, false));
    // Each of the seven filters multiplies the size by 64, so 2 bytes would become 2 to the power
    // of 43. The data must end before the first megabyte and count as damaged.
    EXPECT_EQ(keep("<</Filter[/RL/RL/RL/RL/RL/RL/RL]>>", "\x81\x81\x80"), Outcome(0, true));
}

TEST_F(Streams, OutsideFiles) {
    // Static, because the callback below is a plain function pointer and its lambda cannot capture
    // anything.
    static RTPathName path;
    path = RTFileSysGetTempPathName(nullptr, nullptr);
    RTFilePtr file(RTFileOpen(nullptr, path, kFileRead | kFileWrite));
    RTFileWrite(file.get(), "4142>", 5);
    file.reset();
    lum.fileSpec = [](LumObj spec, const RTFileSys**, RTPathName* result) {
        // Hands out a copy, because OpenOutsideFile releases the path that it gets. For anything
        // but a string, the result stays null, which leads to kErrorNoSuchFile for the integer
        // below.
        if (LumObjIs(spec, kLumString)) *result = RTFileSysCopyPathName(nullptr, path);
    };
    // The stream's own data is empty, so these bytes can come only from the outside file.
    EXPECT_EQ(Data(NewStream("", false, Parse("<</F(x)/FFilter/AHx>>"), 0, 0), kDataDecoded), "AB");
    EXPECT_EQ(Data(NewStream("", false, Parse("<</F(x)/FFilter/AHx>>"), 0, 0), kDataStored), "4142>");
    LumObj lost = NewStream("", false, Parse("<</F 1>>"), 0, 0);
    EXPECT_RAISES(kErrorNoSuchFile, LumStreamOpenStm(lost, kDataStored));
    // An entry F does not turn a plain dictionary into a stream.
    EXPECT_RAISES(kErrorNotStream, LumStreamOpenStm(Parse("<</F(x)>>"), kDataStored));
    RTFileSysRemove(nullptr, path);
    RTFileSysReleasePathName(nullptr, path);
}

} // namespace
