// Tests destinations, actions, bookmarks and articles.
#include "docmodel/navigation/annotations.h"
#include "docmodel/navigation/bookmarks.h"
#include "docmodel/navigation/name_tree.h"
#include "docmodel/test_model.h"
#include "objects/containers.h"
#include "objects/document.h"
#include "support/notifications.h"

#include <random>

namespace {

// Each test writes a small damaged or unusual file as text, opens it, and takes objects from it by
// the numbers they have in that text.
class Navigation : public ModelTest {
protected:
    // Opens a document with two pages (objects 3 and 4). `catalog` has more entries for the catalog, and
    // `more` has more objects.
    PDDoc* OpenWith(const std::string& catalog, const Objects& more) {
        // The numbers 1 to 4 are taken here, so the objects in `more` start at 5. The page with
        // index 0 is object 3, and the page with index 1 is object 4.
        Objects objects = {{1, "<< /Type /Catalog /Pages 2 0 R " + catalog + " >>"},
                           {2, "<< /Type /Pages /Kids [3 0 R 4 0 R] /Count 2 /MediaBox [0 0 300 300] >>"},
                           {3, "<< /Type /Page /Parent 2 0 R >>"},
                           {4, "<< /Type /Page /Parent 2 0 R >>"}};
        objects.insert(objects.end(), more.begin(), more.end());
        return Open(FileText(objects));
    }
    static LumObj Get(PDDoc* doc, int32_t number) { return LumDocGetObject(PDDocGetLumDoc(doc), number); }
};

// Longer titles would be cut to fit the buffer; those in these tests have a few characters.
std::string TitleOf(PDBookmark bookmark) {
    char title[100] = "";
    PDBookmarkGetTitle(bookmark, title, sizeof title);
    return title;
}

} // namespace

// A place that is null, absent or extremely small must come back as kDestUnchanged, so that a
// viewer can keep its current position. A zoom of 0 in the file stays 0 and is not the same as an
// open zoom.
TEST_F(Navigation, DestinationsSayWhatTheyLeaveOpen) {
    const PDDocPtr doc(OpenWith("", {{5, "[4 0 R /XYZ null 20 0]"},
                                     {6, "[3 0 R /FitR 10 500 300 20]"},
                                     {7, "[9 /FitBH 77]"},
                                     {8, "[4 0 R]"},
                                     {9, "[3 0 R /FitH -32768]"},
                                     {10, "[3 0 R /XYZ -2147483648 -32768.0 0]"}}));
    constexpr Fixed open = kDestUnchanged;
    // Object 5 gives null for the left edge and 20 for the top, so only the top is set. Object 8
    // names a page but no way to fit it, and is expected to read as FitR with four open edges.
    const struct {
        int32_t object, page;
        RTAtom fit;
        FixedRect rect; // left, top, right, bottom
        Fixed zoom;
    } cases[] = {
        {5, 1, atom::XYZ, {open, IntToFixed(20), open, open}, 0},
        {6, 0, atom::FitR, {IntToFixed(10), IntToFixed(500), IntToFixed(300), IntToFixed(20)}, open},
        {7, 9, atom::FitBH, {open, IntToFixed(77), open, open}, open},
        {8, 1, atom::FitR, {open, open, open, open}, open},
        {9, 0, atom::FitH, {open, open, open, open}, open},
        {10, 0, atom::XYZ, {open, open, open, open}, 0},
    };
    for (const auto& expected : cases) {
        int32_t page;
        RTAtom fit;
        FixedRect rect;
        Fixed zoom;
        PDViewDestGetAttr(Get(doc.get(), expected.object), &page, &fit, &rect, &zoom);
        EXPECT_EQ(page, expected.page) << expected.object;
        EXPECT_EQ(fit, expected.fit) << expected.object;
        EXPECT_EQ(rect, expected.rect) << expected.object;
        EXPECT_EQ(zoom, expected.zoom) << expected.object;
    }
    // PDViewDestGetAttr above passes on the page number 9 as the file has it.
    // PDViewDestGetPageNumber compares it with the document and reports -1.
    EXPECT_EQ(PDViewDestGetPageNumber(Get(doc.get(), 7), doc.get()), -1) << "there are two pages";
    // The catalog has neither Dests nor Names, so the name A leads nowhere. Reading the attributes
    // of the result must raise an error even if the caller wants none of them.
    const PDViewDest missing = PDViewDestResolve(LumDirectName(atom::A), doc.get());
    EXPECT_RAISES(kErrorBadAction, PDViewDestGetAttr(missing, nullptr, nullptr, nullptr, nullptr));
}

// Callers see places relative to the lower left corner of the page's MediaBox, here (32700,
// -70000), while the file keeps the full coordinates.
TEST_F(Navigation, PlacesOnAFarPageCountFromItsEdge) {
    const std::string rect = "[32710 -70001 32790.5 -69901]";
    const PDDocPtr doc(Open(
        FileText({{1, "<< /Type /Catalog /Pages 2 0 R >>"},
                  {2, "<< /Type /Pages /Kids [3 0 R] /Count 1 /MediaBox [32700 -70000 33000 -69000] >>"},
                  {3, "<< /Type /Page /Parent 2 0 R /Annots [<< /Subtype /Text /Rect " + rect + " >>] >>"},
                  {4, "[3 0 R /FitR 32710 -70001 32790.5 -69901]"},
                  {5, "[0 /FitR 32710 -70001 32790.5 -69901]"},
                  {6, "<< /P 3 0 R /R " + rect + " >>"}})));
    // Left is 32710 - 32700 = 10, top is -69901 + 70000 = 99, right is 32790.5 - 32700 = 90.5 and
    // bottom is -70001 + 70000 = -1. The place may lie partly outside the page.
    constexpr FixedRect place = {10 * kFixedOne, 99 * kFixedOne, 90 * kFixedOne + kFixedHalf, -kFixedOne};
    FixedRect found;
    // Object 4 refers to the page itself and object 5 gives its index 0. Both must find the same
    // MediaBox.
    for (int32_t dest : {4, 5}) {
        PDViewDestGetAttr(Get(doc.get(), dest), nullptr, nullptr, &found, nullptr);
        EXPECT_EQ(found, place) << dest;
    }
    EXPECT_TRUE(PDBeadGetRect(Get(doc.get(), 6), &found));
    EXPECT_EQ(found, place);

    const PDPagePtr page(PDDocAcquirePage(doc.get(), 0));
    const PDAnnot note = PDPageGetAnnot(page.get(), 0);
    EXPECT_TRUE(PDAnnotGetRect(note, &found));
    EXPECT_EQ(found, place);
    // Setting the rectangle has to add the corner of the page again: the left edge 9 is stored as
    // 9 + 32700 = 32709. The top edge was not moved, so entry 3 stays -69901.
    found.left -= kFixedOne;
    PDAnnotSetRect(note, &found);
    EXPECT_EQ(LumIntegerValue(LumArrayGet(LumDictGet(note, atom::Rect), 0)), 32709);
    EXPECT_EQ(LumIntegerValue(LumArrayGet(LumDictGet(note, atom::Rect), 3)), -69901);
}

TEST_F(Navigation, NamesLeadToDestinations) {
    const PDDocPtr doc(
        OpenWith("/Dests << /Old [4 0 R /Fit] /Old [3 0 R /Fit] >> /Names << /Dests 5 0 R >>",
                 {{5, "<< /Kids [6 0 R 7 0 R 5 0 R] >>"}, // the last kid is the node itself
                  {6, "<< /Limits [(a) (chap)] /Names [(a) [3 0 R /Fit] (a) [4 0 R /Fit] "
                      "(chap) << /D [4 0 R /Fit] >>] >>"},
                  {7, "<< /Limits [(chapter 2) (x)] /Names [(x) [3 0 R /FitB] (chapter 2) [4 0 R /FitB]] >>"},
                  {8, "[/Old /None (chap) (chapter 2) (b) (zzz) /chap (Old) (a)]"}}));
    // A name and a string with the same bytes must lead to the same destination, wherever it is
    // stored: /chap is found in the name tree, and (Old) in the dictionary of the catalog.
    const LumObj names = Get(doc.get(), 8);
    // The key (chapter 2) gives 1 although its leaf is out of order: the binary search stops at
    // (x), and the scan of all names then finds it. The key (b) is within the Limits of the first
    // leaf but is not among its names, so it gives -1.
    const int32_t pages[] = {0, -1, 1, 1, -1, -1, 1, 0, 0};
    for (int32_t i = 0; i < 9; i++) {
        LumObj found;
        // Only (zzz), at index 5, may raise an error. It is after (x), so the search goes on to
        // the third kid, which is the root itself and has no Limits. RTTry keeps such an error
        // from ending the loop, and `found` stays null.
        const RTErrorCode error = RTTry([&] { found = PDViewDestResolve(LumArrayGet(names, i), doc.get()); });
        const int32_t page = LumObjIsNull(found) ? -1 : PDViewDestGetPageNumber(found, doc.get());
        EXPECT_TRUE(page == pages[i] && (!error || i == 5)) << i << " " << page << " " << std::hex << error;
    }
}

TEST_F(Navigation, ActionsOfEveryForm) {
    const PDDocPtr doc(
        OpenWith("/Threads [10 0 R 11 0 R]", {{5, "<< /Dest [3 0 R /Fit] /A << /S /Launch >> >>"},
                                              {6, "<< /S /GoToR /D (a chapter) /F (b.pdf) >>"},
                                              {7, "<< /S /Thread /D (Second) /B 3 >>"},
                                              {8, "<< /S /Thread /D 0 >>"},
                                              {9, "<< /S 12 >>"},
                                              {10, "<< /F 12 0 R >>"},
                                              {11, "<< /F 12 0 R /I << /Title (Second) >> >>"},
                                              {12, "<< /N 13 0 R /R [0 0 9 9] /P 3 0 R /T 11 0 R >>"},
                                              {13, "<< /N 12 0 R /R [0 0 9 9] /P 4 0 R >>"}}));
    const PDAction dest = LumDictGetAction(Get(doc.get(), 5));
    EXPECT_EQ(PDActionGetSubtype(dest), atom::GoTo) << "Dest comes before A";
    // A plain destination also serves as its own GoTo action, so asking the action for its
    // destination gives the same object back.
    EXPECT_TRUE(PDActionEqual(PDActionGetDest(dest), dest));
    EXPECT_FALSE(PDActionHasNamedDest(dest));

    const PDAction remote = Get(doc.get(), 6);
    char name[4] = "";
    EXPECT_TRUE(PDActionHasNamedDest(remote));
    // Without a buffer the result is the full length, 9 for "a chapter". With a buffer it is the
    // number of characters written: 4 bytes hold 3 characters and the final zero.
    EXPECT_EQ(PDActionGetDestinationName(remote, nullptr, 0), 9);
    EXPECT_EQ(PDActionGetDestinationName(remote, name, sizeof name), 3);
    EXPECT_STREQ(name, "a c");

    const PDThread second = PDActionGetThread(Get(doc.get(), 7), doc.get());
    EXPECT_TRUE(PDThreadEqual(second, Get(doc.get(), 11)));
    // The beads 12 and 13 form a ring, and counting goes on around it: 0 is 12, 1 is 13, 2 is 12
    // again, and 3 is 13.
    EXPECT_TRUE(PDBeadEqual(PDActionGetBead(Get(doc.get(), 7), second), Get(doc.get(), 13)));
    // A number in D is an index into Threads, so 0 is object 10.
    EXPECT_TRUE(PDThreadEqual(PDActionGetThread(Get(doc.get(), 8), doc.get()), Get(doc.get(), 10)));
    // An S that is not a name gives no subtype but raises no error. A dictionary without S, such
    // as the bead below, is not accepted as an action at all.
    EXPECT_EQ(PDActionGetSubtype(Get(doc.get(), 9)), kNoAtom);
    EXPECT_RAISES(kErrorBadAction, PDActionFromLumObj(Get(doc.get(), 12)));
    for (const RTAtom event : {atom::U, atom::D}) {
        EXPECT_RAISES(kErrorBadAction, PDLinkAnnotGetMouseAction(LumDirectName(atom::A), event));
        EXPECT_RAISES(kErrorBadAction, PDLinkAnnotHasMouseAction(LumDirectName(atom::A), event));
    }
}

// Opens and closes bookmarks at random.
TEST_F(Navigation, BookmarksCountWhatIsVisible) {
    constexpr int kItems = 60, kRoot = 5; // the object of the root; those of the items follow
    // The fixed seed gives the same tree and the same steps in each run, so a failure can be
    // repeated.
    std::minstd_rand random(3);
    std::vector<std::vector<int>> children(kItems + 1);
    // The parent of item i is one of 0 to i - 1, so the links cannot form a ring and each item is
    // below the root, which is 0.
    for (int i = 1; i <= kItems; i++) children[random() % i].push_back(i);
    Objects items;
    auto object = [](int item) { return std::to_string(kRoot + item) + " 0 R"; };
    for (int i = 0; i <= kItems; i++) {
        std::string text = "<< /Title (" + std::to_string(i) + ")";
        const auto& below = children[size_t(i)];
        if (!below.empty()) text += " /First " + object(below.front()) + " /Last " + object(below.back());
        // The root is in no list of children, so it gets no Parent, Prev or Next.
        for (int parent = 0; parent <= kItems; parent++) {
            const auto& siblings = children[size_t(parent)];
            const auto at = std::find(siblings.begin(), siblings.end(), i);
            if (at == siblings.end()) continue;
            text += " /Parent " + object(parent);
            if (at != siblings.begin()) text += " /Prev " + object(at[-1]);
            if (at + 1 != siblings.end()) text += " /Next " + object(at[1]);
        }
        // All items are closed at first. The root is always open.
        const int count = int(below.size());
        // A negative Count marks a closed item. Since all items are closed, the number of direct
        // children is also the number of items that opening would show.
        items.push_back({kRoot + i, text + " /Count " + std::to_string(i ? -count : count) + " >>"});
    }
    const PDDocPtr doc(OpenWith("/Outlines 5 0 R", items));
    const PDBookmark root = PDDocGetBookmarkRoot(doc.get());

    std::vector<bool> isOpen(kItems + 1);
    isOpen[0] = true;
    for (int round = 0; round < 1000; round++) {
        const int item = 1 + int(random() % kItems);
        const bool open = random() % 2;
        // The item may itself be hidden below a closed one. Its new state must then show up in the
        // counts once the items above it are opened.
        PDBookmarkSetOpen(Get(doc.get(), kRoot + item), open);
        if (!children[size_t(item)].empty()) isOpen[size_t(item)] = open;

        // This simple model lists the root and the visible items from top to bottom. Children are
        // pushed in reverse, so that the first child is taken next and its whole branch comes
        // before its siblings.
        std::vector<int> visible;
        std::vector<int> todo = {0};
        while (!todo.empty()) {
            const int next = todo.back();
            todo.pop_back();
            visible.push_back(next);
            if (isOpen[size_t(next)])
                todo.insert(todo.end(), children[size_t(next)].rbegin(), children[size_t(next)].rend());
        }
        // The root is in `visible` but does not count itself.
        ASSERT_EQ(PDBookmarkGetCount(root), int(visible.size()) - 1);
        // Both positions can be 0, the root, and `to` can be before `from`, so moves in both
        // directions and back to the root are covered.
        const int32_t from = int32_t(random() % visible.size()), to = int32_t(random() % visible.size());
        const PDBookmark there =
            PDBookmarkGetItemRelative(Get(doc.get(), kRoot + visible[size_t(from)]), to - from);
        ASSERT_EQ(TitleOf(there), std::to_string(visible[size_t(to)])) << from << " to " << to;
        // Index 0 is the first item below the root, so the last valid index is visible.size() - 2
        // and this one is just past the end.
        ASSERT_FALSE(PDBookmarkIsValid(PDBookmarkGetItemPriv(doc.get(), int32_t(visible.size()) - 1)));
    }
    // Opening and closing bookmarks must not make the document count as changed.
    EXPECT_FALSE(LumDocIsDirty(PDDocGetLumDoc(doc.get())));
    EXPECT_EQ(TitleOf(PDBookmarkGetByTitle(root, "42", 2, -1)), "42") << "closed items are searched too";
    // Depth 0 allows only the root, whose title is "0".
    EXPECT_FALSE(PDBookmarkIsValid(PDBookmarkGetByTitle(root, "42", 2, 0)));
}

// The root claims one item, but Next links 100 of them, and the last link leads to object 106,
// which the file does not have. PDDocCountBookmarks is called until it says that it is done.
TEST_F(Navigation, ALongOutlineIsCountedInSteps) {
    constexpr int kItems = 100;
    Objects objects = {{5, "<< /First 6 0 R /Count 1 >>"}};
    for (int i = 6; i < 6 + kItems; i++)
        objects.push_back({i, "<< /Parent 5 0 R /Next " + std::to_string(i + 1) + " 0 R >>"});
    const PDDocPtr doc(OpenWith("/Outlines 5 0 R", objects));
    int calls = 0;
    // The limit on calls ends the loop even if the counting never finishes.
    for (RTBool isDone = false; !isDone && calls < kItems; calls++) {
        const PDBookmark root = PDDocCountBookmarks(doc.get(), 0, &isDone);
        // Until the last step the root keeps the count from the file, 1. No partial count may be
        // visible.
        EXPECT_EQ(PDBookmarkGetCount(root), isDone ? kItems : 1);
    }
    EXPECT_GT(calls, 3);
    EXPECT_EQ(PDBookmarkGetCount(PDDocGetBookmarkRoot(doc.get())), kItems);
}

// The count of the root leaves out the items below chapter 1. Chapter 1 itself claims too many, and chapter 2
// has no count. Section 1.2 has no Parent, the Prev of chapter 2 is wrong, and the Next of section 2.1 leads
// to chapter 3, which is on a higher level.
TEST_F(Navigation, WrongCountsAndLinksOfBookmarksAreCorrected) {
    const PDDocPtr doc(
        OpenWith("/Outlines 5 0 R",
                 {{5, "<< /First 6 0 R /Last 11 0 R /Count 3 >>"},
                  {6, "<< /Title (1) /Parent 5 0 R /First 7 0 R /Last 8 0 R /Next 9 0 R /Count 9 >>"},
                  {7, "<< /Title (1.1) /Parent 6 0 R /Next 8 0 R >>"},
                  {8, "<< /Title (1.2) /Prev 7 0 R >>"},
                  {9, "<< /Title (2) /Parent 5 0 R /First 10 0 R /Last 10 0 R /Prev 10 0 R /Next 11 0 R >>"},
                  {10, "<< /Title (2.1) /Parent 9 0 R /Next 11 0 R >>"},
                  {11, "<< /Title (3) /Parent 5 0 R /Prev 9 0 R >>"}}));
    // Lists the titles of all visible items by index. Each item must also be reached by a relative
    // move from the first item and from the last, which follows the wrong links forwards and
    // backwards.
    const auto lines = [&] {
        std::string text;
        const int32_t last = PDBookmarkGetCount(PDDocGetBookmarkRoot(doc.get())) - 1;
        for (int32_t i = 0; i <= last; i++) {
            const std::string title = TitleOf(PDBookmarkGetItemPriv(doc.get(), i));
            text += title + ' ';
            for (const int32_t from : {0, last}) {
                const PDBookmark start = PDBookmarkGetItemPriv(doc.get(), from);
                EXPECT_EQ(TitleOf(PDBookmarkGetItemRelative(start, i - from)), title) << "from " << from;
            }
        }
        return text;
    };
    // Chapter 1 is open because its Count is positive, even though 9 is wrong. Chapter 2 has no
    // Count and so is closed, which hides 2.1. The root must count 5 items, not 3.
    EXPECT_EQ(lines(), "1 1.1 1.2 2 3 ");
    PDBookmarkSetOpen(Get(doc.get(), 9), true);
    // Chapter 3 must appear once, although both chapter 2 and section 2.1 have it as Next.
    EXPECT_EQ(lines(), "1 1.1 1.2 2 2.1 3 ");
    PDBookmarkSetOpen(Get(doc.get(), 6), false);
    EXPECT_EQ(lines(), "1 2 2.1 3 ");
    // The corrected counts and links must not make the document count as changed either.
    EXPECT_FALSE(LumDocIsDirty(PDDocGetLumDoc(doc.get())));
}

TEST_F(Navigation, APageThatADamagedOutlineLinksToKeepsItsParent) {
    // Object 3 is a page, and its Parent is the page tree node 2. If reading the outline set
    // Parent to the outline root, the page would lose its place in the page tree.
    const PDDocPtr doc(OpenWith("/Outlines 5 0 R", {{5, "<< /First 3 0 R /Last 3 0 R /Count 1 >>"}}));
    PDDocGetBookmarkRoot(doc.get());
    EXPECT_TRUE(LumObjEqual(LumDictGet(Get(doc.get(), 3), atom::Parent), Get(doc.get(), 2)));
}

// Plug-ins can also open a file without the document model.
TEST_F(Navigation, BookmarksNeedNoPDDoc) {
    LumDoc* doc = LumDocCreate(0);
    const PDBookmark chapter = LumNewDict(doc, true, 1);
    // Closing only changes the sign: 3 becomes -3, so the number of items is still known when the
    // bookmark is opened again.
    LumDictPut(chapter, atom::Count, LumDirectInteger(3));
    PDBookmarkSetOpen(chapter, false);
    EXPECT_EQ(LumDictGetInteger(chapter, atom::Count, 0), -3);
    LumDocClose(doc);
}

// Object 6 is its own parent, child and sibling. What matters most is that each call returns; for
// some calls the result is not even checked.
TEST_F(Navigation, RingsEnd) {
    const PDDocPtr doc(OpenWith("/Outlines 5 0 R /Threads [7 0 R]",
                                {{5, "<< /First 6 0 R /Count 5 >>"},
                                 {6, "<< /Parent 6 0 R /Next 6 0 R /First 6 0 R /Prev 6 0 R /Count -3 >>"},
                                 {7, "<< /F 8 0 R >>"},
                                 {8, "<< /N 9 0 R /R [0 0 1 1] /P 3 0 R >>"},
                                 {9, "<< /N 9 0 R /R [0 0 1 1] /P 3 0 R >>"}}));
    const PDBookmark item = PDBookmarkGetFirstChild(PDDocGetBookmarkRoot(doc.get()));
    EXPECT_FALSE(PDBookmarkIsValid(PDBookmarkGetItemRelative(item, 30000)));
    EXPECT_FALSE(PDBookmarkIsValid(PDBookmarkGetItemRelative(item, -30000)));
    EXPECT_FALSE(PDBookmarkIsValid(PDBookmarkGetByTitle(item, "x", 1, -1)));
    PDBookmarkGetIndent(item);
    PDBookmarkSetOpen(item, true);
    const PDThread thread = PDDocGetThread(doc.get(), 0);
    // Bead 8 leads to 9, and 9 leads to itself, so the ring never comes back to its first bead.
    // Counting must still end, and bead 9, from which bead 8 cannot be reached, has no index.
    EXPECT_GT(PDThreadGetNumBeads(thread), 1);
    EXPECT_EQ(PDBeadGetIndex(Get(doc.get(), 9)), -1);
}

// Three beads form a ring, and the middle one has a string where its page should be. It belongs to
// no page but must not keep the other two from being listed.
TEST_F(Navigation, PagesListTheirBeads) {
    const PDDocPtr doc(OpenWith("/Threads [5 0 R]", {{5, "<< /F 6 0 R >>"},
                                                     {6, "<< /N 7 0 R /R [0 0 1 1] /P 4 0 R >>"},
                                                     {7, "<< /N 8 0 R /R [0 0 1 1] /P (damaged) >>"},
                                                     {8, "<< /N 6 0 R /R [0 0 1 1] /P 4 0 R >>"}}));
    // The pages in the file do not list their beads yet. Both calls below add references, and
    // after them nothing is left to update.
    EXPECT_TRUE(PDDocNeedUpdatePageRefsToBeads(doc.get()));
    PDDocCreateAllPageRefsToBeads(doc.get());
    PDDocCreateAllBeadRefsToThreads(doc.get());
    EXPECT_FALSE(PDDocNeedUpdatePageRefsToBeads(doc.get()));
    const PDPagePtr page(PDBeadAcquirePage(Get(doc.get(), 8), doc.get()));
    ASSERT_TRUE(page);
    EXPECT_EQ(PDPageGetNumber(page.get()), 1);
    EXPECT_EQ(PDPageGetNumBeads(page.get()), 2);
    // The second bead of the page is object 8. Its index in the thread is 2, because the damaged
    // bead 7 still counts there.
    EXPECT_EQ(PDBeadGetIndex(PDPageGetBead(page.get(), 1)), 2);
}

// None of the fields has an appearance, but only a V with visible text needs one. An empty string,
// a lone byte order mark (FEFF) and a name such as Off do not.
TEST_F(Navigation, OnlyAFieldWithATextLacksAnAppearance) {
    const std::string field = "<< /Subtype /Widget /Rect [0 0 9 9] /V ";
    const PDDocPtr doc(OpenWith(
        "", {{5, field + "(x) >>"}, {6, field + "() >>"}, {7, field + "<FEFF> >>"}, {8, field + "/Off >>"}}));
    for (const int32_t number : {5, 6, 7, 8})
        EXPECT_EQ(PDAnnotLacksAppearance(Get(doc.get(), number)), number == 5) << number;
}
