#include "rexx/speech/test_speech.h"

#include <fstream>

namespace {

// Evaluates expressions in one script, and checks their values.
void Expect(std::initializer_list<std::pair<std::string, std::string>> steps,
            const std::string& start = kLoad) {
    std::string source = start;
    for (const auto& [expression, value] : steps) source += "say " + expression + "\n";
    RexxScript script(source);
    for (const auto& [expression, value] : steps) EXPECT_EQ(script.Line(), value) << expression;
    EXPECT_EQ(script.Finish(), "");
    EXPECT_EQ(script.ExitCode(), 0);
}

void AwaitSleep(pid_t process) {
    char state = 0;
    while (state != 'S') {
        std::ifstream status("/proc/" + std::to_string(process) + "/stat");
        status.ignore(1000, ')') >> state;
    }
}

TEST(Speech, RegistersAndDeregisters) {
    Expect(
        {{"Register(1, 2) RxFuncQuery('SR_DosSleep')", "9991 1"},
         {"Register('') Register() SR_DosSleep(' +1') SR_SetPMPrintf('a') SR_SetPMPrintLog('a')",
          "0 0 0 0 0"},
         {"SR_DeRegisterExtFunc() RxFuncQuery('SR_DosSleep') RxFuncQuery('SR_DeRegisterExtFunc')", "0 1 1"},
         {"SR_DosClose(77) SR_EVRDebug() SR_EVRStop() SR_EVRInit()", "6 0 87 9991"}},
        kAdd);
}

TEST(Speech, WrongArgumentsGiveCodes) {
    Expect({{"SR_DosSleep(-5) SR_DosSleep() SR_DosQueryMutexSem(1, a, b) SR_DosResetEventSem(1, a, b)",
             "9991 9991 9991 9991"},
            {"SR_DosClose('none') SR_DosClose('') SR_DosClose('4294967297')", "9991 9991 9991"},
            {"SR_DosOpen('h', copies('x', 1024)) SR_DosOpen('h', 'C:\\NONE') h", "9991 2 H"},
            {"SR_DosCreateNPipe('h', 'no pipe') SR_DosOpenMutexSem('h', '\\SEM32\\NONE') h", "3 187 H"},
            {"SR_DosRead(77, 'a') SR_DosWrite(-1, 'a') SR_DosPostEventSem(77) SR_DosRequestMutexSem(0)",
             "6 6 6 6"},
            {"SR_DosCreateMutexSem('no name', '\\SEM32\\M') SR_DosCreateMutexSem('h', '\\SEM32\\M')",
             "9997 285"}});
}

TEST(Speech, AScriptThatWaitsCanBeHalted) {
    const struct {
        const char* wait;
        bool isHandled = false;
    } cases[] = {
        {"call SR_DosSleep 1000000"},
        {"signal on halt; call SR_DosSleep 1000000; exit; halt:", true},
        {"signal on halt; call SR_VioSay ''; call SR_DosSleep 1000000; exit; halt:", true},
        // The interpreter must wait for the end of the clause. Otherwise the description of the condition
        // does not begin with "SIG".
        {"signal on halt; pull; exit; halt: if left(condition('D'), 3) \\= 'SIG' then exit", true},
        {"call SR_DosCreateNPipe 'p', '\\PIPE\\HALT'; call SR_DosConnectNPipe p"},
        {"call SR_DosCreateEventSem 'e', '\\SEM32\\HALT'; call SR_DosWaitEventSem e"},
        {"pull"},
    };
    std::signal(SIGHUP, SIG_DFL); // even if nohup has started the tests
    for (const auto& [wait, isHandled] : cases)
        for (const int signal : {SIGINT, SIGTERM, SIGHUP}) {
            RexxScript script(kLoad + "say 'ready'\n" + wait + "\nsay 'at the end'");
            ASSERT_EQ(script.Line(), "ready");
            AwaitSleep(script.Process());
            kill(script.Process(), signal);
            const std::string rest = script.Finish();
            EXPECT_EQ(rest.find("at the end") != rest.npos, isHandled) << wait << signal << rest;
        }
}

TEST(Speech, NohupKeepsAScriptRunningWhenTheTerminalIsClosed) {
    std::signal(SIGHUP, SIG_IGN);
    RexxScript script(kLoad + "say 'ready'; call SR_DosSleep 200; say 'done'");
    std::signal(SIGHUP, SIG_DFL);
    ASSERT_EQ(script.Line(), "ready");
    kill(script.Process(), SIGHUP);
    EXPECT_EQ(script.Finish(), "done\n");
}

TEST(Speech, EventsAndFiles) {
    std::ofstream(*platform::HostPath("C:\\DATA")) << "abc";
    Expect({{"SR_DosCreateEventSem('e', '\\SEM32\\E') SR_DosWaitEventSem(e, 1)", "0 640"},
            {"SR_DosPostEventSem(e) SR_DosPostEventSem(e) SR_DosWaitEventSem(e)", "0 299 0"},
            {"SR_DosResetEventSem(e, 'posts.e') posts.e SR_DosResetEventSem(e)", "0 2 300"},
            {"SR_DosOpen('f', 'c:\\data') SR_DosWrite(f, copies('00'x, 1500)) SR_DosResetBuffer(f)", "0 0 0"},
            {"SR_DosClose(f) SR_DosOpen('f', 'c:\\data')", "0 0"},
            {"SR_DosRead(f, 'a') SR_DosRead(f, 'b') length(a) length(b)", "0 0 1024 476"}});
}

TEST(Speech, TheFirstHandlesAreInputOutputAndErrors) {
    RexxScript script(kLoad + R"(
        codes = SR_DosRead(0, 'line') SR_DosWrite(1, 'out:'line) SR_DosWrite(2, 'error:'line)
        say codes SR_DosClose(2) SR_DosWrite(2, 'gone') SR_DosWrite(1, '')
        say 'more')");
    script.Tell("told");
    EXPECT_EQ(script.Finish(), "out:told\nerror:told\n0 0 0 0 6 0\nmore\n");
}

TEST(Speech, TwoScriptsTalkOverAPipe) {
    RexxScript server(kLoad + R"(
        say SR_DosCreateNPipe('p', '\PIPE\TALK') SR_DosTransactNPipe('other', '\PIPE\OTHER')
        say SR_DosConnectNPipe(p); pull
        say SR_DosPeekNPipe(p, 'seen') seen SR_DosRead(p, 'data') SR_DosWrite(p, reverse(data)); pull
        say SR_DosRead(p, 'data') length(data) SR_DosWrite(p, 'late') SR_DosDisConnectNPipe(p) SR_DosClose(p))");
    ASSERT_EQ(server.Line(), "0 0");
    RexxScript client(kLoad + R"(
        say SR_DosWaitNPipe('\pipe\talk') SR_DosOpen('p', '\pipe\talk') SR_DosWrite(p, xrange())
        say SR_DosRead(p, 'data') (data == reverse(xrange()))
        say SR_DosSetNPHState(p, 32768) SR_DosQueryNPHState(p, 'state') state % 32768 SR_DosRead(p, 'data')
        pull)");
    EXPECT_EQ(server.Line(), "0");
    EXPECT_EQ(client.Line(), "0 0 0");
    server.Tell("");
    EXPECT_EQ(server.Line(), "0 3 256 0 0 0");
    EXPECT_EQ(client.Line(), "0 1");
    EXPECT_EQ(client.Line(), "0 0 1 232");
    client.Kill();
    EXPECT_EQ(server.Finish(), "0 0 109 0 0\n");
}

TEST(Speech, AMutexOutlivesItsOwner) {
    RexxScript owner(kLoad + "say SR_DosCreateMutexSem('m', '\\SEM32\\LOCK') SR_DosRequestMutexSem(m); pull");
    ASSERT_EQ(owner.Line(), "0 0");
    RexxScript waiter(kLoad + R"(
        say SR_DosOpenMutexSem('m', '\SEM32\LOCK') SR_DosRequestMutexSem(m, 1) SR_DosReleaseMutexSem(m)
        say SR_DosQueryMutexSem(m, 'process', 'thread', 'count') process count
        say SR_DosRequestMutexSem(m, 0, 'no time-out') SR_DosReleaseMutexSem(m) SR_DosCloseMutexSem(m))");
    EXPECT_EQ(waiter.Line(), "0 640 288");
    EXPECT_EQ(waiter.Line(), "0 " + std::to_string(owner.Process()) + " 1");
    owner.Kill();
    EXPECT_EQ(waiter.Finish(), "105 0 0\n");
}

TEST(Speech, SaysOnTheScreen) {
    setenv("VIO_SCRIPT", "/dev/stdin", 1);
    RexxScript script(kLoad + R"(
        codes = SR_VioSay('gone', 20, 0) SR_VioCls() SR_VioSay('beyond', 25, 0) SR_VioSay('cut here', 24, 77)
        codes = codes SR_VioSay('0123456789', 24, 5)
        call SR_VioSay codes)");
    unsetenv("VIO_SCRIPT");
    script.Tell("dump -");
    EXPECT_EQ(script.Finish(), std::string(21, '\n') + std::string(77, ' ') +
                                   "cut\n     0123456789\n     0 0 358 0 0\n\ncursor 24 5\n");
}

} // namespace
