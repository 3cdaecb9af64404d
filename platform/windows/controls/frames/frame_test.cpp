/*
 * Simulated keys, pointer moves and posted messages drive a real frame, and the tests check what
 * its client window is told and where its windows end up. The fixture builds the frame and its
 * menu bar anew for each test. The window procedure of the client appends short notes to a shared
 * static log, and reading the log through the fixture also empties it. An expected text therefore
 * covers just what happened since the previous reading, so the order of the steps within a test
 * matters.
 */
#include "platform/windows/controls/drag.h"
#include "platform/windows/controls/frames/accelerator.h"
#include "platform/windows/controls/frames/frame.h"
#include "platform/windows/controls/frames/menu.h"
#include "platform/windows/controls/test_controls.h"

class Frames : public ControlTest {
protected:
    void SetUp() override {
        ControlTest::SetUp();
        WinRegisterClass("Client", Client, 0, 1);
        uint32_t flags =
            FCF_TITLEBAR | FCF_SYSMENU | FCF_SIZEBORDER | FCF_MINBUTTON | FCF_MAXBUTTON | FCF_SHELLPOSITION;
        frame =
            WinCreateStdWindow(HWND_DESKTOP, WS_VISIBLE, &flags, "Client", "Frame", 0, nullptr, 0, &client);
        menu = WinCreateMenu(frame, kMenu);
        // The frame finds its parts by identifier among its children, so the menu must have
        // FID_MENU and the frame as parent before WM_UPDATEFRAME arranges the parts.
        WinSetWindowULong(menu, QWL_STYLE, WS_VISIBLE | MS_ACTIONBAR);
        WinSetWindowULong(menu, QWL_ID, FID_MENU);
        WinSetParent(menu, frame);
        WinSendMsg(frame, WM_UPDATEFRAME, FCF_MENU, 0);
        // Handles what creating the windows has left in the queue, then drops its notes, so that a
        // test starts with an empty log.
        Pump();
        log.clear();
    }
    void TearDown() override {
        WinDestroyWindow(frame);
        ControlTest::TearDown();
    }
    // Each note is a letter, a number and a space: "s11 " means that item 11 was selected, "i1 "
    // that menu 1 is about to open, "k113 " that the character 113 ('q') was typed. Most noted
    // messages still go on to WinDefWindowProc.
    static MRESULT Client(HWND window, uint32_t message, MPARAM mp1, MPARAM mp2) {
        auto note = [](const char* what, int number) { log += what + std::to_string(number) + " "; };
        if (message == WM_COMMAND) note("c", LowWord(mp1));
        if (message == WM_INITMENU) note("i", LowWord(mp1));
        if (message == WM_MENUSELECT && !HighWord(mp1)) note("s", LowWord(mp1));
        if (message == WM_MENUEND) note("e", 0);
        // Releases and keys without a character are left out, so one typed letter gives one note.
        if (message == WM_CHAR && !(LowWord(mp1) & KC_KEYUP) && !(LowWord(mp1) & KC_VIRTUALKEY))
            note("k", LowWord(mp2));
        if (message == WM_CLOSE) return note("x", 0), 0;
        if (message == DM_DRAGOVER) {
            // The pointer is cleared before the call, so the action does not run again if it leads
            // to another DM_DRAGOVER.
            if (userWhileDragging) std::exchange(userWhileDragging, nullptr)();
            return Words(DOR_DROP, DO_COPY);
        }
        if (message == DM_DRAGLEAVE) note("l", 0);
        if (message == DM_DROP) {
            auto* info = AddressOf<DRAGINFO>(mp1);
            char name[100];
            // The name must be read before its string handle is deleted, and the handles are
            // deleted through `info` before `info` itself is freed. The receiver of a drop does
            // both.
            DrgQueryStrName(DrgQueryDragitemPtr(info, 0)->hstrSourceName, sizeof name, name);
            log += std::string("dropped ") + name + " ";
            DrgDeleteDraginfoStrHandles(info);
            DrgFreeDraginfo(info);
            WinPostMsg(window, WM_NULL, 0, 0); // wakes the message loop
            return 0;
        }
        return WinDefWindowProc(window, message, mp1, mp2);
    }
    static SWP Place(HWND window) {
        SWP place;
        WinQueryWindowPos(window, &place);
        return place;
    }
    static std::string Log() { return std::exchange(log, ""); }

    // The indentation gives the nesting: 13 and 14 belong to the submenu 12, which belongs to 1.
    // The letter after "~" chooses the item, and "o" occurs in two menus, as "~Open" and "~One".
    static constexpr char kMenu[] = R"(
submenu 1 "~File"
  item 11 "~Open"
  submenu 12 "~Recent"
    item 13 "~One"
    item 14 "~Two" disabled
  item 15 "~Quit"
submenu 2 "~Edit"
  item 21 "~Copy"
)";
    HWND frame, client, menu;
    // Static, because the window procedure has no fixture object to reach.
    inline static std::string log;
    // An action of the simulated user, run once when something is dragged over the window.
    inline static void (*userWhileDragging)() = nullptr;
};

TEST_F(Frames, MenusWorkByKeyboard) {
    Letter('f', {VK_ALT});
    EXPECT_EQ(Log(), "s1 i1 s11 ");
    Key(VK_END);
    Key(VK_HOME);
    EXPECT_EQ(Log(), "s15 s11 ");
    // Down goes from 11 to 12. Right opens that submenu and selects its first item, 13.
    Key(VK_DOWN);
    Key(VK_RIGHT);
    EXPECT_EQ(Log(), "s12 i12 s13 ");
    Key(VK_DOWN);
    Key(VK_NEWLINE, {}, '\r'); // the item is disabled
    EXPECT_EQ(Log(), "s14 ");
    // The letter applies to the innermost open menu, so it chooses 13 and not 11, "~Open". The
    // menu ends before the command arrives.
    Letter('o');
    EXPECT_EQ(Log(), "s13 e0 c13 ");
    // F10 selects the first entry without opening it, hence no "i1". The submenu 2 opens only with
    // Down.
    Key(VK_F10);
    Key(VK_RIGHT);
    Key(VK_DOWN);
    Key(VK_NEWLINE, {}, '\r');
    EXPECT_EQ(Log(), "s1 s2 i2 s21 e0 c21 ");
    Key(VK_ALT);
    Key(VK_ESC);
    EXPECT_EQ(Log(), "s1 e0 ");
    EXPECT_EQ(WinQueryFocus(), client);
    Letter('q');
    EXPECT_EQ(Log(), "k113 ");

    // After Alt with a letter, a single Esc closes the submenu and the menu bar together, so the
    // next "f" (102) is typed into the client.
    Letter('e', {VK_ALT});
    Key(VK_ESC);
    Letter('f');
    EXPECT_EQ(Log(), "s2 i2 s21 e0 k102 ");
    Key(VK_F10);
    Letter('f', {VK_CTRL}); // a shortcut, which does not choose "File"
    EXPECT_EQ(Log(), "s1 e0 k102 ");
}

TEST_F(Frames, ALateKeyOpensNoMenuWhileTheUserWorksInAnotherWindow) {
    const HWND other = WinCreateWindow(HWND_DESKTOP, WC_FRAME, "", WS_VISIBLE, 0, 0, 99, 99, 0, HWND_TOP, 0);
    for (const HWND active : {other, frame}) {
        WinSetActiveWindow(active);
        // Here mp1 is a letter instead of an SC_ command, whose values start at 0x8000. Both
        // messages are posted before Pump, as if the keys had waited in the queue while the active
        // window changed.
        WinPostMsg(frame, WM_SYSCOMMAND, 'F', 0); // Alt+F
        WinPostMsg(client, WM_CHAR, Words(KC_CHAR, 1), 'o');
        Pump();
        // If the other window is active, neither the menu nor the client reacts. Otherwise the
        // menu opens, and the "o" (111) still reaches the client, to which it was posted directly.
        EXPECT_EQ(Log(), active == frame ? "s1 i1 s11 k111 " : "");
    }
    Key(VK_ESC);
    WinDestroyWindow(other);
}

TEST_F(Frames, MenusWorkByPointer) {
    Click(menu, 15, 10);
    EXPECT_EQ(Log(), "s1 i1 ");
    // The y of a window counts upwards from its lower edge, so -18 is below the menu bar, in the
    // open submenu.
    Click(menu, 40, -18); // the first item
    EXPECT_EQ(Log(), "s11 e0 c11 ");
    // Pressing on the bar, pulling to the item and releasing there must give the same notes as the
    // two clicks above.
    MoveTo(menu, 15, 10);
    Button(true);
    MoveTo(menu, 40, -18);
    Button(false);
    EXPECT_EQ(Log(), "s1 i1 s11 e0 c11 ");
    Click(menu, 15, 10);
    Click(client, 200, 20); // outside the menu
    EXPECT_EQ(Log(), "s1 i1 e0 ");
}

TEST_F(Frames, ItemsAreFoundInSubmenus) {
    MENUITEM item = {};
    // The second word tells whether to search submenus too. Item 13 lies two levels down and is
    // not found without it.
    EXPECT_FALSE(WinSendMsg(menu, MM_QUERYITEM, Words(13, 0), WordOf(&item)));
    EXPECT_TRUE(WinSendMsg(menu, MM_QUERYITEM, Words(12, 1), WordOf(&item)));
    HWND recent = item.hwndSubMenu;
    EXPECT_EQ(item.iPosition, 1);
    // The first value names the attributes to change, the second their new state: 13 becomes
    // checked and is no longer disabled.
    WinSendMsg(menu, MM_SETITEMATTR, Words(13, 1), Words(MIA_CHECKED | MIA_DISABLED, MIA_CHECKED));
    EXPECT_EQ(WinSendMsg(menu, MM_QUERYITEMATTR, Words(13, 1), MIA_CHECKED | MIA_DISABLED), MIA_CHECKED);
    // The result is the number of items left in the submenu 1, here 11 and 15. The window of the
    // deleted submenu goes too.
    EXPECT_EQ(WinSendMsg(menu, MM_DELETEITEM, Words(12, 1), 0), 2);
    EXPECT_FALSE(WinIsWindow(recent));
    EXPECT_EQ(WinSendMsg(WinWindowFromID(frame, FID_MINMAX), MM_ITEMPOSITIONFROMID, SC_MINIMIZE, 0), 0);
    EXPECT_EQ(WinSendMsg(WinWindowFromID(frame, FID_MINMAX), MM_ITEMPOSITIONFROMID, SC_HIDE, 0), MIT_NONE);
}

TEST_F(Frames, PopupMenuRunsInALoopOfItsOwn) {
    HWND popup = WinCreateMenu(frame, "item 71 \"~First\"\nsubmenu 72 \"~More\"\n  item 73 \"~Inner\"\n");
    ASSERT_TRUE(WinPopupMenu(HWND_DESKTOP, frame, popup, 100, 300, 0, PU_KEYBOARD));
    // All keys are queued before the loop starts. Down twice reaches 72, Right opens it at 73, and
    // Enter chooses 73.
    for (uint16_t key : {VK_DOWN, VK_DOWN, VK_RIGHT, VK_NEWLINE})
        for (bool down : {true, false}) platform::KeyChanged(key, 0, down, false);
    // Only messages for the popup are fetched, so the WM_COMMAND for the frame stays in the queue
    // for the check below. Visibility is tested first, because WinGetMsg would wait for further
    // messages once the popup has closed.
    QMSG message;
    while (WinIsWindowVisible(popup) && WinGetMsg(&message, popup)) WinDispatchMsg(&message);
    ASSERT_TRUE(WinPeekMsg(&message, frame, WM_COMMAND, WM_COMMAND, PM_REMOVE));
    EXPECT_EQ(message.mp1, 73);
    EXPECT_EQ(message.hwnd, frame);
    WinDestroyWindow(popup);
}

TEST_F(Frames, ADoubleRightClickChoosesNothing) {
    const HWND popup = WinCreateMenu(frame, "item 71 \"~First\"\nitem 72 \"~Second\"\n");
    const auto click = [](int x) {
        platform::PointerMoved(x, 179);
        platform::ButtonChanged(2, true);
        platform::PointerMoved(x + 6, 185);
        platform::ButtonChanged(2, false);
        Pump();
    };
    click(94);
    ASSERT_TRUE(WinPopupMenu(HWND_DESKTOP, frame, popup, 94, 300, 0, PU_MOUSEBUTTON2));
    // This press comes 7 to the right of the first one and right after it, over the popup that has
    // just opened. It must neither choose an item nor close the popup.
    click(101);
    EXPECT_TRUE(WinIsWindowVisible(popup));
    click(105); // a separate click
    EXPECT_NE(Log().find("c71"), std::string::npos);
    WinDestroyWindow(popup);
}

TEST_F(Frames, AcceleratorsBecomeCommandsUnlessAWindowWantsTheKey) {
    constexpr int count = 3;
    // The table ends in an array of variable length, so the buffer has room for the header and
    // three entries. A char array needs alignas to hold an ACCELTABLE.
    alignas(ACCELTABLE) char memory[sizeof(ACCELTABLE) + count * sizeof(ACCEL)] = {};
    auto* table = reinterpret_cast<ACCELTABLE*>(memory);
    const ACCEL entries[count] = {
        {AF_CHAR | AF_CONTROL, 'o', 6000}, {AF_VIRTUALKEY, VK_F3, 6001}, {AF_CHAR | AF_SHIFT, '!', 6002}};
    table->cAccel = count;
    std::copy_n(entries, count, table->aaccel);
    HACCEL keys = WinCreateAccelTable(table);
    WinSetAccelTable(keys, frame);
    EXPECT_EQ(WinQueryAccelTable(frame), keys);
    // Without a buffer, the call returns the size that a copy needs.
    EXPECT_EQ(WinCopyAccelTable(keys, nullptr, 0), offsetof(ACCELTABLE, aaccel) + count * sizeof(ACCEL));
    Letter('o', {VK_CTRL});
    Key(VK_F3);
    Letter('!', {VK_SHIFT});
    // The modifiers must match exactly: "!" without Shift and Ctrl+Shift+O are in no entry, and
    // arrive as the characters 33 and 111.
    Letter('!');
    Letter('o', {VK_CTRL, VK_SHIFT});
    EXPECT_EQ(Log(), "c6000 c6001 c6002 k33 k111 ");

    // The client takes an accelerator back. The default procedure first tells whether the key is
    // one. If so, the client gets the key as WM_CHAR, and the translated message becomes WM_NULL,
    // so that no command follows.
    WinSubclassWindow(client, [](HWND window, uint32_t message, MPARAM mp1, MPARAM mp2) -> MRESULT {
        if (message != WM_TRANSLATEACCEL) return Client(window, message, mp1, mp2);
        auto* key = AddressOf<const QMSG>(mp1);
        if (!WinDefWindowProc(window, message, mp1, mp2)) return 0;
        WinSendMsg(window, WM_CHAR, key->mp1, key->mp2);
        AddressOf<QMSG>(mp2)->msg = WM_NULL;
        return 1;
    });
    Letter('o', {VK_CTRL});
    EXPECT_EQ(Log(), "k111 ");
}

TEST_F(Frames, AreMovedSizedAndPutAwayAndComeBack) {
    SWP normal = Place(frame);
    auto same = [&](const SWP& now) {
        return now.x == normal.x && now.y == normal.y && now.cx == normal.cx && now.cy == normal.cy;
    };
    HWND buttons = WinWindowFromID(frame, FID_MINMAX);
    // A button is 40 wide, so x = 60 hits the second one, which maximizes and then restores, and x
    // = 20 below hits the first, which minimizes.
    Click(buttons, 60, 10);
    EXPECT_EQ(Place(frame).cx, 640);
    EXPECT_EQ(Place(client).cx, 640); // a maximized frame has no border
    Click(buttons, 60, 10);
    EXPECT_TRUE(same(Place(frame)));
    Click(buttons, 20, 10);
    EXPECT_TRUE(Place(frame).fl & SWP_MINIMIZE);
    EXPECT_FALSE(WinIsWindowVisible(client));
    EXPECT_NE(WinQueryActiveWindow(), frame);
    Log();
    WinSetActiveWindow(frame);
    Letter('x'); // ignored by a minimized window
    EXPECT_EQ(Log(), "");
    WinSetWindowPos(frame, 0, 0, 0, 0, 0, SWP_RESTORE | SWP_ACTIVATE);
    EXPECT_TRUE(same(Place(frame)) && WinIsWindowVisible(client));

    HWND title = WinWindowFromID(frame, FID_TITLEBAR);
    MoveTo(title, 50, 10);
    Button(true);
    MoveTo(title, 60, 5);
    Button(false);
    EXPECT_EQ(Place(frame).x, normal.x + 10);
    MoveTo(client, 50, 50);
    Button(true);
    MoveTo(client, 38, 50);
    // A window without a title sends this message, so that the user can drag it.
    WinSendMsg(frame, WM_SYSCOMMAND, SC_MOVE, Words(0, true));
    // The distance counts from the press at 50, not from 38, where the pointer was when the move
    // began. 40 - 50 = -10 takes back the 10 that the title bar was dragged.
    MoveTo(client, 40, 50);
    Button(false);
    EXPECT_EQ(Place(frame).x, normal.x);
    // This is the last column of the right border. From normal.cx - 1 to normal.cx + 20 are 21
    // steps, so the frame grows by 21.
    MoveTo(frame, normal.cx - 1, 100);
    Button(true);
    MoveTo(frame, normal.cx + 20, 100);
    Button(false);
    EXPECT_EQ(Place(frame).cx, normal.cx + 21);

    // With mp2 = 0 the arrow keys move the frame, and Esc returns it to where it was before.
    WinSendMsg(frame, WM_SYSCOMMAND, SC_MOVE, 0);
    Key(VK_LEFT);
    Key(VK_ESC);
    EXPECT_EQ(Place(frame).x, normal.x);
    Log();
    Key(VK_F4, {VK_ALT});
    EXPECT_EQ(Log(), "x0 "); // the client decides whether the frame closes
    Key(VK_SPACE, {VK_ALT}, ' ');
    Letter('x');
    EXPECT_TRUE(Place(frame).fl & SWP_MAXIMIZE);
    Key(VK_ESC, {VK_SHIFT});
    Letter('r');
    EXPECT_FALSE(Place(frame).fl & SWP_MAXIMIZE);
}

TEST_F(Frames, MinimizedOnesLieSideBySideEvenBehindAnother) {
    HWND others[2], inner;
    for (HWND& other : others) {
        uint32_t flags = FCF_TITLEBAR | FCF_MINBUTTON;
        other =
            WinCreateStdWindow(HWND_DESKTOP, WS_VISIBLE, &flags, "Client", "Other", 0, nullptr, 0, &inner);
    }
    // The maximized frame covers the others, which must still be placed next to each other and not
    // on the same spot.
    WinSetWindowPos(frame, HWND_TOP, 0, 0, 0, 0, SWP_MAXIMIZE | SWP_ZORDER);
    for (HWND other : others) WinSetWindowPos(other, 0, 0, 0, 0, 0, SWP_MINIMIZE);
    EXPECT_EQ(Place(others[1]).x, Place(others[0]).x + Place(others[0]).cx);
    for (HWND other : others) WinDestroyWindow(other);
}

TEST_F(Frames, PartsCanBeTakenOutAndPutBack) {
    int32_t with = Place(client).cy;
    // The menu keeps its identifier but is no longer a child of the frame, so the update gives its
    // room to the client.
    WinSetParent(menu, HWND_OBJECT);
    WinSendMsg(frame, WM_UPDATEFRAME, FCF_MENU, 0);
    EXPECT_GT(Place(client).cy, with);
    WinSetParent(menu, frame);
    WinSendMsg(frame, WM_UPDATEFRAME, FCF_MENU, 0);
    EXPECT_EQ(Place(client).cy, with);
    Letter('e', {VK_ALT});
    EXPECT_EQ(Log(), "s2 i2 s21 ");
    Key(VK_ESC);
}

TEST_F(Frames, ThingsAreDraggedAndFilesDropped) {
    DRAGINFO* info = DrgAllocDraginfo(1);
    DRAGITEM item = {};
    item.hstrRMF = DrgAddStrHandle("<DRM_OS2FILE,DRF_TEXT>,<DRM_OBJECT,DRF_OBJECT>");
    item.hstrSourceName = DrgAddStrHandle("thing");
    EXPECT_TRUE(DrgVerifyRMF(&item, "DRM_OBJECT", nullptr));
    // Mechanism and format must stand in the same pair. DRF_TEXT is in the list, but only together
    // with DRM_OS2FILE.
    EXPECT_FALSE(DrgVerifyRMF(&item, "DRM_OBJECT", "DRF_TEXT"));
    DrgSetDragitem(info, &item, sizeof item, 0);
    MoveTo(client, 50, 50);
    userWhileDragging = [] { platform::KeyChanged(VK_ESC, 0, true, false); };
    EXPECT_EQ(DrgDrag(owner, info, nullptr), 0u);
    EXPECT_EQ(Log(), "l0 ");
    EXPECT_TRUE(DrgAccessDraginfo(info)); // nothing was dropped
    userWhileDragging = [] {
        WinPostQueueMsg(HMQ(WinQueryWindowULong(owner, QWL_HMQ)), WM_QUIT, true, 0); // a shutdown
    };
    EXPECT_EQ(DrgDrag(owner, info, nullptr), 0u);
    EXPECT_EQ(Log(), "l0 ");
    QMSG quit;
    // The drag ends on WM_QUIT but must leave it, with its mp1, for the program's own loop. It is
    // removed here so that it does not end the loop further down.
    EXPECT_TRUE(WinPeekMsg(&quit, 0, WM_QUIT, WM_QUIT, PM_REMOVE) && quit.mp1);
    userWhileDragging = [] { platform::ButtonChanged(2, false); };
    EXPECT_EQ(DrgDrag(owner, info, nullptr), client);
    EXPECT_EQ(Log(), "dropped thing ");
    // The client has freed the structure while handling DM_DROP, so it must not be used after
    // this.
    EXPECT_FALSE(DrgAccessDraginfo(info));

    for (const bool isPlaceKnown : {true, false}) { // Wayland does not report the position
        if (!isPlaceKnown) platform::PointerMoved(-1, -1);
        platform::FilesDropped({"/tmp/letter.pdf"});
        // WinGetMsg waits if the queue is empty. The WM_NULL that the client posts after the drop
        // lets the loop return to its condition.
        for (QMSG message; log.find("dropped") == log.npos && WinGetMsg(&message);) WinDispatchMsg(&message);
        EXPECT_TRUE(Log().ends_with("dropped letter.pdf ")) << isPlaceKnown;
    }
}

TEST_F(Frames, StayOnAScreenThatShrinks) {
    platform::PlayLine("screen 300 200");
    Pump();
    SWP place;
    WinQueryWindowPos(frame, &place);
    EXPECT_EQ((RECTL{place.x, place.y, place.cx, place.cy}), (RECTL{0, 0, 300, 200}));
    // Other tests count on this size, such as the width of 640 for a maximized frame.
    platform::PlayLine("screen 640 480");
    Pump();
}

TEST_F(Frames, TheFocusComesBackWithARestoredFrame) {
    const HWND field =
        WinCreateWindow(client, WC_ENTRYFIELD, "", WS_VISIBLE, 0, 0, 80, 20, client, HWND_TOP, 1);
    WinSetFocus(field);
    // Minimizing hides the client together with the field. After restoring, the focus must be on
    // the field again and not just on the client.
    for (MPARAM command : {SC_MINIMIZE, SC_RESTORE}) WinSendMsg(frame, WM_SYSCOMMAND, command, 0);
    Type("a");
    EXPECT_EQ(TextOf(field), "a");
}

TEST_F(Frames, MenusCloseWhenTheUserLeavesTheProgram) {
    Key(VK_F10);
    platform::HostLostFocus();
    Pump();
    // The notes of the closing menu do not matter here, only that the next letter reaches the
    // client.
    log.clear();
    Letter('q');
    EXPECT_EQ(log, "k113 ");
}

TEST_F(Frames, KeepTheirNormalPlaceWhileMaximizedOrMain) {
    SWP before, place;
    WinQueryWindowPos(frame, &before);
    WinSetWindowPos(frame, 0, 0, 0, 0, 0, SWP_MAXIMIZE);
    platform::SetMainWindow(frame);
    EXPECT_FALSE(WinIsWindowVisible(WinWindowFromID(frame, FID_TITLEBAR)));
    platform::SetMainWindow(0);
    EXPECT_TRUE(WinIsWindowVisible(WinWindowFromID(frame, FID_TITLEBAR)));
    WinQueryWindowPos(frame, &place);
    // The frame was maximized before it became the main window, yet it returns to its normal
    // place, so neither state may overwrite the stored one.
    EXPECT_EQ((RECTL{place.x, place.y, place.cx, place.cy}),
              (RECTL{before.x, before.y, before.cx, before.cy}));
}
