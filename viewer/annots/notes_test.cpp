/*
 * Drives the real viewer with clicks, drags, keys and menu commands to check how a text note
 * behaves as an icon, as a drawn window and as a live popup. The NoteTest cases load notes through
 * Show, act at page pixels that At turns into screen points, and read back rectangles, text or
 * screen pixels. A note has to be selected before its popup appears, so several cases begin with
 * ShowOpenAndSelected. The last case needs no document and passes plain numbers to two drawing
 * helpers.
 */
#include "viewer/annots/notes.h"

#include "objects/files/save.h"
#include "platform/control/files/drives.h"
#include "support/memory.h"
#include "viewer/annots/note_window.h"
#include "viewer/annots/test_annots.h"
#include "viewer/doc/selection.h"
#include "viewer/page/annotations.h"
#include "viewer/view/view.h"

namespace {

constexpr uint32_t kWhite = 0xFFFFFF, kYellow = 0xFFFF00;

// Returns a note whose window covers the pixels from (20, 20) to (220, 170).
std::string Note(const std::string& entries = "") {
    // PDF measures y from the bottom of the 400-point page and pixels count from the top, so 380
    // becomes 400 - 380 = 20 and 230 becomes 170. The contents mix CR, LF and CR LF to cover these
    // kinds of line break.
    return "/Subtype /Text /Rect [20 230 220 380] /C [1 1 0] /T (Ada) /Contents (A\\rB\\nC\\r\\nD) " +
           entries;
}

class NoteTest : public AnnotTest {
protected:
    UIView* Popup() const {
        UIView* popup = UIPageViewGetActiveTextNote(pageView);
        return popup && UIViewIsVisible(popup) ? popup : nullptr;
    }
    std::string TextInPopup() const {
        auto* editor = reinterpret_cast<UIView*>(UIViewGetValue(Popup(), viewer::kPopupEditor));
        const RTBlock<char> text(reinterpret_cast<char*>(UIViewGetValue(editor, kTextEditText)));
        std::string lines = text ? text.get() : "";
        // Only line feeds remain for the comparison. A lone CR would vanish here and join A to B,
        // so finding them on separate lines shows that the viewer has put a line feed there.
        std::erase(lines, '\r');
        return lines;
    }
    UIRect Rect(bool popup, int index = 0) const {
        UIRect rect;
        GetNoteRect(pageView, Annot(index), &rect, popup);
        return rect;
    }
    void ShowOpenAndSelected() {
        Show({Note("/Open true")});
        // An open note is at first just drawn on the page; the click selects it and brings up the
        // live popup.
        Click(At(100, 100));
        ASSERT_TRUE(Popup());
    }
};

TEST_F(NoteTest, OpensOnADoubleClickAndClosesByItsBox) {
    Show({Note()});
    const std::vector<uint32_t> closed = Pixels(Area(0, 0, 400, 400));
    EXPECT_GT(Count(Area(20, 20, 42, 46), kYellow), 200);

    DoubleClick(At(30, 30));
    ASSERT_TRUE(Popup());
    EXPECT_EQ(Bounds(Popup()), Area(20, 20, 220, 170));
    EXPECT_EQ(TextInPopup(), "A\nB\nC\nD");

    Drag(At(27, 27), At(100, 100)); // the button is released outside the box
    ASSERT_TRUE(Popup());
    Click(At(27, 27));
    EXPECT_FALSE(Popup());
    EXPECT_FALSE(PDTextAnnotIsOpen(Annot(0)));
    EXPECT_TRUE(Pixels(Area(0, 0, 400, 400)) == closed);
    Key("Right"); // the page gets the keys again
    EXPECT_EQ(Page(), 1);
}

TEST_F(NoteTest, ALongTextCanBeReadToItsEnd) {
    const std::string text = std::string(6000, 'x') + "end";
    Show({"/Subtype /Text /Rect [20 230 220 380] /Open true /Contents (" + text + ")"});
    Click(At(100, 100));
    ASSERT_TRUE(Popup());
    EXPECT_TRUE(TextInPopup().ends_with("xend"));
}

TEST_F(NoteTest, AnIconThatIsDraggedKeepsTheSizeOfItsWindow) {
    Show({Note()});
    Drag(At(30, 30), At(130, 80));
    EXPECT_EQ(Rect(true), (UIRect{120, 70, 320, 220}));
    EXPECT_EQ(Count(Area(0, 0, 100, 100), kWhite), 100 * 100);
    EXPECT_FALSE(Popup());
}

TEST_F(NoteTest, ItsDocumentCanBeClosedWhileItIsPressed) {
    const struct {
        const char* part;
        bool isOpen;
        int x, y, move;
    } cases[] = {{"icon", false, 30, 30, 50},
                 {"title", true, 100, 27, 50},
                 {"close box", true, 27, 27, 0},
                 {"corner", true, 213, 163, 50}};
    for (const auto& [part, isOpen, x, y, move] : cases) {
        SCOPED_TRACE(part);
        isOpen ? ShowOpenAndSelected() : Show({Note()});
        const Point to = At(x + move, y + move);
        Move(At(x, y));
        Down();
        Move(to);
        // The document goes away between press and release. From here on doc and pageView are
        // stale, until the next round opens a new document.
        UIDocClose(doc, true);
        Up();
        EXPECT_TRUE(Running());
    }
}

TEST_F(NoteTest, ItsNewPlaceIsThereAfterASave) {
    ShowOpenAndSelected();
    Drag(At(100, 27), At(150, 127));
    {
        const RTPathPtr path(RTPathFromPlatformPath(platform::DrivePath(folder + "/saved.pdf").c_str()));
        const RTFilePtr file(RTFileOpen(nullptr, path.get(), kFileCreate));
        const LumDocSaveParams params;
        LumDocSaveToFile(PDDocGetLumDoc(UIDocGetPDDoc(doc)), file.get(), kSaveFull, &params);
    }
    Menu("Close");
    doc = OpenFile(folder + "/saved.pdf");
    ASSERT_NE(doc, nullptr);
    pageView = UIDocGetPageView(doc);
    Zoom(kFixedOne);
    EXPECT_EQ(Rect(true), (UIRect{70, 120, 270, 270}));
}

TEST_F(NoteTest, TheWindowMovesAndResizesWithinThePage) {
    ShowOpenAndSelected();
    // Each drag starts from the result of the one before. The second stops at the least size of 72
    // x 72, so 70 + 72 = 142 and 120 + 72 = 192. The third ends at the page edge, 400. The fourth
    // stops at the page corner and keeps its 330 x 280. The fifth goes 118 down, but the height is
    // held to 288.
    const struct {
        Point from, to;
        UIRect expected;
    } drags[] = {
        {{100, 27}, {150, 127}, {70, 120, 270, 270}}, // by its title
        {{262, 262}, {10, 10}, {70, 120, 142, 192}},  // by its corner
        {{134, 184}, {440, 440}, {70, 120, 400, 400}}, {{100, 127}, {0, 0}, {0, 0, 330, 280}},
        {{322, 272}, {330, 390}, {0, 0, 338, 288}},
    };
    for (const auto& [from, to, expected] : drags) {
        Drag(At(from.x, from.y), At(to.x, to.y));
        EXPECT_EQ(Rect(true), expected);
        EXPECT_EQ(Bounds(Popup()), Area(expected.left, expected.top, expected.right, expected.bottom));
    }
    EXPECT_EQ(Count(Area(0, 288, 400, 400), kWhite), 400 * 112); // no outline has stayed behind
}

TEST_F(NoteTest, SizesDoNotFollowTheZoom) {
    // The windows keep their size in pixels at both zooms: 200 x 150 is taken as it is, 10 x 10 is
    // raised to 72 x 72, and 900 x 400 is lowered to 432 x 288.
    Show({Note(), "/Subtype /Text /Rect [0 0 10 10]", "/Subtype /Text /Rect [0 0 900 400]"});
    for (const Fixed zoom : {kFixedHalf, 2 * kFixedOne}) {
        Zoom(zoom);
        const auto size = [](const UIRect& rect) {
            return std::pair(viewer::Width(rect), viewer::Height(rect));
        };
        EXPECT_EQ(size(Rect(false)), std::pair(22, 26));
        EXPECT_EQ(size(Rect(true)), std::pair(200, 150));
        EXPECT_EQ(size(Rect(true, 1)), std::pair(72, 72));
        EXPECT_EQ(size(Rect(true, 2)), std::pair(432, 288));
    }
    // The loop leaves the zoom at 200 %, so the corner (100, 100) becomes (50, 50) at 100 %. The
    // width of 150 stays and the height of 900 is cut to 288, which gives 50 + 288 = 338.
    const UIRect moved = {100, 100, 250, 1000};
    SetNoteRect(pageView, Annot(0), &moved);
    Zoom(kFixedOne);
    EXPECT_EQ(Rect(true), (UIRect{50, 50, 200, 338}));
}

TEST_F(NoteTest, ThePopupGivesWayToAPictureWhenTheNoteIsDeselected) {
    ShowOpenAndSelected();
    Hold("Shift");
    Click(At(100, 27));
    Release("Shift");
    EXPECT_FALSE(Popup());
    EXPECT_EQ(UIDocGetSelectionType(doc), kNoAtom);
    EXPECT_EQ(Pixel(At(25, 27)), kYellow);
    EXPECT_LT(Count(Area(25, 70, 40, 90), kWhite), 15 * 20); // the fourth line of the text
}

TEST_F(NoteTest, ThePopupFollowsThePageAndGoesWithIt) {
    ShowOpenAndSelected();
    Zoom(3 * kFixedOne);
    UIPageViewScrollTo(pageView, 30, 40);
    Idle();
    EXPECT_EQ(Bounds(Popup()), Area(60, 60, 260, 210));
    Menu("NextPage");
    EXPECT_FALSE(Popup());
    Menu("PrevPage");
    Zoom(kFixedOne);
    Click(At(100, 100));
    ASSERT_TRUE(Popup());
    Menu("Close");
    EXPECT_EQ(UIAppGetNumDocs(), 0);
}

TEST_F(NoteTest, ThePopupStaysOnItsOwnPageInAContinuousLayout) {
    Show({Note("/Open true")});
    UIPageViewSetLayoutMode(pageView, kLayoutOneColumn);
    Idle();
    Click(At(100, 100));
    ASSERT_TRUE(Popup());
    const UIRect32 before = Bounds(Popup());
    UIPageViewScroll(pageView, 0, 15);
    Move(At(100, 500)); // over the second page
    ASSERT_TRUE(Popup());
    EXPECT_EQ(Bounds(Popup()), viewer::Moved(before, 0, -15));
    // The title is dragged 473 pixels down onto the next page, yet the window stops at the bottom
    // of its own page, with its top at 400 - 150 = 250.
    Drag(At(100, 27), At(100, 500));
    EXPECT_EQ(Rect(true), (UIRect{20, 250, 220, 400}));
}

TEST(NoteTitle, LiesInTheMiddleOrIsCutAndStandsOutFromItsBar) {
    const UIRect32 bar = {0, 0, 199, 15};
    UIRect32 title;
    // A title that fits is centered: (199 - 59) / 2 = 70 and (15 - 11) / 2 = 2. One of 300 does
    // not fit and is cut to the space from 20 to 194.
    GetTitleRectFromBarRect(&bar, 59, 11, &title);
    EXPECT_EQ(title, (UIRect32{70, 2, 129, 13}));
    GetTitleRectFromBarRect(&bar, 300, 11, &title);
    EXPECT_EQ(title, (UIRect32{20, 2, 194, 13}));

    const PDColorSpec darkBlue = {1, {0, 0, kFixedHalf}}, yellow = {1, {kFixedOne, kFixedOne, 0}};
    EXPECT_TRUE(UseWhiteForThisColor(&darkBlue));
    EXPECT_FALSE(UseWhiteForThisColor(&yellow));
}

} // namespace
