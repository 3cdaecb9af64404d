// Documents that are read while their file is arriving.
#include "docmodel/page_contents.h"
#include "docmodel/test_model.h"
#include "graphics/testport.h"
#include "objects/test_arriving.h"

namespace {

class Arriving : public ModelTest {
protected:
    // Nothing waits for data: what is not there yet is tried again after some has come.
    template <class Work> static int TriesUntilDone(Work work) {
        int tries = 1;
        while (const RTErrorCode error = RTTry(work)) {
            EXPECT_EQ(error, kErrorNotThereYet);
            if (error != kErrorNotThereYet || tries > 100) break;
            source.Deliver();
            tries++;
        }
        return tries;
    }
};

TEST_F(Arriving, PagesAreReadOneByOne) {
    std::ifstream in(TEST_FILES "/../../objects/testdata/linearized.pdf", std::ios::binary);
    source = {.text = std::string(std::istreambuf_iterator<char>(in), {})};
    source.length = int32_t(source.text.size());
    const RTFilePtr file(RTFileOpen(&served, nullptr, kFileRead));
    PDDoc* doc = nullptr;
    EXPECT_GT(TriesUntilDone([&] { doc = PDDocOpenFromRTFile(file.get(), nullptr, false); }), 1);
    const PDDocPtr closer(doc);
    EXPECT_EQ(PDDocGetFlags(doc), kDocLinearized | kDocNewerMinor);
    EXPECT_EQ(PDDocGetNumPages(doc), 8);

    // The whole page comes in the end, whatever was missing at first.
    RTFileRaiseIfBusy(file.get(), true);
    const PDPagePtr page(PDDocAcquirePage(doc, 5)); // this one waits
    PDContentPtr content;
    TriesUntilDone([&] { content.reset(PDPageAcquireContent(page.get())); });
    TestPort port(200, 200);
    int slices = 0;
    while (!PDContentDraw(content.get(), port.port, nullptr, kFixedOne, kDrawErase | kDrawArriving, 1000,
                          nullptr, nullptr, 0, nullptr, 0) &&
           slices++ < 100)
        source.Deliver();
    EXPECT_GT(slices, 0);
    EXPECT_LT(source.BytesAsked(), source.length);
    EXPECT_EQ(PDDocGetNumErrors(doc), 0);
}

} // namespace
