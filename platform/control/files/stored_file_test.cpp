/*
 * Damages a stored file or its hidden copy on a temporary drive C, and checks what ReadStoredFile
 * returns, which files it leaves and what TakeNewsOfDamage reports. The fixture maps the drive to
 * a fresh host folder, so Put and Get reach the bytes directly, past the functions under test.
 * TakeNewsOfDamage also deletes the reports, so each check sees only those since the one before.
 */
#include "platform/control/files/stored_file.h"

#include "platform/control/files/drives.h"

#include <filesystem>
#include <fstream>
#include <gtest/gtest.h>

using namespace platform;
namespace fs = std::filesystem;

namespace {

constexpr char kPath[] = "C:\\OS2\\A.DAT";
constexpr size_t kLimit = 100'000;

class StoredFile : public testing::Test {
protected:
    StoredFile() {
        std::string pattern = fs::temp_directory_path() / "storedXXXXXX";
        top_ = mkdtemp(pattern.data());
        MapDrive('C', {top_});
        fs::create_directory(top_ / "OS2");
    }
    ~StoredFile() override {
        UnmapDrive('C');
        fs::remove_all(top_);
    }
    static fs::path Host(const std::string& path) { return *HostPath(path); }
    static std::string Get(const std::string& path) {
        std::ifstream in(Host(path), std::ios::binary);
        return std::string(std::istreambuf_iterator<char>(in), {});
    }
    static void Put(const std::string& path, std::string_view bytes) {
        std::ofstream(Host(path), std::ios::binary) << bytes;
    }
    static bool IsWholeText(std::string_view bytes) { return bytes.ends_with("end"); }
    static std::string Read() {
        std::string bytes;
        return ReadStoredFile(kPath, kLimit, IsWholeText, &bytes) ? "(error)" : bytes;
    }

    fs::path top_;
};

TEST_F(StoredFile, GoesBackToItsLastGoodStateAndSaysSo) {
    const std::string good = std::string(10'000, 'x') + "end";
    std::string page = good;
    // The bytes 4096 to 8191 become zeros, but the text still ends with "end". IsWholeText accepts
    // it, and only the comparison with the copy reveals the loss.
    page.replace(4096, 4096, 4096, '\0');
    ASSERT_EQ(WriteStoredFile(kPath, good), 0);
    int kept = 0;
    for (const std::string& damaged :
         {page, good.substr(0, 5000), std::string(), std::string(10'003, '\0')}) {
        Put(kPath, damaged);
        EXPECT_EQ(Read(), good);
        const std::string aside = kPath + (".damaged" + std::to_string(++kept));
        EXPECT_EQ(Get(aside), damaged);
        EXPECT_EQ(Get(kPath), good);
        EXPECT_EQ(TakeNewsOfDamage(), (std::vector<Damage>{{kPath, aside, true}}));
    }
    fs::remove(Host(kPath));
    EXPECT_EQ(Read(), good);
    EXPECT_EQ(TakeNewsOfDamage(), (std::vector<Damage>{{kPath, "", true}}));
    // The read before has put the file back, so there is nothing left to report.
    EXPECT_EQ(Read(), good);
    EXPECT_TRUE(TakeNewsOfDamage().empty());
}

TEST_F(StoredFile, ADamagedOrOlderCopyChangesNothing) {
    ASSERT_EQ(WriteStoredFile(kPath, "old end"), 0);
    Put(kPath, "a newer end"); // as if the process was killed before it wrote the copy
    EXPECT_EQ(Read(), "a newer end");
    // As long as the real copy: 7 bytes of text, 4 of the mark and 4 of the CRC.
    Put("C:\\OS2\\.A.DAT.good", std::string(15, '\0'));
    EXPECT_EQ(Read(), "a newer end");
    EXPECT_TRUE(TakeNewsOfDamage().empty());

    Put(kPath, "a newer");
    EXPECT_EQ(Read(), "a newer"); // the intact part, which the caller has to save
    EXPECT_EQ(TakeNewsOfDamage(), (std::vector<Damage>{{kPath, "C:\\OS2\\A.DAT.damaged1", false}}));
    // The damaged file was renamed and has no copy, so now it is simply missing.
    EXPECT_EQ(Read(), "(error)");
}

} // namespace
