/*
 * Opens a sample linearized file as if it came from a server, and checks which bytes the loader
 * requests and which objects it then finds. Start opens the file and the loader, and OpenDocument
 * puts a document on top of them, which the loader needs before it can load the hint tables. A
 * test calls source.Deliver() between a read-ahead and the reads that depend on it. The last tests
 * cover files that are not linearized and files with damaged hint tables.
 */
#include "objects/files/linearized.h"

#include "objects/storage/document_record.h"
#include "objects/streams/stream_data.h"
#include "objects/test_arriving.h"
#include "objects/test_document.h"

#include <fstream>
#include <random>

using namespace objects;

namespace {

class Linearized : public DocumentTest {
protected:
    void SetUp() override {
        DocumentTest::SetUp();
        std::ifstream in(TEST_FILES "/linearized.pdf", std::ios::binary);
        text.assign(std::istreambuf_iterator<char>(in), {});
    }
    void TearDown() override {
        Close();
        DocumentTest::TearDown();
    }
    void Close() {
        // The document and the loader both use the file, so the file is closed last. The pointers
        // become null, so Start and TearDown can both call this.
        LumDocClose(std::exchange(doc, nullptr));
        PDLinearDispose(std::exchange(loader, nullptr));
        if (file) RTFileClose(std::exchange(file, nullptr));
    }
    // Opens `contents` as a file from a server.
    bool Start(const std::string& contents, int32_t length = 0) {
        Close();
        // A `length` other than 0 makes the file appear longer than its contents.
        source = {.text = contents, .length = length ? length : int32_t(contents.size())};
        file = RTFileOpen(&served, nullptr, kFileRead);
        bool isLinearized = PDLinearOpen(&loader, file, 1024, &xref, &lazy);
        source.Deliver();
        RTFileRaiseIfBusy(file, true);
        return isLinearized;
    }
    void OpenDocument() {
        doc = LumNewDoc(true);
        // The buffer size equals the one given to PDLinearOpen, which requests that many bytes
        // beyond the objects.
        LumDocOpen(doc, RTFileStmRdOpen(file, 1024), nullptr, true, xref, lazy);
        PDLinearSetLumDoc(loader, doc);
    }
    // Returns up to 100 bytes of the page's contents, then the decoded size of each XObject.
    // Counting to the end of each stream proves that all its data is there.
    static std::string PageText(LumObj page) {
        char data[100];
        std::string text(data, size_t(LumStreamGetData(LumDictGet(page, atom::Contents), data, sizeof data)));
        LumObj pictures = LumDictGet(LumDictGet(page, atom::Resources), atom::XObject);
        LumForEach(pictures, [&](LumObj, LumObj picture) {
            RTStmPtr stm(LumStreamOpenStm(picture, kDataDecoded));
            int count = 0;
            while (RTStmGetc(stm.get()) >= 0) count++;
            text += " " + std::to_string(count);
        });
        return text;
    }

    std::string text;
    RTFile* file = nullptr;
    PDLinearState* loader = nullptr;
    int32_t xref = 0, lazy = 0;
};

TEST_F(Linearized, APageNeedsItsOwnBytesOnly) {
    ASSERT_TRUE(Start(text));
    OpenDocument();
    // These calls would raise an error if any data had not arrived.
    EXPECT_TRUE(
        PageText(PDLinearGetPageObj(loader, 0, doc)).starts_with("BT /F1 20 Tf 20 50 Td (Page 1) Tj"));
    EXPECT_LT(source.BytesAsked(), 7000);
    EXPECT_EQ(PDLinearGetNumPages(loader), 8);

    source.Deliver();
    EXPECT_TRUE(PDLinearReadAheadPages(loader, 5, 1));
    source.Deliver();
    LumObj page = PDLinearGetPageObj(loader, 5, doc);
    // Index 5 is the sixth page.
    EXPECT_NE(PageText(page).find("(Page 6)"), std::string::npos);
    EXPECT_TRUE(PageText(page).ends_with(" 2560"));
    EXPECT_EQ(PDLinearPageNumFromObj(loader, page), 5);
    EXPECT_LT(source.BytesAsked(), int32_t(text.size()) * 2 / 3);

    PDLinearReadAheadOutlines(loader);
    source.Deliver();
    LumObj item = LumDictGet(LumDictGet(LumDocGetRoot(doc), atom::Outlines), atom::First);
    EXPECT_EQ(LumStringCopy(LumDictGet(item, atom::Title)), "Item 1");

    // The hint tables must agree with the page tree.
    RTFileRaiseIfBusy(file, false);
    LumObj kids = LumDictGet(LumDictGet(LumDocGetRoot(doc), atom::Pages), atom::Kids);
    for (int32_t i = 0; i < 8; i++) {
        EXPECT_TRUE(LumObjEqual(PDLinearGetPageObj(loader, i, doc), LumArrayGet(kids, i)));
        EXPECT_EQ(PDLinearPageNumFromObj(loader, LumArrayGet(kids, i)), i);
    }
    // Index 8 is one past the last page.
    EXPECT_TRUE(LumObjIsNull(PDLinearGetPageObj(loader, 8, doc)));
    EXPECT_EQ(PDLinearPageNumFromObj(loader, LumDocGetRoot(doc)), -1);
    EXPECT_FALSE(PDLinearHasThumbs(loader));
}

TEST_F(Linearized, NothingIsAskedForTwice) {
    Start(text);
    OpenDocument();
    EXPECT_EQ(source.requests, 2); // for the start of the file, and for the first page
    PDLinearReadAheadPages(loader, 3, 2);
    PDLinearReadAheadPages(loader, 3, 2);
    // Page 4 lies within the pages 3 and 4 just requested, so no request is sent.
    PDLinearReadAheadPages(loader, 4, 1);
    EXPECT_EQ(source.requests, 3);
    PDLinearReadAheadPages(loader, 6, 1);
    EXPECT_EQ(source.requests, 4);
    // Pages 3 and 6 each cancelled the request before them. The first page had none to cancel.
    EXPECT_EQ(source.cancels, 2);

    // Purged tables are loaded again.
    EXPECT_TRUE(MemInvokeClientCallbacks(0));
    PDLinearReadAheadPages(loader, 1, 1);
    EXPECT_EQ(source.requests, 5);
    EXPECT_FALSE(PDLinearReadAheadDoc(loader, 0));
}

TEST_F(Linearized, OfOtherFilesTheEndIsAskedFor) {
    // The extra byte contradicts the length in the dictionary. The other copy keeps its length,
    // but has a different value for the key.
    std::string longer = text + " ", sameLength = text;
    sameLength.replace(sameLength.find("/Linearized 1"), 13, "/Linearized 2");
    for (const std::string& other : {longer, sameLength}) {
        EXPECT_FALSE(Start(other));
        EXPECT_EQ(xref, 0);
        EXPECT_EQ(loader, nullptr);
    }
    const struct {
        int32_t length;
        int32_t first, total; // of the requests after the start of the file
    } cases[] = {{900, 0, 0}, {15000, 1024, 13976}, {100000, 98976, 98976}, {5000000, 3000000, 2000000}};
    // With 15000 bytes, the request runs from 1024 to the end: 13976 bytes. With 100000, the last
    // 1024 bytes come first, at 98976. With 900, nothing is left after the start.
    for (auto [length, first, total] : cases) {
        Start("%PDF-1.3", length);
        source.asked.erase(source.asked.begin());
        EXPECT_EQ(source.BytesAsked(), total) << length;
        EXPECT_EQ(total ? source.asked[0].offset : 0, first) << length;
    }
}

TEST_F(Linearized, WrongTablesDoNoHarm) {
    std::mt19937 random(1);
    // The 7 skips the word "stream" and one line-end byte, so that only the data of the hint
    // stream gets damaged.
    size_t hints = text.find("/S "), start = text.find("stream", hints) + 7,
           end = text.find("endstream", start);
    int usable = 0, failed = 0;
    for (int round = 0; round < 300; round++) {
        std::string damaged = text;
        for (int i = 0; i < 3; i++) damaged[start + random() % (end - start)] = char(random());
        // Every third round also puts a digit into the linearization dictionary, beyond the key
        // and its value.
        if (round % 3 == 0)
            damaged[damaged.find("/Linearized") + 16 + random() % 70] = char('0' + random() % 10);
        RTErrorCode error = RTTry([&] {
            Start(damaged);
            // Wrong tables can request the wrong bytes, so reads must be able to get data that was
            // not requested.
            RTFileRaiseIfBusy(file, false);
            OpenDocument();
            for (int32_t page = -1; page < 9; page++) {
                PDLinearReadAheadPages(loader, page, 2);
                LumObj obj = PDLinearGetPageObj(loader, page, doc);
                PDLinearPageNumFromObj(loader, obj);
            }
            PDLinearReadAheadOutlines(loader);
            PDLinearReadAheadNamedDests(loader);
            PDLinearReadAheadDoc(loader, 1);
            PDLinearReadAheadThumbs(loader, 0, 8);
            PDLinearGetThumbObj(loader, 1);
        });
        EXPECT_TRUE(!error || RTIsDamage(error)) << std::hex << error;
        // A null loader counts as failed, as when the damaged dictionary is rejected.
        PDLinearIsUsable(loader) ? usable++ : failed++;
        // The document must be readable whether or not the loader failed.
        LumObj kids = LumDictGet(LumDictGet(LumDocGetRoot(doc), atom::Pages), atom::Kids);
        EXPECT_EQ(LumArrayLength(kids), 8);
    }
    // Both outcomes must occur, or the rounds would test only one path.
    EXPECT_GT(usable, 10);
    EXPECT_GT(failed, 10);
}

} // namespace
