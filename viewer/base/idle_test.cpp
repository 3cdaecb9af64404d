/*
 * Checks when idle procedures run, in which order and how they are removed, and when the viewer
 * counts as idle. Most tests register Note with different letters. Round calls UIAppIdle once and
 * returns and clears the letters collected in `calls`, so an expected string shows what ran in
 * that round, in order.
 */
#include "viewer/base/idle.h"

#include "platform/control/clock.h"
#include "shell/test_viewer.h"
#include "support/util.h"
#include "viewer/base/calls.h"

namespace {

std::string calls; // each procedure adds its client data, a letter

void Note(RTWord letter) { calls += char(letter); }

std::string Round() {
    UIAppIdle();
    return std::exchange(calls, "");
}

void PassTicks(uint32_t ticks) { platform::Wait(16 * ticks); }

using IdleTest = ViewerTest;

} // namespace

TEST_F(IdleTest, RunsWhatIsDueNewestFirst) {
    UIAppRegisterIdleProc(Note, 'a', 0);
    UIAppRegisterIdleProc(Note, 'b', 10);
    UIAppRegisterDelayedProc(Note, 'c', 5);
    UIAppRegisterDelayedProc(Note, 'd', 0);
    EXPECT_EQ(UIAppGetIdleProcDueTime(Note, 'c'), RTTicks() + 5);
    // 'b' runs at once in spite of its period of 10, and only 'c' has to wait. In the next round
    // 'd' is gone, because it was a one-shot, and 'b' is waiting.
    EXPECT_EQ(Round(), "dba");
    EXPECT_EQ(Round(), "a");
    PassTicks(5);
    EXPECT_EQ(Round(), "ca");
    PassTicks(5);
    EXPECT_EQ(Round(), "ba");
    EXPECT_EQ(UIAppGetIdleProcDueTime(Note, 'c'), 0u);

    UIAppUnregisterIdleProc(Note, 'a');
    // Only 'b' is left, and it has just run, so this call runs nothing and returns the due time of
    // 'b', at most 10 ticks ahead.
    const uint32_t next = UIAppIdle();
    EXPECT_GT(next, RTTicks()) << "nothing is due all the time";
    EXPECT_LE(next, RTTicks() + 10);
}

TEST_F(IdleTest, TwinsGoTogether) {
    UIAppRegisterIdleProc(Note, 'a', 0);
    UIAppRegisterIdleProc(Note, 'a', 0);
    EXPECT_EQ(Round(), "aa");
    UIAppUnregisterIdleProc(Note, 'a');
    EXPECT_EQ(Round(), "");
    UIAppRegisterIdleProc(Note, 'b', 0);
    UIAppRegisterDelayedProc(Note, 'b', 0);
    // The one-shot is newer and runs first. Its removal also takes the repeating twin, before that
    // one has had its turn.
    EXPECT_EQ(Round(), "b");
    EXPECT_EQ(Round(), "");
}

static void Meddle(RTWord) {
    UIAppUnregisterIdleProc(Meddle, 0);
    UIAppUnregisterIdleProc(Note, 'b');
    // So many new entries make the array likely to move in memory while this procedure is still
    // running.
    for (int i = 0; i < 100; i++) UIAppRegisterDelayedProc(Note, 'n', 0);
    Raise(kErrorBadParameter);
}

TEST_F(IdleTest, AProcedureMayChangeTheListAndRaise) {
    UIAppRegisterIdleProc(Note, 'a', 0);
    UIAppRegisterIdleProc(Note, 'b', 0);
    UIAppRegisterIdleProc(Meddle, 0, 0);
    UIAppRegisterIdleProc(Note, 'c', 0);
    // 'b' is unregistered before its turn, and the new entries wait for the next round. The error
    // does not keep 'a' from running.
    EXPECT_EQ(Round(), "ca");
    // Only one 'n' appears, because the first one to run removes its 99 twins when it is done.
    EXPECT_EQ(Round(), "nca");
    // The error must not leave the busy count raised.
    EXPECT_TRUE(UIAppIsIdle());
}

TEST_F(IdleTest, AnIdleProcedureCountsAsIdleUnlessACommandIsRunning) {
    UIAppRegisterIdleProc([](RTWord) { calls += UIAppIsIdle() ? "idle" : "busy"; }, 0, 0);
    EXPECT_EQ(Round(), "idle");
    // Stands for a running command until the end of the test. Together with the idle procedure it
    // brings the count to 2.
    const viewer::Busy command;
    EXPECT_FALSE(UIAppIsIdle());
    EXPECT_EQ(Round(), "busy");
}

TEST_F(IdleTest, ACommandCountsAsIdleOnlyBehindAModalDialog) {
    OpenPages({"", ""});
    // Both commands open a dialog, but only GoToPage is expected to count as idle while its dialog
    // is open.
    for (auto [command, idle] : {std::pair{"GoToPage", true}, {"FontsInfo", false}}) {
        Menu(command);
        ASSERT_TRUE(Dialog()) << command;
        EXPECT_EQ(UIAppIsIdle(), idle) << command;
        Key("Esc");
        EXPECT_TRUE(UIAppIsIdle());
    }
}
