/*
 * Tests which page records are reused, how boxes, rotation and matrices follow from a page's
 * entries, and what the transition queries return when there is none. Each test builds a small
 * document from the entries of its pages and acquires the pages by index. The first test counts
 * references by hand with raw pointers, because the order of acquisitions and releases decides
 * which record is reused.
 */
#include "docmodel/pages/page_tree.h"
#include "docmodel/pages/transitions.h"
#include "docmodel/records.h"
#include "docmodel/test_model.h"
#include "objects/containers.h"

namespace {

using Pages = ModelTest;

TEST_F(Pages, RecordsAreKeptAndGivenAway) {
    const PDDocPtr doc(Open(PagesText({"", "", "", "", "", "", ""})));
    // Three acquisitions, one of them through the page's object, yield the same record. The two
    // releases below leave one reference, so page 0 stays held while other records are reused.
    PDPage* first = PDDocAcquirePage(doc.get(), 0);
    EXPECT_EQ(PDDocAcquirePage(doc.get(), 0), first);
    EXPECT_EQ(PDDocAcquirePageByObj(doc.get(), PDPageGetLumObj(first)), first);
    PDPageRelease(first);
    PDPageRelease(first);

    PDPage* pages[5] = {first};
    for (int i = 1; i < 5; i++) PDPageRelease(pages[i] = PDDocAcquirePage(doc.get(), i));
    PDPageRelease(PDDocAcquirePage(doc.get(), 4)); // found again by its index
    // The next page gets the released record with the fewest hits.
    EXPECT_EQ(PDDocAcquirePage(doc.get(), 5), pages[3]);
    // Pages 1 to 3 were acquired once and page 4 twice, so page 4 keeps its record. The record of
    // page 3 now stands for page 5, while page 0 was held and keeps its number.
    EXPECT_EQ(PDPageGetNumber(pages[3]), 5);
    EXPECT_EQ(PDPageGetNumber(first), 0);
    PDPageRelease(first);
    EXPECT_RAISES(kErrorOverReleased, PDPageRelease(first));
    EXPECT_RAISES(kErrorBadParameter, PDDocAcquirePage(doc.get(), 7));
    EXPECT_RAISES(kErrorBadParameter, PDDocAcquirePage(doc.get(), -1));
}

TEST_F(Pages, AskingForATransitionThatIsNotThereIsNoError) {
    const PDDocPtr doc(Open(PagesText({""})));
    const PDPagePtr page(PDDocAcquirePage(doc.get(), 0));
    EXPECT_FALSE(PDDocHasTransition(doc.get()) || PDDocHasTransition(nullptr));
    EXPECT_FALSE(PDPageHasTransition(page.get()) || PDPageHasTransition(nullptr));
    EXPECT_FALSE(PDTransIsValid(PDPageGetTransition(page.get())));
    EXPECT_FALSE(PDTransIsValid(PDPageGetTransition(nullptr)));
    // Here the document is checked outside the guarded read, so null raises an error, unlike in
    // the queries above.
    EXPECT_RAISES(kErrorBadParameter, PDDocGetTransition(nullptr));
}

TEST_F(Pages, HaveBoxesAndRotation) {
    // The boxes list left, bottom, right and top. Corners may come in any order and are rounded:
    // [300.4 100 0 400.6] gives 0, 100, 300, 401. A crop box is cut to the media box, or replaced
    // by it if nothing is left. In the third case 500 by 700 remain and -90 counts as 270, so
    // width and height change places.
    const struct {
        const char* entries;
        Rect16 media, crop;
        int width, height, rotation;
        // kPageDrawError is expected where a side had to be brought into the range from 72 to
        // 3240.
        uint32_t flags;
    } cases[] = {
        {"", {0, 0, 600, 800}, {0, 0, 600, 800}, 600, 800, 0, 0},
        {"/MediaBox [300.4 100 0 400.6]", {0, 100, 300, 401}, {0, 100, 300, 401}, 300, 301, 0, 0},
        {"/CropBox [-50 100 500 900] /Rotate -90", {0, 0, 600, 800}, {0, 100, 500, 800}, 700, 500, 270, 0},
        {"/CropBox [0 0 0 0]", {0, 0, 600, 800}, {0, 0, 600, 800}, 600, 800, 0, 0},
        {"/CropBox [700 0 900 100]", {0, 0, 600, 800}, {0, 0, 600, 800}, 600, 800, 0, 0},
        {"/Rotate 450", {0, 0, 600, 800}, {0, 0, 600, 800}, 800, 600, 90, 0},
        {"/Rotate 45", {0, 0, 600, 800}, {0, 0, 600, 800}, 600, 800, 45, 0}, // shown without rotation
        {"/MediaBox [0 0 50 90]", {0, 0, 72, 90}, {0, 0, 72, 90}, 72, 90, 0, kPageDrawError},
        {"/MediaBox [0 0 100 5000]", {0, 0, 100, 3240}, {0, 0, 100, 3240}, 100, 3240, 0, kPageDrawError},
        {"/MediaBox [0 0 100000 100]", {0, 0, 3240, 100}, {0, 0, 3240, 100}, 3240, 100, 0, kPageDrawError},
        // A box that is too small grows, but not beyond the largest coordinate.
        {"/MediaBox [0 0 32767 100] /CropBox [32760 0 32767 100]",
         {32695, 0, 32767, 100},
         {32695, 0, 32767, 100},
         72,
         100,
         0,
         kPageDrawError},
        // If a page is far from 0, its boxes are counted from its edge.
        {"/MediaBox [16000 16400.5 16200 16600]",
         {16000, 1, 16200, 200},
         {16000, 1, 16200, 200},
         200,
         199,
         0,
         0},
        {"/MediaBox [33000 -70000 32000 -69800] /CropBox [32010 -90000 40000 -69899.5]",
         {0, 0, 1000, 200},
         {10, 0, 1000, 101},
         990,
         101,
         0,
         0},
        {"/MediaBox [(x)]", {0, 0, 612, 792}, {0, 0, 612, 792}, 612, 792, 0, 0},
    };
    std::vector<std::string> pages;
    for (const auto& each : cases) pages.push_back(each.entries);
    // The second argument supplies the media box for cases without one. The last case has a
    // damaged box of its own and gets 612 by 792 instead.
    const PDDocPtr doc(Open(PagesText(pages, "/MediaBox [0 0 600 800]")));
    for (int i = 0; i < int(std::size(cases)); i++) {
        const auto& expected = cases[i];
        const PDPagePtr page(PDDocAcquirePage(doc.get(), i));
        EXPECT_EQ(page->mediaBox, expected.media) << expected.entries;
        EXPECT_EQ(page->cropBox, expected.crop) << expected.entries;
        EXPECT_EQ(page->width, expected.width) << expected.entries;
        EXPECT_EQ(page->height, expected.height) << expected.entries;
        EXPECT_EQ(PDPageGetRotate(page.get()), expected.rotation) << expected.entries;
        EXPECT_EQ(page->flags, expected.flags) << expected.entries;
    }
}

TEST_F(Pages, AreTurnedUpright) {
    // The places on the displayed page of the crop box's lower left corner, and of a point above it.
    const struct {
        const char* rotation;
        // For 90 degrees the displayed page is 800 wide and 600 high. The lower left corner comes
        // to the upper left, (0, 600), and the point 10 above it to (10, 600). The flipped matrix
        // counts down from the top, which gives (10, 0).
        FixedPoint corner, above, flipped;
    } cases[] = {
        {"0", {0, 0}, {0, 10}, {0, 790}},           {"90", {0, 600}, {10, 600}, {10, 0}},
        {"180", {600, 800}, {600, 790}, {600, 10}}, {"270", {800, 0}, {790, 0}, {790, 600}},
        {"(damaged)", {0, 0}, {0, 10}, {0, 790}},
    };
    for (const auto& each : cases) {
        // The box starts at (5, 7), so a matrix that only rotates and forgets to move the corner
        // would fail.
        const PDDocPtr doc(
            Open(PagesText({std::string("/MediaBox [5 7 605 807] /Rotate ") + each.rotation})));
        const PDPagePtr page(PDDocAcquirePage(doc.get(), 0));
        FixedMatrix matrix, flipped;
        PDPageGetDefaultMatrix(page.get(), &matrix);
        PDPageGetFlippedMatrix(page.get(), &flipped);
        const auto map = [](const FixedMatrix& with, int x, int y) {
            FixedPoint point = {IntToFixed(x), IntToFixed(y)};
            FixedMatrixTransform(&point, &with, &point);
            return FixedPoint{FixedRound(point.h), FixedRound(point.v)};
        };
        EXPECT_EQ(map(matrix, 5, 7), each.corner) << each.rotation;
        EXPECT_EQ(map(matrix, 5, 17), each.above) << each.rotation;
        EXPECT_EQ(map(flipped, 5, 17), each.flipped) << each.rotation;
    }
}

TEST_F(Pages, GetABoxWithoutChangingTheDocument) {
    const PDDocPtr doc(Open(PagesText({""})));
    const PDPagePtr page(PDDocAcquirePage(doc.get(), 0));
    FixedRect box;
    EXPECT_TRUE(LumGetRect(PDPageGetLumObj(page.get()), atom::MediaBox, &box));
    EXPECT_EQ(box.top, IntToFixed(792));
    // Neither acquiring the page nor reading its box may mark the document as changed.
    EXPECT_EQ(PDDocGetFlags(doc.get()) & kDocChanged, 0u);
}

} // namespace
