// Tests the boxes library on a screen in memory, and with the program box_probe, to which a script sends keys
// and clicks.
#include "desktop/tools/boxes/boxes.h"

#include "desktop/tools/boxes/keys.h"
#include "desktop/tools/boxes/screen.h"
#include "platform/console/video.h"
#include "platform/control/clock.h"
#include "platform/control/processes/test_process.h"
#include "platform/control/text/code_page.h"

#include <fstream>
#include <pty.h>

namespace {

// Reads `count` characters from the screen, one cell at a time. The loop ends only when `count`
// reaches zero, so a negative count is not allowed.
std::string Row(int row, int column, int count) {
    std::string text;
    while (count--) text += box_read_char(row, column++);
    return text;
}

uint8_t LookAt(int row, int column) {
    VioCell cell;
    VioReadCellStr({&cell, 1}, row, column);
    return cell.attribute;
}

// Compares consecutive rows of the screen, from `top` down, with UTF-8 strings. Code page 437 is
// set because it has one byte for each line character, so the converted length of a string is also
// the number of cells to read. Cells to the right of that are not compared.
void ExpectScreen(std::initializer_list<const char*> rows, int column = 0, int top = 0) {
    const int before = platform::CodePage();
    platform::SetCodePage(437);
    for (const char* row : rows)
        EXPECT_EQ(platform::ToUtf8(Row(top++, column, int(platform::FromUtf8(row).size()))), row);
    platform::SetCodePage(before);
}

// Runs box_probe with `arguments`, and returns its output. `script` contains the input of the user, separated
// by ";".
std::string Play(const std::string& arguments, const std::string& script) {
    // The script stands between single quotes for the shell, so it cannot contain one itself.
    // box_probe is the last command of the pipeline, which makes `$?` its exit code.
    const std::string command = "echo '" + script +
                                "' | tr ';' '\\n' | VIO_SCRIPT=/dev/stdin " SHELL_PROGRAMS "/box_probe " +
                                arguments + "; echo exit $?";
    FILE* pipe = popen(command.c_str(), "r");
    std::string output;
    // `c` is an int, so that the byte 255 in the output is not mistaken for EOF.
    for (int c; (c = fgetc(pipe)) != EOF;) output += char(c);
    pclose(pipe);
    return output;
}

// IsSubstring expects the part before the whole text, so the macro swaps its arguments.
#define EXPECT_HAS(text, part) EXPECT_PRED_FORMAT2(testing::IsSubstring, part, text)

struct Boxes : testing::Test {
    void SetUp() override {
        box_video_init();
        box_clear_from(0, 0);
    }
};

TEST_F(Boxes, LinesJoinThoseThatAreThere) {
    // Each call depends on what the earlier ones have drawn. The last frame cuts off strokes that
    // point into it: its left side turns the ─ at row 2, column 6 into ┤, and its top side turns
    // the ║ at row 1, column 8 into ╨.
    box_frame(0, 0, 4, 8, kLineDouble);
    box_hline(2, 0, 8, kLineSingle);
    box_vline(2, 4, 4, kLineSingle);
    box_frame(1, 6, 3, 11, kLineSingle);
    box_hline(0, 13, 15, kLineSingle);
    // The ─ at row 0, column 13 has no neighbor on its left, so it loses its left stroke before
    // the double line is added. The result is ╓ instead of ╥.
    box_vline(0, 13, 2, kLineDouble);
    ExpectScreen({"╔═══════╗    ╓──", //
                  "║     ┌─╨──┐ ║  ", //
                  "╟───┬─┤─╢  │ ║  ", //
                  "║   │ └─╥──┘    ", //
                  "╚═══╧═══╝       "});
    // Column 79 is the right limit, where a line has nothing to join on its right. The vertical
    // line therefore makes ┤ and not ┼.
    box_hline(9, 77, 79, kLineSingle);
    box_vline(8, 79, 10, kLineSingle);
    ExpectScreen({"──┤"}, 77, 9);
}

TEST_F(Boxes, FieldsScrollingAndSavedScreens) {
    box_plain_frame(0, 0, 3, 5, kLineSingle);
    box_write_text(1, 1, "abcdef", 4);
    box_write_field(2, 1, "wxyz", 4);
    // A field is padded with blanks to its width of 3, but the fourth cell keeps its "z".
    box_write_field(2, 1, "g", 3);
    ASSERT_TRUE(box_push_screen());
    // Scrolling by -1 moves the contents down one row within the border. "abcd" goes to row 2, "g
    // z" is lost, and row 1 becomes blank with the attribute 0x70.
    box_scroll(0, 0, 3, 5, -1, kAttrMarked);
    ExpectScreen({"┌────┐", "│    │", "│abcd│", "└────┘"});
    EXPECT_EQ(LookAt(1, 1), 0x70);
    ASSERT_TRUE(box_pop_screen());
    ExpectScreen({"┌────┐", "│abcd│", "│g  z│"});
    // Only one screen was saved, so a second pop must fail.
    EXPECT_FALSE(box_pop_screen());
}

TEST_F(Boxes, ABoxWrapsItsTextStaysOnTheScreenAndGivesItBack) {
    std::string text;
    while (text.size() < 150) text += "fourteen_chars ";
    int lines = 0;
    // Ten words of 15 characters make 150 characters, which are counted as lines of 70, 70 and 10.
    EXPECT_EQ(box_measure(text.c_str(), &lines), 70);
    EXPECT_EQ(lines, 3);
    box_fill_chars(0, 0, '#', 80 * 25);
    box_set_shadow(kAttrMarked);
    const BoxRecord box = *box_open(70, 8, text.c_str(), kAttrMessage);
    // The shadow is turned off while the box is still open. box_close must nevertheless restore
    // the shadow cells, such as the one at row 13, column 78.
    box_set_shadow(kAttrNone);
    EXPECT_EQ(std::tuple(box.top, box.left, box.bottom, box.right), std::tuple(6, 3, 12, 77));
    // Four words and their blanks take 60 of the 70 characters, and a fifth word does not fit.
    // Without the last blank, the line has 59 characters, which are centered from column 11.
    EXPECT_EQ(Row(7, 10, 62), " " + text.substr(0, 59) + "  ");
    EXPECT_EQ(LookAt(13, 78), 0x70);
    box_close();
    EXPECT_EQ(Row(7, 0, 80), std::string(80, '#'));
    EXPECT_EQ(LookAt(13, 78), 0x07);

    // The empty part between the two slashes counts as a line, so there are five. With the borders
    // and two rows below the text, the box needs 9 rows, and is moved up to rows 16 to 24.
    EXPECT_EQ(box_open(3, 22, "one//two/3/4", kAttrMessage)->bottom, 24);
    ExpectScreen({"╔═════╗", "║ one ║", "║     ║", "║ two ║"}, 37, 16);
    box_close();
}

TEST_F(Boxes, OnlyAnAttributeFileOfTheRightLengthCounts) {
    box_set_config_dir("C:");
    for (size_t length : {53, 55, 54}) {
        // The explicit length of 4 is needed because the literal contains a zero byte. The stream
        // is a temporary object, so the file is complete and closed before box_init reads it.
        std::ofstream(*platform::HostPath("C:\\kbxcolor.cfg"))
            << std::string("\x34\x12\1\0", 4) << std::string(length - 4, 'X');
        box_init();
        EXPECT_EQ(box_attr(49), length == 54 ? 'X' : 0);
        EXPECT_EQ(box_attr_table()->firstWord, length == 54 ? 0x1234 : 0);
    }
}

TEST_F(Boxes, LimitsRefuse) {
    int keys = 0;
    while (box_push_key(++keys)) continue;
    // The codes 1 to 49 fit, and the attempt with 50 is refused.
    EXPECT_EQ(keys, 50);
    EXPECT_EQ(box_get_key(), 1);
    EXPECT_EQ(box_set_row(1) + box_set_row(23), 0);
    // Expects the initial row 18, so no earlier test in the same process may change the row.
    EXPECT_EQ(box_set_row(22), 18);
    EXPECT_FALSE(box_set_language(3));
}

TEST_F(Boxes, AKeyThatIsHeldDownAnswersOnlyOneQuestion) {
    // These variables are static because the hook is a plain function pointer, and its lambda
    // cannot capture anything.
    static int keyboard;
    static const char* typed; // half a second after the question has appeared
    static platform::ManualClock clock;
    int terminal = -1;
    ASSERT_EQ(openpty(&keyboard, &terminal, nullptr, nullptr, nullptr), 0);
    const int input = dup(STDIN_FILENO);
    dup2(terminal, STDIN_FILENO);
    platform::SetClock(&clock);
    box_set_key_hook([](int key) {
        // The hook gets 0 before a key is read. It then advances the clock and types the keys, but
        // returns 0, so that the keys are read from the terminal.
        if (!key) clock.Wait(500);
        if (!key) dprintf(keyboard, "%s", typed);
        return key;
    });
    // The order matters. The "j" that answers the first question still counts as held down in the
    // second one, where only "n" is accepted. After that, "j" is a new key again.
    constexpr std::pair<const char*, int> kQuestions[] = {{"jj", kBoxYes}, {"jjn", kBoxNo}, {"j", kBoxYes}};
    for (const auto& [keys, answer] : kQuestions) {
        typed = keys;
        EXPECT_EQ(box_ask("Sure?", 8, kBoxNo), answer) << keys;
    }
    // The hook, the clock and the standard input belong to the whole process, so they are restored
    // for later tests.
    box_set_key_hook(nullptr);
    platform::SetClock(nullptr);
    dup2(input, STDIN_FILENO);
}

TEST(BoxProbe, QuestionsTakeKeysAndClicks) {
    // The results are hexadecimal, so 63 is kBoxGoBack. An empty script means the end of the
    // input, which answers No.
    const struct {
        const char *arguments, *script, *results;
    } cases[] = {
        {"ask=0 ask=1 ask=99", "key Enter;key KeypadEnter;key Enter", "0 1 1"},
        {"ask=0 english ask=1", "type yj;key Escape;type jN", "1 0"},
        {"ask=99 ask=99 ask=1", "key Left;key Enter;key Tab;key Enter;key Space;key Right;key Enter",
         "63 0 1"},
        // The first click hits the line between the buttons.
        {"mouse ask=1 ask=0", "click 9 40;click 8 38;click 9 41;click 9 39 2", "0 1"},
        {"mouse ask=0 peek ask=1", "click 9 39", "1 0 0"}, // one click must not answer two questions
        {"ask=1", "", "0"},
    };
    // The period ends the list of results, so that "0" does not match a longer list such as "0 1".
    for (const auto& [arguments, script, results] : cases)
        EXPECT_HAS(Play(arguments, script), "results " + std::string(results) + ".");
}

TEST(BoxProbe, WhatTheBoxesLookLike) {
    const std::string question = Play("english mouse ask=99", "dump -;colors -;key y");
    for (const char* part :
         {"║           Sure?           ║", "╟────────┬─────────┬────────╢", "║   YES  │   NO    │GO BACK ║",
          "╚════════╧═════════╧════════╝", "hidden\npointer 9 27\n", "0F40404040404040400F"})
        EXPECT_HAS(question, part);

    const std::string message = Play("busy=Working message=Hello/world", "dump -;key Escape");
    for (const char* part : {"║       world       ║", "║ Druk op een toets ║", "results 11B."})
        EXPECT_HAS(message, part);
    // The screen is dumped after the message has been answered, to check that the busy box does
    // not come back.
    EXPECT_EQ(Play("busy=Working message=a", "key a;dump -").find("Working"), std::string::npos);
    EXPECT_HAS(Play("busy=Working keys", "dump -"), "║ Working ║");

    // The exit code 1 shows that the process ended in box_fatal, before the second message.
    const std::string fatal = Play("english fatal=Either/or message=never", "dump -;key a");
    for (const char* part : {"║   Either/or   ║", "╟───────────────╢", "exit 1"}) EXPECT_HAS(fatal, part);
}

TEST(BoxProbe, KeyCodes) {
    // Alt+x gives two codes, FF1 and the "X" with Shift. Shift alone gives none, but Alt alone
    // gives FF1.
    const struct {
        const char *arguments, *script, *results;
    } cases[] = {
        {"keys", "type yé;key Backspace;key Shift+Tab;key F1;key KeypadEnter", "79 82 E08 F00 3B00 1C0D"},
        {"keypad keys", "key KeypadEnter", "E00D"},
        {"keys", "key Alt+x;key Alt+1;key Shift;key Alt;key a", "FF1 58 FF1 31 FF1 61"},
        {"arrows keys", "key Up;key ScrollLock;key Up;key Shift+Right;key ScrollLock;key Up",
         "4800 1003 1006 4800"},
        {"mouse keys", "click 1 1;click 1 1 2;doubleclick 2 2;doubleclick 2 2 2", "FF2 FF3 FF2 FF4 FF3 FF5"},
        {"hook keys", "type xac", "68 62 63"},
    };
    for (const auto& [arguments, script, results] : cases)
        EXPECT_HAS(Play(arguments, script), "results " + std::string(results) + ".");
}

} // namespace
