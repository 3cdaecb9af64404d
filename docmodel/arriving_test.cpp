// Tests documents that are read while their file is still arriving.
#include "docmodel/drawing/page_contents.h"
#include "docmodel/resources/resource_tree.h"
#include "docmodel/test_model.h"
#include "fonts/pdfont.h"
#include "graphics/test_port.h"
#include "objects/containers.h"
#include "objects/document.h"
#include "objects/test_arriving.h"

namespace {

// Opens files whose bytes come in bit by bit. Tests either let TriesUntilDone deliver data
// whenever some is missing, or use OpenEnds and push exact ranges with Arrive. Both work on the
// shared source, so a test must fill in its text and length before it opens the file.
class Arriving : public ModelTest {
protected:
    // Repeats `work` until no data is missing, and delivers some before each new try. Returns the number of
    // tries.
    template <class Work> static int TriesUntilDone(Work work) {
        // Starts at 1, so a result of 1 means that the work succeeded without any delivery.
        int tries = 1;
        while (const RTErrorCode error = RTTry(work)) {
            EXPECT_EQ(error, kErrorNotThereYet);
            // Another error would not go away with more data, and the limit keeps a test from
            // hanging when the data never suffices.
            if (error != kErrorNotThereYet || tries > 100) break;
            source.Deliver();
            tries++;
        }
        return tries;
    }

    static std::string LinearizedText() {
        std::ifstream in(TEST_FILES "/../../objects/testdata/linearized.pdf", std::ios::binary);
        return {std::istreambuf_iterator<char>(in), {}};
    }

    // Creates a file of which only the first and last `size` bytes are there until Arrive delivers more.
    void OpenEnds(const Objects& objects, int32_t size = 10000) {
        source = {.text = FileText(objects)};
        source.length = int32_t(source.text.size());
        byHand = served;
        // With a yield that does nothing, waiting brings no data in; bytes come through Arrive, at
        // the moment the test chooses.
        byHand.yield = [](RTMDFile) {};
        file.reset(RTFileOpen(&byHand, nullptr, kFileRead));
        // The file must be open by now, as Arrive pushes into it. The two ends hold the objects
        // before the first gap and the end of the file, which is enough to open the document.
        Arrive(0, size);
        Arrive(source.length - size, size);
    }
    void Arrive(int32_t from, int32_t count) {
        RTFilePushData(file.get(), source.text.data() + from, from, count);
    }

    // Declared before the file, so that it is destroyed after it: members go in reverse order.
    RTFileSys byHand;
    RTFilePtr file;
};

TEST_F(Arriving, PagesAreReadOneByOne) {
    source = {.text = LinearizedText()};
    source.length = int32_t(source.text.size());
    file.reset(RTFileOpen(&served, nullptr, kFileRead));
    PDDoc* doc = nullptr;
    // Opening must not wait for the page tree, which is at the end of the file.
    EXPECT_EQ(TriesUntilDone([&] { doc = PDDocOpenFromRTFile(file.get(), nullptr, false); }), 1);
    // Takes ownership only here because the document is created inside the lambda, which may run
    // more than once.
    const PDDocPtr closer(doc);
    EXPECT_EQ(PDDocGetFlags(doc), kDocLinearized | kDocNewerMinor);
    EXPECT_EQ(PDDocGetNumPages(doc), 8);

    // The page is complete in the end, whatever data was missing at first.
    RTFileRaiseIfBusy(file.get(), true);
    const PDPagePtr page(PDDocAcquirePage(doc, 5)); // waits for the page's data
    PDContentPtr content;
    TriesUntilDone([&] { content.reset(PDPageAcquireContent(page.get())); });
    TestPort port(200, 200);
    int slices = 0;
    // A false result means that the drawing is not finished, so more data is delivered and the
    // next call goes on. The limit of 100 ends the loop if the page never becomes complete.
    while (!PDContentDraw(content.get(), port.port, nullptr, kFixedOne, kDrawErase | kDrawArriving, 1000,
                          nullptr, nullptr, 0, nullptr, 0) &&
           slices++ < 100)
        source.Deliver();
    // At least one call had to stop for missing data, yet the page was finished before the whole
    // file had been asked for.
    EXPECT_GT(slices, 0);
    EXPECT_LT(source.BytesAsked(), source.length);
    // Data that is merely late must not be recorded as an error of the document.
    EXPECT_EQ(PDDocGetNumErrors(doc), 0);
}

TEST_F(Arriving, AWrongPageCountIsCorrectedIfThePageTreeIsThere) {
    source = {.text = LinearizedText()};
    // The replacement has the same four characters as the original, so the offsets in the rest of
    // the file stay right.
    source.text.replace(source.text.find("/N 8"), 4, "/N 7");
    source.length = int32_t(source.text.size());
    file.reset(RTFileOpen(&served, nullptr, kFileRead));
    // All bytes are there before the document is opened, so the count of 7 can be compared with
    // the page tree, which has 8 pages.
    Arrive(0, source.length);
    const PDDocPtr doc(PDDocOpenFromRTFile(file.get(), nullptr, false));
    EXPECT_EQ(PDDocGetNumPages(doc.get()), 8);
}

TEST_F(Arriving, AFileThatWasCutOffShowsWhatCame) {
    // The first two thirds are opened twice, from disk and as an arriving file, and both ways must
    // find the same number of pages.
    const std::string whole = LinearizedText(), part = whole.substr(0, whole.size() * 2 / 3);
    const PDDocPtr fromDisk(Open(part, nullptr, true));
    source = {.text = part};
    source.length = int32_t(part.size());
    file.reset(RTFileOpen(&served, nullptr, kFileRead));
    PDDoc* doc = nullptr;
    TriesUntilDone([&] { doc = PDDocOpenFromRTFile(file.get(), nullptr, true); });
    const PDDocPtr closer(doc);
    EXPECT_GT(PDDocGetNumPages(doc), 1);
    EXPECT_EQ(PDDocGetNumPages(doc), PDDocGetNumPages(fromDisk.get()));
}

// Object 4 leads to form 6, that one to form 8 and that one to image 10, with a gap of 30000
// characters before each. Adding the second page to the tree therefore stops three times, one
// level deeper each time. The failed attempts must leave the tree fit for another try.
TEST_F(Arriving, ResourceTreesAreCompletedLater) {
    const std::string gap = "(" + std::string(30000, '.') + ")";
    const auto form = [](const char* resources) {
        return TestStream("/Subtype /Form /Resources << " + std::string(resources) + " >>", "");
    };
    OpenEnds({{1, "<< /Pages 2 0 R >>"},
              {2, "<< /Kids [3 0 R 4 0 R] /Count 2 /MediaBox [0 0 99 99] >>"},
              {3, "<< /Parent 2 0 R >>"},
              {4, "<< /Parent 2 0 R /Resources << /XObject << /X 6 0 R >> >> >>"},
              {5, gap},
              {6, form("/XObject << /X 8 0 R >>")},
              {7, gap},
              {8, form("/XObject << /X 10 0 R >>")},
              {9, gap},
              {10, TestStream("/Subtype /Image /Width 8 /Height 7", "")},
              {11, gap}});
    const PDDocPtr doc(PDDocOpenFromRTFile(file.get(), nullptr, false));
    const PDPagePtr first(PDDocAcquirePage(doc.get(), 0)), second(PDDocAcquirePage(doc.get(), 1));
    const PDResTreePtr tree(PDResTreeCreate(first.get()));

    RTFileRaiseIfBusy(file.get(), true);
    for (const int32_t from : {10000, 40000, 70000}) { // each piece contains one more XObject
        EXPECT_RAISES(kErrorNotThereYet, PDResTreeAdd(tree.get(), second.get()));
        Arrive(from, 30000);
    }
    PDResTreeAdd(tree.get(), second.get());
    // The image has 7 rows of 8 pixels, and the 7 bytes are one for each row.
    EXPECT_EQ(PDResTreeCountImageBytes(tree.get()), 7);
}

// The contents are in the first 10000 bytes, but the rectangle of the annotation is object 6,
// behind the gap. The plain box can be had at once, while the box with annotations must raise
// rather than leave the annotation out.
TEST_F(Arriving, TheBoxOfAPageWaitsForItsAnnotations) {
    const std::string gap = "(" + std::string(30000, '.') + ")";
    OpenEnds({{1, "<< /Pages 2 0 R >>"},
              {2, "<< /Kids [3 0 R] /Count 1 /MediaBox [0 0 99 99] >>"},
              {3, "<< /Parent 2 0 R /Contents 4 0 R /Annots [<< /Rect 6 0 R >>] >>"},
              {4, TestStream("", "10 10 5 5 re f")},
              {5, gap},
              {6, "[20 20 90 90]"},
              {7, gap}});
    const PDDocPtr doc(PDDocOpenFromRTFile(file.get(), nullptr, false));
    const PDPagePtr page(PDDocAcquirePage(doc.get(), 0));
    FixedRect box;
    PDPageGetBBox(page.get(), &box);

    RTFileRaiseIfBusy(file.get(), true);
    EXPECT_RAISES(kErrorNotThereYet, PDPageGetBBoxWithAnnots(page.get(), &box, true));
    Arrive(10000, 30000);
    PDPageGetBBoxWithAnnots(page.get(), &box, true);
    // The contents alone end at 10 + 5 = 15, so 90 can only come from the annotation.
    EXPECT_EQ(box.right, 90 * kFixedOne);
}

// The font file is object 5. It begins within the first 50000 bytes, but most of its 200000 bytes
// are missing, and they are no usable font.
TEST_F(Arriving, FontsAreAskedForAtOnceAndReportedWhenTheyAreOfNoUse) {
    const std::string gap = "(" + std::string(30000, '.') + ")";
    OpenEnds({{1, "<< /Pages 2 0 R /Font << /BaseFont /Late /FontDescriptor << /FontFile 5 0 R >> >> >>"},
              {2, "<< /Kids [3 0 R] /Count 1 /MediaBox [0 0 99 99] >>"},
              {3, "<< /Parent 2 0 R >>"},
              {4, gap},
              {5, TestStream("", std::string(200000, '?'))},
              {6, gap}},
             50000);
    const PDDocPtr doc(PDDocOpenFromRTFile(file.get(), nullptr, false));
    RTFileClearOutstandingMReads(file.get());
    // The font hangs directly on the catalog, so the test gets at it without drawing a page.
    PDFont* font = PDDocGetFont(PDDocGetFonts(doc.get()),
                                LumDictGet(LumDocGetRoot(PDDocGetLumDoc(doc.get())), atom::Font));
    EXPECT_TRUE(PDFontIsEmbedded(font));

    RTFileRaiseIfBusy(file.get(), true);
    EXPECT_TRUE(PDFontGetRef(font));
    // Two tries mean one delivery: the first try must ask for all the missing bytes, not for one
    // piece after another.
    EXPECT_EQ(TriesUntilDone([&] { PDFontExtractEmbeddedFont(font, 0, nullptr, 0); }), 2);
    EXPECT_EQ(PDDocGetNumErrors(doc.get()), 0);
    // The useless font can still be used, and two uses add only one error. Clearing the reference
    // after each use makes the second one start anew.
    for (int use = 0; use < 2; use++, PDFontClearRef(font)) EXPECT_TRUE(PDFontGetRef(font));
    ASSERT_EQ(PDDocGetNumErrors(doc.get()), 1);
    RTErrorCode code;
    char name[8];
    PDDocGetNthError(doc.get(), 0, &code, name, sizeof name);
    EXPECT_EQ(code, kErrorEmbeddedFont);
    EXPECT_STREQ(name, "Late");
}

} // namespace
