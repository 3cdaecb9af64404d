/*
 * Checks the shape of resource trees: which entries a page brings, what is below what, in which
 * order they are enumerated, and how image bytes add up. Build opens a document of two pages and
 * makes a tree of the first without its annotations; a test adds the rest itself, because the
 * order of adding matters. Note records the entries that it is passed as text such as "Font6
 * XObject5 ", which is compared with the expected order. Objects made by the tests are numbered
 * from 5, so the numbers in that text can be matched with the lists of objects.
 */
#include "docmodel/resources/resource_tree.h"

#include "docmodel/resources/resource_records.h"
#include "docmodel/test_model.h"
#include "objects/document.h"

namespace {

// The image has 100 x 50 pixels of 8 bits, so it counts as 5000 bytes, whatever color space
// `entries` adds.
std::string Image(const std::string& entries) {
    return TestStream("/Subtype /Image /Width 100 /Height 50 /BitsPerComponent 8 " + entries, "");
}
std::string Form(const std::string& resources, const std::string& content = "") {
    return TestStream("/Subtype /Form /BBox [0 0 1 1] /Resources " + resources, content);
}
// Returns a Resources dictionary with one category. For "Font" and {5, 6}, it is << /Font << /R5 5
// 0 R /R6 6 0 R >> >>.
std::string Naming(const char* category, const std::vector<int>& numbers) {
    std::string text = "<< /" + std::string(category) + " <<";
    for (const int n : numbers) text += " /R" + std::to_string(n) + " " + std::to_string(n) + " 0 R";
    return text + " >> >>";
}

class ResourceTree : public ModelTest {
protected:
    // Returns the text of a document. Its pages are objects 3 and 4, and `others` have the numbers from 5 on.
    static std::string Text(const std::string& first, const std::string& second,
                            const std::vector<std::string>& others) {
        // The resources are pasted in front of the closing brackets, so text after them, such as
        // /Annots, becomes part of the page dictionary.
        Objects objects = {{1, "<< /Pages 2 0 R >>"},
                           {2, "<< /Kids [3 0 R 4 0 R] /Count 2 /MediaBox [0 0 99 99] >>"},
                           {3, "<< /Parent 2 0 R /Resources " + first + " >>"},
                           {4, "<< /Parent 2 0 R /Resources " + second + " >>"}};
        for (const std::string& other : others) objects.push_back({int(objects.size()) + 1, other});
        return FileText(objects);
    }

    void Build(const std::string& first, const std::string& second, const std::vector<std::string>& others) {
        doc.reset(Open(Text(first, second, others)));
        tree.reset(PDResTreeCreate(Page(0).get()));
    }

    PDPagePtr Page(int32_t index) { return PDPagePtr(PDDocAcquirePage(doc.get(), index)); }
    // Returns null if the object has no entry, which tests use to check that a page is not in the
    // tree.
    PDRes* Entry(int number) {
        return PDResFromLumObj(LumDocGetObject(PDDocGetLumDoc(doc.get()), number), tree.get());
    }

    static std::string Dump(const PDRes* entry) {
        std::string text;
        const RTStmClientProc append = [](void* bytes, int32_t count, RTWord to) {
            reinterpret_cast<std::string*>(to)->append(static_cast<char*>(bytes), size_t(count));
            return count;
        };
        // The stream is a temporary that is closed at the end of this statement, while `text`
        // still exists.
        DumpPDResTree(entry, RTStmPtr(RTProcStmWrOpen(append, reinterpret_cast<RTWord>(&text))).get());
        return text;
    }

    // The entries that were passed to Note: the category of each, and the number of its object.
    static inline std::string passed;
    // Returns false after noting the object with the number `last`. Direct objects are noted
    // without a number and never end the enumeration. With 0 for `last`, it runs to the end.
    static RTBool Note(PDRes* entry, RTWord last) {
        const LumObj obj = PDResGetLumObj(entry);
        const int number = LumObjIsIndirect(obj) ? LumObjGetID(obj) : 0;
        passed += RTAtomGetString(PDResGetCategoryName(entry)) + (number ? std::to_string(number) : "") + " ";
        return number == 0 || number != last;
    }
    std::string InOrder() {
        passed.clear();
        EXPECT_TRUE(PDResTreeEnumInOrder(tree.get(), Note, 0));
        return passed;
    }

    // Declared before `tree`, so that it is destroyed after it: the objects of the entries are
    // valid only as long as the document.
    PDDocPtr doc;
    PDResTreePtr tree;
};

TEST_F(ResourceTree, HasWhatEachKindOfResourceUses) {
    const std::string function = "<< /FunctionType 0 >>", calibrated = "[/CalRGB << >>]";
    // In each case the users follow what they use, and children come from last to first. In the
    // case with halftones, object 5 names 6, 7 and itself. So 7 comes first, after its function 9,
    // then 6 after its function 8, then 5. The link from 5 to itself adds nothing. An entry
    // without a number is a direct object, such as a halftone given by name.
    const struct {
        std::string resources;
        std::vector<std::string> objects;
        const char* inOrder;
    } cases[] = {
        {"<< /ProcSet [/PDF /Text /PDF] /Properties << /P 5 0 R >> /Shading << /S 5 0 R >> >>",
         {function},
         "ProcSet ProcSet "},
        {"<< /Font 7 /XObject << /A 1 /B << >> >> /ExtGState << /C (x) >> /ProcSet << /D 5 0 R >> >>",
         {function},
         "ExtGState XObject XObject "},
        {Naming("Font", {5}),
         {"<< /Resources " + Naming("Pattern", {6}) + " >>",
          TestStream("/Resources " + Naming("Font", {7}), ""), "<< >>"},
         "Font7 Pattern6 Font5 "},
        {Naming("ColorSpace", {5}),
         {"[/Separation /Gold 6 0 R 7 0 R]", calibrated, function},
         "TintTransform7 ColorSpace6 ColorSpace5 "},
        {Naming("ColorSpace", {5}),
         {"[/Pattern [/Indexed 6 0 R 1 (ab)]]", "[/Indexed 5 0 R 1 (ab)]"},
         "ColorSpace6 ColorSpace5 "},
        {Naming("XObject", {5}),
         {Image("/ColorSpace [/Indexed [/Separation /A 6 0 R 7 0 R] 1 (ab)]"), calibrated, function},
         "TintTransform7 ColorSpace6 XObject5 "},
        {Naming("ExtGState", {5}),
         {"<< /TR /Identity /BG 6 0 R /UCR 7 0 R /HT /Default >>", function, function},
         "UCR7 TransferFunction6 HT ExtGState5 "},
        {Naming("ExtGState", {5}),
         {"<< /TR [6 0 R /Identity 6 0 R 7 0 R 8 0 R] >>", function, function, function},
         "TransferFunction7 TransferFunction6 ExtGState5 "},
        {"<< /ExtGState << /G << /HT 5 0 R >> >> >>",
         {"<< /HalftoneType 5 /Red 6 0 R /Default 7 0 R /Again 5 0 R >>",
          "<< /HalftoneType 1 /SpotFunction 8 0 R /TransferFunction /Identity >>",
          TestStream("/HalftoneType 6 /TransferFunction 9 0 R", ""), function, function},
         "TransferFunction9 HT7 SpotFunction8 HT6 HT5 ExtGState "},
        // Circular references: from a form to itself, between two forms, and through the page.
        {Naming("XObject", {5}), {Form(Naming("XObject", {5}))}, "XObject5 "},
        {Naming("XObject", {5}),
         {Form(Naming("XObject", {6})), Form(Naming("XObject", {5}))},
         "XObject6 XObject5 "},
        {Naming("Font", {3}), {}, ""},
    };
    for (const auto& each : cases) {
        Build(each.resources, "<< >>", each.objects);
        // The page uses all the others, so it ends each listing and is left out of the table.
        EXPECT_EQ(InOrder(), each.inOrder + std::string("Page3 ")) << each.resources;
    }
}

TEST_F(ResourceTree, TellsWhatPagesShare) {
    const std::string font = "<< /Subtype /Type1 >>";
    Build("<< /XObject << /X 5 0 R >> /Font << /A 6 0 R /B 7 0 R >> >>",
          Naming("XObject", {5}) + " /Annots [<< /AP << /N 8 0 R >> >>]",
          {Form(Naming("Font", {6})), font, font, Form(Naming("Font", {9})), font});
    // Adding the same page again must not make its resources look shared. Page 1, object 4, is not
    // in the tree yet.
    PDResTreeAdd(tree.get(), Page(0).get());
    EXPECT_TRUE(PDResJustOnePage(Entry(6)));
    EXPECT_EQ(Entry(4), nullptr);

    // The annotation of page 1 uses only the font 9, so font 6 still belongs to one page. That
    // changes when page 1 itself is added, because it uses form 5, which uses font 6.
    PDResTreeAddAnnots(tree.get(), Page(1).get());
    EXPECT_TRUE(PDResJustOnePage(Entry(6)));
    PDResTreeAdd(tree.get(), Page(1).get());
    // Form 8, the appearance of the annotation, has no line of its own; its font 9 is directly
    // below the page. Page 3 names font 6 too, but font 6 is listed only below form 5, which
    // already uses it.
    EXPECT_EQ(Dump(PDResTreeGetRoot(tree.get())), "% Root  used on page 0\r\n"
                                                  "  % Page /N4 used on page 1\r\n"
                                                  "    % XObject /N5 used on page 0 and others\r\n"
                                                  "      % Font /N6 used on page 0 and others\r\n"
                                                  "    % Font /N9 used on page 1\r\n"
                                                  "  % Page /N3 used on page 0\r\n"
                                                  "    % Font /N7 used on page 0\r\n"
                                                  "    % XObject /N5 used on page 0 and others\r\n"
                                                  "      % Font /N6 used on page 0 and others\r\n");
    // Form 5 and font 6 are not repeated for page 3, because they were passed for page 4.
    EXPECT_EQ(InOrder(), "Font6 XObject5 Font9 Page4 Font7 Page3 ");

    passed.clear();
    EXPECT_FALSE(PDResTreeEnumInOrder(tree.get(), Note, 5));
    EXPECT_TRUE(PDResTreeEnumPageInOrder(tree.get(), 0, Note, 0));
    // The first two entries come from the call that stopped at object 5. The rest is page 0 alone,
    // which now includes form 5 and font 6 again.
    EXPECT_EQ(passed, "Font6 XObject5 Font7 Font6 XObject5 Page3 ");
    passed.clear();
    EXPECT_TRUE(PDResTreeEnum(tree.get(), atom::Font, Note, 7));
    PDResTreeEnum(tree.get(), kNoAtom, Note, 0);
    // The first call stops at font 7 and does not reach font 9. The second passes everything in
    // the order of adding, so users can come before what they use.
    EXPECT_EQ(passed, "Font6 Font7 Page3 XObject5 Font6 Font7 Page4 Font9 ");
}

// Separate lists for thousands of pages with thousands of resources would take gigabytes.
TEST_F(ResourceTree, HasOneListForPagesWithTheSameResources) {
    const std::string font = "<< /Subtype /Type1 >>", annots = " /Annots [<< /AP << /N 7 0 R >> >>]";
    Build("9 0 R" + annots, Naming("Font", {5, 6}) + annots,
          {font, font, Form(Naming("Font", {8})), font, Naming("Font", {5, 6})});
    PDResTreeAddAnnots(tree.get(), Page(0).get());
    PDResTreeAdd(tree.get(), Page(1).get());
    PDResTreeAddAnnots(tree.get(), Page(1).get());
    // This compares pointers to lists, not their contents, so it holds only if both pages share
    // the same lists. One page refers to object 9 and the other has an equal dictionary of its
    // own, so sharing cannot depend on the dictionary being the same object.
    EXPECT_EQ(Entry(3)->children, Entry(4)->children);
    passed.clear();
    PDResTreeEnumPageInOrder(tree.get(), 0, Note, 0);
    PDResTreeEnumPageInOrder(tree.get(), 1, Note, 0);
    EXPECT_EQ(passed, "Font8 Font6 Font5 Page3 Font8 Font6 Font5 Page4 ");
}

TEST_F(ResourceTree, CountsTheBytesOfImages) {
    // The inline image has 2 x 2 pixels with three components of 8 bits, which makes 12 bytes.
    const std::string inlined = "BI /W 2 /H 2 /BPC 8 /CS /RGB ID 123456789012 EI ";
    Build(Naming("XObject", {5, 6, 8}), "<< >>",
          {Form(Naming("XObject", {7}), inlined + "BT (no font) Tj ET /R7 Do what " + inlined),
           Form(Naming("XObject", {7})), Image("/ColorSpace /DeviceRGB"),
           TestStream("/Subtype /Image /Width 9 /Height 3 /ImageMask true", "")});
    // Form 5 has two inline images of 12 bytes and uses image 7, so it has 5024. Form 6 uses image
    // 7 again, which adds another 5000. The mask has 9 x 3 pixels of one bit, and these 27 bits
    // count as 3 bytes.
    EXPECT_EQ(PDResTreeCountImageBytes(tree.get()), 5024 + 5000 + 3);
    EXPECT_EQ(PDResImageBytes(Entry(5)), 5024);
    EXPECT_EQ(PDResImageBytes(Entry(7)), 5000);
    // Showing text without a font and the unknown operator `what` must not be reported as errors,
    // nor keep the second inline image from being counted.
    EXPECT_EQ(PDDocGetNumErrors(doc.get()), 0);
}

TEST_F(ResourceTree, EndsWithMoreWaysThanCanBeGone) {
    // There are two forms on each level. Both use both forms of the next.
    constexpr int kLevels = 1000;
    // The number is rounded down to an even one, so both forms of a level name the same pair.
    // Objects 5 and 6 use 7 and 8, and objects 7 and 8 use 9 and 10. The last forms, 2003 and
    // 2004, use the images 2005 and 2006.
    std::vector<std::string> objects;
    for (int i = 0; i < 2 * kLevels; i++)
        objects.push_back(Form(Naming("XObject", {7 + i / 2 * 2, 8 + i / 2 * 2})));
    objects.insert(objects.end(), 2, Image(""));
    Build(Naming("XObject", {5, 6}), Naming("XObject", {5}), objects);
    PDResTreeAdd(tree.get(), Page(1).get());
    // The bytes double with each level: 10,000 for the lowest forms, then 20,000. The limit is
    // reached at the 19th level from below, and the sum must stay there instead of overflowing.
    EXPECT_EQ(PDResTreeCountImageBytes(tree.get()), INT32_MAX);
    // Note writes one space for each entry: 2000 forms, two images and two pages.
    EXPECT_EQ(std::ranges::count(InOrder(), ' '), 2 * kLevels + 4);
    EXPECT_TRUE(PDResJustOnePage(Entry(6)));
    // Page 1 names only form 5, but reaches the last image through it. So adding a page must also
    // mark entries far below one that is already in the tree.
    EXPECT_FALSE(PDResJustOnePage(Entry(2 * kLevels + 6)));
    // Object 1963 has 21 levels of forms, counting its own, and the images below. Written once for
    // each path, that would be 4,194,303 lines.
    EXPECT_RAISES(kErrorListFull, DumpPDResTree(Entry(2 * kLevels - 37), RTStmPtr(RTCountStmWrOpen()).get()));
}

} // namespace
