// Attributes through copies, moves and deletions, and drives that fill up.
#include "platform/attributes/attributes.h"

#include "platform/attributes/file_operations.h"
#include "platform/control/test_process.h"
#include "platform/control/volumes.h"

#include <fstream>

using namespace platform;

namespace {

void Make(const char* path, size_t size = 0) { std::ofstream(*HostPath(path)) << std::string(size, 'x'); }

TEST(Attributes, GoWhereTheFileGoes) {
    ASSERT_EQ(DosCreateDir("C:\\A") + DosCreateDir("C:\\A\\B") + DosCreateDir("C:\\A B"), NO_ERROR);
    const std::string large(60000, '\0');
    for (const char* path : {"C:\\A\\B\\file", "C:\\A B\\file"}) {
        Make(path);
        ASSERT_EQ(SetAttributeData(path, ".Icon", EAT_ICON, large), NO_ERROR);
    }
    EXPECT_EQ(DosCopy("C:\\A", "C:\\A\\B\\inside", 0), ERROR_ACCESS_DENIED);
    EXPECT_EQ(DosCopy("C:\\A", "C:\\Copy", 0) + DosMove("C:\\A", "C:\\Moved") +
                  DosMove("C:\\Moved", "C:\\MOVED"),
              NO_ERROR);
    EXPECT_EQ(DosMove("C:\\Copy", "C:\\moved"), ERROR_ACCESS_DENIED);
    for (const char* path : {"C:\\copy\\b\\FILE", "C:\\Moved\\B\\file", "C:\\A B\\file"})
        EXPECT_TRUE(AttributeData(path, ".ICON") == large) << path;

    Make("C:\\plain");
    EXPECT_EQ(DosCopy("C:\\plain", "C:\\A B\\file", DCPY_EXISTING) + DosDelete("C:\\Copy\\B\\file"),
              NO_ERROR);
    EXPECT_EQ(SetAttribute("C:\\Copy\\B\\file", "A", "value"), ERROR_FILE_NOT_FOUND);
    Make("C:\\Copy\\B\\file");
    EXPECT_EQ(AttributeData("C:\\A B\\file", ".ICON") + AttributeData("C:\\Copy\\B\\file", ".ICON"), "");
    EXPECT_EQ(DeleteTree("C:\\"), ERROR_ACCESS_DENIED);
}

// A process reads the machine's settings once, so a new one has to do it.
const Role& diskette = Role::Define("diskette", [] {
    EXPECT_FALSE(QueryVolume('B')->ready);
    Make("C:\\big", 600);
    EXPECT_EQ(DosCopy("C:\\big", "A:\\one", 0), NO_ERROR);
    EXPECT_EQ(DosCopy("C:\\big", "A:\\two", 0), ERROR_DISK_FULL);
    FileHandle file = 0;
    size_t done = 0;
    const std::string bytes(300, 'x');
    EXPECT_EQ(OpenFile("A:\\three", Access::Create, &file) + WriteFile(file, bytes.data(), 300, &done), 0);
    EXPECT_EQ(WriteFile(file, bytes.data(), 300, &done), ENOSPC);
    const Volume volume = *QueryVolume('a');
    EXPECT_TRUE(volume.removable && volume.label == "MY DISK" && volume.freeBytes == 100);
    return int(testing::Test::HasFailure());
});

TEST(Drives, AreConfiguredAndFillUp) {
    ASSERT_EQ(DosCreateDir("C:\\disk one"), NO_ERROR);
    std::ofstream(*HostPath("C:\\MACHINE.CFG"))
        << "drive A disk one\nA size 1000\nA label MY DISK\nA removable\ndrive B gone\n";
    EXPECT_EQ(Role::Finish(diskette.Start()).codeResult, 0u);
}

} // namespace
