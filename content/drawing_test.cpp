// Tests the graphics state of the machine and of the port, and the boxes of elements.
#include "content/drawing.h"

#include "content/nested_run.h"
#include "content/resources/resources.h"
#include "content/test_page.h"

#include <array>

namespace {

constexpr int kSide = 20;

// Draws on a black square with 8 bits for each pixel.
class Drawing : public PageTest {
protected:
    // The port draws straight into `pixels_`. These start as 0, which is black in 8-bit gray, so
    // White finds what was painted white since then.
    void SetUp() override {
        PageTest::SetUp();
        ASSERT_TRUE(DRWInstallRasterDev(&device_, "TARVO_LowResMemDevice", &memory_, &map_, nullptr));
        port = DRWNewRasterPort(&memory_, 0, 0, &device_);
    }
    void TearDown() override {
        PageTest::TearDown();
        DRWDeletePort(port);
        DRWCleanupRasterDev(&device_);
    }

    // Returns the box around the white pixels: left, top, right, bottom. The right column and the bottom row
    // are excluded.
    std::array<int, 4> White() const {
        // Starts inside out, so that the first white pixel sets all four sides. Without white
        // pixels, the result stays 20, 20, 0, 0.
        std::array<int, 4> box = {kSide, kSide, 0, 0};
        for (int i = 0; i < kSide * kSide; i++) {
            if (pixels_[size_t(i)] != 255) continue;
            const int x = i % kSide, y = i / kSide;
            box = {std::min(box[0], x), std::min(box[1], y), std::max(box[2], x + 1),
                   std::max(box[3], y + 1)};
        }
        return box;
    }

    DRWPort* port = nullptr;

private:
    std::array<uint8_t, kSide* kSide> pixels_ = {};
    DRWPixelMap map_ = {0, 0, kSide, kSide, pixels_.data(), kSide, kDRWGray, 8, nullptr, 0, nullptr};
    DRWMemObj memory_ = {[](int32_t size, RTWord) { return RTmalloc(size); },
                         [](void* block, RTWord) { RTfree(block); }, 0};
    DRWRasterDevice device_ = {};
};

TEST_F(Drawing, KeepsStateAndPortInStep) {
    // The second cm is applied inside the first, so the origin moves to 2 * 4 + 1 = 9. The LW in G
    // must not replace the line width of 3, although SA from the same dictionary takes effect.
    const LumObj page = Page("2 0 0 2 1 1 cm q 3 w 2 J [1 2] 5 d q 1 0 0 1 4 4 cm /G gs /None gs q");
    AddResource(page, atom::ExtGState, "G", Parse("<< /SA false /LW 9 >>"));
    Open(page);
    PDContentMachineAttach(machine, {.port = port});
    // Procedures in the table are plain functions and cannot capture local variables, so the
    // results go through static ones.
    static DoubleMatrix onPort;
    static PDDrawState state;
    PDExecuteTable table = *machine->execute;
    // Runs the normal procedure first and then looks at port and state. The values of the last q
    // remain, after both gs operators.
    table.procs[op::Save] = [](PDContentMachine* each, PDOperator code) {
        PDContentExecuteTable()->procs[code](each, code);
        DRWCurrentDoubleMatrix(each->port, &onPort);
        state = each->State();
    };
    machine->execute = &table;
    PDContentMachineRun(machine, nullptr);
    EXPECT_EQ(state.ctm, (DoubleMatrix{2, 0, 0, 2, 9, 9}));
    EXPECT_EQ(onPort, state.ctm);
    EXPECT_EQ(state.lineWidth, 3 * kFixedOne);
    EXPECT_EQ(state.dashCount, 2);
    EXPECT_FALSE(state.strokeAdjust);
    EXPECT_EQ(reports, "2007003A(None)");
    // The port's graphics state is restored, although the page has open q operators.
    EXPECT_EQ(DRWCurrentGStateLevel(port), 0);
    DRWCurrentDoubleMatrix(port, &onPort);
    EXPECT_EQ(onPort, DoubleMatrix());
}

TEST_F(Drawing, MakesTheUpdateAreaWhiteOnce) {
    const Rect16 area = {5, 6, 10, 12};
    // Nothing is painted here, so the area has to become white even without a drawing operation.
    Open(Page("1 0 0 1 3 3 cm 20000 0 0 0 0 0 cm")); // the matrix has no inverse when the area is erased
    PDContentMachineAttach(machine, {.port = port, .updateRect = &area, .flags = kRunErase});
    PDContentMachineRun(machine, nullptr);
    EXPECT_EQ(White(), (std::array{4, 5, 11, 13})); // with a margin of one pixel
    EXPECT_FALSE(machine->pendingErase);
}

// --- Boxes ---------------------------------------------------------------------------

class Boxes : public Drawing {
protected:
    Rect16 BoxOf(const std::string& path) {
        Open(Page(path));
        static Rect16 box;
        PDExecuteTable table = *machine->execute;
        // Replaces the normal procedure, so it has to read the record of the path itself. If there
        // are several paths, the box of the last one is returned.
        table.procs[op::Path] = [](PDContentMachine* each, PDOperator) {
            auto* record = each->NextRecord<PDPathRec>();
            PDBoundsOfPath(each, record);
            box = record->box;
        };
        machine->execute = &table;
        PDContentMachineRun(machine, nullptr);
        return box;
    }
};

TEST_F(Boxes, EncloseWhatAPathPaints) {
    // The negative height makes y go from 15 to 20. With the margin, 14.75 and 20.25 are rounded
    // outward to 14 and 21.
    EXPECT_EQ(BoxOf("10 20 5 -5 re f"), (Rect16{9, 14, 16, 21})); // with a margin of 0.25
    // Half the line width and the margin make 2.25 on each side, also beyond the ends of the line:
    // 7.75 becomes 7, and 22.25 becomes 23.
    EXPECT_EQ(BoxOf("4 w 10 10 m 20 10 l S"), (Rect16{7, 7, 23, 13}));
    // The matrix turns x, y into 100 - 2y, 2x. The control point 20 10 lands at y = 40, and the
    // box includes it, although the curve does not get that far.
    EXPECT_EQ(BoxOf("0 2 -2 0 100 0 cm 10 10 m 20 10 1 1 0 0 c f"), (Rect16{79, -1, 101, 41}));
    // As 16.16 numbers, both factors become powers of 2, but they must keep their exact values.
    EXPECT_EQ(BoxOf(".0039 0 0 0.00024 0 0 cm 100100 2001000 1000 10000 re f"), (Rect16{390, 480, 395, 483}));
    // Small factors need all their digits. The second one is 3 / 4096.
    EXPECT_EQ(BoxOf("0.000015 0 0 0.000732421875 0 0 cm 20040000 600000 1000000 1000 re f"),
              (Rect16{300, 439, 316, 441}));
    // The margin is scaled with the path, so it is almost nothing in y here: 370.69 to 371.93
    // gives 370 to 372. A margin of 0.25 in device space would give 373.
    EXPECT_EQ(BoxOf("1 0 0 0.00001234 0 0 cm 10 30040000 10 100000 re f"), (Rect16{9, 370, 21, 372}));
    // Coordinates that 16 bits cannot hold are limited to the edge of the plane.
    EXPECT_EQ(BoxOf("9 0 0 9 0 0 cm -9000 -9000 18000 18000 re f"), kWholePlane);
}

TEST_F(Boxes, OnlyVisiblePaintMarksThePage) {
    // The first path covers 1 to 6 and marks 0 to 7 because of the margin. The second ends with n,
    // which paints nothing, so it must not extend the marks to 10 and beyond.
    BoxOf("1 1 5 5 re f 10 10 5 5 re n");
    EXPECT_EQ(PDContentMachineGetStatus(machine).marks, (Rect16{0, 0, 7, 7}));
    static const DRWColor white = {0, kFixedOne, kDRWRGB, 0, {0xFFFF, 0xFFFF, 0xFFFF, 0}};
    Open(Page("1 g 1 1 5 5 re f"));
    PDExecuteTable table = *machine->execute;
    table.procs[op::FillGray] = [](PDContentMachine* each, PDOperator) {
        // Both operands have to be read, even if they are not used, or the machine would take them
        // for the next operator.
        each->NextInt16(), each->NextFixed();
        each->State().fillColor = white;
    };
    table.procs[op::Path] = [](PDContentMachine* each, PDOperator) {
        PDBoundsOfPath(each, each->NextRecord<PDPathRec>());
    };
    machine->execute = &table;
    PDContentMachineRun(machine, nullptr);
    EXPECT_EQ(PDContentMachineGetStatus(machine).marks, kEmptyRect16);
}

// --- Contents inside contents ----------------------------------------------------------

void DrawForm(PDContentMachine* machine, PDOperator) {
    // The record is read before any return, so that the machine continues at the next operator
    // even if the form is left out.
    const RTAtom name = machine->NextRecord<PDXObjectRef>()->name;
    const auto form = PDAcquire<PDForm>(PDContentMachineGetResource(machine, atom::XObject, name), machine);
    if (!form || !machine->IsDrawing()) return;
    // An error inside the form is caught and reported here, so the page goes on after the Do.
    const RTErrorCode error = RTTry([&] {
        PDNestedRun run(*form->machine, *machine, form->usesCallerResources);
        run.Execute(PDWork::Draw);
        run.End();
    });
    if (error) PDContentReport(machine, error);
}

class Forms : public Drawing {
protected:
    void SetUp() override {
        Drawing::SetUp();
        PDContentSetExecute({{op::XObject, DrawForm}});
    }
    void TearDown() override {
        // The table of procedures outlives the test, so DrawForm is replaced by a procedure that
        // just skips the operand.
        PDContentSetExecute({{op::XObject, [](PDContentMachine* each, PDOperator) { each->NextInt16(); }}});
        Drawing::TearDown();
    }
    std::string Draw(LumObj page) {
        Open(page);
        PDContentMachineAttach(machine, {.port = port});
        return RunAgain();
    }
};

TEST_F(Forms, RunOnACopyOfTheState) {
    const LumObj page = Page("q 5 w /A Do 1 w /A Do Q");
    AddResource(page, atom::XObject, "A", Stream("7 w q 8 w Q"));
    EXPECT_EQ(Draw(page), "q 5 w /A Do >7 w >q >8 w >Q 1 w /A Do >7 w >q >8 w >Q Q");
    EXPECT_EQ(reports, "");
}

TEST_F(Forms, ThatDrawThemselvesAreLeftOutThere) {
    // The form has no resources of its own, so its A is the A of the page, which is the form
    // itself. The inner Do appears in the trace but runs nothing, and 3 w still follows.
    const LumObj page = Page("/A Do 1 w"), form = Stream("2 w /A Do 3 w");
    AddResource(page, atom::XObject, "A", form);
    EXPECT_EQ(Draw(page), "/A Do >2 w >/A Do >3 w 1 w");
    EXPECT_EQ(reports, "20070032()20070032()"); // once when the form is compiled, and once when it is drawn
}

TEST_F(Forms, CanNestOnlySoDeep) {
    const LumObj page = Page("1 w /F0 Do 2 w");
    // Has to be more than PDDrawStateStack::kMax, which is 168. Each form works on a copy on top
    // of the stack, so the nesting must fail before the last form. The page still goes on to 2 w,
    // with no state left over on the stack or the port.
    constexpr int kForms = 200;
    for (int i = 0; i < kForms; i++) {
        const std::string next = "/F" + std::to_string(i + 1) + " Do";
        AddResource(page, atom::XObject, ("F" + std::to_string(i)).c_str(), Stream(next));
    }
    const std::string result = Draw(page);
    EXPECT_EQ(result.substr(result.size() - 4), " 2 w");
    EXPECT_NE(reports, "");
    EXPECT_EQ(machine->states->Depth(), 1);
    EXPECT_EQ(DRWCurrentGStateLevel(port), 0);
}

} // namespace
