// Documents with random damage: they open or don't, their pages are drawn or reported, and nothing
// else happens.
#include "docmodel/file_spec.h"
#include "docmodel/page_contents.h"
#include "docmodel/page_tree.h"
#include "docmodel/test_model.h"
#include "graphics/testport.h"

#include <random>

namespace {

using Damage = ModelTest;

std::string Damaged(std::string text, std::mt19937& random) {
    static const std::string pieces[] = {"<<", ">>", "[",   "]",    "(", ")",  " 0 R", "/",   "99999999",
                                         "-1", "%",  "2 0", "null", "q", "cm", "Do",   "3 0", "0.0001"};
    for (unsigned i = random() % 4 + 1; i > 0; i--) {
        const size_t place = random() % text.size(),
                     length = std::min<size_t>(random() % 8, text.size() - place);
        switch (random() % 4) {
        case 0: text[place] = char(random()); break;
        case 1: text.replace(place, length, pieces[random() % std::size(pieces)]); break;
        case 2: text.insert(place, text.substr(random() % text.size(), random() % 40)); break;
        case 3: text.erase(place, length); break;
        }
    }
    return text;
}

// Answers whether it opened.
bool Use(RTPathName path, bool repair) {
    PDDocPtr doc;
    if (RTTry([&] { doc.reset(PDDocOpen(path, nullptr, nullptr, repair)); })) return false;
    const int32_t count = std::min(PDDocGetNumPages(doc.get()), 5);
    for (int32_t i = 0; i < count; i++) {
        RTTry([&] {
            const PDPagePtr page(PDDocAcquirePage(doc.get(), i));
            TestPort port(50, 50);
            RTTry([&] {
                PDPageDrawContents(page.get(), port.port, nullptr, kFixedOne, kDrawErase | kDrawAnnots,
                                   nullptr, nullptr, 0);
            });
            FixedRect box;
            PDPageGetBBoxWithAnnots(page.get(), &box, true);
            PageTreeGetPageObjNum(PDPageGetLumObj(page.get()));
            PDPageEnumFonts(
                page.get(), [](PDFont*, void*, RTWord) -> RTBool { return true; }, 0);
        });
    }
    return true;
}

TEST_F(Damage, IsReported) {
    const std::string text = FileText(
        {{1, "<< /Type /Catalog /Pages 2 0 R /PageMode /UseOutlines >>"},
         {2, "<< /Kids [3 0 R 4 0 R] /Count 3 /MediaBox [0 0 100 100] /Resources 9 0 R >>"},
         {3, "<< /Parent 2 0 R /Kids [5 0 R 6 0 R] /Count 2 /Rotate 90 >>"},
         {4, "<< /Parent 2 0 R /Contents 7 0 R /CropBox [10 10 90 90] >>"},
         {5, "<< /Parent 3 0 R /Contents [7 0 R 7 0 R] /Annots [10 0 R] >>"},
         {6, "<< /Parent 3 0 R >>"},
         {7, "<< /Length 47 >>\nstream\nq 1 0 0 rg 0 0 50 50 re f Q /X Do BT /F 9 Tf ET\nendstream"},
         {8, "<< /Subtype /Form /BBox [0 0 9 9] /Length 15 >>\nstream\n0 0 9 9 re f    \nendstream"},
         {9, "<< /XObject << /X 8 0 R >> /Font << /F << /Subtype /Type1 /BaseFont /Helvetica >> >> >>"},
         {10, "<< /Rect [10 10 50 50] /F 4 /AP << /N 8 0 R >> >>"}});
    std::mt19937 random(1);
    int opened = 0;
    for (int round = 0; round < 150; round++)
        opened += Use(Write("a.pdf", Damaged(text, random)).get(), round % 2);
    EXPECT_GT(opened, 30);
}

} // namespace
