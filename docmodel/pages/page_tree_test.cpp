/*
 * Opens small documents whose page trees are written out as text, many of them damaged, and checks
 * which pages are found. Pages are recognized by their entry N or by an object number that follows
 * from their index. The tests go from index to page and back, and also cover inherited attributes,
 * renumbering after a change, and the entries that a repair writes into the tree.
 */
#include "docmodel/pages/page_tree.h"

#include "docmodel/records.h"
#include "docmodel/test_model.h"
#include "objects/containers.h"

namespace {

class PageTree : public ModelTest {
protected:
    // Returns the names of all pages (their entries N), or "-" for pages that can't be read.
    static std::string Names(PDDoc* doc) {
        std::string names;
        for (int32_t i = 0; i < PDDocGetNumPages(doc); i++) {
            const PDPagePtr page(PDDocAcquirePage(doc, i));
            const LumObj dict = PDPageGetLumObj(page.get());
            // A page without a dictionary still takes up an index, so it adds a "-" instead of
            // being left out.
            names += LumObjIsNull(dict) ? "-" : LumNameString(LumDictGet(dict, atom::N));
        }
        return names;
    }
};

// Objects 10 to 13 are the pages a to d.
TEST_F(PageTree, PagesAreFoundInAnyTree) {
    const std::string a = "10 0 R ", b = "11 0 R ", c = "12 0 R ", d = "13 0 R ";
    // Each case gives the entries of the root (object 2) and of objects 3 and 4, and the expected
    // names in order. In "a loop", the walk enters node 3, takes a, skips nodes 2 and 3 because it
    // has entered them already, takes b, and then c from the root. In "holes", object 99 and the
    // number 7 are no dictionaries but count as pages, which gives "a--b".
    const struct {
        const char* what;
        std::string root, node3, node4;
        const char* pages;
    } cases[] = {
        {"sound", "/Count 4 /Kids [3 0 R 4 0 R]", "/Count 3 /Kids [" + a + b + c + "]",
         "/Count 1 /Kids [" + d + "]", "abcd"},
        {"empty nodes", "/Count 2 /Kids [3 0 R 4 0 R]", "/Count 0 /Kids []", "/Count 2 /Kids [" + a + b + "]",
         "ab"},
        {"no counts", "/Kids [3 0 R 4 0 R]", "/Kids [" + a + b + "]", "/Kids [" + c + d + "]", "abcd"},
        {"count 0", "/Count 0 /Kids [3 0 R 4 0 R]", "/Count 0 /Kids [" + a + b + "]", "/Kids [" + c + d + "]",
         "abcd"},
        {"counts too high", "/Count 9 /Kids [3 0 R 4 0 R]", "/Count 5 /Kids [" + a + b + "]",
         "/Count 4 /Kids [" + c + "]", "abc"},
        {"counts too low", "/Count 2 /Kids [3 0 R 4 0 R]", "/Count 1 /Kids [" + a + b + "]",
         "/Count 1 /Kids [" + c + "]", "abc"},
        {"wrong in the middle", "/Count 4 /Kids [3 0 R 4 0 R]", "/Count 3 /Kids [" + a + b + "]",
         "/Count 1 /Kids [" + c + d + "]", "abcd"},
        {"strange counts", "/Count -3 /Kids [3 0 R 4 0 R]", "/Count (x) /Kids [" + a + b + "]",
         "/Count 99999999999 /Kids [" + c + "]", "abc"},
        {"a loop", "/Count 4 /Kids [3 0 R " + c + "]", "/Count 3 /Kids [" + a + "2 0 R 3 0 R " + b + "]",
         "null", "abc"},
        {"holes", "/Count 4 /Kids [" + a + "99 0 R 7 " + b + "]", "null", "null", "a--b"},
        {"a damaged page", "/Count 3 /Kids [" + a + "4 0 R " + b + "]", "null", "/N /d ]", "adb"},
        {"a page twice", "/Count 3 /Kids [" + a + b + a + "]", "null", "null", "aba"},
    };
    for (const auto& each : cases) {
        Objects objects = {{1, "<< /Pages 2 0 R >>"},
                           {2, "<< " + each.root + " >>"},
                           {3, "<< /Parent 2 0 R " + each.node3 + " >>"},
                           {4, "<< /Parent 2 0 R " + each.node4 + " >>"}};
        for (int i = 5; i < 10; i++) objects.push_back({i, "null"});
        // FindByCounts refuses pages without a Parent, so even the sound tree can't be searched by
        // its counts until a walk has given them one.
        for (char name = 'a'; name <= 'd'; name++)
            objects.push_back({10 + name - 'a', std::string("<< /N /") + name + " >>"}); // without a Parent
        const PDDocPtr doc(Open(FileText(objects)));
        EXPECT_EQ(Names(doc.get()), each.pages) << each.what;
    }
}

// The middle node has more than 256 kids and a Count equal to their number, so both directions
// take the short way. For index 150, the first node accounts for 2 pages, and kid 148 of the
// middle node is object 156. On the way back, position 148 plus the 2 pages in front gives 150
// again.
TEST_F(PageTree, LongTreesAreFoundByNumberAndByObject) {
    // A node with 300 pages, between two nodes with one or two pages.
    Objects objects = {{1, "<< /Pages 2 0 R >>"},
                       {2, "<< /Count 303 /MediaBox [0 0 100 200] /Kids [3 0 R 4 0 R 5 0 R] >>"}};
    std::string kids[3];
    for (int i = 0; i < 303; i++) {
        // Pages 0 and 1 go to object 3, pages 2 to 301 to object 4, and page 302 to object 5.
        const int node = i < 2 ? 0 : i < 302 ? 1 : 2;
        kids[node] += std::to_string(6 + i) + " 0 R ";
    }
    for (int node = 0; node < 3; node++)
        objects.push_back({3 + node, "<< /Parent 2 0 R /Count " +
                                         std::to_string(node == 0   ? 2
                                                        : node == 1 ? 300
                                                                    : 1) +
                                         " /Kids [" + kids[node] + "] >>"});
    for (int i = 0; i < 303; i++)
        objects.push_back({6 + i, "<< /Parent " + std::to_string(i < 2 ? 3 : i < 302 ? 4 : 5) + " 0 R >>"});
    const PDDocPtr doc(Open(FileText(objects)));
    // The order jumps back as well as forward, so the step kept for the root is sometimes in front
    // of the wanted page and sometimes past it.
    for (int32_t index : {302, 0, 150, 151, 2, 1, 301}) {
        const LumObj page = PageTreeGetPageObj(doc->pagesRoot, index);
        EXPECT_EQ(LumObjGetID(page), 6 + index);
        EXPECT_EQ(PageTreeGetPageObjNum(page), index);
        FixedRect box;
        EXPECT_TRUE(PDGetInheritedRect(page, atom::MediaBox, &box));
    }
    // The root has no Parent, so it has no place among the pages.
    EXPECT_EQ(PageTreeGetPageObjNum(doc->pagesRoot), -1);
}

TEST_F(PageTree, EachLevelOfADeepTreeCanHaveAPage) {
    // Node i is object 2 + 2 * i. Its kids are page i, which is object 3 + 2 * i, and the next
    // node, so its Count is 200 - i.
    constexpr int kLevels = 200, kTurned = 120;
    Objects objects = {{1, "<< /Pages 2 0 R >>"}};
    for (int i = 0; i < kLevels; i++) {
        const std::string node = std::to_string(2 + 2 * i), above = std::to_string(2 * i) + " 0 R",
                          page = std::to_string(3 + 2 * i) + " 0 R ",
                          below = i + 1 < kLevels ? std::to_string(4 + 2 * i) + " 0 R" : "";
        objects.push_back({2 + 2 * i, "<< /Count " + std::to_string(kLevels - i) + " /Kids [" + page + below +
                                          "]" + (i ? " /Parent " + above : " /MediaBox [0 0 100 100]") +
                                          (i == kTurned ? " /Rotate 90 >>" : " >>")});
        objects.push_back({3 + 2 * i, "<< /Parent " + node + " 0 R >>"});
    }
    const PDDocPtr doc(Open(FileText(objects)));
    ASSERT_EQ(PDDocGetNumPages(doc.get()), kLevels);
    // Page i lies at depth i + 1, and FindByCounts gives up at depth 64, so it can't get further
    // than index 62. The list is therefore in use from index 199 at the latest. The climb from
    // that page to the MediaBox of the root passes 200 nodes, enough for HolderOf to store its
    // results.
    for (int32_t index : {0, 199, 100, 119, 120, 63, 64, 65, 198}) {
        const PDPagePtr page(PDDocAcquirePage(doc.get(), index));
        EXPECT_EQ(LumObjGetID(PDPageGetLumObj(page.get())), 3 + 2 * index);
        EXPECT_EQ(PageTreeGetPageObjNum(PDPageGetLumObj(page.get())), index);
        // Page 120 is a kid of the node with the Rotate entry, so it is the first page to inherit
        // it.
        EXPECT_EQ(PDPageGetRotate(page.get()), index < kTurned ? 0 : 90);
        FixedRect box;
        PDPageGetMediaBox(page.get(), &box);
        EXPECT_EQ(box.right, IntToFixed(100));
    }
}

// This search must end long before the time-out. The object is its own parent, and comes after very many
// empty nodes in its list of kids.
TEST_F(PageTree, AnObjectBelowARingOfParentsIsNoPage) {
    // Object 5 finds itself at position 32000 of its own Kids. Its Count of 0 differs from the
    // number of kids, so IndexOf has to go through the siblings in front. They are empty and leave
    // the index at 0, so the limit on pages is never reached, and only the StepLimit ends the
    // search.
    constexpr int kObjects = 20000;
    std::string kids;
    for (int i = 0; i < 32000; i++) kids += "4 0 R ";
    Objects objects = {{1, "<< /Pages 2 0 R >>"},
                       {2, "<< /Kids [3 0 R] /Count 1 >>"},
                       {3, "<< /Parent 2 0 R >>"},
                       {4, "<< /Kids [] /Count 0 >>"},
                       {5, "<< /Kids [" + kids + "5 0 R] /Count 0 /Parent 5 0 R >>"}};
    for (int i = 6; i < kObjects; i++) objects.push_back({i, "0"});
    const PDDocPtr doc(Open(FileText(objects)));
    EXPECT_EQ(PageTreeGetPageObjNum(LumDocGetObject(PDDocGetLumDoc(doc.get()), 5)), -1);
}

TEST_F(PageTree, PagesAreRenumberedAfterAChange) {
    const PDDocPtr doc(Open(PagesText({"/N /a", "/N /b", "/N /c"})));
    // Both pages stay acquired during the change, because PDDocRenumberPages has to update their
    // records.
    const PDPagePtr last(PDDocAcquirePage(doc.get(), 2));
    const PDPagePtr first(PDDocAcquirePage(doc.get(), 0));
    LumArrayRemove(LumDictGet(doc->pagesRoot, atom::Kids), PDPageGetLumObj(first.get()));
    // Count has to change together with Kids, otherwise the root would claim a page that is gone.
    LumDictPut(doc->pagesRoot, atom::Count, LumDirectInteger(2));
    PDDocRenumberPages(doc.get());
    EXPECT_EQ(PDPageGetNumber(last.get()), 1);
    // The removed page is no longer among the Kids of a node, so IndexOf returns -1 for it.
    EXPECT_EQ(PDPageGetNumber(first.get()), -1);
    EXPECT_EQ(Names(doc.get()), "bc");
}

TEST_F(PageTree, RepairWritesCountsParentsAndTypes) {
    // The Count of 0 in the root is what makes PageTreeCountPages correct the tree. Object 4 has
    // no Kids and so counts as a page.
    const PDDocPtr doc(Open(FileText({{1, "<< /Pages 2 0 R >>"},
                                      {2, "<< /Kids [3 0 R 4 0 R] /Count 0 >>"},
                                      {3, "<< /Kids [5 0 R] >>"},
                                      {4, "<< >>"},
                                      {5, "<< /Type /Page >>"}})));
    const auto object = [&](int number) { return LumDocGetObject(PDDocGetLumDoc(doc.get()), number); };
    // Object 3 contributes the one page below it and object 4 itself, which makes 2.
    EXPECT_EQ(LumDictGetInteger(object(2), atom::Count, -1), 2);
    EXPECT_EQ(LumDictGetInteger(object(3), atom::Count, -1), 1);
    EXPECT_EQ(LumDictGetName(object(3), atom::Type), atom::Pages);
    EXPECT_EQ(LumDictGetName(object(4), atom::Type), atom::Page);
    EXPECT_TRUE(LumObjEqual(LumDictGet(object(4), atom::Parent), object(2)));
    EXPECT_TRUE(LumObjEqual(LumDictGet(object(5), atom::Parent), object(3)));
}

} // namespace
