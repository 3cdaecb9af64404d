// pagerun trace: prints the operators of a page when the content machine executes them. Interruptions, which
// the user can choose, must not change the result.
#include "content/trace.h"
#include "support/memory.h"
#include "tools/pagerun/arriving.h"
#include "tools/pagerun/opened.h"

#include <cstdio>

namespace {

struct Interruptions {
    explicit Interruptions(const std::string& how)
        : yields(how == "yield"), purges(how == "purge"), arrives(how == "arrive"),
          budget(how.empty() || yields || purges || arrives ? 0 : uint32_t(ReadNumber(how))) {}

    bool yields, purges, arrives;
    // Stays 0 unless the word is something other than the three names. The initializer reads the
    // three flags, so this member must be declared after them: members are initialized in the
    // order of their declaration.
    uint32_t budget;
};

void Print(const char* text, int32_t depth, RTWord clientData) {
    for (int32_t i = 0; i < depth; i++) fputs("  ", stdout);
    puts(text);
    // With "purge", the memory callbacks run after each printed line, so in the middle of the
    // page.
    if (reinterpret_cast<const Interruptions*>(clientData)->purges) MemInvokeClientCallbacks(-1);
}

RTBool Report(RTWord, RTErrorCode code, const char* text) {
    // Errors go to stderr, which keeps the trace on stdout comparable between the kinds of
    // interruption.
    fprintf(stderr, "%s\n", DescribeError(code, text).c_str());
    return true;
}

void Run(PDContentMachine* machine, const Interruptions& how, RTFile* file) {
    PDRunSetup setup;
    setup.file = file;
    setup.tickBudget = how.budget;
    if (how.yields) setup.yield = [](RTWord) -> RTBool { return true; };
    if (how.arrives) setup.flags = kRunArriving;
    PDContentMachineAttach(machine, setup);
    // A run can end before the page does, so it is repeated until the machine has finished. If the
    // machine waits for data, the next piece must be delivered before the next run.
    for (;;) {
        PDContentMachineRun(machine, nullptr);
        const PDContentStatus status = PDContentMachineGetStatus(machine);
        if (status.finished) return;
        if (status.waiting) DeliverNextPiece();
    }
}

struct MachineDestroyer {
    void operator()(PDContentMachine* machine) const { PDContentMachineDestroy(machine); }
};

} // namespace

int TracePage(const Arguments& arguments) {
    // Print gets the address of this object, so it must outlive the machine. It is also needed
    // before the document is opened, which differs when the file arrives in pieces.
    const Interruptions how(arguments.words.size() > 2 ? arguments.words[2] : "");
    const Opened opened(arguments, how.arrives);
    // The order of these declarations matters: the machine is destroyed first, then the page whose
    // object it was given, and then the document.
    PDPagePtr page;
    std::unique_ptr<PDContentMachine, MachineDestroyer> machine;
    InsistOn([&] {
        page.reset(PDDocAcquirePage(opened.doc, opened.PageIndex(arguments.words[1])));
        machine.reset(PDContentMachineNew(PDDocGetLumDoc(opened.doc), PDDocGetSerialNum(opened.doc),
                                          PDDocGetFonts(opened.doc), PDPageGetLumObj(page.get()), {}));
    });
    PDContentMachineSetErrorProc(machine.get(), Report, 0);
    PDContentMachineTrace(machine.get(), Print, reinterpret_cast<RTWord>(&how));
    Run(machine.get(), how, PDDocGetFile(opened.doc));
    return kDone;
}
