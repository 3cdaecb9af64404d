// Runs scripts that have NETRXFN loaded, each test on a new machine. Most scripts are transcripts:
//
//     g.name = 'staff'
//     NetAdd(70, 'g', '')                                   => 0
//     NetGetInfo(70, 'x', '', 'staff') Show('0 name')       => 0 2|STAFF
//
// A line with "=>" contains an expression and its expected value. Any other line is plain REXX. The stem X is
// dropped before each expression. testdata/prelude.cmd defines routines for transcripts, and the
// abbreviations in expected values.
#pragma once

#include "platform/rexx/test_rexx.h"

#include <filesystem>
#include <fstream>
#include <sstream>

class Lan : public testing::Test {
protected:
    void SetUp() override {
        top = std::filesystem::temp_directory_path() / "lanXXXXXX";
        ASSERT_TRUE(mkdtemp(top.data()));
        setenv("CUPS_SERVER", (top + "/no-printers").c_str(), 1);
        setenv("TZ", "CET-1", 1);
        UseMachine("one");
    }
    void TearDown() override { std::filesystem::remove_all(top); }

    void UseMachine(const std::string& name) {
        data = top + '/' + name;
        for (const char* folder : {"/DOCS/SUB/DEEP", "/APPS"})
            std::filesystem::create_directories(data + folder);
        Write("DOCS/A.TXT", "alpha");
        Write("DOCS/B.TXT", "beta");
        platform::MapDrive('C', {data});
    }

    static std::string Contents(const std::string& hostPath) {
        std::ostringstream bytes;
        bytes << std::ifstream(hostPath, std::ios::binary).rdbuf();
        return bytes.str();
    }
    std::string Read(const std::string& name) const { return Contents(data + '/' + name); }
    void Write(const std::string& name, const std::string& bytes) const {
        std::ofstream(data + '/' + name, std::ios::binary) << bytes;
    }

    // Returns the REXX script for a transcript. The script reports only wrong values.
    static std::string Script(const std::string& transcript) {
        const auto quoted = [](const std::string& text) {
            std::string literal = "'";
            for (const char c : text) literal.append(c == '\'' ? 2 : 1, c);
            return literal + "'";
        };
        std::string source = "call Begin;";
        std::istringstream lines(transcript);
        for (std::string line; std::getline(lines, line); source += line + '\n')
            if (const size_t arrow = line.find(" => "); arrow != line.npos)
                line = "call Expect " + quoted(line.substr(0, arrow)) + ", " + quoted(line.substr(arrow + 4));
        return source + "exit\n" + Contents(TEST_FILES "/prelude.cmd");
    }

    static void Play(const std::string& transcript) { EXPECT_EQ(RunScript(Script(transcript)), ""); }
    static void PlayFile(const std::string& name) {
        const std::string transcript = Contents(TEST_FILES "/" + name + ".txt");
        ASSERT_NE(transcript, "");
        Play(transcript);
    }

    // Runs a transcript as another user. Returns the output of `logon` and of the script.
    std::string PlayAs(const std::string& user, const std::string& password,
                       const std::string& transcript) const {
        Write("script.cmd", Script(transcript));
        const std::string command = "echo " + password + " | VELLIXA_DATA=" + data +
                                    " " SHELL_PROGRAMS "/logon " + user + " " SHELL_PROGRAMS "/rexx " + data +
                                    "/script.cmd >" + top + "/said 2>&1";
        const bool hasFailed = system(command.c_str()) != 0;
        return Contents(top + "/said") + (hasFailed ? "failed" : "");
    }

    // The folder of the test, and drive C: of the current machine, as paths of the host.
    std::string top, data;
};
