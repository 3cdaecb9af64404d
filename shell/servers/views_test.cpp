// Tests what the user can do in views: keys, the wheel, scroll bars and text fields.
#include "platform/windows/controls/scroll_bar.h"
#include "platform/windows/host/user.h"
#include "platform/windows/queue.h"
#include "shell/test_viewer.h"
#include "support/memory.h"
#include "viewer/annots/notes.h"
#include "viewer/doc/doc.h"
#include "viewer/doc/selection.h"
#include "viewer/page/page_view.h"
#include "viewer/page/page_view_server.h"
#include "viewer/view/view.h"

namespace {

// Drives real views with played keys, clicks and wheel turns and then compares pixels, scroll
// positions, zoom or the values that a view reports. Some tests open a document and use its page
// view. Others build a scroll bar or text field with Make inside the client area, set its values
// by number and check both the view and the platform control below it. The played input returns
// after the viewer has become idle, so a check may follow it directly. Callbacks can't capture
// anything, so they report through static variables.
class Views : public ViewerTest {
protected:
    UIView* Make(const char* type, RTWord creationData, const UIRect32& rect) {
        return UIViewCreate(type, creationData, &rect, ViewOfType("ClientAreaView"));
    }
    // The control is the topmost child of the view's own window, so the message goes to that child
    // and not to the view.
    static MRESULT Ask(UIView* view, uint32_t message) {
        return WinSendMsg(WinQueryWindow(HWND(UIViewGetServerData(view)), QW_TOP), message, 0, 0);
    }
    // The view hands out an allocated string that the caller must free. It is copied first, and
    // null becomes an empty string.
    static std::string TextIn(UIView* edit) {
        char* text = reinterpret_cast<char*>(UIViewGetValue(edit, kTextEditText));
        const std::string copy = text ? text : "";
        RTfree(text);
        return copy;
    }
};

TEST_F(Views, TheWheelScrollsWhatIsUnderThePointer) {
    UIPageView* page = UIDocGetPageView(OpenPages(std::vector<std::string>(30, "0 0 600 1500 re f"),
                                                  "/PageMode /UseThumbs", "/MediaBox [0 0 2000 2000]"));
    auto origin = [&] {
        int16_t x, y;
        UIPageViewGetOrigin(page, &x, &y);
        return std::pair<int, int>(x, y);
    };
    const auto [x, y] = origin();
    const auto pane = Pixels({0, 100, 100, 700});
    Wheel({50, 400}, -3);
    EXPECT_FALSE(Pixels({0, 100, 100, 700}) == pane);
    EXPECT_EQ(origin(), std::pair(x, y));
    Wheel({600, 400}, -3);
    Hold("Shift");
    Wheel({600, 400}, -1);
    // Three lines moved the page by 48, so a line is 16. With Shift held, one line moves it
    // sideways by 16.
    EXPECT_EQ(origin(), std::pair(x + 16, y + 48));
}

TEST_F(Views, CtrlWithPlusMinusOrTheWheelStepsTheZoom) {
    UIPageView* page =
        UIDocGetPageView(OpenPages({"1 0 0 rg 1400 1700 8 8 re f"}, "", "/MediaBox [0 0 2000 2000]"));
    // The comma operator plays the key first and reads the zoom afterwards.
    auto percentAfter = [&](const char* key) { return Key(key), FixedRound(UIPageViewGetZoom(page) * 100); };
    EXPECT_EQ(percentAfter("Ctrl+="), 125);
    EXPECT_EQ(percentAfter("Ctrl++"), 150);
    // The second 12 shows that the zoom stays at its lowest step.
    for (int expected : {125, 100, 75, 67, 50, 33, 25, 18, 12, 12})
        EXPECT_EQ(percentAfter("Ctrl+-"), expected);

    Key("Ctrl+1");
    UIPageViewScrollTo(page, 900, 100);
    Idle();
    // The red box covers 1400 to 1408 and 1700 to 1708, so this is its center.
    const FixedPoint spot = {1404 * kFixedOne, 1704 * kFixedOne};
    int16_t x, y;
    UIPagePointToDevice(page, &spot, &x, &y);
    // The device point doesn't allow for scrolling. Subtracting the scrolled distance gives the
    // place inside the view.
    const Point at = In(ViewOfType("UIPageView"), x - 900, y - 100);
    Hold("Ctrl");
    Wheel(at, 3);
    EXPECT_EQ(UIPageViewGetZoom(page), kFixedOne * 5 / 4);
    // The pointer must still be over the red box, so the zoom has kept the point below the pointer
    // in place.
    EXPECT_EQ(Pixel(at), 0xFF0000u);
}

TEST_F(Views, AKeyKeepsTheModifiersThatItWasTypedWith) {
    UIPageView* page = UIDocGetPageView(OpenPages({"", "", ""}));
    Key("End");
    Key("Shift+Enter");
    EXPECT_EQ(UIPageViewGetPageNum(page), 1);
}

TEST_F(Views, DrawingStopsOnlyForKeysThatLeaveThePage) {
    UIPageView* page = UIDocGetPageView(OpenPages({"", ""}));
    RTWord clientData;
    const UIPageViewCancelProc stop = UIPageViewGetDrawCancelProc(page, &clientData);
    for (auto [key, stops] :
         {std::pair{"PageUp", false}, {"a", false}, {"Esc", true}, {"PageDown", true}, {"PageDown", false}}) {
        // Key would let the viewer consume the key at once. Playing the line alone leaves it in
        // the queue, where the cancel procedure must find it.
        platform::PlayLine(std::string("key ") + key);
        EXPECT_EQ(bool(stop(clientData)), stops) << key;
        // Now the viewer acts on the key. So the first PageDown leads to the last page, and the
        // second one has nowhere to go.
        Idle();
    }
}

TEST_F(Views, AScrollBarReportsAndShowsItsValues) {
    static std::vector<int> events;
    UIView* bar = Make("UIScrollBar", true, {100, 100, 116, 400});
    const UIScrollProc note = [](UIView*, RTWord, int16_t event, int16_t) { events.push_back(event); };
    const UIViewValue values[] = {{kScrollBarMaximum, 90},
                                  {kScrollBarVisibleAmount, 10},
                                  {kScrollBarPosition, 30},
                                  {kScrollBarProc, WordOf(note)}};
    UIViewSetValues(bar, values, 4);
    EXPECT_EQ(Ask(bar, SBM_QUERYRANGE), Words(0, 90));
    Click(In(bar, 8, 5));
    // The bar is 300 pixels high. The slider stands about a third of the way down, so 250 is below
    // it and pages forward, while 5 hit the upper arrow.
    Click(In(bar, 8, 250));
    EXPECT_EQ(events, (std::vector<int>{kScrollLineBack, kScrollPageForward}));

    UIViewSetValue(bar, kScrollBarEnabled, false);
    const MRESULT shown = Ask(bar, SBM_QUERYPOS);
    // A disabled bar keeps showing its old position. The new one appears when the bar is enabled
    // again.
    UIViewSetValue(bar, kScrollBarPosition, 80);
    EXPECT_EQ(Ask(bar, SBM_QUERYPOS), shown);
    UIViewSetValue(bar, kScrollBarEnabled, true);
    EXPECT_EQ(Ask(bar, SBM_QUERYPOS), 80);
    UIViewSetValue(bar, kScrollBarMaximum, 40000);
    UIViewSetValue(bar, kScrollBarVisibleAmount, 10);
    // The answer packs both limits into 16 bits each, and 40000 doesn't fit into a signed one.
    EXPECT_EQ(Ask(bar, SBM_QUERYRANGE), Words(0, 32000));
}

TEST_F(Views, TextIsTypedCutAndPasted) {
    static int changes;
    for (bool multiLine : {false, true}) {
        UITextEditCreateData wish = {.multiLine = multiLine};
        UIView* edit = Make("UITextEdit", WordOf(&wish), {100, 100, 400, 160});
        // The plus sign turns the lambda into a plain function pointer, which fits into a word.
        UIViewSetValue(edit, 6, WordOf(+[](UIView*, RTWord) { changes++; }));
        UIViewSetValue(edit, kTextEditLimit, 5);
        UIViewSetFocus(edit);
        // The counter is shared by both rounds, and setting up the field may have changed it.
        changes = 0;
        Type("abcd");
        EXPECT_EQ(changes, 4);
        // Reading a command's value tells whether the command is available, and setting it runs
        // the command. Nothing is selected yet, so there is nothing to cut.
        EXPECT_FALSE(UIViewGetValue(edit, kTextCommandCut));
        for (int32_t command : {kTextCommandSelectAll, kTextCommandCut}) UIViewSetValue(edit, command, 0);
        EXPECT_EQ(TextIn(edit), "");
        EXPECT_TRUE(UIViewGetValue(edit, kTextCommandPaste));
        UIViewSetValue(edit, kTextCommandPaste, 0);
        Type("efgh");
        EXPECT_EQ(TextIn(edit), "abcdef");
        UIViewDestroy(edit);
    }
}

TEST_F(Views, TextThatIsReadOnlyCanBeCopiedAndScrolled) {
    UITextEditCreateData wish = {.multiLine = true, .readOnly = true};
    UIView* edit = Make("UITextEdit", WordOf(&wish), {100, 100, 400, 160});
    UIView* bar = Make("UIScrollBar", true, {400, 100, 416, 160});
    const std::string text = "1\r\n2\r\n3\r\n4\r\n5\r\n6\r\n7\r\n8\r\n9";
    UIViewSetValue(edit, kTextEditVScrollBar, WordOf(bar));
    UIViewSetValue(edit, kTextEditText, WordOf(text.c_str()));
    // The bar is 60 pixels high, so 55 hits its lower arrow and scrolls by one line.
    Click(In(bar, 8, 55));
    EXPECT_EQ(UIViewGetValue(bar, kScrollBarPosition), 1);
    for (int32_t command : {kTextCommandSelectAll, kTextCommandCut}) UIViewSetValue(edit, command, 0);
    EXPECT_TRUE(UIViewGetValue(edit, kTextCommandCopy));
    // The text is still selected, as the line above shows. So cutting is refused because of the
    // read-only field and not for lack of a selection.
    EXPECT_FALSE(UIViewGetValue(edit, kTextCommandCut));
    EXPECT_EQ(TextIn(edit), text);
}

} // namespace
