/*
 * Tests the editing of text on two levels: the bare text model, and entry fields, multi-line
 * fields and the clipboard as a program and a user reach them. The model tests call TextModel
 * directly and check positions in bytes. The field tests make a window, send it keys, pointer
 * moves and messages, and then read back its text, its selection or its notifications. Within a
 * test the steps build on each other: the selection, the undo history and the clipboard left by
 * one step are the starting point of the next.
 */
#include "platform/control/files/shown_names.h"
#include "platform/control/text/code_page.h"
#include "platform/windows/controls/clipboard.h"
#include "platform/windows/controls/dialogs/dialog_item.h"
#include "platform/windows/controls/fields/edit.h"
#include "platform/windows/controls/fields/entry_field.h"
#include "platform/windows/controls/fields/text_model.h"
#include "platform/windows/controls/test_controls.h"
#include "platform/windows/drawing/text.h"

#include <cstdio>

using platform::TextModel;

TEST(TextModel, MovesByCharactersAndWords) {
    TextModel text;
    text.Set("one, two\r\nthree");
    EXPECT_EQ(text.Next(8), 10u); // skips both bytes of a line end
    EXPECT_EQ(text.Previous(10), 8u);
    EXPECT_EQ(text.Snap(9), 8u);
    // The comma is a run of its own kind. From 0 the word ends at 3; from 3 the comma and the
    // space after it are passed, which gives 5.
    EXPECT_EQ(text.NextWord(0), 3u);
    EXPECT_EQ(text.NextWord(3), 5u);
    // The line end before position 10 counts as space, so this goes back over it to 8 and then
    // over "two" to 5.
    EXPECT_EQ(text.PreviousWord(10), 5u);

    platform::SetCodePage(932);
    text.Set("a\x93\xFA\x96\x7B\x8C\xEA"); // three characters with two bytes each
    EXPECT_EQ(text.Next(1), 3u);
    EXPECT_EQ(text.Previous(7), 5u);
    // Position 4 is the second byte of the character that starts at 3. That byte, 7B, is also a
    // plain ASCII character, so it cannot be recognised by its value.
    EXPECT_EQ(text.Snap(4), 3u);
    text.limit = 8;
    text.Select(7, 7);
    EXPECT_FALSE(text.Insert("\x93\xFA")); // only half of it fits
    EXPECT_TRUE(text.Insert("b"));
    platform::SetCodePage(850);

    const std::string letters = platform::Spelled(platform::TextShownAs("Łódź"));
    text.Set("");
    // One byte is missing for the last letter. Insert() drops the whole spelling of that letter
    // instead of leaving a part of it, so three letters remain.
    text.limit = letters.size() - 1; // callers may have a buffer of this size
    EXPECT_TRUE(text.Insert(letters));
    EXPECT_EQ(platform::ShownUtf8(text.Text()), "Łód");
}

TEST(TextModel, KeepsNothingOfASecretThatIsDeleted) {
    TextModel text;
    text.secret = true;
    // Forty letters do not fit into the memory inside a std::string object, so Put() has to move
    // the text on the way.
    for (int i = 0; i < 40; i++) text.Insert("s", true);
    text.Select(1, 40);
    text.Insert("");
    EXPECT_FALSE(text.Undo());
    // Compares the 40 bytes that the text occupied before, although its size is now 1. The other
    // 39 must have been overwritten.
    EXPECT_EQ(std::string(text.Text().data(), 40), "s" + std::string(39, 0));
}

TEST(TextModel, UndoesWhatWasTypedTogether) {
    TextModel text;
    text.Set("old");
    text.Select(0, 3);
    // "n" replaces the selection and starts a change, which "e" and "w" join. The space starts a
    // second change, which "x" joins. So there are two steps to undo.
    for (const char* c : {"n", "e", "w", " ", "x"}) text.Insert(c, true);
    EXPECT_EQ(text.Text(), "new x");
    EXPECT_TRUE(text.Undo());
    EXPECT_EQ(text.Text(), "new");
    EXPECT_TRUE(text.Undo());
    EXPECT_EQ(text.Text(), "old");
    // Undo also restores the selection from before the change, here 0 to 3.
    EXPECT_EQ(text.To(), 3u);
    EXPECT_FALSE(text.Undo());
    EXPECT_TRUE(text.Redo() && text.Redo() && !text.Redo());
    EXPECT_EQ(text.Text(), "new x");
}

class TextFields : public ControlTest {};

TEST_F(TextFields, EntryFieldIsEditedByKeyboard) {
    HWND field = Make(WC_ENTRYFIELD, "one two", ES_MARGIN, 200, 26);
    WinSetFocus(field);
    EXPECT_EQ(Heard(), "5:1 ");
    Key(VK_END);
    Type("!");
    EXPECT_EQ(TextOf(field), "one two!");
    EXPECT_EQ(Heard(), "5:4 ");
    Key(VK_HOME);
    Key(VK_RIGHT, {VK_CTRL, VK_SHIFT});
    // Ctrl+Right goes to the start of the next word, so the selection includes the space.
    EXPECT_EQ(WinSendMsg(field, EM_QUERYSEL, 0, 0), Words(0, 4));
    Letter('x', {VK_CTRL});
    EXPECT_EQ(TextOf(field), "two!");
    Key(VK_END);
    Letter('v', {VK_CTRL});
    EXPECT_EQ(TextOf(field), "two!one ");
    // The first undo takes back the paste, the second the cut. The second also selects "one "
    // again.
    Letter('z', {VK_CTRL});
    Letter('z', {VK_CTRL});
    EXPECT_EQ(TextOf(field), "one two!");
    // Deletes that selection, not the word before the cursor. A deletion does not go to the
    // clipboard, which still holds the text of the cut.
    Key(VK_BACKSPACE, {VK_CTRL});
    EXPECT_EQ(platform::HostText(), "one ");

    WinSendMsg(field, EM_SETTEXTLIMIT, 8, 0);
    WinSetWindowText(field, "1234567");
    Key(VK_END);
    // Seven of the 8 bytes are used, so "8" goes in, and "9" and "0" are refused.
    Type("890");
    EXPECT_EQ(TextOf(field), "12345678");
    WinSendMsg(field, EM_SETREADONLY, 1, 0);
    Key(VK_DELETE, {VK_SHIFT});
    Type("x");
    EXPECT_EQ(TextOf(field), "12345678");
    WinSetFocus(owner);
    EXPECT_TRUE(Heard().ends_with("5:2 "));
}

TEST_F(TextFields, ANameInAnotherAlphabetCanBeAsLongAsOneInLatinLetters) {
    const platform::DialogItem field(Make(WC_ENTRYFIELD, "", ES_MARGIN, 160, 26));
    std::string name;
    for (int i = 0; i < 200; i++) name += platform::TextShownAs("ж");
    field.SetNames(name);
    EXPECT_EQ(field.Text(), name);
}

TEST_F(TextFields, PointerSelectsPlacesWordsAndAll) {
    HWND field = Make(WC_ENTRYFIELD, "alpha beta gamma", ES_MARGIN, 300, 26);
    MoveTo(field, 60, 13); // inside "beta"
    // The first click sets the focus. The second, at the same place, is a double click and selects
    // the word. A third one soon after it selects the whole text.
    Button(true);
    Button(false);
    EXPECT_EQ(WinQueryFocus(), field);
    Button(true);
    Button(false);
    EXPECT_EQ(WinSendMsg(field, EM_QUERYSEL, 0, 0), Words(6, 10));
    Button(true);
    Button(false);
    EXPECT_EQ(WinSendMsg(field, EM_QUERYSEL, 0, 0), Words(0, 16));
    // Clears the selection, so that the drag below has to produce it.
    WinSendMsg(field, EM_SETSEL, Words(0, 0), 0);
    MoveTo(field, 8, 13);
    Button(true);
    MoveTo(field, 290, 13);
    Button(false);
    EXPECT_EQ(WinSendMsg(field, EM_QUERYSEL, 0, 0), Words(0, 16));
}

TEST_F(TextFields, PasswordsStayInTheField) {
    HWND field = Make(WC_ENTRYFIELD, "", ES_MARGIN | ES_UNREADABLE, 200, 26);
    platform::PutClipboardText("before");
    WinSetFocus(field);
    Type("secret");
    Letter('a', {VK_CTRL});
    Letter('c', {VK_CTRL});
    WinSendMsg(field, EM_CUT, 0, 0);
    EXPECT_EQ(TextOf(field), "secret");
    EXPECT_EQ(platform::ClipboardText(), "before");
}

TEST_F(TextFields, LongFieldsWrapScrollAndExport) {
    HWND edit = Make(WC_MLE, "", MLS_BORDER | MLS_WORDWRAP | MLS_VSCROLL, 160, 80);
    WinSetFocus(edit);
    Heard();
    Type("first");
    Key(VK_NEWLINE, {}, '\r');
    Type("second");
    EXPECT_EQ(TextOf(edit), "first\r\nsecond");
    EXPECT_EQ(WinSendMsg(edit, MLM_QUERYLINECOUNT, 0, 0), 2);
    // The first line has 5 bytes and its line end 2, so the second line starts at 7. The length of
    // a line does not include its line end.
    EXPECT_EQ(WinSendMsg(edit, MLM_CHARFROMLINE, 1, 0), 7);
    EXPECT_EQ(WinSendMsg(edit, MLM_LINEFROMCHAR, 9, 0), 1);
    EXPECT_EQ(WinSendMsg(edit, MLM_QUERYLINELENGTH, 0, 0), 5);
    char buffer[8] = {};
    int32_t from = 7, count = 6;
    // The field must know the buffer before the export. The buffer starts zeroed and is longer
    // than the 6 bytes asked for, so that the result ends as a string.
    WinSendMsg(edit, MLM_SETIMPORTEXPORT, WordOf(buffer), sizeof buffer);
    EXPECT_EQ(WinSendMsg(edit, MLM_EXPORT, WordOf(&from), WordOf(&count)), 6);
    EXPECT_STREQ(buffer, "second");

    std::string longer;
    // These 300 characters need more lines than a field with a height of 80 can show, so the view
    // has to follow the cursor to the end of the text.
    for (int i = 0; i < 60; i++) longer += "word ";
    WinSendMsg(edit, MLM_SETSEL, 0, -1);
    Heard();
    WinSendMsg(edit, MLM_INSERT, WordOf(longer.c_str()), 0);
    EXPECT_NE(Heard().find("5:7"), std::string::npos);
    MRESULT lines = WinSendMsg(edit, MLM_QUERYLINECOUNT, 0, 0);
    EXPECT_GT(lines, 8);
    EXPECT_GT(WinSendMsg(edit, MLM_QUERYFIRSTCHAR, 0, 0), 0);
    Key(VK_HOME, {VK_CTRL});
    EXPECT_EQ(WinSendMsg(edit, MLM_QUERYFIRSTCHAR, 0, 0), 0);
    EXPECT_NE(Heard().find("5:5"), std::string::npos);
    for (int i = 0; i < 3; i++) Key(VK_DOWN);
    EXPECT_EQ(WinSendMsg(edit, MLM_LINEFROMCHAR, -1, 0), 3);
    EXPECT_TRUE(WinSendMsg(edit, MLM_QUERYUNDO, 0, 0));
    // Moving the cursor adds nothing to the undo history. One undo therefore takes back the
    // insertion and selects the 13 bytes that it had replaced.
    WinSendMsg(edit, MLM_UNDO, 0, 0);
    EXPECT_EQ(TextOf(edit), "first\r\nsecond");
    EXPECT_EQ(WinSendMsg(edit, MLM_QUERYSEL, MLFQS_BOTH, 0), Words(0, 13));
}

TEST_F(TextFields, ASelectionBeyondTheFieldGoesByTheClock) {
    HWND edit = Make(WC_MLE, "", MLS_BORDER | MLS_VSCROLL, 160, 80);
    std::string lines;
    for (int i = 0; i < 40; i++) lines += "line\r\n";
    WinSendMsg(edit, MLM_INSERT, WordOf(lines.c_str()), 0);
    WinSetFocus(edit);
    Key(VK_HOME, {VK_CTRL});
    MoveTo(edit, 20, 70);
    Button(true);
    // Pointer moves outside the field are limited to its text area, so they must not scroll,
    // however many there are.
    for (int i = 0; i < 9; i++) MoveTo(edit, 20 + i, -60);
    const MRESULT last = WinSendMsg(edit, MLM_LINEFROMCHAR, -1, 0);
    EXPECT_LT(last, 7);
    // Each wait is as long as the interval of the drag timer, and each tick goes one line further.
    // Nine ticks make nine lines, give or take one.
    for (int i = 0; i < 9; i++) platform::Wait(60), Pump();
    EXPECT_NEAR(double(WinSendMsg(edit, MLM_LINEFROMCHAR, -1, 0)), double(last + 9), 1);
    Button(false);

    HWND field = Make(WC_ENTRYFIELD, std::string(300, 'n').c_str(), ES_MARGIN, 160, 26);
    // The high word of the result is the end of the selection.
    const auto end = [&] { return WinSendMsg(field, EM_QUERYSEL, 0, 0) >> 16; };
    MoveTo(field, 20, 13);
    Button(true);
    for (int i = 0; i < 9; i++) MoveTo(field, 400 + i, 13);
    const MRESULT visible = end();
    EXPECT_LT(visible, 30);
    for (int i = 0; i < 3; i++) platform::Wait(60), Pump();
    EXPECT_GT(end(), visible + 3);
    EXPECT_LT(end(), visible + 30);
    Button(false);
}

TEST_F(TextFields, MessagesEditAsTheKeysDo) {
    struct Messages {
        const char* type;
        uint32_t select, cut, copy, paste, clear;
    };
    for (const Messages& m : {Messages{WC_ENTRYFIELD, EM_SETSEL, EM_CUT, EM_COPY, EM_PASTE, EM_CLEAR},
                              Messages{WC_MLE, MLM_SETSEL, MLM_CUT, MLM_COPY, MLM_PASTE, MLM_CLEAR}}) {
        HWND field = Make(m.type, "one two three", 0, 200, 26);
        auto select = [&](int from, int to) {
            // An entry field takes both ends of the selection packed into the first parameter, the
            // multi-line field takes one end in each parameter.
            bool packed = m.select == EM_SETSEL;
            WinSendMsg(field, m.select, packed ? Words(from, to) : from, packed ? 0 : to);
        };
        // The cut leaves "two three", and the paste then replaces "three" by "one ".
        select(0, 4);
        WinSendMsg(field, m.cut, 0, 0);
        select(4, 9);
        WinSendMsg(field, m.paste, 0, 0);
        EXPECT_EQ(TextOf(field), "two one ");
        select(0, 3);
        WinSendMsg(field, m.copy, 0, 0);
        WinSendMsg(field, m.clear, 0, 0);
        EXPECT_EQ(TextOf(field), " one ");
        EXPECT_EQ(platform::ClipboardText(), "two");
        WinDestroyWindow(field);
    }
    HWND edit = Make(WC_MLE, "text", MLS_WORDWRAP, 200, 100);
    WinSendMsg(edit, MLM_SETTEXTLIMIT, 6, 0);
    WinSendMsg(edit, MLM_SETSEL, -1, -1);
    // The text has 4 bytes and the limit is 6, so "12" goes in and "34" is cut off.
    WinSendMsg(edit, MLM_INSERT, WordOf("1234"), 0);
    EXPECT_EQ(WinSendMsg(edit, MLM_QUERYTEXTLENGTH, 0, 0), 6);
    WinSendMsg(edit, MLM_SETBACKCOLOR, 0xFFEECC, 0);
    Pump();
    EXPECT_EQ(Pixel(20 + 190, 479 - 210), 0xFFEECCu);
    FATTRS before = {}, font = {}, after = {};
    WinSendMsg(edit, MLM_QUERYFONT, WordOf(&before), 0);
    std::snprintf(font.szFacename, sizeof font.szFacename, "Courier");
    font.lMaxBaselineExt = 2 * before.lMaxBaselineExt;
    WinSendMsg(edit, MLM_SETFONT, WordOf(&font), 0);
    WinSendMsg(edit, MLM_QUERYFONT, WordOf(&after), 0);
    EXPECT_STREQ(after.szFacename, "Courier");
    // The tolerance is half of the old height. If the old height were 16, a result from 24 to 40
    // would pass, and an unchanged font would fail.
    EXPECT_NEAR(after.lMaxBaselineExt, font.lMaxBaselineExt, before.lMaxBaselineExt / 2.0);
}

TEST_F(TextFields, FieldsInsideOtherControlsAreEnabledWithThem) {
    for (const char* type : {WC_SPINBUTTON, WC_COMBOBOX}) {
        const HWND control = Make(type, "594", 0, 120, 28);
        Pump();
        const std::vector<uint32_t> enabled = Screen();
        WinEnableWindow(control, false);
        Pump();
        const std::vector<uint32_t> disabled = Screen();
        WinEnableWindow(control, true);
        Pump();
        EXPECT_NE(disabled, enabled) << type;
        EXPECT_EQ(Screen(), enabled) << type;
        WinDestroyWindow(control);
    }
}

TEST_F(TextFields, ClipboardKeepsFormatsTogetherAndSharesText) {
    EXPECT_FALSE(WinEmptyClipbrd()); // possible only while the clipboard is open
    ATOM format = WinAddAtom("Rich Text Format");
    EXPECT_EQ(WinFindAtom("Rich Text Format"), format);
    ASSERT_TRUE(WinOpenClipbrd());
    EXPECT_TRUE(WinEmptyClipbrd());
    // The cast gives both pairs the same type, which a braced list in a loop needs.
    for (auto [kind, text] : {std::pair(uint32_t(CF_TEXT), "a\r\nb"), std::pair(format, "{rtf}")}) {
        auto* data = static_cast<char*>(WinAllocClipbrdMem(16));
        std::copy_n(text, std::string(text).size(), data);
        EXPECT_TRUE(WinSetClipbrdData(uintptr_t(data), kind, CFI_POINTER));
    }
    WinCloseClipbrd();
    // The host gets a plain line feed for CR LF. Text from the host is converted the other way, as
    // the check of CF_TEXT below shows.
    EXPECT_EQ(platform::HostText(), "a\nb");

    WinOpenClipbrd();
    EXPECT_STREQ(reinterpret_cast<const char*>(WinQueryClipbrdData(format)), "{rtf}");
    WinCloseClipbrd();
    platform::SetHostUtf8("from outside\n"); // replaces all formats
    WinOpenClipbrd();
    EXPECT_EQ(WinQueryClipbrdData(format), 0u);
    EXPECT_STREQ(reinterpret_cast<const char*>(WinQueryClipbrdData(CF_TEXT)), "from outside\r\n");
    WinEmptyClipbrd();
    WinCloseClipbrd();
    // From 0xC000 to 0xFFFF there are 16384 numbers, so 20000 rounds have to use some again, but
    // not the one that `format` still holds.
    for (int i = 0; i < 20000; i++) { // more atoms than there are numbers
        const ATOM passing = WinAddAtom("Passing");
        ASSERT_TRUE(passing >= 0xC000 && passing != format && WinDeleteAtom(passing));
    }
    EXPECT_TRUE(WinDeleteAtom(format));
    EXPECT_EQ(WinFindAtom("Rich Text Format"), 0u);
}
