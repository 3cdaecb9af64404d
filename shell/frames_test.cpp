// Tests of the viewer's frames: their documents, positions and bars, and full screen.
#include "shell/frames.h"

#include "platform/control/files/drives.h"
#include "platform/profile/profile.h"
#include "platform/windows/controls/drag.h"
#include "platform/windows/controls/frames/frame.h"
#include "platform/windows/message.h"
#include "platform/windows/pointer.h"
#include "platform/windows/queue.h"
#include "shell/preferences_file.h"
#include "shell/servers/servers.h"
#include "shell/test_viewer.h"
#include "support/atom.h"
#include "support/extensions/extension.h"
#include "support/notifications.h"
#include "viewer/app/app.h"
#include "viewer/base/alerts.h"
#include "viewer/doc/doc.h"
#include "viewer/doc/full_screen.h"
#include "viewer/doc/selection.h"
#include "viewer/menus/toolbar.h"
#include "viewer/view/view.h"
#include "viewer/view/window.h"

namespace {

// Right and bottom edges are exclusive, so a frame that fills the screen has exactly these bounds.
// The two page contents each paint a 200 by 200 square in one plain color, which lets a single
// pixel from the middle of the page view tell which document or page is on the screen.
constexpr UIRect32 kScreen = {0, 0, 1024, 768};
constexpr char kRed[] = "1 0 0 rg 0 0 200 200 re f", kGreen[] = "0 1 0 rg 0 0 200 200 re f";

using Frames = ViewerTest;

TEST_F(Frames, AFrameOutlivesItsDocumentAndTheLoopTheLastFrame) {
    OpenPages({kRed});
    EXPECT_EQ(Title(), "Vellixa - test1.pdf");
    Key("Ctrl+w");
    EXPECT_EQ(Title(), "Vellixa");
    // The count of gray pixels must equal the number of all pixels in the view, so nothing of the
    // closed page may remain.
    EXPECT_EQ(Count(Bounds(ViewOfType("NullPage")), 0xCCCCCC),
              int(Pixels(Bounds(ViewOfType("NullPage"))).size()));
    // These two documents must leave only two frames open. If the empty frame stayed beside them,
    // the second F3 below would not end the message loop.
    OpenPages({kRed});
    OpenPages({kGreen});
    const auto icon = HPOINTER(WinSendMsg(Frame(), WM_QUERYICON, 0, 0));
    Key("F3");
    EXPECT_FALSE(WinDestroyPointer(icon)); // was destroyed together with the frame
    EXPECT_TRUE(Running());
    EXPECT_EQ(Title(), "Vellixa - test2.pdf");
    Key("F3");
    EXPECT_FALSE(Running());
}

TEST_F(Frames, EachFillsTheScreenUntilTheUserArrangesThem) {
    UIDoc* first = OpenPages({kRed});
    const HWND frame = Frame();
    const UIRect32 page = Bounds(ViewOfType("UIPageView"));
    // Taken while there is only one frame. The later comparisons show that a second frame, and a
    // change to floating and back, leave no trace in the first one.
    const auto alone = Pixels(page);
    OpenPages({kGreen});
    EXPECT_EQ(Bounds(Frame()), kScreen);
    EXPECT_EQ(Title(), "Vellixa - test2.pdf");
    Key("Ctrl+Tab");
    EXPECT_EQ(UIAppGetActiveDoc(), first);
    EXPECT_TRUE(Pixels(page) == alone);

    // Two frames share the width, so the current one gets 1024 / 2 = 512 columns at the left. A
    // floating frame also shows its title bar, whose button is clicked below.
    Menu("TileVertical");
    EXPECT_EQ(Bounds(frame), (UIRect32{0, 0, 512, 768}));
    EXPECT_TRUE(WinIsWindowVisible(WinWindowFromID(frame, FID_TITLEBAR)));
    Click({452, 14}); // the button "maximize"
    EXPECT_EQ(Bounds(frame), kScreen);
    EXPECT_TRUE(Pixels(page) == alone);
}

TEST_F(Frames, AnEmptyOneClosesWhenThereAreOthers) {
    UIDoc* first = OpenPages({kRed});
    OpenPages({kGreen});
    Key("Ctrl+w");
    EXPECT_EQ(UILCountFrames(), 1);
    EXPECT_EQ(UIAppGetActiveDoc(), first);
    // The same key now meets the last frame. It loses its document but stays open, so the count is
    // 1 both times.
    Key("Ctrl+w");
    EXPECT_EQ(UILCountFrames(), 1);
}

TEST_F(Frames, QuittingClosesTheCurrentOneAndEndsWithTheLast) {
    UIDoc* first = OpenPages({kRed});
    OpenPages({kGreen});
    Key("Ctrl+q");
    EXPECT_EQ(UILCountFrames(), 1);
    EXPECT_EQ(UIAppGetActiveDoc(), first);
    Key("Ctrl+q");
    EXPECT_FALSE(Running());
}

TEST_F(Frames, AFrameStaysWhileItsDialogIsOpen) {
    OpenPages({kRed, kGreen});
    Menu("GoToPage");
    // The message is posted, not sent, so it is handled while the dialog is already open. Page 2
    // is the green one: the last check holds only if the frame has survived and the dialog has
    // still carried out its command.
    WinPostMsg(Frame(), WM_CLOSE, 0, 0);
    Type("2");
    Key("Enter");
    EXPECT_EQ(Pixel(Middle(ViewOfType("UIPageView"))), 0x00FF00u);
}

// A modal dialog can be hidden behind another frame. It comes to the front when the user turns to that frame.
TEST_F(Frames, NoneTakesCommandsWhileAnotherShowsADialog) {
    // The link covers the whole square and runs the Print command. A click on the page of this
    // frame would therefore open a second dialog if the frame took it.
    OpenPages({kRed}, "", "/Annots [<< /Subtype /Link /Rect [0 0 200 200] /A << /S /Named /N /Print >> >>]");
    const HWND other = Frame();
    OpenPages({kGreen});
    Key("Ctrl+p");
    const HWND dialog = Dialog();
    ASSERT_TRUE(dialog);
    // The first attempt only activates the other frame, the second uses the shortcut, and the
    // third clicks on the link.
    const std::function<void()> attempts[] = {[] {}, [&] { Key("Ctrl+p"); },
                                              [&] { Click(Middle(ViewOfType("UIPageView"))); }};
    for (const auto& attempt : attempts) {
        WinSetActiveWindow(other);
        attempt();
        Idle();
        EXPECT_EQ(Dialog(), dialog);
    }
    // One Esc must be enough. A second print dialog that one of the attempts had opened would
    // still be found here.
    Key("Esc");
    EXPECT_FALSE(Dialog());
}

TEST_F(Frames, NothingCanBeDroppedBesideADialog) {
    OpenPages({kRed, kGreen});
    const HWND view = HWND(UIViewGetServerData(ViewOfType("UIPageView")));
    Menu("GoToPage");
    // The low word of the reply says whether a drop is possible. The same message is sent again
    // after Esc, to show that only the dialog was in the way.
    EXPECT_EQ(LowWord(WinSendMsg(view, DM_DRAGOVER, 0, 0)), DOR_NODROP);
    Key("Esc");
    EXPECT_EQ(LowWord(WinSendMsg(view, DM_DRAGOVER, 0, 0)), DOR_DROP);
}

TEST_F(Frames, CascadeAndTile) {
    std::vector<HWND> frames;
    for (int i = 0; i < 3; i++) {
        OpenPages({kRed}), frames.push_back(Frame());
        // Cascades while there is only one frame. The two later frames must not move it, so its
        // bounds below still come from this call: five sixths of the screen, 1024 * 5 / 6 = 853
        // and 768 * 5 / 6 = 640.
        if (i == 0) UIAppCascadeWindows();
    }
    EXPECT_EQ(Bounds(frames[0]), (UIRect32{0, 0, 853, 640}));
    UIAppTileWindows(false);
    // The newest frame comes first. Each one is 1024 / 3 = 341 columns wide, so the oldest begins
    // at 2 * 341 = 682 and ends at 1023, and one column of the screen stays uncovered.
    EXPECT_EQ(Bounds(frames[2]), (UIRect32{0, 0, 341, 768}));
    EXPECT_EQ(Bounds(frames[0]), (UIRect32{682, 0, 1023, 768}));
    UIAppTileWindows(true);
    // Now the frames lie one above the other, each 768 / 3 = 256 rows high.
    EXPECT_EQ(Bounds(frames[2]), (UIRect32{0, 0, 1024, 256}));
    UIAppCascadeWindows();
    // In a cascade the order is the other way round: the oldest frame is at the corner of the
    // screen and the newest is moved by 40 in both directions. Its size stays 853 by 640, which
    // gives 40 + 853 = 893 and 40 + 640 = 680.
    EXPECT_EQ(Bounds(frames[2]), (UIRect32{40, 40, 893, 680}));
    EXPECT_EQ(Frame(), frames[2]);
    Key("Ctrl+Shift+w");
    EXPECT_FALSE(Running());
}

TEST_F(Frames, ASizeIsStoredForOthersOnlyIfTheUserHasChosenIt) {
    // Returns the width and the height that are stored, and whether the next frame is maximized.
    const auto stored = [] {
        std::string place(20, '\0');
        uint32_t size = uint32_t(place.size());
        PrfQueryProfileData(HINI_USERPROFILE, shell::kPlacesApplication, "WindowParams", place.data(), &size);
        // Leaves out the first 8 of the 20 bytes, so that a difference there does not count.
        return place.substr(8);
    };
    const auto dragCorner = [this] {
        const UIRect32 place = Bounds(Frame());
        // Grips the frame 2 pixels inside its corner, because the right and bottom edges are
        // exclusive, and moves the pointer by 40 and 30. A frame of 600 by 400 would become 640 by
        // 430.
        Drag({place.right - 2, place.bottom - 2}, {place.right + 38, place.bottom + 28});
    };
    const auto frameSize = [] {
        const UIRect32 place = Bounds(Frame());
        return std::pair(place.right - place.left, place.bottom - place.top);
    };
    for (int i = 0; i < 2; i++) OpenPages({kRed});
    Menu("Cascade"); // from now on, new frames have the stored size
    OpenPages({kGreen});
    dragCorner();
    Key("Ctrl+q");
    // The size after a drag by the user. The documents in the loop ask for a size or position of
    // their own, and closing their frames must leave this entry as it is.
    const std::string usual = stored();
    for (const char* wishes :
         {"/FitWindow true", "/CenterWindow true", "/FitWindow true /CenterWindow true"}) {
        OpenPages({kGreen}, std::string("/ViewerPreferences <<") + wishes + ">>");
        Key("Ctrl+q");
        EXPECT_EQ(stored(), usual) << wishes;
    }

    OpenPages({kGreen}, "/ViewerPreferences << /FitWindow true >>");
    const auto fitting = frameSize();
    // The document has chosen the size at first, but the drag makes it the user's choice. From
    // here on it must be stored and given to the next frame.
    dragCorner();
    const auto chosen = frameSize();
    EXPECT_NE(chosen, fitting);
    Key("Ctrl+q");
    OpenPages({kGreen});
    EXPECT_EQ(frameSize(), chosen);

    // A window made directly with UIWindowNew, not by opening a document. Closing it must not
    // store 300 by 200 as the size for the next document.
    UIWindow* ofPlugIn = UIWindowNew(2, shell::kWindowClosable, nullptr, 0);
    const UIRect small = {0, 0, 300, 200};
    UIWindowSetFrame(ofPlugIn, &small);
    UIWindowShow(ofPlugIn);
    Key("Alt+F4");
    OpenPages({kGreen});
    EXPECT_EQ(frameSize(), chosen);
}

TEST_F(Frames, ViewsKeepTheirPlacesWhenOnlyTheHeightChanges) {
    OpenPages({kRed});
    const auto before = Pixels(kScreen);
    const UIRect32 toolbar = Bounds(ViewOfType("UIToolBarView"));
    Play("screen 1024 500");
    EXPECT_EQ(Bounds(ViewOfType("UIToolBarView")), toolbar);
    // Only the document view gives up the 268 rows. The toolbar keeps its distance from the upper
    // edge.
    EXPECT_EQ(Bounds(ViewOfType("UIDocView")).bottom, 500);
    Play("screen 1024 768");
    EXPECT_TRUE(Pixels(kScreen) == before);
}

TEST_F(Frames, AToolbarButtonIsDescribedWhileThePointerRestsOnIt) {
    OpenPages({kRed});
    UIView* toolbar = ViewOfType("UIToolBarView");
    // The bubble is found by its window number on the desktop. Without a bubble, the text is
    // empty.
    const auto help = [] { return TextOf(WinWindowFromID(HWND_DESKTOP, 0x6668)); };
    const auto buttonNamed = [&](const char* name) {
        // Walks to the right along the middle of the toolbar until the button at that point has
        // the wanted name. The button is looked up relative to the toolbar, so its left edge is
        // subtracted. The result lies 5 pixels further right, to be inside the button and not on
        // its edge.
        Point at = In(toolbar, 0, kToolBarThickness / 2);
        const auto isThere = [&] {
            UIToolButton* button =
                UIToolBarViewGetButtonAtPoint(toolbar, at.x - Bounds(toolbar).left, kToolBarThickness / 2);
            return button && RTAtomFromString(name) == UIToolButtonGetName(button);
        };
        while (at.x < kScreen.right && !isThere()) at.x++;
        return Point{at.x + 5, at.y};
    };
    Move(buttonNamed("NextPage"));
    // The pointer has only just arrived. The help appears after it has rested for a while.
    EXPECT_EQ(help(), "");
    Pass(600);
    EXPECT_EQ(help(), "Go to the next page");
    const UIRect32 bubble = Bounds(WinWindowFromID(HWND_DESKTOP, 0x6668));
    EXPECT_EQ(Pixel({bubble.left + 1, bubble.top + 1}), 0xFCFCFDu); // the background color of menus
    Click(buttonNamed("NextPage"));
    EXPECT_EQ(help(), "");
    Move(buttonNamed("FirstPage"));
    Pass(600);
    EXPECT_EQ(help(), "Go to the first page");
    Key("Alt+f"); // opens a menu
    EXPECT_EQ(help(), "");
    Key("Esc");
    Key("Esc"); // The first Esc closes the menu, the second one leaves the menu bar.
    // The pointer still rests on the button, but the help that the menu has removed must not
    // return by itself. It takes a move to another button to bring it back.
    Pass(600);
    EXPECT_EQ(help(), "");
    Move(buttonNamed("NextPage"));
    Pass(600);
    EXPECT_EQ(help(), "Go to the next page");
    Move(Middle(ViewOfType("UIPageView")));
    Pass(200);
    EXPECT_EQ(help(), "");

    OpenPages({kGreen});
    // The new frame has a toolbar of its own. The lambda above refers to this variable, so it
    // searches the new toolbar from now on.
    toolbar = ViewOfType("UIToolBarView");
    Move(buttonNamed("LastPage"));
    Pass(600);
    EXPECT_EQ(help(), "Go to the last page");
    Key("Ctrl+q"); // closes the frame that owns the help bubble
    Pass(200);
    EXPECT_EQ(help(), "");
}

TEST_F(Frames, TheToolBarTakesABandFromItsSide) {
    OpenPages({kRed});
    const UIRect32 all = Bounds(ViewOfType("ClientAreaView"));
    UIViewSetValue(ViewOfType("UIToolBarView"), kToolBarViewSide, kToolBarLeft);
    // Setting the side does not move anything yet. The resize lays out the views again, and the
    // toolbar then takes 29 columns at the left instead of a row at the top.
    UIViewResize(ViewOfType("ClientAreaView"));
    EXPECT_EQ(Bounds(ViewOfType("UIDocView")), (UIRect32{29, all.top, all.right, all.bottom}));
    Key("Ctrl+Shift+b");
    Key("Ctrl+Shift+m");
    EXPECT_EQ(Bounds(ViewOfType("UIDocView")), kScreen);
    Key("Ctrl+Shift+m"); // shortcuts work without the menu bar
    // The menu bar is back but the toolbar is still hidden, so the document view fills the whole
    // client area.
    EXPECT_EQ(Bounds(ViewOfType("UIDocView")), all);
}

TEST_F(Frames, FullScreenShowsOnlyThePageAndPutsEverythingBack) {
    OpenPages({kRed});
    const HWND other = Frame();
    OpenPages({kGreen}, "/PageMode /UseThumbs");
    const UIRect32 frame = Bounds(Frame()), page = Bounds(ViewOfType("UIPageView")),
                   otherFrame = Bounds(other);
    Key("F5");
    EXPECT_EQ(Bounds(ViewOfType("UIPageView")), kScreen);
    // The square page is fitted to the height of the screen, which gives about 768 * 768 = 589824
    // green pixels, above the limit of 562500.
    EXPECT_GT(Count(kScreen, 0x00FF00), 750 * 750);
    // The rest must be black. Of 1024 * 768 = 786432 pixels, fewer than 7152 may have another
    // color, which leaves no room for a bar.
    EXPECT_GT(Count(kScreen, 0x00FF00) + Count(kScreen, 0), 1020 * 764);
    Play("screen 1000 700");
    EXPECT_EQ(Bounds(ViewOfType("UIPageView")), (UIRect32{0, 0, 1000, 700}));
    // Full screen ends while the screen has another size than at its start. The old places must
    // return all the same once the screen is 1024 by 768 again.
    Play("screen 1600 1200");
    Key("Esc");
    Play("screen 1024 768");
    EXPECT_FALSE(UIAppDoingFullScreen());
    EXPECT_EQ(Bounds(Frame()), frame);
    EXPECT_EQ(Bounds(other), otherFrame);
    EXPECT_EQ(Bounds(ViewOfType("UIPageView")), page);
}

TEST_F(Frames, FullScreenPutsTheBarsOfEachDocumentBack) {
    OpenPages({kRed});
    OpenPages({kGreen});
    const UIRect32 page = Bounds(ViewOfType("UIPageView"));
    Key("F5");
    // Full screen passes to the first frame and is ended there. Both documents must then have
    // their bars, also the one in which full screen began.
    Key("Ctrl+Tab");
    EXPECT_EQ(Bounds(ViewOfType("UIPageView")), kScreen);
    Key("Esc");
    EXPECT_EQ(Bounds(ViewOfType("UIPageView")), page);
    Key("Ctrl+Tab");
    EXPECT_EQ(Bounds(ViewOfType("UIPageView")), page);
}

TEST_F(Frames, AHiddenMenuBarStaysHiddenAfterFullScreen) {
    const auto bars = [] {
        return std::pair(WinIsWindowVisible(WinWindowFromID(Frame(), FID_MENU)),
                         ViewOfType("UIToolBarView") && Bounds(ViewOfType("UIToolBarView")).bottom > 1);
    };
    OpenPages({kRed});
    // The shortcuts add up, since each round starts with what the round before has left. The menu
    // bar is hidden in the first two rounds and visible in the third, and a trip through full
    // screen must not change that.
    for (const auto& [shortcut, left] : {std::pair("Ctrl+Shift+m", std::pair(false, true)),
                                         {"Ctrl+Shift+b", std::pair(false, false)},
                                         {"Ctrl+Shift+m", std::pair(true, true)}}) {
        Key(shortcut);
        EXPECT_EQ(bars(), left);
        Key("F5");
        Key("Esc");
        EXPECT_EQ(bars(), left);
    }
    Key("F5");
    // Opened during full screen, when the bars are hidden anyway. The wish must be remembered
    // until Esc.
    OpenPages({kGreen}, "/ViewerPreferences << /HideMenubar true >>");
    Key("Esc");
    EXPECT_FALSE(bars().first); // the new document asks for a hidden menu bar
}

TEST_F(Frames, ClosingInFullScreenEndsIt) {
    OpenPages({kRed}, "/PageMode /FullScreen");
    EXPECT_EQ(Bounds(ViewOfType("UIPageView")), kScreen);
    Key("Ctrl+w");
    EXPECT_FALSE(UIAppDoingFullScreen());
    // The frame stays open without its document, still fills the screen, and gets its menu bar
    // back.
    EXPECT_EQ(Bounds(Frame()), kScreen);
    EXPECT_TRUE(WinIsWindowVisible(WinWindowFromID(Frame(), FID_MENU)));
    EXPECT_LT(Bounds(ViewOfType("NullPage")).bottom, kScreen.bottom); // the status row is back
}

TEST_F(Frames, CanBeClosedWhileAListenerShowsAnAlert) {
    // Static because the viewer is given only the address. The check in loseSelection makes sure
    // that a closing document gives up its selection while it still has its page view.
    static const UIDocSelectionServer own = {
        .getType = [] { return RTAtomFromString("Own"); },
        .loseSelection = [](UIDoc* doc, RTWord, RTBool) { EXPECT_TRUE(UIDocGetPageView(doc)); }};
    UIDocRegisterSelectionServer(&own);
    UIDocSetSelection(OpenPages({kRed}), own.getType(), 0, false);
    const HWND frame = Frame();
    OpenPages({kGreen});
    UIExtensionMgrRegisterNotification(
        kUIDocDidActivate, gRTExtension,
        UIListener<kUIDocDidActivate>([](UIDoc*, RTWord) { UIAlertNote("Welcome"); }), 0);
    // The listener waits in its alert, so the broadcast is still under way while the other frame
    // is closed below.
    Start([] { UIDocDidActivateBROADCAST(UIAppGetActiveDoc()); });
    EXPECT_EQ(AlertText(), "Welcome");
    WinPostMsg(frame, WM_CLOSE, 0, 0);
    Idle();
    // The frame disappears at once, even though the alert is open. The number of documents is
    // checked only after the alert has ended and some time has passed, because a document may
    // close later than its frame.
    EXPECT_EQ(UILCountFrames(), 1);
    Key("Enter");
    Pass(1000);
    EXPECT_EQ(UIAppGetNumDocs(), 1);
}

// These tests start the viewer themselves, because the preference must be set before Launch.
class ReusedFrames : public UnstartedViewerTest {};

TEST_F(ReusedFrames, ADocumentReplacesTheOneBeforeButDroppedOnesDoNot) {
    const uint8_t on = 1;
    UILPrefSetData("gReuseWindow", &on, 1);
    Launch();
    std::vector<std::string> files;
    for (const char* name : {"a.pdf", "b.pdf", "c.pdf"})
        files.push_back(Write(name, FileText(Pages({kRed}))));
    Drop({500, 400}, files);
    EXPECT_EQ(UILCountFrames(), 3);
    UIDoc* document = OpenPages({kGreen});
    // Dropping three files made three frames in spite of the preference. Opening one more document
    // then replaces the current one, so there are still three frames and three documents.
    EXPECT_EQ(UILCountFrames(), 3);
    EXPECT_EQ(UIAppGetNumDocs(), 3);
    EXPECT_EQ(UIAppGetActiveDoc(), document);
    EXPECT_EQ(Pixel(Middle(ViewOfType("UIPageView"))), 0x00FF00u);
}

// The document in the frame can't be closed yet, because the listener's caller still uses it.
TEST_F(ReusedFrames, AListenerOpensADocumentInAFrameOfItsOwn) {
    const uint8_t on = 1;
    UILPrefSetData("gReuseWindow", &on, 1);
    Launch();
    // Static so that the listener, which captures nothing, can use it.
    static std::string path;
    path = platform::DrivePath(Write("green.pdf", FileText(Pages({kGreen}))));
    UIExtensionMgrRegisterNotification(
        kUIDocDidSetSelection, gRTExtension, UIListener<kUIDocDidSetSelection>([](auto...) {
            UIDocOpenFromFile(RTPathPtr(RTPathFromPlatformPath(path.c_str())).get(), nullptr, nullptr);
        }),
        0);
    OpenPages({"BT /F 20 Tf 20 100 Td (text) Tj ET"});
    // Selecting the text calls the listener, which opens the green file in the middle of the
    // notification. The second frame shows that the preference gave way here. Otherwise there
    // would be one.
    Menu("SelectAll");
    Pass(1000);
    EXPECT_EQ(UILCountFrames(), 2);
    EXPECT_EQ(Title(), "Vellixa - green.pdf");
    EXPECT_EQ(Pixel(Middle(ViewOfType("UIPageView"))), 0x00FF00u);
}

} // namespace
