// Tests the dialogs for plug-ins that edit documents.
#include "shell/dialogs/page_editing.h"

#include "docmodel/pages/thumbnails.h"
#include "shell/dialogs/page_progress.h"
#include "shell/dialogs/test_dialogs.h"
#include "viewer/doc/doc.h"

namespace {

constexpr uint32_t kFirst = 107, kLast = 109, kPageCount = 110;

TEST_F(DialogTest, RotateTakesARangeOrAllAndRemembersTheDirection) {
    constexpr uint32_t kAll = 101, kClockwise = 102;
    // Only `first` matters here, because RotateDialog shows it in both fields: the range starts as
    // 3 to 3. WIN_Rotate overwrites `clockwise` with its static variable, which is false until a
    // rotation dialog has changed it.
    UIRotatePagesRec record = {.first = 2, .pageCount = 20};
    Run([&] { return WIN_Rotate(&record); });
    EXPECT_EQ(Shown(kPageCount), "of 20");
    EXPECT_FALSE(Checked(kClockwise));
    ClickControl(kClockwise);
    // The fields now hold 3 and 2, which ReadRange turns into 2 and 1. Both pages exist, so the
    // refusal is about their order and leads to the first field.
    Enter(kLast, "2");
    ExpectRefusal("last page is before the first", kFirst);
    Enter(kLast, "");
    ExpectRefusal("last page is not valid", kLast);
    Type("15");
    Key("Enter");
    EXPECT_EQ(result, kDialogOK);
    EXPECT_EQ(std::tuple(record.first, record.last, record.clockwise), std::tuple(2, 14, 1));

    // `clockwise` is 0 in this record, yet the box must be checked, because the direction comes
    // from the previous run. The `last` of 5 lies outside the document, but the choice of all
    // pages replaces it by pageCount - 1, which is 0.
    record = {.first = 0, .last = 5, .pageCount = 1};
    Run([&] { return WIN_Rotate(&record); });
    EXPECT_TRUE(Checked(kClockwise));
    ClickControl(kAll);
    EXPECT_FALSE(Enabled(kFirst));
    Key("Enter");
    EXPECT_EQ(std::tuple(record.first, record.last), std::tuple(0, 0));
}

TEST_F(DialogTest, InsertAsksForAPageOnlyWhenItNeedsOne) {
    constexpr uint32_t kFileName = 401, kAtPage = 408, kBefore = 900;
    // The file name contains a placeholder of its own, which must appear unchanged and not be
    // filled in.
    UIInsertPagesRec record = {
        .pageCount = 9, .after = true, .position = kInsertAtLastPage, .page = 3, .fileName = "100%s.pdf"};
    Run([&] { return WIN_Insert(&record); });
    EXPECT_EQ(Shown(kFileName), "Insert the pages of 100%s.pdf");
    // The page field of InsertDialog has the same number, 109, as the last page field of the range
    // dialogs, so kLast stands for it in this test.
    EXPECT_FALSE(Enabled(kLast));
    ClickControl(kBefore);
    ClickControl(kAtPage);
    Enter(kLast, "");
    ExpectRefusal("from 1 to 9", kLast);
    Type("70"); // a number that is too large becomes the largest one
    Key("Enter");
    EXPECT_EQ(std::tuple(record.after, record.position, record.page), std::tuple(0, kInsertAtPage, 8));
}

TEST_F(DialogTest, TheArrowsOfExtractKeepTheRangeInOrder) {
    constexpr uint32_t kDelete = 702;
    UIExtractPagesRec record = {.pageCount = 9, .first = 4};
    Run([&] { return WIN_Extract(&record); });
    // Both fields start at 5. Up makes the first page 6, which is above the last one, so Spun sets
    // it back to 5.
    Key("Up");
    EXPECT_EQ(Shown(kFirst), "5");
    Key("Down");
    Key("Tab");
    // The first page is now 4 and the last one 5. The first Down gives 4, the next two would give
    // 3 and are set back to 4, and the two Ups lead to 6. Counted from 0, the range is 3 to 5.
    for (const char* key : {"Down", "Down", "Down", "Up", "Up"}) Key(key);
    ClickControl(kDelete);
    Key("Enter");
    EXPECT_EQ(std::tuple(record.first, record.last, record.deleteAfterwards), std::tuple(3, 5, 1));
}

TEST_F(DialogTest, ReplaceNeedsAsManyNewPagesAsOldOnes) {
    constexpr uint32_t kSourceLast = 1335, kSourceFirst = 1336;
    UIReplacePagesRec record = {.sourceFirst = 2,
                                .sourcePageCount = 4,
                                .targetFirst = 1,
                                .targetPageCount = 9,
                                .sourceName = "new.pdf",
                                .targetName = "old.pdf"};
    Run([&] { return WIN_Replace(&record); });
    EXPECT_EQ(Shown(kSourceLast), " 3 of 4 ");
    // Target pages 2 to 4 need three source pages. From source page 3 that would reach 5, but
    // SourceLast stops at the 4 that exist, so the ranges differ in length and OK refuses them.
    Enter(kLast, "4");
    EXPECT_EQ(Shown(kSourceLast), " 4 of 4 ");
    ExpectRefusal("too few pages", kSourceFirst);
    // Starting from source page 2, three pages end at 4, and both ranges have the same length.
    Type("2");
    Key("Enter");
    EXPECT_EQ(std::tuple(record.sourceFirst, record.sourceLast, record.targetFirst, record.targetLast),
              std::tuple(1, 3, 1, 3));
}

TEST_F(DialogTest, DeleteLeavesAtLeastOnePage) {
    UIDeletePagesRec record = {.first = 0, .last = 2, .pageCount = 3};
    Run([&] { return WIN_Delete(&record); });
    // The record selects all three pages, which DeleteDialog refuses. Typing 2 as the last page
    // leaves the third page in place.
    ExpectRefusal("at least one page", kLast);
    Type("2");
    Key("Enter");
    EXPECT_EQ(std::tuple(result, record.first, record.last), std::tuple(kDialogOK, 0, 1));

    for (const char* key : {"Esc", "Alt+F4"}) {
        Run([&] { return WIN_Delete(&record); });
        Key(key);
        EXPECT_EQ(result, kDialogCanceled) << key;
    }
}

TEST_F(DialogTest, TheProgressWindowShowsPageAndThumbnail) {
    constexpr uint32_t kNumber = 259, kPicture = 363;
    Objects objects = Pages({""}, "", "/Thumb 50 0 R");
    // The picture is two pixels wide, so the four red pixels fill the upper two rows and the four
    // blue ones the lower two.
    objects.emplace_back(50, Stream("FF0000 FF0000 FF0000 FF0000 0000FF 0000FF 0000FF 0000FF>",
                                    "/Width 2 /Height 4 /BitsPerComponent 8 "
                                    "/ColorSpace /DeviceRGB /Filter /ASCIIHexDecode"));
    PDThumb* thumb = PDDocAcquireThumb(UIDocGetPDDoc(Open(objects)), 0);
    ASSERT_TRUE(thumb);
    shell::PageProgressWindow window;
    NotifyPage(6, &window);
    DrawThumb(thumb, &window);
    // The thumbnail has already been drawn into the window, so the checks of the screen below do
    // not need it any more.
    PDThumbRelease(thumb);
    EXPECT_EQ(Shown(kNumber), "7");
    // A screen with more pixels blends the colors where they meet.
    EXPECT_GE(Count(Bounds(Control(kPicture)), 0xFF0000), 2);
    EXPECT_GE(Count(Bounds(Control(kPicture)), 0x0000FF), 2);
}

} // namespace
