// Forms that are drawn slice by slice.
#include "content/draw/draw.h"

#include "content/test_page.h"

#include <vector>

namespace {

constexpr int kSide = 40;

// Draws into a gray bitmap in memory with one byte per pixel, so that two pictures can be compared
// byte by byte.
class Forms : public PageTest {
protected:
    void SetUp() override {
        PageTest::SetUp();
        PDDrawStartPainting();
        ASSERT_TRUE(DRWInstallRasterDev(&device_, "TARVO_LowResMemDevice", &memory_, &map_, nullptr));
        port_ = DRWNewRasterPort(&memory_, 0, 0, &device_);
    }
    // The machine and the port go before the device and the painting code that they use. The
    // exchange leaves null in `machine`, so that later steps do not meet a destroyed one.
    void TearDown() override {
        PDContentMachineDestroy(std::exchange(machine, nullptr));
        DRWDeletePort(port_);
        DRWCleanupRasterDev(&device_);
        PDDrawStopPainting();
        PageTest::TearDown();
    }

    // Answers the picture.
    template <class Between> std::vector<uint8_t> Draw(const PDPollProc yield, Between between) {
        // Starts from white, so that nothing of the previous picture can hide a difference.
        std::fill(pixels_.begin(), pixels_.end(), 255);
        trace.clear();
        PDContentMachineReset(machine);
        PDContentMachineAttach(machine, {.yield = yield, .port = port_});
        // Each run draws until the yield procedure stops it or the page ends. `between` also runs
        // after the last slice.
        for (slices = 0; !PDContentMachineGetStatus(machine).finished; slices++) {
            PDContentMachineRun(machine, nullptr);
            between();
        }
        EXPECT_EQ(DRWCurrentGStateLevel(port_), 0);
        return pixels_;
    }

    int slices = 0;

private:
    std::vector<uint8_t> pixels_ = std::vector<uint8_t>(kSide * kSide);
    // Keeps the address of the pixels, so pixels_ must be declared first and must not be resized.
    DRWPixelMap map_ = {0, 0, kSide, kSide, pixels_.data(), kSide, kDRWGray, 8, nullptr, 0, nullptr};
    DRWMemObj memory_ = {[](int32_t size, RTWord) { return RTmalloc(size); },
                         [](void* block, RTWord) { RTfree(block); }, 0};
    DRWRasterDevice device_ = {};
    DRWPort* port_ = nullptr;
};

TEST_F(Forms, AreDrawnInSlicesAsInOneGo) {
    std::string squares;
    // Thirty small squares at seven heights give many operators, and so many places where a slice
    // can end.
    for (int i = 0; i < 30; i++) squares += "q 1 0 0 1 1 " + std::to_string(i % 7) + " cm 0 0 2 1 re f Q ";
    const LumObj inner = Stream(squares, "/Subtype /Form /BBox [ 0 0 9 9 ] /Resources << >>");
    // The outer form calls the inner one twice, so that slices also end inside nested forms.
    const LumObj outer = Stream(squares + "/In Do 1 0 0 1 9 9 cm /In Do",
                                "/Subtype /Form /BBox [ 0 0 30 30 ] /Resources << >>");
    AddResource(outer, atom::XObject, "In", inner);
    const LumObj page = Page("q 2 0 0 2 0 0 cm /Out Do Q 20 0 5 5 re f /In Do");
    AddResource(page, atom::XObject, "Out", outer);
    AddResource(page, atom::XObject, "In", inner);

    Open(page);
    const std::vector<uint8_t> whole = Draw(nullptr, [] {});
    const std::string operators = trace;
    EXPECT_EQ(slices, 1);
    // Guards against comparing two blank pictures later.
    EXPECT_NE(std::count(whole.begin(), whole.end(), 255), kSide * kSide);

    // Between two slices others run the same forms.
    PDContentMachine* other = PDContentMachineNew(doc, 1, fonts, page, {});
    PDContentMachineSetErrorProc(
        other, [](RTWord, RTErrorCode, const char*) -> RTBool { return true; }, 0);
    // Asks for a pause at every chance.
    const PDPollProc always = [](RTWord) -> RTBool { return true; };
    const PDWordProc noWord = [](PDContentMachine*, const PDTextChunk*, RTWord) -> RTBool { return true; };
    // The other machine runs the whole page between slices. If the progress through a form were
    // kept with the form and not with its machine, this would upset the paused drawing.
    const std::vector<uint8_t> sliced = Draw(always, [&] {
        PDContentMachineReset(other);
        PDContentMachineAttach(other, {});
        PDContentMachineSetWordProc(other, noWord, 0);
        PDContentMachineRun(other, nullptr);
    });
    PDContentMachineDestroy(other);
    // Proves that the drawing really was cut up; otherwise the comparison would mean nothing.
    EXPECT_GT(slices, 30);
    EXPECT_TRUE(sliced == whole);
    EXPECT_EQ(trace, operators);
    EXPECT_EQ(reports, "");

    // One that is given up leaves nothing behind.
    PDContentMachineReset(machine);
    // The machine stops after one slice, and TearDown then destroys it in the middle of the page.
    PDContentMachineAttach(machine, {.yield = always});
    PDContentMachineRun(machine, nullptr);
}

} // namespace
