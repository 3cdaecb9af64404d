// Tests that runs with interruptions have the same result as runs without any.
#include "content/test_page.h"
#include "objects/test_file.h"
#include "objects/test_trickle.h"
#include "platform/control/clock.h"

namespace {

// Returns a content stream with several segments in the display list.
std::string LongContents() {
    // The spacing is exactly that of the trace, one blank between instructions, so that the tests
    // can compare the two strings. For i = 1, the loop adds " q 1 w (1) Tj 0 0 m 1 9 l S Q". With
    // 1999 such groups of seven instructions, the page is long enough for hundreds of slices.
    std::string contents = "0 w";
    for (int i = 1; i < 2000; i++) {
        const std::string number = std::to_string(i % 100);
        contents += " q " + number + " w (" + number + ") Tj 0 0 m " + number + " 9 l S Q";
    }
    return contents;
}

class Runs : public PageTest {
protected:
    // Runs the content in slices, and calls `between` after each. Returns the number of slices.
    template <class Between> int RunSlices(const PDRunSetup& setup, Between between) {
        // `reports` is not cleared here, so it collects the problems of several calls. An error
        // raised by the run leaves the loop, and `trace` then holds what was executed before it.
        trace.clear();
        PDContentMachineReset(machine);
        PDContentMachineAttach(machine, setup);
        int slices = 0;
        while (!PDContentMachineGetStatus(machine).finished) {
            PDContentMachineRun(machine, nullptr);
            slices++;
            between();
        }
        return slices;
    }
    int RunSlices(const PDRunSetup& setup) {
        return RunSlices(setup, [] {});
    }
};

struct BusyClock : platform::ManualClock {
    // Time passes with the number of readings and not with the speed of the computer, so a small
    // tick budget does not depend on real time.
    uint64_t Milliseconds() override {
        Wait(1);
        return ManualClock::Milliseconds();
    }
};

TEST_F(Runs, AreTheSameInSlices) {
    const std::string contents = LongContents();
    Open(Page(contents));
    BusyClock clock;
    platform::Clock* before = platform::SetClock(&clock);
    const AtExit restore([&] { platform::SetClock(before); });
    const PDPollProc always = [](RTWord) -> RTBool { return true; };
    for (const PDRunSetup& setup : {PDRunSetup{.tickBudget = 1}, PDRunSetup{.yield = always}}) {
        // Without this, the second setup would find the list that the first one left, and its
        // first round would not read the contents.
        PDContentDiscardList(machine);
        for (int round = 0; round < 2; round++) { // the second round runs the display list
            EXPECT_GT(RunSlices(setup), 500);
            EXPECT_TRUE(trace == contents);
        }
    }
    EXPECT_EQ(RunSlices({.tickBudget = 1'000'000}), 1);
    PDContentMachineRun(machine, nullptr); // does nothing, because the run is finished
    EXPECT_TRUE(trace == contents);
}

TEST_F(Runs, ExecuteWhatComesBeforeAnError) {
    const std::string contents = LongContents();
    std::string tooMany;
    for (int i = 0; i < 200; i++) tooMany += " q";
    Open(Page(contents + tooMany));
    BusyClock clock;
    platform::Clock* before = platform::SetClock(&clock);
    const AtExit restore([&] { platform::SetClock(before); });
    EXPECT_RAISES(kErrorListFull, RunSlices({.tickBudget = 1}));
    EXPECT_TRUE(trace.starts_with(contents + " q"));
}

TEST_F(Runs, ReportSeveralUnknownOperatorsOnce) {
    Open(Page("foo bar 1 w 2 w 3 w 4 w 5 w 6 w 7 w 8 w 9 w 10 w 11 w 12 w"));
    const PDPollProc always = [](RTWord) -> RTBool { return true; };
    // `reports` spans both rounds: foo is named once, bar is not named, and the second round adds
    // nothing.
    for (int round = 0; round < 2; round++) EXPECT_GT(RunSlices({.yield = always}), 1);
    EXPECT_EQ(reports, "2007001F(foo)20070018()");
}

TEST_F(Runs, GoOnWhenTheListWasPurged) {
    const std::string contents = LongContents();
    Open(Page(contents));
    atEachInstruction = [] { MemInvokeClientCallbacks(-1); };
    for (int round = 0; round < 2; round++) {
        RunSlices({.flags = kRunKeepList});
        EXPECT_FALSE(machine->list.IsPurged());
        // Without kRunKeepList, the list is gone after the run, and still no instruction may be
        // lost or repeated. In the second round, the run above therefore starts without a list and
        // has to build it again.
        RunSlices({});
        EXPECT_TRUE(trace == contents);
        EXPECT_TRUE(machine->list.IsPurged());
    }
}

TEST_F(Runs, WaitForMissingData) {
    const std::string first = "q 1 w (some text) Tj", second = "/P0 scn 2 w Q";
    auto stream = [](const std::string& data, const std::string& entries = "") {
        return "<< /Length " + std::to_string(data.size()) + entries + " >> stream\n" + data + "\nendstream";
    };
    TestFile file;
    file.Add({{1, "<< /Contents [ 2 0 R null 3 0 R ] /Resources 4 0 R >>"},
              {2, stream(first)},
              {3, stream(second)},
              {4, "<< /Pattern << /P0 5 0 R >> /ColorSpace 6 0 R >>"},
              {5, stream("0 0 1 1 re f", " /PatternType 1 /PaintType 1 /TilingType 1 /XStep 1 /YStep 1")},
              {6, "<< >>"}},
             "/Root 1 0 R");
    ArrivingFile served(file.text);
    Open(LumDocGetRoot(served.doc));
    // This must wait until here, because opening the document and creating the machine need data,
    // too. From now on, reading raises kErrorNotThereYet until enough has arrived.
    served.Lose();
    int waits = 0;
    RunSlices({.flags = kRunArriving}, [&] { waits += PDContentMachineGetStatus(machine).waiting; });
    EXPECT_EQ(trace, "q 1 w (some text) Tj /P0 scn 2 w Q");
    EXPECT_EQ(reports, "2007000F()"); // a part of the contents is missing
    EXPECT_GT(waits, 5);
    // `served` closes its document at the end of this function, but TearDown comes later. So the
    // machine must go first, and the null keeps TearDown from destroying it again.
    PDContentMachineDestroy(std::exchange(machine, nullptr));
}

// --- Operators that fail, wait and stop --------------------------------------------

// Controls the operators LoseData and WorkInTurns, which replace real ones.
struct Script {
    int missing = 0; // how many more times data will be missing
    int turns = 0;   // how many more calls the operator needs
    int aborts = 0;
};
Script script;

void LoseData(PDContentMachine* machine, PDOperator) {
    // The state is already changed when the error is raised, so the machine has to undo this
    // addition before it calls the operator again.
    machine->State().lineWidth += machine->NextFixed();
    if (script.missing-- > 0) Raise(kErrorNotThereYet);
}

void WorkInTurns(PDContentMachine* machine, PDOperator) {
    EXPECT_EQ(machine->NextRecord<PDXObjectRef>()->name, RTAtomFromString("X"));
    machine->continuation = {&script,
                             [](PDContentMachine*, void* data) { static_cast<Script*>(data)->aborts++; }};
    // The last turn ends the work itself. This, too, calls the procedure above, so `aborts` counts
    // finished work as well as work that was broken off.
    if (--script.turns == 0) PDContentMachineAbortContinuation(machine);
}

class Interruptions : public Runs {
protected:
    void OpenWith(std::string_view contents, PDOperator code, PDExecuteProc procedure) {
        Open(Page(contents));
        // The copy leaves the common table unchanged for other tests. It is a member because the
        // machine keeps a pointer to it during later runs.
        table_ = *PDContentExecuteTable();
        table_.procs[code] = procedure;
        machine->execute = &table_;
    }

private:
    PDExecuteTable table_;
};

TEST_F(Interruptions, AnInstructionWithoutItsDataIsExecutedAnew) {
    OpenWith("1 w 2 Tc 4 Tc 8 Tz", op::CharSpacing, LoseData);
    static Fixed width;
    PDExecuteTable table = *machine->execute;
    table.procs[op::HorizScale] = [](PDContentMachine* each, PDOperator) {
        width = each->State().lineWidth + each->NextFixed();
    };
    machine->execute = &table;
    // The first Tc fails in three slices and succeeds in the fourth. If its additions were kept at
    // each failure, the width would be 1 + 4 * 2 + 4 + 8 = 21 and not 15.
    script = {.missing = 3};
    EXPECT_EQ(RunSlices({.flags = kRunArriving}), 4);
    EXPECT_EQ(width, IntToFixed(1 + 2 + 4 + 8)); // nothing was added twice

    // Without this flag, the file itself waits for data, so missing data is an error.
    script = {.missing = 1};
    PDContentMachineAttach(machine, {});
    EXPECT_EQ(RunAgain(), "!400A0013");
}

TEST_F(Interruptions, AnOperatorCanTakeSeveralTurns) {
    OpenWith("/X Do 1 w", op::XObject, WorkInTurns);
    script = {.turns = 20};
    const PDPollProc always = [](RTWord) -> RTBool { return true; };
    EXPECT_EQ(RunSlices({.yield = always}), 20); // only one turn in each slice, because a turn may take long
    EXPECT_EQ(script.aborts, 1);

    script = {.turns = 100};
    PDContentMachineReset(machine);
    PDContentMachineRun(machine, nullptr);
    // The setup with `yield` is still attached, so the run has stopped with turns left. The reset
    // must then call the abort procedure.
    PDContentMachineReset(machine);
    EXPECT_EQ(script.aborts, 1);
}

TEST_F(Runs, EndAtAnErrorAfterWhatCameBefore) {
    std::string nested;
    for (int i = 0; i < 200; i++) nested += "q ";
    // The graphics state of the page itself is the first of 168.
    EXPECT_EQ(Run(nested), nested.substr(0, 2 * 168) + "!40000004");
    EXPECT_EQ(RunAgain(), nested.substr(0, 2 * 168) + "!40000004");

    Open(Page("q 1 foo"));
    PDContentMachineSetErrorProc(machine, nullptr, 0); // now every problem is raised as an error
    EXPECT_EQ(RunAgain(), "q !2007001F");
}

TEST_F(Runs, CanBeCanceledAndStopped) {
    const std::string contents = LongContents();
    Open(Page(contents));
    PDContentMachineAttach(machine, {.cancel = [](RTWord) -> RTBool { return true; }});
    PDContentMachineRun(machine, nullptr);
    EXPECT_TRUE(PDContentMachineGetStatus(machine).canceled);
    EXPECT_LT(trace.size(), 200u);

    PDContentMachineAttach(machine, {});
    int left = 4;
    const PDElementProc countDown = [](PDContentMachine*, PDElementKind, int32_t, const Fixed*,
                                       RTWord count) -> RTBool {
        return --*reinterpret_cast<int*>(count) > 0;
    };
    PDContentMachineSetElementProc(machine, countDown, reinterpret_cast<RTWord>(&left));
    trace.clear();
    PDContentMachineRun(machine, nullptr);
    // One more call after the procedure has returned false would make this -1.
    EXPECT_EQ(left, 0);
    EXPECT_EQ(trace.substr(trace.size() - 1), "Q");

    PDContentMachineAttach(machine, {});
    // countDown must be detached by now. It would return false at its first call, and the trace
    // would be incomplete.
    EXPECT_TRUE(RunAgain() == contents);
}

} // namespace
