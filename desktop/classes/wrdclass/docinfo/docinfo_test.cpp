#include "desktop/classes/wrdclass/docinfo/docinfo.h"

#include "desktop/classes/wrdclass/docinfo/explode.h"
#include "desktop/classes/wrdclass/docinfo/test_documents.h"
#include "platform/control/bytes.h"

#include <gtest/gtest.h>

#include <random>

using namespace wrdclass;
using namespace wrdclass::test;
using namespace std::string_literals;

namespace {

DocInfoStruct Read(const std::string& file, bool isTemplate = false) {
    return DecodeDocInfo(file, isTemplate).value();
}

TEST(DocInfo, EveryLayoutGivesTheSameFields) {
    for (int revision : {5, 6, 10, 11, 12, 13})
        for (int packing = 0; packing < (revision < 11 ? 2 : 4); packing++) {
            const DocInfoStruct info =
                Read(Document{.revision = revision, .imploded = packing % 2 == 1, .zerosPacked = packing >= 2}
                         .File());
            EXPECT_EQ(std::tie(info.description, info.keywords, info.author, info.editors, info.greeting),
                      std::tuple("A letter", "key words", "Zo\x89", "Ann, Bob", "Welcome"))
                << revision << ' ' << packing;
            EXPECT_EQ(std::tuple(info.created, info.modified, info.editMinutes, info.formatNumber, info.kind),
                      std::tuple(851'603'100u, 951'860'000u, 42u, 7, DocKind::Document));
            EXPECT_FALSE(info.preview);
        }
}

TEST(DocInfo, KindsAndWhatADocumentHides) {
    EXPECT_EQ(Read(Document{.version = 0x0701}.File()).kind, DocKind::NewerDocument);
    EXPECT_EQ(Read(Document().File(), true).kind, DocKind::Template);
    EXPECT_EQ(Read(Document{.version = 0x0701}.File(), true).kind, DocKind::NewerTemplate);
    EXPECT_FALSE(DecodeDocInfo(Document{.version = 0x0702}.File(), false));
    const DocInfoStruct locked =
        Read(Document{.isProtected = true, .preview = Bitmap(1, 1, 24, 0, "rgb.")}.File());
    EXPECT_TRUE(locked.kind == DocKind::Protected && locked.author.empty() && !locked.preview);
    const DocInfoStruct nameless = Read(Document{.hidesNames = true}.File());
    EXPECT_EQ(nameless.author + nameless.editors + nameless.greeting, "Welcome");
}

TEST(DocInfo, TextsAreConvertedAndBounded) {
    EXPECT_EQ(Read(Document{.author = u"a\u2591\u65E5b\u0159\u2019"}.File()).author, "a\xB0?br'");
    EXPECT_EQ(Read(Document{.author = std::u16string(300, u'x')}.File()).author.size(), 255u);
    const std::u16string longName(250, u'n');
    EXPECT_EQ(Read(Document{.editors = {longName, longName, longName, u"End"}}.File()).editors.substr(500),
              "nn, End");
}

TEST(DocInfo, PreviewsAreDecodedOrLeftOut) {
    const struct {
        std::string value, rows;
    } cases[] = {
        {Bitmap(9, 1, 1, 0, "abcd"), "abcd"},
        {Bitmap(3, 2, 4, 0x8001, "\4a\0\2bc\2d"s), "aaaabcdd"},
        {Bitmap(5, 1, 8, 0x8002, "\xFFz"), "zzzzzzzz"},
        {Bitmap(5, 1, 24, 0x8003, "\3rgb\0\2ABCDEF."s), "rgbrgbrgbABCDEF."},
        {Bitmap(9, 2, 1, 0, "abcd"), ""},
        {Bitmap(4, 2, 8, 0x8002, "\4a"), ""},
        {Bitmap(1, 1, 16, 0x8002, "\4a"), ""},
        {Bitmap(1, -1, 8, 0x8002, "\4a"), ""},
        {Le(0xFFFFFFFF, 4) + "short", ""},
    };
    for (const auto& [value, rows] : cases) {
        const DocInfoStruct info = Read(Document{.preview = value}.File());
        EXPECT_EQ(info.preview.value_or(Preview()).rows, rows);
        EXPECT_EQ(info.greeting, "Welcome");
    }
}

TEST(DocInfo, OlderDocumentsWithAndWithoutTheirSections) {
    const DocInfoStruct full = Read(OlderDocument(kAllSections));
    EXPECT_EQ(std::tie(full.styleSheet, full.printer, full.author, full.keywords, full.revisionsText,
                       full.editTimeText),
              std::tuple("LETTER.STY", "Laser", "Eve", "keys", "3", "17"));
    EXPECT_EQ(full.importFiles, (std::vector{"A.TIF"s, "B.PCX"s}));
    EXPECT_EQ(full.fieldNames.value()[7] + full.fieldValues[3] + full.fieldValues[4], "n8v4v5");
    EXPECT_EQ(std::pair(full.created, full.modified), std::pair(600'000'000u, 700'000'000u));

    const std::string least = OlderDocument("[files]\n[revisions]\n");
    const DocInfoStruct bare = Read(least);
    EXPECT_TRUE(bare.importFiles.empty() && !bare.printer && !bare.fieldNames &&
                bare.author == "Late Author");
    EXPECT_FALSE(DecodeDocInfo(least.substr(0, least.size() - 1), false));
    EXPECT_EQ(Read("[encrypt]\r\n").kind, DocKind::Protected);
}

TEST(DocInfo, CutDataGivesNothingAndDamagedDataDoesNoHarm) {
    std::minstd_rand random(1);
    for (bool imploded : {false, true}) {
        const Document document = {.imploded = imploded,
                                   .zerosPacked = true,
                                   .bytesBefore = 3,
                                   .preview = Bitmap(3, 1, 4, 0x8001, "\4a")};
        const std::string stream = document.Stream(), file = document.File();
        for (size_t length = 1; length < stream.size(); length++) {
            const std::string cut = imploded ? Imploded(stream).substr(0, length) : stream.substr(0, length);
            EXPECT_FALSE(DecodeDocInfo(document.File(cut), false)) << length;
        }
        for (int i = 0; i < 2000; i++) {
            std::string damaged = file;
            for (int k = 0; k < 3; k++)
                damaged[random() % damaged.size()] = char(random() % 2 ? random() : 0xFF);
            DecodeDocInfo(damaged, false);
        }
    }
}

// Each of these entries has one byte in the file, but many in memory.
TEST(DocInfo, FilesWithAMillionEntriesAreRefused) {
    constexpr size_t kCount = 1'000'000, kLabelSize = 24, kSizeOfTable = 4;
    EXPECT_FALSE(
        DecodeDocInfo(OlderDocument("[files]\n" + std::string(kCount, '\n') + "[revisions]\n"), false));

    std::string file = Document().File();
    const std::string size = file.substr(file.size() - kSizeOfTable);
    file.replace(file.size() - kSizeOfTable, kSizeOfTable,
                 Le(platform::FromBytes(size) + kCount, kSizeOfTable));
    file.insert(file.size() - kLabelSize, kCount, '\x09'); // empty segments
    EXPECT_FALSE(DecodeDocInfo(file, false));
}

// This data was packed by an independent program, with prefix codes for single bytes.
TEST(Explode, CodedLiteralsAndCopies) {
    const std::string packed = "\x01\x04\x62\xA6\xE6\x30\x1C\xBA\xF3\x0D\xDF\x3B\x89\x19\x94\x1E\xA4\x20\x0D"
                               "\xD3\x01\x28\x03\xFE\x01";
    const std::string text = "Abracadabra, abracadabra! " + std::string(30, 'z') + "\xE9";
    EXPECT_EQ(Exploder(packed).Reach(1000), text);
    for (size_t length = 0; length < packed.size(); length++)
        EXPECT_TRUE(text.starts_with(Exploder(packed.substr(0, length)).Reach(1000))) << length;
}

} // namespace
