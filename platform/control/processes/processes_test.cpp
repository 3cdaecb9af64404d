/*
 * Runs real programs, signals and file replacements on a temporary drive C, and checks the results
 * that come back. Code that must run in a process of its own is a Role, defined at namespace scope
 * so that it is registered before the tests start. A role reports through its exit code, the
 * signal that ended it, or a file on drive C. The files stay there between tests, so each test
 * uses its own names. The last test stays in this process and checks the order in which exception
 * handlers are called.
 */
#include "platform/control/arguments.h"
#include "platform/control/descriptor.h"
#include "platform/control/processes/faults.h"
#include "platform/control/processes/test_process.h"

#include <algorithm>
#include <fcntl.h>
#include <fstream>
#include <sys/mman.h>
#include <unistd.h>

using namespace platform;

namespace {

namespace fs = std::filesystem;

// The path must be on a mapped drive, because the result of HostPath is not checked. A missing
// file gives an empty text.
std::string Contents(const char* path) {
    std::ifstream file(*HostPath(path));
    return {std::istreambuf_iterator<char>(file), {}};
}

TEST(Processes, ATailIsCutIntoWordsAndQuotingUndoesThat) {
    using Words = std::vector<std::string>;
    EXPECT_EQ(SplitTail("/h  /o "), (Words{"/h", "/o"}));
    // Quotes may begin inside a word, and an empty pair makes an empty word. A backslash is an
    // ordinary character unless a quote follows, so x\\y keeps both.
    EXPECT_EQ(SplitTail(R"("C:\a b\c.pdf" "" x\\y a"b c"d \")"),
              (Words{R"(C:\a b\c.pdf)", "", R"(x\\y)", "ab cd", "\""}));
    for (const char* word : {"", "a b", R"(C:\dir\)", R"(a\"b\\")", "$(x);`y`"})
        EXPECT_EQ(SplitTail(QuotedArgument(word) + " z"), (Words{word, "z"}));
}

TEST(Processes, AProgramGetsItsHandlesAndEnvironmentAndGivesItsResult) {
    StandardHandles handles;
    FileHandle feed = 0;
    size_t done = 0;
    ASSERT_EQ(DosCreatePipe(&handles.input, &feed), NO_ERROR);
    ASSERT_EQ(OpenFile("C:\\OUT", Access::Create, &handles.output), 0);
    // The two bytes fit into the pipe's buffer, so this does not block although nobody reads yet.
    // The newline ends the shell's `read`, so `feed` can stay open.
    WriteFile(feed, "Y\n", 2, &done);
    // No other open file is passed on, not even one that has no O_CLOEXEC.
    const Descriptor own(fcntl(STDIN_FILENO, F_DUPFD, 50));
    // The shell exits with 7 only if descriptor `own` does not exist in it. It prints "Y" from the
    // pipe and "es" from B, and PM_SCRIPT must add nothing.
    const std::string block = ArgumentBlock("SH", R"(-c "read a; echo $a$B$PM_SCRIPT; test -e /proc/$$/fd/)" +
                                                      std::to_string(*own) + R"( || exit 7")");
    RESULTCODES result;
    // The literal "B=es\0" has a second null character at its end, which closes the environment
    // block.
    ASSERT_EQ(DosExecPgm(nullptr, 0, EXEC_SYNC, block.c_str(), "B=es\0", &result, "SH.EXE", &handles),
              NO_ERROR);
    EXPECT_EQ(std::pair(result.codeTerminate, result.codeResult), std::pair(uint32_t(TC_EXIT), 7u));
    EXPECT_EQ(Contents("C:\\OUT"), "Yes\n");
    for (FileHandle file : {feed, handles.input, handles.output}) CloseFile(file);
}

// Passes on the exit code of its own child, so the 7 travels from the shell through this role to
// the test.
const Role& parent = Role::Define("parent", [] {
    RESULTCODES result;
    DosExecPgm(nullptr, 0, EXEC_SYNC, ArgumentBlock("sh", "-c \"exit 7\"").c_str(), nullptr, &result, "sh");
    return int(result.codeResult);
});

TEST(Processes, AProgramGetsExitCodesEvenIfItsOwnParentIgnoresThem) {
    // An ignored signal stays ignored in a started program, so the role begins in this state. The
    // default is restored before Finish, since this process needs the exit code of the role.
    std::signal(SIGCHLD, SIG_IGN);
    const PID child = parent.Start();
    std::signal(SIGCHLD, SIG_DFL);
    EXPECT_EQ(Role::Finish(child).codeResult, 7u);
}

TEST(Processes, EachReasonNotToStartHasItsCode) {
    std::ofstream(*HostPath("C:\\PLAIN.EXE")) << "echo";
    std::ofstream(*HostPath("C:\\TEXT.EXE")) << "echo";
    fs::permissions(*HostPath("C:\\TEXT.EXE"), fs::perms::owner_all);
    const fs::path before = fs::current_path();
    const std::string path = getenv("PATH");
    // Both the current directory and the "." in PATH now lead to TEXT.EXE, so a search of either
    // would find it. They apply to the whole process and are restored below for the other tests.
    fs::current_path(*HostPath("C:\\"));
    setenv("PATH", (".:" + path).c_str(), 1);
    // PLAIN.EXE lacks the permission to execute. TEXT.EXE has it, but its content is no program.
    // The name C:\text finds it by the added extension and without regard to case.
    const std::pair<const char*, APIRET> cases[] = {
        {"C:\\NONE.EXE", ERROR_FILE_NOT_FOUND},
        {"TEXT.EXE", ERROR_FILE_NOT_FOUND}, // it is in the current directory, which is not searched
        {"C:\\NONE\\A.EXE", ERROR_PATH_NOT_FOUND},
        {"C:\\PLAIN.EXE", ERROR_ACCESS_DENIED},
        {"C:\\text", ERROR_BAD_FORMAT}};
    for (const auto& [program, code] : cases) {
        RESULTCODES result;
        char failed[64];
        EXPECT_EQ(DosExecPgm(failed, sizeof failed, EXEC_ASYNC, nullptr, nullptr, &result, program), code);
        EXPECT_STREQ(failed, program);
    }
    setenv("PATH", path.c_str(), 1);
    fs::current_path(before);
}

const Role& toldToEnd = Role::Define("toldToEnd", [] {
    // This routine was added first and runs last. It appends to the file, while the other one
    // overwrites it, so the text "last,3" proves the order. The 3 is TC_KILLPROCESS.
    DosExitList(EXLST_ADD,
                [](uint32_t reason) { std::ofstream(*HostPath("C:\\END"), std::ios::app) << reason; });
    DosExitList(EXLST_ADD, [](uint32_t) { std::ofstream(*HostPath("C:\\END")) << "last,"; });
    kill(getpid(), SIGTERM);
    for (;;) pause();
    return 0;
});

TEST(Processes, OnlyOursAreListedAndEnded) {
    RESULTCODES result;
    ASSERT_EQ(DosExecPgm(nullptr, 0, EXEC_ASYNCRESULT, ArgumentBlock("sleep", "100").c_str(), nullptr,
                         &result, "sleep"),
              NO_ERROR);
    const PID child = result.codeTerminate;
    std::vector<ProcessInfo> list;
    DosQuerySysState(&list);
    // The list has this process and the sleeping child, and only the child has this process as its
    // parent.
    EXPECT_EQ(list.size(), 2u);
    EXPECT_EQ(std::ranges::count(list, CurrentProcess(), &ProcessInfo::parent), 1);
    EXPECT_EQ(DosWaitChild(child, false, &result), ERROR_CHILD_NOT_COMPLETE);
    EXPECT_EQ(DosKillProcess(DKP_PROCESS, child), NO_ERROR);
    EXPECT_EQ(Role::Finish(child).codeTerminate, TC_KILLPROCESS);
    // The child is a stranger now, because Finish has fetched its result and removed it from the
    // list.
    for (PID stranger : {PID(0), PID(-1), PID(getppid()), child})
        EXPECT_EQ(DosKillProcess(DKP_PROCESS, stranger), ERROR_INVALID_PROCID);

    EXPECT_EQ(Role::Finish(toldToEnd.Start()).codeTerminate, TC_KILLPROCESS);
    EXPECT_EQ(Contents("C:\\END"), "last,3");
}

TEST(Processes, AReplacedModuleStaysForThoseWhoHaveIt) {
    std::ofstream(*HostPath("C:\\A.DLL")) << "old";
    std::ofstream(*HostPath("C:\\B.DLL")) << "new";
    // Opened before the replacement but read after it, so the "o" must come from the old file.
    std::ifstream user(*HostPath("C:\\A.DLL"));
    // The failed call must leave A.DLL unchanged, which the backup "old" confirms below.
    EXPECT_EQ(DosReplaceModule("C:\\A.DLL", "C:\\NONE.DLL", nullptr), ERROR_FILE_NOT_FOUND);
    EXPECT_EQ(DosReplaceModule("C:\\A.DLL", "C:\\B.DLL", "C:\\A.BAK"), NO_ERROR);
    EXPECT_EQ(Contents("C:\\A.DLL") + Contents("C:\\A.BAK") + char(user.get()), "newoldo");
}

TEST(Processes, AReplacedProgramKeepsItsPermissionsAndTheLinkToIt) {
    const fs::path program = *HostPath("C:\\PROGRAM"), link = *HostPath("C:\\LINK");
    for (const fs::path& file : {program, fs::path(*HostPath("C:\\NEW"))})
        std::ofstream(file) << file.filename().string();
    // A newly written file is not executable, so these permissions can only come from the old
    // program, not from NEW.
    fs::permissions(program, fs::perms::owner_all);
    fs::create_symlink("PROGRAM", link);
    EXPECT_EQ(DosReplaceModule("C:\\LINK", "C:\\NEW", nullptr), NO_ERROR);
    EXPECT_EQ(Contents("C:\\PROGRAM"), "NEW");
    EXPECT_TRUE(fs::is_symlink(link) && fs::status(program).permissions() == fs::perms::owner_all);
}

// The handlers are plain function pointers and cannot capture a local variable, so the reports are
// collected here.
std::vector<EXCEPTIONREPORTRECORD> seen;

TEST(Faults, TheInnermostHandlerIsAskedFirstAndUnwoundByAnOuterOne) {
    EXCEPTIONREGISTRATIONRECORD outer, inner;
    // Lets the program continue after a signal, but abandons the block after a fault by resuming
    // at its own record.
    outer.ExceptionHandler = [](EXCEPTIONREPORTRECORD* report, EXCEPTIONREGISTRATIONRECORD* own) -> uint32_t {
        if (report->ExceptionNum != XCPT_SIGNAL) ResumeAt(own);
        return XCPT_CONTINUE_EXECUTION;
    };
    inner.ExceptionHandler = [](EXCEPTIONREPORTRECORD* report, EXCEPTIONREGISTRATIONRECORD*) -> uint32_t {
        return seen.push_back(*report), XCPT_CONTINUE_SEARCH;
    };
    // The page allows no access, so both reading and writing cause a fault. `volatile` keeps the
    // compiler from removing the access.
    auto* page = static_cast<volatile char*>(mmap(nullptr, 1, PROT_NONE, MAP_PRIVATE | MAP_ANONYMOUS, -1, 0));
    seen.reserve(3); // a handler must not use the heap
    ASSERT_EQ(DosSetExceptionHandler(&outer), NO_ERROR);
    for (uint32_t access : {XCPT_READ_ACCESS, XCPT_WRITE_ACCESS}) {
        seen.clear();
        EXPECT_FALSE(RunResumable(&outer, [&] {
            DosSetExceptionHandler(&inner);
            DosEnterMustComplete(nullptr);
            // The signal is held back until DosExitMustComplete, so the handler has seen nothing
            // yet.
            raise(SIGINT);
            EXPECT_TRUE(seen.empty());
            DosExitMustComplete(nullptr);
            DosEnterMustComplete(nullptr); // the fault below ends this state, too
            page[1] = access == XCPT_READ_ACCESS ? page[1] : 0;
        }));
        // The state entered just before the fault has already ended, so there is nothing to leave.
        EXPECT_EQ(DosExitMustComplete(nullptr), ERROR_INVALID_FUNCTION);
        // The inner handler is called for the signal, for the fault, and once more when the outer
        // one unwinds it. The unwinding also removes it, so it cannot be unset below.
        ASSERT_EQ(seen.size(), 3u);
        EXPECT_EQ(seen[0].ExceptionNum, XCPT_SIGNAL);
        EXPECT_EQ(seen[1].ExceptionInfo[0], access);
        EXPECT_EQ(seen[1].ExceptionInfo[1], uintptr_t(page + 1));
        EXPECT_EQ(seen[2].fHandlerFlags, EH_UNWINDING);
        EXPECT_EQ(DosUnsetExceptionHandler(&inner), ERROR_INVALID_PARAMETER);
    }
    // A block that runs to its end gives true, unlike the resumed one above.
    EXPECT_TRUE(RunResumable(&outer, [] {}));
    EXPECT_EQ(DosUnsetExceptionHandler(&outer), NO_ERROR);
}

} // namespace
