#include "platform/control/modules/modules.h"

#include "platform/control/files/files.h"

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
