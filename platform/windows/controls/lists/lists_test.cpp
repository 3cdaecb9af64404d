/*
 * Tests the list box, combination box, spin button, scroll bar, container and notebook by sending
 * them messages, keys and pointer events as a user and a program would. Each test makes its own
 * control, acts on it, and then compares the control's answers and the log of notifications that
 * Heard() returns. In the log of a control, the number after the colon is the notification code,
 * so "5:1" comes from LN_SELECT in a list box. Heard() also starts the log afresh, so a call whose
 * result is ignored drops what the preparation caused. Coordinates count upward from the bottom
 * left corner of the control.
 */
#include "platform/windows/controls/dialogs/dialog_item.h"
#include "platform/windows/controls/dialogs/notebook.h"
#include "platform/windows/controls/fields/spin_button.h"
#include "platform/windows/controls/lists/combo_box.h"
#include "platform/windows/controls/lists/container.h"
#include "platform/windows/controls/scroll_bar.h"
#include "platform/windows/controls/test_controls.h"

class Lists : public ControlTest {
protected:
    // `where` is used for each text in turn, so LIT_END keeps their order, while a fixed row such
    // as 0 would reverse it.
    static void Fill(HWND list, std::initializer_list<const char*> texts, int16_t where = LIT_END) {
        for (const char* text : texts) WinSendMsg(list, LM_INSERTITEM, where, WordOf(text));
    }
    // Returns the first selected row below `after`, not counting `after` itself, or LIT_NONE.
    static MRESULT Selected(HWND list, int after = LIT_FIRST) {
        return WinSendMsg(list, LM_QUERYSELECTION, after, 0);
    }
};

TEST_F(Lists, RowsAreFoundSelectedAndEntered) {
    HWND list = Make(WC_LISTBOX, "", 0, 200, 100);
    Fill(list, {"Pear", "apple", "Plum", "Banana"}, LIT_SORTASCENDING);
    char text[20];
    EXPECT_EQ(WinSendMsg(list, LM_QUERYITEMTEXT, Words(0, sizeof text), WordOf(text)), 5);
    EXPECT_STREQ(text, "apple");
    // The sorted rows are apple, Banana, Pear, Plum, so the first one that begins with "p" in
    // either case is row 2.
    EXPECT_EQ(WinSendMsg(list, LM_SEARCHSTRING, Words(LSS_PREFIX, LIT_FIRST), WordOf("p")), 2);
    EXPECT_EQ(WinSendMsg(list, LM_SEARCHSTRING, Words(LSS_CASESENSITIVE, LIT_FIRST), WordOf("Apple")),
              LIT_NONE);
    // The number belongs to "Pear". When row 0 is deleted, "Pear" moves from row 2 to row 1 and
    // must take its number along.
    WinSendMsg(list, LM_SETITEMHANDLE, 2, 77);
    WinSendMsg(list, LM_DELETEITEM, 0, 0);
    EXPECT_EQ(WinSendMsg(list, LM_QUERYITEMHANDLE, 1, 0), 77);
    EXPECT_EQ(Selected(list), LIT_NONE);

    WinSetFocus(list);
    Heard();
    // The rows are now Banana, Pear, Plum, with the cursor on Banana. "p" searches from the next
    // row and finds Pear; "pl" searches from Pear itself and goes on to Plum.
    Type("pl"); // selects "Pear", and then "Plum"
    EXPECT_EQ(Selected(list), 2);
    EXPECT_EQ(Heard(), "5:1 5:1 ");
    Key(VK_NEWLINE, {}, '\r');
    EXPECT_EQ(Heard(), "5:5 ");
    // In a control 100 units high, y = 85 is in the first row. The first click selects it, and the
    // second one enters it.
    MoveTo(list, 30, 85);
    for (int i = 0; i < 2; i++) Button(true), Button(false);
    EXPECT_EQ(Heard(), "5:1 5:5 ");
    EXPECT_EQ(Selected(list), 0);
}

// The list may appear between the two clicks of a double click, so that it gets only the second one.
TEST_F(Lists, ADoubleClickSelectsARowThatOnlyHasTheFocus) {
    HWND list = Make(WC_LISTBOX, "", 0, 200, 100);
    Fill(list, {"first", "second"});
    WinSetFocus(list);
    Heard();
    // The focus has put the cursor on row 0 without selecting it. The row must be selected as well
    // before a double click enters it, so this one only selects.
    WinSendMsg(list, WM_BUTTON1DBLCLK, Words(30, 85), 0);
    EXPECT_EQ(Selected(list), 0);
    EXPECT_EQ(Heard(), "5:1 ");
}

TEST_F(Lists, ShiftAndControlExtendTheSelection) {
    HWND list = Make(WC_LISTBOX, "", LS_EXTENDEDSEL, 200, 200);
    Fill(list, {"0", "1", "2", "3", "4", "5"});
    WinSetFocus(list);
    // Home sets the anchor to row 0. The two steps down extend the range to rows 0 to 2, and the
    // step up shrinks it to rows 0 and 1.
    Key(VK_HOME);
    Key(VK_DOWN, {VK_SHIFT});
    Key(VK_DOWN, {VK_SHIFT});
    Key(VK_UP, {VK_SHIFT});
    EXPECT_EQ(Selected(list), 0);
    EXPECT_EQ(Selected(list, 0), 1);
    EXPECT_EQ(Selected(list, 1), LIT_NONE);
    platform::KeyChanged(VK_CTRL, 0, true, false);
    Click(list, 20, 85); // adds this row to the selection
    platform::KeyChanged(VK_CTRL, 0, false, false);
    // Which row was clicked depends on the height of the font, so the test only requires one below
    // row 1. LIT_NONE is negative and would fail.
    EXPECT_GT(Selected(list, 1), 1);
    WinSendMsg(list, LM_SELECTITEM, LIT_NONE, 0);
    EXPECT_EQ(Selected(list), LIT_NONE);
}

TEST_F(Lists, AnEmptyOneHasNothingToSelect) {
    const uint32_t styles[] = {0, LS_MULTIPLESEL, LS_EXTENDEDSEL};
    for (uint32_t style : styles) {
        HWND list = Make(WC_LISTBOX, "", style, 200, 100);
        WinSetFocus(list);
        Heard();
        // Moving the cursor needs at least one row to limit it to, so these keys must be turned
        // away before that.
        for (uint16_t key : {VK_DOWN, VK_UP, VK_HOME, VK_END, VK_PAGEDOWN}) Key(key);
        EXPECT_EQ(Selected(list), LIT_NONE);
        EXPECT_EQ(Heard(), "");
    }
}

TEST_F(Lists, ManyRowsScrollByWheelBarAndKeys) {
    HWND list = Make(WC_LISTBOX, "", 0, 200, 100);
    for (int i = 0; i < 3000; i++) Fill(list, {"row"});
    WinSetFocus(list);
    Key(VK_END);
    MRESULT last = WinSendMsg(list, LM_QUERYTOPINDEX, 0, 0);
    EXPECT_GT(last, 2990);
    MoveTo(list, 50, 50);
    platform::WheelTurned(3);
    Pump();
    // Three steps of the wheel move the list up by three rows.
    EXPECT_EQ(WinSendMsg(list, LM_QUERYTOPINDEX, 0, 0), last - 3);
    WinSendMsg(list, LM_SETTOPINDEX, 100, 0);
    EXPECT_EQ(WinSendMsg(list, LM_QUERYTOPINDEX, 0, 0), 100);
    // The list is higher than 32767 units.
    MoveTo(list, 190, 77);
    // x = 190 is on the vertical scroll bar at the right edge. Moving its thumb 27 units down must
    // lead far into the 3000 rows; the wide tolerance leaves room for different font and bar
    // sizes.
    Button(true);
    MoveTo(list, 190, 50);
    EXPECT_NEAR(double(WinSendMsg(list, LM_QUERYTOPINDEX, 0, 0)), 1900, 500);
    Button(false);
}

// A folder can have more entries than 16 bits can count.
TEST_F(Lists, EveryRowOfALongListHasItsOwnText) {
    const platform::DialogItem list(Make(WC_LISTBOX, "", 0, 200, 100));
    for (int i = 0; i < 65'540; i++) list.Append(std::to_string(i));
    WinSetFocus(list.Window());
    Key(VK_END);
    // 65539 is 65536 + 3, so a row number cut to 16 bits would return the text "3".
    EXPECT_EQ(list.RowText(list.Selection().value_or(0)), "65539");
}

TEST_F(Lists, ASelectionBelowTheRowsGoesByTheClock) {
    HWND list = Make(WC_LISTBOX, "", LS_EXTENDEDSEL, 200, 100);
    for (int i = 0; i < 40; i++) Fill(list, {"row"});
    MoveTo(list, 50, 85);
    Button(true);
    // Movements alone bring the cursor no further than the lowest visible row, however many there
    // are, so the list hardly scrolls.
    for (int i = 0; i < 9; i++) MoveTo(list, 50 + i, -60);
    const MRESULT top = WinSendMsg(list, LM_QUERYTOPINDEX, 0, 0);
    EXPECT_LT(top, 3);
    // Each wait is as long as the interval of the drag timer, so nine waits move the cursor and
    // the list by about nine rows.
    for (int i = 0; i < 9; i++) platform::Wait(60), Pump();
    EXPECT_NEAR(double(WinSendMsg(list, LM_QUERYTOPINDEX, 0, 0)), double(top + 9), 1);
    Button(false);
}

TEST_F(Lists, CombinationBoxDropsDownAndTakesARow) {
    for (uint32_t style : {CBS_DROPDOWN, CBS_DROPDOWNLIST}) {
        HWND box = Make(WC_COMBOBOX, "", style, 150, 26);
        Fill(box, {"50", "100", "200"});
        WinSetFocus(box);
        Heard();
        Key(VK_DOWN); // does not open the list
        EXPECT_EQ(TextOf(box), "50");
        EXPECT_EQ(Heard(), "5:1 5:4 ");
        Key(VK_DOWN, {VK_ALT});
        EXPECT_TRUE(WinSendMsg(box, CBM_ISLISTSHOWING, 0, 0));
        Key(VK_DOWN);
        // Down has moved on to "100" in the open list; Escape must bring back both the text and
        // the selection from before it opened.
        Key(VK_ESC);
        EXPECT_EQ(TextOf(box), "50");
        EXPECT_EQ(Selected(box), 0);

        Heard();
        Click(box, 140, 13);
        EXPECT_TRUE(WinSendMsg(box, CBM_ISLISTSHOWING, 0, 0));
        Click(box, 30, -60); // the last row
        EXPECT_FALSE(WinSendMsg(box, CBM_ISLISTSHOWING, 0, 0));
        EXPECT_EQ(TextOf(box), "200");
        // Taking a row with the pointer gives the same 1 and 4 as the Down key did above, here
        // between the 6 and 7 that come with a list that opens and closes.
        EXPECT_EQ(Heard(), "5:6 5:1 5:4 5:7 ");
        Click(box, 140, 13);
        Click(owner, 600, 400); // outside the list
        EXPECT_FALSE(WinSendMsg(box, CBM_ISLISTSHOWING, 0, 0));
        EXPECT_EQ(TextOf(box), "200");
        WinDestroyWindow(box);
    }
}

TEST_F(Lists, SpinButtonStepsWithinItsLimitsAndTellsWhatWasTyped) {
    HWND spin = Make(WC_SPINBUTTON, "", 0, 80, 26);
    WinSendMsg(spin, SPBM_SETLIMITS, 12, 1);
    EXPECT_FALSE(WinSendMsg(spin, SPBM_SETCURRENTVALUE, 40, 0));
    Heard();
    Click(spin, 70, 6);
    // One step down gives 11, so the value was at the upper limit of 12 although 40 was refused.
    EXPECT_EQ(TextOf(spin), "11");
    EXPECT_EQ(Heard(), "5:524 5:525 5:523 ");
    Key(VK_UP);
    Key(VK_UP);
    // The first step reaches 12, and the second one stays there instead of wrapping to 1.
    EXPECT_EQ(TextOf(spin), "12");
    // Selects the whole text, so that the typed digits replace it.
    Letter('a', {VK_CTRL});
    Type("500");
    int32_t value = 0;
    EXPECT_TRUE(WinSendMsg(spin, SPBM_QUERYVALUE, WordOf(&value), 0));
    EXPECT_EQ(value, 500); // outside the limits
    Type("x");
    // "500x" is not a number, so the query fails.
    EXPECT_FALSE(WinSendMsg(spin, SPBM_QUERYVALUE, WordOf(&value), 0));
}

TEST_F(Lists, ScrollBarTellsEachMovement) {
    HWND bar = Make(WC_SCROLLBAR, "", SBS_HORZ, 200, 16);
    WinSendMsg(bar, SBM_SETSCROLLBAR, 50, Words(0, 100));
    WinSendMsg(bar, SBM_SETTHUMBSIZE, Words(20, 120), 0);
    Click(bar, 195, 8);
    Click(bar, 30, 8);
    EXPECT_EQ(Heard(), "s2 s7 s3 s7 ");
    MoveTo(bar, 100, 8);
    Button(true);
    MoveTo(bar, 110, 8);
    MoveTo(bar, 190, 8);
    // The pointer has gone further than the thumb can, so the position stops at the end of the
    // range.
    EXPECT_EQ(WinSendMsg(bar, SBM_QUERYPOS, 0, 0), 100);
    Button(false);
    EXPECT_EQ(Heard(), "s5 s5 s6 s7 ");
    WinSendMsg(bar, SBM_SETPOS, 300, 0);
    EXPECT_EQ(WinSendMsg(bar, SBM_QUERYPOS, 0, 0), 100);
    EXPECT_EQ(WinSendMsg(bar, SBM_QUERYRANGE, 0, 0), Words(0, 100));
}

TEST_F(Lists, ContainerShowsRecordsInColumns) {
    HWND container = Make(WC_CONTAINER, "", 0, 300, 120);
    const CONTAINERCOLUMN columns[] = {{"Font", DT_LEFT}, {"Type", DT_LEFT}};
    WinSendMsg(container, CM_SETCOLUMNS, WordOf(columns), 2);
    WinSendMsg(container, CM_SETTITLE, WordOf("Fonts in A.PDF"), 0);
    const char* const records[][2] = {{"Courier", "Type 1"}, {"Symbol", nullptr}};
    for (const auto& record : records) WinSendMsg(container, CM_INSERTRECORD, LIT_END, WordOf(record));
    char text[256];
    EXPECT_EQ(WinSendMsg(container, CM_QUERYRECORDTEXT, Words(0, 1), WordOf(text)), 6);
    WinSetFocus(container);
    // Typing searches the records too, and "Symbol" is record 1. Its null text for the second
    // column must be accepted.
    Type("s");
    EXPECT_EQ(Selected(container), 1);
    Key(VK_NEWLINE, {}, '\r');
    // The log was not emptied before, so this also shows that inserting records and getting the
    // focus notify nobody.
    EXPECT_EQ(Heard(), "5:107 5:106 ");
    EXPECT_EQ(WinSendMsg(container, CM_REMOVERECORD, LIT_END, 0), 0);
    EXPECT_EQ(Selected(container), LIT_NONE);
}

TEST_F(Lists, NewColumnsEndTheMovementOfAnEdge) {
    HWND container = Make(WC_CONTAINER, "", 0, 300, 120);
    const CONTAINERCOLUMN columns[] = {{"Font", DT_LEFT}, {"Type", DT_LEFT}};
    WinSendMsg(container, CM_SETCOLUMNS, WordOf(columns), 2);
    MoveTo(container, 298, 110); // the right edge of the second column
    Button(true);
    EXPECT_EQ(WinQueryCapture(), container);
    WinSendMsg(container, CM_SETCOLUMNS, WordOf(columns), 1);
    // The second column, whose edge was being moved, is gone, so the container must give up the
    // pointer. The movement and release that follow must find nothing left to move.
    EXPECT_EQ(WinQueryCapture(), 0u);
    MoveTo(container, 200, 110);
    Button(false);
}

TEST_F(Lists, NotebookShowsOnePageAtATime) {
    HWND notebook = Make(WC_NOTEBOOK, "", 0, 300, 200);
    HWND pages[2];
    MRESULT ids[2];
    for (int i = 0; i < 2; i++) {
        // Each page is inserted before the others, so "~One", made last, comes first and ids[1] is
        // the first page.
        ids[i] = WinSendMsg(notebook, BKM_INSERTPAGE, BKA_FIRST, WordOf(i ? "~One" : "~Two"));
        pages[i] = WinCreateWindow(HWND_OBJECT, WC_STATIC, "", WS_VISIBLE, 0, 0, 0, 0, owner, HWND_TOP, 9);
        WinSendMsg(notebook, BKM_SETPAGEWINDOW, ids[i], MPARAM(pages[i]));
    }
    EXPECT_EQ(WinSendMsg(notebook, BKM_QUERYPAGEID, -1, 0), ids[1]); // the first page
    EXPECT_TRUE(WinIsWindowVisible(pages[1]) && !WinIsWindowVisible(pages[0]));
    WinSetFocus(notebook);
    Key(VK_RIGHT);
    EXPECT_TRUE(WinIsWindowVisible(pages[0]) && !WinIsWindowVisible(pages[1]));
    Click(notebook, 20, 190);
    EXPECT_TRUE(WinIsWindowVisible(pages[1]));
    EXPECT_EQ(Heard(), "5:130 5:130 ");
    WinSendMsg(notebook, BKM_DELETEPAGE, ids[1], 0);
    // Deleting a page also destroys its window, and the remaining page takes its place.
    EXPECT_FALSE(WinIsWindow(pages[1]));
    EXPECT_TRUE(WinIsWindowVisible(pages[0]));
}
