// For tests: creates pages from text, and records the instructions that a content machine executes for them.
#pragma once

#include "content/machine.h"
#include "content/resources/doc_fonts.h"
#include "content/trace.h"
#include "objects/test_document.h"

class PageTest : public DocumentTest {
protected:
    void SetUp() override {
        DocumentTest::SetUp();
        PDDrawInitialize();
        fonts = PDDocFontUsageNew(nullptr, doc);
    }
    void TearDown() override {
        // The machine uses the fonts, and both depend on the document, so they go before
        // DocumentTest::TearDown. A test that destroys the machine itself must set `machine` to
        // null.
        PDContentMachineDestroy(machine);
        PDDocFontUsageDestroy(fonts);
        PDDrawShutdown();
        DocumentTest::TearDown();
    }

    LumObj Stream(std::string_view data, const std::string& entries = "") {
        const RTStmPtr source(RTMemStmRdOpen(data.data(), int32_t(data.size())));
        return LumNewStream(doc, true, source.get(), 0, false, Parse("<< " + entries + " >>"), {}, -1);
    }

    // Returns the dictionary of a page with empty resources.
    LumObj Page(LumObj contents) {
        const LumObj page = Parse("<< /Resources << >> >>");
        LumDictPut(page, atom::Contents, contents);
        return page;
    }
    LumObj Page(std::string_view contents) { return Page(Stream(contents)); }

    static void AddResource(LumObj owner, RTAtom category, const char* name, LumObj resource) {
        // The owner must have a Resources dictionary already, as those from Page do. The
        // dictionary of a category is created with its first resource, and later ones are added to
        // it.
        const LumObj resources = LumDictGet(owner, atom::Resources);
        if (!LumDictKnown(resources, category))
            LumDictPut(resources, category, LumNewDict(LumObjGetDoc(owner), false, 1));
        LumDictPut(LumDictGet(resources, category), RTAtomFromString(name), resource);
    }

    // Creates `machine`. Its problems are added to `reports`, and the executed instructions to `trace`.
    void Open(LumObj page) {
        PDContentMachineDestroy(machine);
        // If creating the new machine raises an error, TearDown must not find the old pointer and
        // destroy it a second time.
        machine = nullptr;
        machine = PDContentMachineNew(LumObjGetDoc(page), 1, fonts, page, {});
        PDContentMachineSetErrorProc(machine, AddReport, reinterpret_cast<RTWord>(&reports));
        PDContentMachineTrace(machine, AddTrace, reinterpret_cast<RTWord>(this));
        PDContentMachineAttach(machine, {});
    }

    // Runs a page. Returns the executed instructions, followed by the error that ended the run, if any: "q Q
    // !2007000B".
    std::string Run(LumObj page) {
        Open(page);
        return RunAgain();
    }
    std::string Run(std::string_view contents) { return Run(Page(contents)); }
    std::string RunAgain() {
        trace.clear();
        reports.clear();
        // The setup from the last Attach stays in force, so a test can attach another one before
        // it calls this.
        PDContentMachineReset(machine);
        const RTErrorCode error = RTTry([&] { PDContentMachineRun(machine, nullptr); });
        // The blank before "!" is left out if the trace is empty, so an error at the very start
        // gives a text such as "!40000004".
        return error ? trace + (trace.empty() ? "!" : " !") + Hex(error) : trace;
    }

    static std::string Hex(RTErrorCode code) {
        char text[16];
        snprintf(text, sizeof text, "%08X", code);
        return text;
    }

    PDDocFonts* fonts;
    PDContentMachine* machine = nullptr;
    std::string trace;
    std::string reports; // such as "2007001F(foo)"
    void (*atEachInstruction)() = nullptr;

private:
    // Returning true lets the run go on after the problem.
    static RTBool AddReport(RTWord reports, RTErrorCode code, const char* text) {
        *reinterpret_cast<std::string*>(reports) += Hex(code) + "(" + (text ? text : "") + ")";
        return true;
    }
    static void AddTrace(const char* text, int32_t depth, RTWord clientData) {
        auto* test = reinterpret_cast<PageTest*>(clientData);
        // The signs in front show how deeply an instruction is nested: at depth 2, q is recorded
        // as ">>q". Line breaks become blanks, so the trace stays on one line.
        std::string line = std::string(size_t(depth), '>') + text;
        std::replace(line.begin(), line.end(), '\n', ' ');
        test->trace += (test->trace.empty() ? "" : " ") + line;
        // The instruction is already in `trace` when the hook is called, and the run is still
        // under way.
        if (test->atEachInstruction) test->atEachInstruction();
    }
};
