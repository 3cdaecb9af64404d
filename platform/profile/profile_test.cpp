/*
 * Checks the profile functions against real files in a temporary folder, which is mapped as drive
 * X for one test and then deleted. The tests write through a handle, or put raw bytes past it onto
 * the disk, and compare what a handle, the file's bytes or IniFile then show. Reading through a
 * new handle matters, because an open one keeps contents in memory. The tests for damage also use
 * the list behind TakeNewsOfDamage, which is shared, so each must take its own news before the
 * next count.
 */
#include "platform/profile/profile.h"

#include "platform/control/files/drives.h"
#include "platform/control/files/stored_file.h"
#include "platform/control/last_error.h"
#include "platform/profile/changes.h"
#include "platform/profile/ini_file.h"

#include <filesystem>
#include <fstream>
#include <gtest/gtest.h>
#include <random>
#include <sys/wait.h>
#include <thread>

using namespace platform;
namespace fs = std::filesystem;

namespace {

class Profile : public testing::Test {
protected:
    // mkdtemp writes the final name into `pattern` itself, so this must be a string that can be
    // changed. Googletest creates a new fixture for each test, so each begins with an empty
    // folder.
    Profile() {
        std::string pattern = fs::temp_directory_path() / "profileXXXXXX";
        top_ = mkdtemp(pattern.data());
        MapDrive('X', {top_});
    }
    ~Profile() override {
        UnmapDrive('X');
        fs::remove_all(top_);
    }

    std::string Bytes(const char* name) {
        std::ifstream in(top_ / name, std::ios::binary);
        return std::string(std::istreambuf_iterator<char>(in), {});
    }
    void Put(const char* name, std::string_view bytes) {
        std::ofstream(top_ / name, std::ios::binary) << bytes;
    }
    // The returned length counts one final zero byte, which is cut off here. A list of names keeps
    // its own zeros: for the single application "Name", the result is "Name\0\0", 6 bytes.
    static std::string Text(HINI profile, const char* application, const char* key) {
        char text[200];
        const uint32_t length = PrfQueryProfileString(profile, application, key, "(none)", text, sizeof text);
        return std::string(text, length - 1);
    }

    fs::path top_;
};

// An INI file that was changed in place: its records are not in order and not next to their texts.
const std::string kByHand = [] {
    std::string file;
    // Appends each word with its lowest byte first, so 122 becomes the bytes 7A 00 00 00. The
    // tests below rely on this when they change a single byte of a word.
    auto put = [&](std::initializer_list<uint32_t> words) {
        for (uint32_t word : words)
            for (int i = 0; i < 4; i++) file.push_back(char(word >> 8 * i));
    };
    // The records hold each length two times, in the lower and the upper half of a word: 4 becomes
    // 0x00040004.
    auto twice = [](uint32_t length) { return length << 16 | length; };
    put({0xFFFFFFFF, 84, 122, 0, 0});                    //   0: header
    // The first word is the offset of the next key, and 0 ends the list. The length of a name
    // includes its zero byte, so "two" has 4. The last two words say that the value is 3 bytes
    // long and begins at 108.
    put({0, 0, twice(4), 104, twice(3), 108});           //  20: key "two"
    put({20, 0, twice(4), 111, twice(2), 115});          //  44: key "one", then "two"
    file.resize(84);                                     //  68: a gap
    // The second word, 44, is the offset of the first key, so "one" comes before "two" although
    // its record is farther back.
    put({0, 44, 0, twice(5), 117});                      //  84: application
    file += std::string("two\0\1\0\2one\0abName\0", 18); // 104
    return file;
}();

// Reads a text like another process would: through a new handle.
std::string TextInNewProcess(const char* path, const char* key) {
    const HINI profile = PrfOpenProfile(path);
    char text[200] = "(cannot be opened)";
    if (profile) PrfQueryProfileString(profile, "App", key, "(none)", text, sizeof text);
    PrfCloseProfile(profile);
    return text;
}

TEST_F(Profile, LoggedChangesAreReadByAllAndSurviveATornLog) {
    const HINI profile = PrfOpenProfile("X:\\A.INI"), reader = PrfOpenProfile("X:\\A.INI");
    // The check uses the other handle, which was opened before the change, so it must notice the
    // log without being reopened. No value means that the key is deleted, and the default "(none)"
    // is read.
    const auto writeLater = [&](const char* key, std::optional<std::string> value) {
        const PrfChange change = {"App", {key, value}};
        EXPECT_TRUE(PrfWriteProfileChanges(profile, {&change, 1}, PRF_SYNC_LATER));
        EXPECT_EQ(Text(reader, "App", key), value.value_or("(none)"));
    };
    ASSERT_TRUE(PrfWriteProfileString(profile, "App", "Key", "first"));
    const std::string file = Bytes("A.INI");
    for (const char* value : {"second", "thi", "third"}) writeLater("Key", value);
    writeLater("Other", "value");
    // Copied before "Other" is deleted, so the last record in this copy is the one that sets it to
    // "value".
    const std::string log = Bytes(".A.INI.log");
    writeLater("Other", std::nullopt);
    EXPECT_EQ(Bytes("A.INI"), file);

    // Simulates a power failure: a part of the log is replaced by zeros.
    for (const size_t lost : {size_t(1), size_t(20)}) {
        // Both cuts hit only the last record. It must be dropped as a whole, so "Other" is not
        // found, while "third" from the record before it is kept.
        Put(".A.INI.log", log.substr(0, log.size() - lost) + std::string(5000, '\0'));
        EXPECT_EQ(TextInNewProcess("X:\\A.INI", "Key"), "third");
        EXPECT_EQ(TextInNewProcess("X:\\A.INI", "Other"), "(none)");
    }
    // Writes while the log still ends in zeros. The new record must not end up behind them, where
    // a reader would not find it.
    const HINI next = PrfOpenProfile("X:\\A.INI");
    const PrfChange change = {"App", {"Key", "fourth"}};
    EXPECT_TRUE(PrfWriteProfileChanges(next, {&change, 1}, PRF_SYNC_LATER));
    PrfCloseProfile(next);
    EXPECT_EQ(TextInNewProcess("X:\\A.INI", "Key"), "fourth");

    // A log must be ignored if it is older than the last write of the profile's file.
    const std::string old = Bytes(".A.INI.log");
    writeLater("Key", "fifth");
    ASSERT_TRUE(PrfSyncProfile(profile));
    // Only A.INI itself is left in the folder, so the sync has also removed the log.
    EXPECT_EQ(std::distance(fs::directory_iterator(top_), {}), 1);
    // This log says "fourth", but the file already contains the later "fifth", which must win.
    Put(".A.INI.log", old);
    EXPECT_EQ(TextInNewProcess("X:\\A.INI", "Key"), "fifth");
    for (HINI each : {profile, reader}) PrfCloseProfile(each);
}

// The system's own profiles are in the folder OS2 of the boot drive.
TEST_F(Profile, GoesBackToTheLastGoodStateAfterAnyDamage) {
    MapDrive('C', {top_});
    fs::create_directory(top_ / "OS2");
    constexpr char kPath[] = "C:\\OS2\\A.INI";
    const HINI profile = PrfOpenProfile(kPath);
    // The values alone take 9900 bytes, so the file covers at least three pages of 4096 bytes, and
    // the loop below can destroy a first, a middle and a last one.
    for (int i = 0; i < 100; i++)
        ASSERT_TRUE(
            PrfWriteProfileString(profile, "App", std::to_string(i).c_str(), std::string(99, 'x').c_str()));
    const PrfChange change = {"App", {"Key", "logged"}};
    EXPECT_TRUE(PrfWriteProfileChanges(profile, {&change, 1}, PRF_SYNC_LATER));
    const std::string good = Bytes("OS2/A.INI");

    std::vector<std::string> damages = {"", good.substr(0, good.size() / 2), good.substr(0, good.size() - 1)};
    for (size_t page = 0; page < good.size(); page += 4096) {
        damages.push_back(good);
        std::fill_n(damages.back().begin() + page, std::min<size_t>(4096, good.size() - page), '\0');
    }
    damages.push_back(good);
    // The file can still be decoded after this change, so a check of its structure alone would not
    // notice the damage.
    damages.back()[good.size() - 10] ^= 1; // within a value
    // The first read must restore the file and the second must find it intact, so there is exactly
    // one piece of news per round. The logged change must outlive each restoration.
    for (const std::string& damaged : damages) {
        Put("OS2/A.INI", damaged);
        EXPECT_EQ(TextInNewProcess(kPath, "99"), std::string(99, 'x'));
        EXPECT_EQ(TextInNewProcess(kPath, "Key"), "logged");
        EXPECT_EQ(Bytes("OS2/A.INI"), good);
        ASSERT_EQ(TakeNewsOfDamage().size(), 1u);
    }
    // The damaged files are kept under numbers that begin at 1, so the second entry of `damages`
    // is in ".damaged2".
    EXPECT_EQ(Bytes("OS2/A.INI.damaged2"), damages[1]);
    fs::remove(top_ / "OS2/A.INI");
    EXPECT_EQ(TextInNewProcess(kPath, "Key"), "logged");

    // This name is so long that ".damaged1" cannot be added, so the damaged file cannot be renamed.
    const std::string longName = std::string(245, 'L') + ".INI";
    // The name has 249 characters. With ".damaged1" it would have 258, more than the 255 bytes
    // that Linux file systems usually allow, while the copy's name, with a dot before it and
    // ".good" after it, has exactly 255.
    const HINI fixed = PrfOpenProfile(("C:\\OS2\\" + longName).c_str());
    ASSERT_TRUE(PrfWriteProfileString(fixed, "App", "Key", "value"));
    PrfCloseProfile(fixed);
    Put(("OS2/" + longName).c_str(), "damaged");
    EXPECT_EQ(TextInNewProcess(("C:\\OS2\\" + longName).c_str(), "Key"), "value");
    EXPECT_EQ(Bytes(("OS2/" + longName).c_str()), "damaged");
    TakeNewsOfDamage();

    // Without the copy nothing can be restored. What is still readable in the first half must be
    // returned, and a write must succeed after the damaged file has been set aside.
    fs::remove(top_ / "OS2/.A.INI.good");
    Put("OS2/A.INI", good.substr(0, good.size() / 2));
    EXPECT_EQ(TextInNewProcess(kPath, "0"), std::string(99, 'x'));
    EXPECT_TRUE(PrfWriteProfileString(profile, "App", "Key", "new"));
    const std::vector<Damage> news = TakeNewsOfDamage();
    ASSERT_EQ(news.size(), 1u);
    EXPECT_FALSE(news[0].restored);
    // Cuts off "C:\OS2\", which has 7 characters, to get the name within the folder.
    EXPECT_EQ(Bytes(("OS2/" + news[0].keptAs.substr(7)).c_str()), good.substr(0, good.size() / 2));
    PrfCloseProfile(profile);
    UnmapDrive('C');
}

} // namespace

TEST_F(Profile, ReadsAFileWrittenElsewhere) {
    ASSERT_EQ(kByHand.size(), 122u);
    Put("Hand.ini", kByHand);
    const HINI profile = PrfOpenProfile("x:\\hand.INI");
    EXPECT_EQ(Text(profile, nullptr, nullptr), std::string("Name\0\0", 6));
    // The order follows the links between the records, not their positions in the file.
    EXPECT_EQ(Text(profile, "Name", nullptr), std::string("one\0two\0\0", 9));
    char value[3];
    uint32_t size = sizeof value;
    EXPECT_TRUE(PrfQueryProfileData(profile, "Name", "two", value, &size));
    EXPECT_EQ(std::string(value, size), std::string("\1\0\2", 3));
    EXPECT_FALSE(PrfQueryProfileSize(profile, "name", "two", &size))
        << "names are told apart by every letter";
    EXPECT_EQ(TakeLastError(), PRFERR_NOT_FOUND);
    PrfCloseProfile(profile);
}

TEST_F(Profile, KeepsOrderAndWritesTheSameLayout) {
    const HINI profile = PrfOpenProfile("X:\\NEW.INI");
    EXPECT_TRUE(PrfWriteProfileString(profile, "B", "2", "two"));
    EXPECT_TRUE(PrfWriteProfileString(profile, "A", "1", "-17 px"));
    EXPECT_TRUE(PrfWriteProfileString(profile, "B", "1", "one"));
    // A key that gets a new value keeps its place, so "2" is still listed before "1".
    EXPECT_TRUE(PrfWriteProfileString(profile, "B", "2", "zwei"));
    EXPECT_TRUE(PrfWriteProfileData(profile, "B", "empty", "", 0));
    EXPECT_EQ(Text(profile, nullptr, nullptr), std::string("B\0A\0\0", 5));
    // The zero byte is written as \000, because "\01" would be read as a single character.
    EXPECT_EQ(Text(profile, "B", nullptr), std::string("2\0001\0empty\0\0", 11));
    EXPECT_EQ(Text(profile, "B", "2"), "zwei");
    EXPECT_EQ(PrfQueryProfileInt(profile, "A", "1", 5), -17);
    EXPECT_EQ(PrfQueryProfileInt(profile, "A", "none", 5), 5);
    // Starts at 1, so that the 0 expected below must come from the call.
    uint32_t size = 1;
    EXPECT_TRUE(PrfQueryProfileSize(profile, "B", "empty", &size));
    EXPECT_EQ(size, 0u);

    // Null data deletes the key, unlike the empty text above, which stores a value of length 0. A
    // null key deletes the whole application.
    EXPECT_TRUE(PrfWriteProfileData(profile, "B", "2", nullptr, 0));
    EXPECT_TRUE(PrfWriteProfileData(profile, "A", nullptr, nullptr, 0));
    IniFile onDisk;
    EXPECT_TRUE(onDisk.Decode(Bytes("NEW.INI")));
    EXPECT_FALSE(onDisk.Damaged());
    ASSERT_EQ(onDisk.Applications().size(), 1u);
    EXPECT_EQ(onDisk.Applications().back().keys.size(), 2u);
    EXPECT_EQ(std::distance(fs::directory_iterator(top_), {}), 1) << "nothing is left beside the file";
    PrfCloseProfile(profile);
}

TEST_F(Profile, NeverWritesOverADamagedFileOfOthers) {
    std::string noName = kByHand, ring = kByHand;
    // The lengths of the name are at offset 8 of the record, so both halves, at bytes 52 and 54,
    // are set to 0.
    noName[44 + 8] = noName[44 + 10] = 0; // the name of "one" has no zero byte
    ring[20] = 44;                        // "two" is followed by "one" again
    std::string wild = kByHand;
    wild[64] = 127; // the value of "one" is outside the file
    for (const std::string& damaged :
         {noName, ring, wild, kByHand.substr(0, 121), std::string("no profile at all")}) {
        Put("BAD.INI", damaged);
        const HINI profile = PrfOpenProfile("X:\\BAD.INI");
        // Opening may fail or succeed for such a file, but if it succeeds, the readable part must
        // be there. Writing must fail in both cases.
        if (profile) {
            EXPECT_EQ(Text(profile, nullptr, nullptr), std::string("Name\0\0", 6));
        }
        EXPECT_FALSE(PrfWriteProfileString(profile, "Name", "new", "value"));
        EXPECT_EQ(Bytes("BAD.INI"), damaged);
        PrfCloseProfile(profile);
    }
}

TEST_F(Profile, SurvivesAnyBytes) {
    const HINI profile = PrfOpenProfile("X:\\NEW.INI");
    for (int i = 0; i < 5; i++) PrfWriteProfileString(profile, "Name", std::to_string(i).c_str(), "a value");
    PrfCloseProfile(profile);
    const std::string good = Bytes("NEW.INI");
    std::minstd_rand random(1);
    for (int round = 0; round < 10'000; round++) {
        std::string bytes = good;
        // The first four bytes stay as they are, so that Decode does not reject each file at its
        // first word. The fixed seed makes a failure repeatable.
        for (int i = 0; i < 4; i++) bytes[4 + random() % (bytes.size() - 4)] = char(random() % 256);
        bytes.resize(bytes.size() - random() % 20);
        IniFile file;
        if (file.Decode(bytes)) {
            // Damaged records can refer to the same bytes several times, so the encoded file can
            // be larger than the one read. The limit only rules out growth without bounds.
            EXPECT_LE(file.Encode().size(), good.size() * good.size());
        }
    }
}

// Another process is killed while it writes. Every change that it has reported must be there.
TEST_F(Profile, LosesNothingBetweenProcesses) {
    // Opened before the fork, so both processes go on with their own copy of the same open
    // profile.
    const HINI profile = PrfOpenProfile("X:\\SHARED.INI");
    int report[2];
    ASSERT_EQ(pipe(report), 0);
    const pid_t other = fork();
    if (other == 0) {
        for (int i = 0;; i++) {
            const PrfChange change = {"Other", {std::to_string(i), "x"}};
            // Even numbers go to the file and odd ones to the log, so both ways of storing are
            // mixed. _exit ends the child without the fixture's destructor, which would delete the
            // folder that the parent still uses.
            if (!PrfWriteProfileChanges(profile, {&change, 1}, i % 2 ? PRF_SYNC_LATER : PRF_SYNC_NOW))
                _exit(1);
            if (write(report[1], &i, sizeof i) != sizeof i) _exit(1);
        }
    }
    // Reading from the pipe ends only when no process has its writing end open, so the last loop
    // over the reports would wait forever without this.
    close(report[1]);
    int last = -1, number;
    EXPECT_EQ(read(report[0], &last, sizeof last), ssize_t(sizeof last)); // the other process has begun
    for (int i = 0; i < 60; i++)
        ASSERT_TRUE(PrfWriteProfileString(profile, "Mine", std::to_string(i).c_str(), "x"));
    kill(other, SIGKILL);
    waitpid(other, nullptr, 0);
    while (read(report[0], &number, sizeof number) == sizeof number) last = number;
    close(report[0]);

    // The other process may have been killed while it held the lock, which must not block this
    // write.
    EXPECT_TRUE(PrfWriteProfileString(profile, "Mine", "after", "x"));
    for (int i = 0; i < 60; i++) EXPECT_EQ(Text(profile, "Mine", std::to_string(i).c_str()), "x") << i;
    // A change may have been stored but not yet reported when the process was killed, so only the
    // numbers up to the last report are checked.
    for (int i = 0; i <= last; i++) EXPECT_EQ(Text(profile, "Other", std::to_string(i).c_str()), "x") << i;
    PrfCloseProfile(profile);
}
