// Tests annotations of subtypes without a handler, and the appearance server.
#include "viewer/annots/annot_handler.h"

#include "platform/control/clock.h"
#include "platform/windows/host/user.h"
#include "support/atom.h"
#include "viewer/annots/test_annots.h"
#include "viewer/doc/selection.h"
#include "viewer/view/appearance.h"

namespace {

// Shows small pages with annotations, and judges the result by counting pixels of one colour, by
// the text of alerts and by the selection. Some tests register a handler of their own for a
// subtype and check how the page view uses it. The last test needs no page and exercises the
// appearance server alone.
constexpr uint32_t kWhite = 0xFFFFFF;
// The Rect is 100 wide and 80 high, and its top left corner appears at (20, 20) in the view. The
// space at the end lets a test append more entries.
const std::string kSound = "/Subtype /Sound /Rect [20 300 120 380] ";

TEST_F(AnnotTest, AnUnknownOneIsAnIconThatTellsItsType) {
    Show({kSound});
    EXPECT_EQ(Count(Area(20, 20, 52, 52), kWhite), 0);
    // Exactly 32 * 32 pixels differ from white, so the icon does not fill the larger Rect.
    EXPECT_EQ(Count(Area(0, 0, 200, 200), kWhite), 200 * 200 - 32 * 32);
    DoubleClick(At(30, 30));
    EXPECT_NE(AlertText().find("Sound"), std::string::npos);
    Key("Enter");
    EXPECT_TRUE(UIDocIsAnnotSelected(doc, Annot(0)));

    Show({"/Subtype /Highlight /Rect [20 300 120 380]"});
    EXPECT_NE(AlertText().find("annotations or fields are missing"), std::string::npos);
    Key("Enter");
    EXPECT_EQ(Count(Area(0, 0, 200, 200), kWhite), 200 * 200) << "the marked words are hidden";
}

TEST_F(AnnotTest, AnUnknownOneShowsItsAppearanceUnlessItIsInvisible) {
    const Objects form = {{50, Stream("0 1 0 rg 0 0 10 10 re f", "/Subtype /Form /BBox [0 0 10 10]")}};
    // In the second case, /AS names a state that /N lacks: nothing is drawn, not even the icon,
    // but the annotation can be selected. In the third, /F 1 is kAnnotInvisible.
    const struct {
        const char* entries;
        int green;
        bool selectable;
    } cases[] = {{"/AP << /N 50 0 R >>", 100 * 80, true},
                 {"/AP << /N << /On 50 0 R >> >> /AS /Off", 0, true},
                 {"/AP << /N 50 0 R >> /F 1", 0, false}};
    for (const auto& each : cases) {
        SCOPED_TRACE(each.entries);
        Show({kSound + each.entries}, form);
        EXPECT_EQ(Count(Area(0, 0, 200, 200), 0x00FF00), each.green);
        // This point is inside the Rect but outside the 32 pixels that an icon would take.
        Click(At(100, 90));
        EXPECT_EQ(bool(UIDocIsAnnotSelected(doc, Annot(0))), each.selectable);
    }
}

TEST_F(AnnotTest, AHandlerThatComesLaterLeavesNothingOfTheIcon) {
    // The Rect is only 10 by 10, so the icon extends beyond it, and clearing the Rect alone would
    // leave traces.
    Show({"/Subtype /Sound /Rect [20 370 30 380]"});
    // The record is static because the application goes on using it after registration. It has no
    // Draw, so the page must become blank.
    static UIAnnotHandler handler = {.GetType = [](UIAnnotHandler*) { return RTAtomFromString("Sound"); }};
    UIAppRegisterAnnotHandler(&handler);
    Idle();
    EXPECT_EQ(Count(Area(0, 0, 200, 200), kWhite), 200 * 200);
}

// A page can have thousands of annotations that are slow to draw. Here the first one takes a second, and a
// key is pressed meanwhile.
TEST_F(AnnotTest, SlowOnesGiveWayToAKeyAndAreDrawnAfterwards) {
    // These variables are static so that the lambda needs no capture and converts to a plain
    // function pointer.
    static std::string drawn;
    static bool isSlow = false;
    const auto draw = [](UIAnnotHandler*, PDAnnot annot, UIPageView*) {
        FixedRect rect;
        PDAnnotGetRect(annot, &rect);
        drawn += std::to_string(FixedRound(rect.left));
        // The exchange resets the flag, so only the first drawing after it is set is slow.
        if (!std::exchange(isSlow, false)) return;
        platform::Wait(1000);
        platform::PlayLine("key x");
    };
    static UIAnnotHandler handler = {.GetViewBBox = DefaultAnnotHandlerGetViewBBox,
                                     .Draw = draw,
                                     .GetType = [](UIAnnotHandler*) { return RTAtomFromString("Slow"); }};
    UIAppRegisterAnnotHandler(&handler);
    Show({"/Subtype /Slow /Rect [1 1 99 99]", "/Subtype /Slow /Rect [2 2 99 99]"});
    // Forgets what was drawn while the page was first shown.
    drawn.clear(), isSlow = true;
    UIPageViewInvalidateRect(pageView, nullptr);
    Idle();
    // The first annotation is drawn, the key interrupts, and then both are drawn from the start:
    // "1", then "12". Without the interruption, the result would be "12".
    EXPECT_EQ(drawn, "112");
}

TEST(AppearanceServer, ReplacesAndRemovesItems) {
    UIAppearServDef server;
    ASSERT_TRUE(UIAppearServDefInit(&server));
    const auto locate = [&](RTAtom id) {
        // The -1 remains if no item with this id is called.
        UIRect32 rect = {-1};
        UIAppearServDefItemLoc(&server, id, nullptr, &rect);
        return rect.left;
    };
    for (RTAtom id = 1; id <= 6; id++) {
        const UIAppearItem item = {
            id, [](const UIAppearItem* own, UICanvas*, UIRect32* r) { r->left = own->id; }};
        ASSERT_TRUE(UIAppearServDefItemReg(&server, &item));
    }
    const UIAppearItem newer = {3, [](const UIAppearItem*, UICanvas*, UIRect32* r) { r->left = 33; }};
    UIAppearServDefItemReg(&server, &newer);
    UIAppearServDefItemUnreg(&server, 2);
    EXPECT_EQ((std::vector{locate(1), locate(2), locate(3), locate(6)}), (std::vector{1, -1, 33, 6}));
    UIAppearServDefItemUnreg(&server, 3);
    // The item that was replaced earlier must not come back.
    EXPECT_EQ(locate(3), -1);
    UIAppearServDefDestroy(&server);
}

} // namespace
