// Runs REXX scripts from a test, each by the program `rexx` in a process of its own.
//
//     EXPECT_EQ(RunScript("say 1 + 1"), "2\n");
//
//     RexxScript server("...");    EXPECT_EQ(server.Line(), "ready");    ...    server.Finish()
//
// The scripts inherit the environment and the drive C: of the test, and so its data. See OwnMachine in
// platform/control/processes/test_process.h.
#pragma once

#include "platform/control/files/drives.h"

#include <gtest/gtest.h>

#include <csignal>
#include <fcntl.h>
#include <sys/mman.h>
#include <sys/prctl.h>
#include <sys/wait.h>
#include <unistd.h>

class RexxScript {
public:
    explicit RexxScript(const std::string& source, const std::string& arguments = "") {
        const int file = memfd_create("script", MFD_CLOEXEC);
        EXPECT_EQ(write(file, source.data(), source.size()), ssize_t(source.size()));
        int input[2], output[2];
        EXPECT_EQ(pipe2(input, O_CLOEXEC) | pipe2(output, O_CLOEXEC), 0);
        const std::string data = "VELLIXA_DATA=" + platform::FindDrive('C')->folder;
        const std::string path = "/proc/self/fd/" + std::to_string(file);
        if ((process_ = fork()) == 0) {
            prctl(PR_SET_PDEATHSIG, SIGKILL);
            dup2(input[0], STDIN_FILENO);
            dup2(output[1], STDOUT_FILENO);
            dup2(output[1], STDERR_FILENO);
            fcntl(file, F_SETFD, 0);
            execlp("env", "env", data.c_str(), PROGRAMS "/rexx", path.c_str(), arguments.c_str(), nullptr);
            _exit(127);
        }
        for (int end : {file, input[0], output[1]}) close(end);
        input_ = input[1];
        output_ = fdopen(output[0], "r");
    }
    RexxScript(const RexxScript&) = delete;
    ~RexxScript() {
        Kill();
        fclose(output_);
    }

    // Waits for the next line that the script prints, including error messages, and returns it.
    std::string Line() { return ReadUpTo('\n'); }
    void Tell(const std::string& line) { dprintf(input_, "%s\n", line.c_str()); }

    // Closes the script's input, waits for its end, and returns the rest of its output.
    std::string Finish() {
        close(input_);
        const std::string rest = ReadUpTo(EOF);
        int status = 0;
        waitpid(process_, &status, 0);
        process_ = 0;
        exitCode_ = WIFEXITED(status) ? WEXITSTATUS(status) : -1;
        return rest;
    }
    void Kill() {
        if (process_ > 0 && kill(process_, SIGKILL) == 0) Finish();
    }
    int ExitCode() const { return exitCode_; } // -1 if a signal has ended the script
    pid_t Process() const { return process_; }

private:
    std::string ReadUpTo(int end) {
        std::string text;
        for (int c; (c = fgetc(output_)) != EOF && c != end;) text += char(c);
        return text;
    }

    pid_t process_ = 0;
    int input_ = -1, exitCode_ = -1;
    FILE* output_ = nullptr;
};

// The script must end with the exit code 0.
inline std::string RunScript(const std::string& source, const std::string& arguments = "") {
    RexxScript script(source, arguments);
    const std::string said = script.Finish();
    EXPECT_EQ(script.ExitCode(), 0) << said;
    return said;
}
