/*
 * Checks how documents are shared and closed, which errors refused files raise, and what an open
 * document tells about itself. The tests build the text of small PDF files and open them through
 * the public functions or a helper of the fixture. Where many similar files are tried, a table
 * holds each text with the expected results. A PDDocPtr holds the document, except in tests that
 * are about closing or refusing it. Those count the open documents with PDEnumDocs, so their
 * numbers hold only if nothing else is open.
 */
#include "docmodel/errors.h"
#include "docmodel/security/security.h"
#include "docmodel/test_model.h"
#include "objects/containers.h"
#include "objects/document.h"

namespace {

class Documents : public ModelTest {
protected:
    static int32_t Count() {
        int32_t count = 0;
        // The lambda can't capture anything, because it must become a plain function pointer, so
        // the counter travels as client data. The comparison is true for each count from 1, which
        // keeps the enumeration going.
        PDEnumDocs([](PDDoc*, RTWord data) -> RTBool { return ++*reinterpret_cast<int32_t*>(data) > 0; },
                   reinterpret_cast<RTWord>(&count));
        return count;
    }
};

TEST_F(Documents, OneFileIsOneDocument) {
    const RTPathPtr path = Write("A.pdf", PagesText({"", ""}));
    PDDoc* doc = PDDocOpen(path.get(), nullptr, nullptr, false);
    // Another spelling of the path must lead to the same document and add a reference.
    EXPECT_EQ(PDDocOpen(Path("./a.PDF").get(), nullptr, nullptr, false), doc);
    RTFile* file = RTFileOpen(nullptr, path.get(), kFileRead);
    EXPECT_EQ(PDDocOpenFromRTFile(file, nullptr, false), doc);
    // The document reads from the file it was opened with, so closing this second one does it no
    // harm.
    RTFileClose(file);
    EXPECT_EQ(Count(), 1);

    PDPage* page = PDDocAcquirePage(doc, 1);
    // The three opening calls made three references and the page holds a fourth, so the document
    // survives these three calls.
    for (int i = 0; i < 3; i++) PDDocClose(doc);
    EXPECT_EQ(PDPageGetDoc(page), doc); // the page keeps its document open
    PDPageRelease(page);
    EXPECT_EQ(Count(), 0);
    EXPECT_FALSE(RTFileSysFileIsOpen(nullptr, path.get()));
    // The pointers are stale now, and the functions must notice this instead of using them.
    EXPECT_RAISES(kErrorBadParameter, PDDocClose(doc));
    EXPECT_RAISES(kErrorBadParameter, PDDocGetFlags(doc));
    EXPECT_RAISES(kErrorBadParameter, PDPageRelease(page));
}

TEST_F(Documents, TheEndClosesWhatIsOpen) {
    const RTPathPtr path = Write("a.pdf", PagesText({""}));
    PDDoc* doc = PDDocOpen(path.get(), nullptr, nullptr, false);
    PDDocAcquirePage(doc, 0);
    // With the opening and the page, this makes three references that are never released.
    // PDShutdown must close the file all the same.
    PDDocAcquire(doc);
    PDShutdown();
    EXPECT_FALSE(RTFileSysFileIsOpen(nullptr, path.get()));
    PDShutdown(); // does nothing the second time
}

TEST_F(Documents, RefusedFilesLeaveNothingOpen) {
    const std::string good = PagesText({""});
    const std::string catalog = "<< /Pages 2 0 R >>";
    std::string manyPages;
    // The tree made with this list gives three different numbers of pages: 32001 at the root, 2 *
    // 16001 = 32002 in its kids, and 2 * 32001 = 64002 entries in their lists. The expected error
    // is kErrorTooManyPages.
    for (int i = 0; i < 32001; i++) manyPages += "3 0 R ";
    const struct {
        std::string text;
        RTErrorCode error;
    } cases[] = {
        {good, 0},
        {FileText({{1, "[ ]"}}), kErrorNoCatalog},
        {FileText({{1, "<< >>"}}), kErrorNoPages},
        {FileText({{1, catalog}, {2, "<< /Kids [] /Count 0 >>"}}), kErrorNoPages},
        {FileText({{1, catalog}, {2, "<< /Kids [] /Count 4 >>"}}), kErrorNoPages},
        {FileText({{1, catalog},
                   {2, "<< /Kids [4 0 R 4 0 R] /Count 32001 >>"},
                   {3, "<< /Parent 2 0 R >>"},
                   {4, "<< /Parent 2 0 R /Count 16001 /Kids [" + manyPages + "] >>"}}),
         kErrorTooManyPages},
        {good.substr(0, good.size() - 20), kErrorDamagedFile},
    };
    for (const auto& each : cases) {
        PDDoc* doc = nullptr;
        // An error of 0 means that nothing may be raised. In the other cases the assignment does
        // not take place, so `doc` stays null.
        EXPECT_RAISES(each.error, doc = Open(each.text)) << each.text.substr(0, 200);
        if (doc) PDDocClose(doc);
        // A refused document must have left the list too, although it was entered before its file
        // was read.
        EXPECT_EQ(Count(), 0);
    }
}

TEST_F(Documents, FlagsTellVersionAndState) {
    const struct {
        const char* header;
        uint32_t flags;
        int32_t permissions;
    } cases[] = {
        {"%PDF-1.1\n", kDocOld, kMayEverything},
        {"%PDF-1.2\n", 0, kMayEverything},
        {"%PDF-1.7\n", kDocNewerMinor, kMayEverything},
        {"%PDF-2.0\n", kDocNewerMajor, kMayEverything & ~(kMayChange | kMayAnnotate | 0x40)},
    };
    // The root of the page tree is itself a page here, without Kids or Count, which is enough to
    // open a document.
    const Objects objects = {{1, "<< /Pages 2 0 R >>"}, {2, "<< /Type /Page >>"}};
    for (const auto& each : cases) {
        const PDDocPtr doc(Open(FileText(objects, each.header)));
        EXPECT_EQ(PDDocGetFlags(doc.get()), each.flags) << each.header;
        EXPECT_EQ(PDDocGetPermissions(doc.get()), each.permissions) << each.header;
    }

    const std::string text = PagesText({""});
    // Without its last 20 bytes, such a file is refused with kErrorDamagedFile in the test above.
    // With `repair` it opens, and counts as changed because it was rebuilt.
    const PDDocPtr doc(Open(text.substr(0, text.size() - 20), nullptr, true));
    EXPECT_EQ(PDDocGetFlags(doc.get()), kDocChanged | kDocChangedToo | kDocRebuilt);
    PDDocClearFlags(doc.get(), kDocChanged);
    EXPECT_EQ(PDDocGetFlags(doc.get()), kDocRebuilt);
    // kDocLinearized can't be set by a caller and is ignored. kDocClientFlag marks the document as
    // changed again.
    PDDocSetFlags(doc.get(), kDocClientFlag | kDocSilent | kDocLinearized);
    // kDocSilent and the mark for changes go, but kDocClientFlag can't be cleared, so it remains
    // beside kDocRebuilt.
    PDDocClearFlags(doc.get(), kDocClientFlag | kDocSilent | kDocChanged);
    EXPECT_EQ(PDDocGetFlags(doc.get()), kDocRebuilt | kDocClientFlag);
}

TEST_F(Documents, SayHowTheyWantToBeShown) {
    // The numbers are positions in PDLayoutMode and PDPageMode: layout 3 is TwoColumnLeft, mode 3
    // UseOutlines and mode 2 UseThumbs. Unknown names and wrong types give 0. So does full-screen
    // mode without preferences, since no other panel is named.
    const struct {
        const char* catalog;
        int16_t layout, mode;
        bool fullScreen, hidesMenu;
    } cases[] = {
        {"", 0, 0, false, true},
        {"/PageLayout /TwoColumnLeft /PageMode /UseOutlines", 3, 3, false, true},
        {"/PageLayout /Strange /PageMode 3 /ViewerPreferences << /HideMenubar false >>", 0, 0, false, false},
        {"/PageMode /FullScreen", 0, 0, true, true},
        {"/PageMode /FullScreen /ViewerPreferences << /NonFullScreenPageMode /UseThumbs /HideMenubar 1 >>", 0,
         2, true, true},
    };
    for (const auto& each : cases) {
        const PDDocPtr doc(Open(FileText(
            {{1, std::string("<< /Pages 2 0 R ") + each.catalog + " >>"}, {2, "<< /Type /Page >>"}})));
        EXPECT_EQ(PDDocGetLayoutMode(doc.get()), each.layout) << each.catalog;
        EXPECT_EQ(PDDocGetPageMode(doc.get()), each.mode) << each.catalog;
        EXPECT_EQ(PDDocGetFullScreen(doc.get()), each.fullScreen) << each.catalog;
        // `missing` is true here, so only an explicit false gives false. The number 1 in the last
        // case is no boolean and counts as missing.
        EXPECT_EQ(PDDocGetKioskBool(doc.get(), RTAtomFromString("HideMenubar"), true), each.hidesMenu);
    }
}

TEST_F(Documents, TextsFitTheirBuffers) {
    const PDDocPtr doc(Open(FileText({{1, "<< /Pages 2 0 R >>"}, {2, "<< /Type /Page >>"}}, "%PDF-1.2\n",
                                     "/Root 1 0 R /Info << /Title (Long title) >> /ID [<010203> <>]")));
    char buffer[20] = "unchanged";
    EXPECT_EQ(PDDocGetInfo(doc.get(), "Title", nullptr, 0), 10);
    // With no room even for the zero byte, the buffer must stay as it was.
    EXPECT_EQ(PDDocGetInfo(doc.get(), "Title", buffer, 0), 0);
    EXPECT_STREQ(buffer, "unchanged");
    EXPECT_EQ(PDDocGetInfo(doc.get(), "Title", buffer, 5), 4);
    EXPECT_STREQ(buffer, "Long");
    EXPECT_EQ(PDDocGetInfo(doc.get(), "Author", buffer, 5), 0);
    EXPECT_EQ(PDDocGetFileName(doc.get(), buffer, sizeof buffer), 5);
    EXPECT_STREQ(buffer, "1.pdf");

    EXPECT_EQ(PDDocGetID(doc.get(), 0, buffer, 2), 3);
    // The buffer still held "1.pdf". The first two bytes were overwritten, and the "p" shows that
    // nothing was written after them.
    EXPECT_EQ(std::string(buffer, 3), "\1\2p"); // two bytes of the identifier, without a zero byte
    EXPECT_EQ(PDDocGetID(doc.get(), 0, nullptr, 0), 3);
    // The second part is empty, and a part 2 does not exist: both give 0 without an error.
    EXPECT_EQ(PDDocGetID(doc.get(), 1, buffer, 2), 0);
    EXPECT_EQ(PDDocGetID(doc.get(), 2, nullptr, 0), 0);
    EXPECT_RAISES(kErrorBadParameter, PDDocGetID(doc.get(), 0, buffer, 0));

    // The fourth problem is dropped. The null messages must be accepted as empty texts.
    for (int i = 1; i <= 4; i++) PDDocAddError(doc.get(), RTErrorCode(i), i == 2 ? "second" : nullptr);
    EXPECT_EQ(PDDocGetNumErrors(doc.get()), 3);
    RTErrorCode code;
    // A size of 1 leaves room only for the zero byte, but the result is still the 6 bytes of
    // "second".
    EXPECT_EQ(PDDocGetNthError(doc.get(), 1, &code, buffer, 1), 6);
    EXPECT_EQ(code, 2u);
    EXPECT_STREQ(buffer, "");
    EXPECT_RAISES(kErrorBadParameter, PDDocGetNthError(doc.get(), 3, &code, buffer, 1));
}

// A long manual can have a named destination for each of its headings.
TEST_F(Documents, OfAListThatIsTooLongOnlyTheEndIsMissing) {
    std::string places;
    // Entry Hn has the value n, so a lookup shows whether the right value was kept.
    for (int i = 0; i < 20000; i++) places += "/H" + std::to_string(i) + ' ' + std::to_string(i) + ' ';
    const PDDocPtr doc(Open(FileText(
        {{1, "<< /Pages 2 0 R /Dests 3 0 R >>"}, {2, "<< /Type /Page >>"}, {3, "<< " + places + ">>"}})));
    const LumObj list = LumDictGet(LumDocGetRoot(PDDocGetLumDoc(doc.get())), atom::Dests);
    EXPECT_EQ(LumIntegerValue(LumDictGet(list, RTAtomFromString("H16000"))), 16000);
    EXPECT_FALSE(LumDictKnown(list, RTAtomFromString("H19999")));
    // The whole cut-off end makes a single problem, not one for each missing entry.
    ASSERT_EQ(PDDocGetNumErrors(doc.get()), 1);
    RTErrorCode code;
    // Only the code is wanted, so the buffer may be null.
    PDDocGetNthError(doc.get(), 0, &code, nullptr, 0);
    EXPECT_EQ(code, kErrorLongList);
}

} // namespace
