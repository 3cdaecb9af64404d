// Helpers for tests of the desktop's console tools. Each test starts with a new desktop.
#pragma once

#include "platform/attributes/file_operations.h"
#include "platform/control/files/stored_file.h"
#include "platform/control/processes/test_process.h"
#include "platform/control/text/code_page.h"
#include "platform/desktop/objects.h"
#include "platform/profile/profile.h"

#include <fstream>
#include <sys/wait.h>

struct ToolRun {
    int exitCode;
    std::string output; // standard output and standard error, in UTF-8

    testing::AssertionResult Says(const std::string& text) const {
        return testing::AssertionResult(output.find(text) != output.npos) << "no \"" << text << "\" in:\n"
                                                                          << output;
    }
};

inline std::string Host(const std::string& path) { return *platform::HostPath(path); }

inline std::string Contents(const std::string& path) {
    std::ifstream file(Host(path), std::ios::binary);
    return {std::istreambuf_iterator<char>(file), {}};
}

inline void Put(const std::string& path, const std::string& bytes) {
    std::filesystem::create_directories(std::filesystem::path(Host(path)).parent_path());
    std::ofstream(Host(path), std::ios::binary) << bytes;
}

// Runs `command` in the host's shell, in the root folder of drive C:. `keys` is its standard input.
inline ToolRun RunTool(const std::string& command, const std::string& keys = "") {
    const std::string line = "cd '" + Host("C:\\") + "' && printf %s '" + keys +
                             "' | env -u HOME -u PM_SESSION VELLIXA_DATA=\"$PWD\" PATH=" SHELL_PROGRAMS
                             ":\"$PATH\" "
                             "timeout 100 env " +
                             command + " 2>&1";
    FILE* pipe = popen(line.c_str(), "re");
    ToolRun run;
    for (int c; (c = fgetc(pipe)) != EOF;) run.output += char(c);
    run.exitCode = WEXITSTATUS(pclose(pipe));
    return run;
}

// Creates an object, or reports a test failure. `title` and `setup` are in UTF-8.
inline HOBJECT Create(const char* className, const std::string& title, const std::string& setup = "",
                      const char* location = "<WP_DESKTOP>") {
    const HOBJECT object = WinCreateObject(className, platform::FromUtf8(title).c_str(),
                                           platform::FromUtf8(setup).c_str(), location, CO_FAILIFEXISTS);
    EXPECT_TRUE(object) << className << " " << setup;
    return object;
}

class ToolTest : public testing::Test {
protected:
    static constexpr char kUserProfile[] = "C:\\OS2\\OS2.INI", kSystemProfile[] = "C:\\OS2\\OS2SYS.INI";

    void SetUp() override { unsetenv("HOME"); }

    void TearDown() override {
        LoseProfiles();
        for (const char* file : {"C:\\OS2\\FOREIGN.TXT", "C:\\OS2\\STARTED.DAT"})
            platform::RemoveStoredFile(file);
        for (const platform::FolderEntry& entry : platform::FolderEntries("C:\\"))
            if (entry.name != "OS2") platform::DeleteTree("C:\\" + entry.name);
        for (const platform::FolderEntry& entry : platform::FolderEntries("C:\\OS2"))
            if (entry.name.starts_with("OS2") || entry.name == "DLL")
                platform::DeleteTree("C:\\OS2\\" + entry.name);
        // Also deletes the good copies of the profiles, from which the next test would restore them.
        for (const char* file : {kUserProfile, kSystemProfile}) platform::RemoveStoredFile(file);
    }

    // Deletes the desktop's profiles, and creates new ones. Writing an entry makes this process notice that
    // the old files are gone.
    static void LoseProfiles() {
        platform::LeaveDesktop();
        for (const char* file : {kUserProfile, kSystemProfile}) platform::RemoveStoredFile(file);
        for (HINI profile : {HINI_USERPROFILE, HINI_SYSTEMPROFILE})
            PrfWriteProfileString(profile, "Test", "New", "Y");
    }
};
