// Tests that fill in forms with the keyboard and the mouse.
#include "objects/test_arriving.h"
#include "platform/control/files/shown_names.h"
#include "platform/spooler/test_spooler.h"
#include "platform/windows/controls/clipboard.h"
#include "platform/windows/controls/lists/list_box.h"
#include "platform/windows/queue.h"
#include "plugins/forms/model/widget.h"
#include "plugins/forms/test_form.h"
#include "plugins/forms/widgets/contents.h"
#include "viewer/app/app.h"
#include "viewer/doc/find.h"
#include "viewer/doc/selection.h"
#include "viewer/menus/menus.h"

#include <thread>

namespace forms {
namespace {

// Opens forms in a running viewer and reads back what the user would see. The objects that a test
// passes are numbered from 20 in their order, and tests refer to fields and widgets by these
// numbers.
class Filling : public FormTest {
protected:
    void Show(const std::vector<std::string>& objects) { OpenForm(objects, kNeedAppearances); }
    // Opens a form, and gives the focus to its first field. A field that is filled in needs a Tab for this.
    void OpenForm(const std::vector<std::string>& objects, const std::string& form = kDefaults) {
        FormTest::OpenForm(objects, form);
        if (UIDocGetSelectionType(view) == kNoAtom) Key("Tab");
    }

    // The window with the focus must lie within the widget and fill more than half of its height,
    // so another control or a sliver of one does not pass for the field's editor.
    bool HasFocus(int number) const {
        const UIRect32 control = Bounds(WinQueryFocus()), widget = Place(number);
        return control.left >= widget.left && control.right <= widget.right && control.top >= widget.top &&
               control.bottom <= widget.bottom &&
               control.bottom - control.top > (widget.bottom - widget.top) / 2;
    }
    static std::string Edited() { return TextOf(WinQueryFocus()); }
    // The list is a sibling of the editor, laid over it. If the topmost sibling is the editor
    // itself or is hidden, no list is dropped and the result is 0.
    static HWND DroppedList() {
        const HWND top = WinQueryWindow(WinQueryWindow(WinQueryFocus(), QW_PARENT), QW_TOP);
        return top != WinQueryFocus() && WinIsWindowVisible(top) ? top : 0;
    }
    std::string State(int number) const { return RTAtomGetString(FormsWidgetGetState(Object(number))); }

    static std::string Options(int count) {
        std::string options;
        for (int i = 0; i < count; i++)
            options += "[(e" + std::to_string(i) + ") (Line " + std::to_string(i) + ")]";
        return " /Opt [" + options + "] ";
    }
    // One plain color fills the face, so a single pixel tells which appearance is on the screen.
    static std::string Face(const char* color) {
        return Stream(std::string(color) + " rg 0 0 9 9 re f", "/Subtype /Form /BBox [0 0 9 9]");
    }
};

// Tab passes over the fields 21 to 23, which are read-only, hidden and a check box, and goes from
// 20 straight to 24.
TEST_F(Filling, TabsThroughTheFieldsAndTheValuesSurviveSaving) {
    Show({"/T (a) /FT /Tx" + Row(0), "/T (locked) /FT /Tx /Ff 1" + Row(1),
          "/T (hidden) /FT /Tx /F 2" + Row(2), "/T (box) /FT /Btn" + Row(3),
          "/T (b) /FT /Tx /V (old) /DA (/HeBo 16 Tf 1 0 0 rg)" + Row(4),
          "/T (pin) /FT /Tx /Ff 8192" + Row(5)});
    EXPECT_TRUE(HasFocus(20));
    Type("Jürgen M");
    Key("Tab");
    EXPECT_TRUE(HasFocus(24));
    Type("HHH");
    Key("Tab");
    Type("secret");
    Key("Tab"); // The last field keeps the focus.
    EXPECT_TRUE(HasFocus(25));
    Key("Shift+Tab");
    EXPECT_TRUE(HasFocus(24));
    EXPECT_EQ(Listing(), "a=J\xFCrgen M b=HHH box=Off hidden= locked= pin=secret");
    // The value holds the password itself, but the appearance has one asterisk for each of its six
    // letters.
    EXPECT_NE(Content(Normal(25)).find("(******)"), std::string::npos);

    Press(21);
    EXPECT_FALSE(HasFocus(21));
    Use(OpenFile(Save("filled.pdf")));
    // The password is left out of the saved file, while the other entries come back.
    EXPECT_EQ(Listing(), "a=J\xFCrgen M b=HHH box=Off hidden= locked= pin=");
    EXPECT_GT(Count(Place(24), 0xFF0000), 50);
}

// Each case starts where the one before ended, so their order matters. From 20, Tab leads to 21,
// 22 and around to 20, and then Shift+Tab goes back around to 22 and 21.
TEST_F(Filling, TabReturnsToTheFieldsFromOutside) {
    Show({"/T (a) /FT /Tx" + Row(0), "/T (b) /FT /Tx" + Row(1), "/T (c) /FT /Tx" + Row(2)});
    const struct {
        const char *leave, *back;
        int field;
    } cases[] = {{"Enter", "Tab", 21},
                 {"Esc", "Tab", 22},
                 {"Esc", "Tab", 20},
                 {"Esc", "Shift+Tab", 22},
                 {"Esc", "Shift+Tab", 21}};
    for (const auto& one : cases) {
        Key(one.leave);
        EXPECT_EQ(UIDocGetSelectionType(view), kNoAtom);
        Key(one.back);
        EXPECT_TRUE(HasFocus(one.field)) << &one - cases;
    }
}

// The viewer was busy, and the user has turned to another window before it handles the keys.
TEST_F(Filling, LateKeysAreTypedWithoutTakingTheFocusFromAnotherWindow) {
    Show({"/T (a) /FT /Tx" + Row(0)});
    const HWND field = WinQueryFocus();
    const HWND other = WinCreateWindow(HWND_DESKTOP, WC_FRAME, "", WS_VISIBLE, 0, 0, 99, 99, 0, HWND_TOP, 0);
    WinSetActiveWindow(other);
    // The keys are posted to the field's window itself, like keys that were queued before the
    // other window became active. Shift comes first, as it would from a keyboard.
    WinPostMsg(field, WM_CHAR, Words(KC_VIRTUALKEY | KC_SHIFT, 1), Words(0, VK_SHIFT));
    WinPostMsg(field, WM_CHAR, Words(KC_CHAR | KC_SHIFT, 1), Words('X', 0));
    Idle();
    EXPECT_EQ(std::pair(TextOf(field), WinQueryActiveWindow()), std::pair(std::string("X"), other));
    WinDestroyWindow(other);
}

TEST_F(Filling, AccentedLettersShowInWhateverEncodingTheFontHas) {
    for (const std::string font :
         {"/Type1 /BaseFont /Helvetica ", "/TrueType /BaseFont /Arial ", "/Type1 /BaseFont /Univers "}) {
        // Each font is tried with four encodings and two fields, one without an appearance and one
        // with an old one. A set with one element means that these eight drawings have the same
        // number of red pixels.
        std::set<int> inks;
        for (const std::string encoding : {"/Encoding /WinAnsiEncoding", "/Encoding /MacRomanEncoding",
                                           "/Encoding << /BaseEncoding /MacRomanEncoding >>", ""}) {
            const std::string fonts = "/Font << /F 23 0 R >>";
            const std::string field =
                " /FT /Tx /Subtype /Widget /DA (/F 16 Tf 1 0 0 rg) /DR << " + fonts + " >> ";
            Show({"/T (new) /Rect [10 170 110 188]" + field,
                  "/T (has an old appearance) /Rect [10 150 110 168] /AP << /N 22 0 R >>" + field,
                  Stream("1 g 0 0 100 18 re f /Tx BMC EMC",
                         "/BBox [0 0 100 18] /Resources << " + fonts + " >>"),
                  "/Type /Font /Subtype " + font + encoding});
            for (const char* key : {"Tab", "Enter"}) {
                Type("Éüß");
                Key(key);
            }
            for (int number : {20, 21}) inks.insert(Count(Place(number), 0xFF0000));
            UIDocClose(view, true);
        }
        EXPECT_EQ(inks.size(), 1u) << font;
        // Eight empty fields would also agree, so some red ink is required.
        EXPECT_GT(*inks.begin(), 20);
    }
}

TEST_F(Filling, KeysEndAnEditOrChangeItsText) {
    // MaxLen 5 keeps 12345 of 1234567. The long text has 39 characters, so with MaxLen 38 its last
    // t is dropped, even though the field holds several lines.
    const struct {
        const char *entries, *typed, *key, *value;
    } cases[] = {
        {"/V (old)", "new", "Enter", "new"},
        {"/V (old)", "new", "Esc", "old"},
        {"/MaxLen 5", "1234567", "Enter", "12345"},
        {"/V (old) /Ff 4097", "x", "Esc", "old"},
        {"/Ff 4096 /MaxLen 38", "one two three four five six seven eight", "Tab",
         "one two three four five six seven eigh"},
    };
    for (const auto& one : cases) {
        // The tested field lies between two others, so it does not get the focus from opening
        // alone, and Tab has a next field to go to.
        Show({"/T (z) /FT /Tx" + Row(0), "/T (a) /FT /Tx " + (one.entries + Row(1)),
              "/T (b) /FT /Tx" + Row(2)});
        Press(21);
        Type(one.typed);
        Key(one.key);
        EXPECT_FALSE(HasFocus(21)) << one.entries;
        EXPECT_EQ(Value(21), one.value);
        UIDocClose(view, true);
    }
}

// The second field is not on this page, so it has not been read when the user deletes the value.
TEST_F(Filling, ADeletedValueDoesNotComeBackFromAnotherFieldWithItsName) {
    OpenForm({"/T (a) /FT /Tx /V (Old)" + Row(0), "/T (a) /FT /Tx /V (Old)"});
    for (const char* key : {"Tab", "Backspace", "Enter"}) Key(key);
    EXPECT_EQ(Listing(), "a= a=");

    // The other field already has the value that is typed here, so a mere comparison of values
    // could find no change, though the first widget is still blank.
    OpenForm({"/T (a) /FT /Tx" + Row(0), "/T (a) /FT /Tx /V (Old)"});
    Key("Tab");
    Type("Old");
    Key("Enter");
    EXPECT_NE(Content(Normal(20)).find("(Old)"), std::string::npos) << "what the user types appears";
}

// The second widget arrives only after the user has filled in the first one. If its own name has a period, it
// is made a kid of the field that the first widget belongs to.
TEST_F(Filling, AWidgetThatArrivesLaterShowsTheEntry) {
    for (const char* name : {"a", "a.b"}) {
        for (const std::string entry : {"", "New"}) {
            OpenForm({"/T (" + std::string(name) + ") /FT /Tx /V (Old)" + Row(0),
                      "/FT /Tx /V (Old) /MK << /BC [0] >> /Rect [10 10 110 30]"});
            for (const char* key : {"Tab", "Backspace"}) Key(key);
            Type(entry);
            Key("Enter");
            // Without a subtype and a name, the object could not be taken for the second widget.
            // These two entries let it arrive.
            LumDictPut(Object(21), names::Subtype, LumDirectName(names::Widget));
            LumDictPut(Object(21), names::T, String(name));
            EXPECT_EQ(Value(21), entry) << name;
            EXPECT_EQ(Value(20), entry) << name;
            // Two truth values are compared, so with an empty entry the appearance must not
            // contain (New).
            EXPECT_EQ(Content(Normal(21)).find("(New)") != std::string::npos, entry == "New") << name;
        }
    }
}

// The server holds back the first field. The second one has a name with a period, and all fields must be
// known before it can be put into the tree of fields.
TEST_F(Filling, AnEntryLosesNoFieldOfAFormThatIsStillArriving) {
    Objects objects = FormObjects(
        {"/T (late) /FT /Tx /V (1)", "/T (a.b) /FT /Tx /V (2) /Rect [1 1 9 9]", "/T (c) /FT /Tx" + Row(0)});
    const auto textOf = [&](int number) -> std::string& {
        return std::ranges::find(objects, number, &Objects::value_type::first)->second;
    };
    // The padding keeps the other objects out of the part that the server holds back.
    const std::string padding(70000, ' '), mark = "/Late true";
    textOf(20).insert(2, padding + mark + padding);
    textOf(21).insert(2, "/Subtype /Widget "); // a widget that is not on the page
    source = {.text = FileText(objects)};
    source.length = int32_t(source.text.size());
    // Static, because the lambda for `yield` has no captures.
    static int32_t heldBack;
    heldBack = int32_t(source.text.find(mark));
    RTFileSys fileSys = served;
    fileSys.yield = [](RTMDFile) { source.DeliverWithout(heldBack); };
    const auto serve = [&] {
        for (int i = 0; i < 30; i++) fileSys.yield(1), Pass(50);
    };
    const RTFilePtr file(RTFileOpen(&fileSys, nullptr, kFileRead));
    UIDoc* opened = nullptr;
    // Opening fails for as long as the parts it needs have not arrived, and such a failed try is
    // simply repeated.
    while (RTTry([&] { opened = UIDocOpenFromRTFileWithParams(file.get(), "Arriving", nullptr); }) ==
           kErrorNotThereYet)
        continue;
    Use(opened);
    serve();
    Key("Tab");
    Type("3");
    Key("Enter");
    // No part is held back any longer, so the first field arrives, and its value must stand beside
    // the entry.
    heldBack = -1;
    serve();
    EXPECT_EQ(Listing(), "a.b=2 c=3 late=1");
    UIDocClose(view, true);
}

TEST_F(Filling, ManyLinesKeepTheirEndsAndAnUntouchedValueKeepsItsCharacters) {
    Show({"/T (a) /FT /Tx /Ff 4096 /V (one\\ntwo) /Subtype /Widget /Rect [10 100 70 190]",
          "/T (b) /FT /Tx /V <FEFF0416>" + Row(6), "/T (c) /FT /Tx" + Row(7)});
    // Two line ends are added and one is taken away, which leaves a single one before the w's.
    Key("Ctrl+End");
    Key("Enter");
    Key("Enter");
    Key("Backspace");
    Type("wwww wwww wwww");
    Key("Tab");
    EXPECT_EQ(Value(20), "one\rtwo\rwwww wwww wwww");
    Key("Tab");
    // Tab only went through field 21. The editor cannot show its character, 0416, so the bytes
    // tell whether the editor's text was written over the value.
    EXPECT_EQ(StringBytes(FormsFieldGetValue(Field(21))), "\xFE\xFF\x04\x16");
    Press(20);
    EXPECT_EQ(Edited(), "one\r\ntwo\r\nwwww wwww wwww");
}

TEST_F(Filling, AnEditKeepsTheCharactersThatTheEditorCannotShow) {
    Show({"/T (a) /FT /Tx /V (5 \\240 \\205 6 \\240)" + Row(0),
          "/T (b) /FT /Tx /Ff 4096 /V <FEFF0416000D000A04160041000A0416> /Subtype /Widget "
          "/Rect [10 50 110 140]",
          "/T (long) /FT /Tx /V (" + std::string(40000, 'i') + ")" + Row(7),
          "/T (ligature) /FT /Tx /V (\\223nd a \\223)" + Row(8)});
    Key("Home");
    Type("1");
    Key("End");
    Key("Backspace");
    Type("!");
    Key("Tab");
    // Only the start and the end have changed. The bytes A0 and 85 in the middle come through,
    // although the user typed on both sides of them.
    EXPECT_EQ(Value(20), "15 \xA0 \x85 6 !");
    Key("Ctrl+End");
    Type("x");
    Key("Tab");
    // Both kinds of line ends in the old value, 000D000A and 000A, become 000D. The length of 16
    // is given because the text contains zero bytes.
    EXPECT_EQ(StringBytes(FormsFieldGetValue(Field(21))),
              std::string("\xFE\xFF\x04\x16\0\r\x04\x16\0A\0\r\x04\x16\0x", 16));
    Key("Backspace"); // A text that is too long for the editor cannot be changed.
    Key("Enter");
    EXPECT_EQ(Value(22).size(), 40000u);
    Press(23);
    EXPECT_EQ(Edited(), "find a fi");
    Key("End");
    Key("Backspace"); // deletes one letter of a ligature
    Type("!");
    Key("Enter");
    // The ligature that was not touched keeps its byte, and the half-deleted one becomes a plain
    // f.
    EXPECT_EQ(Value(23), "\x93nd a f!");

    // The user selects the first two letters, an R with a caron and an e, and types others.
    OpenForm({"/T (a) /FT /Tx /V <FEFF01580065006800E1006B>" + Row(0)});
    for (const char* key : {"Tab", "Home", "Shift+Right", "Shift+Right"}) Key(key);
    Type("Ro");
    Key("Enter");
    // Without the R with a caron, the rest fits into one byte for each character, so the UTF-16
    // mark FEFF is gone.
    EXPECT_EQ(StringBytes(FormsFieldGetValue(Field(20))), "Roh\xE1k");

    // The user types another name in front of the old one, and then deletes the old one.
    OpenForm({"/T (a) /FT /Tx /V <FEFF01580065006800E1006B>" + Row(0)});
    for (const char* key : {"Tab", "Home"}) Key(key);
    Type("Roth");
    for (const char* key : {"Shift+End", "Delete", "Enter"}) Key(key);
    EXPECT_EQ(StringBytes(FormsFieldGetValue(Field(20))), "Roth");
}

// The second pass matters most: the page's text was already read once, with the first entry in it,
// and must be read anew.
TEST_F(Filling, ThePageTextIsThatOfTheLatestEntries) {
    Show({"/T (a) /FT /Tx" + Row(0)});
    for (const std::string entry : {"Anna", "Berta"}) {
        Press(20);
        Key("Ctrl+a");
        Type(entry);
        Key("Enter");
        Key("Ctrl+a"); // selects the text of the page
        Key("Ctrl+c");
        EXPECT_EQ(platform::ClipboardText().substr(0, entry.size()), entry);
    }
}

TEST_F(Filling, ASearchGoesOnBehindTheHitThatWasEdited) {
    Show({"/T (a) /FT /Tx /V (Anna)" + Row(0), "/T (b) /FT /Tx /V (Annabel Berg)" + Row(1)});
    UIDocDoFind(view, 0, "Anna");
    Press(20);
    Key("End");
    Type(" Maria Luise");
    // The hit has grown from one word to three before the search goes on, and yet the next hit
    // must be the one in field 21, not the same one again.
    Key("Ctrl+g");
    Key("Ctrl+c");
    EXPECT_EQ(platform::ClipboardText(), "Annabel");
    // Field 20 shrinks from three words to one, so the words behind it move. The selection is
    // given up rather than left at its old place.
    FormsFieldSetValue(Field(20), String("Eva"));
    EXPECT_EQ(UIDocGetSelectionType(view), kNoAtom) << "another word would be selected";
}

TEST_F(Filling, TheClipboardServesAllButPasswords) {
    Show({"/T (a) /FT /Tx /V (wxyz)" + Row(0), "/T (b) /FT /Tx /V (1234) /MaxLen 5" + Row(1),
          "/T (pin) /FT /Tx /Ff 12288 /V (secret)" + Row(2)});
    // A field that gets the focus has its whole text selected, so this cuts wxyz.
    Key("Ctrl+x");
    Key("Tab");
    EXPECT_EQ(Value(20), "");
    Key("End");
    Key("Shift+Left");
    Key("Shift+Left");
    Menu("Paste");
    EXPECT_EQ(Edited(), "12w");
    Key("Ctrl+z");
    EXPECT_EQ(Edited(), "1234");
    Menu("SelectAll");
    Menu("Copy");
    Key("Tab");
    for (const char* key : {"Ctrl+c", "Ctrl+x", "Ctrl+Insert"}) Key(key);
    EXPECT_FALSE(UIDocCanCopySelection(view));
    // The clipboard still holds 1234 from the field before, so none of the three keys took the
    // password.
    EXPECT_EQ(platform::ClipboardText(), "1234");
    Key("Ctrl+v");
    EXPECT_EQ(Edited(), "1234");
}

TEST_F(Filling, ANameThatWasCopiedFromANoteIsPastedWithoutCodes) {
    Show({"/T (a) /FT /Tx" + Row(0)});
    platform::PutClipboardText(platform::Spelled(platform::TextShownAs("Dvořák")) + "\r\n");
    Key("Ctrl+v");
    Key("Enter");
    // The line end that came along is not kept in this field of one line. The letter with a caron
    // has become a plain r, and the accented a is the byte E1.
    EXPECT_EQ(Value(20), "Dvor\xE1k");
}

TEST_F(Filling, HooksDropKeysAndKeepTheFocus) {
    Show({"/T (a) /FT /Tx" + Row(0), "/T (b) /FT /Tx" + Row(1)});
    static int moves = 0;
    // Letters sort behind 9, so the typed 1a2b leaves 12.
    FormsAddHook(
        kHookKeystroke, [](FormsEvent* event, RTWord) { event->cancel = event->key > '9'; }, nullptr, 0);
    FormsAddHook(
        kHookFocusWillMove, [](FormsEvent* event, RTWord) { event->cancel = 1; }, nullptr, 0);
    FormsAddHook(
        kHookFocusDidMove, [](FormsEvent*, RTWord) { moves++; }, nullptr, 0);
    Type("1a2b");
    Key("Tab");
    EXPECT_TRUE(HasFocus(20));
    EXPECT_EQ(Edited(), "12");
    EXPECT_EQ(moves, 1);

    FormsAddHook(
        kHookValueWillChange, [](FormsEvent*, RTWord) { Raise(kErrorOutOfMemory); }, nullptr, 0);
    Key("Enter");
    EXPECT_NE(AlertText(), ""); // The user is told that the text is lost.
    // This Enter answers the message. After it, the editor must be gone, although the text could
    // not be stored.
    Key("Enter");
    EXPECT_FALSE(HasFocus(20));
}

TEST_F(Filling, AComboBoxDropsTenLinesAndStoresExportValues) {
    Show({"/T (a) /FT /Ch /Ff 131072 /V (e23)" + Options(25) + Row(0),
          "/T (b) /FT /Ch /Ff 393216 /DV (mine)" + Options(3) + Row(1)});
    EXPECT_EQ(Edited(), "Line 23");
    // The first combo box takes no text of its own, so the x changes nothing.
    Type("x");
    Key("Down");
    Key("Down"); // There is no further line.
    EXPECT_EQ(Edited(), "Line 24");
    ASSERT_TRUE(DroppedList());
    EXPECT_EQ(WinSendMsg(DroppedList(), LM_QUERYTOPINDEX, 0, 0), 15);
    Key("Tab");
    EXPECT_EQ(Value(20), "e24");

    const Point button = {Place(21).right - 5, On(21).y};
    Press(button);
    EXPECT_EQ(Bounds(DroppedList()).top, Place(21).bottom);
    Press(Middle(DroppedList()));
    EXPECT_EQ(Edited(), "Line 1");
    EXPECT_FALSE(DroppedList());
    Type("own");
    // The first press drops the list and the second closes it, and neither touches the typed text.
    Press(button);
    Press(button);
    Key("Enter");
    EXPECT_EQ(Value(21), "own");
    Press(21);
    Type("Line 2");
    Key("Enter");
    EXPECT_EQ(Value(21), "e2");
    Press(21);
    Key("Up");
    Key("Esc");
    EXPECT_EQ(Value(21), "e2");
    FormsFieldReset(Field(21));
    EXPECT_EQ(Value(21), "mine");
}

// The widget is at the right edge of the page, and narrower than its option.
TEST_F(Filling, ADroppedListShowsLongOptionsCompletely) {
    constexpr int kLetters = 40;
    std::string option;
    for (int i = 0; i < kLetters; i++) option += "I ";
    Show({"/T (a) /FT /Ch /Ff 131072 /Subtype /Widget /Rect [150 100 200 120] /Opt [(x) (" + option + ")]"});
    Key("Down");
    ASSERT_TRUE(DroppedList());
    const UIRect32 list = Bounds(DroppedList());
    // Two lines share the height, so three quarters down is the middle of the second one, which
    // has the long option.
    const int middle = list.top + (list.bottom - list.top) * 3 / 4;
    int letters = 0;
    bool wasInk = false;
    for (const uint32_t pixel : Pixels({list.left + 4, middle, list.right - 4, middle + 1})) {
        const bool isInk = (pixel & 0xFF) < 0x80;
        letters += isInk && !wasInk;
        wasInk = isInk;
    }
    EXPECT_EQ(letters, kLetters);
}

TEST_F(Filling, AListFollowsItsChoiceAndKeepsSeveral) {
    Show({"/T (a) /FT /Ch /V (e1) /Subtype /Widget /MK << /BC [0] >> /Rect [10 150 110 187]" + Options(10),
          "/T (b) /FT /Ch /V [(e1) (e2)] /DV [(e1) (e2)]" + Options(3) + Row(4), "/T (c) /FT /Tx" + Row(5)});
    EXPECT_TRUE(HasFocus(20));
    Key("End");
    Key("Tab");
    EXPECT_EQ(Value(20), "e9");
    const int32_t top = FormsGetTopIndex(Field(20));
    EXPECT_EQ(top, 7) << "the line that was chosen is not shown in full";
    Key("Tab");
    EXPECT_EQ(LengthOf(FormsFieldGetValue(Field(21))), 2);
    FormsFieldReset(Field(21));
    EXPECT_EQ(LengthOf(FormsFieldGetValue(Field(21))), 2);

    Press(20);
    // The point lies 5 pixels below the upper edge, on the first visible line. The next press,
    // beside the widget, ends the editing and stores e7.
    Press({On(20).x, Place(20).top + 5});
    Press({Place(20).right + 30, On(20).y});
    EXPECT_EQ(Value(20), "e" + std::to_string(top));
}

TEST_F(Filling, TheLineThatWasChosenGivesTheValueWhateverItsText) {
    // In the first case, 1 is the text of the first option and the export value of the second, so
    // a search by text or value could pick the wrong one. In the second case, the texts do not
    // differ at all.
    const struct {
        const char *entries, *second;
    } cases[] = {
        {"/V (0) /Opt [[(0) (1)] [(1) (2)] [(2) (3)]]", "1"},
        {"/V (a) /Opt [[(a) (Same)] [(b) (Same)] [(c) (Same)]]", "b"},
        {"/V (a) /DV (a) /Opt [(a) [() (None)]]", ""},
        {"/V (a) /Opt [(a) (1\\2059 \\240)]", "1\2059 \240"},
        {"/V <FEFF0410> /Opt [<FEFF0410> <FEFF0416> <FEFF042F>]", "\xFE\xFF\x04\x16"},
        {"/V [(a)] /Opt [(a) (b) (c)]", "b"},
    };
    for (const std::string kind : {"/Ff 0 ", "/Ff 131072 "}) {
        for (const auto& one : cases) {
            SCOPED_TRACE(kind + one.entries);
            Show({"/T (a) /FT /Ch " + kind + one.entries + Row(0)});
            const std::string first = StringBytes(FormsFieldGetValue(Field(20)));
            for (const char* key : {"Down", "Up"}) {
                Key(key);
                Key("Enter");
                EXPECT_EQ(StringBytes(FormsFieldGetValue(Field(20))), *key == 'D' ? one.second : first);
                // Enter has ended the editing, so the widget is selected again for the next key.
                FormsSelectWidgetByKind(view, Object(20));
            }
            UIDocClose(view, true);
        }
    }
}

// If the user only looks at a form, no option may be chosen, or it could say "Afghanistan" when it is sent.
TEST_F(Filling, ALineIsChosenByTheUserOrByTheDefaultOnly) {
    const struct {
        const char* entries;
        bool choosesFirst;
        const char* value;
    } cases[] = {
        {"", false, ""},
        {"", true, "e0"},
        {"/DV (e1)", false, "e1"},
        {"/V (e2) /DV (e1)", false, "e2"},
    };
    for (const std::string& form : {kDefaults, kNeedAppearances}) {
        for (const std::string kind : {"/Ff 0 ", "/Ff 131072 "}) {
            for (const auto& one : cases) {
                SCOPED_TRACE(form + kind + one.entries);
                OpenForm(
                    {"/T (a) /FT /Ch " + kind + one.entries + Options(3) + Row(0), "/T (b) /FT /Tx" + Row(4)},
                    form);
                EXPECT_TRUE(HasFocus(20));
                if (one.choosesFirst) Key(kind == "/Ff 0 " ? "Home" : "Down");
                Key("Tab");
                EXPECT_EQ(Value(20), one.value);
                UIDocClose(view, true);
            }
        }
    }

    OpenForm({"/T (a) /FT /Ch /V [(e0) (e1)]" + Options(3) + Row(0), "/T (b) /FT /Tx" + Row(4)});
    // The first line is among the old values already, but pressing Home still counts as the user's
    // choice.
    Key("Home");
    Key("Tab");
    EXPECT_EQ(Value(20), "e0"); // The field had two values, and the user has chosen one.
    UIDocClose(view, true);

    for (const std::string value : {"/V (e2) ", ""}) {
        OpenForm(
            {"/T (a) /FT /Ch /Ff 393216 /DV (e1) " + value + Options(3) + Row(0), "/T (b) /FT /Tx" + Row(4)});
        // The field is emptied, left, and then visited again, to see that neither step brings back
        // e1.
        for (const char* key : {"Backspace", "Tab", "Shift+Tab", "Tab"}) Key(key);
        EXPECT_EQ(Value(20), "") << "the default is back";
        UIDocClose(view, true);
    }
}

TEST_F(Filling, CheckBoxesAndRadioButtonsSwitchOnlyWhenReleasedInside) {
    // Objects 24, 25 and 26 are the green, red and blue faces. For each button, off is red and on
    // is green.
    const std::string states = " /AS /Off /AP << /N << /Off 25 0 R ";
    // The name in $On has no appearance, so it must not become the value.
    OpenForm({"/T (box) /FT /Btn /$On /Gone" + states + "/Yes 24 0 R >> >>" + Row(0),
              "/T (r) /FT /Btn /Ff 49152 /Kids [22 0 R 23 0 R]",
              "/Parent 21 0 R" + states + "/A 24 0 R >> >>" + Row(1),
              "/Parent 21 0 R /H /T" + states + "/B 24 0 R >> /D 26 0 R >>" + Row(2), Face("0 1 0"),
              Face("1 0 0"), Face("0 0 1")});
    Move(On(20));
    Down();
    // The box names no highlight mode, so it is inverted while pressed: red FF0000 shows as
    // 00FFFF.
    EXPECT_EQ(Pixel(On(20)), 0x00FFFFu);
    Move(On(23));
    EXPECT_EQ(Pixel(On(20)), 0xFF0000u);
    Up();
    EXPECT_EQ(Value(20), "Off");
    Press(20);
    EXPECT_EQ(Pixel(On(20)), 0x00FF00u);
    UIDocSelectAnnot(view, Object(20));
    Key("Space");
    EXPECT_EQ(State(20), "Off");

    // Radio buttons of one field exclude each other, and a second press of B does not switch it
    // off.
    for (int number : {22, 23, 23}) Press(number);
    EXPECT_EQ(Value(21) + State(22) + State(23), "BOffB");
    EXPECT_EQ(Pixel(On(23)), 0x00FF00u);
}

TEST_F(Filling, TheDocumentCanBeClosedWhileAButtonIsPressed) {
    OpenForm({"/T (go) /FT /Btn /Ff 65536" + Row(0)});
    const Point button = On(20);
    Move(button);
    // The mouse button stays down, so the view goes away while the press is still being followed.
    // The Move and Up after it must not reach the closed document.
    Down();
    UIDocClose(view, true);
    Move({button.x, button.y + 1});
    Up();
    EXPECT_TRUE(Running());
}

TEST_F(Filling, AButtonShowsItsFacesAndRunsItsTriggers) {
    // Each trigger hides a different widget, so the hidden flags record which ones ran: 24 for
    // entering, 25 for pressing, 26 for leaving and 27 for the action itself.
    const auto hide = [](int number) { return " << /S /Hide /T " + std::to_string(number) + " 0 R >> "; };
    OpenForm({"/T (go) /FT /Btn /Ff 65536 /H /P /AP << /N 21 0 R /R 22 0 R /D 23 0 R >> /A" + hide(27) +
                  "/AA << /E" + hide(24) + "/D" + hide(25) + "/X" + hide(26) + ">>" + Row(0),
              Face("1 0 0"), Face("0 1 0"), Face("0 0 1"), Row(3), Row(4), Row(5), Row(6)});
    const auto hidden = [&] {
        std::string letters;
        for (int i = 0; i < 4; i++)
            letters += PDAnnotGetFlags(Object(24 + i)) & kAnnotHidden ? "EDXU"[i] : '-';
        return letters;
    };
    Move(On(20));
    EXPECT_EQ(Pixel(On(20)), 0x00FF00u);
    Down();
    EXPECT_EQ(Pixel(On(20)), 0x0000FFu);
    // Released over another widget, the button does not run its action, so U is missing at first.
    Move(On(27));
    Up();
    Move(On(26));
    EXPECT_EQ(Pixel(On(20)), 0xFF0000u);
    EXPECT_EQ(hidden(), "EDX-");
    Press(20);
    EXPECT_EQ(hidden(), "EDXU");
}

TEST_F(Filling, AnyTriggerMayCloseTheDocument) {
    RegisterClosingAction();
    for (const char* field : {"/FT /Tx", "/FT /Btn /H /P"}) {
        for (const char* trigger : {"/E", "/D", "/U"}) {
            Show({"/T (a) " + (field + Row(0)) + "/AA << " + trigger + " << /S /Closer >> >>"});
            // Opening may have put the first field into editing. The selection is cleared so that
            // the press meets the widget itself.
            UIDocClearSelection(view, true);
            Press(20);
            if (Dialog()) Key("y");
            EXPECT_EQ(UIAppGetNumDocs(), 0) << field << trigger;
            // The next document has its widget at the same place, so the pointer must leave it
            // before it can enter again.
            Move({5, 5});
        }
    }
}

TEST_F(Filling, TheEditorStaysOverItsFieldAndPagesPassTheFocusOn) {
    Objects objects = Pages({"", ""}, "/" + std::string(RTAtomGetString(names::InteractiveForm)) +
                                          " << /Fields [20 0 R 21 0 R 22 0 R] >>");
    for (auto& [number, text] : objects) {
        if (number == 10 || number == 12)
            text.insert(2, number == 10 ? "/Annots [20 0 R 21 0 R]" : "/Annots [22 0 R]");
    }
    objects.insert(objects.end(), {{20, "<< /T (a) /FT /Tx" + Row(0) + ">>"},
                                   {21, "<< /T (b) /FT /Ch" + Options(2) + Row(8) + ">>"},
                                   {22, "<< /T (c) /FT /Tx" + Row(0) + ">>"}});
    Use(Open(objects));
    UIPageView* pageView = UIDocGetPageView(view);
    // Zooming and scrolling both move the widget, and HasFocus compares places, so an editor that
    // stays behind fails.
    const auto staysOver = [&](int number) {
        for (int zoom : {5, 6}) {
            UIPageViewZoomTo(pageView, kZoomFixed, IntToFixed(zoom));
            Wheel(Middle(ViewOfType("UIPageView")), number == 20 ? -1 : 1);
            EXPECT_TRUE(HasFocus(number)) << number << " at " << zoom;
        }
    };
    Type("one");
    staysOver(20);
    Key("Tab");
    EXPECT_LT(Place(21).bottom, Bounds(ViewOfType("UIPageView")).bottom);
    staysOver(21);

    Menu("NextPage");
    EXPECT_TRUE(HasFocus(22));
    Type("two");
    // The user comes back to a page whose first field is filled in. The x that follows must go
    // nowhere instead of replacing that entry.
    Menu("PrevPage");
    Type("x");
    EXPECT_EQ(Listing(), "a=one b= c=two") << "a key has replaced what was entered";
    // An empty field would take the key, so the x below is ignored just because the field is out
    // of sight.
    FormsFieldSetValue(Field(20), {});
    Menu("NextPage");
    Key("PageUp"); // shows the end of the first page
    Type("x");
    EXPECT_EQ(Listing(), "a= b= c=two") << "a key went to a field out of sight";
    Wheel(Middle(ViewOfType("UIPageView")), 32);
    EXPECT_TRUE(HasFocus(20)) << "the user has scrolled to it";
    Key("Esc");

    // A click edits the field under the pointer, even if another page is the current one.
    Menu("OneColumn");
    UIPageViewZoomTo(pageView, kZoomFixed, kFixedOne);
    Idle();
    Point second;
    {
        // On() works on the current page. The guard makes the second page current for this one
        // call, and the press then happens after the guard has ended.
        const OnPage onItsPage(pageView, 1);
        second = On(22);
    }
    Press(second);
    EXPECT_EQ(Edited(), "two");
    EXPECT_LT(std::abs(Middle(WinQueryFocus()).y - second.y), 2);
}

TEST_F(Filling, TheFirstKeyGoesToTheFirstFieldUnlessThatIsFilledIn) {
    const struct {
        // The first field takes the key if it has no value, and an empty string counts as none. Up
        // leaves e1 and x leaves Miller, because a key does not start editing a field that is
        // filled in.
        const char *entries, *key, *value;
    } cases[] = {{"/FT /Ch /Opt [(e0) (e1)]", "Down", "e1"},
                 {"/FT /Ch /Ff 131072 /Opt [(e0) (e1)]", "Down", "e0"},
                 {"/FT /Ch /Ff 131072 /Opt [(e0) (e1)] /V (e1)", "Up", "e1"},
                 {"/FT /Tx /V (Miller)", "x", "Miller"},
                 {"/FT /Tx /V ()", "x", "x"},
                 {"/FT /Tx", "x", "x"}};
    for (const auto& [entries, key, value] : cases) {
        FormTest::OpenForm({"/T (a) " + (entries + Row(0)), "/T (b) /FT /Tx" + Row(8)});
        Key(key);
        Key("Enter");
        EXPECT_EQ(Listing(), std::string("a=") + value + " b=") << entries;
    }
    FormTest::OpenForm({"/T (a) /FT /Tx" + Row(0)});
    Type("é");
    EXPECT_EQ(Edited(), "\x82");

    Press(20);
    UIPageViewZoomTo(UIDocGetPageView(view), kZoomFixed, IntToFixed(6));
    for (const char* key : {"x", "Backspace"}) {
        Wheel(Middle(ViewOfType("UIPageView")), -32);
        // The field is out of sight above, but its editor still has the keyboard, so a key must
        // scroll back to it.
        EXPECT_LT(Place(20).bottom, Bounds(ViewOfType("UIPageView")).top);
        Key(key);
        EXPECT_GT(Place(20).bottom, Bounds(ViewOfType("UIPageView")).top) << "the user does not see it";
    }
}

TEST_F(Filling, AFormBehindAnotherHasItsFirstFieldReadyWhenItComesToTheFront) {
    std::vector<UIDoc*> forms;
    Start([&] {
        for (const std::string name : {"under", "over"}) {
            const std::string file =
                Write(name + ".pdf", FileText(FormObjects({"/T (" + name + ") /FT /Tx" + kWidget})));
            const RTPathPtr path(RTPathFromPlatformPath(platform::DrivePath(file).c_str()));
            forms.push_back(UIDocOpenFromFile(path.get(), nullptr, nullptr));
        }
    });
    // The front form comes first. Neither form gets a Tab or a click, so the 1 shows that the one
    // behind was given its editor as well.
    for (UIDoc* form : {forms[1], forms[0]}) {
        Use(form);
        Type("1");
        EXPECT_EQ(Edited(), "1");
        Key("Ctrl+Tab");
    }
}

TEST_F(Filling, WhatIsBeingTypedIsPrinted) {
    Show({"/T (a) /FT /Tx /F 4" + Row(0)});
    Type("Printed");
    Key("Ctrl+p");
    Key("Enter");
    while (UIAppIsPrinting()) std::this_thread::yield(), Idle();
    ASSERT_EQ(PrintedFiles().size(), 1u);
    // The text is printed although the user has not ended the editing. The ! below then shows that
    // the editor kept its text and the focus.
    EXPECT_NE(PrintedFiles().begin()->second.find("(Printed)"), std::string::npos);
    Type("!");
    Key("Enter");
    EXPECT_EQ(Value(20), "Printed!");
}

TEST_F(Filling, EntriesAreNotThrownAwayWithoutAQuestion) {
    Write("other.pdf", FileText(Pages({""})));
    Show({"/T (a) /FT /Tx" + Row(0),
          "/T (go) /FT /Btn /Ff 65536 /A << /S /GoToR /F (other.pdf) /D [0 /Fit] /NewWindow false >>" +
              Row(1)});
    Type("x");
    Menu("Close");
    // Enter takes the default button, which is No, so the document stays open. The value is stored
    // nonetheless, because InterruptEdit stores the text before it calls the function that asks.
    Key("Enter");
    EXPECT_EQ(Value(20), "x");
    Type("y"); // The user types on after the question.
    Press(21);
    EXPECT_EQ(Value(20), "xy");
    // The action asks for the same window, yet the other file gets its own, so that the entries
    // are not lost.
    EXPECT_EQ(UIAppGetNumDocs(), 2);
    Start([&] { UIDocClose(view, false); });
    EXPECT_EQ(UIAppGetFrontDoc(), view) << "the user does not see which form the question is about";
    Key("y");
    EXPECT_EQ(UIAppGetNumDocs(), 1);
}

TEST_F(Filling, ANewVersionOfTheFileOpensBesideTheEntries) {
    OpenUndrawn({"/T (a) /FT /Tx" + Row(0)});
    Idle();
    Type("x");
    Write("undrawn.pdf", FileText(Pages({""})));
    Pass(2000);
    EXPECT_NE(AlertText().find("was changed"), std::string::npos);
    Key("Enter"); // The key was meant for the field, and must not close the document.
    EXPECT_EQ(UIAppGetNumDocs(), 1);
    OpenFile(folder + "/undrawn.pdf");
    EXPECT_EQ(UIAppGetNumDocs(), 2);
    EXPECT_EQ(Value(20), "x");
}

TEST_F(Filling, TheRecordOfADocumentWithoutAWindowDoesNotServeTheNextOne) {
    for (const std::string name : {"first", "second"}) {
        const std::string file =
            Write(name + ".pdf", FileText(FormObjects({"/T (" + name + ") /FT /Tx" + kWidget})));
        const RTPathPtr path(RTPathFromPlatformPath(platform::DrivePath(file).c_str()));
        static FormsDocRecord* old = nullptr;
        const PDDocPtr opened(doc = PDDocOpen(path.get(), nullptr, nullptr, false));
        if (old) old->lumDoc = PDDocGetLumDoc(doc); // as if the new document had the old one's address
        // A record found by this address alone would list the field of the first document.
        EXPECT_EQ(Listing(), name + "=");
        old = FindDocRecord(doc);
    }
}

} // namespace
} // namespace forms
