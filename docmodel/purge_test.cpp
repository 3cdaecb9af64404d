/*
 * Checks that pages still load and draw correctly when memory is so short that compiled contents
 * have to be purged. One test draws many documents twice under a small budget, so that the
 * contents kept for one page must make room for the next. The other acquires a page under budgets
 * that grow step by step, some of them too small. Both lower the budget only after the documents
 * are open, and put the old one back.
 */
#include "docmodel/drawing/page_contents.h"
#include "docmodel/records.h"
#include "docmodel/test_model.h"
#include "graphics/test_port.h"
#include "platform/control/memory.h"

namespace {

using Purging = ModelTest;

// Each document has two pages in a color of its own, whose contents take some memory.
TEST_F(Purging, ManyDocumentsShareLittleMemory) {
    constexpr int kDocuments = 20;
    std::vector<PDDocPtr> docs;
    std::vector<PDPagePtr> held;
    for (int i = 0; i < kDocuments; i++) {
        std::string contents;
        for (int n = 0; n < 2000; n++) contents += "0 0 9 9 re f ";
        // The fills before this one are black, the default color, so only a complete run gives the
        // pixel its gray: for document 5, the operand is 0.019608 and the pixel 0x050505.
        contents += std::to_string(i / 255.0) + " g 0 0 9 9 re f";
        docs.emplace_back(Open(FileText({{1, "<< /Pages 2 0 R >>"},
                                         {2, "<< /Kids [3 0 R 4 0 R] /Count 2 /MediaBox [0 0 100 100] >>"},
                                         {3, "<< /Parent 2 0 R /Contents 5 0 R >>"},
                                         {4, "<< /Parent 2 0 R /Contents 5 0 R >>"},
                                         {5, "<< /Length " + std::to_string(contents.size()) +
                                                 " >>\nstream\n" + contents + "\nendstream"}})));
        held.emplace_back(PDDocAcquirePage(docs.back().get(), 0));
    }
    const uint64_t budget = platform::SetMemoryBudget(platform::MemoryUsed() + 400'000);
    const AtExit restore([=] { platform::SetMemoryBudget(budget); });
    for (int round = 0; round < 2; round++) {
        for (int i = 0; i < kDocuments; i++) {
            for (int number = 0; number < 2; number++) {
                const PDPagePtr page(PDDocAcquirePage(docs[size_t(i)].get(), number));
                TestPort port(10, 10);
                PDPageDrawContents(page.get(), port.port, nullptr, kFixedOne, 0, nullptr, nullptr, 0);
                EXPECT_EQ(port.At(5, 5), uint32_t(i) * 0x10101);
            }
            EXPECT_EQ(PDPageGetNumber(held[size_t(i)].get()), 0); // the record of a held page is not purged
        }
    }
    const auto lost = std::ranges::count_if(held, [](const PDPagePtr& page) { return !page->content; });
    EXPECT_GT(lost, 0) << "there was no need to purge";
    // The last pages drawn still keep compiled contents, so there must be something left to free.
    EXPECT_GT(PDFreeMemory(INT32_MAX), 0);
}

TEST_F(Purging, SparesAPageThatIsBeingRead) {
    const std::string text = PagesText({"/MediaBox [0 0 100 100]", "/MediaBox [0 0 200 100]"});
    int read = 0;
    for (uint64_t room = 0; room < 3000; room += 100) {
        const PDDocPtr doc(Open(text));
        RTDebug(kRTDebugPurgeAll, 0, 0);
        const uint64_t budget = platform::SetMemoryBudget(platform::MemoryUsed() + room);
        PDPagePtr page;
        const RTErrorCode error = RTTry([&] { page.reset(PDDocAcquirePage(doc.get(), 1)); });
        // The old budget must be back before the second attempt below, which is not allowed to
        // fail.
        platform::SetMemoryBudget(budget);
        read += !error;
        if (error) page.reset(PDDocAcquirePage(doc.get(), 1));
        // The width tells page 1 from page 0, which is 100 wide, and from a record with the
        // default of 612.
        EXPECT_EQ(page->width, 200);
        EXPECT_EQ(PDPageGetFlags(page.get()), 0u);
        // One use is the document's own and one the page's, so a failed first attempt must not
        // leave a reference behind.
        EXPECT_EQ(doc->uses, 2);
    }
    // Of the 30 budgets, at least one must suffice and at least one must fail, or the test would
    // prove nothing.
    EXPECT_GT(read, 0);
    EXPECT_LT(read, 30);
}

} // namespace
