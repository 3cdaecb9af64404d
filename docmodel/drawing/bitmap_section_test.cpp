/*
 * Compares sections with a page drawn in one go, and watches a section while the data of an image
 * comes in. The fixture starts the page cache, which a section needs for its bitmap, and creates
 * sections for a page 100 units high. One test cancels a drawing midway and expects the same
 * pixels in the end. The other pushes the file piece by piece and checks what `reached` and
 * `drawn` report in between.
 */
#include "docmodel/drawing/bitmap_section.h"

#include "docmodel/drawing/page_cache.h"
#include "docmodel/drawing/test_contents.h"
#include "objects/test_arriving.h"

namespace {

class Sections : public ContentsTest {
protected:
    using SectionPtr = std::unique_ptr<PDBitmapSection, decltype(&PDBitmapSectionDestroy)>;

    Sections() { PDPageCacheInit(0, kFixedOne, 12, nullptr, false); }

    static SectionPtr Create(PDContent* content, Rect16 box, PDPollProc cancel = nullptr) {
        // Maps y to 100 - y, so the boxes of the sections count y from the top of the page: a
        // point at y = 95 comes to 5.
        const FixedMatrix flipped = {kFixedOne, 0, 0, -kFixedOne, 0, IntToFixed(100)};
        return {PDBitmapSectionCreateFromContent(content, &flipped, &box, nullptr, kFixedOne, 0, cancel, 0),
                PDBitmapSectionDestroy};
    }
    static uint32_t At(const SectionPtr& section, int x, int y) {
        // A new port for each question, so a pixel can't stem from an earlier copy.
        TestPort port(100, 100);
        PDBitmapSectionDrawToPort(section.get(), port.port, 0, 0);
        return port.At(x, y);
    }
};

TEST_F(Sections, AreAPartOfThePage) {
    std::string contents;
    // Fifty bars with growing red, each moved by (2, 1) from the one before, so that a shifted
    // copy shows different colors.
    for (int i = 0; i < 50; i++)
        contents += "q " + std::to_string(i / 50.0) + " 0 1 rg 0 0 7 90 re f Q 1 0 0 1 2 1 cm ";
    const PDPagePtr page = OpenPage(Stream(contents));
    TestPort whole(100, 100);
    Draw(page.get(), kDrawErase, 0, 0, whole);

    const RacingClock clock(20);
    const PDContentPtr content(PDPageAcquireContent(page.get()));
    // Static because a lambda with captures does not convert to a plain procedure. It outlives the
    // test, hence the reset.
    static int questions;
    questions = 0;
    const SectionPtr section =
        Create(content.get(), {30, 20, 70, 50}, [](RTWord) -> RTBool { return ++questions == 10; });
    int updates = 1; // one of them is canceled, and the next one starts over
    while (!PDBitmapSectionUpdate(section.get(), 12, -1, nullptr, nullptr)) ASSERT_LT(updates++, 1000);
    // Shows that the cancel at question 10 took place and that the drawing went on after it.
    EXPECT_GT(questions, 10);

    TestPort port(100, 100);
    // Black marks the pixels that the section must leave alone.
    port.bytes.assign(port.bytes.size(), 0);
    // The box covers x from 30 to 70 and y from 20 to 50. Moved by (-25, 5), it covers 5 to 45 and
    // 25 to 55, so a pixel is compared with the one at (x + 25, y - 5) of the page.
    PDBitmapSectionDrawToPort(section.get(), port.port, IntToFixed(-25), IntToFixed(5));
    for (int y = 0; y < 100; y++) {
        for (int x = 0; x < 100; x++) {
            const bool isInside = x >= 5 && x < 45 && y >= 25 && y < 55;
            ASSERT_EQ(port.At(x, y), isInside ? whole.At(x + 25, y - 5) : kBlack) << x << " " << y;
        }
    }
    // The right edge lies left of the left one; in the next line, the top lies below the bottom.
    // The third box is valid, but its bitmap is too large even with the sides capped at 32767
    // pixels.
    EXPECT_RAISES(kErrorBadParameter, Create(content.get(), {30, 20, 29, 50}));
    EXPECT_RAISES(kErrorBadParameter, Create(content.get(), {30, 20, 70, 19}));
    EXPECT_RAISES(kErrorOutOfMemory, Create(content.get(), {-32000, -32000, 32000, 32000}));
}

TEST_F(Sections, ShowAnImageAsItArrives) {
    const RacingClock standing(0);
    const std::string image =
        "/Subtype /Image /Width 300 /Height 300 /BitsPerComponent 8 /ColorSpace /DeviceGray";
    source = {
        .text = FileText({{1, "<< /Pages 2 0 R >>"},
                          {2, "<< /Kids [3 0 R] /Count 1 /MediaBox [0 0 100 100] >>"},
                          {3, "<< /Parent 2 0 R /Contents 4 0 R /Resources << /XObject << /I 5 0 R >> >> >>"},
                          {4, Stream("50 0 0 100 0 0 cm /I Do 1 0 0 1 1 0 cm /I Do")},
                          {5, Stream(std::string(300 * 300, 'A'), image)}})};
    source.length = int32_t(source.text.size());
    RTFileSys byHand = served;
    // Does nothing, so that the data is left to `push`.
    byHand.yield = [](RTMDFile) {};
    const RTFilePtr file(RTFileOpen(&byHand, nullptr, kFileRead));
    const auto push = [&](int32_t offset, int32_t count) {
        RTFilePushData(file.get(), source.text.data() + offset, offset, count);
    };
    constexpr int32_t kPiece = 8192, kGapEnd = 10 * kPiece; // the missing data is part of the image
    push(0, kPiece);
    // The end of the file comes early, because a PDF file is opened by way of the cross-reference
    // data there.
    push(kGapEnd, source.length - kGapEnd);
    const PDDocPtr arriving(PDDocOpenFromRTFile(file.get(), nullptr, false));
    const PDPagePtr page(PDDocAcquirePage(arriving.get(), 0));
    const PDContentPtr content(PDPageAcquireContent(page.get()));
    ASSERT_EQ(PDContentGetNumXObjects(content.get()), 2);

    const SectionPtr section = Create(content.get(), {0, 0, 100, 100});
    bool sawUpperHalfAlone = false;
    RTBool reached = false, drawn = false;
    // Nine pieces fill the gap from 8192 to 81920. A row of the image takes 300 bytes, so each
    // piece brings about 27 of the 300 rows.
    for (int32_t arrived = kPiece; arrived < kGapEnd; arrived += kPiece) {
        EXPECT_TRUE(PDBitmapSectionUpdate(section.get(), 1000, 0, &reached, &drawn));
        EXPECT_TRUE(reached && !drawn);
        // The gray 0x41 is the letter A from the image data. Rows are stored from the top down, so
        // the upper pixel gets it first.
        sawUpperHalfAlone |= At(section, 25, 5) == 0x414141 && At(section, 25, 95) == kWhite;
        push(arrived, kPiece);
    }
    EXPECT_TRUE(PDBitmapSectionUpdate(section.get(), 1000, 0, &reached, &drawn));
    EXPECT_TRUE(reached && drawn);
    EXPECT_TRUE(sawUpperHalfAlone);
    EXPECT_EQ(At(section, 25, 95), 0x414141u);
    EXPECT_EQ(At(section, 75, 50), kWhite); // the section ends with the first image
}

} // namespace
