/*
 * Tests full and incremental saves on real files in a temporary folder, which is mapped as drive
 * T. A test typically writes a PDF text to A.PDF, opens and changes it, saves, and then looks at
 * the bytes on disk or at the objects. Contents are often compared twice: right after the save, to
 * show that the open document works with its new file, and after Reopen, to show that the file
 * alone holds everything. Other tests make a save fail, and check that the file and the document
 * are as before.
 */
#include "objects/files/save.h"

#include "objects/security/encryption.h"
#include "objects/storage/document_record.h"
#include "objects/streams/stream_data.h"
#include "objects/test_document.h"
#include "objects/test_file.h"
#include "platform/control/files/drives.h"

#include <csignal>
#include <filesystem>
#include <fstream>
#include <sys/resource.h>

using namespace objects;

namespace {

namespace fs = std::filesystem;

// The document is the file T:\A.PDF.
class Saving : public DocumentTest {
protected:
    void SetUp() override {
        DocumentTest::SetUp();
        // mkdtemp writes the folder's real name over the X's, so this must be a writable array.
        char name[] = "/tmp/save_testXXXXXX";
        folder_ = mkdtemp(name);
        platform::MapDrive('T', {.folder = folder_});
    }
    // The document reads through `file`, so the base class has its turn before the handle is
    // closed. The folder is deleted last, when the drive no longer refers to it.
    void TearDown() override {
        DocumentTest::TearDown();
        if (file) RTFileClose(file);
        platform::UnmapDrive('T');
        fs::remove_all(folder_);
    }

    void OpenFile(const std::string& text, bool repairAllowed = false) {
        // The temporary ofstream is closed at the end of this statement, so the text is on disk
        // before Reopen reads it.
        std::ofstream(folder_ / "A.PDF") << text;
        Reopen(repairAllowed);
    }
    // Loads the document anew from disk. Unsaved changes are lost, and LumObj values of the old
    // document must not be used any more. The document is closed before the file it reads from.
    void Reopen(bool repairAllowed = false) {
        LumDocClose(doc);
        doc = LumNewDoc(false);
        if (file) RTFileClose(file);
        // Write access is needed because an incremental save appends through this same handle.
        file =
            RTFileOpen(nullptr, RTPathPtr(RTPathFromPlatformPath("T:\\A.PDF")).get(), kFileRead | kFileWrite);
        LumDocOpen(doc, RTFileStmRdOpen(file, 0), nullptr, repairAllowed, 0, 0);
    }
    std::string Saved() {
        std::ifstream in(folder_ / "A.PDF", std::ios::binary);
        return {std::istreambuf_iterator<char>(in), {}};
    }
    // Shows each CR as "|", which keeps expected texts readable. LF stays as it is.
    static std::string Lines(std::string text) {
        std::ranges::replace(text, '\r', '|');
        return text;
    }
    LumObj Object(int32_t number) { return LumDocGetObject(doc, number); }
    // Returns at most 100 bytes, which is enough for the streams in these tests.
    std::string Data(int32_t number) {
        char data[100];
        return {data, size_t(LumStreamGetData(Object(number), data, sizeof data))};
    }
    // Lists the objects from number 1 on, one after the other. For a stream only the data is
    // shown, so a change to its dictionary does not appear here.
    std::string Contents() {
        std::string all;
        for (int32_t i = 1; i < LumDocGetNumIndirectObjects(doc); i++) {
            all += LumObjIs(Object(i), kLumStream) ? "data " + Data(i) : Text(Object(i));
            all += "\n";
        }
        return all;
    }

    fs::path folder_;
    // Null until a test opens a file. The fixture closes it.
    RTFile* file = nullptr;
};

TEST_F(Saving, AFullSaveWritesAllObjects) {
    TestFile source("%PDF-1.0\n");
    source.Add(
        {{1, "<< /A 3 0 R /B (x) >>"}, {2, "[ 1.50 0.00012 ]"}, {3, "<</Length 1>>stream\nabc\nendstream"}},
        "/Root 1 0 R /ID [<01> <02ff>]");
    source.Add({}, "/Root 1 0 R"); // the saved file has only one section
    OpenFile(source.text);
    // The first string becomes the second part of the ID: the output has [<01><02ff>].
    LumDocSetID(doc, "\x02\xFF", "\x01", 2, 1);
    LumObjDestroy(Object(2));
    LumDocSaveFile(doc, file, {});
    // The two header lines take 9 + 7 bytes, so object 1 is at 16. It is 40 bytes long, which puts
    // object 3 at 56, and after its 54 bytes the table is at 110. The wrong /Length 1 of the
    // source has become 3.
    EXPECT_EQ(Lines(Saved()), "%PDF-1.2|%\xE2\xE3\xCF\xD3|\n"
                              "1 0 obj|<< |/A 3 0 R |/B (x)|>> |endobj|"
                              "3 0 obj|<< /Length 3 >> |stream|\nabc|endstream|endobj|"
                              "xref|0 4 |0000000002 65535 f|\n0000000016 00000 n|\n0000000000 00001 f|\n"
                              "0000000056 00000 n|\n"
                              "trailer|<<|/Size 4 |/Root 1 0 R |/ID[<01><02ff>]|>>|startxref|110|%%EOF|");
}

TEST_F(Saving, TheDocumentGoesOnWithItsNewFile) {
    std::string text =
        "%PDF-1.3\n1 0 obj << /Kids [ << /A (inner) >> ] >> endobj 2 0 obj << /Length 3 >>\nstream\n"
        "abc\nendstream endobj\ntrailer << /Root 1 0 R >>\n";
    OpenFile(text, true);
    // The text has no cross-reference table, so the document was rebuilt. There is no sound
    // section to which an incremental save could add.
    EXPECT_RAISES(kErrorMustSaveFully, LumDocSaveFile(doc, file, {.flags = 0}));
    LumObj inner = LumArrayGet(LumDictGet(Object(1), atom::Kids), 0);
    LumObj added = LumNewString(doc, true, "new", 3);
    LumHold hold(added);
    LumDocSaveFile(doc, file, {});
    EXPECT_FALSE(LumDocWasRebuilt(doc));
    EXPECT_FALSE(LumDocIsDirty(doc));
    std::string contents = Contents();
    EXPECT_EQ(contents,
              "1 0 obj|<< |/Kids [ << /A (inner)>> ] |>> |endobj|\ndata abc\n3 0 obj|(new)|endobj|\n");
    // A direct object inside object 1 must remain usable through a value obtained before the save.
    EXPECT_EQ(Text(inner), "<< /A (inner)>> ");

    LumDictPut(inner, atom::A, LumNewString(doc, false, "changed", 7));
    LumDocSaveFile(doc, file, {.flags = 0});
    LumObjDestroy(added);
    LumDocSaveFile(doc, file, {.flags = 0});
    // The full save made one section, and each incremental save added another. The last one
    // records only that object 3 is gone.
    EXPECT_EQ(LumDocGetAddendaCount(doc), 3);
    contents = Contents();
    EXPECT_EQ(contents, "1 0 obj|<< |/Kids [ << /A (changed)>> ] |>> |endobj|\ndata abc\nnull \n");
    Reopen();
    EXPECT_EQ(Contents(), contents);
    EXPECT_EQ(LumDocGetAddendaCount(doc), 3);
    // The number of the destroyed object is used again.
    EXPECT_EQ(LumObjGetID(LumNewInteger(doc, true, 0)), 3);
}

TEST_F(Saving, AnIncrementalSaveAppendsWhatHasChanged) {
    // With junk before the header, positions in the file must still count from the header.
    for (const char* junk : {"", "junk\n"}) {
        TestFile source(std::string(junk) + "%PDF-1.3\n");
        source.start = int(strlen(junk));
        std::vector<std::pair<int, std::string>> objects = {{1, "<< >>"}};
        for (int i = 2; i < 12; i++) objects.emplace_back(i, std::to_string(i));
        source.Add(objects, "/Root 1 0 R");
        // An appended section must then begin with a line end of its own, which is why the first
        // object is at `end` + 1.
        std::string old = source.text.substr(0, source.text.size() - 1); // without the line end after %%EOF
        OpenFile(old);
        for (int number : {3, 4, 9}) LumChangeIntegerValue(Object(number), -number);
        LumDocSaveFile(doc, file, {.flags = 0});
        std::string saved = Saved();
        ASSERT_EQ(saved.substr(0, old.size()), old);
        // Each changed object takes 19 bytes, such as "3 0 obj|-3 |endobj|". They are at `end` +
        // 1, + 20 and + 39, and the table is at + 58. Objects 3 and 4 share a subsection, while 9
        // gets its own.
        int end = int(old.size()) - source.start;
        char expected[400];
        snprintf(expected, sizeof expected,
                 "|3 0 obj|-3 |endobj|4 0 obj|-4 |endobj|9 0 obj|-9 |endobj|xref|3 2 |%010d 00000 n|\n%010d "
                 "00000 n|\n"
                 "9 1 |%010d 00000 n|\ntrailer|<<|/Size 12 |/Root 1 0 R |/Prev %d ||>>|startxref|%d|%%%%EOF|",
                 end + 1, end + 20, end + 39, int(old.find("xref")) - source.start, end + 58);
        EXPECT_EQ(Lines(saved.substr(old.size())), expected) << junk;
        Reopen();
        EXPECT_EQ(LumIntegerValue(Object(9)), -9);
        // Object 10 is not in the new section, so it is found through /Prev.
        EXPECT_EQ(LumIntegerValue(Object(10)), 10);
    }
}

TEST_F(Saving, NothingIsAppendedToAFileThatWasReplaced) {
    const std::string text = TestFile().Add({{1, "<< >>"}}, "/Root 1 0 R").text;
    OpenFile(text);
    LumDictPut(Object(1), atom::A, LumDirectInteger(1));
    // The open handle follows the renamed file, and nothing has the old name now. The save
    // appends, fails to open the file by name, and cuts off what it appended.
    fs::rename(folder_ / "A.PDF", folder_ / "OLD");
    EXPECT_NE(RTTry([&] { LumDocSaveFile(doc, file, {.flags = 0}); }), 0u);
    std::ofstream(folder_ / "A.PDF") << text;
    // Now the name leads to another file with the same text. The handle's own file still passes
    // IsFileOf, but after appending the two lengths differ.
    EXPECT_RAISES(kErrorMustSaveFully, LumDocSaveFile(doc, file, {.flags = 0}));
    EXPECT_EQ(Saved(), text);
    EXPECT_TRUE(LumDocIsDirty(doc));
    LumDocSaveFile(doc, file, {});
    const std::string contents = Contents();
    Reopen();
    EXPECT_EQ(Contents(), contents);
    EXPECT_EQ(LumIntegerValue(LumDictGet(Object(1), atom::A)), 1);
}

TEST_F(Saving, ACopyCanBecomeTheDocumentsFile) {
    OpenFile(TestFile().Add({{1, "<< >>"}, {2, "<</Length 3>>stream\nabc\nendstream"}}, "/Root 1 0 R").text);
    LumDictPut(Object(1), atom::A, LumDirectInteger(1));
    const std::string contents = Contents(), old = Saved();
    fs::copy(folder_ / "A.PDF", folder_ / "B.PDF");
    const RTPathPtr path(RTPathFromPlatformPath("T:\\B.PDF"));
    // The handle of the copy is closed at the end of this statement. The document can go on only
    // because ReadFrom opened B.PDF again for it.
    LumDocSaveFile(doc, RTFilePtr(RTFileOpen(nullptr, path.get(), kFileRead | kFileWrite)).get(),
                   {.flags = 0});
    EXPECT_EQ(Contents(), contents);
    EXPECT_EQ(Saved(), old);
}

TEST_F(Saving, WhatFailsLeavesTheFileAsItWas) {
    // Without this, exceeding the size limit would kill the process. With the signal ignored, the
    // write fails with an error instead.
    signal(SIGXFSZ, SIG_IGN);
    TestFile source;
    source.Add({{1, "<< /A 3 0 R >>"}, {2, "<</Length 3>>stream\nabc\nendstream"}, {3, "(x)"}},
               "/Root 1 0 R");
    OpenFile(source.text);
    std::string text(3000, 'x');
    LumDictPut(Object(1), atom::B, LumNewString(doc, false, text.data(), int32_t(text.size())));
    std::string contents = Contents();
    const struct {
        int32_t flags;
        int left; // the number of objects until the user cancels; negative for a full disk
    } cases[] = {{0, 0}, {kSaveFull, 0}, {kSaveFull, 2}, {0, -1}, {kSaveFull, -1}};
    for (auto [flags, left] : cases) {
        // Counts down at each call, and cancels when the count was 0. With 2, the third call
        // cancels. A negative count never gets to 0.
        auto cancel = [](RTWord data) -> RTBool { return (*reinterpret_cast<int*>(data))-- == 0; };
        rlimit limit, small;
        getrlimit(RLIMIT_FSIZE, &limit);
        small = limit;
        // Leaves room for 1000 more bytes, while the new string alone has 3000.
        if (left < 0) small.rlim_cur = source.text.size() + 1000; // the disk is full
        setrlimit(RLIMIT_FSIZE, &small);
        LumSaveOptions options{
            .flags = flags, .cancel = cancel, .cancelData = reinterpret_cast<RTWord>(&left)};
        RTErrorCode error = RTTry([&] { LumDocSaveFile(doc, file, options); });
        // The limit holds for the whole process, so it is lifted before anything else is checked.
        setrlimit(RLIMIT_FSIZE, &limit);
        // A canceled save leaves `left` at -1. With a full disk it starts at -1 and each call
        // lowers it further, so less than -1 means that the disk was full.
        EXPECT_EQ(error, left < -1 ? kErrorFileData : kErrorSaveCanceled);
        EXPECT_EQ(Saved(), source.text);
        EXPECT_EQ(Contents(), contents);
        EXPECT_TRUE(LumDocIsDirty(doc));
        EXPECT_EQ(std::distance(fs::directory_iterator(folder_), {}), 1); // no temporary file is left
    }
    // The failed attempts must not disturb the next save.
    LumDocSaveFile(doc, file, {.flags = 0});
    Reopen();
    EXPECT_EQ(Contents(), contents);
}

TEST_F(Saving, EncryptionCanComeChangeAndGo) {
    TestFile source;
    source.Add({{1, "<< /A (a string) /B [ (another) ] >>"}, {2, "<</Length 8>>stream\nthe data\nendstream"}},
               "/Root 1 0 R /ID [<01> <02>]");
    OpenFile(source.text);
    const std::string plain = Contents();
    LumObj encrypt = LumNewDict(doc, true, 1);
    LumDictPut(encrypt, atom::O, LumNewString(doc, false, "owner", 5));
    LumDocSetEncryptDict(doc, encrypt);
    // Taken after the Encrypt dictionary was added, because that is object 3 and belongs to the
    // contents.
    const std::string contents = Contents();

    for (const char* key : {"12345", "abcdefgh"}) { // only the first five bytes of the second one are used
        LumDocSaveFile(doc, file, {.key = key, .keyLength = int32_t(strlen(key))});
        EXPECT_EQ(Contents(), contents);
        std::string saved = Saved();
        for (const char* text : {"(a string)", "(another)", "the data"})
            EXPECT_EQ(saved.find(text), saved.npos) << text;
        // The Encrypt dictionary itself must stay readable, since it is needed before anything can
        // be decrypted.
        EXPECT_NE(saved.find("(owner)"), saved.npos);
        EXPECT_NE(saved.find("/Encrypt 3 0 R"), saved.npos);
        Reopen();
        // Without the key, strings and stream data come out garbled.
        EXPECT_NE(Contents(), contents);
        LumDocSetCryptData(doc, 1, key, 5);
        EXPECT_EQ(Contents(), contents);
    }

    // An incremental save encrypts changes with the old key.
    EXPECT_RAISES(kErrorMustSaveFully,
                  LumDocSaveFile(doc, file, {.flags = 0, .key = "12345", .keyLength = 5}));
    // Contents leaves out stream dictionaries, so `contents` stays valid. The new entry is checked
    // at the very end.
    LumDictPut(LumStreamDict(Object(2)), atom::A, LumNewString(doc, false, "changed", 7));
    LumDocSaveFile(doc, file, {.flags = 0});
    EXPECT_EQ(Saved().find("changed"), std::string::npos);
    EXPECT_EQ(Contents(), contents);

    // Without the Encrypt dictionary, nobody could read the old objects.
    LumDocSetEncryptDict(doc, {});
    EXPECT_RAISES(kErrorMustSaveFully, LumDocSaveFile(doc, file, {.flags = 0}));
    // No key is given, so this writes plain text. The former Encrypt dictionary remains as an
    // ordinary object 3.
    LumDocSaveFile(doc, file, {});
    EXPECT_EQ(Contents(), contents);
    Reopen();
    EXPECT_EQ(Contents(), contents);
    EXPECT_TRUE(LumObjIsNull(LumDocGetEncryptDict(doc)));
    EXPECT_EQ(Text(LumDictGet(Object(2), atom::A)), "(changed)");
}

TEST_F(Saving, WhatNothingRefersToCanBeLeftOut) {
    TestFile source;
    // Objects 1 and 2 refer to each other and are reached from /Root. Objects 3 and 4 do so too,
    // but nothing leads to them, so both must go. Object 5 is kept by /Info alone.
    source.Add({{1, "<< /A [ 2 0 R ] >>"},
                {2, "<< /Parent 1 0 R >>"},
                {3, "<< /A 4 0 R /B (x) >>"},
                {4, "[ 3 0 R ]"},
                {5, "<< >>"}},
               "/Root 1 0 R /Info 5 0 R");
    OpenFile(source.text);
    LumDocSaveFile(doc, file, {.flags = kSaveFull | kSaveCollect});
    Reopen();
    EXPECT_EQ(Contents(), "1 0 obj|<< |/A [ 2 0 R ] |>> |endobj|\n2 0 obj|<< |/Parent 1 0 R |>> |endobj|\n"
                          "null \nnull \n5 0 obj|<< ||>> |endobj|\n");
    EXPECT_EQ(LumObjGetID(LumNewInteger(doc, true, 0)), 4);

    // A reference to a destroyed object must not lead to the new object that has its number.
    const LumObj list = LumNewArray(doc, true, 2), gone = LumNewDict(doc, true, 1);
    // Replaces the only reference to object 2, and makes the new array reachable.
    LumDictPut(Object(1), atom::A, list);
    LumArrayPut(list, 0, gone);
    LumObjDestroy(gone);
    const LumObj next = LumNewDict(doc, true, 1);
    // The test proves nothing unless the number is really used again.
    ASSERT_EQ(LumObjGetID(next), LumObjGetID(gone));
    LumDictPut(next, atom::A, LumNewInteger(doc, true, 7));
    LumArrayPut(list, 1, next);
    LumDocSaveFile(doc, file, {.flags = kSaveFull | kSaveCollect});
    // The 7 can be reached only through `next`. It survives only if the outdated entry at index 0
    // does not keep the collection from following index 1.
    EXPECT_EQ(LumIntegerValue(LumDictGet(next, atom::A)), 7);
}

TEST_F(Saving, AFileThatCannotBeReplacedIsOverwritten) {
    // WriteAndReplace compares addresses, so even an exact copy does not count as the default file
    // system.
    RTFileSys other = *RTGetDefaultFileSys();
    other.getTempPath = [](RTPathName) -> RTPathName { return nullptr; };
    const RTPathPtr path(RTPathFromPlatformPath("T:\\A.PDF"));
    for (const RTFileSys* fileSys : {RTGetDefaultFileSys(), &std::as_const(other)}) {
        OpenFile(
            TestFile().Add({{1, "<< >>"}, {2, "<</Length 3>>stream\nabc\nendstream"}}, "/Root 1 0 R").text);
        // In a folder without write permission, no temporary file can be put beside A.PDF or
        // renamed to it. The file itself can still be written.
        fs::permissions(folder_, fs::perms::owner_write, fs::perm_options::remove);
        // TearDown could not delete the file from a read-only folder.
        const AtExit restore([&] { fs::permissions(folder_, fs::perms::owner_all); });
        // When the file grows, Overwrite writes the part beyond the old end first. When it
        // shrinks, it must cut off the rest.
        for (const size_t length : {20000, 1}) { // the file grows, then shrinks
            const std::string text(length, 'x');
            LumDictPut(Object(1), atom::A, LumNewString(doc, false, text.data(), int32_t(length)));
            const std::string contents = Contents();
            ASSERT_EQ(RTFileReopen(file, kFileRead), 0u); // only one handle may be open for writing
            RTFilePtr target(RTFileOpen(fileSys, path.get(), kFileRead | kFileWrite));
            LumDocSaveFile(doc, target.get(), {});
            EXPECT_EQ(Contents(), contents);
            // Matters for the length 1: without the cut, more than 20000 bytes of the previous
            // save would remain.
            EXPECT_LT(Saved().size(), length + 1000);
            // Reopen opens the file for writing again, so this handle must be closed first.
            target.reset();
            Reopen();
            EXPECT_EQ(Contents(), contents);
        }
    }
}

TEST_F(Saving, AnotherFileBecomesTheDocumentsOnRequest) {
    OpenFile(TestFile().Add({{1, "<< >>"}, {2, "<</Length 3>>stream\nabc\nendstream"}}, "/Root 1 0 R").text);
    LumDictPut(Object(1), atom::A, LumNewString(doc, false, "new", 3));
    const std::string contents = Contents();
    const RTPathPtr path(RTPathFromPlatformPath("T:\\B.PDF"));
    for (const int32_t flags : {kSaveFull, kSaveFull | kSaveBecomesFile}) {
        // In the second round this shows that a plain full save to another file did not count as
        // saving the document.
        EXPECT_TRUE(LumDocIsDirty(doc));
        LumDocSaveFile(doc, RTFilePtr(RTFileOpen(nullptr, path.get(), kFileCreate)).get(), {.flags = flags});
    }
    EXPECT_FALSE(LumDocIsDirty(doc));
    // Were anything still read from A.PDF, the comparison below would fail.
    RTFileSetEOF(file, 0); // the document no longer needs the old file
    EXPECT_EQ(Contents(), contents);
}

TEST_F(Saving, AnErrorInTheCallbackForTheEndChangesNothing) {
    OpenFile(TestFile().Add({{1, "<< >>"}}, "/Root 1 0 R").text);
    // Raises when the operation ends. The save must neither pass this error on nor leave the
    // document dirty.
    const RTProgressMonitor monitor = {.endOperation = [](RTWord) { Raise(kErrorBadParameter); }};
    LumDocSaveFile(doc, file, {.monitor = &monitor});
    EXPECT_FALSE(LumDocIsDirty(doc));
}

TEST_F(Saving, FilesWithoutATable) {
    LumDoc* data = LumDocCreate(0);
    LumDictPut(LumDocGetRoot(data), atom::A, LumNewString(data, false, "\xFC\t(", 3));
    // A file without a cross-reference table can look like a damaged PDF file. If it contains an object with
    // the Type Page, it must not be repaired as one.
    LumDictPut(LumNewDict(data, true, 1), atom::Type, LumDirectName(atom::Page));
    std::ofstream(folder_ / "A.PDF")
        << "a longer text that was there before, and is replaced as a whole by the new one";
    file = RTFileOpen(nullptr, RTPathPtr(RTPathFromPlatformPath("T:\\A.PDF")).get(), kFileCreate);
    LumDocSaveParams params{.header = "%FDF-1.2"};
    // Raw strings keep the byte FC and the tab as they are, but the parenthesis still needs its
    // backslash. Without a table, the trailer has no /Size, and no startxref follows.
    LumDocSaveToFile(data, file, kSaveFull | kSaveRawStrings, &params);
    EXPECT_EQ(Lines(Saved()), "%FDF-1.2|%\xE2\xE3\xCF\xD3|\n1 0 obj|<< |/A (\xFC\t\\()|>> |endobj|"
                              "2 0 obj|<< |/Type /Page |>> |endobj|trailer|<<|/Root 1 0 R ||>>|%%EOF|");
    LumDocClose(data);

    RTPathPtr path(RTPathFromPlatformPath("T:\\A.PDF"));
    // With no table to read, the file can be opened only by searching it for objects, so repair
    // must be allowed.
    LumDocOpenParams open{.flags = kLumOpenRepair, .path = path.get(), .header = "%FDF-1.2"};
    data = LumDocOpenWithParams(&open);
    EXPECT_EQ(LumStringCopy(LumDictGet(LumDocGetRoot(data), atom::A)), "\xFC\t(");
}

} // namespace
