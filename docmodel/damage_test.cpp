// Tests documents with random damage. Whether or not they can be opened and drawn, nothing may crash or hang.
#include "docmodel/drawing/page_contents.h"
#include "docmodel/navigation/file_spec.h"
#include "docmodel/pages/page_tree.h"
#include "docmodel/resources/enum_resources.h"
#include "docmodel/resources/resource_tree.h"
#include "docmodel/test_model.h"
#include "graphics/test_port.h"
#include "objects/test_damage.h"

namespace {

using DamagedDocument = ModelTest;

// The callbacks are left empty because only the walk through the form's contents matters here;
// true lets the enumeration go on.
RTBool LookIntoForm(PDXObject* form, const char*, RTWord) {
    const PDContentEnumProcs procs;
    PDFormEnumPaintProc(form, &procs, 0);
    return true;
}

// Uses the first pages of the file in many ways. Returns whether it could be opened.
bool Use(RTPathName path, bool repair) {
    PDDocPtr doc;
    // A file too damaged to open is an expected outcome and no failure of the test.
    if (RTTry([&] { doc.reset(PDDocOpen(path, nullptr, nullptr, repair)); })) return false;
    // Damage can change the page count, so the limit of 5 bounds the time spent on one file.
    const int32_t count = std::min(PDDocGetNumPages(doc.get()), 5);
    for (int32_t i = 0; i < count; i++) {
        // An error ends the work on this page only, and the next page is still tried. The inner
        // block does the same for drawing, so that the box, fonts and resources are reached even
        // when drawing fails.
        RTIgnoreErrors([&] {
            const PDPagePtr page(PDDocAcquirePage(doc.get(), i));
            TestPort port(50, 50);
            RTIgnoreErrors([&] {
                PDPageDrawContents(page.get(), port.port, nullptr, kFixedOne, kDrawErase | kDrawAnnots,
                                   nullptr, nullptr, 0);
            });
            FixedRect box;
            PDPageGetBBoxWithAnnots(page.get(), &box, true);
            PageTreeGetPageObjNum(PDPageGetLumObj(page.get()));
            PDPageEnumFonts(
                page.get(), [](PDFont*, void*, RTWord) -> RTBool { return true; }, 0);
            PDResTreeCountImageBytes(PDResTreePtr(PDResTreeCreate(page.get())).get());
            const PDResourceEnumProcs procs = {.xobject = LookIntoForm};
            PDPageEnumResources(page.get(), &procs, 0);
        });
    }
    return true;
}

// The undamaged file has three pages in a nested tree, with shared contents, a form, a font and an
// annotation, so that damage can hit each of the paths in Use.
TEST_F(DamagedDocument, IsReported) {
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
    Damage damage{" 0 R", "2 0", "3 0", "null", "q", "cm", "Do", "0.0001"};
    int opened = 0;
    // Odd rounds open the file with repair, even ones without. The path from Write lives until the
    // end of the statement, so it is valid throughout Use.
    for (int round = 0; round < 150; round++) opened += Use(Write("a.pdf", damage.To(text)).get(), round % 2);
    // Guards the test itself: if almost no file opened, the code behind the opening would hardly
    // be tried.
    EXPECT_GT(opened, 30);
}

} // namespace
