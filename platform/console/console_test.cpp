// The console as its user meets it: by script, in a pipe and on a terminal.
#include "platform/console/grid.h"
#include "platform/console/input.h"
#include "platform/control/clock.h"

#include <gtest/gtest.h>

#include <csignal>
#include <poll.h>
#include <pty.h>
#include <sys/wait.h>
#include <unistd.h>

namespace {

// A string literal, so the compiler can join settings and arguments to it.
#define PROBE SHELL_PROGRAMS "/console_probe"

// `input` is a format for the shell's printf.
std::string Feed(const std::string& input, const std::string& command) {
    // The single quotes keep the shell from touching the backslashes, so printf interprets them.
    // `input` must therefore contain no single quote, and a percent sign would start a printf
    // conversion.
    FILE* pipe = popen(("printf '" + input + "' | " + command).c_str(), "r");
    std::string output;
    // The int keeps EOF apart from a byte of value 0xFF.
    for (int c; (c = fgetc(pipe)) != EOF;) output += char(c);
    pclose(pipe);
    return output;
}

TEST(Console, AScriptSeesCellsAndPlainOutputOnOneGrid) {
    const std::string output =
        Feed("key Left\ntype yé\nclick 7 9 2\nkey Escape\nkey Alt+1\nkey q\ndump -\ncolors -\n",
             "VIO_SCRIPT=/dev/stdin " PROBE);
    // The frame, 75 spaces and two dots fill all 80 columns, so the third dot wraps to the next
    // row. The cursor stands at column 38 because a space follows 7800, which the dump cuts off.
    const std::string screen = "\n╔═╗\n╟─╢" + std::string(75, ' ') + "..\n. é\n" +
                               "4B00 1579 0082 10@7,9 0@7,9 011B 7800\n" + std::string(20, '\n') +
                               "cursor 4 38\n";
    EXPECT_NE(output.find(screen), output.npos) << output;
    // The leading 07 and line break tie the match to the start of a row: three cells with
    // attribute 1E, then one with 07.
    EXPECT_NE(output.find("07\n1E1E1E07"), output.npos);
}

TEST(Console, InAPipeOutputIsPlainAndInputEnds) {
    // The unknown sequence with 99 yields no key, \r\n counts as one Enter (1C0D), and an escape
    // character at the end of the input is the Escape key (011B).
    EXPECT_EQ(Feed("Y\\t\\033[Z\\033[15~\\033[99~\\033OA\\001\\r\\n\\033", PROBE),
              "é1559 0F09 0F00 3F00 4800 1E01 1C0D 011B ");
    // The arrow is read as a single key, 0 and scan code 75 (0x4B). The rest is read as a line:
    // \177 deletes the b, and the line ends before "more".
    EXPECT_EQ(Feed("\\033[Dab\\177ü\\nmore", PROBE " plain"), "Café Łódź? 0 75 aü\n");
    // The 2 stands for Shift, which does not change these codes: 15;2~ gives 3F00, just as 15~
    // does above.
    EXPECT_EQ(Feed("\\033[1;2A\\033[1;2P\\033[15;2~\\033[3;2~", PROBE), "é4800 3B00 3F00 5300 ");
    EXPECT_EQ(Feed("", PROBE " plain"), "Café Łódź? -1 -1 (none)\n");
}

TEST(Console, ATerminalThatReportsEveryKeyCanBeTypedOn) {
    // The number after the semicolon is 1 plus the modifier bits, so 5 is Ctrl. After a colon, 2
    // means a repeat, which counts as a key, and 3 a release, which does not. So 12 sequences give
    // 11 codes.
    const char* const keys = "\\033[97u\\033[97;1:3u"              // a, and its release
                             "\\033[97;2u\\033[50;2:2u\\033[32;2u" // Shift with a, 2 and Space
                             "\\033[99;5u\\033[120;3u\\033[9;2u"   // Ctrl+C, Alt+X and Shift+Tab
                             "\\033[13u\\033[127u\\033[27u\\033[252u";
    EXPECT_EQ(Feed(keys, PROBE), "é1E61 1E41 0340 3920 2E03 2D00 0F00 1C0D 0E08 011B 0081 ");
}

TEST(Console, AnotherSizeKeepsTheCursorAndThePointer) {
    platform::Grid grid(25, 80);
    grid.cursorRow = grid.pointerRow = 7, grid.cursorColumn = grid.pointerColumn = 60;
    grid.pointerDrawn = true;
    for (const int columns : {100, 50}) {
        grid.Resize(20, columns);
        EXPECT_TRUE(grid.pointerDrawn);
        // Column 60 fits into 100 columns, but is limited to 49 when there are only 50. Row 7 fits
        // both times.
        const int column = std::min(60, columns - 1);
        EXPECT_EQ(std::pair(grid.cursorRow, grid.cursorColumn), std::pair(7, column));
        EXPECT_EQ(std::pair(grid.pointerRow, grid.pointerColumn), std::pair(7, column));
    }
}

// Runs the probe on a pseudo-terminal of its own. The test plays the user at the other end: it
// types, sends signals and reads what the terminal would show.
class OnTerminal {
public:
    OnTerminal(winsize size, const char* argument) {
        process_ = forkpty(&master_, nullptr, nullptr, &size);
        if (process_ != 0) return;
        // An ignored signal would stay ignored after execl, and the probe would then survive it.
        for (int signal : {SIGINT, SIGHUP}) std::signal(signal, SIG_DFL);
        setenv("TERM", "xterm", 1);
        setenv("LC_ALL", "C", 1);
        // If `argument` is null, it already ends the argument list.
        execl(PROGRAMS "/console_probe", "console_probe", argument, nullptr);
        // If execl fails, the child must not go on running the tests or the exit handlers of its
        // parent.
        _exit(127);
    }
    ~OnTerminal() {
        // Without the kill, waitpid could wait forever. A probe that has already ended keeps its
        // process number until waitpid, so the signal cannot hit another process.
        Signal(SIGKILL);
        waitpid(process_, nullptr, 0);
        close(master_);
    }

    // Reads until the output ends with `text`, and returns false only when no more output can
    // come. Each call continues where the last one stopped, so successive calls also check the
    // order.
    bool Await(std::string_view text) {
        // If the program ends while read waits, read can fail although there is still output. The next call
        // returns this output.
        for (char c; read(master_, &c, 1) == 1 || read(master_, &c, 1) == 1;) {
            if ((seen_ += c).ends_with(text)) return true;
        }
        return false;
    }
    void Type(const char* keys) { dprintf(master_, "%s", keys); }
    void Signal(int signal) { kill(process_, signal); }
    // The master side reports the modes that the program has set on its terminal. Both flags are
    // needed: the terminal must show typed keys and collect them into lines.
    bool Echoes() {
        termios mode = {};
        tcgetattr(master_, &mode);
        return (mode.c_lflag & ECHO) && (mode.c_lflag & ICANON);
    }

private:
    pid_t process_;
    int master_ = -1;
    std::string seen_;
};

TEST(Console, TheTerminalIsRestoredOnEveryWayOut) {
    const struct {
        const char* keys;
        // With 0, kill sends nothing, so the keys alone end the program.
        int signal;
    } ways[] = {{"q", 0}, {"!", 0}, {"\003", 0}, {"", SIGTERM}, {"", SIGHUP}};
    for (const auto& [keys, signal] : ways) {
        SCOPED_TRACE(keys + std::to_string(signal));
        OnTerminal probe({10, 40}, nullptr);
        // Keys typed before the first picture could arrive before the probe has set up the
        // terminal.
        ASSERT_TRUE(probe.Await("╟─╢"));
        // A mouse press at column 3, row 2, counted from 1. The probe reports row 1, column 2,
        // counted from 0.
        probe.Type("\033[<0;3;2M");
        ASSERT_TRUE(probe.Await("4@1,2"));
        EXPECT_FALSE(probe.Echoes());
        probe.Type(keys);
        probe.Signal(signal);
        // Mouse reports must be switched off before the terminal leaves the alternate screen.
        EXPECT_TRUE(probe.Await("\033[?1000l") && probe.Await("\033[?1049l"));
        EXPECT_FALSE(probe.Await("Sanitizer")); // this also waits until the program has ended
        EXPECT_TRUE(probe.Echoes());
    }
}

// A terminal as the standard input of this process, and a clock that advances only between two keys.
class Keyboard {
public:
    Keyboard() {
        int terminal = -1;
        EXPECT_EQ(openpty(&master_, &terminal, nullptr, nullptr, nullptr), 0);
        dup2(terminal, STDIN_FILENO);
        close(terminal);
        platform::SetClock(&clock_);
    }
    ~Keyboard() {
        // The clock is a member, so it must be out of use before it is destroyed.
        platform::SetClock(nullptr);
        dup2(before_, STDIN_FILENO);
        close(before_);
        close(master_);
    }

    // Types keys after a pause, and returns those that the program gets.
    std::string Type(uint32_t pause, const char* keys) {
        clock_.Wait(pause);
        termios mode = {};
        cfmakeraw(&mode); // otherwise the keys would arrive only after Enter
        tcsetattr(STDIN_FILENO, TCSANOW, &mode);
        dprintf(master_, "%s", keys);
        pollfd input = {STDIN_FILENO, POLLIN};
        // KbdCharIn is called without waiting below, so the keys must have arrived first.
        poll(&input, 1, -1);
        std::string taken;
        for (KBDKEYINFO key; KbdCharIn(&key, false) == NO_ERROR && key.fbStatus;) taken += char(key.chChar);
        return taken;
    }

private:
    platform::ManualClock clock_;
    // This initializer runs before the constructor's body replaces the standard input, so it saves
    // the earlier one.
    int master_ = -1, before_ = dup(STDIN_FILENO);
};

TEST(Console, AKeyAnswersOnlyTheQuestionThatItWasMeantFor) {
    Keyboard keyboard;
    // Each pause counts from the previous step. In "presses it twice", the y after 150 ms is
    // dropped, but the one 350 ms later, 500 ms after the question, is taken.
    const struct {
        const char* user;
        struct {
            uint32_t pause; // in milliseconds
            const char *keys, *taken;
        } steps[3];
    } cases[] = {
        {"holds the key down", {{250, "y", ""}, {30, "y", ""}, {30, "y", ""}}},
        {"holds it down on a slow keyboard, then presses it again",
         {{660, "yy", ""}, {30, "y", ""}, {500, "y", "y"}}},
        {"holds it down on a slow line", {{1500, "yyy", ""}, {900, "yy", ""}, {900, "n", "n"}}},
        {"presses it twice", {{150, "y", ""}, {350, "y", "y"}}},
        {"answers both questions", {{500, "y", "y"}}},
        {"presses Enter after the letter", {{120, "\r", ""}, {400, "n", "n"}}},
        {"types a text", {{900, "yes", "yes"}, {30, "ss", "ss"}}},
    };
    for (const auto& [user, steps] : cases) {
        EXPECT_EQ(keyboard.Type(5000, "y"), "y") << user;
        KbdFlushBuffer(); // The next question appears.
        for (const auto& [pause, keys, taken] : steps) {
            // Cases with fewer than three steps leave the others zero, so their `keys` is null.
            if (!keys) break;
            EXPECT_EQ(keyboard.Type(pause, keys), taken) << user << ": " << keys;
        }
    }
}

TEST(Console, KeysAloneLeaveTheScreenAlone) {
    OnTerminal probe({25, 80}, "plain");
    ASSERT_TRUE(probe.Await("? "));
    probe.Type("abline\r");
    // 97 and 98 are a and b, read as single keys. The rest is read as a line.
    EXPECT_TRUE(probe.Await("97 98 line\r\n"));
    // Waits for the end of the program. An escape character here would mean that the grid had been
    // shown.
    EXPECT_FALSE(probe.Await("\033"));
    EXPECT_TRUE(probe.Echoes());
}

} // namespace
