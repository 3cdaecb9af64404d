// Helpers for tests that run parts of a test, the "roles", in other processes:
//
//     const Role& reader = Role::Define("reader", [] { ...; return 0; });    ...    reader.Start();
//
// Start runs the test program again, with the function of the role instead of the tests.
#pragma once

#include "platform/control/files/drives.h"
#include "platform/control/processes/processes.h"

#include <gtest/gtest.h>

#include <csignal>
#include <filesystem>
#include <sys/prctl.h>

class Role : public testing::Environment {
public:
    static const Role& Define(const char* name, int (*play)()) {
        return *static_cast<Role*>(testing::AddGlobalTestEnvironment(new Role(name, play)));
    }
    PID Start() const {
        const std::string self =
            platform::DrivePath(std::filesystem::read_symlink("/proc/self/exe").string());
        RESULTCODES result = {};
        const std::string tail = "--gtest_brief=1 --role=" + name_;
        EXPECT_EQ(DosExecPgm(nullptr, 0, EXEC_ASYNCRESULT, platform::ArgumentBlock(self, tail).c_str(),
                             nullptr, &result, self.c_str()),
                  NO_ERROR);
        return result.codeTerminate;
    }
    static RESULTCODES Finish(PID child) {
        RESULTCODES result = {~0u, ~0u};
        DosWaitChild(child, true, &result);
        return result;
    }
    static void Crash(PID child) {
        if (child) kill(pid_t(child), SIGKILL);
        Finish(child);
    }
    static bool IsPlayed(const std::string& name = "") {
        const std::vector<std::string> arguments = testing::internal::GetArgvs();
        return name.empty() ? arguments.back().starts_with("--role=") : arguments.back() == "--role=" + name;
    }

private:
    Role(const char* name, int (*play)()) : name_(name), play_(play) {}
    void SetUp() override {
        if (!IsPlayed(name_)) return;
        prctl(PR_SET_PDEATHSIG, SIGKILL);
        std::exit(play_());
    }

    std::string name_;
    int (*play_)();
};

// Gives the test program and its roles their own data folder.
class OwnMachine : public testing::Environment {
    void SetUp() override {
        if (Role::IsPlayed()) return;
        folder_ = std::filesystem::temp_directory_path() / "machineXXXXXX";
        ASSERT_TRUE(mkdtemp(folder_.data()));
        platform::MapDrive('C', {folder_});
    }
    void TearDown() override {
        std::error_code error;
        std::filesystem::remove_all(folder_, error);
    }
    std::string folder_;
};
inline const testing::Environment* const ownMachine = testing::AddGlobalTestEnvironment(new OwnMachine);

// Deletes all data in the data folder, which no other process may use.
inline void ClearMachine() {
    const std::filesystem::path drive = *platform::HostPath("C:\\");
    for (const auto& entry : std::filesystem::directory_iterator(drive))
        if (entry.path().filename() != ".run") std::filesystem::remove_all(entry);
    std::filesystem::create_directory(drive / "OS2");
}
