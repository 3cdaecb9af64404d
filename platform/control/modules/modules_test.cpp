#include "platform/control/modules/modules.h"

#include "platform/control/files/files.h"
#include "platform/control/files/whole_file.h"

#include <gtest/gtest.h>

using namespace platform;

namespace {

std::string Text(Resource resource) {
    return std::string(static_cast<const char*>(resource.data), resource.size);
}

TEST(Modules, AreLoadedByNameWithTheirResources) {
    EXPECT_EQ(ReadResource("SAMPLE.DLL", 9, 1, 6), "hello\n");
    EXPECT_EQ(ReadResource("SAMPLE.DLL", 2305, 1, 9), std::string("\0\1\2\377", 4));
    EXPECT_EQ(ReadResource("SAMPLE.DLL", 9, 1, 5) + ReadResource("SAMPLE.DLL", 9, 3, 9), "");
    EXPECT_EQ(FindModule("sample"), nullptr) << "reading must not load it";
    Module* sample = LoadModule("SAMPLE.DLL");
    ASSERT_NE(sample, nullptr);
    const std::string path = ModulePath(sample);
    EXPECT_TRUE(FileExists(path));
    EXPECT_EQ(FindModule("sample"), sample);
    EXPECT_EQ(LoadModule(path), sample);
    EXPECT_EQ(LoadModule(path.substr(0, path.rfind('\\') + 1) + "Sample.Dll"), sample);

    EXPECT_EQ(Text(FindResource(sample, 9, 1)), "hello\n");
    EXPECT_EQ(Text(FindResource(sample, 2305, 1)), std::string("\0\1\2\377", 4));
    EXPECT_FALSE(FindResource(sample, 9, 3));
    EXPECT_FALSE(FindResource(sample, 10, 1));

    auto length = reinterpret_cast<int (*)(int)>(ModuleEntry(sample, "SampleLength"));
    ASSERT_NE(length, nullptr);
    EXPECT_EQ(length(1), 6);
    EXPECT_EQ(ModuleEntry(sample, 7), reinterpret_cast<void*>(length));
    EXPECT_EQ(ModuleEntry(sample, 8), nullptr);
    EXPECT_EQ(ModuleEntry(sample, "None"), nullptr);
}

// Damages each byte of the ELF header, because ReadResource also reads untrusted files.
TEST(Modules, GiveTheirResourcesOnlyFromASoundFile) {
    const std::string sample = ReadWholeFile(ModulePath(LoadModule("sample")), 1 << 24);
    ASSERT_FALSE(sample.empty());
    std::string path;
    ASSERT_EQ(MakeTemporaryFile("", "cut", &path), 0);
    const size_t header = 64;
    for (size_t at = 0; at < header; at++) { // the header has the offsets and lengths of the tables
        std::string damaged = sample;
        damaged[at] = char(~damaged[at]);
        ASSERT_EQ(ReplaceWholeFile(path, damaged), 0);
        const std::string read = ReadResource(path, 9, 1, 100);
        EXPECT_TRUE(read.empty() || read == "hello\n") << at;
    }
    for (size_t part = 0; part < 8; part++) {
        ASSERT_EQ(ReplaceWholeFile(path, sample.substr(0, sample.size() * part / 8)), 0);
        EXPECT_EQ(ReadResource(path, 9, 1, 100), "") << part;
    }
    RemoveFile(path);
}

TEST(Modules, MayBeMissingOrBroken) {
    for (const char* name :
         {"nosuch", "NOSUCH.DLL", "Z:\\none\\sample.dll", "Y:\\sample.dll", "..\\sample", "", "\\"}) {
        std::string failure;
        EXPECT_EQ(LoadModule(name, &failure), nullptr) << name;
        EXPECT_NE(failure, "") << name;
        EXPECT_EQ(FindModule(name), nullptr) << name;
    }
    std::string path, failure;
    ASSERT_EQ(MakeTemporaryFile("", "broken", &path), 0);
    EXPECT_EQ(LoadModule(path, &failure), nullptr);
    EXPECT_NE(failure.find("broken"), failure.npos) << failure;
    RemoveFile(path);
}

} // namespace
