// Tests the window and the side panes of a file that is still arriving.
#include "docmodel/navigation/bookmarks.h"
#include "objects/test_arriving.h"
#include "support/error.h"
#include "support/files/read_mode.h"
#include "viewer/app/app.h"
#include "viewer/doc/doc.h"
#include "viewer/page/page_view.h"
#include "viewer/panes/test_outline.h"
#include "viewer/view/view.h"

namespace {

class ArrivingPaneTest : public ViewerTest {
protected:
    // Opens a file from a server that holds back the object `number` until `heldBack` is -1. Spaces keep this
    // object far from all others, so that those can arrive without it.
    void OpenWithout(Objects objects, int number) {
        const std::string padding(70000, ' '), mark = "/Late true";
        const auto late = std::ranges::find(objects, number, &Objects::value_type::first);
        // Both insertions go right behind the opening "<<", so the second lands before the first.
        // The object then begins with spaces, the mark and spaces again, and the mark has 70000
        // spaces on either side.
        late->second.insert(2, mark + padding);
        late->second.insert(2, padding);
        source = {.text = FileText(objects)};
        source.length = int32_t(source.text.size());
        heldBack = int32_t(source.text.find(mark));

        fileSys_.yield = [](RTMDFile) { Deliver(); };
        Start([&] {
            file_.reset(RTFileOpen(&fileSys_, nullptr, kFileRead));
            // Opening is tried again as long as data is missing. Any other error ends the loop
            // with `doc` still null, and the assertion below reports it.
            while (RTTry([&] { doc = UIDocOpenFromRTFileWithParams(file_.get(), "Arriving", nullptr); }) ==
                   kErrorNotThereYet)
                continue;
        });
        ASSERT_TRUE(doc);
    }
    void TearDown() override {
        // The document reads from the file, so it is closed first.
        UIDocClose(doc, true);
        file_.reset();
    }

    void Serve() {
        // Data and time for the viewer alternate, so that it can react to what has come before
        // more arrives.
        for (int i = 0; i < 30; i++) {
            Deliver();
            Pass(50);
        }
    }

    UIDoc* doc = nullptr;
    // Static, like Deliver, because the yield callback captures nothing and cannot reach the
    // fixture. The value outlives a test, but OpenWithout sets it anew.
    static inline int32_t heldBack = -1; // position in the file of the data that is held back

private:
    static void Deliver() { source.DeliverWithout(heldBack); }

    // Declared before file_, and so destroyed after it: the file was opened with a pointer to this
    // object.
    RTFileSys fileSys_ = served;
    RTFilePtr file_;
};

TEST_F(ArrivingPaneTest, AKeyDuringTheOpeningLeavesNoEmptyWindow) {
    {
        // The condition holds as soon as the document is counted, which is in the middle of its
        // opening. The limit ends with this block, so the later calls of Serve run without it.
        const RTWaitLimit untilKey([](RTWord) -> RTBool { return UIAppGetNumDocs() > 0; }, 0);
        OpenWithout(Pages({"1 0 0 rg 0 0 200 200 re f"}), 10);
    }
    Serve();
    heldBack = -1;
    Serve();
    EXPECT_EQ(Pixel(Middle(ViewOfType("UIPageView"))), 0xFF0000u);
    EXPECT_TRUE(TakeAlerts().empty());
}

TEST_F(ArrivingPaneTest, BookmarksAppearAsTheyCome) {
    OpenWithout(FlatOutline(6), 103);
    UIView* pane = ViewOfType("UIBookmarkView");
    Serve();
    // Counts the pixels of the pane that are not white.
    auto ink = [&] { return int(Pixels(Bounds(pane)).size()) - Count(Bounds(pane), 0xFFFFFF); };
    const int some = ink();
    EXPECT_GT(some, 0);
    Move(In(pane, 50, 80)); // over a line that is not there yet
    Key("Right");
    Serve();
    EXPECT_EQ(UIPageViewGetPageNum(UIDocGetPageView(doc)), 1);

    heldBack = -1;
    Serve();
    // The late lines must add more than half of the earlier ink: with 1000 pixels before, more
    // than 1500 are needed now.
    EXPECT_GT(ink(), some * 3 / 2);
    EXPECT_TRUE(UIViewIsValid(pane));
    EXPECT_TRUE(TakeAlerts().empty());
}

TEST_F(ArrivingPaneTest, ALateBookmarkWithAWrongParentIsNotIndented) {
    Objects objects = FlatOutline(6);
    // An item that is its own parent forms a loop, so a walk up through the parents would not
    // reach the root.
    objects.back().second = "<< /Title (Last) /Parent 105 0 R >>"; // object 105 is this item itself
    OpenWithout(objects, 103);
    Serve();
    heldBack = -1;
    Serve();
    EXPECT_EQ(PDBookmarkGetIndent(PDBookmarkGetItemPriv(UIDocGetPDDoc(doc), 5)), 0);
}

TEST_F(ArrivingPaneTest, ThumbnailsAppearAsTheyCome) {
    Objects objects = Pages({"", "", ""}, "/PageMode /UseThumbs");
    std::ranges::find(objects, 12, &Objects::value_type::first)->second.insert(2, "/Thumb 90 0 R");
    std::string blue;
    // Six hex digits make one blue RGB sample, and 100 of them fill the 10 by 10 image. The test
    // later expects exactly 100 blue pixels, one for each sample.
    for (int i = 0; i < 100; i++) blue += "0000FF";
    objects.push_back({90, Stream(blue + ">", "/Filter /ASCIIHexDecode /ColorSpace /DeviceRGB "
                                              "/BitsPerComponent 8 /Width 10 /Height 10")});
    OpenWithout(objects, 90);
    UIView* pane = ViewOfType("UIThumbView");
    Serve();
    Move(In(pane, 58, 188));
    EXPECT_EQ(Count(Bounds(pane), 0x0000FF), 0);

    heldBack = -1;
    Serve();
    EXPECT_EQ(Count(Bounds(pane), 0x0000FF), 100);
    EXPECT_TRUE(UIViewIsValid(pane));
    EXPECT_TRUE(TakeAlerts().empty());
}

} // namespace
