/*
 * Runs short REXX scripts through the `rexx` program and compares their output and exit codes with
 * the expected ones. RunScript serves scripts that need no input and must exit with 0; a
 * RexxScript object serves tests that send lines, read single lines or expect another exit code.
 * Finish must come before ExitCode, because it collects the status of the process.
 */
#include "platform/rexx/test_rexx.h"

namespace {

TEST(Rexx, ScriptsCallALibrary) {
    // Copy returns two digits, the RexxVariable values of the read and the write: 01 is Known then
    // New, 02 is Known then BadName.
    const struct {
        const char *script, *said;
    } cases[] = {
        {"say Join('a', , '', 'b')", "a-b\n"},
        {"long = copies('00ff'x, 500); say Join(long, long) == long || long", "1\n"},
        {"a = '610062'x; i = 7; say Copy('A', 'b.i') c2x(b.7)", "01 610062\n"},
        {"b = 1; say Copy('UNSET', 'b') length(b)", "10 0\n"},
        {"a = 1; say Copy('A', 'no name')", "02\n"},
        {"say Join()", "error 40\n"},
        {"say Throw()", "error 40\n"},
        {"say Forget('Join') Forget('Copy'); say Copy('A', 'B')", "0 0\nerror 43\n"},
        {"say 'echo'('a command')", "error 43\n"},
    };
    for (const auto& [script, said] : cases) {
        // The trap turns an error into printed text, so that the script still exits with 0, as
        // RunScript demands.
        EXPECT_EQ(RunScript(std::string("signal on syntax\n"
                                        "call RxFuncAdd 'LoadSample', 'REXXSAMPLE', 'LoadSample'\n"
                                        "call LoadSample\n") +
                            script + "\nexit\nsyntax: say 'error' rc"),
                  said)
            << script;
    }
}

TEST(Rexx, TextsAreInTheCodePageInsideAndUtf8Outside) {
    // In the code page, é is 82, ü is 81 and ä is 84; 20 is the blank between them.
    RexxScript script(
        "#!/usr/bin/env rexx\r\nparse pull line\r\nsay c2x('é' arg(1) line) '82'x\r\nexit 7\r\n\x1A", "ü");
    script.Tell("ä");
    EXPECT_EQ(script.Finish(), "8220812084 é\n");
    EXPECT_EQ(script.ExitCode(), 7);
    EXPECT_EQ(RunScript("say '\x82'"), "é\n");
    EXPECT_EQ(RunScript("\xEF\xBB\xBFsay 'é' /* – is not in the code page */"), "é\n");
}

TEST(Rexx, LinesAreReadWithoutTheirEnds) {
    RexxScript script("do 3; parse pull line; say length(line); end");
    script.Tell("one\r\n\r\ntwo");
    EXPECT_EQ(script.Finish(), "3\n0\n3\n");
}

TEST(Rexx, AScriptKnowsItsLastLine) {
    for (const char* end : {"", "\n", "\r\n"})
        EXPECT_EQ(RunScript(std::string("say sourceline() sourceline(sourceline())\n/* data */") + end),
                  "2 /* data */\n");
}

TEST(Rexx, AScriptWithoutAStatementDoesNothing) {
    for (const char* script : {"", ",", "#!/usr/bin/env rexx", "/* say 1 /* say 2 */ */\r\n;\t-- say 3"})
        EXPECT_EQ(RunScript(script), "") << script;
    EXPECT_EQ(RunScript("/* */ -- 1\nsay 2"), "2\n");
}

TEST(Rexx, AnErrorIsReportedAndFails) {
    RexxScript script("say 'one'\nsay 1 + 'a'");
    EXPECT_EQ(script.Line(), "one");
    EXPECT_NE(script.Finish().find("line 2"), std::string::npos);
    // The exit code is the low byte of -41, which is 215.
    EXPECT_EQ(script.ExitCode(), 256 - 41);
    RexxScript withoutStatement(",,");
    EXPECT_NE(withoutStatement.Finish().find("line 1"), std::string::npos);
}

TEST(Rexx, AScriptThatOpensButCannotBeReadIsAnError) {
    // Opening this file succeeds, but reading fails at offset 0, where nothing is mapped.
    const int status = system(PROGRAMS "/rexx /proc/self/mem");
    EXPECT_TRUE(WIFEXITED(status) && WEXITSTATUS(status) == 3) << status;
}

} // namespace
